#pragma once

// How panels, charts and grids show prices: their colours, rows of labelled values, and the menus for trading.

#include "data/records/Records.h"
#include "platform/ui/DC.h"
#include "platform/ui/Menu.h"

#include <span>
#include <string>

class CTextSheet;

std::string FormatPrice(double price, int decimals);     // with just these, as grids and lists of trades have it
COLORREF GetPriceColor(double value, double reference);  // of charts and panels
COLORREF GetRatioColor(double value);                    // against 1
COLORREF GetUpDownColor(double value, double reference); // of grids
bool IsHighlightVolume(double volume, const CodeRecord* code);
COLORREF GetHighlightVolumeColor();

enum class QuoteField : std::uint8_t {
    Separator = 0,
    Price = 1,   // number, coloured against the reference
    Change = 2,  // number, against 0
    Percent = 3, // number, against 0
    Volume = 4,
    BoughtVolume = 5,
    SoldVolume = 6, // integer
    Integer = 7,
    Number = 8, // with the instrument's decimals
    PlainPercent = 9,
    Count = 10, // integer with 万 and 亿
    Text = 11,
    PriceAndCount = 12, // the integer follows in brackets
    Amount = 13,
    DimAmount = 14, // number
    Date = 15,      // integer, yyyymmdd
    WrappedText = 16,
    NumberText = 18, // text in the colour of numbers
    Money = 20,      // number
    Wan = 21,        // integer in units of 10,000
    Ratio = 22,      // number, against 1
    Label = 24,      // no value
};

// A value that is not there: nothing is drawn, or dashes.
constexpr int NothingToDraw = static_cast<int>(0xF8F8F8F8);
constexpr int DashesToDraw = static_cast<int>(0xF4F4F4F4);

// A label with its value. The right half of a pair ends the row; a separator and a pair's left half stand as they are.
struct QuoteFieldRow
{
    std::string label;
    QuoteField type = QuoteField::Label;
    bool isRight = false;
    int integer = 0;
    float number = 0;
    std::string text;
};

struct QuoteFieldPlace
{
    int width = 0;
    int bottom = 0; // rows that would pass it are left out
    int top = 31;
    int decimals = 2;
    float reference = 0; // the previous close
    int rowStep = 19;
    int separatorStep = 5;
    bool isNarrow = false; // values in one column from x = 73
};
int DrawQuoteFieldRows(CTextSheet& sheet, const QuoteFieldPlace& place, std::span<const QuoteFieldRow> rows); // where the next row would be
int GetPanelMargin(int width); // from a panel's border to its texts
int GetPanelFont(int width);   // of the kit: the user's own where there is room for it
int GetListFont(int width);    // the same for rows of many columns, which need more
double GetPanelFontScale();    // how much larger the user's own is than the usual one; 1 for a smaller one
