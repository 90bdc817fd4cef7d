#pragma once

// What the quote link can do for an instrument, and how often views refresh.

#include "data/records/Records.h"

#include <span>

bool PrefersSingleTrades(); // the user's wish, unless the host has set it aside

bool IsHqLinkUsable(); // tick data and order queues
bool IsHqLinkActive(); // order-flow statistics, by download
bool IsHqLinkReady();  // the same, and the units of the main force, which need a right of their own
bool IsHkCodeOnline(const CodeRecord* record);
bool IsCodeLinkOnline(const CodeRecord* record);
// Its host is there, or the user works offline and knows that none is. Without an instrument: the main host's.
bool IsFed(int index = 0);
bool HasLinkForQuotes(std::span<const std::int16_t> instruments); // the second host serves its own while the first is down

bool DoRefreshesRest(int index); // outside trade time; extended markets trade by day and by night

// Whether a timer asks for new quotes of an instrument, or of one of several: its host is there, and refreshes don't rest.
bool MayRefresh(int index);
bool MayRefresh(std::span<const std::int16_t> instruments);

// Milliseconds.
int GetRefreshPeriod(bool fast);
int GetHqRefreshInterval(bool secondary);
