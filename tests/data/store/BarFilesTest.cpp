/*
 * Checks how daily and minute bars are stored on disk and read back: the day files, the block-wise
 * cache of received days, and the date up to which local history counts as present. Each test
 * first sets up a CSmallMarket, then writes through the storage functions and looks at what
 * reading returns. Cache blocks are numbered from the newest, so block 1 has to be there before
 * block 2. With writeDayFiles set, cached bars also pass on to the day file, except for the bar of
 * the running day. The last test follows a download in which the reference index is written ahead
 * of the other instruments.
 */
#include "data/store/LifeStep.h"
#include "tests/FullDisk.h"
#include "tests/data/store/SmallMarket.h"

namespace
{

// Dates are taken as given, in any order and even where no calendar has them, because some tests
// need such input.
std::vector<DayRecord> BarsOf(std::initializer_list<int> dates, float price)
{
    std::vector<DayRecord> bars;
    for (int date : dates)
        bars.push_back(CSmallMarket::Bar(date, price));
    return bars;
}

std::vector<DayRecord> ReadBack(const char* code, int market = Shenzhen)
{
    return g_stockTable->ReadDataFile(g_stockTable->FindCodeRecord(code, market), 1000, PeriodDay);
}

} // namespace

TEST(BarFiles, NewBarsReplaceTheirDays)
{
    // The file holds 4 and 5 January at 10 and the added bars cost 20, so the first close tells
    // which side won.
    const struct
    {
        std::vector<int> added;
        std::vector<int> dates;
        float firstClose; // of the added ones where they replace
    } cases[] = {
        { { 20120106, 20120109 }, { 20120104, 20120105, 20120106, 20120109 }, 10 },
        { { 20120104, 20120105, 20120106 }, { 20120104, 20120105, 20120106 }, 20 },
        { { 20120104 }, { 20120104, 20120105 }, 20 },
        { { 20120105, 20120106 }, { 20120104, 20120105, 20120106 }, 10 },
        { { 20111230 }, { 20111230, 20120104, 20120105 }, 20 },
        { { 20120106, 20111230 }, { 20111230, 20120106 }, 20 }, // out of order, around the stored ones
        { { 0, 20121399 }, { 20120104, 20120105 }, 10 },        // no dates
    };
    for (const auto& one : cases) {
        // A fresh market for each case, so that bars added by one don't show up in the next.
        CSmallMarket market;
        const CodeRecord* record = g_stockTable->FindCodeRecord("000001", Shenzhen);
        ASSERT_TRUE(WriteDayFile(record, BarsOf({ 20120104, 20120105 }, 10)));
        std::vector<DayRecord> added;
        for (int date : one.added)
            added.push_back(CSmallMarket::Bar(date, 20));
        // Added bars replace the whole span from their earliest to their latest day, not just
        // equal dates: 30 December and 6 January together remove 4 and 5 January. Bars without a
        // real date are skipped, and the call still succeeds.
        EXPECT_TRUE(WriteDayFile(record, added));
        const auto bars = ReadBack("000001");
        EXPECT_EQ(DatesOf(bars), one.dates);
        EXPECT_EQ(bars[0].close, one.firstClose);
    }
}

// One chart would otherwise be busy with the days between them for ever.
TEST(BarFiles, DaysThatNoCalendarHasAreNotRead)
{
    const CSmallMarket market;
    // Month 13 and 31 February. The rows go to the file directly, since WriteDayFile would leave
    // such dates out.
    const std::vector<DayRecord> damaged = BarsOf({ 20120104, 20120105, 20121399, 20120231 }, 10);
    files::CreateFolder(g_strHistoryPath + "sz\\lday");
    files::Replace(
        GetDayFileName(Shenzhen, "000001"), { reinterpret_cast<const char*>(damaged.data()), damaged.size() * sizeof(DayRecord) });
    EXPECT_EQ(DatesOf(ReadBack("000001")), (std::vector { 20120104, 20120105 }));
    // The last date comes from the last row with a real day, not simply from the end of the file.
    EXPECT_EQ(GetDayFileDateRange(Shenzhen, "000001"), 20120105);
}

