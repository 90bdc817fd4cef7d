/*
 * Lets the user make screening conditions one at a time, gathers them into a list and runs them
 * over the candidates. A choice in the tree becomes m_choice, from which the form, the combo boxes
 * and the visibility of the controls follow. Adding reads those controls into a ConditionRecord
 * and gives it to m_selector, which holds the list; the window shows only the texts, so they are
 * listed again after each change. A run passes the period and the way of combining to m_selector,
 * screens the candidates, and applies the rank conditions to the hits at the end.
 */
#include "data/formula/select/CombineSelectDlg.h"

#include "data/controls/ControlHelpers.h"
#include "data/formula/indicators/EditFormula.h"
#include "data/formula/indicators/IndexDialogs.h"
#include "data/formula/select/ConditionText.h"
#include "data/formula/select/CustomFields.h"
#include "data/formula/select/SchemeFileDlg.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/store/ShellServices.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Text.h"
#include "platform/base/TypedNumber.h"

namespace
{

// The position of a name is the tab number that goes to FillConditionTree, so the order can't be
// changed here alone.
constexpr const char* TabNames[] = { " 条件组 ", "全部条件 ", "系统条件 ", "用户条件 " };
// FillLineCombo stores the position in the operand, so a name that moves would stand for another
// price.
constexpr const char* PriceNames[] = { "最高价", "开盘价", "最低价", "收盘价" }; // by OperandPrice

// Prices are compared only with lines of their own scale.
int CountPrices(const tag_INDEXINFO& formula)
{
    return formula.flags == OverPriceBars || formula.flags == WithCandles ? std::ssize(PriceNames) : 0;
}

} // namespace

BEGIN_MESSAGE_MAP(CCombineSelectDlg, CScreeningDlg)
    ON_NOTIFY(TCN_SELCHANGE, Tabs, OnTabChanged)
    ON_NOTIFY(TVN_SELCHANGED, Tree, OnTreeSelChanged)
    ON_CBN_SELCHANGE(PeriodCombo, OnPeriodChanged)
    ON_CBN_SELCHANGE(LineCombo, FillRightCombo)
    ON_CBN_SELCHANGE(OperatorCombo, OnOperatorChanged)
    ON_MESSAGE(WM_INDEXPARAM_CHANGED, OnParametersChanged)
    ON_MESSAGE(WM_UNIT_FORMULASCHANGED, OnFormulasChanged)
    ON_BN_CLICKED(UsageButton, OnUsageNote)
    ON_BN_CLICKED(FormulaButton, OnViewFormula)
    ON_BN_CLICKED(AddButton, OnAddCondition)
    ON_BN_CLICKED(DeleteButton, OnDeleteCondition)
    ON_BN_CLICKED(SaveButton, OnSaveScheme)
    ON_BN_CLICKED(LoadButton, OnLoadScheme)
END_MESSAGE_MAP()

void CCombineSelectDlg::DoDataExchange(CDataExchange* exchange)
{
    CScreeningDlg::DoDataExchange(exchange);
    DDX_Control(exchange, Tabs, m_tabs);
    DDX_Control(exchange, Tree, m_tree);
    DDX_Control(exchange, DatePicker, m_date);
    DDX_Control(exchange, LineCombo, m_lines);
    DDX_Control(exchange, OperatorCombo, m_operators);
    DDX_Control(exchange, RightCombo, m_right);
    DDX_Control(exchange, PeriodCombo, m_periods);
}

bool CCombineSelectDlg::OnInitDialog()
{
    CScreeningDlg::OnInitDialog();
    SetDateTimeCtrlRange(m_date);
    m_date.SetDate(GetMarketToday());
    FillPeriodCombo(m_periods);
    m_form.CreateOver(*this, FormPlace, this);
    for (const char* name : TabNames)
        m_tabs.InsertItem(m_tabs.GetItemCount(), name);
    // Selecting a tab from code sends no notification in Windows, so the handler is called by
    // hand. The periods and the form must be ready by then, as the handler reads the one and sets
    // the other.
    m_tabs.SetCurSel(CConditionTree::GroupsTab);
    OnTabChanged(nullptr, nullptr);
    SetCombineMode(false);
    CheckDlgButton(AdjustCheck, BST_CHECKED);
    ShowConditions(-1);
    return true;
}

void CCombineSelectDlg::Renumber(const InstrumentHolder::Numbering& numberOf)
{
    // The conditions move first, so that the list is written from their present state. The chosen
    // row stays chosen.
    m_selector.MoveToToday(m_newestDay, GetMarketToday());
    ShowConditions(GetChosenCondition());
    CScreeningDlg::Renumber(numberOf);
}

// ---- The condition that is being made

