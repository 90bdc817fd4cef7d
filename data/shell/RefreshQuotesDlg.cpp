#include "data/shell/RefreshQuotesDlg.h"

#include <utility>

namespace
{

constexpr int ProgressTimer = 1;
constexpr unsigned progressPeriod = 100;

} // namespace

BEGIN_MESSAGE_MAP(CRefreshQuotesDlg, CDialog)
    ON_WM_TIMER()
    ON_MESSAGE(WM_QUOTES_REFRESHED, OnRefreshed)
END_MESSAGE_MAP()

constexpr int dialogTemplate = 525;

CRefreshQuotesDlg::CRefreshQuotesDlg(
    CWnd* parent, CQuoteRefreshQueue& queue, std::vector<std::int16_t> indexes, std::initializer_list<RefreshKind> kinds)
    : CDialog(dialogTemplate, parent), m_queue(queue), m_indexes(std::move(indexes)), m_kinds(kinds),
      m_isOverPage(parent && parent->IsWindowEnabled())
{}

bool CRefreshQuotesDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    constexpr int progressBar = 1725;
    m_progress.SubclassDlgItem(progressBar, this);
    m_progress.SetRange(0, 100);
    for (const RefreshKind kind : m_kinds)
        m_openJobs += m_queue.AddJob(m_hWnd, WM_QUOTES_REFRESHED, 0, 0, kind, m_indexes, GoesAhead);
    SetTimer(ProgressTimer, progressPeriod);
    if (m_isOverPage)
        m_pageKeys.emplace(m_hWnd);
    SetDefID(0); // no button: a Return for the question before would call it off
    SetFocus();
    return false;
}

void CRefreshQuotesDlg::OnTimer(std::uintptr_t)
{
    m_progress.SetPos(m_queue.GetPercent());
    // A silent host ends a job without a word. The message of one that is complete comes before the next timer.
    const bool isOver = m_openJobs <= 0 || m_queue.IsIdle();
    if (std::exchange(m_isOver, isOver) && isOver) {
        m_queue.DropJobsOf(m_hWnd);
        EndDialog(Incomplete);
    }
}

void CRefreshQuotesDlg::OnCancel()
{
    m_queue.DropJobsOf(m_hWnd);
    if (m_pageKeys)
        m_pageKeys->Forget();
    CDialog::OnCancel();
}

LRESULT CRefreshQuotesDlg::OnRefreshed(WPARAM, LPARAM)
{
    if (--m_openJobs <= 0)
        EndDialog(IDOK);
    return 0;
}
