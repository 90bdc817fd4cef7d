/*
 * Runs a modal dialog that turns radio buttons, lists and check boxes into a list of report
 * periods. DoDataExchange ties the controls to the members in both directions. A click on a mode
 * button pulls the controls into the members, from which EnableControls decides what can be used.
 * OnOK pulls them once more, refuses an impossible range, and fills Periods either from
 * SinglePeriod or from PeriodsOfYears.
 */
#include "qzvframe/sector/ReportType.h"

#include "platform/base/Text.h"
#include "qzvframe/common/QzvPane.h"

namespace
{

constexpr int ReportTypeDialog = 2730;

enum Control {
    CustomQuarterList = 3035,
    MultiCheck = 3037,
    FirstYearList = 3039,
    LastYearList = 3041,
    FirstChoiceButton = 3092, // the quarters of last year, then those of this year
    CustomButton = 3100,
    CustomYearList = 3101,
};
constexpr std::array<int, ReportQuarters.size()> QuarterChecks { 3043, 3045, 3047, 3049 };
// The radio index of the custom button: 3100 - 3092 = 8, so the indexes 0 to 7 stand for the eight
// fixed quarters.
constexpr int CustomChoice = CustomButton - FirstChoiceButton;
constexpr int QuartersOfYear = ReportQuarters.size();

// The choice counts quarters from the start of last year. With thisYear 2024 and choice 6, the
// year is 2024 - 1 + 6 / 4 = 2024 and the quarter index is 6 % 4 = 2.
std::string PeriodOfChoice(int choice, int thisYear)
{
    return std::to_string(thisYear - 1 + choice / QuartersOfYear) + ReportQuarters.at(choice % QuartersOfYear).end;
}

int YearOf(const CListBox& list) { return text::ToInt(list.GetText(list.GetCurSel())); }

} // namespace

BEGIN_MESSAGE_MAP(CReportType, CDialog)
    ON_CONTROL_RANGE(BN_CLICKED, FirstChoiceButton, CustomButton, OnModeClicked)
    ON_CONTROL_RANGE(BN_CLICKED, MultiCheck, MultiCheck, OnModeClicked)
END_MESSAGE_MAP()

CReportType::CReportType(CWnd* parent, std::string caption) : CDialog(ReportTypeDialog, parent), m_caption(std::move(caption))
{
    // Preselects the button of the latest report period. The bound ends the search at index 7, so
    // the custom button is never preselected, even if none of the eight matches.
    while (m_choice + 1 < CustomChoice && PeriodOfChoice(m_choice, m_year) != LatestReportPeriod())
        ++m_choice;
}

void CReportType::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, CustomYearList, m_customYear);
    DDX_Control(exchange, CustomQuarterList, m_customQuarter);
    DDX_Control(exchange, FirstYearList, m_firstYear);
    DDX_Control(exchange, LastYearList, m_lastYear);
    DDX_Radio(exchange, FirstChoiceButton, m_choice);
    DDX_Check(exchange, MultiCheck, m_isMulti);
    for (size_t quarter = 0; quarter < Quarters.size(); ++quarter)
        DDX_Check(exchange, QuarterChecks[quarter], Quarters[quarter]);
}

bool CReportType::OnInitDialog()
{
    // The base class runs the data exchange that attaches the list members; filling them has to
    // wait for it.
    CDialog::OnInitDialog();
    SetWindowText(m_caption);
    for (const std::string& year : OfferedYears()) {
        m_customYear.AddString(year);
        m_firstYear.AddString(year);
        m_lastYear.AddString(year);
    }
    for (const ReportQuarter& quarter : ReportQuarters)
        m_customQuarter.AddString(quarter.name);
    m_customYear.SetCurSel(0);
    m_customQuarter.SetCurSel(0);
    m_firstYear.SetCurSel(0);
    m_lastYear.SetCurSel(0);
    EnableControls();
    GetDlgItem(FirstChoiceButton + m_choice)->SetFocus();
    // False keeps the focus on the button chosen above; true would let the dialog manager set it
    // to its own default.
    return false;
}

void CReportType::OnModeClicked(int)
{
    // EnableControls looks at m_choice and m_isMulti, not at the buttons, so the members must be
    // brought up to date first.
    UpdateData();
    EnableControls();
}

void CReportType::EnableControls()
{
    // Relies on the ids from FirstChoiceButton to CustomButton being the nine radio buttons
    // without a gap.
    for (int id = FirstChoiceButton; id <= CustomButton; ++id)
        EnableDlgItem(id, !m_isMulti);
    for (const int id : { CustomYearList, CustomQuarterList })
        EnableDlgItem(id, !m_isMulti && m_choice == CustomChoice);
    for (const int id : { FirstYearList, LastYearList })
        EnableDlgItem(id, m_isMulti);
    for (const int id : QuarterChecks)
        EnableDlgItem(id, m_isMulti);
}

void CReportType::OnOK()
{
    UpdateData();
    const int first = YearOf(m_firstYear);
    const int last = YearOf(m_lastYear);
    // The range and the quarters matter in multi mode only. Equal years pass and give a single
    // year; a refusal returns before EndDialog, so the dialog stays open for another try.
    if (m_isMulti && last < first)
        return ShowNotice(this, "起始时间不能大于结束时间!");
    if (m_isMulti && Quarters == QuarterFlags {})
        return ShowNotice(this, "请选择报告期!");

    Periods = m_isMulti ? PeriodsOfYears(first, last) : std::vector { SinglePeriod() };
    EndDialog(IDOK);
}

std::string CReportType::SinglePeriod() const
{
    if (m_choice != CustomChoice)
        return PeriodOfChoice(m_choice, m_year);
    return m_customYear.GetLBText(m_customYear.GetCurSel()) + PeriodSuffix(m_customQuarter.GetLBText(m_customQuarter.GetCurSel()));
}

std::vector<std::string> CReportType::PeriodsOfYears(int first, int last) const
{
    std::vector<std::string> periods;
    // Years outside, quarters inside gives the order by time: 2022 to 2023 with the first and last
    // quarter checked yields four periods, both of 2022 before those of 2023.
    for (int year = first; year <= last; ++year) {
        for (size_t quarter = 0; quarter < Quarters.size(); ++quarter) {
            if (Quarters[quarter])
                periods.push_back(std::to_string(year) + ReportQuarters[quarter].end);
        }
    }
    return periods;
}
