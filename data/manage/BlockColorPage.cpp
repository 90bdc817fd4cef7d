#include "data/manage/BlockColorPage.h"

#include "data/manage/AddToBlockDlg.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/ui/CommonDialogs.h"
#include "platform/ui/DC.h"
#include "platform/ui/Theme.h"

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
    if (dialog.DoModal() == IDOK)
        g_blockColors[id - FirstLabel].name = GetUserBlockName(dialog.Picked + FirstOwnBlock);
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
