/*
 * Writes or builds the files of a generated market, reads them back as a terminal would, and
 * compares them with each other and with the market they came from. Most tests make a CMarket with
 * a fixed seed, take a CTradingDay from it and ask CMarketFiles or MakeReportFiles for the bytes.
 * Enciphered files are decrypted in a local copy before Rows cuts them into records. The first
 * test goes through real files in a temporary folder.
 */
#include "data/records/HistoryRecords.h"
#include "data/records/ReferenceRecords.h"
#include "modules/utilkit/Blowfish.h"
#include "modules/xbasetable/XbaseTable.h"
#include "platform/base/Reader.h"
#include "platform/base/Text.h"
#include "quotehost/Fundamentals.h"
#include "quotehost/HostFiles.h"
#include "quotehost/MarketFiles.h"
#include "quotehost/Texts.h"
#include "quotehost/reports/ReportFiles.h"
#include "tests/quotehost/SmallMarket.h"

#include <gtest/gtest.h>

#include <array>
#include <filesystem>
#include <fstream>
#include <iterator>

namespace
{

// A file that can't be opened gives an empty string, so callers check the number of rows before
// they use them.
std::string ReadFile(const std::filesystem::path& path)
{
    std::ifstream file(path, std::ios::binary);
    return { std::istreambuf_iterator<char>(file), {} };
}

// Copies the records out, so bytes may be a temporary. The division drops an incomplete record at
// the end, and from must not lie beyond the end, as substr would throw.
template <typename Record>
std::vector<Record> Rows(std::string_view bytes, size_t from = 0)
{
    CByteReader reader(bytes.substr(from));
    std::vector<Record> rows(reader.Left() / sizeof(Record));
    reader.ReadRecords<Record>(rows.size(), rows);
    return rows;
}

} // namespace

// Quotes, day bars and 5-minute bars of every instrument tell the same last day.
TEST(MarketFiles, TellTheSameDay)
{
    // mkdtemp writes the folder's real name over the X characters, so this has to be an array that
    // can be changed.
    char pattern[] = "/tmp/marketXXXXXX";
    const std::filesystem::path folder = mkdtemp(pattern);
    std::string failure;
    ASSERT_TRUE(WriteMarket(folder, { .seed = 3, .isSmall = true, .date = 20261225, .years = 1 }, failure)) << failure;

    for (std::string prefix : { "sz", "sh" }) {
        const auto table = ReadFile(folder / ("user/hq_cache/" + prefix + "ex.tnf"));
        // The code table has a header before its records and the quote file has none. Row i of one
        // belongs to row i of the other, which is why their sizes must be equal before the loop.
        const auto codes = Rows<CodeRecord>(table, sizeof(TnfHeader));
        const auto quotes = Rows<QuoteRecord>(ReadFile(folder / ("user/hq_cache/" + prefix + ".tcu")));
        ASSERT_GT(codes.size(), 60u);
        ASSERT_EQ(quotes.size(), codes.size());
        EXPECT_EQ(CByteReader(table).Read<TnfHeader>().tradingDate, 20261225);
        for (size_t i = 0; i < codes.size(); ++i) {
            const std::string code = codes[i].code;
            const auto& quote = quotes[i];
            // Instruments without trades are passed over, since the checks below need the prices
            // of this very day.
            if (quote.volume == 0)
                continue;
            const auto days = Rows<StoredDayRecord>(ReadFile(folder / ("install/vipdoc/" + prefix + "/lday/" + prefix + code + ".day")));
            ASSERT_GT(days.size(), 0u) << code;
            const auto& day = days.back();
            EXPECT_EQ(day.date, 20261225) << code;
            // Day bars hold whole numbers, in hundredths or thousandths depending on the
            // instrument. A close of 1234 against a last price of 12.34 gives 100, against 1.234
            // it gives 1000. The same scale must then fit the high.
            const double scale = day.close / static_cast<double>(quote.last);
            EXPECT_TRUE(std::abs(scale - 100) < 0.01 || std::abs(scale - 1000) < 0.1) << code << " " << scale;
            EXPECT_NEAR(day.high / scale, quote.high, 0.001) << code;
            EXPECT_NEAR(day.amount, quote.amount, quote.amount * 1e-6) << code;

            const auto bars = Rows<MinuteRecord>(ReadFile(folder / ("install/vipdoc/" + prefix + "/fzline/" + prefix + code + ".lc5")));
            // A day has 48 bars of 5 minutes. The check also keeps size() - 48 below from wrapping
            // around.
            ASSERT_GE(bars.size(), 48u) << code;
            std::uint64_t volume = 0;
            float high = 0;
            for (size_t k = bars.size() - 48; k < bars.size(); ++k)
                volume += bars[k].volume, high = std::max<float>(high, bars[k].high);
            // Minutes of an index count its amount, in hundreds.
            const bool isIndex =
                prefix == "sz" ? code.starts_with("39") : code[0] == '8' || code.starts_with("99") || code.starts_with("000");
            // The same digits mean different things in the two markets: 000 begins an index in
            // "sh" but not in "sz". The allowance of 240 is one unit for each of the day's 240
            // minutes, beside a share that grows with the amount.
            if (isIndex)
                EXPECT_NEAR(static_cast<double>(volume), day.amount / 100, day.amount * 1e-7 + 240) << code;
            else
                EXPECT_EQ(volume, day.volume) << code;
            EXPECT_FLOAT_EQ(high, quote.high) << code;
            EXPECT_EQ(bars.back().minute, 900) << code;
            // Bars are named by the minute they end: 575 is 9:35, the end of the first one, and
            // 900 is 15:00.
            EXPECT_EQ(bars[bars.size() - 48].minute, 575) << code;
        }
    }
    std::filesystem::remove_all(folder);
}

