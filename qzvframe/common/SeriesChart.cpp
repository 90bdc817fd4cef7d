/*
 * Draws indicator series over report periods and keeps the settings they are drawn with. New
 * series and changed settings both end in DrawChart, which styles face and axes again and rebuilds
 * all series. A point's x is the index of its period in the merged list of all periods, and the
 * horizontal axes take their labels from the same list. m_series and the rows of the settings
 * belong together by index, so they must stay equal in number and order.
 */
#include "qzvframe/common/SeriesChart.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/CommonDialogs.h"
#include "platform/ui/Dib.h"
#include "platform/ui/Theme.h"
#include "qzvframe/common/ChartParamCfg.h"
#include "qzvframe/common/QzvPane.h"
#include "qzvframe/common/ReportPeriod.h"

#include <set>

namespace
{

constexpr COLORREF Palette[] = {
    RGB(255, 0, 0), RGB(0, 150, 0), RGB(0, 0, 255), RGB(255, 255, 0), RGB(0, 255, 255),
    RGB(255, 128, 0), RGB(128, 0, 128), RGB(128, 128, 0), RGB(255, 0, 255), RGB(64, 128, 128),
};

constexpr int LineWidth = 2, PointSize = 10;
constexpr int LeastZeroPointSize = 8;
constexpr int ZeroLineOverhang = 5; // periods at each end: the line crosses the whole plot
constexpr int UsualPeriods = 10;    // more than these get slanted labels
constexpr int Slant = 30;
constexpr int WideStep = 10;

constexpr CSize MarkSize { 100, 20 }, MarkMargin { 10, 5 };

std::string PeriodToQuarterLabel(const std::string& period)
{
    if (period.empty())
        return {};
    size_t quarter = 0;
    // Stops at the last quarter without testing it, so an ending that matches none of the first
    // three counts as the fourth. "20110630" stops at index 1 and gives "2011Q2".
    while (quarter + 1 < ReportQuarters.size() && !period.ends_with(ReportQuarters[quarter].end))
        ++quarter;
    return PeriodYear(period) + "Q" + std::to_string(quarter + 1);
}

// Of all series, oldest first: a point stands at its own period, also where another series has none.
std::vector<std::string> PeriodsOf(const std::vector<IndicatorSeries>& all)
{
    // The set drops periods that several series share and sorts the rest, and DrawSeries needs
    // that order for its binary search.
    std::set<std::string> periods;
    for (const IndicatorSeries& series : all) {
        for (const auto& [period, value] : series.Points)
            periods.insert(period);
    }
    return { periods.begin(), periods.end() };
}

// The newest periods are in view at first.
void SetHorizontalAxis(CChartAxis& axis, const ChartAxisSettings& settings, const std::vector<std::string>& periods)
{
    const int count = static_cast<int>(periods.size());
    // DisplayMode picks from this list and StepMode from the next, so their order must agree with
    // the enumerators in the settings.
    const int wanted[] = { UsualPeriods, count, text::ToInt(settings.PointCountText) };
    const int steps[] = { 1, WideStep, text::ToInt(settings.StepText) };
    // Keeps a typed number within what there is: with 6 periods a wish for 10 shows 6, and a
    // negative one shows none.
    const int shown = std::clamp(wanted[settings.DisplayMode], 0, count);
    // LastTen goes by the number of all periods, the other modes by the number in view.
    const bool isCrowded = settings.DisplayMode == ChartAxisSettings::LastTen ? count > UsualPeriods : shown >= UsualPeriods;

    std::vector<std::string> labels;
    std::ranges::transform(periods, std::back_inserter(labels), PeriodToQuarterLabel);
    axis.SetPointLabels(std::move(labels));
    // With 25 periods and 10 shown the axis runs from 15 to 25. The points in view are 15 to 24,
    // and one step stays free behind the newest.
    axis.SetMinMax(count - shown, count);
    axis.SetSlopeDegree(isCrowded ? Slant : 0);
    axis.SetTickIncrement(false, steps[settings.StepMode]);
}

void SetVerticalAxis(CChartAxis& axis, const ChartAxisSettings& settings)
{
    const double step = text::ToDouble(settings.StepText);
    // A step of zero or less leaves the tick spacing to the chart.
    axis.SetTickIncrement(step <= 0, step);
    if (!settings.Automatic)
        axis.SetMinMax(text::ToDouble(settings.MinText), text::ToDouble(settings.MaxText));
}

} // namespace

