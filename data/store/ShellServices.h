#pragma once

// What the store needs of the rooms above it. The shell hands these functions in at start-up; until then, and in tests,
// each does what its comment says.

#include "modules/api/Origin.h"
#include "platform/base/Types.h"

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct ShellServices
{
    // The system's message box. Default: the text goes to the error output, the answer is OK (or yes).
    std::function<int(HWND owner, std::string_view text, std::uint32_t type, std::string_view caption)> messageBox;

    // Handles waiting window messages; false once the program is to end. Default: true.
    std::function<bool()> pumpMessages;

    // A message to the main frame; commands are WM_COMMAND. Default: 0, as without a frame.
    std::function<LRESULT(std::uint32_t message, WPARAM wParam, LPARAM lParam)> sendToFrame;
    std::function<bool()> isFrameShown;
    std::function<bool()> isUserThere; // has touched mouse or keyboard within a minute; default: true

    // The quote grid with the list of a category pair. Default: nothing.
    std::function<void(int blockId, int category)> showInGrid;
    std::function<void(int index)> showWhichBlocks;
    std::function<bool(int index)> openAddToBlock; // true when closed with OK
    std::function<void()> favoritesChanged;        // they are other ones

    // A file of the quote host into a local path, with the dialog that shows it. Default: nothing.
    std::function<void(int mode, std::string_view remoteName, std::string_view localPath)> downloadFile;
    std::function<bool()> connectExtendedHost;                       // true when connected afterwards
    std::function<bool(std::string_view question)> offerDayDownload; // true when the user accepted
    std::function<bool()> isQuoteLinkLive;                           // default: true

    // One refresh job for these instruments: 0 quotes, 2 and 3 statistics. True when the queue took it. Default: false.
    std::function<bool(int kind, HWND requester, std::span<const std::int16_t> indexes, LPARAM first, LPARAM second)> queueRefresh;

    // Opens an address or a file through the desktop. Default: nothing.
    std::function<void(std::string_view target)> open;
    std::function<void(std::string_view link, int mode, Origin origin)> openLink; // called through OpenLink

    // The instruments of the view in front, of the trade client's positions and orders, and of server signals.
    std::function<int()> activeIndex;    // default: -1
    std::function<int()> countPageTurns; // how often the user has turned to a page, by mouse, by key or to open something there
    struct TradeCode
    {
        std::string code;
        int market = 0;
    };
    std::function<bool()> isTradeLoggedIn;
    std::function<std::vector<TradeCode>()> tradePositions;
    std::function<std::vector<TradeCode>()> tradeOrders;
    std::function<std::vector<TradeCode>()> tradeOrderList;
    std::function<std::vector<TradeCode>()> tradeCache;
    std::function<int()> tradeAccountCount;
    std::function<std::vector<std::int16_t>(int kind)> signalStocks; // server signals
    std::function<std::vector<std::int16_t>(int strategy)> strategyStocks;
    std::function<std::vector<std::int16_t>(std::string_view code)> outsideIndexMembers; // of an index that is not computed here

    // Hands an instrument to the outside communication module.
    std::function<void(int market, std::string_view code)> sendToQj;
};
extern ShellServices g_shell;

// The one message box of the program. Its caption is the product title, unless the caller's own is asked for.
int ShowMessageBox(HWND owner, std::string_view text, std::uint32_t type = MB_OK, bool ownCaption = false, std::string_view caption = {});

// True, after telling the user so, when a feature is not for this edition.
bool CheckTradChineseEdition();
bool CheckTerminalMode();

// For long loops on the window thread; false when the main frame is closing.
bool PumpWaitingMessages();
