// A page of quotes must be painted within a frame that also has time for everything else.

#include "bench/Compare.h"
#include "bench/data/grids/ReportBench.h"
#include "data/controls/GdiKit.h"
#include "data/grids/GridView.h"
#include "tests/MadeMarket.h"

namespace
{

constexpr double paintLimit = 2e6; // nanoseconds
constexpr double frameLimit = 1e6;
constexpr double sortLimit = 2e6;
constexpr size_t sortedRows = 5000;

// The made-up market is small: its instruments again and again give a list as long as a real one.
class CLongGrid : public CGridView
{
public:
    CLongGrid()
    {
        m_frame.CreateEx(0, "Frame", "", WS_POPUP | WS_VISIBLE, { 0, 0, 1460, 40 * 23 + 60 }, nullptr, 0);
        CreateInFrame(&m_frame, nullptr, 1);
        MoveWindow(m_frame.GetClientRect());
        OnInitialUpdate();
        PumpMessages();
    }
    CHqGrid& Grid() { return GetUnit().GetGrid(); }

private:
    CWnd m_frame;
};

// New quotes for everything that shows.
void MoveQuotes(const CHqGrid& grid)
{
    static float step = 0.01f;
    step = -step;
    for (const int stock : grid.GetStockList(false)) {
        const CodeRecord* code = g_stockTable->GetCodeRecord(stock);
        QuoteRecord quote {};
        g_stockTable->GetQuote(code, &quote);
        quote.last += step;
        g_stockTable->SetQuote(code->market, code->index, &quote);
    }
}

int BenchGrid()
{
    CMadeMarket market;
    UseColorScheme(BuiltInSchemes[0]);
    CLongGrid page;
    CHqGrid& grid = page.Grid();
    std::printf("%zu rows, %d columns\n", grid.GetStockList(false).size(), grid.GetShownColumnCount());
    CClientDC dc(&page);
    return bench::CReport()
        .Costs("a full paint", paintLimit, [&] { grid.Paint(&dc); })
        .Costs("a frame with all rows changed", frameLimit, [&] { MoveQuotes(grid), grid.RepaintChanged(); })
        .Costs("a frame without changes", frameLimit / 20, [&] { grid.RepaintChanged(); })
        .Costs("sorting 5,000 rows", sortLimit,
            [&] {
                static const std::vector<std::int16_t> rows = [&] {
                    const std::vector<std::int16_t> own = grid.CopyRowOrder();
                    std::vector<std::int16_t> all;
                    while (all.size() < sortedRows)
                        all.insert(all.end(), own.begin(), own.end());
                    all.resize(sortedRows);
                    return all;
                }();
                bench::Keep(SortGridRows(rows, { ChangeColumn, true }, GridSurroundings(), false));
            })
        .Result();
}

} // namespace

int main() { return BenchGrid() | BenchReports(); }
