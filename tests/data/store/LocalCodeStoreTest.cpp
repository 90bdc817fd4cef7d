/*
 * Exercises the store of the user's own instruments, composite, imported and delisted, and the
 * import of text files into day bars. The store keeps its lists under lc and reads them back with
 * Reload, so tests write with one store and read with another. Much of it concerns leftovers: bars
 * under a code must go when the code comes to mean another security, and stay when only a name
 * changes. The import tests go from a single date, through parsed lines, to a full import that
 * must leave the old bars alone when it fails.
 */
#include "tests/data/store/SmallMarket.h"

#include "data/store/own/ExternImport.h"
#include "data/store/table/Instruments.h"

namespace
{

// Works for any of the record types with code and name fields. The rest is zero, which for
// CodeRecord and the delisted ones means market 0 as well.
template <typename Record>
Record Named(const char* code, const char* name = "Mine")
{
    Record record {};
    text::SetField(record.code, code);
    text::SetField(record.name, name);
    return record;
}

std::string LcFile(std::string_view name) { return g_strUserPath + "lc\\" + std::string(name); }

} // namespace

TEST(LocalCodeStore, ListsAreReadAgainAsTheyWereWritten)
{
    CSmallMarket market;
    const CompositeMemberRecord members[] = { Member(0, "000001"), Member(1, "600000") };
    {
        // This store lives only in the inner block; the one after it can know the lists from disk
        // alone.
        CLocalCodeStore store;
        EXPECT_TRUE(store.Reload(true));
        EXPECT_TRUE(store.AddDelisted(Named<DelistedCodeRecord>("394001", "退市")));
        EXPECT_TRUE(store.AddExtern(Named<ExternCodeRecord>("397001")));
        EXPECT_TRUE(store.AddExtern(Named<ExternCodeRecord>("397002")));
        // Removing the first moves 397002 to position 0, so position 1 no longer exists for the
        // next call.
        EXPECT_TRUE(store.RemoveExtern(0));
        EXPECT_FALSE(store.RemoveExtern(1));
        // Positions outside the list are refused, and so is a composite without members below.
        EXPECT_FALSE(store.ReplaceExtern(Named<ExternCodeRecord>("397003"), -1));
        EXPECT_TRUE(store.AddComposite(Composite(3, 20110104), members));
        EXPECT_FALSE(store.AddComposite(Named<CompositeCodeRecord>("393002"), {}));
    }
    CLocalCodeStore store;
    store.Reload(true);
    std::string all;
    for (const LocalCodeEntry& entry : store.GetJoinedList())
        all += text::Format("%d %s %s %d %d|", entry.kind, entry.code, entry.name, entry.joinedPosition, entry.listPosition);
    // The joined list runs composites, imported, delisted. The fourth number counts through the
    // whole list, the last starts again at 0 in each kind.
    EXPECT_EQ(all, "1 393001 Mine 0 0|2 397002 Mine 1 0|3 394001 退市 2 0|");
    EXPECT_EQ(store.GetCompositeCodes()[0].memberCount, 2);
    EXPECT_TRUE(store.IsExternCodeUsed("397002"));
    // The second argument leaves out one position, so that an entry being edited doesn't collide
    // with its own code.
    EXPECT_FALSE(store.IsExternCodeUsed("397002", 0));
    EXPECT_FALSE(store.IsCompositeCodeUsed("397002"));
    EXPECT_TRUE(store.FindDelisted("394001"));

    // A new code takes the members along.
    auto renamed = store.GetCompositeCodes()[0];
    text::SetField(renamed.code, "393009");
    // Only the first of the two members is passed on, which shows that the new file holds what was
    // given here, not the old list moved over.
    EXPECT_TRUE(store.ReplaceComposite(renamed, 0, std::span(members).first(1)));
    EXPECT_FALSE(files::Exists(LcFile("393001.cis")));
    EXPECT_EQ(store.LoadCompositeMembers(0).size(), 1u);
    // The member file goes with its entry; otherwise a later composite with this code would find
    // it.
    EXPECT_TRUE(store.RemoveComposite(0));
    EXPECT_FALSE(files::Exists(LcFile("393009.cis")));
}

