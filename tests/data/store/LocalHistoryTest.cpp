/*
 * Compares what the program reads from its history files with what the made-up market says had
 * happened. The fixture holds the written files and a second copy of the market that made them,
 * and both sides are matched day by day from the newest backwards, as the files may hold less
 * history. Bars, prices adjusted for events and order flow are checked in turn. Each test also
 * counts its comparisons, because the loops skip a good deal and could otherwise pass without
 * having compared anything.
 */
#include "data/store/history/ExdayStore.h"
#include "quotehost/MarketFiles.h"
#include "tests/MadeMarket.h"
#include "tests/data/store/SmallMarket.h"

#include <numeric>

// The files of the made-up market, read by the program itself, tell what the market knows.

namespace
{

class DaysOnDisk : public testing::Test
{
protected:
    // What traded, as bars are written.
    std::vector<DayBar> KnownDays(const Instrument& instrument) const
    {
        std::vector<DayBar> days = Known(instrument).bars;
        // Days without volume have no bar on disk and would shift the match between both sides. An
        // index is exempt, since zero volume doesn't mean that it stood still.
        std::erase_if(days, [&](const DayBar& day) { return day.volume == 0 && !instrument.IsIndex(); });
        return days;
    }
    History Known(const Instrument& instrument) const { return market.HistoryOf(instrument, market.Calendar().DayOf(MadeMarketDate)); }
    int DateOf(int day) const { return market.Calendar().DateOf(day); }

    static const CodeRecord* Find(const Instrument& instrument) { return g_stockTable->FindCodeRecord(instrument.code, instrument.market); }
    static std::vector<DayRecord> Read(const Instrument& instrument, int period, int maximum = 10000)
    {
        return g_stockTable->ReadDataFile(Find(instrument), maximum, period);
    }

    CMadeMarket folder;
    // Seed, size and date have to agree with those behind the files, or every price differs.
    const CMarket market { { .seed = 3, .isSmall = true, .date = MadeMarketDate } }; // the same one
};

} // namespace

TEST_F(DaysOnDisk, BarsOfEveryInstrumentComeBack)
{
    int compared = 0;
    for (const Instrument& instrument : market.All()) {
        if (instrument.IsExtended())
            continue;
        const std::vector<DayBar> known = KnownDays(instrument);
        const std::vector<DayRecord> days = Read(instrument, PeriodDay);
        // Fewer days on disk are fine, more are not; this also keeps the index from the end below
        // within the known days.
        ASSERT_LE(days.size(), known.size()) << instrument.code;
        // Counts from the newest day, 1 being the last on both sides, so a shorter file needs no
        // offset.
        for (size_t i = 1; i <= days.size(); ++i) {
            const DayRecord& day = days[days.size() - i];
            const DayBar& expected = known[known.size() - i];
            ASSERT_EQ(day.date, DateOf(expected.day)) << instrument.code;
            // The market counts prices in whole steps. Dividing as floats in the same way gives
            // the very same value, so the comparison can be exact.
            for (auto [price, steps] : { std::pair<float, int> { day.open, expected.open }, { day.high, expected.high },
                     { day.low, expected.low }, { day.close, expected.close } })
                ASSERT_EQ(price, static_cast<float>(steps) / static_cast<float>(instrument.divisor)) << instrument.code << " " << day.date;
            ++compared;
        }

        // The hours of the newest day make up the day.
        const std::vector<DayRecord> hours = Read(instrument, Period60Minutes, 4);
        // Without hours or days there is nothing to add up, and for an index the sums aren't
        // compared.
        if (hours.empty() || days.empty() || instrument.IsIndex())
            continue;
        // Sums in 64 bits, as the volumes of several hours together may exceed 32.
        const std::uint64_t volume = std::accumulate(
            hours.begin(), hours.end(), std::uint64_t { 0 }, [](std::uint64_t sum, const DayRecord& hour) { return sum + hour.volume; });
        EXPECT_EQ(volume, days.back().volume) << instrument.code;
        EXPECT_EQ(hours.back().close, days.back().close) << instrument.code;
        // The first of the four hours must fall on the newest day; otherwise the sum would mix two
        // days.
        EXPECT_EQ(MinuteDateToInt(hours.front().dateWord), days.back().date) << instrument.code;
    }
    EXPECT_GT(compared, 20000);
}

