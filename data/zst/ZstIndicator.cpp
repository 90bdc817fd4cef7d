/*
 * Runs one formula over the minutes of the intraday chart and supplies its lines, title and value
 * range. The formula and the records may come in either order: both ways end in Recalc, which
 * computes once it has the two. Its success is kept in m_computed, on which the range, the lines
 * and the title's values depend. Draw scales by the range that was worked out last, so GetRange
 * with an area below must come before it when the indicator is laid over that area.
 */
#include "data/zst/ZstIndicator.h"

#include "data/controls/GdiKit.h"
#include "data/formula/indicators/FormulaRun.h"
#include "data/store/NumberText.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace
{

constexpr int intraday = 7; // the engine's period
constexpr std::uint8_t specialDrawing = 6;

// A curve has a title only without a command; a line that isn't drawn, or whose name begins with
// NOTEXT, has none.
bool HasTitle(const FormulaLine& line, int command)
{
    return (line.style != CurveLine || command == 0) && line.style != NoLine && !text::EqualNoCase(text::Cut(line.name, 6), "NOTEXT");
}

} // namespace

int CZstIndicator::SelectIndicator(std::string_view name)
{
    // Dropped before the lookup, so an unknown name leaves no formula and nothing is drawn or
    // titled. The result tells whether the formula was found, not whether it was computed: records
    // may still be to come.
    m_info = nullptr;
    m_computed = false;
    std::ranges::for_each(m_outputs, CalcInterface::Freefloat); // the next one may have fewer lines
    m_indexNo = g_formulas ? g_formulas->GetIndexNo(IndicatorFormula, name) : -1;
    if (m_indexNo < 0)
        return 0;
    m_info = g_formulas->GetIndexInfo(IndicatorFormula, m_indexNo);
    Recalc();
    return m_info != nullptr;
}

int CZstIndicator::SetData(std::span<const CalcBarRecord> records, const CodeRecord* code)
{
    m_computed = false;
    // The former records stay, but with m_computed false neither their lines nor their values are
    // shown.
    if (records.empty() || !code)
        return 0;
    m_market = code->market;
    m_code = text::Field(code->code);
    m_records.assign(records.begin(), records.end());
    Recalc();
    return 1;
}

int CZstIndicator::Recalc()
{
    m_computed = false;
    if (!m_info || m_records.empty() || !g_formulas)
        return 0;
    const int count = static_cast<int>(m_records.size());
    // Holds the count to the 50 outputs there are, whatever the formula declares.
    m_lineCount = std::clamp(m_info->lineCount, 0, static_cast<int>(m_outputs.size()));
    std::array<float*, 50> lines {};
    for (size_t i = 0; i < static_cast<size_t>(m_lineCount); ++i) {
        // The pointer is taken after the allocation, which may move the values.
        CalcInterface::Allocfloat(m_outputs[i], count);
        lines[i] = m_outputs[i].data();
    }
    g_formulas->InputData(m_code.c_str(), m_market, intraday, m_records.data(), count, 0);
    m_computed = g_formulas->Calc(IndicatorFormula, m_indexNo, std::span(lines).first(static_cast<size_t>(m_lineCount))) >= 0;
    // Must follow m_computed, without which CalcRange finds nothing.
    m_hasRange = CalcRange(nullptr);
    return 0;
}

// Needs a formula: Draw and GetTitle test m_info first. Where several reasons apply, the first in
// this order is given.
const char* CZstIndicator::GetRefusal() const
{
    if (m_info->status & FaultyFormula)
        return "本指标编译未通过";
    if (m_info->IsDeleted())
        return "本指标已被删除";
    if (m_info->status & UsesFutureData)
        return "用到未来数据";
    if (m_info->kind == specialDrawing)
        return "分时图不支持特殊画线";
    if (m_info->flags & DrawnAsPucu)
        return "分时图不支持PUCU";
    return m_info->flags & DrawnAsSar ? "分时图不支持SAR" : nullptr;
}

// ---- Range

