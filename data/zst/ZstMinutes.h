#pragma once

// What an intraday chart shows, wherever that lies on the screen: the minutes of the day, earlier days, other instruments on the
// same minutes, the records of the pane below, and the quote. The host or the cache has them; quotes keep the newest minute up to
// date.

#include "data/pages/ChartStates.h"
#include "data/pages/unit/LostReplies.h"
#include "data/pages/unit/Unit.h"
#include "data/quote/ReplyRecords.h"
#include "data/zst/ZstPanes.h"
#include "modules/api/IsGiven.h"

#include <array>
#include <bitset>
#include <memory>
#include <optional>
#include <span>
#include <vector>

constexpr int ZstDayRoom = 1500; // minutes of a day
constexpr int ZstOverlays = 3;
constexpr int ZstMostDays = 9; // before the newest
using ZstDay = std::array<ZstMinuteRecord, ZstDayRoom>;

struct ZstEarlierDay
{
    int date = 0;
    float prevClose = 0; // 0: its minutes haven't come
    std::unique_ptr<ZstDay> minutes;
    bool isAwaited = false;
    AdjustedPrices adjusted; // that its prices have been brought to
};

struct ZstOverlay
{
    CodeRecord* code = nullptr;
    QuoteRecord quote {};
    std::unique_ptr<ZstDay> received; // in its own trading hours
    std::unique_ptr<ZstDay> aligned;  // in those of the chart
    int pastDay = 0;                  // of which the received minutes are; 0: the running one
    bool isAwaited = false;
    bool HasPrices() const { return code && aligned && IsGiven((*aligned)[0].price); }
};

struct ZstPlace
{
    int day;    // 0: the oldest shown; the number of earlier days: the newest
    int record; // of that day
};

class CZstMinutes
{
public:
    explicit CZstMinutes(const CUnit& unit);

    // From the host. True: there is something new to show.
    void Forget(); // another instrument comes
    void Load(bool sendRequests, int extraDays);
    bool TakeReply(int number);
    bool Follow();     // a quote or a new minute
    bool AskAgain();   // every five seconds: for what got lost, and for the newest minute of the pane
    bool IsLoadLost(); // the day itself never came: load anew
    void ChangePane(); // its records are others
    void RequestPane(int pane);

    void ShowMade(std::span<const ZstMinuteRecord> today, float prevClose, std::vector<ZstEarlierDay> earlier = {}); // without a host

    // What there is
    bool IsLoading() const { return !m_dataReady && m_unit.Code && !IsOffline(); }
    int GetDayDate(int day) const;                          // 0: the oldest shown
    const ZstMinuteRecord* GetRecord(ZstPlace place) const; // null where there is none
    float GetPrevClose(int day) const;
    double GetShownPrice(int day, double price) const; // at which something was traded on that day
    int GetMinutesShown(int day = -1) const;           // scales, lines and the cursor run over these; day -1: the newest
    std::vector<const CodeRecord*> GetOverlays() const;
    const CodeRecord* GetOverlayCode(int i) const
    {
        return i >= 0 && i < m_overlayCount ? m_overlays[static_cast<size_t>(i)].code : nullptr;
    }
    void RepairAverages();
    double GetLeastPart() const; // of the close before: so far from it the day reaches at least, however quiet it is

    // A replay hides all that comes after a minute, while quotes go on filling the day. Null ends it.
    void ShowUpTo(std::optional<int> position);
    bool IsYetToCome(ZstPlace place) const { return m_replayOn && !GetRecord(place); }

    // What kinds of figures the instrument has
    bool IsOpenFund() const; // it has one value a day, and no minutes
    bool HasIopv() const { return m_unit.IsCheapListedFund; }
    bool HasOpenInterest() const;
    bool IsVolumeShown() const;
    bool IsAverageShown() const;
    bool ShowsAuction() const { return m_unit.Style == AuctionPane && !m_unit.IsExtended && m_extraDays == 0; }
    bool CountsMoney() const { return m_unit.IsIndex || m_unit.IsFhMarket; } // where others count what was traded
    double GetVolumeUnit() const;                                            // of the minutes
    bool TakesOverlays() const { return !m_unit.IsDsFuturesClass; }          // currencies, funds and foreign indexes don't

