#include "data/shell/TerminalApp.h"

#include "data/bridge/OutsideModules.h"
#include "data/controls/ColorScheme.h"
#include "data/controls/GdiKit.h"
#include "data/controls/HoverTipList.h"
#include "data/controls/MenuColors.h"
#include "data/frame/FrameEvents.h"
#include "data/fxt/FxtUnit.h"
#include "data/grids/GridTabs.h"
#include "data/login/AdvancedAccount.h"
#include "data/login/LoginDlg.h"
#include "data/login/LoginEdition.h"
#include "data/login/NetAreaDlg.h"
#include "data/login/SavedPasswords.h"
#include "data/grids/GridTabSets.h"
#include "data/info/links/LinkOpener.h"
#include "data/pages/IndicatorTemplates.h"
#include "data/pages/com/ComView.h"
#include "data/pages/PageServices.h"
#include "data/pages/ViewList.h"
#include "data/quote/CustomCommands.h"
#include "data/quote/HostLists.h"
#include "data/quote/LinkWindows.h"
#include "data/quote/MainConfig.h"
#include "data/quote/OemOptions.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/QuoteProtocol.h"
#include "data/quote/UserRights.h"
#include "data/layouts/LayoutActions.h"
#include "data/layouts/LayoutList.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/settings/SettingsFiles.h"
#include "data/store/table/CodeGroups.h"
#include "data/shell/assist/TradePrograms.h"
#include "data/shell/LogFile.h"
#include "data/shell/MainFrame.h"
#include "data/shell/Openers.h"
#include "data/shell/PageKinds.h"
#include "data/shell/Schemes.h"
#include "data/shell/ShellIcons.h"
#include "data/shell/Tour.h"
#include "data/store/LifeStep.h"
#include "data/store/LinkState.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LocalStores.h"
#include "data/store/ShellServices.h"
#include "data/store/StoreFiles.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/settings/UserSettings.h"
#include "modules/formulacalc/CalcInterface.h"
#include "modules/usersync/UserSync.h"
#include "modules/utilkit/Keys.h"
#include "modules/wire/Wire.h"
#include "platform/base/Clock.h"
#include "platform/base/DesktopPath.h"
#include "platform/base/Files.h"
#include "platform/base/Modules.h"
#include "platform/base/Programs.h"
#include "platform/base/ReplacedProgram.h"
#include "platform/base/Text.h"
#include "platform/ui/KeyGuard.h"
#include "platform/ui/ModalDialogs.h"
#include "platform/ui/ProgramIcon.h"
#include "platform/ui/Session.h"

#include <malloc.h>
#include <thread>
#include <utility>

