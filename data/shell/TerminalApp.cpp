#include "data/shell/TerminalApp.h"

#include "data/bridge/OutsideModules.h"
#include "data/controls/ColorScheme.h"
#include "data/controls/GdiKit.h"
#include "data/controls/MenuColors.h"
#include "data/login/AdvancedAccount.h"
#include "data/login/LoginDlg.h"
#include "data/login/LoginEdition.h"
#include "data/login/NetAreaDlg.h"
#include "data/login/SavedPasswords.h"
#include "data/pages/ChartStates.h"
#include "data/pages/IndicatorTemplates.h"
#include "data/pages/ComView.h"
#include "data/pages/PageServices.h"
#include "data/pages/ViewList.h"
#include "data/quote/ConfigLists.h"
#include "data/quote/CustomCommands.h"
#include "data/quote/HostLists.h"
#include "data/quote/MainConfig.h"
#include "data/quote/OemOptions.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/QuoteProtocol.h"
#include "data/shell/FunctionRights.h"
#include "data/shell/Layouts.h"
#include "data/shell/LogFile.h"
#include "data/shell/MainFrame.h"
#include "data/shell/Openers.h"
#include "data/shell/PageKinds.h"
#include "data/shell/Schemes.h"
#include "data/shell/Tour.h"
#include "data/store/GlobalState.h"
#include "data/store/LocalStores.h"
#include "data/store/ShellServices.h"
#include "data/store/UserBlocks.h"
#include "data/store/UserSettings.h"
#include "modules/formulacalc/CalcInterface.h"
#include "modules/usersync/UserSync.h"
#include "modules/utilkit/Keys.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Modules.h"
#include "platform/base/Programs.h"
#include "platform/base/Text.h"

#include <malloc.h>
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

constexpr int mainPort = 7709;
constexpr int secondPort = 7721;

void TakePageOptions()
{
    constexpr size_t mostModules = 8;
    g_comOptions.onlyWholeTabs = true;
    g_comOptions.hasForecast = g_oemOptions.HasGraphTS != 0;
    g_comOptions.hasHongKongInfo = g_state.isHongKongEdition;
    g_comOptions.modules.clear();
    for (const OemUiOptions::Link& link : g_oemOptions.VBarLinks) {
        if (g_comOptions.modules.size() < mostModules && !link.name.empty())
            g_comOptions.modules.push_back({ link.name, link.address });
    }
}

} // namespace

// Tables are read through large buffers that come and go. Memory that stays costs less than fresh pages for each.
CTerminalApp::CTerminalApp()
{
    constexpr int largest = 64 * 1024 * 1024;
    mallopt(M_MMAP_THRESHOLD, largest);
    mallopt(M_TRIM_THRESHOLD, largest);
}

CTerminalApp::~CTerminalApp() = default;

bool CTerminalApp::InitInstance()
{
    m_options = ReadStartOptions(m_arguments);
    g_callersAccount = { m_options.user, m_options.password, AccountByHand };
    if (g_strHomePath.empty()) // a test has its own
        FindFolders();
    ReadMainConfiguration();
    if (!m_options.canRunTwice && !TakeUserFolder())
        return false;

    if (g_state.isDebugMode)
        g_log.Open(g_strUserPath, "terminal", true);
    ReadUserSettings();
    ReadChartStates();
    LoadShortcutStrings();
    LoadInfoProviderLists();
    LoadFunctionRights();
    ReloadLayoutList();
    LoadSchemes();
    UseColorScheme(g_schemes[g_settings.colorScheme]);
    UseMenuColors();
    ConnectServices();
    if (!StartOutsideModules())
        return false;
    if (!ReadEdition())
        return false;
    CreateLinks();
    if (!SignIn() || !LoadTables() || !StartRunModules())
        return false;

    LoadPriPack();
    LoadPriBand();
    RegisterPages(*this);
    m_frame = std::make_unique<CMainFrame>();
    if (!m_frame->CreateMain())
        return false;
    StartFrameModules(m_frame->m_hWnd);
    m_pMainWnd = m_frame.get();
    g_state.isFrameRunning = true;
    OpenFirstPage();
    m_frame->ShowMain();
    if (!m_options.isOffline)
        m_frame->GoOnline();
    if (!m_options.tour.empty())
        StartTour(*m_frame, m_options.tour, { m_options.tourWidth, m_options.tourHeight });
    return true;
}

// What dresses the program and filters its hosts.
bool CTerminalApp::ReadEdition()
{
    LoadOemUiOptions(g_oemOptions, LoadLibrary("QJ.dll") != nullptr);
    ReadLoginEdition();
    TakePageOptions();
    ClearAccountCaches();
    TakeTradeSwitches();
    LoadHostLists(DescriptionLists, 0, GetQzvIniPassPhrase());
    g_userSync = CreateLocalUserSync(g_strHomePath + "accounts.ini");
    if (!g_customCommands.Load(ini::GetInt(g_strHomePath + "Revazez.dll", "Version", "HasAreas"), g_editionCode)) {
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
        CLoginDlg login;
        login.isUnattended = !m_options.tour.empty();
        login.signsInAtOnce = m_options.isSecondStart;
        if (m_options.isSecondStart)
            KeepDesktopShortcut();
        const int result = login.DoModal();
        m_startsAgain = login.startsAgain;
        if (result != IDOK && result != CLoginDlg::Offline)
            return false;
        m_options.isOffline = result == CLoginDlg::Offline;
        g_log.Printf("login: %s", login.GetStatusText().c_str());
        if (login.isUnattended && m_options.isOffline)
            std::fprintf(stderr, "%s\n", text::ToUtf8(login.GetStatusText()).c_str());
    } else {
        ReadMainConfig();
    }
    PointLinks();
    g_state.isOffline = m_options.isOffline;
    return true;
}

