#pragma once

// Where everything lies in the intraday chart: its areas, the trading minutes across, prices and volumes upwards, and how far the
// axes reach. Pixels count from the unit's own corner. No window is needed for any of it.

#include "data/store/table/TradingTime.h"
#include "data/zst/ZstMinutes.h"
#include "platform/base/Geometry.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

class CZstIndicator;

constexpr int ZstTitleHeight = 20;
constexpr int ZstTimeHeight = 18;
constexpr int AuctionWidth = 90;

class CZstLayout
{
public:
    // The trading minutes across: those of all sessions, or of the current one alone; for several days, side by side.
    void SetSessions(const SessionTable& table, int onlySession, int extraDays);
    void SetAreas(const CRect& unit, int style, bool hasAuction); // after the sessions
    void SetYAxisMode(int mode);
    bool HasRoom(int style) const;

    // How far the axes reach, in this order, whenever the minutes have changed
    void Forget(); // another instrument comes
    void ScalePrices(const CUnit& unit, const CZstMinutes& minutes);
    void ScaleAverages(const CUnit& unit, const CZstMinutes& minutes);
    void ScaleIndicators(CZstIndicator& pane, CZstIndicator* overPrices); // null: none
    void ScalePanes(const CUnit& unit, const CZstMinutes& minutes);

    // Up and down
    double PriceToPoint(double price) const; // between pixels, for curves
    int PriceToY(double price) const { return static_cast<int>(PriceToPoint(price)); }
    double YToPrice(int y) const;
    double OverlayToPrice(int number, float price) const; // by its change against its own previous close, or as it is
    int BreadthToY(double value) const;
    int VolumeToY(double value, bool isVolume = true) const; // else open interest
    int LowerToY(double value) const;
    int ForceToY(double value) const;
    int ForceDiffToY(double value) const;

    // Across. Slot s is the right edge of the s-th minute shown, from 1 on.
    int SlotToX(int slot) const
    {
        return m_chartLeft + static_cast<int>(static_cast<std::int64_t>(m_chartRight - m_chartLeft) * slot / m_slotCount);
    }
    int GetSlotsShown(const CZstMinutes& minutes) const;
    int RecordToX(int record, int day = -1) const; // day -1: the newest
    int MinuteToX(int minuteOfDay, int day = -1) const;
    int XToMinute(double x) const; // of the day, where the minute begins
    ZstPlace XToPlace(double x) const;
    int RecordToMinute(int record) const;     // where it begins
    int RecordToLastMinute(int record) const; // of its last trades: a session's last record also holds those of the close
    bool IsInChart(CPoint at) const { return at.x >= m_chartLeft && at.x < m_chartRight && at.y >= m_priceTop && at.y < m_chartBottom; }

    struct TimeMark
    {
        int slot;
        int minute; // of the day; the first of a session where one begins
        bool hasLabel;
        bool isBoundary; // between two sessions or days: a solid line
        int day;
    };
    std::vector<TimeMark> GetTimeMarks(bool isSmall) const;

    CRect m_rcDraw;
    int m_priceTop = 0, m_priceMid = 0, m_priceBottom = 0, m_volumeBottom = 0, m_lowerTop = 0, m_chartBottom = 0;
    int m_axisLeft = 0, m_chartLeft = 0, m_chartRight = 0;
    int m_gridPriceLines = 1, m_gridVolumeLines = 1, m_gridLowerLines = 1; // bands: of each half, of the volumes, of the lower pane
    int m_yAxisLeft = 55, m_yAxisRight = 50;
    double m_pxPerMinute = 1;

    SessionTable m_wholeDay {};
    std::vector<Session> m_sessions; // as far as shown
    int m_minutesPerDay = 1;         // in those
    int m_firstRecord = 0;           // above 0 where only a later session is shown
    int m_extraDays = 0;             // shown before the newest
    int m_slotCount = 1;
    bool m_isFlipped = false;

    // Scales
    double m_axisCentre = 0;
    double m_percentBase = 0; // changes count from here
    int m_axisDecimals = 2;
    double m_axisHalfRange = 0, m_drawHalfRange = 1;
    double m_volumeMax = 1, m_drawVolumeMax = 1;
    double m_oiMax = 1, m_oiMin = 0;
    bool m_avgLineInRange = false;
    std::array<float, ZstOverlays> m_overlayBases {}; // their previous closes; 0: nothing to draw
    bool m_absoluteOverlay = false;                   // so close to the chart's prices that they stand as they are
    bool m_hasSpreadBand = false;                     // around the future that this one is traded against
    double m_priceIndicatorUpper = 1, m_priceIndicatorLower = -1;
    double m_breadthScale = 1;

    // Of the pane below
    double m_lowerMax = 0.01, m_lowerMin = -0.01;
    bool m_hasRatio = false; // not all of them are 0
    int m_forceMax = 4;
    double m_flowMax = 0, m_flowMin = 0;
    double m_paneIndicatorMax = 1, m_paneIndicatorMin = -1;

private:
    int m_mostPriceLines = 1; // that have room for a label each
    double m_priceReach = 1;  // how far the drawn prices lie from the centre

    int Bands(int height, int perBand, int most, int mostDense) const;
    void PlacePriceLines();

    // Scales (ZstLayoutScales.cpp)
    struct Extremes;
    static void TakeMinutes(Extremes& all, const CZstMinutes& minutes, const ZstDay& day, int count);
    static Extremes FindExtremes(const CUnit& unit, const CZstMinutes& minutes);
    void UpdateReferencePrice(const CUnit& unit, const CZstMinutes& minutes);
    void Reach(double price) { m_axisHalfRange = std::max(m_axisHalfRange, std::abs(price - m_axisCentre)); }
    float FindOverlayBase(const CUnit& unit, const CZstMinutes& minutes, const ZstOverlay& overlay) const;
    bool AreOverlaysSimilar() const;
    void ReachOverlays(const CUnit& unit, const CZstMinutes& minutes);
    void ScaleLowerPane(const CUnit& unit, const CZstMinutes& minutes);
    void ScaleFlowPanes(const CUnit& unit, const CZstMinutes& minutes);
};
