/*
 * Collects the trades of a chosen interval and hands them to m_stats for counting. LoadDay begins
 * with the latest day and takes it from the cache or asks for it page by page. A reply goes
 * through OnQuoteReply, DecodePage, TakeTicks and Count; then either the next page is requested or
 * FinishDay moves on to the day before. Day 0 is the latest, and larger numbers lie further back.
 * The unadjusted ticks stay in m_dayTicks, so that a new threshold can be counted without fetching
 * again.
 */
#include "data/zst/ZstStatDlg.h"

#include "data/controls/ListIcons.h"
#include "data/ids/Messages.h"
#include "data/pages/ChartStates.h"
#include "data/quote/DialogRequests.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/CodeGroups.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/SessionMinute.h"
#include "data/store/table/StockTable.h"
#include "data/zst/HistiCacheIndex.h"
#include "data/zst/ZstIcons.h"
#include "data/zst/ZstOptions.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace
{

constexpr int PastTicksTag = 163, TodayTicksTag = 164;
constexpr int pageTicks = 1000;
// Must stay below pageTicks, or today's pages would not get ahead: with 1000 and 20, a full page
// moves the position on by 980.
constexpr size_t overlapTicks = 20;
constexpr unsigned patienceMilliseconds = 8000;
constexpr int leastThreshold = 5;

} // namespace

BEGIN_MESSAGE_MAP(CZstStatDlg, CDialog)
    ON_WM_PAINT()
    ON_WM_TIMER()
    ON_MESSAGE(WM_QUOTE_REPLY, OnQuoteReply)
    ON_BN_CLICKED(ThresholdButton, OnSetThreshold)
    ON_COMMAND(CommandExportBigOrders, OnExportBigOrders)
    ON_NOTIFY(TCN_SELCHANGE, Tabs, OnTabChange)
    ON_NOTIFY(LVN_COLUMNCLICK, BigOrderList, OnColumnClick)
    ON_NOTIFY(NM_RCLICK, BigOrderList, OnListMenu)
END_MESSAGE_MAP()

CZstStatDlg::CZstStatDlg(CWnd* parent, const CodeRecord& code, ZstInterval interval)
    : CDialog(IDD, parent), m_code(code), m_interval(std::move(interval)), m_infoGroup(GetCodeGroupForInfo(GetCodeIndex())),
      m_decimals(std::max(GetPriceDecimals(&code), 2)), m_priceUnit(IntToPrice(&code, 1, GetPriceDecimals(&code))),
      m_dayTicks(m_interval.dates.size())
{}

int CZstStatDlg::GetCodeIndex() const { return g_stockTable->GetCodeIndex(text::Field(m_code.code), m_code.market); }

bool CZstStatDlg::CountsMoney() const { return !IsExtended() && IsIndexRecord(&m_code); }

// A reference into the settings, so writing through it changes the threshold for the whole group
// of instruments, not just for this one.
int& CZstStatDlg::Threshold() const { return g_settings.bigVolumes[m_infoGroup]; }

void CZstStatDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, Tabs, m_tabs);
    DDX_Control(exchange, BigOrderList, m_list);
}

bool CZstStatDlg::OnInitDialog()
{
    // Runs DoDataExchange, which attaches m_tabs and m_list; the calls on them below need that.
    CDialog::OnInitDialog();
    SetWindowText(std::string(text::Field(m_code.name)) + (IsExtended() ? " 分时区间统计" : " 分时区间统计(基于分时成交明细统计)"));
    const auto moment = [this](int day, int minute) {
        return FormatMonthDay(m_interval.dates[static_cast<size_t>(day)]) + "/" + MinuteToHHMM(minute);
    };
    SetDlgItemText(StartEdit, moment(m_interval.earlierDay, m_interval.GetStartMinute()));
    SetDlgItemText(EndEdit, moment(m_interval.laterDay, m_interval.GetEndMinute()));
    SetDlgItemInt(ThresholdEdit, Threshold());
    // Nine digits fit an int whatever they are; ten might not.
    static_cast<CEdit*>(GetDlgItem(ThresholdEdit))->SetLimitText(std::numeric_limits<int>::digits10);
    if (CountsMoney()) {
        SetDlgItemText(LabelOf(VolumeEdit), "总成交额:");
        SetDlgItemText(LabelOf(PerTradeEdit), "每笔均额:");
    }

    m_pie = static_cast<CPieChartCtrl*>(GetDlgItem(Pie));
    m_pie->SetTitle("龙虎统计:");
    for (const char* tab : { "统计信息", "大单成交", "价量分布" })
        m_tabs.InsertItem(m_tabs.GetItemCount(), tab);
    m_tabs.SetCurSel(g_zstOptions.statisticsTab);
    m_images = MakeListIcons({ ZstBuyIcon, ZstSellIcon, ZstNeutralIcon });
    m_list.SetImageList(&m_images, LVSIL_SMALL);
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT | LVS_EX_GRIDLINES);
    // The chart of volumes by price is painted on the dialog itself, in the place that the list
    // leaves free when it is hidden.
    m_list.GetWindowRect(&m_rcChart);
    ScreenToClient(&m_rcChart);

    // Days found in the cache are counted before this returns, so ShowTab can show them at once.
    // ShowTab has to be called by hand, since SetCurSel sends no TCN_SELCHANGE.
    LoadDay(m_interval.laterDay);
    ShowTab();
    m_tabs.SetFocus();
    return false;
}

