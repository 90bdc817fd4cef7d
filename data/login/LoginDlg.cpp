#include "data/login/LoginDlg.h"

#include "data/bridge/OutsideModules.h"
#include "data/controls/ControlHelpers.h"
#include "data/ids/Messages.h"
#include "data/login/AdvSettingsDlg.h"
#include "data/login/BrokerService.h"
#include "data/login/CommSettingsDlg.h"
#include "data/login/HostSpeedTestDlg.h"
#include "data/login/LoginEdition.h"
#include "data/login/RiskDeclarationDlg.h"
#include "data/login/SavedPasswords.h"
#include "data/login/SystemCheck.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/ConnectPatience.h"
#include "data/quote/HostLists.h"
#include "data/quote/HostProbe.h"
#include "data/quote/HostTable.h"
#include "data/quote/MainConfig.h"
#include "data/quote/OemOptions.h"
#include "data/quote/TradeAccounts.h"
#include "data/quote/UserRights.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/StoreFiles.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/TradingTime.h"
#include "modules/usersync/UserSync.h"
#include "modules/utilkit/Keys.h"
#include "platform/base/Base.h"
#include "platform/ui/ModalDialogs.h"
#include "platform/ui/Session.h"

#include <utility>

BEGIN_MESSAGE_MAP(CLoginDlg, CDialog)
    ON_WM_DESTROY()
    ON_WM_ERASEBKGND()
    ON_WM_NCHITTEST()
    ON_WM_TIMER()
    ON_WM_SHOWWINDOW()
    ON_MESSAGE(WM_LOGIN_PRESSED, OnLoginPressed)
    ON_MESSAGE(WM_LOGIN_START, OnStartLogin)
    ON_MESSAGE(WM_QUOTE_CONNECT_DONE, OnQuoteConnectDone)
    ON_MESSAGE(WM_QUOTE_REPLY, OnQuoteReply)
    ON_MESSAGE(WM_LOGIN_CONNECT_FAILED, OnConnectFailed)
    ON_MESSAGE(WM_LOGIN_REGISTER, OnRegister)
    ON_MESSAGE(WM_LOGIN_SPEED_TEST, OnSpeedTest)
    ON_MESSAGE(WM_SKINBTN_CLICKED, OnSkinButton)
    ON_CBN_SELCHANGE(HostList, OnHostChosen)
    ON_CBN_SELCHANGE(KindList, OnKindChosen)
    ON_CBN_SELCHANGE(BranchList, OnBranchChosen)
    ON_CBN_SELCHANGE(VerifyList, OnVerifyModeChosen)
    ON_BN_CLICKED(SaveAccountCheck, OnAccountChecks)
    ON_BN_CLICKED(EncryptAccountCheck, OnAccountChecks)
    ON_COMMAND(SettingsCommand, OnCommSettings)
    ON_COMMAND(AdvancedButton, OnAdvancedSettings)
END_MESSAGE_MAP()

namespace
{

constexpr int sendPeriod = 100;
constexpr int userNameBytes = 49, passwordBytes = 19;

bool g_isTryingOthers = false;

void OpenAddress(const std::string& address)
{
    if (g_shell.open && !address.empty())
        g_shell.open(address);
}

void EnsureBaseDbf()
{
    const std::string own = g_strUserPath + "hq_cache\\base.dbf";
    if (files::Exists(own) || !files::Exists(g_strHomePath + "base.dbf"))
        return;
    files::Delete(g_strUserPath + "hq_cache\\base.map"); // the installation's figures are older than it says
    files::Copy(g_strHomePath + "base.dbf", own);
}

} // namespace

constexpr int dialogTemplate = 11001;

CLoginDlg::CLoginDlg(CWnd* parent) : CDialog(dialogTemplate, parent)
{
    m_accounts.isShown = [this] { return ShowsAccounts(); };
    m_accounts.onChanged = [this] {
        Arrange();
        UpdateTypeButtons();
    };
    m_sequence.onStatus = [this](std::string_view text) { SetStatusText(text); };
    m_sequence.onProgress = [this](int percent) { SetProgress(percent); };
    m_sequence.onEnd = [this](const LoginEnd& end) { OnSequenceEnd(end); };
    brokerservice::Trigger(brokerservice::LoginOpens);
}