// The finance table, the capital changes and the versions that tell a terminal that it has both.
TEST(MarketFiles, HoldWhatEachCompanyReported)
{
    const CMarket market({ .seed = 3, .isSmall = true, .date = 20261224 });
    const CTradingDay day(market, market.Calendar().DayOf(20261224));
    const auto files = CMarketFiles(day).BaseFiles();
    // Returns a copy of the bytes, so a caller may decrypt them in place. The name must be among
    // the files, because the result of the search is used unchecked.
    const auto bytesOf = [&](std::string_view name) { return std::ranges::find(files, name, &CMarketFiles::NamedFile::name)->bytes; };
    CXbaseTable table;
    ASSERT_TRUE(table.Parse(bytesOf("base.dbf")));
    int row = 0;
    // Stops at RowCount() when the code is missing, which the assertion after the loop turns into
    // a failure.
    while (row < table.RowCount() && table.GetText(row, "GPDM") != "600000")
        ++row;
    ASSERT_LT(row, table.RowCount());
    EXPECT_EQ(table.GetText(row, "SC"), "1");
    EXPECT_EQ(table.GetText(row, "HY"), "1");
    EXPECT_EQ(table.GetText(row, "GXRQ"), "20260930");
    EXPECT_GT(text::ToDouble(table.GetText(row, "JLY")), 0);
    const auto versionIn = [&](const char* map) {
        const std::string lines = bytesOf(map);
        // The line break keeps the search to the start of a line, and 7 skips it together with the
        // six digits of the code. The next 6 characters hold the number, padded with spaces: "12
        // " gives 12.
        return text::ToInt(text::Trim(lines.substr(lines.find("\n600000") + 7, 6)));
    };
    ASSERT_GT(versionIn("gbbq.map"), 0);
    EXPECT_EQ(versionIn("base.map"), 107 + versionIn("gbbq.map")); // each capital change makes the figures new, as each report does

    auto capital = bytesOf("gbbq");
    const auto count = CByteReader(capital).Read<std::uint32_t>();
    // The size is proved to fit the count first, since the loop decrypts at offsets worked out
    // from it.
    ASSERT_EQ(capital.size(), 4 + count * sizeof(GbbqRecord));
    const CBlowfish cipher("518846195530", 12);
    std::map<std::string, int> records;
    int date = 0;
    std::string before;
    for (size_t i = 0; i < count; ++i) {
        // Just the first part of a record is enciphered and the rest is plain, so each one is
        // decrypted by itself and not the file as a whole.
        cipher.Decrypt(capital.data() + 4 + i * sizeof(GbbqRecord), GbbqEncipheredBytes);
        const auto record = Rows<GbbqRecord>(capital, 4 + i * sizeof(GbbqRecord)).front();
        // The market's digit goes before the code, as in "1600978", because the same six digits
        // may exist in both markets.
        const std::string code = char('0' + record.market) + std::string(record.code);
        // Dates may not go back while the code stays the same; with a new code they start afresh.
        ASSERT_TRUE(code != before || record.date >= date) << code;
        before = code, date = record.date;
        ++records[code];
    }
    EXPECT_TRUE(records.contains("1600978")); // delisted
    const auto versions = bytesOf("gbbq.map");
    for (const auto& [code, number] : records) {
        const bool isListed = market.Find(code[0] - '0', code.substr(1));
        // The map tells the number of records, left-aligned in 6 places: 5 records of 600000 read
        // "6000005     ". A delisted company keeps its records but has no such line.
        EXPECT_EQ(versions.find(text::Format("%s%-6d", code.c_str() + 1, number)) != std::string::npos, isListed) << code;
    }
}

