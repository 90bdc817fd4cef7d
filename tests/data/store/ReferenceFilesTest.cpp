/*
 * Writes small reference files into a made table folder and checks what comes back after loading:
 * related codes, former names, code maps and fund records. The fixture supplies the code tables; a
 * test adds its own files, calls Load and then asks by code. Several files are damaged or padded
 * on purpose, to show whether a reader rejects the whole file or passes over the bad part.
 */
#include "data/store/reference/HqCacheStore.h"

#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/InstrumentValues.h"
#include "modules/utilkit/Blowfish.h"
#include "platform/base/Text.h"
#include "tests/data/store/TableFolder.h"

#include <gtest/gtest.h>

namespace
{

class ReferenceFiles : public testing::Test
{
protected:
    // 110001 stands on markets 33 and 34, so a lookup by number alone would mix up two funds.
    ReferenceFiles()
    {
        folder.WriteCodes({ { 0, "000001" }, { 0, "000002" }, { 1, "600000" } });
        folder.WriteExtended({ { 31, "香港主板" }, { 33, "开放基金" }, { 34, "货币基金" }, { 35, "理财" }, { 47, "股指期货" } },
            { { 31, "00700", "", 2 }, { 33, "110001", "", 8 }, { 34, "110001", "", 9 }, { 34, "110002", "", 9 }, { 35, "A0001" },
                { 47, "IF1206", "", 3 } });
    }

    // Blowfish works on blocks of 8 bytes, so just the whole blocks are enciphered and the
    // remainder stays plain: of 21 bytes, 16 are enciphered and 5 are not. The last argument goes
    // in behind the records, to give the file a tail.
    template <typename Record>
    void WriteEnciphered(const char* name, std::string_view key, std::initializer_list<Record> records, std::string_view rest = {})
    {
        std::string bytes;
        for (const Record& record : records)
            bytes += BytesOf(record);
        bytes += rest;
        CBlowfish(key.data(), static_cast<std::int16_t>(key.size()))
            .Encrypt(bytes.data(), static_cast<std::uint32_t>(bytes.size() / 8 * 8));
        folder.Write(std::string("hq_cache\\") + name, bytes);
    }

    CTableFolder folder;
};

} // namespace

TEST_F(ReferenceFiles, RelatedCodesComeInWholeGroups)
{
    using Group = std::vector<CTableFolder::Related>;
    Group many(60, { 0, "000009" });
    many[7] = { 5, " 000002\x81" }; // another market's code fits any of the same text; what is no letter is cut away
    const std::string file = folder.MakeRelations(
        { { { 0, "000001" }, { 1, "580001" }, { 0, "000001" } }, { { 1, "000001" } }, many, Group(40, { 0, "000002" }) });
    folder.Write("hq_cache\\relation.dat", file);
    ASSERT_TRUE(folder.Load());
    // Three entries, the repeated one included. The group that holds the same number on market 1
    // isn't joined, or there would be 4.
    EXPECT_EQ(g_stockTable->GetRelatedCodes(Find("0000001")).size(), 3u);
    EXPECT_EQ(g_stockTable->GetRelatedCodes(Find("0000002")).size(), 60u); // the next 40 would fill the room
    EXPECT_EQ(g_stockTable->GetRelatedCodes(Find("1600000")).size(), 0u);

    // A damaged file must yield no relations at all, not even the first group, which still stands
    // whole when the last byte is cut off.
    std::string negative = file;
    negative[3] = '\x80';
    for (const std::string& damaged :
        { file.substr(0, file.size() - 1), negative, std::string(2, '\0'), std::string("\xFF\x7F"), std::string() }) {
        folder.Write("hq_cache\\relation.dat", damaged);
        // Drops the relations already read, so that the next query goes to the new file.
        g_stockTable->GetReferenceData()->FreeRelations();
        EXPECT_EQ(g_stockTable->GetRelatedCodes(Find("0000001")).size(), 0u) << damaged.size();
    }
}

TEST_F(ReferenceFiles, FormerNames)
{
    ProfileRecord first { 0, "000001", "老名", 20100101, "" }, second { 1, "000001", "别家", 20110101, "" };
    // Fills the field to its last byte without a terminator, so the reader has to stop at the
    // field's end by itself.
    std::memset(first.text, 'x', sizeof first.text);
    folder.Write("hq_cache\\profile.dat", BytesOf(first) + BytesOf(second) + BytesOf(first));
    ASSERT_TRUE(folder.Load());
    EXPECT_EQ(g_stockTable->GetProfiles().size(), 3u);
    // Two of the three records belong to this code; the one with the same number on market 1 is
    // left out.
    const auto names = g_stockTable->GetProfileText(Find("0000001"));
    ASSERT_EQ(names.size(), 2u);
    EXPECT_STREQ(names[0].formerName, "老名");
    EXPECT_EQ(text::Field(names[0].text).size(), 42u);
    g_stockTable->GetReferenceData()->FreeProfiles();
    // One stray byte after a whole record is enough for the file to be rejected, good record
    // included.
    folder.Write("hq_cache\\profile.dat", BytesOf(first) + "x");
    EXPECT_TRUE(g_stockTable->GetProfiles().empty());
}