namespace
{

// The main and the second host that the user's lists name first. Without any list the terminal talks to this machine.
struct HostAddress
{
    std::string address = "127.0.0.1";
    int port;
};
HostAddress FirstHost(const HostTable& hosts, int port)
{
    if (hosts.count <= 0)
        return { .port = port };
    const int first = std::clamp<int>(hosts.primaryHost, 0, hosts.count - 1);
    return { std::string(text::Field(hosts.address[first])), hosts.port[first] };
}

std::string ProgramName()
{
    std::error_code failure;
    return text::FromUtf8(std::filesystem::read_symlink("/proc/self/exe", failure).filename().native());
}

// One refused library may mean several: the user reads it once.
void AskToStartAnew()
{
    static bool isAsking = false;
    if (std::exchange(isAsking, true))
        return;
    ShowMessageBox(0, "程序文件已经升级,请重新启动程序后再使用此功能!", MB_ICONINFORMATION);
    isAsking = false;
}

// A chart notes its zoom for the next one when it closes. A program that is killed closes no charts, so they do it now.
void NoteOpenCharts()
{
    for (InstrumentView* page : g_viewList.GetViews<InstrumentView>())
        page->KeepDefaults();
}

void TakePageOptions()
{
    constexpr size_t mostModules = 8;
    g_comOptions.onlyWholeTabs = true;
    g_comOptions.hasForecast = TabCountForRights() > 3;
    g_comOptions.hasForecastPages = GetEditionNumber("Version", "ReportEnginePages") != 0;
    g_comOptions.hasHongKongInfo = g_state.isHongKongEdition;
    g_comOptions.hasFinancePerspective = GetEditionNumber("Version", "FinancePerspective") != 0;
    g_comOptions.hasInfoWorkshop = GetEditionNumber("Version", "InfoWorkshop") != 0;
    g_extTabOptions.webTitle = g_oemOptions.SwitchMoreWebStr1;
    g_extTabOptions.webAddress = g_oemOptions.SwitchMoreWebUrl1;
    g_extTabOptions.infoTabs.clear();
    for (const OemUiOptions::MetaKind& kind : g_oemOptions.GPMetaKinds)
        g_extTabOptions.infoTabs.push_back({ .title = kind.name, .id = kind.type });
    g_comOptions.modules.clear();
    for (const OemUiOptions::Link& link : g_oemOptions.VBarLinks) {
        if (g_comOptions.modules.size() < mostModules && !link.name.empty())
            g_comOptions.modules.push_back({ link.name, link.address });
    }
}

// A broker's program has dressed the terminal anew, with a picture library of its own: its options are in force at once.
constexpr std::uint32_t EditionDressed = 2184;
const FrameMessageHandler takesNewDress(EditionDressed, [](CWnd& frame, WPARAM, LPARAM) -> LRESULT {
    if (LoadOemResourceName()) {
        LoadOemUiOptions(g_oemOptions, UsesQj());
        TakePageOptions();
        static_cast<CMainFrame&>(frame).FollowSettings();
    }
    return 0;
});

} // namespace

CTerminalApp::CTerminalApp(std::span<char*> commandLine) : m_commandLine(commandLine) {}
CTerminalApp::~CTerminalApp() = default;

bool CTerminalApp::InitInstance()
{
    m_options = ReadStartOptions(m_arguments);
    HideAccount(m_commandLine);
    g_callersAccount = { m_options.user, m_options.password, AccountByHand };
    if (g_strHomePath.empty()) // a test has its own
        m_areSettingsKept = FindFolders(GetModuleDir());
    m_program = g_strHomePath + ProgramName(); // now: an upgrade may put another file in its place
    ReadMainConfiguration();
    if (!TakeUserFolder() && !m_options.canRunTwice) {
        CallToFront();
        if (!FollowLastProgram())
            return false;
    }
    if (g_state.writesLog)
        g_log.Open(g_strUserPath, "terminal", true);
    return Start();
}

// Whichever step fails has told the user why.
bool CTerminalApp::Start()
{
    const auto fail = [this] {
        m_exitCode = EXIT_FAILURE;
        return false;
    };
    ConnectServices();
    modules::TellOfRefusal([] { LinkWindows().RunLater(AskToStartAnew); });
    SetHostToday(clocks::Today());
    ReadSettingsFiles();
    UseColorScheme(g_schemes[g_settings.colorScheme]);
    UseMenuColors();
    SetProgramIcon(ProgramPicture);
    if (!m_areSettingsKept)
        ShowMessageBox(0, "用户目录不能写入，本次所作的改动不会保存：\n" + ShowPath(g_strUserPath), MB_ICONWARNING);
    ReadEdition();
    LifeStep::RunAll(LifeStep::AfterSettings);
    if (!StartOutsideModules() || !CreateLinks() || !LoadHostsAndAreas())
        return fail();
    if (m_options.tour.empty())
        AskForFirstTradeProgram();
    if (!SignIn())
        return false;
    if (!LoadTables() || !StartRunModules())
        return fail();
    LoadPriPack();
    LoadPriBand();
    LifeStep::RunAll(LifeStep::AfterLogin);
    RegisterPages(*this);
    return OpenFrame() || fail();
}

