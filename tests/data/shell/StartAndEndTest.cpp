/*
 * Starts, ends and kills the whole terminal within one process and checks what its files bring
 * back, also after damage, on a full disk, beside a second program or at the end of the session.
 * Begin clears the global memory before it starts the program, so what a later start knows has to
 * come from the folder. End closes it in the regular way, while Kill undoes whatever that closing
 * wrote. FilesOf takes pictures of whole folders for comparison. Tests that change globals which
 * outlive the program set them back themselves, after End.
 */
#include "data/bridge/ModuleEntries.h"
#include "data/bridge/ModuleServices.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/GridCommands.h"
#include "data/manage/AddToBlockDlg.h"
#include "data/manage/BlockEditing.h"
#include "data/grids/GridColumns.h"
#include "data/grids/GridMenus.h"
#include "data/grids/GridTabs.h"
#include "data/info/notices/PublishNoticeDlg.h"
#include "data/info/notices/UrgentNotices.h"
#include "data/login/AdvancedAccount.h"
#include "data/login/LoginDlg.h"
#include "data/login/SavedPasswords.h"
#include "data/pages/ChartStates.h"
#include "data/pages/IndicatorTemplates.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/MainConfig.h"
#include "data/quote/SessionWatch.h"
#include "data/shell/MainMenu.h"
#include "data/shell/Schemes.h"
#include "data/store/history/DataChecks.h"
#include "data/store/blocks/Marks.h"
#include "data/store/table/TradingTime.h"
#include "data/store/blocks/UserBlocks.h"
#include "modules/api/NewsClient.h"
#include "modules/formulacalc/CalcInterface.h"
#include "modules/portfoliobook/NotesDlg.h"
#include "modules/usersync/UserSync.h"
#include "platform/base/UserFiles.h"
#include "platform/ui/Session.h"
#include "tests/FullDisk.h"
#include "tests/data/shell/Terminal.h"

#include <fcntl.h>
#include <map>
#include <random>
#include <sys/file.h>
#include <unistd.h>

namespace
{

using Files = std::map<std::string, std::string>;

// All files in and below a folder, with their bytes.
Files FilesOf(const std::string& folder)
{
    // The map sorts by path, so two pictures of a folder compare equal whatever order the system
    // lists its files in. A file that can't be read counts as an empty one.
    Files all;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(files::NativePath(folder))) {
        if (const std::string path = files::FromNativePath(entry.path()); entry.is_regular_file())
            all[path] = files::Read(path).value_or("");
    }
    return all;
}

// Lets a test start the program several times on the same user folder, with a call of End or Kill
// between two calls of Begin.
class StartAndEnd : public Terminal
{
protected:
    // Hears also what the program says before its first rest.
    void Begin(std::vector<std::string> arguments = { "offline" })
    {
        // The process goes on between two starts, so memory left from the last one would hide what
        // the files fail to bring back.
        g_stockTable = std::make_unique<CStockTable>();
        ResetConnectThrottle();
        g_settings = {};
        g_charts = {};
        OverlayMemory = {};
        messages.clear();
        app = std::make_unique<CTerminalApp>();
        // InitInstance reads the arguments, so they have to be there before it runs.
        app->m_arguments = std::move(arguments);
        ASSERT_TRUE(app->InitInstance());
        HearMessages();
        frame = CMainFrame::Current();
        // Otherwise End would wait for an answer to the question about leaving; tests of that
        // question turn it on again.
        frame->asksBeforeLeaving = false;
        RestHand();
    }
    // The test framework calls TearDown once more after the test, so it has to bear a second call
    // with the program already gone.
    void End() { TearDown(); }
    ~StartAndEnd() override
    {
        g_charts = {};
        OverlayMemory = {};
        CWinApp(); // whatever has quit, the next test's loops run
    }

