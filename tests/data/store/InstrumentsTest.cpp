/*
 * Checks the rules that turn a market and code into a kind, decimals, price limits, warrant
 * figures, volumes and version marks. Records are either built by hand with Make, for rules that
 * read only the record and a quote, or looked up after a CTableFolder has written its files and
 * loaded them, for rules that need other instruments. Global options such as g_HostOptions are set
 * after the folder exists and before the calls that read them. Expected values are worked out by
 * hand, so a changed rounding or constant shows up at once.
 */
#include "data/store/table/Instruments.h"

#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/reference/HqCacheStore.h"
#include "data/store/table/InstrumentValues.h"
#include "data/store/LinkState.h"
#include "platform/base/Text.h"
#include "tests/data/store/TableFolder.h"

#include <gtest/gtest.h>

// Zero-initialises the record, so kind, finance and version fields stay 0 until a test sets them;
// the rules then have only market, code, name and lot size to go by.
static CodeRecord Make(int market, const char* code, const char* name = "")
{
    CodeRecord record {};
    record.market = static_cast<std::uint8_t>(market);
    text::SetField(record.code, code);
    text::SetField(record.name, name);
    record.lotSize = 100;
    return record;
}

TEST(Instruments, CodesTellKindDecimalsAndIndexes)
{
    // The market is part of the rule: 000001 is a share of kind 0 in market 0 but an index of kind
    // 19 in market 1. Kind alone doesn't settle the rest either: 430001 and 420001 share kind 21
    // yet have 2 and 3 decimals, and kind 10 is an index for 399001 but a share for 600000 in
    // market 5.
    struct { int market; const char* code; int kind, decimals; bool isIndex, isShare; } const Cases[] = {
        { 0, "000001", 0, 2, false, true }, { 0, "002001", 8, 2, false, true }, { 0, "300001", 9, 2, false, true }, { 0, "031005", 1, 3, false, false },
        { 0, "101997", 2, 3, false, false }, { 0, "131800", 5, 3, false, false }, { 0, "159915", 6, 3, false, true }, { 0, "200002", 7, 2, false, true },
        { 0, "399001", 10, 2, true, false }, { 0, "430001", 21, 2, false, true }, { 0, "420001", 21, 3, false, true },
        { 1, "000001", 19, 2, true, false }, { 1, "010107", 13, 2, false, false }, { 1, "110001", 15, 2, false, false }, { 1, "204001", 16, 3, false, false },
        { 1, "510050", 17, 3, false, true }, { 1, "580001", 12, 3, false, false }, { 1, "600000", 11, 2, false, true }, { 1, "900901", 18, 3, false, true },
        { 1, "880001", 19, 2, true, false }, { 1, "999999", 19, 2, true, false }, { 5, "600000", 10, 0, false, true },
    };
    CTableFolder folder;
    for (const auto& each : Cases) {
        const CodeRecord record = Make(each.market, each.code);
        EXPECT_EQ(GetCodeKind(each.market, each.code), each.kind) << each.code;
        EXPECT_EQ(GetPriceDecimals(&record), each.decimals) << each.code;
        EXPECT_EQ(IsIndexRecord(&record), each.isIndex) << each.code;
        EXPECT_EQ(IsShareKindCode(each.market, each.code), each.isShare) << each.code;
    }
    // The second argument widens the test: 880001 counts as a block index only with it, 880101 and
    // 898001 count both ways, and 600000 never does.
    for (auto [code, plain, allowed] :
        { std::tuple { "880001", false, true }, { "880101", true, true }, { "898001", true, true }, { "600000", false, false } }) {
        EXPECT_EQ(IsBlockIndexCode(code), plain) << code;
        EXPECT_EQ(IsBlockIndexCode(code, true), allowed) << code;
    }
}

TEST(Instruments, PricesStayWithinTheLimitsOfTheDay)
{
    CTableFolder folder;
    // A code in this comma-separated list has no limits, which is why 600009 below expects 0 for
    // both although its name and code are ordinary.
    g_HostOptions.noLimitCodes = "000009,600009";
    // Zero stands for "no limit". The rate is a tenth, or a twentieth for names with ST or S and
    // for 430001. Results are rounded to the instrument's own decimals: 1.234 * 1.1 = 1.3574 gives
    // 1.357 with three, 3.33 * 0.9 = 2.997 gives 3.00 with two. Halves go up, so 1850.05 gives
    // 2035.055, then 2035.06, and 1665.045, then 1665.05.
    struct { int market; const char *code, *name; float base, up, down; } const Cases[] = {
        { 0, "000001", "平安", 10, 11, 9 }, { 0, "000002", "*ST甲", 10, 10.5f, 9.5f }, { 1, "600001", "S乙", 10, 10.5f, 9.5f }, { 0, "430001", "丙", 10, 10.5f, 9.5f },
        { 0, "000003", "N新股", 10, 0, 0 }, { 1, "600009", "放开", 10, 0, 0 }, { 1, "730001", "申购", 10, 0, 0 }, { 1, "110001", "转债", 100, 0, 0 },
        { 0, "159915", "基金", 1.234f, 1.357f, 1.111f }, { 0, "300001", "创业", 10, 11, 9 }, { 1, "600002", "小数", 3.33f, 3.66f, 3.0f },
        { 1, "600519", "高价", 1850.05f, 2035.06f, 1665.05f },
    };
    for (const auto& each : Cases) {
        const CodeRecord record = Make(each.market, each.code, each.name);
        EXPECT_FLOAT_EQ(CalcLimitPrice(&record, each.base, true), each.up) << each.name;
        EXPECT_FLOAT_EQ(CalcLimitPrice(&record, each.base, false), each.down) << each.name;
    }
    EXPECT_EQ(CalcLimitPrice(nullptr, 10, true), 0);
}

