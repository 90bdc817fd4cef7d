// Instruments that the user lays over the bars. The next chart shows them as well.

#include "data/fxt/FxtPanes.h"
#include "data/pages/ChartPair.h"
#include "data/pages/UnitView.h"
#include "data/quote/LinkSupervisor.h"
#include "data/quote/ProtocolLists.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/LinkState.h"
#include "data/store/history/BarFiles.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/QuoteAge.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/TradingTime.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <utility>

std::vector<const CodeRecord*> CFxtPanes::GetOverlays() const
{
    std::vector<const CodeRecord*> codes;
    for (const FxtSeriesPtr& series : GetSeries(0)) {
        if (series->IsOverlay())
            codes.push_back(RecordOf(series->codeIndex));
    }
    return codes;
}

bool CFxtPanes::HasOverlay(int codeIndex) const
{
    return std::ranges::any_of(
        GetSeries(0), [codeIndex](const FxtSeriesPtr& one) { return one->IsOverlay() && one->codeIndex == codeIndex; });
}

// ---- The user's choice

bool CFxtPanes::AddOverlay(int codeIndex)
{
    const CodeRecord* code = RecordOf(codeIndex);
    if (!code || m_overlays.size() >= MaximumOverlays || HasOverlay(codeIndex))
        return false;
    m_overlays.push_back(IdOf(*code));
    ShowOverlays();
    return HasOverlay(codeIndex);
}

bool CFxtPanes::RemoveOverlays()
{
    m_overlays.clear();
    EndPair();
    return ShowOverlays();
}

void CFxtPanes::RememberOverlays() const
{
    if (OverlayMemory.isOff || GetOverlays().empty())
        return;
    OverlayMemory.axisMode = m_layout.m_axisMode;
    OverlayMemory.codes = m_overlays;
}

bool CFxtPanes::ReapplyRememberedOverlays()
{
    if (m_layout.m_isCompact)
        return false;
    std::erase_if(m_overlays, [](const InstrumentId& one) { // the user may give the code of an own one that he has deleted to another
        return one.market <= Shanghai && g_stockTable->GetCodeIndex(one.code, one.market) < 0;
    });
    for (const InstrumentId& one : OverlayMemory.codes) {
        const bool isThere = std::ranges::find(m_overlays, one) != m_overlays.end();
        if (!OverlayMemory.isOff && !isThere && OverlayMemory.codes.size() > m_overlays.size())
            m_overlays.push_back(one);
    }
    const bool hadSome = !GetOverlays().empty();
    const bool isChanged = ShowOverlays();
    if (const bool hasSome = !GetOverlays().empty(); hasSome != hadSome) // the scale was chosen for them
        m_layout.m_axisMode = hasSome ? OverlayMemory.axisMode : g_charts.klineAxis;
    return isChanged;
}

bool CFxtPanes::HideOverlays()
{
    return std::erase_if(Pane(0), [](const FxtSeriesPtr& one) { return one->IsOverlay(); }) > 0;
}

// Those that can be drawn: minutes, rises and falls have no others beside them, and no instrument lies over itself.
bool CFxtPanes::ShowOverlays()
{
    const bool canDraw = m_bars.GetStyle() == 0 && !m_bars.IsMinutePeriod();
    std::vector<int> wanted, shown;
    const auto want = [&](const InstrumentId& one) {
        const int index = g_stockTable->GetCodeIndex(one.code, one.market);
        if (canDraw && index >= 0 && index != m_unit.StockIndex && std::ranges::count(wanted, index) == 0)
            wanted.push_back(index);
    };
    if (const InstrumentId* partner = m_unit.Code ? FindPartner(*m_unit.Code) : nullptr)
        want(*partner);
    std::ranges::for_each(m_overlays, want);
    for (const FxtSeriesPtr& series : GetSeries(0)) {
        if (series->IsOverlay())
            shown.push_back(series->codeIndex);
    }
    if (wanted == shown)
        return false;
    HideOverlays();
    for (const int index : wanted) {
        Pane(0).push_back(NewSeries(KlineSeries, -1, index));
        m_bars.FillOverlay(*Pane(0).back());
    }
    return true;
}

// ---- Their bars

