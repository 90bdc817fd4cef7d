/*
 * Lets the user choose days, instruments and a kind of ranking, then opens the interval report
 * with them. The menu command starts with the report grid's own dates, the hook in
 * CIntervalStatDlg with the dates it is given; both go through AskAndRank. The dialog's public
 * members carry the values: m_range goes in, and after OK m_range, m_list and m_kind are read
 * back.
 */
#include "data/grids/queries/PeriodRankDlg.h"

#include "data/controls/ControlHelpers.h"
#include "data/frame/FrameCommand.h"
#include "data/grids/reports/HisView.h"
#include "data/ids/FrameCommands.h"
#include "data/manage/ChoiceDialogs.h"
#include "data/manage/InstrumentRanges.h"
#include "data/manage/IntervalStatDlg.h"
#include "data/pages/PageServices.h"
#include "data/store/LifeStep.h"
#include "data/store/settings/UserSettings.h"
#include "platform/ui/App.h"

namespace
{

void AskAndRank(const DateRange& range)
{
    CPeriodRankDlg dialog(GetMainWnd());
    dialog.m_range = range;
    if (dialog.DoModal() == IDOK)
        OpenIntervalReport(dialog.m_list, dialog.m_range, dialog.m_kind);
}

const FrameCommand ranksPeriod(CommandStageRanking, [](CWnd&) { AskAndRank(CIntervalReportGrid::GetDateRange()); });
const MenuEntry periodEntry(CommandStageRanking, "阶段排行", CommandRangeSwingReport);
const LifeStep servesStatistics(LifeStep::AfterSettings, 0, [] {
    CIntervalStatDlg::s_showRanking = [](int start, int end) { AskAndRank({ start, end }); };
});

} // namespace

BEGIN_MESSAGE_MAP(CPeriodRankDlg, CDialog)
    ON_BN_CLICKED(CategoriesRadio, FillRanges)
    ON_BN_CLICKED(BlocksRadio, FillRanges)
END_MESSAGE_MAP()

void CPeriodRankDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, StartPicker, m_start);
    DDX_Control(exchange, EndPicker, m_end);
    DDX_Control(exchange, RangeCombo, m_ranges);
    DDX_Control(exchange, Note, m_note);
    // m_kind is the position within the radio group, counted from 0, so the order of the buttons
    // has to match the report's kinds.
    DDX_Radio(exchange, FirstKindRadio, m_kind);
}

bool CPeriodRankDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    ShowDates(m_start, m_end, m_range.start, m_range.end);
    m_note.SetTextColor(g_scheme[SchemeRise]);
    CheckDlgButton(AdjustCheck, g_settings.adjustedHistory);
    CheckRadioButton(CategoriesRadio, BlocksRadio, CategoriesRadio);
    FillRanges();
    return true;
}

void CPeriodRankDlg::FillRanges()
{
    // Pairs each kind of range with the id at which its blocks begin: block number 3 of a kind
    // becomes firstId + 3.
    constexpr std::pair<RangeKind, int> blockKinds[] = {
        { RegionRange, BlockRegion }, { IndustryRange, BlockIndustry }, { ConceptRange, BlockConcept },
        { CompositeRange, BlockComposite }, { UserBlockRange, BlockUser },
    };
    const bool ofBlocks = IsDlgButtonChecked(BlocksRadio);
    m_choices.clear();
    if (ofBlocks) {
        for (const auto& [kind, firstId] : blockKinds) {
            for (const BlockRef& block : ListRanges(kind))
                m_choices.push_back({ CategoryBlocks, firstId + block.number });
        }
    } else {
        // A whole category has no block, hence -1 in that place.
        for (const BlockRef& category : ListRanges(CategoryRange))
            m_choices.push_back({ category.number, -1 });
    }
    m_ranges.ResetContent();
    // Line i of the box has to stand for m_choices[i], because OnOK looks the choice up by line; a
    // box that sorts its lines would break this.
    for (const CategoryChoice& choice : m_choices)
        m_ranges.AddString(GetCategoryName(choice.category, choice.block));
    // The category number serves as line number here, which holds while the categories are listed
    // by number without gaps.
    m_ranges.SetCurSel(ofBlocks ? 0 : CategoryAShares);
}

void CPeriodRankDlg::OnOK()
{
    const int line = m_ranges.GetCurSel();
    // An empty box has no selection and gives -1; returning before the base method keeps the
    // dialog open.
    if (line < 0)
        return;
    if (!CheckDateRange(*this, m_start.GetDate(), m_end.GetDate())) {
        m_start.SetFocus();
        return;
    }
    m_range = { m_start.GetDate(), m_end.GetDate() };
    m_list = m_choices[static_cast<size_t>(line)];
    // A setting of the whole program, not just of this report; cancelling leaves it unchanged.
    g_settings.adjustedHistory = IsDlgButtonChecked(AdjustCheck);
    // Comes last because it closes the dialog; its data exchange also fills m_kind.
    CDialog::OnOK();
}