CLoginDlg::~CLoginDlg()
{
    DestroyWindow(); // while its handlers are there
    CSafeEdit::WipeString(m_password);
    brokerservice::Trigger(brokerservice::LoginCloses);
}

int CLoginDlg::DoModalAndStay()
{
    m_staysOpen = true;
    if (!Create(dialogTemplate))
        return -1;
    ShowWindow(SW_SHOW);
    if (!m_isEnding)
        RunModalLoop();
    LeaveLinks();
    return m_answer;
}

void CLoginDlg::PassKeysTo(HWND next)
{
    if (m_nextKeys)
        m_nextKeys->SetBehind(next);
}

// ---- Opening

bool CLoginDlg::OnInitDialog()
{
    g_hLoginDlg = m_hWnd;
    if (!tradeLoginOnly) // else the frame goes on looking after its links
        g_hConnectDlg = g_hCommWnd = m_hWnd;
    if (!g_onLinkLost) { // before there is a main frame
        m_hearsOfLostLinks = true;
        g_onLinkLost = [this](int channel) {
            if (channel == 0)
                PostMessage(WM_LOGIN_CONNECT_FAILED);
        };
    }
    ReadMainConfig();
    ReadSavedUser(); // the reader forgets what the last login chose
    ClearTheWayOfTables();
    EnsureBaseDbf();
    m_userName = g_mainConfig.userName;
    m_savePassword = g_mainConfig.savesPassword;
    if (m_savePassword)
        ReadSavedPassword(LoginPasswordPrefix, m_password);
    if (startupMode && g_mainConfig.everyFirstHost) {
        HqHosts.primaryHost = ClampHostIndex(HqHosts, 0);
        DsHosts.primaryHost = ClampHostIndex(DsHosts, 0);
    }
    for (HostTable* hosts : { &HqHosts, &L2Hosts, &SsDsHosts }) {
        if (hosts->count > 0 && !IsInArea(*hosts, hosts->primaryHost))
            hosts->primaryHost = static_cast<std::int16_t>(FirstHostInArea(*hosts));
    }

    AskForDebugMode();
    TakeTradeSwitches();
    LoadAccountKinds(true, g_editionCode);
    ReadRecentAccounts();
    m_accounts.ReadChoices();
    if (g_tradeAccounts.kinds.empty() && !tradeLoginOnly)
        g_loginType = QuotesOnly;

    CreateSkin();
    FillHostCombo();
    m_accounts.FillAccountLists();
    UpdateData(false);
    m_accounts.ApplyVerifyMode(CAccountArea::FromStart);
    EnableInputs(1);
    SetWindowText(g_mainConfig.titleName + (g_mainConfig.showsVersion == 1 ? std::string("V") + ProgramVersion : ""));
    const std::string& welcome = g_loginEdition.welcome;
    SetStatusText(welcome.empty()      ? text::Format("欢迎使用%sV%s", g_mainConfig.titleName.c_str(), ProgramVersion)
            : welcome.starts_with('@') ? ""
                                       : welcome);
    if (tradeLoginOnly && IsPaperTradeOn())
        SetStatusText("首次使用: 自选帐号和密码,即可开设模拟帐号。");
    if (!refusal.empty()) {
        ShowFault(refusal);
        ComesUnasked(*this);
    }
    if (startupMode && g_state.IsOnSecondScreen()) {
        const CRect place = GetClientRect();
        const CPoint middle = GetSecondWorkArea().CenterPoint();
        MoveWindow(middle.x - place.Width() / 2, middle.y - place.Height() / 2, place.Width(), place.Height());
    }
    SetTimer(SendTimer, sendPeriod);
    if (!g_hMainWnd)
        SetTimer(IdleTradeTimer, 60000);
    if (CAccountArea::OffersModes(4, 4))
        SetTimer(AccountsTimer, 500);
    FocusFirst();
    if (g_oemOptions.AlwaysSoftKey)
        PostMessage(WM_SKINBTN_CLICKED, 0, SoftKeyButton);
    return false;
}

