#include "data/store/history/ExdayStore.h"
#include "data/store/own/ExternImport.h"
#include "data/store/history/IntradayCache.h"
#include "tests/data/store/SmallMarket.h"

#include <random>

// Damaged files must neither be read past their end nor stop the program. Rounds can be raised with FUZZ_ROUNDS.

namespace
{

int Rounds()
{
    const char* rounds = std::getenv("FUZZ_ROUNDS");
    return rounds ? std::atoi(rounds) : 40;
}

class CMutator
{
public:
    explicit CMutator(unsigned seed) : m_random(seed) {}

    std::string Change(std::string bytes)
    {
        for (int i = Number(4); i >= 0; --i) {
            if (bytes.empty())
                return bytes;
            const size_t at = Number(2) ? Number(static_cast<int>(bytes.size())) : Number(std::min<int>(bytes.size(), 64));
            constexpr std::uint32_t words[] = { 0, 1, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF, 0x7FC00000, 0x7F800000, 10000000, 0xFFFF };
            switch (Number(6)) {
            case 0: bytes[at] = static_cast<char>(Number(256)); break;
            case 1: std::memcpy(&bytes[at], &words[Number(std::size(words))], std::min<size_t>(4, bytes.size() - at)); break;
            case 2: bytes.resize(at); break;
            case 3: bytes.insert(at, bytes.substr(0, Number(200))); break;
            case 4: bytes.erase(at, Number(64)); break;
            case 5: bytes[at] = static_cast<char>(bytes[at] ^ 1 << Number(8)); break;
            }
        }
        return bytes;
    }

    int Number(int end) { return static_cast<int>(m_random() % static_cast<unsigned>(end)); }

private:
    std::mt19937 m_random;
};

// Writes each file anew in damaged form, round by round, and lets the readers have it.
template <typename Read>
void Damage(const std::string& path, Read read)
{
    const std::string good = *files::Read(path);
    ASSERT_FALSE(good.empty()) << path;
    CMutator mutator(static_cast<unsigned>(good.size()));
    for (int round = 0; round < Rounds(); ++round) {
        files::Replace(path, mutator.Change(good));
        read();
    }
    files::Replace(path, good);
}

} // namespace

TEST(HistoryFuzz, BarsAndCapitalChanges)
{
    CSmallMarket market;
    market.WriteCapitalChanges({ { 0, "000001", 20120418, 1, { 10, 5, 3, 2 } }, { 0, "000001", 20120530, 11, { 0, 0, 2, 0 } },
        { 0, "000001", 20120604, 5, { 1, 2, 3, 4 } } });
    g_state.isTableStale = false;
    const CodeRecord* record = g_stockTable->FindCodeRecord("000001", Shenzhen);
    WriteDayFile(record, CSmallMarket::Bars(20120102, 20120612));
    std::vector<DayRecord> minutes = CSmallMarket::Bars(20120102, 20120612);
    for (DayRecord& bar : minutes)
        bar.date = (8 << 11 | bar.date % 10000) | 900 << 16;
    WriteMinuteFile(record, minutes);

    const auto readAll = [&] {
        for (int period = Period5Minutes; period <= PeriodYear; ++period) {
            for (int maximum : { 3, 1000 }) {
                auto bars = g_stockTable->ReadLocalRecords(record, maximum, period, nullptr, 3);
                EXPECT_LE(bars.size(), static_cast<size_t>(maximum));
                g_state.isOffline = period & 1;
                g_state.adjustment.volumes = maximum == 3;
                g_stockTable->GetHistory(record, bars, 0, static_cast<int>(bars.size()) - 1, 1 + maximum % 2, period);
            }
        }
        g_stockTable->ReadRecordsInRange(record, 10, 20120301, 20120401, PeriodWeek);
        g_stockTable->GetShareCapitalAt(record, 20120601);
    };
    Damage(GetDayFileName(Shenzhen, "000001"), readAll);
    Damage(GetMinuteFileName(Shenzhen, "000001"), readAll);
    Damage(g_strUserPath + "hq_cache\\gbbq", [&] {
        g_stockTable->GetReferenceData()->FreeAll();
        readAll();
    });
    Damage(GetDayFileName(Shenzhen, "000001"), [&] { WriteDayFile(record, CSmallMarket::Bars(20120301, 20120401)); });
}

