#include "data/store/BarAdjustment.h"
#include "data/store/BarFiles.h"
#include "data/store/GlobalState.h"
#include "data/store/StockTable.h"
#include "data/store/TradingTime.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "tests/TemporaryFolder.h"

#include <benchmark/benchmark.h>

// What a chart costs when the next instrument is opened: 5,000 day bars.

namespace
{

constexpr int DayCount = 5000;

std::vector<DayRecord> MakeBars()
{
    std::vector<DayRecord> bars;
    for (int date = 19930104; bars.size() < DayCount; date = NextWorkdayDate(date))
    {
        DayRecord& bar = bars.emplace_back();
        bar.date = date;
        bar.open = bar.high = bar.low = bar.close = 10 + static_cast<float>(bars.size() % 100) / 100;
        bar.volume = 100000;
        bar.amount = 1e6f;
    }
    return bars;
}

// A day file of one instrument, and the table that reads it.
class CHistory
{
public:
    CHistory()
    {
        SetFolders(m_folder / "install\\", m_folder / "user\\");
        g_state.isTableStale = true;
        text::SetField(m_record.code, "000001");
        WriteDayFile(&m_record, MakeBars());
    }

    const CodeRecord* Record() const { return &m_record; }
    std::string Path() const { return GetDayFileName(Shenzhen, "000001"); }
    CStockTable table;

private:
    CTemporaryFolder m_folder;
    CodeRecord m_record {};
};

CHistory& History()
{
    static CHistory history;
    return history;
}

} // namespace

static void ReadWholeFile(benchmark::State& state)
{
    const std::string path = History().Path();
    for (auto _ : state)
        benchmark::DoNotOptimize(files::Read(path));
}
BENCHMARK(ReadWholeFile);

static void ReadDayBars(benchmark::State& state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(History().table.ReadDataFile(History().Record(), DayCount, PeriodDay));
}
BENCHMARK(ReadDayBars);

static void ReadWeekBars(benchmark::State& state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(History().table.ReadDataFile(History().Record(), DayCount / 5, PeriodWeek));
}
BENCHMARK(ReadWeekBars);

// An event a year, as most shares have them.
static void AdjustDayBars(benchmark::State& state)
{
    std::vector<GbbqRecord> events;
    for (int year = 1993; year < 2013; ++year)
    {
        GbbqRecord& event = events.emplace_back(GbbqRecord {});
        event.date = year * 10000 + 615;
        event.category = GbbqExRights;
        event.dividend = 1;
        event.bonusShares = 1;
    }
    const std::vector<DayRecord> bars = MakeBars();
    std::vector<DayRecord> adjusted = bars;
    for (auto _ : state)
    {
        adjusted = bars;
        AdjustDaySeries({ adjusted, 0, DayCount - 1 }, events, static_cast<int>(state.range(0)), PeriodDay, {});
        benchmark::DoNotOptimize(adjusted.data());
    }
}
BENCHMARK(AdjustDayBars)->ArgName("type")->Arg(AdjustForward)->Arg(AdjustBackward);