void CLoginDlg::AskForDebugMode()
{
    if (!startupMode || isUnattended || !g_mainConfig.isDebugMode)
        return;
    g_state.isDebugMode =
        ShowMessageBox(m_hWnd, "您是否是调试版方式进入客户端?\r\n调试版用于调试新功能和校对数据等", MB_OKCANCEL | MB_ICONQUESTION) == IDOK;
    g_mainConfig.isDebugMode = g_state.isDebugMode;
    if (g_state.isDebugMode)
        g_state.productName = "Quelmar[调试模式]";
}

void CLoginDlg::FocusFirst()
{
    if (ShowsAccounts())
        m_accounts.FocusFirst();
    else
        m_login.SetFocus();
}

void CLoginDlg::OnDestroy() { LeaveLinks(); }

void CLoginDlg::LeaveLinks()
{
    if (std::exchange(m_hearsOfLostLinks, false))
        g_onLinkLost = {};
    if (g_hLoginDlg == m_hWnd)
        g_hLoginDlg = 0;
    if (g_hConnectDlg == m_hWnd)
        g_hConnectDlg = 0;
    if (g_hCommWnd == m_hWnd)
        g_hCommWnd = g_hMainWnd.load();
}

void CLoginDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Text(exchange, UserEdit, m_userName);
    DDV_MaxChars(exchange, m_userName, userNameBytes);
    DDX_Text(exchange, PasswordEdit, m_password);
    DDV_MaxChars(exchange, m_password, passwordBytes);
    DDX_Check(exchange, SavePasswordCheck, m_savePassword);
    m_accounts.DoDataExchange(exchange);
}

void CLoginDlg::OnShowWindow(bool isShown, unsigned)
{
    if (!isShown || std::exchange(m_wasShown, true))
        return;
    const bool isAsked = GetEditionNumber("Other", "AutoLogo") != 0 || (g_loginEdition.startsAtOnce && !g_hMainWnd);
    if (signsInAtOnce || isUnattended || (isAsked && !tradeLoginOnly))
        PostMessage(WM_COMMAND, IDOK);
    if (g_loginEdition.onlyVerifies)
        Tell(
            "提示：这是您首次使用本系统，\r\n\r\n点[确定]按钮后，在弹出的窗口中点击[高级行情设置]，设置Quelmar金融终端用户名和密码，\r\n\r\n再点击[登录]按钮进行帐号校验。",
            MB_ICONINFORMATION);
}

// ---- Hosts

int CLoginDlg::FirstHostInArea(const HostTable& hosts) const
{
    for (int i = 0; i < hosts.count; ++i) {
        if (IsInArea(hosts, i))
            return i;
    }
    return 0;
}

void CLoginDlg::FillHostCombo()
{
    auto* list = static_cast<CComboBox*>(GetDlgItem(HostList));
    list->ResetContent();
    int chosen = 0;
    for (int i = 0; i < HqHosts.count; ++i) {
        if (!IsInArea(HqHosts, i))
            continue;
        const int row = list->AddString(text::Field(HqHosts.name[i]));
        list->SetItemData(row, static_cast<std::uintptr_t>(i));
        if (i == HqHosts.primaryHost)
            chosen = row;
    }
    list->SetCurSel(list->GetCount() ? chosen : -1);
    DropWideEnough(*list);
}

void CLoginDlg::OnHostChosen()
{
    const auto* list = static_cast<CComboBox*>(GetDlgItem(HostList));
    if (list->GetCurSel() >= 0)
        HqHosts.primaryHost = ClampHostIndex(HqHosts, static_cast<int>(list->GetItemData(list->GetCurSel())));
}

