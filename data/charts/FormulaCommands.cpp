// Drawing commands of formulas. A line's values are followed by blocks of arguments, one value for each bar in each block.

#include "data/controls/GdiKit.h"
#include "data/controls/PaintHelper.h"
#include "data/charts/FormulaLines.h"
#include "data/charts/HollowBars.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/NumberText.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

constexpr size_t largestTexts = 16 * 1024 * 1024;

// The texts that formulas name by number.
class CFormulaTexts
{
public:
    // If the file can't be read, the string is empty and every number names nothing. Each command
    // that needs texts builds this object anew, so the file is read at each such drawing.
    CFormulaTexts() : m_texts(files::Read(g_strUserPath + "PriText.dat", largestTexts).value_or("")) {}
    std::string_view Get(float number) const
    {
        // The range is tested before the cast, since casting a negative or huge float to size_t is
        // undefined. A fraction is dropped: 2.7 names record 2.
        if (IsNoValue(number) || !(number >= 0 && number < 1e6f))
            return {};
        const size_t place = static_cast<size_t>(number) * FormulaTextBytes;
        if (place >= m_texts.size())
            return {};
        // The last byte of a record is never part of the text, which ends at the first null. The
        // view points into m_texts, so it must not outlive this object.
        const std::string_view record = std::string_view(m_texts).substr(place, FormulaTextBytes - 1);
        return record.substr(0, record.find('\0'));
    }

private:
    std::string m_texts;
};

// Pictures lie in one folder; a name that leaves it names nothing.
bool LoadSignalPicture(CBitmap& picture, std::string_view name)
{
    if (name.empty())
        return false;
    const std::string path = files::SafePath(g_strUserPath + "signals\\", std::string(name) + ".bmp");
    return !path.empty() && picture.LoadFile(path);
}

// Colours are so large that a float has no halves between them.
int Rounded(float value) { return IsNoValue(value) || !(std::abs(value) < 2e9f) ? 0 : static_cast<int>(value + 0.5); }
bool IsOn(float value) { return !IsNoValue(value) && std::abs(value) > 0.0001f; }
// IsOn takes any value but zero, while this wants 1 itself: a condition of 2 draws a stick but no
// text or icon.
bool IsSignal(float value) { return !IsNoValue(value) && std::abs(value - 1) < 0.0001f; }
COLORREF ColorOf(float value) { return static_cast<COLORREF>(Rounded(value)) & 0xFFFFFF; }

} // namespace

void CFormulaLines::DrawCommand(const FormulaValues& line, int command)
{
    // Restoring the saved state undoes the clip, font, background mode and text colour, so the
    // commands need not do it. A command without a case of its own draws a rectangle.
    const int saved = m_dc->SaveDC();
    m_dc->SetBkMode(TRANSPARENT);
    m_dc->IntersectClipRect(m_plot.rect);
    g_GdiKit.SelectFont(m_dc, ChartFont);
    switch (command) {
    case BarsCommand: DrawCmdKLine(line); break;
    case StickCommand: DrawCmdStick(line); break;
    case IconCommand: DrawCmdIcon(line); break;
    case TextCommand: DrawCmdText(line); break;
    case BandCommand: DrawCmdBand(line); break;
    case NumberCommand: DrawCmdNumber(line); break;
    case PlacedTextCommand: DrawCmdTextAt(line); break;
    case PlacedNumberCommand: DrawCmdNumberAt(line); break;
    case PictureCommand: DrawCmdBitmap(line); break;
    case GroundCommand: DrawCmdBackground(line); break;
    default: DrawCmdRect(line); break;
    }
    m_dc->RestoreDC(saved);
}

// Bars made by the formula: high, open, low, close.
void CFormulaLines::DrawCmdKLine(const FormulaValues& line)
{
    // The pixels at each side of the middle one: a width of 1 and a body of 7 give 3, so the bar
    // covers 3 + 1 + 3 pixels, if widestHalf allows it.
    const int half = std::min(static_cast<int>(std::clamp(line.width, 1, 8) * m_plot.body * 0.5), m_plot.widestHalf),
              border = g_settings.boldKlines ? 2 : 1;
    const float* values[] = { line.Block(0), line.Block(1), line.Block(2), line.Block(3) };
    for (int i = 0; i < m_shown; ++i) {
        if (std::ranges::any_of(values, [i](const float* block) { return IsNoValue(block[i]); }))
            continue;
        const int x = X(i), high = Y(values[0][i]), open = Y(values[1][i]), low = Y(values[2][i]), close = Y(values[3][i]);
        const float difference = values[3][i] - values[1][i];
        const COLORREF color = g_scheme[difference > 0.0001f ? SchemeRise : difference < -0.0001f ? SchemeFallBar : SchemeLevel];
        // The added 1 keeps the bar visible when high and low fall on the same pixel.
        m_dc->FillSolidRect(x, std::min(high, low), border, std::abs(low - high) + 1, color);
        const CRect body(x - half, std::min(open, close), x + half + 1, std::max(open, close) + 1);
        // A hollow body needs room inside its border: with a border of 2, at least 2 pixels at
        // each side of the middle and a height above 4. Smaller ones are filled.
        if (difference > 0.0001f && !g_settings.solidRise && half >= border && body.Height() > 2 * border)
            DrawHollowBars(m_dc, { &body, 1 }, color, border);
        else
            m_dc->FillSolidRect(body, color);
    }
}

