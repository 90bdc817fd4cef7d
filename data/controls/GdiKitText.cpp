// Texts and figures of the drawing kit.

#include "data/controls/GdiKit.h"
#include "data/store/NumberText.h"
#include "platform/base/Text.h"

#include <cstdarg>
#include <random>

// The arguments after a format, as a text of any length.
#define FORMATTED(result, format)                                                                                                          \
    va_list arguments;                                                                                                                     \
    va_start(arguments, format);                                                                                                           \
    const std::string result = text::FormatV(format, arguments);                                                                           \
    va_end(arguments)

// Dashes for a missing value keep the blanks behind them, so that they stand below the other figures.
static std::string_view TrimShown(std::string_view shown) { return shown.starts_with('-') ? shown : text::Trim(shown, " "); }

// Measuring happens after trimming, so blanks don't count in the alignment. With x = 10, width =
// 60 and a text 42 wide, output begins at 28. A text wider than the column isn't cut: it keeps its
// right edge and runs out to the left of x.
CSize CGdiKit::TextOutRight(CDC* dc, int x, int y, COLORREF color, int width, std::string_view text) const
{
    const std::string_view shown = TrimShown(text);
    const CSize size = dc->GetTextExtent(shown);
    dc->SetTextColor(color);
    dc->TextOut(width > 0 ? x + width - size.cx : x, y, shown);
    return size;
}

// The returned size is measured without the rectangle and the flags, so for wrapped or clipped
// output it isn't the area that was drawn.
CSize CGdiKit::DrawTextIn(CDC* dc, const CRect& rect, COLORREF color, unsigned flags, std::string_view text) const
{
    const std::string_view shown = TrimShown(text);
    dc->SetTextColor(color);
    dc->DrawText(shown, rect, flags);
    return dc->GetTextExtent(shown);
}

CSize CGdiKit::TextOutFormatted(CDC* dc, int x, int y, COLORREF color, const char* format, ...) const
{
    // The macro works on the variadic arguments of the function that it stands in, and declares
    // the name arguments, so it fits once into a scope. This text isn't trimmed: leading blanks
    // shift what is seen.
    FORMATTED(shown, format);
    dc->SetTextColor(color);
    dc->TextOut(x, y, shown);
    return dc->GetTextExtent(shown);
}

CSize CGdiKit::TextOutFormattedRight(CDC* dc, int x, int y, COLORREF color, int width, const char* format, ...) const
{
    FORMATTED(shown, format);
    return TextOutRight(dc, x, y, color, width, shown);
}

CSize CGdiKit::DrawTextFormatted(
    CDC* dc, int left, int top, int right, int bottom, COLORREF color, unsigned flags, const char* format, ...) const
{
    FORMATTED(shown, format);
    return DrawTextIn(dc, { left, top, right, bottom }, color, flags, shown);
}

CSize CGdiKit::DrawTextFormatted(CDC* dc, const CRect& rect, COLORREF color, unsigned flags, const char* format, ...) const
{
    FORMATTED(shown, format);
    return DrawTextIn(dc, rect, color, flags, shown);
}

// Each word is placed by the number of bytes before it, not by its measured width, so proportional
// letters can't push later words out of their column. The returned width is the sum of these cells
// and may differ from the pixels that were painted.
CSize CGdiKit::TextOutFixedPitch(CDC* dc, int x, int y, COLORREF color, const char* format, ...) const
{
    FORMATTED(whole, format);
    const CSize full = dc->GetTextExtent("笔");
    dc->SetTextColor(color);
    int width = 0;
    for (std::string_view rest = whole; !rest.empty();) {
        const size_t blank = text::Find(rest, ' ');
        // The blank stays with the word before it, so a run of blanks advances one cell for each.
        // A word has at least one byte, which is what ends the loop; without a further blank, npos
        // takes the whole rest.
        const std::string_view word = rest.substr(0, blank == std::string_view::npos ? blank : blank + 1);
        dc->TextOut(x + width, y, word);
        // With a full character 16 wide, "MA5 " has 4 bytes and advances 4 * 16 / 2 = 32.
        // Multiplying first keeps the loss of an odd width below one pixel a word.
        width += static_cast<int>(word.size()) * full.cx / 2;
        rest.remove_prefix(word.size());
    }
    return { width, full.cy };
}

// The second call only measures: DT_CALCRECT draws nothing and needs the original rectangle for
// its line width. The result may be higher than the rectangle, which tells that the text didn't
// fit. DT_NOPREFIX keeps "&" as a character.
CSize CGdiKit::DrawTextWrapped(CDC* dc, const CRect& rect, COLORREF color, std::string_view text) const
{
    dc->SetTextColor(color);
    dc->DrawText(text, rect, DT_WORDBREAK | DT_NOPREFIX);
    CRect needed = rect;
    dc->DrawText(text, &needed, DT_WORDBREAK | DT_NOPREFIX | DT_CALCRECT);
    return needed.Size();
}

