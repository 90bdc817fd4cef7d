#pragma once

// What both ends must know of the replies that have no record of their own.

#include <cstddef>
#include <cstdint>

namespace wire
{

// A category of news holds one text or a list of titles, which comes page by page.
constexpr std::uint16_t NewsSingleText = 117, NewsTitleList = 124;
constexpr size_t NewsCategoryName = 22; // bytes
constexpr size_t NewsTitle = 74;        // bytes
constexpr int NewsTitlesPerPage = 18;
constexpr size_t NewsPiece = 2048; // of a text

constexpr size_t SignOnHostName = 26;     // bytes of each in the login reply
constexpr size_t UrgentNoticeText = 2048; // bytes

constexpr size_t CompanyTextPiece = 30720; // of an instrument's basic data

constexpr size_t MostMarketEvents = 100;
constexpr int PopularityRoom = 80; // places of each list; those behind its count are empty

// The order flow of all shares on one day is asked for by this number plus the market.
constexpr int FirstDayStatistics = 10;

} // namespace wire