void CTerminalApp::ConnectServices()
{
    g_shell.messageBox = [](HWND owner, std::string_view text, std::uint32_t type, std::string_view caption) {
        CWnd* over = CWnd::FromHandle(owner);
        CWnd* main = GetMainWnd();
        CWnd none;
        return (over ? over : main ? main : &none)->MessageBox(text, caption, type);
    };
    g_shell.pumpMessages = [] { return PumpMessages(); };
    g_shell.sendToFrame = [](std::uint32_t message, WPARAM wParam, LPARAM lParam) { return SendToFrame(message, wParam, lParam); };
    g_shell.isFrameShown = [] { return GetMainWnd() && GetMainWnd()->IsWindowVisible() && !GetMainWnd()->IsIconic(); };
    g_shell.open = [](std::string_view target) { OpenThroughDesktop(target); };
    g_shell.activeIndex = [] { return GetActiveViewCodeIndex(); };
    g_shell.tradeCache = GetCachedHoldings;
    ConnectPageServices();
}

void CTerminalApp::CreateLinks()
{
    for (int channel : { 0, 1 }) {
        m_links[channel] = std::make_unique<CQuoteConnection>(channel);
        g_quoteConnections[channel] = m_links[channel].get();
    }
    g_quoteProtocol = std::make_unique<CQuoteProtocol>();
    g_quoteProtocol->Init();
}

void CTerminalApp::PointLinks()
{
    const HostAddress hosts[] = { FirstHost(HqHosts, mainPort), FirstHost(DsHosts, secondPort) };
    for (int channel : { 0, 1 })
        m_links[channel]->SetHost(hosts[channel].address.c_str(), hosts[channel].port);
}

bool CTerminalApp::LoadTables()
{
    CreateLocalStores();
    g_stockTable = std::make_unique<CStockTable>();
    if (!g_stockTable->LoadCodeTables(m_options.isOffline))
        return false;
    LoadConfigTablesAndDs();
    CreateDataFolders();
    LoadBlockConfig();
    LoadBlockColors();
    LoadUserBlocks();
    return true;
}

void CTerminalApp::OpenFirstPage()
{
    const std::string& first = g_settings.firstLayout;
    const char* name = first == "平台首页" ? "HomePage" : FindLayoutByName(first, ScreenLayoutRecord::Custom) >= 0 ? "Com2" : "Grid";
    const CView* page = ActivateViewByName(HasPage(name) ? name : "Grid");
    g_firstPage = page ? page->m_hWnd : 0;
}

// What the user sets is on the disk as soon as his hand rests: a program that dies takes nothing along.
bool CTerminalApp::PreTranslateMessage(MSG* message)
{
    m_hasUserActed |= message->message == WM_KEYUP || message->message == WM_SYSKEYUP || message->message == WM_LBUTTONUP || message->message == WM_RBUTTONUP;
    return false;
}

bool CTerminalApp::OnIdle(long count)
{
    if (count == 0 && m_frame && g_state.isFrameRunning && std::exchange(m_hasUserActed, false))
        KeepSettings();
    return CWinApp::OnIdle(count);
}

// A full disk is told once, while there is time to make room, not at every key.
void CTerminalApp::KeepSettings()
{
    const bool wereKept = std::exchange(m_areSettingsKept, m_frame->KeepSettings());
    if (wereKept && !m_areSettingsKept)
        ShowMessageBox(m_frame->m_hWnd, "设置不能存盘!\n" + files::LastErrorText(), MB_ICONWARNING);
}

int CTerminalApp::ExitInstance()
{
    g_state.isFrameRunning = false;
    const bool startsAgain = m_startsAgain || (m_frame && m_frame->startsAgain);
    if (m_frame)
        EndFrameModules();
    m_frame.reset();
    if (!(WriteChartStates() & WriteUserSettings())) // with what the charts remembered when they were closed
        g_log.Printf("the charts' settings can't be written: %s", files::LastErrorText().c_str());
    for (auto& link : m_links) {
        if (link)
            link->Close();
    }
    g_formulas.reset(); // keeps the parameters
    g_stockTable.reset(); // writes the quotes back
    g_quoteProtocol.reset();
    for (int channel : { 0, 1 }) {
        g_quoteConnections[channel] = nullptr;
        m_links[channel].reset();
    }
    g_GdiKit.DeleteAll();
    UnloadOutsideModules();
    g_log.Close();
    LeaveUserFolder();
    if (startsAgain)
        StartProgram(g_strHomePath + "data", { "nodetect" });
    return CWinApp::ExitInstance();
}
