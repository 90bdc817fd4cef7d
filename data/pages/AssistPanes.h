#pragma once

// The tabs of the assist bar that pages bring to the front.

#include "data/pages/PageServices.h"
#include "modules/api/NewsClient.h"

constexpr std::uint32_t WM_ASSIST_OPEN_PANE = 6433; // to the main frame; wParam: an InfoPane, or TradeClientPane
constexpr WPARAM TradeClientPane = 100;

// Brings the tab to the front. 0 where the installation has none: the client then opens a window of its own.
inline HWND OpenAssistPane(InfoPane pane) { return static_cast<HWND>(SendToFrame(WM_ASSIST_OPEN_PANE, pane)); }
inline void OpenTradePane() { SendToFrame(WM_ASSIST_OPEN_PANE, TradeClientPane); }