int CLoginDlg::TryOtherHost()
{
    if (g_isTryingOthers || m_isEnding || !m_turn.HasOthers())
        return 0;
    g_isTryingOthers = true;
    const auto leave = [](int result) {
        g_isTryingOthers = false;
        return result;
    };
    if (m_turn.TakeRetry()) {
        SendMessage(WM_LOGIN_PRESSED);
        return leave(1);
    }
    const int next = isUsersHost ? -1 : m_turn.NextHost();
    if (next < 0)
        return leave(0);
    if (g_mainConfig.asksForOtherHost && !g_mainConfig.findsFastestHost && !isUnattended
        && ShowMessageBox(
               m_hWnd, "是否尝试连接另一行情主站:\n" + std::string(text::Field(HqHosts.name[next])), MB_OKCANCEL | MB_ICONQUESTION)
            != IDOK)
        return leave(0);
    if (m_isEnding)
        return leave(0);
    m_turn.GoTo(next);
    FillHostCombo();
    SendMessage(WM_LOGIN_PRESSED);
    return leave(1);
}

// ---- The press

void CLoginDlg::OnOK()
{
    const HWND self = m_hWnd;
    SendMessage(WM_LOGIN_PRESSED);
    if (IsWindow(self) && isUnattended && !m_isEnding && m_login.IsWindowEnabled())
        End(Offline); // it was refused before any host was asked, and nobody is there to mend the input
}

LRESULT CLoginDlg::OnLoginPressed(WPARAM byTradeClient, LPARAM lParam)
{
    if (m_isEnding || !UpdateData(true))
        return 0;
    if (const char* missing = !byTradeClient && NeedsTradeLogin() ? m_accounts.CheckVerification() : nullptr) {
        ShowFault(missing);
        return 0;
    }
    EnableInputs(0);
    m_userName = text::Trim(m_userName);
    m_password = text::Trim(m_password, " ");
    g_mainConfig.savesPassword = m_savePassword;
    const HWND self = m_hWnd;
    SendMessage(WM_LOGIN_START, byTradeClient, lParam);
    if (!IsWindow(self))
        return 0;
    if (m_savePassword)
        WriteSavedPassword(LoginPasswordPrefix, m_password);
    else
        ForgetSavedPassword(LoginPasswordPrefix);
    return 0;
}

LRESULT CLoginDlg::OnStartLogin(WPARAM byTradeClient, LPARAM)
{
    if (!AcceptRisks()) {
        EnableInputs(1);
        return 0;
    }
    SetStatusText("正在连接服务器...");
    UpdateWindow();
    m_accounts.SaveAccountChoices();
    if (NeedsTradeLogin()) {
        if (SignInToTrade(byTradeClient != 0) == TradeResult::Refused)
            return 0;
        if (tradeLoginOnly) {
            End(IDOK);
            return 0;
        }
        if (g_loginType == TradeOnly) {
            FinishTradeOnlyLogin();
            return 0;
        }
    }
    if (g_oemOptions.QJBrokerVersion && startupMode && !g_hMainWnd && SignInToQj() == TradeResult::Refused)
        return 0;
    ParseUserRightLetters(tradeclient::GetGrantedRights()); // the host has its say on them later
    CloseLinks();
    if (!ChooseQuoteMode())
        return 0;
    if (!FindFastestHost()) {
        if (!m_isEnding)
            Fail(g_bLevel2Login || HqHosts.count > 0 ? "查找最快主站失败,请重试,或检查通讯设置!"
                                                     : "不能连接!请检查网络或通讯设置中更换主站");
        return 0;
    }
    if (g_userSync) {
        g_userSync->SetProxy(g_ProxySettings);
        g_userSync->SetUserHost(g_userHost, g_newUserHostType);
    }
    if ((startupMode || g_bLevel2Login || g_loginEdition.alwaysVerifies) && !ValidateAdvancedUser()) {
        if (m_isEnding)
            return 0;
        const std::string why = m_statusText;
        EnableInputs(1);
        ShowFault(why);
        return 0;
    }
    if (g_loginEdition.onlyVerifies) {
        Tell("校验帐号成功！点[确定]按钮后，请选择您的交易券商。", MB_ICONINFORMATION);
        startsAgain = true;
        OnCancel();
        return 0;
    }
    ConnectChosenHost();
    return 0;
}

