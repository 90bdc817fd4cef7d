#include "data/pages/ChartStates.h"

#include "data/store/settings/SettingsFile.h"
#include "data/store/history/BarAdjustment.h"
#include "data/store/table/CodeGroups.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/SettingsTable.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"

#include <algorithm>
#include <cstring>

ChartStates g_charts;

// The third way that the user may choose works up to his date or from it on.
int GetAdjustType()
{
    const int mode = g_state.adjustment.mode;
    return mode == AdjustForwardToDate && g_charts.isBackwardFromDate ? int { AdjustBackwardFromDate } : mode;
}

// The later day keeps the prices of its trades: the earlier one gets those that the adjustment makes equal to its own. All prices of a
// day move along one line, so that two of them tell it.
AdjustedPrices GetAdjustedPrices(const CodeRecord* code, int date, int laterDate)
{
    constexpr float sample = 1000;
    if (GetAdjustType() == 0 || date >= laterDate)
        return {};
    DayRecord days[2] {};
    days[0].date = date;
    days[1].date = laterDate;
    days[0].close = days[1].close = sample;
    g_stockTable->GetHistory(code, days, 0, 1, GetAdjustType(), PeriodDay);
    const double earlierRange = double { days[0].close } - days[0].open, laterRange = double { days[1].close } - days[1].open;
    return { earlierRange / laterRange, (double { days[0].open } - days[1].open) * sample / laterRange };
}

static const bool isKept = AddSettings({
    { "MultiDay", &g_charts.today.isOn },
    { "MultiDayNum", &g_charts.today.days, 1, 9 },
    { "HisMultiDay", &g_charts.past.isOn },
    { "HisMultiDayNum", &g_charts.past.days, 1, 9 },
    { "ZstMainIndex", &g_charts.mainIndicator, 0, 13 },
    { "ZstHasMainIndex", &g_charts.hasMainIndicator },
    { "ZstIndex", &g_charts.paneIndicator, 0, 13 },
    { "CusWebPagShowColor", &g_charts.linkStyle, 0, 5 },
    { "HasTLLine", &g_charts.spread.hasBand, 0, 1, Outside::Default, "TL" },
    { "UPTLSpan", &g_charts.spread.above, 0, 100000, Outside::Default, "TL" },
    { "DownTLSpan", &g_charts.spread.below, 0, 100000, Outside::Default, "TL" },
    { "TLGraphType", &g_charts.spread.isRatio, 0, 1, Outside::Default, "TL" },

    { "AutoOverlay", &g_charts.autoOverlays, 0, OverlayMarketIndex | OverlayUnderlying | OverlayIndustryIndex },
    { "QJSubType", &g_charts.isBackwardFromDate },
    { "FxtHasMainIndex", &g_charts.hasKlineIndicator },
    { "FxtShowNum", &g_charts.barCount, 20, 2800 },
    { "FxtStyle", &g_charts.klineStyle, 0, 2 },
    { "FxtAxis", &g_charts.klineAxis, 0, 5 },
    { "TokenShow1", &g_charts.tokens[0], 0, 1, Outside::Default, "TokenShow" },
    { "TokenShow2", &g_charts.tokens[1], 0, 1, Outside::Default, "TokenShow" },
    { "TokenShow3", &g_charts.tokens[2], 0, 1, Outside::Default, "TokenShow" },
    { "TokenShow4", &g_charts.tokens[3], 0, 1, Outside::Default, "TokenShow" },
    { "TokenShow5", &g_charts.tokens[4], 0, 1, Outside::Default, "TokenShow" },
    { "TokenShow6", &g_charts.tokens[5], 0, 1, Outside::Default, "TokenShow" },
    { "TokenShow7", &g_charts.tokens[6], 0, 1, Outside::Default, "TokenShow" },
    { "TokenShow8", &g_charts.tokens[7], 0, 1, Outside::Default, "TokenShow" },
    { "TokenShow9", &g_charts.tokens[8], 0, 1, Outside::Default, "TokenShow" },
    { "TokenShow10", &g_charts.tokens[9], 0, 1, Outside::Default, "TokenShow" },
    { "TokenShow11", &g_charts.tokens[10], 0, 1, Outside::Default, "TokenShow" },
});

KlineOverlays OverlayMemory;

