/*
 * Turns quote values into coloured text and lays rows of labels and values out on a text sheet.
 * DrawQuoteFieldRows walks the rows once from top to bottom, takes font and margin from the
 * panel's width, has FormatField make text and colour, and puts them on the sheet. Colours, the
 * volume limit and the user's font height are read from g_scheme and g_settings at each call, so
 * nothing here has to be refreshed when they change.
 */
#include "data/controls/PriceText.h"

#include "data/controls/TextSheet.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/Instruments.h"
#include "data/store/NumberText.h"
#include "data/store/table/TradingTime.h"
#include "data/store/settings/UserSettings.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

// Differences up to the tolerance count as level, because equal prices can differ in their last
// binary digits. A difference that is not a number fails both comparisons and is level too.
static COLORREF ColorAgainst(double difference, double tolerance, int rise, int fall, int level)
{
    return g_scheme[difference > tolerance ? rise : difference < -tolerance ? fall : level];
}

std::string FormatPrice(double price, int decimals) { return FormatFloatFixed(price, decimals); }

COLORREF GetPriceColor(double value, double reference)
{
    return ColorAgainst(value - reference, 0.0003, SchemeRise, SchemeFall, SchemeLevel);
}
COLORREF GetUpDownColor(double value, double reference)
{
    // The tolerance is finer than in GetPriceColor: 10.0002 against 10 counts as a rise here and
    // as level there.
    return ColorAgainst(value - reference, 0.0001, SchemeGridRise, SchemeGridFall, SchemeGridLevel);
}
// Everything from 0.999 to 1.001, both included, is level.
COLORREF GetRatioColor(double value) { return g_scheme[value > 1.001 ? SchemeRise : value >= 0.999 ? SchemeLevel : SchemeFall]; }

COLORREF GetHighlightVolumeColor() { return g_scheme[SchemeOutput1 + 2]; } // readable on either ground

bool IsHighlightVolume(double volume, const CodeRecord* code)
{
    // Compares by the order of the market numbers: those after Shanghai are never highlighted, nor
    // is a missing record.
    if (!code || code->market > Shanghai)
        return false;
    const int kind = GetCodeKind(code->market, code->code);
    const bool isEquity = IsAOrBShareKind(kind);
    const bool countsUnits = kind == KindSzBond2 && code->lotSize >= 1;
    if (!isEquity && !countsUnits)
        return false;
    // The limit is a hundredfold for the bonds admitted above: a setting of 500 means 500 for
    // shares and 50000 for them.
    return volume >= g_settings.highlightVolume * (countsUnits ? 100.0 : 1.0);
}

// ---- Rows of labelled values

static constexpr int usualFontHeight = 16;
static bool HasRoomFor(int fontHeight, int width)
{
    constexpr int digitsAcross = 27; // in a row, each half as wide as high
    // Both sides are doubled to stay in whole numbers: 27 half-widths at height 16 need 216
    // pixels.
    return 2 * width >= digitsAcross * fontHeight;
}

// The height may be stored as a negative number, hence the absolute value, and one below 16 is
// measured as 16. With a height of 20, PanelFont needs a width of 270; from 188 up to there the
// answer is LargeNarrowPanelFont, below it NarrowPanelFont.
int GetPanelFont(int width)
{
    constexpr int usualWidth = 188;
    const int height = std::abs(g_settings.fonts[3].height);
    if (HasRoomFor(std::max(height, usualFontHeight), width))
        return PanelFont;
    return height > usualFontHeight && width >= usualWidth ? LargeNarrowPanelFont : NarrowPanelFont;
}

// Below 216 pixels the answer is the narrow font even where GetPanelFont would give the large
// narrow one.
int GetListFont(int width) { return HasRoomFor(usualFontHeight, width) ? GetPanelFont(width) : NarrowPanelFont; }

double GetPanelFontScale() { return std::max(1.0, std::abs(g_settings.fonts[3].height) / double { usualFontHeight }); }

int GetPanelMargin(int width)
{
    constexpr int narrowest = 178, least = 3, most = 8;
    // One pixel more for each 8 of width: 3 at 178, 4 at 188, and 8 from 218 on.
    return std::clamp(least + (width - narrowest) / 8, least, most);
}