void CFxtPanes::RefreshOverlays() const
{
    for (const FxtSeriesPtr& series : GetSeries(0)) {
        if (series->IsOverlay())
            m_bars.FillOverlay(*series);
    }
}

bool CFxtPanes::UpdateOverlays()
{
    bool isChanged = false;
    for (const FxtSeriesPtr& series : GetSeries(0)) {
        const float last = series->IsOverlay() ? g_stockTable->GetLastPrice(RecordOf(series->codeIndex)) : 0;
        if (!IsGiven(last) || last == series->quotedPrice)
            continue;
        m_bars.FillOverlay(*series);
        isChanged = true;
    }
    RequestOverlayDays(); // with a new day of its quotes the one before is missing
    return isChanged;
}

// The days since an instrument's file was last written, only the host has. The newest one is made of its quote. A page that has taken
// another request id gets no reply to what it asked before.
void CFxtPanes::RequestOverlayDays()
{
    for (const FxtSeriesPtr& series : GetSeries(0)) {
        const CodeRecord* code = series->IsOverlay() ? RecordOf(series->codeIndex) : nullptr;
        const bool isExtended = series->codeIndex >= FirstExtendedIndex;
        if (!code || !g_quoteProtocol || !(isExtended ? g_bDsConnected : g_bHqConnected))
            continue;
        const int today = GetQuoteDate(*code);
        const std::uint16_t id = m_unit.GetAsker(0).id;
        const std::pair<int, int> asked(id, today);
        if (std::exchange(series->askedWith, asked) == asked)
            continue;
        if (!IsQuoteNew(code)) { // the page asks for it only now and then
            const auto host = Ask({ id, CLinkSupervisor::PushTag });
            isExtended ? host->RequestExtQuotes(std::array { ExtInstrumentOf(code) }) : host->RequestQuotes(std::array { ItemOf(code) });
        }
        const int last = GetLastDayDateOf(GetDayFileName(code->market, text::Field(code->code)));
        if (NextWorkdayDate(last) >= today)
            continue;
        const int reply = FirstOverlayReply + m_overlayReplies++ % OverlayReplies;
        m_awaitedDays[reply] = series;
        if (isExtended)
            m_unit.Ask(reply)->RequestExtBars(code, PeriodDay, 1, 0, CountDaysSince(last, today));
        else
            m_unit.Ask(reply)->RequestBars(code, 0, CountDaysSince(last, today), PeriodDay, 1);
    }
}

bool CFxtPanes::TakeOverlayDays(int reply)
{
    const auto awaited = m_awaitedDays.extract(reply);
    const FxtSeriesPtr series = awaited ? awaited.mapped().lock() : nullptr;
    const CodeRecord* code = series ? RecordOf(series->codeIndex) : nullptr;
    if (!code)
        return false;
    constexpr int notCached = -1;
    const std::string file = GetDayFileName(code->market, text::Field(code->code));
    const int last = GetLastDayDateOf(file), today = GetQuoteDate(*code);
    std::vector<DayRecord> days(static_cast<size_t>(CountDaysSince(last, today)));
    const int count = series->codeIndex >= FirstExtendedIndex ? g_quoteProtocol->DecodeExtBars(code, days, PeriodDay, notCached)
                                                              : g_quoteProtocol->DecodeBars(code, days, PeriodDay, notCached);
    const bool leavesHole = files::GetSize(file) > 0 && count == static_cast<int>(days.size()) && days.front().date > last;
    days.resize(static_cast<size_t>(std::clamp(count, 0, static_cast<int>(days.size()))));
    // The running day isn't over. Where a market trades at night, it has begun yesterday.
    const DsTimeRecord* hours = code->market > Shanghai ? g_stockTable->GetDsTimeRecord(code->timeSlot) : nullptr;
    if (hours && !days.empty() && !IsDsDayFinal(*hours, days.back().date))
        days.pop_back();
    std::erase_if(days, [&](const DayRecord& day) { return IsEmptyBar(day) || (!hours && day.date >= today); });
    if (!leavesHole && !days.empty() && KeepLocalReach(file))
        WriteDayFile(code, std::span<const DayRecord>(days));
    m_bars.FillOverlay(*series);
    return true;
}
