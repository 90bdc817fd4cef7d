#pragma once

// What the user set in the terminal, as it lies in user.ini. Values that the store itself computes with stand in
// GlobalState.h; the same table reads and writes both.

#include <array>
#include <string>
#include <vector>

struct FontSetting
{
    std::string name;
    int height = 16; // negative: height of the characters, else of the cell
    int weight = 400;
};

// Index futures whose spread the user trades; only an edition with HasTL reads and keeps them.
struct SpreadSettings
{
    bool isConfigured = false; // else the current futures and their index
    int unitsPerOrder = 1;
    struct Leg
    {
        int order = 0;
        int market = 47;
        int ratio = 1;
        std::string code;
    } legs[5];
};

struct RollInfoSettings
{
    struct Ticker // of the status bar
    {
        bool isOn = false;
        int scrollStyle = 0;
        int content = 0;   // 0 texts, 1 favourites
        int interval = 10; // factors
        int pause = 10;
        int textColor = 0xC85000;
    } tickers[2] = { { .isOn = true }, { .content = 1 } };
    bool isShown = true;
    bool isFloating = false;
    bool isOnTop = false;
};

struct UserSettings
{
    // Pages
    int autoPageSeconds = 8;
    int sidePanelWidth = 188;
    int secondColumnWidth = 188;
    int extensionHeight = 262;
    int historyPanelWidth = 188;
    bool sidePanelLeft = false;
    bool sidePanelShown = true;
    bool verticalTabs = false;
    bool deepIntraday = true; // deep quotes beside the intraday chart, where the instrument has them
    bool deepKline = false;   // beside the K-line chart
    bool keepLayout = false;  // what lies beside the chart stays when the page changes
    int multiCount = 9;       // instruments of a page with many
    int defaultPeriod = 4;
    int multiPeriodFirst = 0;
    bool statusBar = true;
    bool bigStatusBar = false;
    int enterKey = 1; // CycleReturn, 0-3: the page that Enter leads to
    bool layoutTabs = true;
    int layoutLinkMode = 2; // units of a layout follow 0 a double click, 1 a click, 2 the keys as well
    int layoutPlaySeconds = 10;
    std::string firstLayout; // empty: the quote grid
    std::string homePage;
    bool forecastPage = false;
    bool researchPage = false;
    bool offersDownload = true; // of missing day data, when the program ends
    RollInfoSettings rollInfo;

    // Look
    int colorScheme = 0;
    FontSetting fonts[7] = { { "System", 16, 400 }, { "Arial", 15, 400 }, { "宋体", 14, 400 }, { "System", 16, 400 }, { "宋体", 14, 400 },
        { "System", 16, 400 }, { "Tahoma", -16, 700 } };
    bool dynamicBlockScheme = false; // pages of dynamic blocks have a scheme of their own
    bool boldKlines = false;
    bool boldIntraday = false;
    bool bigGridFont = false;

    // Drawn lines and notes
    bool usesDefaultLine = false; // new ones are drawn in the scheme's colour, not with the next three
    int lineStyle = 0;
    int lineWidth = 0;
    int lineColor = 0x00FFFF;
    int noteSize = 8;
    int noteColor = 0xFFFFFF;

    // Big orders, by group of instruments; 0 is the plain one
    int bigVolumes[12] = { 500, 500, 500, 500, 500, 50, 50000, 500, 500, 500, 500, 500 };

    // K-line chart
    bool localBars = false;
    bool klineTabs = true;
    int klineTab = 0;
    bool klineInfoWindow = true;
    int infoWindowX = 600;
    int infoWindowY = 500;
    bool infoWindowSmall = false;
    int firstBars = 0; // bars at the start; below 20: as last time
    int firstBarsMulti = 0;
    bool rowLines = true; // of the grid behind the bars
    bool columnLines = false;
    bool showGaps = false;
    bool indicatorMarks = false;
    int mainIndicator = 0;
    bool fixedRightSpace = false;
    int rightSpace = 20;
    int percentStep = 10;
    int percentSections = 4;
    bool solidRise = false;

    // Intraday chart
    bool multiWithoutLeftAxis = false;
    bool denseAxis = false;
    bool colorVolumes = false;
    bool indexAverage = false; // of indexes that count rising and falling issues
    bool indexLead = true;     // their difference around the middle
    bool limitPrices = false;  // above the chart
    bool tradeMarks = true;
    bool tickTrades = false;       // single trades before summed ones
    bool pastIndexOverlay = false; // the market's index over the chart of a past day
    SpreadSettings spread;

    // Quote grid and reports
    int gridCategory = 6;
    int gridBlock = 0; // the category is a block
    int historyCategory = 6;
    int historyBlock = 0;
    int currentBlock = 0;
    bool keepSort = false;
    bool pageMode = true; // whole pages, no vertical scroll bar
    int indicatorSorts = 1;
    std::array<std::string, 4> sortIndicators = { "MA" };
    int reportIndicator = 2;
    int riseMinutes = 5;
    bool blueNames = true;
    bool longSelection = true;
    bool noRowNumbers = false;
    bool onlyAShares = false;
    bool infoMines[3] = { true, true, true }; // the last: their icon in the grid
    int statisticsWeight = 0;
    bool adjustedHistory = true;
    int rangeDays[5] = { 3, 5, 10, 20, 60 };

    // Quote panel
    int highlightVolume = 500;
    bool buySellMarks = true;
    bool pillarLevels = false;
    bool bigPanel = false;
    bool levelChanges = false;
    int averageKind = 0;
    int chipDays = 1;
    bool tenLevels = false;
    bool panelFollows = false;

    // Alarms
    bool alarms = false;
    bool conditionAlarms = false;
    bool deepAlarmKinds[12] = { true, true, true, true, true, true, true, true, true, true, true, true };

    std::vector<std::string> commonIndicators = { "MACD", "DMI", "DMA", "FSL", "TRIX", "BRAR", "CR", "VR", "OBV", "ASI", "EMV", "VOL-QZV",
        "RSI", "WR", "SAR", "KDJ", "CCI", "ROC", "MTM", "BOLL", "PSY", "MCST" };
};
extern UserSettings g_settings;

// user.ini of the user folder; it starts from user_def.ini when missing. A damaged value becomes its default. Writing
// changes only keys that this program has changed, in one go; false when the file could not be written.
void ReadUserSettings();
bool WriteUserSettings();
