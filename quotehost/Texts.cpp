#include "quotehost/Texts.h"

#include "platform/base/Text.h"
#include "quotehost/Blocks.h"
#include "quotehost/Finance.h"
#include "quotehost/Industries.h"
#include "quotehost/Names.h"

namespace
{

using enum InstrumentKind;

std::string Dated(int date) { return text::Format("%04d-%02d-%02d", date / 10000, date / 100 % 100, date % 100); }

const Instrument& AnyShare(const CMarket& market, CChance& chance)
{
    const auto all = market.All();
    for (;;) {
        const auto& it = all[static_cast<size_t>(chance.Below(static_cast<int>(all.size())))];
        if (it.kind == Share)
            return it;
    }
}

struct Story
{
    const char* title; // with the company's name
    const char* text;  // name, code, amount
};
constexpr Story notices[] = {
    { "%s:董事会决议公告", "%s(%s)董事会会议审议通过了对外投资%d万元设立全资子公司的议案。\r\n\r\n本次投资不构成关联交易，无需提交股东大会审议。" },
    { "%s:签订日常经营合同", "%s(%s)与客户签订销售合同，合同金额%d万元，履行期限为十二个月。\r\n\r\n合同的履行预计对公司本年度业绩产生积极影响。" },
    { "%s:股东减持计划公告", "%s(%s)接到股东通知，计划在未来六个月内减持不超过%d万股。\r\n\r\n该股东不是公司的控股股东，减持不会导致控制权变更。" },
    { "%s:获得政府补助", "%s(%s)近日收到产业扶持资金%d万元，将计入当期损益。" },
    { "%s:对外担保进展", "%s(%s)为控股子公司提供担保%d万元，累计担保余额在授权额度之内，无逾期担保。" },
    { "%s:回购股份进展", "%s(%s)通过集中竞价方式累计回购股份，支付总金额%d万元。" },
};
constexpr Story companyNews[] = {
    { "%s新产线投入试生产", "%s(%s)位于总部园区的新产线进入试生产阶段，总投资%d万元。\r\n\r\n公司表示，达产后产能将提高三成左右。" },
    { "%s接待机构调研", "%s(%s)接待了多家机构调研，公司介绍在手订单约%d万元，交付周期正常。" },
    { "%s发布新产品", "%s(%s)举行发布会推出新一代产品，研发投入累计%d万元。" },
    { "%s中标区域项目", "%s(%s)中标区域重点项目，中标金额%d万元，工期两年。" },
};

std::vector<NewsItem> CompanyStories(const CTradingDay& day, std::span<const Story> stories, int count, std::string_view seed)
{
    const auto& market = day.Market();
    CChance chance(CChance::Mix(CChance::Mix(market.Settings().seed, seed), static_cast<std::uint64_t>(day.Day())));
    std::vector<NewsItem> news;
    for (int i = 0; i < count; ++i) {
        const auto& it = AnyShare(market, chance);
        const auto& story = stories[static_cast<size_t>(chance.Below(static_cast<int>(stories.size())))];
        const int amount = (1 + chance.Below(900)) * 50;
        news.push_back({ text::Format(story.title, it.name.c_str()),
            text::Format("%s\r\n%s\r\n\r\n    ", text::Format(story.title, it.name.c_str()).c_str(), Dated(day.Date()).c_str())
                + text::Format(story.text, it.name.c_str(), it.code.c_str(), amount) + "\r\n",
            it.code });
    }
    return news;
}

// What the last trading day brought, from its indexes.
std::vector<NewsItem> Comments(const CTradingDay& day)
{
    const auto& market = day.Market();
    std::vector<NewsItem> news;
    for (int back = 1; back <= 5 && day.Day() - back >= 0; ++back) {
        const int number = day.Day() - back;
        const auto* index = market.Find(1, "999999");
        const auto bar = market.HistoryOf(*index, number).bars.back();
        const double change = (static_cast<double>(bar.close) / bar.reference - 1) * 100;
        const char* mood = change > 1 ? "放量上行" : change > 0 ? "震荡走高" : change > -1 ? "小幅回落" : "调整加深";
        const auto title = text::Format("%s收评:大盘%s", Dated(market.Calendar().DateOf(number)).c_str(), mood);
        news.push_back({ title,
            text::Format(
                "%s\r\n\r\n    上证指数收于%.2f点，涨跌幅%.2f%%，最高%.2f点，最低%.2f点。\r\n    成分股中%d家上涨，%d家下跌，全天成交%.0f亿元。\r\n",
                title.c_str(), bar.close / 100.0, change, bar.high / 100.0, bar.low / 100.0, bar.rising, bar.falling, bar.amount / 1e8) });
    }
    return news;
}

std::vector<NewsItem> Reminders(const CTradingDay& day)
{
    std::string text = text::Format("%s 今日提示\r\n\r\n", Dated(day.Date()).c_str());
    int found = 0;
    for (int market : { 0, 1 })
        for (const auto& it : day.Market(market)) {
            if (it->Of().kind != Share || found >= 40)
                continue;
            const bool isNew = it->Of().listedDay == day.Day();
            const bool isPaused = it->Bar().volume == 0;
            if (isNew || isPaused)
                text += text::Format("%s %s %s\r\n", it->Of().code.c_str(), it->Of().name.c_str(), isNew ? "今日上市" : "停牌"), ++found;
        }
    if (found == 0)
        text += "今日没有停牌和新上市的股票。\r\n";
    return { { "今日提示", text } };
}

std::string Summary(const CTradingDay& day, const CInstrumentDay& instrument, const CompanyFigures& finance)
{
    const auto& it = instrument.Of();
    const auto& figures = finance.figures;
    const double shares = std::max(figures[TotalShares], 1.0f);
    return text::Format("【%s】%s 最新提示\r\n\r\n", it.code.c_str(), it.name.c_str())
        + text::Format("报告期: %d\r\n每股收益: %.3f元    每股净资产: %.2f元\r\n总股本: %.0f万股    流通股: %.0f万股\r\n\r\n",
            finance.financeDate, figures[NetProfit] / 10 / shares, figures[NetAssetsPerShare], figures[TotalShares], finance.floatShares)
        + text::Format("近一年最高价 %.2f元，最低价 %.2f元。\r\n更新日期: %s\r\n", instrument.YearHigh(), instrument.YearLow(),
            Dated(day.Date()).c_str());
}

std::string Portrait(const Instrument& it)
{
    CNameMaker names(it.seed);
    const auto& industry = Industries()[static_cast<size_t>(std::max(it.industry, 0))];
    std::string text =
        text::Format("公司名称: %s股份有限公司\r\n证券代码: %s\r\n上市日期: %s\r\n所属行业: %s\r\n所属地区: %s\r\n", it.name.c_str(),
            it.code.c_str(), Dated(it.listingDate).c_str(), industry.name, Regions()[static_cast<size_t>(std::max(it.region, 0))]);
    text += text::Format("董事长: %s\r\n总经理: %s\r\n董事会秘书: %s\r\n\r\n所属概念:", names.Person().c_str(), names.Person().c_str(),
        names.Person().c_str());
    for (int i = 0; i < std::ssize(ConceptPlans()); ++i)
        if (IsInConcept(it, i))
            text += std::string(" ") + ConceptPlans()[static_cast<size_t>(i)].name;
    return text + "\r\n";
}

std::string Accounts(const CompanyFigures& finance)
{
    struct Row
    {
        const char* name;
        FigurePlace figure;
    };
    constexpr Row rows[] = { { "总资产", TotalAssets }, { "流动资产", CurrentAssets }, { "固定资产", FixedAssets },
        { "流动负债", CurrentLiabilities }, { "资本公积金", CapitalReserve }, { "净资产", NetAssets }, { "营业收入", Revenue },
        { "营业成本", Costs }, { "营业利润", OperatingProfit }, { "投资收益", InvestmentIncome }, { "经营现金流量", CashFlow },
        { "利润总额", ProfitBeforeTax }, { "净利润", NetProfit }, { "未分配利润", RetainedProfit } };
    std::string text = text::Format("财务指标 (单位: 万元)    报告期: %d\r\n────────────────────────\r\n", finance.financeDate);
    for (const auto& row : rows)
        text += text::Format("%-16s%18.2f\r\n", row.name, finance.figures[row.figure] * 0.1);
    return text;
}

std::string Capital(const CMarket& market, const Instrument& it, int day)
{
    std::string text = "日期          类别        变动前流通  变动后流通    变动后总股本 (万股)\r\n";
    std::string dividends = "\r\n分红送配 (每10股)\r\n日期          分红    送转股  配股    配股价\r\n";
    for (const auto& record : CapitalRecords(market, it, market.HistoryOf(it, day)))
        if (record.category == GbbqExRights)
            dividends += text::Format("%-14s%-8.2f%-8.1f%-8.1f%-8.2f\r\n", Dated(record.date).c_str(), record.dividend, record.bonusShares,
                record.rightsShares, record.rightsPrice);
        else
            text += text::Format("%-14s%-12s%-12.0f%-14.0f%-12.0f\r\n", Dated(record.date).c_str(),
                record.category == GbbqRightsListed ? "送配股上市" : "限售股上市", record.floatBefore, record.floatAfter,
                record.totalAfter);
    return text + dividends;
}

std::string Holders(const Instrument& it, const DayBar& bar)
{
    CNameMaker names(CChance::Mix(it.seed, "holders"));
    CChance chance(CChance::Mix(it.seed, "stakes"));
    std::string text = "前十大流通股东\r\n────────────────────────\r\n";
    double stake = chance.Between(0.08, 0.3);
    for (int i = 0; i < 10; ++i, stake *= chance.Between(0.35, 0.8)) {
        const std::string name = i % 3 == 2 ? names.Person() : names.Place() + (i % 3 == 0 ? "投资集团" : "成长混合基金");
        text += text::Format("%2d  %-24s%14.0f万股  %6.2f%%\r\n", i + 1, name.c_str(), bar.floatShares * stake, stake * 100);
    }
    return text;
}

} // namespace

