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
// By the position of the category in the list that clients get at login; the last is one text without titles.
std::vector<NewsItem> NewsOf(const CTradingDay& day, int category);
std::vector<NewsItem> NewsOfShare(const CTradingDay& day, const Instrument& share);
std::vector<NewsItem> NewsOfIndustry(const CTradingDay& day, int industry);
constexpr int NewsCategoryCount = 4;
constexpr const char* NewsCategoryNames[NewsCategoryCount] = { "交易所公告", "公司新闻", "市场评论", "今日提示" };
std::string NewsFile(const CTradingDay& day, int category); // for the terminal's own folder of news
std::string MorningNewsFile(const CTradingDay& dayBefore);  // what the intraday chart marks when the host begins to trade

std::string Dated(int date); // "2026-12-25"
