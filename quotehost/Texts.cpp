#include "quotehost/Texts.h"

#include "platform/base/Text.h"
#include "quotehost/Chance.h"

namespace
{

using enum InstrumentKind;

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

NewsItem TellOf(int date, const Instrument& it, const Story& story, CChance& chance)
{
    const int amount = (1 + chance.Below(900)) * 50;
    const std::string title = text::Format(story.title, it.name.c_str());
    return { title,
        text::Format("%s\r\n%s\r\n\r\n    ", title.c_str(), Dated(date).c_str())
            + text::Format(story.text, it.name.c_str(), it.code.c_str(), amount) + "\r\n",
        it.code };
}

std::vector<NewsItem> CompanyStories(const CTradingDay& day, std::span<const Story> stories, int count, std::string_view seed)
{
    const auto& market = day.Market();
    CChance chance(CChance::Mix(CChance::Mix(market.Settings().seed, seed), static_cast<std::uint64_t>(day.Day())));
    std::vector<NewsItem> news;
    for (int i = 0; i < count; ++i) {
        const auto& it = AnyShare(market, chance);
        const auto& story = stories[static_cast<size_t>(chance.Below(static_cast<int>(stories.size())))];
        news.push_back(TellOf(day.Date(), it, story, chance));
    }
    return news;
}

std::vector<NewsItem> NewsOfShareAt(const CMarket& market, int day, const Instrument& share)
{
    CChance chance(CChance::Mix(share.seed, static_cast<std::uint64_t>(day)));
    std::vector<NewsItem> news;
    for (const Story& story : companyNews)
        news.push_back(TellOf(market.Calendar().DateOf(day), share, story, chance));
    return news;
}

// An entry of a file of news: its text without title and date, which stand in the head.
std::string Entry(int date, int time, const NewsItem& news)
{
    constexpr std::string_view headingEnd = "\r\n\r\n";
    return text::Format("[%d %06d %s] ", date, time, news.code.c_str()) + news.title + "\r\n"
        + news.text.substr(news.text.find(headingEnd) + headingEnd.size());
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
        const int date = market.Calendar().DateOf(number);
        const auto title = text::Format("%d月%d日收评:%s", date / 100 % 100, date % 100, mood);
        news.push_back({ title,
            text::Format(
                "%s\r\n\r\n    上证指数收于%.2f点，涨跌幅%.2f%%，最高%.2f点，最低%.2f点。\r\n    成分股中%d家上涨，%d家下跌，全天成交%.0f亿元。\r\n",
                title.c_str(), bar.close / 100.0, change, bar.high / 100.0, bar.low / 100.0, bar.rising, bar.falling, bar.amount / 1e8),
            "", date });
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

} // namespace

std::string Dated(int date) { return text::Format("%04d-%02d-%02d", date / 10000, date / 100 % 100, date % 100); }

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

std::vector<NewsItem> NewsOfShare(const CTradingDay& day, const Instrument& share) { return NewsOfShareAt(day.Market(), day.Day(), share); }

std::vector<NewsItem> NewsOfIndustry(const CTradingDay& day, int industry)
{
    constexpr size_t most = 26;
    std::vector<NewsItem> news;
    for (const auto& it : day.All()) {
        if (it->Of().kind == Share && it->Of().industry == industry && news.size() < most)
            news.push_back(NewsOfShare(day, it->Of())[(news.size() + static_cast<size_t>(day.Day())) % std::size(companyNews)]);
    }
    return news;
}

std::string NewsFile(const CTradingDay& day, int category)
{
    // Companies speak all through the day; what is about the market comes before it opens, comments on a day at its close.
    constexpr int morning = 8 * 60 + 30, close = 15 * 60;
    const std::vector<NewsItem> all = NewsOf(day, category);
    std::string file;
    for (int place = 0; const auto& news : all) {
        ++place;
        int minute = close - (close - morning) * place / static_cast<int>(all.size());
        if (news.code.empty())
            minute = news.date ? close : morning - place;
        file += Entry(news.DateOn(day), minute / 60 * 10000 + minute % 60 * 100, news);
    }
    return file;
}

std::string MorningNewsFile(const CTradingDay& dayBefore)
{
    constexpr int times[] = { 83000, 91000, 94800 };
    const auto& market = dayBefore.Market();
    const auto* share = market.Find(1, "600000");
    const int day = dayBefore.Day() + 1;
    if (!share || day >= market.Calendar().Count())
        return {};
    const std::vector<NewsItem> news = NewsOfShareAt(market, day, *share);
    std::string file;
    for (size_t i = 0; i < std::size(times); ++i)
        file += Entry(market.Calendar().DateOf(day), times[i], news[i]);
    return file;
}
