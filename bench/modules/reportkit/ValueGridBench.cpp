// A grid of figures for the whole market, beside a list that is filled with figures by hand.

#include "bench/Compare.h"
#include "modules/reportkit/DeskFigures.h"
#include "platform/base/Text.h"
#include "platform/ui/Ui.h"

namespace
{

constexpr int Rows = 4500, Figures = 8;

// Plays the source of the data: type 102 gets the same quote for any instrument, other types leave
// the buffer untouched, and each call reports 1.
long Answer(char*, short, short type, void* buffer, short, tag_NTime, tag_NTime, unsigned char, unsigned long)
{
    MarketQuote quote {};
    quote.previousClose = 10;
    quote.last = 10.5f;
    if (type == 102)
        std::memcpy(buffer, &quote, sizeof quote);
    return 1;
}

} // namespace

int main()
{
    CWnd page;
    page.Create("Page", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 1200, 800), nullptr, 0);
    CMarketReader market;
    // Has to come before the grid asks the reader for figures.
    market.Use(Answer);
    const DeskIndex price { "", "现价", 102, 20, DeskIndex::Price };
    std::vector<MarketInstrument> instruments(Rows, { "600000", "浦江银行", 1, 2, false });

    CValueGrid grid;
    grid.Create(WS_CHILD | WS_VISIBLE | LVS_REPORT, CRect(0, 0, 1200, 800), &page, 1);
    grid.SetColumns(std::vector<DeskIndex>(Figures, price));
    CListCtrl list;
    list.Create(WS_CHILD | WS_VISIBLE | LVS_REPORT, CRect(0, 0, 1200, 800), &page, 2);
    // Ten columns: InsertItem fills the first, SetItemText the other nine.
    for (int i = 0; i < Figures + 2; ++i)
        list.InsertColumn(i, "现价");

    // Empties the list first, so each run does the full work of 4,500 rows and 40,500 formatted
    // figures. Redrawing is off meanwhile, so the list is not painted for each change.
    const auto fillPlain = [&list] {
        list.SetRedraw(false);
        list.DeleteAllItems();
        for (int row = 0; row < Rows; ++row) {
            list.InsertItem(row, "600000");
            for (int column = 1; column < Figures + 2; ++column)
                list.SetItemText(row, column, text::Format("%.2f", 10 + row / 100.0));
        }
        list.SetRedraw(true);
    };
    constexpr double millisecond = 1e6;
    return bench::CReport()
        .Compare(
            "figures of a whole market", 1.5, [&] { grid.SetInstruments(instruments, market); }, fillPlain)
        .Below("the rows in sight anew", 0.15 * millisecond, [&] { grid.RefreshVisible(market); })
        .Result();
}
