// What stands in for FeedClient.dll: it has no host of its own, but keeps the instrument fresh in the stock table and hands out
// its book from there.

#include "data/frame/FrameEvents.h"
#include "data/pages/UnitView.h"
#include "data/panels/HqFigures.h"
#include "data/quote/LinkSupervisor.h"
#include "data/store/LinkState.h"
#include "modules/api/FeedClient.h"
#include "platform/base/Modules.h"

#include <cstring>

namespace
{

constexpr int FeedTimer = 620, FeedTag = 171;
constexpr unsigned period = 900;
constexpr int quoteLevels = 5;

struct Feed
{
    HWND window = 0;
    std::uint32_t message = 0;
    int market = 0;
    std::string code;
    // The book that was announced last. TellChange keeps quiet as long as a new copy has the same
    // bytes.
    FeedBookRecord<10> told {};
} g_feed;

// The levels come from two records of five. The second copy starts at index 5: with Levels 10 it
// fills 5 to 9, with Levels 5 its loop ends at once. The caller's record must have room for a
// whole FeedBookRecord of that many levels, and it stays untouched when 0 is returned.
template <int Levels>
int CopyBook(std::uint8_t market, const char* code, void* record)
{
    QuoteRecord quote {};
    QuoteDepthRecord depth {};
    const CodeRecord* found = g_stockTable->FindCodeRecord(code, market);
    if (!found || !g_stockTable->GetQuote(found, &quote, &depth))
        return 0;
    DropOldDepth(quote, depth); // an order can be placed at each price
    FeedBookRecord<Levels> book { .high = quote.high, .low = quote.low, .last = quote.last, .volume = quote.volume };
    const auto copy = [&book](const auto& from, int first) {
        for (int i = 0; i < quoteLevels && first + i < Levels; ++i) {
            book.bid[first + i] = from.bid[i];
            book.bidVolume[first + i] = from.bidVolume[i];
            book.ask[first + i] = from.ask[i];
            book.askVolume[first + i] = from.askVolume[i];
        }
    };
    copy(quote, 0);
    copy(depth, quoteLevels);
    std::memcpy(record, &book, sizeof book);
    return 1;
}

// The posted message carries no data; the receiver fetches the book through one of the two DataACK
// exports.
void TellChange()
{
    FeedBookRecord<10> book {};
    if (!CopyBook<10>(static_cast<std::uint8_t>(g_feed.market), g_feed.code.c_str(), &book)
        || std::memcmp(&book, &g_feed.told, sizeof book) == 0)
        return;
    g_feed.told = book;
    if (CWnd* window = CWnd::FromHandle(g_feed.window))
        window->PostMessage(g_feed.message);
}

// Runs on the timer and once directly from Subscribe. What the table already holds is announced
// first; the reply to the request comes back later, through FeedTag, to Take.
void Ask()
{
    const CodeRecord* code = g_feed.window ? g_stockTable->FindCodeRecord(g_feed.code, g_feed.market) : nullptr;
    if (!code)
        return;
    TellChange();
    if (code->market <= Shanghai && g_bHqConnected && g_linkSupervisor)
        g_linkSupervisor->Request(FeedTag, [code] { return g_quoteProtocol->RequestSingleQuote(code); });
}

void Take()
{
    const CodeRecord* code = g_stockTable->FindCodeRecord(g_feed.code, g_feed.market);
    if (!code)
        return;
    QuoteRecord quote {};
    QuoteDepthRecord depth {};
    g_stockTable->GetQuote(code, &quote, &depth);
    // The stamp is kept before decoding overwrites the quote, as the comparison below needs both.
    const std::uint32_t before = quote.stamp;
    g_quoteProtocol->DecodeSingleQuote(code, &quote, &depth);
    if (quote.stamp != before) // the host tells a change only once
        PostToUnitViews(WM_HQ_PUSH, static_cast<WPARAM>(g_stockTable->GetGlobalIndex(code)));
    TellChange();
}

int Start(const void*, const void*, HWND window, std::uint32_t message)
{
    g_feed = { window, message };
    return 1;
}

// Window and message survive from Start, which therefore has to come first. The told book goes
// back to zeros, so the first book of the new instrument counts as a change.
int Subscribe(std::uint8_t market, const char* code, int, void*, int, int)
{
    g_feed = { g_feed.window, g_feed.message, market, code };
    Ask();
    return 1;
}

int End()
{
    // With the window at 0, Ask finds no instrument, and the timer does nothing until the next
    // Start and Subscribe.
    g_feed = {};
    return 1;
}

int GetLastErr() { return 0; }

const FrameTimer timer(FeedTimer, period, Ask);
const FrameReply reply(FrameReply::MainHost, FeedTag, Take);
const modules::CRegistration registration("FeedClient.dll", {
    modules::Export("FClient_Start", Start), modules::Export("FClient_SubScribleHQ", Subscribe), modules::Export("FClient_DataACK", CopyBook<5>),
    modules::Export("FClient_10_DataACK", CopyBook<10>), modules::Export("FClient_GetLastErr", GetLastErr), modules::Export("FClient_End", End),
});

} // namespace
