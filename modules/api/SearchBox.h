#pragma once

// A list that pops up at a text field and finds names by the initials of their pinyin. It never takes the focus.

#include <cstdint>
#include <string_view>

#include "platform/base/Geometry.h"
#include "platform/base/Types.h"

class CWnd;
struct MSG;

constexpr CSize SearchBoxSize { 260, 200 };

class VSearchBox
{
public:
    virtual ~VSearchBox() = default;

    // Lists the names whose code begins with the text, then those that hold it; true when there are any. A hidden box opens
    // with its lower left corner at the point of the screen; with onlyIfFound it does so only when it lists something.
    virtual bool Search(std::string_view text, CPoint corner, bool onlyIfFound) = 0;
    virtual void AddItem(std::string_view name) = 0;
    virtual void ClearItems() = 0;
    virtual void Hide() = 0;
    virtual void SetSelectColor(COLORREF color) = 0; // the scheme's until then

    // For every message that the creator pre-translates. While the box shows, it takes Enter, Escape, Up, Down and the wheel.
    virtual bool FilterMessage(MSG* message) = 0;
};

// The parent is sent the message for a pick. Its wParam points to the name, which may be empty and is good for that call alone;
// it is 0 when the user closed the box. The mode says who gets a lost focus back: 0 the parent's top-level window, else the parent.
extern "C" VSearchBox* CreateSearchBox(CWnd* parent, const CSize* size, unsigned message, int mode);
extern "C" void DeleteSearchBox(VSearchBox* box);

// For a std::unique_ptr that owns one.
struct SearchBoxDeleter
{
    void operator()(VSearchBox* box) const { DeleteSearchBox(box); }
};

inline std::string_view PickedName(WPARAM wParam) { return wParam ? reinterpret_cast<const char*>(wParam) : ""; }