void CFormulaLines::FillSolidBar(int left, int top, int right, int bottom, COLORREF color)
{
    // A stick with a half of 0 has left equal to right and becomes a line of one pixel; a half of
    // 1 already spans 3 and is filled as a box.
    if (std::abs(right + 1 - left) < 3)
        m_dc->FillSolidRect((left + right + 1) / 2, top, 1, bottom + 1 - top, color);
    else
        m_dc->FillSolidRect({ left, top, right + 1, bottom + 1 }, color);
}

// Pixels at each side of its middle. Minutes stand so close that a part of a width has no room.
int CFormulaLines::HalfOfStick(double factor, int width) const
{
    // With a widestHalf of 1 or less the factor counts as pixels. Otherwise, for a body of 10, a
    // factor of 3 gives 1 + 4 = 5, 0 gives a single line, and a negative one falls back on the
    // line's own width, 5 for a width of 1. The cap at widestHalf comes last.
    const bool isBetweenMinutes = m_plot.widestHalf <= 1;
    const int wanted = isBetweenMinutes ? std::max(static_cast<int>(factor), 0)
        : factor >= 0.0001              ? 1 + static_cast<int>(factor * m_plot.body * 0.16)
        : factor > -0.0001              ? 0
                                        : static_cast<int>(width * m_plot.body * 0.5);
    return std::min(wanted, m_plot.widestHalf);
}

// Between two prices; the fourth and fifth argument are the width and the way of filling.
void CFormulaLines::DrawCmdStick(const FormulaValues& line)
{
    const float *condition = line.Block(0), *first = line.Block(1), *second = line.Block(2);
    // These two hold for all sticks of the line, while condition and prices are read for each bar.
    // A missing factor counts as 0, the thinnest stick.
    const float factor = line.Last(3), mode = line.Last(4);
    const int half = HalfOfStick(IsNoValue(factor) ? 0 : std::clamp(static_cast<double>(factor), -1.0, 100.0), line.width);
    // A missing mode or 0 fills the stick, -1 gives it a dotted frame, and other values a plain
    // one.
    const bool isSolid = IsNoValue(mode) || std::abs(mode) < 0.0001f;
    const bool isDotted = !isSolid && std::abs(mode + 1) < 0.0001f;
    for (int i = 0; i < m_shown; ++i) {
        if (!IsOn(condition[i]) || IsNoValue(first[i]) || IsNoValue(second[i]))
            continue;
        const int a = Y(first[i]), b = Y(second[i]);
        const int left = X(i) - half, right = X(i) + half, top = std::min(a, b), bottom = std::max(a, b);
        if (isSolid) {
            FillSolidBar(left, top, right, bottom, line.color);
            continue;
        }
        // Wipes what was drawn here before, so that a framed stick looks empty.
        m_dc->FillSolidRect({ left, top, right + 1, bottom + 1 }, g_scheme[SchemeBackground]);
        if (isDotted)
            g_GdiKit.DrawDottedFrame(m_dc, left, top, right, bottom, line.color, 2);
        else
            g_GdiKit.FrameBoxWithPen(m_dc, left, top, right, bottom, line.color);
    }
}