    // Shift is input that changes no setting. With a rest on both sides it gives the program the
    // pause in which it saves what has changed, so tests call this after changes made directly in
    // memory.
    void RestHand()
    {
        robot.Rest();
        robot.Key(VK_SHIFT);
        robot.Rest();
    }
    // The folder stays as it is at this moment.
    void Kill()
    {
        // Taken before End, since a regular end saves and would hide what a killed program had not
        // yet written.
        const Files before = FilesOf(g_strUserPath);
        End();
        // Everything is deleted first, because putting the old files back wouldn't remove those
        // that End has added.
        for (const auto& [path, bytes] : FilesOf(g_strUserPath))
            files::Delete(path);
        for (const auto& [path, bytes] : before)
            files::Replace(path, bytes);
    }
    void MakeBlock(const char* name)
    {
        // Each dialog is prepared before the command that opens it: the outer handler prepares the
        // inner one, then sends the command for a new block. The last Return accepts the outer
        // dialog, which puts the instrument in front into the block.
        InDialog<CAddToBlockDlg>([this, name](CAddToBlockDlg& dialog) {
            InDialog<CNewBlockDlg>([this, name](CNewBlockDlg& asked) {
                asked.SetDlgItemText(1290, name);
                robot.Key(VK_RETURN);
            });
            dialog.SendMessage(WM_COMMAND, 1292);
            robot.Key(VK_RETURN);
        });
        frame->SendMessage(WM_COMMAND, CommandAddToBlock);
        robot.Rest();
    }
    // To the user caller7.
    static void OfferAdvancedQuotes()
    {
        // The test's own host serves the advanced quotes, at whatever port it has in this run.
        // Host list, engine entry and account must all be written before Begin.
        const std::string hosts = text::Format("HostNum=1\r\nIPAddress01=127.0.0.1\r\nPort01=%d\r\n", TheHost().MainPort());
        files::Replace(g_strHomePath + "qzvcomte.dat", "[L2HOST]\r\n" + hosts);
        ini::SetInt(g_strHomePath + "l2plugin.cfg", "Version", "HasLevel2Engine", 1);
        ASSERT_TRUE(SetLocalAccount(g_strHomePath + "accounts.ini", "caller7", "hush4711"));
    }
    // Tests read and write this as an ini file, whatever its ending.
    static std::string Configuration() { return g_strHomePath + "Revazez.dll"; }
};

