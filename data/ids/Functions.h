#pragma once

// Functions: what the keyboard wizard, menus and links name by a kind and a number. The same number means another thing
// with another kind. A range includes its last function.

enum FunctionKind {
    CommandKind = -1, // the number is a command
    PageSwitch = 0,
    GridFunction = 1,
    PageFunction = 2,
    TextFunction = 3,
    NewsFunction = 4,
    ReportFunction = 5,
    CustomLayout = 6,
    SystemLayout = 7,
    CustomCommand = 8,
};

// ---- PageSwitch

constexpr int FunctionSwitchChart = 5;
constexpr int FunctionNextPeriod = 8;
constexpr int FunctionInfoMines = 16;
constexpr int FunctionDiary = 17;
constexpr int FunctionRelated = 30;

// ---- GridFunction

constexpr int FunctionGridAsItIs = 0;
constexpr int FunctionFirstCategory = 1, FunctionLastCategory = 19;        // in the order of `Category`
constexpr int FunctionFirstRiseRanking = 61, FunctionLastRiseRanking = 68; // the same
constexpr int FunctionSmallBoardRanking = 69;
constexpr int FunctionWarrantRanking = 611;
constexpr int FunctionGrowthBoardRanking = 612;
constexpr int FunctionOtherExchangeRanking = 613;
constexpr int FunctionBlockIndexRanking = 615;
constexpr int FunctionFirstRankings = 81, FunctionLastRankings = 89; // the window with nine rankings
constexpr int FunctionFirstSort = 201, FunctionLastSort = 226;       // the first is the natural order

// ---- PageFunction

constexpr int FunctionFirstMarketIndex = 101, FunctionLastMarketIndex = 119;
constexpr int FunctionShanghaiIndex = 102;
constexpr int FunctionShenzhenIndex = 108;
constexpr int FunctionKline = 300;
constexpr int FunctionFirstCommonIndicator = 301, FunctionLastCommonIndicator = 350;
constexpr int FunctionIntraday = 501;
constexpr int FunctionTrades = 502;
constexpr int FunctionPrices = 503;
constexpr int FunctionTicks = 504;
constexpr int FunctionBidAsk = 505;
constexpr int FunctionVolumeRatio = 506;
constexpr int FunctionBuySellForce = 507;
constexpr int FunctionLightning = 508;
constexpr int FunctionFirstPeriod = 801, FunctionLastPeriod = 812; // in the order of the periods' commands
constexpr int FunctionMultiIntraday = 900;
constexpr int FunctionCosts = 901;
constexpr int FunctionMainForce = 902;
constexpr int FunctionFunds = 903;
constexpr int FunctionFirstIndicator = 20000;
constexpr int FunctionFirstRepaint = 29800, FunctionLastRepaint = 29999; // these name no indicator
constexpr int FunctionFirstSpecialIndicator = 42000;

// ---- TextFunction

constexpr int FunctionBasicData = 801;
constexpr int FunctionCapitalChanges = 802;

// ---- NewsFunction

constexpr int FunctionFirstNewsCategory = 701;

// ---- ReportFunction

constexpr int FunctionHotBlockReport = 400;
constexpr int FunctionHistoryReport = 401;
constexpr int FunctionStrengthReport = 402;
constexpr int FunctionRangeChangeReport = 403;
constexpr int FunctionRangeTurnoverReport = 404;
constexpr int FunctionRangeVolumeReport = 405;
constexpr int FunctionRangeSwingReport = 406;

// ---- CustomCommand

constexpr int FunctionFirstCustom = 18000;
