/*
 * Measures how long a stock table takes to read day bars and how long their adjustment for events
 * takes, against a plain read of the same file or a fixed limit. CHistory sets up temporary
 * folders, writes a made day file there and owns the table that reads it back. The lambdas in main
 * wrap one piece of work each; the report runs them and its result becomes the exit code.
 */
#include "bench/Compare.h"
#include "data/store/history/BarAdjustment.h"
#include "data/store/history/BarFiles.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "tests/TemporaryFolder.h"

// What a chart costs when the next instrument is opened: 5,000 day bars.

namespace
{

constexpr int DayCount = 5000;

std::vector<DayRecord> MakeBars()
{
    std::vector<DayRecord> bars;
    for (int date = 19930104; bars.size() < DayCount; date = NextWorkdayDate(date)) {
        DayRecord& bar = bars.emplace_back();
        bar.date = date;
        // size() already counts the new bar: the first one gets 10.01, the 99th 10.99 and the
        // 100th 10.00 again.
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

// An event a year, as most shares have them.
std::vector<GbbqRecord> MakeEvents()
{
    std::vector<GbbqRecord> events;
    for (int year = 1993; year < 2013; ++year) {
        GbbqRecord& event = events.emplace_back(GbbqRecord {});
        // 1993 gives 19930615; the 20 events come out in ascending order of date.
        event.date = year * 10000 + 615;
        event.category = GbbqExRights;
        event.dividend = 1;
        event.bonusShares = 1;
    }
    return events;
}

} // namespace

int main()
{
    CHistory history;
    const std::string path = history.Path();
    const auto readFile = [&] { bench::Keep(files::Read(path)); };
    // Period and count are captured by value, because the returned lambda outlives this call.
    const auto readBars = [&](int period, int count) {
        return [&history, period, count] { bench::Keep(history.table.ReadDataFile(history.Record(), count, period)); };
    };

    const std::vector<GbbqRecord> events = MakeEvents();
    const std::vector<DayRecord> bars = MakeBars();
    std::vector<DayRecord> adjusted;
    const auto adjust = [&](int type) {
        return [&, type] {
            // Each run starts from the raw bars again, so that one adjustment is not laid over
            // another. The copy is part of the measured time.
            adjusted = bars;
            AdjustDaySeries({ adjusted, 0, DayCount - 1 }, events, type, PeriodDay, {});
            bench::Keep(adjusted.data());
        };
    };

    bench::CReport report;
    report.Compare("5,000 day bars, to reading the file", 2, readBars(PeriodDay, DayCount), readFile);
    // 5,000 / 5 gives 1,000 weeks, so both sides cover the same days.
    report.Compare("1,000 weeks, to reading the days", 6, readBars(PeriodWeek, DayCount / 5), readBars(PeriodDay, DayCount));
    report.Costs("forward adjustment of 5,000 bars", 100000, adjust(AdjustForward));
    report.Costs("backward adjustment of 5,000 bars", 100000, adjust(AdjustBackward));
    return report.Result();
}