TEST_F(StartAndEnd, DamagedFilesGiveTheDefaultsAndAreKept)
{
    // Those that a first run doesn't leave behind.
    const Files others = {
        { "usercomm.ini", "[USER]\r\nUserName=zhang\r\n" }, { "mark.dat", "[MARK]\r\n01600000=3\r\n" }, { "shortcut.dat", "pf,1,600000\r\n" },
        { "formula.txt", "[OWN]\r\nnumber=500\r\nformula=\r\n    CLOSE;\r\n" }, { "formulaparameters.ini", "[0.MACD]\r\nSHORT=5,5,5,5,5,5\r\n" },
        { "pad\\own.sp", "[DEAFULTGP]\r\nCmdNum=1\r\n" }, { "blocknew\\ZXG.blk", "1600000\r\n" }, { "PriPack.dat", std::string(sizeof(TemplateRecord), '\0') },
        { "PriBand.dat", std::string(sizeof(TemplateBindRecord), '\0') },
    };
    const char* const binaries[] = { "scheme.dat", "colwidth.dat", "user_fx.dat", "overlap.dat", "gridtab.dat", "blocknew\\blocknew.cfg",
        "blocknew\\blocknew.clr", "tmp\\needautoup.dat", "PriPack.dat", "PriBand.dat" };
    Begin();
    // Two blocks give the files of block names and colours some content that can be damaged.
    g_userBlocks = { { "一号", "YH", {} }, { "二号", "EH", {} } };
    ASSERT_TRUE(SaveBlockConfig() && SaveBlockColors() && SaveGridTabs() && SaveNeedAutoUpFile({}));
    // The files are read after the end, when everything has been saved.
    End();
    files::CreateFolder(market.UserFile("pad"));
    Files sound = others;
    // emplace leaves names alone that are there already, so PriPack.dat and PriBand.dat keep the
    // records given above.
    for (const char* name : binaries)
        sound.emplace(name, files::Read(market.UserFile(name)).value_or(""));
    sound["user.ini"] = *files::Read(market.UserFile("user.ini"));

    // The fixed seed gives the same damage in each run, so a failure can be repeated.
    std::mt19937 random(5);
    // hitsText tells whether the damage also spoils plain text. Losing the last three bytes leaves
    // the earlier lines readable; the other two kinds leave nothing of use.
    const struct
    {
        const char* name;
        std::function<std::string(std::string)> spoil;
        bool hitsText;
    } damages[] = {
        { "cut off", [](std::string bytes) { return bytes.substr(0, bytes.size() - 3); }, false },
        { "erased", [](std::string bytes) { return std::string(bytes.size(), '\xFF'); }, true },
        { "other bytes", [&random](std::string bytes) {
            // One half of the draws gives odd bytes, the other half 1 to 8, so no byte is ever
            // zero.
            std::ranges::generate(bytes, [&random] { return static_cast<char>(random() % 2 ? random() | 1 : 1 + random() % 8); });
            return bytes;
        }, true },
    };
    // Grows over the rounds, so copies kept in an earlier round are checked again after each later
    // one.
    Files kept;
    for (int round = 0; const auto& damage : damages) {
        SCOPED_TRACE(damage.name);
        // The rounds expect .bad, .2.bad and .3.bad, because a copy kept earlier may not be
        // overwritten.
        const std::string ending = ++round == 1 ? ".bad" : text::Format(".%d.bad", round);
        for (const auto& [name, bytes] : sound) {
            // In the first round the block list stays sound and a .bad file is laid beside it by
            // hand. That way its copies are numbered like all the others in the next rounds.
            if (name.ends_with(".blk") && !damage.hitsText) // a list without its last line end is as good as any
                files::Replace(market.UserFile(name + ending), kept[name + ending] = "of earlier days");
            else
                files::Replace(market.UserFile(name), kept[name + ending] = damage.spoil(bytes));
        }
        Begin();
        Find("600000");
        EXPECT_EQ(CodeInFront(), "600000");
        EXPECT_TRUE(IsDefaultColumnOrder() && IsDefaultColumnWidth());
        EXPECT_EQ(g_schemes.size(), static_cast<size_t>(BuiltInSchemeCount));
        EXPECT_EQ(g_charts.indicators[0].paneNames[0], "MA");
        EXPECT_TRUE(g_userBlocks.empty() && OverlayMemory.codes.empty() && g_templates.empty());
        EXPECT_EQ(g_blockColors[0].name, "自选股");
        EXPECT_EQ(files::Exists(market.UserFile("formula.txt")), !damage.hitsText); // whole lines of a text still count
        // However many files are damaged, the user gets a single message, and it has to name this
        // round's ending.
        ASSERT_EQ(messages.size(), 1u);
        EXPECT_NE(messages[0].find(ending), std::string::npos);
        End();
        for (const auto& [name, bytes] : kept)
            EXPECT_TRUE(files::Read(market.UserFile(name)) == bytes) << name;
    }
    // The last end has written sound files again, so this start has nothing to complain of.
    Begin();
    EXPECT_TRUE(messages.empty());
}