TEST(LocalCodeStore, ADelistedCodeShowsNoBarsOfItsFormerSecurity)
{
    CSmallMarket market;
    CLocalCodeStore store;
    const auto code = Named<CodeRecord>("394001");
    auto bound = Named<DelistedCodeRecord>("394001");
    text::SetField(bound.formerCode, "600001");
    // Sums both places where bars are kept, the cache and the day file. Three days in each make 6,
    // so 0 means that neither was forgotten.
    const auto countKept = [&] { return ReadCacheRecords(&code, 10, 1).size() + g_stockTable->ReadDataFile(&code, 10, PeriodDay).size(); };
    const auto receive = [&] {
        WriteCacheRecords(&code, CSmallMarket::Bars(20120604, 20120606), 1);
        WriteDayFile(&code, CSmallMarket::Bars(20120604, 20120606));
    };
    receive();
    EXPECT_TRUE(store.AddDelisted(bound));
    // Adding the entry binds the code to a former security, so bars received earlier under it are
    // dropped.
    EXPECT_EQ(countKept(), 0u);

    receive();
    // Only the name differs here, so the bars still belong to the same former security and all 6
    // stay.
    text::SetField(bound.name, "Other");
    EXPECT_TRUE(store.ReplaceDelisted(bound, 0));
    EXPECT_EQ(countKept(), 6u);
    // Another former code means another security; the bars go although the entry's own code is
    // unchanged.
    text::SetField(bound.formerCode, "600002");
    EXPECT_TRUE(store.ReplaceDelisted(bound, 0));
    EXPECT_EQ(countKept(), 0u);
}

TEST(LocalCodeStore, ADelistedCodeHasTheEventsAndSharesOfItsFormerSecurity)
{
    CSmallMarket market;
    // Two events of the former security: a change of share capital to 2000 on the 1st, and ten new
    // shares for every ten held on the 5th.
    market.WriteCapitalChanges({ { 1, "600001", 20120601, 5, { 1000, 1000, 2000, 2000 } }, { 1, "600001", 20120605, 1, { 0, 0, 10, 0 } } });
    // The table is asked below, not the store, so the binding has to be in the global store where
    // it can be found.
    g_localCodes = std::make_unique<CLocalCodeStore>();
    g_localInstruments = [] { return std::vector<LocalInstrument>(); };
    auto bound = Named<DelistedCodeRecord>("394001");
    // Market and code together name the former security; the events above are filed under
    // Shanghai, while the delisted code itself has market 0.
    bound.formerMarket = Shanghai;
    text::SetField(bound.formerCode, "600001");
    ASSERT_TRUE(g_localCodes->AddDelisted(bound));
    const auto code = Named<CodeRecord>("394001");
    std::vector<DayRecord> bars { CSmallMarket::Bar(20120604, 10), CSmallMarket::Bar(20120605, 5) };
    g_stockTable->GetHistory(&code, bars, 0, 1, AdjustForward, PeriodDay);
    // Ten for ten doubles the shares, so the close of 10 before the event is brought to 10 / 2 =
    // 5, level with the close of the day itself.
    EXPECT_FLOAT_EQ(float { bars[0].close }, 5);
    EXPECT_EQ(g_stockTable->GetShareCapitalSeries(&code, bars).at(1).floating, 2000);
}

// New ones may not come: an import can fail, a computation can be called off.
TEST(LocalCodeStore, ANewInstrumentShowsNoBarsOfAnotherThatHadItsCode)
{
    CSmallMarket market;
    CLocalCodeStore store;
    const CompositeMemberRecord member = Member(1, "600000");
    // Puts bars under the code, carries out the change and tells whether the day file is still
    // there. The change must succeed, or a file left behind would prove nothing.
    const auto hasOldBars = [](const char* code, auto&& change) {
        const auto record = Named<CodeRecord>(code);
        WriteDayFile(&record, CSmallMarket::Bars(20120604, 20120606));
        EXPECT_TRUE(change()) << code;
        return files::Exists(GetDayFileName(Shenzhen, code));
    };
    EXPECT_FALSE(hasOldBars("397001", [&] { return store.AddExtern(Named<ExternCodeRecord>("397001")); }));
    // Position 0 held 397001 until now; moving it to 397002 has to clear what lies under the new
    // code.
    EXPECT_FALSE(hasOldBars("397002", [&] { return store.ReplaceExtern(Named<ExternCodeRecord>("397002"), 0); }));
    // The code stays and only the name changes, so here the bars must survive.
    EXPECT_TRUE(hasOldBars("397002", [&] { return store.ReplaceExtern(Named<ExternCodeRecord>("397002", "Other"), 0); }));
    EXPECT_FALSE(hasOldBars("393001", [&] { return store.AddComposite(Composite(3, 20110104), { &member, 1 }); }));
    const auto renamed = Named<CompositeCodeRecord>("393002");
    // Replaces the composite added just above, so the order of these checks matters.
    EXPECT_FALSE(hasOldBars("393002", [&] { return store.ReplaceComposite(renamed, 0, { &member, 1 }); }));
}