std::vector<NewsItem> NewsOf(const CTradingDay& day, int category)
{
    switch (category) {
    case 0: return CompanyStories(day, notices, 40, "notices");
    case 1: return CompanyStories(day, companyNews, 26, "news");
    case 2: return Comments(day);
    case 3: return Reminders(day);
    default: return {};
    }
}

std::string NewsFile(const CTradingDay& day)
{
    std::string file;
    int minute = 15 * 60;
    for (int category : { 0, 1, 2 })
        for (const auto& news : NewsOf(day, category)) {
            minute -= 5;
            file += text::Format("[%d %02d%02d00 %s] ", day.Date(), minute / 60, minute % 60, news.code.c_str()) + news.title + "\r\n"
                + news.text.substr(news.text.find('\n') + 1);
        }
    return file;
}

std::vector<TextSection> CompanyTexts(const CTradingDay& day, const CInstrumentDay& instrument)
{
    const auto& it = instrument.Of();
    const auto& market = day.Market();
    if (it.kind != Share && it.kind != ForeignShare)
        return { { "品种概况",
            text::Format("%s (%s)\r\n\r\n上市日期: %s\r\n每手: %d\r\n近一年最高 %.3f，最低 %.3f。\r\n", it.name.c_str(), it.code.c_str(),
                it.listingDate ? Dated(it.listingDate).c_str() : "--", it.lotSize, instrument.YearHigh(), instrument.YearLow()) } };
    const auto finance = FinanceOf(market, it, instrument.Bar());
    return {
        { "最新提示", Summary(day, instrument, finance) },
        { "公司概况", Portrait(it) },
        { "财务分析", Accounts(finance) },
        { "股本结构", Capital(market, it, day.Day()) },
        { "股东研究", Holders(it, instrument.Bar()) },
    };
}
