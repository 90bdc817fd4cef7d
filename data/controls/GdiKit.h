#pragma once

// The pens, brushes, fonts and colours that every window of the terminal draws with, made once for a colour scheme, and the
// drawing that is needed everywhere: lines, frames, bars, formatted texts.
//
//     const CFont* font = g_GdiKit.SelectFont(dc, GridFont);
//     g_GdiKit.TextOutFormattedRight(dc, x, y, g_scheme[SchemeGridVolume], width, "%s", volume.c_str());
//     g_GdiKit.RestoreFont(dc, font);

#include "data/controls/ColorScheme.h"
#include "platform/ui/DC.h"

#include <array>
#include <vector>

enum KitPen {
    AxisPen = 0,
    AxisDottedPen = 1,
    TextPen = 2,
    RiseBarPen = 3, // 3 to 7 follow the option for bold K-lines
    FallBarPen = 4,
    RisePen = 5,
    FallPen = 6,
    LevelPen = 7,
    VolumePen = 8, // 8 to 10 follow the option for bold intraday lines
    PricePen = 9,
    Output1Pen = 10,
    Output2Pen = 11, // to 14: outputs 2 to 5
    ThinRisePen = 15,
    ThinFallPen = 16,
    ThinLevelPen = 17,
    GridLinePen = 18,
    GridSelectionPen = 19,
    BrownPen = 20,
    PalettePen = 21, // and the 16 after it
    KitPens = 38,
};

enum KitBrush {
    RiseBrush = 0,
    FallBarBrush = 1,
    LevelBrush = 3,
    FallBrush = 4,
    HighlightBrush = 5,
    BackgroundBrush = 6,
    GreyBrush = 7,
    RedBrush = 8,
    GreenBrush = 9,
    ShadedBrush = 10, // the background, a little apart from itself
    LightGreyBrush = 11,
    AxisBrush = 12,
    PaletteBrush = 13, // and the 16 after it
    KitBrushes = 30,
};

enum KitFont {
    GridFont = 0, // the big one while the grid shows big figures
    ChartFont = 1,
    BoldChartFont = 2,
    PanelFont = 3,
    TextFont = 4,
    BoldTextFont = 5,
    SmallFont = 6,
    ListFont = 7,
    KaiTitleFont = 8,
    TitleFont = 9,
    SubtitleFont = 10,
    HugeFont = 11,
    AxisFont = 12,
    SmallAxisFont = 13,
    NarrowPanelFont = 14,      // PanelFont, but no larger than fits a panel of the usual width
    LargeNarrowPanelFont = 15, // for whoever sets a larger one than usual: a few long figures won't fit in it
    KitFonts = 16,
};

constexpr int PaletteColors = 17;
extern const COLORREF KitPalette[PaletteColors];

class CGdiKit
{
public:
    CGdiKit();

    // All but the palette's objects come from the current scheme and the user's settings.
    void CreateFromScheme();
    void DeleteAll();
    void Reload();
    void ReloadColors(); // fonts stay

    // Each returns what was selected before; null for a number that the kit doesn't have, and then nothing changes.
    const CPen* SelectPen(CDC* dc, int pen) const;
    const CBrush* SelectBrush(CDC* dc, int brush) const;
    const CFont* SelectFont(CDC* dc, int font);
    const CFont* FitFont(CDC* dc, std::string_view shown, int width); // the small font, where the text is wider than that
    void RestorePen(CDC* dc, const CPen* before) const;
    void RestoreBrush(CDC* dc, const CBrush* before) const;
    void RestoreFont(CDC* dc, const CFont* before) const;

