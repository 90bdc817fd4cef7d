#include "data/shell/Tour.h"

#include "data/shell/MainFrame.h"
#include "data/shell/MainMenu.h"
#include "data/store/LinkState.h"
#include "platform/base/Files.h"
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
};
constexpr Stop stops[] = {
    { "grid-a-shares", "7", 0, 0 },
    { "grid-ranking", "67", 0, 0 },
    { "grid-indexes", "12", 0, 0 },
    { "share-klines", "600000", 0, 0 },
    { "share-intraday", nullptr, VK_F5, 0 },
    { "share-weeks", "97", 0, 0 },
    { "index-klines", "399001", 0, 0 },
    { "index-intraday", nullptr, VK_F5, 0 },
    { "future", "IF", 0, 0 },
    { "many", nullptr, 0, 33235 },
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

void Walk(CMainFrame& frame, const std::string& folder)
{
    constexpr CRect usualPlace(0, 0, 1440, 900);
    frame.MoveWindow(usualPlace);
    CMessageCloser closer;
    closer.Start(frame);
    CRobot robot;
    robot.WaitUntil([] { return g_bHqConnected != 0; }, 10000);
    int number = 0;
    for (int scheme : { CommandDarkScheme, CommandLightScheme }) {
        frame.SendMessage(WM_COMMAND, static_cast<WPARAM>(scheme));
        for (const Stop& stop : stops) {
            if (stop.typed) {
                const std::string typed = stop.typed;
                robot.Later([&robot, typed] {
                    robot.Type(typed.substr(1));
                    robot.Key(VK_RETURN);
                });
                robot.Type(typed.substr(0, 1));
            } else if (stop.key) {
                robot.Key(stop.key);
            } else {
                frame.SendMessage(WM_COMMAND, static_cast<WPARAM>(stop.command));
            }
            robot.WaitUntil([] { return false; }, settleMilliseconds);
            char name[80];
            std::snprintf(name, sizeof name, "%02d-%s-%s.png", ++number, stop.name, scheme == CommandDarkScheme ? "dark" : "light");
            robot.SavePicture(frame, folder + "\\" + name);
        }
    }
    frame.asksBeforeLeaving = false;
    frame.PostMessage(WM_CLOSE);
}

} // namespace

void StartTour(CMainFrame& frame, std::string_view folder)
{
    const std::string to(folder);
    files::CreateFolder(to);
    CRobot().Later([&frame, to] { Walk(frame, to); });
}
