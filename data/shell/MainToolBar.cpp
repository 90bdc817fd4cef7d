/*
 * Builds the buttons from one table, whose rows say with which kind of page they appear.
 * CreateMain has to run first: it stores the test for targets and fills the image list that the
 * buttons point into. After that SelectSet rebuilds the bar whenever the set changes, and
 * FollowMouse shows or hides it with the mouse where the settings let it hide.
 */
#include "data/shell/MainToolBar.h"

#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/GridCommands.h"
#include "data/quote/MainConfig.h"
#include "data/shell/MainMenu.h"
#include "data/shell/ShellIcons.h"
#include "data/shell/WindowCommands.h"
#include "platform/ui/Frame.h"

#include <utility>

namespace
{

enum Set { EverySet = -1, IntradaySet = 1, KlineSet = 2, MultiSet = 3 };

struct ToolButton
{
    int set;
    int command; // 0: a gap
    int icon;    // 0: the text stands in the button itself
    const char* tip;
};
constexpr ToolButton buttons[] = {
    { EverySet, CommandBack, BackIcon, "后退 (Esc)" },
    { EverySet, 0, 0, nullptr },
    { EverySet, CommandQuotesPage, GridIcon, "行情报价" },
    { EverySet, CommandIntradayPage, IntradayIcon, "分时走势图 (F5)" },
    { EverySet, CommandKlinePage, KlineIcon, "分析图 (F5)" },
    { EverySet, CommandBasicData, TextIcon, "基本资料 (F10)" },
    { EverySet, CommandFavorites, FavoritesIcon, "自选股 (F6)" },
    { EverySet, 0, 0, nullptr },
    { EverySet, CommandWizard, WizardIcon, "键盘精灵 (键入代码或拼音)" },
    { EverySet, CommandConnect, ConnectIcon, "连接行情主站" },
    { EverySet, 0, 0, nullptr },
    { IntradaySet, CommandMultiInstruments, MultiIcon, "多股同列 (Ctrl+M)" },
    { IntradaySet, CommandReplay, ReplayIcon, "分时重播" },
    { KlineSet, CommandPeriod1Minute, 0, "1分" },
    { KlineSet, CommandPeriod5Minutes, 0, "5分" },
    { KlineSet, CommandPeriod15Minutes, 0, "15分" },
    { KlineSet, CommandPeriod30Minutes, 0, "30分" },
    { KlineSet, CommandPeriod60Minutes, 0, "60分" },
    { KlineSet, CommandPeriodDay, 0, "日" },
    { KlineSet, CommandPeriodWeek, 0, "周" },
    { KlineSet, CommandPeriodMonth, 0, "月" },
    { KlineSet, CommandPeriodQuarter, 0, "季" },
    { KlineSet, CommandPeriodYear, 0, "年" },
    { KlineSet, 0, 0, nullptr },
    { KlineSet, CommandAdjustForward, 0, "前复权" },
    { MultiSet, CommandPageUp, PageUpIcon, "向前翻页 (PageUp)" },
    { MultiSet, CommandPageDown, PageDownIcon, "向后翻页 (PageDown)" },
};

} // namespace

void CMainToolBar::CreateMain(CFrameWnd* frame, std::function<bool(int)> hasTarget)
{
    m_hasTarget = std::move(hasTarget);
    m_images.Create(16, 16);
    // SelectSet takes an icon's number less BackIcon as its place in this list, so the icons must
    // be added in unbroken order from BackIcon on.
    for (int icon = BackIcon; icon <= PageDownIcon; ++icon)
        m_images.AddIcon(icon);
    Create(frame, TBSTYLE_FLAT | TBSTYLE_TOOLTIPS | TBSTYLE_LIST);
    GetToolBarCtrl().SetImageList(&m_images);
    // m_set begins at -1, so 0 counts as a change and the common buttons are built at once.
    SelectSet(0);
    frame->DockControlBar(this);
    frame->ShowControlBar(this, !g_mainConfig.ToolBarHides());
}

void CMainToolBar::FollowMouse(CPoint screen)
{
    // While a window has the mouse captured, as in a drag, the bar stays as it is.
    if (!g_mainConfig.ToolBarHides() || !m_hWnd || GetCapture())
        return;
    constexpr int reach = 2;
    CRect side; // without a height while the bar is hidden
    GetParent()->GetWindowRect(&side);
    // A hidden bar with its edge at 100 shows at 101 or above. Once shown, its lower edge counts,
    // so the mouse can move onto the buttons without losing them.
    const bool isNear = screen.y < side.bottom + reach;
    if (isNear != IsBarVisible())
        GetDockingFrame()->ShowControlBar(this, isNear);
}

void CMainToolBar::SelectSet(int set)
{
    if (std::exchange(m_set, set) == set)
        return;
    CToolBarCtrl& bar = GetToolBarCtrl();
    bar.SetRedraw(false);
    while (bar.GetButtonCount())
        bar.DeleteButton(bar.GetButtonCount() - 1);
    bool wantsGap = false;
    for (const ToolButton& button : buttons) {
        if (button.set != EverySet && button.set != set)
            continue;
        // A gap is only remembered here and added before the next table button that really
        // appears. In set 0 the gap after the connect button therefore leaves no separator behind.
        wantsGap = wantsGap || button.command == 0;
        if (button.command == 0 || !m_hasTarget(button.command))
            continue;
        if (std::exchange(wantsGap, false))
            bar.AddButton({ .style = TBSTYLE_SEP });
        if (button.icon)
            bar.AddButton({ .command = button.command, .image = button.icon - BackIcon, .tip = button.tip });
        else
            bar.AddButton({ .command = button.command, .text = button.tip });
    }
    // The edition's buttons follow in whichever set is chosen.
    for (const EditionButton& button : GetEditionButtons()) {
        if (m_hasTarget(button.command))
            bar.AddButton({ .command = button.command, .text = button.caption });
    }
    bar.SetRedraw(true);
    bar.Invalidate();
    GetDockingFrame()->RecalcLayout();
}