    // Lines leave out their last pixel. Frames are drawn on all four coordinates.
    void DrawLine(CDC* dc, int x1, int y1, int x2, int y2) const;
    void DrawLineWithPen(CDC* dc, int x1, int y1, int x2, int y2, COLORREF color, int style = PS_SOLID, int width = 1) const;
    void DrawDottedLine(CDC* dc, int x1, int y1, int x2, int y2, COLORREF color, int step) const; // slanting ones in the dotted axis pen
    void FrameBox(CDC* dc, int left, int top, int right, int bottom) const;
    void FrameBoxWithPen(CDC* dc, int left, int top, int right, int bottom, COLORREF color, int style = PS_SOLID, int width = 1) const;
    void FrameRect(CDC* dc, const CRect& rect) const;
    void FrameRectWithPen(CDC* dc, const CRect& rect, COLORREF color, int style = PS_SOLID, int width = 1) const;
    void DrawDottedFrame(CDC* dc, int left, int top, int right, int bottom, COLORREF color, int step) const;
    void DrawDottedFrameRect(CDC* dc, const CRect& rect, COLORREF color, int step) const;
    void DrawXMark(CDC* dc, int x, int y, int reach) const;
    void DrawCircle(CDC* dc, int x, int y, COLORREF fill, int radius) const; // CLR_INVALID: the selected brush alone
    // The part inside the rectangle; false when there is none. R2_XORPEN drawn twice restores the picture.
    bool DrawClippedLine(CDC* dc, int x1, int y1, int x2, int y2, int left, int top, int right, int bottom, COLORREF color,
        int rasterMode = R2_COPYPEN, int style = PS_SOLID, int width = 1) const;

    // The right column is filled, the bottom row is not; below three columns it is one line in the middle.
    void FillBox(CDC* dc, int left, int top, int right, int bottom, int brush) const;
    void FillBoxRect(CDC* dc, const CRect& rect, int brush) const;
    void FillSolidBox(CDC* dc, int left, int top, int right, int bottom, COLORREF color) const; // without right and bottom
    void DrawShadedBox(CDC* dc, int left, int top, int right, int bottom, COLORREF color, bool vertical, bool onlyOutline = false) const;

    // Texts are formatted as by printf, so one that comes from elsewhere is passed to "%s". Each returns the text's size.
    [[gnu::format(printf, 6, 7)]] CSize TextOutFormatted(CDC* dc, int x, int y, COLORREF color, const char* format, ...) const;
    // Blanks around the text go, unless it begins with "-". It ends at x + width, or begins at x when there is no width.
    [[gnu::format(printf, 7, 8)]] CSize TextOutFormattedRight(
        CDC* dc, int x, int y, COLORREF color, int width, const char* format, ...) const;
    [[gnu::format(printf, 9, 10)]] CSize DrawTextFormatted(
        CDC* dc, int left, int top, int right, int bottom, COLORREF color, unsigned flags, const char* format, ...) const;
    [[gnu::format(printf, 6, 7)]] CSize DrawTextFormatted(
        CDC* dc, const CRect& rect, COLORREF color, unsigned flags, const char* format, ...) const;
    // Words stand where they would if every letter were half as wide as a Chinese character, so that lines form columns.
    [[gnu::format(printf, 6, 7)]] CSize TextOutFixedPitch(CDC* dc, int x, int y, COLORREF color, const char* format, ...) const;
    CSize DrawTextWrapped(CDC* dc, const CRect& rect, COLORREF color, std::string_view text) const; // in lines as wide as the rectangle

    // Decimals 0 to 5. Decoration 1 adds "%" and leaves one decimal above 100, 2 puts "+" before what is positive.
    CSize TextOutNumber(CDC* dc, int x, int y, COLORREF color, float value, int decimals, int width, int decoration = 0) const;
    CSize TextOutPriceColored(CDC* dc, int x, int y, float value, float reference, int decimals, int width, int decoration = 0) const;
    CSize TextOutByKind(CDC* dc, int x, int y, int kind, int width, unsigned volume) const; // 0 bought or risen, 1 sold or fallen
    CSize DrawTextBox(CDC* dc, int left, int top, int right, int bottom, std::string_view text, int brush) const;

    // One digit of the picture that a login asks to be copied: 1 in any of six colours, 2 red, 3 grey, else black.
    void DrawCheckCodeDigit(CDC* dc, int left, int top, int right, int bottom, int digit, int colorKind) const;

    std::array<CPen, KitPens> pens;
    std::array<CBrush, KitBrushes> brushes;
    std::vector<CFont> fonts; // made with the scheme, or when one is first wanted
    std::array<COLORREF, 11> colors {};

private:
    void CreateColors(bool hasBoldKlines, bool hasBoldIntraday);
    void CreateFonts();
    CSize TextOutRight(CDC* dc, int x, int y, COLORREF color, int width, std::string_view text) const;
    CSize DrawTextIn(CDC* dc, const CRect& rect, COLORREF color, unsigned flags, std::string_view text) const;
    COLORREF GetThinColor(int brush) const;
};
extern CGdiKit g_GdiKit;
