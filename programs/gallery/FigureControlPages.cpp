// The controls of the financial windows in the gallery.

#include "modules/qzvctrl/ChartCtrl.h"
#include "modules/qzvctrl/ColorEdit.h"
#include "modules/qzvctrl/ColourPicker.h"
#include "modules/qzvctrl/GridCtrl.h"
#include "modules/qzvctrl/ListTree.h"
#include "modules/qzvctrl/SwitchEx.h"
#include "modules/qzvctrl/TextProgressCtrl.h"
#include "modules/qzvctrl/XHtmlTree.h"
#include "platform/base/Text.h"
#include "platform/ui/Gallery.h"

#include <cmath>

namespace
{

// Fills gallery pages with the controls of financial windows: tables, trees with labels and
// pickers, and charts. Each page is a callback that receives a panel, creates its controls there
// and loads them with invented figures. Tables and charts take their numbers from one formula, so
// they are the same on each run. Controls made through the panel are used by reference, while
// those made as owning pointers are handed to their window once they are set up.
constexpr const char* Group = "财务控件";
constexpr std::uint32_t Framed = WS_CHILD | WS_VISIBLE | WS_BORDER;
constexpr const char* Indicators[] = { "营业收入(万元)", "净利润(万元)", "净资产收益率(%)", "每股收益(元)" };
constexpr const char* Companies[] = { "浦江实业", "东海重工", "云岭水电" };

// A wave on a rising line, with the angle in radians: series 0, period 1 gives 9000 * sin(0.7) +
// 1500, about 7298. The table passes its row and column as the two arguments.
double SampleValue(int series, int period) { return 9000 * std::sin(period * 0.7 + series * 1.9) + 1500 * period + 4000 * series; }

void FillFigures(CGridCtrl& grid)
{
    constexpr int periods = 3, companies = std::size(Companies), headRows = 2, headColumns = 2;
    grid.SetListMode();
    grid.SetHeaderSort();
    // The header cells written below lie in these two rows and two columns, so the counts are set
    // first.
    grid.SetFixedRowCount(headRows);
    grid.SetFixedColumnCount(headColumns);
    grid.SetItem(1, 0, "序号", DT_CENTER);
    grid.SetItem(1, 1, "指标名称", DT_CENTER);
    for (int period = 0; period < periods; ++period) {
        // Read before the companies are inserted, so it is the index of the period's first column:
        // 2, 5 and 8. The date is then merged across three columns, such as 2 to 4.
        const int first = grid.GetColumnCount();
        for (const char* company : Companies)
            grid.InsertColumn(company);
        grid.SetItem(0, first, text::Format("%d-12-31", 2023 + period), DT_CENTER);
        grid.MergeFixedCells(0, first, 0, first + companies - 1);
    }
    for (const char* indicator : Indicators) {
        const int row = grid.InsertRow();
        // Two header rows come first, so the first indicator is in row 2 and gets number 1.
        grid.SetItem(row, 0, std::to_string(row - 1), DT_CENTER);
        grid.SetItem(row, 1, indicator, DT_LEFT);
        for (int column = headColumns; column < grid.GetColumnCount(); ++column)
            grid.SetItem(row, column, text::Format("%.2f", SampleValue(row, column)), DT_RIGHT);
    }
    // Widths are fitted once the texts are in. Sorting comes before selecting, so the selection
    // marks what stands in row 3 after the sort.
    grid.AutoSizeColumns();
    grid.SortItems(3, false);
    grid.SelectRow(3);
}

void FillConditions(CGridCtrl& grid)
{
    grid.SetListMode();
    grid.SetEditable();
    grid.SetFixedRowCount(1);
    for (const char* heading : { "指标", "参数", "运算符", "数值\r\n[报告期] : 20251231" })
        grid.SetColumnWidth(grid.InsertColumn(heading), 160);
    for (const char* indicator : Indicators) {
        const int row = grid.InsertRow();
        grid.SetItemText(row, 0, indicator);
        // Rows start at 1 below the header, so rows 1 and 3 are checked and 2 and 4 are not.
        grid.SetCheckCell(row, 0, row % 2);
        grid.SetDateCell(row, 1, 20251231);
        // The list of choices is set before the text, which is one of them.
        grid.SetComboCell(row, 2, { "等于", "大于", "小于" });
        grid.SetItemText(row, 2, "大于");
        grid.SetItemText(row, 3, std::to_string(5 * row));
    }
}

const GalleryPage grids(Group, "表格", { 760, 380 }, [](GalleryPanel& panel) {
    auto& figures = panel.Add<CGridCtrl>();
    figures.Create({ 12, 12, 748, 200 }, &panel, 1);
    FillFigures(figures);
    auto& conditions = panel.Add<CGridCtrl>();
    conditions.Create({ 12, 212, 748, 368 }, &panel, 2);
    FillConditions(conditions);
});

const GalleryPage trees(Group, "树和标签", { 700, 260 }, [](GalleryPanel& panel) {
    auto tabs = std::make_unique<CSwitchEx>(&panel);
    tabs->Create(&panel, 1, { 12, 12, 232, 34 });
    tabs->SetStyle(CSwitchEx::AbovePage);
    tabs->InsertSwitchLabel(0, "待选指标", "待选指标", WM_COMMAND, 2);
    tabs->InsertSwitchLabel(1, "我的模板", "保存过的指标组合", WM_COMMAND, 3);
    // The pointer is empty after the move, so this has to be the last use of it. The same holds
    // for the list below.
    CWnd::KeepWithWindow(std::move(tabs));

    auto list = TListTree::CreatTListTree(&panel, { 12, 34, 232, 220 }, Framed, 4);
    const HTREEITEM folder = list->AddFolder(nullptr, "利润表");
    for (const char* indicator : Indicators)
        list->GoToItem(list->AddItem(folder, indicator));
    list->AddItem(list->AddFolder(nullptr, "资产负债表"), "总资产(万元)");
    CWnd::KeepWithWindow(std::move(list));
    panel.Add<CColorEdit>(0, { 12, 224, 232, 248 }).SetTipText("拼音搜索");

    auto& marks = panel.Add<CXHtmlTree>(WS_BORDER, { 244, 12, 464, 248 });
    marks.Initialize(true);
    for (const char* year : { "2024年", "2025年" }) {
        const HTREEITEM parent = marks.InsertItem(year);
        // The first year is the root item, so its four periods are checked; under the second just
        // the annual report is. The string_view makes the comparison one of text, not of
        // addresses.
        for (const char* period : { "一季度", "中报", "三季度", "年报" })
            marks.SetCheck(marks.InsertItem(period, parent, { .bChecked = false }),
                parent == marks.GetRootItem() || period == std::string_view("年报"));
        marks.Expand(parent, TVE_EXPAND);
    }

    auto& own = panel.Add<CColourPicker>();
    own.Create({ 476, 12, 546, 36 }, &panel, 5);
    own.SetColour(RGB(240, 71, 79));
    auto& automatic = panel.Add<CColourPicker>();
    automatic.Create({ 556, 12, 626, 36 }, &panel, 6);
    // The scheme colour is offered as a choice before it is set as the value.
    automatic.OfferSchemeColor();
    automatic.SetColour(SchemeColor);
    panel.Add<CTextProgressCtrl>(0, { 476, 52, 688, 70 }).SetPos(64);
});

// Takes at most three kinds, as the colours and company names are looked up by series number and
// there are three of each.
CChartCtrl& AddChart(GalleryPanel& panel, const CRect& place, int periods, std::initializer_list<CChartSerie::Kind> kinds)
{
    constexpr COLORREF colors[] = { RGB(255, 0, 0), RGB(0, 150, 0), RGB(0, 0, 255) };
    auto& chart = panel.Add<CChartCtrl>();
    chart.Create(&panel, place, 1);
    std::vector<std::string> labels;
    for (int period = 0; period < periods; ++period)
        labels.push_back(text::Format("%dQ%d", 2023 + period / 4, period % 4 + 1));
    chart.GetAxis(CChartCtrl::BottomAxis)->SetPointLabels(labels);
    for (const CChartSerie::Kind kind : kinds) {
        // Counted before the new series is created, so the first one gets 0. The number picks its
        // name, colour and fill style.
        const int index = static_cast<int>(chart.GetSeries().size());
        CChartSerie* serie = chart.CreateSerie(kind);
        serie->SetName(text::Format("净利润(%s)", Companies[index]));
        serie->SetColor(colors[index]);
        serie->SetFillStyle(3 * index);
        for (int period = 0; period < periods; ++period)
            serie->AddPoint(period, SampleValue(index, period));
    }
    return chart;
}

// Four charts of 502 by 322, two by two with gaps of 12, each with its own mix of kinds, number of
// periods and settings for axes, title or legend.
const GalleryPage charts(Group, "图形", { 1040, 680 }, [](GalleryPanel& panel) {
    CChartCtrl& lines = AddChart(panel, { 12, 12, 514, 334 }, 12, { CChartSerie::FixedLine, CChartSerie::Line, CChartSerie::Points });
    lines.GetAxis(CChartCtrl::BottomAxis)->SetSlopeDegree(30);

    CChartCtrl& bars = AddChart(panel, { 526, 12, 1028, 334 }, 6, { CChartSerie::Bar, CChartSerie::Bar, CChartSerie::Bar });
    bars.GetTitle()->AddString("净利润");
    bars.GetTitle()->AddString("合并报表");
    bars.GetLegend()->SetHorizontalMode(true);
    bars.GetAxis(CChartCtrl::LeftAxis)->SetGridVisible(true);

    CChartCtrl& areas = AddChart(panel, { 12, 346, 514, 668 }, 8, { CChartSerie::Surface, CChartSerie::Surface });
    areas.GetLegend()->UndockLegend(90, 16);
    areas.GetAxis(CChartCtrl::LeftAxis)->SetLabel("万元");
    areas.GetAxis(CChartCtrl::BottomAxis)->SetLabel("报告期");

    CChartCtrl& paper = AddChart(panel, { 526, 346, 1028, 668 }, 4, { CChartSerie::Bar, CChartSerie::FixedLine });
    paper.SetBackColor(RGB(255, 255, 240));
    paper.GetLegend()->DockLegend(CChartLegend::DockRight);
});

}