TEST(Instruments, WarrantsFollowTheirShares)
{
    CTableFolder folder;
    // The last number is the price that the later sums start from: the shares stand at 20 and 10.
    // The names matter too, as they carry the marks JTC1, JTP1 and CWB1.
    folder.WriteCodes({ { 0, "000001", "甲", 20 }, { 0, "031005", "甲股JTC1", 5 }, { 0, "038006", "甲股JTP1", 0.05f },
        { 1, "580001", "乙股CWB1", 2 }, { 1, "600000", "乙", 10 } });
    // The second group puts the warrant before its share, so the lookup can't take the first
    // member for the underlying.
    folder.Write("hq_cache\\relation.dat",
        folder.MakeRelations({ { { 0, "000001" }, { 0, "031005" }, { 0, "038006" } }, { { 1, "580001" }, { 1, "600000" } } }));
    ASSERT_TRUE(folder.Load());
    EXPECT_EQ(FindWarrantUnderlying(Find("1580001")), Find("1600000"));
    // A share in the same group has no underlying of its own, so the relation works in one
    // direction only.
    EXPECT_EQ(FindWarrantUnderlying(Find("1600000")), nullptr);
    EXPECT_FLOAT_EQ(CalcLimitPrice(Find("1580001"), 2, true), 3.25f); // 2 + (11 - 10) * 1.25
    EXPECT_FLOAT_EQ(CalcLimitPrice(Find("1580001"), 2, false), 0.75f);
    // The share at 20 may rise by 2, and 5 + 2 * 1.25 = 7.5.
    EXPECT_FLOAT_EQ(CalcLimitPrice(Find("0031005"), 5, true), 7.5f);
    EXPECT_FLOAT_EQ(CalcLimitPrice(Find("0038006"), 0.05f, true), 0.06f); // a cheap one moves by a fifth
    // Here 0.05 - 2 * 1.25 would fall below zero, so the result stops at the smallest step, 0.001.
    EXPECT_FLOAT_EQ(CalcLimitPrice(Find("0038006"), 0.05f, false), 0.001f);

    CodeRecord* put = Find("0038006");
    // For a warrant these two finance fields serve as exercise price and exercise ratio: 15 and
    // 0.5. Both are set before the values are computed.
    put->finance.adjustedNetAssetsPerShare = 15;
    put->finance.intangibleAssets = 0.5f;
    QuoteRecord quote;
    ASSERT_TRUE(g_stockTable->GetQuote(put, &quote));
    const WarrantValues values = CalcWarrantValues(put, &quote);
    // For a put: (15 - 20) * 0.5 = -2.5. The value is not cut off at zero.
    EXPECT_NEAR(values.intrinsic, -2.5, 1e-6); // the share stands above the exercise price
    // Share price over warrant price, times the ratio: 20 / 0.05 * 0.5 = 200.
    EXPECT_NEAR(values.leverage, 200, 1e-4);
    // The 0.1 is the warrant's price per whole share, 0.05 / 0.5, which makes the premium 25.5
    // percent.
    EXPECT_NEAR(values.premium, (1 - (15 - 0.1) / 20) * 100, 1e-4);
    EXPECT_EQ(CalcWarrantValues(put, nullptr).leverage, 0);
}

