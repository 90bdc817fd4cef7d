// Every figure of every row, worked out once more in the plainest way.

#include "data/grids/reports/StrengthParamDlg.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/table/Instruments.h"
#include "tests/data/grids/ReportFixture.h"

namespace
{

using ReportFigures = ReportFixture;

constexpr DateRange Summer { 20260504, 20260830 }; // with many ex-rights days, up to a Sunday

double SumVolumes(const std::vector<DayRecord>& days, int first, int last)
{
    double sum = 0;
    for (int day = std::max(first, 0); day <= last; ++day)
        sum += days[static_cast<size_t>(day)].volume;
    return sum;
}

// Of five days, in shares of the newest one: 10 of before are a whole number of them.
double SumTraded(const CodeRecord& code, const std::vector<DayRecord>& days, int last)
{
    const auto total = [&code](const DayRecord& day) { return double { g_stockTable->GetShareCapitalAt(&code, day.date).total }; };
    double sum = 0;
    for (int day = std::max(last - 4, 0); day <= last; ++day) {
        const DayRecord& bar = days[static_cast<size_t>(day)];
        sum += bar.volume * std::round(total(days.back()) / total(bar) * 10) / 10;
    }
    return sum;
}

// As the chart has it: each day's volume against the shares that floated then.
double SumTurnovers(const CodeRecord& code, const std::vector<DayRecord>& days, int first, int last)
{
    double sum = 0;
    for (int day = first; day <= last; ++day) {
        const DayRecord& bar = days[static_cast<size_t>(day)];
        sum += bar.volume / 100.0 / g_stockTable->GetShareCapitalAt(&code, bar.date).floating;
    }
    return sum;
}

double SumAmounts(const std::vector<DayRecord>& days, int startDate)
{
    double sum = 0;
    for (const DayRecord& day : days)
        sum += day.date >= startDate ? day.amount : 0;
    return sum;
}

int FirstFrom(const std::vector<DayRecord>& days, int date)
{
    return static_cast<int>(std::ranges::count_if(days, [date](const DayRecord& day) { return day.date < date; }));
}

TEST_F(ReportFigures, OfAnInterval)
{
    std::vector<Row> results[2];
    for (const bool isAdjusted : { false, true }) {
        g_settings.adjustedHistory = isAdjusted;
        page.ShowInterval({ CategoryAShares, -1 }, Summer, CIntervalReportGrid::ByChange);
        const std::vector<Row>& rows = results[isAdjusted] = Rows();
        ASSERT_EQ(Sorted(Shown().GetRows()), Shares());
        for (size_t i = 0; i < rows.size(); ++i) {
            const CodeRecord& code = Code(Shown().GetRows()[i]);
            const Days days = isAdjusted ? AdjustedDaysOf(code, Summer.end) : DaysOf(code, Summer.end);
            const int start = FirstFrom(days, Summer.start), last = static_cast<int>(days.size()) - 1;
            if (start > last) {
                ExpectCell(rows[i], "收盘", {});
                continue;
            }
            double high = 0, low = 1e9;
            for (const DayRecord& day : std::span(days).subspan(static_cast<size_t>(start))) {
                high = std::max<double>(high, day.high);
                low = std::min<double>(low, day.low);
            }
            const double before = start ? days[static_cast<size_t>(start - 1)].close : days[0].open;
            const double amount = SumAmounts(days, days[static_cast<size_t>(start)].date);
            const Days index = DaysOf(*g_stockTable->FindCodeRecord(code.market ? "999999" : "399001", code.market), Summer.end);
            ExpectCell(rows[i], "前收盘", before);
            ExpectCell(rows[i], "最高", high);
            ExpectCell(rows[i], "最低", low);
            ExpectCell(rows[i], "收盘", Close(days));
            ExpectCell(rows[i], "涨跌幅度", Rise(Close(days), before)); // also of an unchanged one, which ranks between gains and losses
            ExpectCell(rows[i], "振荡幅度", Rise(high, low));
            ExpectCell(rows[i], "成交量", SumVolumes(days, start, last) / 100);
            ExpectCell(rows[i], "总金额", amount);
            ExpectCell(rows[i], "市场比%", amount * 100 / SumAmounts(index, Summer.start));
            ExpectCell(rows[i], "换手率%", SumTurnovers(code, days, start, last));
            const double volumeChange = isAdjusted ? Rise(SumTraded(code, days, last), SumTraded(code, days, start))
                                                   : Rise(SumVolumes(days, last - 4, last), SumVolumes(days, start - 4, start));
            ExpectCell(rows[i], "5日量变%", volumeChange);
        }
    }
    EXPECT_NE(results[0], results[1]);

    int command = CommandRangeChangeReport;
    for (const char* title : { "涨跌幅度", "换手率%", "5日量变%", "振荡幅度" }) {
        Command(command++);
        ExpectSortedBy(title, true);
    }
}

TEST_F(ReportFigures, OfAnIntervalAtItsEdges)
{
    const IndexList shares = Shares();
    const auto day = [](int date, float price) {
        return DayRecord {
            .date = date, .open = price - 1, .high = price + 1, .low = price - 2, .close = price, .amount = 1e6, .volume = 4000000000
        };
    };
    ReplaceDays(Code(shares[0]), { day(20260602, 11), day(20260603, 12), day(20260604, 15), day(20260901, 99) }); // listed inside it
    ReplaceDays(Code(shares[1]), { day(20260401, 11), day(20260901, 99) });                                       // suspended all through
    ReplaceDays(Code(shares[2]), {});
    g_settings.adjustedHistory = false;
    page.ShowInterval({ CategoryAShares, -1 }, Summer, CIntervalReportGrid::ByChange);
    ExpectCell(RowOf(shares[0]), "涨跌幅度", 50);
    ExpectCell(RowOf(shares[0]), "成交量", 1.2e8);
    ExpectCell(RowOf(shares[0]), "最低", 9);
    for (const int stock : { shares[1], shares[2] })
        EXPECT_EQ(std::ranges::count(RowOf(stock), "", &Row::value_type::second), 11);

    // A weekend has no figures; chosen by hand, it moves on to Monday.
    const DateRange weekend { 20261219, 20261220 };
    page.ShowInterval({ CategoryAShares, -1 }, weekend, CIntervalReportGrid::ByChange);
    ExpectCell(Rows().front(), "收盘", {});
    Shown<CIntervalReportGrid>().SetDateRange(weekend);
    EXPECT_TRUE(Heading().ends_with("区间:2026-12-21,一 - 2026-12-21,一 未复权"));
    const Days days = DaysOf(Code(shares[3]), 20261221);
    ExpectCell(RowOf(shares[3]), "前收盘", Close(days, 1));
    ExpectCell(RowOf(shares[3]), "成交量", days.back().volume / 100.0);
    ExpectCell(RowOf(shares[3]), "5日量变%", {}); // from that day to itself
}

TEST_F(ReportFigures, OfStrengthAgainstEachBase)
{
    const CodeRecord& old = Code(Shares()[0]);
    Days longer = DaysOf(old);
    longer.insert(longer.begin(), { { .date = 20250102, .close = 7 }, { .date = 20250103, .close = 8 } });
    ReplaceDays(old, longer);

    Command(CommandStrengthReport);
    robot.Later([] {
        CWnd::GetActiveWindow()->SetDlgItemText(CStrengthParamDlg::FirstEdit, "7");
        CWnd::GetActiveWindow()->SetDlgItemText(CStrengthParamDlg::FirstEdit + 4, "299");
        CWnd::GetActiveWindow()->SendMessage(WM_COMMAND, IDOK);
    });
    Command(CommandStrengthDays);

    const auto risesOf = [](int stock) {
        std::map<std::string, std::optional<double>> rises;
        const Days days = AdjustedDaysOf(Code(stock));
        for (const size_t back : { 1, 7, 5, 10, 20, 299 })
            rises[back == 1 ? "今日强" : std::to_string(back) + "日强"] =
                days.size() > back ? std::optional(Rise(Close(days), Close(days, back))) : std::nullopt;
        if (!days.empty() && days.back().date < MadeMarketDate) // suspended
            rises["今日强"].reset();
        const int yearAgo = days.empty() ? 0 : FirstFrom(days, days.back().date - 10000);
        rises["年强度"] = yearAgo ? std::optional(Rise(Close(days), days[static_cast<size_t>(yearAgo - 1)].close)) : std::nullopt;
        return rises;
    };
    const auto expectAgainst = [&](int base) {
        const std::vector<Row> rows = Rows();
        const auto ofBase = risesOf(base);
        ASSERT_EQ(rows.size(), Shares().size() + 1);
        for (const auto& [title, rise] : ofBase)
            ExpectCell(rows[0], title, rise);
        for (size_t i = 1; i < rows.size(); ++i) {
            const int stock = Shown().GetRows()[i - 1];
            for (const auto& [title, rise] : risesOf(stock))
                ExpectCell(rows[i], title, rise ? std::optional(*rise - ofBase.at(title).value_or(0)) : std::nullopt);
            const DayRecord last = AdjustedDaysOf(Code(stock)).back();
            for (const auto& [title, value] : { std::pair { "开盘", +last.open }, { "最高", +last.high }, { "最低", +last.low },
                     { "收盘", +last.close }, { "总金额", +last.amount } })
                ExpectCell(rows[i], title, value);
        }
    };
    expectAgainst(g_stockTable->GetCodeIndex("999999", Shanghai));
    for (const int base : { Shares()[0], Shares()[5] }) {
        page.ShowInstrument(base);
        Command(CommandMakeBase);
        expectAgainst(base);
    }
    EXPECT_TRUE(risesOf(Shares()[0]).at("年强度"));

    WriteBlockCodes(FavoritesBlock, IndexList { Shares()[1] });
    Command(CommandFavorites);
    EXPECT_TRUE(Heading().ends_with("基准:无"));
    ExpectCell(Rows().at(0), "5日强", risesOf(Shares()[1]).at("5日强"));
}

TEST_F(ReportFigures, OfAPastDayWithIndicators)
{
    constexpr int friday = 20260612;
    ASSERT_GE(
        ImportFormula("[OWN]\r\nkind=indicator\r\nformula=\r\n    DRAWTEXT(C>O,L,'x');TWICE:C*2;NEAR:C*0-0.0025;FAR:C*0-2500000000;\r\n"),
        0);
    g_settings.indicatorSorts = 3;
    g_settings.sortIndicators = { "KDJ", "MA", "OWN" };
    Formula(IndicatorFormula, "MA").parameters[0].values[DaySlot] = 3;
    ReplaceDays(Code(Shares()[0]), DaysOf(Code(Shares()[0]), friday - 1));
    Command(CommandHistoryReport);
    Shown<CReportAnalysisGrid>().ChooseDay(friday + 3);
    Command(CommandPreviousDay);
    EXPECT_TRUE(text::Find(Heading(), "日期:2026-06-12,五 指标:KDJ(9,3,3)   MA(3,") != std::string::npos);

    const std::vector<Row> rows = Rows();
    for (size_t i = 0; i < rows.size(); ++i) {
        const CodeRecord& code = Code(Shown().GetRows()[i]);
        Days days = AdjustedDaysOf(code);
        days.resize(static_cast<size_t>(FirstFrom(days, friday + 1)));
        if (days.empty() || days.back().date != friday) {
            EXPECT_EQ(std::ranges::count(rows[i], "", &Row::value_type::second), std::ssize(rows[i]) - 2);
            continue;
        }
        ExpectCell(rows[i], "涨幅%", Rise(Close(days), Close(days, 1)));
        ExpectCell(rows[i], "收盘", Close(days));
        ExpectCell(rows[i], "成交量", days.back().volume / 100.0);
        ExpectCell(rows[i], "总金额", +days.back().amount);
        ExpectCell(rows[i], "换手率%", SumTurnovers(code, days, static_cast<int>(days.size()) - 1, static_cast<int>(days.size()) - 1));
        ExpectCell(rows[i], "MA3", (Close(days) + Close(days, 1) + Close(days, 2)) / 3);
        ExpectCell(rows[i], "TWICE", Close(days) * 2);
        EXPECT_FALSE(rows[i].contains("NOTEXT1")) << "what is drawn is no figure";
    }
    ExpectSortedBy("涨幅%", true);
    const auto& report = Shown<CReportAnalysisGrid>();
    EXPECT_EQ(report.GetCell(report.GetRows()[0], report.GetColumnCount() - 1).shown.text, "-25.0亿") << "the column would cut it";
    const TableCell small = report.GetCell(report.GetRows()[0], report.GetColumnCount() - 2);
    EXPECT_EQ(small.shown.text + small.exported, "-0.0025-0.0025");

    // A Sunday is refused: the figures stay, under their own day.
    Shown<CReportAnalysisGrid>().ChooseDay(friday + 2);
    EXPECT_EQ(told, std::vector<std::string> { "本地无此日的数据(可能没有下载数据或此日非交易日)!" });
    EXPECT_EQ(Shown<CReportAnalysisGrid>().GetDate(), friday) << "the next step begins there";
    EXPECT_EQ(Rows(), rows);
    EXPECT_TRUE(text::Find(Heading(), "2026-06-12") != std::string::npos);

    for (int i = 0; i < 3; ++i)
        Command(CommandRemoveSortIndicator); // one stays
    EXPECT_TRUE(Rows()[0].contains("K") && !Rows()[0].contains("MA3"));
}

TEST_F(ReportFigures, OfIndicatorsThatCountSharesAsTheirBarsDo)
{
    ASSERT_GE(ImportFormula("[OWN]\r\nkind=indicator\r\nformula=\r\n    SHARES:CAPITAL;\r\n"), 0);
    g_settings.indicatorSorts = 1;
    g_settings.sortIndicators = { "OWN" };
    std::vector<Row> rows[2][2];
    for (const bool isAdjusted : { false, true }) {
        for (const bool withVolumes : { false, true }) {
            g_settings.adjustedHistory = isAdjusted;
            g_state.adjustment.volumes = withVolumes;
            Command(CommandHistoryReport);
            Shown<CReportAnalysisGrid>().ChooseDay(20260612);
            Command(CommandRecalculate);
            rows[isAdjusted][withVolumes] = Rows();
        }
    }
    g_state.adjustment.volumes = false;
    EXPECT_EQ(rows[false][true], rows[false][false]) << "nothing is adjusted";
    EXPECT_NE(rows[true][true], rows[true][false]);
}

TEST_F(ReportFigures, OfTodayWhereTheDayBeforeWasNotDownloaded)
{
    const int stock = Shares()[0];
    const CodeRecord& code = Code(stock);
    ReplaceDays(code, DaysOf(code, MadeMarketDate - 2));
    QuoteRecord quote {};
    g_stockTable->GetQuote(&code, &quote);
    quote.prevClose = 10;
    quote.last = quote.open = quote.high = quote.low = 10.5f;
    g_stockTable->SetQuote(code.market, code.index, &quote);
    Command(CommandHistoryReport);
    ExpectCell(RowOf(stock), "涨幅%", 5);
    Command(CommandStrengthReport);
    ExpectCell(RowOf(stock), "今日强", 5 - std::stod(Rows()[0].at("今日强")));
}

TEST_F(ReportFigures, OfBlocksTodayAndOverAnInterval)
{
    // The very first instrument leads the favourites, beyond the day's limit. The index among them has the shares of its whole
    // market, which count neither as a weight nor for turnover or earnings.
    const auto index = static_cast<std::int16_t>(g_stockTable->GetCodeIndex("399001", Shenzhen));
    Code(index).floatShares = Code(index).finance.totalShares = 4e9f;
    Code(index).reportMonths = 9;
    WriteBlockCodes(FavoritesBlock, IndexList { 0, Shares()[1], index });
    QuoteRecord soaring {};
    g_stockTable->GetQuote(&Code(0), &soaring);
    soaring.last = soaring.prevClose * 1.15f;
    g_stockTable->SetQuote(Code(0).market, Code(0).index, &soaring);
    std::map<std::string, IndexList> blocks { { "自选股", GetBlockCodes(FavoritesBlock) }, { "条件股", GetBlockCodes(ConditionBlock) } };
    for (int block = 0; block < BlockClass0; ++block)
        blocks.try_emplace(GetCategoryName(-1, block), GetCategoryCodes(block, -1));

    for (const bool isToday : { true, false }) {
        if (!isToday)
            WriteBlockCodes(FavoritesBlock, blocks["自选股"] = { Shares()[0], Shares()[1], index });
        isToday ? Command(CommandHotBlockReport) : page.ShowHotBlocks(Summer);
        const std::vector<Row> rows = Rows();
        ASSERT_GT(rows.size(), 60u);
        std::map<std::string, double> amounts;
        double total = 0;
        for (const Row& row : rows) {
            const IndexList& members = blocks.at(row.at("板块名称"));
            double count = 0, rises = 0, weighted = 0, weights = 0, lots = 0, amount = 0, shares = 0, value = 0, profit = 0, best = 0.01;
            int rising = 0;
            std::string leader;
            for (const int stock : members) {
                const CodeRecord& code = Code(stock);
                QuoteRecord quote {};
                g_stockTable->GetQuote(&code, &quote);
                const Days days = AdjustedDaysOf(code, Summer.end);
                if (isToday ? quote.last <= 0 : days.empty())
                    continue;
                const int first = std::max(FirstFrom(days, Summer.start), 1);
                const double rise = isToday ? std::clamp(Rise(quote.last, quote.prevClose), -10.1, 10.1)
                                            : Rise(Close(days), days[static_cast<size_t>(first - 1)].close);
                const double price = quote.last > 0 ? quote.last : quote.prevClose;
                count += 1, rises += rise, rising += rise > 0.01;
                amount += isToday ? quote.amount : SumAmounts(days, days[static_cast<size_t>(first - 1)].date + 1);
                if (rise >= best)
                    best = rise, leader = code.name;
                if (stock == index)
                    continue;
                weighted += rise * price * code.floatShares, weights += price * code.floatShares, shares += code.floatShares;
                if (code.floatShares > 0)
                    lots += isToday ? quote.volume : SumVolumes(days, first, static_cast<int>(days.size()) - 1) / 100;
                if (code.reportMonths > 0)
                    value += price * code.finance.totalShares, profit += code.finance.netProfit * 12.0 / code.reportMonths;
            }
            const auto ratio = [](double part, double whole) { return whole > 0 ? std::optional(part / whole) : std::nullopt; };
            ExpectCell(row, "均涨幅%", ratio(rises, count));
            ExpectCell(row, "权涨幅%", ratio(weighted, weights));
            ExpectCell(row, "换手率%", ratio(lots, shares));
            ExpectCell(row, "市盈(动)", ratio(value, profit));
            ExpectCell(row, "总成交", members.empty() ? std::nullopt : std::optional(amount));
            EXPECT_EQ(row.at("领涨股票"), leader);
            EXPECT_EQ(row.at("涨股比"), members.empty() ? "" : text::Format("%d/%zu", rising, members.size()));
            total += amounts[row.at("板块名称")] = amount;
        }
        for (const Row& row : rows)
            ExpectCell(row, "市场比%", row.at("涨股比").empty() ? std::nullopt : std::optional(amounts[row.at("板块名称")] * 100 / total));
        ExpectSortedBy("均涨幅%", true);
    }
}

// Hosts tell the flows of past days for shares alone.
TEST_F(ReportFigures, OfBlocksTakeNoIndexsFlowOfTodayForThatOfManyDays)
{
    g_exdayStore = std::make_unique<CExdayStore>(g_strHistoryPath);
    g_state.tradingDate = MadeMarketDate;
    for (const auto& [market, code] : { std::pair(Shenzhen, 1), std::pair(Shanghai, 600000) }) {
        const ExdayRecord past { .flow = { .date = MadeMarketDate - 1, .scaleA = 1e6F, .groupA = { 500 } }, .code = code };
        ASSERT_TRUE(g_exdayStore->MergeBatch(
            market, std::array { ExdayBatch { past.flow.date, { reinterpret_cast<const char*>(&past), sizeof past } } }));
    }
    const auto share = static_cast<std::int16_t>(g_stockTable->GetCodeIndex("600000", Shanghai));
    const auto index = static_cast<std::int16_t>(g_stockTable->GetCodeIndex("999999", Shanghai));
    for (const int stock : { share, index }) {
        const FlowStatHeader header {};
        FlowStatRecord today { .factors = { 1e6F, 1e6F, 1e6F } };
        today.counts[2][0][0] = 500;
        g_stockTable->SetFlowStats(Shanghai, Code(stock).index, &header, &today);
    }
    UpdateMultiDayStats();

    const auto flowsOf = [](const IndexList& members) { return CBlockStatistician({}).Sum(members).flows; };
    const auto ofShare = flowsOf({ share }), ofIndex = flowsOf({ index }), ofBoth = flowsOf({ share, index });
    EXPECT_GT(ofIndex[0], 0);
    EXPECT_EQ(ofBoth[0], ofShare[0] + ofIndex[0]);
    for (const size_t window : { 1, 2 }) {
        EXPECT_GT(ofShare[window], ofShare[0]);
        EXPECT_EQ(ofIndex[window], NoCellValue);
        EXPECT_EQ(ofBoth[window], ofShare[window]);
    }
}

} // namespace
