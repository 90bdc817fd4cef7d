#include "data/store/history/ExdayStore.h"
#include "tests/data/store/SmallMarket.h"

#include <random>

namespace
{

std::string Records(int date, std::initializer_list<int> codes, float amount = 0)
{
    std::string bytes;
    for (int code : codes) {
        ExdayRecord record {};
        record.flow.date = date;
        record.code = code;
        record.amounts[0] = amount;
        bytes.append(reinterpret_cast<const char*>(&record), sizeof record);
    }
    return bytes;
}

void Merge(CExdayStore& store, std::initializer_list<int> dates, float amount = 0)
{
    std::vector<std::string> days;
    std::vector<ExdayBatch> batch;
    for (int date : dates)
        days.push_back(Records(date, { 600000, 600036 }, amount));
    for (size_t i = 0; i < days.size(); ++i)
        batch.push_back({ dates.begin()[i], days[i] });
    EXPECT_TRUE(store.MergeBatch(Shanghai, batch));
}

std::vector<int> Dates(CExdayStore& store, const char* code, int skip = 0)
{
    std::vector<ExdayRecord> records(store.CountRecords(Shanghai, code, skip));
    EXPECT_EQ(store.ReadRecords(records, Shanghai, code, skip), static_cast<int>(records.size()));
    std::vector<int> dates;
    for (const ExdayRecord& record : records)
        dates.push_back(record.flow.date);
    return dates;
}

} // namespace

TEST(ExdayStore, DaysAreKeptOnceAndInOrder)
{
    const CTemporaryFolder folder;
    {
        CExdayStore store(folder.Path());
        ASSERT_TRUE(store.Open());
        EXPECT_EQ(files::GetSize(folder / "sh\\eday\\shexday.pkg"), 6001u * 3072);
        EXPECT_EQ(store.CountRecords(Shanghai, "600000"), 0);
        Merge(store, { 20120605, 20120606 });
        Merge(store, { 20120606, 20120607 }, 1); // continues on the last day
        Merge(store, { 20120604, 20120608 }, 2); // from before the first to after the last
        Merge(store, { 20120605 }, 3);
    }
    CExdayStore store(folder.Path());
    EXPECT_EQ(Dates(store, "600000"), (std::vector { 20120604, 20120605, 20120606, 20120607, 20120608 }));
    EXPECT_EQ(Dates(store, "600036", 3), (std::vector { 20120607, 20120608 }));
    EXPECT_EQ(store.CountRecords(Shanghai, "600000", 5), 0);
    EXPECT_EQ(store.CountRecords(2, "600000"), 0);
    std::vector<ExdayRecord> records(5);
    store.ReadRecords(records, Shanghai, "600000");
    EXPECT_EQ(records[1].amounts[0], 3);
    EXPECT_EQ(records[2].amounts[0], 1);
}

TEST(ExdayStore, ManyDaysSpreadOverPages)
{
    const CTemporaryFolder folder;
    std::vector<int> all;
    {
        CExdayStore store(folder.Path());
        for (int date = 20110103; all.size() < 100; date = NextWorkdayDate(date)) {
            Merge(store, { date });
            all.push_back(date);
        }
    }
    CExdayStore store(folder.Path());
    EXPECT_EQ(Dates(store, "600000"), all);
    EXPECT_EQ(Dates(store, "600036", 30), std::vector(all.begin() + 30, all.end()));
}

