#pragma once

// One trading day of the whole market, and what shows at any second of it. Quote files and every reply of the host are
// made from these quotes.

#include "data/records/Records.h"
#include "quotehost/DayPath.h"

#include <memory>
#include <optional>
#include <unordered_map>

constexpr int DepthLevels = 10;

// The order book at one moment, best prices first; a price of 0 is an empty level.
struct Book
{
    int bid[DepthLevels] = {};
    int ask[DepthLevels] = {};
    std::uint32_t bidVolume[DepthLevels] = {};
    std::uint32_t askVolume[DepthLevels] = {};
    std::int64_t allBids = 0; // with those that wait further off
    std::int64_t allAsks = 0;
};

// All that has happened until a second of the day.
struct Moment : Turnover
{
    int minute = 0; // trading minutes begun, the running one included
    int last = 0;   // prices are 0 before the first trade
    int open = 0;
    int high = 0;
    int low = 0;
    int change = 0;                      // by the last trade
    Trade trade { .side = SideAuction }; // the last one
    int second = 0;                      // of the last change
};

// The newest value of an open fund, and the one before it.
struct PublishedValue
{
    int day;
    int value;
    int before;
};

class CInstrumentDay
{
public:
    CInstrumentDay(const CMarket& market, const Instrument& instrument, int day);

    const Instrument& Of() const { return *m_instrument; }
    const DayBar& Bar() const { return m_path.Bar(); }
    double FloatShares() const { return Of().IsBond() ? 0 : Bar().floatShares; } // as terminals know them: bonds have none
    const CDayPath& Path() const { return m_path; }
    std::int32_t MinuteVolume() const { return m_minuteVolume; }    // average of the last days, counted as in quotes
    std::span<const DayBar> PastDays() const { return m_pastDays; } // the last few, oldest first
    std::int16_t ChangeCount() const { return m_changeCount; }      // of the capital, known on this day
    double YearHigh() const { return m_yearHigh; }                  // without the day itself, of which only the beginning may be known
    double YearLow() const { return m_yearLow; }

    Moment At(int second) const;
    int LastAt(int second) const;          // to the minute; the reference before the first trade
    Turnover TurnoverAt(int second) const; // to the minute
    double AmountAt(int second) const { return TurnoverAt(second).amount; }
    // The lots that buyers and sellers took until then, each times how far the price had risen when its minute began.
    struct Rises
    {
        double bought = 0;
        double sold = 0;
    };
    Rises RisesAt(int second, const Turnover& until) const;
    // The minutes begun until a second; the running one holds what was traded so far.
    std::vector<MinuteBar> MinutesAt(int second) const;
    std::vector<Trade> TradesAt(int second) const; // of the whole day until then, oldest first
    Book BookAt(int second, const Moment& moment) const;
    PublishedValue PublishedAt(int second) const;

private:
    struct Total : Turnover
    {
        int high = 0;
        int low = 0;
        Rises rises;
    };

    DayBar Recall(const CMarket& market, int day);
    Book AuctionBookAt(int second) const;

    const Instrument* m_instrument;
    std::int32_t m_minuteVolume = 0;
    std::vector<DayBar> m_pastDays;
    std::int16_t m_changeCount = 0;
    double m_yearHigh = 0;
    double m_yearLow = 0;
    CDayPath m_path;             // after what Recall fills
    std::vector<Total> m_totals; // at the end of each minute
};

class CTradingDay
{
public:
    CTradingDay(const CMarket& market, int day) : CTradingDay(market, day, day) {}
    // Where trade runs past midnight, the day that began on the evening before lasts until the next evening.
    CTradingDay(const CMarket& market, int day, int dayOfNight);

    const CMarket& Market() const { return *m_market; }
    int Day() const { return m_day; }
    int DayOfNight() const { return m_dayOfNight; }
    int Date() const { return m_market->Calendar().DateOf(m_day); }
    int DateOf(const CInstrumentDay& day) const { return m_market->Calendar().DateOf(day.Bar().day); }

    // Listed instruments in the order of the code lists: Shenzhen, Shanghai, extended markets.
    std::span<const std::unique_ptr<CInstrumentDay>> All() const { return m_days; }
    std::span<const std::unique_ptr<CInstrumentDay>> Market(int market) const; // 0, 1; 2 all extended ones
    const CInstrumentDay* Find(int market, std::string_view code) const;
    const CInstrumentDay* Find(int number) const { return m_byNumber[static_cast<size_t>(number)]; }

    std::vector<const CInstrumentDay*> MembersOf(const Instrument& index) const; // that count: a new share joins some days later

    QuoteRecord QuoteAt(const CInstrumentDay& day, int second) const;
    QuoteDepthRecord DepthAt(const CInstrumentDay& day, int second) const;
    DsQuoteExtraRecord ExtraAt(const CInstrumentDay& day, int second) const;
    // Rise to the last price over so many minutes, in per cent; nothing before there is one.
    std::optional<float> SpeedAt(const CInstrumentDay& day, int second, int minutes, float last) const;

    std::string NameOf(const Instrument& instrument) const; // "N" in front on the first day

private:
    void ShowIndex(const CInstrumentDay& day, int second, QuoteRecord& quote) const;
    void ShowMarketBooks(int second, QuoteRecord& quote) const;
    void ShowMarketAmounts(int market, int second, QuoteRecord& quote) const;

    const CMarket* m_market;
    int m_day;
    int m_dayOfNight;
    std::vector<std::unique_ptr<CInstrumentDay>> m_days;
    std::vector<const CInstrumentDay*> m_byNumber;
    size_t m_ends[3] = {};
};

constexpr int SecondOf(int hour, int minute, int second = 0) { return (hour * 60 + minute) * 60 + second; }
// From here on markets that trade past midnight show their new day.
constexpr int NightBegins = SecondOf(20, 45);
constexpr int SecondsOfClock = 24 * 3600;
constexpr int EndOfDay = SecondsOfClock - 1;
constexpr int EndOfAnyDay = 2 * SecondsOfClock - 1; // also of one that runs past midnight
