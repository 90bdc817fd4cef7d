/*
 * Gives the numbers by which charts and their pages are told what to do, from choosing a chart, a
 * period or an axis to handling indicators, drawn lines and order marks. Where commands form a
 * run, a First and a Last constant mark its ends, and a number's distance from First is its place
 * in the run. The runs depend on their numbers staying adjacent and in order. The numbers
 * interleave with those of FrameCommands.h and GridCommands.h: 33251 is CommandCalculator there,
 * between 33250 and 33252 here. A new number has to be checked against those files too.
 */
#pragma once

// Commands of the charts and of the pages that hold them. A range includes its last command.

// ---- The page

constexpr int CommandShowKline = 4330;
constexpr int CommandShowIntraday = 4331;
constexpr int CommandShowVolumeRatio = 4332;
constexpr int CommandShowBuySellForce = 4333;
constexpr int CommandShowTrades = 4334;
constexpr int CommandShowPrices = 4335;
constexpr int CommandShowTicks = 4336;
constexpr int CommandShowBidAsk = 4337;
constexpr int CommandShowLightning = 4338;
// Nine kinds, 4330 to 4338. Functions 501 to 508 in Functions.h name charts of this run in another
// order, and the K-line chart is 300 there, so a place in one run can't be used in the other.
constexpr int CommandFirstChartKind = CommandShowKline, CommandLastChartKind = CommandShowLightning;
constexpr int CommandMultiInstruments = 33235;
constexpr int CommandMultiPeriods = 33236;
constexpr int CommandSecondInstrument = 34050;
constexpr int CommandEnlarge = 33275;
constexpr int CommandShrink = 33285;
constexpr int CommandHistoryBack = 34020; // through the instruments that were shown
constexpr int CommandHistoryForward = 34021;
constexpr int CommandToggleSidePanel = 4021;
constexpr int CommandDeepBookOnIntraday = 4023;
constexpr int CommandDeepBookOnKline = 4024;
constexpr int CommandPreferTicks = 4025;

// ---- The page's tabs and buttons

constexpr int CommandFirstLowerTab = 23277, CommandLastLowerTab = 23285;
constexpr int CommandFirstDetailTab = 23291, CommandLastDetailTab = 23294;
// Stands just before the run of fifteen extension tabs and outside it, so a test for a tab doesn't
// catch the toggle.
constexpr int CommandToggleExtension = 23300;
constexpr int CommandFirstExtensionTab = 23301, CommandLastExtensionTab = 23315;
constexpr int CommandIntradayTab = 23321;
constexpr int CommandKlineTab = 23322;
constexpr int CommandBasicDataTab = 23323;
constexpr int CommandForecastTab = 23324;
constexpr int CommandFirstVerticalTab = CommandIntradayTab, CommandLastVerticalTab = CommandForecastTab;
constexpr int CommandFirstModuleTab = 7031, CommandLastModuleTab = 7038;
constexpr int CommandInfoButton = 649;

// ---- Both charts

constexpr int CommandChooseOverlay = 33180;
constexpr int CommandRemoveOverlays = 571;
constexpr int CommandIndicatorParameters = 33045;
constexpr int CommandIndicatorUsage = 33064;
constexpr int CommandEditFormula = 33255;
constexpr int CommandRangeStatistics = 922;
constexpr int CommandSelectionStatistics = 33256;
constexpr int CommandToggleTradeMarks = 1928;
constexpr int CommandTabKey = 921; // shows or hides the main indicator; on the intraday chart switches to half a day

// ---- Drawn lines; the tools stand in DrawTools.h

constexpr int CommandDrawToolBar = 4104;
constexpr int CommandDrawPointer = 4105;
constexpr int CommandDeleteLine = 4126;
constexpr int CommandRepaintLine = 4148;
constexpr int CommandBrowseLines = 4149;
constexpr int CommandHideLines = 4150;
constexpr int CommandEditLine = 4151;
// Runs from 4105 to 4151 and so leaves out the tool bar's own command, 4104. Many numbers inside
// have no name here, such as 4106, so a number in the run needn't be one of the constants above.
constexpr int CommandFirstDrawLine = CommandDrawPointer, CommandLastDrawLine = CommandEditLine;

// ---- K-line chart: periods

constexpr int CommandPeriodMenu = 33292;
// The twelve periods must keep this order: Functions.h numbers its periods 801 to 812 in the order
// of these commands, so 801 goes with 4200, 807 with the day at 4206 and 812 with the year at
// 4211.
constexpr int CommandPeriod1Minute = 4200;
constexpr int CommandPeriod5Minutes = 4201;
constexpr int CommandPeriod15Minutes = 4202;
constexpr int CommandPeriod30Minutes = 4203;
constexpr int CommandPeriod60Minutes = 4204;
constexpr int CommandPeriodManyMinutes = 4205;
constexpr int CommandPeriodDay = 4206;
constexpr int CommandPeriodWeek = 4207;
constexpr int CommandPeriodMonth = 4208;
constexpr int CommandPeriodManyDays = 4209;
constexpr int CommandPeriodQuarter = 4210;
constexpr int CommandPeriodYear = 4211;
constexpr int CommandFirstPeriod = CommandPeriod1Minute, CommandLastPeriod = CommandPeriodYear;

// ---- K-line chart: how bars are made and drawn

constexpr int CommandPlainBars = 4220;
constexpr int CommandSwingBars = 4221;
constexpr int CommandPointAndFigure = 4222;
constexpr int CommandFirstKlineStyle = CommandPlainBars, CommandLastKlineStyle = CommandPointAndFigure;

