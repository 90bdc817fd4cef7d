/*
 * Turns one line of an indicator into pixels on a device context. Draw picks the drawing by the
 * line's style, and only for a plain curve does it first look for a drawing command among the
 * values. The drawings read the shown bars in order, take x from the plot's bar middles and y from
 * its value map, and pass over bars without a value. Boxes that share a colour are gathered and
 * filled in one call; a selected pen is put back after use.
 */
#include "data/charts/FormulaLines.h"

#include "data/charts/HollowBars.h"
#include "data/controls/GdiKit.h"
#include "data/store/settings/UserSettings.h"

#include <algorithm>
#include <limits>

namespace
{

constexpr float nowhere = std::numeric_limits<float>::quiet_NaN(); // breaks a curve
constexpr double wideStep = 6;                                     // from here on dots are circles
constexpr float tallColumn = 2, farthest = 1e6f;                   // pixels

// Leaves the centre empty: (10, 20) gives the pixels (9, 20), (10, 19), (10, 21) and (11, 20).
// Right and bottom of a box are exclusive, hence the + 1.
void AddSmallDot(std::vector<CRect>& dots, int x, int y)
{
    for (const CPoint& at : { CPoint { x - 1, y }, CPoint { x, y - 1 }, CPoint { x, y + 1 }, CPoint { x + 1, y } })
        dots.push_back({ at.x, at.y, at.x + 1, at.y + 1 });
}

} // namespace

int FormulaValues::Command() const
{
    // Read from the start of the block and not from the first shown bar, so scrolling does not
    // change the command. The array must reach beyond BlocksOfLine blocks of count values.
    const float number = values[static_cast<std::ptrdiff_t>(BlocksOfLine) * count];
    // The size is tested before the cast, because a float too big for an int has no defined
    // result. The 0.1 makes up for a number stored slightly low: 2.9999 becomes 3, not 2.
    const int command = IsNoValue(number) || !(std::abs(number) < 1000) ? 0 : static_cast<int>(number + 0.1f);
    return command > NoCommand && command <= BoxCommand ? command : int { NoCommand };
}

void CFormulaLines::Draw(const FormulaLine& line, const FormulaValues& values)
{
    // The drawings below rely on this: they index bars and values without testing again.
    if (m_shown < 1 || !values.values)
        return;
    switch (line.style) {
    case CurveLine:
        if (const int command = values.Command())
            DrawCommand(values, command);
        else
            DrawCurve(values, false);
        break;
    case VolumeSticks: DrawVolumeSticks(values); break;
    case ColorSticks: DrawColorSticks(values); break;
    case Sticks: DrawSticks(values); break;
    case CurveWithSticks: DrawCurveSticks(values); break;
    case CircleDots: DrawCircleDots(values); break;
    case CrossDots: DrawCrossDots(values); break;
    case FilledDots: DrawFilledDots(values); break;
    case DottedCurve: DrawCurve(values, true); break;
    default: break;
    }
}

