#pragma once

// The lightning chart: every trade of the day, and of some days before it, has a slot of its own on the horizontal axis.

#include "data/controls/TextSheet.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/pages/unit/LostReplies.h"
#include "data/pages/unit/Unit.h"
#include "data/panels/TickZstSlots.h"
#include "data/panels/UnitQuotes.h"

#include <array>
#include <optional>

class CTickZstUnit : public CUnit, public ChartUnit
{
public:
    using CUnit::CUnit;
    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    bool IsLoading() const override { return m_awaited != Nothing; }

    void AddOlder(std::span<const TickRecord> page); // of the day that is loading; an empty page completes it

    std::span<const TickZstPoint> GetSlots() const { return m_slots.points; }
    std::span<const TickZstPoint> GetWindow() const;
    const TickZstPoint* GetSlotAtCursor() const; // null while no cross is drawn
    int IndexToX(int index) const;               // both count within the window
    int XToIndex(int x) const;

private:
    static constexpr int MostPastDays = 9;
    enum SubCode { Nothing = -1, FirstPage, OlderOfToday, OlderOfPastDay, TradingDates };
    enum class Axis { Left, Right };

    // Loading
    void LoadData(bool mayRequest);
    void ReadQuote();
    void ForgetPastDays();
    void LoadPastDates();
    void RequestNextPage();
    void RequestPage(SubCode sub, int day);
    void OnReply(int sub);
    void OnPush();
    int WantedPastDays() const;

    // The slots, and the window on them
    void BuildPoints();
    void SetWindow(int first, int count);
    bool ShowsAll() const { return m_count == m_slots.Count(); }
    void Zoom(bool isCloser);

    // Input
    int OnKey(int key);
    void OnMouseMove(CPoint at);
    void OnLButtonUp();
    void OnLButtonDblClk(CPoint at);
    void ShowMenu(CPoint at);
    void StepCursor(int slots);
    bool IsInPage() const { return !IsInLayout() && !IsPastDay(); }
    bool IsDragShown() const;

    // Geometry
    void Layout();
    int GetAxisDecimals() const { return IsIndex ? 0 : PriceDecimals; }
    void PrepareLines();
    int GetColumnEnd(int first) const;
    int PriceToY(double price) const;
    int ValueToY(double volume) const;
    int InterestToY(double interest) const;
    double Step() const { return static_cast<double>(m_plot.Width()) / (m_count + 1); }
    double Reference() const { return m_days[0].reference; }
    bool HasRoom() const;
    bool HasScale() const;
    bool HasOpenInterest() const;

    // Drawing: the chart into a picture that is kept, what follows the hand over it.
    void Paint();
    void ShowPicture();
    void DrawChart(CDC* dc);
    void DrawFrame(CDC* dc) const;
    void PlaceTitle(CTextSheet& sheet) const;
    void DrawTimeAxis(CDC* dc, CTextSheet& sheet) const;
    void PlaceAxis(CTextSheet& sheet, Axis axis) const;
    void ClearLabels(CDC* dc, Axis axis, const CRect& box) const;
    std::string FormatTraded(double volume) const;
    void DrawAxisTips(CDC* dc) const;
    void DrawDataWindow(CDC* dc) const;

    std::array<TickZstDay, 1 + MostPastDays> m_days; // by how many days they lie back
    int m_pastDaysDrawn = 0;
    SubCode m_awaited = Nothing;
    CLostReplies m_lostReplies;
    int m_dayInLoad = 0;
    QuoteRecord m_quote {}; // as of the last trade that is held
    CQuotePause m_pause;
    bool m_flag = false;

    CTickZstSlots m_slots;
    int m_first = 0, m_count = 0; // the window

    CRect m_plot;
    int m_middle = 0, m_priceBottom = 0;
    int m_mostPriceLines = 1, m_priceLines = 1, m_volumeLines = 1;
    double m_halfRange = 1, m_mostVolume = 1;
    double m_leastInterest = 0, m_interestSpan = 1;

    // Ready coordinates, a few for each column of pixels however many trades it holds.
    struct DayLines
    {
        std::vector<CPoint> prices, averages, interests;
    };
    std::vector<DayLines> m_lines;
    std::array<std::vector<CDC::VerticalLine>, 3> m_bars; // bought, sold, neither
    std::vector<int> m_timeSlots;                         // of the window: with a mark, or the first of a day
    bool m_areLinesStale = true;

    CBitmap m_picture;
    CDC m_memory;
    CSize m_pictureSize;

    bool m_isCursorOn = false;
    std::optional<CPoint> m_cursor; // inside the plot
    int m_cursorSlot = 0;           // of the window; several may share a pixel
    std::optional<CPoint> m_mouse, m_dragStart;
};
