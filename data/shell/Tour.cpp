#include "data/shell/Tour.h"

#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/pages/UnitView.h"
#include "data/shell/MainFrame.h"
#include "data/shell/MainMenu.h"
#include "data/shell/PageKinds.h"
#include "data/store/LinkState.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/Robot.h"

#include <utility>

namespace
{

struct Stop
{
    const char* name;
    const char* page = nullptr;  // that comes to the front; null: a window opens and waits for an answer
    const char* typed = nullptr; // into the page, with Enter
    int key = 0;                 // or a key
    int command = 0;             // or a command; without any of them, a menu
    const char* code = nullptr;  // what the instrument in front begins with; it has a price
    int unit = -1;               // the page's main one
};
constexpr Stop stops[] = {
    { .name = "grid-a-shares", .page = "Grid", .typed = "7", .code = "" },
    { .name = "grid-ranking", .page = "Grid", .typed = "67", .code = "" },
    { .name = "grid-indexes", .page = "Grid", .typed = "12", .code = "" },
    { .name = "share", .page = "Com", .typed = "600000", .code = "600000" },
    { .name = "share-klines", .page = "Com", .typed = "96", .code = "600000", .unit = FXT_UNIT },
    { .name = "share-intraday", .page = "Com", .key = VK_F5, .code = "600000", .unit = ZST_UNIT },
    { .name = "share-trades", .page = "Com", .key = VK_F1, .code = "600000", .unit = TICK_UNIT },
    { .name = "share-weeks", .page = "Com", .typed = "97", .code = "600000", .unit = FXT_UNIT },
    { .name = "index-weeks", .page = "Com", .typed = "399001", .code = "399001", .unit = FXT_UNIT },
    { .name = "index-intraday", .page = "Com", .key = VK_F5, .code = "399001", .unit = ZST_UNIT },
    { .name = "future", .page = "Com", .typed = "IF", .code = "IF", .unit = ZST_UNIT },
    { .name = "many", .page = "Com", .command = CommandMultiInstruments, .code = "IF" },
    { .name = "news", .page = "Cjzx", .command = CommandNews },
    { .name = "indicator-desk", .page = "DBAdv", .command = CommandIndicatorDesk },
    { .name = "back", .page = "Cjzx", .key = VK_ESCAPE },
    { .name = "grid-shenzhen", .page = "Grid", .typed = "3", .code = "" },
    { .name = "wizard", .key = '6' },
    { .name = "menu" },
    { .name = "formulas", .command = CommandFormulas },
    { .name = "about", .command = CommandAbout },
};

constexpr unsigned patience = 30000;

bool IsReached(const Stop& stop)
{
    const CView* view = g_viewList.ActiveView();
    const auto* units = dynamic_cast<const CUnitView*>(view);
    if (GetPageKind(view) != FindPageKind(stop.page) || (stop.unit >= 0 && (!units || units->UnitTypes[0] != stop.unit)))
        return false;
    if (!stop.code)
        return true;
    const CodeRecord* code = RecordOf(GetActiveViewCodeIndex());
    QuoteRecord quote {};
    return code && text::Field(code->code).starts_with(stop.code) && g_stockTable->GetQuote(code, &quote) && quote.last > 0;
}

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
    CWalk(CMainFrame& frame, std::string_view folder, unsigned pause) : m_frame(frame), m_folder(folder), m_pause(pause) {}

    std::vector<std::string> Run()
    {
        m_frame.isUnattended = true;
        files::CreateFolder(m_folder);
        if (!m_robot.WaitUntil([] { return g_bHqConnected != 0; }, patience))
            return { "no host answers" };
        const int usersScheme = CommandDarkScheme + g_settings.colorScheme;
        for (int scheme : { CommandDarkScheme, CommandLightScheme }) {
            m_scheme = scheme == CommandDarkScheme ? "dark" : "light";
            m_frame.SendMessage(WM_COMMAND, static_cast<WPARAM>(scheme));
            for (const Stop& stop : stops) {
                if (!(stop.page ? LookAtPage(stop) : LookIntoWindow(stop)))
                    m_missed.push_back(text::Format("%s (%s)", stop.name, m_scheme));
            }
        }
        m_frame.SendMessage(WM_COMMAND, static_cast<WPARAM>(usersScheme));
        return m_missed;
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

    bool LookAtPage(const Stop& stop)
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
        const bool isReached = m_robot.WaitUntil([&stop] { return IsReached(stop); }, patience);
        m_robot.WaitUntil([] { return false; }, m_pause);
        return m_robot.SavePicture(m_frame, NextPicture(stop)) && isReached;
    }

    bool LookIntoWindow(const Stop& stop)
    {
        const std::string picture = NextPicture(stop);
        m_hasSeenWindow = false;
        m_robot.Later([this, picture] {
            m_robot.WaitUntil([] { return false; }, m_pause / 10);
            m_hasSeenWindow = (!m_frame.IsWindowEnabled() || m_frame.GetMenuBar()->IsOpen()) && m_robot.SaveScreen(picture);
            m_robot.Key(VK_ESCAPE);
        });
        Act(stop);
        m_robot.Rest();
        return m_hasSeenWindow;
    }

    CMainFrame& m_frame;
    std::string m_folder;
    unsigned m_pause;
    CRobot m_robot;
    const char* m_scheme = "";
    int m_number = 0;
    bool m_hasSeenWindow = false;
    std::vector<std::string> m_missed;
};

} // namespace

std::vector<std::string> WalkThroughPages(CMainFrame& frame, std::string_view folder, unsigned pause) { return CWalk(frame, folder, pause).Run(); }

void StartTour(CMainFrame& frame, std::string_view folder, CSize size)
{
    CRobot().Later([&frame, folder = std::string(folder), size] {
        frame.ShowWindow(SW_SHOWNORMAL);
        frame.MoveWindow({ { 0, 0 }, size });
        CMessageCloser closer;
        closer.Start(frame);
        constexpr unsigned pause = 2000;
        for (const std::string& missed : WalkThroughPages(frame, folder, pause))
            std::fprintf(stderr, "the tour missed: %s\n", missed.c_str());
        frame.asksBeforeLeaving = false;
        frame.PostMessage(WM_CLOSE);
    });
}
