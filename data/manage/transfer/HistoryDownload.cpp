#include "data/manage/transfer/HistoryDownload.h"

#include "data/ids/Messages.h"
#include "data/quote/DialogRequests.h"
#include "data/quote/F10Texts.h"
#include "data/quote/ProtocolLists.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/history/BarFiles.h"
#include "data/store/history/ExdayStore.h"
#include "data/store/own/LocalCodeStore.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/TradingTime.h"
#include "modules/wire/ReplyLimits.h"
#include "platform/base/Base.h"

#include <utility>

namespace
{

enum Tag {
    QuotesTag = 133,
    DayBarsTag = 135,
    IntradayTag = 137,
    MinuteBarsTag = 142,
    StatisticsTag = 143,
    ExtendedBarsTag = 144,
    TextListTag = 157,
    TextTag = 158,
};
constexpr unsigned WM_GO_ON = 6057;

constexpr int WatchTimer = CLostWindowReplies::Timer + 1;
constexpr unsigned WatchMilliseconds = 100;
constexpr unsigned SliceMilliseconds = 30; // of work between two looks at the window's messages
constexpr unsigned PatienceMilliseconds = 60000;

// One request covers so many years, whose bars fit into one reply. Added to a date as yyyymmdd.
constexpr int YearsInReply(DownloadItem item) { return item == ExtendedDayBars ? 20000 : 40000; }
constexpr size_t QuotesPerRequest = 250, IndexesPerRequest = 80;
constexpr int StatisticsDaysPerPass = 30;
constexpr std::uint32_t LargestStatisticsDay = 16 << 20;
constexpr int MostRestarts = 3;

const CodeRecord* RecordOf(int index) { return g_stockTable->GetCodeRecord(index); }

LocalHistory HistoryOf(DownloadItem item)
{
    return item == DayBars ? LocalHistory::Days : item == MinuteBars ? LocalHistory::Minutes : LocalHistory::ExtendedDays;
}

int FindReferenceIndex(DownloadItem item)
{
    const auto [market, code] = GetReferenceIndex(HistoryOf(item));
    return g_stockTable->GetCodeIndex(code, market);
}

// How far the file of the reference index reaches tells how far all others do. It is therefore downloaded last, and with a part of the
// market only if the user has chosen it as the last one.
IndexList InWorkingOrder(DownloadItem item, const DownloadOrder::Item& wanted)
{
    IndexList indexes = wanted.instruments;
    const int reference = FindReferenceIndex(item);
    const bool takesReference = reference >= 0 && (wanted.isEverything || indexes.back() == reference);
    std::erase_if(indexes, [reference](int index) { return index == reference || !RecordOf(index); });
    if (takesReference)
        indexes.push_back(static_cast<std::int16_t>(reference));
    return indexes;
}

constexpr std::string_view BetweenTexts = "\n\n";

std::string TextsFolder(const CodeRecord& code) { return g_strHistoryPath + (code.market == Shenzhen ? "szf10\\" : "shf10\\"); }

std::string TextsPath(const CodeRecord& code) { return files::SafePath(TextsFolder(code), std::string(text::Field(code.code)) + ".Txt"); }

bool WriteTexts(const CodeRecord& code, std::string texts)
{
    std::ranges::replace(texts, '\0', ' ');
    const std::string path = TextsPath(code);
    return !path.empty() && files::CreateFolder(TextsFolder(code)) && files::Replace(path, texts);
}

// Texts of this day and later ones may be missing here. 0: all are, or what is here has another length and so comes from another source.
int FindFirstMissingDay(const CodeRecord& code, std::span<const F10CategoryEntry> categories)
{
    std::int64_t length = 0;
    for (const F10CategoryEntry& category : categories)
        length += category.length + std::ssize(BetweenTexts);
    const auto kept = files::GetEntry(TextsPath(code));
    const bool isSame = kept && static_cast<std::int64_t>(kept->size) == length;
    return isSame ? AddDays(TimeToDateInt(kept->modified), -1) : 0; // the host's day may have been the one before
}

} // namespace

struct CHistoryDownload::StatisticsPass
{
    struct Day
    {
        int date;
        std::uint32_t size = 0; // as announced
        std::string records;
    };
    int market = Shenzhen;
    std::vector<Day> days;
    int restarts = 0;

    const char* MarketName() const { return market == Shenzhen ? "深圳" : "上海"; }
};