void CFormulaLines::DrawCurve(const FormulaValues& line, bool isDotted)
{
    // A width below 1 hides the curve alone; DrawCurveSticks still shows its sticks, since
    // DrawSticks raises the width to 1.
    if (line.width < 1)
        return;
    const float* values = line.Block(0);
    // Unlike Y, this keeps fractions of a pixel and does not turn far-off places into 0, so
    // results can be huge and need a clamp before a cast to int.
    const auto place = [this](float value) { return static_cast<float>(m_plot.y.Place(static_cast<double>(value))); };
    std::vector<CPointF> points;
    points.reserve(static_cast<size_t>(m_shown));
    std::vector<CDC::VerticalLine> columns;
    const bool isThin = line.width == 1 && !isDotted;
    for (int i = 0; i < m_shown; ++i) {
        const int x = X(i);
        const auto at = static_cast<float>(x);
        const float entering = values[i];
        // Of many values in one column of pixels, the highest and the lowest show.
        float low = std::numeric_limits<float>::max(), high = std::numeric_limits<float>::lowest();
        int lowAt = 0, highAt = 0;
        for (; i < m_shown && X(i) == x; ++i) {
            if (IsNoValue(values[i]))
                continue;
            if (values[i] < low) {
                low = values[i];
                lowAt = i;
            }
            // No else here: the first value of a column has to set both low and high.
            if (values[i] > high) {
                high = values[i];
                highAt = i;
            }
        }
        // The inner loop stopped one past the column. Stepping back makes values[i] the column's
        // last value and lets the outer loop go on with the next column.
        --i;
        // The limits still stand the wrong way round, so the column had no value at all and the
        // curve breaks here.
        if (low > high) {
            points.push_back({ nowhere, nowhere });
            continue;
        }
        // The two extremes keep their order in time, so that the curve joins its neighbours
        // properly: 5, 9, 3 in one column give first 9, then 3. With a single value both points
        // are the same.
        const CPointF first { at, place(lowAt < highAt ? low : high) }, second { at, place(lowAt < highAt ? high : low) };
        const float height = std::abs(first.y - second.y);
        // Straight up and down there is nothing to smooth: the curve leads to the column and on from it.
        if (isThin && height >= tallColumn && height < farthest && !IsNoValue(entering) && !IsNoValue(values[i])) {
            // The smaller y is the upper end. Places 10.2 and 15.9 give a top of 10 and an end of
            // 10 + 5 + 1 = 16.
            const auto top = static_cast<int>(std::clamp(std::min(first.y, second.y), -farthest, farthest) + 0.5f);
            columns.push_back({ x, top, top + static_cast<int>(height) + 1 });
            // The break between the two points keeps the curve from drawing the column a second
            // time.
            points.insert(points.end(), { { at, place(entering) }, { nowhere, nowhere }, { at, place(values[i]) } });
            continue;
        }
        points.push_back(first);
        if (height >= 1)
            points.push_back(second);
    }
    m_dc->VerticalLines(columns, line.color);
    const CPen pen(isDotted ? PS_DOT : PS_SOLID, std::min(line.width, m_plot.widestCurve), line.color);
    const CPen* before = m_dc->SelectObject(&pen);
    if (!isDotted) {
        m_dc->Curve(points);
        m_dc->SelectObject(before);
        return;
    }
    // Polyline knows no breaks, so the dotted curve is cut into runs at the nowhere points. A run
    // of one point draws nothing.
    std::vector<CPoint> run;
    const auto flush = [&] {
        if (run.size() > 1)
            m_dc->Polyline(run.data(), static_cast<int>(run.size()));
        run.clear();
    };
    for (const CPointF& at : points) {
        if (std::isnan(at.y))
            flush();
        else
            run.push_back({ static_cast<int>(at.x), static_cast<int>(at.y + 0.5f) });
    }
    // The last run has no break behind it.
    flush();
    m_dc->SelectObject(before);
}

// Of the bars that share a column of pixels the one that reaches furthest shows; the place moves on to the last of them.
int CFormulaLines::FurthestInColumn(const float* values, int& bar) const
{
    // The caller passes its loop counter as bar, so its own step then reaches the next column.
    // Values 3, -7, 5 at one x return the bar of -7 and leave bar at the 5; if none has a value,
    // the result has none either and the caller must skip it.
    int furthest = bar;
    for (; bar + 1 < m_shown && X(bar + 1) == X(bar); ++bar) {
        const float next = values[bar + 1];
        if (!IsNoValue(next) && (IsNoValue(values[furthest]) || std::abs(next) > std::abs(values[furthest])))
            furthest = bar + 1;
    }
    return furthest;
}

// Coloured like the price bars above them; frames when volumes of several instruments lie over each other.
void CFormulaLines::DrawVolumeSticks(const FormulaValues& line)
{
    const float* values = line.Block(0);
    // Sticks are 2 * half + 1 pixels wide, so the middle stays at x: a body of 4 or 5 gives 5
    // pixels.
    const int half = static_cast<int>(m_plot.body * 0.5), zero = Y(0);
    const int border = g_settings.boldKlines ? 2 : 1;
    const bool isFrame = m_plot.volumeFrame != CLR_INVALID;
    std::vector<CRect> rises, hollow, falls;
    for (int place = 0; place < m_shown; ++place) {
        const int i = FurthestInColumn(values, place);
        if (IsNoValue(values[i]))
            continue;
        const int x = X(i), y = Y(values[i]);
        // A small volume must not vanish in the zero line: with zero and y both at 100, a value
        // above 0.1 fills rows 99 and 100.
        const int top = std::min(y, values[i] > 0.1f ? zero - 1 : zero), bottom = std::max(y, zero);
        if (m_plot.isLevel && m_plot.isLevel(i)) {
            m_dc->FillSolidRect({ x - half, top, x + half + 1, bottom + 1 }, g_scheme[SchemeLevel]);
            continue;
        }
        // Frames pay no heed to direction, and without a test for rising each stick counts as
        // rising.
        const bool isRising = isFrame || !m_plot.isRising || m_plot.isRising(i);
        // Too small a stick is filled instead: with a border of 1, a hollow one is at least 3
        // pixels wide and 3 high.
        const bool hasInside = half >= border && bottom - top > border;
        (!isRising ? falls : hasInside ? hollow : rises).push_back({ x - half, top, x + half + 1, bottom + 1 });
    }
    const COLORREF risingColor = isFrame ? m_plot.volumeFrame : g_scheme[SchemeRise];
    m_dc->FillRects(rises, risingColor);
    DrawHollowBars(m_dc, hollow, risingColor, border);
    m_dc->FillRects(falls, g_scheme[SchemeFallBar]);
}

