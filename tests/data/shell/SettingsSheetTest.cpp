/*
 * Drives the settings sheet through its real windows and checks that an accepted change reaches
 * the open page, the global settings and the user's files. Nearly all changes go through Edit,
 * which queues work for the modal sheet, sends the command that opens it and returns once the
 * sheet is closed and the robot has rested. Rows are found by their visible label, so tests and
 * pages must agree on the wording. Picture compares what the user sees, Stored what user.ini
 * holds. Where a test has to prove that something was saved, it loads the file again before it
 * looks.
 */
#include "data/grids/InfoMarkers.h"
#include "data/grids/reports/HisView.h"
#include "data/ids/Functions.h"
#include "data/info/trees/WebLinkDlg.h"
#include "data/quote/MainConfig.h"
#include "data/shell/Openers.h"
#include "data/shell/SideBars.h"
#include "data/shell/settings/SettingsSheet.h"

#include "data/controls/GdiKit.h"
#include "data/controls/TextInputDlg.h"
#include "data/fxt/FxtUnit.h"
#include "data/grids/GridTabs.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/manage/SelectInstrumentDlg.h"
#include "data/pages/com/ComView.h"
#include "data/quote/ConfigLists.h"
#include "data/shell/KeyWizard.h"
#include "data/pages/com/ComLayout.h"
#include "data/shell/settings/AppearancePage.h"
#include "data/shell/settings/ListPage.h"
#include "data/shell/settings/PlainPages.h"
#include "data/zst/ZstOptions.h"
#include "data/zst/ZstUnit.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/Dib.h"
#include "tests/data/shell/Life.h"

