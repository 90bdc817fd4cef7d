// The whole program on a market of full size: how long it starts, how soon it answers a key, what it costs while quotes come
// in, and its memory.

#include "bench/Compare.h"
#include "bench/data/shell/Screen.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/Messages.h"
#include "data/layouts/ComView2.h"
#include "data/layouts/LayoutMenus.h"
#include "data/info/texts/TxtView.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/shell/MainFrame.h"
#include "data/shell/Openers.h"
#include "data/shell/SideBars.h"
#include "data/shell/TerminalApp.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "platform/base/Ini.h"
#include "platform/ui/Robot.h"
#include "platform/ui/ScreenTraffic.h"
#include "quotehost/MarketFiles.h"
#include "quotehost/QuoteHost.h"
#include "tests/TemporaryFolder.h"

#include <filesystem>
#include <fstream>

namespace
{

// One binary plays two parts. Without arguments it writes a made market, runs a quote host and
// starts itself again on a virtual screen. With a kind and a folder it is the measured terminal,
// which drives its own windows, prints its figures and ends. The exit status carries the verdict
// back: 0 or 1 for the limits, more for a run that broke. The folder must be filled and the screen
// open before a child starts, and the host's port must be in the settings before one that
// connects.
constexpr int marketDay = 20261225;
constexpr int patience = 60000; // milliseconds

// ---- The programs that are measured. Each ends by itself

double Milliseconds(clockid_t clock)
{
    timespec time;
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

double ResidentMegabytes()
{
    long pages = 0, resident = 0;
    // The first two fields are the whole size and the resident part, both in pages. With pages of
    // 4096 bytes, 51200 of them are 200 MB.
    std::ifstream("/proc/self/statm") >> pages >> resident;
    return static_cast<double>(resident * sysconf(_SC_PAGESIZE)) / (1024 * 1024);
}

// The engine comes with the first page of the web, and not before.
int CountBrowserMappings()
{
    // One library takes several lines here, so the number itself says little. The caller only asks
    // whether it is 0.
    std::ifstream maps("/proc/self/maps");
    int count = 0;
    for (std::string line; std::getline(maps, line);)
        count += line.find("WebEngine") != line.npos;
    return count;
}

class CMeasuredApp : public CTerminalApp
{
public:
    CMeasuredApp(std::string_view kind, std::string_view folder)
    {
        // The folders must be known before InitInstance runs, so they are set while the object is
        // built.
        SetFolders(std::string(folder) + "\\install", std::string(folder) + "\\user");
        m_arguments = { "nodetect", kind == "start" ? "offline" : "connect" };
    }

    // Opens the pages first and measures them at rest, then the ticker, the memory, the settings
    // sheet and the radar. The radar comes last because it stays on and would add to the other
    // figures.
    int Live()
    {
        constexpr int settling = 5000;
        Connect();
        for (const int page : { FunctionKline, FunctionIntraday })
            RunFunction(PageFunction, page);
        OpenCodeInComView(RecordOf(GetActiveViewCodeIndex()), nullptr, true);
        ActivateViewByName("Grid");
        Wait(settling);
        ShowSideBar(FunctionSideBar, true);
        ShowSideBar(InfoSideBar, true);
        CMainFrame::Current()->SendMessage(WM_COMMAND, CommandToggleAssistBar);
        Idle("idle with live quotes", 3);
        // Has to come before anything opens a page of the web, as the limit is 0.
        m_report.AtMost("the browser's engine without a web page", CountBrowserMappings(), 0, "mappings");
        MeasureTicker();
        m_report.AtMost("memory with three pages", ResidentMegabytes(), 200, "MB");
        ConfirmSettings();
        CMainFrame::Current()->SendMessage(WM_COMMAND, CommandToggleRadar);
        Idle("with the radar on all A shares", 5);
        return m_report.Result();
    }

    // Measures single keys on the grid, the intraday page, the K-line page and nine charts. A new
    // page may send the whole screen, a cursor step only a tenth of it.
    int Keys()
    {
        constexpr int settling = 2000;
        constexpr double wholeScreen = 100, thinLines = 10;
        Connect();
        ActivateViewByName("Grid");
        Wait(settling);
        // Taken before other pages are opened, which would add their own memory.
        m_report.AtMost("memory with the grid", SettledMegabytes(), 200, "MB");
        Press("Down in the grid", VK_DOWN, wholeScreen);
        // Enter leaves the grid, so each press is prepared by going back to it.
        Press("Enter from the grid", VK_RETURN, wholeScreen, [this] { ActivateViewByName("Grid"); });
        // F5 changes between the two pages. Going back before each press keeps all 15 in the same
        // direction.
        Press("F5 from the K-line page", VK_F5, wholeScreen, [] { RunFunction(PageFunction, FunctionKline); });
        Press("F5 from the intraday page", VK_F5, wholeScreen, [] { RunFunction(PageFunction, FunctionIntraday); });
        RunFunction(PageFunction, FunctionIntraday);
        Press("PageDown on the intraday page", VK_NEXT, wholeScreen);
        Press("a cursor step on the intraday page", VK_LEFT, thinLines);
        RunFunction(PageFunction, FunctionKline);
        Press("PageDown on the K-line page", VK_NEXT, wholeScreen);
        Press("a cursor step on the K-line page", VK_LEFT, thinLines);
        PushQuotes();
        CMainFrame::Current()->SendMessage(WM_COMMAND, CommandMultiInstruments);
        Press("PageDown on nine charts", VK_NEXT, wholeScreen);
        MeasureBasicData();
        return m_report.Result();
    }

    // Opens a layout of 16 units in four groups and measures it idle, being opened, with a dragged
    // border, and with a push that concerns one group.
    int Layout()
    {
        constexpr int settling = 5000;
        WriteSixteenUnits();
        Connect();
        // The number of system layouts serves as the index of the first one after them, which is
        // the layout just written.
        RunFunction(CustomLayout, CountLayouts(ScreenLayoutRecord::System));
        auto& page = dynamic_cast<CComView2&>(*g_viewList.ActiveView());
        Wait(settling);
        Idle("idle with 16 live units", 5);
        OpenLayout(page);
        DragBorder(page);

        const std::int64_t sent = GetPixelsSentToScreen();
        // Taken only now, because OpenLayout replaces the units and an earlier reference would
        // dangle.
        const CUnit& chart = *page.GetUnit(0);
        QuoteRecord quote {};
        g_stockTable->GetQuote(chart.Code, &quote);
        quote.last += 0.01f;
        ++quote.volume;
        g_stockTable->SetQuote(chart.Code->market, chart.Code->index, &quote);
        SendToUnitViews(WM_HQ_PUSH, static_cast<WPARAM>(chart.StockIndex));
        // Lets the painting finish, so that its pixels are in the count below.
        m_robot.Rest();
        // Four units of 16 are 25% of the page, which leaves 1% to spare.
        constexpr double itsGroup = 26; // 4 of the 16
        const double share = 100.0 * static_cast<double>(GetPixelsSentToScreen() - sent) / (CScreen::Width * CScreen::Height);
        return m_report.AtMost("a push for one group of four sends", share, itsGroup, "% of the screen").Result();
    }

private:
    // Four columns, each with an instrument of its own.
    static void WriteSixteenUnits()
    {
        constexpr int side = 4;
        constexpr UnitChoice rows[side] = { { ZST_UNIT, ZST_BIG }, { FXT_UNIT, FXT_BIG }, { HQ_UNIT, 0 }, { TICK_UNIT, TICK_SMALL } };
        LayoutContent content;
        // The top row must come first, because a lower unit splits the one above it: unit 6 names
        // unit 2, and unit 2 names unit 1.
        for (int unit = 0; unit < side * side; ++unit) {
            // Counts the units still to be placed in the row or column, this one included. The
            // shares come out even if each new unit takes left / (left + 1) of the one it splits:
            // 75%, then 66.7% of that, then 50% of that, which leaves 25% to each.
            const int row = unit / side, column = unit % side, left = side - (row ? row : column);
            LayoutFileStep step { row ? unit - side : unit - 1, row ? Stacked : SideBySide, 100.0f * left / (left + 1), column };
            step.keys.SetTypeAndStyle(rows[row].type, rows[row].style);
            content.steps.push_back(step);
        }
        const ScreenLayoutRecord layout { .shortName = "SIXTEEN" };
        files::CreateFolder(GetLayoutFolder(layout.kind));
        WriteLayoutFile(layout.Path(), content);
        // The list is read again, so that the new file can be opened by its number.
        ReloadLayoutList();
    }

    // The least of some rounds, in the processor's time.
    template <typename Action>
    double CostOf(Action action)
    {
        constexpr int rounds = 9, replies = 500;
        double least = std::numeric_limits<double>::max();
        for (int round = 0; round < rounds; ++round) {
            // Lets replies and paints of the round before run out, so that they don't count in
            // this one.
            Wait(replies);
            // The clock of this thread alone, so work in other threads is left out.
            const double start = Milliseconds(CLOCK_THREAD_CPUTIME_ID);
            action();
            least = std::min(least, Milliseconds(CLOCK_THREAD_CPUTIME_ID) - start);
        }
        return least;
    }

    // Compares opening the layout with making and painting the same units one by one. The limit is
    // a ratio, so it depends little on the speed of the machine.
    void OpenLayout(CComView2& page)
    {
        const double opening = CostOf([&page] {
            page.SendMessage(WM_LAYOUT_OPEN, static_cast<WPARAM>(page.GetLayoutNumber()), 1);
            page.UpdateWindow();
        });
        // Each unit by itself, from nothing to its first picture.
        const double firstPaints = CostOf([&page] {
            for (int slot = 0; slot < page.Units.count; ++slot) {
                // Place and instrument are read first, because SetUnit replaces the unit that
                // holds them.
                const CRect place = page.GetUnit(slot)->Rect;
                const int index = page.GetUnit(slot)->StockIndex;
                page.SetUnit(slot,
                    MakeUnit(
                        { .Host = &page, .UnitId = slot, .Type = page.UnitTypes[slot], .Style = page.UnitStyles[slot], .HostOption = 1 }));
                CUnit& unit = *page.GetUnit(slot);
                unit.ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(index), 0);
                unit.ProcessMsg(WM_UNIT_PLACE, MAKELPARAM(place.left, place.top), MAKELPARAM(place.Width(), place.Height()));
                unit.ProcessMsg(WM_PAINT, 1, 0);
            }
        });
        std::printf("%-60s %10.1f ms\n", "a layout of 16 units opens in", opening);
        m_report.AtMost("    against the first paints of its units", opening / firstPaints, 2, "times");
    }

    void DragBorder(CComView2& page)
    {
        constexpr double frame = 16;
        constexpr int step = 7;
        const CPoint border(page.UnitRects[0].right, page.UnitRects[0].CenterPoint().y);
        CPoint at = border;
        // Pressed once before all rounds and released after them, so a round holds nothing but a
        // move.
        m_robot.Press(page, at);
        const double cost = CostOf([&] {
            // The position carries over from round to round: nine steps of 7 end 63 pixels to the
            // right, and each has a new line to draw.
            at.x += step;
            m_robot.MoveTo(page, at);
            m_robot.Rest();
        });
        // Released where it was pressed, so the units keep the sizes that the next measurement
        // counts on.
        m_robot.Release(page, border);
        m_robot.Rest();
        m_report.Takes("the line of a dragged border follows in", cost, frame);
    }

    void Connect()
    {
        // Without a connection no figure would mean anything. The abort ends the child by a
        // signal, which Start reports as a run that broke.
        if (!m_robot.WaitUntil([] { return g_bHqConnected != 0; }, patience))
            std::abort();
        CMainFrame::Current()->ShowWindow(SW_RESTORE); // no window manager is there to enlarge it
        CMainFrame::Current()->MoveWindow(0, 0, CScreen::Width, CScreen::Height);
    }

    static double IdlePercent()
    {
        constexpr int watched = 20000;
        const double before = Milliseconds(CLOCK_PROCESS_CPUTIME_ID);
        Wait(watched);
        // The time of all threads against the time that passed: 600 ms of work in 20000 ms are 3%.
        return (Milliseconds(CLOCK_PROCESS_CPUTIME_ID) - before) / watched * 100;
    }

    void Idle(const char* what, double limit) { m_report.Takes(what, IdlePercent(), limit, "% of a core"); }

    // Behind a page that no quote changes.
    void MeasureTicker()
    {
        RunFunction(TextFunction, FunctionCapitalChanges);
        // The ticker has to be running on entry. Its cost is the difference between this and a
        // second watch with it switched off, and the last toggle brings it back.
        const double with = IdlePercent();
        CMainFrame::Current()->SendMessage(WM_COMMAND, CommandToggleTickers);
        m_report.Takes("a running ticker", with - IdlePercent(), 1, "% of a core");
        CMainFrame::Current()->SendMessage(WM_COMMAND, CommandToggleTickers);
        ActivateViewByName("Grid");
    }

    // From the key to the first text on the screen, without the host's own time.
    void MeasureBasicData()
    {
        RunFunction(TextFunction, FunctionBasicData);
        CReaderEdit& shown = dynamic_cast<CTxtView&>(*g_viewList.ActiveView()).GetContent().GetText();
        constexpr int instruments = 10, replyTime = 300;
        const double before = Milliseconds(CLOCK_PROCESS_CPUTIME_ID);
        for (int i = 0; i < instruments; ++i) {
            // Goes on to the next instrument, and the loop below looks every 300 ms whether there
            // is text. The clock counts processor time, so sleeping until the host has answered
            // adds almost nothing.
            m_robot.Key(VK_NEXT, CRobot::Control);
            do
                Wait(replyTime);
            while (shown.GetWindowText().empty());
        }
        m_report.Takes("F10 of the next instrument", (Milliseconds(CLOCK_PROCESS_CPUTIME_ID) - before) / instruments, 50);
    }

    // From OK until the three pages have followed.
    void ConfirmSettings()
    {
        double pressed = 0;
        // Has to be arranged before the sheet opens, because SendMessage doesn't return until the
        // sheet is closed. By the time this runs, the sheet is the active window.
        m_robot.Later([&pressed] {
            pressed = Milliseconds(CLOCK_PROCESS_CPUTIME_ID);
            CWnd::GetActiveWindow()->SendMessage(WM_COMMAND, IDOK);
        });
        CMainFrame::Current()->SendMessage(WM_COMMAND, CommandSettings);
        // The pages follow the new settings in this time, which belongs to the cost.
        m_robot.Rest();
        m_report.Takes("OK in the settings sheet", Milliseconds(CLOCK_PROCESS_CPUTIME_ID) - pressed, 100);
    }

    // What only the start needed goes back once the program has been idle for a second, which a busy machine puts off.
    static double SettledMegabytes()
    {
        constexpr int longerThanThat = 1500;
        double now = ResidentMegabytes(), before = 0;
        // Goes on as long as a round frees more than 1 MB. With 210, 180 and 179.5 it stops at the
        // third figure and returns it.
        do {
            before = now;
            Wait(longerThanThat);
            now = ResidentMegabytes();
        } while (now < before - 1);
        return now;
    }

    // Asleep in the program's loop: asking again and again would be most of what is measured.
    static void Wait(unsigned milliseconds)
    {
        struct CWaiter : CWnd
        {
            LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
            {
                // The timer's first message ends the loop below. Until then the loop serves the
                // whole program, so quotes and paints go on as usual.
                if (message == WM_TIMER)
                    EndModalLoop(0);
                return CWnd::WindowProc(message, wParam, lParam);
            }
        } waiter;
        waiter.Create("Waiter", "", WS_POPUP, {}, nullptr, 0);
        waiter.SetTimer(1, milliseconds);
        waiter.RunModalLoop();
    }

    // All of them changed, that of the page among them, up to the picture on the screen.
    void PushQuotes()
    {
        constexpr int pushed = 80;
        constexpr double limit = 12e6; // nanoseconds
        const int shown = GetActiveViewCodeIndex();
        float step = 0.01f;
        m_report.Costs("80 pushed quotes, one of them shown", limit, [&] {
            // Goes down and up by 0.01 in turn, so each push changes the price but many rounds
            // don't carry it away.
            step = -step;
            // Begins with the instrument on the page and needs the 79 records after it to exist.
            for (int index = shown; index < shown + pushed; ++index) {
                const CodeRecord* code = RecordOf(index);
                QuoteRecord quote {};
                g_stockTable->GetQuote(code, &quote);
                quote.last += step;
                ++quote.volume;
                g_stockTable->SetQuote(code->market, code->index, &quote);
                SendToUnitViews(WM_HQ_PUSH, static_cast<WPARAM>(index));
            }
            // Waits for the picture, which is part of the cost.
            m_robot.Rest();
        });
    }

    // From the key until its picture is with the screen, in the processor's time: the least counts, and the median
    // of what is sent.
    void Press(const std::string& what, int key, double mostPercent, const std::function<void()>& prepare = {})
    {
        constexpr int presses = 15, replies = 120;
        constexpr double frame = 16;
        std::vector<double> times, percents;
        for (int i = 0; i < presses; ++i) {
            if (prepare)
                prepare();
            // Preparation and its late replies stay ahead of the clock and of the pixel count.
            Wait(replies);
            const double start = Milliseconds(CLOCK_PROCESS_CPUTIME_ID);
            const std::int64_t sent = GetPixelsSentToScreen();
            m_robot.KeyDown(key);
            // Any pixel sent after the key counts as its answer. A key that changes nothing on the
            // screen ends the program after a minute.
            if (!WaitWithoutInput([&] { return GetPixelsSentToScreen() != sent; }, patience))
                std::abort();
            times.push_back(Milliseconds(CLOCK_PROCESS_CPUTIME_ID) - start);
            percents.push_back(100.0 * static_cast<double>(GetPixelsSentToScreen() - sent) / (CScreen::Width * CScreen::Height));
            // Let go after both figures are taken, so the release isn't part of them.
            m_robot.KeyUp(key);
        }
        // The median below needs this order: index 7 is the middle of 15.
        std::ranges::sort(percents);
        m_report.Takes(what.c_str(), std::ranges::min(times), frame)
            .AtMost("    sends", percents[presses / 2], mostPercent, "% of the screen");
    }

    CRobot m_robot;
    bench::CReport m_report;
};

// Plays one kind in this process and leaves by _exit once the terminal is up, so the app and its
// windows are never torn down.
int RunMeasured(std::string_view kind, const char* folder)
{
    CMeasuredApp app(kind, folder);
    if (!app.InitInstance())
        return 2;
    // Ready when more than half of the screen, 1,036,800 pixels, has been sent. Status 2 tells
    // Start that this didn't happen in time.
    if (kind == "start") // the first page is painted as it goes to the screen
        _exit(WaitWithoutInput([] { return GetPixelsSentToScreen() > CScreen::Width * CScreen::Height / 2; }, patience) ? 0 : 2);
    const int result = kind == "live" ? app.Live() : kind == "layout" ? app.Layout() : app.Keys();
    // _exit doesn't write out what stdio still holds, so the figures would be lost without this.
    std::fflush(stdout);
    _exit(result);
}

// ---- What starts them

std::string g_folder;

// 1 when it passed a limit.
int Start(const std::filesystem::path& program, const char* kind)
{
    std::string self = program;
    char* arguments[] = { self.data(), const_cast<char*>(kind), g_folder.data(), nullptr };
    pid_t child = 0;
    int status = 0;
    // Puts the parent's lines out first, so that they stand before those of the child.
    std::fflush(stdout);
    // 0 and 1 are verdicts. A failed start, a signal or a higher status means that there are no
    // figures to judge.
    if (posix_spawn(&child, self.c_str(), nullptr, nullptr, arguments, environ) != 0 || waitpid(child, &status, 0) != child
        || !WIFEXITED(status) || WEXITSTATUS(status) > 1)
        throw std::runtime_error(std::string("the program ") + kind + " did not run to its end");
    return WEXITSTATUS(status);
}

// Writes the market, measures the offline start against a program with a bare window, then starts
// the host and runs the connected kinds at both scales.
int Measure()
{
    CTemporaryFolder folder;
    g_folder = folder.Path();
    if (std::string failure; !WriteMarket(folder.Native(), { .seed = 1, .date = marketDay, .years = 1 }, failure))
        throw std::runtime_error(failure);

    const std::filesystem::path self = std::filesystem::read_symlink("/proc/self/exe");
    const std::filesystem::path bareWindow = self.parent_path() / "bench_platform_windows"; // a program that shows one and ends
    bench::CReport report;
    {
        // Lives only in this block, so this display is gone before the loop opens its own.
        const CScreen screen(1);
        report.CompareStarts(
            "from the start to the first page, offline", 4, [&] { Start(self, "start"); }, [&] { Start(bareWindow, "bare"); });
    }

    CQuoteHost host({ .seed = 1, .date = marketDay, .second = 10 * 3600 });
    if (!host.Start())
        throw std::runtime_error("the quote host did not start");
    // The port is known only once the host has started. The children find it here, so this comes
    // before them.
    ini::SetInt(folder / "install\\Revazez.dll", "HQHOST", "Port01", host.MainPort());
    int failed = report.Result();
    for (const int scale : { 1, 2 }) {
        const CScreen screen(scale);
        std::printf("-- %d x %d, scale %d\n", CScreen::Width * scale, CScreen::Height * scale, scale);
        failed |= Start(self, "keys");
        // The single bar runs both kinds even when one has passed a limit, where a double one
        // would skip the other.
        if (scale == 1)
            failed |= Start(self, "live") | Start(self, "layout");
    }
    return failed;
}

} // namespace

int main(int count, char** arguments)
{
    // The name, the kind and the folder make three, which is how Start calls this program.
    if (count > 2)
        return RunMeasured(arguments[1], arguments[2]);
    try {
        return Measure();
    } catch (const std::runtime_error& failure) {
        std::fprintf(stderr, "%s\n", failure.what());
        // Differs from the 1 of a passed limit, so a broken run can be told from a slow one.
        return 2;
    }
}
