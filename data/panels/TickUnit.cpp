#include "data/panels/TickUnit.h"

#include "data/ids/Messages.h"
#include "data/pages/PageServices.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/pages/UnitView.h"
#include "data/panels/HqUnit.h"
#include "data/panels/OlderPages.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/ListedFunds.h"
#include "data/store/ShellServices.h"
#include "data/store/table/SessionMinute.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/TradingTime.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/DesktopPath.h"
#include "platform/base/Files.h"
#include "platform/base/NoticeFlags.h"
#include "platform/base/Replacement.h"
#include "platform/base/Sheet.h"
#include "platform/base/Text.h"

#include <utility>

namespace
{

enum SubCode { FirstPage = 0, OlderOfToday = 1, OlderOfPastDay = 2, QuoteOfNow = 3 };
constexpr std::uintptr_t flowTip = 202;

const UnitClass<CTickUnit> isRegistered(TICK_UNIT);

bool IsValid(const TickRecord& tick) { return tick.minute >= 0 && tick.price >= 1 && tick.volume >= 0; }

// The list that was shown last. Without a link nobody could fill it again when its page is built anew.
struct LastList
{
    CTickUnit::Subject subject;
    std::vector<TickRecord> ticks;
    QuoteRecord quote;
} g_last;

} // namespace

const char* GetTradeNatureText(bool isDoubled, const TickRecord& tick)
{
    constexpr int perMille = 1000;
    const auto nature = static_cast<std::int16_t>(tick.nature);
    const std::int64_t volume = static_cast<std::int64_t>(tick.volume) * (isDoubled ? 2 : 1);
    const std::int64_t closed = 2 * (nature % FuturesSideFactor * volume / perMille);
    const std::int64_t more = volume - closed;
    const int direction = nature / FuturesSideFactor;
    const auto choose = [direction](const char* bought, const char* sold, const char* other) {
        return direction == 0 ? bought : direction == 1 ? sold : other;
    };
    if (closed == 0)
        return "双开";
    if (closed == 2 * volume)
        return "双平";
    if (more == 0)
        return choose("多换", "空换", "换手");
    return more > 0 ? choose("多开", "空开", "开仓") : choose("空平", "多平", "平仓");
}

CTickUnit::CTickUnit(const UnitCreateBlock* block) : CListUnit(block), m_flow(*this, flowTip) {}

CTickUnit::~CTickUnit()
{
    KeepList();
    if (g_state.isFrameRunning)
        GiveUpExport();
}

bool CTickUnit::IsSmall() const { return Style == TICK_SMALL; }

int CTickUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (!Code)
        return CListUnit::ProcessMsg(message, wParam, lParam);
    if (m_flow.ProcessMsg(message, wParam, lParam))
        return 1;
    switch (message) {
    case WM_HQ_PUSHFULL:
        if (static_cast<int>(wParam) == StockIndex)
            Paint();
        return 1;
    case WM_ZST_ISREPLAY: return m_isReplay;
    case WM_ZST_REPLAY:
        m_isReplay = wParam == 1;
        m_replayMinute = -1;
        if (!m_isReplay) {
            ShowAll();
            Paint();
        }
        return 1;
    case WM_UNIT_MINUTE1:
        if (IsSmall())
            ShowMinute(static_cast<int>(wParam));
        return 1;
    case WM_UNIT_REPLAYMINUTE: ReplayTo(static_cast<int>(wParam)); return 1;
    default: return CListUnit::ProcessMsg(message, wParam, lParam);
    }
}

// ---- Loading

void CTickUnit::KeepList()
{
    if (m_isAnswered && !m_ticks.empty())
        g_last = { m_subject, m_ticks, m_quote };
}

void CTickUnit::Forget()
{
    KeepList();
    m_flow.Forget();
    m_ticks.clear();
    m_isAnswered = false;
    m_syncMinute = -1;
    ShowAll();
}

// In the morning, futures that trade past midnight still have the day that began on the evening before.
int CTickUnit::GetShownDate() const
{
    DsQuoteExtraRecord extra {};
    if (IsExtended)
        g_stockTable->GetDsQuote(Code, nullptr, nullptr, &extra);
    return Value != 0 ? Value : extra.date > 0 ? extra.date : g_state.tradingDate;
}

void CTickUnit::Load(bool mayRequest)
{
    KeepList();
    m_isPending = true;
    m_isExhausted = m_isAnswered = false;
    m_pause.Begin();
    const Subject before = std::exchange(m_subject, { Market, std::string(text::Field(Code->code)), GetShownDate() });
    if (m_subject != before) {
        GiveUpExport(); // the file would get other trades than the user chose
        m_ticks.clear();
        ShowAll();
    }
    LoadTicks(false, mayRequest);
}

