/*
 * Serves refresh jobs for lists of instruments, one at a time. AddJob puts a job in a deque under
 * m_lock; a clock tick of the worker window takes the oldest one whose host is linked, and
 * StartJob turns it into a file download, a ranking-list request or a run of batches. Each reply
 * starts the next request until FinishJob posts the job's message. A job carries its own position
 * and pass, so LetPass can set it aside between two batches and it later goes on where it stopped.
 * A job dropped for a lost link or missing replies posts no message.
 */
#include "data/quote/RefreshQueue.h"

#include "data/ids/Messages.h"
#include "data/quote/DialogRequests.h"
#include "data/quote/HostLists.h"
#include "data/quote/LinkSupervisor.h"
#include "data/quote/ProtocolLists.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkRules.h"
#include "data/store/LinkState.h"
#include "data/store/history/OrderFlow.h"
#include "data/store/ShellServices.h"
#include "platform/base/Text.h"

#include <array>

namespace
{

// Also the size of the arrays that OnBatch decodes into, so no request may ask for more
// instruments than this.
constexpr size_t BatchSize = 80;
constexpr int FlowDueAfter = 30; // seconds since the last statistics of an instrument

enum Tag : std::uint16_t { InfoTag = 126, ChunkTag = 127, RankingTag = 128, BatchTag = 136 };

bool HasLink(int kind, std::span<const std::int16_t> indexes)
{
    return kind == RefreshQuotes ? HasLinkForQuotes(indexes) : g_bHqConnected != 0;
}
bool CanBeServed(const RefreshJob& job) { return HasLink(job.kind, job.indexes); }

bool IsRanking(int kind) { return kind >= FirstRankingList && kind <= LastExtRankingList; }

bool IsFlow(int kind) { return kind == RefreshFlowHistory || kind == RefreshFlowHeaders || kind == RefreshFlowRecords; }

// History is due only where an extra record exists and holds none yet, whatever the time. Headers
// and records go by their own stamps: one of 20 seconds ago is left out, one of a minute ago is
// asked for again.
bool IsFlowDue(int kind, const CodeRecord& code)
{
    if (kind == RefreshFlowHistory) {
        const CodeExtraRecord* extra = g_stockTable->GetCodeExtra(code.market, code.index);
        return extra && !HasFlowHistory(*extra);
    }
    const std::uint16_t last = kind == RefreshFlowHeaders ? code.flowHeaderTime : code.flowRecordTime;
    return !IsLocalCustomCode(&code) && IsFlowStampOlder(last, FlowDueAfter);
}

} // namespace

// Kind 9 gives slot 2; a kind outside 7 to 12 is clamped to the nearer end, which keeps the index
// within the array. The slots are static, so the next reply of the same kind overwrites what a
// caller still refers to.
RankingList& GetRankingList(int kind)
{
    static std::array<RankingList, LastExtRankingList - FirstRankingList + 1> lists;
    return lists[static_cast<size_t>(std::clamp<int>(kind, FirstRankingList, LastExtRankingList) - FirstRankingList)];
}

BEGIN_MESSAGE_MAP(CRefreshJobDlg, CWnd)
    ON_WM_TIMER()
    ON_MESSAGE(WM_QUOTE_REPLY, OnQuoteReply)
END_MESSAGE_MAP()

CQuoteRefreshQueue::CQuoteRefreshQueue() = default;
CQuoteRefreshQueue::~CQuoteRefreshQueue()
{
    // The hook set in CreateWorker holds a pointer to this queue and must not outlive it.
    if (m_worker)
        g_shell.queueRefresh = nullptr;
}

