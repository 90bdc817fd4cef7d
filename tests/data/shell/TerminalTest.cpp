/*
 * Drives the whole program through its fixture: Start brings up the application, the robot types
 * and clicks, and the tests read the global tables, settings and the active view. A modal dialog
 * holds up the call that opens it, so its action is queued with InDialog beforehand and runs
 * inside the dialog's loop. Rest lets the program work off what was sent before anything is
 * expected. Start needs a matching TearDown, which a test calls itself when it wants a second run.
 */
#include "data/formula/indicators/FormulaManagerDlg.h"
#include "data/frame/FrameCommand.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/GridCommands.h"
#include "data/manage/AddToBlockDlg.h"
#include "data/manage/BlockEditing.h"
#include "data/manage/CodeBlocksDlg.h"
#include "data/pages/PageServices.h"
#include "data/fxt/FxtUnit.h"
#include "data/pages/UnitView.h"
#include "data/shell/KeyWizard.h"
#include "data/shell/MainMenu.h"
#include "data/shell/Openers.h"
#include "data/shell/Schemes.h"
#include "data/store/blocks/UserBlocks.h"
#include "modules/formulacalc/FormulaDlg.h"
#include "platform/base/Text.h"
#include "tests/data/shell/Terminal.h"
#include "data/grids/GridView.h"