void CSeriesChart::ShowSeries(std::vector<IndicatorSeries> series)
{
    m_series = std::move(series);
    DataRowVector& rows = m_settings.Rows;
    rows.clear();
    // The rows follow the order of the series, since DrawChart pairs them by index. rows.size()
    // counts the rows so far, so the colours run through the ten of the palette and the eleventh
    // row begins again with the first.
    for (const IndicatorSeries& one : m_series)
        rows.push_back({ one.Name, one.Subject, one.Name == m_series.front().Name, Palette[rows.size() % std::size(Palette)] });
    DrawChart();
}

// Figures may have come in while the sheet was open: its rows are those of other series then.
void CSeriesChart::ApplySettings(const ChartSettings& settings)
{
    // Set aside before the assignment overwrites them. If the labels differ, these rows go back
    // and only the other settings are taken over, which keeps one row for each series.
    DataRowVector rows = std::move(m_settings.Rows);
    m_settings = settings;
    if (!std::ranges::equal(rows, settings.Rows, {}, &DataRow::Label, &DataRow::Label))
        m_settings.Rows = std::move(rows);
    DrawChart();
}

void CSeriesChart::DrawChart()
{
    const std::vector<std::string> periods = PeriodsOf(m_series);
    ApplyFace();
    for (const AxisPos side : { LeftAxis, BottomAxis, RightAxis, TopAxis })
        ApplyAxis(side, periods);
    // The series are created anew below, so without this each redraw would add a further set.
    RemoveAllSeries();
    if (m_settings.ZeroLine.Shown && !periods.empty())
        DrawZeroLine(static_cast<int>(periods.size()));
    for (size_t index = 0; index < m_series.size(); ++index) {
        if (m_settings.Rows[index].Shown)
            DrawSeries(index, periods);
    }
    RefreshCtrl();
}

void CSeriesChart::ApplyFace()
{
    const ChartFaceSettings& face = m_settings.Face;
    SetBackColor(face.BackColour);
    SetPanEnabled(face.PanEnabled);
    SetZoomEnabled(face.ZoomEnabled);

    CChartLegend& legend = *GetLegend();
    legend.SetVisible(face.LegendShown);
    legend.SetHorizontalMode(face.LegendHorizontal != 0);
    // Only the custom side uses the coordinates. Any other value is cast to the chart's own
    // docking side, so the two enumerations must agree.
    if (face.LegendSide == ChartFaceSettings::CustomSide)
        legend.UndockLegend(face.LegendX, face.LegendY);
    else
        legend.DockLegend(static_cast<CChartLegend::DockSide>(face.LegendSide));

    // AddString appends, so the old lines have to go first or the title would grow with each
    // redraw.
    GetTitle()->RemoveAll();
    GetTitle()->AddString(face.Title);
    GetTitle()->AddString(face.Subtitle);
}

void CSeriesChart::ApplyAxis(AxisPos side, const std::vector<std::string>& periods)
{
    const ChartAxisSettings& settings = m_settings.Axes[side];
    CChartAxis& axis = *CreateStandardAxis(side);
    axis.SetVisible(settings.Visible);
    axis.SetInverted(settings.Inverted);
    axis.SetGridVisible(settings.GridVisible);
    axis.SetLabel(settings.LabelText);
    if (IsHorizontalAxis(side))
        SetHorizontalAxis(axis, settings, periods);
    else
        SetVerticalAxis(axis, settings);
}

