/*
 * Drives the running program with simulated keys and commands and checks what each one brings up.
 * Most stops come from one table: VisitPage carries out a row's action, then waits until IsReached
 * finds the expected page, unit, instrument and price. StartTour queues the whole walk, drops the
 * stops that weren't asked for and hands the rest to WalkThroughPages, which takes them once in
 * each colour scheme. A missed stop turns the exit code into a failure, and at the end the frame
 * is told to close.
 */
#include "data/shell/Tour.h"

#include "data/frame/TourStop.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/pages/UnitView.h"
#include "data/shell/KeyWizard.h"
#include "data/shell/MainFrame.h"
#include "data/shell/MainMenu.h"
#include "data/shell/PageKinds.h"
#include "data/store/LinkState.h"
#include "data/store/settings/UserSettings.h"
#include "modules/api/IndicatorDesk.h"
#include "platform/base/Text.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Robot.h"

#include <cstdlib>
#include <list>
#include <optional>
#include <utility>

namespace
{

struct Stop
{
    const char* name;
    const char* page = nullptr;  // that comes to the front
    const char* typed = nullptr; // into the page, with Enter
    int key = 0;                 // or a key
    int command = 0;             // or a command
    const char* code = nullptr;  // what the instrument in front begins with; it has a price
    int unit = -1;               // the page's main one
    bool (*isFilled)() = nullptr;
};

// The quotes of its rows are asked for when they come into sight.
bool HasDeskPrices()
{
    constexpr int priceColumn = 3;
    CWnd* desk = g_viewList.ActiveView()->GetFirstChild();
    const auto* table = desk ? dynamic_cast<CListCtrl*>(desk->GetDlgItem(DeskTable)) : nullptr;
    const int rows = table ? std::min(table->GetItemCount(), table->GetCountPerPage()) : 0;
    int priced = 0;
    for (int row = 0; row < rows; ++row)
        priced += text::ToDouble(table->GetItemText(row, priceColumn)) > 0;
    // Of 5 rows 3 must have a price, and of 4 also 3, as the division drops the remainder. Without
    // a table or rows, 0 > 0 is false, so the stop goes on waiting.
    return priced > rows / 2; // some are suspended
}

// An empty code accepts any instrument that has a price; a null one skips that check. Rows lean on
// earlier ones: share-klines types 96 but expects 600000 in front, which the row share brought
// there.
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
    { .name = "indicator-desk", .page = "DBAdv", .command = CommandIndicatorDesk, .isFilled = HasDeskPrices },
    { .name = "back", .page = "Cjzx", .key = VK_ESCAPE },
    { .name = "grid-shenzhen", .page = "Grid", .typed = "3", .code = "" },
};

bool IsReached(const Stop& stop)
{
    const CView* view = g_viewList.ActiveView();
    const auto* units = dynamic_cast<const CUnitView*>(view);
    // A row that names a unit needs a CUnitView in front; for any other view the cast gives null
    // and the stop isn't reached.
    if (GetPageKind(view) != FindPageKind(stop.page) || (stop.unit >= 0 && (!units || units->UnitTypes[0] != stop.unit)))
        return false;
    if (stop.isFilled && !stop.isFilled())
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
    explicit CMessageCloser(const CTour& tour) : m_tour(tour)
    {
        Create("TourMessages", {}, WS_POPUP, {}, &tour.frame, 0);
        SetTimer(1, 1000);
    }
    void OnTimer(std::uintptr_t)
    {
        const auto* dialog = dynamic_cast<CDialog*>(GetActiveWindow());
        const HWND waiting = dialog && dialog->IsModal() && !m_tour.IsWorkingIn(dialog->m_hWnd) ? dialog->m_hWnd : 0;
        // Enter goes out only when the same dialog is found at two ticks in a row: one that opens
        // at 0.4 s is noted at 1 s and answered at 2 s. Dialogs that the tour itself works in
        // count as none.
        if (std::exchange(m_waiting, waiting) == waiting && waiting)
            CRobot().Key(VK_RETURN);
    }
    DECLARE_MESSAGE_MAP()

private:
    const CTour& m_tour;
    HWND m_waiting = 0;
};
BEGIN_MESSAGE_MAP(CMessageCloser, CWnd)
    ON_WM_TIMER()