namespace
{

TEST_F(Terminal, TypedCodesOpenTheirPageOffline)
{
    Start({ "offline" });
    // The later codes are typed on the page that the code before them opened, so the wizard has to
    // answer there as well as on the first page.
    for (const char* code : { "600000", "399001", "000001" }) {
        Find(code);
        EXPECT_EQ(CodeInFront(), code);
    }
    EXPECT_FALSE(g_bHqConnected);

    // F5 goes from the bars to the day and back.
    auto* page = dynamic_cast<CUnitView*>(g_viewList.ActiveView());
    ASSERT_TRUE(page);
    // The page object stays the same over F5 and just its first unit changes, so the test compares
    // unit types and keeps the pointer.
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
    // Looks the chart up anew at each call, because the page of the first run is gone after
    // TearDown.
    const auto chart = [] {
        const auto* page = dynamic_cast<CUnitView*>(g_viewList.ActiveView());
        return page ? dynamic_cast<CFxtUnit*>(page->GetUnit(0)) : nullptr;
    };
    Start({ "offline" });
    Find("000001");
    ASSERT_TRUE(chart());
    // The commands count up from one pane, so an offset of 4 asks for 5.
    g_viewList.ActiveView()->SendMessage(WM_COMMAND, CommandFirstPaneCount + 4);
    EXPECT_EQ(chart()->GetLayout().m_paneCount, 5);

    // The strip below the chart lists indicators or templates.
    auto* tabs = dynamic_cast<CVrlnSwitchEx*>(g_viewList.ActiveView()->GetDlgItem(217));
    auto* list = dynamic_cast<CVrlnSwitchEx*>(g_viewList.ActiveView()->GetDlgItem(216));
    ASSERT_TRUE(tabs && list);
    EXPECT_EQ(list->GetItemText(0), "全部");
    // Item 1 is the second tab. The click goes to the middle of its hit rectangle, as a mouse
    // would, and the list beside it must change its contents.
    robot.Click(*tabs, tabs->GetItem(1)->hitRect.CenterPoint());
    robot.Rest();
    EXPECT_EQ(list->GetItemText(list->GetItemCount() - 1), "短线"); // the last of a new user's templates

    // Ends the first run by hand. Clearing g_charts then leaves the saved files as the only source
    // from which the second run can learn of the 5 panes.
    TearDown();
    g_charts = {};
    Start({ "offline" });
    Find("000001");
    ASSERT_TRUE(chart());
    EXPECT_EQ(chart()->GetLayout().m_paneCount, 5);
    // TearDown resets g_settings and g_shell but not g_charts, so the panes would otherwise reach
    // the next test.
    g_charts = {};
}

TEST_F(Terminal, TypedNamesOpenTheWizardWhole)
{
    Start({ "offline" });
    const std::string name = g_stockTable->FindCodeRecord("600000", Shanghai)->name;
    bool isClosed = false;
    // Queued before the typing, and tried again until the wizard is the active window. By then the
    // edit must hold the whole name: the byte that opened the wizard and those that followed it.
    InDialog<CKeyWizardDlg>([&](CKeyWizardDlg& wizard) {
        EXPECT_EQ(wizard.GetDlgItem(1001)->GetWindowText(), name);
        robot.Key(VK_RETURN);
        isClosed = true;
    });
    robot.Type(name); // as an input method sends it, byte by byte
    // The action writes to isClosed by reference, so the test waits here until it has run.
    ASSERT_TRUE(robot.WaitUntil([&] { return isClosed; }));
    robot.Rest();
    EXPECT_EQ(CodeInFront(), "600000");
    // Neither character begins a code or name, so the wizard must leave the message to others.
    for (const char* nothing : { " ", "-" }) {
        bool isOpen = false;
        EXPECT_FALSE(OpenKeyGuyOnChar({ .message = WM_CHAR, .wParam = static_cast<WPARAM>(*nothing) }, frame, isOpen));
    }
}

TEST_F(Terminal, TheCloseButtonEndsACodeThatIsBeingTyped)
{
    Start({ "offline" });
    bool isOpen = false;
    InDialog<CKeyWizardDlg>([&](CKeyWizardDlg&) {
        isOpen = true;
        // Closes the main window while the wizard's own loop is still running above it.
        robot.Close(*frame);
    });
    robot.Type("6");
    ASSERT_TRUE(robot.WaitUntil([&] { return isOpen; }));
    robot.Rest();
    // A modal dialog disables its owner while it runs; a frame that stayed disabled would take no
    // more input.
    EXPECT_TRUE(frame->IsWindowEnabled());
}

TEST_F(Terminal, DialogsChooseInstrumentsByKeys)
{
    Start({ "offline" });
    // RunKeyGuyDlg returns only after the dialog has closed, so the keys are queued first. The
    // typed '3' and "99001" together make 399001.
    InDialog<CKeyWizardDlg>([&](CKeyWizardDlg&) {
        robot.Type("99001");
        robot.Key(VK_RETURN);
    });
    const CodeRecord* chosen = RunKeyGuyDlg({ .market = Shenzhen, .typed = '3', .over = frame });
    ASSERT_TRUE(chosen);
    EXPECT_STREQ(chosen->code, "399001");
    EXPECT_NE(CodeInFront(), "399001"); // it is the dialog's alone
    // Escape chooses nothing, which the caller sees as a null record.
    InDialog<CKeyWizardDlg>([&](CKeyWizardDlg&) { robot.Key(VK_ESCAPE); });
    EXPECT_EQ(RunKeyGuyDlg({ .over = frame }), nullptr);
}

// Commands of a page bring it to the front, with the instrument that was there.
TEST_F(Terminal, CommandsAndKeysFindTheirPageAndEscLeadsBack)
{
    Start({ "offline" });
    // The window handle is kept to show later that the same grid comes back, and not a new one
    // like it.
    const HWND grid = g_viewList.ActiveView()->m_hWnd;
    const std::string row = CodeInFront();
    ASSERT_FALSE(row.empty());
    const auto isInFront = [](const char* page) { return g_viewList.ActiveView() == FindOpenView(page); };

    robot.Key(VK_F5);
    EXPECT_TRUE(isInFront("Com"));
    EXPECT_EQ(CodeInFront(), row);
    auto* page = dynamic_cast<CUnitView*>(g_viewList.ActiveView());
    ASSERT_TRUE(page);
    EXPECT_EQ(page->UnitTypes[0], ZST_UNIT);

    // Sent from the chart page, this must bring back the grid that was there and put an instrument
    // of Shenzhen in front.
    frame->SendMessage(WM_COMMAND, CommandSzAShares);
    EXPECT_EQ(g_viewList.ActiveView()->m_hWnd, grid);
    EXPECT_EQ(g_stockTable->FindCodeRecordAnyMarket(CodeInFront())->market, Shenzhen);
    frame->SendMessage(WM_COMMAND, CommandMultiPeriods);
    EXPECT_TRUE(isInFront("Com"));
    // The page pointer from above still holds, since this command fills the "Com" page with other
    // units instead of opening a second one.
    EXPECT_EQ(page->UnitTypes[5], FXT_UNIT); // a chart for each period

    // More presses than there are steps back: the spare ones must leave the grid where it is.
    for (int i = 0; i < 4; ++i) // the charts, the page, and no further
        robot.Key(VK_ESCAPE);
    EXPECT_EQ(g_viewList.ActiveView()->m_hWnd, grid);
    // The grid is the page that everything leads back to, so a request to close it must leave its
    // window alive.
    frame->MDIGetActive()->SendMessage(WM_CLOSE);
    EXPECT_TRUE(IsWindow(grid));

    // Asks only whether each entry could be run and runs none, so the state of the program doesn't
    // change on the way.
    for (const KeyWizardEntry& entry : KeyWizardTable())
        EXPECT_TRUE(CanRunFunction(entry.kind, entry.number)) << text::ToUtf8(entry.text);
}

// Every entry of the main menu leads somewhere, whatever page is in front.
TEST_F(Terminal, NoMenuEntryIsDead)
{
    Start({ "offline" });
    int count = 0;
    // A std::function, because the lambda calls itself for the menus below.
    const std::function<void(const CMenu&)> check = [&](const CMenu& menu) {
        for (int i = 0; i < menu.GetMenuItemCount(); ++i) {
            if (const CMenu* below = menu.GetSubMenu(i)) {
                // An item with a menu below it has no command of its own to check; entries without
                // a positive number, such as separators, are passed over as well.
                check(*below);
            } else if (const int command = menu.GetMenuItemID(i); command > 0) {
                // Looks the command up in the target's message map without sending it, so no
                // dialog opens and nothing is changed.
                const auto takes = [command](const CCmdTarget* target) {
                    return target->FindEntry(MessageEntry::Command, 0, command) != nullptr;
                };
                // With a grid in front, the unit inside it may take the command instead of the
                // view. On other pages the cast gives null and that question is left out.
                auto* grid = dynamic_cast<CGridView*>(g_viewList.ActiveView());
                const bool isOfPage = takes(g_viewList.ActiveView()) || (grid && takes(&grid->GetUnit()));
                // One taker is enough. If there is none, the number of the command is printed.
                EXPECT_TRUE(FrameCommand::Find(command) || CMainFrame::HasModuleTarget(command) || takes(frame) || isOfPage
                    || FindCommandFunction(command) || FindPageOfCommand(command) || FindPageToOpen(command))
                    << command;
                ++count;
            }
        }
    };
    check(frame->GetMenuBar()->GetMenu());
    // Guards against an empty menu, with which the checks above would pass without having looked
    // at anything.
    EXPECT_GT(count, 50);
    // The same menu once more with a chart page in front, since some commands are found through
    // the active view.
    Find("600000");
    check(frame->GetMenuBar()->GetMenu());
}

// A block is made on the way, gets the instrument in front, and gives it back.
TEST_F(Terminal, InstrumentsGoIntoBlocksAndOut)
{
    Start({ "offline" });
    Find("600000");
    const std::int16_t index = static_cast<std::int16_t>(GetActiveViewCodeIndex());
    const size_t before = g_userBlocks.size();
    // Two dialogs, one inside the other: the action for the inner one is queued before the click
    // that opens it. The Enter at the end is for the outer dialog, once the new block is there.
    InDialog<CAddToBlockDlg>([&](CAddToBlockDlg& dialog) {
        InDialog<CNewBlockDlg>([&](CNewBlockDlg& asked) {
            asked.SetDlgItemText(1290, "看好");
            robot.Key(VK_RETURN);
        });
        robot.Click(*dialog.GetDlgItem(1292));
        robot.Key(VK_RETURN);
    });
    frame->SendMessage(WM_COMMAND, CommandAddToBlock);
    robot.Rest();
    ASSERT_EQ(g_userBlocks.size(), before + 1);
    // The first letters of the two syllables, Kan and Hao.
    EXPECT_EQ(g_userBlocks.back().abbreviation, "KH");
    // Own blocks are numbered in the order of g_userBlocks: if there were 2 before, the new one is
    // FirstOwnBlock + 2.
    const int block = FirstOwnBlock + static_cast<int>(before);
    EXPECT_EQ(GetBlockCodes(block), IndexList { index });
    // Reads the blocks again from their files, so the name below can't come from what the dialog
    // left in memory.
    LoadBlockConfig();
    EXPECT_EQ(g_userBlocks.back().name, "看好"); // on the disk, too

    frame->SendMessage(WM_COMMAND, CommandOwnerBlocks);
    robot.Rest();
    // Must be queued before CommandRemoveFromBlocks, whose SendMessage doesn't return until this
    // dialog is closed.
    InDialog<CWhichBlocksDlg>([&](CWhichBlocksDlg& dialog) {
        dialog.SendMessage(WM_COMMAND, 1408);
        robot.Key(VK_RETURN);
    });
    frame->SendMessage(WM_COMMAND, CommandRemoveFromBlocks);
    robot.Rest();
    EXPECT_TRUE(GetBlockCodes(block).empty());
}

TEST_F(Terminal, TheManagerShowsTheFormulaThatWasJustMadeAndAllFollowItsNewName)
{
    // The first two are controls of the manager, the last two of the editor.
    constexpr int tree = 102, newButton = 104, codeEdit = 101, textEdit = 121;
    Start({ "offline" });
    std::string chosen;
    // Everything in here runs while CommandFormulas is still being handled below. The expectations
    // after that call are reached once IDCANCEL has closed the manager.
    InDialog<CFormulaManagerDlg>([&](CFormulaManagerDlg& manager) {
        InDialog<CFormulaDlg>([&](CFormulaDlg& editor) {
            editor.SetDlgItemText(codeEdit, "MINE");
            editor.SetDlgItemText(textEdit, "X:CLOSE;");
            editor.SendMessage(WM_COMMAND, IDOK);
        });
        // Returns after the editor has closed, so the tree can be asked at once which formula it
        // has selected.
        manager.SendMessage(WM_COMMAND, newButton);
        auto& list = dynamic_cast<CTreeCtrl&>(*manager.GetDlgItem(tree));
        chosen = list.GetItemText(list.GetSelectedItem());

        // Puts the name in three places that keep formulas by name: the common list, a pane, and a
        // string joined by bars. In the last one the rename must change MINE and leave KDJ alone.
        g_settings.commonIndicators.back() = "MINE";
        g_charts.indicators[0].paneNames[0] = "MINE";
        g_charts.indicators[0].extra[1] = "|KDJ|MINE";
        InDialog<CFormulaDlg>([&](CFormulaDlg& editor) {
            editor.SetDlgItemText(codeEdit, "YOURS");
            editor.SendMessage(WM_COMMAND, IDOK);
        });
        // Opens the editor for the selected formula, so it relies on the new one still being
        // selected.
        manager.SendMessage(WM_COMMAND, IDOK);
        manager.SendMessage(WM_COMMAND, IDCANCEL);
    });
    frame->SendMessage(WM_COMMAND, CommandFormulas);
    EXPECT_TRUE(chosen.starts_with("MINE")) << text::ToUtf8(chosen);
    EXPECT_EQ(g_settings.commonIndicators.back(), "YOURS");
    EXPECT_EQ(g_charts.indicators[0].paneNames[0], "YOURS");
    EXPECT_EQ(g_charts.indicators[0].extra[1], "|KDJ|YOURS");
}

// A program that is killed takes nothing along of what was set before.
TEST_F(Terminal, SettingsAreOnTheDiskAsSoonAsTheHandRests)
{
    Start({ "offline" });
    const std::string file = g_strUserPath + "user.ini";
    frame->SendMessage(WM_COMMAND, CommandBigFont);
    frame->SendMessage(WM_COMMAND, CommandLightScheme);
    // The commands came as messages, not from the user's hand. This key is real input, and the
    // rest after it is the moment at which the settings must be written.
    robot.Key(VK_DOWN);
    robot.Rest();
    EXPECT_EQ(ini::GetInt(file, "Other", "BigFontGrid"), 1);
    // Emptied while the program is still running, so the values below can come only from what is
    // on the disk.
    g_settings = {};
    ReadUserSettings();
    LoadSchemes();
    EXPECT_TRUE(g_settings.bigGridFont);
    // The scheme is kept as its distance from CommandDarkScheme, not as the command number.
    EXPECT_EQ(g_settings.colorScheme, CommandLightScheme - CommandDarkScheme);
}

TEST_F(Terminal, QuotesMoveWhileTheHostIsThereAndComeBackWithIt)
{
    CQuoteHost& host = TheHost();
    // Must be set before Start, because the program connects while it starts and the port is known
    // only from the running host.
    ini::SetInt(g_strHomePath + "Revazez.dll", "HQHOST", "Port01", host.MainPort());
    Start({ "connect" }); // signs in without a press
    ASSERT_TRUE(robot.WaitUntil([] { return g_bHqConnected != 0; }, 20000));
    Find("600000");
    // Taken from the host itself, so the test compares what arrived with what was there to send.
    const auto board = host.Market().Board();
    const auto truth = board->QuoteOf(*board->Find(Shanghai, "600000"));
    // Asked again and again while waiting, so it looks the record up anew and starts from an empty
    // quote each time.
    const auto isDelivered = [&truth] {
        QuoteRecord quote {};
        return g_stockTable->GetQuote(g_stockTable->FindCodeRecord("600000", Shanghai), &quote) && quote.volume == truth.volume
            && quote.last == truth.last;
    };
    EXPECT_TRUE(robot.WaitUntil(isDelivered, 20000));

    // A new login shows that the link was made anew. Waiting for g_bHqConnected to drop could miss
    // a quick return.
    const int logins = host.RequestCount(wire::TypeLoginAlt);
    host.DropLinks(); // the next link may stand before anybody sees that this one is gone
    EXPECT_TRUE(robot.WaitUntil([&] { return host.RequestCount(wire::TypeLoginAlt) > logins && g_bHqConnected; }, 30000));
    // Counted after the new login, so a higher number means that quotes are asked for over the new
    // link.
    const int quotes = host.RequestCount(wire::TypeQuotes);
    EXPECT_TRUE(robot.WaitUntil([&] { return host.RequestCount(wire::TypeQuotes) > quotes; }, 20000));
}

TEST_F(Terminal, PagesKeepTheirInstrumentWhenTheTablesAreLoadedAnew)
{
    Start({ "offline" });
    Find("600000");
    // Loading the tables anew may give an instrument another index, so the page has to find its
    // own again; the test therefore compares the code.
    frame->OnRelogin();
    robot.Rest();
    EXPECT_EQ(CodeInFront(), "600000");
}

} // namespace