TEST_F(StartAndEnd, AKillTakesNothingAlong)
{
    Begin();
    frame->SendMessage(WM_COMMAND, CommandBonds);
    robot.Rest();
    const std::string marked = CodeInFront();
    frame->SendMessage(WM_COMMAND, CommandRemoveMark + 3);
    // Set directly in memory, without any command that could save it at once; only the program's
    // own look for changes can find it.
    GetGridColumnSettings().widths[6] = 12;
    Find("600000");
    MakeBlock("看好");
    // The commands count from one pane, so four further on means the five panes expected below.
    g_viewList.ActiveView()->SendMessage(WM_COMMAND, CommandFirstPaneCount + 4);
    OverlayMemory.codes = { { Shanghai, "999999" } };
    robot.Key(VK_UP); // fewer bars
    RestHand();
    const int bars = g_charts.barCount;
    EXPECT_LT(bars, 130);
    g_charts.isBackwardFromDate = true; // a change of a setting that another room adds, and of nothing else
    RestHand();
    g_settings.sortIndicators[1] = "OWN";
    // No rest follows before the kill, so the new name has to be saved during this very call.
    g_formulas->onChanged({ .code = "OWN" }, { .code = "MINE" }); // its file has the new name at once
    // From here on only what was on the disk at this moment may be found again.
    Kill();

    Begin();
    EXPECT_EQ(CodeInFront(), marked);
    EXPECT_EQ(g_stockTable->GetCodeRecord(GetActiveViewCodeIndex())->mark, 3);
    EXPECT_EQ(GetGridColumnSettings().widths[6], 12);
    EXPECT_EQ(GetBlockCodes(FindUserBlockByName("看好")).size(), 1u);
    EXPECT_TRUE(std::ranges::any_of(g_charts.indicators, [](const IndicatorGroup& group) { return group.paneCount == 5; }));
    EXPECT_EQ(OverlayMemory.codes.size(), 1u);
    EXPECT_EQ(g_charts.barCount, bars);
    EXPECT_TRUE(g_charts.isBackwardFromDate);
    EXPECT_EQ(g_settings.sortIndicators[1], "MINE");
}

TEST_F(StartAndEnd, ANewBlockSparesAListThatHasLostItsBlock)
{
    files::CreateFolder(market.UserFile("blocknew"));
    // A list without an entry in the block configuration. The new block is abbreviated KH too and
    // would take over this file, so the old list has to be moved aside with its content intact.
    files::Replace(market.UserFile("blocknew\\KH.blk"), "0000001\r\n");
    Begin();
    MakeBlock("看好");
    EXPECT_EQ(files::Read(market.UserFile("blocknew\\KH.blk.bad")), "0000001\r\n");
}

TEST_F(StartAndEnd, AFullDiskIsToldOnceAndDestroysNothing)
{
    Begin();
    const Files before = FilesOf(g_strUserPath);
    {
        // Writing fails as long as this object lives, that is up to the closing brace.
        const CFullDisk full;
        frame->SendMessage(WM_COMMAND, CommandLightScheme);
        frame->SendMessage(WM_COMMAND, CommandBigFont);
        GetGridColumnSettings().widths[6] = 12;
        RestHand();
        // The second rest tries to save again and fails again, but mustn't raise another message.
        RestHand();
        frame->SendMessage(WM_COMMAND, CommandRemoveMark + 3);
        AddCodeToBlock(ConditionBlock, "000001", Shenzhen);
        AddCodeToBlock(ConditionBlock, "600000", Shanghai);
        RestHand();
    }
    ASSERT_EQ(messages.size(), 1u);
    EXPECT_TRUE(messages[0].starts_with("设置不能存盘!"));
    const int marked = GetActiveViewCodeIndex();
    // What couldn't be saved has to stay in memory, and this is compared with the block after the
    // next start.
    const IndexList block = GetBlockCodes(ConditionBlock);
    EXPECT_EQ(g_stockTable->GetCodeRecord(marked)->mark, 3);
    ASSERT_GE(block.size(), 2u);
    // Byte for byte the same: a refused save may neither shorten a file nor leave a new one
    // behind.
    EXPECT_TRUE(FilesOf(g_strUserPath) == before);

    RestHand(); // there is room again
    // A kill and not an end, so the values can only have been saved by the rest before it.
    Kill();
    Begin();
    EXPECT_TRUE(g_settings.bigGridFont);
    // The schemes are numbered by the distance of their commands from the first one.
    EXPECT_EQ(g_settings.colorScheme, CommandLightScheme - CommandDarkScheme);
    EXPECT_EQ(GetGridColumnSettings().widths[6], 12);
    EXPECT_EQ(g_stockTable->GetCodeRecord(marked)->mark, 3);
    EXPECT_EQ(GetBlockCodes(ConditionBlock), block);
}

