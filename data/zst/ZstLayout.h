#pragma once

// Where everything lies in the intraday chart: its areas, the trading minutes across, prices and volumes upwards. Pixels
// count from the unit's own corner. No window is needed for any of it.

#include "data/store/table/TradingTime.h"
#include "data/zst/ZstMinutes.h"
#include "platform/base/Geometry.h"

#include <vector>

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

    // Up and down
    double PriceToPoint(double price) const; // between pixels, for curves
    int PriceToY(double price) const { return static_cast<int>(PriceToPoint(price)); }
    double YToPrice(int y) const;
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
    int RecordToX(int record, int day = -1) const; // day -1: the newest
    int MinuteToX(int minuteOfDay, int day = -1) const;
    int XToMinute(double x) const; // of the day, where the minute begins
    using Place = ZstPlace;
    Place XToPlace(double x) const;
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
    double m_axisHalfRange = 0, m_drawHalfRange = 1;
    double m_volumeMax = 1, m_drawVolumeMax = 1;
    double m_oiMax = 1, m_oiMin = 0;
    double m_lowerMax = 0.01, m_lowerMin = -0.01;
    double m_breadthScale = 1;
    int m_forceMax = 4;

private:
    int Bands(int height, int perBand, int most, int mostDense) const;
};