void CSeriesChart::DrawZeroLine(int periods)
{
    struct Look
    {
        CChartSerie::Kind kind;
        CChartSerie::PointType point = CChartSerie::Circle;
    };
    // Indexed by the style in the settings: two kinds of line, then three shapes of single points.
    constexpr Look looks[] = {
        { CChartSerie::Line },
        { CChartSerie::FixedLine },
        { CChartSerie::Points, CChartSerie::Square },
        { CChartSerie::Points, CChartSerie::Circle },
        { CChartSerie::Points, CChartSerie::Triangle },
    };
    const ZeroLineSettings& zero = m_settings.ZeroLine;
    const Look& look = looks[zero.Style];
    // On a hidden axis without series the line would cross the middle of the plot and be read against the left figures.
    const bool isRightInUse = m_settings.Axes[RightAxis].Visible
        || std::ranges::any_of(m_settings.Rows, [](const DataRow& row) { return row.Shown && row.RightAxis != 0; });
    CChartSerie& line = *CreateSerie(look.kind, false, zero.Axis != 0 && isRightInUse);
    line.SetColor(zero.Colour);
    line.SetPointType(look.point);
    for (int x = 0; x < periods; ++x)
        line.AddPoint(x, 0);
    // Single points end here, without the overhang, and take the width text as their size, at
    // least 8.
    if (look.kind == CChartSerie::Points)
        return line.SetPointSize(std::max(text::ToInt(zero.Width), LeastZeroPointSize));
    line.SetWidth(std::max(text::ToInt(zero.Width), LineWidth));
    // With 8 periods the points stand at 0 to 7, and these two stretch the line from -5 to 12.
    line.AddPoint(-ZeroLineOverhang, 0);
    line.AddPoint(periods - 1 + ZeroLineOverhang, 0);
}

void CSeriesChart::DrawSeries(size_t index, const std::vector<std::string>& periods)
{
    const DataRow& row = m_settings.Rows[index];
    CChartSerie& serie = *CreateSerie(static_cast<CChartSerie::Kind>(row.Type), row.TopAxis != 0, row.RightAxis != 0);
    serie.SetName(row.Label());
    serie.SetColor(row.Colour);
    serie.SetWidth(LineWidth);
    serie.SetFillStyle(static_cast<int>(index % CChartSerie::FillStyles));
    if (row.Type == CChartSerie::Points) {
        serie.SetPointType(CChartSerie::Square);
        serie.SetPointSize(PointSize);
    }
    for (const auto& [period, valueText] : m_series[index].Points) {
        // The search finds the exact place, because the list holds the periods of all series. With
        // periods 20101231, 20110331 and 20110630, a series that has only the last gets its point
        // at x = 2. A value that reads as 0 adds no point.
        if (const double value = text::ToDouble(valueText); value != 0)
            serie.AddPoint(static_cast<double>(std::ranges::lower_bound(periods, period) - periods.begin()), value);
    }
}

// The page may be closed, and the chart with it, while a dialog is open.
void CSeriesChart::OpenChartSettings()
{
    // The window handle is copied into the callback because this object may be gone when it runs.
    // Nothing of the chart may be touched before IsWindow has confirmed the handle.
    const auto apply = [this, window = m_hWnd](const ChartSettings& settings) {
        if (IsWindow(window))
            ApplySettings(settings);
    };
    CChartParamCfg(this, m_settings, apply).DoModal();
}

void CSeriesChart::SaveChartBitmap()
{
    const HWND window = m_hWnd;
    CFileDialog dialog(false, "bmp", "QzvPic", OFN_HIDEREADONLY, "Bitmap Files (*.bmp)|*.bmp||", this);
    // The handle was copied before the dialog opened, so this test needs no member of a chart that
    // may have been closed meanwhile.
    if (dialog.DoModal() != IDOK || !IsWindow(window))
        return;
    const std::optional<DibPixels> pixels = GetDIBits(CaptureChart(), GetScreenBitCount());
    // The system's error text is added only if writing failed; without pixels the notice stands
    // alone.
    if (!pixels || !files::Replace(dialog.GetPathName(), pixels->ToBitmapFile()))
        ShowNotice(this, "图形保存失败!\n" + (pixels ? files::LastErrorText() : std::string()));
}

CBitmap CSeriesChart::CaptureChart()
{
    const CRect area = GetClientRect();
    CBitmap picture;
    CDC dc;
    if (!dc.CreateCompatibleDC(nullptr) || !picture.CreateCompatibleBitmap(&dc, area.Width(), area.Height()))
        return {};
    dc.SelectObject(&picture);
    Draw(dc, area);

    // In an area of 800 by 600 the mark covers 690 to 790 across and 575 to 595 down. It is
    // painted after the chart so that it lies on top.
    const CRect mark({ area.right - MarkMargin.cx - MarkSize.cx, area.bottom - MarkMargin.cy - MarkSize.cy }, MarkSize);
    dc.FillSolidRect(mark, GetTheme().accent);
    dc.SelectObject(&PaneFont());
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(GetTheme().accentText);
    dc.DrawText("财务数据分析", mark, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
    return picture;
}
