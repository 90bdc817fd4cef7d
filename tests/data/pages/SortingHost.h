#pragma once

// A main frame behind which a host sorts a list, and tells a few rows of it at a time.

#include "data/ids/GridColumnIds.h"
#include "data/ids/Messages.h"
#include "data/pages/RowList.h"
#include "data/quote/LinkWindows.h"
#include "platform/ui/Wnd.h"

#include <algorithm>

class CSortingHost : public CWnd
{
public:
    explicit CSortingHost(IndexList sorted) : order(std::move(sorted))
    {
        Create("Frame", "", WS_POPUP, {}, nullptr, 0);
        g_hMainWnd = m_hWnd;
    }

    // As a grid hands the list over that shows these rows: all others stand in any order.
    GridRowList HandOver(int first, int shown) const
    {
        GridRowList list { .isValid = true, .category = 6, .sortColumn = ChangeColumn, .firstRow = first, .sortState = 1, .rows = order };
        list.rowCount = static_cast<int>(order.size());
        list.pageRows = list.fullPageRows = shown;
        std::sort(list.rows.begin(), list.rows.end());
        Tell(list, shown);
        return list;
    }

    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != WM_FETCH_BROWSE_LIST)
            return CWnd::WindowProc(message, wParam, lParam);
        constexpr int toldRows = 20;
        auto& list = *reinterpret_cast<GridRowList*>(wParam);
        if (lParam)
            list.firstRow =
                std::max(0, static_cast<int>(std::ranges::find(order, list.rows[list.firstRow]) - order.begin()) - toldRows / 2);
        Tell(list, toldRows);
        return 1;
    }

    IndexList order;

private:
    void Tell(GridRowList& list, int count) const
    {
        const auto first = order.begin() + list.firstRow;
        const IndexList told(first, first + std::min<std::ptrdiff_t>(count, order.end() - first));
        std::erase_if(list.rows, [&](int stock) { return std::ranges::count(told, stock) > 0; });
        list.rows.insert(list.rows.begin() + list.firstRow, told.begin(), told.end());
    }
};
