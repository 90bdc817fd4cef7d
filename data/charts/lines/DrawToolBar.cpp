/*
 * Builds the floating bar of drawing tools, shows or hides it by a frame command and keeps it in
 * place relative to the frame. A single bar serves the program: the first toggle creates it and an
 * exit step destroys it. While the user interface is updated, the bar first follows the frame and
 * then asks whether a chart will answer for its buttons.
 */
#include "data/charts/lines/DrawToolBar.h"

#include "data/charts/lines/DrawTool.h"
#include "data/controls/ControlHelpers.h"
#include "data/frame/FrameCommand.h"
#include "data/ids/ChartCommands.h"
#include "data/store/LifeStep.h"
#include "platform/ui/Art.h"

namespace
{

constexpr int buttonsInRow = 6;

const Icons icons {
    { CommandDrawPointer, "M4 1v11l3-3 2 5 2-1-2-5h4z" },
    { CommandBrowseLines, "M6 3h8M6 7h8M6 11h8; accent M1 4l2-2M1 8l2-2M1 12l2-2" },
    { CommandHideLines, "M1 7c3-5 9-5 12 0c-3 5-9 5-12 0z; accent M2 13l10-12" },
};

std::unique_ptr<CDrawToolBar> s_bar;

bool IsBarShown() { return s_bar && s_bar->m_hWnd && s_bar->IsBarVisible(); }

void ToggleBar(CWnd& window)
{
    // The cast to a reference throws if the command comes with a window that isn't a frame.
    auto& frame = dynamic_cast<CFrameWnd&>(window);
    // The object can outlast its window, so a bar without a window handle is built anew as well.
    if (!s_bar || !s_bar->m_hWnd)
        s_bar = std::make_unique<CDrawToolBar>(frame);
    frame.ShowControlBar(s_bar.get(), !IsBarShown());
}

const FrameCommand togglesBar(CommandDrawToolBar, ToggleBar, [](CCmdUI& state) { state.SetCheck(IsBarShown()); });
const LifeStep closesBar(LifeStep::BeforeExit, 50, [] { s_bar.reset(); });

} // namespace

CDrawToolBar::CDrawToolBar(CFrameWnd& frame)
{
    constexpr int iconSize = 16;
    constexpr CSize fromCorner { 10, 70 }; // over the lower side panel, where it hides no price of the chart
    m_images.Create(iconSize, iconSize);
    Create(&frame, TBSTYLE_FLAT | TBSTYLE_TOOLTIPS, Id);
    ShowWindow(SW_HIDE);
    SetWindowText("画线工具");
    GetToolBarCtrl().SetImageList(&m_images);
    AddButton(CommandDrawPointer, "请选定");
    for (const DrawTool& tool : GetDrawTools())
        AddButton(tool.id, tool.name);
    AddButton(CommandDeleteLine, "删除当前品种的画线");
    AddButton(CommandHideLines, "隐藏全部自画线");
    AddButton(CommandBrowseLines, "画线信息浏览");
    SetWrapCount(buttonsInRow);

    // The size is known once all buttons are in and the rows are set. In a client area of 1000 by
    // 700, a bar of 150 by 200 gets its corner at 840, 430, which is then turned into screen
    // coordinates.
    const CSize size = CalcDynamicLayout(0, true);
    CPoint at = frame.GetClientRect().BottomRight() - CPoint { size.cx + fromCorner.cx, size.cy + fromCorner.cy };
    frame.ClientToScreen(&at);
    frame.FloatControlBar(this, at);
    GetParentFrameOrigin(*this, &m_frameCorner.x, &m_frameCorner.y);
}

void CDrawToolBar::AddButton(int command, const char* tip)
{
    GetToolBarCtrl().AddButton({ .command = command, .image = m_images.AddIcon(command), .tip = tip });
}

// It lies over a part of the frame and goes with it, also where that has gone while the bar was hidden.
void CDrawToolBar::FollowFrame()
{
    // The call below overwrites m_frameCorner, so the old corner is kept to get the shift. A frame
    // that went from 100, 100 to 130, 90 takes the bar 30 to the right and 10 up.
    const CPoint before = m_frameCorner;
    if (!GetParentFrameOrigin(*this, &m_frameCorner.x, &m_frameCorner.y) || m_frameCorner == before)
        return;
    CRect place;
    GetParent()->GetWindowRect(&place);
    place.OffsetRect(m_frameCorner - before);
    GetParent()->MoveWindow({ MoveInto(GetWorkArea(GetDockingFrame()), place), place.Size() });
}

// On a page without charts nobody answers for the buttons, and they would stay as they were.
void CDrawToolBar::OnUpdateCmdUI(CFrameWnd* frame)
{
    FollowFrame();
    CCmdUI asked;
    // The pointer command stands for all the tools: if it finds a handler, the base class updates
    // the buttons as usual.
    asked.m_nID = CommandDrawPointer;
    if (frame->OnCmdMsg(CommandDrawPointer, 0, &asked))
        return CWrapToolBar::OnUpdateCmdUI(frame);
    CToolBarCtrl& buttons = GetToolBarCtrl();
    for (int i = 0; i < buttons.GetButtonCount(); ++i) {
        // Keeping the wrap bit preserves the rows, while enabled and checked are dropped. Buttons
        // that are already disabled are passed over, so repeated updates don't set them again.
        if (CToolBarCtrl::Button button; buttons.GetButton(i, &button) && button.state & TBSTATE_ENABLED)
            buttons.SetState(button.command, button.state & TBSTATE_WRAP);
    }
}