void CZstStatDlg::OnCancel()
{
    g_zstOptions.statisticsTab = m_tabs.GetCurSel();
    CDialog::OnCancel();
}

// ---- Fetching

void CZstStatDlg::LoadDay(int day)
{
    m_curDay = day;
    m_position = 0;
    // Today is not read from the cache, because trades are still being added to it.
    const auto kept = IsLiveDay() ? std::nullopt : g_histiCache.Read(IdOf(m_code), m_interval.dates[static_cast<size_t>(day)]);
    if (!kept)
        return RequestPage();
    TakeTicks(*kept);
    FinishDay();
}

// Every new trade shifts today's positions. Its pages therefore overlap, and are joined where their ticks agree.
std::span<const TickRecord> CZstStatDlg::GetOverlap() const
{
    const std::span held = m_dayTicks[static_cast<size_t>(m_curDay)];
    return held.first(IsLiveDay() ? std::min(held.size(), overlapTicks) : 0);
}

void CZstStatDlg::RequestPage()
{
    // Looked up again for each page, since the instrument may be gone by now. In that case nothing
    // is waited for, and ShowProgress reports that trades are lacking.
    const CodeRecord* code = g_stockTable->GetCodeRecord(GetCodeIndex());
    m_isWaiting = m_isOverdue = false;
    if (!code || !g_quoteProtocol)
        return;
    const auto start = static_cast<std::uint32_t>(m_position);
    const int date = m_interval.dates[static_cast<size_t>(m_curDay)];
    // A new id for each page lets OnQuoteReply ignore the answers to other requests.
    m_requestId = TakeDialogRequestId(m_hWnd, KindZstStatDlg);
    const auto host = Ask({ m_requestId, IsLiveDay() ? TodayTicksTag : PastTicksTag });
    if (IsExtended())
        m_isWaiting =
            IsLiveDay() ? host->RequestExtTradeDetail(code, start, pageTicks) : host->RequestExtTickChartData(code, date, start, pageTicks);
    else if (IsLiveDay())
        m_isWaiting = host->RequestTradeDetail(code, static_cast<int>(start), pageTicks);
    else
        m_isWaiting = host->RequestHistoryTradeDetail(code, date, static_cast<int>(start), pageTicks);
    SetTimer(ReplyTimer, patienceMilliseconds);
}

// A link that breaks takes the request with it. The figures so far must not pass for those of the whole interval.
void CZstStatDlg::OnTimer(std::uintptr_t timer)
{
    if (timer != ReplyTimer)
        return;
    KillTimer(ReplyTimer);
    // m_isWaiting is left as it is, so a reply that comes after all is still taken and loading
    // goes on. Once the interval is complete this flag has no effect on the text shown.
    m_isOverdue = true;
    ShowProgress();
}

std::vector<TickRecord> CZstStatDlg::DecodePage()
{
    CQuoteProtocol& host = *g_quoteProtocol;
    std::vector<TickRecord> page(pageTicks);
    int count = 0;
    if (IsExtended())
        count = IsLiveDay() ? host.DecodeExtTradeDetail(page) : host.DecodeExtTickChartData(page, nullptr, nullptr);
    else
        count = IsLiveDay() ? host.DecodeTradeDetail(&m_code, page) : host.DecodeHistoryTradeDetail(&m_code, page, nullptr);
    // A negative count gives an empty page, and one above the buffer's size is cut to it.
    page.resize(static_cast<size_t>(std::clamp(count, 0, pageTicks)));
    return page;
}

