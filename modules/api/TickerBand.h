#pragma once

// The marquee: one line of titles or quotes that rolls by.

#include "modules/api/ModuleCallbacks.h"
#include "platform/base/Types.h"

#include <cstdint>

class CWnd;

// wParam of the click message; its lParam is the item's number, or the instrument's global index.
enum MarqueeItemKind : std::int32_t { MarqueeTitle = 2, MarqueeStock = 3, MarqueeNews = 4 };

struct [[gnu::packed]] MarqueeTextItem
{
    std::int32_t kind;
    std::int32_t number; // from 1
    char text[256];
    char reserved[260];
    COLORREF color;
};
static_assert(sizeof(MarqueeTextItem) == 528);

struct [[gnu::packed]] MarqueeStockItem
{
    std::int16_t market;
    char code[20];
    char name[20];
    std::int16_t index;
};
static_assert(sizeof(MarqueeStockItem) == 44);

class CMarquee
{
public:
    enum ContentKind { TextItems = 1, StockItems = 2 };
    enum ScrollStyle { Continuous, PausesAfterScreen, WholeScreens };

    virtual void Freeze(int isFrozen) = 0; // nothing moves or is painted meanwhile
    virtual void MoveTo(int x, int y, int width, int height) = 0;
    virtual void SetClickNotify(HWND window, std::uint32_t message, int) = 0;
    virtual void SetQuoteCallback(MarqueeQuoteCallback quotes) = 0;
    virtual void SetBackColor(COLORREF color) = 0;
    virtual void SetQuoteColors(COLORREF name, COLORREF level, COLORREF rise, COLORREF fall, COLORREF volume, COLORREF other) = 0;
    virtual void SetTextColor(COLORREF color) = 0; // of what is no item
    virtual void SetContentKind(int kind) = 0;
    virtual void SetRolling(int isOn) = 0;
    virtual void SetPauseFactor(int factor) = 0;
    virtual void SetIntervalFactor(const int* factor) = 0;
    virtual void SetScrollStyle(int style) = 0;
    virtual void ClearTextItems() = 0;
    virtual void ClearStockItems() = 0;
    virtual void AddTextItem(const MarqueeTextItem& item) = 0;
    virtual void AddStockItem(const MarqueeStockItem& item) = 0;
    virtual void EndUpdate() = 0;
    virtual void SetOption(int timer, int intervalFactor) = 0; // rolls by the timer of that number
    virtual void SetCloseNotify(HWND window, std::uint32_t message, int hasButton) = 0;

protected:
    ~CMarquee() = default;
};

CMarquee* NewMarquee(CWnd* parent, int id); // null when it can't be made
void DelMarquee(CMarquee* marquee);
