/*
 * Feeds bars to the calculation engine, runs formulas over them and looks after their parameters.
 * The usual path is CheckNoWorkRuns, then LoadBars or LoadDayBars, then CFormulaOutput::Calc,
 * whose results are read with Line and Last. The engine behind g_formulas holds one set of bars
 * and the current parameter values, so Calc works on whatever was loaded last. Values given for a
 * single run are set by CParameterGuard and taken back afterwards, while KeepParameterValues makes
 * them lasting.
 */
#include "data/formula/indicators/FormulaRun.h"

#include "data/bridge/ModuleBars.h"
#include "data/pages/ChartStates.h"
#include "data/pages/ViewList.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/store/CalcBusy.h"
#include "data/store/NumberText.h"
#include "data/store/ShellServices.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

constexpr int AllBars = -1;
constexpr int TrendsFlag = 100;

} // namespace

bool CheckNoWorkRuns(HWND owner)
{
    // When both hold, the message speaks of the running calculation.
    if (!g_bCalcBusy && !g_charts.isEngineDialogOpen)
        return true;
    ShowMessageBox(owner, g_bCalcBusy ? "正在进行其它计算,请稍后再试!" : "请先关闭公式窗口!", MB_ICONINFORMATION);
    return false;
}

// ---- Slots

std::string GetSlotName(int slot) { return GetPeriodName(PeriodToCalcPeriod(slot)); }

bool IsDaysSlot(int slot)
{
    const int period = PeriodToCalcPeriod(slot);
    return period == PeriodDay || IsLongPeriod(period);
}

bool IsScreeningSlot(int slot)
{
    const int period = PeriodToCalcPeriod(slot);
    return period != Period1Minute && period != PeriodMinutes;
}

// ---- Formulas and their parameters

std::vector<tag_INDEXINFO*> ListFormulas(int kind)
{
    std::vector<tag_INDEXINFO*> formulas;
    for (int number = 0; g_formulas && number < g_formulas->GetIndexNum(kind); ++number) {
        if (tag_INDEXINFO* formula = g_formulas->GetIndexInfo(kind, number))
            formulas.push_back(formula);
    }
    return formulas;
}

std::string DescribeFormula(const tag_INDEXINFO* formula)
{
    if (!formula)
        return "";
    std::string all = text::Format("%d.%d\n", formula->kind, formula->number) + g_formulas->GetText(formula->kind, formula->number);
    for (int i = 0; i < formula->parameterCount; ++i)
        all += "\n" + formula->parameters[i].name;
    return all;
}

// The slot is used as an index unchecked and must lie within FormulaSlots. Places beyond the
// parameter count stay 0.
ParameterValues GetParameterValues(const tag_INDEXINFO& formula, int slot)
{
    ParameterValues values {};
    for (int i = 0; i < formula.parameterCount; ++i)
        values[i] = formula.parameters[i].values[slot];
    return values;
}

// Matches parameters by name, so reordering them carries their values along: N=5, M=10 becomes
// M=10, N=5.
ParameterValues CarryValues(const tag_INDEXINFO& before, const tag_INDEXINFO& after, std::span<const float> values)
{
    const auto find = [](const tag_INDEXINFO& formula, const std::string& name) {
        const std::span parameters(formula.parameters, static_cast<size_t>(formula.parameterCount));
        return std::ranges::find(parameters, name, &FormulaParameter::name) - parameters.begin();
    };
    ParameterValues carried {};
    for (int i = 0; i < after.parameterCount; ++i) {
        auto old = find(before, after.parameters[i].name);
        // A new name counts as a renaming only if the old name at the same place is gone. After N,
        // M turns into N, K, K takes M's value; after N, K, M, K is an insertion and gets its
        // default.
        if (old == before.parameterCount && i < old && find(after, before.parameters[i].name) == after.parameterCount)
            old = i; // it has another name
        // The default also stands in when fewer values were given than the old formula had
        // parameters.
        carried[i] = old < std::ssize(values) && old < before.parameterCount ? values[old] : after.parameters[i].standard;
    }
    return carried;
}

// Two decimals are used only when they read back as the same value. 0.125 doesn't fit, so it is
// written as 0.125 with up to seven digits.
std::string FormatParameter(float value)
{
    constexpr double leastChange = 0.0001;
    const std::string shown = FormatFloatTrim(value, 2);
    return std::fabs(text::ToDouble(shown) - value) < leastChange ? shown : text::Format("%.7g", static_cast<double>(value));
}

std::string FormatParameters(std::span<const float> values)
{
    std::string joined;
    for (const float value : values)
        joined += (joined.empty() ? "" : ",") + FormatParameter(value);
    return joined;
}

// Stores the values in one slot or, with EverySlot, in all of them. The engine has to keep them
// before the views are told to reload.
void KeepParameterValues(tag_INDEXINFO& formula, int slot, std::span<const float> values)
{
    for (int i = 0; i < formula.parameterCount && i < std::ssize(values); ++i) {
        for (int one = 0; one < FormulaSlots; ++one) {
            if (slot == one || slot == EverySlot)
                formula.parameters[i].values[one] = values[i];
        }
    }
    g_formulas->KeepParameters(formula.kind, formula.number);
    g_viewList.PostToAll(WM_UNIT_INDEXRELOAD);
}

// The old values are read in the initializer list, before Set overwrites them. The slot is a plain
// index here, so EverySlot isn't understood.
CParameterGuard::CParameterGuard(tag_INDEXINFO& formula, int slot, std::span<const float> values)
    : m_formula(formula), m_slot(slot), m_values(GetParameterValues(formula, slot))
{
    Set(values);
}

