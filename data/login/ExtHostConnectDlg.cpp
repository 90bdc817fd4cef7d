/*
 * Brings up the second quote link and refreshes its data in a chain of steps driven by window
 * messages: connect, sign in, market list, host information, code table, time table, base files.
 * Each request gets a fresh id and a timer, and the matching reply stops the timer and starts the
 * next step. m_isBusy spans one attempt, while m_isEnding makes late messages harmless once a
 * result is set. Failures pass through Stop, which closes the link; Fail then goes on to a retry,
 * GiveUp does not.
 */
#include "data/login/ExtHostConnectDlg.h"

#include "data/bridge/NoteUrls.h"
#include "data/ids/Messages.h"
#include "data/login/CommSettingsDlg.h"
#include "data/quote/ConnectPatience.h"
#include "data/quote/DialogRequests.h"
#include "data/quote/HostChoice.h"
#include "data/quote/HostLists.h"
#include "data/quote/HostProbe.h"
#include "data/quote/MainConfig.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

#include <utility>

BEGIN_MESSAGE_MAP(CExtHostConnectDlg, CDialog)
    ON_WM_SHOWWINDOW()
    ON_WM_DESTROY()
    ON_WM_TIMER()
    ON_NOTIFY(EN_LINK, InformationText, OnLink)
    ON_COMMAND(SettingsButton, OnSettings)
    ON_MESSAGE(WM_QUOTE_CONNECT_DONE, OnQuoteConnectDone)
    ON_MESSAGE(WM_QUOTE_REPLY, OnQuoteReply)
    ON_MESSAGE(WM_DS_DIALOG_LINK_LOST, OnLinkLost)
END_MESSAGE_MAP()

namespace
{

// Tags of the requests, by which the replies are known.
enum Step : std::uint16_t {
    LoginStep = 101,
    HostInfoStep = 102,
    CodeStep = 103,
    TimeStep = 104,
    MarketStep = 105,
    FileInfoStep = 108,
    FileChunkStep = 109
};

// Index of the link in g_quoteConnections and of its answer in g_replies, and the channel by which
// messages of other links are told apart.
constexpr int channelNumber = 1;
// Also the mark of the last page: one with fewer rows than this ends its table.
constexpr int pageRows = 500;
// Bounds what the host announces, and so keeps the percentage in ContinueTable within an int:
// 200000 * 100 is 20 million.
constexpr int mostCodes = 200000;
constexpr int mostTimeRecords = INT16_MAX;
constexpr unsigned transferMilliseconds = 30000;

constexpr char cannotConnect[] = "不能连接到主站!";
constexpr char linkBroke[] = "连接被断开!";
constexpr char wrongTables[] = "商品信息有问题!";
constexpr char cannotStore[] = "数据存盘失败!";

// One file to keep current. localName is relative to g_strUserPath, and isWanted is asked when the
// turn of the file comes, so it sees the options and rights of that moment.
struct BaseFileEntry
{
    const char* title;
    const char* remoteName;
    const char* localName;
    bool (*isWanted)();
};

bool HasFunds() { return g_dsOptions.hasFunds; }
bool HasRealTimeHongKong() { return g_dsOptions.hasHongKong && g_UserRights.hongKong; }

// In the order in which they are fetched.
constexpr BaseFileEntry baseFiles[] = {
    { "商品信息", "qzvbase/code2gp.dat", "hq_cache\\code2gp.dat", [] { return true; } },
    { "大宗商品信息", "qzvbase/dzcode.ini", "hq_cache\\dzcode.ini", [] { return g_state.hasRiskLevels; } },
    { "券商基金信息", "qzvbase/qsfund.txt", "hq_cache\\qsfund.txt", [] { return g_dsOptions.hasBrokerFunds; } },
    { "开放式基金信息", "qzvbase/fundinfo.dat", "hq_cache\\fundinfo.dat", HasFunds },
    { "开放式基金分红", "qzvbase/funddiv.dat", "hq_cache\\funddiv.dat", HasFunds },
    { "开放式基金持股", "qzvbase/fundhold.dat", "hq_cache\\fundhold.dat", HasFunds },
    { "港股财务数据", "qzvbase/hkcwdata.dat", "hq_cache\\hkcwdata.dat", [] { return g_dsOptions.hasHongKong; } },
    { "港股权证数据", "qzvbase/hkqzinfo.dat", "hq_cache\\hkqzinfo.dat", HasRealTimeHongKong },
    { "权证关联数据", "cfg/linktable.txt", "hq_cache\\linktable.txt", HasRealTimeHongKong },
    { "港股权息数据", "qzvbase/hkqxinfo.dat", "hq_cache\\hkqxinfo.dat", HasRealTimeHongKong },
};

// Dereferences without a test: the connection must be in its slot before the dialog opens and stay
// there until it has closed.
CQuoteConnection& Link() { return *g_quoteConnections[channelNumber]; }
unsigned LoginMilliseconds() { return static_cast<unsigned>(g_mainConfig.timeOutSeconds) * 1000; }

} // namespace