int CQuoteRefreshQueue::CreateWorker(CWnd* parent)
{
    m_worker = std::make_unique<CRefreshJobDlg>(*this);
    if (!m_worker->Create("Dialog", "刷新行情", WS_POPUP, CRect(), parent, 0))
        return 0;
    m_worker->SetTimer(CRefreshJobDlg::ClockTimer, CRefreshJobDlg::ClockMilliseconds);
    if (g_linkSupervisor)
        g_linkSupervisor->SetReceiver(KindRefreshJobDlg, m_worker->m_hWnd);
    // The caller's two values come back as wParam and lParam of the message chosen here by kind. A
    // new history job pushes out a waiting one, while the other kinds line up.
    g_shell.queueRefresh = [this](int kind, HWND requester, std::span<const std::int16_t> indexes, LPARAM first, LPARAM second) {
        const std::uint32_t done = kind == RefreshFlowRecords ? WM_STATISTICS_REFRESHED
            : kind == RefreshFlowHeaders                      ? WM_HEADERS_REFRESHED
                                                              : WM_QUOTES_REFRESHED;
        return AddJob(requester, done, static_cast<WPARAM>(first), second, kind, indexes,
                   kind == RefreshFlowHistory ? ReplacesItsKind : WaitsItsTurn)
            != 0;
    };
    return 1;
}

int CQuoteRefreshQueue::AddJob(HWND target, std::uint32_t message, WPARAM wParam, LPARAM lParam, int kind,
    std::span<const std::int16_t> indexes, ReplaceMode replaceMode, std::string_view name, const RankingParameters* ranking)
{
    constexpr size_t LongestName = 10;
    if (indexes.empty() || !HasLink(kind, indexes) || (kind == RefreshFinanceXml && !g_UserRights.extendedQuotes))
        return 0;
    RefreshJob added { target, message, wParam, lParam, kind, std::string(text::Cut(name, LongestName)), { indexes.begin(), indexes.end() },
        ranking ? *ranking : RankingParameters(), replaceMode };
    std::lock_guard lock(m_lock);
    // A renewal takes over the slot of its waiting predecessor before the limit is checked, so it
    // succeeds even with a full queue and keeps its turn.
    const auto before = std::ranges::find_if(m_jobs,
        [&](const RefreshJob& job) { return replaceMode == RenewsItself && job.replaceMode == RenewsItself && job.target == target; });
    if (before != m_jobs.end()) {
        *before = std::move(added);
        return 1;
    }
    // Counted before waiting jobs are removed below: a job that would replace others is refused
    // too when the queue is full.
    if (m_jobs.size() >= MostPending)
        return 0;
    std::erase_if(m_jobs, [&](const RefreshJob& job) {
        return (job.replaceMode == GivesWay && replaceMode != RenewsItself) || (replaceMode == ReplacesItsKind && job.kind == kind);
    });
    m_jobs.push_back(std::move(added));
    return 1;
}

int CQuoteRefreshQueue::TakeJob(RefreshJob& job)
{
    std::lock_guard lock(m_lock);
    // Jobs whose host is offline are passed over but keep their place for when the link is back.
    const auto next = std::ranges::find_if(m_jobs, CanBeServed);
    if (next == m_jobs.end())
        return 0;
    job = std::move(*next);
    m_jobs.erase(next);
    return 1;
}

// The rest of a long job comes next: one of all shares takes minutes where the host is slow.
void CQuoteRefreshQueue::LetPass(RefreshJob& inWork)
{
    std::lock_guard lock(m_lock);
    // Renewing jobs are looked for first. They can interrupt a job that goes ahead, but not the
    // other way round, and a renewing job in work is never interrupted.
    for (const ReplaceMode urgent : { RenewsItself, GoesAhead }) {
        if (inWork.replaceMode == urgent)
            return;
        const auto next =
            std::ranges::find_if(m_jobs, [urgent](const RefreshJob& job) { return job.replaceMode == urgent && CanBeServed(job); });
        if (next == m_jobs.end())
            continue;
        // With its old mode, the half-done job would be erased by the next AddJob that isn't a
        // renewal.
        if (inWork.replaceMode == GivesWay)
            inWork.replaceMode = WaitsItsTurn; // it has begun
        // The swap leaves the interrupted job in the urgent one's slot, and the rotation brings it
        // to the front, so that it resumes first. With W in work and A, B, U waiting, U goes to
        // work and W, A, B wait.
        std::swap(inWork, *next);
        std::rotate(m_jobs.begin(), next, next + 1);
        return;
    }
}