namespace
{

constexpr int narrowColumn = 73;
constexpr int labelGap = 3;
constexpr int rowGap = 3; // below a text; the last row needs none

struct ValueText
{
    std::string text;
    COLORREF color;
};

ValueText FormatField(const QuoteFieldRow& row, const QuoteFieldPlace& place)
{
    const COLORREF plain = g_scheme[SchemeText];
    const COLORREF volume = g_scheme[SchemeVolume];
    // The mark sits in the integer also for types that show the number or the text, so it is
    // tested before the type.
    if (row.integer == DashesToDraw)
        return { "--  ", plain };
    const double number = row.number;
    // A volume above 2147483647 sits in the int as a negative number; the cast turns it back.
    const auto count = [&row] { return FormatVolume(static_cast<unsigned>(row.integer)); };
    switch (row.type) {
    case QuoteField::Price: return { FormatPrice(number, place.decimals), GetPriceColor(number, place.reference) };
    case QuoteField::PriceAndCount: {
        std::string text = FormatPrice(number, place.decimals);
        if (row.integer > 0)
            text += "(" + std::to_string(row.integer) + ")";
        return { std::move(text), GetPriceColor(number, place.reference) };
    }
    case QuoteField::Change: return { FormatPrice(number, place.decimals), GetPriceColor(number, 0) };
    case QuoteField::Percent: return { FloatToPriceStr(number, 2) + "%", GetPriceColor(number, 0) };
    case QuoteField::Volume: return { count(), volume };
    case QuoteField::BoughtVolume: return { count(), g_scheme[SchemeRise] };
    case QuoteField::SoldVolume: return { count(), g_scheme[SchemeFall] };
    case QuoteField::Integer: return { std::to_string(row.integer), volume };
    case QuoteField::Number: return { FormatPrice(number, place.decimals), volume };
    case QuoteField::PlainPercent: return { FloatToPriceStr(number, 2) + "%", volume };
    case QuoteField::Count: return { FormatIntUnit(row.integer), volume };
    case QuoteField::Amount: return { FormatAmount(number), volume };
    case QuoteField::DimAmount: return { FormatAmount(number), g_scheme[SchemeAxisText] };
    case QuoteField::Date: return { FormatDateSep(row.integer, '-'), plain };
    case QuoteField::Money: return { FormatMoney(number), volume };
    case QuoteField::Wan: return { FormatWanValue(row.integer), volume };
    case QuoteField::Ratio: return { FloatToPriceStr(number, 2), GetRatioColor(number) };
    case QuoteField::NumberText: return { row.text, volume };
    case QuoteField::Text:
    case QuoteField::WrappedText: return { row.text, plain };
    case QuoteField::Separator:
    case QuoteField::Label: break;
    }
    return {};
}

bool HasValue(const QuoteFieldRow& row)
{
    // The number is tested for each type, so rows that show an integer or a text must leave it
    // finite, as its default of 0 is. A row that fails still gets its label.
    return row.integer != NothingToDraw && std::isfinite(row.number) && row.type != QuoteField::Label;
}

} // namespace

int DrawQuoteFieldRows(CTextSheet& sheet, const QuoteFieldPlace& place, std::span<const QuoteFieldRow> rows)
{
    const int margin = GetPanelMargin(place.width);
    const int half = place.width / 2;
    const int font = GetPanelFont(place.width);
    int y = place.top;
    bool isAfterLabel = false; // a label alone: the value behind it has the whole row
    for (const QuoteFieldRow& row : rows) {
        if (row.type == QuoteField::Separator) {
            // A separator that would pass the bottom isn't drawn but still moves y.
            if (y + place.separatorStep <= place.bottom)
                sheet.Line(0, place.width, y + place.separatorStep / 2);
            y += place.separatorStep;
            continue;
        }
        // With a step of 19 a row needs 16 pixels, so at a bottom of 100 it may start at 84 at the
        // latest. The first row that doesn't fit ends the loop, and those behind it are dropped.
        if (y + place.rowStep - rowGap > place.bottom)
            break;

        const bool isWhole = row.isRight && isAfterLabel && row.label.empty();
        const int left = row.isRight && !isWhole ? half + margin : margin;
        const bool hasCount = row.type == QuoteField::PriceAndCount && row.integer > 0; // half a row is too little for both
        // In a panel 200 wide the margin is 5, so a left value ends at 95, or at 133 when a count
        // follows the price.
        const int right = row.isRight || place.isNarrow ? place.width - margin : hasCount ? place.width * 2 / 3 : half - margin;
        int from = left;
        if (isWhole)
            from = sheet.Texts().back().rect.right + labelGap;
        else if (!row.label.empty())
            from = sheet.Put(left, y, g_scheme[SchemeAxisText], row.label, font).right + labelGap;
        if (HasValue(row)) {
            const ValueText value = FormatField(row, place);
            if (place.isNarrow)
                from = std::max(narrowColumn, from);
            if (row.type == QuoteField::WrappedText && sheet.Measure(value.text, font).cx > right - from)
                y += std::max(
                    0, sheet.PutWrapped({ from, y, right, place.bottom }, value.color, value.text, font) - place.rowStep + labelGap);
            else
                sheet.PutRight(from, right, y, value.color, value.text, font);
        }
        isAfterLabel = row.type == QuoteField::Label && !row.isRight && !row.label.empty();
        if (row.isRight || place.isNarrow)
            y += place.rowStep;
    }
    return y;
}