void CZstIndicator::TakeRange(int number, const ValueRange* below)
{
    const auto count = static_cast<int>(m_records.size());
    const FormulaValues values { Line(number), count };
    const FormulaLine& line = m_info->lines[number];
    // Bit n says that block n holds values which must fit into the range: 5 would take blocks 0
    // and 2. A style other than CurveLine is looked up as having no command.
    const int prices = PriceArguments[line.style == CurveLine ? values.Command() : NoCommand];
    if (line.style == TitleOnly)
        return;
    const auto take = [this](float value) {
        m_max = std::max(m_max, value);
        m_min = std::min(m_min, value);
    };
    if (prices == 0) {
        if (below) { // what it is drawn over
            take(static_cast<float>(below->max));
            take(static_cast<float>(below->min));
        }
        return;
    }
    for (int i = 0; i < count; ++i) {
        float low = std::numeric_limits<float>::max(), high = std::numeric_limits<float>::lowest();
        bool isWhole = true;
        for (int block = 0; block < BlocksOfLine; ++block) {
            if (!(prices >> block & 1))
                continue;
            const float value = values.Block(block)[i];
            isWhole = isWhole && !IsNoValue(value) && std::isfinite(value);
            low = std::min(low, value);
            high = std::max(high, value);
        }
        // A minute counts only if each block it needs has a finite value; a gap in one leaves out
        // the others, too.
        if (!isWhole)
            continue;
        take(low);
        take(high);
    }
    const bool standsOnZero =
        line.style == VolumeSticks || line.style == ColorSticks || line.style == Sticks || line.style == CurveWithSticks;
    // Sticks need zero in the range: values from 3 to 8 make it 0 to 8. Without a value so far
    // zero is left out, or an empty line would pass for one with a range.
    if (standsOnZero && m_max >= m_min)
        take(0);
}

bool CZstIndicator::CalcRange(const ValueRange* below)
{
    constexpr float thinnest = 0.0001f, least = 0.001f;
    // On failure the range stays at -1 to 1, so that later scaling has a height to work with.
    m_max = 1;
    m_min = -1;
    if (!m_computed || !m_info || (m_info->status & (FaultyFormula | DeletedFormula)) || m_info->kind == specialDrawing
        || (m_info->flags & (DrawnAsPucu | DrawnAsSar)))
        return false;
    // Inside out at first, so the first value taken sets both ends; still inside out afterwards
    // means that no value was found.
    m_max = std::numeric_limits<float>::lowest();
    m_min = std::numeric_limits<float>::max();
    for (int i = 0; i < m_lineCount; ++i)
        TakeRange(i, below);
    const bool isFound = m_max >= m_min;
    m_isZero = isFound && std::max(m_max, -m_min) < thinnest;
    if (!isFound) {
        m_max = 1;
        m_min = -1;
    } else if (m_max - m_min < thinnest) {
        // A line that stands at 5 all day gets the range 4.999 to 5.001 and so runs through the
        // middle.
        m_max += least;
        m_min -= least;
    }
    return isFound;
}

bool CZstIndicator::GetRange(double* max, double* min, const ValueRange* below)
{
    if (!CalcRange(below))
        return false;
    *max = static_cast<double>(m_max);
    *min = static_cast<double>(m_min);
    return true;
}

// ---- Drawing

ValueMap CZstIndicator::GetMap(bool isFlipped) const
{
    const auto range = static_cast<double>(m_max - m_min);
    // With a pane from 100 to 200 and values from 0 to 50 the scale is 2 pixels a unit: 10 lies at
    // 180, or at 120 when flipped. A range of 0 gets the scale 0 instead of a division by it.
    return { ValueMap::Linear, static_cast<double>(m_min), range > 0 ? m_rect.Height() / range : 0,
        static_cast<double>(isFlipped ? m_rect.top : m_rect.bottom), isFlipped ? 1 : -1 };
}

COLORREF CZstIndicator::ColorOf(int line) const
{
    const FormulaLine& own = m_info->lines[line];
    return own.color <= 0xFFFFFF && own.width >= 1 ? own.color : g_scheme[SchemeOutput1 + line % 6];
}

