#pragma once

// What order books of any depth share: what changed at a level, the user's own orders there, and trading by a click on it.

#include "data/controls/TextSheet.h"
#include "data/pages/unit/Unit.h"
#include "data/panels/HqFigures.h"
#include "data/panels/HqServices.h"
#include "platform/ui/Menu.h"

#include <optional>

// How the volume at a price differs from that on the same side of an earlier book; nothing where that hadn't the price.
std::optional<std::int64_t> GetVolumeChange(const BookLevel& level, std::span<const BookLevel> before);
void PutVolumeChange(CTextSheet& sheet, int left, int right, int y, std::int64_t change); // nothing for 0

// The user's orders that still wait at a price, in lots
std::vector<HqOrder> GetOwnOrders(const CodeRecord* code);
void PutOwnOrders(CTextSheet& sheet, std::span<const HqOrder> orders, const CodeRecord* code, float price, const CRect& room);

struct BookHit
{
    int ask = -1, bid = -1, last = -1; // 0 is the best level
    bool IsHit() const { return ask >= 0 || bid >= 0 || last >= 0; }
};
BookHit FindBookLevel(std::span<const CRect> asks, std::span<const CRect> bids, CPoint at);

// Points count from the unit's corner. The commands go to the main window, which also trades.
void TrackBookMenu(CUnit& unit, CMenu& menu, CPoint at);
void TrackTradeMenu(CUnit& unit, const BookHit& hit, CPoint at);
void PostLightningOrder(const BookHit& hit); // buys at an ask, sells at a bid
