#pragma once

// What outside modules may ask of the rooms above the bridge, and what their commands leave for the main frame. The shell
// hands the functions in at start-up; until then, and in tests, each does what its comment says.

#include "data/frame/Links.h"
#include "data/store/table/StockTable.h"
#include "modules/api/ModuleRequests.h"
#include "platform/base/Types.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

class CQuoteRefreshQueue;

// An item of the wizard is a function by its kind and number, or an instrument by this kind and its global index.
constexpr int InstrumentWizardItem = -2;

struct ModuleServices
{
    // Links and help. Default: nothing.
    std::function<void(std::string_view entry, std::string_view title)> showHelp;
    int linkMode = LinkInPage; // the user's choice for links of modules

    // Windows. Default: 0, false, nothing.
    struct ActivePage
    {
        HWND window = 0;
        std::string name;           // of its kind, as the user knows it
        bool hasFixedSlots = false; // a page of the single instrument, which knows what lies under its cursor
    };
    std::function<ActivePage()> activePage;
    std::function<HWND()> firstGrid;
    std::function<bool()> isAssistBarFull; // it covers the whole screen
    std::function<void()> refreshHomePages;
    std::function<void(std::string_view code, int market)> showBasicData;

    // The keyboard wizard. Default: nothing is found or chosen.
    std::function<const CodeRecord*(const KeyWizardCall& call)> runKeyWizard;
    std::function<IndexList(std::string_view typed, int market, int maximum)> matchKeyWizard; // market -1: all
    struct WizardTexts
    {
        std::string text;
        std::string key;
    };
    std::function<WizardTexts(int kind, int number)> describeWizardItem;

    CQuoteRefreshQueue* refreshQueue = nullptr;
    std::function<void(std::string_view line)> writeLog;           // default: nothing
    std::function<bool(std::string_view function)> mayRunFunction; // default: true
    std::function<bool()> isReplaying;                             // the intraday chart replays a day; default: false
    struct DatedValue
    {
        std::int32_t date;
        std::int32_t value;
    };
    std::function<std::vector<DatedValue>(const CodeRecord& record, int strategy, int from, int to, int maximum)>
        strategyValues; // default: none
};
extern ModuleServices g_moduleServices;

// The instrument of the last command, and the lists that commands have named.
struct ModuleInstrument
{
    std::string code;
    int market = 0;
};
extern ModuleInstrument g_moduleInstrument;
extern IndexList g_moduleIndexes; // with ModuleShowList
extern IndexList g_polledIndexes; // the main frame keeps their quotes fresh