tag_INDEXINFO* CCombineSelectDlg::GetFormula() const
{
    // Looked up at each call and not kept, so a formula that was replaced or deleted leaves no
    // stale pointer here. Null stands for no choice and for a field, which has no formula; callers
    // must test for it.
    return m_choice && m_choice->kind != FieldCondition ? g_formulas->GetIndexInfo(m_choice->kind, m_choice->index) : nullptr;
}

void CCombineSelectDlg::OnTabChanged(NMHDR*, LRESULT*)
{
    m_tree.FillConditionTree(m_tabs.GetCurSel());
    ShowConditionControls();
}

void CCombineSelectDlg::ShowConditionControls()
{
    // This comes first, because GetFormula and HasOperator both judge by m_choice. The combos are
    // then emptied before OnPeriodChanged fills the lines, and OnOperatorChanged comes last, as
    // the right side depends on the lines and on the operator.
    m_choice = m_tree.GetChoice();
    const tag_INDEXINFO* formula = GetFormula();
    m_shownFormula = DescribeFormula(formula);
    EnableDlgItem(DatePicker, m_choice.has_value());
    for (const int id : { UsageButton, FormulaButton })
        EnableDlgItem(id, formula);
    m_form.ShowWindow(formula ? SW_SHOWNOACTIVATE : SW_HIDE);
    // An indicator shows a line and an operator, a field only the operator, and the other kinds
    // neither.
    ShowDlgItem(LineCombo, formula && HasOperator());
    ShowDlgItem(OperatorCombo, HasOperator());
    FillConditionCombos();
    OnPeriodChanged();
    OnOperatorChanged();
}

void CCombineSelectDlg::OnPeriodChanged()
{
    const tag_INDEXINFO* formula = GetFormula();
    // The form gets its formula before the lines are filled, since their names are made from the
    // values in the form.
    m_form.SetIndex(formula ? formula->kind : 0, formula ? formula->number : -1, m_periods.GetCurSel(), !formula);
    FillLineCombo();
}

LRESULT CCombineSelectDlg::OnParametersChanged(WPARAM, LPARAM)
{
    FillLineCombo();
    return 0;
}

void CCombineSelectDlg::FillConditionCombos()
{
    for (CComboBox* combo : { &m_lines, &m_operators, &m_right })
        combo->ResetContent();
    m_right.SetWindowText("");
    const bool isField = m_choice && m_choice->kind == FieldCondition; // it has no yesterday to cross or to rise from
    // The row of an operator is also its enum value, which ReadCondition casts back. The list for
    // fields may therefore be cut only at its end, never thinned out in the middle.
    for (const char* name : std::span(OperatorNames, isField ? OperatorRankLast + 1 : std::size(OperatorNames)))
        m_operators.AddString(name);
    m_operators.SetCurSel(OperatorEquals);
}

// What is chosen on both sides stays, also under a new name.
void CCombineSelectDlg::FillLineCombo()
{
    const tag_INDEXINFO* formula = GetFormula();
    if (!formula || !HasOperator())
        return;
    // Both sides are remembered by row, since changed parameters can change the names. The right
    // text must be looked up before the reset, while the old names are still listed. If it was row
    // 2, it gets the new name of row 2.
    const int left = std::max(m_lines.GetCurSel(), 0);
    const int right = m_lines.FindStringExact(-1, m_right.GetWindowText());
    m_lines.ResetContent();
    m_operands.clear();
    // Prices take the first rows. Where there are four, the first line of the formula with values
    // stands in row 4.
    for (std::int16_t price = 0; price < CountPrices(*formula); ++price)
        AddLine(PriceNames[price], { PriceOperand, price });
    for (std::int16_t line = 0; line < formula->lineCount; ++line) {
        if (formula->lines[line].HasValues())
            AddLine(formula->lines[line].GetName(m_form.GetValues()), { LineOperand, line });
    }
    m_lines.SetCurSel(left);
    if (right >= 0)
        m_right.SetWindowText(m_lines.GetLBText(right));
    FillRightCombo();
}

void CCombineSelectDlg::AddLine(std::string_view name, ConditionOperand operand)
{
    // Combo and vector grow together and are cleared together; GetLineOperand relies on equal rows
    // in both.
    m_lines.AddString(name);
    m_operands.push_back(operand);
}

// All lines but the left one; a rank is a number alone. A number that was typed stays.
void CCombineSelectDlg::FillRightCombo()
{
    const std::string before = m_right.GetWindowText();
    m_right.ResetContent();
    // A rank operator ends the loop at once and leaves the list empty, so only a number can be
    // entered.
    for (int row = 0; !IsRankOperator(m_operators.GetCurSel()) && row < m_lines.GetCount(); ++row) {
        if (row != m_lines.GetCurSel())
            m_right.AddString(m_lines.GetLBText(row));
    }
    // A former name is chosen again if it is still listed. If it has gone, for example because it
    // is now the left line, the first row takes its place; with no rows the text is emptied.
    if (ReadTypedNumber(before))
        m_right.SetWindowText(before);
    else if (m_right.GetCount() > 0)
        m_right.SetCurSel(std::max(m_right.FindStringExact(-1, before), 0));
    else
        m_right.SetWindowText("");
}

