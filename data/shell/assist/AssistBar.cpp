#include "data/shell/assist/AssistBar.h"

#include "data/bridge/ModuleServices.h"
#include "data/frame/FrameCommand.h"
#include "data/frame/FrameEvents.h"
#include "data/frame/Links.h"
#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/info/web/WebPageUnit.h"
#include "data/login/LoginDlg.h"
#include "data/login/TradeClient.h"
#include "data/pages/AssistPanes.h"
#include "data/pages/UnitView.h"
#include "data/pages/ViewList.h"
#include "data/quote/MainConfig.h"
#include "data/quote/OemOptions.h"
#include "data/shell/assist/InvestmentBook.h"
#include "data/shell/assist/TradePrograms.h"
#include "data/shell/MainFrame.h"
#include "data/shell/SideBars.h"
#include "data/store/LifeStep.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/SettingsTable.h"
#include "data/store/table/Instruments.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"
#include "platform/ui/Art.h"

#include <utility>

namespace
{

enum Icon { FullSizeIcon = 9641, UsualSizeIcon, BackIcon, ForwardIcon, HomeIcon };
const Icons icons {
    { FullSizeIcon, "M3 3h9v9h-9z" },
    { UsualSizeIcon, "M3 6h6v6h-6zM6 6v-3h6v6h-3" },
    { BackIcon, "M12 7h-9M7 3l-4 4 4 4" },
    { ForwardIcon, "M3 7h9M8 3l4 4-4 4" },
    { HomeIcon, "M2 7l5-5 5 5M3 6v6h8v-6" },
};

constexpr int leastHeight = 140, usualHeight = 260, mostHeight = 900;
constexpr int writeButtonWidth = 56;
bool g_isShown = false;
int g_height = 0; // until the bar has been made
int g_tab = 0;
const bool isKept = AddSettings({
    { "AssistBarShown", &g_isShown },
    { "AssistBarHeight", &g_height, leastHeight, mostHeight },
    { "AssistBarTab", &g_tab },
});

// A file that is named without its whole path lies below the install folder. A site may be named without "http://".
std::string CompleteAddress(const std::string& address)
{
    const std::string installed = g_strHomePath + address;
    const bool isFile = text::Find(address, '\\') != address.npos || files::Exists(installed);
    return address.empty() || IsLocalPath(address) || IsWebAddress(address) || !isFile ? address : installed;
}

// Either client has one window of a kind; a second trade tab would also place every order twice.
std::vector<AssistTab> ReadAssistTabs()
{
    std::vector<AssistTab> tabs;
    const auto add = [&tabs](AssistTab tab) {
        const bool isSecond = tab.kind != WebTab && std::ranges::count(tabs, tab.kind, &AssistTab::kind) > 0;
        if (!isSecond && (tab.kind != TradeTab || HasTradeClient()) && tabs.size() < CMySwitchBar2::MaximumTabs)
            tabs.push_back(std::move(tab));
    };
    if (!g_mainConfig.hasChatSpecial)
        add({ "交易委托", TradeTab });
    for (const MainConfig::ChatArea& area : g_mainConfig.chatAreas)
        add({ area.name, static_cast<AssistTabKind>(area.type), CompleteAddress(area.address) });
    if (g_mainConfig.hasObserver)
        add({ "观察员资讯", WebTab, userfiles::WritablePath(g_strHomePath + "webs\\obpage.htm"), true });
    return tabs;
}

bool HasTabs() { return !ReadAssistTabs().empty(); }
bool IsShown() { return CAssistBar::Current() && CAssistBar::Current()->IsBarVisible(); }

int FindKind(const CAssistBar& bar, AssistTabKind kind)
{
    return bar.FindTab([kind](const AssistTab& tab) { return tab.kind == kind; });
}

void MakeAssistBar()
{
    std::vector<AssistTab> tabs = ReadAssistTabs();
    auto bar = std::make_unique<CAssistBar>();
    if (tabs.empty() || !bar->CreateWith(CMainFrame::Current(), std::move(tabs)))
        return;
    CWnd::KeepWithWindow(std::move(bar));
    g_moduleServices.isAssistBarFull = [] { return CAssistBar::Current() && CAssistBar::Current()->IsFullSize(); };

    const bool tradesOnly = g_loginType == TradeOnly;
    if (tradeclient::IsLoggedIn() && (tradesOnly || !g_oemOptions.FirstHideWTFace) && ShowAssistTab(TradeTab) && tradesOnly)
        CAssistBar::Current()->PostMessage(WM_COMMAND, CAssistBar::FullSizeButton); // after the first page has claimed its room
}

void ToggleBar(CWnd&)
{
    if (CAssistBar* bar = CAssistBar::Current())
        bar->Show(!bar->IsBarVisible());
}

CAssisWnd* ShowObserver()
{
    CAssistBar* bar = CAssistBar::Current();
    return bar ? bar->ShowTab(bar->FindTab(&AssistTab::isObserver)) : nullptr;
}

void Browse(CWnd&, int command)
{
    const CAssistBar* bar = CAssistBar::Current();
    if (CWnd* tab = bar ? bar->GetPane(bar->GetSelectedPane()) : nullptr)
        tab->SendMessage(WM_ASSIST_BACK + static_cast<std::uint32_t>(command - CommandAssistBack));
}

// When the focus is in a chart, the chart answers this command itself.
void ShowMines(CWnd&)
{
    if (CAssisWnd* tab = ShowAssistTab(MineTab))
        return tab->ShowInstrumentInFront();
    if (const CodeRecord* record = RecordOf(GetActiveViewCodeIndex()))
        INFO_ShowFunc(0, MinePane, 1, 0, record->market, std::string(text::Field(record->code)).c_str(), 0, nullptr, nullptr, -1, 0);
}

LRESULT OnOpenPane(CWnd&, WPARAM pane, LPARAM how)
{
    if (how == OnlyIfBarIsOpen && !IsShown())
        return 0;
    const AssistTabKind kind = pane == TradeClientPane ? TradeTab : pane == NotesPane ? NotesTab : MineTab;
    CAssisWnd* tab = how == OnlyIfBarIsOpen ? GetAssistPane(kind) : ShowAssistTab(kind);
    if (!tab)
        return 0;
    tab->KeepTitles();
    return static_cast<LRESULT>(tab->m_hWnd);
}

const LifeStep makesBar(LifeStep::FrameOpened, 11, MakeAssistBar);
const FrameMessageHandler opensPane(WM_ASSIST_OPEN_PANE, OnOpenPane);
const FrameCommand togglesBar(
    CommandToggleAssistBar, ToggleBar, [](CCmdUI& state) { state.SetCheck(IsShown()); }, HasTabs);
const FrameCommand showsObserver(
    CommandObserverNews, [](CWnd&) { ShowObserver(); }, {}, [] { return g_mainConfig.hasObserver != 0; });
const FrameCommand browses({ CommandAssistBack, CommandAssistHome }, Browse, {}, HasTabs);
const FrameCommand showsMines(CommandInfoMines, ShowMines);
const MenuEntry barEntry(CommandToggleAssistBar, "辅助区", CommandToggleInstrumentBar);
const MenuEntry minesEntry(CommandInfoMines, "信息地雷", CommandIllustratedData);
const MenuEntry observerEntry(CommandObserverNews, "观察员资讯", CommandInfoMines);

const TourStop assistStop(416, "assist-bar", [](CTour& tour) {
    CAssistBar* bar = CAssistBar::Current();
    if (!bar)
        return true;
    const int usersTab = bar->GetSelectedPane();
    const bool wasShown = bar->IsBarVisible();
    tour.Find("600000");
    bool areFilled = true;
    for (int place = 0; place < bar->GetPaneCount(); ++place) {
        CAssisWnd* tab = bar->ShowTab(place);
        if (CWebBrowser2* browser = tab->GetBrowser())
            browser->WaitUntilShown();
        areFilled &= tab->IsWindowVisible() && tab->GetFirstChild();
        tour.Picture(std::to_string(place));
    }
    bar->SelectPane(usersTab);
    bar->Show(wasShown);
    return areFilled;
});

// The tour opens no account of its own.
const TourStop signInStop(419, "assist-sign-in", [](CTour& tour) {
    return !HasTradeClient() || PrefersOutsideTradeProgram() || tradeclient::IsLoggedIn() || tour.InDialog<CLoginDlg>(CommandTrade);
});

} // namespace

