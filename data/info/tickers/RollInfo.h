#pragma once

// Rolling information: what the tickers show, and what the status bar and the floating window do alike.

#include "modules/api/TickerBand.h"
#include "modules/api/TitleRecord.h"

#include <memory>
#include <vector>

constexpr std::uint32_t WM_ROLL_SETTINGS_CHANGED = 7427;
constexpr int TickerCount = 2;                         // of information, and of fixed columns
enum RollContent { RollTexts = 0, RollFavorites = 1 }; // also wParam of WM_ROLL_TITLE_READY

// While it has any, the first ticker shows these in place of its titles.
inline std::vector<TitleRecord> RollingNewsItems;

bool HasStatusTickers(); // this edition
bool HasSecondTicker();

struct MarqueeDeleter
{
    void operator()(CMarquee* marquee) const { DelMarquee(marquee); }
};
using MarqueePtr = std::unique_ptr<CMarquee, MarqueeDeleter>;

void ApplyRollSettings(CMarquee& marquee, int ticker, int timer);
void FillMarquee(CMarquee& marquee, int content, int ticker, bool isFloating);

void NotifyRollTexts();    // the rolling news items are others
void NotifyRollSettings(); // to the status bar and the window: settings or colours are others