void CQuoteRefreshQueue::DropJobsOf(HWND target)
{
    std::lock_guard lock(m_lock);
    std::erase_if(m_jobs, [target](const RefreshJob& job) { return job.target == target; });
    if (m_worker)
        m_worker->DropJobOf(target);
}

// Covers the job in work as well as the waiting ones. Lists keep their length, even where an
// instrument is gone, so each job's position stays right.
void CQuoteRefreshQueue::Renumber(const std::function<int(int)>& numberOf)
{
    const auto renumber = [&numberOf](RefreshJob& job) {
        for (std::int16_t& index : job.indexes)
            index = static_cast<std::int16_t>(numberOf(index));
    };
    std::lock_guard lock(m_lock);
    std::ranges::for_each(m_jobs, renumber);
    if (m_worker)
        renumber(m_worker->GetJob());
}

bool CQuoteRefreshQueue::IsIdle()
{
    std::lock_guard lock(m_lock);
    return std::ranges::none_of(m_jobs, CanBeServed) && !(m_worker && m_worker->IsBusy());
}

int CQuoteRefreshQueue::GetPercent()
{
    std::lock_guard lock(m_lock);
    if (!m_worker)
        return 0;
    // A renewing job may have interrupted another, which then waits at the front; its progress is
    // shown instead of the short job's.
    const bool hasPassed = m_worker->GetJob().replaceMode == RenewsItself && !m_jobs.empty();
    const RefreshJob& job = hasPassed ? m_jobs.front() : m_worker->GetJob();
    // Position 240 of 800 gives 30. A quote job starts again from 0 with its second pass, and
    // downloads and ranking lists stay at 0 because they never move the position.
    return job.indexes.empty() ? 0 : static_cast<int>(job.position * 100 / job.indexes.size());
}

void CRefreshJobDlg::DropJobOf(HWND target)
{
    // With an empty list the position is at or past the end, so the next SendBatch finds nothing
    // more to ask for.
    if (m_job.target == target)
        m_job.indexes.clear();
}

// Runs on both timers. The clock tick retries a refused request or takes a new job; the time-out
// counts against the request in work.
void CRefreshJobDlg::OnTimer(std::uintptr_t timer)
{
    if (NeedsSecondHost() ? !g_bDsConnected : !g_bHqConnected)
        m_busy = false; // the job is dropped
    if (timer == TimeOutTimer)
        RepeatOrDrop();
    else if (m_busy && m_isRefused)
        SendRequest();
    else if (!m_busy && m_queue.TakeJob(m_job))
        StartJob();
}

bool CRefreshJobDlg::NeedsSecondHost() const
{
    // A quote job in its first pass depends on the main host alone; the loss of the second host
    // doesn't end it.
    return m_busy && (m_job.secondPass || (m_job.kind >= FirstExtRankingList && m_job.kind <= LastExtRankingList));
}

void CRefreshJobDlg::StartJob()
{
    m_busy = true;
    m_isRefused = false;
    const auto& ranking = m_job.ranking;
    if (m_job.kind == RefreshFinanceXml)
        return StartDownload("cw/", "cw_cache\\", "cw" + m_job.name + ".xml");
    if (m_job.kind == RefreshNews) {
        constexpr char folder[] = "hq_cache\\";
        StartDownload("", folder, "zhb.zip");
        // Set after StartDownload, which puts a new object into m_download and would wipe it. Only
        // the info request has gone out by then.
        m_download.unpack = [=](const std::string& archive) { return UnpackHostArchive(archive, g_strUserPath + folder); };
        return;
    }
    if (m_job.kind == RefreshInstrumentXml) {
        // The first index exists because AddJob refuses an empty list. Market 1 with code 600000
        // gives sd_1_600000.xml.
        const auto* code = g_stockTable->GetCodeRecord(m_job.indexes[0]);
        if (!code)
            m_busy = false;
        else
            StartDownload("sd/", "sd_cache\\", text::Format("sd_%d_%.9s.xml", code->market, code->code));
        return;
    }
    if (m_job.kind >= FirstExtRankingList && m_job.kind <= LastExtRankingList)
        return Send(RankingTag, [&ranking] {
            return g_quoteProtocol->RequestExtRankingList(
                ranking.kind, ranking.value, ranking.a, ranking.b, ranking.texts[0], ranking.texts[1], ranking.texts[2]);
        });
    if (IsRanking(m_job.kind))
        return Send(RankingTag, [&ranking] {
            return g_quoteProtocol->RequestRankingList(
                ranking.kind, ranking.value, ranking.a, ranking.b, ranking.texts[0], ranking.texts[1], ranking.texts[2]);
        });
    SendBatch();
}

