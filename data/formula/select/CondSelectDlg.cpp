/*
 * Lets the user gather condition formulas into a list and screens instruments with it. The combos
 * and the parameter form describe one condition; adding it puts a record into m_scheme, whose rows
 * the list mirrors, so a handler that changes the conditions calls ShowConditions afterwards. A
 * run checks the list and the local data first, then gives a copy of m_scheme to a CCondSelector,
 * which Screen asks about the candidates. Apart from the dialog, a static follower passes formula
 * changes on to the saved scheme files.
 */
#include "data/formula/select/CondSelectDlg.h"

#include "data/controls/ControlHelpers.h"
#include "data/formula/indicators/EditFormula.h"
#include "data/formula/indicators/IndexDialogs.h"
#include "data/formula/select/SchemeFileDlg.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/store/LinkRules.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Clock.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <utility>

namespace
{

// A formula number shared by successive dialogs, or -1 once a combo had nothing selected. A number
// that is no longer listed does no harm, as FillFormulas then falls back on row 0.
int g_lastFormula = 0; // the next dialog begins with it

// Lives as long as the program, so saved files follow a changed formula with no dialog open; an
// open dialog's own list follows through m_followsFormulas.
const FormulaFollower savedSchemes([](const tag_INDEXINFO& before, const tag_INDEXINFO& after) {
    ChangeSchemes(ConditionSchemes, [&](std::string_view bytes) {
        std::optional<CondScheme> scheme = CondScheme::Read(bytes);
        // New bytes come back only if the file could be read and one of its conditions names the
        // formula. Otherwise the answer is nothing, so damaged bytes are not written anew from a
        // half-read scheme.
        return scheme && scheme->Follow(before, after) ? std::optional(scheme->Write()) : std::nullopt;
    });
});

} // namespace

BEGIN_MESSAGE_MAP(CCondSelectDlg, CScreeningDlg)
    ON_MESSAGE(WM_UNIT_FORMULASCHANGED, OnFormulasChanged)
    ON_CBN_SELCHANGE(FormulaCombo, OnFormulaChanged)
    ON_CBN_SELCHANGE(PeriodCombo, OnPeriodChanged)
    ON_BN_CLICKED(SpanCheck, OnRangeCheck)
    ON_BN_CLICKED(NoteButton, OnUsageNote)
    ON_BN_CLICKED(FormulaButton, OnViewFormula)
    ON_BN_CLICKED(AddButton, OnAddCondition)
    ON_BN_CLICKED(DeleteButton, OnDeleteCondition)
    ON_BN_CLICKED(LoadButton, OnLoadScheme)
    ON_BN_CLICKED(SaveButton, OnSaveScheme)
END_MESSAGE_MAP()

void CCondSelectDlg::DoDataExchange(CDataExchange* exchange)
{
    // Attaches the control members. They must be attached before the fill functions in
    // OnInitDialog use them.
    CScreeningDlg::DoDataExchange(exchange);
    DDX_Control(exchange, FormulaCombo, m_formulas);
    DDX_Control(exchange, PeriodCombo, m_periods);
    DDX_Control(exchange, StartPicker, m_start);
    DDX_Control(exchange, EndPicker, m_end);
}

bool CCondSelectDlg::OnInitDialog()
{
    constexpr int usualDays = 7;
    // The base class comes first because it brings the controls to life. The form must exist and
    // the periods must be filled before FillFormulas, which reaches ShowParameters and there
    // passes the chosen period to m_form.
    CScreeningDlg::OnInitDialog();
    m_form.CreateOver(*this, FormPlace);
    FillPeriodCombo(m_periods);
    FillFormulas();
    // The proposed span ends on the market's today and begins seven days before it.
    ShowDates(m_start, m_end, AddDays(GetMarketToday(), -usualDays), GetMarketToday());
    CheckDlgButton(AdjustCheck, BST_CHECKED);
    SetCombineMode(false);
    // Called by hand to bring the two date pickers in line with the check box from the start.
    OnRangeCheck();
    ShowConditions(0);
    return true;
}