BEGIN_MESSAGE_MAP(CAssistBar, CMyControlBar)
    ON_WM_LBUTTONDBLCLK()
    ON_COMMAND(FullSizeButton, OnFullSize)
    ON_COMMAND(WriteButton, OnWrite)
END_MESSAGE_MAP()

CAssistBar* CAssistBar::Current()
{
    const CMainFrame* frame = CMainFrame::Current();
    return frame ? dynamic_cast<CAssistBar*>(frame->GetControlBar(AssistBarId)) : nullptr;
}

// Its tabs are there from the start: one takes lightning orders, and one asks for the observer's titles, also while they are hidden.
bool CAssistBar::CreateWith(CFrameWnd* frame, std::vector<AssistTab> tabs)
{
    const bool wasShown = g_isShown;
    const int usersTab = g_tab;
    if (g_height == 0) // on a low screen the page keeps its order book
        g_height = std::clamp(GetWorkArea(frame).Height() / 4, leastHeight, usualHeight);
    SetThickness(g_height);
    SetSizable(leastHeight, mostHeight);
    if (!Create(frame, "辅助区", AssistBarId, CBRS_ALIGN_BOTTOM))
        return false;
    const auto make = [this](CMyButton& button, int id, int icon) {
        button.Create("", WS_CHILD | BS_OWNERDRAW, CRect(), this, id);
        button.SetIcon(icon);
    };
    make(m_fullSize, FullSizeButton, FullSizeIcon);
    make(m_home, CommandAssistHome, HomeIcon);
    make(m_forward, CommandAssistForward, ForwardIcon);
    make(m_back, CommandAssistBack, BackIcon);
    m_write.Create("写日记", WS_CHILD, CRect(), this, WriteButton);

    m_tabList = std::move(tabs);
    for (const AssistTab& tab : m_tabList) {
        AddPane(tab.title, [tab] { return std::make_unique<CAssisWnd>(tab); });
        MakePane(GetPaneCount() - 1);
    }
    SelectPane(usersTab);
    Show(wasShown);
    return true;
}

