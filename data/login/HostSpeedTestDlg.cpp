/*
 * Times the listed hosts side by side, one thread for each row, and lets the user pick one. The
 * threads write their results under m_lock and do not touch the window; a timer on the window's
 * thread copies the results and repaints the list. Start joins the threads of the former run
 * before it sets up the next, and the dialog joins them before it goes away.
 */
#include "data/login/HostSpeedTestDlg.h"

#include "data/login/AdvancedAccount.h"
#include "data/quote/HostLists.h"
#include "data/quote/QuoteConnection.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "platform/base/Base.h"

BEGIN_MESSAGE_MAP(CHostSpeedTestDlg, CDialog)
    ON_WM_TIMER()
    ON_WM_DESTROY()
    ON_BN_CLICKED(AgainButton, OnAgain)
    ON_NOTIFY(LVN_ITEMCHANGED, HostResults, OnChosen)
    ON_NOTIFY(NM_DBLCLK, HostResults, OnDoubleClick)
END_MESSAGE_MAP()

static const bool registered = RegisterWindowClass<CHostSpeedTestDlg>("CHostSpeedTestDlg"); // the main frame opens it, too

enum Column { HostName, HostKind, HostLoad, HostTime, HostStatus };

constexpr int dialogTemplate = 717;

// The choice of table is made once, here. m_hosts refers to the global table, so OnOK changes the
// preferred host for the whole program.
CHostSpeedTestDlg::CHostSpeedTestDlg(CWnd* parent)
    : CDialog(dialogTemplate, parent), m_hosts(g_bLevel2Login || GoesToAdvancedHosts(GetL2Account()) ? L2Hosts : HqHosts)
{}

// A std::thread that is destroyed unjoined terminates the program, so this holds even if the
// window was never created.
CHostSpeedTestDlg::~CHostSpeedTestDlg() { Stop(); }

bool CHostSpeedTestDlg::OnInitDialog()
{
    m_list.SubclassDlgItem(HostResults, this);
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    const CRect room = m_list.GetClientRect();
    constexpr int kindWidth = 68, loadWidth = 52, timeWidth = 84, statusWidth = 130, scrollBar = 16;
    // The name gets what the fixed columns and the scroll bar leave: of 600 pixels they take 350,
    // and 250 remain.
    m_list.InsertColumn(HostName, "主站名称", LVCFMT_LEFT, room.Width() - kindWidth - loadWidth - timeWidth - statusWidth - scrollBar);
    m_list.InsertColumn(HostKind, "类型", LVCFMT_LEFT, kindWidth);
    m_list.InsertColumn(HostLoad, "负载", LVCFMT_RIGHT, loadWidth);
    m_list.InsertColumn(HostTime, "耗时(毫秒)", LVCFMT_RIGHT, timeWidth);
    m_list.InsertColumn(HostStatus, "状态", LVCFMT_LEFT, statusWidth);
    // Has to come before the rows of WtHosts are added below.
    LoadTradeCentres();
    AddRows(m_hosts, "行情主站");
    AddRows(WtHosts, "交易中心");
    Start();
    constexpr unsigned often = 100;
    SetTimer(1, often);
    return CDialog::OnInitDialog();
}

void CHostSpeedTestDlg::AddRows(const HostTable& table, const char* kind)
{
    for (int i = 0; i < table.count; ++i) {
        // Without a filter each host is listed. With one, row and host index part: if host 1 of
        // three is left out, row 1 is host 2. That is why Row keeps the index.
        if (g_isHostInArea && !g_isHostInArea(text::Field(table.areas[i])))
            continue;
        const int row = static_cast<int>(m_rows.size());
        m_rows.push_back({ &table, i });
        m_list.InsertItem(row, text::Field(table.name[i]));
        m_list.SetItemText(row, HostKind, kind);
    }
}

void CHostSpeedTestDlg::Start()
{
    // The old threads hold a plain pointer to the old signal and write into m_results; both are
    // replaced below, so the threads must have ended.
    Stop();
    m_stop = std::make_unique<network::CStopSignal>();
    m_results.assign(m_rows.size(), std::nullopt);
    m_isUsersChoice = false;
    for (size_t row = 0; row < m_rows.size(); ++row) {
        const auto [table, host] = m_rows[row];
        const HostProbe probe = m_rows[row].IsTradeCentre() ? HostProbe::ExtendedHost : HostProbe::MainHost;
        // Address, port and route settings are copied into the thread, so it does not read the
        // host table while it runs.
        m_threads.emplace_back([this, row, probe, address = std::string(text::Field(table->address[host])), port = table->port[host],
                                   settings = GetRouteSettings(), stop = m_stop.get()] {
            HostProbeResult result = ProbeHost(probe, address, port, settings, stop);
            // Taken after the probe, so a slow host holds up neither the other threads nor the
            // repainting.
            const std::lock_guard guard(m_lock);
            m_results[row] = std::move(result);
        });
    }
    ShowResults();
}

