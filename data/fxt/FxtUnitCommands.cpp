// Drawing commands of formulas. A line's values are followed by blocks of arguments, one value for each bar in each block.

#include "data/controls/GdiKit.h"
#include "data/controls/PaintHelper.h"
#include "data/fxt/LineDrawing.h"
#include "data/store/GlobalState.h"
#include "data/store/NumberText.h"
#include "data/store/UserSettings.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>

namespace
{

// Draws what formulas order by command number: bars, sticks, icons, texts, filled bands, pictures,
// backgrounds and rectangles. DrawCommand picks the method, which reads its arguments from the
// blocks of the line; Block(n)[i] belongs to the shown bar i, while First and Last give one value
// for the whole drawing. Bars whose needed values are missing are skipped. Texts and picture names
// arrive as numbers and are looked up in a file of fixed records. The methods may leave the device
// context changed, since DrawCommand saves and restores it around them.
constexpr size_t textRecord = 251;
constexpr size_t largestTexts = 16 * 1024 * 1024;

// The texts that formulas name by number.
class CFormulaTexts
{
public:
    // Reads the whole file, so one object should serve a whole drawing and not a single bar. If
    // the file can't be read the texts are empty and every lookup gives an empty view.
    CFormulaTexts() : m_texts(files::Read(g_strUserPath + "PriText.dat", largestTexts).value_or("")) {}
    std::string_view Get(float number) const
    {
        // The range is tested before the conversion, as a negative or huge float can't be turned
        // into size_t with a defined result.
        if (IsNoValue(number) || !(number >= 0 && number < 1e6f))
            return {};
        // A fraction is cut off: 3.7 reads record 3, which begins at byte 753.
        const size_t place = static_cast<size_t>(number) * textRecord;
        if (place >= m_texts.size())
            return {};
        // The last byte of a record never belongs to the text, which ends at the first zero byte
        // or after 250 bytes. The view points into m_texts and must not outlive this object.
        const std::string_view record = std::string_view(m_texts).substr(place, textRecord - 1);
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

// For positive values this rounds to the nearest whole number: 2.4 gives 2 and 2.6 gives 3.
// Missing values and those of 2e9 or more in size give 0, which keeps the conversion within the
// range of int.
int Truncated(float value) { return IsNoValue(value) || !(std::abs(value) < 2e9f) ? 0 : static_cast<int>(value + 0.5f); }
// Either sign counts as on; the small tolerance keeps rounding noise around zero off.
bool IsOn(float value) { return !IsNoValue(value) && std::abs(value) > 0.0001f; }

} // namespace

void CFxtUnit::DrawCommand(const LineDrawing& line, int command)
{
    const int saved = line.dc->SaveDC();
    LineDrawing own = line;
    // A colour above 0xFFFFFF means that the line has none of its own. Text and number commands
    // then use the scheme's level colour, and the other commands keep the colour they were given.
    const bool hasColor = line.series.info->lines[line.line].color <= 0xFFFFFF;
    if (!hasColor && (command == 4 || (command >= 6 && command <= 8)))
        own.color = g_scheme[SchemeLevel];
    switch (command) {
    case 1: DrawCmdKLine(own); break;
    case 2: DrawCmdStick(own); break;
    case 3: DrawCmdIcon(own); break;
    case 4: DrawCmdText(own, false); break;
    case 5: DrawCmdBand(own); break;
    case 6: DrawCmdText(own, true); break;
    case 7: DrawCmdTextAt(own, false); break;
    case 8: DrawCmdTextAt(own, true); break;
    case 9: DrawCmdBitmap(own); break;
    case 10: DrawCmdBackground(own); break;
    case 11: DrawCmdRect(own); break;
    default: break;
    }
    line.dc->RestoreDC(saved);
}

// K-lines made by the formula: high, open, low, close.
void CFxtUnit::DrawCmdKLine(const LineDrawing& line)
{
    // Half of the body without its middle column, so a body is 2 * half + 1 pixels wide.
    const int half = static_cast<int>(line.width * m_barBody * 0.5);
    const float* values[] = { line.Block(0), line.Block(1), line.Block(2), line.Block(3) };
    const int border = g_settings.boldKlines ? 2 : 1;
    for (int i = 0; i < m_barsShown; ++i) {
        // One missing price of the four drops the whole bar.
        if (std::ranges::any_of(values, [i](const float* block) { return IsNoValue(block[i]); }))
            continue;
        int y[4];
        for (int k = 0; k < 4; ++k)
            y[k] = line.y(static_cast<double>(values[k][i]));
        const int x = m_pXVisible[static_cast<size_t>(i)];
        const float difference = values[3][i] - values[1][i];
        // Close and open within 0.0001 of each other count as equal and get the level colour.
        const COLORREF color = g_scheme[difference > 0.0001f ? SchemeRise : difference < -0.0001f ? SchemeFallBar : SchemeLevel];
        const int top = std::min(y[1], y[3]), bottom = std::max(y[1], y[3]);
        // The wick is drawn before the body, which covers its middle part. Taking the minimum and
        // the absolute difference keeps it right when the formula gives a high below its low, and
        // the added 1 leaves at least one pixel.
        line.dc->FillSolidRect(x, std::min(y[0], y[2]), border, std::abs(y[2] - y[0]) + 1, color);
        const CRect body(x - half, top, x + half + 1, bottom + 1);
        line.dc->FillSolidRect(body, color);
        // A rising body is hollowed only if something remains inside its border: with a border of
        // 2 it must be more than 4 pixels high. This also removes the wick inside the body.
        if (difference > 0.0001f && !g_settings.solidRise && half >= border && body.Height() > 2 * border)
            line.dc->FillSolidRect({ body.left + border, body.top + border, body.right - border, body.bottom - border }, g_scheme[SchemeBackground]);
    }
}

// Between two prices; the fourth and fifth argument are the width and the way of filling.
void CFxtUnit::DrawCmdStick(const LineDrawing& line)
{
    const float *condition = line.Block(0), *first = line.Block(1), *second = line.Block(2);
    const float factor = line.Last(3), mode = line.Last(4);
    const double wide = IsNoValue(factor) ? 0 : static_cast<double>(factor);
    // A positive factor sets the width, zero or a missing one gives a single column, and a
    // negative one gives the usual width of the line. Example: factor 3 with m_barBody 10 gives 1
    // + 4 = 5, so the box is 11 pixels wide.
    const int half = wide >= 0.0001 ? 1 + static_cast<int>(std::min(wide, 100.0) * m_barBody * 0.16) : wide > -0.0001 ? 0 : static_cast<int>(line.width * m_barBody * 0.5);
    // Zero or a missing mode fills the box, -1 gives a dotted frame, and other values give a plain
    // frame.
    const bool isSolid = IsNoValue(mode) || std::abs(mode) < 0.0001f;
    const bool isDotted = !isSolid && std::abs(mode + 1) < 0.0001f;
    for (int i = 0; i < m_barsShown; ++i) {
        if (!IsOn(condition[i]) || IsNoValue(first[i]) || IsNoValue(second[i]))
            continue;
        const int x = m_pXVisible[static_cast<size_t>(i)];
        const int a = line.y(static_cast<double>(first[i])), b = line.y(static_cast<double>(second[i]));
        const CRect box(x - half, std::min(a, b), x + half + 1, std::max(a, b) + 1);
        if (isSolid) {
            line.dc->FillSolidRect(box, line.color);
            continue;
        }
        // The inside is cleared first, so a framed box hides what was drawn behind it.
        line.dc->FillSolidRect(box, g_scheme[SchemeBackground]);
        if (isDotted)
            g_GdiKit.DrawDottedFrame(line.dc, box.left, box.top, box.right - 1, box.bottom - 1, line.color, 2);
        else
            g_GdiKit.FrameBoxWithPen(line.dc, box.left, box.top, box.right - 1, box.bottom - 1, line.color);
    }
}

void CFxtUnit::DrawCmdIcon(const LineDrawing& line)
{
    constexpr int firstIcon = 820, icons = 42, size = 16;
    const float *condition = line.Block(0), *price = line.Block(1);
    // The last shown bar decides the icon for all bars. The value is limited before the conversion
    // and then wraps at 42: 43 becomes 1 and draws icon 821, while 42 becomes 0 and draws nothing.
    // Without bars the index would be -1, hence the test in front.
    const int number = m_barsShown > 0 ? static_cast<int>(std::clamp(IsNoValue(line.Block(2)[m_barsShown - 1]) ? 0.0f : line.Block(2)[m_barsShown - 1], 0.0f, 1e6f)) % icons : 0;
    if (number == 0)
        return;
    line.dc->SetTextColor(g_scheme[number % 2 ? SchemeRise : SchemeFall]);
    for (int i = 0; i < m_barsShown; ++i) {
        // The offsets place the icon around the point, and the limits keep it from starting left
        // of or above the drawing area.
        if (IsSignal(condition[i]) && !IsNoValue(price[i]))
            line.dc->DrawIcon(std::max(0, m_pXVisible[static_cast<size_t>(i)] - 7), std::max(0, line.y(static_cast<double>(price[i])) - 9), firstIcon + number, size);
    }
}

void CFxtUnit::DrawCmdText(const LineDrawing& line, bool isNumber)
{
    const float *condition = line.Block(0), *price = line.Block(1), *value = line.Block(2);
    const CFormulaTexts texts;
    line.dc->SetTextColor(line.color);
    for (int i = 0; i < m_barsShown; ++i) {
        // Here the value is either the number to print or the number of a text record, so a bar
        // without one is skipped in both cases.
        if (!IsSignal(condition[i]) || IsNoValue(price[i]) || IsNoValue(value[i]))
            continue;
        const int x = m_pXVisible[static_cast<size_t>(i)], y = line.y(static_cast<double>(price[i]));
        if (isNumber)
            line.dc->TextOut(x + 2, y, FormatFloatTrim(value[i], 3));
        else
            line.dc->TextOut(x, y, texts.Get(value[i]));
    }
}

// At a part of the pane's width and height.
void CFxtUnit::DrawCmdTextAt(const LineDrawing& line, bool isNumber)
{
    const float *condition = line.Block(0), *across = line.Block(1), *down = line.Block(2), *align = line.Block(3), *value = line.Block(4);
    const CRect& plot = m_panes[static_cast<size_t>(line.pane)].rcPlot;
    const CFormulaTexts texts;
    line.dc->SetTextColor(line.color);
    for (int i = 0; i < m_barsShown; ++i) {
        if (!IsSignal(condition[i]) || IsNoValue(across[i]) || IsNoValue(down[i]) || IsNoValue(value[i]))
            continue;
        const std::string shown = isNumber ? FormatFloatTrim(value[i], 3) : std::string(texts.Get(value[i]));
        // The limits keep the conversion in range yet allow places somewhat outside the pane.
        // Example: 0.5 in a plot 400 wide that starts at 0 gives x = 201.
        int x = plot.left + 1 + static_cast<int>(plot.Width() * std::clamp(across[i], -1.0f, 2.0f));
        // Kept at least 15 pixels above the bottom, so a text placed at 1.0 still shows.
        const int y = std::min(plot.top + static_cast<int>(plot.Height() * std::clamp(down[i], -1.0f, 2.0f)), plot.bottom - 15);
        // With the alignment on, x is where the text ends and not where it begins.
        if (IsOn(align[i]))
            x -= line.dc->GetTextExtent(shown).cx;
        line.dc->TextOut(x, y, shown);
    }
}

// Between two curves, in one colour while the first lies above the second and in the other one below.
void CFxtUnit::DrawCmdBand(const LineDrawing& line)
{
    // The curves are blocks 0 and 2; the blocks between and after them carry the colours, of which
    // only the last value is used.
    const float *upper = line.Block(0), *lower = line.Block(2);
    const COLORREF colors[] = { static_cast<COLORREF>(Truncated(line.Last(1))) & 0xFFFFFF, static_cast<COLORREF>(Truncated(line.Last(3))) & 0xFFFFFF };
    const auto fill = [&](std::initializer_list<CPoint> corners, int which) {
        const CPen pen(PS_SOLID, 1, colors[which]);
        const CBrush brush(colors[which]);
        const CPen* penBefore = line.dc->SelectObject(&pen);
        const CBrush* brushBefore = line.dc->SelectObject(&brush);
        line.dc->Polygon(corners.begin(), static_cast<int>(corners.size()));
        // The earlier pen and brush go back before the local ones are destroyed, since a GDI
        // object must not be deleted while it is selected.
        line.dc->SelectObject(penBefore);
        line.dc->SelectObject(brushBefore);
    };
    for (int i = 1; i < m_barsShown; ++i) {
        if (IsNoValue(upper[i - 1]) || IsNoValue(upper[i]) || IsNoValue(lower[i - 1]) || IsNoValue(lower[i]))
            continue;
        const int x0 = m_pXVisible[static_cast<size_t>(i - 1)], x1 = m_pXVisible[static_cast<size_t>(i)];
        const int a0 = line.y(static_cast<double>(upper[i - 1])), a1 = line.y(static_cast<double>(upper[i]));
        const int b0 = line.y(static_cast<double>(lower[i - 1])), b1 = line.y(static_cast<double>(lower[i]));
        // Pixels grow downwards, so a negative difference means that the first curve lies above.
        // The 64-bit type keeps the products below from overflowing.
        const std::int64_t before = a0 - b0, after = a1 - b1;
        if (before * after < 0) {
            // The signs differ here, so the sum is never zero. Example: before -10 and after 30
            // give whole -40, and the crossing lies a quarter of the way from the left bar to the
            // right one.
            const std::int64_t whole = before - after;
            const CPoint crossing { x0 + static_cast<int>((x1 - x0) * before / whole), a0 + static_cast<int>((a1 - a0) * before / whole) };
            fill({ { x0, a0 }, { x0, b0 }, crossing }, before <= 0 ? 0 : 1);
            fill({ { x1, a1 }, { x1, b1 }, crossing }, before <= 0 ? 1 : 0);
        } else {
            // Without a crossing one shape is enough. Curves that meet at both bars get the first
            // colour.
            fill({ { x0, a0 }, { x0, b0 }, { x1, b1 }, { x1, a1 } }, b0 < a0 || b1 < a1 ? 1 : 0);
        }
    }
}

void CFxtUnit::DrawCmdBitmap(const LineDrawing& line)
{
    const float *condition = line.Block(0), *price = line.Block(1), *name = line.Block(2);
    const CFormulaTexts texts;
    CBitmap picture;
    std::string loaded;
    bool isThere = false;
    for (int i = 0; i < m_barsShown; ++i) {
        if (!IsSignal(condition[i]) || IsNoValue(price[i]))
            continue;
        // The picture is loaded again only when the name differs from the last one. A name that
        // failed is remembered as well, so it isn't tried anew at each bar, and an empty name at
        // the start draws nothing.
        if (const std::string_view wanted = texts.Get(name[i]); wanted != loaded) {
            loaded = wanted;
            isThere = LoadSignalPicture(picture, loaded);
        }
        if (isThere)
            CPaintHelper::DrawBitmap(line.dc, &picture, m_pXVisible[static_cast<size_t>(i)], line.y(static_cast<double>(price[i])));
    }
}

void CFxtUnit::DrawCmdBackground(const LineDrawing& line)
{
    const float* condition = line.Block(0);
    const float* last = condition + m_barsShown;
    // One shown bar that meets the condition is enough to draw the whole background.
    const float* first = std::find_if(condition, last, IsSignal);
    if (first == last)
        return;
    const CRect& plot = m_panes[static_cast<size_t>(line.pane)].rcPlot;
    const COLORREF from = static_cast<COLORREF>(Truncated(line.First(1))) & 0xFFFFFF, to = static_cast<COLORREF>(Truncated(line.First(2))) & 0xFFFFFF;
    // Two zero colours ask for a picture instead, so a gradient from black to black can't be had.
    if (from || to) {
        CPaintHelper::GradientFillRect(line.dc, plot, from, to, Truncated(line.First(3)) != 0);
        return;
    }
    CBitmap picture;
    // The name comes from the first bar that meets the condition. The temporary texts live until
    // the end of this condition, long enough for the view that Get returns.
    if (!LoadSignalPicture(picture, CFormulaTexts().Get(line.Block(4)[first - condition])))
        return;
    const bool isStretched = Truncated(line.First(5)) != 0;
    // A picture in its own size may be larger than the plot and would run into the neighbouring
    // panes. DrawCommand lifts the clipping again.
    line.dc->IntersectClipRect(plot);
    CPaintHelper::DrawBitmap(line.dc, &picture, plot.left, plot.top, isStretched ? plot.Width() : 0, isStretched ? plot.Height() : 0);
}

// In thousandths of the pane.
void CFxtUnit::DrawCmdRect(const LineDrawing& line)
{
    const CRect& plot = m_panes[static_cast<size_t>(line.pane)].rcPlot;
    // Example: 250 with a left edge of 10 and a width of 400 gives 10 + 100 = 110. The limits
    // allow up to ten pane sizes in either direction.
    const auto place = [&](int block, int from, int size) { return from + static_cast<int>(std::clamp(Truncated(line.First(block)), -10000, 10000) * size * 0.001); };
    const CRect rect(place(0, plot.left, plot.Width()), place(1, plot.top, plot.Height()), place(2, plot.left, plot.Width()), place(3, plot.top, plot.Height()));
    g_GdiKit.FrameRectWithPen(line.dc, rect, g_scheme[SchemeText]);
    // Zero means only the frame. The filling begins one pixel inside, so the frame's left and top
    // edges stay visible.
    if (const int fill = Truncated(line.First(4)); fill != 0)
        line.dc->FillSolidRect({ rect.left + 1, rect.top + 1, rect.right, rect.bottom }, static_cast<COLORREF>(fill) & 0xFFFFFF);
}
