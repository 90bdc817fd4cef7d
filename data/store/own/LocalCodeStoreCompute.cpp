#include "data/store/own/LocalCodeStore.h"

#include "data/store/history/BarFiles.h"
#include "data/store/own/CompositeIndex.h"
#include "data/store/history/DataChecks.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/Progress.h"
#include "data/store/RefreshChecks.h"
#include "data/store/ShellServices.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/TradingDates.h"
#include "data/store/table/TradingTime.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Base.h"

#include <utility>

// Day bars of the user's composites.

namespace
{

// Sets a flag as long as it lives.
class CBusy
{
public:
    explicit CBusy(bool& flag) : m_flag(flag), m_before(std::exchange(flag, true)) {}
    ~CBusy() { m_flag = m_before; }

private:
    bool& m_flag;
    bool m_before;
};

// Before the first trade the day stands at the last close.
DayRecord MakeTodaysBar(const CodeRecord* member, float lastClose)
{
    DayRecord bar { .date = g_state.tradingDate, .open = lastClose, .high = lastClose, .low = lastClose, .close = lastClose };
    if (StoredDayRecord today; MakeTodayDayRecord(member, today)) {
        std::memcpy(&bar, &today, sizeof today);
        ToPrices({ &bar, 1 }, GetDayFileFactor(member));
    }
    return bar;
}

std::vector<DayRecord> ReadMemberBars(const CodeRecord* member)
{
    std::vector<DayRecord> bars = g_stockTable->ReadDataFile(member, g_stockTable->GetLocalRecordCount(member, PeriodDay), PeriodDay);
    if (!bars.empty() && bars.back().date < g_state.tradingDate && !g_state.isTableStale)
        bars.push_back(MakeTodaysBar(member, bars.back().close));
    return bars;
}

bool IsFrameShown() { return g_shell.isFrameShown && g_shell.isFrameShown(); }

} // namespace

// New quotes change only the day that runs. What a member counts for in it is settled before its first trade.
struct RunningComposite
{
    struct Member
    {
        CompositeMemberRecord code;
        double weight;        // 0 in its first days, which count the same whatever its price
        CompositeDayWork day; // weighted
        bool isBehind;        // it lacks yesterday's bar, as others may not after a download that was stopped

        float GetQuotedPrevClose() const; // 0 where its own bars tell how yesterday ended
    };

    void Follow();
    void Publish() const;
    double GetPrevClose() const;

    CompositeCodeRecord composite;
    int date;
    std::vector<Member> members;
    std::vector<CompositeDayWork> before; // the day from which all others are measured, and the last one
    std::vector<StoredDayRecord> bars;
};

float RunningComposite::Member::GetQuotedPrevClose() const
{
    QuoteRecord quote {};
    if (isBehind)
        g_stockTable->GetQuoteByCode(&quote, code.code, code.market);
    return quote.prevClose;
}

void RunningComposite::Follow()
{
    if (date != g_state.tradingDate)
        return;
    CompositeDayWork sum { .date = date };
    for (Member& member : members) {
        CompositeDayWork& day = member.day;
        const CodeRecord* code = g_stockTable->FindCodeRecord(member.code.code, member.code.market);
        const DayRecord bar = MakeTodaysBar(code, member.GetQuotedPrevClose());
        if (member.weight > 0 && IsGiven(bar.close)) {
            day.open = bar.open * member.weight;
            day.high = bar.high * member.weight;
            day.low = bar.low * member.weight;
            day.close = bar.close * member.weight;
            day.volume = GetScaledCount(bar) / GetBarUnitsPerLot(code);
            day.amount = bar.amount;
        }
        AddMember({ &day, 1 }, { &sum, 1 });
    }

    std::vector<CompositeDayWork> days = before;
    days.push_back(sum);
    const std::vector<StoredDayRecord> newest = MakeCompositeBars(composite, days);
    if (newest.empty() || newest.back().date != date)
        return; // nothing was traded yet
    if (!bars.empty() && bars.back().date == date)
        bars.pop_back();
    bars.push_back(newest.back());
    Publish();
}

void RunningComposite::Publish() const
{
    const std::string path = GetDayFileName(Shenzhen, text::Field(composite.code));
    if (!path.empty() && files::CreateFolder(path.substr(0, text::FindLast(path, '\\'))))
        files::Replace(path, { reinterpret_cast<const char*>(bars.data()), bars.size() * sizeof(StoredDayRecord) });

    // So that lists show the composite before its chart is opened.
    CodeRecord* record = g_stockTable->FindCodeRecord(text::Field(composite.code), Shenzhen);
    if (!record || bars.size() < 2)
        return;
    QuoteRecord quote {};
    const StoredDayRecord& last = bars.back();
    if (last.date == g_state.tradingDate) {
        quote.open = last.open / 100.0f;
        quote.high = last.high / 100.0f;
        quote.low = last.low / 100.0f;
        quote.last = last.close / 100.0f;
        quote.volume = static_cast<std::int32_t>(last.volume);
        quote.amount = last.amount;
    }
    quote.prevClose = static_cast<float>(GetPrevClose());
    record->prevClose = quote.prevClose;
    g_stockTable->SetQuote(Shenzhen, record->index, &quote);
}

