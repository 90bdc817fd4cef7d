/*
 * Lets the user choose instruments for alarms and edit one price alarm or one formula alarm. Both
 * dialogs work on a copy in a member, which the caller stores once the dialog is confirmed. In the
 * price dialog, price and percentage follow each other through SetPrice and OnPriceChanged, and
 * OnOK has FindFault check the input before it converts the numbers. The formula dialog keeps its
 * combo box in step with m_formulas and leaves the parameter fields to m_form.
 */
#include "data/formula/alarms/AlarmEditDlgs.h"

#include "data/formula/indicators/IndexDialogs.h"
#include "data/ids/FrameCommands.h"
#include "data/manage/SelectInstrumentDlg.h"
#include "data/pages/PageServices.h"
#include "data/pages/TradeMenu.h"
#include "data/store/ShellServices.h"
#include "data/store/table/Instruments.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Decimals.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"
#include "platform/base/TypedNumber.h"
#include "platform/ui/Theme.h"

#include <limits>

namespace
{

// Added to the control number of the upper side to reach the lower one, so the numbers of such a
// pair must follow each other. Sides is their count.
enum Side { Up, Down, Sides };
constexpr double MostTurnover = 300, MostPremium = 100; // percent

// Rounds to the nearest hundredth: 12.34 gives 1234 and 12.345 gives 1235. FindFault must have
// passed first; its limit of 300 percent gives 30000, which fits into 16 bits.
std::uint16_t ToHundredths(double percent) { return static_cast<std::uint16_t>(percent * 100 + 0.51); }
// Zero becomes an empty field, and GetNumber reads an empty field as zero again.
std::string PercentText(int hundredths) { return hundredths ? text::Format("%.2f", hundredths / 100.0) : ""; }

} // namespace

IndexList ChooseAlarmInstruments(CWnd& owner)
{
    IndexList chosen = ChooseInstruments(&owner);
    // An index without a record is unfit too, which is why CPriceWarnPage::Add can use the records
    // without a test.
    const auto isUnfit = [](int index) {
        const CodeRecord* code = g_stockTable->GetCodeRecord(index);
        return !code || !WarnStockItem::CanHold(*code);
    };
    if (const auto count = std::ranges::count_if(chosen, isUnfit))
        ShowMessageBox(owner.m_hWnd, text::Format("有%td只品种不能预警,没有加入。", count), MB_ICONINFORMATION);
    std::erase_if(chosen, isUnfit); // after the message, during which a new login may come
    return chosen;
}

// ---- A price alarm

BEGIN_MESSAGE_MAP(CPriceWarnEditDlg, CDialog)
    ON_CONTROL_RANGE(EN_CHANGE, UpPriceEdit, DownPriceEdit, OnPriceChanged)
    ON_NOTIFY_RANGE(UDN_DELTAPOS, UpPriceSpin, UpPercentSpin + 1, OnSpin)
    ON_BN_CLICKED(DeleteButton, OnDelete)
    ON_BN_CLICKED(AllSettingsButton, OnAllSettings)
END_MESSAGE_MAP()

CPriceWarnEditDlg::CPriceWarnEditDlg(const CodeRecord& code, const WarnStockItem& item, CWnd* parent)
    : CDialog(IDD, parent), m_item(item), m_code(code), m_decimals(GetPriceDecimals(&code))
{}

bool CPriceWarnEditDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_name.SubclassDlgItem(NameLabel, this);
    // The precisions limit how far the fixed fields are read, even if they are filled to the end.
    m_name.SetBold(true).SetTextColor(GetTheme().accent).SetText(text::Format("%.17s [%.9s]", m_code.name, m_code.code));
    m_hint.SubclassDlgItem(HintLabel, this);
    m_hint.SetTextColor(GetTheme().dimText);
    // The two buttons belong to the dialog opened from a chart, not from the list page.
    // m_standsAlone must be set before DoModal.
    for (const int button : { DeleteButton, AllSettingsButton })
        GetDlgItem(button)->ShowWindow(m_standsAlone ? SW_SHOW : SW_HIDE);
    for (const int control : { AverageCheck, TurnoverEdit, PremiumEdit })
        GetDlgItem(control)->EnableWindow(m_code.market <= Shanghai);

    for (int side = Up; side < Sides; ++side) {
        auto& actions = dynamic_cast<CComboBox&>(*GetDlgItem(UpActionCombo + side));
        for (const char* action : { "无", "买入", "卖出" })
            actions.AddString(action);
        // The stored action is the row number: 0 none, 1 buy, 2 sell. The order of the texts above
        // is therefore fixed.
        actions.SetCurSel(side == Up ? m_item.upAction : m_item.downAction);
        for (const int control : { UpActionCombo, UpActionLabel })
            GetDlgItem(control + side)->ShowWindow(g_tradeAbilities.canTrade ? SW_SHOW : SW_HIDE);
        SetPrice(side, side == Up ? m_item.upPrice : m_item.downPrice);
    }
    CheckDlgButton(AverageCheck, m_item.crossesAverage ? BST_CHECKED : BST_UNCHECKED);
    SetDlgItemText(TurnoverEdit, PercentText(m_item.turnover));
    SetDlgItemText(PremiumEdit, PercentText(m_item.premium));
    return true;
}

