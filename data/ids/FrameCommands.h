#pragma once

// Commands that the main frame takes, or that pages of every kind take before it. Settings, links and outside modules
// hold these numbers: they never change. A range includes its last command.

// ---- Hosts and the session

constexpr int CommandConnect = 33297;
constexpr int CommandReconnect = 33301;
constexpr int CommandDisconnect = 33302;
constexpr int CommandConnectExtended = 34383;
constexpr int CommandLinkOffline = 9273;     // the session was lost
constexpr int CommandDsHostConnected = 9351; // runs the command that waited for the second host
constexpr int CommandCommSettings = 9272;
constexpr int CommandTrafficStatistics = 9274;
constexpr int CommandHostSpeedTest = 34206;
constexpr int CommandSignInAnew = 34203;
constexpr int CommandRereadRights = 5403;
constexpr int CommandRefreshQuotes = 33303;
constexpr int CommandDownloadData = 372;
constexpr int CommandUpdatePendingFile = 33659;
constexpr int CommandExit = 57665;

// ---- The window and its settings

constexpr int CommandSettings = 32958;
constexpr int CommandSpreadSettings = 9062;
constexpr int CommandHomePageSettings = 9063;
constexpr int CommandDarkScheme = 34201;
constexpr int CommandLightScheme = 34202;
constexpr int CommandBigFont = 4002;
constexpr int CommandHide = 34204;
constexpr int CommandMinimize = 34207;
constexpr int CommandMaximizeOrRestore = 34208;
constexpr int CommandToggleFunctionBar = 34221;
constexpr int CommandToggleInstrumentBar = 34222;
constexpr int CommandToggleAssistBar = 34223;
constexpr int CommandToggleStatusBar = 34224;
constexpr int CommandAssistBack = 1010;
constexpr int CommandAssistForward = 1011;
constexpr int CommandAssistHome = 1012;

// ---- Going to a page

constexpr int CommandBack = 4439;
constexpr int CommandAutoPage = 115; // the page in front turns by itself
constexpr int CommandWizard = 34225;
constexpr int CommandChooseInstrument = 33042;
constexpr int CommandQuotesPage = 33039;
constexpr int CommandIntradayPage = 33040;
constexpr int CommandDeepIntraday = 33050;
constexpr int CommandKlinePage = 33041;
constexpr int CommandSwitchChart = 33295; // between the intraday and the K-line chart
constexpr int CommandHomePage = 33047;
constexpr int CommandFundPlatform = 795;
constexpr int CommandIndicatorDesk = 34205;
constexpr int CommandDeepQuery = 611;
constexpr int CommandRiseRanking = 584; // of all A shares
constexpr int CommandLockCursor = 33090;

// ---- Whatever the page in front shows

constexpr int CommandPageUp = 6001;
constexpr int CommandPageDown = 6002;
constexpr int CommandExport = 33233;
constexpr int CommandPrint = 57607;
constexpr int CommandPrintDirect = 57608;
constexpr int CommandPrintPreview = 57609;

// ---- The current instrument

constexpr int CommandOpen = 32792;
constexpr int CommandOpenInNewPage = 32793;
constexpr int CommandSendInstrument = 32794;
constexpr int CommandAddToBlock = 32795;
constexpr int CommandAddToFavorites = 32796;
constexpr int CommandRemoveFromBlocks = 32797;
constexpr int CommandRemoveFromShownBlock = 32798;
constexpr int CommandOwnerBlocks = 559;
constexpr int CommandRemoveMark = 33751; // the mark of a command is its distance from this one
constexpr int CommandTextMark = 33758;
constexpr int CommandLastMark = 33761;

// ---- The user's own data

constexpr int CommandUserBlockSettings = 9061;
constexpr int CommandManageMarks = 34039;
constexpr int CommandManageComposites = 34386;
constexpr int CommandManageExternals = 34387;
constexpr int CommandManageDelisted = 34514;
constexpr int CommandGroupCalculator = 34388;
constexpr int CommandCalculator = 33251;
constexpr int CommandNotepad = 32976;
constexpr int CommandDiary = 32977;
constexpr int CommandInvestmentRecords = 32920;

// ---- Reports and rankings

constexpr int CommandHotBlocks = 33068;
constexpr int CommandHotBlockReport = 33082;
constexpr int CommandHistoryReport = 33083;
constexpr int CommandStrengthReport = 33084;
constexpr int CommandRangeChangeReport = 33085;
constexpr int CommandRangeTurnoverReport = 33086;
constexpr int CommandRangeVolumeReport = 33087;
constexpr int CommandRangeSwingReport = 33088;
constexpr int CommandFirstReport = CommandHotBlockReport, CommandLastReport = CommandRangeSwingReport;

