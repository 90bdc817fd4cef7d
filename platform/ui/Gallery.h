#pragma once

// The gallery shows all that the program can draw, control and ask, in the dark and in the light scheme. A page is declared
// with one line in any file, best beside what it shows:
//
//     static const GalleryPage buttons("控件", "按钮", { 420, 120 }, [](GalleryPanel& panel) {
//         panel.Add<CButton>().Create("确定", WS_CHILD | WS_VISIBLE, { 12, 12, 92, 36 }, &panel, IDOK);
//     });
//
// Dialog and menu templates and icons appear by themselves.

#include "platform/ui/Wnd.h"

#include <functional>

// The ground of a page. It keeps what is added until it goes.
class GalleryPanel : public CWnd
{
public:
    template <typename Window, typename... Arguments> Window& Add(Arguments&&... arguments)
    {
        auto made = std::make_unique<Window>(std::forward<Arguments>(arguments)...);
        Window& window = *made;
        m_windows.push_back(std::move(made));
        return window;
    }

private:
    std::vector<std::unique_ptr<CWnd>> m_windows;
};

struct GalleryPage
{
    using Paint = std::function<void(CDC& dc, const CRect& page)>;
    using Fill = std::function<void(GalleryPanel& panel)>;
    using Open = std::function<void(CWnd& owner)>; // comes back when what it opened was closed

    GalleryPage(const char* inGroup, const char* called, CSize room, Paint how) : GalleryPage(inGroup, called, room) { paint = std::move(how); Register(); }
    GalleryPage(const char* inGroup, const char* called, CSize room, Fill how) : GalleryPage(inGroup, called, room) { fill = std::move(how); Register(); }

    // A menu, a message or a dialog that waits for an answer.
    static GalleryPage Popup(const char* inGroup, const char* called, CSize room, Open how);

    static const std::vector<GalleryPage>& All(); // group by group

    std::string group;
    std::string name;
    CSize size;
    Paint paint;
    Fill fill;
    Open open;

private:
    GalleryPage(const char* inGroup, const char* called, CSize room) : group(inGroup), name(called), size(room) {}
    void Register() const;
};