BEGIN_MESSAGE_MAP(CHistoryDownload, CWnd)
    ON_MESSAGE(WM_QUOTE_REPLY, OnQuoteReply)
    ON_MESSAGE(WM_GO_ON, OnGoOn)
    ON_WM_TIMER()
END_MESSAGE_MAP()

// ---- The plan

void CHistoryDownload::Start(const DownloadOrder& order)
{
    Stop();
    if (!m_hWnd)
        Create("HistoryDownload", "", WS_POPUP, {}, nullptr, 0);
    m_order = order;
    const auto wants = [this](DownloadItem item) { return !m_order.items[item].instruments.empty(); };

    if (wants(DayBars)) {
        Plan([this] { return FetchQuotes(); });
        PlanBars(DayBars);
    }
    if (wants(ExtendedDayBars))
        PlanBars(ExtendedDayBars);
    if (wants(DayBars) && m_order.wantsStatistics) {
        PlanStatistics(Shenzhen);
        PlanStatistics(Shanghai);
    }
    if (wants(MinuteBars))
        PlanBars(MinuteBars);
    if (wants(IntradayData))
        Plan([this] { return FetchIntradayData(); });
    if (wants(BasicTexts))
        Plan([this] { return FindTexts(); });

    m_isRunning = g_state.isDownloading = true;
    m_steppedAt = GetTickCount();
    SetTimer(WatchTimer, WatchMilliseconds);
    PostMessage(WM_GO_ON);
}

// The steps of a stage are made when its turn comes.
void CHistoryDownload::Plan(std::function<Steps()> stage)
{
    m_steps.push_back({ .finish = [this, stage = std::move(stage)] {
        DoNext(stage());
        return true;
    } });
}

void CHistoryDownload::DoNext(Steps steps)
{
    m_steps.insert(m_steps.begin(), std::make_move_iterator(steps.begin()), std::make_move_iterator(steps.end()));
}

void CHistoryDownload::PlanBars(DownloadItem item)
{
    const DownloadOrder::Item& wanted = m_order.items[item];
    const LocalHistory kind = HistoryOf(item);
    const auto endOfPass = [item](int from) { return AddDays(from + YearsInReply(item), 0); }; // the 1st of March for a 29th of February
    // A gap that one pass closes is closed, behind the days that are here and before them.
    const int reach = GetLastLocalDayDate(kind), gapless = GetDownloadStart(kind, nullptr, wanted.from);
    const bool bringsAll = wanted.isEverything && endOfPass(gapless) >= wanted.from;
    const bool takesReference = wanted.isEverything || wanted.instruments.back() == FindReferenceIndex(item);
    int firstHere = 0;
    const auto [market, code] = GetReferenceIndex(kind);
    GetDayFileDateRange(market, code, &firstHere);
    const bool isLonger = bringsAll && item != MinuteBars && wanted.from < firstHere && endOfPass(wanted.to) >= firstHere;
    const int last = isLonger ? std::max(wanted.to, PrevWorkdayDate(firstHere)) : wanted.to;

    // Until a longer history has come to the days that are here, those before them are missing. Minutes come in one pass.
    if (isLonger) {
        g_state.isDayDataComplete = false;
        g_state.extendedDaysUntil = 0;
    }
    if (isLonger || (takesReference && !bringsAll))
        m_steps.push_back({ .finish = [kind, kept = isLonger ? PrevWorkdayDate(gapless) : reach] { return SetLocalReach(kind, kept); } });

    int from = bringsAll ? gapless : wanted.from;
    // Until the new day's login the quotes are of a day that the tables don't know.
    const bool isMadeOfQuotes = item == DayBars && !g_state.isTableStale && from == g_state.tradingDate && last == from;
    if (item == ExtendedDayBars) // a day that begins on the evening before was still open if the last download came in its morning
        from = PrevWorkdayDate(from);
    for (int to = 0; from <= last; from = AddDays(to, 1)) {
        to = std::min(last, endOfPass(from));
        Plan([=, this] { return isMadeOfQuotes ? ConvertQuotes() : FetchBars(item, from, to); });
        if (bringsAll)
            Plan([kind, come = to < last ? to : std::max(to, reach)] {
                EndLocalReach(kind, come);
                return Steps();
            });
    }
}