bool CTerminalApp::OpenFrame()
{
    m_frame = std::make_unique<CMainFrame>();
    if (!m_frame->CreateMain()) {
        m_frame.reset();
        ShowMessageBox(0, "不能创建主窗口!", MB_OK | MB_ICONERROR);
        return false;
    }
    StartFrameModules(m_frame->m_hWnd);
    m_pMainWnd = m_frame.get();
    g_state.isFrameRunning = true;
    OpenFirstPage();
    m_frame->ShowMain();
    m_frameShown = GetTickCount();
    if (m_login)
        m_login->PassKeysTo(m_frame->m_hWnd);
    LifeStep::RunAll(LifeStep::FrameOpened);
    if (!m_options.isOffline)
        m_frame->GoOnline();
    if (!m_options.tour.empty())
        StartTour(*m_frame, m_options.tour, { m_options.tourWidth, m_options.tourHeight }, m_exitCode);
    return true;
}

// The look and the options of this edition. Modules ask for them when they start.
void CTerminalApp::ReadEdition()
{
    LoadOemUiOptions(g_oemOptions, UsesQj());
    ReadLoginEdition();
    g_expandPosterAddress = [](std::string& address) {
        ExpandUrlMacros(address, nullptr, IsTrustedOrigin(address) ? Origin::Own : Origin::Outside);
    };
    TakePageOptions();
    ClearAccountCaches();
}

// Called once the trade client is loaded: its broker decides which edition this is.
bool CTerminalApp::LoadHostsAndAreas()
{
    TakeTradeSwitches();
    LoadHostLists(DescriptionLists, 0, GetQzvIniPassPhrase());
    g_userSync = CreateLocalUserSync(g_strHomePath + "accounts.ini");
    if (!g_customCommands.Load(GetEditionNumber("Version", "HasAreas"), g_editionCode)) {
        ShowMessageBox(0, "模块配置装载失败!请检查运行环境是否正确.", MB_OK | MB_ICONERROR);
        return false;
    }
    ReadCurrentArea();
    if (g_currentArea < 0 && g_customCommands.GetAreaCount() > 0 && !m_options.isOffline && m_options.tour.empty())
        CNetAreaDlg().DoModal();
    return true;
}

// False when the user gave up. Without him, as on a tour, the terminal starts with what lies on the disk if no host answers.
bool CTerminalApp::SignIn()
{
    if (!m_options.isOffline) {
        m_login = std::make_unique<CLoginDlg>();
        CLoginDlg& login = *m_login;
        login.isUnattended = !m_options.tour.empty();
        login.signsInAtOnce = m_options.isSecondStart;
        if (m_areSettingsKept)
            KeepDesktopShortcut(m_options.isSecondStart);
        const int result = login.DoModalAndStay();
        m_startsAgain = login.startsAgain;
        if (result != IDOK && result != CLoginDlg::Offline)
            return false;
        m_options.isOffline = result == CLoginDlg::Offline;
        g_log.Printf("login: %s", login.GetStatusText().c_str());
        if (login.isUnattended && m_options.isOffline)
            std::fprintf(stderr, "%s\n", text::ToUtf8(login.GetStatusText()).c_str());
    } else {
        ReadMainConfig();
        ReadSavedUser(); // the reader forgets whether his password is kept
    }
    if (m_options.isOffline)
        PointLinks(); // after a login the main link is up already and stays with its host
    g_state.isOffline = m_options.isOffline;
    return true;
}

