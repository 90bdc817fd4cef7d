#include "data/shell/MainFrame.h"

#include "data/controls/WrapToolBar.h"
#include "data/layouts/LayoutActions.h"
#include "data/pages/ViewList.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/MainConfig.h"
#include "data/quote/OemOptions.h"
#include "data/quote/UserRights.h"
#include "data/shell/KeyWizard.h"
#include "data/shell/MainMenu.h"
#include "data/shell/ModuleLinks.h"
#include "data/shell/Schemes.h"
#include "data/shell/SideBars.h"
#include "data/store/CalcBusy.h"
#include "data/store/LifeStep.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/settings/SettingsFiles.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Steps.h"
#include "platform/base/Text.h"
#include "platform/ui/Session.h"

#include <utility>

namespace
{

class CLeaveDlg : public CDialog
{
public:
    static constexpr int IDD = 171;
    explicit CLeaveDlg(CWnd* parent) : CDialog(IDD, parent) {}

private:
    void OnSignInAnew() { EndDialog(IDRETRY); }
    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CLeaveDlg, CDialog)
    ON_COMMAND(IDRETRY, OnSignInAnew)
END_MESSAGE_MAP()

// The day's changes are in memory alone.
class CNotSavedDlg : public CDialog
{
public:
    static constexpr int IDD = 172;
    explicit CNotSavedDlg(CWnd* parent) : CDialog(IDD, parent), m_reason(files::LastErrorText()) {}

private:
    static constexpr int ReasonText = 101;
    bool OnInitDialog() override
    {
        SetDlgItemText(ReasonText, "设置不能存盘!\n" + m_reason);
        return CDialog::OnInitDialog();
    }
    void OnAnswer(int answer) { EndDialog(answer); }
    DECLARE_MESSAGE_MAP()

    const std::string m_reason;
};

BEGIN_MESSAGE_MAP(CNotSavedDlg, CDialog)
    ON_COMMAND_RANGE(IDRETRY, IDIGNORE, OnAnswer)
END_MESSAGE_MAP()

constexpr CSize leastSize { 640, 420 };

CMainFrame* g_frame = nullptr;

} // namespace

CMainFrame* CMainFrame::Current() { return g_frame; }

CMainFrame::CMainFrame() : m_tips(this) { g_frame = this; }

CMainFrame::~CMainFrame()
{
    g_hoverTips = nullptr;
    g_frame = nullptr;
}

bool CMainFrame::CreateMain()
{
    constexpr CRect firstPlace(60, 60, 1500, 960);
    if (!Create(g_state.productName, firstPlace))
        return false;
    SetFrameTitle(g_mainConfig.titleName + (g_mainConfig.showsVersion ? std::string(" V") + ProgramVersion : ""));
    m_tips.Create();
    g_hoverTips = &m_tips;
    SetUpCommands();
    FillIndicatorShortcuts();
    m_toolBar.CreateMain(this, [this](int command) { return HasTarget(command); });
    m_statusBar.CreateMain(this);
    MakeMainMenu();
    StartLife();
    RestorePlace();
    return true;
}

std::unique_ptr<CDockBar> CMainFrame::MakeDockBar(unsigned)
{
    return std::make_unique<CPanelDockBar>(g_mainConfig.ToolBarHides() ? &m_toolBar : nullptr, g_mainConfig.hasCustomMenu);
}

// Blocks and markets that the main menu lists, and the user's level and rights, by which it offers some entries.
static std::string ListedInMenu()
{
    std::string all = text::Format("%zu %d ", g_dsMarkets.size(), GetUserLevel());
    std::ranges::copy_if(std::string_view("ABEHPS"), std::back_inserter(all), HasRight);
    for (const UserBlock& block : g_userBlocks)
        (all += '\n') += block.name;
    for (const auto* blocks : { &g_conceptBlocks, &g_styleBlocks, &g_indexBlocks, &g_compositeBlocks })
        for (const SystemBlock& block : *blocks)
            (all += '\n') += block.name;
    return all;
}

void CMainFrame::MakeMainMenu()
{
    m_listedInMenu = ListedInMenu();
    SetMenu(BuildMainMenu([this](int command) {
        const bool isOnlyInGrids = IsExchangeOfOwnStocks(command) && !g_oemOptions.UpDownZXGInJy;
        return !isOnlyInGrids && HasTarget(command, true);
    }));
    RebuildInstrumentTrees();
    RebuildFunctionTrees();
}