// Of an instrument of another market the first quote may come while the dialog is open.
double CPriceWarnEditDlg::GetPrevClose() const
{
    return WithoutNoise(g_stockTable->GetPrevClose(g_stockTable->FindCodeRecord(m_code.code, m_code.market)));
}

// Empty and unreadable text both give 0, so FindFault has to look at the text itself to tell them
// apart.
double CPriceWarnEditDlg::GetNumber(int edit) const { return ReadTypedNumber(GetDlgItemText(edit)).value_or(0); }

void CPriceWarnEditDlg::SetPrice(int side, double price)
{
    SetDlgItemText(UpPriceEdit + side, IsGiven(price) ? text::Format("%.*f", m_decimals, price) : "");
    OnPriceChanged(UpPriceEdit + side);
}

void CPriceWarnEditDlg::OnPriceChanged(int edit)
{
    const double price = GetNumber(edit), prevClose = GetPrevClose();
    const bool isKnown = IsGiven(price) && IsGiven(prevClose);
    // A price of 11 after a close of 10 gives 10.00. Without a previous close the field stays
    // blank, which also avoids a division by zero.
    SetDlgItemText(UpPercentEdit + edit - UpPriceEdit, isKnown ? text::Fixed((price - prevClose) * 100 / prevClose, 2) : "");
}

void CPriceWarnEditDlg::OnSpin(int spin, NMHDR* notice, LRESULT* answer)
{
    // One click moves the price by 0.01 at the finest: with three decimals still 0.01, with one
    // 0.1, with none 1.
    const double priceStep = std::pow(10, -std::min(m_decimals, 2));
    const int steps = -reinterpret_cast<NMUPDOWN*>(notice)->iDelta; // the upper arrow counts down
    // An even distance from the first spin means the upper side, an odd one the lower, for the
    // price and the percent spins alike.
    const int side = (spin - UpPriceSpin) % Sides;
    *answer = 1;
    if (spin < UpPercentSpin)
        return SetPrice(side, GetNumber(UpPriceEdit + side) + steps * priceStep);

    // Rounding to a whole percent first keeps the steps even, because the shown value drifts. At a
    // close of 10.13, 4 percent gives 10.54, which shows as 4.05; the next click goes to 5 and not
    // to 5.05.
    const double ticks = std::pow(10, m_decimals), percent = std::round(GetNumber(UpPercentEdit + side)) + steps;
    // For that close and two decimals, 1.04 * 1013 + 0.51 is 1054.03, cut to 1054 ticks or 10.54.
    SetPrice(side, std::trunc((1 + percent / 100) * GetPrevClose() * ticks + 0.51) / ticks); // half a tick counts as a whole one
}

// Returns the message for the first fault, or null. The actions and the average come from m_item,
// so OnOK must store them before the call.
const char* CPriceWarnEditDlg::FindFault() const
{
    for (const int edit : { UpPriceEdit, DownPriceEdit, TurnoverEdit, PremiumEdit }) {
        const std::string typed = GetDlgItemText(edit);
        if (!text::Trim(typed).empty() && !ReadTypedNumber(typed))
            return "请输入正确的数字!";
    }
    const double up = GetNumber(UpPriceEdit), down = GetNumber(DownPriceEdit);
    const double turnover = GetNumber(TurnoverEdit), premium = GetNumber(PremiumEdit);
    // The largest of the four is given as soon as one of them is.
    const bool hasCondition = IsGiven(std::max({ up, down, turnover, premium })) || m_item.crossesAverage;

    if ((m_item.upAction != BreakOnly && !IsGiven(up)) || (m_item.downAction != BreakOnly && !IsGiven(down)))
        return "请输入上破价!";
    if (up < -LeastPrice || down < -LeastPrice)
        return "上破价或下破价必须不小于0!";
    // Compared only when both are set. Equal prices are refused as well.
    if (IsGiven(up) && IsGiven(down) && up <= down)
        return "上破价不能少于下破价!";
    // On the list page an alarm may stay without a condition, as a newly added one does.
    if (m_standsAlone && !hasCondition)
        return "请输入价量等条件(至少应输入一种条件)!";
    // Written as a negation so that a value which is not a number fails, too.
    if (!(turnover >= -LeastPrice && turnover <= MostTurnover))
        return "换手必须在0到300之间!";
    if (!(premium >= -LeastPrice && premium <= MostPremium))
        return "折/溢率必须在0到100之间!";
    return nullptr;
}

