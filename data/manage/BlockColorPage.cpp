#include "data/manage/BlockColorPage.h"

#include "data/controls/HitTests.h"
#include "data/manage/AddToBlockDlg.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/ui/CommonDialogs.h"
#include "platform/ui/DC.h"
#include "platform/ui/Theme.h"

#include <algorithm>

// Readable on dark and on light ground.
static constexpr COLORREF firstColors[BlockColorSlotCount] = {
    RGB(0, 160, 220), RGB(215, 80, 200), RGB(235, 120, 40), RGB(0, 165, 150), RGB(140, 110, 240), RGB(130, 160, 30), RGB(230, 100, 130), RGB(90, 130, 250),
};

BEGIN_MESSAGE_MAP(CBlockColorPage, CPropertyPage)
    ON_WM_DRAWITEM()
    ON_WM_LBUTTONDOWN()
    ON_WM_RBUTTONDOWN()
    ON_WM_SETCURSOR()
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

// ---- Cells and labels let the mouse through to the page

int CBlockColorPage::FindSlot(int first, CPoint at) const
{
    for (int slot = 0; slot < BlockColorSlotCount; ++slot) {
        if (IsPointInDlgItem(*this, first + slot, at.x, at.y))
            return slot;
    }
    return -1;
}

void CBlockColorPage::OnLButtonDown(unsigned, CPoint at)
{
    Default();
    if (const int slot = FindSlot(FirstCell, at); slot >= 0)
        ChooseColor(slot);
    else if (const int named = FindSlot(FirstLabel, at); named >= 0)
        ChooseBlock(named);
}

void CBlockColorPage::OnRButtonDown(unsigned, CPoint at)
{
    Default();
    if (const int slot = FindSlot(FirstLabel, at); slot >= 0) {
        g_blockColors[slot].name.clear();
        OnSetActive();
    }
}

bool CBlockColorPage::OnSetCursor(CWnd*, unsigned, unsigned)
{
    CPoint at;
    GetCursorPos(&at);
    ScreenToClient(&at);
    if (FindSlot(FirstCell, at) < 0 && FindSlot(FirstLabel, at) < 0)
        return Default() != 0;
    SetCursor(IDC_HAND);
    return true;
}

void CBlockColorPage::ChooseColor(int slot)
{
    COLORREF& color = g_blockColors[slot].color;
    CColorDialog dialog(color == 0 ? firstColors[slot] : color, 0, this);
    if (dialog.DoModal() == IDOK)
        color = std::max(dialog.GetColor(), RGB(1, 0, 0)); // black itself stands for none
    GetDlgItem(FirstCell + slot)->Invalidate();
}

void CBlockColorPage::ChooseBlock(int slot)
{
    CAddToBlockDlg dialog(this);
    if (dialog.DoModal() != IDOK)
        return;
    g_blockColors[slot].name = GetUserBlockName(dialog.Picked + FirstOwnBlock);
    if (g_blockColors[slot].color == 0) // black stands for none
        g_blockColors[slot].color = firstColors[slot];
    GetDlgItem(FirstCell + slot)->Invalidate();
    OnSetActive();
}
