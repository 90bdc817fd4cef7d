// The table of all columns. Its order is that of the numbers that files, menus and the quote host use.

#include "data/grids/CellValues.h"
#include "data/grids/GridColumns.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"

using namespace cells;
using enum NumberFormat;
using enum CellColor;

// By the numbers of GridColumnId; each tenth row has its own beside it. Columns without a value are kept for lists of former versions.
const std::array<GridColumn, GridColumnCount> GridColumns = { {
    { "代码", 7, CodeText, AsName }, // 0
    { "名称", 10, NameText, AsName },
    { "昨收", 8, PrevClose, Price, AsFigure },
    { "今开", 8, OpenPrice, Price, AgainstClose },
    { "最高", 8, HighPrice, Price, AgainstClose },
    { "最低", 8, LowPrice, Price, AgainstClose },
    { "现价", 8, LastPrice, Price, AgainstClose },
    { "买入价", 7, BidPrice, Price, AgainstClose },
    { "卖出价", 7, AskPrice, Price, AgainstClose },
    { "总量", 7, Volume, Money, AsVolume },
    { "总金额", 9, AmountTraded, Amount, AsValue }, // 10
    { "现量", 6, CurrentVolume, Count, ByTrade },
    { "涨跌", 8, Change, Price, BySign },
    { "所属行业", 9, IndustryText, Plain },
    { "涨幅%", 7, ChangePercent, Two, BySign },
    { "振幅%", 7, Amplitude, Two, AsFigure },
    { "均价", 8, AveragePrice, Price, AgainstClose },
    { "市盈(动)", 8, EarningsRatio, Earnings, AsFigure },
    { "委比%", 7, OrderRatio, Two, BySign },
    { "内盘", 7, InnerVolume, Count, AsFall },
    { "外盘", 7, OuterVolume, Count, AsRise }, // 20
    { "内外比", 7, InnerToOuter, Two, AsFigure },
    { "委量差", 7, OrderDifference, SignedCount, AsFigure },
    { "买量一", 7, BidVolume, Count, AsVolume },
    { "卖量一", 7, AskVolume, Count, AsVolume },
    { "买价一", 8, BidPrice, Price, AgainstClose },
    { "卖价一", 8, AskPrice, Price, AgainstClose },
    { "买价二", 7 },
    { "买量二", 7 },
    { "卖价二", 7 },
    { "卖量二", 7 }, // 30
    { "买价三", 7 },
    { "买量三", 7 },
    { "卖价三", 7 },
    { "卖量三", 7 },
    { "量比", 6, VolumeRatio, Two, ByRatio },
    { "换手%", 7, Turnover, Two, AsFigure },
    { "流通股本", 12, FloatShares, Two, Plain },
    { "流通市值", 10, FloatValue, HundredMillions, AsFigure },
    { "AB股总市值", 11, DomesticValue, HundredMillions, AsFigure },
    { "所属地区", 9, RegionText, Plain }, // 40
    { "空栏目", 9 },
    { "空栏目", 9 },
    { "空栏目", 9 },
    { "空栏目", 9 },
    { "强弱度%", 9, Strength, Two, AsFigure },
    { "涨速%", 7, Speed, Two, BySign },
    { "活跃度", 7, Activity, Whole, AsFigure },
    { "每笔均量", 9, VolumePerTrade, Money, AsVolume },
    { "每笔换手", 9, TurnoverPerTrade, Four, AsFigure },
    { "财务更新", 9, FinanceDate, Whole, Plain }, // 50
    { "上市日期", 9, ListingDate, Whole, Plain },
    { "总股本(万)", 12, TotalShares, Two, Plain },
    { "市现率", 9, PriceToCash, Two, AsFigure },
    { "利润同比%", 11, FinanceFigure, Two, Plain },
    { "收入同比%", 11, FinanceFigure, Two, Plain },
    { "B股(或A)", 11, FinanceFigure, Two, Plain },
    { "H股", 11, FinanceFigure, Two, Plain },
    { "市销率", 9, PriceToSales, Two, AsFigure },
    { "总资产(万)", 13, FinanceFigure, Two, Plain },
    { "流动资产", 12, FinanceFigure, Two, Plain }, // 60
    { "固定资产", 12, FinanceFigure, Two, Plain },
    { "无形资产", 12, FinanceFigure, Two, Plain },
    { "股东人数", 10, FinanceFigure, Whole, Plain },
    { "流动负债", 12, FinanceFigure, Two, Plain },
    { "空栏目", 12, FinanceFigure, Two, Plain },
    { "公积金", 12, FinanceFigure, Two, Plain },
    { "净资产", 12, FinanceFigure, Two, Plain },
    { "营业收入", 12, FinanceFigure, Two, Plain },
    { "营业成本", 12, FinanceFigure, Two, Plain },
    { "应收帐款", 12, FinanceFigure, Two, Plain }, // 70
    { "营业利润", 11, FinanceFigure, Two, Plain },
    { "投资收益", 11, FinanceFigure, Two, Plain },
    { "经营现金流", 11, FinanceFigure, Two, Plain },
    { "总现金流", 11, FinanceFigure, Two, Plain },
    { "存货", 11, FinanceFigure, Two, Plain },
    { "利润总额", 11, FinanceFigure, Two, Plain },
    { "税后利润", 11, FinanceFigure, Two, Plain },
    { "净利润", 11, FinanceFigure, Two, Plain },
    { "未分利润", 11, FinanceFigure, Two, Plain },
    { "调整后净资", 11, FinanceFigure, Two, Plain }, // 80
    { "净益率%", 9, ReturnOnEquity, TwoWithReport, Plain },
    { "每股未分配", 11, UndistributedPerShare, Two, Plain },
    { "每股收益", 9, EarningsPerShare, ThreeWithReport, Plain },
    { "每股公积", 9, ReservePerShare, Two, Plain },
    { "每股净资", 9, AssetsPerShare, Two, Plain },
    { "权益比", 8, EquityRatio, Two, Plain },
    { "净利润率%", 10, ProfitMargin, Two, Plain },
    { "外汇简称", 8 },
    { "结算", 8, Settlement, Price, AgainstClose },
    { "昨结", 9, PrevSettlement, Price, AgainstClose }, // 90
    { "买卖差价", 8 },
    { "每手", 8, LotSize, Whole, Plain },
    { "币种", 8 },
    { "均价", 8 },
    { "收益率", 8 },
    { "年高", 8, YearHigh, Price, AgainstClose },
    { "年低", 8, YearLow, Price, AgainstClose },
    { "参考价", 8, ReferencePrice, Price, AgainstClose },
    { "参考量", 8, ReferenceVolume, Whole, AsVolume },
    { "每股股息", 10, Dividend, Two, Plain }, // 100
    { "市盈", 7, DeliveredEarningsRatio, Two, AsFigure },
    { "类型", 7, WarrantTypeText, Plain },
    { "方式", 6, ExerciseStyleText, Plain },
    { "行权比例", 9, ExerciseRatio, TrimmedThree, Plain },
    { "行权价", 9, ExercisePrice, Price, Plain },
    { "到期日", 9, ExpiryDate, Whole, Plain },
    { "仓差", 9, OpenInterestChange, Whole, AsValue },
    { "开仓", 9, OpenedVolume, Whole, AsValue },
    { "平仓", 8, ClosedVolume, Whole, AsValue },
    { "市净率", 9, PriceToBook, Two, AsFigure }, // 110
    { "销售毛利率%", 12, GrossMargin, Two, Plain },
    { "营业利润率%", 12, OperatingMargin, Two, Plain },
    { "DDX", 7, ManyDays, Two, BySign },
    { "DDY", 7, ManyDays, Two, BySign },
    { "DDX", 7, ManyDays, Two, BySign },
    { "DDY", 7, ManyDays, Two, BySign },
    { "DDX天数___连红", 7, ManyDays, Whole, AsValue },
    { "DDX天数___10日红", 7, ManyDays, Whole, AsValue },
    { "空栏目", 11 },
    { "空栏目", 11 }, // 120
    { "主力净买", 10, ManyDays, Big, BySign },
    { "主力净买", 10, ManyDays, Big, BySign },
    { "空栏目", 11 },
    { "主力活跃%", 11, ManyDays, Two, AsValue },
    { "主力活跃%", 11, ManyDays, Two, AsValue },
    { "空栏目", 10 },
    { "空栏目", 10 },
    { "总盘___委比%", 8, FlowHeader, Two, BySign },
    { "逐笔均量", 9, FlowHeader, Two, AsFigure },
    { "H股代码", 8, PairCodeText, AsName }, // 130
    { "H股名称", 17, PairNameText, AsName },
    { "H现价", 9, PairLast, Three, AgainstPair },
    { "H涨幅%", 9, PairChange, Two, BySign },
    { "H总量", 9, PairVolume, Money, AsVolume },
    { "H股本", 8, HShares, Two, Plain },
    { "H换手%", 9, PairTurnover, Two, AsFigure },
    { "溢价(汇)", 8, PairPremium, Three, BySign },
    { "溢价率%", 9, PairPremiumPercent, Two, BySign },
    { "空栏目", 10 },
    { "总盘___委量差", 8, FlowHeader, SignedCount, AsFigure }, // 140
    { "总盘___卖占比%", 9, FlowHeader, Two, AsFigure },
    { "空栏目", 6 },
    { "空栏目", 6 },
    { "空栏目", 9 },
    { "资金帐号", 9 },
    { "资金余额", 11 },
    { "当前股数量", 10 },
    { "可卖量", 8 },
    { "今买量", 11 },
    { "今卖量", 11 }, // 150
    { "委买量", 8 },
    { "委卖量", 8 },
    { "成本价", 7 },
    { "标志", 5 },
    { "成交量", 8 },
    { "成交价", 7 },
    { "成交时间", 9 },
    { "委托量", 8 },
    { "委托价", 7 },
    { "撤单量", 8 }, // 160
    { "委托时间", 9 },
    { "空栏目", 9 },
    { "空栏目", 9 },
    { "空栏目", 12 },
    { "空栏目", 12 },
    { "决策信号", 10, SignalText, Plain },
    { "溢价", 7, Premium, Two, BySign },
    { "最新净值", 9, LastPrice, Four, AgainstClose },
    { "累计净值", 9, NetValue, Four, AsFigure },
    { "万份收益", 9, NetValue, Four, AsFigure }, // 170
    { "7日年化收益率%", 15, LastPrice, Four, AgainstClose },
    { "最新数值", 10, LastPrice, Two, AgainstClose },
    { "上期数值", 10, PrevClose, Two, AsFigure },
    { "最新日期", 9, LatestDate, Whole, ByDate },
    { "最近份额", 9, FundUnits, Amount, AsValue },
    { "认购户数", 9, FundHouseholds, Whole, AsInfo },
    { "状态", 7, FundPhaseText, Plain },
    { "基金类型", 9, FundTypeText, Plain },
    { "产品类型", 10, FundProductText, Plain },
    { "投资风格", 13, FundStyleText, AsInfo }, // 180
    { "成立日期", 10, FundDateText, Plain },
    { "基金经理", 19, FundManagerText, Plain },
    { "基金公司", 17, FundCompanyText, Plain },
    { "持股数量", 9 },
    { "持股市值", 10 },
    { "占基金比%", 9 },
    { "上期数量", 9 },
    { "风险等级", 13, RiskText, Plain },
    { "最后交易日", 11, LastTradingDate, Whole, Plain },
    { "样本数", 8, IndexFigure, Whole, Plain }, // 190
    { "样本均价", 9, IndexFigure, Two, Plain },
    { "平均股本(亿)", 13, IndexFigure, Two, Plain },
    { "总市值(万亿)", 12, IndexFigure, Two, Plain },
    { "占比(%)", 8, IndexFigure, Two, Plain },
    { "静态市盈率", 11, IndexFigure, Two, Plain },
    { "方向", 6, StrategyDirectionText, Plain },
    { "发行量(万)", 10, HShares, Two, Plain },
    { "上市日", 10, ListingDate, Whole, Plain },
    { "最后交易日", 11, LastWarrantDate, Whole, Plain },
    { "收回价", 9, CallPrice, Three, Plain }, // 200
    { "空栏目", 7 },
    { "空栏目", 7 },
    { "空栏目", 7 },
    { "#F#分钟___换手%", 7, Flow, Two, AsFigure },
    { "3日___换手%", 7, Flow, Two, AsFigure },
    { "5日___换手%", 7, Flow, Two, AsFigure },
    { "10日___换手%", 7, Flow, Two, AsFigure },
    { "3日___涨幅%", 7, Flow, Two, BySign },
    { "5日___涨幅%", 7, Flow, Two, BySign },
    { "10日___涨幅%", 7, Flow, Two, BySign }, // 210
    { "净流入", 9, Flow, Big, BySign },
    { "大宗流入", 9, Flow, Big, BySign },
    { "非大宗流入", 10, Flow, Big, BySign },
    { "相对流量%", 10, Flow, Big, BySign },
    { "大宗流量%", 10, Flow, Big, BySign },
    { "#F#分钟___净流入", 9, Flow, Big, BySign },
    { "#F#分钟___大宗流入", 9, Flow, Big, BySign },
    { "#F#分钟___非大宗流入", 10, Flow, Big, BySign },
    { "#F#分钟___相对流量%", 10, Flow, Big, BySign },
    { "#F#分钟___大宗流量%", 10, Flow, Big, BySign }, // 220
    { "3日___净流入", 9, Flow, Big, BySign },
    { "3日___大宗流入", 9, Flow, Big, BySign },
    { "3日___非大宗流入", 10, Flow, Big, BySign },
    { "3日___相对流量%", 10, Flow, Big, BySign },
    { "3日___大宗流量%", 10, Flow, Big, BySign },
    { "5日___净流入", 9, Flow, Big, BySign },
    { "5日___大宗流入", 9, Flow, Big, BySign },
    { "5日___非大宗流入", 10, Flow, Big, BySign },
    { "5日___相对流量%", 10, Flow, Big, BySign },
    { "5日___大宗流量%", 10, Flow, Big, BySign }, // 230
    { "10日___净流入", 9, Flow, Big, BySign },
    { "10日___大宗流入", 9, Flow, Big, BySign },
    { "10日___非大宗流入", 10, Flow, Big, BySign },
    { "10日___相对流量%", 10, Flow, Big, BySign },
    { "10日___大宗流量%", 10, Flow, Big, BySign },
    { "当日___超大单", 8, Flow, Big, BySign },
    { "当日___大单", 8, Flow, Big, BySign },
    { "当日___中单", 8, Flow, Big, BySign },
    { "当日___小单", 8, Flow, Big, BySign },
    { "#F#分钟___超大单", 8, Flow, Big, BySign }, // 240
    { "#F#分钟___大单", 8, Flow, Big, BySign },
    { "#F#分钟___中单", 8, Flow, Big, BySign },
    { "#F#分钟___小单", 8, Flow, Big, BySign },
    { "3日___超大单", 8, Flow, Big, BySign },
    { "3日___大单", 8, Flow, Big, BySign },
    { "3日___中单", 8, Flow, Big, BySign },
    { "3日___小单", 8, Flow, Big, BySign },
    { "5日___超大单", 8, Flow, Big, BySign },
    { "5日___大单", 8, Flow, Big, BySign },
    { "5日___中单", 8, Flow, Big, BySign }, // 250
    { "5日___小单", 8, Flow, Big, BySign },
    { "10日___超大单", 8, Flow, Big, BySign },
    { "10日___大单", 8, Flow, Big, BySign },
    { "10日___中单", 8, Flow, Big, BySign },
    { "10日___小单", 8, Flow, Big, BySign },
    { "净买率%", 9, Flow, Big, BySign },
    { "超大单___流入", 8, Flow, Big, AsRise },
    { "超大单___流出", 8, Flow, Big, AsFall },
    { "超大单___净买率%", 10, Flow, Big, BySign },
    { "超大单___相对流量%", 11, Flow, Big, BySign }, // 260
    { "大单___流入", 8, Flow, Big, AsRise },
    { "大单___流出", 8, Flow, Big, AsFall },
    { "大单___净买率%", 10, Flow, Big, BySign },
    { "大单___相对流量%", 11, Flow, Big, BySign },
    { "中单___流入", 8, Flow, Big, AsRise },
    { "中单___流出", 8, Flow, Big, AsFall },
    { "中单___净买率%", 10, Flow, Big, BySign },
    { "中单___相对流量%", 11, Flow, Big, BySign },
    { "小单___流入", 8, Flow, Big, AsRise },
    { "小单___流出", 8, Flow, Big, AsFall }, // 270
    { "小单___净买率%", 10, Flow, Big, BySign },
    { "小单___相对流量%", 11, Flow, Big, BySign },
    { "当日___DDX", 7, OrderFlow, Big, BySign },
    { "当日___DDY", 7, OrderFlow, Big, BySign },
    { "当日___DDZ", 7, OrderFlow, Big, BySign },
    { "大单买入%", 10, OrderFlow, Big, BySign },
    { "大单卖出%", 10, OrderFlow, Big, BySign },
    { "当日___主力活跃%", 11, OrderFlow, Big, BySign },
    { "当日___主力净买", 10, OrderFlow, Big, BySign },
    { "当日___DDF", 7, OrderFlow, Big, BySign }, // 280
} };