bool CLoginDlg::AcceptRisks()
{
    static bool isAccepted = false;
    if (isAccepted || !startupMode || !g_mainConfig.showsRiskNotice)
        return true;
    std::string declaration = files::Read(g_strHomePath + "declare.txt", 1 << 20).value_or("");
    enum { Always, Never, AtFirst };
    const bool isFirstUse = ini::GetText(UserCommonFile(), "USER", "UserName").empty(); // each login leaves a name there
    const int when = g_oemOptions.FirstUseShowDeclare;
    if (text::Trim(declaration).empty() || when == Never || (when == AtFirst && !isFirstUse))
        return true;
    CRiskDeclarationDlg dialog(std::move(declaration), this);
    isAccepted = dialog.DoModal() == IDOK;
    return isAccepted;
}

bool CLoginDlg::FindFastestHost()
{
    m_turn.Begin(keepChosenHost != 0, isUsersHost);
    while (const auto search = m_turn.GetDueSearch()) {
        SetStatusText(search->status);
        const int fastest = TestHostsInParallel(search->list);
        if (m_isEnding || !m_turn.TakeFastest(fastest))
            return false;
        FillHostCombo();
    }
    return true;
}

void CLoginDlg::ConnectChosenHost()
{
    CQuoteConnection* link = g_quoteConnections[0];
    const HostTable& hosts = m_turn.GetHosts();
    const int host = m_turn.GetHost();
    if (!link || host < 0)
        return Fail("不能连接!请检查网络或通讯设置中更换主站");
    const std::string address(text::Field(hosts.address[host]));
    link->SetHost(address.c_str(), hosts.port[host]);
    SetStatusText(GetRouteSettings().useRelay ? "通过绿色通道连接到主站,请稍等..."
            : g_ProxySettings.hasProxy        ? "通过代理连接到主站,请稍等..."
                                              : "正在连接到主站,请稍等...");
    const AdvancedUser& advanced = g_quoteProtocol->advancedUser;
    const bool byType30 = !tradeclient::IsLoggedIn() && !g_loginEdition.alwaysType12;
    g_quoteLogin = { .byType30 = byType30,
        .user = g_bLevel2Login ? advanced.name : GetCipherKey("LoginUser", "newjy"),
        .password = g_bLevel2Login && byType30 ? advanced.password : "" };
    SetTimer(ConnectTimer, GetConnectPatience(static_cast<unsigned>(g_mainConfig.timeOutSeconds) * 1000));
    if (link->Connect())
        return;
    KillTimer(ConnectTimer);
    g_isTryingOthers = false;
    if (IsPreOpenWindow())
        return Fail("行情正在初始化,请稍候再连接!");
    ShowFault("不能连接!请检查网络或通讯设置中更换主站");
    if (!TryOtherHost())
        Fail("不能连接!请检查网络或通讯设置中更换主站");
}

// ---- The host's replies

LRESULT CLoginDlg::OnQuoteConnectDone(WPARAM result, LPARAM channel)
{
    if (channel != 0)
        return 0;
    CQuoteConnection* link = g_quoteConnections[0];
    if (m_isEnding || !link || link->IsConnecting() || link->IsStarted() || !KillTimer(ConnectTimer))
        return 0; // the news of an attempt that was given up
    if (!CompleteQuoteConnect(0, static_cast<int>(result)) || !link->StartWorkers()) {
        const std::string reason = IsPreOpenWindow() ? "行情正在初始化,请稍候再连接!" : link->GetStatusText();
        CloseLinks();
        ShowFault(reason);
        if (!TryOtherHost())
            Fail(reason);
        return 0;
    }
    m_sequence.Begin(g_quoteLogin);
    WaitForReply();
    return 0;
}

LRESULT CLoginDlg::OnQuoteReply(WPARAM channel, LPARAM)
{
    const ReplyHeader& header = g_replies[channel].header;
    // Pages behind this dialog go on being served.
    if (channel != 0 || GetRequestTargetKind(header.requestId) != KindLoginDlg) {
        if (g_linkSupervisor)
            g_linkSupervisor->OnQuoteReply(static_cast<int>(channel));
        return 0;
    }
    if (m_isEnding || !m_sequence.IsDue(header))
        return 0;
    KillTimer(ReplyTimer);
    m_sequence.TakeReply();
    WaitForReply();
    return 0;
}