TEST(LocalCodeStore, DamagedListsAreEmptyButKept)
{
    CSmallMarket market;
    // One record is 320 bytes. Without a zero byte in it, reading a text field unchecked would run
    // on into the next field or past the end.
    std::string record(320, 'x'); // texts without an end
    const struct
    {
        std::string bytes;
        // A size that isn't a multiple of 320 voids the whole list, and 401 records are cut to
        // 400.
        size_t count;
    } cases[] = { { "", 0 }, { record + "x", 0 }, { record, 1 }, { std::string(401 * 320, '7'), 400 } };
    for (const auto& one : cases) {
        market.Write("lc\\lcext.lei", one.bytes);
        CLocalCodeStore store;
        store.Reload(true);
        ASSERT_EQ(store.GetExternCodes().size(), one.count);
        for (const ExternCodeRecord& loaded : store.GetExternCodes())
            ASSERT_EQ(std::strlen(loaded.path), 255u);
    }
    // With one byte too many the list loads as empty, so adding would overwrite the user's file;
    // its bytes are set aside under .bad first.
    market.Write("lc\\lcext.lei", record + "x");
    CLocalCodeStore store;
    store.Reload(true);
    EXPECT_TRUE(store.AddExtern(Named<ExternCodeRecord>("397001")));
    EXPECT_EQ(files::Read(LcFile("lcext.lei.bad")), record + "x");
}

TEST(ExternImport, DatesHaveTheirForm)
{
    // Formats 0 to 6 exist; 7 and -1 give 0, which means no date. Blanks around a date and a time
    // after it are accepted, but a wrong separator, a missing digit with dashes or an extra
    // character is not.
    const struct
    {
        const char* text;
        int format;
        int date;
    } cases[] = {
        { "01/31/2009", 0, 20090131 }, { "31/01/2009", 1, 20090131 }, { "2009/01/31", 2, 20090131 }, { "01-31-2009", 3, 20090131 },
        { "31-01-2009", 4, 20090131 }, { " 2009-01-31 15:00", 5, 20090131 }, { "20090131 ", 6, 20090131 }, { "2009-1-31", 5, 0 },
        { "2009/01/31", 5, 0 }, { "200901311", 6, 0 }, { "2009013x", 6, 0 }, { "20090131", 7, 0 }, { "20090131", -1, 0 }, { "", 0, 0 },
    };
    for (const auto& one : cases)
        EXPECT_EQ(ParseImportDate(one.text, one.format), one.date) << one.text;
}