    // Read by the rest of the chart, written here
    QuoteRecord m_quote {};
    DsQuoteExtraRecord m_quoteExtra {};
    ZstDay m_today {};                                 // or the past day that is shown
    int m_minuteCount = 0;                             // loaded
    int m_extraDays = 0;                               // before it
    std::array<ZstEarlierDay, ZstMostDays + 1> m_days; // 0: the oldest
    std::array<ZstOverlay, ZstOverlays> m_overlays;
    int m_overlayCount = 0;
    int m_replayPos = 0; // the last minute shown of the newest day; 0 and below: the replay is in an earlier one
    bool m_replayOn = false;
    bool m_dataReady = false;
    bool m_dayClosed = false;
    bool m_isBreadthIndex = false;             // its minutes count rising and falling issues
    std::array<float, ZstDayRoom> m_ratios {}; // of the pane of ratios
    int m_ratioCount = 0;
    std::vector<ZstAuctionRecord> m_auction;
    std::vector<ZstFlowRecord> m_flow;
    std::vector<FlowStatRecord> m_paneRecs;

private:
    // Which request a reply answers. Requests for the pane below the volumes carry the number of the pane.
    enum Reply : int {
        ReplyMinutes = 0,
        ReplyQuote = 13,
        ReplyOverlay = 30,
        ReplyPastOverlay = 35,
        ReplyExtOverlay = 40,
        ReplyOverlayQuote = 45,
        ReplyEarlierDay = 50,
        ReplyTradingDates = 60,
        ReplyEnd = 100,
    };

    void ReadQuote();
    bool IsOffline() const;
    int GetElapsedMinutes();
    int GetWholeDay() const; // minutes

    // The day
    void LoadData(bool decodeReply, bool sendRequests);
    int LoadToday(bool decodeReply, bool sendRequests, bool& hasData);
    int LoadPastDay(bool decodeReply, bool sendRequests, bool& hasData);
    void RequestMissedMinutes();
    void AskForQuote(const CodeRecord* code, int reply);
    void RequestSeries();
    void KeepMinutes();
    int GetPaneMinute();
    bool IsPaneDue();
    void DecodePane(int pane);
    void FillGaps();
    float GetFirstIopv() const;
    static constexpr std::uint32_t IndexVolumeUnit = 100; // charts count an index's money in units of 10,000, hosts in units of 100
    void RepairVolumes(std::span<ZstMinuteRecord> minutes) const;
    void CalcVolumeRatio();
    void RecalcAverageLine(std::span<ZstMinuteRecord> minutes, float prevClose) const;
    void UpdateCurrentMinute();
    float GetLiveAverage(int last);

    // Overlays and earlier days (ZstMinutesDays.cpp)
    std::vector<CodeRecord*> ChooseOverlayCodes() const;
    void UpdateOverlays();
    void LoadOverlays(bool sendRequests);
    static int GetOverlayDate(const ZstOverlay& overlay);
    bool HasBegunNextDay(const ZstOverlay& overlay);
    int FindPastDayOf(const ZstOverlay& overlay);
    void AlignOverlayMinutes(ZstOverlay& overlay);
    void ReadOverlayQuotes();
    void FollowOverlays();
    void CalcArbitrageSeries();
    void LoadEarlierDays(bool sendRequests, bool areDatesAsked = false);
    void AskAgainForOthers();
    bool LacksEarlierDates() const { return m_extraDays > 0 && m_days[0].date == 0; } // an extended market's date comes with its quote
    void NormaliseDay(ZstEarlierDay& day) const;

    const CUnit& m_unit;
    bool m_isBreadthKnown = false; // the host has told an index's; before the first trade that is none yet
    bool m_isAsked = false;        // for the minutes
    CLostReplies m_lostReplies;
    CLostReplies m_lostOthers; // earlier days, overlays and panes
    std::bitset<WithdrawnPane + 1> m_awaitedPanes;
    bool m_isCacheStale = false; // quotes have changed the minutes since the cache got them
    double m_lastVolume = 0;     // of the day when the current minute began
    int m_lastTimerSlot = -1;
    int m_paneMinute = -1; // that the lower pane's data reach to
    int m_lastForcedRefresh = -1;
};