void CTerminalApp::ConnectServices()
{
    g_shell.messageBox = [windowThread = std::this_thread::get_id()](
                             HWND owner, std::string_view text, std::uint32_t type, std::string_view caption) {
        CWnd* over = CWnd::FromHandle(owner);
        // The box belongs to the dialog in front, if that waits for an answer, or if its owner does or there is none. Over the frame it
        // would slip behind that dialog, which could still be used, but not closed.
        if (std::this_thread::get_id() == windowThread)
            if (auto* inFront = dynamic_cast<CDialog*>(CWnd::GetActiveWindow());
                inFront && (inFront->IsModal() || !over || !over->GetTopLevelParent()->IsWindowEnabled()))
                over = inFront;
        CWnd* main = GetMainWnd();
        CWnd none;
        return (over ? over : main ? main : &none)->MessageBox(text, caption, type);
    };
    g_shell.pumpMessages = [] { return PumpMessages(); };
    g_shell.sendToFrame = [](std::uint32_t message, WPARAM wParam, LPARAM lParam) { return SendToFrame(message, wParam, lParam); };
    g_onBlocksChanged = [] { PostToFrame(WM_REFRESH_VIEWS); };
    g_shell.isFrameShown = [] { return GetMainWnd() && GetMainWnd()->IsWindowVisible(); }; // also while minimised
    g_shell.isUserThere = [] { return GetIdleMilliseconds() < 60'000; };
    g_shell.open = [](std::string_view target) {
        // Before the login there is only its dialog to show it.
        const auto tell = [over = GetWaitingDialog(), name = files::Exists(target) ? ShowPath(target) : std::string(target)] {
            ShowMessageBox(over, "不能打开,可能没有安装相应的程序:\r\n" + name, MB_ICONWARNING | MB_PASSING);
        };
        if (!OpenThroughDesktop(target, tell))
            tell();
    };
    g_shell.activeIndex = [] { return GetActiveViewCodeIndex(); };
    g_shell.countPageTurns = [] { return g_viewList.CountTurns(); };
    ConnectPageServices();
}

bool CTerminalApp::CreateLinks()
{
    for (int channel : { 0, 1 }) {
        m_links[channel] = std::make_unique<CQuoteConnection>(channel);
        g_quoteConnections[channel] = m_links[channel].get();
    }
    g_quoteProtocol = std::make_unique<CQuoteProtocol>();
    return g_quoteProtocol->Init();
}

void CTerminalApp::PointLinks()
{
    const HostAddress hosts[] = { FirstHost(HqHosts, wire::MainPort), FirstHost(DsHosts, wire::SecondPort) };
    for (int channel : { 0, 1 })
        m_links[channel]->SetHost(hosts[channel].address.c_str(), hosts[channel].port);
}

bool CTerminalApp::LoadTables()
{
    CreateLocalStores();
    if (!g_stockTable->LoadCodeTables(m_options.isOffline))
        return false;
    LoadConfigTablesAndDs();
    CreateDataFolders();
    LoadUserBlocks();
    LoadGridTabs(); // they name blocks and markets
    return true;
}

void CTerminalApp::OpenFirstPage()
{
    const std::string& first = g_settings.firstLayout;
    const char* name = first == "平台首页" ? "HomePage" : FindLayoutByName(first, ScreenLayoutRecord::Custom) >= 0 ? "Com2" : "Grid";
    const CView* page = ActivateViewByName(HasPage(name) ? name : "Grid");
    g_firstPage = page ? page->m_hWnd : 0;
}

// Not before the desktop has turned to the main window: keys that go to no window are lost. Some desktops leave it to the user.
void CTerminalApp::CloseLogin()
{
    constexpr std::uint64_t patience = 1000;
    if (m_frameShown && (!HasKeyboard(m_login->m_hWnd) || GetTickCount() - m_frameShown >= patience))
        m_login.reset();
}

// Function keys are for the whole program: one of them shows and hides the trade window.
static bool IsForPage(const MSG& message)
{
    const bool isButton = message.message == WM_LBUTTONDOWN || message.message == WM_RBUTTONDOWN || message.message == WM_MOUSEWHEEL;
    const bool isKey = message.message == WM_KEYDOWN && (message.wParam < VK_F1 || message.wParam > VK_F12);
    const CWnd* page = isButton || isKey ? g_viewList.ActiveView() : nullptr;
    return page && (page->m_hWnd == message.hwnd || page->IsChild(CWnd::FromHandle(message.hwnd)));
}

// Settings are written when the program is next idle after a key or a button, so that a crash loses none.
bool CTerminalApp::PreTranslateMessage(MSG* message)
{
    m_hasUserActed |= message->message == WM_KEYUP || message->message == WM_SYSKEYUP || message->message == WM_LBUTTONUP
        || message->message == WM_RBUTTONUP;
    if (IsForPage(*message))
        g_viewList.NoteTurn();
    if (g_hoverTips)
        g_hoverTips->RelayEvent(*message);
    return false;
}

// They are also written once a second, for what changes without a key or a button or only after a dialog has closed. By the second
// time the start is over, and the memory that it alone needed is given back: on a large screen a quarter of all.
bool CTerminalApp::OnIdle(long count)
{
    constexpr std::uint64_t pause = 1000;
    if (m_login)
        CloseLogin();
    if (count == 0 && (std::exchange(m_hasUserActed, false) || GetTickCount() - m_lookedAround >= pause)) {
        m_lookedAround = GetTickCount();
        if (++m_looks == 2)
            malloc_trim(0);
        ComeToFrontWhenCalled();
        if (m_frame && g_state.isFrameRunning)
            KeepSettings();
    }
    return CWinApp::OnIdle(count);
}

// The user is told once that the disk is full, not at every key.
void CTerminalApp::KeepSettings()
{
    NoteOpenCharts();
    const bool wereKept = std::exchange(m_areSettingsKept, m_frame->KeepSettings());
    if (wereKept && !m_areSettingsKept)
        ShowMessageBox(m_frame->m_hWnd, "设置不能存盘!\n" + files::LastErrorText(), MB_ICONWARNING | MB_SERVICE_NOTIFICATION);
    else if (const std::string report = TakeDamageReport(); !report.empty())
        ShowMessageBox(m_frame->m_hWnd, report, MB_ICONWARNING | MB_SERVICE_NOTIFICATION);
}

// Without a window the call stays unanswered: the program that makes it takes over from one that ends.
void CTerminalApp::ComeToFrontWhenCalled()
{
    CWnd* window = GetMainWnd() ? GetMainWnd() : CWnd::FromHandle(g_hConnectDlg);
    if (!window || !WasCalledToFront())
        return;
    if (window->IsIconic() || !window->IsWindowVisible())
        window->ShowWindow(SW_RESTORE);
    if (window->IsWindowEnabled())
        window->SetForegroundWindow();
    else
        window->BringWindowToTop(); // the keys stay with its dialog
}

// Without a frame no settings are written: a start that ended with the login has changed none, and a second program has not even read
// them.
void CTerminalApp::CloseFrame()
{
    if (!m_frame)
        return;
    g_state.isFrameRunning = false;
    m_startsAgain |= m_frame->startsAgain;
    if (m_frame->m_hWnd) { // the session ends: nobody is asked
        SaveLayoutsUnasked();
        m_frame->KeepSettings();
        m_frame->DestroyWindow();
    }
    EndFrameModules();
    m_frame.reset();
    if (!WriteSettingsFiles()) // with what the pages remembered when they were closed
        g_log.Printf("the settings can't be written: %s", files::LastErrorText().c_str());
}

int CTerminalApp::ExitInstance()
{
    m_login.reset();
    CloseFrame();
    for (auto& link : m_links) {
        if (link)
            link->Close();
    }
    g_formulas.reset(); // keeps the parameters
    // The old table writes its quotes back.
    g_stockTable = std::make_unique<CStockTable>();
    FreeGridTabSets();
    g_quoteProtocol.reset();
    for (int channel : { 0, 1 }) {
        g_quoteConnections[channel] = nullptr;
        m_links[channel].reset();
    }
    g_userSync.reset();
    g_GdiKit.DeleteAll();
    UnloadOutsideModules();
    g_shell = {}; // no window is left to serve
    g_log.Close();
    LeaveUserFolder();
    if (m_startsAgain && !StartProgram(m_program, { "nodetect" })) // without the caller's account: its user signs in anew
        std::fprintf(stderr, "%s: %s\n", files::NativePath(m_program).c_str(), text::ToUtf8(files::LastErrorText()).c_str());
    return m_exitCode ? m_exitCode : CWinApp::ExitInstance();
}