void CFormulaLines::DrawCmdIcon(const FormulaValues& line)
{
    constexpr int firstIcon = 820, icons = 42, size = 16;
    const float *condition = line.Block(0), *price = line.Block(1);
    // The last shown bar picks the icon for all bars, so m_shown has to be at least 1.
    const float wanted = line.Block(2)[m_shown - 1];
    // Numbers wrap round: 45 gives 3 and so icon 823, while 42, 84 and anything below 1 give 0 and
    // draw nothing.
    const int number = IsNoValue(wanted) ? 0 : static_cast<int>(std::clamp(wanted, 0.0f, 1e6f)) % icons;
    if (number == 0)
        return;
    const CRect& pane = m_plot.rect;
    m_dc->SetTextColor(g_scheme[number % 2 ? SchemeRise : SchemeFall]);
    for (int i = 0; i < m_shown; ++i) {
        // The inner limit keeps the whole icon off the right and bottom edges; in a pane smaller
        // than the icon, the outer one wins and it starts at the left or top.
        if (IsSignal(condition[i]) && !IsNoValue(price[i]))
            m_dc->DrawIcon(std::max(pane.left, std::min(pane.right - size, X(i) - 7)),
                std::max(pane.top, std::min(pane.bottom - size, Y(price[i]) - 9)), firstIcon + number, size);
    }
}

void CFormulaLines::DrawAtPrices(const FormulaValues& line, CPoint shift, const TextOf& textOf)
{
    const float *condition = line.Block(0), *price = line.Block(1), *value = line.Block(2);
    m_dc->SetTextColor(line.color);
    for (int i = 0; i < m_shown; ++i) {
        if (IsSignal(condition[i]) && !IsNoValue(price[i]) && !IsNoValue(value[i]))
            m_dc->TextOut(X(i) + shift.x, Y(price[i]) + shift.y, textOf(value[i]));
    }
}

// At a part of the pane's width and height.
void CFormulaLines::DrawAtPlaces(const FormulaValues& line, const TextOf& textOf)
{
    constexpr int height = 15;
    const float *condition = line.Block(0), *across = line.Block(1), *down = line.Block(2), *align = line.Block(3), *value = line.Block(4);
    const CRect& pane = m_plot.rect;
    m_dc->SetTextColor(line.color);
    for (int i = 0; i < m_shown; ++i) {
        if (!IsSignal(condition[i]) || IsNoValue(across[i]) || IsNoValue(down[i]) || IsNoValue(value[i]))
            continue;
        const std::string shown = textOf(value[i]);
        // A part of 0.25 in a pane 400 wide gives 100 pixels. The clamp lets a text start outside
        // the pane but keeps the cast within range.
        int x = pane.left + 1 + static_cast<int>(pane.Width() * std::clamp(across[i], -1.0f, 2.0f));
        const int y = std::min(pane.top + static_cast<int>(pane.Height() * std::clamp(down[i], -1.0f, 2.0f)), pane.bottom - height);
        // With an align above 0, the place is where the text ends, not where it begins.
        if (!IsNoValue(align[i]) && align[i] > 0.0001f)
            x -= m_dc->GetTextExtent(shown).cx;
        m_dc->TextOut(x, y, shown);
    }
}

static std::string NumberText(float value) { return FormatFloatTrim(value, 3); }

void CFormulaLines::DrawCmdText(const FormulaValues& line)
{
    const CFormulaTexts texts;
    DrawAtPrices(line, m_plot.text, [&](float number) { return std::string(texts.Get(number)); });
}

void CFormulaLines::DrawCmdNumber(const FormulaValues& line) { DrawAtPrices(line, m_plot.number, NumberText); }

void CFormulaLines::DrawCmdTextAt(const FormulaValues& line)
{
    const CFormulaTexts texts;
    DrawAtPlaces(line, [&](float number) { return std::string(texts.Get(number)); });
}

void CFormulaLines::DrawCmdNumberAt(const FormulaValues& line) { DrawAtPlaces(line, NumberText); }