constexpr int CommandHollowCandles = 33762;
constexpr int CommandSolidCandles = 33763;
constexpr int CommandAmericanBars = 33764;
constexpr int CommandCloseLine = 33765;
constexpr int CommandCloseSticks = 33766;
constexpr int CommandTowerBars = 33767;
// This run can't grow at either end: in FrameCommands.h 33761 is the last mark and 33768 is
// CommandCapitalChanges.
constexpr int CommandFirstKlineDrawing = CommandHollowCandles, CommandLastKlineDrawing = CommandTowerBars;

constexpr int CommandAdjustmentMenu = 33293;
constexpr int CommandAdjustNone = 33095;
constexpr int CommandAdjustBackward = 33096;
constexpr int CommandAdjustForward = 33097;
constexpr int CommandAdjustFromDate = 33098;
// The four adjustments are 33095 to 33098. The menu that has 33293 is outside the run, and 33094
// just before it is CommandToggleRadar of the frame.
constexpr int CommandFirstAdjustment = CommandAdjustNone, CommandLastAdjustment = CommandAdjustFromDate;

constexpr int CommandPlainAxis = 22211;
constexpr int CommandEqualRatioAxis = 22212;
constexpr int CommandEqualPartsAxis = 22213;
constexpr int CommandPercentAxis = 22214;
constexpr int CommandLogAxis = 22215;
constexpr int CommandGoldenAxis = 22216;
constexpr int CommandFirstAxis = CommandPlainAxis, CommandLastAxis = CommandGoldenAxis;
constexpr int CommandFlipKline = 33186;
// The count of panes is the distance from the first command plus one: 4063 stands for three panes.
constexpr int CommandFirstPaneCount = 4061, CommandLastPaneCount = 4070; // one to ten panes
constexpr int CommandPanMode = 33263;
constexpr int CommandHistoryRecall = 33181;
constexpr int CommandShapeMatch = 33257;

// ---- K-line chart: indicators

constexpr int CommandReplaceMainIndicator = 33252;
constexpr int CommandAddMainIndicator = 33253;
// Has no Last constant. The next number taken in this file is 34018, which leaves room for 22
// indicators, 33996 to 34017.
constexpr int CommandFirstCommonIndicator = 33996;
constexpr int CommandAddPaneIndicator = 34018;
constexpr int CommandReplacePaneIndicator = 34019;
constexpr int CommandPickIndicator = 33274;
constexpr int CommandPickIndicator2 = 33265; // the colour of the drawing tools
constexpr int CommandSendIndicator = 33250;
constexpr int CommandRemoveIndicator = 33254;
constexpr int CommandRemoveSelected = 33259; // an indicator, a trade system or the colours of the bars
constexpr int CommandTradeSystems = 33035;
constexpr int CommandColorKlines = 33036;
constexpr int CommandClearSignals = 33038;
constexpr int CommandSaveTemplate = 34104;
constexpr int CommandBindTemplate = 34105;
constexpr int CommandUnbindTemplate = 34106;
constexpr int CommandManageTemplates = 34107;
// Fifty templates. The commands that save, bind, unbind and manage them, 34104 to 34107, lie
// before the run.
constexpr int CommandFirstTemplate = 34110, CommandLastTemplate = 34159;

// ---- Intraday chart

constexpr int CommandDaysMenu = 4869;
// Counted like the panes: 4874 stands for five days. CommandDaysMenu, one below the first, is no
// day count.
constexpr int CommandFirstDayCount = 4870, CommandLastDayCount = 4879; // one to ten days
constexpr int CommandNextIntradayAxis = 33234;
constexpr int CommandFirstIntradayAxis = 33680, CommandLastIntradayAxis = 33683;
constexpr int CommandFlipIntraday = 33185;
constexpr int CommandNextIntradayPane = 33187;
constexpr int CommandOverlayMarket = 34041;
constexpr int CommandOverlayIndustry = 34042;
constexpr int CommandOverlayUnderlying = 34043;
constexpr int CommandFirstAutoOverlay = CommandOverlayMarket, CommandLastAutoOverlay = CommandOverlayUnderlying;
constexpr int CommandOverlayPastIndex = 33232;
constexpr int CommandChooseIntradayMainIndicator = 35398;
constexpr int CommandRemoveIntradayMainIndicator = 35399;
constexpr int CommandChooseIntradayIndicator = 35400;
// Fifty places; the number just below the first, 35400, is the command to choose an indicator and
// not one of them.
constexpr int CommandFirstIntradayIndicator = 35401, CommandLastIntradayIndicator = 35450;
// Three tabs. The number just below them, 33285, is CommandShrink, so the run can't be extended
// downwards.
constexpr int CommandFirstPastDayTab = 33286, CommandLastPastDayTab = 33288;
constexpr int CommandReplay = 33294;

constexpr int CommandSendPresetOrder = 34056;
constexpr int CommandEditPresetOrder = 34057;
constexpr int CommandCopyOrder = 34059;
constexpr int CommandPasteOrder = 34060;
constexpr int CommandCancelOrder = 34061;
// The run also takes in 34058, which has no name here, so a number that passes the range test
// still has to be told apart from the five commands.
constexpr int CommandFirstOrderMark = CommandSendPresetOrder, CommandLastOrderMark = CommandCancelOrder;

// ---- Lightning chart

constexpr int CommandResetLightning = 34501;
constexpr int CommandToggleLightning = 34502;
// Ten numbers, directly after the toggle. FrameCommands.h uses 34514, so 34513 is the only number
// left between them.
constexpr int CommandFirstLightningDayCount = 34503, CommandLastLightningDayCount = 34512;