// ---- The formula

void CCondSelectDlg::FillFormulas()
{
    // Row 0 is chosen when the last formula is not in the list.
    int chosen = 0;
    m_formulas.ResetContent();
    for (const tag_INDEXINFO* formula : ListFormulas(ConditionFormula)) {
        const int row = m_formulas.AddString(text::Format("%-8s - %-16s", formula->code.c_str(), formula->name.c_str()));
        // The row carries the formula's number and not its pointer, so GetFormula looks the
        // formula up afresh each time and the list may be rebuilt in between.
        m_formulas.SetItemData(row, static_cast<std::uintptr_t>(formula->number));
        chosen = formula->number == g_lastFormula ? row : chosen;
    }
    m_formulas.SetCurSel(chosen);
    // Compares descriptions and not numbers: an edit that changes the description of the chosen
    // formula reloads the form, while a change to some other formula leaves it alone.
    if (DescribeFormula(GetFormula()) != m_shownFormula) // else what was typed stays
        ShowParameters();
}

tag_INDEXINFO* CCondSelectDlg::GetFormula() const
{
    const int row = m_formulas.GetCurSel();
    // Null while nothing is selected, as with an empty combo, so callers test the result.
    return row < 0 ? nullptr : g_formulas->GetIndexInfo(ConditionFormula, static_cast<int>(m_formulas.GetItemData(row)));
}

void CCondSelectDlg::ShowParameters()
{
    const tag_INDEXINFO* formula = GetFormula();
    // Updates the global, the remembered description and the form together. FillFormulas and
    // OnFormulaChanged compare with the first two, so they must not drift apart from what the form
    // shows.
    g_lastFormula = formula ? formula->number : -1;
    m_shownFormula = DescribeFormula(formula);
    m_form.SetIndex(ConditionFormula, g_lastFormula, m_periods.GetCurSel());
}

// The dialog stays open while the user writes formulas.
LRESULT CCondSelectDlg::OnFormulasChanged(WPARAM, LPARAM)
{
    FillFormulas();
    return 0;
}

void CCondSelectDlg::FollowFormula(const tag_INDEXINFO& before, const tag_INDEXINFO& after)
{
    // Redraws only if a condition names the formula. The chosen row is kept; without one the
    // negative row becomes 0.
    if (m_scheme.Follow(before, after))
        ShowConditions(std::max(GetChosenCondition(), 0));
}

void CCondSelectDlg::OnFormulaChanged()
{
    // Must be read before ShowParameters, which overwrites it.
    const int before = g_lastFormula;
    ShowParameters();
    // The flag is reset only when the formula really differs, since the left test ends the
    // expression first. After a run, picking another formula empties the list once; the next pick
    // finds the flag false and keeps what was added meanwhile.
    if (g_lastFormula == before || !std::exchange(m_isScreened, false))
        return;
    m_scheme.conditions.clear();
    ShowConditions(0);
}

void CCondSelectDlg::OnPeriodChanged()
{
    const bool isDays = IsDaysSlot(m_periods.GetCurSel());
    // The form takes the period along with the formula, so it is set again although the formula is
    // the same.
    ShowParameters();
    ShowDlgItem(AdjustCheck, isDays);
    if (isDays)
        return;
    // A span needs days or longer bars. Unchecking by code sends no click message, so OnRangeCheck
    // has to be called to disable the pickers.
    CheckDlgButton(SpanCheck, BST_UNCHECKED);
    OnRangeCheck();
}

void CCondSelectDlg::OnRangeCheck()
{
    const bool inSpan = IsDlgButtonChecked(SpanCheck);
    m_start.EnableWindow(inSpan);
    m_end.EnableWindow(inSpan);
    if (inSpan)
        Tell("时间段内满足条件的含义是:\r\n如果在设置的历史时间段内任一天满足条件(而不只是最近一天满足条件),就将此品种选出.");
}

void CCondSelectDlg::OnUsageNote()
{
    if (const tag_INDEXINFO* formula = GetFormula())
        ShowUsageNote(this, formula->kind, formula->code);
}

