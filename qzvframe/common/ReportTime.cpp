/*
 * Lets the user choose either the year ends of a fixed span or single quarters ticked in a tree of
 * years. The tree is rebuilt from the two year pickers; m_items ties its items to periods, and
 * m_checked carries the ticks from one tree to the next. The quarter boxes act as switches for one
 * quarter in all years shown. Only OnOK writes the choice back to Periods.
 */
#include "qzvframe/common/ReportTime.h"

#include "platform/base/Clock.h"
#include "platform/base/Text.h"

namespace
{

constexpr int ReportTimeDialog = 2701;

enum Control {
    LastTenYearsButton = 3001,
    CustomButton = 3002,
    FirstYearPicker = 3003,
    LastYearPicker = 3006,
    AscendingButton = 3011,
    ConsolidatedButton = 3017,
    ParentCompanyButton = 3020,
    TreePlace = 3021,
    PeriodTree = 147852,
};
// In the order of ReportQuarters, not of the ids: an index here is also a quarter's index there
// and in PeriodItem.
constexpr std::array<int, ReportQuarters.size()> QuarterBoxes { 3007, 3004, 3005, 3008 };
constexpr size_t AnnualReport = ReportQuarters.size() - 1;

constexpr int YearsAtFirst = 5;
constexpr int YearsOfCustom = 4;
constexpr int YearsOfAllTime = 10;
constexpr SYSTEMTIME EarliestYear { .wYear = 1990, .wMonth = 1, .wDay = 1 };

SYSTEMTIME NewYearOf(int year) { return { .wYear = static_cast<std::uint16_t>(year), .wMonth = 1, .wDay = 1 }; }

int YearOf(const CDateTimeCtrl& picker)
{
    SYSTEMTIME time;
    picker.GetTime(&time);
    return time.wYear;
}

} // namespace

BEGIN_MESSAGE_MAP(CReportTime, CDialog)
    ON_NOTIFY(DTN_DATETIMECHANGE, FirstYearPicker, OnYearChanged)
    ON_NOTIFY(DTN_DATETIMECHANGE, LastYearPicker, OnYearChanged)
    ON_CONTROL_RANGE(BN_CLICKED, std::ranges::min(QuarterBoxes), std::ranges::max(QuarterBoxes), OnQuarterClicked)
    ON_BN_CLICKED(LastTenYearsButton, OnLastTenYears)
    ON_BN_CLICKED(CustomButton, OnCustomPeriods)
END_MESSAGE_MAP()

CReportTime::CReportTime(CWnd* parent) : CDialog(ReportTimeDialog, parent) {}

void CReportTime::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, FirstYearPicker, m_firstYear);
    DDX_Control(exchange, LastYearPicker, m_lastYear);
    // A radio group is exchanged as the position of the chosen button, so the enumerators of
    // TimeSpan, Statements and PeriodOrder must follow the order of the buttons.
    DDX_Radio(exchange, LastTenYearsButton, AllTime);
    DDX_Radio(exchange, ConsolidatedButton, ReportType);
    DDX_Radio(exchange, AscendingButton, SortOrder);
}

bool CReportTime::OnInitDialog()
{
    CDialog::OnInitDialog();
    if (m_pParentWnd)
        CenterWindow(m_pParentWnd->GetTopLevelParent());
    CRect place;
    // A control in the dialog template only marks the place of the tree. Its rectangle comes in
    // screen coordinates and must be converted before the tree is created as a child.
    GetDlgItem(TreePlace)->GetWindowRect(&place);
    ScreenToClient(&place);
    ShowDlgItem(TreePlace, false);
    m_tree.Create(WS_CHILD | WS_VISIBLE | WS_BORDER | WS_GROUP | WS_TABSTOP | TVS_HASBUTTONS | TVS_LINESATROOT, place, this, PeriodTree);
    m_tree.Initialize(true);

    const SYSTEMTIME latestYear = NewYearOf(CurrentYear() + 1);
    for (CDateTimeCtrl* picker : { &m_firstYear, &m_lastYear }) {
        picker->SetFormat("yyyy");
        picker->SetRange(&EarliestYear, &latestYear);
    }
    int first = CurrentYear() - YearsAtFirst;
    int last = CurrentYear() - 1;
    if (!Periods.empty()) {
        // The caller's periods may run in either direction, hence min and max instead of front and
        // back. As texts of equal length, "yyyymmdd" sorts by date.
        first = text::ToInt(PeriodYear(std::ranges::min(Periods)));
        last = std::max(last, text::ToInt(PeriodYear(std::ranges::max(Periods)))); // else OK would drop this year's periods
    }
    SetYears(first, last);
    // Must be filled before BuildTree, which sets the ticks from it. SetSwitch below needs the
    // finished tree, because it ticks the items that exist.
    m_checked = { Periods.begin(), Periods.end() };
    BuildTree();
    if (Periods.empty() && AnnualByDefault)
        SetSwitch(AnnualReport, true);
    EnableCustomControls(AllTime == CustomPeriods);
    EnableDlgItem(ParentCompanyButton, OffersStatements);
    return true;
}

