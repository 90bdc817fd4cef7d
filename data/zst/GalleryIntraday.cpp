// The intraday chart in the gallery, with made-up minutes: a share, an index, a future, and what may stand below or beside the day.

#include "data/charts/GallerySample.h"
#include "data/pages/ChartStates.h"
#include "data/zst/ZstUnit.h"
#include "platform/ui/Gallery.h"

#include <algorithm>
#include <cmath>
#include <random>

namespace
{

// What a made-up chart is derived from. MakeMinutes starts from close, the price before the first
// made day, and rounds to tick; an equal seed gives equal minutes, so a page looks the same each
// time it is drawn.
struct Made
{
    const char* code;
    const char* name;
    int market;
    float close;
    float tick;
    SessionTable sessions;
    unsigned seed;
    bool IsFuture() const { return market > Shanghai; }
};
// 570 is 9:30 and 900 is 15:00. The last two sessions close as they open and so are empty, which
// leaves 120 + 120 = 240 minutes; the future's hours give 135 + 135 = 270.
constexpr SessionTable shareHours { { { 570, 690 }, { 780, 900 }, { 900, 900 }, { 900, 900 } } };
constexpr SessionTable futureHours { { { 555, 690 }, { 780, 915 }, { 915, 915 }, { 915, 915 } } };
constexpr Made share { "600118", "浦江实业", Shanghai, 12.43f, 0.01f, shareHours, 7 };
constexpr Made index { "999999", "上证指数", Shanghai, 3021.55f, 0.01f, shareHours, 3 };
constexpr Made future { "IF2703", "沪深2703", 47, 3466.2f, 0.2f, futureHours, 19 };

// Busy after the opening and before the end; the average follows what was paid.
float MakeMinutes(const Made& made, unsigned seed, float close, int count, ZstDay& day)
{
    std::minstd_rand random(seed);
    std::normal_distribution<float> step(0, 1);
    float price = close * (1 + 0.002f * step(random)), drift = 0;
    double volume = 0, amount = 0;
    for (int i = 0; i < count; ++i) {
        ZstMinuteRecord& minute = day[static_cast<size_t>(i)];
        // Drift keeps 97 per cent of itself from minute to minute, so a trend lasts a while; the
        // last term of the next step is a jolt that drift doesn't remember.
        drift = drift * 0.97f + 0.00007f * step(random);
        price *= 1 + drift + 0.0005f * step(random);
        minute.minute = static_cast<std::int16_t>(BarIndexToMinute(i, 1, made.sessions));
        // Only the record is rounded while price runs on unrounded, so moves smaller than a tick
        // add up. With a tick of 0.2, 3466.27 is recorded as 3466.2.
        minute.price = std::round(price / made.tick) * made.tick;
        // About 3.5 at the first minute, 0.5 at minute 120 and 1.4 at minute 239.
        const float busy = 0.5f + 3 * std::exp(-static_cast<float>(i) / 14) + std::exp(static_cast<float>(i - 240) / 10);
        minute.volume = static_cast<std::uint32_t>(800 * busy * std::exp(0.6f * step(random)));
        volume += minute.volume;
        amount += static_cast<double>(minute.price) * minute.volume;
        minute.average = static_cast<float>(amount / volume);
        minute.buyForce = static_cast<std::uint32_t>(5000 + 4000 * std::abs(std::sin(static_cast<float>(i) / 23) + 0.3f * step(random)));
        minute.sellForce = static_cast<std::uint32_t>(5000 + 4000 * std::abs(std::cos(static_cast<float>(i) / 31) + 0.3f * step(random)));
        if (made.IsFuture())
            minute.openInterest = static_cast<std::uint32_t>(61000 + i * 8 + 300 * std::sin(static_cast<float>(i) / 20));
    }
    return price;
}

void MakeDay(CZstUnit& chart, const Made& made, int count, int earlier)
{
    float close = made.close;
    const int minutes = CountTradeMinutes(made.sessions);
    std::vector<ZstEarlierDay> days;
    for (int i = 0; i < earlier; ++i) {
        // The day takes the close before it, so it must be entered before MakeMinutes gives the
        // new one. The date is counted up as a plain number and stays within March for up to 31
        // days.
        ZstEarlierDay& day = days.emplace_back(20270301 + i, close, std::make_unique<ZstDay>());
        close = MakeMinutes(made, made.seed + 20 + static_cast<unsigned>(i), close, minutes, *day.minutes);
    }
    const auto today = std::make_unique<ZstDay>();
    // The returned price is dropped: close must still be that of the day before when it goes to
    // ShowMade.
    MakeMinutes(made, made.seed, close, count, *today);
    chart.m_minutes.ShowMade(std::span(*today).first(static_cast<size_t>(count)), close, std::move(days));
}

using Prepare = std::function<void(CZstUnit& chart)>;

void DrawChart(
    CDC& dc, const CRect& place, const Made& made, int style = PlainPane, int earlier = 0, const Prepare& prepare = {}, int count = 228)
{
    CodeRecord code = MakeSampleCode(made.code, made.name, made.market, made.IsFuture() ? 3 : 0);
    code.minuteVolume = 900;
    const UnitCreateBlock block { .Style = style };
    CZstUnit chart(&block);
    chart.ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(place.Width(), place.Height()));
    chart.Code = &code;
    chart.Market = made.market;
    chart.IsExtended = made.IsFuture();
    // The price alone tells an index here: 3021.55 is one, 12.43 isn't. A made-up share above 1000
    // would count as an index.
    chart.IsIndex = made.close > 1000 && !made.IsFuture();
    chart.PriceDecimals = made.IsFuture() ? 1 : 2;
    chart.Sessions = made.sessions;
    MakeDay(chart, made, count, earlier);
    // Runs once the minutes are in and before the picture is painted, so it can rely on the data
    // and the painting finds what it has set.
    if (prepare)
        prepare(chart);
    chart.ProcessMsg(WM_UNIT_REPAINTALL, 0, 0);
    chart.PaintPicture();
    DrawAt(dc, place.TopLeft(), [&] { chart.ShowPicture(&dc); });
}

