#include "data/store/reference/HqCacheStore.h"

#include "data/records/ExtendedMarkets.h"
#include "data/store/history/BarAdjustment.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/table/TradingTime.h"

// The start date belongs to charts that are adjusted to a date. Reports, exports and screenings ask for plain forward prices,
// whatever the charts are set to: those know every event.
static AdjustOptions OptionsOf(int type)
{
    AdjustOptions options = g_state.adjustment;
    if (type == AdjustForward || type == AdjustBackward)
        options.mode = type;
    return options;
}

void CHqCacheStore::AdjustMinuteBars(const CodeRecord* record, std::span<DayRecord> bars, int first, int last, int type, int yearsBack)
{
    AdjustMinuteSeries({ bars, first, last }, CapitalChangesOf(record), type, GetMarketToday() / 10000 - yearsBack, OptionsOf(type));
}

void CHqCacheStore::AdjustDayBars(const CodeRecord* record, std::span<DayRecord> bars, int first, int last, int type, int period)
{
    AdjustDaySeries({ bars, first, last }, CapitalChangesOf(record), type, period, OptionsOf(type));
}

void CHqCacheStore::AdjustHkBars(const CodeRecord* record, std::span<DayRecord> bars, int first, int last, int type, int period)
{
    if (record && record->kind == HongKongClass && g_UserRights.hongKong)
        AdjustHkSeries({ bars, first, last }, SideEventsOf(record, HongKongEvent), type, period);
}

void CHqCacheStore::AdjustClass89Bars(const CodeRecord* record, std::span<DayRecord> bars, int first, int last, int type, int period)
{
    if (record && (record->kind == OpenFundClass || record->kind == MoneyFundClass))
        AdjustFundSeries({ bars, first, last }, SideEventsOf(record, FundEvent), type, period);
}
