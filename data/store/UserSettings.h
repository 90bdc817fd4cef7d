#pragma once

// What the user set in the terminal, as it lies in user.ini. Values that the store itself computes with stand in
// GlobalState.h; the same table reads and writes both.

#include <string>
#include <vector>

struct FontSetting
{
    std::string name;
    int height = 16; // negative: height of the characters, else of the cell
    int weight = 400;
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
    bool deepIntraday = true;       // deep quotes beside the intraday chart, where the instrument has them
    bool deepKline = false;         // beside the K-line chart
    bool keepLayout = false;        // what lies beside the chart stays when the page changes
    int multiCount = 9;             // instruments of a page with many
    int defaultPeriod = 4;
    int multiPeriodFirst = 0;
    bool statusBar = true;
    bool bigStatusBar = false;
    int enterKey = 1;               // 1: to the intraday chart, 3: back to the grid
    bool layoutTabs = true;
    int layoutClick = 2;            // clicks that open a layout
    std::string firstLayout;        // empty: the quote grid
    std::string homePage;

    // Look
    int colorScheme = 0;
    FontSetting fonts[7] = { { "System", 16, 400 }, { "Arial", 15, 400 }, { "宋体", 14, 400 }, { "System", 16, 400 },
        { "宋体", 14, 400 }, { "System", 16, 400 }, { "Tahoma", -16, 700 } };
    bool boldKlines = false;
    bool boldIntraday = false;
    bool bigGridFont = false;

    // Drawn lines and notes
    int lineTool = 0;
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
    int firstBars = 0;              // bars at the start; below 20: as last time
    int firstBarsMulti = 0;
    bool hideRows = true;           // horizontal grid lines
    bool hideColumns = false;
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
    bool indexAverage = false;      // of indexes that count rising and falling issues
    bool indexLead = true;          // their difference around the middle
    bool limitPrices = false;       // above the chart
    bool tradeMarks = true;
    bool tickTrades = false;        // single trades before summed ones

    // Quote grid and reports
    int gridCategory = 6;
    int gridBlock = 0;              // the category is a block
    int historyCategory = 6;
    int historyBlock = 0;
    int currentBlock = 0;
    bool keepSort = false;
    bool pageMode = true;           // whole pages, no vertical scroll bar
    int indicatorSorts = 1;
    std::vector<std::string> sortIndicators = std::vector<std::string>(4);
    int reportIndicator = 2;
    int riseMinutes = 5;
    bool blueNames = true;
    bool longSelection = true;
    bool noSignals = false;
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

    std::vector<std::string> commonIndicators = { "MACD", "DMI", "DMA", "FSL", "TRIX", "BRAR", "CR", "VR", "OBV", "ASI", "EMV", "VOL-QZV",
        "RSI", "WR", "SAR", "KDJ", "CCI", "ROC", "MTM", "BOLL", "PSY", "MCST" };
};
extern UserSettings g_settings;

// user.ini of the user folder; it starts from user_def.ini when missing. A damaged value becomes its default. Writing
// changes only keys whose value is another one, in one go; false when the file could not be written.
void ReadUserSettings();
bool WriteUserSettings();