void CLoginDlg::WaitForReply()
{
    if (m_sequence.IsWaiting())
        SetTimer(ReplyTimer, m_sequence.GetPatience());
}

void CLoginDlg::OnSequenceEnd(const LoginEnd& end)
{
    if (end.kind == LoginEnd::Done) // another host may have tables that the program can start with
        return CStockTable::HasCodeTables() ? FinishLogin() : Fail("初始化数据没有取得!");
    if (end.kind == LoginEnd::Failed && isUnattended && TryOtherHost())
        return;
    if (end.kind == LoginEnd::Failed)
        Fail(end.status);
    else
        CloseLinks();
    if (!end.notice.empty())
        Tell(end.notice, end.icon | MB_SERVICE_NOTIFICATION);
    if (end.kind == LoginEnd::Hopeless)
        isUnattended ? End(Offline) : OnCancel();
}

void CLoginDlg::FinishLogin()
{
    SetStatusText("初始化系统平台...");
    if (startupMode) {
        const bool isUser = g_mainConfig.lastLoginType == 1 && g_mainConfig.userName != GuestName;
        if (!isUser)
            g_mainConfig.userName = GuestName;
    }
    SaveHostChoices();
    g_bHqConnected = 1;
    g_reconnectState[0] = ReconnectNone;
    g_state.loginMode = 0;
    g_state.isOffline = false;
    if (g_linkSupervisor)
        g_linkSupervisor->login = g_quoteLogin;
    End(IDOK);
}

// ---- Failures and the end

void CLoginDlg::CloseLinks()
{
    KillTimer(ConnectTimer);
    KillTimer(ReplyTimer);
    m_sequence.Stop();
    if (g_bLevel2Login && g_userSync)
        g_userSync->Disconnect();
    if (g_quoteConnections[0])
        g_quoteConnections[0]->Close();
    g_bHqConnected = 0;
}

void CLoginDlg::Fail(std::string_view status)
{
    CloseLinks();
    ShowFault(status);
    if (isUnattended)
        return End(Offline);
    SetProgress(0);
    EnableInputs(1);
    m_login.SetFocus();
}

void CLoginDlg::Tell(std::string_view text, std::uint32_t icon)
{
    if (!isUnattended)
        ShowMessageBox(m_hWnd, text, icon);
}

void CLoginDlg::OnTimer(std::uintptr_t timer)
{
    if (timer == SendTimer) {
        if (g_quoteConnections[0])
            g_quoteConnections[0]->WakeSender();
        return;
    }
    if (timer == AccountsTimer)
        return m_accounts.CheckReportedAccounts();
    if (timer == IdleTradeTimer)
        return CountIdleTrade();
    if (timer != ConnectTimer && timer != ReplyTimer)
        return;
    constexpr char tooLate[] = "连接超时!请检查网络或通讯设置中更换主站";
    CloseLinks();
    ShowFault(tooLate);
    if (!TryOtherHost())
        Fail(tooLate);
}

// A trade account must not stay open behind a login that nobody finishes.
void CLoginDlg::CountIdleTrade()
{
    static int minutes = 0;
    constexpr int mostMinutes = 10;
    minutes = tradeclient::IsLoggedIn() ? minutes + 1 : 0;
    if (minutes != mostMinutes)
        return;
    minutes = 0;
    startsAgain = true;
    CancelDialogsAbove(m_hWnd);
    Tell("[" + g_state.productName + "] 交易连接超时", MB_ICONINFORMATION);
    OnCancel();
}

LRESULT CLoginDlg::OnConnectFailed(WPARAM, LPARAM)
{
    if (m_isEnding)
        return 0;
    constexpr char status[] = "连接失败!";
    CloseLinks();
    ShowFault(status);
    Tell(
        "连接失败!可能原因:\n1.网络故障,不能连接!\n2.主站端连接数已满,请选择另一主站.\n3.主站端太忙,请稍后再试.\n请检查通讯设置或更换至其它的主站.",
        MB_ICONINFORMATION | MB_SERVICE_NOTIFICATION);
    if (!m_isEnding && !TryOtherHost())
        Fail(status);
    return 0;
}