void CCombineSelectDlg::OnOperatorChanged()
{
    // A rank is a place in an order and not an amount, so it has no unit even for a field.
    const bool hasUnit = m_choice && m_choice->kind == FieldCondition && !IsRankOperator(m_operators.GetCurSel());
    SetDlgItemText(UnitLabel, hasUnit ? FindCustomField(m_choice->index)->unit : "");
    ShowDlgItem(RightCombo, NeedsRightText());
    FillRightCombo();
}

void CCombineSelectDlg::OnUsageNote()
{
    if (const tag_INDEXINFO* formula = GetFormula())
        ShowUsageNote(this, formula->kind, formula->code);
}

void CCombineSelectDlg::OnViewFormula()
{
    // After a successful edit all controls are built again, as lines and parameters may have
    // changed.
    if (GetFormula() && EditFormula(m_choice->kind, m_choice->index, DaySlot))
        ShowConditionControls();
}

// What was typed for a formula stays while others are changed.
void CCombineSelectDlg::OnTreeSelChanged(NMHDR*, LRESULT*)
{
    // Filling the tree again can select the same formula anew. Comparing the description as well
    // as the choice keeps the typed values then, yet still notices a formula that was edited under
    // the same index.
    if (m_tree.GetChoice() != m_choice || DescribeFormula(GetFormula()) != m_shownFormula)
        ShowConditionControls();
}

// The dialog stays open beside the window of formulas.
LRESULT CCombineSelectDlg::OnFormulasChanged(WPARAM, LPARAM)
{
    m_tree.FillConditionTree(m_tabs.GetCurSel());
    // If the former choice is found again, the refresh is left to OnTreeSelChanged, which compares
    // descriptions. If it is gone, the controls must follow whatever the tree has now.
    if (m_choice && !m_tree.Choose(*m_choice))
        ShowConditionControls();
    return 0;
}

// ---- The list

std::optional<ConditionOperand> CCombineSelectDlg::ReadRightOperand(std::string_view typed, const ConditionRecord& condition) const
{
    // Operators without a right side still need a result here, because an empty one means wrong
    // input to the caller. The left operand fills the place.
    if (!NeedsRightText())
        return condition.left;
    const bool isRank = IsRankOperator(condition.operation);
    // Names go before numbers, so a line whose name looks like a number is taken as the line.
    // Ranks skip this search.
    if (const int row = isRank || typed.empty() ? -1 : m_lines.FindStringExact(-1, typed); row >= 0)
        return GetLineOperand(row);
    const std::optional<float> number = ReadTypedNumber<float>(typed);
    // A rank must be whole: 10 passes, 10.5 is refused.
    if (!number || (isRank && *number != std::trunc(*number)))
        return {};
    return ConditionOperand { ConstantOperand, 0, *number };
}

// Nothing where the right side is no line and no fitting number.
std::optional<ConditionRecord> CCombineSelectDlg::ReadCondition()
{
    // Needs a choice; OnAddCondition checks that before it calls.
    ConditionRecord condition { .kind = m_choice->kind, .index = m_choice->index, .left = { LineOperand }, .date = m_date.GetDate() };
    if (const tag_INDEXINFO* formula = GetFormula()) {
        ParameterValues values {};
        m_form.GetParams(values.data());
        // The form fills a whole array, of which only the formula's own parameters are kept: for
        // three of them, the first three values.
        condition.parameters.assign(values.begin(), values.begin() + formula->parameterCount);
    }
    std::string left;
    if (condition.kind == FieldCondition) {
        // Which field it is stands in condition.index; the operand gives only the kind.
        condition.left = { FieldOperand };
    } else if (condition.kind == IndicatorCondition) {
        if (m_lines.GetCurSel() < 0)
            return {};
        condition.left = GetLineOperand(m_lines.GetCurSel());
        left = m_lines.GetLBText(m_lines.GetCurSel());
    }
    const std::string right(NeedsRightText() ? text::Trim(m_right.GetWindowText()) : "");
    if (HasOperator()) {
        condition.operation = static_cast<ConditionOperator>(m_operators.GetCurSel());
        const std::optional<ConditionOperand> operand = ReadRightOperand(right, condition);
        if (!operand)
            return {};
        condition.right = { *operand };
    }
    // Written last, from the finished record. This text is what the list shows and what duplicates
    // are found by.
    condition.text = WriteConditionText(condition, left, right);
    return condition;
}

