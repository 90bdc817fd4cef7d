#pragma once

// The tabs of the assist bar that pages bring to the front.

#include "data/pages/PageServices.h"
#include "data/pages/ViewList.h"
#include "modules/api/NewsClient.h"

constexpr std::uint32_t WM_ASSIST_OPEN_PANE = 6433; // to the main frame; wParam: an InfoPane, or TradeClientPane
constexpr WPARAM TradeClientPane = 100;
constexpr LPARAM OnlyIfBarIsOpen = 1; // its lParam; no tab comes to the front then

// Brings the tab to the front. 0 where the installation has none: the client then opens a window of its own.
inline HWND OpenAssistPane(InfoPane pane) { return static_cast<HWND>(SendToFrame(WM_ASSIST_OPEN_PANE, pane)); }
inline void OpenTradePane() { SendToFrame(WM_ASSIST_OPEN_PANE, TradeClientPane); }

// For titles that the user hasn't asked for. 0 while the bar is closed, and for any but the instrument in front on the page in front.
inline HWND FindAssistPane(InfoPane pane, const CWnd* page, int index)
{
    const bool isInFront = page && page == g_viewList.ActiveView() && index == GetActiveViewCodeIndex();
    return isInFront ? static_cast<HWND>(SendToFrame(WM_ASSIST_OPEN_PANE, pane, OnlyIfBarIsOpen)) : 0;
}