TEST(ExternImport, LinesBecomeBars)
{
    const struct
    {
        const char* what;
        const char* lines;
        // Tells what each column holds: 1 date, 2 open, 3 high, 4 low, 5 close, 6 volume, 7
        // amount.
        std::initializer_list<std::int16_t> fields;
        // With 2 the volume is divided by a hundred and rounded: 250060 gives 2501, 250040 gives
        // 2500.
        int ratio;
        // Prices are in hundredths, so 10.5 is 1050. A lone price fills all four, and high and low
        // are widened to include open and close: 10, 9, 12, 11 becomes 10, 11, 10, 11. A zero
        // close drops the day unless the file has prices below zero, where zero is a real price. A
        // wrong date or a price such as 21474836.48, which is 2147483648 in hundredths, voids the
        // whole file.
        std::vector<std::vector<int>> bars; // date, open, high, low, close, volume
    } cases[] = {
        { "all fields", "01/31/2009,10.5,11,10,10.8,12345,130000.5\r\n", { 1, 2, 3, 4, 5, 6, 7 }, 0, { { 20090131, 1050, 1100, 1000, 1080, 12345 } } },
        { "closes only", "01/31/2009,10.5\n", { 1, 5 }, 0, { { 20090131, 1050, 1050, 1050, 1050, 0 } } },
        { "highs only", "01/31/2009,10.5\n", { 1, 3 }, 0, { { 20090131, 1050, 1050, 1050, 1050, 0 } } },
        { "high below the close", "01/31/2009,10,9,12,11\n", { 1, 2, 3, 4, 5 }, 0, { { 20090131, 1000, 1100, 1000, 1100, 0 } } },
        { "a day without a trade", "01/31/2009,--,0,0,9.4,0\n", { 1, 2, 3, 4, 5, 6 }, 0, { { 20090131, 940, 940, 940, 940, 0 } } },
        { "hundreds", "01/31/2009,1,250060\n02/01/2009,1,250040\n", { 1, 5, 6 }, 2, { { 20090131, 100, 100, 100, 100, 2501 }, { 20090201, 100, 100, 100, 100, 2500 } } },
        { "an empty line keeps the next day", "01/31/2009,1\n\n02/01/2009,2\n", { 1, 5 }, 0, { { 20090131, 100, 100, 100, 100, 0 }, { 20090201, 200, 200, 200, 200, 0 } } },
        { "newest first", "02/01/2009,2\n01/31/2009,1\n", { 1, 5 }, 0, { { 20090131, 100, 100, 100, 100, 0 }, { 20090201, 200, 200, 200, 200, 0 } } },
        { "the date last, with a carriage return", "x\n1,01/31/2009\r\n", { 5, 1 }, 0, { { 20090131, 100, 100, 100, 100, 0 } } },
        { "dates of a spreadsheet", "1/5/2009,1\n10/12/2009,2\n", { 1, 5 }, 0, { { 20090105, 100, 100, 100, 100, 0 }, { 20091012, 200, 200, 200, 200, 0 } } },
        { "thousands in quotes", "\"01/31/2009\",\"1,176.56\",\"1,180.56\",\"1,170.06\",\"1,177.56\",\"1,234,500\"\n", { 1, 2, 3, 4, 5, 6 }, 0, { { 20090131, 117656, 118056, 117006, 117756, 1234500 } } },
        { "below zero", "01/30/2009,-0.5,0,-4,-2.05\n01/31/2009,0.5,0.7,0,0\n", { 1, 2, 3, 4, 5 }, 0, { { 20090130, -50, 0, -400, -205, 0 }, { 20090131, 50, 70, 0, 0, 0 } } },
        { "closes below zero", "01/30/2009,-0.5\n01/31/2009,0\n", { 1, 5 }, 0, { { 20090130, -50, -50, -50, -50, 0 }, { 20090131, 0, 0, 0, 0, 0 } } },
        { "holidays and suspended days", "01/29/2009,1,7\n01/30/2009,,\n01/31/2009,0.00,0\n", { 1, 5, 6 }, 0, { { 20090129, 100, 100, 100, 100, 7 } } },
        { "holidays below zero", "01/29/2009,-1\n01/30/2009,\n01/31/2009,N/A\n", { 1, 5 }, 0, { { 20090129, -100, -100, -100, -100, 0 } } },
        { "zeros alone", "01/30/2009,0\n01/31/2009,0\n", { 1, 5 }, 0, {} },
        { "too large", "01/30/2009,1\n01/31/2009,21474836.48\n", { 1, 5 }, 0, {} },
        { "day and month exchanged", "02/01/2009,1\n31/01/2009,2\n", { 1, 5 }, 0, {} },
        { "another separator", "01/31/2009;1;2\n", { 1, 5 }, 0, {} },
        { "no end of line", "01/31/2009,1", { 1, 5 }, 0, {} },
        { "no date", "1,2\n", { 2, 5 }, 0, {} },
    };
    for (const auto& one : cases) {
        ExternCodeRecord layout {};
        // The columns not named stay 0 from the initialisation above. The date format stays 0 too,
        // month before day with slashes.
        std::memcpy(layout.fieldTypes, one.fields.begin(), one.fields.size() * sizeof(std::int16_t));
        layout.volumeRatio = static_cast<std::int16_t>(one.ratio);
        std::vector<std::vector<int>> bars;
        // Bars come out oldest first even if the lines run the other way. The amount isn't
        // compared.
        for (const StoredDayRecord& bar : ParseImportFile(one.lines, layout))
            bars.push_back({ bar.date, static_cast<int>(bar.open), static_cast<int>(bar.high), static_cast<int>(bar.low),
                static_cast<int>(bar.close), static_cast<int>(bar.volume) });
        EXPECT_EQ(bars, one.bars) << one.what;
    }
}

TEST(ExternImport, AFailedImportKeepsTheOldBars)
{
    CSmallMarket market;
    const std::string source = g_strUserPath + "mine.txt";
    auto record = Named<ExternCodeRecord>("397001");
    text::SetField(record.path, source);
    // The first of the two lines below is skipped, which leaves one bar, 32 bytes in the day file.
    record.skippedLines = 1;
    record.fieldTypes[0] = DateField;
    record.fieldTypes[1] = CloseField;
    CLocalCodeStore store;
    store.Reload(true);
    ASSERT_TRUE(store.AddExtern(record));

    files::Replace(source, "01/30/2009,1\n01/31/2009,2\n");
    EXPECT_TRUE(store.ImportExtern(0));
    EXPECT_EQ(market.messages.back(), "导入成功!");
    const std::string path = GetDayFileName(Shenzhen, "397001");
    EXPECT_EQ(files::GetSize(path), 32u);

    // Now the source can be read but yields no bars; the later deletion covers a source that can't
    // be opened. Neither may touch the day file, still 32 bytes at the end.
    files::Replace(source, "only\nwords\n");
    EXPECT_FALSE(store.ImportExtern(0));
    EXPECT_TRUE(market.messages.back().starts_with("数据转换失败"));
    files::Delete(source);
    EXPECT_FALSE(store.ImportExtern(0));
    EXPECT_EQ(files::GetSize(path), 32u);
    market.messages.clear();
    // The source is gone by now, yet the run over all entries reports success and shows no
    // message, unlike the import of a single one.
    EXPECT_TRUE(store.ImportExtern(-1)); // all, silently
    EXPECT_TRUE(market.messages.empty());
}
