#pragma once

// Fills the local history from the quote hosts: a chain of requests, each sent from the reply to the one before. The index
// whose file tells how far the history reaches comes last in every pass, so a download that breaks off is simply run again.

#include "data/pages/unit/LostWindowReplies.h"
#include "data/store/table/StockTable.h"
#include "platform/ui/Wnd.h"

#include <array>
#include <deque>
#include <functional>

struct F10CategoryEntry;

enum DownloadItem { DayBars, MinuteBars, IntradayData, BasicTexts, ExtendedDayBars, DownloadItemCount };

struct DownloadOrder
{
    struct Item
    {
        IndexList instruments; // empty: not wanted
        bool isEverything = false;
        int from = 0; // yyyymmdd
        int to = 0;
    };
    std::array<Item, DownloadItemCount> items;
    bool wantsStatistics = false; // of the days of the day bars
    int textSource = 0;
};

// A window that never shows, for its replies and its timer.
class CHistoryDownload : public CWnd
{
public:
    struct Progress
    {
        DownloadItem item = DayBars;
        std::string text;
        int done = 0;
        int count = 1;
    };
    std::function<void(const Progress&)> onProgress;
    std::function<void(bool isComplete)> onEnd; // not after Stop

    ~CHistoryDownload() override { Stop(); }
    void Start(const DownloadOrder& order);
    void Stop();
    bool IsRunning() const { return m_isRunning; }

    DECLARE_MESSAGE_MAP()

private:
    enum class Sent { Refused, Yes, NotNeeded };
    struct Step
    {
        Progress progress; // without a text the last one stays
        int tag = 0;
        std::function<Sent()> request; // none: work on this machine
        std::function<bool()> finish;  // false ends the download
    };
    using Steps = std::vector<Step>;
    struct StatisticsPass;

    void DoNext(Steps steps); // before all that wait
    void Plan(std::function<Steps()> stage);
    void PlanBars(DownloadItem item);
    void PlanStatistics(int market);

    Steps FetchQuotes() const;
    Steps ConvertQuotes();
    Steps FetchBars(DownloadItem item, int from, int to) const;
    static Step FetchFile(DownloadItem item, int index, int from, int to, const Progress& progress);
    Steps FetchStatistics(const std::shared_ptr<StatisticsPass>& pass);
    Step FetchStatisticsChunk(const std::shared_ptr<StatisticsPass>& pass, size_t day);
    bool TakeStatisticsChunk(const std::shared_ptr<StatisticsPass>& pass, size_t day);
    Steps FetchIntradayData() const;
    Steps FindTexts();
    Steps FetchTexts(int index, const Progress& progress);
    Steps FetchTextsOneByOne(int index, const Progress& progress);
    Step FetchText(
        int index, int category, const F10CategoryEntry& rest, const std::shared_ptr<std::string>& texts, const Progress& progress);

    void GoOn();
    void FinishStep();
    void End(bool isComplete);
    void Report(const Progress& progress);
    LRESULT OnQuoteReply(WPARAM channel, LPARAM);
    LRESULT OnGoOn(WPARAM, LPARAM);
    void OnTimer(std::uintptr_t timer);

    DownloadOrder m_order;
    std::deque<Step> m_steps;
    std::uint16_t m_requestId = 0;
    CLostWindowReplies m_lostReplies;
    std::uint64_t m_steppedAt = 0;
    std::uint64_t m_reportedAt = 0;
    bool m_isRunning = false;
    bool m_awaitsReply = false;
    bool m_isInStep = false; // a step may show a message, and timers run behind that
};