void CCondSelectDlg::OnViewFormula()
{
    const tag_INDEXINFO* formula = GetFormula();
    // The window may be gone by the time the editor returns, hence IsWindow before the controls
    // are touched. ShowParameters then fetches the formula again and does not rely on the pointer
    // from before the edit.
    if (formula && EditFormula(formula->kind, formula->number, m_periods.GetCurSel()) && IsWindow(m_hWnd))
        ShowParameters();
}

// ---- The list

void CCondSelectDlg::ShowConditions(int chosen)
{
    std::vector<std::string> texts;
    for (const CondSchemeRecord& condition : m_scheme.conditions)
        texts.push_back(condition.Describe());
    ListConditions(texts, chosen);
}

void CCondSelectDlg::OnAddCondition()
{
    const tag_INDEXINFO* formula = GetFormula();
    if (!formula)
        return;
    // With 30 conditions in the list the next one is refused.
    if (m_scheme.conditions.size() >= CondScheme::MostConditions)
        return Tell("条件太多，不能再加入!");
    ParameterValues values;
    m_form.GetParams(values.data());
    // Add may insert in the middle, behind the conditions of the same period, so its returned row
    // is the one to select, not the last.
    ShowConditions(m_scheme.Add(CondSchemeRecord::Make(*formula, values, m_periods.GetCurSel())));
}

void CCondSelectDlg::OnDeleteCondition()
{
    const int row = GetChosenCondition();
    if (row < 0)
        return;
    m_scheme.conditions.erase(m_scheme.conditions.begin() + row);
    // Selects the row above the deleted one: after row 3 it is row 2, and after row 0 the maximum
    // turns -1 into 0.
    ShowConditions(std::max(row - 1, 0));
}

void CCondSelectDlg::OnLoadScheme()
{
    std::optional<CondScheme> scheme;
    // The callback parses the bytes into the local scheme and reports whether that worked.
    // m_scheme stays untouched until the whole call has succeeded, and the dereference below
    // relies on the callback having accepted the bytes.
    if (!LoadChosenScheme(this, ConditionSchemes, [&](std::string_view bytes) { return (scheme = CondScheme::Read(bytes)).has_value(); }))
        return;
    m_scheme = *scheme;
    // A loaded list counts as not yet run, so choosing another formula adds to it instead of
    // clearing it.
    m_isScreened = false;
    SetCombineMode(m_scheme.isAnyEnough);
    ShowConditions(0);
}

void CCondSelectDlg::OnSaveScheme()
{
    if (m_scheme.conditions.empty())
        return Tell("选股条件列表中无条件,请先加入条件", MB_ICONWARNING);
    // The mode lives in the dialog's controls until it is needed, so it must be fetched before
    // Write.
    m_scheme.isAnyEnough = IsAnyEnough();
    std::string proposal;
    // Proposes the lower-case codes joined by underscores: MACD and KDJ give macd_kdj.
    for (const CondSchemeRecord& condition : m_scheme.conditions)
        proposal += (proposal.empty() ? "" : "_") + text::Lower(text::Field(condition.code));
    // An empty name ends the matter without saving.
    if (const std::string name = AskSchemeName(this, "保存条件", proposal); !name.empty())
        SaveScheme(this, ConditionSchemes, name, m_scheme.Write());
}

// ---- The run

std::string CCondSelectDlg::ReadSettings() const
{
    // The formulas' descriptions are part of the settings, so the string also changes when a
    // formula is edited so that it is described differently while the controls stay as they were.
    std::string all = CScreeningDlg::ReadSettings() + ReadControls({ TrendsCheck, SpanCheck, StartPicker, EndPicker });
    for (const CondSchemeRecord& condition : m_scheme.conditions)
        all += DescribeFormula(condition.FindFormula());
    return all;
}

