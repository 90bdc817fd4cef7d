/*
 * Turns minutes, prices and volumes of the intraday chart into pixels and back. SetSessions fixes
 * how many minute slots stand side by side; SetAreas then cuts the unit into its areas and shares
 * the width among those slots. The conversions read these fields and the scales, so they hold only
 * once both are set. Days count from the oldest here: 0 is the earliest one shown and m_extraDays
 * the newest.
 */
#include "data/zst/ZstLayout.h"

#include "data/controls/PriceLines.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/SessionMinute.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr int lowestUnit = 58;
constexpr int narrowestChart = 20;
constexpr int paneTitle = 20;
constexpr int lowestWithTimes = 140; // of the cells of a page
constexpr int halfHour = 30;

// An empty scale gives 0 instead of a division by zero, whose result could not be turned into a
// pixel.
double Share(double part, double whole) { return std::abs(whole) < 1e-12 ? 0 : part / whole; }

} // namespace

void CZstLayout::SetYAxisMode(int mode)
{
    constexpr int left = 55, right = 50;
    m_yAxisLeft = mode == 1 || mode == 3 ? 0 : left;
    m_yAxisRight = mode == 2 || mode == 3 ? 0 : right;
}

bool CZstLayout::HasRoom(int style) const
{
    // The left axis takes no room in a small chart, so it isn't asked for there.
    const int axes = (IsSmallChart(style) ? 0 : m_yAxisLeft) + m_yAxisRight;
    return m_rcDraw.Height() >= lowestUnit && m_rcDraw.Width() >= axes + narrowestChart;
}

void CZstLayout::SetSessions(const SessionTable& table, int onlySession, int extraDays)
{
    m_wholeDay = table;
    m_sessions.clear();
    m_firstRecord = 0;
    const int count = CountSessions(table);
    for (int i = 0; i < count; ++i) {
        const Session& session = table.sessions[i];
        if (onlySession < 0 || onlySession == i)
            m_sessions.push_back(session);
        else if (i < onlySession)
            m_firstRecord += session.close - session.open;
    }
    // No sessions, or a number past the last one: the first entry stands in, as RecordToMinute
    // needs m_sessions to hold something.
    if (m_sessions.empty()) {
        m_firstRecord = 0;
        m_sessions.push_back(table.sessions[0]);
    }
    m_minutesPerDay = 0;
    for (const Session& session : m_sessions)
        m_minutesPerDay += session.close - session.open;
    // XToPlace divides by this.
    m_minutesPerDay = std::max(m_minutesPerDay, 1);
    m_extraDays = std::max(extraDays, 0);
    m_slotCount = m_minutesPerDay * (m_extraDays + 1);
}

int CZstLayout::Bands(int height, int perBand, int most, int mostDense) const
{
    // A height of 200 at 32 a band gives 6. There is one band even where no height is left.
    return std::clamp(height / perBand, 1, g_settings.denseAxis ? mostDense : most);
}