TEST_F(StartAndEnd, AFullDiskKeepsTheProgramOpenUntilTheDayIsSaved)
{
    Begin();
    // Held in an optional so that the second question's handler can end the shortage while the
    // program waits for an answer.
    std::optional<CFullDisk> full(std::in_place);
    GetGridColumnSettings().widths[6] = 12;
    std::string reason;
    InDialog<CDialog>([&](CDialog& question) {
        constexpr int reasonText = 101;
        reason = question.GetDlgItemText(reasonText);
        // Escape turns down leaving without the save, so the window must still be there.
        robot.Key(VK_ESCAPE);
    });
    frame->SendMessage(WM_CLOSE);
    robot.Rest();
    // Longer than the fixed first line, so a reason follows it.
    EXPECT_GT(reason.size(), std::string_view("设置不能存盘!\n").size());
    ASSERT_TRUE(frame->IsWindowVisible());

    InDialog<CDialog>([&](CDialog& question) {
        // There has to be room before Retry is clicked, since the click saves at once.
        full.reset();
        robot.Click(*question.GetDlgItem(IDRETRY));
    });
    frame->SendMessage(WM_CLOSE);
    End();
    Begin();
    EXPECT_EQ(GetGridColumnSettings().widths[6], 12);
}

TEST_F(StartAndEnd, WhatAFullDiskRefusedFollowsItsBlockToAnotherName)
{
    Begin();
    g_userBlocks = { { "一号", "YH", {} } };
    InDialog<CNewBlockDlg>([](CNewBlockDlg& asked) {
        constexpr int abbreviationEdit = 1037;
        asked.SetDlgItemText(abbreviationEdit, "EH");
        {
            // The disk is full only while the code is added. The code is therefore still unsaved
            // under the old abbreviation when the new one is accepted.
            const CFullDisk full;
            AddCodeToBlock(FirstOwnBlock, "600000", Shanghai);
        }
        asked.SendMessage(WM_COMMAND, IDOK);
    });
    RenameUserBlock(*frame, FirstOwnBlock);
    RestHand();
    EXPECT_EQ(GetUserBlockAbbr(FirstOwnBlock), "EH");
    EXPECT_EQ(GetBlockCodes(FirstOwnBlock).size(), 1u);
    // The late save has to go to the new name; writing to the old one would leave a list that
    // belongs to no block.
    EXPECT_FALSE(files::Exists(GetBlockFileName("YH")));
}

TEST_F(StartAndEnd, TheEndOfTheSessionAsksNobodyAndLosesNothing)
{
    Begin();
    frame->asksBeforeLeaving = true;
    Find("600000");
    QuitOnSignals();
    const std::string diary = market.UserFile("diary.txt");
    InDialog<CAddToBlockDlg>([&](CAddToBlockDlg& dialog) {
        // Changed in memory only, so it must be saved on the way out although no dialog is
        // accepted.
        g_settings.autoPageSeconds = 33;
        InDialog<CNotesDlg>([](CNotesDlg& notes) {
            notes.SetDlgItemText(CNotesDlg::TextEdit, "理由");
            // The signal comes with two modal dialogs open, one inside the other, and a text not
            // yet saved. Both have to close without a question, and the text has to reach the
            // diary.
            std::raise(SIGTERM);
        });
        CNotesDlg(&dialog, "投资日记", diary, "", 0).DoModal();
    });
    // Posted and not sent, so that the dialogs open inside Run, as they do in a running program.
    frame->PostMessage(WM_COMMAND, CommandAddToBlock);
    app->Run();
    EXPECT_EQ(app->ExitInstance(), 0);
    app.reset();
    // Signal handlers belong to the process, so the defaults are put back for the tests that
    // follow.
    for (const int number : { SIGTERM, SIGHUP, SIGINT })
        std::signal(number, SIG_DFL);
    EXPECT_EQ(ini::GetInt(market.UserFile("user.ini"), "Other", "AutoPageTime"), 33);
    EXPECT_NE(files::Read(diary).value_or("").find("理由"), std::string::npos);
    EXPECT_EQ(g_hMainWnd, 0u);
}