// ---- The window

bool CExtHostConnectDlg::OnInitDialog()
{
    constexpr size_t longestText = 1 << 16;
    CDialog::OnInitDialog();
    // Published for as long as the window exists; OnDestroy takes it back.
    g_hDsConnectDlg = m_hWnd;
    m_progress.SubclassDlgItem(ProgressBar, this);
    m_progress.SetRange(0, 100);
    m_information.SubclassDlgItem(InformationText, this);
    m_information.SetAutoURLDetect();
    if (!GetTheme().isDark)
        m_information.SetBackgroundColor(RGB(240, 250, 250));

    const std::string& name = g_dsOptions.name;
    const char* advice = autoConnect ? "软件正在连接到服务器，您可以点击[通讯设置]设置网络或选择主站。"
                                     : "请点击[连接主站]连接服务器，在通讯设置中可以设置网络或选择主站。";
    // The text in dsys.dat, where it can be read, takes the place of the built-in greeting.
    m_information.SetWindowText(files::Read(g_strHomePath + "dsys.dat", longestText).value_or("\r\n  欢迎使用" + name + "系统！" + advice));
    SetWindowText("连接" + name + "主站");
    SetStatusText("欢迎使用" + name + "系统.");
    GetDlgItem(IDOK)->SetFocus();
    if (autoConnect)
        m_pageKeys.emplace(m_hWnd);
    // The focus was set by hand above; true would let the dialog manager move it to the default
    // control.
    return false;
}

void CExtHostConnectDlg::OnShowWindow(bool isShown, unsigned)
{
    // Hiding does not use up m_firstShow, as isShown is tested first. The command is posted and
    // not called, so that the window finishes showing before the attempt starts.
    if (isShown && std::exchange(m_firstShow, false) && autoConnect)
        PostMessage(WM_COMMAND, IDOK);
}

void CExtHostConnectDlg::OnDestroy()
{
    // m_isEnding is still false here if the window is destroyed without End. After End the link is
    // left as it is: open after success, already closed by Stop otherwise.
    if (!std::exchange(m_isEnding, true)) // it goes with the program
        Link().Close();
    g_hDsConnectDlg = 0;
}

void CExtHostConnectDlg::SetStatusText(std::string_view text) { SetDlgItemText(StatusLine, text); }

void CExtHostConnectDlg::ShowProgress(std::string_view what, int percent)
{
    SetStatusText(std::string(what) + text::Format("%3d%%", percent));
    m_progress.SetPos(percent);
    m_progress.ShowWindow(SW_SHOW);
}

void CExtHostConnectDlg::OnLink(NMHDR* notice, LRESULT*) { OpenRichEditLink(*reinterpret_cast<const ENLINK*>(notice)); }

void CExtHostConnectDlg::OnSettings()
{
    isUnattended = false; // somebody is there after all
    // The attempt is stopped before the settings open, so that none is running while hosts or
    // proxy are changed. Closing the settings does not start a new one.
    WaitForUser();
    Stop("通讯设置,就绪.");
    CCommSettingsDlg(this).DoModal();
}

// ---- Connecting