void CZstLayout::SetAreas(const CRect& unit, int style, bool hasAuction)
{
    m_rcDraw = unit;
    m_priceTop = ZstTitleHeight;
    const bool isPinned = style > ZST_CELL;
    m_axisLeft = m_chartLeft = isPinned ? 0 : m_yAxisLeft;
    m_chartRight = std::max(unit.right - m_yAxisRight, m_chartLeft);
    const int below = isPinned ? 10 : style == ZST_CELL && unit.Height() < lowestWithTimes ? 0 : ZstTimeHeight;
    m_chartBottom = std::max(unit.bottom - below, m_priceTop);
    // The auction takes its strip from the chart's left side; m_axisLeft stays where the axis
    // ends.
    if (hasAuction)
        m_chartLeft = std::min(m_chartLeft + AuctionWidth, m_chartRight);

    // Labels in a large font of the user's must not lie over each other, nor the lower pane's title over its lines.
    const int font = g_settings.fonts[1].height, label = font < 0 ? -font * 5 / 4 : font;
    const int height = m_chartBottom - m_priceTop;
    // Of a height of 400, prices get 200, volumes 100 and the lower pane 100, less its title.
    // Where the title doesn't fit, it takes no room, so the pane never starts below its end.
    if (HasLowerPane(style)) {
        m_priceBottom = m_priceTop + height / 2;
        m_volumeBottom = m_priceBottom + height / 4;
        const int title = std::max(paneTitle, label + 2);
        m_lowerTop = m_volumeBottom + title > m_chartBottom ? m_volumeBottom : m_volumeBottom + title;
    } else {
        m_priceBottom = m_priceTop + height * 2 / 3;
        m_volumeBottom = m_lowerTop = m_chartBottom;
    }
    m_priceMid = m_priceTop + (m_priceBottom - m_priceTop) / 2;
    // The bands are those of one half, hence twice the label: a height of 240 with labels of 20
    // gives 6 bands, each 20 high in a half of 120.
    m_mostPriceLines = Bands(m_priceBottom - m_priceTop, std::max(32, 2 * label), 7, 11);
    PlacePriceLines();
    m_gridVolumeLines = Bands(m_volumeBottom - m_priceBottom, std::max(18, label), 8, 11);
    m_gridLowerLines = Bands(m_chartBottom - m_lowerTop, std::max(18, label), 4, 8);
    m_pxPerMinute = static_cast<double>(m_chartRight - m_chartLeft) / m_slotCount;
}

void CZstLayout::PlacePriceLines()
{
    // The finest step is one unit of the last decimal, 0.01 for two. Runs again after a change of
    // the areas or of the reach, since the lines depend on both.
    const PriceLines lines = FitPriceLines(m_priceReach, std::pow(10, -m_axisDecimals), m_mostPriceLines);
    m_gridPriceLines = lines.count;
    m_drawHalfRange = lines.reach;
}

// ---- Up and down

double CZstLayout::PriceToPoint(double price) const
{
    // With the centre at 10 and half a range of 1, a price of 10.5 lies a quarter of the height
    // below the top, or three quarters when flipped.
    const double above = m_isFlipped ? price - m_axisCentre : m_axisCentre - price;
    return m_priceTop + (m_priceBottom - m_priceTop) * Share(m_drawHalfRange + above, 2 * m_drawHalfRange);
}

double CZstLayout::YToPrice(int y) const
{
    const double above = Share((m_priceMid - y) * m_drawHalfRange, m_priceMid - m_priceTop);
    return m_axisCentre + (m_isFlipped ? -above : above);
}

int CZstLayout::BreadthToY(double value) const
{
    return static_cast<int>(m_priceMid - (m_priceMid - m_priceTop) * Share(value, m_breadthScale));
}

int CZstLayout::VolumeToY(double value, bool isVolume) const
{
    // Volumes stand on 0, open interest on its own lowest value, or its small changes would not
    // show.
    const double part = isVolume ? Share(value, m_drawVolumeMax) : Share(value - m_oiMin, m_oiMax - m_oiMin);
    return static_cast<int>(m_volumeBottom - (m_volumeBottom - m_priceBottom) * part);
}

int CZstLayout::LowerToY(double value) const
{
    return static_cast<int>(m_chartBottom - (m_chartBottom - m_lowerTop) * Share(value - m_lowerMin, m_lowerMax - m_lowerMin));
}

int CZstLayout::ForceToY(double value) const
{
    return static_cast<int>(m_chartBottom - (m_chartBottom - m_lowerTop) * Share(value, m_forceMax));
}

int CZstLayout::ForceDiffToY(double value) const
{
    // 0 lies in the middle, and the value is halved because only half the height is left each way.
    // A difference as large as m_forceMax just reaches the edge.
    const int middle = m_lowerTop + (m_chartBottom - m_lowerTop) / 2;
    return static_cast<int>(middle - (m_chartBottom - m_lowerTop) * Share(value / 2, m_forceMax));
}

// ---- Across

int CZstLayout::RecordToX(int record, int day) const
{
    const int first = (day < 0 ? m_extraDays : day) * m_minutesPerDay;
    // A minute is drawn at its right edge, hence the 1: at 240 minutes a day with one day before,
    // the newest day's record 0 is slot 241.
    return SlotToX(std::clamp(first + record - m_firstRecord + 1, 1, m_slotCount));
}