int CZstIndicator::Draw(CDC* dc, bool isFlipped)
{
    if (!m_info || m_records.empty() || m_slots <= 0)
        return 0;
    // Asked before m_computed, so that the reason is shown even where nothing could be computed.
    if (const char* refusal = GetRefusal()) {
        const CFont* before = g_GdiKit.SelectFont(dc, ChartFont);
        g_GdiKit.TextOutFormatted(dc, m_textRect.left + 4, m_textRect.top + 4, g_scheme[SchemeText], "%s", refusal);
        g_GdiKit.RestoreFont(dc, before);
        return 0;
    }
    if (!m_computed)
        return 0;
    const int count = static_cast<int>(m_records.size());
    m_x.clear();
    for (int i = m_first; i < count; ++i)
        m_x.push_back(EdgeOf(i));
    const double step = static_cast<double>(m_rect.Width()) / m_slots;
    const auto isRising = [this](int shown) {
        // The plot counts from the first minute shown, the records from the first of all, hence
        // m_first. The very first record has none before it and passes as rising.
        const auto i = static_cast<size_t>(m_first + shown);
        return i == 0 || m_records[i].close >= m_records[i - 1].close;
    };
    // 720 pixels for 240 slots make a step of 3, just enough for the larger size; 700 pixels don't
    // reach it.
    FormulaPlot plot { m_textRect, m_x, step, step >= 3 ? 3.0 : 1.0, GetMap(isFlipped), isRising };
    plot.isLevel = [this](int shown) {
        const auto i = static_cast<size_t>(m_first + shown);
        return i == 0 || std::abs(m_records[i].close - m_records[i - 1].close) <= 0.0001f;
    };
    plot.widestHalf = step >= 3 ? 1 : 0; // minutes stand close
    CFormulaLines lines(dc, plot);
    for (int i = 0; i < m_lineCount; ++i) {
        const FormulaLine& line = m_info->lines[i];
        lines.Draw(line, { Line(i), count, m_first, ColorOf(i), std::clamp(line.width, 1, 8) });
    }
    return 1;
}

// ---- Title

int CZstIndicator::SetCursorX(int x)
{
    m_cursorIndex = -1;
    if (m_slots <= 0 || m_rect.Width() <= 0 || x > m_rect.right)
        return 0;
    // With 240 slots on 480 pixels and nothing scrolled, x = 100 gives 50.5, cut to 50, less 1:
    // record 49. At the left edge it comes to -1, which GetTitle takes as no cursor.
    m_cursorIndex = m_first - m_offset + static_cast<int>(static_cast<double>(x - m_rect.left) / m_rect.Width() * m_slots + 0.5) - 1;
    return 1;
}

// Built anew by each call in the same vector, so parts kept from an earlier call no longer hold.
const std::vector<CZstIndicator::TitlePart>& CZstIndicator::GetTitle()
{
    m_title.clear();
    if (!m_info)
        return m_title;
    const ParameterValues parameters = GetParameterValues(*m_info, CalcInterface::SlotOfPeriod(intraday));
    std::string name = m_info->code;
    // Parameters of 12, 26 and 9 are put as (12,26,9) behind the name; without parameters there
    // are no brackets.
    for (int i = 0; i < m_info->parameterCount; ++i)
        name += (i == 0 ? "(" : ",") + FormatParameter(parameters[static_cast<size_t>(i)]);
    m_title.push_back({ name + (m_info->parameterCount > 0 ? ")" : ""), g_scheme[SchemeText] });
    if (!m_computed || GetRefusal())
        return m_title;
    const int count = static_cast<int>(m_records.size());
    // With no cursor, or one beyond the last minute, the title shows the latest values.
    const int record = m_cursorIndex < 0 || m_cursorIndex >= count ? count - 1 : m_cursorIndex;
    // Lots are whole numbers. An indicator that is zero throughout gets two decimals, since its
    // range was widened and says nothing about its values.
    const int decimals = CountsLots() ? 0 : m_isZero ? 2 : IndicatorDecimals(static_cast<double>(m_max - m_min));
    for (int i = 0; i < m_lineCount; ++i) {
        const FormulaLine& line = m_info->lines[i];
        const FormulaValues values { Line(i), count };
        if (!HasTitle(line, values.Command()))
            continue;
        const float value = values.Block(0)[record];
        const std::string shown = IsNoValue(value) ? "-" : FormatDecimals(WithoutNoise(value), decimals);
        m_title.push_back({ line.GetName(parameters) + ":" + shown, ColorOf(i) });
    }
    return m_title;
}