// The close before an event, brought forward over it, is the price that the exchange counted from on that day.
TEST_F(DaysOnDisk, AdjustedClosesMeetTheReferencePrices)
{
    int met = 0;
    for (const Instrument& instrument : market.All()) {
        if (instrument.IsExtended())
            continue;
        const std::vector<DayBar> known = KnownDays(instrument);
        const std::vector<DayRecord> days = Read(instrument, PeriodDay);
        for (const GbbqRecord& change : g_stockTable->GetCapitalChanges(Find(instrument))) {
            // Finds the first traded day on or after the event, so a share suspended on that date
            // is judged by the day it returned.
            const auto day = std::lower_bound(
                days.begin(), days.end(), int { change.date }, [](const DayRecord& bar, int date) { return bar.date < date; });
            // An event before the first bar has no earlier close to adjust, and one after the last
            // has no day to compare with.
            if (change.category != GbbqExRights || day == days.begin() || day == days.end())
                continue;
            // The distance from the end is the same on both sides: for the newest day it is 1 and
            // gives the last known one.
            const DayBar& expected = known[known.size() - static_cast<size_t>(days.end() - day)];

            // GetHistory changes the bars in place, so each event starts from a fresh copy.
            std::vector<DayRecord> adjusted = days;
            g_state.adjustment = { .mode = 3, .startDate = change.date }; // without the events that followed
            g_stockTable->GetHistory(Find(instrument), adjusted, 0, static_cast<int>(days.size()) - 1, AdjustForward, PeriodDay);
            // The reference price is rounded to a whole step, so the unrounded result may be half
            // a step off, 0.005 with a divisor of 100; the extra thousandth of a step allows for
            // floating point.
            EXPECT_NEAR(adjusted[static_cast<size_t>(day - days.begin()) - 1].close,
                static_cast<double>(expected.reference) / instrument.divisor, 0.501 / instrument.divisor)
                << instrument.code << " " << change.date;
            ++met;
        }
    }
    EXPECT_GT(met, 20);
}

TEST_F(DaysOnDisk, OrderFlowOfEveryDayComesBack)
{
    const CTradingDay today(market, market.Calendar().DayOf(MadeMarketDate));
    ASSERT_TRUE(files::Replace(g_strHistoryPath + "sh\\eday\\shexday.pkg", CMarketFiles(today).FlowPackage(Shanghai, 30)));
    // Created after the package has been written, so that the store finds it under the history
    // path.
    g_exdayStore = std::make_unique<CExdayStore>(g_strHistoryPath);
    int compared = 0;
    for (const Instrument& instrument : market.All()) {
        if (instrument.kind != InstrumentKind::Share || instrument.market != Shanghai)
            continue;
        const std::vector<DayBar> known = KnownDays(instrument);
        std::vector<DayStatRecord> days = g_stockTable->GetDayStats(Find(instrument), 20);
        // The flow has a row for today even if the share stood still, while the known bars end
        // earlier. Dropping it brings both ends to the same day.
        if (!known.empty() && known.back().day != market.Calendar().DayOf(MadeMarketDate))
            days.pop_back(); // today's row of a share that doesn't trade
        for (size_t i = 1; i <= days.size(); ++i) {
            // Uses at(), so more rows than known days fail with an exception instead of reading
            // outside.
            const DayBar& expected = known.at(known.size() - i);
            ASSERT_EQ(days[days.size() - i].date, DateOf(expected.day)) << instrument.code;
            // The made-up market derives this amount from the volume by the factor 1.7, so the
            // value proves that the row belongs to this share and day.
            EXPECT_FLOAT_EQ(days[days.size() - i].amounts[0], static_cast<float>(expected.volume * 1.7)) << instrument.code;
            ++compared;
        }
    }
    // The store is global and would otherwise outlive the fixture's folder.
    g_exdayStore.reset();
    EXPECT_GT(compared, 500);
}