void CReportTime::OnOK()
{
    // Brings the radio buttons into AllTime, ReportType and SortOrder, which are read from here
    // on.
    UpdateData();
    if (AllTime == LastTenYears) {
        Periods = YearEnds(CurrentYear() - YearsOfAllTime, CurrentYear());
    } else {
        Periods.clear();
        for (const PeriodItem& entry : m_items) {
            if (m_tree.GetCheck(entry.item))
                Periods.push_back(entry.period);
        }
    }
    // Both branches deliver the periods oldest first, YearEnds by its default order and m_items by
    // the way the tree is built, so one reversal serves both.
    if (SortOrder == PeriodsDescending)
        std::ranges::reverse(Periods);
    EndDialog(IDOK);
}

void CReportTime::OnYearChanged(NMHDR*, LRESULT*)
{
    // Must come before BuildTree, which deletes the items whose ticks are read here.
    RememberChecks();
    BuildTree();
    // A box that is on also ticks its quarter in years that have just come into the tree. Boxes
    // that are off are passed over, else they would wipe ticks set singly.
    for (size_t quarter = 0; quarter < QuarterBoxes.size(); ++quarter) {
        if (IsDlgButtonChecked(QuarterBoxes[quarter]))
            ApplySwitch(quarter);
    }
}

void CReportTime::OnQuarterClicked(int id)
{
    // The message range runs from 3004 to 3008 and so takes in 3006, the picker of the last year.
    // An id that is no quarter box is ignored.
    if (const auto box = std::ranges::find(QuarterBoxes, id); box != QuarterBoxes.end())
        ApplySwitch(box - QuarterBoxes.begin());
}

void CReportTime::OnLastTenYears()
{
    for (size_t quarter = 0; quarter < QuarterBoxes.size(); ++quarter)
        SetSwitch(quarter, false);
    EnableCustomControls(false);
}

void CReportTime::OnCustomPeriods()
{
    // In 2024 this shows 2020 to 2023. The earlier ticks are forgotten before the tree is built,
    // so that only the annual reports end up checked.
    SetYears(CurrentYear() - YearsOfCustom, CurrentYear() - 1);
    m_checked.clear();
    BuildTree();
    for (size_t quarter = 0; quarter < QuarterBoxes.size(); ++quarter)
        SetSwitch(quarter, quarter == AnnualReport);
    EnableCustomControls(true);
}

void CReportTime::SetYears(int first, int last)
{
    const SYSTEMTIME firstDay = NewYearOf(std::max<int>(first, EarliestYear.wYear));
    const SYSTEMTIME lastDay = NewYearOf(last);
    m_firstYear.SetTime(&firstDay);
    m_lastYear.SetTime(&lastDay);
}

void CReportTime::BuildTree()
{
    // The list holds handles of tree items, so it has to be emptied together with the tree. If the
    // first year lies after the last, both stay empty.
    m_items.clear();
    m_tree.DeleteAllItems();
    for (int year = YearOf(m_firstYear); year <= YearOf(m_lastYear); ++year) {
        HTREEITEM node = m_tree.InsertItem(text::Format("%d年", year), TVI_ROOT, XHTMLTREEDATA());
        for (size_t quarter = 0; quarter < ReportQuarters.size(); ++quarter) {
            HTREEITEM item = m_tree.InsertItem(ReportQuarters[quarter].name, node, XHTMLTREEDATA());
            m_items.push_back({ std::to_string(year) + ReportQuarters[quarter].end, quarter, item });
        }
        m_tree.Expand(node, TVE_EXPAND);
    }
    for (const PeriodItem& entry : m_items) {
        if (m_checked.contains(entry.period))
            m_tree.SetCheck(entry.item);
    }
}

void CReportTime::RememberChecks()
{
    for (const PeriodItem& entry : m_items) {
        // Only periods now in the tree are brought up to date. Those of other years keep their
        // entry and are ticked again when their year returns.
        m_checked.erase(entry.period);
        if (m_tree.GetCheck(entry.item))
            m_checked.insert(entry.period);
    }
}

void CReportTime::SetSwitch(size_t quarter, bool on)
{
    CheckDlgButton(QuarterBoxes[quarter], on);
    // Setting a box from code sends no click message, so the tree has to be brought in line here.
    ApplySwitch(quarter);
}

void CReportTime::ApplySwitch(size_t quarter)
{
    for (const PeriodItem& entry : m_items) {
        if (entry.quarter == quarter)
            m_tree.SetCheck(entry.item, IsDlgButtonChecked(QuarterBoxes[quarter]));
    }
}

void CReportTime::EnableCustomControls(bool on)
{
    for (const int id : QuarterBoxes)
        EnableDlgItem(id, on);
    for (const int id : { FirstYearPicker, LastYearPicker, PeriodTree })
        EnableDlgItem(id, on);
}
