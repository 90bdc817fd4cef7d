/*
 * Ranks the members of an index by the points they add to it. A frame message opens the window and
 * is passed on to it with the number of a tab, which is the index. Showing an index, changing the
 * tab and the timer all end in Refresh, which weighs the index anew, feeds in the last prices and
 * hands sorted rows to the list. Between two refreshes only the chosen tab and the shown rows
 * remain, so no weights have to be kept in step with the store.
 */
#include "data/grids/queries/IndexContribDlg.h"

#include "data/frame/FrameEvents.h"
#include "data/frame/ModelessDialogs.h"
#include "data/ids/Messages.h"
#include "data/pages/ExportResult.h"
#include "data/pages/PageServices.h"
#include "data/store/NumberText.h"
#include "data/store/RefreshChecks.h"
#include "modules/api/IsGiven.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

constexpr int refreshTimer = 256;
// In milliseconds, and shorter than the 120 seconds that Refresh allows quotes to age: if nothing
// else renews them, the tick at 90 seconds works with the old quotes and the one at 180 seconds
// finds them due.
constexpr unsigned refreshPeriod = 90000;
constexpr int pointsColumn = 2;

const FrameMessageHandler showsContribution(WM_SHOW_INDEX_CONTRIBUTION, [](CWnd& frame, WPARAM tab, LPARAM) -> LRESULT {
    auto* dialog = g_modelessDialogs.Show<CIndexContribDlg>(&frame);
    // 0 means that no window came up or that the tab was out of range; OnShowIndex answers 1.
    return dialog ? dialog->SendMessage(WM_SHOW_INDEX_CONTRIBUTION, tab) : 0;
});

std::vector<CFigureListCtrl::Row> MakeRows(std::span<const IndexContribEntry> members)
{
    // The span is read-only, so a copy is sorted; members with equal points keep the calculator's
    // order.
    std::vector<IndexContribEntry> entries(members.begin(), members.end());
    std::ranges::stable_sort(entries, std::greater(), &IndexContribEntry::contribution);
    std::vector<CFigureListCtrl::Row> rows;
    for (const IndexContribEntry& entry : entries) {
        const CodeRecord* code = g_stockTable->FindCodeRecord(entry.code, entry.market);
        // The rank is counted from the rows made so far, so a skipped member leaves no gap: if the
        // third has no record, the fourth gets rank 3.
        if (!code)
            continue;
        const std::string change = IsGiven(entry.last) ? FormatDecimals(PercentBetween(entry.prevClose, entry.last), 2) : "";
        // The weight is shares over total value, so only times the close does it become a
        // percentage: 200 shares at 10 in a total of 100,000 have weight 0.002 and show as 2.00.
        rows.push_back({ { entry.code, std::string(text::Field(code->name)), FormatDecimals(entry.contribution, 2), change,
                             FormatDecimals(entry.prevClose, 3), FormatDecimals(entry.shares, 2),
                             FormatDecimals(entry.prevClose * entry.weight * 100, 2), std::to_string(rows.size() + 1) },
            g_stockTable->GetGlobalIndex(code) });
    }
    return rows;
}

} // namespace

BEGIN_MESSAGE_MAP(CIndexContribDlg, CDialog)
    ON_MESSAGE(WM_SHOW_INDEX_CONTRIBUTION, OnShowIndex)
    ON_NOTIFY(TCN_SELCHANGE, Tabs, OnTabChanged)
    ON_NOTIFY(NM_DBLCLK, List, OnDoubleClick)
    ON_NOTIFY(LVN_COLUMNCLICK, List, OnTitleClick)
    ON_BN_CLICKED(ExportButton, OnExport)
    ON_WM_TIMER()
END_MESSAGE_MAP()

bool CIndexContribDlg::OnInitDialog()
{
    using enum CFigureListCtrl::Content;
    CDialog::OnInitDialog();
    m_tabs.SubclassDlgItem(Tabs, this);
    for (int index = 0; index < ContribIndexCount; ++index)
        m_tabs.InsertItem(index, GetContribIndexTitle(index));
    m_list.TakeOver(List, this,
        { { "品种代码", 84, Text }, { "品种名称", 80, Text }, { "贡献点数", 84, SignedFigure }, { "涨幅%", 66, SignedFigure },
            { "昨收盘", 70 }, { "参与计算股本(万)", 132 }, { "权重", 56 }, { "名次", 56 } });
    SetTimer(refreshTimer, refreshPeriod);
    return true;
}

LRESULT CIndexContribDlg::OnShowIndex(WPARAM tab, LPARAM)
{
    // The tab is unsigned, so a negative number sent by mistake fails this test too.
    if (tab >= ContribIndexCount)
        return 0;
    m_tabs.SetCurSel(static_cast<int>(tab));
    Refresh();
    return 1;
}

void CIndexContribDlg::Refresh()
{
    constexpr int oldestQuotes = 120; // seconds
    RefreshAllQuotesIfDue(oldestQuotes);
    if (!m_hWnd) // a new login may have come meanwhile
        return;
    // Without a selected tab GetCurSel gives -1, which is taken as the first index.
    CIndexContribCalc calculator = WeighIndex(std::max(m_tabs.GetCurSel(), 0));
    for (const IndexContribEntry& entry : calculator.GetEntries())
        calculator.UpdatePrice(entry.market, entry.code, entry.last);
    m_list.Show(MakeRows(calculator.GetEntries()), pointsColumn);
}

// The list is filled anew, but stays scrolled to the same row.
void CIndexContribDlg::OnTimer(std::uintptr_t)
{
    const int top = m_list.GetTopIndex();
    Refresh();
    if (!m_hWnd)
        return;
    // EnsureVisible scrolls no further than it must, so coming from the end the old top row stops
    // at the upper edge. With 20 of 300 rows in view and row 100 on top, the list goes to 280-299,
    // then back to 100-119.
    m_list.EnsureVisible(m_list.GetItemCount() - 1);
    m_list.EnsureVisible(top);
}

void CIndexContribDlg::OnExport() { ExportList(*this, m_list, "贡献度.txt"); }

// The pointer travels as an integer, so it is first made a CWnd*, the type to which the receiver
// can cast it back.
void CIndexContribDlg::OnCancel() { PostToFrame(WM_CLOSE_MODELESS, reinterpret_cast<WPARAM>(static_cast<CWnd*>(this))); }
