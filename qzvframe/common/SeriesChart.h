#pragma once

// Indicators over report periods as a chart, with its settings sheet and its picture.

#include "qzvframe/common/ChartSettings.h"

#include <map>

struct IndicatorSeries
{
    std::string Name;
    std::string Subject;                       // the sector or the share
    std::map<std::string, std::string> Points; // value texts by period, "20111231"
};

class CSeriesChart : public CChartCtrl
{
public:
    // Each starts with a colour of its own, and only those of the first indicator show. The other settings stay.
    void ShowSeries(std::vector<IndicatorSeries> series);
    bool HasSeries() const { return !m_series.empty(); }

    const ChartSettings& GetSettings() const { return m_settings; }
    void ApplySettings(const ChartSettings& settings);

    // The user's commands.
    void OpenChartSettings();
    void SaveChartBitmap();

private:
    void DrawChart();
    void ApplyFace();
    void ApplyAxis(AxisPos side, const std::vector<std::string>& periods);
    void DrawZeroLine(int periods);
    void DrawSeries(size_t index, const std::vector<std::string>& periods);
    CBitmap CaptureChart();

    std::vector<IndicatorSeries> m_series; // one for each row of the settings
    ChartSettings m_settings;
};
