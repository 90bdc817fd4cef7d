#pragma once

// Texts, lines and bars in their places, before they are drawn. Who lays out a panel fills a sheet and measures; drawing
// decides nothing any more.
//
//     CTextSheet sheet(&dc);
//     const int end = sheet.Put(3, y, g_scheme[SchemeAxisText], "现价");
//     sheet.PutRight(end, right, y, GetPriceColor(last, before), "8.82");
//     sheet.Draw();

#include "data/controls/GdiKit.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

struct SheetText
{
    CRect rect; // as measured
    int font;
    COLORREF color;
    std::string text;
    bool isWrapped = false;
};

class CTextSheet
{
public:
    explicit CTextSheet(CDC* dc) : m_dc(dc) {}

    // Both give what the text covers. One that is too wide gets a narrower font, and is cut behind a whole character where
    // that doesn't help.
    CRect Put(int x, int y, COLORREF color, std::string_view text, int font = PanelFont, int right = 0); // right: 0 for any width
    CRect PutRight(int left, int right, int y, COLORREF color, std::string_view text, int font = PanelFont);
    int PutWrapped(const CRect& room, COLORREF color, std::string_view text, int font = PanelFont); // its height
    void Fill(const CRect& rect, COLORREF color, bool isShaded = false);                            // as a column that light falls on
    void Line(int left, int right, int y) { Fill({ left, y, right, y + 1 }, g_scheme[SchemeAxes]); }
    void Icon(int x, int y, int icon, COLORREF color, int size = 16);

    CSize Measure(std::string_view text, int font = PanelFont) const;
    void Draw() const;

    std::span<const SheetText> Texts() const { return m_texts; }

private:
    struct Bar
    {
        CRect rect;
        COLORREF color;
        bool isShaded;
    };
    struct PlacedIcon
    {
        CPoint at;
        int icon;
        int size;
        COLORREF color;
    };

    CRect Add(int left, int right, int y, bool atRight, COLORREF color, std::string_view text, int font);

    CDC* m_dc;
    std::vector<SheetText> m_texts;
    std::vector<Bar> m_bars;
    std::vector<PlacedIcon> m_icons;
};