namespace
{

constexpr int groups = 12, panes = 12, mostPanes = 10, splitRows = 16;

struct [[gnu::packed]] StoredGroup
{
    char paneNames[panes][14];
    std::int16_t paneCount;
    char tradeSystem[14];
    char colorKlines[14];
    char extra[panes][100];
};

// user_fx.dat
struct [[gnu::packed]] StoredCharts
{
    StoredGroup groups[::groups];
    float paneShares[144]; // rows of 1, 2, 3 ... lower ends; all zero: none
};
static_assert(sizeof(StoredCharts) == 12 * 1398 + 576);

// overlap.dat
struct [[gnu::packed]] StoredOverlays
{
    std::uint8_t isOff;
    std::int16_t axisMode;
    std::int16_t count;
    std::int16_t markets[3];
    char codes[3][7];
    char reserved[866];
};
static_assert(sizeof(StoredOverlays) == 898);

std::string ChartFile() { return g_strUserPath + "user_fx.dat"; }
std::string OverlayFile() { return g_strUserPath + "overlap.dat"; }

template <size_t Size>
std::string Ended(const char (&field)[Size])
{
    return std::string(text::Field(field, Size - 1));
}

bool IsSoundGroup(const StoredGroup& group)
{
    const auto isName = [](const auto& field) { return userfiles::IsName(Ended(field)); };
    return group.paneCount >= 1 && group.paneCount <= mostPanes && std::ranges::all_of(group.paneNames, isName)
        && std::ranges::all_of(group.extra, isName) && isName(group.tradeSystem) && isName(group.colorKlines);
}

bool AreSoundCharts(const StoredCharts& charts) { return std::ranges::all_of(charts.groups, IsSoundGroup); }

bool AreSoundOverlays(const StoredOverlays& overlays)
{
    return overlays.count >= 0 && overlays.count <= 3 && overlays.axisMode >= 0 && overlays.axisMode <= 5;
}

IndicatorGroup FromStored(const StoredGroup& stored)
{
    IndicatorGroup group;
    for (size_t i = 0; i < panes; ++i) {
        group.paneNames[i] = Ended(stored.paneNames[i]);
        group.extra[i] = Ended(stored.extra[i]);
    }
    group.paneCount = stored.paneCount;
    group.tradeSystem = Ended(stored.tradeSystem);
    group.colorKlines = Ended(stored.colorKlines);
    return group;
}

StoredGroup ToStored(const IndicatorGroup& group)
{
    StoredGroup stored {};
    for (size_t i = 0; i < panes; ++i) {
        text::SetField(stored.paneNames[i], group.paneNames[i]);
        text::SetField(stored.extra[i], group.extra[i]);
    }
    stored.paneCount = static_cast<std::int16_t>(std::clamp(group.paneCount, 1, mostPanes));
    text::SetField(stored.tradeSystem, group.tradeSystem);
    text::SetField(stored.colorKlines, group.colorKlines);
    return stored;
}

// Row by row each end below the one before, the last one at the bottom; anything else counts as none.
std::vector<std::vector<float>> SharesFrom(const float* stored)
{
    std::vector<std::vector<float>> shares(splitRows + 1);
    for (size_t count = 1; count <= splitRows; ++count) {
        float before = 0;
        for (size_t i = 0; i < count; ++i) {
            const float end = *stored++;
            if (!(end > before) || !(end <= 1.0001f))
                return {};
            shares[count].push_back(before = end);
        }
    }
    return shares;
}

} // namespace

void ReadChartStates()
{
    g_charts.klineDrawing = std::clamp<int>(g_settings.mainIndicator, CandleDrawing, TowerDrawing);
    if (const auto stored = userfiles::ReadRecord(ChartFile(), AreSoundCharts)) {
        std::ranges::transform(stored->groups, g_charts.indicators.begin(), FromStored);
        float shares[sizeof stored->paneShares / sizeof(float)];
        std::memcpy(shares, stored->paneShares, sizeof shares);
        g_charts.paneShares = SharesFrom(shares);
    }
    if (const auto stored = userfiles::ReadRecord(OverlayFile(), AreSoundOverlays)) {
        OverlayMemory = { false, stored->axisMode, {} };
        for (int i = 0; i < stored->count; ++i) {
            const std::string code = Ended(stored->codes[i]);
            if ((stored->markets[i] == 0 || stored->markets[i] == 1) && !code.empty())
                OverlayMemory.codes.push_back({ stored->markets[i], code });
        }
    }
}

bool WriteChartStates()
{
    g_settings.mainIndicator = g_charts.klineDrawing;
    StoredCharts charts {};
    std::ranges::transform(g_charts.indicators, charts.groups, ToStored);
    std::vector<float> shares;
    for (const std::vector<float>& row : g_charts.paneShares)
        shares.insert(shares.end(), row.begin(), row.end());
    shares.resize(std::size(charts.paneShares));
    std::memcpy(charts.paneShares, shares.data(), sizeof charts.paneShares);
    const bool isWritten = userfiles::WriteRecord(ChartFile(), charts);

    StoredOverlays overlays {};
    overlays.axisMode = static_cast<std::int16_t>(OverlayMemory.axisMode);
    for (const InstrumentId& one : OverlayMemory.codes) {
        if (overlays.count == 3)
            break;
        overlays.markets[overlays.count] = static_cast<std::int16_t>(one.market);
        text::SetField(overlays.codes[overlays.count++], one.code);
    }
    return isWritten & userfiles::WriteRecord(OverlayFile(), overlays);
}

bool IsArbitrageCode(int index)
{
    constexpr int wholeContext = 2;
    constexpr int futuresGroup = 5;
    return g_state.hasSpreadTrading == wholeContext && GetCodeGroupForTabs(index) == futuresGroup;
}

static const SettingsFile chartFiles(ReadChartStates, WriteChartStates);
