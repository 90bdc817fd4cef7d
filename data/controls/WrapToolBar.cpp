/*
 * Breaks tool bars into rows, gives them pictures for their looks and lets a dock bar float over
 * the view. SetWrapCount marks the row ends and has the frame lay itself out again;
 * CalcDynamicLayout then measures the buttons where they stand. TakeRoom leaves the free area
 * untouched when the hiding bar is docked there.
 */
#include "data/controls/WrapToolBar.h"

#include "platform/ui/Frame.h"

#include <algorithm>

static constexpr int customMenuHeight = 24;

void CWrapToolBar::SetWrapCount(int buttonsInRow)
{
    // At least 1, since the count is a divisor below.
    m_wrapCount = std::max(1, buttonsInRow);
    CToolBarCtrl& buttons = GetToolBarCtrl();
    for (int i = 0; i < buttons.GetButtonCount(); ++i) {
        CToolBarCtrl::Button button;
        buttons.GetButton(i, &button);
        // With three in a row, the buttons at 2, 5 and 8 end one.
        const bool isLast = (i + 1) % m_wrapCount == 0;
        button.state = isLast ? button.state | TBSTATE_WRAP : button.state & ~TBSTATE_WRAP;
        // By its place: a separator has no command, and a command may stand twice.
        buttons.DeleteButton(i);
        // Put back at the same index, so the loop still meets each button once.
        buttons.InsertButton(i, button);
    }
    Invalidate();
    if (CFrameWnd* frame = GetDockingFrame())
        frame->RecalcLayout();
}

// As large as the rows of buttons are.
CSize CWrapToolBar::CalcDynamicLayout(int, bool)
{
    CRect all;
    CToolBarCtrl& buttons = GetToolBarCtrl();
    for (int i = 0; i < buttons.GetButtonCount(); ++i) {
        CRect button;
        if (buttons.GetItemRect(i, &button))
            all.UnionRect(all, button);
    }
    return { all.right + 3, all.bottom + 3 };
}

// A missing normal strip is a failure, while 0 for the others skips them. Lists set before a
// failure stay set.
bool CImageToolBar::LoadImageLists(int imageWidth, int normal, int hot, int disabled)
{
    // In the order of ToolBarImages.
    return AddImageList(0, normal, imageWidth) && (!hot || AddImageList(1, hot, imageWidth))
        && (!disabled || AddImageList(2, disabled, imageWidth));
}

bool CImageToolBar::AddImageList(int which, int bitmap, int imageWidth)
{
    CBitmap strip;
    if (!bitmap || !strip.LoadBitmap(bitmap))
        return false;
    CDC memory;
    memory.CreateCompatibleDC(nullptr);
    memory.SelectObject(&strip);
    const COLORREF transparent = memory.GetPixel(0, 0);
    // Frees the strip, which was loaded only to read its first pixel; the image list loads the
    // bitmap by its number again.
    memory.DeleteDC();
    if (!m_images[which].Create(bitmap, imageWidth, 0, transparent))
        return false;
    // The control doesn't own the list, which is why it lives in a member.
    GetToolBarCtrl().SetImageList(&m_images[which], which);
    return true;
}

bool GetParentFrameOrigin(const CWnd& window, int* x, int* y)
{
    const CFrameWnd* frame = window.GetParentFrame();
    if (!frame)
        return false;
    CRect rect;
    frame->GetWindowRect(&rect);
    *x = rect.left;
    *y = rect.top;
    return true;
}

void CPanelDockBar::TakeRoom(CRect& free)
{
    // The base class still places the bar; only its claim on the room is taken back afterwards.
    const CRect before = free;
    CDockBar::TakeRoom(free);
    const auto& bars = GetBars();
    if (std::find(bars.begin(), bars.end(), m_hidingBar) == bars.end())
        return;
    free = before;
    BringWindowToTop();
    if (!m_hasCustomMenu)
        return;
    CRect place;
    GetWindowRect(&place);
    if (CWnd* parent = GetParent())
        parent->ScreenToClient(&place);
    // Moved below the menu in the parent's coordinates, which MoveWindow expects.
    place.OffsetRect(0, customMenuHeight);
    MoveWindow(place);
}