int CAssistBar::FindTab(const std::function<bool(const AssistTab&)>& isMeant) const
{
    const auto found = std::ranges::find_if(m_tabList, isMeant);
    return found == m_tabList.end() ? -1 : static_cast<int>(found - m_tabList.begin());
}

CAssisWnd* CAssistBar::ShowTab(int place)
{
    if (!GetPane(place))
        return nullptr;
    SelectPane(place);
    Show(true);
    return GetTabWindow(place);
}

bool CAssistBar::Shows(AssistTabKind kind) const
{
    return IsBarVisible() && !m_tabList.empty() && m_tabList[static_cast<size_t>(GetSelectedPane())].kind == kind;
}

void CAssistBar::OnChanged()
{
    if (m_tabList.empty())
        return;
    g_isShown = IsBarVisible();
    g_height = GetThickness();
    g_tab = GetSelectedPane();
    ArrangeButtons();
    if (std::exchange(m_wasFullSize, IsFullSize()) && !IsFullSize() && IsChild(GetFocus()))
        GetDockingFrame()->SetFocus(); // the page's keys again
    if (CWnd* tab = GetPane(g_tab); tab && !IsBarVisible())
        tab->ShowWindow(SW_HIDE); // a tab hears only of its own hiding, not of the bar's
}

// From the right, behind the button that closes the bar.
void CAssistBar::ArrangeButtons()
{
    const std::pair<CWnd*, bool> buttons[] = {
        { &m_fullSize, true }, { &m_home, Shows(WebTab) }, { &m_forward, Shows(WebTab) }, { &m_back, Shows(WebTab) }, { &m_write, Shows(NotesTab) },
    };
    int place = 0;
    for (const auto& [button, isShown] : buttons) {
        if (isShown) {
            CRect room = GetButtonRect(++place);
            if (button == &m_write)
                room.left = room.right - writeButtonWidth;
            button->MoveWindow(room);
        }
        button->ShowWindow(isShown ? SW_SHOW : SW_HIDE);
    }
    m_fullSize.SetIcon(IsFullSize() ? UsualSizeIcon : FullSizeIcon);
}

void CAssistBar::OnFullSize() { SetFullSize(!IsFullSize()); }

void CAssistBar::OnWrite()
{
    GetDockingFrame()->SetFocus(); // where it returns to afterwards
    ShowDiary(*GetDockingFrame());
}

CAssisWnd* ShowAssistTab(AssistTabKind kind)
{
    CAssistBar* bar = CAssistBar::Current();
    return bar ? bar->ShowTab(FindKind(*bar, kind)) : nullptr;
}

CAssisWnd* GetAssistPane(AssistTabKind kind)
{
    const CAssistBar* bar = CAssistBar::Current();
    return bar ? bar->GetTabWindow(FindKind(*bar, kind)) : nullptr;
}
