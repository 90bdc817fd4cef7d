/*
 * Holds the constant tables from which the instruments of the market are made, and hands them out
 * as spans. Indexes, futures and world quotes have a row for each code or product, while shares,
 * bonds, funds and the like come from runs of codes that are counted out later. Futures and world
 * rows point by timeRecord into the table of trading hours, whose order therefore has to follow
 * TimeRecordNumber. Indexes point by their argument to industries and groups, so those lists can't
 * be reordered without a look at this one.
 */
#include "quotehost/InstrumentTables.h"

#include "data/records/Records.h"
#include "quotehost/TradingHours.h"

namespace
{

// What the argument means depends on the rule: for Largest and LargestOfBoth it is the number of
// members, for Industry a position in Industries() (16 is 农林牧渔), for Group a position in
// IndustryGroups() (4 is 机械设备). The 2 and 300 of Board are the first three digits of codes such as
// 002001 and 300001. A twin shares only the seed of its walk, so level, rule and argument must be
// repeated alike in both rows: 399300 and 000300 both have 4100, LargestOfBoth and 300.
constexpr IndexPlan indexes[] = {
    { Shenzhen, "399001", "深证成指", 10430, IndexRule::Largest, 500, nullptr },
    { Shenzhen, "399002", "深成指Ａ", 11260, IndexRule::Shares, 0, nullptr },
    { Shenzhen, "399003", "深成指Ｂ", 5830, IndexRule::ForeignShares, 0, nullptr },
    { Shenzhen, "399004", "深证100R", 5870, IndexRule::Largest, 100, nullptr },
    { Shenzhen, "399005", "中小板指", 6630, IndexRule::Board, 2, nullptr },
    { Shenzhen, "399006", "创业板指", 1800, IndexRule::Board, 300, nullptr },
    { Shenzhen, "399007", "深证300", 4280, IndexRule::Largest, 300, nullptr },
    { Shenzhen, "399008", "中小300", 1250, IndexRule::Board, 2, nullptr },
    { Shenzhen, "399100", "新 指 数", 8120, IndexRule::Market, 0, nullptr },
    { Shenzhen, "399101", "中小板综", 9260, IndexRule::Board, 2, nullptr },
    { Shenzhen, "399102", "创业板综", 2160, IndexRule::Board, 300, nullptr },
    { Shenzhen, "399106", "深证综指", 1720, IndexRule::Market, 0, nullptr },
    { Shenzhen, "399107", "深证Ａ指", 1800, IndexRule::Shares, 0, nullptr },
    { Shenzhen, "399108", "深证Ｂ指", 970, IndexRule::ForeignShares, 0, nullptr },
    { Shenzhen, "399231", "农林指数", 1210, IndexRule::Industry, 16, nullptr },
    { Shenzhen, "399232", "采矿指数", 2080, IndexRule::Industry, 19, nullptr },
    { Shenzhen, "399236", "批零指数", 1420, IndexRule::Industry, 11, nullptr },
    { Shenzhen, "399239", "ＩＴ指数", 1950, IndexRule::Industry, 23, nullptr },
    { Shenzhen, "399241", "地产指数", 2650, IndexRule::Industry, 10, nullptr },
    { Shenzhen, "399300", "沪深300", 4100, IndexRule::LargestOfBoth, 300, "000300" },
    { Shenzhen, "399305", "基金指数", 6210, IndexRule::Funds, 0, nullptr },
    { Shenzhen, "399903", "中证100", 4020, IndexRule::LargestOfBoth, 100, "000903" },
    { Shanghai, "000001", "上证指数", 3050, IndexRule::Market, 0, "999999" },
    { Shanghai, "000002", "Ａ股指数", 3195, IndexRule::Shares, 0, "999998" },
    { Shanghai, "000003", "Ｂ股指数", 256, IndexRule::ForeignShares, 0, "999997" },
    { Shanghai, "000004", "工业指数", 2310, IndexRule::Group, 4, nullptr },
    { Shanghai, "000005", "商业指数", 2740, IndexRule::Group, 8, nullptr },
    { Shanghai, "000006", "地产指数", 6480, IndexRule::Industry, 10, nullptr },
    { Shanghai, "000007", "公用指数", 4980, IndexRule::Industry, 15, nullptr },
    { Shanghai, "000008", "综合指数", 2890, IndexRule::Industry, 24, nullptr },
    { Shanghai, "000009", "上证380", 4870, IndexRule::Largest, 560, nullptr },
    { Shanghai, "000010", "上证180", 8790, IndexRule::Largest, 180, nullptr },
    { Shanghai, "000011", "基金指数", 6110, IndexRule::Funds, 0, nullptr },
    { Shanghai, "000012", "国债指数", 176, IndexRule::Bonds, 0, nullptr },
    { Shanghai, "000013", "企债指数", 243, IndexRule::Bonds, 12, nullptr },
    { Shanghai, "000016", "上证50", 3060, IndexRule::Largest, 50, nullptr },
    { Shanghai, "000017", "新 综 指", 2580, IndexRule::Shares, 0, nullptr },
    { Shanghai, "000300", "沪深300", 4100, IndexRule::LargestOfBoth, 300, nullptr },
    { Shanghai, "000903", "中证100", 4020, IndexRule::LargestOfBoth, 100, nullptr },
    { Shanghai, "880001", "总 市 值", 1000, IndexRule::Both, 0, nullptr },
    { Shanghai, "880002", "流通市值", 1000, IndexRule::Both, 0, nullptr },
    { Shanghai, "880003", "平均股价", 1000, IndexRule::Both, 0, nullptr },
    { Shanghai, "999997", "Ｂ股指数", 256, IndexRule::ForeignShares, 0, nullptr },
    { Shanghai, "999998", "Ａ股指数", 3195, IndexRule::Shares, 0, nullptr },
    { Shanghai, "999999", "上证指数", 3050, IndexRule::Market, 0, nullptr },
};

using enum InstrumentKind;

// Codes are numbers here and get their leading zeros later: 10107 with 80 codes in steps of 3 runs
// from 010107 to 010344, and a sample of 40 leaves the small market 010107 and 010227. Runs of one
// market must not overlap, or two instruments would share a code. The run from 510050 goes in
// steps of 10 because the code after each fund on 510 is taken by its value. The repo runs have
// nine codes, one for each term that MakeBond() knows.
constexpr CodeRun runs[] = {
    { Shenzhen, 1, 480, 2, Share, 30 },
    { Shenzhen, 2001, 760, 1, Share, 30 },
    { Shenzhen, 30001, 8, 1, Warrant, 4 },
    { Shenzhen, 101001, 60, 9, Bond, 30 },
    { Shenzhen, 112001, 70, 3, Bond, 35 },
    { Shenzhen, 123001, 50, 2, Convertible, 25 },
    { Shenzhen, 131800, 9, 1, Repo, 9 },
    { Shenzhen, 159901, 90, 1, Fund, 18 },
    { Shenzhen, 160105, 110, 7, Fund, 55 },
    { Shenzhen, 184688, 12, 3, Fund, 12 },
    { Shenzhen, 200011, 48, 12, ForeignShare, 16 },
    { Shenzhen, 300001, 760, 1, Share, 30 },
    { Shenzhen, 400002, 40, 1, TransferShare, 20 },
    { Shanghai, 10107, 80, 3, Bond, 40 },
    { Shanghai, 113001, 40, 1, Convertible, 20 },
    { Shanghai, 122001, 110, 2, Bond, 55 },
    { Shanghai, 204001, 9, 1, Repo, 9 },
    { Shanghai, 500001, 12, 3, Fund, 12 },
    { Shanghai, 510050, 110, 10, Fund, 22 },
    { Shanghai, 580001, 10, 1, Warrant, 5 },
    { Shanghai, 600000, 900, 1, Share, 20 },
    { Shanghai, 601002, 260, 3, Share, 20 },
    { Shanghai, 603000, 560, 1, Share, 28 },
    { Shanghai, 900901, 50, 1, ForeignShare, 16 },
};

// The tick is in units of the price and must come out whole in hundredths, as prices of at most
// two decimals are counted: 0.02 for gold becomes 2, 0.2 for the index future 20. Price times
// multiplier is the money in one contract, for gold 452 * 1000 = 452000. Extended markets are not
// sorted later, so the order of the rows is the order in the list of instruments.
constexpr FuturesProduct products[] = {
    { 28, "CF", "棉花", 14800, 5, 5, 0, TimeFutures, 8 },
    { 28, "ER", "籼稻", 2700, 1, 20, 0, TimeFutures, 8 },
    { 28, "RO", "菜油", 8600, 2, 10, 0, TimeFutures, 8 },
    { 28, "SR", "白糖", 6100, 1, 10, 0, TimeFutures, 7 },
    { 28, "TA", "ＰＴＡ", 5200, 2, 5, 0, TimeFutures, 7 },
    { 28, "WS", "强麦", 2950, 1, 20, 0, TimeFutures, 7 },
    { 28, "WT", "硬麦", 2750, 1, 50, 0, TimeFutures, 7 },
    { 29, "A", "豆一", 4600, 1, 10, 0, TimeFutures, 8 },
    { 29, "B", "豆二", 3900, 1, 10, 0, TimeFutures, 8 },
    { 29, "C", "玉米", 2450, 1, 10, 0, TimeFutures, 8 },
    { 29, "J", "焦炭", 2150, 0.5, 100, 1, TimeFutures, 12 },
    { 29, "L", "塑料", 8100, 5, 5, 0, TimeFutures, 8 },
    { 29, "M", "豆粕", 3250, 1, 10, 0, TimeFutures, 8 },
    { 29, "P", "棕榈", 7400, 2, 10, 0, TimeFutures, 8 },
    { 29, "V", "ＰＶＣ", 6100, 5, 5, 0, TimeFutures, 8 },
    { 29, "Y", "豆油", 7900, 2, 10, 0, TimeFutures, 8 },
    { 30, "AL", "沪铝", 18800, 5, 5, 0, TimeFutures, 9 },
    { 30, "AU", "黄金", 452, 0.02, 1000, 2, TimeNightFutures, 8 },
    { 30, "CU", "沪铜", 68000, 10, 5, 0, TimeFutures, 9 },
    { 30, "FU", "燃油", 3100, 1, 10, 0, TimeFutures, 10 },
    { 30, "PB", "沪铅", 15600, 5, 5, 0, TimeFutures, 9 },
    { 30, "RB", "螺纹", 3900, 1, 10, 0, TimeFutures, 9 },
    { 30, "RU", "橡胶", 13200, 5, 10, 0, TimeFutures, 9 },
    { 30, "ZN", "沪锌", 22600, 5, 5, 0, TimeFutures, 9 },
    { 47, "IF", "沪深", 4100, 0.2, 300, 1, TimeIndexFutures, 10 },
};

// The level is where the walk begins, and the decimals decide how it is counted: 1.0850 with four
// decimals is kept as 10850. HSI must stay in this table, because Hong Kong's index warrants look
// it up by that code.
constexpr WorldPlan world[] = {
    { 10, "EURUSD", "欧元美元", 1.0850, 4, Currency, 4, TimeWorld },
    { 10, "GBPUSD", "英镑美元", 1.2700, 4, Currency, 4, TimeWorld },
    { 10, "USDCNY", "美元人民币", 7.1200, 4, Currency, 4, TimeWorld },
    { 10, "USDJPY", "美元日元", 146.20, 4, Currency, 4, TimeWorld },
    { 12, "A11", "美洲工业指数", 33800, 2, Index, 5, TimeWorld },
    { 12, "A12", "美洲科技指数", 13600, 2, Index, 5, TimeWorld },
    { 12, "A13", "美洲综合指数", 4400, 2, Index, 5, TimeWorld },
    { 12, "B11", "欧洲岛国指数", 7500, 2, Index, 5, TimeWorld },
    { 12, "B12", "欧洲中部指数", 15900, 2, Index, 5, TimeWorld },
    { 12, "C11", "亚太东部指数", 32600, 2, Index, 5, TimeWorld },
    { 12, "C12", "亚太海岛指数", 16400, 2, Index, 5, TimeWorld },
    { 12, "C13", "亚太南部指数", 3200, 2, Index, 5, TimeWorld },
    { 12, "D11", "航运运价指数", 1650, 2, Index, 5, TimeWorld },
    { 12, "D12", "美元指数", 103.40, 2, Index, 5, TimeWorld },
    { 27, "HSI", "恒生指数", 19800, 2, Index, 5, TimeHongKong },
    { 27, "GEM", "创业板指数", 32, 2, Index, 5, TimeHongKong },
    { 27, "HZ5014", "国企指数", 6900, 2, Index, 5, TimeHongKong },
    { 27, "HZ5015", "红筹指数", 3700, 2, Index, 5, TimeHongKong },
};

// In the order of TimeRecordNumber.
constexpr TradingHours hours[] = {
    { { { 570, 720 }, { 780, 960 } } },
    { { { 540, 615 }, { 630, 690 }, { 810, 900 } } },
    { { { 555, 690 }, { 780, 915 } } },
    { { { 570, 690 }, { 780, 900 } } },
    { { { 480, 1320 } } },
    { { { 1260, 1590 }, { 1980, 2055 }, { 2070, 2130 }, { 2250, 2340 } } },
};

} // namespace

// Periods are in minutes from midnight: 570 to 690 is 9:30 to 11:30. The night row starts at 21:00
// and runs on past 1440: 1590 is 2:30 of the next morning, and 1980 is 9:00, so its last three
// periods are those of ordinary futures plus 1440. Rows with fewer than four periods leave the
// rest zero.
std::span<const TradingHours> ExtendedHours() { return hours; }
std::span<const IndexPlan> IndexPlans() { return indexes; }
std::span<const CodeRun> CodeRuns() { return runs; }
std::span<const FuturesProduct> FuturesProducts() { return products; }
std::span<const WorldPlan> WorldPlans() { return world; }
