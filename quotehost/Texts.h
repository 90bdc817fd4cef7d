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
    int time = 0;     // hhmmss; 0: some time of that day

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

// Files for the terminal's own list of news. The second kind comes anew each day, with the texts that the host shows on it; of companies it
// holds all that the host tells of a share.
std::string NewsFile(const CTradingDay& day, int category);
std::string NewsFileOfHost(const CTradingDay& day, int category, bool isOver);
std::string CompanyNewsFile(const CMarket& market, int day, int category);    // what companies told before a day, and in its morning
constexpr int NewsColumnOf(int category) { return 1 + 100 * (category + 1); } // of the terminal's first provider
inline std::string NewsFileName(int category) { return "news" + std::to_string(NewsColumnOf(category)) + ".txt"; }

std::string Dated(int date); // "2026-12-25"
