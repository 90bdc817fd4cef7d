#pragma once

// Windows that need data of a whole list of instruments hand a job to the one queue of the program. A worker takes the
// jobs one after the other, cuts them into requests, stores the replies and posts the job's message when all is there.

#include "data/quote/HostFileDownload.h"
#include "data/quote/QuoteProtocol.h"
#include "platform/ui/Wnd.h"

#include <deque>
#include <mutex>

enum RefreshKind : int {
    RefreshQuotes = 0,
    RefreshFlowHistory = 1, // of those that lack it
    RefreshFlowHeaders = 2,
    RefreshFlowRecords = 3,
    RefreshNews = 4, // with all else that comes in the host's file of them
    RefreshFinanceXml = 5,
    RefreshInstrumentXml = 6,
    FirstRankingList = 7, // to 10 from the main host
    FirstExtRankingList = 11,
    LastExtRankingList = 12,
};

// What a new job does with those that wait, and what later ones do with it.
enum ReplaceMode {
    WaitsItsTurn,
    GivesWay,        // to any later job, but for one that renews itself: that comes again and again
    ReplacesItsKind, // it takes the place of waiting jobs of its kind
    GoesAhead,       // of jobs that nobody waits for: the user can do nothing else until it is done
    RenewsItself,    // it takes the turn of the one that waits for the same window
};

// These report that a refresh is done that the store's checks have asked for.
enum RefreshMessage : std::uint32_t { WM_QUOTES_REFRESHED = 4075, WM_HEADERS_REFRESHED = 4078, WM_STATISTICS_REFRESHED = 4079 };

// What a ranking-list request asks for.
struct RankingParameters
{
    int kind = 0;
    int value = 0;
    int a = 0;
    int b = 0;
    std::string texts[3]; // code and two dates; at most 10 characters
};

struct RefreshJob
{
    HWND target = 0; // gets the message when the job is done
    std::uint32_t message = 0;
    WPARAM wParam = 0;
    LPARAM lParam = 0;
    int kind = RefreshQuotes;
    std::string name;
    std::vector<std::int16_t> indexes;
    RankingParameters ranking;
    ReplaceMode replaceMode = WaitsItsTurn;
    size_t position = 0;     // the first instrument that hasn't been asked for
    bool secondPass = false; // the extended markets of a quote job
};

class CRefreshJobDlg;

class CQuoteRefreshQueue
{
public:
    static constexpr size_t MostPending = 10;

    CQuoteRefreshQueue();
    ~CQuoteRefreshQueue();

    int CreateWorker(CWnd* parent);

    // 1 when queued; 0 without instruments, with ten jobs pending, offline, or where the right is missing.
    int AddJob(HWND target, std::uint32_t message, WPARAM wParam, LPARAM lParam, int kind, std::span<const std::int16_t> indexes,
        ReplaceMode replaceMode = WaitsItsTurn, std::string_view name = {}, const RankingParameters* ranking = nullptr);
    int TakeJob(RefreshJob& job);     // the oldest that a host can serve
    void LetPass(RefreshJob& inWork); // in exchange for it, if a more urgent one waits
    void DropJobsOf(HWND target);
    void Renumber(const std::function<int(int before)>& numberOf); // the instruments of all jobs; -1: it is gone
    bool IsIdle();                                                 // nothing is under way, nor can be
    int GetPercent();                                              // of the job in work

private:
    std::mutex m_lock;
    std::deque<RefreshJob> m_jobs;
    std::unique_ptr<CRefreshJobDlg> m_worker;
};

// The titles of the last reply of each ranking kind.
struct RankingList
{
    int count = 0;
    int value = 0;
    std::vector<TitleRecord> titles = std::vector<TitleRecord>(80);
};
RankingList& GetRankingList(int kind); // 7 to 12

// The worker: a window that never shows, for its timers and replies.
class CRefreshJobDlg : public CWnd
{
public:
    static constexpr int ClockTimer = 7;
    static constexpr int TimeOutTimer = 8;
    static constexpr int ClockMilliseconds = 100;
    static constexpr int TimeOutMilliseconds = 20000; // after a request
    static constexpr int MostRepeats = 2;             // of a request without a reply; then the job is dropped

    explicit CRefreshJobDlg(CQuoteRefreshQueue& queue) : m_queue(queue) {}

    void OnTimer(std::uintptr_t timer);
    LRESULT OnQuoteReply(WPARAM channel, LPARAM);
    void DropJobOf(HWND target); // it ends with the reply that is on its way
    RefreshJob& GetJob() { return m_job; }
    bool IsBusy() const { return m_busy; }

    DECLARE_MESSAGE_MAP()

private:
    void StartJob();
    void SendBatch();
    bool SendMainQuotes();
    bool SendExtQuotes();
    bool SendFlowStats();
    void StartDownload(std::string_view remoteFolder, std::string_view localFolder, std::string_view file);
    void OnDownloadStep(CHostFileDownload::Step step);
    void OnBatch(WPARAM channel);
    void OnRankingList(WPARAM channel);
    void Send(int tag, std::function<int()> request);
    void SendRequest();
    bool NeedsSecondHost() const; // for the job in work
    void RepeatOrDrop();
    void FinishJob();

    CQuoteRefreshQueue& m_queue;
    RefreshJob m_job;
    bool m_busy = false;
    bool m_isRefused = false; // the link had too many requests under way: the next tick asks again
    std::uint16_t m_requestId = 0;
    std::uint16_t m_requestTag = 0;
    std::function<int()> m_request; // the last one, should it be lost
    int m_repeats = 0;
    CHostFileDownload m_download;
};