int CZstLayout::MinuteToX(int minuteOfDay, int day) const
{
    const int minute = ToSessionMinute(minuteOfDay, m_wholeDay);
    int slot = 0;
    for (const Session& session : m_sessions) {
        // Whole sessions before the minute add their length: with 570 to 690 and 780 to 900, 781
        // gives 120 + 1, which is record 120. The opening minute would give slot 0 and is moved to
        // the first record.
        if (session.close >= minute) {
            slot += std::max(minute - session.open, 0);
            break;
        }
        slot += session.close - session.open;
    }
    return RecordToX(m_firstRecord + std::max(slot, 1) - 1, day);
}

ZstPlace CZstLayout::XToPlace(double x) const
{
    // Takes the nearest right edge, then counts from 0: at 2 pixels a minute, 9 pixels from the
    // left give 4.5, edge 5 and so slot 4. Places outside the chart go to the first or last
    // minute.
    const int slot = std::clamp(static_cast<int>((x - m_chartLeft) / std::max(m_pxPerMinute, 1e-9) + 0.5) - 1, 0, m_slotCount - 1);
    return { slot / m_minutesPerDay, slot % m_minutesPerDay + m_firstRecord };
}

int CZstLayout::RecordToMinute(int record) const
{
    int left = record - m_firstRecord;
    for (const Session& session : m_sessions) {
        const int length = session.close - session.open;
        // With 570 to 690 as the first session, record 120 is too far for it and opens the second
        // one. Records before the first give its opening, those past the end the last close.
        if (left < length)
            return session.open + std::max(left, 0);
        left -= length;
    }
    return m_sessions.back().close;
}

int CZstLayout::RecordToLastMinute(int record) const
{
    const int next = RecordToMinute(record) + 1;
    // Record 119 begins at 689 and the session closes at 690, so 690 is given; within a session it
    // is the record's own minute.
    return std::ranges::find(m_sessions, next, &Session::close) == m_sessions.end() ? next - 1 : next;
}

int CZstLayout::GetSlotsShown(const CZstMinutes& minutes) const
{
    // Minutes before a session shown alone have no slot, so they are taken off.
    int slots = -m_firstRecord;
    for (int day = 0; day <= m_extraDays; ++day)
        slots += minutes.GetMinutesShown(day);
    return slots;
}

int CZstLayout::XToMinute(double x) const { return RecordToMinute(XToPlace(x).record); }

std::vector<CZstLayout::TimeMark> CZstLayout::GetTimeMarks(bool isSmall) const
{
    std::vector<TimeMark> marks;
    constexpr int twoDays = 480, fourDays = 960; // minutes, as shares are traded
    // 240 minutes get a line each 30, 480 each 60 and 960 each 120; a small chart doubles that.
    const int factor = m_slotCount >= fourDays ? 4 : m_slotCount >= twoDays ? 2 : 1;
    const int step = (isSmall ? 2 : 1) * halfHour * factor;
    const int labelEvery = isSmall || factor > 1 ? 1 : 2; // at each hour, on the longest days at every second one
    int slot = 0;
    for (int day = 0; day <= m_extraDays; ++day) {
        for (size_t i = 0; i < m_sessions.size(); ++i) {
            const Session& session = m_sessions[i];
            const int length = session.close - session.open;
            const bool isDayStart = i == 0;
            const bool isOneDay = m_extraDays == 0;
            // Over several days only the first session of each has a label here. The chart's left
            // edge is no boundary.
            marks.push_back({ slot, session.open, isOneDay ? session.open % halfHour == 0 : isDayStart, slot > 0, day });
            // For markets that open at a quarter past the hour, the lines still stand at full and half hours, as they do for
            // shares.
            const bool isOffset = isOneDay && session.open % halfHour != 0;
            int count = isOffset ? 0 : 1;
            for (int passed = isOffset ? halfHour - session.open % halfHour : step; passed < length; passed += step, ++count)
                marks.push_back({ slot + passed, session.open + passed, isOneDay && count % labelEvery == 0, false, day });
            slot += length;
        }
    }
    return marks;
}