bool CCondSelectDlg::CheckPeriods(bool inSpan)
{
    // Tests the period in the combo as well as those of the list, so an unsuitable period in the
    // combo refuses the run even if the conditions would pass.
    const auto holdsForAll = [this](bool (*test)(int slot)) {
        return test(m_periods.GetCurSel()) && std::ranges::all_of(m_scheme.conditions, [test](const auto& one) { return test(one.slot); });
    };
    const char* refusal = nullptr;
    // Equal dates pass and give a span of one day. The first refusal that applies is the one told.
    if (inSpan && m_start.GetDate() > m_end.GetDate())
        refusal = "起始日期应在终至日期之前!";
    else if (!holdsForAll(IsScreeningSlot))
        refusal = "暂不支持此周期,请选择其它周期!";
    else if (inSpan && !holdsForAll(IsDaysSlot))
        refusal = "日线以上周期才支持历史阶段选股!";
    if (refusal)
        Tell(refusal);
    return !refusal;
}

bool CCondSelectDlg::CheckFormulas()
{
    std::uint32_t status = 0;
    size_t faulty = 0;
    for (const CondSchemeRecord& condition : m_scheme.conditions) {
        const tag_INDEXINFO* formula = condition.FindFormula();
        if (!formula) {
            // A missing formula stops the whole run. Setting the flag makes the next choice of
            // another formula begin a new list.
            m_isScreened = true;
            Tell("组合条件中有不存在的条件!", MB_ICONWARNING);
            return false;
        }
        status |= formula->status;
        faulty += formula->status & FaultyFormula ? 1 : 0;
    }
    // Of three conditions with one faulty formula, two remain and the run goes on after a warning;
    // with three faulty ones it is refused.
    if (faulty == m_scheme.conditions.size()) { // a run without a condition would empty the block
        Tell("条件公式不能通过编译,不能选股!", MB_ICONWARNING);
        return false;
    }
    if (faulty > 0)
        Tell("有的条件公式不能通过编译,这些条件不参加选股!", MB_ICONWARNING);
    // This is a warning and does not stop the run.
    if (status & NeedsStatistics && !IsHqLinkReady())
        Tell("当前使用的指标需要统计数据，但本程序不支持本地的统计数据。这样会造成选股不完整！");
    return true;
}

void CCondSelectDlg::RunScreening()
{
    if (m_scheme.conditions.empty())
        return Tell("请加入选股条件!");
    const bool inSpan = IsDlgButtonChecked(SpanCheck);
    // The cheap checks come before the candidates are gathered and the local data is looked at.
    if (!CheckPeriods(inSpan) || !CheckFormulas())
        return;
    const IndexList candidates = GatherCandidates();
    // One condition on minute bars is enough to ask for minute data.
    const bool needsMinutes = std::ranges::any_of(m_scheme.conditions, [](const auto& one) { return !IsDaysSlot(one.slot); });
    if (candidates.empty() || !CheckLocalData(candidates, needsMinutes))
        return;

    // Has to precede the selector, which keeps its own copy of the scheme.
    m_scheme.isAnyEnough = IsAnyEnough();
    // Dates of 0 mean no span: the newest bar must then meet the conditions.
    const CCondSelector::Options options {
        .isAdjusted = IsDlgButtonChecked(AdjustCheck) != 0,
        .asTrends = IsDlgButtonChecked(TrendsCheck) != 0,
        .firstDate = inSpan ? m_start.GetDate() : 0,
        .lastDate = inSpan ? m_end.GetDate() : 0,
    };
    const bool usesFuture = std::ranges::any_of(m_scheme.conditions, [](const auto& one) {
        const tag_INDEXINFO* formula = one.FindFormula();
        return formula && formula->status & UsesFutureData;
    });
    // One selector serves the whole run, because it remembers across the calls of IsHit whether a
    // condition was given up.
    CCondSelector selector(m_scheme, options);
    // Without a result neither the stored hits nor m_isScreened change here, but a condition given
    // up by then is still reported below.
    if (const std::optional<IndexList> hits = Screen(candidates, [&](const CodeRecord& code) { return selector.IsHit(code); })) {
        m_isScreened = true;
        StoreHits(*hits, usesFuture ? " 用到未来数据,结果不可信!" : "");
    }
    TellOfGivenUp(selector.HasGivenUp());
}
