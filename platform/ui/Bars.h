#pragma once

// Tool bars, status bars and tool tips.

#include "platform/ui/Lists.h"

enum ToolBarStyle : std::uint32_t {
    TBSTYLE_TOOLTIPS = 0x100,
    TBSTYLE_WRAPABLE = 0x200,
    TBSTYLE_FLAT = 0x800,
    TBSTYLE_LIST = 0x1000, // text beside the picture
};
template <>
inline constexpr bool IsStyleFlag<ToolBarStyle> = true;
enum ToolButtonStyle {
    TBSTYLE_BUTTON = 0,
    TBSTYLE_SEP = 1,
    TBSTYLE_CHECK = 2,
    TBSTYLE_GROUP = 4,
    TBSTYLE_CHECKGROUP = 6,
    TBSTYLE_DROPDOWN = 8,
};
enum ToolButtonState { TBSTATE_CHECKED = 1, TBSTATE_ENABLED = 4, TBSTATE_HIDDEN = 8, TBSTATE_WRAP = 32 };
enum ToolBarImages { TBIL_NORMAL, TBIL_HOT, TBIL_DISABLED };
constexpr int TBN_DROPDOWN = -710;
struct NMTOOLBAR
{
    NMHDR hdr;
    int iItem = 0; // command id
    CRect rcButton;
};

// A button sends its command id with WM_COMMAND to the parent.
class CToolBarCtrl : public CWnd
{
public:
    bool Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id);

    struct Button
    {
        int command = 0;
        int image = -1;
        int style = TBSTYLE_BUTTON;
        int state = TBSTATE_ENABLED;
        std::string text;
        std::string tip;
        int width = 0; // 0: as wide as it needs
    };
    bool AddButton(const Button& button) { return InsertButton(GetButtonCount(), button); }
    bool InsertButton(int index, const Button& button);
    bool DeleteButton(int index);
    int GetButtonCount() const;
    bool GetButton(int index, Button* button) const;
    int CommandToIndex(int command) const;
    bool GetItemRect(int index, CRect* rect) const;

    int GetState(int command) const;
    bool SetState(int command, int state);
    bool CheckButton(int command, bool on = true);
    bool IsButtonChecked(int command) const { return GetState(command) & TBSTATE_CHECKED; }
    bool SetButtonText(int command, std::string_view text);

    void SetImageList(const CImageList* images, int which = TBIL_NORMAL);
    CSize GetMaxSize() const;               // room that all buttons take in one row
    int GetHeightForWidth(int width) const; // with TBSTYLE_WRAPABLE
};

class CStatusBarCtrl : public CWnd
{
public:
    bool Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id);
    bool SetParts(int count, const int* rightEdges); // -1: to the end
    bool SetText(std::string_view text, int part, int kind = 0);
    void SetTextColor(int part, COLORREF color);
};

enum ToolTipStyle : std::uint32_t { TTS_ALWAYSTIP = 1, TTS_BALLOON = 0x40 };
template <>
inline constexpr bool IsStyleFlag<ToolTipStyle> = true;
enum ToolTipDelay { TTDT_AUTOMATIC = 0, TTDT_RESHOW = 1, TTDT_AUTOPOP = 2, TTDT_INITIAL = 3 };

// Tips for whole windows and for rectangles inside a window, in several lines where the text has line ends.
class CToolTipCtrl : public CWnd
{
public:
    bool Create(CWnd* owner, std::uint32_t style = 0);

    bool AddTool(CWnd* window, std::string_view text, const CRect* rect = nullptr, std::uintptr_t id = 0); // without rect: the whole window
    void DelTool(CWnd* window, std::uintptr_t id = 0);
    void UpdateTipText(std::string_view text, CWnd* window, std::uintptr_t id = 0); // also while it shows
    std::string GetText(CWnd* window, std::uintptr_t id = 0) const;
    void SetToolRect(CWnd* window, std::uintptr_t id, const CRect& rect);

    void Activate(bool on);
    void Pop();                    // hides the tip
    void RelayEvent(MSG* message); // mouse messages of the owner; windows given to AddTool are watched anyway
    bool IsShown() const;

    void SetDelayTime(unsigned milliseconds) { SetDelayTime(TTDT_AUTOMATIC, static_cast<int>(milliseconds)); }
    void SetDelayTime(int which, int milliseconds);
    int SetMaxTipWidth(int pixels); // wraps there; -1: only at line ends
    void SetTipBkColor(COLORREF color);
    void SetTipTextColor(COLORREF color);

    // A tip that draws itself: its size for a text (null dc: only measure), true when it did.
    virtual bool DrawTip(CDC* dc, std::string_view text, CSize* size);
};
