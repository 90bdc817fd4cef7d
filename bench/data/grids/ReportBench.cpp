// A report costs little more than its bars, shows as fast as the quote grid, and never holds the window.

#include "bench/Compare.h"
#include "bench/data/grids/ReportBench.h"
#include "data/bridge/FormulaStart.h"
#include "data/controls/GdiKit.h"
#include "data/grids/GridView.h"
#include "data/grids/reports/HisView.h"
#include "data/store/blocks/BlockCategories.h"
#include "platform/base/Clock.h"
#include "quotehost/MarketFiles.h"
#include "tests/MadeMarket.h"

namespace
{

// A market of full size, with five years of days.
class CWholeMarket
{
public:
    CWholeMarket()
    {
        std::string failure;
        WriteMarket(m_folder.Native(), { .date = MadeMarketDate, .minuteDays = 0 }, failure);
        SetFolders(m_folder / "install", m_folder / "user");
        g_nHostToday = MadeMarketDate;
        g_state.isDayDataComplete = true;
        g_stockTable = std::make_unique<CStockTable>();
        g_stockTable->LoadCodeTables(true);
        InitFormulaEngine();
    }
    ~CWholeMarket()
    {
        g_formulas.reset();
        g_stockTable = std::make_unique<CStockTable>();
    }

private:
    CMorningClock m_clock { MadeMarketDate };
    CTemporaryFolder m_folder;
};

// Its timer comes whenever messages are handled.
class CWatch : public CWnd
{
public:
    CWatch()
    {
        Create("Watch", "", WS_POPUP, {}, nullptr, 0);
        SetTimer(1, 1);
    }
    double LongestPause(const std::function<void()>& work)
    {
        m_last = GetTickCount();
        m_longest = 0;
        work();
        Tick();
        return static_cast<double>(m_longest);
    }

private:
    void Tick()
    {
        m_longest = std::max(m_longest, GetTickCount() - m_last);
        m_last = GetTickCount();
    }
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_TIMER)
            Tick();
        return CWnd::WindowProc(message, wParam, lParam);
    }

    std::uint64_t m_last = 0, m_longest = 0;
};

template <typename Page>
struct CShown : Page
{
    CShown()
    {
        frame.CreateEx(0, "Frame", "", WS_POPUP | WS_VISIBLE, { 0, 0, 1280, 960 }, nullptr, 0);
        this->CreateInFrame(&frame, nullptr, 1);
        this->MoveWindow(frame.GetClientRect());
        this->OnInitialUpdate();
    }
    CWnd frame;
};

} // namespace

int BenchReports()
{
    constexpr double longestPause = 100; // milliseconds
    constexpr DateRange halfYear { 20260701, MadeMarketDate };
    const CWholeMarket market;
    UseColorScheme(BuiltInSchemes[0]);
    const IndexList shares = GetCategoryCodes(-1, CategoryAShares);
    std::printf("%zu shares\n", shares.size());
    CShown<CGridView> quotes;
    CShown<CHisView> page;
    const auto recalculate = [&] { dynamic_cast<CInstrumentReport&>(page.GetReport()).Recalculate(); };
    bench::CReport report;

    page.ShowInterval({ CategoryAShares, -1 }, halfYear, 0);
    report.Compare("the interval report, to reading", 2, recalculate, [&] {
        for (const int stock : shares)
            bench::Keep(ReadDayBars(g_stockTable->GetCodeRecord(stock)));
    });

    page.SwitchMode(CHisView::Indicators);
    CFormulaOutput output;
    report.Compare("the indicator report, to reading and computing", 1.5, recalculate, [&] {
        for (const int stock : shares) {
            LoadBars(*g_stockTable->GetCodeRecord(stock), {});
            output.Calc(*g_formulas->GetIndexInfo(IndicatorFormula, "MA"), DaySlot);
        }
    });

    page.SwitchMode(CHisView::Strength);
    CClientDC pageDC(&page), quotesDC(&quotes);
    CHqGrid& grid = quotes.GetUnit().GetGrid();
    report.Compare(
        "a full paint, to the quote grid's", 1.1, [&] { page.GetReport().Paint(&pageDC); }, [&] { grid.Paint(&quotesDC); });
    int turn = 0; // sorted rows would sort faster
    report.Compare(
        "a sort, to the quote grid's", 1.1,
        [&] {
            page.GetReport().SortBy({ 2 + ++turn % 5, true });
        },
        [&] {
            bench::Keep(SortGridRows(shares, { ChangeColumn, true }, GridSurroundings(), false));
        });

    CWatch watch;
    report.Takes("the longest pause of the strength report", watch.LongestPause(recalculate), longestPause);
    report.Takes("of today's blocks", watch.LongestPause([&] { page.SwitchMode(CHisView::HotBlocks); }), longestPause);
    report.Takes("of the blocks over an interval", watch.LongestPause([&] { page.ShowHotBlocks(halfYear); }), longestPause);
    return report.Result();
}