TEST(BarFiles, PricesComeBackAsTheyWere)
{
    CSmallMarket market;
    // Shares count hundredths; bonds, B shares of Shanghai and funds thousandths, whatever their decimals.
    for (auto [market, code, price] : { std::tuple { 0, "000001", 10.51f }, { 0, "131800", 2.345f }, { 1, "900901", 0.757f },
             { 0, "159915", 1.003f }, { 1, "600000", 1234.56f } }) {
        // The unit depends on the kind of instrument: 0.757 kept in hundredths would come back as
        // 0.76.
        ASSERT_TRUE(WriteDayFile(g_stockTable->FindCodeRecord(code, market), BarsOf({ 20120104 }, price)));
        EXPECT_EQ(ReadBack(code, market)[0].close, price) << code;
    }
}

TEST(BarFiles, AppendingMendsABrokenOffRow)
{
    CSmallMarket market;
    const CodeRecord* record = g_stockTable->FindCodeRecord("000001", Shenzhen);
    WriteDayFile(record, BarsOf({ 20120104, 20120105 }, 10));
    const std::string path = GetDayFileName(Shenzhen, "000001");
    const std::string whole = *files::Read(path);
    // A row takes 32 bytes. The first variant is one row and 18 bytes of the next, the second one
    // row and 70 zero bytes, two empty rows and a bit. Only 4 January is whole in either.
    for (const std::string& broken : { whole.substr(0, 50), whole.substr(0, 32) + std::string(70, '\0') }) { // cut off, never filled
        files::Replace(path, broken);
        // The new row must start at byte 32, right behind the last good one. Put at the end of the
        // file it would begin in the middle of a row and be read shifted.
        WriteDayFile(record, BarsOf({ 20120106 }, 10));
        EXPECT_EQ(DatesOf(ReadBack("000001")), (std::vector { 20120104, 20120106 }));
    }
}

TEST(BarFiles, CodesThatAreNoFileNamesAreRefused)
{
    CSmallMarket market;
    market.answer = IDCANCEL;
    CodeRecord record {};
    // The code becomes part of the file name, and this one would lead out of the history folder.
    text::SetField(record.code, "..\\..\\x");
    EXPECT_FALSE(WriteDayFile(&record, BarsOf({ 20120104 }, 10)));
    EXPECT_TRUE(market.messages.back().starts_with("文件打开或创建失败!"));
    record.market = 47;
    EXPECT_TRUE(ReadCacheRecords(&record, 10, 1).empty());
}

TEST(BarFiles, DayCachesGrowBlockByBlock)
{
    CSmallMarket market;
    g_state.networkCondition = 0; // 140 bars a block
    const CodeRecord* record = g_stockTable->FindCodeRecord("600000", Shanghai);
    const auto bars = CSmallMarket::Bars(20110103, 20120601);
    const auto newest = std::span(bars).last(140);
    // The 140 bars just before the newest 140, which is what block 2 has to hold.
    const auto older = std::span(bars).last(280).first(140);

    // Without block 1 there would be a hole between these days and today, so the block isn't kept.
    WriteCacheRecords(record, older, 2); // the first is missing
    EXPECT_TRUE(ReadCacheRecords(record, 1000, 2).empty());
    WriteCacheRecords(record, newest, 1);
    WriteCacheRecords(record, older, 2);
    // A numbered read returns that block alone, not the ones before it.
    EXPECT_EQ(ReadCacheRecords(record, 1000, 2), std::vector(older.begin(), older.end()));
    EXPECT_EQ(ReadCacheRecords(record, 50, 1).size(), 50u);
    EXPECT_TRUE(ReadCacheRecords(record, 1000, 3).empty());

    // 50 bars are fewer than 140, which marks the end of the history. Block 4 is refused after it,
    // and the complete read gives 140 + 140 + 50 = 330.
    WriteCacheRecords(record, std::span(bars).first(50), 3); // a short block is the last one
    WriteCacheRecords(record, newest, 4);
    EXPECT_EQ(ReadCacheRecords(record, 1000, 4).size(), 0u);
    EXPECT_EQ(ReadCacheRecords(record, 1000, DayCacheComplete).size(), 330u);
    // Caching alone creates no day file; that takes writeDayFiles, which is not set here.
    EXPECT_FALSE(files::Exists(GetDayFileName(Shanghai, "600000")));
}

