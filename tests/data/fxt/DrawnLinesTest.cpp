#include "tests/data/fxt/ChartFixture.h"

#include "data/charts/lines/DrawLineStore.h"
#include "data/charts/lines/DrawTool.h"
#include "data/charts/lines/TextToolDlg.h"
#include "data/ids/ChartCommands.h"
#include "data/store/ShellServices.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

namespace
{

constexpr COLORREF ink = RGB(1, 254, 3);

class KlineLines : public KlineChart
{
protected:
    KlineLines()
    {
        UseColorScheme(BuiltInSchemes[0]);
        g_settings.lineColor = ink;
        g_drawLines.Load();
        g_shell.messageBox = [this](HWND, std::string_view text, std::uint32_t, std::string_view) {
            told.emplace_back(text);
            return IDYES;
        };
        page.Show(chart, g_stockTable->GetCodeIndex("000001", 0));
    }
    ~KlineLines() override
    {
        g_shell.messageBox = {};
        g_drawLines = {};
    }

    static void Mouse(CTestChart& on, std::uint32_t message, CPoint at) { on.ProcessMsg(message, 0, MAKELPARAM(at.x, at.y)); }
    static void Drag(CTestChart& on, CPoint from, CPoint to)
    {
        Mouse(on, WM_LBUTTONDOWN, from);
        Mouse(on, WM_MOUSEMOVE, to);
        Mouse(on, WM_LBUTTONUP, to);
    }
    void Draw(int tool, CPoint from, CPoint to)
    {
        chart.OnDrawLineCommand(tool);
        Drag(chart, from, to);
    }
    bool HasInk(CPoint at)
    {
        CPendingPaint::DrawAll();
        const CClientDC shown(&page);
        for (const CPoint offset : { CPoint {}, { -1, 0 }, { 1, 0 }, { 0, -1 }, { 0, 1 } }) {
            if (shown.GetPixel(at.x + offset.x, at.y + offset.y) == ink)
                return true;
        }
        return false;
    }
    CPoint OnBar(int fromEnd, int y) const { return { chart.m_layout.XOfBar(chart.m_bars.GetCount() - fromEnd), y }; }
    int DateOf(int fromEnd) const { return chart.Bars()[static_cast<size_t>(chart.m_bars.GetCount() - fromEnd)].date; }
    static DrawLineRecord Stored(size_t position = 0) { return g_drawLines.GetRecords()[position]; }
    static CPoint Between(CPoint a, CPoint b) { return { (a.x + b.x) / 2, (a.y + b.y) / 2 }; }

    CChartPage page;
    CTestChart& chart = page.AddChart();
    std::vector<std::string> told;
};

} // namespace

TEST_F(KlineLines, ALineFollowsTheHandAndStaysAtItsDatesAndPrices)
{
    const CPoint from = OnBar(40, 300), to = OnBar(10, 100), passed = OnBar(20, 350);
    chart.OnDrawLineCommand(DrawToolSegment);
    Mouse(chart, WM_LBUTTONDOWN, from);
    Mouse(chart, WM_MOUSEMOVE, passed);
    chart.ProcessMsg(WM_PAINT, 0, 0); // as a tick does
    EXPECT_TRUE(HasInk(Between(from, passed)));
    Mouse(chart, WM_MOUSEMOVE, to);
    EXPECT_FALSE(HasInk(Between(from, passed)));
    Mouse(chart, WM_LBUTTONUP, to);
    EXPECT_EQ(chart.GetDrawTool(), 0);

    ASSERT_TRUE(g_drawLines.SaveChanges());
    g_drawLines.Load();
    ASSERT_EQ(g_drawLines.GetCount(), 1);
    EXPECT_EQ(Stored().GetAnchor(0).time, DateOf(40));
    EXPECT_EQ(Stored().GetAnchor(1).time, DateOf(10));
    const double price = (chart.m_layout.YToValue(0, from.y) + chart.m_layout.YToValue(0, to.y)) / 2;
    const auto middle = [&] { return OnBar(25, chart.m_layout.ValueToY(0, price, 0)); };
    const CPoint before = middle();
    chart.ProcessMsg(WM_KEYDOWN, VK_DOWN, 0);
    ASSERT_NE(middle(), before);
    EXPECT_TRUE(HasInk(middle()));

    chart.OnDrawLineCommand(CommandHideLines);
    EXPECT_FALSE(HasInk(middle()));
    chart.OnDrawLineCommand(CommandHideLines);
    EXPECT_TRUE(HasInk(middle()));
}