// Between two curves, in one colour while the first lies above the second and in the other one below.
void CFormulaLines::DrawCmdBand(const FormulaValues& line)
{
    const float *upper = line.Block(0), *lower = line.Block(2);
    // Blocks 0 and 2 are the curves; blocks 1 and 3 give one colour each for the whole band, from
    // their last values.
    const CPen pens[] = { { PS_SOLID, 1, ColorOf(line.Last(1)) }, { PS_SOLID, 1, ColorOf(line.Last(3)) } };
    const CBrush brushes[] = { CBrush(pens[0].m_color), CBrush(pens[1].m_color) };
    const auto fill = [&](std::initializer_list<CPoint> corners, int which) {
        m_dc->SelectObject(&pens[which]);
        m_dc->SelectObject(&brushes[which]);
        m_dc->Polygon(corners.begin(), static_cast<int>(corners.size()));
    };
    const CPen* penBefore = m_dc->SelectObject(&pens[0]);
    const CBrush* brushBefore = m_dc->SelectObject(&brushes[0]);
    for (int i = 1; i < m_shown; ++i) {
        if (IsNoValue(upper[i - 1]) || IsNoValue(upper[i]) || IsNoValue(lower[i - 1]) || IsNoValue(lower[i]))
            continue;
        const int x0 = X(i - 1), x1 = X(i);
        const int a0 = Y(upper[i - 1]), a1 = Y(upper[i]), b0 = Y(lower[i - 1]), b1 = Y(lower[i]);
        // Pixel rows count downwards, so a positive difference means that the first curve lies
        // below the second. The 64 bits keep the product below from overflowing.
        const std::int64_t before = a0 - b0, after = a1 - b1;
        // Where the curves change sides, two triangles meet at the crossing. Between x 100 and
        // 108, let the first go from row 50 to 70 and the second from 60 to 40: before is -10,
        // after 30 and whole -40, so the crossing lies a quarter along, at 102, 55.
        if (before * after < 0) {
            const std::int64_t whole = before - after;
            const CPoint crossing { x0 + static_cast<int>((x1 - x0) * before / whole), a0 + static_cast<int>((a1 - a0) * before / whole) };
            fill({ { x0, a0 }, { x0, b0 }, crossing }, before > 0);
            fill({ { x1, a1 }, { x1, b1 }, crossing }, before <= 0);
        } else {
            // The curves may still touch at one end, so either end below is enough for the second
            // colour.
            fill({ { x0, a0 }, { x0, b0 }, { x1, b1 }, { x1, a1 } }, b0 < a0 || b1 < a1);
        }
    }
    // The pens and brushes die with this function, before DrawCommand restores the context, so
    // they must be taken out of it here.
    m_dc->SelectObject(penBefore);
    m_dc->SelectObject(brushBefore);
}

void CFormulaLines::DrawCmdBitmap(const FormulaValues& line)
{
    const float *condition = line.Block(0), *price = line.Block(1), *name = line.Block(2);
    const CFormulaTexts texts;
    CBitmap picture;
    std::string loaded;
    bool isThere = false;
    for (int i = 0; i < m_shown; ++i) {
        if (!IsSignal(condition[i]) || IsNoValue(price[i]))
            continue;
        // A picture is loaded only when the name changes, and a name that failed is not tried
        // again for the next bar. An empty name at the start equals loaded, so isThere stays
        // false.
        if (const std::string_view wanted = texts.Get(name[i]); wanted != loaded) {
            loaded = wanted;
            isThere = LoadSignalPicture(picture, loaded);
        }
        if (isThere)
            CPaintHelper::DrawBitmap(m_dc, &picture, X(i) + m_plot.text.x, Y(price[i]) + m_plot.text.y);
    }
}

void CFormulaLines::DrawCmdBackground(const FormulaValues& line)
{
    const float* condition = line.Block(0);
    // One signal among the shown bars is enough to paint the whole pane, and its bar also picks
    // the name of the picture.
    const float* first = std::find_if(condition, condition + m_shown, IsSignal);
    if (first == condition + m_shown)
        return;
    const CRect& pane = m_plot.rect;
    const COLORREF from = ColorOf(line.First(1)), to = ColorOf(line.First(2));
    // Two zero colours ask for a picture instead, so a gradient needs at least one colour other
    // than black.
    if (from || to)
        return CPaintHelper::GradientFillRect(m_dc, pane, from, to, Rounded(line.First(3)) != 0);
    CBitmap picture;
    if (!LoadSignalPicture(picture, CFormulaTexts().Get(line.Block(4)[first - condition])))
        return;
    const bool isStretched = Rounded(line.First(5)) != 0;
    CPaintHelper::DrawBitmap(m_dc, &picture, pane.left, pane.top, isStretched ? pane.Width() : 0, isStretched ? pane.Height() : 0);
}

// In thousandths of the pane.
void CFormulaLines::DrawCmdRect(const FormulaValues& line)
{
    const CRect& pane = m_plot.rect;
    // A value of 250 in a pane 800 wide lies 200 pixels from its left. The clamp allows ten times
    // the pane's size either way.
    const auto place = [&](int block, int from, int size) {
        return from + static_cast<int>(std::clamp(Rounded(line.First(block)), -10000, 10000) * size * 0.001);
    };
    const CRect rect(place(0, pane.left, pane.Width()), place(1, pane.top, pane.Height()), place(2, pane.left, pane.Width()),
        place(3, pane.top, pane.Height()));
    g_GdiKit.FrameRectWithPen(m_dc, rect, g_scheme[SchemeText]);
    // A value of 0 means no filling. The filling starts one pixel further in, so the frame's left
    // and top lines stay.
    if (Rounded(line.First(4)) != 0)
        m_dc->FillSolidRect({ rect.left + 1, rect.top + 1, rect.right, rect.bottom }, ColorOf(line.First(4)));
}