void CFormulaLines::DrawColorSticks(const FormulaValues& line)
{
    const float* values = line.Block(0);
    const int zero = Y(0), width = g_settings.boldKlines ? 2 : 1;
    std::vector<CRect> above, below;
    for (int place = 0; place < m_shown; ++place) {
        const int i = FurthestInColumn(values, place);
        if (IsNoValue(values[i]))
            continue;
        // Values below 0.0001, zero among them, go to the falling colour. A stick of no height
        // still fills the one row at zero.
        const int y = Y(values[i]);
        (values[i] >= 0.0001f ? above : below).push_back({ X(i), std::min(y, zero), X(i) + width, std::max(y, zero) + 1 });
    }
    m_dc->FillRects(above, g_scheme[SchemeRise]);
    m_dc->FillRects(below, g_scheme[SchemeFallBar]);
}

// Bars that share a column of pixels are not merged here: the action runs for each value.
template <typename Action>
void CFormulaLines::AtEachValue(const FormulaValues& line, Action action)
{
    const float* values = line.Block(0);
    for (int i = 0; i < m_shown; ++i) {
        if (!IsNoValue(values[i]))
            action(X(i), Y(values[i]));
    }
}

void CFormulaLines::DrawSticks(const FormulaValues& line)
{
    // An even width puts its extra pixel at the right: 2 covers x and x + 1, 3 covers x - 1 to x +
    // 1.
    const int zero = Y(0), width = std::max(line.width, 1);
    std::vector<CRect> sticks;
    AtEachValue(line, [&](int x, int y) {
        sticks.push_back({ x - (width - 1) / 2, std::min(y, zero), x + width / 2 + 1, std::max(y, zero) + 1 });
    });
    m_dc->FillRects(sticks, line.color);
}

void CFormulaLines::DrawCurveSticks(const FormulaValues& line)
{
    // Sticks first, so that the curve lies on top of them.
    DrawSticks(line);
    DrawCurve(line, false);
}

void CFormulaLines::DrawCircleDots(const FormulaValues& line)
{
    const CPen pen(PS_SOLID, std::max(line.width, 1), line.color);
    const CPen* before = m_dc->SelectObject(&pen);
    std::vector<CRect> dots;
    AtEachValue(line, [&](int x, int y) {
        // The step is the same for all bars, so a line has either circles or small dots, and with
        // circles the list filled below is empty.
        if (m_plot.step >= wideStep)
            g_GdiKit.DrawCircle(m_dc, x, y, line.color, 3);
        else
            AddSmallDot(dots, x, y);
    });
    m_dc->FillRects(dots, line.color);
    m_dc->SelectObject(before);
}

void CFormulaLines::DrawCrossDots(const FormulaValues& line)
{
    // The reach grows with the room between bars: 1 at a step of 4, 2 at 5, and 3 from 10 on.
    const int reach = m_plot.step < 5 ? 1 : m_plot.step < 10 ? 2 : 3;
    const CPen pen(PS_SOLID, std::max(line.width, 1), line.color);
    const CPen* before = m_dc->SelectObject(&pen);
    AtEachValue(line, [&](int x, int y) { g_GdiKit.DrawXMark(m_dc, x, y, reach); });
    m_dc->SelectObject(before);
}

void CFormulaLines::DrawFilledDots(const FormulaValues& line)
{
    const CPen pen(PS_SOLID, 1, line.color);
    const CPen* before = m_dc->SelectObject(&pen);
    std::vector<CRect> dots;
    AtEachValue(line, [&](int x, int y) {
        // Widths up to 3 all give the same single pixel; a width of 5 passes 2 to DrawCircle.
        if (line.width > 3)
            g_GdiKit.DrawCircle(m_dc, x, y, line.color, line.width / 2);
        else
            dots.push_back({ x, y, x + 1, y + 1 });
    });
    m_dc->FillRects(dots, line.color);
    m_dc->SelectObject(before);
}

bool CountsLots(const tag_INDEXINFO& info) { return info.code == "VOL" || info.code == "VOL-QZV" || info.code == "OBV"; }
