#pragma once

// The gallery shows all that the program can draw, control and ask, in the dark and in the light scheme. A page is declared
// with one line in any file, best beside what it shows:
//
//     static const GalleryPage buttons("控件", "按钮", { 420, 120 }, [](GalleryPanel& panel) {
//         panel.Add<CButton>(BS_DEFPUSHBUTTON, { 20, 20, 106, 44 }, "确定");
//     });
//
// Dialog and menu templates and icons appear by themselves.

#include "platform/ui/Wnd.h"

#include <functional>

// The ground of a page. It owns what is added to it.
class GalleryPanel : public CWnd
{
public:
    // The usual style is added: a visible child that Tab reaches.
    template <typename Control>
    Control& Add(std::uint32_t style, const CRect& place, std::string_view text = {}, int id = 0)
    {
        Control& control = Add<Control>();
        style |= WS_CHILD | WS_VISIBLE | WS_TABSTOP;
        id = id ? id : 100 + static_cast<int>(m_controls.size());
        if constexpr (requires { control.Create(text, style, place, this, id); }) {
            control.Create(text, style, place, this, id);
        } else {
            control.Create(style, place, this, id);
            if (!text.empty())
                control.SetWindowText(text);
        }
        return control;
    }
    template <typename Control>
    Control& Add() // its window is still to be made
    {
        auto made = std::make_unique<Control>();
        Control& control = *made;
        m_controls.push_back(std::move(made));
        return control;
    }
    void Label(int x, int y, std::string_view text, int width = 90);
    void Heading(int x, int y, std::string_view text);

private:
    std::vector<std::unique_ptr<CWnd>> m_controls;
};

struct GalleryPage
{
    using Paint = std::function<void(CDC& dc, const CRect& page)>;
    using Fill = std::function<void(GalleryPanel& panel)>;
    using Open = std::function<void(CWnd& owner)>; // comes back when what it opened was closed

    GalleryPage(const char* inGroup, const char* called, CSize room, Paint how) : GalleryPage(inGroup, called, room)
    {
        paint = std::move(how);
        Register();
    }
    GalleryPage(const char* inGroup, const char* called, CSize room, Fill how) : GalleryPage(inGroup, called, room)
    {
        fill = std::move(how);
        Register();
    }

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