TEST(ExdayStore, DaysThatOnlySomeInstrumentsHaveAreStillMissing)
{
    const CTemporaryFolder folder;
    const std::string days[] = { Records(20120604, { 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12 }),
        Records(20120605, { 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12 }), Records(20120608, { 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12 }) };
    const ExdayBatch batches[] = { { 20120604, days[0] }, { 20120605, days[1] }, { 20120608, days[2] } };
    EXPECT_TRUE(CExdayStore(folder.Path()).MergeBatch(Shanghai, std::span(batches, 1)));
    int calls = 0;
    const auto end = [&calls] {
        if (++calls == 2)
            throw std::runtime_error("the program ends");
    };
    EXPECT_THROW(CExdayStore(folder.Path()).MergeBatch(Shanghai, std::span(batches).subspan(1), end), std::runtime_error);

    CExdayStore store(folder.Path());
    EXPECT_EQ(Dates(store, "000001").size(), 3u);
    EXPECT_EQ(Dates(store, "000012").size(), 1u);
    EXPECT_EQ(store.GetLastDate(Shanghai), 20120604);
    // The next download breaks off between the two days.
    EXPECT_TRUE(store.MergeBatch(Shanghai, std::span(batches).subspan(1, 1)));
    EXPECT_EQ(store.GetLastDate(Shanghai), 20120605);
    EXPECT_TRUE(store.MergeBatch(Shanghai, std::span(batches).subspan(2)));
    EXPECT_EQ(store.GetLastDate(Shanghai), 20120608);
    EXPECT_EQ(Dates(store, "000012").size(), 3u);
}

TEST(ExdayStore, WhatAHostSendsIsChecked)
{
    const CTemporaryFolder folder;
    CExdayStore store(folder.Path());
    const std::string another = Records(20120607, { 600000 });
    const std::string cut = Records(20120606, { 600000, 600036 }).substr(0, 200);
    const std::string wild = Records(20120606, { -5, 1234567 });
    const ExdayBatch days[] = { { 20120605, another }, { 20120606, cut }, { 20120606, wild } };
    EXPECT_TRUE(store.MergeBatch(Shanghai, days));
    EXPECT_EQ(Dates(store, "600000"), std::vector { 20120606 });
    EXPECT_EQ(Dates(store, "600036"), std::vector<int>());
    EXPECT_FALSE(store.MergeBatch(5, days));
}

TEST(ExdayStore, AFullPackageOnlyTakesWhatItKnows)
{
    const CTemporaryFolder folder;
    {
        CExdayStore store(folder.Path());
        Merge(store, { 20120605 });
    }
    {
        CFile file(folder / "sh\\eday\\shexday.pkg", CFile::modeReadWrite);
        constexpr std::int32_t allSlots = 6000;
        ASSERT_TRUE(file.Write(&allSlots, sizeof allSlots));
    }
    CExdayStore store(folder.Path());
    const std::string records = Records(20120606, { 600000, 600001 });
    const ExdayBatch day { 20120606, records };
    EXPECT_TRUE(store.MergeBatch(Shanghai, { &day, 1 }));
    EXPECT_EQ(Dates(store, "600000"), (std::vector { 20120605, 20120606 }));
    EXPECT_EQ(Dates(store, "600001"), std::vector<int>());
}

TEST(ExdayStore, DamageCostsOnlyWhatItHit)
{
    const CTemporaryFolder folder;
    const std::string path = folder / "sh\\eday\\shexday.pkg";
    {
        CExdayStore store(folder.Path());
        Merge(store, { 20120605 });
    }
    {
        CFile file(path, CFile::modeReadWrite); // the second instrument's page is lost
        ASSERT_TRUE(file.SetLength(file.GetLength() - 1000));
    }
    {
        CExdayStore store(folder.Path());
        EXPECT_EQ(Dates(store, "600000"), std::vector { 20120605 });
        EXPECT_EQ(Dates(store, "600036"), std::vector<int>());
        Merge(store, { 20120606 });
        EXPECT_EQ(Dates(store, "600000"), (std::vector { 20120605, 20120606 }));
        EXPECT_EQ(Dates(store, "600036"), std::vector { 20120606 });
    }
    files::Replace(path, "no package");
    CExdayStore store(folder.Path());
    Merge(store, { 20120607 });
    EXPECT_EQ(Dates(store, "600000"), std::vector { 20120607 });
}