void CHistoryDownload::PlanStatistics(int market)
{
    const DownloadOrder::Item& wanted = m_order.items[DayBars];
    const bool isSound = IsValidDate(wanted.from) && IsValidDate(wanted.to) && wanted.from <= wanted.to;
    // Statistics come behind the bars: after a download that broke off they end earlier, and those in between are still missing.
    const int last = g_exdayStore ? g_exdayStore->GetLastDate(market) : 0;
    // The first download of a new user begins years ago. Statistics are large, and only the newest are ever read.
    constexpr int daysRead = MostDayStatistics * 8 / 5; // with weekends and holidays
    const int first = isSound ? std::max(std::min(wanted.from, last ? AddDays(last, 1) : 0), AddDays(g_state.tradingDate, -daysRead))
                              : g_state.tradingDate;
    const int dayCount = isSound ? DaysBetween(wanted.to, first) + 1 : 1;
    for (int start = 0; start < dayCount; start += StatisticsDaysPerPass) {
        Plan([=, this] {
            const auto pass = std::make_shared<StatisticsPass>();
            pass->market = market;
            for (int day = start; day < std::min(dayCount, start + StatisticsDaysPerPass); ++day)
                pass->days.push_back({ AddDays(first, day) });
            return FetchStatistics(pass);
        });
    }
}

// ---- The stages

CHistoryDownload::Steps CHistoryDownload::FetchQuotes() const
{
    std::vector<wire::ListItem> items;
    for (const int index : m_order.items[DayBars].instruments) {
        if (const CodeRecord* code = RecordOf(index))
            items.push_back(ItemOf(code));
    }
    Steps steps;
    const auto fetch = [&](size_t batchSize, auto request, const std::function<bool()>& decode) {
        for (size_t first = 0; first < items.size(); first += batchSize) {
            const auto batch = std::span(items).subspan(first, std::min(batchSize, items.size() - first));
            steps.push_back({ { DayBars, "正在下载当天行情数据..", static_cast<int>(first), static_cast<int>(items.size()) }, QuotesTag,
                [asked = std::vector(batch.begin(), batch.end()), request] {
                    return std::invoke(request, *g_quoteProtocol, asked) ? Sent::Yes : Sent::Refused;
                },
                decode });
        }
    };
    fetch(QuotesPerRequest, &CQuoteProtocol::RequestCode4029, [] { return g_quoteProtocol->DecodeCode4029() > 0; });

    // Only whole quotes tell how many members of an index rose and fell.
    std::erase_if(items, [](const wire::ListItem& item) { return !IsIndexCode({ item.code, sizeof item.code }, item.market); });
    fetch(IndexesPerRequest, &CQuoteProtocol::RequestQuoteList, [] {
        std::array<DeliveredListQuote, IndexesPerRequest> quotes;
        return g_quoteProtocol->DecodeQuoteList(quotes) > 0;
    });
    return steps;
}

CHistoryDownload::Steps CHistoryDownload::ConvertQuotes()
{
    const int today = g_state.tradingDate;
    const IndexList indexes = InWorkingOrder(DayBars, m_order.items[DayBars]);
    Steps steps;
    for (const int index : indexes) {
        const Progress progress { DayBars, "正在转档盘后数据...", static_cast<int>(steps.size()), static_cast<int>(indexes.size()) };
        const auto convert = [=, this] {
            const CodeRecord* code = RecordOf(index);
            StoredDayRecord bar;
            if (!MakeTodayDayRecord(code, bar))
                return true;
            if (GetDownloadStart(LocalHistory::Days, code, today) == today)
                return WriteDayFile(code, std::span<const StoredDayRecord>(&bar, 1));
            DoNext({ FetchFile(DayBars, index, today, today, progress) }); // the file may lack days before it
            return true;
        };
        steps.push_back({ .progress = progress, .finish = convert });
    }
    return steps;
}

CHistoryDownload::Steps CHistoryDownload::FetchBars(DownloadItem item, int from, int to) const
{
    const std::string what = item == ExtendedDayBars ? g_dsOptions.name + "日线" : item == DayBars ? "深沪日线" : "5分钟";
    const IndexList indexes = InWorkingOrder(item, m_order.items[item]);
    const int count = static_cast<int>(indexes.size());
    Steps steps;
    for (const int index : indexes) {
        const int done = static_cast<int>(steps.size());
        steps.push_back(FetchFile(item, index, from, to,
            { item, text::Format("正在下载%s数据..[%d-%d] %d/%d", what.c_str(), from, to, done + 1, count), done, count }));
    }
    return steps;
}

