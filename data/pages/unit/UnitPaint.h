#pragma once

// Painting of units.
//
//     void CTickUnit::Paint()
//     {
//         CUnitDC dc(*this);            // coordinates from the unit's own corner, on the background of the scheme
//         if (IsIndex)
//             return DrawCenteredNotice(&dc, LocalRect, "该品种无逐笔成交明细数据");
//         ...
//     }                                 // shows all of it at once

#include "data/controls/ColorScheme.h"
#include "data/pages/unit/Unit.h"
#include "platform/ui/DC.h"

#include <string_view>

// A page may show instruments of several hosts: while one of these lives, prices are dim if the unit's own host is gone.
struct UnitColors : CChartColors
{
    explicit UnitColors(const CUnit& unit);
};

struct UnitPage
{
    explicit UnitPage(const CUnit& unit) : colors(unit), page(unit.Host) {}
    UnitColors colors;
    CClientDC page;
};

class CUnitDC : private UnitPage, public CMemDC
{
public:
    explicit CUnitDC(const CUnit& unit); // with a frame on pages of many units
};

// The page itself, in the unit's coordinates and within its borders: for what changes between two paints.
class CUnitPageDC : private UnitColors, public CClientDC
{
public:
    explicit CUnitPageDC(const CUnit& unit);
};

void DrawCenteredNotice(CDC* dc, const CRect& rect, std::string_view text); // one line in the middle
void DrawHkOnlyNotice(CDC* dc, const CRect& rect);                          // over what an edition for Hong Kong doesn't show

// A frame that flies from one place of the window to another; nothing stays of it.
void ZoomRectAnimation(CWnd* window, const CRect& from, const CRect& to);

// Keys then belong to what is being typed.
bool IsEditFocused();
bool IsMainMenuPopupOpen(); // keys belong to the menu then