TEST_F(ReferenceFiles, CodeMapsOfExtendedMarkets)
{
    folder.Write("hq_cache\\dzcode.ini", "1,if1206,x,4\r\n\r\n,,\r\n");
    // Products match in either case, and the codes keep the file's order. The row without a
    // product and the code 999998, which the table doesn't hold, add nothing to the results, so
    // two products remain: IF and CU.
    folder.Write("hq_cache\\code2gp.dat", "1|IF|1|600000\r\n1|if|0|000002|\r\n1|CU|0|000001\r\n1||0|000001\r\n1|IF|0|999998\r\n");
    g_state.hasRiskLevels = true;
    ASSERT_TRUE(folder.Load(true));
    CodeMapEntry entry;
    EXPECT_TRUE(g_stockTable->GetCodeMapEntry(Find("47#IF1206"), entry));
    EXPECT_EQ(entry.riskLevel, 4);
    EXPECT_FALSE(g_stockTable->GetCodeMapEntry(Find("1600000"), entry));
    EXPECT_EQ(CodesOf(g_stockTable->GetCode2GpIndexes("IF1206")), "600000 000002");
    EXPECT_EQ(CodesOf(g_stockTable->GetCode2GpIndexes("IF1206", 1)), "600000");
    EXPECT_EQ(g_stockTable->GetReferenceData()->GetCode2GpProductCount(), 2);
    ASSERT_TRUE(g_stockTable->LoadDsCodeTable()); // again: nothing doubles
    EXPECT_EQ(CodesOf(g_stockTable->GetCode2GpIndexes("IF1206")), "600000 000002");
}

TEST_F(ReferenceFiles, FundsKnowTheirRecords)
{
    constexpr std::string_view Key = "MOTILE57364981_BRUNQ", HoldingsKey = "PLANKS63528847_HOVRE";
    FundInfoRecord info {};
    text::SetField(info.code, "110001");
    info.phase = 3, info.inceptionDate = 20040101;
    FundHoldRecord holdings {};
    text::SetField(holdings.code, "110002");
    holdings.count = 30000; // more than the record holds
    text::SetField(holdings.holdings[9].code, "600000");
    FundDivRecord dividend {};
    text::SetField(dividend.code, "110001");
    dividend.cash = 0.5f, dividend.ratio = 0.5f;
    WriteEnciphered<FundInfoRecord>("fundinfo.dat", Key, { info });
    WriteEnciphered<FundDivRecord>("funddiv.dat", Key, { dividend });
    // Bytes that make no whole record must not spoil the record before them.
    WriteEnciphered<FundHoldRecord>("fundhold.dat", Key, { holdings }, "tail");
    WriteEnciphered<FundHoldRecord>("jjhold.dat", HoldingsKey, { holdings }, "x");
    folder.Write("hq_cache\\qsfund.txt", "A0001|1理财|2|  一个很长的名字  |\r\n\r\n|\r\n");
    g_dsOptions.hasFunds = g_dsOptions.hasBrokerFunds = true;
    ASSERT_TRUE(folder.Load(true));

    // For funds, region and industry serve as links to the info and holdings records: 1 where the
    // sole record belongs to the fund, -1 where none is linked.
    EXPECT_EQ(Find("33#110001")->region, 1);
    EXPECT_EQ(Find("34#110001")->region, -1); // linked on the first market alone
    EXPECT_EQ(Find("34#110002")->industry, 1);
    EXPECT_EQ(GetFundPhaseName(Find("33#110001")->region), "正常");
    // The 30000 from the file is cut to the maximum, which keeps loops over the holdings inside
    // their array.
    EXPECT_EQ(g_funds.extendedHoldings[0].count, FundHoldingMaximum);

    QsFundRecord fund;
    ASSERT_TRUE(g_stockTable->GetReferenceData()->GetQsFundRecord(Find("35#A0001"), fund));
    EXPECT_EQ(fund.firstClass, '1');
    // The name loses its leading blanks and is cut after four characters, without splitting one.
    EXPECT_STREQ(fund.name, "一个很长");
    EXPECT_FALSE(g_stockTable->GetReferenceData()->GetQsFundRecord(Find("1600000"), fund));

    LoadFundHoldingFiles();
    // With the file gone, a second reading would have nothing to find, so the entry checked below
    // must come from the first.
    files::Delete(g_strUserPath + "hq_cache\\jjhold.dat");
    LoadFundHoldingFiles();
    ASSERT_EQ(g_funds.holdings.size(), 1u); // read once
    EXPECT_STREQ(g_funds.holdings[0].code, "110002");
}