CHistoryDownload::Step CHistoryDownload::FetchFile(DownloadItem item, int index, int from, int to, const Progress& progress)
{
    const bool isExtended = item == ExtendedDayBars;
    const int tag = isExtended ? ExtendedBarsTag : item == DayBars ? DayBarsTag : MinuteBarsTag;
    const int period = item == MinuteBars ? Period5Minutes : PeriodDay;
    const auto request = isExtended ? &CQuoteProtocol::RequestExtBarsDownload : &CQuoteProtocol::RequestBarsDownload;
    const auto decode = isExtended ? &CQuoteProtocol::DecodeExtBarsDownload : &CQuoteProtocol::DecodeBarsDownload;
    const auto ask = [=] {
        const CodeRecord* code = RecordOf(index);
        const int start = std::max(GetDownloadStart(HistoryOf(item), code, from), AddDays(to - YearsInReply(item), 0));
        return std::invoke(request, *g_quoteProtocol, code, std::min(start, from), to, period) ? Sent::Yes : Sent::Refused;
    };
    return { progress, tag, ask, [=] { return std::invoke(decode, *g_quoteProtocol, RecordOf(index)) != 0; } };
}

CHistoryDownload::Steps CHistoryDownload::FetchStatistics(const std::shared_ptr<StatisticsPass>& pass)
{
    Steps steps;
    for (size_t day = 0; day < pass->days.size(); ++day)
        steps.push_back(FetchStatisticsChunk(pass, day));

    const auto merge = [pass] {
        std::vector<ExdayBatch> batches;
        for (const auto& day : pass->days) {
            if (!day.records.empty())
                batches.push_back({ day.date, day.records });
        }
        return batches.empty() || (g_exdayStore && g_exdayStore->MergeBatch(pass->market, batches, PumpWaitingMessages));
    };
    const std::string text =
        text::Format("正在转档%s日线统计数据,请稍等..[%d-%d]", pass->MarketName(), pass->days.front().date, pass->days.back().date);
    steps.push_back({ .progress = { DayBars, text }, .finish = merge });
    return steps;
}

CHistoryDownload::Step CHistoryDownload::FetchStatisticsChunk(const std::shared_ptr<StatisticsPass>& pass, size_t day)
{
    const int date = pass->days[day].date;
    const auto offset = static_cast<std::uint32_t>(pass->days[day].records.size());
    const int done = static_cast<int>(day), count = static_cast<int>(pass->days.size());
    const std::string text = text::Format("正在下载%s日线统计数据..[%d-%d] %d/%d %d,%u", pass->MarketName(), pass->days.front().date,
        pass->days.back().date, done + 1, count, date, offset);
    const int kind = wire::FirstDayStatistics + pass->market;
    return { { DayBars, text, done, count }, StatisticsTag,
        [=] { return g_quoteProtocol->RequestCode4043(date, offset, wire::FileChunk, kind) ? Sent::Yes : Sent::Refused; },
        [this, pass, day] { return TakeStatisticsChunk(pass, day); } };
}

bool CHistoryDownload::TakeStatisticsChunk(const std::shared_ptr<StatisticsPass>& pass, size_t day)
{
    std::vector<char> chunk(wire::FileChunk);
    int market = 0;
    std::uint32_t size = 0, length = 0;
    if (!g_quoteProtocol->DecodeCode4043(&market, &size, &length, chunk) || market != pass->market || size > LargestStatisticsDay)
        return false;

    std::string& records = pass->days[day].records;
    const bool isRewritten = std::exchange(pass->days[day].size, size) != size && !records.empty();
    if (isRewritten) {
        records.clear();
        if (++pass->restarts > MostRestarts)
            return false;
    } else {
        records.append(chunk.data(), length);
        if (records.size() >= size || length < chunk.size())
            return records.size() == size;
    }
    DoNext({ FetchStatisticsChunk(pass, day) });
    return true;
}