// Starts a new request with its own count of repeats, so a long download or batch job isn't
// limited as a whole. Repeats go out under the same id, and a late answer to the first try still
// counts.
void CRefreshJobDlg::Send(int tag, std::function<int()> request)
{
    MakeRequestId(&m_requestId, KindRefreshJobDlg);
    m_requestTag = static_cast<std::uint16_t>(tag);
    m_request = std::move(request);
    m_repeats = 0;
    SendRequest();
    SetTimer(TimeOutTimer, TimeOutMilliseconds);
}

void CRefreshJobDlg::SendRequest()
{
    // Must stay alive while m_request runs, as the request functions take neither id nor tag as
    // arguments.
    const auto asking = Ask({ m_requestId, m_requestTag });
    m_isRefused = !m_request();
}

void CRefreshJobDlg::RepeatOrDrop()
{
    KillTimer(TimeOutTimer);
    // The request goes out at 0, 20 and 40 seconds; the third time-out, at 60, drops the job.
    if (!m_busy || m_repeats++ == MostRepeats) {
        m_busy = false;
        return;
    }
    SendRequest();
    SetTimer(TimeOutTimer, TimeOutMilliseconds);
}

// Sends the next batch of the job in work or ends it. Of 200 instruments with 30 on the extended
// markets, the first pass asks for 80, 80 and 10; then the position returns to 0 and the second
// pass asks for the 30.
void CRefreshJobDlg::SendBatch()
{
    if (IsFlow(m_job.kind)) {
        if (!SendFlowStats())
            FinishJob();
        return;
    }
    if (!m_job.secondPass) {
        if (g_bHqConnected && SendMainQuotes())
            return;
        m_job.secondPass = true;
        m_job.position = 0;
    }
    if (!SendExtQuotes())
        FinishJob();
}

// Each gives false when no instrument is left for it.
bool CRefreshJobDlg::SendMainQuotes()
{
    std::vector<wire::ListItem> items;
    // The limit counts the instruments collected, not those looked at, so one call may step over
    // many that don't belong to this pass.
    for (; m_job.position < m_job.indexes.size() && items.size() < BatchSize; ++m_job.position) {
        const auto* code = g_stockTable->GetCodeRecord(m_job.indexes[m_job.position]);
        if (code && !IsLocalCustomCode(code) && !g_stockTable->IsDsRecord(code))
            items.push_back(ItemOf(code));
    }
    if (items.empty())
        return false;
    // The list is copied into the request: the position has already moved on, and a repeat must
    // ask for the same instruments.
    Send(BatchTag, [items] { return g_quoteProtocol->RequestQuoteList(items); });
    return true;
}

bool CRefreshJobDlg::SendExtQuotes()
{
    std::vector<wire::ExtInstrument> items;
    for (; m_job.position < m_job.indexes.size() && items.size() < BatchSize; ++m_job.position) {
        const auto* code = g_stockTable->GetCodeRecord(m_job.indexes[m_job.position]);
        if (code && g_stockTable->IsDsRecord(code))
            items.push_back(ExtInstrumentOf(code));
    }
    if (items.empty())
        return false;
    // Offline, the job is dropped, yet the result is true: false would make SendBatch finish it
    // and post its message.
    if (g_bDsConnected)
        Send(BatchTag, [items] { return g_quoteProtocol->RequestExtQuotes(items); });
    else
        m_busy = false;
    return true;
}