TEST(HistoryFuzz, Packages)
{
    const CTemporaryFolder folder;
    const std::string path = folder / "sh\\eday\\shexday.pkg";
    std::string record(sizeof(ExdayRecord), '\0');
    const int date = 20120605;
    const int code = 600000;
    std::memcpy(record.data(), &date, 4);
    std::memcpy(record.data() + offsetof(ExdayRecord, code), &code, 4);
    const ExdayBatch day { date, record };
    EXPECT_TRUE(CExdayStore(folder.Path()).MergeBatch(Shanghai, { &day, 1 }));

    // Only the pages that hold something are of interest.
    CMutator mutator(5);
    for (int round = 0; round < Rounds(); ++round) {
        for (std::int64_t page : { 0, 1, 6001 }) {
            CFile file(path, CFile::modeReadWrite);
            std::string bytes(3072, '\0');
            file.Seek(page * 3072, CFile::begin);
            file.Read(bytes.data(), bytes.size());
            bytes = mutator.Change(bytes);
            file.Seek(page * 3072, CFile::begin);
            file.Write(bytes.substr(0, 3072));
        }
        CExdayStore store(folder.Path());
        std::vector<ExdayRecord> records(400);
        store.ReadRecords(records, Shanghai, "600000", mutator.Number(3));
        store.MergeBatch(Shanghai, { &day, 1 });
        EXPECT_GE(store.CountRecords(Shanghai, "600000"), 1);
    }
}

TEST(HistoryFuzz, Caches)
{
    CSmallMarket market;
    g_state.networkCondition = 0;
    const CodeRecord* record = g_stockTable->FindCodeRecord("000001", Shenzhen);
    WriteCacheRecords(record, std::span<const DayRecord>(CSmallMarket::Bars(20110103, 20120601)).first(140), 1);
    Damage(GetDayCacheName(Shenzhen, "000001"), [&] {
        for (int block : { 1, 2, 1000 })
            ReadCacheRecords(record, 1000, block);
        WriteCacheRecords(record, CSmallMarket::Bars(20120401, 20120601), 2);
    });

    std::vector<char> data(IntradayBlockSize, 'a');
    CreateTodayIntradayFile(Shenzhen, 6);
    WriteIntradayCache(record, 0, 0, data);
    WriteIntradayCache(record, 20120601, 0, data);
    Damage(g_strUserPath + "hq_cache\\sz.tfz", [&] {
        ReadIntradayCache(record, 0, nullptr, data);
        WriteIntradayCache(record, 0, 0, data);
    });
    Damage(g_strUserPath + "zst_cache\\0#000001.zst", [&] {
        ReadIntradayCache(record, 20120601, nullptr, data);
        WriteIntradayCache(record, 20120604, 0, data);
    });
}

TEST(HistoryFuzz, Composites)
{
    CSmallMarket market;
    WriteDayFile(Find("0000001"), CSmallMarket::Bars(20120501, 20120612));
    CLocalCodeStore store;
    CompositeCodeRecord composite {};
    text::SetField(composite.code, "393001");
    composite.baseDate = 20120504;
    composite.baseValue = 1000;
    CompositeMemberRecord member {};
    text::SetField(member.code, "000001");
    ASSERT_TRUE(store.AddComposite(composite, { &member, 1 }));
    for (const char* name : { "lc\\lcidx.lii", "lc\\393001.cis" }) {
        Damage(g_strUserPath + name, [&] {
            store.Reload(true);
            store.ComputeComposite(0);
        });
    }
}

TEST(HistoryFuzz, ImportedTexts)
{
    CMutator mutator(7);
    for (int round = 0; round < 20 * Rounds(); ++round) {
        ExternCodeRecord layout {};
        for (int i = 0; i < 10; ++i)
            layout.fieldTypes[i] = static_cast<std::int16_t>(mutator.Number(10) - 1);
        layout.dateFormat = static_cast<std::int16_t>(mutator.Number(9) - 1);
        layout.separator = static_cast<std::int16_t>(mutator.Number(6) - 1);
        layout.volumeRatio = static_cast<std::int16_t>(mutator.Number(7) - 1);
        for (const StoredDayRecord& bar :
            ParseImportFile(mutator.Change("日期,x\r\n01/31/2009,10.5,1e99,-10,10.8,12345\n20090131;1;nan\n2009-01-31 1 2 3\n"), layout))
            EXPECT_TRUE(bar.date && static_cast<int>(bar.low) <= static_cast<int>(bar.high));
    }
}