END_MESSAGE_MAP()

bool VisitPage(CTour& tour, const Stop& stop)
{
    if (stop.typed)
        tour.Find(stop.typed);
    else if (stop.key)
        tour.robot.Key(stop.key);
    else
        tour.Command(stop.command);
    return tour.WaitUntil([&stop] { return IsReached(stop); });
}

// Visited in this order: each page is opened from the one before.
const std::list<TourStop> pageStops = [] {
    // A list never moves its elements, so pointers to the stops stay good. The lambdas may keep
    // references to the rows because the table lives as long as the program.
    std::list<TourStop> all;
    for (const Stop& stop : stops)
        all.emplace_back(0, stop.name, [&stop](CTour& tour) { return VisitPage(tour, stop); });
    return all;
}();

const TourStop wizardStop(10, "wizard", [](CTour& tour) { return tour.InDialog<CKeyWizardDlg>([&tour] { tour.robot.Type("6"); }); });

// The look is queued before OpenMenu, so that it can run while the menu is up. An empty wasOpen
// means that it hasn't run yet; false means that it found the menu closed, and the stop fails.
const TourStop menuStop(20, "menu", [](CTour& tour) {
    CMenuBar* bar = CMainFrame::Current()->GetMenuBar();
    std::optional<bool> wasOpen;
    tour.robot.Later([&] {
        tour.Picture();
        wasOpen = bar->IsOpen();
        tour.robot.Key(VK_ESCAPE);
    });
    bar->OpenMenu(1);
    return tour.WaitUntil([&wasOpen] { return wasOpen.has_value(); }) && *wasOpen;
});

bool IsAskedFor(std::string_view stop)
{
    // Holds beginnings of names, separated by commas: "share,menu" keeps share, share-klines and
    // their like as well as menu. Unset or empty, it keeps every stop.
    const char* only = std::getenv("TOUR_STOPS");
    const auto begins = [stop](std::string_view beginning) { return stop.starts_with(beginning); };
    return !only || !*only || std::ranges::any_of(text::Split(only, ','), begins);
}

} // namespace

std::vector<std::string> WalkThroughPages(CMainFrame& frame, CTour& tour, const std::vector<const TourStop*>& route)
{
    frame.isUnattended = true;
    if (!tour.WaitUntil([] { return g_bHqConnected != 0; }))
        return { "no host answers" };
    std::vector<std::string> missed;
    // Read before the commands below can change the setting. The scheme commands must be numbered
    // in the order of the setting's values: 0 gives CommandDarkScheme.
    const int usersScheme = CommandDarkScheme + g_settings.colorScheme;
    for (const auto& [command, scheme] : { std::pair(CommandDarkScheme, "dark"), std::pair(CommandLightScheme, "light") }) {
        tour.Command(command);
        for (const TourStop* stop : route) {
            // A miss doesn't end the walk; it is noted with its scheme, as in "share (dark)".
            if (!tour.Visit(*stop, scheme))
                missed.push_back(text::Format("%s (%s)", stop->name, scheme));
        }
    }
    tour.Command(usersScheme);
    return missed;
}

void StartTour(CMainFrame& frame, std::string_view folder, CSize size, int& exitCode)
{
    // The folder is copied because the text behind the view may be gone when this runs. The frame
    // and exitCode are only referred to, so they must outlive the tour.
    CRobot().Later([&frame, folder = std::string(folder), size, &exitCode] {
        frame.ShowWindow(SW_SHOWNORMAL);
        frame.MoveWindow({ { 0, 0 }, size });
        constexpr unsigned pause = 600;
        CTour tour(frame, folder, pause);
        CMessageCloser closer(tour);
        std::vector<const TourStop*> route = TourStop::All();
        std::erase_if(route, [](const TourStop* stop) { return !IsAskedFor(stop->name); });
        for (const std::string& missed : WalkThroughPages(frame, tour, route)) {
            std::fprintf(stderr, "the tour missed: %s\n", missed.c_str());
            exitCode = EXIT_FAILURE;
        }
        frame.asksBeforeLeaving = false;
        // Posted, not sent: this function can return and destroy the tour and its message closer
        // before the frame closes.
        frame.PostMessage(WM_CLOSE);
    });
}
