#include "data/manage/BlockColorPage.h"

#include "data/manage/AddToBlockDlg.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/ui/CommonDialogs.h"
#include "platform/ui/DC.h"
#include "platform/ui/Theme.h"

// Readable on dark and on light ground.
static constexpr COLORREF firstColors[BlockColorSlotCount] = {
    RGB(0, 160, 220), RGB(215, 80, 200), RGB(235, 120, 40), RGB(0, 165, 150), RGB(140, 110, 240), RGB(130, 160, 30), RGB(230, 100, 130), RGB(90, 130, 250),
};

BEGIN_MESSAGE_MAP(CBlockColorPage, CPropertyPage)
    ON_WM_DRAWITEM()
    ON_COMMAND_RANGE(FirstCell, FirstCell + BlockColorSlotCount - 1, OnCellClicked)
    ON_COMMAND_RANGE(FirstLabel, FirstLabel + BlockColorSlotCount - 1, OnLabelClicked)
END_MESSAGE_MAP()

bool CBlockColorPage::OnSetActive()
{
    for (int slot = 0; slot < BlockColorSlotCount; ++slot)
        SetDlgItemText(FirstLabel + slot, g_blockColors[slot].name);
    return true;
}

void CBlockColorPage::OnDrawItem(int id, DRAWITEMSTRUCT* item)
{
    CRect cell = item->rcItem;
    item->dc->FillSolidRect(cell, GetTheme().strongLine);
    cell.DeflateRect(1, 1);
    item->dc->FillSolidRect(cell, g_blockColors[id - FirstCell].color);
}

void CBlockColorPage::OnCellClicked(int id)
{
    COLORREF& color = g_blockColors[id - FirstCell].color;
    CColorDialog dialog(color, 0, this);
    if (dialog.DoModal() == IDOK)
        color = dialog.GetColor();
    GetDlgItem(id)->Invalidate();
}

void CBlockColorPage::OnLabelClicked(int id)
{
    CAddToBlockDlg dialog(this);
    if (dialog.DoModal() != IDOK)
        return;
    const int slot = id - FirstLabel;
    g_blockColors[slot].name = GetUserBlockName(dialog.Picked + FirstOwnBlock);
    if (g_blockColors[slot].color == 0) // black stands for none
        g_blockColors[slot].color = firstColors[slot];
    GetDlgItem(FirstCell + slot)->Invalidate();
    OnSetActive();
}

bool CBlockColorPage::PreTranslateMessage(MSG* message)
{
    const CWnd* clicked = message->message == WM_RBUTTONDOWN ? FromHandle(message->hwnd) : nullptr;
    const int slot = clicked ? clicked->GetDlgCtrlID() - FirstLabel : -1;
    if (slot < 0 || slot >= BlockColorSlotCount)
        return CPropertyPage::PreTranslateMessage(message);
    g_blockColors[slot].name.clear();
    OnSetActive();
    return true;
}