void CExtHostConnectDlg::OnOK()
{
    if (m_isBusy || m_isEnding || !g_state.hasExtendedMarkets || g_bDsConnected)
        return;
    // Set before the search below, which lets messages through: a second press of the button then
    // returns at the top.
    m_isBusy = true;
    m_information.SetFocus(); // keys that were meant for the page behind shall not call it off
    GetDlgItem(IDOK)->EnableWindow(false);
    HostTable& hosts = GetExtendedHosts();
    // With a single host there is nothing to compare. m_probeHosts forces the search after a
    // failure, even where the configuration does not ask for it.
    if (hosts.count > 1 && (g_mainConfig.findsFastestHost || m_probeHosts))
        ChooseFastestHost(hosts);
    // The dialog may have been cancelled during the search.
    if (m_isEnding)
        return;
    const int host = ClampHostIndex(hosts, hosts.primaryHost);
    if (host < 0)
        return GiveUp(cannotConnect);

    Link().SetHost(std::string(text::Field(hosts.address[host])).c_str(), hosts.port[host]);
    SetStatusText("正在连接服务器,请稍等...");
    // The timer starts before Connect because OnQuoteConnectDone takes a running ConnectTimer as
    // the sign that the attempt still counts.
    SetTimer(ConnectTimer, GetConnectPatience(LoginMilliseconds()));
    if (Link().Connect())
        return;
    // Connect failed at once. The first time this sets m_probeHosts, and OnOK runs again with a
    // search if there are several hosts; the second time the flag is already set and it gives up.
    // So the recursion goes one level deep. Stop has to come first, since it clears m_isBusy.
    if (std::exchange(m_probeHosts, true))
        return GiveUp(cannotConnect);
    Stop(cannotConnect);
    OnOK();
}

// Windows live on during the search: the user may call it off.
void CExtHostConnectDlg::ChooseFastestHost(HostTable& hosts)
{
    enum { PlainList = 2, AdvancedList = 5 };
    // Told by address: the caller must pass the global table itself, a copy would count as the
    // plain list.
    const bool isAdvanced = &hosts == &SsDsHosts;
    SetStatusText("正在检测服务器...");
    // Messages are handled during the search, and the settings must not open in the middle of it.
    GetDlgItem(SettingsButton)->EnableWindow(false);
    const int fastest = TestHostsInParallel(isAdvanced ? AdvancedList : PlainList);
    if (m_isEnding)
        return;
    GetDlgItem(SettingsButton)->EnableWindow(true);
    // No host was found; the preferred one stays, and OnOK tries it all the same.
    if (fastest < 0)
        return;
    hosts.primaryHost = static_cast<std::int16_t>(fastest);
    if (isAdvanced)
        ini::SetInt(EditionFile(), "OTHERHOST", "SSDSPrimaryHost", fastest);
    else
        SavePreferredHost(hosts);
}

LRESULT CExtHostConnectDlg::OnQuoteConnectDone(WPARAM result, LPARAM channel)
{
    // KillTimer comes last because it has an effect: news of another channel must not stop the
    // timer of this attempt. It fails if Stop has already removed the timer.
    if (channel != channelNumber || Link().IsConnecting() || !KillTimer(ConnectTimer))
        return 0; // the news of an attempt that was given up
    if (!CompleteQuoteConnect(channelNumber, static_cast<int>(result)) || !Link().StartWorkers()) {
        Fail(Link().GetStatusText());
        return 0;
    }
    Link().SetQueueLength(0); // what pages asked of the link before
    SetStatusText("请求扩展行情服务...");
    Ask(LoginStep, [] { return g_quoteProtocol->RequestExtLogin(); });
    return 0;
}

// ---- From reply to reply

void CExtHostConnectDlg::Ask(int tag, const std::function<int()>& request)
{
    // A new id for each request, so that a late reply to an earlier one no longer matches in
    // OnQuoteReply. Callers do nothing more after Ask: if sending fails, Fail may already have
    // begun another attempt or ended the dialog.
    MakeRequestId(&m_requestId, KindDsConnectDlg);
    SetTimer(ReplyTimer, tag == LoginStep ? LoginMilliseconds() : transferMilliseconds);
    if (!::Ask({ m_requestId, tag }, request))
        Fail(linkBroke);
}

LRESULT CExtHostConnectDlg::OnQuoteReply(WPARAM channel, LPARAM)
{
    const ReplyHeader& header = g_replies[channelNumber].header;
    // As with the connect, the timer is killed only once channel and id fit; a reply after the
    // timeout finds none and is dropped.
    if (channel != channelNumber || header.requestId != m_requestId || !KillTimer(ReplyTimer))
        return 0;
    switch (header.routingTag) {
    case LoginStep: OnLoginAnswer(); break;
    case MarketStep:
        if (g_quoteProtocol->DecodeExt9204())
            Ask(HostInfoStep, [] { return g_quoteProtocol->RequestExt9200(); });
        else
            GiveUp("没有取得市场列表!");
        break;
    case HostInfoStep: OnHostInformation(); break;
    case CodeStep: OnCodePage(); break;
    case TimeStep: OnTimePage(); break;
    case FileInfoStep: CheckBaseFile(); break;
    case FileChunkStep: StoreChunk(); break;
    default: Fail(linkBroke); break;
    }
    return 0;
}

