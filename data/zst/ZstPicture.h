#pragma once

// Draws an intraday chart: grid, lines, volumes, axes and the pane below, then what the cursor reads out over the ready picture. It
// reads minutes and layout and decides nothing.

#include "data/charts/AxisLabels.h"
#include "data/charts/ChartLayer.h"
#include "data/pages/ChartStates.h"
#include "data/zst/ZstIndicators.h"
#include "data/zst/ZstLayout.h"
#include "data/zst/ZstPaneDrawers.h"
#include "platform/ui/DC.h"

#include <optional>
#include <string>
#include <vector>

struct ZstCursor
{
    bool isShown = false; // the cross follows the mouse
    CPoint at;            // in the unit's coordinates; 0, 0: nowhere
    int slot = 0;         // that keys have placed it on; 0: the mouse's place holds
};

class CZstPicture
{
public:
    CZstPicture(const CUnit& unit, const CZstMinutes& minutes, const CZstLayout& layout, CZstIndicators& indicators, CChartLayer& layer);

    // The picture, in this order
    void DrawFrame(CDC* dc, bool hasLines);              // hasLines: across
    void DrawAxes(CDC* dc, int titleEnd, bool hasLinks); // which take the place of what lies at the left below the prices
    void DrawLines(CDC* dc, const ChartStates::PriceAlarm& alarm);
    void DrawLowerValues(CDC* dc, const ZstCursor* cursor); // null: the newest
    CRect GetHelpButton() const;                            // empty: the pane has no help
    static COLORREF GetOverlayColor(int number);

    // Over it
    void PaintCursor(CDC* page, const ZstCursor& cursor);
    void DrawPickLine(CDC* page, float price);

private:
    void DrawGrid(CDC* dc, bool hasLines);
    void DrawLowerGrid(CDC* dc);
    void DrawDay(CDC* dc, const ZstDay& minutes, int count, int day, float prevClose);
    void DrawVolumes(CDC* dc, const ZstDay& minutes, int count, int day, float prevClose);
    void DrawOpenInterest(CDC* dc, const ZstDay& minutes, int count, int day);
    void DrawOverlays(CDC* dc);
    void DrawArbitrageBand(CDC* dc);
    void DrawAlarms(CDC* dc, const ChartStates::PriceAlarm& alarm);
    void DrawAuction(CDC* dc);
    int AuctionIndexToX(int i) const;
    void DrawBreadth(CDC* dc);
    void DrawLowerPane(CDC* dc);
    void PlaceIndicator(CZstIndicator& indicator) const;
    void DrawMainIndicator(CDC* dc);
    void DrawRatio(CDC* dc);
    void DrawForces(CDC* dc);

    // Axes (ZstPictureAxes.cpp)
    void DrawTimeAxis(CDC* dc);
    void DrawPriceStrip(CDC* dc, bool isRight, bool hasLinks);
    void DrawVolumeLabels(CDC* dc, bool isRight, int colorWord, double from, double to);
    void DrawLowerLabels(CDC* dc, bool isRight);
    void DrawSmallAxis(CDC* dc);
    void DrawLabels(CDC* dc, bool isRight, std::span<const AxisLabel> labels);
    double GetLinePrice(int bandsUp) const;
    std::string GetValueAt(const ZstCursor& cursor, int mostDecimals) const; // for the box at the right axis
    std::string GetLowerText(double part) const;
    std::string FormatIndicatorValue(double value) const;

    // What the cursor reads out (ZstPictureCursor.cpp)
    struct DataRow;
    std::vector<DataRow> GetDataRows(const ZstPlace& place) const;
    void DrawDataWindow(CDC* page, int x);
    struct ValueLine;
    void WriteIndicatorTitle(ValueLine& line, const ZstCursor* cursor);
    void WriteLowerValues(ValueLine& line, std::optional<ZstPlace> at) const;
    void WriteRatio(ValueLine& line, size_t record) const;
    void WriteMoneyFlow(ValueLine& line, size_t record) const;
    void WriteOrderFlow(ValueLine& line, size_t record) const;
    void DrawValueBoxes(CDC* page, const ZstCursor& cursor);
    void DrawPriceLabel(CDC* page, int y, float value);
    void ClearLabelsAt(CDC* page, const CRect& box);
    void DrawAxisBox(CDC* page, const CRect& box, std::string_view text, CPoint at);
    const char* GetInterestCaption() const { return m_unit.IsDsMarket50To53 ? "订货量" : "持仓量"; }

    const CUnit& m_unit;
    const CZstMinutes& m_minutes;
    const CZstLayout& m_layout;
    CZstIndicators& m_indicators;
    CChartLayer& m_layer;
    CZstPaneExtraDrawer m_extraDrawer;
    CZstPane1112Drawer m_drawer1112;
    CZstPane89Drawer m_drawer89;
    CZstPane567Drawer m_drawer567;
    std::vector<CPointF> m_points;
    std::vector<CDC::VerticalLine> m_bars[3]; // rising, falling, level
    std::vector<CRect> m_labelRects;          // on the axes
    int m_titleEnd = 0;                       // of the title's texts
};