// Builds the title anew at each call from the table's text and the current settings: the two
// windows of days in g_state and the minutes of the rise in g_settings. The switch takes the
// columns whose span can't be written in the table, and the last line handles the titles that
// begin with the mark for the minutes. A title that a caller has kept doesn't follow a later
// change of these settings, so it must be asked for again.
std::string GetGridColumnTitle(int column, bool withGroups)
{
    // This check has to come before the table is read, because the cast to size_t would turn a
    // negative number into a huge index. The two failures give different texts: -1 gives "NULL",
    // while 281, one past the last column, gives an empty string. Callers get no other sign that
    // the number was out of range.
    if (column < 0 || column >= GridColumnCount)
        return column < 0 ? "NULL" : "";
    // Stands in the table where the number of minutes belongs, since the table is constant and the
    // minutes are a setting. Rows that use it must spell it exactly so and put it first, because
    // only the start of a title is compared with it.
    constexpr std::string_view minutesMark = "#F#";
    // A copy of the table's text, since the branches below join it with other strings. The number
    // is known to be from 0 to 280 here, so the index needs no further check.
    const std::string title(GridColumns[static_cast<size_t>(column)].title);
    // Puts a span of days before the title as its group caption: 5 days and "DDX" give "5日___DDX".
    // GroupMark is a string_view, which need not end in a zero, so it goes through a std::string
    // before it is passed for %s. That temporary string lives until Format has returned.
    const auto over = [&](int days) { return text::Format("%d日%s%s", days, std::string(GroupMark).c_str(), title.c_str()); };
    // The table holds "DDX", "DDY", "主力净买" and "主力活跃%" twice with the same text, once for each
    // window. Only the days put before them here tell the two apart, so they are added whether or
    // not the caller asks for groups. A new column that depends on a window needs its case here as
    // well as its row in the table.
    switch (column) {
    // The smaller of the two windows counts as the short one, whichever setting holds it. With
    // shortWindow 10 and longWindow 5, these columns still say 5 days and the long ones 10. The
    // code that computes the figures must pick the windows in the same way, or titles and values
    // would disagree.
    case ShortDdxColumn:
    case ShortDdyColumn:
    case ShortNetBuyingColumn:
    case ShortMainActivityColumn: return over(std::min(g_state.shortWindow, g_state.longWindow));
    // The counterpart with the larger window. If both settings are equal, the short and the long
    // column get the same title.
    case LongDdxColumn:
    case LongDdyColumn:
    case LongNetBuyingColumn:
    case LongMainActivityColumn: return over(std::max(g_state.shortWindow, g_state.longWindow));
    // With groups, the whole title is replaced and not just given a caption. With 5 minutes it
    // becomes "5分钟___涨幅%", so its caption equals that of the columns written as "#F#分钟___" in the
    // table, once their mark is filled in. The caption is spelled out here, so a change to the
    // wording of those rows must be made here, too.
    case SpeedColumn:
        if (withGroups)
            return std::to_string(g_settings.riseMinutes) + "分钟___涨幅%";
        // Without groups, the column goes on to the last return and keeps the title that the table
        // gives it.
        break;
    // These columns show today's figures, but their rows have no caption, so that the plain title
    // stays short. With groups they get "当日___", the same caption that rows such as "当日___超大单"
    // carry in the table: "净流入" becomes "当日___净流入". A title that already has a caption must not be
    // added to these cases, or it would hold two marks.
    case NetInflowColumn:
    case LargeInflowColumn:
    case SmallInflowColumn:
    case FlowShareColumn:
    case LargeFlowShareColumn:
        if (withGroups)
            return "当日___" + title;
        break;
    // The other columns need nothing but the table's text and perhaps the minutes, which the
    // return below sees to.
    default: break;
    }
    // Puts the minutes in place of the mark and keeps the rest: with 5 minutes, "#F#分钟___换手%"
    // loses its first three characters and becomes "5分钟___换手%". This doesn't depend on withGroups,
    // so the mark at the start of a title never reaches a caller. A title without the mark is
    // returned as it is.
    return title.starts_with(minutesMark) ? std::to_string(g_settings.riseMinutes) + title.substr(minutesMark.size()) : title;
}

// Makes a title of one line for places that can't show a caption above a column. The menus for
// sorting and for choosing columns take their texts from here. Numbers out of range are not caught
// again: the "NULL" or empty text of GetGridColumnTitle has no group mark and passes through
// unchanged.
std::string GetFlatColumnTitle(int column)
{
    // Asks without groups, so today's flow columns come without "当日" and the speed column keeps
    // its short name. Captions that the table itself holds, and those with the days of a window,
    // are still there and are dealt with next.
    std::string title = GetGridColumnTitle(column);
    // One space takes the place of the three characters of the mark, so "DDX天数___连红" becomes
    // "DDX天数 连红". Only the first mark is replaced, which is enough as long as a title has one
    // caption at most. Titles without a caption skip this step.
    if (const size_t mark = text::Find(title, GroupMark); mark != std::string::npos)
        title.replace(mark, GroupMark.size(), " ");
    return title;
}
