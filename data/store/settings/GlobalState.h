#pragma once

// What exists once for the whole program: folders, names, and the values that the settings and the shell hand to the
// store. Written on the window thread. What the quote links know stands in LinkState.h.

#include "data/store/history/BarAdjustment.h"
#include "data/records/Records.h"

#include <cstdint>
#include <string>
#include <string_view>

// Folders; each ends in a backslash.
extern std::string g_strHomePath;     // install folder: the program, Revazez.dll, incon.dat
extern std::string g_strUserPath;     // user folder: hq_cache, signals, blocknew, user.ini
extern std::string g_strHistoryPath;  // vipdoc: day files and 5-minute files
extern std::string g_strFiguresPath;  // figs: the analysis windows' own templates
extern std::string g_strTemplatePath; // T0001: the user's templates and scripts

// All five from these two. History and templates lie where the program may write.
void SetFolders(std::string_view installFolder, std::string_view userFolder);

// The figures and template folders with what they hold; 1 in any case.
int CreateDataFolders();

struct StatusCode
{
    std::uint8_t market = 0;
    std::string code;
};

struct GlobalState
{
    // Names
    std::string productName = "Quelmar集成版";
    std::string productFullName = "Quelmar证券分析交易系统";
    std::string productTitle = "QzvW"; // caption of message boxes
    std::string infoIniName = "qzvinfo.ini";
    std::string helpAddress;

    // How the program runs
    bool isOffline = false;          // started without connecting
    bool hasExtendedMarkets = false; // false: every lookup ignores them
    bool isFrameRunning = false;     // cleared while the main frame closes
    bool isDownloading = false;
    int loginMode = 0; // 2: trade only
    bool terminalMode = false;
    bool traditionalChinese = false;
    bool isFuturesEdition = false;        // QHVersion
    bool isHongKongEdition = false;       // HKVersion
    bool isOnlyHongKong = false;          // OnlyHK
    bool hasRiskLevels = false;           // DZVersion
    bool useSecondClassification = false; // UseSWHY
    int hasSpreadTrading = 0;             // HasTL; 2: with its full context
    bool canTrade888 = false;
    bool isDebugMode = false;
    bool writesLog = false; // WriteLog
    int screenMode = 0;     // WhichScreen
    int programMode = 0;    // 3: service zone

    // From the code tables
    int tradingDate = 0;          // yyyymmdd
    bool isTableStale = false;    // the host's quotes are of another day; follows SetHostToday
    bool hasBlockIndexes = false; // some code begins with "880"

    // The user's settings
    int networkCondition = 1;   // 0-4
    bool writeDayFiles = false; // received day bars go into the day files
    double dollarRate = 6.8;
    double hongKongRate = 0.87;
    int minuteCount = 10;                       // of the period of many minutes
    int dayCount = 45;                          // of the period of many days
    AdjustOptions adjustment;                   // ex-rights
    int specialIndexSet = 0;                    // CurSpecialIndex, 0-5
    int specialClassification = 0;              // SpecialUseHY, 0-2
    bool hasFlowStatistics[2] = { true, true }; // of Shenzhen and Shanghai
    int shortWindow = 5;                        // days of the multi-day statistics
    int longWindow = 60;
    int dayChoice = 5;
    bool askOtherBlocks = false;    // AddBlockPrompt
    std::string bigVolumeBlock;     // abbreviation; empty: none
    bool hasBigVolumeBlock = false; // big orders are listed for it, not for the CSI 300
    StatusCode statusCodes[6];

    bool isDayDataComplete = false; // the download brought day lines up to today
    int extendedDaysUntil = 0;      // what there was of other markets up to this day has been downloaded
    int blockChangeFlags[4] = {};   // what blocks hold has changed: views read again

    bool IsOnSecondScreen() const { return screenMode == 2; }
    // Bars in a request, a block of a day cache and a chart's series.
    int BarsPerBlock() const { return 140 * (networkCondition + 1); }
    void RaiseBlockChange()
    {
        for (int& flag : blockChangeFlags)
            flag = 1;
    }
};
extern GlobalState g_state;

// Window messages that are known by name; the shell registers them and keeps their numbers here.
enum RegisteredMessage {
    SendMineMessage,
    ReReadNoticeMessage,
    MineInfoMessage,
    SendNewsMessage,
    NewsTitleReady,
    RollTitleReady,
    RegisteredMessageCount
};
constexpr const char* RegisteredMessageNames[RegisteredMessageCount] = {
    "SendMineMessage", "ReReadGGBWMessage", "HqMineInfoMesssage", "SendCjzxMessage", "GGCjzxTitleOK", "RollInfoTitleOK",
};
extern unsigned g_registeredMessages[RegisteredMessageCount];
