// What rooms register reaches the running program, and no number is taken twice.

#include "data/frame/FrameCommand.h"
#include "data/frame/FrameEvents.h"
#include "data/frame/Links.h"
#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/manage/CodeBlocksDlg.h"
#include "data/shell/AboutDlg.h"
#include "data/shell/KeyGuy.h"
#include "data/shell/MainMenu.h"
#include "data/store/LifeStep.h"
#include "data/store/settings/SettingsFile.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "tests/data/shell/Terminal.h"

#include <set>

namespace
{

class Rooms : public Terminal
{
protected:
    // The commands of the main menu as they follow each other.
    std::vector<int> MenuCommands() const
    {
        std::vector<int> commands;
        // A std::function, so that it can call itself. The commands of a submenu stand where the
        // submenu does, and the submenu itself adds no number.
        const std::function<void(const CMenu&)> collect = [&](const CMenu& menu) {
            for (int i = 0; i < menu.GetMenuItemCount(); ++i) {
                if (const CMenu* below = menu.GetSubMenu(i))
                    collect(*below);
                else
                    commands.push_back(menu.GetMenuItemID(i));
            }
        };
        collect(frame->GetMenuBar()->GetMenu());
        return commands;
    }
};

// The values count on from the ones given: 61001 to 61003 for commands, 31001 for the message and
// 31002 for the timer. Nothing in the program may use them, as the tests register them beside the
// real ones.
enum SpareNumber { SpareCommand = 61001, SecondSpareCommand, AbsentCommand, SpareMessage = 31001, SpareTimer };

TEST_F(Rooms, TakeNoCommandOrKeyTwice)
{
    Start({ "offline" });
    std::set<int> ids;
    for (const FrameCommand* command : FrameCommand::All()) {
        // Both ends belong to the range, so ranges that merely touch at one number already clash.
        for (int id = command->ids.first; id <= command->ids.last; ++id) {
            // A registered command must not also be known to the frame's own table, its functions
            // or its pages, or two places would answer to one number.
            const bool isOfFrame = frame->FindEntry(MessageEntry::Command, 0, id) || FindCommandFunction(id) || FindPageToOpen(id);
            EXPECT_TRUE(ids.insert(id).second && !isOfFrame && !FindPageOfCommand(id)) << "command " << id;
        }
    }
    // A key counts together with its modifiers: 9 with Ctrl and 9 with Alt are two, 9 with Ctrl
    // twice is a clash.
    std::set<std::pair<int, int>> keys;
    for (const ACCEL& key : CMainFrame::AllShortcuts())
        EXPECT_TRUE(keys.emplace(key.fVirt, key.key).second) << "the key of command " << key.cmd;
    const std::vector<int> menu = MenuCommands();
    // The bool counts as 1 or 0: an entry whose command has a target must stand in the menu
    // exactly once, and one without a target not at all.
    for (const MenuEntry* entry : MenuEntry::All())
        EXPECT_EQ(std::ranges::count(menu, entry->command), frame->HasTarget(entry->command, true)) << "menu entry " << entry->command;
}

TEST_F(Rooms, TakeNoMessageTimerTagOrNameTwice)
{
    Start({ "offline" });
    std::set<std::uint32_t> messages;
    for (const FrameMessageHandler* handler : FrameMessageHandler::All()) {
        const std::uint32_t message = handler->Message();
        EXPECT_TRUE(messages.insert(message).second && !frame->FindEntry(MessageEntry::Message, message, 0)) << "message " << message;
    }

    // Starts with the timers of the frame and the links, so a registered timer that takes one of
    // their numbers fails at its first insertion.
    std::set<int> timers { CHostFrame::DayTimer, CHostFrame::ClockTimer, CHostFrame::PreOpenTimer, CHostFrame::PolledTimer,
        CollectedKeysTimer };
    for (const auto& [timer, period] : CLinkSupervisor::Periods)
        timers.insert(timer);
    for (const FrameTimer* timer : FrameTimer::All())
        EXPECT_TRUE(timers.insert(timer->id).second) << "timer " << timer->id;

    using enum CLinkSupervisor::FrameTag;
    const std::set<int> ofLinks { SerialsTag, PushTag, StatusQuotesTag, NoticeTag, NoteTag, ExtLoginTag, SessionTag, LoginTag, LoginAltTag,
        ServerInfoTag };
    // Two replies may share a tag on different channels, but a tag of the links is refused on
    // every channel.
    std::set<std::pair<int, int>> tags;
    for (const FrameReply* reply : FrameReply::All())
        EXPECT_TRUE(tags.emplace(reply->channel, reply->tag).second && !ofLinks.contains(reply->tag)) << "tag " << reply->tag;

    // Of two links with the same prefix, Find can return only one, so the other fails here.
    for (const LinkCommand* link : LinkCommand::All())
        EXPECT_EQ(LinkCommand::Find(link->prefix), link) << "link " << link->prefix;
    std::set<std::string_view> stops;
    for (const TourStop* stop : TourStop::All())
        EXPECT_TRUE(stops.insert(stop->name).second) << "stop " << stop->name;
}

TEST_F(Rooms, AddACommandWithItsMenuEntryAndKey)
{
    std::vector<int> ran;
    bool isAllowed = true;
    // The functions hold references to ran and isAllowed, which therefore have to be declared
    // before the command and outlive it.
    const FrameCommand spare(
        { SpareCommand, SecondSpareCommand }, [&](CWnd&, int id) { ran.push_back(id); }, [&](CCmdUI& state) { state.Enable(isAllowed); });
    // The last function says that the command is not there, so the menu must leave its entry out.
    const FrameCommand absent(
        AbsentCommand, [](CWnd&) {}, {}, [] { return false; });
    // The third argument names the command that an entry follows. They are registered out of order
    // on purpose: second follows hidden, hidden follows first, and first follows the wizard. The
    // hidden entry does not show but still holds the place, which gives wizard, 甲, 乙.
    const MenuEntry second(SecondSpareCommand, "乙", AbsentCommand);
    const MenuEntry hidden(AbsentCommand, "无", SpareCommand);
    const MenuEntry first(SpareCommand, "甲", CommandWizard);
    const FrameShortcut key(SecondSpareCommand, ACCEL::FCONTROL, '9');
    Start({ "offline" });

    const std::vector<int> expected { CommandWizard, SpareCommand, SecondSpareCommand };
    const std::vector<int> menu = MenuCommands();
    // Finds the three only if they follow each other directly, with nothing in between.
    EXPECT_FALSE(std::ranges::search(menu, expected).empty());
    robot.Key('9', CRobot::Control);
    // The first key must have been handled before the command is disabled, or neither press would
    // run it.
    robot.Rest();
    isAllowed = false;
    robot.Key('9', CRobot::Control);
    robot.Rest();
    // One entry for two presses: a disabled command does not run by its key either.
    EXPECT_EQ(ran, std::vector<int> { SecondSpareCommand });
}

TEST_F(Rooms, GetTheirMessagesAndTimers)
{
    int ticks = 0;
    const FrameTimer timer(SpareTimer, 10, [&ticks] { ++ticks; });
    const FrameMessageHandler adds(SpareMessage, [](CWnd&, WPARAM one, LPARAM other) { return static_cast<LRESULT>(one) + other; });
    Start({ "offline" });
    // The sum shows that both parameters reach the handler and that its result comes back to the
    // sender.
    EXPECT_EQ(frame->SendMessage(SpareMessage, 3, 4), 7);
    // Two ticks, because a timer that fires only once would also give the first.
    EXPECT_TRUE(robot.WaitUntil([&ticks] { return ticks >= 2; }, 60000));
}

TEST_F(Rooms, FollowTheProgramFromItsStartOverANewLoginToItsEnd)
{
    std::string story;
    // Each hook adds its word and a space to the story, so one string shows which ran and in what
    // order.
    const auto tells = [&story](const char* what) { return [&story, what] { (story += what) += ' '; }; };
    const SettingsFile file(tells("read"));
    const LifeStep end(LifeStep::BeforeExit, 0, tells("end"));
    const LifeStep leaves(LifeStep::UserLeaves, 0, tells("leaves"));
    const LifeStep opened(LifeStep::FrameOpened, 0, tells("frame"));
    // Registered before login but with the higher number, so the story shows that the number
    // decides and not the order of registration.
    const LifeStep later(LifeStep::AfterLogin, 2, tells("later"));
    const LifeStep login(LifeStep::AfterLogin, 1, tells("login"));
    const LifeStep settings(LifeStep::AfterSettings, 0, tells("settings"));
    int held = -1;
    // Is asked to replace the number it holds, and then tells of the release.
    const InstrumentHolder holder([&held](const auto& numberOf) { held = numberOf(held); }, tells("release"));
    Start({ "offline" });
    // The exchange empties the story, so each comparison covers only what has happened since the
    // last one.
    EXPECT_EQ(std::exchange(story, {}), "read settings login later frame ");

    held = std::numeric_limits<std::int16_t>::max(); // no table has it
    ASSERT_TRUE(frame->OnRelogin());
    // A new login goes through the release and the login steps again, but neither reads the
    // settings nor opens the frame a second time.
    EXPECT_EQ(std::exchange(story, {}), "release login later ");
    EXPECT_EQ(held, -1);

    frame->asksBeforeLeaving = true;
    // Has to be prepared first, since the question appears within TearDown.
    InDialog<CDialog>([](CDialog& question) { question.EndDialog(IDOK); });
    // Called by hand while the steps and the story still exist. googletest calls it once more
    // after the body, so it has to bear a second call.
    TearDown();
    EXPECT_EQ(story, "leaves end ");
}

TEST_F(Rooms, TourStopsWorkInDialogsAndTellWhatWentWrong)
{
    Start({ "offline" });
    const std::string folder = g_strUserPath + "pictures";
    CTour tour(*frame, folder, 0);
    // Each visit makes its own stop; its name and the look given here end up in the names of the
    // pictures.
    const auto visit = [&tour](std::function<bool(CTour&)> what) { return tour.Visit(TourStop(0, "spare", std::move(what)), "dark"); };
    const auto showBlocks = [this] { frame->SendMessage(WM_SHOW_OWNER_BLOCKS, 0); };

    // The first dialog is opened by a command and must disable the frame, as a modal one does; the
    // second is opened by a function and has no work to do.
    EXPECT_TRUE(visit([&](CTour&) {
        return tour.InDialog<CAboutDlg>(CommandAbout, [&](CAboutDlg&) { return !frame->IsWindowEnabled(); })
            && tour.InDialog<CCodeBlocksDlg>(showBlocks);
    }));
    // One picture for each of the two dialogs.
    EXPECT_EQ(files::Find(folder + "\\*-spare-dark.png").size(), 2u);
    EXPECT_FALSE(g_modelessDialogs.Find<CCodeBlocksDlg>());

    int answer = 0;
    const auto confirm = [](CAboutDlg& dialog) {
        dialog.EndDialog(IDOK);
        return true;
    };
    EXPECT_TRUE(visit([&](CTour&) { return tour.InDialog<CAboutDlg>([&] { answer = CAboutDlg(frame).DoModal(); }, confirm); }));
    EXPECT_EQ(answer, IDOK) << "what the work has confirmed is not cancelled afterwards";

    EXPECT_FALSE(visit([&](CTour&) { return tour.InDialog<CAboutDlg>(CommandAbout, [](CAboutDlg&) { return false; }); }));
    // The next two visits wait for a dialog that does not come, so the wait is kept short.
    tour.patience = 20;
    EXPECT_FALSE(visit([&](CTour&) { return tour.InDialog<CAboutDlg>(SpareCommand); })) << "nothing opens";
    EXPECT_FALSE(visit([&](CTour&) { return tour.InDialog<CCodeBlocksDlg>(CommandAbout); })) << "another dialog opens";
    // The about dialog opened by the last visit is modal: if it were still open, the frame would
    // be disabled.
    EXPECT_TRUE(frame->IsWindowEnabled());
}

} // namespace