void CExtHostConnectDlg::OnLoginAnswer()
{
    constexpr size_t longestRefusal = 100;
    std::string refusal;
    // A refusal is an answer, so it goes to GiveUp: the same login is not repeated by itself.
    if (!g_quoteProtocol->DecodeExtLogin(&refusal))
        return GiveUp(refusal.empty() ? "请求被拒绝!" : text::Cut(refusal, longestRefusal));
    Ask(MarketStep, [] { return g_quoteProtocol->RequestExt9204(); });
}

// The rows of the one table name those of the other: both come anew or none.
void CExtHostConnectDlg::OnHostInformation()
{
    // A reference, not a copy: the tests below see the values that DecodeExt9200 writes on the
    // next line.
    const DsCodeHeader& announced = g_dsExpectedHeader;
    g_quoteProtocol->DecodeExt9200(&g_dsExpectedHeader);
    // The lower bound matters as well: ContinueTable divides by these counts.
    if (announced.codeCount < 1 || announced.codeCount > mostCodes || announced.timeCount < 1 || announced.timeCount > mostTimeRecords)
        return GiveUp(wrongTables);
    CheckDsCodeFile();
    m_hasNewTables = g_dsState.isCodeTableOutdated;
    SetStatusText("请求商品信息...");
    // The stored tables are still current, so both transfers are skipped and the base files come
    // next.
    if (!m_hasNewTables)
        return RequestBaseFileInfo(0);
    WriteDsCodeHeader(true);
    m_received = 0;
    RequestTablePage(CodeStep);
}

void CExtHostConnectDlg::RequestTablePage(int tag)
{
    // The rows received so far are the offset of the next page: 0, 500, 1000. The lambda below
    // refers to locals, so it has to run before this method returns.
    const auto first = static_cast<std::uint32_t>(m_received);
    Ask(tag, [&] {
        return tag == CodeStep ? g_quoteProtocol->RequestExt9205(first, pageRows) : g_quoteProtocol->RequestExt9203(first, pageRows);
    });
}

void CExtHostConnectDlg::OnCodePage()
{
    std::vector<DsCodeRecord> rows;
    const int came = g_quoteProtocol->DecodeExt9205(&rows);
    AppendDsCodeRecords(rows);
    ContinueTable(CodeStep, came);
}

void CExtHostConnectDlg::OnTimePage()
{
    std::vector<DsTimeRecord> rows;
    const int came = g_quoteProtocol->DecodeExt9203(&rows);
    AppendDsTimeRecords(rows);
    ContinueTable(TimeStep, came);
}

void CExtHostConnectDlg::ContinueTable(int tag, int came)
{
    const int announced = tag == CodeStep ? g_dsExpectedHeader.codeCount : g_dsExpectedHeader.timeCount;
    // With 1200 rows announced, pages of 500, 500 and 200 give 41, 83 and 100 percent, and the
    // third is short and ends the table. With exactly 1000, the second page is full, so a third is
    // requested at offset 1000 and must come back empty.
    const bool isLast = came < pageRows;
    m_received += came;
    // Too many rows, or an end before the announced count: the table does not fit its header, and
    // the attempt fails.
    if (m_received > announced || (isLast && m_received < announced))
        return Fail(wrongTables);
    ShowProgress(tag == CodeStep ? "请求商品信息" : "请求配置信息", m_received * 100 / announced);
    if (!isLast)
        return RequestTablePage(tag);
    if (tag == TimeStep)
        return RequestBaseFileInfo(0);
    // The code table is complete; the time table is counted from zero again.
    m_received = 0;
    RequestTablePage(TimeStep);
}

// Of this file, or of the next one that the installation and the user's rights call for.
void CExtHostConnectDlg::RequestBaseFileInfo(int index)
{
    // index may be one past the last entry, when the last file has just been dealt with; the
    // search is then empty and leads to Finish.
    const auto wanted = std::find_if(baseFiles + index, std::end(baseFiles), [](const BaseFileEntry& file) { return file.isWanted(); });
    if (wanted == std::end(baseFiles))
        return Finish();
    m_baseFile = static_cast<int>(wanted - baseFiles);
    // A fresh object for each file, so nothing of the previous transfer is carried over. It must
    // be in place before the request below uses it.
    m_download = CHostFileDownload(wanted->remoteName, g_strUserPath + wanted->localName, channelNumber);
    SetStatusText(text::Format("更新%s...", wanted->title));
    Ask(FileInfoStep, [this] { return m_download.RequestInfo(); });
}

