#pragma once

// A notice that slides in at the edge of the screen where the taskbar is, stays a while and slides back. A click ends it.

#include "platform/ui/Wnd.h"

#include <chrono>
#include <optional>
#include <string>
#include <string_view>

class CTaskbarNotifier : public CWnd
{
public:
    static constexpr int Skin = 165;

    bool Create(CWnd* parent);
    int SetSkin(int bitmapId, int red = -1, int green = -1, int blue = -1);                      // -1: the whole bitmap shows
    void SetTextFont(std::string_view face, int tenthsOfPoint, int normalStyle, int hoverStyle); // 1 bold, 2 italic, 4 underlined
    void SetTextColor(COLORREF normal, COLORREF hover);                                          // else the scheme's
    void SetTextRect(const CRect& rect) { m_textRect = rect; }

    void Show(std::string_view text, unsigned millisecondsToShow, unsigned toStay, unsigned toHide);
    void Hide();

    enum Status { Hidden, Appearing, Waiting, Disappearing };
    Status GetStatus() const { return m_status; }

    DECLARE_MESSAGE_MAP()

protected:
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnTimer(std::uintptr_t id);
    void OnMouseMove(unsigned keys, CPoint at);
    void OnMouseLeave();
    void OnLButtonUp(unsigned, CPoint) { Hide(); }
    bool OnSetCursor(CWnd* window, unsigned hit, unsigned message);

private:
    using Time = std::chrono::steady_clock;
    void Enter(Status status);
    void PlaceAt(double share); // 0: outside the work area, 1: wholly in view

    int m_skinId = Skin;
    CBitmap m_skin;
    CSize m_size;
    CFont m_fonts[2]; // usual, below the mouse
    std::optional<COLORREF> m_colors[2];
    CRect m_textRect;
    std::string m_text;
    unsigned m_durations[4] = {}; // by Status
    Status m_status = Hidden;
    Time::time_point m_since;
    bool m_isHot = false;
};

// The program's one notice of this kind, for news while its window is out of sight.
void ShowTaskbarNotice(std::string_view text, int seconds);
void CloseTaskbarNotice(); // to be called before the main window goes