TEST_F(StartAndEnd, ASecondProgramLeavesTheFirstOnesFilesAlone)
{
    Begin();
    frame->SendMessage(WM_COMMAND, CommandBigFont);
    OverlayMemory.codes = { { Shanghai, "999999" } };
    End();
    // Plays the first program. Such a lock belongs to the opened file and not to the process, so
    // the second program is refused although it runs in the same process.
    const int first = ::open(files::NativePath(market.UserFile("running.lock")).c_str(), O_RDWR);
    ASSERT_EQ(::flock(first, LOCK_EX | LOCK_NB), 0);
    const Files before = FilesOf(g_strUserPath);
    // Emptied so that the files would change if the second program saved its own state over them.
    OverlayMemory = {};
    // Answers for the first program. It waits until the second one has called it to the front, so
    // join returns only if that call was made.
    std::thread running([] {
        while (!WasCalledToFront())
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
    });
    CTerminalApp second;
    EXPECT_FALSE(second.InitInstance());
    // Giving way to a running program counts as a regular end, unlike the failed start in the next
    // test.
    EXPECT_EQ(second.ExitInstance(), 0);
    running.join();
    EXPECT_TRUE(FilesOf(g_strUserPath) == before);
    ::close(first);
}

TEST_F(StartAndEnd, AStartThatFailsSaysSoOnceAndEnds)
{
    // Without this file the start can't succeed.
    files::Delete(market.UserFile("hq_cache\\szex.tnf"));
    g_stockTable = std::make_unique<CStockTable>();
    CTerminalApp failing;
    failing.m_arguments = { "offline" };
    int boxes = 0;
    bool hasEnded = false;
    // Closes each box that comes up and counts it, then queues itself again. InitInstance blocks
    // while a box is open, so this has to run from within its message loop.
    std::function<void()> press = [&] {
        if (hasEnded)
            return;
        if (CWnd::GetActiveWindow()) {
            ++boxes;
            robot.Key(VK_RETURN);
        }
        robot.Later(press);
    };
    robot.Later(press);
    EXPECT_FALSE(failing.InitInstance());
    hasEnded = true;
    // Runs the call that is still queued while press and the counters exist; as hasEnded is set,
    // it doesn't queue another.
    robot.Rest();
    EXPECT_EQ(failing.ExitInstance(), EXIT_FAILURE);
    EXPECT_EQ(boxes, 1);
    // The failed start must have given the folder back, or it couldn't be taken here.
    EXPECT_TRUE(TakeUserFolder());
    LeaveUserFolder();
}

