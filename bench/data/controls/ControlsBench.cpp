// What strips, bars and the drawing kit cost for each paint.

#include "bench/Compare.h"
#include "data/controls/GdiKit.h"
#include "data/controls/VrlnScrollBar.h"
#include "data/controls/VrlnSwitchEx.h"

#include <cstdlib>
#include <new>

static long g_allocations = 0;
void* operator new(size_t size)
{
    ++g_allocations;
    if (void* memory = std::malloc(size ? size : 1))
        return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

int main()
{
    CWnd host;
    host.Create("Bench", "", WS_OVERLAPPED | WS_VISIBLE, { 0, 0, 1600, 200 }, nullptr, 0);
    UseColorScheme(BuiltInSchemes[0]);

    CVrlnSwitchEx tabs(&host, &host);
    tabs.Create("VRLN_SwitchEx", "", WS_CHILD | WS_VISIBLE, { 0, 0, 1600, 22 }, &host, 1);
    for (int i = 0; i < 30; ++i)
        tabs.InsertItem(i, i % 3 ? "板块" : "Ａ股", WM_COMMAND, static_cast<WPARAM>(i));
    tabs.RecalcLayout();
    CVrlnScrollBar bar;
    bar.Create("VRLN_ScrollBar", "", WS_CHILD | WS_VISIBLE, { 0, 30, 1600, 46 }, &host, 2);
    bar.SetRange(0, 999, true);
    CClientDC dc(&host);
    dc.SetBkMode(TRANSPARENT);

    constexpr double microsecond = 1000;
    bench::CReport report;
    report.Below("strip of 30 tabs", 50 * microsecond, [&] { tabs.Redraw(); });
    report.Below("scroll bar", 10 * microsecond, [&] { bar.Redraw(); });

    // Pens, brushes and fonts are there already: drawing with them makes nothing anew.
    const auto draw = [&] {
        const CPen* pen = g_GdiKit.SelectPen(&dc, AxisPen);
        const CFont* font = g_GdiKit.SelectFont(&dc, ChartFont);
        g_GdiKit.DrawLine(&dc, 0, 60, 900, 60);
        g_GdiKit.FillBox(&dc, 10, 70, 90, 90, RiseBrush);
        g_GdiKit.FrameBox(&dc, 10, 70, 90, 90);
        g_GdiKit.RestoreFont(&dc, font);
        g_GdiKit.RestorePen(&dc, pen);
    };
    draw();
    const long before = g_allocations;
    for (int i = 0; i < 1000; ++i)
        draw();
    const long made = (g_allocations - before) / 1000;
    std::printf("%-44s %12ld (limit 0)\n", "memory blocks for each drawing with the kit", made);
    return report.Result() || made > 0;
}