void CPriceWarnEditDlg::OnOK()
{
    const auto actionOf = [this](int side) {
        const int row = dynamic_cast<CComboBox&>(*GetDlgItem(UpActionCombo + side)).GetCurSel();
        const bool isVoid = !g_tradeAbilities.canTrade && !IsGiven(GetNumber(UpPriceEdit + side)); // hidden, so nobody could clear it
        // A combo box without a selection reports -1, which becomes 0, no action.
        return static_cast<std::uint8_t>(isVoid ? 0 : std::max(row, 0));
    };
    m_item.upAction = actionOf(Up);
    m_item.downAction = actionOf(Down);
    m_item.crossesAverage = IsDlgButtonChecked(AverageCheck) != 0;
    if (const char* fault = FindFault()) {
        ShowMessageBox(m_hWnd, fault, MB_ICONWARNING);
        return;
    }

    // Reached only after the check, so a refused entry leaves the earlier prices and percentages
    // in m_item.
    m_item.upPrice = static_cast<float>(GetNumber(UpPriceEdit));
    m_item.downPrice = static_cast<float>(GetNumber(DownPriceEdit));
    m_item.turnover = ToHundredths(GetNumber(TurnoverEdit));
    m_item.premium = ToHundredths(GetNumber(PremiumEdit));
    EndDialog(IDOK);
}

void CPriceWarnEditDlg::OnDelete()
{
    // The dialog closes as cancelled, so EditPriceAlarm must look at this flag before it looks at
    // the result.
    m_wantsDeletion = true;
    EndDialog(IDCANCEL);
}

void CPriceWarnEditDlg::OnAllSettings()
{
    // The dialog ends first, so that the settings sheet does not open on top of it.
    EndDialog(IDCANCEL);
    PostFrameCommand(CommandAlarmSettings);
}

// ---- A formula alarm

BEGIN_MESSAGE_MAP(CFormulaWarnDlg, CDialog)
    ON_CBN_SELCHANGE(FormulaCombo, OnFormulaChosen)
    ON_BN_CLICKED(NoteButton, OnNote)
END_MESSAGE_MAP()

bool CFormulaWarnDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_hint.SubclassDlgItem(HintLabel, this);
    m_hint.SetTextColor(GetTheme().warning);
    m_periods.SubclassDlgItem(PeriodCombo, this);
    m_formulaCombo.SubclassDlgItem(FormulaCombo, this);
    m_form.CreateOver(*this, FormPlace);

    // Formula alarms are judged on days here, whatever period the record held.
    m_record.period = DaySlot;
    FillPeriodCombo(m_periods);

    const tag_INDEXINFO* own = m_record.FindFormula();
    m_formulas = ListFormulas(ConditionFormula);
    for (const tag_INDEXINFO* formula : m_formulas)
        m_formulaCombo.AddString(text::Format("%-8s - %-16s", formula->code.c_str(), formula->name.c_str()));
    // Rows stand in the order of m_formulas, so a position in one is a row in the other. A new
    // alarm starts with the first formula.
    m_formulaCombo.SetCurSel(own ? static_cast<int>(std::ranges::find(m_formulas, own) - m_formulas.begin()) : 0);
    // An existing alarm keeps its formula, and only its parameters can change.
    m_formulaCombo.EnableWindow(!own);

    // SetCurSel sends no CBN_SELCHANGE, so the parameter fields must be filled here: with the
    // stored values, or through OnFormulaChosen for a new alarm.
    if (own)
        m_form.SetIndex(ConditionFormula, own->number, DaySlot, false, true, m_record.GetValues(*own).data());
    else
        OnFormulaChosen();
    return true;
}

tag_INDEXINFO* CFormulaWarnDlg::GetChosen() const
{
    const int row = m_formulaCombo.GetCurSel();
    // Null when nothing is selected, as with an empty list of formulas; the callers test for it.
    return row >= 0 && row < std::ssize(m_formulas) ? m_formulas[row] : nullptr;
}

void CFormulaWarnDlg::OnFormulaChosen()
{
    // Comes first, so that no fields of the former formula remain if none is chosen.
    m_form.HideParamControls();
    if (const tag_INDEXINFO* formula = GetChosen())
        m_form.SetIndex(ConditionFormula, formula->number, DaySlot);
}

void CFormulaWarnDlg::OnNote()
{
    if (const tag_INDEXINFO* formula = GetChosen())
        ShowUsageNote(this, ConditionFormula, formula->code);
}

void CFormulaWarnDlg::OnOK()
{
    const tag_INDEXINFO* formula = GetChosen();
    if (!formula)
        return;

    ParameterValues values {};
    m_form.GetParams(values.data());
    // Places beyond the formula's own parameters are marked as not a number. With two parameters,
    // values 0 and 1 are kept and the rest are marked.
    for (int i = 0; i < MostParameters; ++i)
        m_record.values[i] = i < formula->parameterCount ? values[i] : std::numeric_limits<float>::quiet_NaN();
    m_record.number = formula->number;
    text::SetField(m_record.code, formula->code);
    // Just a warning: the alarm is stored all the same.
    if (formula->status & FaultyFormula)
        ShowMessageBox(m_hWnd, "该公式不能通过编译,修改后才会预警!", MB_ICONWARNING);
    EndDialog(IDOK);
}
