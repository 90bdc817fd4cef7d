#pragma once

// The rankings that the quote host computes, and the layouts in which their boxes stand.

#include "platform/ui/Menu.h"

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

constexpr int RankingBoxCount = 9;
constexpr int PlainRankingKinds = 9; // every host has these
constexpr int FirstFlowRanking = 12;
constexpr int RankingKindCount = 20;

// The kind of ranking in each box, from 1; any other number leaves the box empty.
using RankingOptions = std::array<std::uint8_t, RankingBoxCount>;
constexpr RankingOptions PlainRankings { 1, 2, 3, 4, 5, 6, 7, 8, 9 };
constexpr RankingOptions FlowRankings { 12, 13, 14, 15, 16, 17, 18, 19, 20 };

RankingOptions ParseRankingOptions(std::string_view numbers); // "1,2,3": the boxes that it leaves out are empty
std::string FormatRankingOptions(const RankingOptions& options);

constexpr bool IsRankingKind(int kind) { return kind >= 1 && kind <= RankingKindCount; }
std::string GetRankingTitle(int kind, int minutes); // empty for what is no kind

struct RankedValue
{
    std::string text; // empty: the host has none
    COLORREF color = 0;
};
RankedValue FormatRankedValue(int kind, float value);

enum RankingLayout { Layout2By2, Layout3By3, Layout1By4, Layout1By2, Layout1By3, Layout1By5, Layout1By6, Layout2By3, RankingLayoutCount };
struct RankingShape
{
    int code; // in the files of custom layouts
    int rows;
    int columns;
    int BoxCount() const { return rows * columns; }
};
const RankingShape& GetRankingShape(int layout);

CMenu BuildRankingMarketMenu();   // its commands count categories from CommandFirstCategoryRanking
int GetRankedCategory(int entry); // of the markets' entries in the main menu, from 0
