#pragma once

// Commands of quote grids. Saved tabs hold these numbers: they never change. A range includes its last command.

// ---- Categories, in the order of `Category`

constexpr int CommandShAShares = 32845;
constexpr int CommandShBShares = 32846;
constexpr int CommandSzAShares = 32847;
constexpr int CommandSzBShares = 32848;
constexpr int CommandShBonds = 32849;
constexpr int CommandSzBonds = 32850;
constexpr int CommandAShares = 32851;
constexpr int CommandBShares = 32852;
constexpr int CommandBonds = 32853;
constexpr int CommandListedFunds = 32854;
constexpr int CommandAllShares = 32855;
constexpr int CommandAllIndexes = 32856;
constexpr int CommandSmallBoard = 32857;
constexpr int CommandWarrants = 32858;
constexpr int CommandGrowthBoard = 32859;
constexpr int CommandFavorites = 32860;
constexpr int CommandConditionStocks = 32861;
constexpr int CommandThirdBoard = 32862;
constexpr int CommandBlockIndexes = 32863;
constexpr int CommandHShares = 32864;
constexpr int CommandOwnInstruments = 32865;
constexpr int CommandHoldings = 32866;
constexpr int CommandStrategySignals = 32877;
constexpr int CommandFirstCategory = CommandShAShares, CommandLastCategory = CommandStrategySignals;

// ---- Extended markets, by their number; one that isn't there gives nothing

constexpr int CommandFirstMarket = 9300, CommandLastMarket = 9364;
constexpr int CommandWorldIndexes = CommandFirstMarket + 12;
constexpr int CommandOpenEndFunds = CommandFirstMarket + 33;

// ---- Blocks, by their place in their list

constexpr int CommandFirstRegion = 9123, CommandLastRegion = 9154;
constexpr int CommandFirstHongKongBlock = 30001, CommandLastHongKongBlock = 30300;
constexpr int CommandFirstCompositeBlock = 35501, CommandLastCompositeBlock = 35900;
constexpr int CommandFirstClass0 = 36000, CommandLastClass0 = 36499;
constexpr int CommandFirstIndustry = 36500, CommandLastIndustry = 36599;
constexpr int CommandFirstClass2 = 36600, CommandLastClass2 = 36799;
constexpr int CommandFirstSecondIndustry = 36801, CommandLastSecondIndustry = 36900; // of the second classification
constexpr int CommandFirstUserBlock = 36901, CommandLastUserBlock = 37300;
constexpr int CommandFirstConceptBlock = 37301, CommandLastConceptBlock = 37700;
constexpr int CommandFirstStyleBlock = 37701, CommandLastStyleBlock = 38100;
constexpr int CommandFirstIndexBlock = 38101, CommandLastIndexBlock = 38500;
constexpr int CommandFirstExtendedBlock = 39401, CommandLastExtendedBlock = 39600;
constexpr int CommandFirstClass4 = 39601, CommandLastClass4 = 40000;
constexpr int CommandFirstBlock = CommandFirstCompositeBlock, CommandLastBlock = CommandLastClass4; // all but regions and Hong Kong
constexpr int CommandFirstClassification = 9170;

// ---- Tabs

constexpr int CommandMenuTab = 455;       // the tab opens a menu of blocks
constexpr int CommandFirstTabSet = 20001; // and 100 for each set, 1 for each item

// ---- Columns

constexpr int CommandNextColumns = 33092; // between quotes and finance
constexpr int CommandQuoteColumns = 7090;
constexpr int CommandSecondColumnSet = 7091;
constexpr int CommandThirdColumnSet = 7092;
constexpr int CommandDayFlowColumns = 7093;
constexpr int CommandManyDaysFlowColumns = 7094;
constexpr int CommandBookFlowColumns = 7095;
constexpr int CommandFirstColumnSet = CommandQuoteColumns, CommandLastColumnSet = CommandBookFlowColumns;
constexpr int CommandFirstSort = 31977, CommandLastSort = 32002;
constexpr int CommandFirstColumn = 40001;
constexpr int CommandInsertColumn = 40501;
constexpr int CommandDeleteColumn = 40502;
constexpr int CommandRestoreColumnOrder = 40503;
constexpr int CommandRestoreColumnWidths = 40504;

// ---- Rows

constexpr int CommandBatchOperate = 7010;
constexpr int CommandRefreshComposites = 34023;
constexpr int CommandFirstStatistics = 33744, CommandLastStatistics = 33748;
constexpr int CommandStatisticsSettings = 33749;

// ---- The list of related quotes

constexpr int CommandFirstListMode = 3201;
constexpr int CommandFirstListAction = 3301, CommandLastListAction = 3302;