// Charts are adjusted by these events: an H share's price has no gap but where new shares are told.
TEST(MarketFiles, TellWhyHongKongPricesFell)
{
    const CMarket market({ .seed = 9, .isSmall = true, .date = 20261224 });
    const CTradingDay day(market, market.Calendar().DayOf(20261224));
    std::string lines = CMarketFiles(day).HostFile("qzvbase/hkqxinfo.dat");
    ASSERT_FALSE(lines.empty());
    // Blowfish works on blocks of 8 bytes, and here at least the last byte stays plain. Of 101
    // bytes the first 96 are decrypted, of 96 only 88.
    CBlowfish("GLOBED41863072_WRAKM", 20).Decrypt(lines.data(), static_cast<std::uint32_t>((lines.size() - 1) / 8 * 8));
    // Keeps the adjustment factor by code and then by date; lines without exactly five fields are
    // passed over.
    std::map<std::string, std::map<int, double>> factors;
    for (const std::string_view line : text::Split(lines, '\n')) {
        const auto fields = text::Split(line, '|');
        if (fields.size() == 5)
            factors[std::string(fields[0])][text::ToInt(fields[1])] = text::ToDouble(fields[3]);
    }

    int falls = 0;
    for (const auto& one : day.Market(2)) {
        if (one->Of().aShare < 0)
            continue;
        const std::vector<DayBar> bars = market.HistoryOf(one->Of(), day.Day()).bars;
        // A share without events gets an empty map here, and its factor then stays 1 throughout.
        const auto& events = factors[one->Of().code];
        double before = 1;
        for (size_t i = 1; i < bars.size(); ++i) {
            const auto event = events.find(market.Calendar().DateOf(bars[i].day));
            // A factor holds from its date until the next event, so days without one carry the
            // last factor on.
            const double factor = event == events.end() ? before : event->second;
            // Undoes the event before comparing the opening with the close of the day before. When
            // the factor goes from 1 to 1.25 and the price from 10 to 8, this gives 8 * 1.25 / 1 /
            // 10 = 1. A fall that no event explains would leave the 12 percent allowed.
            const double opening = bars[i].open * factor / before / bars[i - 1].close;
            EXPECT_NEAR(opening, 1, 0.12) << one->Of().code << " " << market.Calendar().DateOf(bars[i].day);
            falls += factor > before;
            before = factor;
        }
    }
    // Without at least one rising factor the loop above would have shown nothing about events.
    EXPECT_GT(falls, 0);
}

