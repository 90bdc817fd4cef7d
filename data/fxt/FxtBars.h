#pragma once

// The K-line chart's bars: from files or the quote host, page by page, adjusted, and kept current by quotes. Each operation returns
// what has changed; the chart does the rest.

#include "data/fxt/BarText.h"
#include "data/fxt/FxtSeries.h"
#include "data/fxt/KlineBars.h"
#include "data/pages/unit/LostReplies.h"
#include "data/pages/unit/Unit.h"

#include <span>

// Which request of the chart a reply answers. Pages of bars have numbers up to FirstOverlayReply, the days of overlaid instruments those
// from there on.
enum FxtReply : int {
    FirstFxtReply = 100,
    ReplyOfQuote = 103,
    ReplyOfExtQuote = 105,
    ReplyOfStatistics = 109,
    ReplyOfDays = 110,
    FirstOverlayReply = 220
};

// What has become of the bars.
struct BarChange
{
    enum What { Nothing, UnderWay, Done } what = Nothing;
    int held = 0;           // bars before; 0: these are others
    int added = 0;          // in front of them after a page, behind them after a quote; below 0: there are fewer
    bool keepsView = false; // older ones came for the averages, and nobody has asked to see them
};

class CFxtBars
{
public:
    explicit CFxtBars(const CUnit& unit) : m_unit(unit) {}
    CFxtBars(const CFxtBars&) = delete;
    CFxtBars& operator=(const CFxtBars&) = delete;

    // Loading
    BarChange BeginInstrument();
    void SetPeriod(int period) { m_main->period = period; }
    BarChange Restart(); // after that
    BarChange Forget();  // they are to be loaded anew
    enum Reason { ToShow, ForAverages, Again /* the reply was lost */ };
    BarChange Load(Reason reason); // all that the files have, or the host's next older page
    BarChange TakePage();          // the host's reply
    bool IsAwaited(int reply) const;
    bool IsReplyLost();                              // with each 5-second timer; true once, then it is awaited no more
    BarChange ShowBars(std::vector<DayRecord> bars); // made-up ones, in place of any others
    void SetStyle(int style) { m_style = style; }    // 1 rises and falls, 2 crosses and circles
    void Rebuild();                                  // after another style or way of adjusting prices
    // The days by which bars of long periods are adjusted come block by block, each after the one before.
    void RequestDays() const;
    void TakeDays();

    // Quotes
    void ReadQuote();
    void TakeQuoteReply(int reply);
    bool MissesBars();                          // that only the host or the files have; tells so once
    BarChange Follow(bool force);               // the newest bar follows the quote, or new ones begin
    void FillOverlay(FxtSeries& overlay) const; // another instrument's bars, one below each of these

    // What is there
    const FxtSeriesPtr& GetSeries() const { return m_main; }
    const std::vector<DayRecord>& GetBars() const { return m_main->bars; }
    const DayRecord& GetBar(int bar) const { return m_main->bars[static_cast<size_t>(bar)]; }
    int GetCount() const { return static_cast<int>(m_main->bars.size()); }
    std::span<const CalcBarRecord> GetEngineBars() const { return m_engineBars; } // for formulas
    std::span<const DayRecord> GetTradedBars() const;                             // without adjustment
    RecalledBar GetTradedDay(const DayRecord& shown) const;                       // with the close before it
    const QuoteRecord& GetQuote() const { return m_quote; }
    int GetPeriod() const { return m_main->period; }
    bool IsMinutePeriod() const { return ::IsMinutePeriod(GetPeriod()); }
    int GetStyle() const { return m_style; }
    int GetTradingDate() const; // the day that the quote belongs to
    bool IsReady() const { return m_isReady; }
    bool IsAwaiting() const { return m_isAwaiting; }
    bool HasAll() const { return m_hasAll; } // there are no older ones
    bool IsLocalData() const;
    bool IsLocalLoaded() const { return m_isLocalLoaded; }
    bool IsFuture() const;
    bool IsHongKongShare() const;

    // One bar in words (FxtBarTexts.cpp)
    bool FormatBarValues(int bar, BarTextRecord& texts) const; // false without bars
    std::string FormatBarTime(const DayRecord& bar, bool isLong) const;

private:
    friend class CTestChart;

    void ReadLocalBars();
    void RequestPage();
    void AddPage(std::span<const DayRecord> page);
    void CutEmptyBars();
    BarChange FinishLoad(int held);

    struct Totals
    {
        double volume = 0, amount = 0;
    };

    int GetElapsedBars() const;
    int CountTodaysBars() const;
    bool CanFollow() const;       // the quote is of the bars' day; else they stay as they were loaded
    bool EndsBeforeToday() const; // as it does until the day's first trade
    void FindApart();             // once after a load and on each day
    bool BeginMinuteBars();       // that have begun since the last quote; false: this one belongs to none
    bool BeginDayBar();           // with the first trade of a day, week or longer period; false: there is none yet
    void BeginBar(const DayRecord& bar);
    void FollowQuote(DayRecord& bar) const;
    void FollowPrices(DayRecord& bar) const; // also of the adjusted bar that shows
    Totals GetTotals() const;                // what was traded today, in the unit of the bars

    double GetLastPrice(const DayRecord& bar) const; // its settlement, or its close
    // What the change of a bar counts from, of one that isn't merged with others; 0: nobody knows. Before the first one is null.
    double GetBasePrice(const DayRecord* before, const DayRecord& bar, int adjustType) const;
    std::string FormatBarVolume(const DayRecord& bar) const;

    const CUnit& m_unit;
    const FxtSeriesPtr m_main = std::make_shared<FxtSeries>(); // as they show
    std::vector<DayRecord> m_rawBars;                          // as they came, without adjustment
    std::vector<CalcBarRecord> m_engineBars;
    QuoteRecord m_quote {};
    DsQuoteExtraRecord m_quoteExtra {};
    int m_style = 0;

    bool m_isReady = false;
    bool m_isAwaiting = false;
    bool m_hasAll = false;
    bool m_isLocalLoaded = false;
    bool m_lacksDays = false;   // the local files do, since the last start of an instrument or period
    bool m_isMovedAway = false; // backward adjustment has moved the newest prices away from those of quotes
    bool m_isQuoteNew = false;  // the quote that was asked for with the bars has come, and none of them has taken it
    bool m_keepsView = false;   // the page that is awaited
    int m_awaitedPage = 0;      // its number
    CLostReplies m_lostReplies;

    int m_trailingGap = 0; // empty bars left out: the next request starts so many further back

    // The newest bar takes its prices from each quote, and its volume and amount are those of the quote less "apart". All of this begins
    // anew with each load, but goes on where only older bars come.
    struct
    {
        int seenBars = 0; // of minutes: how many had begun today at the last quote
        int day = 0;      // that "apart" is of; 0: not known yet
        Totals apart;     // what the quote counts today that the bar doesn't hold; below 0 where it holds earlier days, too
    } m_running;
};
