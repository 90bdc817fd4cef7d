/*
 * Manages the two bars at the left of the frame, one with function trees and one with information
 * trees. A bar is made when it is first shown, and its trees are made later still, once the frame
 * is on screen. Each bar writes its visibility, width and tab into g_kept on a change, and the
 * settings table stores these values. Code that moves a bar for its own ends must therefore copy
 * the kept values first and put them back afterwards. Messages, commands, a timer and life steps
 * of the frame lead into the functions here.
 */
#include "data/shell/SideBars.h"

#include "data/controls/MyControlBar.h"
#include "data/frame/FrameCommand.h"
#include "data/frame/FrameEvents.h"
#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/info/trees/InfoTree.h"
#include "data/pages/ViewList.h"
#include "data/quote/OemOptions.h"
#include "data/shell/MainFrame.h"
#include "data/store/LifeStep.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/SettingsTable.h"
#include "platform/ui/ScreenTraffic.h"

namespace
{

constexpr int leastWidth = 160, usualWidth = 240, mostWidth = 480;
constexpr int infoTimer = 603;
constexpr unsigned infoPeriod = 30 * 60 * 1000;
constexpr std::uint32_t WM_FILL_SIDE_BARS = 2128;
// The values are tab positions and must follow the order in which AddTrees adds the function
// trees. The QJ tab comes after them, at 3.
enum FunctionTab { InstrumentTab, CommandTab, IndicatorTab, QjTab };

// As the user left them.
struct KeptBar
{
    bool isShown = false;
    int width = usualWidth;
    int tab = 0;
} g_kept[SideBarCount];

// Zero while no page has taken that room. ReturnSideBars compares it with the page in front.
HWND g_widePage = 0; // the view that hid the bars to have their room

HWND GetActivePage()
{
    const CView* view = g_viewList.ActiveView();
    return view ? view->m_hWnd : 0;
}

bool g_isFirstPageDue = false; // the bars take their room at once, so that the page is laid out once; their trees wait

const bool isKept = AddSettings({
    { "FunctionBarShown", &g_kept[FunctionSideBar].isShown },
    { "FunctionBarWidth", &g_kept[FunctionSideBar].width, leastWidth, mostWidth },
    { "FunctionBarTab", &g_kept[FunctionSideBar].tab },
    { "InfoBarShown", &g_kept[InfoSideBar].isShown },
    { "InfoBarWidth", &g_kept[InfoSideBar].width, leastWidth, mostWidth },
    { "InfoBarTab", &g_kept[InfoSideBar].tab },
});

bool IsShown(SideBar which) { return FindSideBar(which) && FindSideBar(which)->IsBarVisible(); }

class CSideBar : public CMyControlBar
{
public:
    explicit CSideBar(KeptBar& kept) : m_kept(kept) {}

    void AddTree(std::string_view tab, const char* className)
    {
        // While the first page is due the maker returns null, so the tab exists without a tree.
        // Selecting the tab again after that makes the tree.
        AddPane(tab, [className] { return g_isFirstPageDue ? nullptr : MakeWindowOfClass(className); });
    }

    // Both together leave the pages half of the frame.
    CSize CalcDynamicLayout(int length, bool horizontal) override
    {
        // In a frame 1000 wide each of the two bars gets at most 1000 / 2 / 2 = 250: one of 300 is
        // cut to 250, one of 200 stays. The limit applies only while both are visible.
        CSize size = CMyControlBar::CalcDynamicLayout(length, horizontal);
        if (IsShown(FunctionSideBar) && IsShown(InfoSideBar))
            size.cx = std::min(size.cx, GetDockingFrame()->GetClientRect().Width() / 2 / SideBarCount);
        return size;
    }

private:
    // Runs for changes made by code as well as by the user; the copies of g_kept elsewhere exist
    // for that reason.
    void OnChanged() override { m_kept = { IsBarVisible(), GetThickness(), GetSelectedPane() }; }

