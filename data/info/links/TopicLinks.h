#pragma once

// What the links to topics and deep data and the page that shows them agree on.

#include "data/ids/Messages.h"
#include "data/records/Records.h"

constexpr int FirstTopicKind = 1, LocalTopicKind = 10; // each has a folder
constexpr char DeepTopic[] = "deep";                   // the topic is an instrument
constexpr char NoDeepDataText[] = "该品种无深度资料功能";

// wParam: an InstrumentInfoKind, lParam: a global index. If the instrument is of another kind, the page shows FindUsualInstrument
// of this kind instead.
constexpr std::uint32_t WM_SHOW_DEEP_DATA = WM_SHOW_SHELLCODE_FUNCTION;

enum InstrumentInfoKind { NoInfoKind = -1, InfoOfShare = 1, InfoOfHongKong, InfoOfFund, InfoOfFuture, InfoOfBond };
InstrumentInfoKind GetInstrumentInfoKind(int index);
int FindUsualInstrument(int infoKind); // its global index; -1

bool HasDeepData(int index); // of Shenzhen and Shanghai the shares alone, of others what the edition doesn't leave out