TEST(Instruments, VolumesAndAverages)
{
    CodeRecord record = Make(0, "000001");
    QuoteRecord quote {};
    quote.volume = 12;
    // Bit 13 says that odd shares are present and the bits from 6 upward hold them. With 12 lots
    // of 100 that makes 12 * 100 + 37 = 1237; when the first argument is false they are left out.
    quote.flags = 1 << 13 | 37 << 6;
    EXPECT_EQ(GetQuoteVolume(true, quote), 1237);
    EXPECT_EQ(GetQuoteVolume(false, quote), 12);
    EXPECT_EQ(GetCodeVolume(&record, quote), 12);
    quote.amount = 12370;
    // The average divides by the volume with the odd shares, 12370 / 1237 = 10; with 1200 it would
    // be 10.31.
    EXPECT_FLOAT_EQ(GetAvgPrice(&record, quote), 10);
    // Without an amount there is nothing to divide, so the previous close stands in.
    quote.amount = 0, quote.prevClose = 9;
    EXPECT_EQ(GetAvgPrice(&record, quote), 9);
    // The capital counts in units of ten thousand and the result is a percentage: 50000 / (1000 *
    // 10000) * 100 = 0.5.
    EXPECT_FLOAT_EQ(static_cast<float>(GetTurnoverRate(&record, 50000, 1000, 4)), 0.5f);
    EXPECT_DOUBLE_EQ(GetTurnoverRate(&record, 1500002, 600000.8f, 4), 0.025) << "shown as 0.03, though the shares lie there as 600000.8125";
    record = Make(0, "394001"); // a delisted share
    // A lot size of 0 must neither divide nor change the rate.
    record.lotSize = 0;
    EXPECT_DOUBLE_EQ(GetTurnoverRate(&record, 50000, 1000, 4), 0.5);
    record = Make(1, "999999");
    // An index takes its average from the quote itself: from ask[2] first, and from referencePrice
    // once that is set, as the next check shows.
    quote.ask[2] = 2500;
    EXPECT_EQ(GetAvgPrice(&record, quote), 2500);
    quote.referencePrice = 2600;
    EXPECT_EQ(GetAvgPrice(&record, quote), 2600);

    DayRecord bar {};
    // Above the range of a signed 32-bit number; the product with factor 3 below exceeds an
    // unsigned one as well, so the count has to come back as a double.
    bar.volume = 4000000000u;
    EXPECT_EQ(GetScaledCount(bar), 4000000000.0);
    bar.tail.marker = VolumeFactorMarker, bar.tail.volumeFactor = 3;
    EXPECT_EQ(GetScaledCount(bar), 12000000000.0);

    // Prices become thousandths here. Scaling the stored 16400.3984 directly would give 16400398,
    // so the price has to be rounded to its decimals before it is scaled.
    EXPECT_EQ(PriceToInt(&record, 16400.4f), 16400400); // lies in single precision as 16400.3984
    // With these fields the scale follows dsDecimals, 10000 instead of 1000, and both directions
    // must agree on it.
    record.kind = 4, record.dsDecimals = 4;
    EXPECT_EQ(PriceToInt(&record, 1.2345f), 12345);
    EXPECT_DOUBLE_EQ(IntToPrice(&record, 12345, 4), 1.2345);
    // Too large a price stops at the highest 32-bit number instead of overflowing in the
    // conversion.
    EXPECT_EQ(PriceToInt(&record, 1e30f), 2147483647);
}

TEST(Instruments, VersionsOnDiskAreMarked)
{
    CTableFolder folder;
    folder.WriteCodes({ { 0, "000001" }, { 1, "600000" } });
    folder.Write("hq_cache\\gbbq", BytesOf(std::int32_t { 0 }));
    // Besides plain lines there are a four-digit code, several blanks before a version and a line
    // without a version.
    folder.Write("hq_cache\\gbbq.map", "600000 7\r\n0001   5\r\nx\r\n000001 9\r\n");
    folder.Write("hq_cache\\base.map", "600000 3\r\n");
    CodeRecord sz[2] = { Make(0, "0001"), Make(0, "000001") }, sh[1] = { Make(1, "600000") };
    // A version equal to the one on disk is negated as the mark: 5 and 7 become -5 and -7. The 8
    // against 9 and the base version 4 against 3 differ and stay positive. Code 0001 must not be
    // mixed up with 000001.
    sz[0].capitalChangeVersion = 5, sz[1].capitalChangeVersion = 8, sh[0].capitalChangeVersion = 7, sh[0].baseDataVersion = 4;
    MarkCurrentDataVersions(sz, sh);
    EXPECT_EQ(sz[0].capitalChangeVersion, -5);
    EXPECT_EQ(sz[1].capitalChangeVersion, 8);
    EXPECT_EQ(sh[0].capitalChangeVersion, -7);
    EXPECT_EQ(sh[0].baseDataVersion, 4);
}

TEST(Instruments, NamesOfCodedValues)
{
    // Unknown codes give an empty text. Holding the results as std::string makes the comparison go
    // by content, not by pointer.
    const std::pair<std::string, const char*> Cases[] = {
        { GetCurrencyCode(55), "USD" }, { GetCurrencyCode(57), "" }, { GetCurrencyCode(0), "" }, { GetExerciseStyleName('B'), "百慕大式" }, { GetWarrantTypeName('2'), "熊证" },
        { GetFundTypeName('A'), "FOF型" }, { GetFundTypeName('8'), "" }, { GetFundStatusName('L'), "计划周期到期" }, { GetFundPhaseName(1), "" },
    };
    for (const auto& [name, wanted] : Cases)
        EXPECT_EQ(name, wanted);
}
