#include "quotehost/Texts.h"

#include "platform/base/Text.h"
#include "quotehost/Chance.h"

#include <functional>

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
    { "%s:董事会决议公告", "%s(%s)董事会会议审议通过了对外投资%d万元设立全资子公司的议案。\r\n\r\n    本次投资不构成关联交易，无需提交股东大会审议。" },
    { "%s:签订日常经营合同", "%s(%s)与客户签订销售合同，合同金额%d万元，履行期限为十二个月。\r\n\r\n    合同的履行预计对公司本年度业绩产生积极影响。" },
    { "%s:股东减持计划公告", "%s(%s)接到股东通知，计划在未来六个月内减持不超过%d万股。\r\n\r\n    该股东不是公司的控股股东，减持不会导致控制权变更。" },
    { "%s:获得政府补助", "%s(%s)近日收到产业扶持资金%d万元，将计入当期损益。" },
    { "%s:对外担保进展", "%s(%s)为控股子公司提供担保%d万元，累计担保余额在授权额度之内，无逾期担保。" },
    { "%s:回购股份进展", "%s(%s)通过集中竞价方式累计回购股份，支付总金额%d万元。" },
};
constexpr Story companyNews[] = {
    { "%s新产线投入试生产", "%s(%s)位于总部园区的新产线进入试生产阶段，总投资%d万元。\r\n\r\n    公司表示，达产后产能将提高三成左右。" },
    { "%s接待机构调研", "%s(%s)接待了多家机构调研，公司介绍在手订单约%d万元，交付周期正常。" },
    { "%s发布新产品", "%s(%s)举行发布会推出新一代产品，研发投入累计%d万元。" },
    { "%s中标区域项目", "%s(%s)中标区域重点项目，中标金额%d万元，工期两年。" },
};

constexpr int daysOfNews = 60; // that a share's texts tell

NewsItem TellOf(int date, const Instrument& it, const Story& story, int amount)
{
    const std::string title = text::Format(story.title, it.name.c_str());
    return { title,
        text::Format("%s\r\n%s\r\n\r\n    ", title.c_str(), Dated(date).c_str())
            + text::Format(story.text, it.name.c_str(), it.code.c_str(), amount) + "\r\n",
        it.code, date };
}

int AnyAmount(CChance& chance) { return (1 + chance.Below(900)) * 50; }

using Wanted = std::function<bool(const Instrument& share)>;
bool IsAny(const Instrument&) { return true; }

// One company speaks each morning, so that its intraday chart has marks as soon as the host trades. They take turns: else the daily chart
// of one would have a mark on every bar.
std::vector<NewsItem> MorningNews(const CMarket& market, int day, const Wanted& isWanted)
{
    constexpr std::pair<int, const char*> speakers[] = { { 1, "600000" }, { 0, "000001" }, { 1, "600001" }, { 0, "000003" },
        { 1, "600004" } };
    constexpr int times[] = { 94800, 91000, 83000 };
    const auto& [number, code] = speakers[static_cast<size_t>(day) % std::size(speakers)];
    const Instrument* share = market.Find(number, code);
    std::vector<NewsItem> news;
    if (!share || day >= market.Calendar().Count() || !isWanted(*share))
        return news;
    CChance chance(CChance::Mix(share->seed, static_cast<std::uint64_t>(day)));
    for (size_t i = 0; i < std::size(times); ++i) {
        news.push_back(TellOf(market.Calendar().DateOf(day), *share, companyNews[i], AnyAmount(chance)));
        news.back().time = times[i];
    }
    return news;
}

// What companies told on a day: notices or news.
std::vector<NewsItem> CompanyStories(const CMarket& market, int day, int category, const Wanted& isWanted)
{
    const bool areNotices = category == CompanyNotices;
    const auto stories = areNotices ? std::span<const Story>(notices) : std::span<const Story>(companyNews);
    CChance chance(CChance::Mix(CChance::Mix(market.Settings().seed, areNotices ? "notices" : "news"), static_cast<std::uint64_t>(day)));
    std::vector<NewsItem> news;
    for (int i = 0; i < (areNotices ? 40 : 26); ++i) {
        const Instrument& it = AnyShare(market, chance);
        const Story& story = stories[static_cast<size_t>(chance.Below(static_cast<int>(stories.size())))];
        const int amount = AnyAmount(chance);
        if (isWanted(it))
            news.push_back(TellOf(market.Calendar().DateOf(day), it, story, amount));
    }
    if (!areNotices)
        std::ranges::move(MorningNews(market, day, isWanted), std::back_inserter(news));
    return news;
}