// The turnover of a market is that of its A and B shares together: what they trade counts for the index.
TEST(MarketFiles, CountAllSharesOfAnIndex)
{
    // The line break put in front lets the first line be found by the same search as the others.
    const std::string lines = "\r\n" + CMarketFiles(SmallMarketDay()).HostFile("qzvzsbase.cfg");
    // These are positions in a split line. The market and the code, which together form the index
    // name, take 0 and 1, so the figures begin at 2.
    enum Field { Total = 2, Floating = 3, Value = 4, FloatValue = 5 };
    const auto read = [&lines](const std::string& index, Field field) {
        const size_t at = lines.find("\r\n" + index + "|");
        // An index that is not found reads as 0, which fails the check for more than 0 below.
        return at == std::string::npos ? 0 : text::ToDouble(text::Split(std::string_view(lines).substr(at), '|')[field]);
    };
    for (const auto& [all, aShares, bShares] :
        { std::array { "1|999999", "1|999998", "1|999997" }, { "0|399106", "0|399107", "0|399108" } })
        for (const Field field : { Total, Floating, Value, FloatValue }) {
            EXPECT_GT(read(bShares, field), 0) << bShares;
            // Each figure is rounded by itself when it is written, so the sum may miss the total
            // by a little.
            EXPECT_NEAR(read(all, field), read(aShares, field) + read(bShares, field), 2) << all;
        }

    double yuan = 0;
    // Works the value of the foreign shares out from the market itself, so the file is not only
    // compared with its own lines. The divisor turns the stored price into money, and 6.8 turns
    // dollars into yuan.
    for (const auto& share : SmallMarketDay().Market(1))
        if (share->Of().kind == InstrumentKind::ForeignShare)
            yuan += share->Bar().totalShares * share->Bar().reference / share->Of().divisor * 6.8; // it trades in dollars
    EXPECT_NEAR(read("1|999997", Value), yuan, yuan / 1000);
}

// The terminal takes the cash for 100 units.
TEST(MarketFiles, TellWhatFundsPaidOutOfTheirValue)
{
    const CMarket market({ .seed = 9, .isSmall = true, .date = 20261224 });
    const CTradingDay day(market, market.Calendar().DayOf(20261224));
    std::string bytes = CMarketFiles(day).HostFile("qzvbase/funddiv.dat");
    // Whole blocks of 8 bytes are decrypted; a shorter rest at the end is left as it is.
    CBlowfish("MOTILE57364981_BRUNQ", 20).Decrypt(bytes.data(), static_cast<std::uint32_t>(bytes.size() / 8 * 8));
    const auto dividends = Rows<FundDivRecord>(bytes);
    ASSERT_FALSE(dividends.empty());
    for (const FundDivRecord& dividend : dividends) {
        const Instrument& fund = *market.Find(33, dividend.code);
        const std::vector<DayBar> bars = market.HistoryOf(fund, day.Day()).bars;
        const auto paid = std::ranges::find(bars, market.Calendar().DayOf(dividend.date), &DayBar::day);
        // The day of payment needs a bar before it, as the next check reads paid[-1].
        ASSERT_TRUE(paid > bars.begin() && paid < bars.end());
        // The reference price of that day is the last close less the cash for one unit. Cash of 5
        // is 0.05 a unit, which with a divisor of 1000 takes 50 off the stored price.
        EXPECT_NEAR(paid->reference, paid[-1].close - static_cast<double>(dividend.cash) * 0.01 * fund.divisor, 1) << fund.code;
    }
}

