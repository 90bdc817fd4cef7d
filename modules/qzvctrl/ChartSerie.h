#pragma once

// The points of one series and how they are drawn.

#include "modules/qzvctrl/SchemeColors.h"

class CChartSerie
{
public:
    enum Kind { FixedLine, Line, Bar, Points, Surface }; // a fixed line marks its points
    enum PointType { Circle, Square, Triangle };
    static constexpr int FillStyles = 6; // plain, and five hatchings

    struct Point
    {
        double x = 0;
        double y = 0;
    };

    CChartSerie(Kind kind, bool onTopAxis, bool onRightAxis) : m_kind(kind), m_isOnTop(onTopAxis), m_isOnRight(onRightAxis) {}

    void SetName(std::string_view name) { m_name = name; } // without one it is not in the legend
    void SetColor(COLORREF color) { m_color = color; }     // drawn lighter or darker where the ground would swallow it
    void SetWidth(int pixels);
    void SetPointType(PointType type) { m_pointType = type; }
    void SetPointSize(int pixels);
    void SetFillStyle(int style);
    void AddPoint(double x, double y); // in any order; what is not finite is left out

    Kind GetKind() const { return m_kind; }
    const std::string& GetName() const { return m_name; }
    COLORREF GetColor() const { return m_color; }
    const std::vector<Point>& GetPoints() const { return m_points; } // by x

private:
    friend class CChartCtrl;
    friend class CChartPicture;

    Kind m_kind;
    bool m_isOnTop;
    bool m_isOnRight;
    std::string m_name;
    COLORREF m_color = SchemeColor;
    int m_width = 2;
    PointType m_pointType = Circle;
    int m_pointSize = 7;
    int m_fillStyle = 0;
    std::vector<Point> m_points;
};