bool CRefreshJobDlg::SendFlowStats()
{
    std::vector<std::int16_t> due;
    for (; m_job.position < m_job.indexes.size() && due.size() < BatchSize; ++m_job.position) {
        const auto* code = g_stockTable->GetCodeRecord(m_job.indexes[m_job.position]);
        // What isn't due is stepped over for good, so a job with nothing due finishes at once
        // without a request.
        if (code && code->market <= Shanghai && IsFlowDue(m_job.kind, *code))
            due.push_back(m_job.indexes[m_job.position]);
    }
    // A host without order-flow statistics isn't asked at all.
    if (due.empty() || !g_HostOptions.secondCodeSet)
        return false;
    const FlowBatch batch = m_job.kind == RefreshFlowHeaders ? BatchOfHeaders
        : m_job.kind == RefreshFlowRecords                   ? BatchOfRecords
                                                             : BatchOfHistory;
    Send(BatchTag, [due, batch] { return g_quoteProtocol->RequestBatchCodeData(due, batch); });
    return true;
}

LRESULT CRefreshJobDlg::OnQuoteReply(WPARAM channel, LPARAM)
{
    const auto& header = g_replies[channel].header;
    const int tag = header.routingTag;
    const bool isMine = tag == BatchTag || (channel == 0 && (tag == InfoTag || tag == ChunkTag)) || tag == RankingTag;
    if (!m_busy || header.requestId != m_requestId || !isMine)
        return 0;
    // Stopped before the reply is handled, since the handlers below may send the next request and
    // start this timer anew.
    KillTimer(TimeOutTimer);
    if (tag == InfoTag)
        OnDownloadStep(m_download.OnInfo());
    else if (tag == ChunkTag)
        OnDownloadStep(m_download.OnChunk());
    else if (tag == RankingTag)
        OnRankingList(channel);
    else
        OnBatch(channel);
    return 0;
}

void CRefreshJobDlg::OnBatch(WPARAM channel)
{
    if (IsFlow(m_job.kind))
        g_quoteProtocol->DecodeBatchCodeData(g_replies[0].header.typeCode);
    else if (channel == 1) {
        std::array<wire::ExtInstrument, BatchSize> decoded;
        g_quoteProtocol->DecodeExtQuotes(decoded);
    } else {
        std::array<DeliveredListQuote, BatchSize> decoded;
        g_quoteProtocol->DecodeQuoteList(decoded);
    }
    // Only after decoding, because the kind of the job that asked selects the decoder. The
    // exchange may put another job into m_job, and SendBatch then works on that one.
    m_queue.LetPass(m_job);
    SendBatch();
}

void CRefreshJobDlg::StartDownload(std::string_view remoteFolder, std::string_view localFolder, std::string_view file)
{
    const auto path = files::SafePath(g_strUserPath + std::string(localFolder), file);
    // No usable path means no download, but the window still gets its message.
    if (path.empty())
        return FinishJob();
    files::CreateFolder(g_strUserPath + std::string(localFolder));
    m_download = CHostFileDownload(std::string(remoteFolder) + std::string(file), path);
    Send(InfoTag, [this] { return m_download.RequestInfo(); });
}

void CRefreshJobDlg::OnDownloadStep(CHostFileDownload::Step step)
{
    if (step == CHostFileDownload::Step::More)
        Send(ChunkTag, [this] { return m_download.RequestChunk(); });
    else
        FinishJob(); // also when the old file had to stay
}

void CRefreshJobDlg::OnRankingList(WPARAM channel)
{
    // The slot is filled before FinishJob posts, so the receiver finds the new titles there.
    auto& list = GetRankingList(m_job.kind);
    list.count = channel == 0 ? g_quoteProtocol->DecodeRankingList(list.titles, &list.value)
                              : g_quoteProtocol->DecodeExtRankingList(list.titles, &list.value);
    FinishJob();
}

void CRefreshJobDlg::FinishJob()
{
    // The next clock tick can now take another job.
    m_busy = false;
    LinkWindows().Post(m_job.target, m_job.message, m_job.wParam, m_job.lParam);
}