// The financial windows read tables; the quote grids and the texts about a fund read its records.
TEST(MarketFiles, TellTheSameOfAFundInTablesAndRecords)
{
    const CMarket market({ .seed = 9, .isSmall = true, .date = 20261224 });
    const CTradingDay day(market, market.Calendar().DayOf(20261224));
    const ReportFiles files = MakeReportFiles(day);
    // Looks for the text anywhere in the named file. The tabs in the rows asked for mark where
    // fields end, so that part of a longer value does not pass for the whole.
    const auto holds = [&](const char* name, const std::string& row) {
        return std::ranges::find(files, name, &CMarketFiles::NamedFile::name)->bytes.find(row) != std::string::npos;
    };
    constexpr int openFundMarket = 33;
    int funds = 0;
    for (const auto& one : day.Market(2)) {
        const Instrument& fund = one->Of();
        if (fund.kind != InstrumentKind::OpenFund)
            continue;
        ++funds;
        const std::string founded = std::to_string(FundInfoOf(*one).inceptionDate);
        EXPECT_TRUE(holds("figs/reportdata/120108000.txt", "\t" + founded + "\t" + FundManagerOf(*one) + "\t")) << fund.code;
        const FundHoldRecord record = FundHoldingsOf(day, *one);
        for (int rank = 1; rank <= record.count; ++rank) {
            const std::string_view code = record.holdings[rank - 1].code;
            // The comparison serves as the market number: codes that start with 6 are looked up in
            // market 1, others in market 0.
            const std::string& share = market.Find(code.starts_with('6'), code.substr(0, 6))->name;
            // Ranks count from 1 in the table while the record's array starts at 0. The table must
            // give the share's name where the record gives its code.
            EXPECT_TRUE(holds("figs/reportdata/120203000.txt", fund.code + "\t20260930\t" + std::to_string(rank) + "\t" + share + "\t"));
        }
    }
    EXPECT_GT(funds, 0);
    EXPECT_FALSE(holds("figs/reportdata/120108000.txt", "申赎")) << "a code that only tells another fund's value";

    const auto cached = CMarketFiles(day).CacheFiles();
    // Decrypts a copy, so the cached files stay as they were for the next call.
    const auto decipher = [&cached](std::string_view name) {
        std::string bytes = std::ranges::find(cached, name, &CMarketFiles::NamedFile::name)->bytes;
        CBlowfish("PLANKS63528847_HOVRE", 20).Decrypt(bytes.data(), static_cast<std::uint32_t>(bytes.size() / 8 * 8));
        return bytes;
    };
    const auto holdings = Rows<FundHoldRecord>(decipher("jjhold.dat"));
    int closed = 0, open = 0;
    for (const FundBaseRecord& fund : Rows<FundBaseRecord>(decipher("jjbase.dat"))) {
        open += market.Find(openFundMarket, text::Field(fund.code)) != nullptr;
        // The bool is compared as a number: a money market fund must have no record of holdings,
        // and any other fund exactly one.
        EXPECT_EQ(std::ranges::count(holdings, text::Field(fund.code), [](const FundHoldRecord& one) { return text::Field(one.code); }),
            fund.kind != FundBaseRecord::MoneyMarket)
            << fund.code;
        const bool isClosed = fund.kind == FundBaseRecord::ClosedEnd;
        closed += isClosed;
        const std::string row = std::string(fund.code) + "\t" + fund.name + "\t" + fund.investmentType + "\t";
        EXPECT_TRUE(holds("figs/reportdata/120108000.txt", row)) << fund.code;
        // The column after the investment type must be 003002 for closed-end funds and something
        // else for the rest, so both answers are checked.
        EXPECT_EQ(holds("figs/reportdata/120108000.txt", row + "003002\t"), isClosed) << fund.code;
    }
    EXPECT_GT(closed, 0);
    // The open funds in the base records are counted against those of the market; one that is
    // missing from jjbase.dat would not show in the loop itself.
    EXPECT_EQ(open, funds) << "the fund page lacks some";
}

TEST(MarketFiles, RefusesWhatItCanNotWrite)
{
    std::string failure;
    EXPECT_FALSE(WriteMarket("/tmp", { .isSmall = true, .date = 19990101 }, failure));
    EXPECT_NE(failure, "");
    // Writing everything and writing the settings alone must each report that the folder can't be
    // made. The text is cleared first so that the message of an earlier failure does not count.
    for (const bool onlySettings : { false, true }) {
        failure.clear();
        EXPECT_FALSE(
            WriteMarket("/proc/nowhere", { .isSmall = true, .date = 20261225, .years = 1, .onlySettings = onlySettings }, failure));
        EXPECT_NE(failure, "");
    }
}

TEST(MarketFiles, TheNewsCommentOnADayOnceItIsOver)
{
    const std::string today = text::Format("[%d 150000 ]", SmallMarketDate);
    // The same search must fail while the day runs and succeed when it is over, so a comment that
    // is always there would be noticed too.
    for (const bool isOver : { false, true })
        EXPECT_EQ(NewsFileOfHost(SmallMarketDay(), MarketComments, isOver).find(today) != std::string::npos, isOver);

    CHostFiles files("");
    // The day belongs to SmallMarketDay(), so the deleter does nothing; the usual one would delete
    // an object that the pointer does not own.
    const std::shared_ptr<const CTradingDay> day(&SmallMarketDay(), [](const CTradingDay*) {});
    // Returns a copy of the file as it stands at that time of day, so morning stays as it was
    // through the later calls.
    const auto newsAt = [&](int hour, int minute) { return *files.Find("zhb.zip", CQuoteBoard(day, SecondOf(hour, minute))); };
    const std::string morning = newsAt(9, 0);
    // The file may change at 15:30 and not a minute earlier; until then it must be the same byte
    // for byte.
    EXPECT_EQ(newsAt(15, 29), morning);
    EXPECT_NE(newsAt(15, 30), morning);
}
