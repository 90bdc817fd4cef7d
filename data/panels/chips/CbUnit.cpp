/*
 * Reads the chart's bars and the bar under its cursor from the cursor shared in UnitTable, and has
 * m_chips work out how the costs are spread there. Notices from the chart lead to TakeFeed, which
 * computes from all bars again or, if just the cursor has moved, moves m_chips to the other bar.
 * FindFeed guards this path: when it gives null, nothing is taken over. Forget clears
 * m_isComputed, which hides the costs and makes the next TakeFeed compute anew.
 */
#include "data/panels/chips/CbUnit.h"

#include "data/pages/ChartStates.h"
#include "data/pages/UnitView.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/panels/chips/CbSetDlg.h"
#include "data/panels/MarketStatistics.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/history/BarFiles.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/FinanceMeanings.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/Turnover.h"
#include "modules/api/IsGiven.h"

namespace
{

const UnitClass<CCbUnit> isRegistered(CB_UNIT);

} // namespace

int CCbUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (!Code)
        return CSideUnit::ProcessMsg(message, wParam, lParam);
    switch (message) {
    case WM_LBUTTONDOWN: OnClick(ToLocal(lParam)); return 1;
    case WM_UNIT_NOTICE3: Load(false); break; // the chart has other bars, or shows others
    case WM_UNIT_NOTICE4: Forget(); return 1; // the chart is loading its bars
    case WM_UNIT_NOTICE5: TakeFeed(true); break;
    case WM_UNIT_REPAINTALL: // the user has chosen others of the settings below
        // Without this TakeFeed would see the same bars and keep the old costs, since the settings
        // are read in TakeBars. The cursor state is passed on unchanged.
        Forget();
        TakeFeed(m_hasCursor);
        break;
    default: return CSideUnit::ProcessMsg(message, wParam, lParam);
    }
    Paint();
    return 1;
}

// ---- What the chart tells

const KlineCursor* CCbUnit::FindFeed() const
{
    const KlineCursor* feed = UnitTable ? &UnitTable->KlineCursorShare : nullptr;
    const bool isOurs = feed && feed->instrument == IdOf(*Code) && feed->GetBar();
    // Minutes of an index count its money, and no shares change hands for that.
    const bool countsShares = !IsIndex || feed->period == PeriodDay || IsLongPeriod(feed->period);
    // An axis without height or without a range of prices is turned down: MoveAxisIntoUnit and
    // GetPriceAt divide by the distance between lowY and highY.
    return isOurs && countsShares && feed->lowY != feed->highY && feed->high > feed->low ? feed : nullptr;
}

void CCbUnit::Load(bool)
{
    Forget();
    TakeFeed(false);
}

void CCbUnit::TakeFeed(bool hasCursor)
{
    const KlineCursor* feed = FindFeed();
    if (!feed)
        return;
    const int count = static_cast<int>(feed->GetBars().size());
    const bool isAtNewest = feed->bar == count - 1;
    // Growth of the newest bar counts here when the cursor is on it. With 200 bars and the cursor
    // on bar 150, m_hasGrown stays set, and moving to bar 199 then computes again.
    const bool hasOtherBars = !m_isComputed || count != m_barCount || feed->period != m_feed.period || (isAtNewest && m_hasGrown);
    const bool hasMoved = feed->bar != m_feed.bar;
    m_barCount = count;
    // Replaced after the comparisons above, which need the old period and bar.
    m_feed = *feed;
    m_feed.bars.reset();
    MoveAxisIntoUnit();
    m_hasCursor = hasCursor;
    m_date = GetBarDate(*feed->GetBar(), feed->period);
    if (hasOtherBars)
        TakeBars();
    else if (hasMoved)
        m_chips.MoveTo(feed->bar);
}