TEST_F(KlineLines, ThePointerThatTheKeyboardPutAsideMovesNoCursorOverALine)
{
    constexpr CPoint aside { 1, 20 };
    chart.m_layout.m_panes[0].rcPane.top = -40;
    Draw(DrawToolHorizontal, { 300, aside.y }, { 300, aside.y });
    CPoint pointer { 300, 300 };
    page.ClientToScreen(&pointer);
    SetCursorPos(pointer.x, pointer.y);
    chart.ProcessMsg(WM_KEYDOWN, VK_LEFT, 0);
    Mouse(chart, WM_MOUSEMOVE, aside);
    EXPECT_EQ(chart.m_marks.cursor.state, FxtCursor::OnBar);
}

TEST_F(KlineLines, ALineShowsOnlyWithItsInstrumentPeriodAndBars)
{
    const CPoint at = OnBar(20, 200);
    Draw(DrawToolHorizontal, at, at);
    const DrawLineRecord drawn = Stored();
    const std::function<void(DrawLineRecord&)> changes[] = {
        [](DrawLineRecord& line) { line.market = 1; },
        [](DrawLineRecord& line) { line.codeTail[0] = '9'; },
        [](DrawLineRecord& line) { line.period = PeriodWeek; },
        [](DrawLineRecord& line) { text::SetField(line.indicator, "KDJ"); },
        [](DrawLineRecord& line) { line.time1 = 19910403; },
        [](DrawLineRecord& line) { line.time1 = 20990101; },
        [](DrawLineRecord& line) { line.value1 = NAN; },
    };
    EXPECT_TRUE(HasInk(at));
    for (const auto& change : changes) {
        DrawLineRecord line = drawn;
        change(line);
        g_drawLines.ReplaceAll({ line });
        chart.Repaint();
        EXPECT_FALSE(HasInk(at)) << &change - changes;
    }
}

TEST_F(KlineLines, ALineOnARunningWeekStaysThere)
{
    chart.SetPeriod(PeriodWeek);
    const CPoint at = OnBar(1, 60);
    Draw(DrawToolVertical, at, at);
    DrawLineRecord line = Stored();
    line.time1 = DateOf(2) + 1; // the date that the bar had earlier
    g_drawLines.ReplaceAll({ line });
    chart.Repaint();
    EXPECT_TRUE(HasInk(at));
}

TEST_F(KlineLines, DraggingMovesAnAnchorOrAllWithoutChangingTheShape)
{
    Draw(DrawToolSegment, OnBar(40, 300), OnBar(10, 100));
    const DrawLineRecord drawn = Stored();
    Drag(chart, OnBar(25, 200), OnBar(2, 200)); // further than there are bars
    EXPECT_EQ(Stored().GetAnchor(0), (LineAnchor { DateOf(31), drawn.GetAnchor(0).value }));
    EXPECT_EQ(Stored().GetAnchor(1), (LineAnchor { DateOf(1), drawn.GetAnchor(1).value }));

    Drag(chart, OnBar(31, 300), OnBar(61, 100));
    EXPECT_EQ(Stored().GetAnchor(0), (LineAnchor { DateOf(61), drawn.GetAnchor(1).value }));
    EXPECT_TRUE(HasInk(OnBar(30, 100)));

    Mouse(chart, WM_LBUTTONDOWN, OnBar(30, 100));
    Mouse(chart, WM_MOUSEMOVE, OnBar(30, 150));
    EXPECT_TRUE(HasInk(OnBar(30, 150)));
    chart.ProcessMsg(WM_KEYDOWN, VK_ESCAPE, 0);
    EXPECT_TRUE(HasInk(OnBar(30, 100)) && !HasInk(OnBar(30, 150)));
}

TEST_F(KlineLines, DeleteNeverTakesALineThatMovedIntoTheSelectedOnesPlace)
{
    for (const int y : { 100, 200, 300 })
        Draw(DrawToolHorizontal, OnBar(20, y), OnBar(20, y));
    CChartPage otherPage;
    CTestChart& other = otherPage.AddChart();
    otherPage.Show(other, chart.StockIndex);
    Drag(chart, OnBar(50, 200), OnBar(50, 200));
    Drag(other, OnBar(50, 100), OnBar(50, 100));
    other.ProcessMsg(WM_KEYDOWN, VK_DELETE, 0);
    EXPECT_FALSE(HasInk(OnBar(50, 100)));

    chart.ProcessMsg(WM_KEYDOWN, VK_DELETE, 0);
    EXPECT_TRUE(HasInk(OnBar(50, 300)));
    EXPECT_TRUE(told.empty());

    DrawLineRecord foreign = Stored();
    foreign.market = 1;
    g_drawLines.Add(foreign);
    chart.OnDrawLineCommand(CommandDeleteLine);
    EXPECT_EQ(told, std::vector<std::string> { "您要删除该品种关联的所有画线吗 ?" });
    ASSERT_EQ(g_drawLines.GetCount(), 1);
    EXPECT_EQ(Stored().market, 1);
}