constexpr int CommandRankings = 581;                                                 // of all A shares
constexpr int CommandFirstRanking = 33103, CommandLastRanking = 33114;               // the entries of the menu
constexpr int CommandFirstCategoryRanking = 3000, CommandLastCategoryRanking = 3200; // by category
constexpr int CommandFirstMarketRanking = 3050;                                      // among these, by an extended market's place
constexpr int CommandStageRanking = 33305;
constexpr int CommandRightsQuery = 33306;
constexpr int CommandPopularity = 33662;
constexpr int CommandFundHolders = 34067;  // the funds that hold the instrument
constexpr int CommandFundHoldings = 34068; // what the fund holds
constexpr int CommandOrderBookWindow = 33661;
constexpr int CommandOrderBookSettings = 33660;
constexpr int CommandBrokerQueue = 34392;

// ---- Formulas, screening, alarms

constexpr int CommandFormulas = 33031;
constexpr int CommandConditionScreening = 33030;
constexpr int CommandCustomScreening = 33154;
constexpr int CommandCombinedScreening = 9002;
constexpr int CommandSmartScreening = 33177;
constexpr int CommandPlugInScreening = 9100;
constexpr int CommandBestIndicator = 33034;
constexpr int CommandTestCondition = 33032;
constexpr int CommandTestTradeSystem = 33033;
constexpr int CommandToggleRadar = 33094;
constexpr int CommandRadarSettings = 33093;
constexpr int CommandRadarList = 33000;
constexpr int CommandToggleAlarms = 33718;
constexpr int CommandAlarmSettings = 33720;
constexpr int CommandAlarmList = 33719;
constexpr int CommandSetPriceAlarm = 5350;
constexpr int CommandMonitorWindow = 1927;
constexpr int CommandMonitorSettings = 1926;

// ---- Information

constexpr int CommandBasicData = 622;
constexpr int CommandCapitalChanges = 33768;
constexpr int CommandIllustratedData = 646;
constexpr int CommandAnnouncements = 623;
constexpr int CommandNews = 605;
constexpr int CommandObserverNews = 610;
constexpr int CommandInfoWorkshop = 644;
constexpr int CommandInfoMines = 33176;
constexpr int CommandRating = 33191;
constexpr int CommandHostNotice = 33307;
constexpr int CommandPublishNotice = 34209;
constexpr int CommandToggleTickers = 33335;
constexpr int CommandTickerSettings = 1700;
constexpr int CommandCompanyPage = 34103;
constexpr int CommandCenterPage = 34390;
constexpr int CommandTradingTimes = 34391;
constexpr int CommandMainLink = 2300; // the link buttons of the intraday chart
constexpr int CommandFirstLink = 2301;

// ---- Custom layouts

constexpr int CommandMyLayouts = 645;
constexpr int CommandFirstLayoutShortcut = 2051, CommandLastLayoutShortcut = 2060; // the first ten custom layouts
constexpr int CommandFirstCustomLayout = 2100;
constexpr int CommandFirstSystemLayout = 2500;
constexpr int CommandFirstLayoutClickMode = 32802, CommandLastLayoutClickMode = 32804;
constexpr int CommandNewLayout = 33653;
constexpr int CommandEditLayout = 33654;
constexpr int CommandDeleteLayout = 33655;
constexpr int CommandEditLayoutInfo = 33664;
constexpr int CommandSendLayout = 33672;
constexpr int CommandManageLayouts = 34210;

// ---- Outside modules

constexpr int CommandQjWindow = 629;
constexpr int CommandMiniPage = 5404;
constexpr int CommandFirstDataTool = 931, CommandLastDataTool = 944;
constexpr int CommandFirstPlugInFunction = 23401, CommandLastPlugInFunction = 23500;
constexpr int CommandFirstPlugInPage = 23501, CommandLastPlugInPage = 23600;
constexpr int CommandFirstPlugInModule = 33701, CommandLastPlugInModule = 33714;
constexpr int CommandBlockSupStatistics = 33704;
constexpr int CommandMainForceTrack = 33707;
constexpr int CommandMainForceVane = 33708;

// ---- Trading

constexpr int CommandFirstTradeWindow = 33027; // links name the window by three numbers
constexpr int CommandTrade = 33029;
constexpr int CommandChooseTradeProgram = 32922;
constexpr int CommandBlockToTrade = 34051;
constexpr int CommandBlockFromTrade = 34052;

// Each kind of order has one command for each level of the book; these are for the last price.
enum TradeCommand {
    CommandLightningBuy = 5080,
    CommandLightningSell = 5101,
    CommandCreditBuy = 5180,
    CommandCreditSell = 5201,
    CommandBuy = 5280,
    CommandSell = 5301,
    CommandShowOrders = 5322,
    CommandLightningHand = 5323,
    CommandCancelAll = 5324,
    CommandRelatedNews = 5402,
};
constexpr int CommandLightningBuyAtAsk = 5091;
constexpr int CommandLightningSellAtBid = 5102;
constexpr int CommandCreditBuyAtAsk = 5191;
constexpr int CommandCreditSellAtAsk = 5212;
constexpr int CommandFirstGridTrade = 5361, CommandLastGridTrade = 5369; // one to nine orders

// ---- Help

constexpr int CommandHelp = 57667;
constexpr int CommandServiceZone = 32968;
constexpr int CommandFirstHelpLink = 34211, CommandLastHelpLink = 34219;
constexpr int CommandAbout = 57664;