void CMainFrame::ShowMain()
{
    RecalcLayout(); // before it shows: every window paints once, in its place
    ShowWindow(ini::GetInt(UserFile(), "MainWnd", "max", 1) ? SW_SHOWMAXIMIZED : SW_SHOWNORMAL);
    if (GetActiveWindow() != this)
        PutBehindAll(*this); // the user has turned to another program: he sees what he types there
    if (CView* view = g_viewList.ActiveView())
        view->SetFocus();
}

void CMainFrame::OnGetMinMaxInfo(MINMAXINFO* limits) { limits->ptMinTrackSize = { leastSize.cx, leastSize.cy }; }

// The place is that of the client area: how thick the desktop's frame is, nobody knows before the window shows.
void CMainFrame::RestorePlace()
{
    const std::string file = UserFile();
    const int left = ini::GetInt(file, "MainWnd", "left", 0);
    const int top = ini::GetInt(file, "MainWnd", "top", 0);
    CRect kept(left, top, left + ini::GetInt(file, "MainWnd", "width", 0), top + ini::GetInt(file, "MainWnd", "height", 0));
    const CRect work = g_state.IsOnSecondScreen() ? GetSecondWorkArea() : GetWorkArea(this);
    const bool isInside = kept.left >= work.left && kept.top >= work.top && kept.right <= work.right && kept.bottom <= work.bottom;
    kept.top = std::max(kept.top, work.top + GetSystemMetrics(SM_CYCAPTION)); // it may come from a desktop without title bars
    constexpr int roomForFrame = 32;
    CRect usual = work;
    usual.DeflateRect(roomForFrame, roomForFrame);
    MoveWindow(isInside && kept.Width() >= leastSize.cx && kept.Height() >= leastSize.cy ? kept : usual);
}

bool CMainFrame::SavePlace()
{
    CRect place = GetClientRect();
    ClientToScreen(&place);
    const bool isPlain = !IsZoomed() && !IsIconic();
    if (m_savedZoom == IsZoomed() && (!isPlain || place == m_savedPlace))
        return true;
    const std::string file = UserFile();
    ini::CBatch batch(file);
    ini::SetInt(file, "MainWnd", "max", IsZoomed());
    if (isPlain) {
        ini::SetInt(file, "MainWnd", "left", place.left);
        ini::SetInt(file, "MainWnd", "top", place.top);
        ini::SetInt(file, "MainWnd", "width", place.Width());
        ini::SetInt(file, "MainWnd", "height", place.Height());
    }
    if (!batch.Commit())
        return false;
    m_savedPlace = isPlain ? place : m_savedPlace;
    m_savedZoom = IsZoomed();
    return true;
}

void CMainFrame::FollowSettings()
{
    m_statusBar.FollowSettings();
    RecalcLayout();
    Invalidate();
}

bool CMainFrame::KeepSettings()
{
    files::CSteps steps;
    steps.Take(SavePlace());
    steps.Take(WriteSettingsFiles());
    return steps.AreDone();
}

// The user may leave, sign in anew or stay. A tour, and a program that is told to end, ask nobody.
int CMainFrame::AskHowToLeave()
{
    CLeaveDlg question(this);
    return question.DoModal();
}

bool CMainFrame::CanClose()
{
    if (g_bCalcBusy) {
        startsAgain = false;
        return false; // the calculation's own window ends it
    }
    if (!startsAgain && asksBeforeLeaving) {
        const int answer = AskHowToLeave();
        if (answer == IDCANCEL || answer < 0)
            return false;
        startsAgain = answer == IDRETRY;
        if (!startsAgain)
            LifeStep::RunAll(LifeStep::UserLeaves);
    }
    if (asksBeforeLeaving && !OfferToSaveLayouts()) {
        startsAgain = false;
        return false;
    }
    for (int answer = IDRETRY; answer != IDIGNORE && !KeepSettings();) {
        answer = CNotSavedDlg(this).DoModal();
        if (answer == IDCANCEL || answer < 0) {
            startsAgain = false;
            return false;
        }
    }
    g_state.isFrameRunning = false; // the first page may close now
    if (CHostFrame::CanClose())
        return true;
    g_state.isFrameRunning = true; // a page wants to stay, and the program with it
    startsAgain = false;
    return false;
}

void CMainFrame::UpdateStatus()
{
    m_statusBar.ShowState();
    if (g_state.isFrameRunning)
        DimPrices();
}

void CMainFrame::OnClock()
{
    if (m_listedInMenu != ListedInMenu() && !GetMenuBar()->IsOpen())
        MakeMainMenu();
    UpdateStatus();
}