TEST_F(KlineLines, LinesOfAnotherTerminalOnTheFolderStay)
{
    const auto draw = [this](int y) { Draw(DrawToolHorizontal, OnBar(20, y), OnBar(20, y)); };
    const std::string path = g_strUserPath + "line.dat";
    const auto drawElsewhere = [&](float value) {
        DrawLineRecord line = Stored();
        line.value1 = value;
        files::Replace(path, std::string(reinterpret_cast<const char*>(&line), sizeof line) + files::Read(path).value_or(""));
    };
    draw(100);
    drawElsewhere(1);
    draw(200);
    ASSERT_EQ(g_drawLines.GetCount(), 3);
    Drag(chart, OnBar(50, 100), OnBar(50, 100)); // selects the first one,
    drawElsewhere(2);
    chart.ProcessMsg(WM_KEYDOWN, VK_DELETE, 0); // which stands behind another now
    EXPECT_TRUE(!HasInk(OnBar(50, 100)) && HasInk(OnBar(50, 200)));
    g_drawLines.Load();
    EXPECT_EQ(g_drawLines.GetCount(), 3);
}

TEST_F(KlineLines, TheRightButtonOffersToDeleteTheLineUnderIt)
{
    for (const int y : { 100, 200 })
        Draw(DrawToolHorizontal, OnBar(20, y), OnBar(20, y));
    CRobot().Later([] {
        for (const int key : { VK_DOWN, VK_DOWN, VK_RETURN })
            CRobot().Key(key);
    });
    Mouse(chart, WM_RBUTTONDOWN, OnBar(50, 202));
    Mouse(chart, WM_RBUTTONUP, OnBar(50, 202));
    EXPECT_TRUE(HasInk(OnBar(50, 100)) && !HasInk(OnBar(50, 200)));
}

TEST_F(KlineLines, TheRegressionBandHoldsItsBars)
{
    for (int i = 0; i < 21; ++i) {
        DayRecord& bar = chart.m_rawBars.rbegin()[i + 9];
        bar.open = bar.close = 10 + 0.1f * static_cast<float>(i);
        bar.high = bar.close + (i == 3 ? 0.8f : 0.1f);
        bar.low = bar.close - (i == 17 ? 0.5f : 0.1f);
    }
    chart.ProcessMsg(WM_UNIT_RIGHTSMODE, 0, 0);
    Draw(DrawToolRegressionBand, OnBar(10, 100), OnBar(30, 100));
    for (const double price : { 11.0, 11.8, 10.5 })
        EXPECT_TRUE(HasInk(OnBar(20, chart.m_layout.ValueToY(0, price, 0)))) << price;

    const int lower = chart.m_layout.m_panes[1].rcPane.CenterPoint().y;
    Draw(DrawToolRegressionBand, OnBar(10, lower), OnBar(30, lower));
    EXPECT_EQ(told, std::vector<std::string> { "一般指标线上不允许画线性回归等画线!" });
    EXPECT_EQ(chart.GetDrawTool(), 0);
}

TEST_F(KlineLines, SomeToolsTakeAThirdPointATextOrLeaveNothing)
{
    Draw(DrawToolMeasure, OnBar(40, 300), OnBar(10, 100));
    Draw(DrawToolParallelLines, OnBar(40, 100), OnBar(10, 100));
    EXPECT_EQ(g_drawLines.GetCount(), 0);
    Drag(chart, OnBar(20, 150), OnBar(20, 150));
    EXPECT_TRUE(HasInk(OnBar(60, 150)));

    for (const char* typed : { "  ", " 突破 " }) {
        CRobot().Later([typed] {
            CWnd* dialog = CWnd::GetActiveWindow();
            dialog->SetDlgItemText(CTextToolDlg::TextEdit, typed);
            dialog->SendMessage(WM_COMMAND, IDOK, 0);
        });
        Draw(DrawToolPinnedText, { 2, 300 }, { 2, 300 });
    }
    ASSERT_EQ(g_drawLines.GetCount(), 2);
    EXPECT_EQ(text::Field(g_drawLines.GetRecords()[1].text), "突破");
    EXPECT_EQ(Stored(1).GetAnchor(0).time, 100);
    CPendingPaint::DrawAll();
    Drag(chart, { 30, 308 }, { 30, 308 });
    chart.ProcessMsg(WM_KEYDOWN, VK_DELETE, 0);
    EXPECT_EQ(g_drawLines.GetCount(), 1);
}
