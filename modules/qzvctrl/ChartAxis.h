#pragma once

// One axis of a chart: its settings, the range that it shows, and its ticks.

#include <string>
#include <string_view>
#include <vector>

struct ChartRange
{
    double low = 0;
    double high = 1;
    double Span() const { return high - low; }
    bool operator==(const ChartRange&) const = default;
};

struct ChartTick
{
    double value = 0;
    std::string text;
};

class CChartAxis
{
public:
    void SetAutomatic(bool on);                     // at first: the range takes in the points that show
    void SetMinMax(double minimum, double maximum); // an empty or wild range makes it automatic
    void SetInverted(bool on) { m_isInverted = on; }
    void SetVisible(bool on) { m_isVisible = on; }
    void SetGridVisible(bool on) { m_hasGrid = on; }
    void SetLabel(std::string_view label) { m_label = label; }
    void SetTickIncrement(bool automatic, double step);     // ticks too close for their texts are thinned out
    void SetSlopeDegree(int degrees) { m_slope = degrees; } // of the texts of a horizontal axis

    // Names for x = 0, 1, 2, … in place of numbers. Each takes a place one unit wide and its points stand in the middle of it, so
    // the range 0 to n shows n names whole.
    void SetPointLabels(std::vector<std::string> labels) { m_pointLabels = std::move(labels); }

    ChartRange GetRange() const { return m_shown; } // as last drawn
    std::vector<ChartTick> MakeTicks(int most) const;

private:
    friend class CChartCtrl;
    friend class CChartPicture;

    double PlaceOf(double value) const { return m_pointLabels.empty() ? value : value + 0.5; }
    double ShareOf(double place) const; // 0 at the axis' start, 1 at its end
    void Fit(const ChartRange* points); // null: there are none
    void Move(ChartRange wanted);
    void Pan(double share);
    void Zoom(double aroundShare, double factor);
    double ChooseStep(int most) const;

    bool m_isAutomatic = true;
    bool m_isInverted = false;
    bool m_isVisible = true;
    bool m_hasGrid = false;
    std::string m_label;
    double m_step = 0; // 0: automatic
    int m_slope = 0;
    std::vector<std::string> m_pointLabels;

    ChartRange m_given;
    ChartRange m_shown;
    bool m_isMoved = false; // by the user: m_shown holds until a range is set again
};
