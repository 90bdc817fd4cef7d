#include "data/pages/PageServices.h"
#include "data/fxt/FxtUnit.h"
#include "data/pages/UnitView.h"
#include "data/shell/KeyWizard.h"
#include "data/shell/MainMenu.h"
#include "tests/data/shell/Terminal.h"

namespace
{

TEST_F(Terminal, TypedCodesOpenTheirPageOffline)
{
    Start({ "offline" });
    for (const char* code : { "600000", "399001", "000001" }) {
        Find(code);
        EXPECT_EQ(CodeInFront(), code);
    }
    EXPECT_FALSE(g_bHqConnected);

    // F5 goes from the bars to the day and back.
    auto* page = dynamic_cast<CUnitView*>(g_viewList.ActiveView());
    ASSERT_TRUE(page);
    const int before = page->UnitTypes[0];
    robot.Key(VK_F5);
    robot.Rest();
    EXPECT_NE(page->UnitTypes[0], before);
    robot.Key(VK_F5);
    robot.Rest();
    EXPECT_EQ(page->UnitTypes[0], before);
}

TEST_F(Terminal, KlineChartsRememberTheirPanesOverRuns)
{
    const auto chart = [] {
        const auto* page = dynamic_cast<CUnitView*>(g_viewList.ActiveView());
        return page ? dynamic_cast<CFxtUnit*>(page->GetUnit(0)) : nullptr;
    };
    Start({ "offline" });
    Find("000001");
    ASSERT_TRUE(chart());
    constexpr int fivePanes = 4065;
    g_viewList.ActiveView()->SendMessage(WM_COMMAND, fivePanes);
    EXPECT_EQ(chart()->m_paneCount, 5);

    // The strip below the chart lists indicators or templates.
    auto* tabs = dynamic_cast<CVrlnSwitchEx*>(g_viewList.ActiveView()->GetDlgItem(217));
    auto* list = dynamic_cast<CVrlnSwitchEx*>(g_viewList.ActiveView()->GetDlgItem(216));
    ASSERT_TRUE(tabs && list);
    EXPECT_EQ(list->GetItemText(0), "全部");
    robot.Click(*tabs, tabs->GetItem(1)->hitRect.CenterPoint());
    robot.Rest();
    EXPECT_EQ(list->GetItemText(list->GetItemCount() - 1), "另存为");

    TearDown();
    g_charts = {};
    Start({ "offline" });
    Find("000001");
    ASSERT_TRUE(chart());
    EXPECT_EQ(chart()->m_paneCount, 5);
    g_charts = {};
}

TEST_F(Terminal, TypedNamesOpenTheWizardWhole)
{
    Start({ "offline" });
    const std::string name = g_stockTable->FindCodeRecord("600000", Shanghai)->name;
    bool isClosed = false;
    InDialog<CKeyWizardDlg>([&](CKeyWizardDlg& wizard) {
        EXPECT_EQ(wizard.GetDlgItem(1001)->GetWindowText(), name);
        robot.Key(VK_RETURN);
        isClosed = true;
    });
    robot.Type(name); // as an input method sends it, byte by byte
    ASSERT_TRUE(robot.WaitUntil([&] { return isClosed; }));
    robot.Rest();
    EXPECT_EQ(CodeInFront(), "600000");
    for (const char* nothing : { " ", "-" }) {
        bool isOpen = false;
        EXPECT_FALSE(OpenKeyGuyOnChar({ .message = WM_CHAR, .wParam = static_cast<WPARAM>(*nothing) }, frame, isOpen));
    }
}

TEST_F(Terminal, DialogsChooseInstrumentsByKeys)
{
    Start({ "offline" });
    InDialog<CKeyWizardDlg>([&](CKeyWizardDlg&) {
        robot.Type("99001");
        robot.Key(VK_RETURN);
    });
    const CodeRecord* chosen = RunKeyGuyDlg({ .market = Shenzhen, .typed = '3', .over = frame });
    ASSERT_TRUE(chosen);
    EXPECT_STREQ(chosen->code, "399001");
    EXPECT_NE(CodeInFront(), "399001"); // it is the dialog's alone
    InDialog<CKeyWizardDlg>([&](CKeyWizardDlg&) { robot.Key(VK_ESCAPE); });
    EXPECT_EQ(RunKeyGuyDlg({ .over = frame }), nullptr);
}

TEST_F(Terminal, QuotesMoveWhileTheHostIsThereAndComeBackWithIt)
{
    CQuoteHost& host = TheHost();
    ini::SetInt(g_strHomePath + "Revazez.dll", "HQHOST", "Port01", host.MainPort());
    Start({ "connect" }); // signs in without a press
    ASSERT_TRUE(robot.WaitUntil([] { return g_bHqConnected != 0; }, 20000));
    Find("600000");
    const auto board = host.Market().Board();
    const auto truth = board->QuoteOf(*board->Find(Shanghai, "600000"));
    const auto isDelivered = [&truth] {
        QuoteRecord quote {};
        return g_stockTable->GetQuote(g_stockTable->FindCodeRecord("600000", Shanghai), &quote) && quote.volume == truth.volume && quote.last == truth.last;
    };
    EXPECT_TRUE(robot.WaitUntil(isDelivered, 20000));

    host.DropLinks();
    EXPECT_TRUE(robot.WaitUntil([] { return g_bHqConnected == 0; }, 20000));
    frame->ConnectHosts();
    EXPECT_TRUE(robot.WaitUntil([] { return g_bHqConnected != 0; }, 20000));
}

TEST_F(Terminal, PagesKeepTheirInstrumentWhenTheTablesAreLoadedAnew)
{
    Start({ "offline" });
    Find("600000");
    frame->Reload();
    robot.Rest();
    EXPECT_EQ(CodeInFront(), "600000");
}

} // namespace
