// Clicks on what showed while the program took no input. What shows since may lie there with another meaning.

#include "platform/ui/native/Input.h"

#include <QtGui/QGuiApplication>
#include <QtGui/QMouseEvent>

#include <xcb/xcb.h>

#include <cstdlib>
#include <memory>

static std::uint32_t g_missedUntil = 0; // by the desktop's clock, which may be another machine's

// The desktop stamps the news of a changed property as it stamps a click.
static std::uint32_t GetDesktopTime()
{
    static xcb_connection_t* const desktop = xcb_connect(nullptr, nullptr);
    if (xcb_connection_has_error(desktop))
        return 0;
    static const xcb_window_t window = [] {
        const xcb_window_t made = xcb_generate_id(desktop), root = xcb_setup_roots_iterator(xcb_get_setup(desktop)).data->root;
        const std::uint32_t news = XCB_EVENT_MASK_PROPERTY_CHANGE;
        xcb_create_window(
            desktop, 0, made, root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT, XCB_CW_EVENT_MASK, &news);
        return made;
    }();
    xcb_change_property(desktop, XCB_PROP_MODE_REPLACE, window, XCB_ATOM_WM_NAME, XCB_ATOM_STRING, 8, 0, nullptr);
    xcb_flush(desktop);
    while (const auto event = std::unique_ptr<xcb_generic_event_t, decltype(&std::free)>(xcb_wait_for_event(desktop), std::free))
        if (event->response_type == XCB_PROPERTY_NOTIFY)
            return reinterpret_cast<const xcb_property_notify_event_t*>(event.get())->time;
    return 0;
}

namespace input
{

void MissClicksSoFar()
{
    if (QGuiApplication::platformName() == QStringLiteral("xcb"))
        g_missedUntil = GetDesktopTime();
}

bool IsMissed(const QMouseEvent& press)
{
    const auto at = static_cast<std::uint32_t>(press.timestamp()); // starts anew after 49 days; 0: made by the program
    if (!at || !g_missedUntil)
        return false;
    const bool isMissed = static_cast<std::int32_t>(at - g_missedUntil) <= 0;
    if (!isMissed)
        g_missedUntil = 0; // all later ones come after it, too
    return isMissed;
}

} // namespace input