// The newest first. The day itself hasn't ended: it has only its morning.
std::vector<NewsItem> LatestNews(const CTradingDay& day, const Wanted& isWanted)
{
    std::vector<NewsItem> news = MorningNews(day.Market(), day.Day(), isWanted);
    for (int past = day.Day() - 1; past >= std::max(day.Day() - daysOfNews, 0); --past)
        for (const int category : { CompanyNotices, CompanyNews })
            std::ranges::move(CompanyStories(day.Market(), past, category, isWanted), std::back_inserter(news));
    return news;
}

// What companies have told by now: the day hasn't ended.
std::vector<NewsItem> NewestStories(const CTradingDay& day, int category)
{
    std::vector<NewsItem> news;
    if (category == CompanyNews)
        news = MorningNews(day.Market(), day.Day(), IsAny);
    if (day.Day() > 0)
        std::ranges::move(CompanyStories(day.Market(), day.Day() - 1, category, IsAny), std::back_inserter(news));
    return news;
}

// An entry of a file of news: its text without title and date, which stand in the head.
std::string Entry(int date, int time, const NewsItem& news)
{
    constexpr std::string_view headingEnd = "\r\n\r\n";
    return text::Format("[%d %06d %s] ", date, time, news.code.c_str()) + news.title + "\r\n"
        + news.text.substr(news.text.find(headingEnd) + headingEnd.size());
}

// Companies speak all through the day; comments on it come at its close.
std::string Entries(const std::vector<NewsItem>& all, int date)
{
    constexpr int morning = 8 * 60 + 30, close = 15 * 60;
    std::string file;
    for (int place = 0; const NewsItem& news : all) {
        ++place;
        int minute = close - (close - morning) * place / static_cast<int>(all.size());
        if (news.code.empty())
            minute = close;
        file += Entry(news.date ? news.date : date, news.time ? news.time : minute / 60 * 10000 + minute % 60 * 100, news);
    }
    return file;
}

// What the last trading days up to this one brought, from their indexes.
std::vector<NewsItem> Comments(const CMarket& market, int lastDay)
{
    constexpr int days = 5;
    std::vector<NewsItem> news;
    for (int number = lastDay; number > lastDay - days && number >= 0; --number) {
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
    constexpr int beginOfDay = 80000; // from then on the host shows them
    return { { .title = "今日提示", .text = text, .time = beginOfDay } };
}

} // namespace

std::string Dated(int date) { return text::Format("%04d-%02d-%02d", date / 10000, date / 100 % 100, date % 100); }

std::vector<NewsItem> NewsOf(const CTradingDay& day, int category)
{
    switch (category) {
    case CompanyNotices:
    case CompanyNews: return NewestStories(day, category);
    case MarketComments: return Comments(day.Market(), day.Day() - 1);
    case DayReminders: return Reminders(day);
    default: return {};
    }
}

std::vector<NewsItem> NewsOfShare(const CTradingDay& day, const Instrument& share)
{
    return LatestNews(day, [&share](const Instrument& other) { return other.number == share.number; });
}

std::vector<NewsItem> NewsOfIndustry(const CTradingDay& day, int industry)
{
    constexpr size_t most = 26;
    std::vector<NewsItem> news = LatestNews(day, [industry](const Instrument& share) { return share.industry == industry; });
    news.resize(std::min(news.size(), most));
    return news;
}

std::vector<NewsItem> ReportsAbout(const CTradingDay& day, int market, std::string_view code, bool isOfIndustry)
{
    const Instrument* it = day.Market().Find(market, code);
    if (!it || it->industry < 0)
        return NewsOf(day, MarketComments);
    return isOfIndustry ? NewsOfIndustry(day, it->industry) : NewsOfShare(day, *it);
}

// The day has closed, so companies have told all, and there is a comment on it, too.
std::string NewsFile(const CTradingDay& day, int category)
{
    return Entries(category <= CompanyNews ? CompanyStories(day.Market(), day.Day(), category, IsAny)
            : category == MarketComments   ? Comments(day.Market(), day.Day())
                                           : NewsOf(day, category),
        day.Date());
}

std::string NewsFileOfHost(const CTradingDay& day, int category, bool isOver)
{
    if (isOver && category == MarketComments)
        return NewsFile(day, category);
    return category <= CompanyNews ? CompanyNewsFile(day.Market(), day.Day(), category) : Entries(NewsOf(day, category), day.Date());
}

std::string CompanyNewsFile(const CMarket& market, int day, int category)
{
    std::string file = category == CompanyNews ? Entries(MorningNews(market, day, IsAny), 0) : "";
    for (int past = day - 1; past >= std::max(day - daysOfNews, 0); --past)
        file += Entries(CompanyStories(market, past, category, IsAny), 0);
    return file;
}