// Decimals outside 0 to 5 are treated as 2, and only then does the size of the value matter: with
// a decoration, 123.456 gets one decimal, while 100 and negative values keep two. A caller that
// asks for 3 decimals gets 3 whatever the value.
CSize CGdiKit::TextOutNumber(CDC* dc, int x, int y, COLORREF color, float value, int decimals, int width, int decoration) const
{
    if (decimals < 0 || decimals == 2 || decimals > 5)
        decimals = decoration >= 1 && value > 100 ? 1 : 2;
    return TextOutRight(dc, x, y, color, width, FormatFloatFixed(static_cast<double>(value), decimals, decoration));
}

CSize CGdiKit::TextOutPriceColored(CDC* dc, int x, int y, float value, float reference, int decimals, int width, int decoration) const
{
    // Differences up to this much count as rounding of the floats: against a reference of 10,
    // 10.0002 is level and 10.01 has risen.
    constexpr float equal = 0.0003f;
    const int word = value > reference + equal ? SchemeRise : value < reference - equal ? SchemeFall : SchemeLevel;
    return TextOutNumber(dc, x, y, g_scheme[word], value, decimals, width, decoration);
}

CSize CGdiKit::TextOutByKind(CDC* dc, int x, int y, int kind, int width, unsigned volume) const
{
    const int word = kind == 0 ? SchemeRise : kind == 1 ? SchemeFall : SchemeVolume;
    return TextOutRight(dc, x, y, g_scheme[word], width, FormatVolume(volume));
}

CSize CGdiKit::DrawTextBox(CDC* dc, int left, int top, int right, int bottom, std::string_view text, int brush) const
{
    // The fill comes first, since it covers the right column, where the frame has a line as well.
    FillBox(dc, left, top, right, bottom, brush);
    FrameBox(dc, left, top, right, bottom);
    return TextOutRight(dc, left + 1, top, g_scheme[SchemeText], 0, text);
}

// ---- The figures of the check picture: strokes between the points of a field, a blank lifts the pen.

void CGdiKit::DrawCheckCodeDigit(CDC* dc, int left, int top, int right, int bottom, int digit, int colorKind) const
{
    //  0 1 2
    //  3 4 5
    //  6 7 8
    //  9 A B
    //  C D E
    static constexpr const char* strokes[10] = {
        "15BD931", "31D CE", "3158CE", "027BD9", "29B 2E", "2067BD9", "2139DB76", "02D", "15731 7BD97", "CDB51378",
    };
    static constexpr COLORREF mixed[] = { RGB(255, 0, 0), RGB(238, 0, 255), RGB(0, 0, 255), RGB(0, 153, 255), RGB(255, 128, 0),
        RGB(0, 128, 0) };
    // Seeded once and kept between calls, so that successive digits get different colours and
    // offsets.
    static std::minstd_rand random(std::random_device {}());
    if (digit < 0 || digit > 9)
        return;

    const COLORREF color = colorKind == 1 ? mixed[random() % std::size(mixed)]
        : colorKind == 2                  ? RGB(255, 0, 0)
        : colorKind == 3                  ? RGB(64, 64, 64)
                                          : 0;
    // Pairs with dx below dy change sign: (0,2) becomes (0,-2) and (1,2) becomes (-1,-2), while
    // (1,0) stays. The digit thus moves by -1 to 1 across and -2 to 1 down.
    int dx = static_cast<int>(random() % 2), dy = static_cast<int>(random() % 3);
    if (dx < dy) {
        dx = -dx;
        dy = -dy;
    }
    // The field is 8 wide and 8 lower than the box. A box from 0,0 to 20,24 without offset gives
    // 6,3 to 14,19.
    const CRect field((left + right) / 2 - 4 + dx, top + 3 + dy, (left + right) / 2 + 4 + dx, bottom - 5 + dy);
    const CPen pen(PS_SOLID, 1, color);
    const CPen* before = dc->SelectObject(&pen);
    std::vector<CPoint> line;
    // A single point makes no line. Clearing afterwards keeps the next stroke from being joined to
    // this one.
    const auto draw = [&] {
        if (line.size() > 1)
            dc->Polyline(line.data(), static_cast<int>(line.size()));
        line.clear();
    };
    for (const char* at = strokes[digit]; *at; ++at) {
        if (*at == ' ') {
            draw();
            continue;
        }
        // In a field from 6,3 to 14,19, "B" is 11: column 2 and row 3, so x = 6 + 2 * 8 / 2 = 14
        // and y = 3 + 3 * 16 / 4 = 15.
        const int corner = *at >= 'A' ? *at - 'A' + 10 : *at - '0';
        line.push_back({ field.left + corner % 3 * field.Width() / 2, field.top + corner / 3 * field.Height() / 4 });
    }
    draw();
    // The local pen must leave the device context before it is destroyed at the end of the
    // function.
    dc->SelectObject(before);
}