TEST_F(StartAndEnd, TheConfigurationTakesEffect)
{
    for (const auto& [key, value] :
        { std::pair("UseSWHY", 1), { "ProgramMode", 3 }, { "TradChinese", 1 }, { "LinkOpenMode", 2 }, { "WhichScreen", 2 } })
        ini::SetInt(Configuration(), "Version", key, value);
    ini::SetInt(Configuration(), "Other", "WriteLog", 1);
    files::Replace(g_strHomePath + "QzvW.Ini", "[TIME]\r\nSZHSS=930\r\nSHQSK=2000\r\n");
    // The session tables outlive the program, so Shenzhen's is kept and put back at the end.
    const SessionTable standard = GetSessionTable(Shenzhen);
    Begin();
    Find("000001");
    robot.Key(VK_F5); // a day that is longer than the usual one
    robot.Rest();
    // The usual 240 minutes and 30 more from the later close. Shanghai's entry is refused, so it
    // keeps its 240.
    EXPECT_EQ(CountTradeMinutes(GetSessionTable(Shenzhen)), 270);
    EXPECT_EQ(CountTradeMinutes(GetSessionTable(Shanghai)), 240); // not with an opening after the close
    EXPECT_EQ(g_state.specialClassification, 2);
    EXPECT_TRUE(HasServiceZoneMenu() && CheckTradChineseEdition());
    EXPECT_EQ(g_moduleServices.linkMode, LinkInWindow);
    CRect place;
    frame->GetWindowRect(&place);
    EXPECT_TRUE(GetWorkArea().PtInRect(place.CenterPoint())); // there is no second screen
    End();
    EXPECT_TRUE(files::Exists(market.UserFile("terminal_20261225.log")));
    g_sessionTables[Shenzhen] = standard;
    g_moduleServices.linkMode = LinkInPage;
}