constexpr const char* group = "分时";
constexpr CSize size { 1200, 760 };

const GalleryPage ofShare(group, "股票", size, [](CDC& dc, const CRect& page) {
    DrawChart(dc, page, share, RatioPane, 0, [](CZstUnit& chart) { chart.ShowCross({ 640, 190 }); });
});
const GalleryPage ofIndex(group, "指数", size, [](CDC& dc, const CRect& page) { DrawChart(dc, page, index, ForcePane); });
const GalleryPage ofFuture(group, "期货", size, [](CDC& dc, const CRect& page) { DrawChart(dc, page, future); });
const GalleryPage ofDays(group, "多日", size, [](CDC& dc, const CRect& page) { DrawChart(dc, page, share, IndicatorPane, 4); });

const GalleryPage others(group, "副图和小图", { 1240, 760 }, [](CDC& dc, const CRect& page) {
    const struct { const Made& made; int style; int count; } charts[] = {
        { share, ZST_CELL, 240 }, { index, ZST_CELL, 60 }, { future, ZST_CELL, 1 }, { share, IndicatorPane, 240 }, { share, ForcePane, 130 }, { index, ZST_SHDP, 240 },
    };
    // Three cells to a row: i = 4 lands in column 1 of row 1, at 414, 382 from the corner. Cells
    // of 404 by 372 leave gaps of 10, and the last one ends at 1232, 754.
    for (int i = 0; i < 6; ++i)
        DrawChart(dc, { CPoint { page.left + i % 3 * 414, page.top + i / 3 * 382 }, CSize { 404, 372 } }, charts[i].made, charts[i].style,
            0, {}, charts[i].count);
});

} // namespace
