#pragma once

// The made-up market: what trades, and the walk that each price takes from the calendar's first day on. Nothing is
// stored; the same settings give the same figures whenever and wherever they are asked for.

#include "quotehost/Instruments.h"
#include "quotehost/TradingCalendar.h"

#include <span>
#include <string_view>
#include <unordered_map>

struct MarketSettings
{
    std::uint64_t seed = 1;
    bool isSmall = false;
    int date = 0; // yyyymmdd that the market is looked at; the month contracts of that day exist
};

// One day of one instrument. Prices are whole steps (Instrument::divisor), volumes lots, amounts money.
struct DayBar
{
    int day = 0;
    int reference = 0; // the close before, after dividends and rights
    int open = 0;
    int high = 0;
    int low = 0;
    int close = 0;
    std::uint32_t volume = 0; // 0: did not trade; all prices are the reference then
    std::uint16_t rising = 0; // indexes: members
    std::uint16_t falling = 0;
    double amount = 0;
    float totalShares = 0; // in units of 10,000
    float floatShares = 0;
    int openInterest = 0; // futures
    int interestBefore = 0;
    int highest = 0; // a warrant's price limits: they depend on its share
    int lowest = 0;

    double Average() const { return (open + high + low + close) / 4.0; } // the price at which the amount is reckoned
    double WorthOf(const Instrument& instrument) const;                  // the amount
};

// Fewer trades than these show a single price all day.
constexpr std::uint32_t LeastVolumeOfRange = 8;

struct CapitalChange
{
    int day;
    std::uint8_t category; // as in the capital-change file
    float values[4];
};

// What a warrant can be exercised for. Dividends and new shares of the underlying change it.
struct WarrantTerms
{
    explicit WarrantTerms(const Instrument& warrant); // on the day of its listing

    double strike;
    double ratio; // units of the underlying for one warrant
    bool isPut;
    double timeValue; // at the strike, as a part of it

    double WorthAt(double underlyingPrice) const;
    double ToldRatio() const;                                  // as the reference data have it
    void Adjust(const DayBar& yesterday, const DayBar& today); // of the underlying
};

struct History
{
    std::vector<DayBar> bars; // every trading day since the listing
    std::vector<CapitalChange> changes;
    std::vector<CapitalChange> announced; // dividends of the next days
};

// Days after its listing from which a share counts in indexes.
constexpr int FirstIndexedDay = 11;

class CMarket
{
public:
    explicit CMarket(const MarketSettings& settings);

    const MarketSettings& Settings() const { return m_settings; }
    const CTradingCalendar& Calendar() const { return m_calendar; }
    std::span<const Instrument> All() const { return m_all; }
    const Instrument* Find(int market, std::string_view code) const;
    bool IsListed(const Instrument& instrument, int day) const { return instrument.listedDay <= day; }

    // Up to and with this day.
    History HistoryOf(const Instrument& instrument, int lastDay) const;
    // Members of an index; empty for one that has a walk of its own.
    std::vector<int> MembersOf(const Instrument& index) const;

    // How far the market as a whole has moved by a part of the day: the shape that all prices share. Starts and ends at 0.
    std::span<const float> ShapeOf(int day) const { return { m_shapes.data() + static_cast<size_t>(day) * ShapePoints, ShapePoints }; }
    static constexpr int ShapePoints = 241;
    // What is left of it in an index: large companies are calmer, and their own highs and lows hold them back.
    static constexpr double ShapeOfIndexes = 0.8;

    // Largest and smallest price of a share's day, in steps.
    static int LimitOf(const Instrument& instrument, int reference, bool up);
    // The same for a day of any instrument with limits: a share's first one has wider ones.
    static int LimitOn(const Instrument& instrument, const DayBar& bar, bool up);

    WarrantTerms TermsOf(const Instrument& warrant, int day) const;

private:
    struct IndexDay;
    // How far the market went above and below its open and close, as parts of its level.
    struct Shadows
    {
        float upper = 0;
        float lower = 0;
    };

    void MakeFactors();
    void MakeIndexes();
    History WalkShare(const Instrument& instrument, int lastDay) const;
    std::vector<CapitalChange> Announced(const Instrument& instrument, int payDay, int today) const;
    History WalkIndex(const Instrument& instrument, int lastDay) const;
    History FollowContract(const Instrument& instrument, int lastDay) const;
    History FollowUnderlying(const Instrument& warrant, int lastDay) const;
    void SetFirstTerms(Instrument& warrant) const;

    MarketSettings m_settings;
    CTradingCalendar m_calendar;
    std::vector<Instrument> m_all;
    std::unordered_map<std::string, int> m_byKey;

    std::vector<float> m_market;  // return of each day
    std::vector<float> m_sectors; // of each industry and day
    std::vector<float> m_mood;    // how busy a day is
    std::vector<float> m_shapes;
    std::vector<Shadows> m_shadows;

    std::vector<int> m_indexSlot; // by instrument number; -1 for no index with members
    std::vector<std::vector<int>> m_members;
    std::vector<std::vector<DayBar>> m_indexBars;
};