namespace
{

// A check box is its own label; other controls stand behind theirs.
CWnd* FindByLabel(const CSettingRowsPage& page, std::string_view label)
{
    // Children come in window order, so a label has to stand directly before the control it names.
    // The first control with exactly this text wins.
    for (CWnd* child = page.GetFirstChild(); child; child = child->GetNextSibling()) {
        if (child->GetWindowText() == label)
            return dynamic_cast<CButton*>(child) ? child : child->GetNextSibling();
    }
    // Callers use the result without a check, so a label in a test must be spelt exactly as the
    // page shows it.
    return nullptr;
}

// Starts the program offline for each test and offers the ways to change a setting and to observe
// its effect.
class SettingsSheet : public Life
{
protected:
    void SetUp() override
    {
        Start({ "offline" });
        HearMessages();
    }
    // The work runs inside the modal loop that the settings command starts, so it may use locals
    // of the test by reference. IDOK is the default because a change takes effect only when the
    // sheet is accepted. Page may be a base class, as with CListPageBase, since the page is found
    // by its title and then cast.
    template <typename Page>
    void Edit(std::string_view title, const std::function<void(Page&)>& work, int button = IDOK)
    {
        // Queued before the command is sent, because SendMessage doesn't return while the sheet is
        // open.
        InDialog<CSettingsSheet>([&](CSettingsSheet& sheet) {
            // A missing title and a page of another type both end as null here. The failure is
            // only added, not thrown, so that the button below still closes the sheet and the test
            // can go on.
            if (auto* page = dynamic_cast<Page*>(sheet.ShowPage(title)))
                work(*page);
            else
                ADD_FAILURE() << "no such page";
            sheet.PressButton(button);
        });
        frame->SendMessage(WM_COMMAND, CommandSettings);
        robot.Rest();
    }
    void Press(CWnd& page, int button) { robot.Click(*page.GetDlgItem(button)); }
    // The pixels as one string of 24-bit rows, so a single differing pixel makes two pictures
    // unequal. Tests compare them inside EXPECT_TRUE, since EXPECT_EQ would print both strings on
    // a failure.
    std::string Picture()
    {
        robot.Rest();
        CBitmap picture;
        robot.TakePicture(*g_viewList.ActiveView(), &picture);
        return GetDIBits(picture, 24)->rows;
    }
    // Returns at once for a page that isn't a report. The rest comes first, so that a switch of
    // pages is over before the active view is looked up.
    void WaitForFigures()
    {
        robot.Rest();
        auto* page = dynamic_cast<CHisView*>(g_viewList.ActiveView());
        EXPECT_TRUE(robot.WaitUntil([page] { return !page || !page->IsComputing(); }, patience));
    }
    // Reads the file itself, so a value that has only reached the settings in memory doesn't
    // count.
    static int Stored(const char* key) { return ini::GetInt(g_strUserPath + "user.ini", "Other", key); }
};

TEST_F(SettingsSheet, EveryRowHasItsSettingAndAChoiceForEachValue)
{
    g_state.hasSpreadTrading = 1;
    for (const PlainPage& page : GetPlainPages()) {
        for (const SettingRow& row : page.rows) {
            // Rows without a key have no setting behind them.
            if (!row.key)
                continue;
            const std::optional<Setting> setting = FindSetting(row.key);
            ASSERT_TRUE(setting) << row.key;
            if (row.choices) {
                // Without a list of values the choices stand for the whole range, both ends
                // included: a setting from 0 to 2 needs three choices. With a list, each value
                // needs exactly one choice.
                const auto values = row.values.empty() ? setting->high - setting->low + 1 : std::ssize(row.values);
                EXPECT_EQ(std::ssize(text::Split(row.choices, '|')), values) << row.key;
            }
        }
    }
    g_state.hasSpreadTrading = 0;
}

TEST(SettingRows, OfferOnlyNumbersOfChartsThatFillAPage)
{
    for (const PlainPage& page : GetPlainPages()) {
        for (const SettingRow& row : page.rows) {
            if (!row.key || std::string_view(row.key) != "MulNum")
                continue;
            // An empty list would let the loop below pass without having checked a single number.
            EXPECT_FALSE(row.values.empty());
            // Each offered number has to give just as many cells on a page of 900 by 600; an offer
            // of 4 that gave six cells would leave two of them without a chart.
            for (const int count : row.values)
                EXPECT_EQ(std::ssize(CalcMultiCells({ 900, 600 }, count, false)), count);
        }
    }
}

TEST_F(SettingsSheet, TheOpenChartFollowsAtOnceAndTheFileToo)
{
    Find("600000");
    // The reference is used again after the sheet has closed, so the test also relies on the page
    // being changed in place and not built anew.
    auto& page = dynamic_cast<CComView&>(*g_viewList.ActiveView());
    Edit<CSettingRowsPage>("行情", [&](CSettingRowsPage& rows) {
        FindByLabel(rows, "盘口宽度(像素)")->SetWindowText("260");
        robot.Click(*FindByLabel(rows, "盘口放在左侧"));
    });
    EXPECT_EQ(CodeInFront(), "600000");
    // One pixel of tolerance is left for the layout's rounding.
    EXPECT_NEAR(page.GetUnit(QuoteSlot)->LocalRect.Width(), 260, 1);
    EXPECT_EQ(Stored("LeftHQInfo"), 1);

    // 33 lies above the limit of 20 named in the label, below which the last number of bars would
    // be taken instead.
    Edit<CSettingRowsPage>("分析图", [&](CSettingRowsPage& rows) { FindByLabel(rows, "初始K线数(<20:同上次)")->SetWindowText("33"); });
    EXPECT_NEAR(dynamic_cast<CFxtUnit&>(*page.GetUnit(MainSlot)).GetLayout().m_barsShown, 33, 1);
}

TEST_F(SettingsSheet, APageOfManyChartsFillsAsManyAsAreWanted)
{
    Find("600000");
    robot.Key('M', CRobot::Control);
    auto& page = dynamic_cast<CComView&>(*g_viewList.ActiveView());
    ASSERT_TRUE(IsMultiPage(page.PageMode));
    // Remembered to show that a new number of charts doesn't move the user to another instrument.
    const int chosen = page.GetCurrentStock();
    for (const int count : { 4, 16 }) {
        Edit<CSettingRowsPage>("行情", [&](CSettingRowsPage& rows) {
            auto* counts = static_cast<CComboBox*>(FindByLabel(rows, "多股同列的品种数"));
            // The entry is chosen by its text, so its place in the list doesn't matter; -1 starts
            // the search at the top.
            counts->SetCurSel(counts->FindStringExact(-1, std::to_string(count)));
        });
        ASSERT_EQ(page.Units.count, count);
        EXPECT_EQ(page.GetCurrentStock(), chosen);
        // A slot without a code would be an empty chart. The slot number is printed to tell which
        // one it was.
        page.ForEachUnit([](int slot, CUnit& chart) { EXPECT_NE(chart.Code, nullptr) << slot; });
    }
}

TEST_F(SettingsSheet, TheGridFollowsEachOfItsOptionsThereAndBack)
{
    const std::string before = Picture();
    // The first element spells out std::pair because bare braces give the loop no type to deduce.
    for (const auto& [title, label] : { std::pair("行情", "不显示序号列"), { "行情", "整页翻动,不显示滚动条" }, { "行情", "大字报价" },
             { "其它", "大盘" }, { "其它", "深沪与港股并列" } }) {
        const auto click = [&](CSettingRowsPage& rows) { robot.Click(*FindByLabel(rows, label)); };
        Edit<CSettingRowsPage>(title, click);
        EXPECT_TRUE(Picture() != before) << text::ToUtf8(label);
        // The same click a second time takes the option back, and the picture must then be the
        // first one again to the last pixel. What an option leaves behind would show here.
        Edit<CSettingRowsPage>(title, click);
        EXPECT_TRUE(Picture() == before) << text::ToUtf8(label);
    }
}

TEST_F(SettingsSheet, BigFiguresShowAtOnceInEveryTable)
{
    for (const int page : { CommandQuotesPage, CommandStrengthReport, CommandFundPlatform }) {
        frame->SendMessage(WM_COMMAND, static_cast<WPARAM>(page));
        // A report that is still being computed changes its picture by itself, which would make
        // both comparisons below worthless.
        WaitForFigures();
        const std::string before = Picture();
        frame->SendMessage(WM_COMMAND, CommandBigFont);
        EXPECT_TRUE(Picture() != before) << page;
        frame->SendMessage(WM_COMMAND, CommandBigFont);
        EXPECT_TRUE(Picture() == before) << page;
    }
}

// Counts the buttons with the chart in front, then with the grid in front, then after the sheet
// was accepted. The chart page still exists behind the grid and hears of the settings too, but
// mustn't bring its own buttons back.
TEST_F(SettingsSheet, AChartBehindTheGridLeavesItTheToolBar)
{
    constexpr int toolBarId = 0xE800;
    Find("600000");
    RunFunction(PageFunction, FunctionKline);
    robot.Rest();
    CToolBarCtrl& buttons = dynamic_cast<CToolBar&>(*frame->GetControlBar(toolBarId)).GetToolBarCtrl();
    const int ofChart = buttons.GetButtonCount();
    frame->SendMessage(WM_COMMAND, CommandQuotesPage);
    const int ofGrid = buttons.GetButtonCount();
    // No row is touched: accepting the sheet is enough to have the settings applied.
    Edit<CSettingRowsPage>("行情", [](CSettingRowsPage&) {});
    EXPECT_EQ(buttons.GetButtonCount(), ofGrid);
    // Were both counts the same, the check above couldn't tell whose buttons are shown.
    EXPECT_LT(ofGrid, ofChart);
}

// Takes the place of the offline start; the SetUp of the base isn't called, so HearMessages isn't
// either.
class SettingsSheetOnline : public SettingsSheet
{
    void SetUp() override { GoOnline(); }
};

TEST_F(SettingsSheetOnline, TodaysNewsMarkTheNameUnlessTheUserWantsNoIcon)
{
    const int stock = GetActiveViewCodeIndex();
    const int before = GetInfoMarkerCount(stock);
    const std::string entry = text::Format("[%d 000000 %s] news\r\n", MadeMarketDate, CodeInFront().c_str());
    files::CreateFolder(g_strHomePath + "news");
    // Two entries of the market's day and one of 2001 for the same code. The count may rise by two
    // only: equal entries both count, the old one doesn't.
    ASSERT_TRUE(files::Replace(g_strHomePath + "news\\own.txt", entry + entry + "[20010105 093000 " + CodeInFront() + "] old\r\n"));
    frame->SendMessage(g_registeredMessages[MineInfoMessage]);
    EXPECT_EQ(GetInfoMarkerCount(stock), before + 2);
    Edit<CSettingRowsPage>("行情", [this](CSettingRowsPage& rows) { robot.Click(*FindByLabel(rows, "名称旁显示信息地雷标识")); });
    // With the option off the count is 0 and not the earlier number, so it silences other markers
    // as well as the user's own news.
    EXPECT_EQ(GetInfoMarkerCount(stock), 0);
}

TEST_F(SettingsSheet, AReportIsComputedAgainWithOtherFiguresOnceItShows)
{
    RunFunction(ReportFunction, FunctionStrengthReport);
    WaitForFigures();
    const std::string before = Picture();
    g_settings.rangeDays[0] = 2; // this market has no dividend: the span tells whether it was computed again
    // The report is in front already and no setting went through the sheet, so it has to show the
    // old figures in spite of the other span.
    RunFunction(ReportFunction, FunctionStrengthReport);
    ASSERT_TRUE(Picture() == before);
    // The report has to be hidden while the setting changes, since the test is about what happens
    // when it shows again.
    frame->SendMessage(WM_COMMAND, CommandQuotesPage);
    Edit<CSettingRowsPage>("行情", [this](CSettingRowsPage& rows) { robot.Click(*FindByLabel(rows, "使用复权数据")); });
    RunFunction(ReportFunction, FunctionStrengthReport);
    WaitForFigures();
    EXPECT_TRUE(Picture() != before);
}

TEST_F(SettingsSheet, AChoiceKeepsItsOwnValueAndCtrlTabTurnsThePages)
{
    InDialog<CSettingsSheet>([this](CSettingsSheet& sheet) {
        // Turns from the sheet's first page to the next, which has to be the one with the row used
        // below.
        robot.Key(VK_TAB, CRobot::Control);
        if (auto* rows = dynamic_cast<CSettingRowsPage*>(sheet.GetActivePage())) {
            auto* days = static_cast<CComboBox*>(FindByLabel(*rows, "多日资金流向"));
            EXPECT_EQ(days->GetCurSel(), 1);
            days->SetCurSel(2);
        }
        sheet.PressButton(IDOK);
    });
    frame->SendMessage(WM_COMMAND, CommandSettings);
    // The third entry, index 2, stands for the value 10, and the value is what must be stored. The
    // exchange sets 5 again for the tests that follow.
    EXPECT_EQ(std::exchange(g_state.dayChoice, 5), 10);
}

TEST_F(SettingsSheet, TheIntradayChartGetsItsButtonForNotices)
{
    Find("600000");
    frame->SendMessage(WM_COMMAND, CommandShowIntraday);
    frame->MoveWindow({ 0, 0, 1600, 900 }); // a narrow title leaves it out
    // Looks the chart up anew for each count, so no pointer is held while the sheet applies its
    // settings.
    const auto countButtons = [this] {
        robot.Rest();
        return dynamic_cast<CZstUnit&>(*dynamic_cast<CComView&>(*g_viewList.ActiveView()).GetUnit(MainSlot)).m_hotAreas.All().size();
    };
    const size_t before = countButtons();
    // In this list the index and the stored value are the same number, unlike in the choice of
    // days.
    Edit<CSettingRowsPage>("分时图",
        [](CSettingRowsPage& rows) { static_cast<CComboBox*>(FindByLabel(rows, "即时播报"))->SetCurSel(ZstOptions::AlwaysNotices); });
    EXPECT_EQ(countButtons(), before + 1);
    EXPECT_EQ(Stored("ZstNotices"), ZstOptions::AlwaysNotices);
}

TEST_F(SettingsSheet, AWrongNumberIsRefusedAndCancelChangesNothing)
{
    InDialog<CSettingsSheet>([&](CSettingsSheet& sheet) {
        auto& rows = dynamic_cast<CSettingRowsPage&>(*sheet.ShowPage("行情"));
        robot.Click(*FindByLabel(rows, "不显示序号列"));
        // 0 and 241 are numbers outside the range, the other two are no numbers at all. Each has
        // to keep the sheet on its page.
        for (const char* wrong : { "0", "241", "x", "" }) {
            FindByLabel(rows, "涨速周期(分钟)")->SetWindowText(wrong);
            // Queued beforehand, because ShowPage doesn't return until the message box it raises
            // has been closed.
            robot.Later([this] { robot.Key(VK_RETURN); }); // the complaint
            EXPECT_FALSE(sheet.ShowPage("其它")) << wrong;
        }
        FindByLabel(rows, "涨速周期(分钟)")->SetWindowText("9");
        EXPECT_TRUE(sheet.ShowPage("其它"));
        // By now the 9 has been accepted by a turn of the page and the check box is clicked.
        // Cancel has to drop both, so the settings still hold 5 and false afterwards.
        sheet.PressButton(IDCANCEL);
    });
    frame->SendMessage(WM_COMMAND, CommandSettings);
    EXPECT_EQ(g_settings.riseMinutes, 5);
    EXPECT_FALSE(g_settings.noRowNumbers);
}

TEST_F(SettingsSheet, AChangedBuiltInSchemeIsKeptUntilItIsRestored)
{
    g_schemes[1].words[SchemeRise] = RGB(1, 2, 3);
    Edit<CAppearancePage>("外观", [](CAppearancePage& page) { page.GetDlgItem(CAppearancePage::SchemeBox)->SendMessage(CB_SETCURSEL, 1); });
    EXPECT_EQ(g_scheme[SchemeRise], RGB(1, 2, 3));
    // Reading the file again shows that the changed colour was saved and isn't just left over in
    // memory.
    LoadSchemes();
    EXPECT_EQ(g_schemes[g_settings.colorScheme][SchemeRise], RGB(1, 2, 3));

    g_settings.fonts[1] = { "a face that is gone", 40, 400 };
    Edit<CAppearancePage>("外观", [this](CAppearancePage& page) {
        Press(page, CAppearancePage::StandardColorsButton);
        Press(page, CAppearancePage::StandardFontsButton);
    });
    EXPECT_EQ(g_scheme, BuiltInSchemes[1]);
    // The file counts fonts from one, so fonts[1] is found under FONTSIZE2.
    EXPECT_EQ(Stored("FONTSIZE2"), 15);
}

TEST_F(SettingsSheet, ListsTakeTheUsersOrder)
{
    // The first entry has to be selected when the page opens. Down moves it to the second place
    // and it stays selected, so Remove then drops it: A, B, C becomes B, A, C and finally B, C.
    const auto swapFirstTwoAndDropTheSecond = [this](CListPageBase& page) {
        Press(page, CListPageBase::DownButton);
        Press(page, CListPageBase::RemoveButton);
    };
    Edit<CListPageBase>("常用指标", swapFirstTwoAndDropTheSecond);
    EXPECT_TRUE(MatchKeyWizardInput(".301").at(0).text.starts_with("DMI"));

    Edit<CListPageBase>("状态栏", swapFirstTwoAndDropTheSecond);
    EXPECT_EQ(g_state.statusCodes[0].code, "399001");
    // Three codes were there and one was dropped, so the last place must be empty and not keep its
    // old code.
    EXPECT_EQ(g_state.statusCodes[2].code, "");

    Edit<CListPageBase>("栏目标签", swapFirstTwoAndDropTheSecond);
    LoadGridTabs(false);
    EXPECT_EQ(text::Field(GetGridTabs().at(0).text), "中小");
}

TEST_F(SettingsSheet, AShortcutFindsItsInstrumentAndTakesNoOthersKeyOrCodeUnasked)
{
    const auto enter = [this](const std::string& keys) {
        InDialog<CTextInputDlg>([this, keys](CTextInputDlg&) {
            robot.Type(keys);
            robot.Key(VK_RETURN);
        });
    };
    SetShortcutStrings({ { "ZQ8", Shenzhen, "000001" } });
    std::vector<std::string> answers { "zq9", "zq8", "000001" };
    // Each refusal queues the next attempt before it answers, since the program asks for keys
    // again afterwards. The answers are taken from the back: after 67 come 000001, zq8 and at last
    // zq9, which is free.
    g_shell.messageBox = [&](HWND, std::string_view, std::uint32_t, std::string_view) {
        enter(answers.back());
        answers.pop_back();
        return IDNO;
    };
    Edit<CListPageBase>("快捷键", [&](CListPageBase& page) {
        InDialog<CSelectInstrumentDlg>([&](CSelectInstrumentDlg& chooser) {
            // Has to be queued before the chooser ends, as the question for the keys follows it at
            // once.
            enter("67");
            chooser.m_chosen = { static_cast<std::int16_t>(g_stockTable->GetCodeIndex("600000", Shanghai)) };
            chooser.EndDialog(IDOK);
        });
        Press(page, CListPageBase::AddButton);
    });
    // Emptied and loaded again, so that only what was saved is found below.
    SetShortcutStrings({});
    LoadShortcutStrings();
    for (const char* taken : { "67", "000001" })
        EXPECT_EQ(FindShortcutString(taken), nullptr) << taken;
    // The shortcut that was there first still leads to its own instrument, although its keys were
    // typed for another one.
    Find("ZQ8");
    EXPECT_EQ(CodeInFront(), "000001");
    Find("ZQ9");
    EXPECT_EQ(CodeInFront(), "600000");
}

TEST_F(SettingsSheet, AWebLinkIsThereAfterTheNextLogin)
{
    Edit<CListPageBase>("网页链接", [this](CListPageBase& page) {
        InDialog<CWebLinkDlg>([](CWebLinkDlg& dialog) {
            dialog.SetDlgItemText(CWebLinkDlg::DescriptionEdit, "公告");
            dialog.SetDlgItemText(CWebLinkDlg::AddressEdit, "https://a.test/xxxxxx");
            dialog.OnOK();
        });
        Press(page, CListPageBase::AddButton);
    });
    // Reads the configuration as a login does; the page must come from the file.
    ReadMainConfig();
    ASSERT_FALSE(g_mainConfig.webPages.empty());
    EXPECT_EQ(g_mainConfig.webPages.back().address, "https://a.test/xxxxxx");
}

TEST_F(SettingsSheet, AllBarsLeaveTheSmallestFrameRoomForItsPage)
{
    frame->ShowWindow(SW_RESTORE);
    frame->MoveWindow({ 0, 0, 640, 420 });
    for (const SideBar bar : { FunctionSideBar, InfoSideBar })
        ShowSideBar(bar, true);
    // This command toggles, so it is sent a second time at the end to take the bar away again.
    frame->SendMessage(WM_COMMAND, CommandToggleAssistBar);
    robot.Rest();
    EXPECT_GE(g_viewList.ActiveView()->GetClientRect().Width(), 300);
    EXPECT_GE(g_viewList.ActiveView()->GetClientRect().Height(), 140);
    frame->SendMessage(WM_COMMAND, CommandToggleAssistBar);
    for (const SideBar bar : { FunctionSideBar, InfoSideBar })
        ShowSideBar(bar, false);
}

TEST_F(SettingsSheet, TheWizardsKeysFollowThePageInFront)
{
    // The same keys mean something else once a chart is in front, so the wizard has to be asked
    // both before and after Find.
    EXPECT_EQ(MatchKeyWizardInput("16").at(0).text, "自选股");
    Find("600000");
    EXPECT_EQ(MatchKeyWizardInput("16").at(0).text, "信息地雷");
    EXPECT_EQ(MatchKeyWizardInput("00001").at(0).key, "00001") << "a whole code comes before longer ones";
}

} // namespace
