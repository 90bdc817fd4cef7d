// A grid of 10,000 x 50 figures, held to the limits of the quote grid: 2 ms for a page, 2 ms for 5,000 sorted rows.

#include "bench/Compare.h"
#include "modules/qzvctrl/GridCtrl.h"
#include "platform/base/Text.h"

#include <random>

int main()
{
    constexpr int rows = 10000, columns = 50;
    constexpr double paintLimit = 2e6; // nanoseconds
    // The limit for 5,000 rows scaled up in proportion: 4 ms for 10,000.
    constexpr double sortLimit = 2e6 * rows / 5000;

    CWnd frame;
    frame.Create("Frame", "", WS_POPUP | WS_VISIBLE, { 0, 0, 1460, 980 }, nullptr, 0);
    CGridCtrl grid;
    grid.Create(frame.GetClientRect(), &frame, 1);
    grid.SetFixedRowCount(1);
    grid.SetFixedColumnCount(1);
    grid.SetColumnCount(columns);
    // One more for the fixed row on top, so 10,000 rows are left to sort.
    grid.SetRowCount(rows + 1);
    // Not seeded, so each start of the program gives the same figures, from 0.00 to 99999.99.
    std::mt19937 random;
    for (int row = 0; row <= rows; ++row)
        for (int column = 0; column < columns; ++column)
            grid.SetItem(row, column, text::Format("%.2f", static_cast<double>(random() % 10000000) / 100), DT_RIGHT);
    grid.SetFocusCell(rows / 2, columns / 2);
    PumpMessages();

    CClientDC dc(&grid);
    int column = 0;
    // Each run sorts by the next column, 1 to 49 and then 0; sorting by the same one again would
    // meet rows already in order.
    return bench::CReport()
        .Costs("a full paint", paintLimit, [&] { grid.Draw(dc); })
        .Costs("sorting 10,000 rows", sortLimit, [&] { grid.SortItems(++column % columns, true); })
        .Result();
}