    KeptBar& m_kept;
};

void AddTrees(CSideBar& bar, SideBar which)
{
    if (which == FunctionSideBar) {
        bar.AddTree("品种", "CInstrumentTree");
        bar.AddTree("功能", "CFunctionTree");
        bar.AddTree("指标", "CZbTree");
        return;
    }
    // Some of these tabs depend on options, so a tab's position in this bar is not fixed, unlike
    // in the function bar.
    bar.AddTree("资讯", "CZxTree");
    if (g_oemOptions.CustomQsZXTree)
        bar.AddTree(g_oemOptions.CustomQsZxTreeName, "CZx2Tree");
    if (!g_infoProviders.companies.empty() && g_infoProviders.companies.front().isMeta) {
        bar.AddTree("栏目", "CZx3Tree");
        if (g_oemOptions.HasMetaTree2)
            bar.AddTree("服务", "CZx4Tree");
    }
    bar.AddTree("网站", "CWebTree");
}

CMyControlBar* FindBar(int id)
{
    // Null before there is a frame, and also if the bar of that id is of another class.
    const CMainFrame* frame = CMainFrame::Current();
    return frame ? dynamic_cast<CMyControlBar*>(frame->GetControlBar(id)) : nullptr;
}

CMyControlBar* MakeSideBar(SideBar which)
{
    // Copied before the bar exists, because setting it up can report changes that overwrite
    // g_kept. The width and the tab are then taken from the copy.
    const KeptBar kept = g_kept[which];
    auto made = std::make_unique<CSideBar>(g_kept[which]);
    CSideBar* bar = made.get();
    bar->SetThickness(kept.width);
    bar->SetSizable(leastWidth, mostWidth);
    // On failure the object is freed here and the caller gets null.
    if (!bar->Create(CMainFrame::Current(), which == FunctionSideBar ? "功能树" : "资讯", FirstSideBarId + which, CBRS_ALIGN_LEFT))
        return nullptr;
    if (CMyControlBar* info = which == FunctionSideBar ? FindSideBar(InfoSideBar) : nullptr)
        CMainFrame::Current()->DockControlBar(info); // it lies inside, whichever bar the user opened first
    AddTrees(*bar, which);
    bar->SelectPane(kept.tab);
    // The window takes over ownership, so the pointer returned is only good as long as the window
    // lives.
    CWnd::KeepWithWindow(std::move(made));
    return bar;
}

void Rebuild(FunctionTab tab)
{
    const CMyControlBar* bar = FindSideBar(FunctionSideBar);
    // A tab whose tree has not been made yet is passed over; it is built fresh when it is opened.
    if (auto* tree = dynamic_cast<CPanelTree*>(bar ? bar->GetPane(tab) : nullptr))
        tree->Rebuild();
}

void SendToInfoPanes(std::uint32_t message)
{
    if (CMyControlBar* bar = FindSideBar(InfoSideBar))
        bar->SendToPanes(message);
}

LRESULT OnHideSideBars(CWnd&, WPARAM which, LPARAM)
{
    enum { BothSideBars = 0, AssistBar = 1 };
    if (which == BothSideBars) {
        // Noted so that the bars come back only when a different page is in front.
        g_widePage = GetActivePage();
        for (const SideBar bar : { FunctionSideBar, InfoSideBar }) {
            // Hiding would be recorded as the user's wish. Putting the copy back lets
            // ReturnSideBars know which bars to show again.
            const KeptBar users = g_kept[bar];
            ShowSideBar(bar, false);
            g_kept[bar] = users;
        }
    }
    if (CMyControlBar* assist = FindBar(AssistBarId))
        which == AssistBar ? assist->Show(false) : assist->SetFullSize(false);
    return 0;
}

LRESULT OnNews(CWnd&, WPARAM kind, LPARAM)
{
    SendToInfoPanes(kind == NewsTitlesAnswered ? WM_INFO_TITLES_READY : WM_INFO_NOTIFY);
    return 0;
}

template <SideBar Which>
void Toggle(CWnd&)
{
    ShowSideBar(Which, !IsShown(Which));
}

const FrameCommand togglesFunctionBar(
    CommandToggleFunctionBar, Toggle<FunctionSideBar>, [](CCmdUI& state) { state.SetCheck(IsShown(FunctionSideBar)); });
const FrameCommand togglesInfoBar(
    CommandToggleInstrumentBar, Toggle<InfoSideBar>, [](CCmdUI& state) { state.SetCheck(IsShown(InfoSideBar)); });
const MenuEntry functionBarEntry(CommandToggleFunctionBar, "功能树", CommandBigFont);
const MenuEntry infoBarEntry(CommandToggleInstrumentBar, "资讯树", CommandToggleFunctionBar);

const FrameMessageHandler hidesBars(WM_HIDE_SIDE_BARS, OnHideSideBars);
const FrameMessageHandler showsBar(WM_SHOW_SIDE_BAR, [](CWnd&, WPARAM, LPARAM) -> LRESULT {
    ShowSideBar(InfoSideBar, true);
    return 0;
});
const FrameMessageHandler takesNews(&g_registeredMessages[SendNewsMessage], OnNews);
const FrameTimer refreshesInformation(infoTimer, infoPeriod, RebuildInformationTrees);

const LifeStep showsBars(LifeStep::FrameOpened, 10, [] {
    // The flag must be set before the bars are shown, or their trees would be made at once. The
    // message that fills them is asked for here too.
    g_isFirstPageDue = true;
    PostWhenOnScreen(CMainFrame::Current()->m_hWnd, WM_FILL_SIDE_BARS);
    ShowSideBar(FunctionSideBar, g_kept[FunctionSideBar].isShown);
    ShowSideBar(InfoSideBar, g_kept[InfoSideBar].isShown || g_oemOptions.FirstOpenZXTree);
});
const FrameMessageHandler fillsBars(WM_FILL_SIDE_BARS, [](CWnd&, WPARAM, LPARAM) -> LRESULT {
    // Cleared first, since the makers return null until then. Selecting the current tab once more
    // makes only that tree; the other tabs wait until they are opened.
    g_isFirstPageDue = false;
    for (const SideBar which : { FunctionSideBar, InfoSideBar }) {
        if (CMyControlBar* bar = FindSideBar(which))
            bar->SelectPane(bar->GetSelectedPane());
    }
    return 0;
});
const LifeStep forgetsWidePage(LifeStep::BeforeExit, 0, [] { g_widePage = 0; });
const LifeStep followsLogin(LifeStep::AfterLogin, 90, RebuildInformationTrees); // other notices, another level

const TourStop sideBarStop(415, "side-bars", [](CTour& tour) {
    bool areFilled = true;
    for (const SideBar which : { FunctionSideBar, InfoSideBar }) {
        const KeptBar users = g_kept[which];
        ShowSideBar(which, true);
        CMyControlBar& bar = *FindSideBar(which);
        for (int tab = 0; tab < bar.GetPaneCount(); ++tab) {
            bar.SelectPane(tab);
            auto* tree = dynamic_cast<CPanelTree*>(bar.GetPane(tab));
            // Passes if every tab has a tree with at least one entry. The QJ tab is excused,
            // because its window is no CPanelTree.
            areFilled &= (which == FunctionSideBar && tab == QjTab) || (tree && tree->GetTree().GetCount() > 0);
            tour.Picture(std::to_string(which) + std::to_string(tab));
        }
        // The tab and visibility come from the copy, as the walk through the tabs has changed
        // g_kept.
        bar.SelectPane(users.tab);
        bar.Show(users.isShown);
    }
    return areFilled;
});

} // namespace