// Beside the chart the costs stand level with its prices. A layout may have the chart anywhere: then they fill the room above the figures.
void CCbUnit::MoveAxisIntoUnit()
{
    const int from = std::min(m_feed.highY, m_feed.lowY), to = std::max(m_feed.highY, m_feed.lowY);
    const bool isBeside = !IsInLayout() || (from >= Rect.top && to <= Rect.bottom);
    const int top = isBeside ? from - Rect.top : ButtonsHeight;
    const int room = isBeside ? to - from : std::max(Rect.Height() - FiguresHeight - top, LeastCostsHeight);
    // Works in place on the chart's coordinates, so it may run once for each fresh copy of the
    // feed. With an axis from 100 to 500 and Rect.top 80, y 300 becomes 220. In a layout where the
    // unit is 300 high and not beside the axis, top is 22 and room 176, so y 300 becomes 110.
    for (int* y : { &m_feed.highY, &m_feed.lowY, &m_feed.closeY, &m_feed.cursorY })
        *y = top + (*y - from) * room / (to - from);
}

// The newest bar grows with every trade.
void CCbUnit::OnPush()
{
    // Set before the return below, so that growth not computed now is made up for in TakeFeed.
    m_hasGrown = true;
    const KlineCursor* feed = m_isComputed ? FindFeed() : nullptr;
    if (!feed || std::ssize(feed->GetBars()) != m_barCount || m_feed.bar != m_barCount - 1)
        return;
    TakeBars();
    Paint();
}

void CCbUnit::TakeBars()
{
    m_chips.SetBars(MakeBars(), ChipSettings::Load(), std::abs(m_feed.lowY - m_feed.highY));
    m_chips.MoveTo(m_feed.bar);
    m_isComputed = true;
    m_hasGrown = false;
}

std::vector<ChipBar> CCbUnit::MakeBars() const
{
    // m_feed has given up its bars, so they come from the shared cursor. Both ways here, TakeFeed
    // and OnPush, have checked it with FindFeed first.
    const KlineCursor& feed = UnitTable->KlineCursorShare;
    const std::span<const DayRecord> bars = feed.GetBars();
    std::vector<int> dates;
    for (const DayRecord& bar : bars)
        dates.push_back(GetBarDate(bar, feed.period));
    std::vector<ShareCapital> capital(bars.size());
    if (IsIndex) {
        // One figure for all bars, which makes growth below 1. The same holds for the issued
        // shares in the next branch.
        const double floating = CalcMarketStatistics(IsCsi300Index ? StatisticsOfBoth : Market).floatShares;
        std::ranges::fill(capital, ShareCapital { .floating = static_cast<float>(floating) });
    } else if (IsExtended && Code->kind == HongKongClass) {
        std::ranges::fill(capital, ShareCapital { .floating = GetHongKongFigures(*Code).issuedShares });
    } else {
        capital = GetShareCapitalOfBars(Code, dates, GetAdjustType());
    }

    const double lot = GetSharesPerBarUnit(Code);
    std::vector<ChipBar> made;
    for (size_t i = 0; i < bars.size(); ++i) {
        // All holders are counted in the newest shares: the old ones may have become several.
        const double newest = capital.back().floating;
        // If the newest floating shares are 200 million and this bar's were 100 million, growth is
        // 2: volume and floating shares both double, and their ratio stays. Where either figure is
        // not given, the volume is left as it is.
        const double growth = IsGiven(capital[i].floating) && IsGiven(newest) ? newest / capital[i].floating : 1;
        made.push_back({ bars[i].low, bars[i].high, bars[i].close, GetBarVolume(Code, bars[i], feed.period) * lot * growth,
            capital[i].floating * growth });
    }
    return made;
}

// ---- Buttons

CRect CCbUnit::GetButtonRect(int button) const
{
    constexpr int size = 16, step = 18, top = 2, settingsFromRight = 36;
    // Counted from the right edge: in a unit 200 wide the settings button starts at x 164 and
    // ByProfit, three steps to its left, at 110.
    return { CPoint(LocalRect.right - settingsFromRight - (SettingsButton - button) * step, top), CSize(size, size) };
}

void CCbUnit::OnClick(CPoint at)
{
    for (const Mode mode : { ByProfit, BeforeDays, WithinDays }) {
        if (GetButtonRect(mode).PtInRect(at)) {
            g_settings.chipDays = mode;
            return SendToUnitViews(WM_UNIT_REPAINTALL);
        }
    }
    // The dialog saves before it ends with IDOK, so TakeBars, which loads the settings again,
    // finds the new ones.
    if (GetButtonRect(SettingsButton).PtInRect(at) && CCbSetDlg(Host).DoModal() == IDOK)
        SendToUnitViews(WM_UNIT_REPAINTALL);
}
