#pragma once

// A stop of the tour, which works the running program as a user would, once in each colour scheme. The tests take the same tour.
//
//     static const TourStop diaryStop(500, "diary", [](CTour& tour) {
//         return tour.InDialog<CDiaryDlg>(CommandDiary, [&](CDiaryDlg& diary) {
//             tour.robot.Type("买入");
//             return diary.GetDlgItemText(TextEdit) == "买入";
//         });
//     });

#include "data/frame/ModelessDialogs.h"
#include "data/store/Registered.h"
#include "platform/ui/Robot.h"

#include <functional>
#include <string>

class CTour;

// It brings to the front what it needs, and leaves the user's settings as they were. False: the program showed something else.
struct TourStop : Registered<TourStop>
{
    TourStop(int order, const char* called, std::function<bool(CTour&)> what) : Registered(order), name(called), visit(std::move(what)) {}

    const char* name; // of its pictures
    std::function<bool(CTour& tour)> visit;
};

class CTour
{
public:
    CTour(CWnd& mainFrame, std::string_view pictureFolder, unsigned pauseMilliseconds);

    // A stop that took no picture gets one of what it leaves on the screen.
    bool Visit(const TourStop& stop, std::string_view scheme);
    bool IsWorkingIn(HWND dialog) const; // a stop has it open on purpose

    // For the stops.
    void Command(int id);
    void Find(const std::string& typed); // a code or a key of the keyboard wizard, with Enter
    bool WaitUntil(const std::function<bool()>& isTrue);
    void Picture(std::string_view detail = {}); // of the frame and what is open over it

    // Opens a dialog, modal or not, and runs the work inside it. If it is still open then, it is pictured and cancelled.
    // The work may go into a further dialog in the same way. False when none of that class came, or the work says so.
    template <typename Dialog>
    bool InDialog(const std::function<void()>& open, const std::function<bool(Dialog&)>& work = {})
    {
        const auto find = []() -> CWnd* {
            auto* active = dynamic_cast<Dialog*>(CWnd::GetActiveWindow());
            CWnd* dialog = active ? active : g_modelessDialogs.Find<Dialog>();
            return dialog && dialog->IsWindowEnabled() ? dialog : nullptr; // it takes no clicks while quotes are refreshed
        };
        return InWindow(open, find, [&work](CWnd& dialog) { return !work || work(dynamic_cast<Dialog&>(dialog)); });
    }
    template <typename Dialog>
    bool InDialog(int command, const std::function<bool(Dialog&)>& work = {})
    {
        return InDialog<Dialog>([this, command] { Command(command); }, work);
    }

    CWnd& frame;
    CRobot robot;
    unsigned patience = 30000; // milliseconds

private:
    struct DialogVisit;
    bool InWindow(const std::function<void()>& open, std::function<CWnd*()> find, std::function<bool(CWnd&)> work);
    void LookForDialog(const std::shared_ptr<DialogVisit>& visit);
    bool WorkIn(CWnd& dialog, const std::function<bool(CWnd&)>& work);

    std::string m_folder;
    unsigned m_pause; // replies come in before each picture
    std::string m_stop;
    std::string m_scheme;
    int m_pictures = 0;
    bool m_arePicturesSaved = true;
    bool m_isTyping = false;
    std::vector<HWND> m_dialogs;
    std::function<CWnd*()> m_findAwaited;
};