CHistoryDownload::Steps CHistoryDownload::FetchIntradayData() const
{
    const IndexList& indexes = m_order.items[IntradayData].instruments;
    const int count = static_cast<int>(indexes.size());
    Steps steps;
    for (const int index : indexes) {
        const auto request = [index] {
            const CodeRecord* code = RecordOf(index);
            std::array<ZstMinuteRecord, wire::MinutesPerDay> minutes {};
            const SessionTable& sessions = GetSessionTable(CStockTable::GetMarket(code));
            int cached = std::clamp(GetElapsedTradeMinutes(sessions), 1, wire::MinutesPerDay);
            if (!g_quoteProtocol->RequestMinuteData(code, &cached, minutes.data(), &sessions))
                return Sent::Refused;
            return cached < 0 ? Sent::Yes : Sent::NotNeeded;
        };
        const auto decode = [index] {
            std::array<ZstMinuteRecord, wire::MinutesPerDay> minutes {};
            return g_quoteProtocol->DecodeMinuteData(RecordOf(index), minutes) >= 0; // the cache keeps them
        };
        const int done = static_cast<int>(steps.size());
        steps.push_back(
            { { IntradayData, text::Format("正在下载分时图数据.. %d/%d", done + 1, count), done, count }, IntradayTag, request, decode });
    }
    return steps;
}

CHistoryDownload::Steps CHistoryDownload::FindTexts()
{
    const IndexList& indexes = m_order.items[BasicTexts].instruments;
    const int count = static_cast<int>(indexes.size());
    Steps steps;
    for (const int index : indexes) {
        const int done = static_cast<int>(steps.size());
        const auto request = [index, source = m_order.textSource] {
            const CodeRecord* code = RecordOf(index);
            return g_quoteProtocol->RequestF10Categories(text::Field(code->code), code->market, source) ? Sent::Yes : Sent::Refused;
        };
        const auto decode = [=, this] {
            g_quoteProtocol->DecodeF10Categories();
            DoNext(FetchTexts(index, { BasicTexts, text::Format("正在下载基本资料.. %d/%d", done + 1, count), done, count }));
            return true;
        };
        steps.push_back(
            { { BasicTexts, text::Format("正在搜索基本资料.. %d/%d", done + 1, count), done, count }, TextListTag, request, decode });
    }
    return steps;
}

// One reply brings all texts of the first source, if they aren't too long for it.
CHistoryDownload::Steps CHistoryDownload::FetchTexts(int index, const Progress& progress)
{
    const auto listed = g_quoteProtocol->GetF10Categories();
    const Steps oneByOne = FetchTextsOneByOne(index, progress);
    if (oneByOne.empty() || m_order.textSource != 0)
        return oneByOne;

    const int since = FindFirstMissingDay(*RecordOf(index), listed);
    const auto request = [index, since] {
        const CodeRecord* code = RecordOf(index);
        return g_quoteProtocol->RequestF10Download(text::Field(code->code), code->market, since) ? Sent::Yes : Sent::Refused;
    };
    const auto decode = [=, this, categories = std::vector(listed.begin(), listed.end())] {
        std::string all, texts;
        if (!g_quoteProtocol->DecodeTextReply(&all) && since)
            return true;
        for (const F10CategoryEntry& category : categories) {
            const std::string_view text = GetTextOfCategory(all, category);
            if (text.empty()) {
                DoNext(oneByOne);
                return true;
            }
            texts.append(text).append(BetweenTexts);
        }
        return WriteTexts(*RecordOf(index), texts);
    };
    return { { progress, TextTag, request, decode } };
}

// The old file stays until the last category is there.
CHistoryDownload::Steps CHistoryDownload::FetchTextsOneByOne(int index, const Progress& progress)
{
    const auto texts = std::make_shared<std::string>();
    Steps steps;
    for (F10CategoryEntry category : g_quoteProtocol->GetF10Categories()) {
        category.length = std::min(category.length, int { LongestF10Text });
        steps.push_back(FetchText(index, static_cast<int>(steps.size()), category, texts, progress));
    }
    if (!steps.empty())
        steps.push_back({ .finish = [index, texts] { return WriteTexts(*RecordOf(index), *texts); } });
    return steps;
}