CMyControlBar* FindSideBar(SideBar bar) { return FindBar(FirstSideBarId + bar); }

void ShowSideBar(SideBar which, bool isShown)
{
    CMyControlBar* bar = FindSideBar(which);
    // Only showing makes a bar. Hiding one that was never made does nothing and leaves its kept
    // values alone.
    if (!bar && isShown && CMainFrame::Current())
        bar = MakeSideBar(which);
    if (bar)
        bar->Show(isShown);
}

void ReturnSideBars()
{
    // Nothing to do if no page took the room, or if the page that did is still in front.
    if (!g_widePage || g_widePage == GetActivePage())
        return;
    g_widePage = 0;
    for (const SideBar which : { FunctionSideBar, InfoSideBar })
        ShowSideBar(which, g_kept[which].isShown);
}

void AddQjTab()
{
    // Making the bar and its panes can change the kept values, hence the copy that is put back at
    // the end.
    const KeptBar kept = g_kept[FunctionSideBar];
    CMyControlBar* bar = FindSideBar(FunctionSideBar) ? FindSideBar(FunctionSideBar) : MakeSideBar(FunctionSideBar);
    if (!bar)
        return;
    bar->AddPane("QJ", [] { return MakeWindowOfClass("CQJTree"); });
    // Made at once, even in a hidden bar, because the tree signs in when its window is created.
    bar->MakePane(QjTab);
    bar->SelectPane(kept.tab);
    g_kept[FunctionSideBar] = kept; // the bar is still hidden, whatever the user wants
}

void RemoveQjTab()
{
    // More than three tabs means that the QJ tab is there, so a second call removes none of the
    // trees.
    if (CMyControlBar* bar = FindSideBar(FunctionSideBar); bar && bar->GetPaneCount() > QjTab)
        bar->RemoveLastPane();
}

void RebuildInstrumentTrees() { Rebuild(InstrumentTab); }
void RebuildFunctionTrees() { Rebuild(CommandTab); }
void RebuildIndicatorTrees() { Rebuild(IndicatorTab); }
// Sends a message to the panes, where the three above call the tree directly, because the
// information tabs have no fixed positions.
void RebuildInformationTrees() { SendToInfoPanes(WM_INFO_NOTIFY); }