TEST(BarFiles, BlocksOfAnotherSizeAreNotTakenForTheNewestDays)
{
    CSmallMarket market;
    const CodeRecord* record = g_stockTable->FindCodeRecord("600000", Shanghai);
    const auto bars = CSmallMarket::Bars(20110103, 20120601);
    // Setting 1 means 280 bars a block, setting 0 means 140.
    g_state.networkCondition = 1;
    WriteCacheRecords(record, std::span(bars).last(280), GetCacheBlockAt(0));
    ASSERT_EQ(ReadCacheRecords(record, 280, 1).size(), 280u);
    // Bars run from old to new within a block, so cutting the stored 280 to 140 would return the
    // older half. A block of another size therefore reads as empty until it is written again.
    g_state.networkCondition = 0;
    EXPECT_TRUE(ReadCacheRecords(record, 140, 1).empty()) << "the first 140 of 280 days end a year ago";
    WriteCacheRecords(record, std::span(bars).last(140), GetCacheBlockAt(0));
    EXPECT_EQ(ReadCacheRecords(record, 140, 1).back().date, bars.back().date);
    // Offsets count back from the newest bar: 280 / 140 = 2 full blocks, so the next is number 3.
    // Under setting 2 no block starts at 280, and the answer is 0.
    EXPECT_EQ(GetCacheBlockAt(280), 3);
    g_state.networkCondition = 2;
    EXPECT_EQ(GetCacheBlockAt(280), 0) << "bars that a chart still counted by the old size";

    // The setting was the last that the user changed.
    LifeStep::RunAll(LifeStep::BeforeExit);
    g_state.networkCondition = 0;
    EXPECT_TRUE(files::Find(g_strUserPath + "cache\\*.day").empty());
}

TEST(BarFiles, ReceivedBarsReachTheDayFileWithoutToday)
{
    CSmallMarket market;
    g_state.writeDayFiles = true;
    for (auto [code, expected] : { std::pair { "600000", 2u }, { "000001", 0u } }) // the reference index has files of its own
    {
        // Three days arrive, 11 to 13 June, and the last is today, whose bar can still change. Two
        // remain for the share.
        WriteCacheRecords(g_stockTable->FindCodeRecord(code, Shanghai), CSmallMarket::Bars(20120611, CSmallMarket::Today), 0);
        EXPECT_EQ(ReadBack(code, Shanghai).size(), expected);
    }
}

TEST(BarFiles, DaysThatCameBeforeTheUserKeptThemReachTheDayFileWithTheOlderOnes)
{
    CSmallMarket market;
    g_state.networkCondition = 0; // 140 bars a block
    const CodeRecord* record = g_stockTable->FindCodeRecord("600000", Shanghai);
    const auto bars = CSmallMarket::Bars(20110103, CSmallMarket::Today);
    WriteCacheRecords(record, std::span(bars).last(140), 1);
    g_state.writeDayFiles = true;
    // The date moves on but the cached bar doesn't: it was stored while its day was still running
    // and must not reach the file as a finished one.
    ++g_nHostToday; // in the early morning the cache still holds yesterday, as it was when the chart first showed it
    WriteCacheRecords(record, std::span(bars).last(280).first(140), 2);
    // Writing block 2 also brings in block 1, cached while writeDayFiles was off: 280 bars less
    // the unfinished newest one are 279.
    const auto kept = ReadBack("600000", Shanghai);
    EXPECT_EQ(kept.size(), 279u);
    EXPECT_EQ(kept.back().date, bars[bars.size() - 2].date);
}