void CTickUnit::LoadTicks(bool isReply, bool mayRequest)
{
    m_quote = {};
    g_stockTable->GetQuote(Code, &m_quote);
    const bool isPast = Value != 0;
    if (isReply) {
        m_ticks.assign(pageTicks, {});
        m_ticks.resize(static_cast<size_t>(std::clamp(DecodeTicks(m_ticks, isPast), 0, pageTicks)));
        m_dropped = static_cast<int>(std::erase_if(m_ticks, [](const TickRecord& tick) { return !IsValid(tick); }));
        if (!isPast)
            m_ticks.resize(m_pause.CountTradesOfQuote(*this, m_quote, m_ticks));
    } else if (mayRequest && CanRequest()) {
        constexpr int usual = 30, withoutDepth = 20, forHighWindow = 50;
        const int wanted = IsSmall() ? std::min(pageTicks, FirstRequestSize(LinkOnline ? usual : withoutDepth, forHighWindow)) : pageTicks;
        const CHqUnit* const panel = FindQuotePanel(*this);
        const bool isQuoteAsked = !IsExtended && panel && panel->UnitId < UnitId && !panel->IsRectEmpty() && !panel->IsAnswered();
        if (!isPast && !isQuoteAsked) // on a slow link the trades would only come later
            RequestQuote();
        const auto host = Ask(FirstPage);
        if (isPast)
            IsExtended ? host->RequestExtHistoryTradeDetail(Code, Value, 0, pageTicks)
                       : host->RequestHistoryTradeDetail(Code, Value, 0, pageTicks);
        else
            IsExtended ? host->RequestExtTradeDetail(Code, 0, wanted) : host->RequestTradeDetail(Code, 0, wanted);
        return; // what is shown stays until then
    } else if (!CanRequest() && g_last.subject == m_subject) {
        m_ticks = g_last.ticks;
        m_quote = g_last.quote;
    }
    ShowAll();
}

// New trades are made of what quotes add to this one. Counted from an old one, the first would hold all that was traded since.
void CTickUnit::RequestQuote() { IsExtended ? Ask(QuoteOfNow)->RequestExt9210(Code) : Ask(QuoteOfNow)->RequestSingleQuote(Code); }

void CTickUnit::TakeQuote()
{
    IsExtended ? g_quoteProtocol->DecodeExt9210(&m_quote, nullptr) : g_quoteProtocol->DecodeSingleQuote(Code, &m_quote, nullptr);
    PostToUnitViews(WM_HQ_PUSH, static_cast<WPARAM>(StockIndex)); // the host tells a change only once
}

int CTickUnit::DecodeTicks(std::span<TickRecord> ticks, bool isPast)
{
    if (IsExtended) {
        if (isPast && UnitTable && UnitTable->recalledBar.bar.date == Value) // the second host doesn't tell it with the trades
            m_quote.prevClose = UnitTable->recalledBar.previousClose;
        return g_quoteProtocol->DecodeExtTradeDetail(ticks);
    }
    if (!isPast)
        return g_quoteProtocol->DecodeTradeDetail(Code, ticks);
    float before = 0;
    const int count = g_quoteProtocol->DecodeHistoryTradeDetail(Code, ticks, &before);
    m_quote.prevClose = before;
    return count;
}

bool CTickUnit::RequestOlder()
{
    if (m_isPending || m_isExhausted || !CanRequest())
        return false;
    m_isPending = true;
    const int count = std::max(0, static_cast<int>(m_ticks.size()) + m_dropped - GetPageOverlap(m_ticks.size()));
    const bool isPast = Value != 0;
    const auto host = Ask(isPast ? OlderOfPastDay : OlderOfToday);
    int isSent;
    if (isPast)
        isSent = IsExtended ? host->RequestExtHistoryTradeDetail(Code, Value, static_cast<std::uint32_t>(count), pageTicks)
                            : host->RequestHistoryTradeDetail(Code, Value, count, pageTicks);
    else
        isSent = IsExtended ? host->RequestExtTradeDetail(Code, static_cast<std::uint32_t>(count), pageTicks)
                            : host->RequestTradeDetail(Code, count, pageTicks);
    if (!isSent)
        m_isPending = false; // to be asked for again
    return isSent != 0;
}

void CTickUnit::OnReply(int sub)
{
    if (sub < FirstPage || sub > QuoteOfNow)
        return;
    if (sub == QuoteOfNow)
        return TakeQuote();
    if (sub != FirstPage && !m_isAnswered)
        return; // asked for before the last load
    m_isPending = false;
    m_isAnswered = true;
    if (sub == FirstPage)
        LoadTicks(true, true);
    else
        AddOlder(sub == OlderOfPastDay);
    if (m_syncMinute >= 0 && sub != FirstPage)
        ShowMinute(m_syncMinute);
    if (m_isReplay && m_replayMinute >= 0)
        ReplayTo(m_replayMinute);
    ContinueExport();
    FillPage();
}

// A large page holds more trades than an answer of the host.
void CTickUnit::FillPage()
{
    if (!IsSmall() && !m_isReplay && HasRoomForOlder())
        RequestOlder();
}

