/*
 * Leads the running program through one stop at a time and saves numbered pictures of it. A stop
 * calls back into the tour to send commands, type and enter dialogs. InWindow queues the search
 * for a dialog before opening it, because opening a modal one returns only after it has closed.
 * The search queues itself again until the dialog is found or the visit is over.
 */
#include "data/frame/TourStop.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/Menu.h"

#include <chrono>

// One wait for a dialog. It is shared, because a queued search may still run after InWindow has
// returned.
struct CTour::DialogVisit
{
    std::function<CWnd*()> find;
    std::function<bool(CWnd&)> work;
    std::chrono::steady_clock::time_point giveUpAt;
    bool isOver = false;
    bool hasWorked = false;
};

CTour::CTour(CWnd& mainFrame, std::string_view pictureFolder, unsigned pauseMilliseconds)
    : frame(mainFrame), m_folder(pictureFolder), m_pause(pauseMilliseconds)
{
    files::CreateFolder(m_folder);
}

bool CTour::Visit(const TourStop& stop, std::string_view scheme)
{
    m_stop = stop.name;
    m_scheme = scheme;
    m_arePicturesSaved = true;
    const int picturesBefore = m_pictures;
    const bool isReached = stop.visit(*this);
    if (m_pictures == picturesBefore)
        Picture();
    robot.Rest();
    if (!CWnd::GetActiveWindow()) // a virtual screen has nobody who hands the keys on when a window closes
        frame.SetActiveWindow();
    return isReached && m_arePicturesSaved;
}

// A dialog may be open for seconds before the program rests and the stop gets into it.
bool CTour::IsWorkingIn(HWND dialog) const
{
    if (m_isTyping) // the keyboard wizard waits for the rest
        return true;
    const CWnd* awaited = m_findAwaited ? m_findAwaited() : nullptr;
    return (awaited && awaited->m_hWnd == dialog) || std::ranges::find(m_dialogs, dialog) != m_dialogs.end();
}

void CTour::Command(int id) { frame.SendMessage(WM_COMMAND, static_cast<WPARAM>(id)); }

// The first character opens the wizard, and returns only when that has closed.
void CTour::Find(const std::string& typed)
{
    m_isTyping = true;
    // This must be queued before the first character is typed. For "600000", the "6" opens the
    // wizard, then this step types "00000" and Return inside it.
    robot.Later([this, typed] {
        robot.Type(typed.substr(1));
        m_isTyping = false;
        robot.Key(VK_RETURN);
    });
    robot.Type(typed.substr(0, 1));
    robot.Rest();
}

bool CTour::WaitUntil(const std::function<bool()>& isTrue) { return robot.WaitUntil(isTrue, patience); }

void CTour::Picture(std::string_view detail)
{
    constexpr unsigned dialogsAreQuicker = 10;
    const bool isFrameAlone = m_dialogs.empty() && frame.IsWindowEnabled() && CWnd::GetActiveWindow() == &frame && !CMenu::IsTracking();
    // The condition never comes true, so this waits the whole time: with a pause of 2000, 2000 ms
    // for the frame alone and 200 otherwise.
    robot.WaitUntil([] { return false; }, isFrameAlone ? m_pause : m_pause / dialogsAreQuicker);
    const std::string name = detail.empty() ? m_stop : m_stop + '-' + std::string(detail);
    // The number runs on through all stops, so the seventh picture may be "007-diary-dark.png".
    const std::string path = m_folder + text::Format("\\%03d-%s-%s.png", ++m_pictures, name.c_str(), m_scheme.c_str());
    // One failed picture keeps this false until the next Visit.
    m_arePicturesSaved &= robot.SaveScreen(path);
}

bool CTour::InWindow(const std::function<void()>& open, std::function<CWnd*()> find, std::function<bool(CWnd&)> work)
{
    const auto giveUpAt = std::chrono::steady_clock::now() + std::chrono::milliseconds(patience);
    const auto visit = std::make_shared<DialogVisit>(DialogVisit { std::move(find), std::move(work), giveUpAt });
    const size_t outerDialogs = m_dialogs.size();
    m_findAwaited = visit->find;
    LookForDialog(visit);
    open();
    // A modal dialog has usually been dealt with by now; for a modeless one the work happens
    // during this wait.
    WaitUntil([&visit] { return visit->isOver; });
    // This matters when patience ran out: a search that is still queued must not call the work,
    // whose captured references end with the caller.
    visit->isOver = true;
    m_findAwaited = {};
    // Drops this dialog from the list but keeps those of the outer visits, which are still being
    // worked in.
    m_dialogs.resize(outerDialogs);
    return visit->hasWorked;
}

// A modal dialog runs a loop of its own, and only what was posted gets in there.
void CTour::LookForDialog(const std::shared_ptr<DialogVisit>& visit)
{
    robot.Later([this, visit] {
        if (visit->isOver)
            return;
        if (CWnd* dialog = visit->find()) {
            // The work may close the dialog and destroy its object, so only the handle is used
            // afterwards.
            const HWND window = dialog->m_hWnd;
            visit->hasWorked = WorkIn(*dialog, visit->work);
            if (const CWnd* open = CWnd::FromHandle(window); open && open->IsWindowVisible()) {
                Picture();
                ::SendMessage(window, WM_COMMAND, IDCANCEL, 0);
            }
            visit->isOver = true;
            return;
        }
        auto* other = dynamic_cast<CDialog*>(CWnd::GetActiveWindow());
        // Only when the time is up is a foreign modal dialog cancelled, and never one that a stop
        // is working in.
        if (std::chrono::steady_clock::now() >= visit->giveUpAt && other && other->IsModal() && !IsWorkingIn(other->m_hWnd))
            other->PostMessage(WM_COMMAND, IDCANCEL); // it would hold the tour for ever
        LookForDialog(visit);
    });
}

bool CTour::WorkIn(CWnd& dialog, const std::function<bool(CWnd&)>& work)
{
    // From here on the dialog is known by its handle in m_dialogs, and the work may await a
    // further one.
    m_findAwaited = {};
    m_dialogs.push_back(dialog.m_hWnd);
    return work(dialog);
}
