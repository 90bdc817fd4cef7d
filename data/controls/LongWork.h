#pragma once

// The one loop of long work: reports, screening, back-tests. It handles messages by the clock, shows how far it is, can be
// stopped, and refuses to begin while other work runs. Meanwhile the main frame neither closes nor signs in anew.
//
//     CLongWork work(this, "正在计算，请稍等...");
//     if (work.ForEach(instruments, [&](size_t row, CodeRecord& code) { ... }) != CLongWork::Done) ...
//
// Between two steps any other window may have run: a step keeps no record pointer for the next one, and expects the formula
// engine to hold other bars.

#include "data/records/Records.h"
#include "platform/base/Types.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class CCancelProgressWnd;
class CWnd;

class CLongWork
{
public:
    enum Outcome { Done, Stopped, Refused };

    struct Progress
    {
        std::int64_t done = 0;
        std::int64_t count = 0;
        std::string text;

        int Percent() const { return count > 0 ? static_cast<int>(done * 100 / count) : 100; }
    };
    using Display = std::function<void(const Progress&)>;

    // In a progress window with a cancel button; the main window takes no input. The work stops when its owner goes.
    CLongWork(CWnd* owner, std::string_view title);
    // For a dialog with a bar and a stop button of its own, which keeps the work as a member.
    CLongWork(CWnd* owner, Display display);
    ~CLongWork();

    Outcome Run(std::int64_t count, const std::function<void(std::int64_t step)>& step);
    // Instruments by their global indexes, with their names as the text. Those that are gone are left out.
    Outcome ForEach(std::vector<std::int16_t> indexes, const std::function<void(size_t position, CodeRecord& code)>& step);

    // For a step that is long itself. False: it shall return. True: its record pointers are as stale as between two steps.
    bool GoOn();
    void SetText(std::string_view text) { m_progress.text = text; }
    void Stop() { m_isStopped = true; }

    bool IsRunning() const { return m_isRunning; }

    unsigned millisecondsBetweenPumps = 30;

protected:
    // For work that runs its own loop and must not be refused.
    void Begin(std::int64_t count);
    void CountStep() { ++m_progress.done; }
    void End();

private:
    bool IsOwnerGone() const;
    void Show();

    CWnd* m_owner;
    HWND m_ownerWindow = 0;
    std::string m_title;
    Display m_display;
    std::unique_ptr<CCancelProgressWnd> m_window;
    Progress m_progress;
    std::uint64_t m_nextPump = 0;
    bool m_isRunning = false;
    bool m_isStopped = false;
    bool m_isInsideOtherWork = false;
};
