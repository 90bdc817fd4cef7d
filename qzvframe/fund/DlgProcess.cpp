/*
 * Fetches the fund list while a dialog shows the progress. OnInitDialog sends the query, and the
 * link reports back through two window messages that the dialog's own message loop delivers:
 * OnProgress moves the bar, OnAnswer stores the funds and closes. The caller reads FundInfoList
 * and Failure after DoModal.
 */
#include "qzvframe/fund/DlgProcess.h"

namespace
{

constexpr int ProcessDialog = 2727;
constexpr int ProgressBar = 3087;
constexpr int ProgressText = 3088;
constexpr unsigned WM_FUNDS_ANSWER = 3025;
constexpr unsigned WM_FUNDS_PROGRESS = 3026;
constexpr int AllDone = 100;

} // namespace

std::vector<FundInfoRecord> ReadFunds(const IFetchDataHandle& answer)
{
    std::vector<FundInfoRecord> funds;
    for (int row = 0; row < answer.RowCount(); ++row) {
        FundInfoRecord fund {
            .id = answer.TextOf(row, "T001"),
            .code = answer.TextOf(row, "T002"),
            .shortName = answer.TextOf(row, "T003"),
            .category = answer.TextOf(row, "T005"),
            .investmentType = answer.TextOf(row, "T011"),
            .investmentStyle = answer.TextOf(row, "T012"),
            .founded = answer.TextOf(row, "T023"),
            .manager = answer.TextOf(row, "T024"),
        };
        // Only the last fund kept is compared, so repeats are dropped where they follow each
        // other: ids A, A, B give A, B, with the first A's fields.
        const bool isRepeated = !funds.empty() && funds.back().id == fund.id;
        if (!fund.id.empty() && !isRepeated)
            funds.push_back(std::move(fund));
    }
    return funds;
}

BEGIN_MESSAGE_MAP(CDlgProcess, CDialog)
    ON_MESSAGE(WM_FUNDS_ANSWER, OnAnswer)
    ON_MESSAGE(WM_FUNDS_PROGRESS, OnProgress)
END_MESSAGE_MAP()

CDlgProcess::CDlgProcess(CWnd* parent) : CDialog(ProcessDialog, parent) {}

bool CDlgProcess::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_progress.SubclassDlgItem(ProgressBar, this);
    m_progress.SetRange(0, AllDone);
    SetDlgItemText(ProgressText, "获取基金数据");

    m_link.Open(m_hWnd, WM_FUNDS_ANSWER);
    // Registered before the query goes out, so that its progress is reported from the start.
    if (m_link)
        m_link->RegisterProgress(m_hWnd, WM_FUNDS_PROGRESS);
    // When nothing could be sent no answer will close the dialog, so it ends here and Failure
    // keeps its initial text.
    if (!m_link.Send(FundsQuery))
        EndDialog(IDCANCEL);
    return true;
}

LRESULT CDlgProcess::OnProgress(WPARAM percent, LPARAM)
{
    m_progress.SetPos(static_cast<int>(percent));
    return 0;
}

LRESULT CDlgProcess::OnAnswer(WPARAM, LPARAM)
{
    Failure = m_link->Failure();
    FundInfoList = ReadFunds(*m_link);
    m_progress.SetPos(AllDone);
    EndDialog(IDOK);
    return 0;
}
