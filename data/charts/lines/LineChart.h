#pragma once

// What drawn lines need to know of a chart. Pixels count from the unit's own corner.

#include "data/charts/lines/LineFigure.h"
#include "data/records/Records.h"

#include <string_view>

struct LinePane
{
    CRect rect;
    const CodeRecord* code = nullptr; // null: it takes no lines
    std::string_view indicator;
    int period = 0;
    bool hasPrices = false; // and not an indicator's values
    bool isLogarithmic = false;
};

struct PriceSample
{
    int number; // of its bar or minute
    int x;
    double high, low, close;
};

class LineChart
{
public:
    virtual ~LineChart() = default;

    virtual int GetPaneCount() const = 0; // 0 while there is nothing to draw on
    virtual LinePane GetPane(int pane) const = 0;
    virtual int FindPane(CPoint at) const = 0; // -1: beside them

    // Across, anchors lie on bars.
    struct BarRange
    {
        int first, last;
    };
    virtual BarRange GetBars() const = 0;
    virtual int XToBar(int x) const = 0; // the nearest
    virtual int XOfBar(int bar) const = 0;
    virtual int GetBarTime(int bar) const = 0;
    virtual std::optional<int> FindBar(int time) const = 0;

    virtual double YToValue(int pane, int y) const = 0;
    virtual double ValueToY(int pane, double value) const = 0;
    virtual std::vector<PriceSample> GetPrices(int pane, BarRange bars) const = 0;

    virtual bool IsFreeAt(CPoint at) = 0; // the chart drags nothing, and has no button or mark there
    virtual void LetGo() = 0;             // of what it has selected or drags: a line takes the mouse
    virtual void Repaint() = 0;
    virtual void FollowHand(CPoint at) = 0; // the layer is drawn anew, with the cross-hair there if it is on

    // Between a line's anchors and the pixels of a pane
    bool Holds(int pane, const DrawLineRecord& line) const;
    void StoreLineAnchor(int pane, DrawLineRecord& line, int k, CPoint at) const;
    std::optional<CPoint> GetLineAnchorPoint(int pane, const DrawLineRecord& line, int k, int* bar = nullptr) const;
    std::optional<LinePlace> PlaceLine(int pane, const DrawLineRecord& line, int pointCount) const; // none where a bar is missing
    std::optional<RegressionBand> FitRegressionBand(int pane, BarRange bars) const;
    DrawLineRecord MoveLine(int pane, const DrawLineRecord& line, int part, CPoint by) const; // an anchor, or HitBody

private:
    int ValueToRow(int pane, double value) const;
};