TEST(BarFiles, LocalHistoryReachesSoFar)
{
    CSmallMarket market;
    // The answers while there is no reference file yet.
    EXPECT_EQ(GetLastLocalDayDate(), 20070701);
    EXPECT_EQ(GetLocalDaySpan(), 0);
    EXPECT_EQ(GetLastLocalMinuteDate(), 20120519);

    const CodeRecord* reference = g_stockTable->FindCodeRecord("000001", Shanghai);
    WriteDayFile(reference, BarsOf({ 20120104, 20120611 }, 10));
    int first = 0;
    EXPECT_EQ(GetLastLocalDayDate(), 20120611);
    EXPECT_EQ(GetDayFileDateRange(Shanghai, "000001", &first), 20120611);
    EXPECT_EQ(first, 20120104);
    // Calendar days between the first and last bar, 4 January to 11 June, not the number of bars.
    EXPECT_EQ(GetLocalDaySpan(), 159);

    DayRecord minute = CSmallMarket::Bar(0, 10);
    // The upper 5 bits hold the years since 2004, the lower 11 month * 100 + day. 1231 fits below
    // 2048, so the parts never overlap.
    minute.dateWord = (2012 - 2004) << 11 | 613;
    // Minutes count from midnight: 575 is 9:35, far from the end of trading, hence the incomplete
    // day below.
    minute.minute = 570 + 5;
    EXPECT_EQ(MinuteDateToInt(minute.dateWord), CSmallMarket::Today);
    WriteMinuteFile(reference, std::span(&minute, 1));
    bool isIncomplete = false;
    EXPECT_EQ(GetLastLocalMinuteDate(&isIncomplete), CSmallMarket::Today);
    EXPECT_TRUE(isIncomplete);
}

// Days until Friday are there of all instruments.
TEST(BarFiles, AnIndexThatIsAheadOfAllOthersMovesNothing)
{
    CSmallMarket market;
    const std::string days = GetReferenceFile(LocalHistory::Days), minutes = GetReferenceFile(LocalHistory::Minutes);
    const CodeRecord* reference = g_stockTable->FindCodeRecord("000001", Shanghai);
    const auto write = [&](int date) { WriteDayFile(reference, BarsOf({ date }, 10)); };
    EXPECT_EQ(GetDownloadStart(LocalHistory::Days, nullptr, 20120601), 20120601) << "the first download";
    // 8 June is a Friday, so the next day to load is Monday the 11th. A request from the 12th is
    // pulled back to it, or the 11th would be missing for good.
    write(20120608);
    for (const int from : { 20120611, 20120612 })
        EXPECT_EQ(GetDownloadStart(LocalHistory::Days, nullptr, from), 20120611) << "without a gap";

    // Only the reference file's reach can be held. This call names another file, so the next write
    // moves the reach as usual.
    KeepLocalReach(GetDayFileName(Shanghai, "600000"));
    write(20120611);
    EXPECT_EQ(GetLastLocalDayDate(), 20120611) << "another share's file tells nothing";
    {
        // The held reach has to be stored, so a full disk makes the call fail, and the caller
        // learns of it before the index is written.
        const CFullDisk full;
        EXPECT_FALSE(KeepLocalReach(days));
    }
    for (const int date : { 20120612, 20120613 }) {
        // The second round must not replace the held 11 June by the 12th, which only the index has
        // so far.
        EXPECT_TRUE(KeepLocalReach(days));
        write(date);
        EXPECT_EQ(GetLastLocalDayDate(), 20120611);
    }
    // Ending moves the reach forward only, and no further than the index file: 2010 changes
    // nothing, and the 14th gives the 13th, the last day written.
    for (const auto& [to, reach] : { std::pair(20100101, 20120611), { 20120612, 20120612 }, { 20120614, 20120613 } }) {
        EndLocalReach(LocalHistory::Days, to);
        EXPECT_EQ(GetLastLocalDayDate(), reach);
    }
    write(20120614);
    EXPECT_EQ(GetLastLocalDayDate(), 20120614);

    DayRecord bar = CSmallMarket::Bar(0, 10);
    const auto writeMinute = [&](int monthDay, int minute) {
        bar.dateWord = static_cast<std::uint16_t>((2012 - 2004) << 11 | monthDay);
        bar.minute = static_cast<std::uint16_t>(minute);
        WriteMinuteFile(reference, std::span(&bar, 1));
    };
    // If the 12th ends at 15:00 it is complete and counts; if it ends at 11:00, the reach held is
    // the day before.
    for (const auto& [minute, reach] : { std::pair(15 * 60, 20120612), { 11 * 60, 20120611 } }) {
        writeMinute(612, minute);
        KeepLocalReach(minutes);
        writeMinute(613, minute);
        EXPECT_EQ(GetLastLocalMinuteDate(), reach) << "half a day isn't there yet";
        EndLocalReach(LocalHistory::Minutes, 20120613);
        EXPECT_EQ(GetLastLocalMinuteDate(), 20120613);
        // The second case must start without the minutes of the first.
        files::Delete(minutes);
    }
}