// Runs on every way out of the scope, so the user's own values come back after a failed
// calculation too.
CParameterGuard::~CParameterGuard() { Set(m_values); }

void CParameterGuard::Set(std::span<const float> values)
{
    for (int i = 0; i < m_formula.parameterCount && i < std::ssize(values); ++i)
        m_formula.parameters[i].values[m_slot] = values[i];
}

// ---- Bars and lines

tag_NTime DateToNTime(int date)
{
    // 20240315 gives 2024, 20240315 / 100 % 100 = 3 and 15. A date of 0, an open end, gives zeros.
    return {
        .year = static_cast<std::uint16_t>(date / 10000),
        .month = static_cast<std::uint8_t>(date / 100 % 100),
        .day = static_cast<std::uint8_t>(date % 100),
    };
}

// Returns the number of bars loaded, with the engine's negative results turned into 0. A date of 0
// leaves that end open, and without both dates all bars are loaded.
int LoadBars(const CodeRecord& code, const BarChoice& choice)
{
    const int period = PeriodToCalcPeriod(choice.slot);
    const int flags = choice.asTrends ? TrendsFlag : 0;
    if (!choice.firstDate && !choice.lastDate)
        return std::max(g_formulas->InputDataInfo(code.code, code.market, period, AllBars, choice.isAdjusted, flags), 0);

    const auto loadUpTo = [&](int date, bool isAdjusted, int ways) {
        return std::max(
            g_formulas->InputDataInfo(code.code, code.market, period, DateToNTime(choice.firstDate), DateToNTime(date), isAdjusted, ways),
            0);
    };
    const auto barsInTime = [&] {
        const std::span<const CalcBarRecord> bars = g_formulas->GetBars();
        // Includes the last date itself and relies on bars in ascending order of date.
        return std::span(bars.begin(), std::ranges::upper_bound(bars, choice.lastDate, {}, &CalcBarRecord::Date));
    };

    // The last week or month may end after the wanted date. The bars are then loaded again without it, since it would change the
    // adjustment and the last trend.
    if (choice.lastDate && IsLongPeriod(period)) {
        // This first load only serves to find the dates, so it goes without adjustment and trends.
        // With weeks ending on the 8th and 15th and a last date on the 13th, the second load runs
        // up to the 8th.
        if (loadUpTo(choice.lastDate, false, 0) < 1)
            return 0;
        const std::span<const CalcBarRecord> whole = barsInTime();
        if (whole.empty())
            return 0;
        return loadUpTo(whole.back().Date(), choice.isAdjusted, flags);
    }

    const int count = loadUpTo(choice.lastDate, choice.isAdjusted, flags);
    if (count < 1 || !choice.lastDate || std::ssize(barsInTime()) == count)
        return count;
    // The engine loads minute bars of all dates. The later ones are cut off here.
    const std::span<const CalcBarRecord> inTime = barsInTime();
    // Copied because the span only views the engine's bars, and InputData is about to give it new
    // ones.
    const std::vector<CalcBarRecord> kept(inTime.begin(), inTime.end());
    return std::max(g_formulas->InputData(code.code, code.market, period, kept.data(), std::ssize(kept), choice.isAdjusted), 0);
}

int LoadDayBars(const CodeRecord& code, std::span<const DayRecord> bars, int period, bool isAdjusted)
{
    std::vector<ModuleBarRecord> rows(bars.size());
    // The converted count, not the size of rows, tells how many records are passed on.
    const int count = ConvertRecordsForModule(&code, period, bars, rows);
    return std::max(g_formulas->InputData(code.code, code.market, period, rows.data(), count, isAdjusted), 0);
}

// Needs bars loaded beforehand. Returns false on failure, after which Line gives empty spans and
// Last gives NoValue.
bool CFormulaOutput::Calc(tag_INDEXINFO& formula, int slot, std::span<const float> values, int lineCount)
{
    m_barCount = g_formulas->GetBars().size();
    m_lineCount = static_cast<size_t>(std::clamp(lineCount, 0, formula.lineCount));
    // The list never shrinks, so buffers from earlier runs are used again. Line therefore goes by
    // m_lineCount and m_barCount and not by the sizes of the buffers.
    m_lines.resize(std::max(m_lines.size(), m_lineCount));
    // Lines that weren't asked for keep a null place. The formula's line count must not exceed
    // AllLines, the size of this array.
    float* places[AllLines] = {};
    for (size_t i = 0; i < m_lineCount; ++i) {
        CalcInterface::Allocfloat(m_lines[i], static_cast<int>(m_barCount));
        places[i] = m_lines[i].data();
    }

    // Must outlive the call to Calc, which reads the parameters from the formula itself.
    const CParameterGuard guard(formula, slot, values);
    // The engine reports success as 0.
    if (g_formulas->Calc(formula.kind, formula.number, places) == 0)
        return true;
    m_lineCount = 0;
    return false;
}

std::span<const float> CFormulaOutput::Line(int line) const
{
    if (line < 0 || static_cast<size_t>(line) >= m_lineCount)
        return {};
    // Cuts the buffer to the bars of the last Calc, as it may be longer.
    return std::span(m_lines[line]).first(m_barCount);
}

float CFormulaOutput::Last(int line) const
{
    const std::span<const float> values = Line(line);
    return values.empty() ? NoValue : values.back();
}
