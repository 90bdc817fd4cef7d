// The pages of the settings sheet that hold nothing but switches, choices and numbers.

#include "data/shell/settings/PlainPages.h"

#include "data/frame/OptionPage.h"
#include "data/quote/UserRights.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/MainSettings.h"

namespace
{

// Without the pages of such an edition the tab would be blank.
int HasForecastPages() { return HasExtendedQuoteRights() && GetEditionNumber("Version", "ReportEnginePages"); }

// Each value belongs to the text at the same position in the row's choices, so "5日" stands for 5.
// Both lists must be changed together.
constexpr int flowDays[] = { 3, 5, 10 };
// The order is that of the choices in the row for this setting. 4 has to stay last, because the
// page shows an unlisted number as the last choice: a stored 7 appears as 4, which is also what is
// drawn for it.
constexpr int fullGrids[] = { 25, 20, 18, 16, 12, 9, 8, 6, 4 }; // with any other number four show, and the next page skips the rest

// A label without a key makes a heading, and NextColumn starts a new column, so two of them give
// three columns here. Whether a row becomes a check box, a field or a list follows from the
// setting behind the key and from its choices. A key that FindSetting doesn't know takes no space
// on the page.
constexpr SettingRow quoteRows[] = {
    { "行情报价表" },
    { "价格变动时加亮显示", "DrawBlue" },
    { "用下划线标出当前行", "LongHighLine" },
    { "不显示序号列", "NoXHCol" },
    { "整页翻动,不显示滚动条", "NoVScroll" },
    { "切换分类时保持排序", "LockHQSort" },
    { "大字报价", "BigFontGrid" },
    { "名称旁显示信息地雷标识", "InfoMine2" },
    { "涨速周期(分钟)", "ZFPeriod" },
    { "资金统计" },
    { "短期统计天数", "ShortPeriod" },
    { "长期统计天数", "LongPeriod" },
    { "多日资金流向", "Day_Choice", "3日|5日|10日", flowDays },
    NextColumn,
    { "盘口" },
    { "盘口放在左侧", "LeftHQInfo" },
    { "大字显示最新价", "BigHQ" },
    { "用柱状图显示买卖盘", "PillarBSChart" },
    { "显示挂单的增减", "ShowMmpChg" },
    { "附加行", "ShowJUNJ", "委比/委差|现量/均价|振幅/金额" },
    { "盘口宽度(像素)", "FixedWidth" },
    { "十档盘宽度(像素)", "FixedWidth2" },
    { "成交明细" },
    { "显示买卖方向(B/S)", "ShowBS" },
    { "优先显示逐笔成交明细", "Tick2Priority" },
    { "突出显示的现量(手)", "HligtNowVol" },
    NextColumn,
    { "个股页面" },
    { "分时图中显示十档盘", "DeepIntraday" },
    { "分析图中显示十档盘", "DeepKline" },
    { "切换页面时保持侧栏内容", "KeepLayout" },
    { .label = "显示纵向页签", .key = "ShowSwitchV", .isOffered = HasExtendedQuoteRights },
    { .label = "纵向页签含预测评级", .key = "ForecastPage", .isOffered = HasForecastPages },
    { "多股同列的品种数", "MulNum", "25|20|18|16|12|9|8|6|4", fullGrids },
    { "自动换页间隔(秒)", "AutoPageTime" },
    { "报表分析" },
    { "使用复权数据", "HisViewQJ" },
};

// Choices without values are numbered from the setting's lowest value on. For the first period,
// "5分钟" is that lowest value, "日线" is 4 above it and "1分钟" 7 above it. Their order is therefore
// part of what is stored: a new text may only go at the end, and none may be moved.
constexpr SettingRow klineRows[] = {
    { "周期与数据" },
    { "初始周期", "DefPeriod", "5分钟|15分钟|30分钟|60分钟|日线|周线|月线|1分钟|多分钟|多日线|季线|年线" },
    { "多分钟线的分钟数", "MinNNum" },
    { "多日线的天数", "DayNNum" },
    { "初始K线数(<20:同上次)", "InitKNum" },
    { "版面K线数(<20:同上次)", "InitKNum2" },
    { "日线只用本地数据", "LocalData" },
    { "收到的日线存盘", "Day_WriteDisk" },
    { "成交量也复权", "QJVol" },
    { "操作" },
    { "回车循环另含", "CycleReturn", "只有图形|基本资料|行情表|资料,行情表" },
    { "显示指标切换栏", "FxtShowTab" },
    { "光标带数据窗口", "FxtShowInfoDlg" },
    NextColumn,
    { "图形" },
    { "实心阳线", "RealUPK" },
    { "使用粗线", "BoldFXTLine" },
    { "标出未回补的缺口", "ShowKGap" },
    { "指标值后显示升降箭头", "HasZBFlag" },
    { "坐标" },
    { "显示横向网格线", "YHidden" },
    { "显示纵向网格线", "XHidden" },
    { "纵向网格线按固定间隔", "BeFixedXAxis" },
    { "固定间隔(K线数)", "FixedXAxisNum" },
    { "等比坐标的比例(%)", "PerScale" },
    { "等分坐标的份数", "PerSect" },
    NextColumn,
    { "图上的标识" },
    { "信息地雷", "TokenShow1" },
    { "除权除息", "TokenShow4" },
    { "投资日记", "TokenShow5" },
    { "更名", "TokenShow6" },
    { "最高价与最低价", "TokenShow7" },
    { "成交记录", "TokenShow8" },
};

// Rows can change places freely, since a control's id comes from its position on the page and only
// the key ties it to its setting. The texts within one row can't: "总是显示" is stored as the lowest
// value plus 2 because it stands third.
constexpr SettingRow intradayRows[] = {
    { "图形" },
    { "使用粗线", "BoldZSTLine" },
    { "成交量按涨跌分色", "DiffVolColor" },
    { "标出当日信息地雷", "TokenShow2" },
    { "标出委托", "ShowBSToken" },
    { "不标出全部成交的委托", "HideFilledOrders" },
    { "资金驱动力在分钟内刷新", "ZstFlowRefresh" },
    { "侧栏小图显示右边线", "ZstRightLine" },
    { "坐标" },
    { "密集的价格坐标", "DenseZSTAxis" },
    { "标题显示涨停价与跌停价", "ShowTPPriceInZST" },
    { "多股同列时不显示左坐标", "EmptyMulZSTLeft" },
    NextColumn,
    { "指数" },
    { "显示均价线", "ZsShowAverage" },
    { "标题显示外盘按钮", "ZstWorldIndexes" },
    { "显示领先指标(红绿柱)", "ZsShowLX" },
    { "历史分时图叠加大盘指数", "PastIndexOverlay" },
    { "标题栏提示" },
    { "即时播报", "ZstNotices", "不显示|有资讯时|总是显示" },
    { "港股显示完整的延时说明", "ZstDelayNotice" },
    NextColumn,
    { "网页链接按钮" },
    { "按钮样式", "CusWebPagShowColor", "缺省|样式1|样式2|样式3|样式4|样式5" },
};

// For the five network choices the setting's range must span five numbers from its lowest on, as
// the page takes the values from there and not from this table.
constexpr SettingRow otherRows[] = {
    { "网络与数据" },
    { "网络状况", "NetCondition", "慢(省流量)|一般|较快|快|很快" },
    { "退出时提示下载盘后数据", "DownloadOffer" },
    { "盘后数据只下载Ａ股", "OnlyAShares" },
    { "汇率(人民币元)" },
    { "美元", "DOLLAR_RATE" },
    { "港币", "HONKONG_RATE" },
    NextColumn,
    { "板块" },
    { "加入板块时询问是否移出其它板块", "AddBlockPrompt" },
    { "监视剪贴板中的品种", "ClipBatch" },
    { "动态板块版面使用浅色方案", "DynamicBlockScheme" },
    { "定制版面" },
    { "版面播放间隔(秒)", "PlayTime" },
    { "可用研究报告单元", "ResearchPage" },
    { "交易" },
    { "888开头的品种可以交易", "Trade888" },
    NextColumn,
    { "行情报价表的附加标签" },
    { "各类市场分用自己的标签", "GridTabSets" },
    { "大盘", "GridMarketMenu" },
    { "资金模型", "GridModelMenu" },
    { "即时决策,先锋模型", "GridDecisionTabs" },
    { "个股拉升(代替上一项)", "GridRiseTabs" },
    { "资金选股", "GridFlowTab" },
    { "深沪与港股并列", "CombinedMarket" },
};

// Without a NextColumn the page has one column, which gets the full 434 dialog units between the
// margins.
constexpr SettingRow homePageRows[] = {
    { "平台首页" },
    { "网址(空:缺省)", "MainHomePage" },
};

// Each instrument has the same four keys, told apart by the digit at the end. The second
// NextColumn stands between 品种二 and 品种三, so that the last two columns hold two instruments each.
constexpr SettingRow spreadRows[] = {
    { "价差图" },
    { "显示比价,而非价差", "TLGraphType" },
    { "显示套利区间线", "HasTLLine" },
    { "区间上限(点)", "UPTLSpan" },
    { "区间下限(点)", "DownTLSpan" },
    { "下单" },
    { "每次套利的份数", "TLFS" },
    { "使用右侧自定的品种", "TLCType" },
    NextColumn,
    { "品种一" },
    { "市场编号", "setcode1" }, { "代码", "code1" }, { "每份手数", "PreVol1" }, { "次序", "sc_order1" },
    { "品种二" },
    { "市场编号", "setcode2" }, { "代码", "code2" }, { "每份手数", "PreVol2" }, { "次序", "sc_order2" },
    NextColumn,
    { "品种三" },
    { "市场编号", "setcode3" }, { "代码", "code3" }, { "每份手数", "PreVol3" }, { "次序", "sc_order3" },
    { "品种四" },
    { "市场编号", "setcode4" }, { "代码", "code4" }, { "每份手数", "PreVol4" }, { "次序", "sc_order4" },
};

// The title is what joins a table to its page: MakerOf searches for it here. The two titles that
// the settings sheet also opens by name are constants of the header, so both sides use the same
// text.
constexpr PlainPage plainPages[] = {
    { "行情", quoteRows }, { "分析图", klineRows }, { "分时图", intradayRows }, { "其它", otherRows }, { HomePageTitle, homePageRows },
    { SpreadPageTitle, spreadRows },
};

// The lambda keeps only a view of the title, so the text must outlive it, as literals and the
// header's constants do. The title must also stand in plainPages, because the element found is
// used without a test.
OptionPage::Maker MakerOf(std::string_view title)
{
    return [title]() -> std::unique_ptr<CPropertyPage> {
        // Tested when a page is made and not when the maker is registered, which happens during
        // static initialisation. The result is then null instead of a page.
        if (title == SpreadPageTitle && !g_state.hasSpreadTrading)
            return nullptr;
        return std::make_unique<CSettingRowsPage>(title, std::ranges::find(plainPages, title, &PlainPage::title)->rows);
    };
}

// These makers are created before main runs. They can count on plainPages, which is constexpr and
// needs no initialisation at run time.
const OptionPage quotePage(20, MakerOf("行情")), klinePage(30, MakerOf("分析图")), intradayPage(40, MakerOf("分时图"));
const OptionPage homePage(100, MakerOf(HomePageTitle)), spreadPage(110, MakerOf(SpreadPageTitle)), otherPage(120, MakerOf("其它"));

} // namespace

// Nothing is filtered: the spread rows are included even where MakerOf would give null for their
// page. The span refers to a static array and stays valid throughout.
std::span<const PlainPage> GetPlainPages() { return plainPages; }