void CLoginDlg::OnCancel()
{
    if (m_isEnding)
        return;
    if (!tradeLoginOnly) {
        CloseLinks();
        SaveHostChoices();
    }
    End(IDCANCEL);
}

void CLoginDlg::End(int result)
{
    m_isEnding = true;
    KillTimer(ConnectTimer);
    KillTimer(ReplyTimer);
    for (const int timer : { SendTimer, IdleTradeTimer, AccountsTimer })
        KillTimer(static_cast<std::uintptr_t>(timer));
    m_answer = result;
    if (!m_staysOpen)
        return EndDialog(result);
    if (result != IDCANCEL)
        EnableInputs(0); // keys are for the first page from now on, also offline
    EndModalLoop(result);
}

// ---- Commands

LRESULT CLoginDlg::OnSkinButton(WPARAM, LPARAM button)
{
    switch (button) {
    case IDOK: OnOK(); break;
    case IDCANCEL:
    case CloseButton: OnCancel(); break;
    case Offline:
        CloseLinks();
        End(Offline);
        break;
    case SettingsButton: OnCommSettings(); break;
    case AdvancedButton: OnAdvancedSettings(); break;
    case SoftKeyButton: m_accounts.ToggleSoftKeyboard(); break;
    case KeyButton: OnKeyButton(); break;
    case HelpButton: OpenAddress(g_mainConfig.userGuideAddress); break;
    case OtherButton: OpenAddress(g_mainConfig.otherButtonAddress); break;
    case SystemCheckButton: OnSystemCheck(); break;
    case FirstHelpLink: OpenAddress(g_oemOptions.LogoHelpURL); break;
    case FirstHelpLink + 1: OpenAddress(g_oemOptions.LogoHelpURL2); break;
    default:
        if (button >= FirstTypeButton && button < FirstTypeButton + 3)
            ChooseLoginType(static_cast<int>(button) - FirstTypeButton);
        break;
    }
    return 0;
}

void CLoginDlg::OnAdvancedSettings() { CAdvSettingsDlg(this).DoModal(); }

void CLoginDlg::OnSystemCheck()
{
    EnableInputs(0);
    SetStatusText("正在检测系统...");
    const std::vector<SystemCheck> checks = CheckSystem();
    if (m_isEnding)
        return;
    EnableInputs(1);
    std::string report;
    for (const SystemCheck& check : checks)
        report += text::Format("%s: %s\r\n", check.what, check.found.c_str());
    const bool isGood = std::ranges::all_of(checks, &SystemCheck::isGood);
    isGood ? SetStatusText("系统检测正常。") : ShowFault("系统检测发现问题!");
    Tell(report, isGood ? MB_ICONINFORMATION : MB_ICONWARNING);
}

void CLoginDlg::OnCommSettings()
{
    if (!tradeLoginOnly) {
        CloseLinks();
        EnableInputs(1);
        SetStatusText("通讯设置,就绪.");
        SetProgress(0);
    }
    SavePreferredHost(HqHosts);
    CCommSettingsDlg settings(this);
    settings.showTradeCentres = 1;
    settings.offerLoginMode = startupMode;
    if (settings.DoModal() == IDOK) {
        FillHostCombo();
        EnableDlgItem(HostList, !g_mainConfig.findsFastestHost);
        CheckDlgButton(FastestCheck, g_mainConfig.findsFastestHost);
        m_turn.SetSearchDue(true);
    }
    if (m_accounts.GetKindIndex() >= 0) {
        g_mainConfig.queryOnlyTrade = ini::GetInt(UserCommonFile(), "Other", "CXMode");
        m_accounts.UpdateAccountLayout();
    }
}

LRESULT CLoginDlg::OnRegister(WPARAM, LPARAM)
{
    OpenAddress(g_mainConfig.registerAddress);
    return 0;
}

LRESULT CLoginDlg::OnSpeedTest(WPARAM, LPARAM)
{
    if (CHostSpeedTestDlg(this).DoModal() == IDOK) {
        FillHostCombo();
        m_turn.SetSearchDue(false);
    }
    return 0;
}
