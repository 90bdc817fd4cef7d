#include "qzvframe/common/SeriesChart.h"

#include "platform/base/Text.h"
#include "platform/ui/FindInside.h"
#include "platform/ui/PropertySheet.h"
#include "platform/ui/Robot.h"
#include "tests/Notices.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace
{

enum Page { SeriesPage, AxisPage, FacePage, ZeroLinePage };

class SeriesChart : public testing::Test
{
protected:
    SeriesChart()
    {
        frame.Create("Frame", {}, WS_POPUP | WS_VISIBLE, { 0, 0, 501, 300 }, nullptr, 0);
        chart.Create(&frame, frame.GetClientRect(), 1, WS_VISIBLE);
        chart.ShowSeries({
            { "利润", "甲", { { "20100331", "1.5" }, { "20100630", "0" }, { "20100930", "" }, { "20101231", "2" } } },
            { "利润", "乙", { { "20100930", "-3" } } },
            { "利润率", "甲", { { "20100331", "4" } } },
        });
    }

    // "利润(甲) 0:1.5 3:2; ...", without the zero line.
    std::string Drawn() const
    {
        std::string drawn;
        for (const auto& serie : chart.GetSeries()) {
            if (serie->GetName().empty())
                continue;
            drawn += (drawn.empty() ? "" : "; ") + serie->GetName();
            for (const auto& [x, y] : serie->GetPoints())
                drawn += text::Format(" %g:%g", x, y);
        }
        return drawn;
    }

    void InSheet(int leavingButton, const std::function<void(CPropertySheet&)>& work)
    {
        robot.Later([&] {
            auto& sheet = dynamic_cast<CPropertySheet&>(*CWnd::GetActiveWindow());
            work(sheet);
            sheet.PressButton(leavingButton);
        });
        chart.OpenChartSettings();
    }

    static void Choose(CWnd& page, int id, int entry)
    {
        FindInside<CComboBox>(page, id)->SetCurSel(entry);
        page.SendMessage(WM_COMMAND, MAKEWPARAM(id, CBN_SELCHANGE), static_cast<LPARAM>(page.GetDlgItem(id)->m_hWnd));
    }

    CRobot robot;
    CWnd frame;
    CSeriesChart chart;
};

TEST_F(SeriesChart, ShowsTheFirstIndicatorWithEachPointAtItsOwnPeriod)
{
    EXPECT_EQ(Drawn(), "利润(甲) 0:1.5 3:2; 利润(乙) 2:-3");
    EXPECT_EQ(chart.GetSeries().at(2)->GetColor(), RGB(0, 150, 0));
    const auto ticks = chart.GetAxis(CChartCtrl::BottomAxis)->MakeTicks(10);
    ASSERT_EQ(ticks.size(), 4u);
    EXPECT_EQ(ticks[0].text + ticks[2].text + ticks[3].text, "2010Q12010Q32010Q4");
    chart.ShowSeries({});
    EXPECT_TRUE(chart.GetSeries().empty());
}

TEST_F(SeriesChart, KeepsTheNewestPeriodsInView)
{
    IndicatorSeries series { "利润", "甲" };
    for (int year = 2000; year < 2025; ++year)
        series.Points[text::Format("%d1231", year)] = "1";
    chart.ShowSeries({ series });
    struct Case
    {
        int mode;
        const char* count;
        double first;
    };
    for (const auto& [mode, count, first] : { Case { 0, "", 15 }, { 1, "", 0 }, { 2, "5", 20 }, { 2, "99", 0 }, { 2, "abc", 0 } }) {
        ChartSettings settings = chart.GetSettings();
        settings.Axes[CChartCtrl::BottomAxis].DisplayMode = mode;
        settings.Axes[CChartCtrl::BottomAxis].PointCountText = count;
        chart.ApplySettings(settings);
        EXPECT_EQ(chart.GetAxis(CChartCtrl::BottomAxis)->GetRange(), (ChartRange { first, 25 })) << mode << count;
    }
}

TEST_F(SeriesChart, ChecksApplyAtOnceAndUniformSettingsSpareTheColours)
{
    constexpr int TypeList = 3024, UniformBox = 3079;
    InSheet(IDOK, [&](CPropertySheet& sheet) {
        CWnd& page = *sheet.GetActivePage();
        auto& tree = *FindInside<CTreeCtrl>(page);
        const auto toggle = [&](const char* text) {
            tree.SetFocus();
            tree.SelectItem(FindItem(tree, text));
            robot.Key(VK_SPACE);
        };
        toggle("利润率");
        toggle("利润");
        EXPECT_EQ(Drawn(), "利润率(甲) 0:4");
        EXPECT_FALSE(page.GetDlgItem(TypeList)->IsWindowEnabled());

        toggle("乙");
        Choose(page, TypeList, CChartSerie::Bar);
        page.CheckDlgButton(UniformBox, 1);
    });
    EXPECT_EQ(Drawn(), "利润(乙) 2:-3; 利润率(甲) 0:4");
    EXPECT_EQ(chart.GetSeries().at(2)->GetKind(), CChartSerie::Bar);
    EXPECT_EQ(chart.GetSeries().at(2)->GetColor(), RGB(0, 0, 255));
}

TEST_F(SeriesChart, UniformSettingsAreThoseOfTheSeriesThatIsClicked)
{
    constexpr int UniformBox = 3079;
    ChartSettings settings = chart.GetSettings();
    settings.Rows[1].Type = CChartSerie::Bar;
    chart.ApplySettings(settings);
    InSheet(IDCANCEL, [&](CPropertySheet& sheet) {
        CWnd& page = *sheet.GetActivePage();
        auto& tree = *FindInside<CTreeCtrl>(page);
        page.CheckDlgButton(UniformBox, 1);
        tree.SelectItem(FindItem(tree, "乙"));
    });
    EXPECT_EQ(chart.GetSeries().at(1)->GetKind(), CChartSerie::Bar);
}

TEST_F(SeriesChart, EachAxisKeepsItsOwnValuesAndCancelKeepsWhatWasApplied)
{
    constexpr int AxisList = 3029, Minimum = 3030, Maximum = 3033, AutomaticBox = 3040, ZeroLineBox = 3060;
    InSheet(IDCANCEL, [&](CPropertySheet& sheet) {
        sheet.SetActivePage(AxisPage);
        CWnd& page = *sheet.GetActivePage();
        EXPECT_FALSE(page.GetDlgItem(Minimum)->IsWindowEnabled());
        robot.Click(*page.GetDlgItem(AutomaticBox), { 8, 8 });
        EXPECT_TRUE(page.GetDlgItem(Minimum)->IsWindowEnabled());
        page.SetDlgItemText(Minimum, "-8");
        page.SetDlgItemText(Maximum, "20");
        Choose(page, AxisList, CChartCtrl::BottomAxis);
        EXPECT_EQ(page.GetDlgItemText(Minimum), "");
        Choose(page, AxisList, CChartCtrl::LeftAxis);
        EXPECT_EQ(page.GetDlgItemText(Minimum), "-8");
        EXPECT_TRUE(sheet.PressButton(CPropertySheet::ApplyId));

        sheet.SetActivePage(ZeroLinePage);
        sheet.GetActivePage()->CheckDlgButton(ZeroLineBox, 0);
    });
    EXPECT_EQ(chart.GetAxis(CChartCtrl::LeftAxis)->GetRange(), (ChartRange { -8, 20 }));
    EXPECT_EQ(chart.GetSeries().size(), 3u);
}

TEST_F(SeriesChart, ASeriesPutOnTheRightAxisBringsItIntoView)
{
    constexpr int VerticalAxisList = 3025, AxisList = 3029;
    InSheet(IDOK, [&](CPropertySheet& sheet) {
        sheet.SetActivePage(AxisPage);
        Choose(*sheet.GetActivePage(), AxisList, CChartCtrl::RightAxis);
        sheet.SetActivePage(SeriesPage);
        auto& tree = *FindInside<CTreeCtrl>(*sheet.GetActivePage());
        tree.SelectItem(FindItem(tree, "乙"));
        Choose(*sheet.GetActivePage(), VerticalAxisList, 1);
        sheet.SetActivePage(AxisPage);
    });
    EXPECT_EQ(chart.GetSettings().Rows[1].RightAxis, 1);
    EXPECT_TRUE(chart.GetSettings().Axes[CChartCtrl::RightAxis].Visible);
}

TEST_F(SeriesChart, TheZeroLineTakesTheRightAxisOnlyWhenThatIsInUse)
{
    ChartSettings settings = chart.GetSettings();
    settings.ZeroLine.Axis = 1;
    const auto standsAtZeroOf = [&](int serie) {
        chart.ApplySettings(settings);
        CBitmap picture;
        robot.TakePicture(chart, &picture);
        return chart.PointOf(*chart.GetSeries().at(0), 0, 0) == chart.PointOf(*chart.GetSeries().at(serie), 0, 0);
    };
    EXPECT_TRUE(standsAtZeroOf(1));
    settings.Rows[1].RightAxis = 1;
    EXPECT_FALSE(standsAtZeroOf(1));
    EXPECT_TRUE(standsAtZeroOf(2));
}

TEST_F(SeriesChart, ThePictureIsWrittenOrTheUserIsTold)
{
    const CTemporaryFolder folder;
    const auto saveAs = [&](const std::string& path, std::function<void()> afterwards = {}) {
        robot.Later([&] {
            robot.Type(path);
            robot.Key(VK_RETURN);
            if (afterwards)
                afterwards();
        });
        chart.SaveChartBitmap();
    };
    files::Replace(folder / "chart.bmp", "old");
    saveAs(folder / "chart");
    EXPECT_EQ(files::GetSize(folder / "chart.bmp"), 451254u);

    std::optional<CNotices> notices;
    saveAs("\\proc\\chart", [&] { notices.emplace(); });
    EXPECT_TRUE(notices->Take().starts_with("图形保存失败!"));
}

} // namespace
