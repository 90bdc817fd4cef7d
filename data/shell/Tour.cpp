#include "data/shell/Tour.h"

#include "data/shell/MainFrame.h"
#include "data/shell/MainMenu.h"
#include "data/store/LinkState.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/Robot.h"

#include <utility>

namespace
{

struct Stop
{
    const char* name;
    const char* typed; // into the page, with Enter
    int key;           // or a key
    int command;       // or a command
    bool opensWindow = false; // that waits for an answer: its picture is taken with the whole screen
};
constexpr Stop stops[] = {
    { "grid-a-shares", "7", 0, 0 },
    { "grid-ranking", "67", 0, 0 },
    { "grid-indexes", "12", 0, 0 },
    { "share", "600000", 0, 0 },
    { "share-klines", "96", 0, 0 },
    { "share-intraday", nullptr, VK_F5, 0 },
    { "share-weeks", "97", 0, 0 },
    { "index-weeks", "399001", 0, 0 },
    { "index-intraday", nullptr, VK_F5, 0 },
    { "future", "IF", 0, 0 },
    { "many", nullptr, 0, 33235 },
    { "news", nullptr, 0, CommandNews },
    { "indicator-desk", nullptr, 0, CommandIndicatorDesk },
    { "wizard", nullptr, '6', 0, true },
    { "menu", nullptr, 0, 0, true },
    { "formulas", nullptr, 0, CommandFormulas, true },
    { "about", nullptr, 0, CommandAbout, true },
};

constexpr unsigned settleMilliseconds = 2500; // replies come in while the picture waits

// Nobody is there to answer a message that comes up on the way, such as a link that broke: it would hold the tour for ever.
class CMessageCloser : public CWnd
{
public:
    void Start(CWnd& frame)
    {
        Create("TourMessages", {}, WS_POPUP, {}, &frame, 0);
        SetTimer(1, 1000);
    }
    void OnTimer(std::uintptr_t)
    {
        const auto* dialog = dynamic_cast<CDialog*>(GetActiveWindow());
        const HWND waiting = dialog && dialog->IsModal() ? dialog->m_hWnd : 0;
        // The tour's own dialogs are gone by the second look.
        if (std::exchange(m_waiting, waiting) == waiting && waiting)
            CRobot().Key(VK_RETURN);
    }
    DECLARE_MESSAGE_MAP()

private:
    HWND m_waiting = 0;
};
BEGIN_MESSAGE_MAP(CMessageCloser, CWnd)
    ON_WM_TIMER()
END_MESSAGE_MAP()

class CWalk
{
public:
    CWalk(CMainFrame& frame, std::string_view folder, CSize size) : m_frame(frame), m_folder(folder), m_size(size) {}

    void Run()
    {
        m_frame.MoveWindow({ { 0, 0 }, m_size });
        CMessageCloser closer;
        closer.Start(m_frame);
        m_robot.WaitUntil([] { return g_bHqConnected != 0; }, 10000);
        for (int scheme : { CommandDarkScheme, CommandLightScheme }) {
            m_scheme = scheme == CommandDarkScheme ? "dark" : "light";
            m_frame.SendMessage(WM_COMMAND, static_cast<WPARAM>(scheme));
            for (const Stop& stop : stops)
                stop.opensWindow ? LookIntoWindow(stop) : LookAtPage(stop);
        }
        m_frame.asksBeforeLeaving = false;
        m_frame.PostMessage(WM_CLOSE);
    }

private:
    std::string NextPicture(const Stop& stop) { return m_folder + text::Format("\\%02d-%s-%s.png", ++m_number, stop.name, m_scheme); }

    void Act(const Stop& stop)
    {
        if (stop.key >= '0' && stop.key <= '9')
            m_robot.Type(std::string(1, static_cast<char>(stop.key)));
        else if (stop.key)
            m_robot.Key(stop.key);
        else if (stop.command)
            m_frame.SendMessage(WM_COMMAND, static_cast<WPARAM>(stop.command));
        else
            m_frame.GetMenuBar()->OpenMenu(1);
    }

    void LookAtPage(const Stop& stop)
    {
        if (stop.typed) {
            const std::string typed = stop.typed;
            m_robot.Later([this, typed] {
                m_robot.Type(typed.substr(1));
                m_robot.Key(VK_RETURN);
            });
            m_robot.Type(typed.substr(0, 1));
        } else {
            Act(stop);
        }
        m_robot.WaitUntil([] { return false; }, settleMilliseconds);
        m_robot.SavePicture(m_frame, NextPicture(stop));
    }

    void LookIntoWindow(const Stop& stop)
    {
        const std::string picture = NextPicture(stop);
        m_robot.Later([this, picture] {
            m_robot.WaitUntil([] { return false; }, settleMilliseconds / 10);
            m_robot.SaveScreen(picture);
            m_robot.Key(VK_ESCAPE);
        });
        Act(stop);
        m_robot.Rest();
    }

    CMainFrame& m_frame;
    std::string m_folder;
    CSize m_size;
    CRobot m_robot;
    const char* m_scheme = "";
    int m_number = 0;
};

} // namespace

void StartTour(CMainFrame& frame, std::string_view folder, CSize size)
{
    files::CreateFolder(folder);
    CRobot().Later([walk = std::make_shared<CWalk>(frame, folder, size)] { walk->Run(); });
}