void CCombineSelectDlg::OnAddCondition()
{
    // A formula can vanish after it was chosen, so the choice alone isn't enough; a field needs
    // none.
    if (!m_choice || (m_choice->kind != FieldCondition && !GetFormula()))
        return;
    const std::optional<ConditionRecord> condition = ReadCondition();
    if (!condition)
        return Tell("条件设置有误，请在下面的条件设置中设置正确的值！", MB_ICONERROR);
    // Equal text counts as the same condition.
    if (m_selector.HasConditionText(condition->text))
        return Tell("添加的条件已有重复，请重新设置！", MB_OK);
    m_selector.AddCondition(*condition);
    ShowConditions(static_cast<int>(m_selector.GetConditions().size()) - 1);
}

void CCombineSelectDlg::OnDeleteCondition()
{
    const int row = GetChosenCondition();
    if (row < 0)
        return;
    m_selector.DeleteCondition(static_cast<size_t>(row));
    // The row above is chosen next: after row 3 it is row 2, after row 0 again row 0.
    ShowConditions(std::max(row - 1, 0));
}

void CCombineSelectDlg::ShowConditions(int chosen)
{
    std::vector<std::string> texts;
    for (const ConditionRecord& condition : m_selector.GetConditions())
        texts.push_back(condition.text);
    ListConditions(texts, chosen);
}

void CCombineSelectDlg::OnSaveScheme()
{
    if (m_selector.GetConditions().empty())
        return Tell("选股条件列表中无条件,请先加入条件", MB_ICONWARNING);
    const std::string name = text::Lower(AskSchemeName(this, "保存条件", GetFreeSchemeName(CombinedSchemes, "my")));
    if (name.empty())
        return;
    const bool resetsDates = ShowMessageBox(m_hWnd, "下次引入方案时是否重置为当天的日期？", MB_YESNO | MB_ICONINFORMATION) != IDNO;
    // The way of combining and the period live in the controls until now; they must reach
    // m_selector before it is serialized.
    m_selector.SetWay({ IsAnyEnough(), m_periods.GetCurSel() });
    SaveScheme(this, CombinedSchemes, name, m_selector.Serialize(resetsDates));
}

void CCombineSelectDlg::OnLoadScheme()
{
    if (!LoadChosenScheme(this, CombinedSchemes, [this](std::string_view bytes) { return m_selector.Deserialize(bytes); }))
        return;
    // A scheme without these settings leaves the present ones alone. Setting the period from code
    // sends no notification, so OnPeriodChanged is called to bring form and lines into step.
    if (const auto way = m_selector.GetWay()) {
        SetCombineMode(way->isAnyEnough);
        m_periods.SetCurSel(way->slot);
        OnPeriodChanged();
    }
    ShowConditions(static_cast<int>(m_selector.GetConditions().size()) - 1);
}

std::string CCombineSelectDlg::ReadSettings() const
{
    std::string all = CScreeningDlg::ReadSettings() + ReadControls({ PeriodCombo });
    for (const ConditionRecord& condition : m_selector.GetConditions()) {
        // The descriptions make the result differ when a formula was edited, even if the
        // conditions themselves stayed as they were. Fields have no formula to describe.
        if (condition.kind != FieldCondition)
            all += DescribeFormula(g_formulas->GetIndexInfo(condition.kind, condition.index));
    }
    return all;
}

void CCombineSelectDlg::RunScreening()
{
    const int slot = m_periods.GetCurSel();
    if (m_selector.GetConditions().empty())
        return Tell("请设定选股条件!");
    if (!IsScreeningSlot(slot))
        return Tell("暂不支持此周期,请选择其它周期!");
    // The formulas are looked up for the period of this run before they are asked about faults.
    if (!m_selector.FindFormulas(slot))
        return Tell("组合条件中有不存在的条件!", MB_ICONWARNING);
    if (m_selector.HasFaultyFormula())
        return Tell("有的条件公式不能通过编译,不能选股!", MB_ICONWARNING);
    const IndexList candidates = GatherCandidates();
    if (candidates.empty() || !CheckLocalData(candidates, !IsDaysSlot(slot)))
        return;

    // Both settings are handed over before BeginRun, so that they hold for the whole run.
    m_selector.SetCombineMode(IsAnyEnough());
    m_selector.SetPreciseAdjust(IsDlgButtonChecked(AdjustCheck));
    m_selector.BeginRun(slot);
    // With rank conditions the hits of the first pass are only provisional, as ApplyRankConditions
    // has yet to judge them, so they aren't counted on the way.
    m_countsHitsWhileRunning = !m_selector.HasRankConditions();
    // Without a result from Screen nothing is stored, and the earlier hits aren't replaced here.
    // The notice below is given in either case.
    if (const auto hits = Screen(candidates, [this](const CodeRecord& code) { return m_selector.EvaluateStock(code); }))
        StoreHits(m_selector.ApplyRankConditions(candidates, *hits));
    TellOfGivenUp(m_selector.HasGivenUp());
}