CHistoryDownload::Step CHistoryDownload::FetchText(
    int index, int category, const F10CategoryEntry& rest, const std::shared_ptr<std::string>& texts, const Progress& progress)
{
    const auto request = [=, source = m_order.textSource] {
        const CodeRecord* code = RecordOf(index);
        const int isSent = g_quoteProtocol->RequestF10Text(
            text::Field(code->code), code->market, category, text::Field(rest.file), rest.offset, rest.length, source);
        return isSent ? Sent::Yes : Sent::Refused;
    };
    const auto decode = [=, this] {
        std::string piece;
        const int length = g_quoteProtocol->DecodeF10Text(&piece);
        texts->append(piece);
        F10CategoryEntry next = rest;
        next.offset = static_cast<int>(std::int64_t { rest.offset } + length);
        next.length = rest.length - length;
        if (length == int { wire::CompanyTextPiece } && next.length > 0)
            DoNext({ FetchText(index, category, next, texts, progress) });
        else
            texts->append(BetweenTexts);
        return true;
    };
    return { progress, TextTag, request, decode };
}

// ---- The chain

void CHistoryDownload::GoOn()
{
    const std::uint64_t sliceEnd = GetTickCount() + SliceMilliseconds;
    while (m_isRunning && !m_awaitsReply && !m_isInStep) {
        if (m_steps.empty())
            return End(true);
        if (GetTickCount() > sliceEnd) {
            PostMessage(WM_GO_ON);
            return;
        }

        const Step& step = m_steps.front();
        Report(step.progress);
        if (!step.request) {
            FinishStep();
            continue;
        }
        m_requestId = TakeDialogRequestId(m_hWnd, KindDownloadDlg);
        const Sent sent = Ask({ m_requestId, step.tag }, step.request);
        if (sent == Sent::Refused)
            return; // the timer tries again
        m_awaitsReply = sent == Sent::Yes;
        if (m_awaitsReply) {
            m_lostReplies.Asked(*this, true);
        } else {
            m_steps.pop_front();
            m_steppedAt = GetTickCount();
        }
    }
}

void CHistoryDownload::FinishStep()
{
    const Step step = std::move(m_steps.front());
    m_steps.pop_front();
    m_isInStep = true;
    const bool isDone = step.finish();
    m_isInStep = false;
    m_steppedAt = GetTickCount();
    if (!isDone && m_isRunning)
        End(false);
}

LRESULT CHistoryDownload::OnQuoteReply(WPARAM channel, LPARAM)
{
    if (!m_awaitsReply || !IsReplyTo(m_requestId, static_cast<int>(channel)))
        return 0;
    m_awaitsReply = false;
    FinishStep();
    // The link waits for this handler to return: work on this machine, which may be long, comes after that.
    if (!m_steps.empty() && m_steps.front().request)
        GoOn();
    else
        PostMessage(WM_GO_ON);
    return 0;
}

LRESULT CHistoryDownload::OnGoOn(WPARAM, LPARAM)
{
    GoOn();
    return 0;
}

void CHistoryDownload::OnTimer(std::uintptr_t timer)
{
    if (!m_isRunning || m_isInStep)
        return;
    const bool needsSecondHost = !m_steps.empty() && m_steps.front().tag == ExtendedBarsTag;
    const bool isLinkLost = !g_state.isDownloading || !g_bHqConnected || (needsSecondHost && !g_bDsConnected);
    if (isLinkLost || GetTickCount() - m_steppedAt > PatienceMilliseconds)
        return End(false);
    if (timer == CLostWindowReplies::Timer && m_lostReplies.IsLost(*this, m_awaitsReply, needsSecondHost ? 1 : 0)) {
        const Step& step = m_steps.front();
        m_lostReplies.Asked(*this, Ask({ m_requestId, step.tag }, step.request) == Sent::Yes);
    }
    GoOn();
}

void CHistoryDownload::Report(const Progress& progress)
{
    const std::uint64_t now = GetTickCount();
    if (!onProgress || progress.text.empty() || (progress.done > 0 && now - m_reportedAt < SliceMilliseconds))
        return;
    m_reportedAt = now;
    onProgress(progress);
}

void CHistoryDownload::Stop()
{
    if (!std::exchange(m_isRunning, false))
        return;
    KillTimer(WatchTimer);
    KillTimer(CLostWindowReplies::Timer);
    m_steps.clear();
    m_awaitsReply = g_state.isDownloading = false;

    // However far it came, what was computed from the old files is stale.
    if (g_localCodes && !m_order.items[DayBars].instruments.empty())
        g_localCodes->InvalidateComposites();
    g_stockTable->MarkPastDaysDue();
}

void CHistoryDownload::End(bool isComplete)
{
    Stop();
    if (onEnd)
        onEnd(isComplete);
}
