/*
 * Fills a code record from plain arguments, with the formula calculator made on first use, and
 * runs a drawing with its origin moved.
 */
#include "data/charts/GallerySample.h"

#include "modules/formulacalc/CalcInterface.h"
#include "platform/base/Text.h"

CodeRecord MakeSampleCode(const char* code, const char* name, int market, int kind)
{
    // A calculator that exists already is kept as it is.
    if (!g_formulas) {
        g_formulas = std::make_unique<CalcInterface>();
        g_formulas->Init("install\\", "", "");
    }
    CodeRecord record {};
    text::SetField(record.code, code);
    text::SetField(record.name, name);
    record.market = static_cast<std::uint8_t>(market);
    record.kind = static_cast<std::uint8_t>(kind);
    record.lotSize = 100;
    record.amountFactor = 1;
    return record;
}

void DrawAt(CDC& dc, CPoint place, const std::function<void()>& draw)
{
    // Restoring undoes the origin, the background mode and what draw selected. The place adds to
    // the present origin, so calls can be nested.
    const int saved = dc.SaveDC();
    const CPoint origin = dc.GetViewportOrg();
    dc.SetViewportOrg(origin.x + place.x, origin.y + place.y);
    dc.SetBkMode(TRANSPARENT);
    draw();
    dc.RestoreDC(saved);
}
