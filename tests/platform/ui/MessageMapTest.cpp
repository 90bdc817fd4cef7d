/*
 * Sends commands, notices and a registered message to a window whose message map extends that of
 * its base class, and checks which handler ran. Handlers write notes, and Take collects and clears
 * them between cases. A child window adds notices that it may keep or leave to its parent.
 */
#include "platform/ui/Robot.h"
#include "platform/ui/Wnd.h"

#include "platform/base/Text.h"

#include <gtest/gtest.h>

namespace
{

std::uint32_t g_ownMessage; // known only at run time

class CBase : public CWnd
{
public:
    std::vector<std::string> notes;
    void Note(const char* format, auto... values) { notes.push_back(text::Format(format, values...)); }
    // Leaves the list empty, so each case sees its own notes alone.
    std::vector<std::string> Take() { return std::exchange(notes, {}); }

    void OnBaseCommand() { Note("base command"); }
    void OnBoth() { Note("base"); }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(CBase, CWnd)
    ON_COMMAND(10, OnBaseCommand)
    ON_COMMAND(11, OnBoth)
END_MESSAGE_MAP()

class CDerived : public CBase
{
public:
    void OnBoth() { Note("derived"); }
    void OnRange(int id) { Note("range %d", id); }
    // Taking part is not yet taking: false for 30 lets the search go on, although the note is
    // written.
    bool OnChoosing(int id)
    {
        Note("choosing %d", id);
        return id == 31;
    }
    // Also decides whether a command runs: 22 is disabled here, so sending it leaves no note from
    // OnRange.
    void OnUpdateRange(CCmdUI* ui)
    {
        ui->SetCheck(ui->m_nID == 21);
        ui->Enable(ui->m_nID != 22);
    }
    LRESULT OnRegistered(WPARAM wParam, LPARAM)
    {
        Note("registered %d", static_cast<int>(wParam));
        return 5;
    }
    void OnNotice() { Note("notice"); }
    void OnRecord(NMHDR* header, LRESULT* answer)
    {
        Note("record of %d", static_cast<int>(header->idFrom));
        *answer = 9;
    }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(CDerived, CBase)
    ON_COMMAND(11, OnBoth)
    ON_COMMAND_RANGE(20, 29, OnRange)
    ON_COMMAND_EX_RANGE(30, 31, OnChoosing)
    ON_UPDATE_COMMAND_UI_RANGE(20, 29, OnUpdateRange)
    ON_REGISTERED_MESSAGE(g_ownMessage, OnRegistered)
    ON_CONTROL(0x300, 40, OnNotice)
    ON_NOTIFY(-108, 41, OnRecord)
END_MESSAGE_MAP()

// Takes its own notices of one kind, lets the parent have the others.
class COwnNotices : public CWnd
{
public:
    int seen = 0;
    bool takes = false;
    // Sees the notice before the parent does. With false the parent's OnNotice still runs; with
    // true the notice ends here.
    bool OnOwn()
    {
        ++seen;
        return takes;
    }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(COwnNotices, CWnd)
    ON_CONTROL_REFLECT_EX(0x300, OnOwn)
END_MESSAGE_MAP()

} // namespace

TEST(MessageMap, FindsTheNearestHandlerThatTakesTheMessage)
{
    CDerived window;
    ASSERT_TRUE(window.Create("Derived", "", WS_OVERLAPPED, { 0, 0, 100, 100 }, nullptr, 0));
    COwnNotices child;
    ASSERT_TRUE(child.Create("Own", "", WS_CHILD, {}, &window, 40));
    // Set when the window already exists, so the map must read the variable as messages arrive and
    // not keep its earlier value. The next line shows that names differing in case alone share a
    // number.
    g_ownMessage = RegisterWindowMessage("SendMineMessage");
    EXPECT_EQ(RegisterWindowMessage("sendminemessage"), g_ownMessage);
    EXPECT_NE(RegisterWindowMessage("ReReadGGBWMessage"), g_ownMessage);

    NMHDR record { child.m_hWnd, 41, -108 };
    // For WM_COMMAND the low word of wParam is the id and the high word the notice code: 40 and
    // 0x300 in the child's case, and code 0 for plain commands.
    const struct { std::uint32_t message; WPARAM wParam; LPARAM lParam; std::vector<std::string> notes; } cases[] = {
        { WM_COMMAND, 10, 0, { "base command" } },
        { WM_COMMAND, 11, 0, { "derived" } },
        { WM_COMMAND, 20, 0, { "range 20" } },
        { WM_COMMAND, 22, 0, {} }, // grey
        { WM_COMMAND, 29, 0, { "range 29" } },
        { WM_COMMAND, 30, 0, { "choosing 30" } },
        { WM_COMMAND, 99, 0, {} },
        { g_ownMessage, 3, 0, { "registered 3" } },
        { WM_COMMAND, MAKEWPARAM(40, 0x300), static_cast<LPARAM>(child.m_hWnd), { "notice" } },
        { WM_NOTIFY, 41, reinterpret_cast<LPARAM>(&record), { "record of 41" } },
    };
    for (const auto& [message, wParam, lParam, notes] : cases) {
        window.SendMessage(message, wParam, lParam);
        EXPECT_EQ(window.Take(), notes) << message << " " << wParam;
    }
    EXPECT_EQ(window.SendMessage(WM_NOTIFY, 41, reinterpret_cast<LPARAM>(&record)), 9);
    // A broadcast answers 0, not the 5 from OnRegistered. The last note is taken because the
    // WM_NOTIFY just before left one too.
    EXPECT_EQ(SendMessage(HWND_BROADCAST, g_ownMessage, 4), 0);
    EXPECT_EQ(window.Take().back(), "registered 4");

    EXPECT_EQ(child.seen, 1);
    child.takes = true;
    window.SendMessage(WM_COMMAND, MAKEWPARAM(40, 0x300), static_cast<LPARAM>(child.m_hWnd));
    EXPECT_EQ(child.seen, 2);
    EXPECT_TRUE(window.Take().empty());

    // With a state object OnCmdMsg asks for the state and runs no command. It answers false for
    // 50, which no update entry covers.
    CCmdUI state;
    state.m_nID = 21;
    EXPECT_TRUE(window.OnCmdMsg(21, 0, &state));
    EXPECT_EQ(state.m_check, 1);
    EXPECT_FALSE(window.OnCmdMsg(50, 0, &state));
}
