// A screening plug-in that finds closes above the highs before them. It also shows how one is written.

#include "modules/api/ScreeningPlugIn.h"
#include "platform/base/SinglePrecision.h"

#include <algorithm>
#include <span>
#include <vector>

namespace
{

enum Parameter { Length, LeastRise };

// As the data callback gives it; only what is read here has a name.
struct [[gnu::packed]] Bar
{
    std::uint16_t year;
    std::uint8_t month;
    std::uint8_t day;
    char timeAndOpen[7];
    float high;
    float low;
    float close;
    char further[12];

    int Date() const { return tag_NTime { year, month, day }.Date(); }
};
static_assert(sizeof(Bar) == 35);

ModuleDataCallback g_data = nullptr;

std::vector<Bar> ReadBars(char* code, short market, short period, int count, tag_NTime to, int isAdjusted)
{
    std::vector<Bar> bars(static_cast<size_t>(count));
    const long read = g_data(code, market, period, bars.data(), static_cast<short>(count), {}, to, isAdjusted != 0, 0);
    bars.resize(static_cast<size_t>(std::max(read, 0L)));
    return bars;
}

// Whether the last bar closes above all highs of those before it, and has risen by so many per cent.
bool BreaksOut(std::span<const Bar> bars, const int* parameters)
{
    const auto length = static_cast<size_t>(std::max(parameters[Length], 1));
    if (bars.size() <= length)
        return false;
    constexpr double rounding = 1e-9; // from 2.00 to 2.02 it is one per cent
    const float close = bars.back().close;
    const auto before = bars.last(length + 1).first(length);
    return std::ranges::all_of(before, [&](const Bar& bar) { return bar.high < close; })
        && PercentBetween(before.back().close, close) >= parameters[LeastRise] - rounding;
}

} // namespace

extern "C" void GetCopyRightInfo(PluginInfo* info)
{
    *info = { "突破前高", "示例", "收盘价突破前期最高价的品种", 2, { { "周期数", 2, 250, 20 }, { "最小涨幅(%)", 0, 20, 1 } } };
}

extern "C" void RegisterDataInterface(ModuleDataCallback data) { g_data = data; }

extern "C" int InputInfoThenCalc1(char* code, short market, int* parameters, short period, int barCount, int isAdjusted, int)
{
    return BreaksOut(ReadBars(code, market, period, std::clamp(parameters[Length] + 1, 1, barCount), {}, isAdjusted), parameters);
}

// On any bar of the span.
extern "C" int InputInfoThenCalc2(
    char* code, short market, int* parameters, short period, tag_NTime from, tag_NTime to, int isAdjusted, int)
{
    std::vector<Bar> bars = ReadBars(code, market, period, INT16_MAX, to, isAdjusted);
    for (; !bars.empty() && bars.back().Date() >= from.Date(); bars.pop_back()) {
        if (bars.back().Date() <= to.Date() && BreaksOut(bars, parameters))
            return true;
    }
    return false;
}