LRESULT CZstStatDlg::OnQuoteReply(WPARAM channel, LPARAM)
{
    if (!m_isWaiting || !IsReplyTo(m_requestId, static_cast<int>(channel)))
        return 0;
    m_isWaiting = false;
    std::vector<TickRecord> page = DecodePage();
    const size_t reached = m_position + page.size();
    page.resize(CountEarlierTicks(page, GetOverlap()));
    TakeTicks(page);
    // GetOverlap now sees the ticks just added. Today, a first page of 1000 gives 1000 - 20 = 980,
    // so the next page repeats 20 ticks if no trade comes between. On a past day the overlap is
    // empty and the position becomes 1000.
    m_position = reached - std::min(GetOverlap().size(), reached);
    const auto day = static_cast<size_t>(m_curDay);
    // An empty page is taken to mean that nothing earlier is left, so the day can be cached. A day
    // that is left early, at the start of the interval, is not written.
    if (page.empty() && !IsLiveDay() && !m_dayTicks[day].empty())
        g_histiCache.Append(IdOf(m_code), m_interval.dates[day], m_dayTicks[day]);
    // On the earliest day, loading stops once a page begins before the interval. The days after it
    // are fetched back to their first trade.
    if (page.empty()
        || (m_curDay == m_interval.earlierDay && ToSessionMinute(page.front().minute, m_interval.sessions) < m_interval.earlierMinute))
        FinishDay();
    else
        RequestPage();
    ShowStatistics();
    return 1;
}

void CZstStatDlg::TakeTicks(std::span<const TickRecord> ticks)
{
    std::vector<TickRecord>& day = m_dayTicks[static_cast<size_t>(m_curDay)];
    // Pages arrive backwards in time, so each goes in front to keep the day in time order. Only
    // the new ticks are counted, or those held already would count twice.
    day.insert(day.begin(), ticks.begin(), ticks.end());
    Count(m_curDay, ticks);
}

// At the prices that the chart shows.
void CZstStatDlg::Count(int day, std::span<const TickRecord> ticks)
{
    const AdjustedPrices adjusted = GetAdjustedPrices(&m_code, m_interval.dates[static_cast<size_t>(day)], m_interval.dates[0]);
    // A copy, so that m_dayTicks and the cache keep the prices as received. With a unit of 0.01,
    // 1234 stands for 12.34; if that is adjusted to 12.10, it becomes 1210. It is rounded because
    // the division may come out just below the whole number.
    std::vector<TickRecord> shown(ticks.begin(), ticks.end());
    for (TickRecord& tick : shown)
        tick.price = static_cast<int>(std::lround(adjusted.At(ToPrice(tick.price)) / m_priceUnit));
    m_stats.Count(m_code, m_interval, day, shown, Threshold());
}

void CZstStatDlg::FinishDay()
{
    // When several days in a row are in the cache, LoadDay and this method call each other through
    // them without waiting for a reply.
    if (m_curDay < m_interval.earlierDay)
        return LoadDay(m_curDay + 1);
    m_isComplete = true;
}

// ---- What counts as big

void CZstStatDlg::OnSetThreshold()
{
    const int typed = GetDlgItemInt(ThresholdEdit);
    // The field goes back to 5, but the stored threshold keeps its value until the button is
    // pressed again.
    if (typed < leastThreshold) {
        ShowMessageBox(m_hWnd, "门限值必须大于5!", MB_OK | MB_ICONERROR);
        SetDlgItemInt(ThresholdEdit, leastThreshold);
        return;
    }
    // The new value is stored in either case; an unchanged one saves the recount.
    if (std::exchange(Threshold(), typed) == typed)
        return;
    RecountBigOrders();
    ShowStatistics();
}

void CZstStatDlg::RecountBigOrders()
{
    m_stats = {};
    // Days not fetched yet are empty here and add nothing. Their ticks are counted with the new
    // threshold when they arrive.
    for (int day = m_interval.laterDay; day <= m_interval.earlierDay; ++day)
        Count(day, m_dayTicks[static_cast<size_t>(day)]);
    if (m_isComplete) // else earlier ones are still to be added behind them
        std::ranges::reverse(m_stats.m_bigOrders);
}
