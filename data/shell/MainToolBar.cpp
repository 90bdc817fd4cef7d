#include "data/shell/MainToolBar.h"

#include "data/shell/MainMenu.h"
#include "data/shell/ShellIcons.h"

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
    { EverySet, 33039, GridIcon, "行情报价" },
    { EverySet, 33040, IntradayIcon, "分时走势图" },
    { EverySet, 33041, KlineIcon, "分析图" },
    { EverySet, 622, TextIcon, "基本资料 (F10)" },
    { EverySet, CommandFavorites, FavoritesIcon, "自选股 (F6)" },
    { EverySet, 0, 0, nullptr },
    { EverySet, CommandWizard, WizardIcon, "键盘精灵" },
    { EverySet, CommandConnect, ConnectIcon, "连接行情主站" },
    { EverySet, 0, 0, nullptr },
    { IntradaySet, 33235, MultiIcon, "多股同列 (Ctrl+M)" },
    { IntradaySet, CommandReplay, ReplayIcon, "分时重播" },
    { KlineSet, 4200, 0, "1分" }, { KlineSet, 4201, 0, "5分" }, { KlineSet, 4202, 0, "15分" }, { KlineSet, 4203, 0, "30分" }, { KlineSet, 4204, 0, "60分" },
    { KlineSet, 4206, 0, "日" }, { KlineSet, 4207, 0, "周" }, { KlineSet, 4208, 0, "月" }, { KlineSet, 4210, 0, "季" }, { KlineSet, 4211, 0, "年" },
    { KlineSet, 0, 0, nullptr },
    { KlineSet, 33097, 0, "复权" },
    { MultiSet, 6001, PageUpIcon, "向前翻页 (PageUp)" },
    { MultiSet, 6002, PageDownIcon, "向后翻页 (PageDown)" },
};

} // namespace

void CMainToolBar::CreateMain(CFrameWnd* frame, std::function<bool(int)> hasTarget)
{
    m_hasTarget = std::move(hasTarget);
    m_images.Create(16, 16);
    for (int icon = BackIcon; icon <= PageDownIcon; ++icon)
        m_images.AddIcon(icon);
    Create(frame, TBSTYLE_FLAT | TBSTYLE_TOOLTIPS | TBSTYLE_LIST);
    GetToolBarCtrl().SetImageList(&m_images);
    SelectSet(0);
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
    bar.SetRedraw(true);
    bar.Invalidate();
}
