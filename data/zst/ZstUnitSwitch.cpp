// The row below the chart: what stands in the lower pane, and buttons for more or fewer days.

#include "data/charts/UnitStrips.h"
#include "data/ids/ChartCommands.h"
#include "data/store/LinkState.h"
#include "data/zst/ZstUnit.h"

#include <algorithm>

namespace
{

// Runs the strip under the chart that chooses the lower pane, with buttons for more days, fewer
// days and going back. FillPaneTabs decides whether this chart has the strip and fills it with the
// captions for its kind of instrument; LayoutSwitchBars creates the controls once, takes their
// height from the chart's rectangle and places them. The captions stand in the order of the pane
// numbers, since Style itself is the index of the selected tab.
constexpr const char* forIndexes[] = { "成交额", "指标", "多空指标", "涨跌率", "竞价图", "资金驱动力", "资金搏弈", "大单动向", "涨跌动因",
    "大单差分", "总买总卖", "净挂净撤", "撤单累计" };
constexpr const char* forShares[] = { "成交量", "指标", "量比", "买卖力道", "竞价图", "资金驱动力", "资金搏弈", "大单动向", "涨跌动因",
    "大单差分", "总买总卖", "净挂净撤", "撤单累计" };
constexpr const char* forFutures[] = { "成交量", "指标", "价格模型" };

} // namespace

int CZstUnit::GetPaneCount() const
{
    // Checked in this order because a past day has few panes whatever the instrument is.
    if (IsPastDay() || (IsExtended && (IsInLayout() || !IsSpreadFuture())))
        return IndicatorPane + 1;
    if (IsExtended)
        return RatioPane + 1;
    if (!m_hasSwitchBar)
        return ForcePane + 1;
    // An index has no order book, and so none of the panes of orders.
    if (g_HostOptions.secondCodeSet)
        return (IsIndex ? BigDifferencePane : WithdrawnPane) + 1;
    return (IsIndex ? ForcePane : AuctionPane) + 1;
}

void CZstUnit::FillPaneTabs()
{
    m_hasSwitchBar = m_pSwitchPanes && Code && !IsInLayout() && !IsPastDay() && Value == 0 && UnitId == 0 && !IsSmallChart(Style);
    if (!m_hasSwitchBar)
        return;
    const int count = GetPaneCount();
    const char* const* names = IsExtended ? forFutures : IsIndex ? forIndexes : forShares;
    // The number and the outer captions show whether the right list is already in place, so the
    // tabs aren't rebuilt each time.
    if (m_pSwitchPanes->GetItemCount() != count || m_pSwitchPanes->GetItemText(0) != names[0]
        || m_pSwitchPanes->GetItemText(count - 1) != names[count - 1]) {
        m_pSwitchPanes->DeleteAllItems();
        for (int i = 0; i < count; ++i)
            m_pSwitchPanes->InsertItem(i, names[i], WM_COMMAND, CommandNextIntradayPane, 0);
        m_pSwitchPanes->RecalcLayout();
    }
    // The pane of the previous instrument may not exist for this one; Style must be corrected
    // before it is used to select a tab.
    if (Style >= count)
        Style = PlainPane;
    ShowChosenTab();
}

void CZstUnit::ShowChosenTab()
{
    if (m_hasSwitchBar && m_pSwitchPanes->GetCurSel() != Style)
        m_pSwitchPanes->SetCurSel(Style);
}

void CZstUnit::LayoutSwitchBars()
{
    if (!m_pSwitchPanes) {
        m_pSwitchPanes = MakeUnitStrip(*this, 215, SwitchFlatLabels);
        m_pBtnMore = MakeUnitButton(*this, 254, "+", "增加多日分时图天数", WM_ZST_MOREDAYS);
        m_pBtnLess = MakeUnitButton(*this, 255, "-", "减少多日分时图天数", WM_ZST_FEWERDAYS);
        m_pBtnBack = MakeUnitButton(*this, 256, "O", "后退至上一界面", WM_ZST_BACK);
    }
    constexpr int buttons = 50, narrow = 17;
    // Starts from the whole area each time, or the chart would lose another strip's height with
    // every call.
    Rect = m_rcWhole;
    if (m_hasSwitchBar)
        Rect.bottom = std::max(Rect.bottom - ZstTimeHeight, Rect.top);
    LocalRect = { 0, 0, Rect.Width(), Rect.Height() };
    const bool isShown = m_hasSwitchBar && !Rect.IsRectEmpty();
    const int right = Rect.right;
    const auto place = [&](CVrlnSwitchEx& bar, int left, int end) {
        bar.SetWindowPos(nullptr, left, Rect.bottom, std::max(end - left, 0), ZstTimeHeight);
        bar.RecalcLayout();
        bar.ShowWindow(isShown && end > left ? SW_SHOW : SW_HIDE);
    };
    place(*m_pSwitchPanes, Rect.left, std::max(right - buttons, Rect.left));
    // With the right edge at 500 the three buttons take 450 to 467, 467 to 484 and 484 to 500.
    place(*m_pBtnMore, std::max(right - buttons, Rect.left), right - buttons + narrow);
    place(*m_pBtnLess, right - buttons + narrow, right - buttons + 2 * narrow);
    place(*m_pBtnBack, right - buttons + 2 * narrow, right);
}
