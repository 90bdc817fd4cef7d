#pragma once

// What there is to read about the made-up market: the news of the day.

#include "quotehost/QuoteBoard.h"

#include <string>
#include <vector>

struct NewsItem
{
    std::string title;
    std::string text;
    std::string code; // empty: about the market
    int date = 0;     // yyyymmdd; 0: of the day that was asked for

    int DateOn(const CTradingDay& day) const { return date ? date : day.Date(); }
};
// As they stand in the list that clients get at login; the last is one text without titles.
enum NewsCategory { CompanyNotices, CompanyNews, MarketComments, DayReminders, NewsCategoryCount };
constexpr const char* NewsCategoryNames[NewsCategoryCount] = { "交易所公告", "公司新闻", "市场评论", "今日提示" };
std::vector<NewsItem> NewsOf(const CTradingDay& day, int category);
std::vector<NewsItem> NewsOfShare(const CTradingDay& day, const Instrument& share); // the last days' and this morning's, the newest first
std::vector<NewsItem> NewsOfIndustry(const CTradingDay& day, int industry);
// Of an instrument or its industry. What is no company and belongs to no industry gets the comments on the market.
std::vector<NewsItem> ReportsAbout(const CTradingDay& day, int market, std::string_view code, bool isOfIndustry);

// For the terminal's own folder of news. A day later the three hold all that the host tells of a share.
std::string NewsFile(const CTradingDay& day, int category);
std::string EarlierNewsFile(const CTradingDay& day, int category); // of notices and company news
std::string MorningNewsFile(const CTradingDay& dayBefore);         // what the intraday chart marks when the host begins to trade

std::string Dated(int date); // "2026-12-25"