void CTickUnit::AddOlder(bool isPast)
{
    std::vector<TickRecord> older(pageTicks);
    older.resize(static_cast<size_t>(std::clamp(DecodeTicks(older, isPast), 0, pageTicks)));
    const int further = static_cast<int>(older.size()) - GetPageOverlap(m_ticks.size());
    if (further <= 0) {
        m_isExhausted = true;
        return;
    }
    std::erase_if(older, [](const TickRecord& tick) { return !IsValid(tick); });
    older.resize(CountOlderTrades<TickRecord>(older, m_ticks, Sessions));
    m_ticks.insert(m_ticks.begin(), older.begin(), older.end());
    const int added = static_cast<int>(older.size());
    const bool fillsPage = !IsSmall() && HasRoomForOlder();
    m_dropped += further - added;
    m_visible += added;
    if (fillsPage)
        ShowEnd();
    else if (m_exportPath.empty())
        ShowPageBefore(added);
    else
        ShowFrom(GetFirstShown() + added); // the older trades are for the export: the user goes on seeing the same rows
}

// ---- Live

void CTickUnit::OnPush()
{
    if (Value != 0 || !IsHqConnected() || !m_isAnswered)
        return;
    const QuoteRecord before = m_quote;
    g_stockTable->GetQuote(Code, &m_quote);
    m_pause.OnQuote();
    const std::optional<TickRecord> tick = MakeTickOfQuotes(*this, before, m_quote);
    if (!tick)
        return;
    if (m_pause.HidesTrades(*this, *tick, m_quote))
        return Load(true);
    m_ticks.push_back(*tick);
    if (m_isReplay)
        return;
    m_visible = static_cast<int>(m_ticks.size());
    m_syncMinute = -1;
    Paint();
}

// ---- What is shown

void CTickUnit::ShowAll()
{
    m_visible = static_cast<int>(m_ticks.size());
    ShowEnd();
}

// The first trade of the minute stands at the top.
void CTickUnit::ShowMinute(int minute)
{
    m_syncMinute = minute;
    const auto begin = m_ticks.begin(), end = begin + m_visible;
    const auto at = std::find_if(begin, end, [&](const TickRecord& tick) { return ToSessionMinute(tick.minute, Sessions) >= minute; });
    const bool isOlderNeeded = at == begin && (at == end || ToSessionMinute(at->minute, Sessions) > minute);
    if (isOlderNeeded && RequestOlder())
        return;
    ShowFrom(static_cast<int>(at - begin));
    m_syncMinute = -1;
    Paint();
}

void CTickUnit::ReplayTo(int minute)
{
    m_isReplay = true;
    m_replayMinute = minute;
    if (m_ticks.empty())
        return;
    if (ToSessionMinute(m_ticks.front().minute, Sessions) >= minute)
        RequestOlder(); // its reply calls this function again
    const auto later =
        std::ranges::find_if(m_ticks, [&](const TickRecord& tick) { return ToSessionMinute(tick.minute, Sessions) > minute; });
    m_visible = static_cast<int>(later - m_ticks.begin());
    ShowEnd();
    Paint();
}

// ---- Export

bool CTickUnit::StartTextExport(std::string_view path)
{
    if (!Code || !CReplacement(path).Open()) // an older file stays until all trades are there
        return false;
    m_exportPath = path;
    ContinueExport();
    return true;
}

void CTickUnit::ContinueExport()
{
    if (m_exportPath.empty())
        return;
    if (m_isExhausted)
        WriteExport();
    else
        RequestOlder(); // while the link is down nothing is sent: the export goes on after the next load
}

void CTickUnit::GiveUpExport()
{
    if (!m_exportPath.empty())
        ShowMessageBox(0, "分笔数据尚未全部取得,没有导出:\r\n" + ShowPath(std::exchange(m_exportPath, {})), MB_ICONWARNING | MB_PASSING);
}

void CTickUnit::WriteExport()
{
    const std::string path = std::exchange(m_exportPath, {});
    std::string text = text::Format("                  %d %s (%s)\r\n\r\n", GetShownDate(), std::string(text::Field(Code->name)).c_str(),
        std::string(text::Field(Code->code)).c_str());
    const char* valueHeading = IsFutures() ? "增仓" : IsCheapListedFund ? "IOPV" : "笔数";
    text += text::Format("%5s\t%8s\t%8s\t%s\t\r\n", "时间", "价格", "现量", valueHeading);
    for (const TickRecord& tick : m_ticks) {
        const std::string value =
            IsCheapListedFund ? text::Format("%.3f", IntToPrice(Code, tick.value, PriceDecimals)) : std::to_string(tick.value);
        text += text::Format("%s\t%8.3f\t%8u\t%s\t", MinuteToHHMM(tick.minute).c_str(), IntToPrice(Code, tick.price, PriceDecimals),
            static_cast<unsigned>(tick.volume), value.c_str());
        if (IsFutures())
            text += std::string(GetTradeNatureText(IsDsMarket23To26, tick)) + "\t";
        else if (const int side = SideOf(tick); HasSides() && side <= 1)
            text += side == 0 ? "B\t" : "S\t";
        text += "\r\n";
    }
    if (!WriteTable(path, text))
        ShowMessageBox(Host ? Host->m_hWnd : 0, "文件创建错误!\n" + files::LastErrorText(), MB_OK | MB_ICONWARNING);
}