// Where yesterday's bars are missing, the quotes of the members tell how it ended.
double RunningComposite::GetPrevClose() const
{
    const size_t today = bars.back().date == g_state.tradingDate ? 1 : 0; // before its first trade it has no bar
    const double close = bars[bars.size() - 1 - today].close / 100.0;
    double known = 0, quoted = 0;
    for (const Member& member : members) {
        const float prevClose = member.GetQuotedPrevClose();
        known += member.day.prevClose;
        quoted += IsGiven(prevClose) ? prevClose * member.weight : member.day.prevClose;
    }
    return known > 0 ? close * quoted / known : close;
}

void CLocalCodeStore::ComputeCompositesIfNeeded()
{
    // A member may be a composite itself, and windows read bars while the computation handles their messages: both get the old bars.
    const bool isNeeded = !m_composites.empty() && !m_areComputed && !m_isComputing;
    m_arePutOff = isNeeded && IsFrameShown() && MustCheckWaitForUser();
    if (isNeeded && !m_arePutOff)
        ComputeAllComposites();
}

void CLocalCodeStore::ComputeQuotesIfNeeded()
{
    const bool isAnswered = m_areComputed; // also by who has declined the missing days or stopped their download
    if (m_composites.empty() || m_areFollowed || (isAnswered && m_isCalledOff) || m_isComputing)
        return;
    ComputeAllComposites(false);
    if (!isAnswered && !m_isCalledOff && LacksDaysUpTo(g_state.tradingDate))
        m_areComputed = false; // who reads their days is asked for the missing ones
}

void CLocalCodeStore::InvalidateComposites() { m_areComputed = m_areFollowed = false; }

bool CLocalCodeStore::ComputeAllComposites(bool needsAllDays)
{
    if (m_composites.empty() || m_isComputing)
        return false;
    const CBusy busy(m_isComputing);
    const bool isWanted = !needsAllDays || !IsFrameShown() || CheckMin5DataComplete();
    m_areComputed = true; // also where the user declines or cancels; days that arrive from now on ask for another run
    m_areFollowed = false;
    if (!isWanted)
        return false;

    if (needsAllDays)
        RefreshAllQuotesIfDue(10, false);
    m_isCalledOff = false;
    m_running.clear();
    for (int i = 0; i < static_cast<int>(m_composites.size()) && !m_isCalledOff; ++i)
        ComputeComposite(i); // one whose members are lost leaves the others
    m_areFollowed = m_areComputed && !m_isCalledOff;
    SaveCompositeList();
    return true;
}

void CLocalCodeStore::FollowMembers()
{
    for (size_t i = 0; AreFollowed() && i < m_running.size(); ++i)
        m_running[i]->Follow();
}

bool CLocalCodeStore::ComputeComposite(int index)
{
    const std::vector<CompositeMemberRecord> members = LoadCompositeMembers(index);
    if (members.empty())
        return false;
    const CBusy busy(m_isComputing);
    m_composites[index].baseDate = std::max<int>(m_composites[index].baseDate, FirstTradingDate);
    const CompositeCodeRecord composite = m_composites[index]; // the list may change while messages are handled

    const bool isDayKnown = g_state.tradingDate > 0 && !g_state.isOffline; // offline it is that of the last login; imports may be newer
    const int lastDay = isDayKnown ? g_state.tradingDate : g_nHostToday;
    const std::vector<CompositeDayWork> calendar = MakeCompositeCalendar(composite.baseDate, lastDay);
    if (calendar.empty())
        return false;
    std::vector<CompositeDayWork> sum = calendar;
    std::vector<CompositeDayWork> days;

    const std::string title = text::Format("正在计算 %s(%s),请稍等...", composite.name, composite.code);
    const auto progress = OpenProgress(title, static_cast<int>(members.size()));
    auto running = std::make_shared<RunningComposite>(RunningComposite { composite, calendar.back().date });
    for (size_t i = 0; i < members.size(); ++i) {
        if (progress)
            progress->Step(members[i].code);
        if (progress && !progress->HandleMessages()) {
            m_isCalledOff = true;
            ShowMessageBox(0, "计算被取消！", MB_OK | MB_ICONINFORMATION);
            return false;
        }
        const CodeRecord* member = g_stockTable->FindCodeRecord(members[i].code, members[i].market);
        const std::vector<DayRecord> bars = ReadMemberBars(member);
        if (bars.empty())
            continue;
        days = calendar;
        FillMemberDays(*member, bars, composite.excludedDays, days);
        const bool counts = IsGiven(days.back().prevClose);
        CHqCacheStore* reference = g_stockTable->GetReferenceData();
        if (reference && reference->LoadGbbq() > 0)
            AdjustCompositeMember(composite, *member, days, reference->CapitalChangesOf(member));
        AddMember(days, sum);
        const bool isBehind = counts && !IsLocalCustomCode(member) && bars.size() > 1 && bars[bars.size() - 2].date < GetPrevTradingDate();
        running->members.push_back({ members[i], counts ? days.back().weight : 0, days.back(), isBehind });
    }

    running->bars = MakeCompositeBars(composite, sum);
    if (!sum.empty() && sum.back().date == running->date)
        sum.pop_back();
    if (!sum.empty()) {
        running->before = { sum.front(), sum.back() };
        running->before.back().prevClose = sum.front().close;
    }
    running->Publish();
    m_running.push_back(std::move(running));
    return true;
}