TEST_F(StartAndEnd, AnEditorPublishesANoticeAndReadsIt)
{
    constexpr int editors = 4;
    OfferAdvancedQuotes();
    OtCacheRecord level {};
    text::SetField(level.text, "A-5");
    SaveOtCacheRecord(level);
    // A round of one millisecond instead of the usual one, so the test needn't wait for it; the
    // old length is set again below.
    const int usualRound = std::exchange(CSessionWatch::roundMilliseconds, 1);
    Begin({ "connect", "externzh:caller7|hush4711" });
    EXPECT_TRUE(robot.WaitUntil([] { return g_sessionWatch.IsSessionActive(); }, 30000));
    InDialog<CPublishNoticeDlg>([](CPublishNoticeDlg& dialog) {
        static_cast<CComboBox*>(dialog.GetDlgItem(CPublishNoticeDlg::GroupCombo))->SetCurSel(editors);
        dialog.SetDlgItemText(CPublishNoticeDlg::ContentEdit, "收盘后维护");
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    frame->SendMessage(WM_COMMAND, CommandPublishNotice);
    std::string read;
    // The test opens no window here: the published notice has to come back from the host and raise
    // this dialog by itself. A text in read tells that it did.
    InDialog<CUrgentNoticeDlg>([&](CUrgentNoticeDlg& dialog) {
        read = dialog.text;
        dialog.PostMessage(WM_CLOSE); // a key would come too early
    });
    EXPECT_TRUE(robot.WaitUntil([&] { return !read.empty(); }, 30000));
    EXPECT_EQ(read, "收盘后维护");
    EXPECT_EQ(messages, std::vector<std::string> { "发布通告成功!" });
    End();
    CSessionWatch::roundMilliseconds = usualRound;
    SetAdvancedQuoteMode(0);
    g_callersAccount = {};
}

TEST_F(StartAndEnd, ABrokenLinkOfAdvancedQuotesComesBackToItsOwnHost)
{
    OfferAdvancedQuotes();
    // A return to the ordinary host therefore can't succeed, and a new connection can only be one
    // to the host of the advanced quotes.
    ini::SetInt(Configuration(), "HQHOST", "Port01", 1); // ordinary quotes are nowhere to be had
    Begin({ "connect", "externzh:caller7|hush4711" });
    ASSERT_TRUE(g_bLevel2Login && g_bHqConnected);
    // Counted before the links are dropped. The connected flag may still be set just afterwards,
    // so only a further login proves that the program came back.
    const int logins = TheHost().RequestCount(wire::TypeLoginAlt);
    TheHost().DropLinks();
    EXPECT_TRUE(robot.WaitUntil([&] { return TheHost().RequestCount(wire::TypeLoginAlt) > logins && g_bHqConnected; }, 30000));
    End();
    SetAdvancedQuoteMode(0);
    g_callersAccount = {};
}

TEST_F(StartAndEnd, TheCallersAccountSignsInAndLeavesNoTrace)
{
    OfferAdvancedQuotes();
    ini::SetInt(Configuration(), "Other", "WriteLog", 1);
    // Another user with a saved password is on file, so the caller's account has a place where it
    // could wrongly be stored.
    ini::SetText(market.UserFile("usercomm.ini"), "USER", "UserName", "zhang");
    ini::SetInt(market.UserFile("usercomm.ini"), "USER", "SavePass", 1);
    // In the place of the program, to hear how it is started again.
    const std::string program = g_strHomePath + std::filesystem::read_symlink("/proc/self/exe").filename().native();
    // Writes the arguments it gets to a second name and moves the file, so that told is complete
    // as soon as it exists.
    files::Replace(program, "#!/bin/sh\necho \"$@\" > told.new && mv told.new told\n");
    std::filesystem::permissions(files::NativePath(program), std::filesystem::perms::owner_all);

    Begin({ "connect", "externzh:caller7|hush4711" });
    EXPECT_TRUE(g_bLevel2Login);
    EXPECT_EQ(g_quoteLogin.user, "caller7");
    EXPECT_TRUE(robot.WaitUntil([] { return g_bHqConnected != 0; }, 30000));
    frame->asksBeforeLeaving = true;
    InDialog<CDialog>([this](CDialog& question) {
        // This button has the program started again, which runs the script put in its place.
        robot.Click(*question.GetDlgItem(IDRETRY));
        question.PostMessage(WM_COMMAND, IDOK); // should that button do nothing
    });
    End();
    SetAdvancedQuoteMode(0);
    g_callersAccount = {};
    ASSERT_TRUE(robot.WaitUntil([] { return std::filesystem::exists(files::NativePath(g_strHomePath) / "told"); }, 20000));
    // The new start gets this one argument; the caller's name and password must not be handed on
    // where other processes can read them.
    EXPECT_EQ(files::Read(g_strHomePath + "told"), "nodetect\n");

    // This file was written by the test itself and holds the account, so it has to go before the
    // search.
    files::Delete(g_strHomePath + "accounts.ini");
    for (const std::string& folder : { market.Path(), files::UserDataFolder() }) {
        for (const auto& [path, bytes] : FilesOf(folder))
            EXPECT_TRUE(bytes.find("caller7") == std::string::npos && bytes.find("hush4711") == std::string::npos) << path;
    }
    for (const auto prefix : { LoginPasswordPrefix, TerminalPasswordPrefix }) { // they are enciphered
        std::string saved;
        ReadSavedPassword(prefix, saved);
        EXPECT_NE(saved, "hush4711");
    }
}

TEST_F(StartAndEnd, NothingIsWrittenIntoAnInstallFolderThatHasAStandIn)
{
    const std::string own = market.Path() + "own\\";
    userfiles::SetStandIn(g_strHomePath, own);
    SetFolders(std::string(g_strHomePath), std::string(g_strUserPath));
    const Files before = FilesOf(g_strHomePath);
    Begin();
    EXPECT_TRUE(QZV_MakeWebPage(1, 0, 0, nullptr, 0, 0, 0, 0));
    EXPECT_TRUE(INFO_AskGGCjzx(4, Shanghai, "600000", 0));
    End();
    // The redirection is global too and would catch the writes of later tests.
    userfiles::SetStandIn({}, {});
    EXPECT_TRUE(FilesOf(g_strHomePath) == before);
    for (const char* name : { "webs\\gppage_1.htm", "webs\\web_cache\\xw600000.htm", "T0001\\adv_user" })
        EXPECT_TRUE(files::Exists(own + name)) << name;
}

} // namespace
