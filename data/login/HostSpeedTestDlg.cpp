#include "data/login/HostSpeedTestDlg.h"

#include "data/login/AdvancedAccount.h"
#include "data/quote/QuoteConnection.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "platform/base/Base.h"

BEGIN_MESSAGE_MAP(CHostSpeedTestDlg, CDialog)
    ON_WM_TIMER()
    ON_WM_DESTROY()
    ON_BN_CLICKED(AgainButton, OnAgain)
    ON_NOTIFY(LVN_ITEMCHANGED, HostResults, OnChosen)
    ON_NOTIFY(NM_DBLCLK, HostResults, OnDoubleClick)
END_MESSAGE_MAP()

static const bool registered = RegisterWindowClass<CHostSpeedTestDlg>("CHostSpeedTestDlg"); // the main frame opens it, too

enum Column { HostName, HostLoad, HostTime, HostStatus };

constexpr int dialogTemplate = 717;

CHostSpeedTestDlg::CHostSpeedTestDlg(CWnd* parent)
    : CDialog(dialogTemplate, parent), m_hosts(g_bLevel2Login || HasL2Account() ? L2Hosts : HqHosts)
{}

CHostSpeedTestDlg::~CHostSpeedTestDlg() { Stop(); }

bool CHostSpeedTestDlg::OnInitDialog()
{
    m_list.SubclassDlgItem(HostResults, this);
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    const CRect room = m_list.GetClientRect();
    constexpr int loadWidth = 64, timeWidth = 84, statusWidth = 130, scrollBar = 16;
    m_list.InsertColumn(HostName, "主站名称", LVCFMT_LEFT, room.Width() - loadWidth - timeWidth - statusWidth - scrollBar);
    m_list.InsertColumn(HostLoad, "负载", LVCFMT_RIGHT, loadWidth);
    m_list.InsertColumn(HostTime, "耗时(毫秒)", LVCFMT_RIGHT, timeWidth);
    m_list.InsertColumn(HostStatus, "状态", LVCFMT_LEFT, statusWidth);
    for (int i = 0; i < m_hosts.count; ++i) {
        if (g_isHostInArea && !g_isHostInArea(text::Field(m_hosts.areas[i])))
            continue;
        m_tested.push_back(i);
        m_list.InsertItem(m_list.GetItemCount(), text::Field(m_hosts.name[i]));
    }
    Start();
    constexpr unsigned often = 100;
    SetTimer(1, often);
    return CDialog::OnInitDialog();
}

void CHostSpeedTestDlg::Start()
{
    Stop();
    m_stop = std::make_unique<network::CStopSignal>();
    m_results.assign(m_tested.size(), std::nullopt);
    m_isUsersChoice = false;
    for (size_t row = 0; row < m_tested.size(); ++row) {
        const int host = m_tested[row];
        m_threads.emplace_back([this, row, address = std::string(text::Field(m_hosts.address[host])), port = m_hosts.port[host],
                                   settings = g_ProxySettings, stop = m_stop.get()] {
            HostProbeResult result = ProbeHost(HostProbe::MainHost, address, port, settings, stop);
            const std::lock_guard guard(m_lock);
            m_results[row] = std::move(result);
        });
    }
    ShowResults();
}

void CHostSpeedTestDlg::Stop()
{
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
    const auto results = [this] {
        const std::lock_guard guard(m_lock);
        return m_results;
    }();
    int best = -1, bestScore = 0, ended = 0;
    for (int row = 0; row < static_cast<int>(results.size()); ++row) {
        const auto& result = results[static_cast<size_t>(row)];
        const bool hasAnswered = result && result->load >= 0;
        ended += result.has_value();
        m_list.SetItemText(row, HostLoad,
            hasAnswered && result->capacity > 0 ? text::Format("%d%%", static_cast<int>(result->load * 100ll / result->capacity)) : "");
        m_list.SetItemText(row, HostTime, hasAnswered ? std::to_string(result->milliseconds) : "");
        m_list.SetItemText(row, HostStatus, !result ? "正在测试..." : hasAnswered ? "正常" : result->status);
        const int score = result ? ScoreHost(*result, m_hosts.weight[m_tested[static_cast<size_t>(row)]]) : -1;
        if (score >= 0 && (best < 0 || score < bestScore)) {
            best = row;
            bestScore = score;
        }
    }
    SetDlgItemText(StatusText,
        ended < static_cast<int>(results.size()) ? text::Format("正在测试 %d 个主站,已完成 %d 个", static_cast<int>(results.size()), ended)
            : best >= 0                          ? "最快的主站: " + m_list.GetItemText(best, HostName)
                                                 : std::string("没有主站应答,请检查网络或通讯设置!"));
    EnableDlgItem(AgainButton, ended == static_cast<int>(results.size()));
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
    m_hosts.primaryHost = static_cast<std::int16_t>(m_tested[static_cast<size_t>(row)]);
    EndDialog(IDOK);
}
