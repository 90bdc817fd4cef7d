#pragma once

// A page of the web inside a window: its text, pictures and links, without scripts, so that it may stand beside a password.
// Until a page is there, and when none comes, its place shows a picture or the window's ground.

#include "platform/ui/Wnd.h"

#include <functional>

class CWebPage : public CWnd
{
public:
    bool Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id);

    bool SetPicture(std::string_view file); // fills the place; false when there is none
    void Navigate(std::string_view address);
    bool ShowFile(std::string_view path); // a page of the installation, at once; false when there is none
    void SetScrollBars(bool on);
    bool HasPage() const;

    std::function<void(std::string_view address)> onLink; // followed by whoever wants to
    std::function<void()> onLoaded;
};