void CHostSpeedTestDlg::Stop()
{
    // All are signalled before the first join, so they wind down together and not one after the
    // other. A second call finds no threads and returns.
    if (m_stop)
        m_stop->Set();
    for (std::thread& thread : m_threads)
        thread.join();
    m_threads.clear();
}

void CHostSpeedTestDlg::OnAgain() { Start(); }

void CHostSpeedTestDlg::OnTimer(std::uintptr_t) { ShowResults(); }

void CHostSpeedTestDlg::ShowResults()
{
    // Copied under the lock, so that the slow work on the list goes on without it.
    const auto results = [this] {
        const std::lock_guard guard(m_lock);
        return m_results;
    }();
    int best = -1, bestScore = 0, ended = 0;
    for (int row = 0; row < static_cast<int>(results.size()); ++row) {
        const auto& result = results[static_cast<size_t>(row)];
        const bool hasAnswered = result && result->load >= 0;
        ended += result.has_value();
        // A load of 30 with a capacity of 200 shows 15%. The product is computed in long long
        // against overflow, and without a capacity the cell stays empty.
        m_list.SetItemText(row, HostLoad,
            hasAnswered && result->capacity > 0 ? text::Format("%d%%", static_cast<int>(result->load * 100ll / result->capacity)) : "");
        m_list.SetItemText(row, HostTime, hasAnswered ? std::to_string(result->milliseconds) : "");
        m_list.SetItemText(row, HostStatus, result ? result->status : "正在测试...");
        const Row& tested = m_rows[static_cast<size_t>(row)];
        // The lowest score wins, a negative one is out of the running, and of equals the upper row
        // stays. Trade centres get -1: they are timed but not proposed.
        const int score = result && !tested.IsTradeCentre() ? ScoreHost(*result, m_hosts.weight[tested.host]) : -1;
        if (score >= 0 && (best < 0 || score < bestScore)) {
            best = row;
            bestScore = score;
        }
    }
    SetDlgItemText(StatusText,
        ended < static_cast<int>(results.size()) ? text::Format("正在测试 %d 个主站,已完成 %d 个", static_cast<int>(results.size()), ended)
            : best >= 0                          ? "最快的主站: " + m_list.GetItemText(best, HostName)
                                                 : std::string("没有主站应答,请检查网络或通讯设置!"));
    // Available once each host has a result, failures included.
    EnableDlgItem(AgainButton, ended == static_cast<int>(results.size()));
    // The selection follows the best host so far until the user picks a row; from then on it is
    // left alone.
    if (!m_isUsersChoice && best >= 0)
        m_list.SetItemState(best, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    EnableDlgItem(IDOK, m_list.GetNextItem(-1, LVNI_SELECTED) >= 0);
}

// Changes made here are not told: this is the user.
void CHostSpeedTestDlg::OnChosen(NMHDR*, LRESULT*)
{
    m_isUsersChoice = true;
    EnableDlgItem(IDOK, m_list.GetNextItem(-1, LVNI_SELECTED) >= 0);
}

void CHostSpeedTestDlg::OnOK()
{
    const int row = m_list.GetNextItem(-1, LVNI_SELECTED);
    if (row < 0)
        return;
    const Row& chosen = m_rows[static_cast<size_t>(row)];
    if (chosen.IsTradeCentre()) {
        if (ChooseTradeCentre(chosen.host))
            ShowMessageBox(m_hWnd, "已选用交易中心: " + m_list.GetItemText(row, HostName), MB_ICONINFORMATION);
        else
            ShowMessageBox(m_hWnd, "设置不能存盘!\n" + files::LastErrorText(), MB_ICONWARNING);
        return;
    }
    // Takes the index in the table, not the row, as the two differ when hosts were filtered out.
    m_hosts.primaryHost = static_cast<std::int16_t>(chosen.host);
    EndDialog(IDOK);
}