void CExtHostConnectDlg::CheckBaseFile() { ContinueBaseFile(m_download.OnInfo()); }
void CExtHostConnectDlg::StoreChunk() { ContinueBaseFile(m_download.OnChunk()); }

// Quotes need none of these files: where one came damaged, the old one serves until the next connect.
void CExtHostConnectDlg::ContinueBaseFile(CHostFileDownload::Step step)
{
    // Whatever is not More moves on to the next entry, be it a finished, an unneeded or a failed
    // file.
    if (step != CHostFileDownload::Step::More)
        return RequestBaseFileInfo(m_baseFile + 1);
    ShowProgress(std::string("更新") + baseFiles[m_baseFile].title, m_download.GetPercent());
    Ask(FileChunkStep, [this] { return m_download.RequestChunk(); });
}

// The tables are stored last, so that those on the disk are always the ones that the program has loaded or is about to.
void CExtHostConnectDlg::Finish()
{
    if (m_hasNewTables && !WriteDsCodeHeader(false))
        return GiveUp(cannotStore + files::LastErrorText());
    // Reached without Stop, so the link stays open for those who use it after the dialog.
    End(IDOK);
}

// ---- Failures and the end

void CExtHostConnectDlg::OnTimer(std::uintptr_t timer)
{
    if (timer == ConnectTimer || timer == ReplyTimer)
        Fail("连接超时!");
}

LRESULT CExtHostConnectDlg::OnLinkLost(WPARAM, LPARAM)
{
    // While the link is still connecting, the outcome comes through OnQuoteConnectDone or the
    // timer; counting it here too would use up a retry.
    if (m_isBusy && !m_isEnding && !Link().IsConnecting())
        Fail(linkBroke);
    return 0;
}

void CExtHostConnectDlg::Stop(std::string_view status)
{
    // Shown before the link is closed, because the text may be the link's own status.
    SetStatusText(status);
    KillTimer(ConnectTimer);
    KillTimer(ReplyTimer);
    Link().Close();
    // OnOK returns at once while this is set, so each retry has to pass through here first.
    m_isBusy = false;
    m_progress.ShowWindow(SW_HIDE);
    GetDlgItem(IDOK)->EnableWindow(true);
    GetDlgItem(IDOK)->SetFocus();
}

void CExtHostConnectDlg::GiveUp(std::string_view status)
{
    Stop(status);
    if (isUnattended)
        End(Failed);
    else
        WaitForUser();
}

void CExtHostConnectDlg::Fail(std::string_view status)
{
    Stop(status);
    AskRetry();
}

void CExtHostConnectDlg::AskRetry()
{
    // The first failure in the life of the dialog is retried without a question; the count is not
    // reset. An unattended dialog searches for a host on that retry and ends with Failed at the
    // next failure. An attended one asks from the second failure on, and only if there is another
    // host to find.
    if (m_retryCount++ == 0) {
        m_probeHosts |= isUnattended; // this is its last try
        return OnOK();
    }
    if (isUnattended)
        return End(Failed);
    WaitForUser();
    if (GetExtendedHosts().count > 1
        && ShowMessageBox(m_hWnd, "连接超时,重新检测新的可用主站吗?", MB_OKCANCEL | MB_ICONQUESTION | MB_SERVICE_NOTIFICATION) == IDOK) {
        m_probeHosts = true;
        OnOK();
    }
}

void CExtHostConnectDlg::WaitForUser()
{
    // Empty if the dialog was not opened to connect by itself, or if the keys were released
    // before; a second call does nothing.
    if (!m_pageKeys)
        return;
    m_pageKeys->Forget();
    m_pageKeys.reset();
    ComesUnasked(*this); // he may still be typing for the page
}

void CExtHostConnectDlg::OnCancel()
{
    if (m_isEnding)
        return;
    Stop({});
    End(IDCANCEL);
}

void CExtHostConnectDlg::End(int result)
{
    // Set before EndDialog, as messages may still arrive until the window is gone. It also keeps
    // OnDestroy from closing the link, so an end without success must call Stop first.
    m_isEnding = true;
    EndDialog(result);
}
