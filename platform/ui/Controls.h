#pragma once

// The controls that dialogs are made of. A control keeps all that it holds in its window, so an object of one of these
// classes can take over a control of a template (DDX_Control, SubclassDlgItem) and finds everything in place.
// Changes made by the user are told to the parent: WM_COMMAND with MAKEWPARAM(id, code) and the control's handle, or
// WM_NOTIFY with a record that begins with NMHDR. Changes made by code are not told.

#include "platform/ui/Wnd.h"

#include <vector>

class CBitmap;
class CImageList;

constexpr int CB_ERR = -1;
constexpr int LB_ERR = -1;

// ---- Owner drawing: the parent measures once (WM_MEASUREITEM) and paints (WM_DRAWITEM) each item; a class that draws
// itself overrides MeasureItem and DrawItem.

enum OwnerDrawKind { ODT_LISTBOX = 2, ODT_COMBOBOX = 3, ODT_BUTTON = 4, ODT_STATIC = 5 };
enum OwnerDrawState {
    ODS_SELECTED = 1,
    ODS_GRAYED = 2,
    ODS_DISABLED = 4,
    ODS_CHECKED = 8,
    ODS_FOCUS = 16,
    ODS_HOTLIGHT = 64,
    ODS_COMBOBOXEDIT = 0x1000,
};
enum OwnerDrawAction { ODA_DRAWENTIRE = 1 };

struct MEASUREITEMSTRUCT
{
    int CtlType = 0;
    int CtlID = 0;
    int itemID = 0;
    int itemWidth = 0;
    int itemHeight = 0;
    std::uintptr_t itemData = 0;
};

struct DRAWITEMSTRUCT
{
    int CtlType = 0;
    int CtlID = 0;
    int itemID = 0; // -1: an empty control
    int itemAction = 0;
    int itemState = 0;
    HWND hwndItem = 0;
    CDC* dc = nullptr;
    CRect rcItem;
    std::uintptr_t itemData = 0;
};

// ---- Button

enum ButtonStyle : std::uint32_t {
    BS_PUSHBUTTON = 0,
    BS_DEFPUSHBUTTON = 1,
    BS_CHECKBOX = 2,
    BS_AUTOCHECKBOX = 3,
    BS_RADIOBUTTON = 4,
    BS_3STATE = 5,
    BS_AUTO3STATE = 6,
    BS_GROUPBOX = 7,
    BS_AUTORADIOBUTTON = 9,
    BS_OWNERDRAW = 11,
    BS_TYPEMASK = 15,
    BS_LEFTTEXT = 0x20,
    BS_LEFT = 0x100,
    BS_RIGHT = 0x200,
    BS_CENTER = 0x300,
    BS_PUSHLIKE = 0x1000,
    BS_MULTILINE = 0x2000,
    BS_NOTIFY = 0x4000,
    BS_FLAT = 0x8000,
};
template <>
inline constexpr bool IsStyleFlag<ButtonStyle> = true;
enum ButtonNotice { BN_CLICKED = 0, BN_DOUBLECLICKED = 5, BN_SETFOCUS = 6, BN_KILLFOCUS = 7 };
enum ButtonMessage : std::uint32_t {
    BM_GETCHECK = 0xF0,
    BM_SETCHECK,
    BM_SETSTATE = 0xF3,
    BM_SETSTYLE,
    BM_CLICK,
};
enum CheckState { BST_UNCHECKED, BST_CHECKED, BST_INDETERMINATE };

class CButton : public CWnd
{
public:
    bool Create(std::string_view text, std::uint32_t style, const CRect& rect, CWnd* parent, int id);

    int GetCheck() const;
    void SetCheck(int state);
    void SetState(bool pressed); // looks pressed, without a click
    void SetButtonStyle(std::uint32_t style, bool redraw = true);
    void Click();

    // Of a BS_OWNERDRAW button; asks the parent unless overridden.
    virtual void DrawItem(DRAWITEMSTRUCT* item);
};

// ---- Edit

enum EditStyle : std::uint32_t {
    ES_LEFT = 0,
    ES_RIGHT = 2,
    ES_MULTILINE = 4,
    ES_UPPERCASE = 8,
    ES_PASSWORD = 0x20,
    ES_AUTOVSCROLL = 0x40,
    ES_AUTOHSCROLL = 0x80,
    ES_NOHIDESEL = 0x100,
    ES_READONLY = 0x800,
    ES_WANTRETURN = 0x1000,
    ES_NUMBER = 0x2000,
};
template <>
inline constexpr bool IsStyleFlag<EditStyle> = true;
enum EditNotice { EN_SETFOCUS = 0x100, EN_KILLFOCUS = 0x200, EN_CHANGE = 0x300, EN_UPDATE = 0x400, EN_MAXTEXT = 0x501 };
enum EditMessage : std::uint32_t {
    EM_GETSEL = 0xB0,
    EM_SETSEL = 0xB1,
    EM_REPLACESEL = 0xC2,
    EM_LIMITTEXT = 0xC5,
    EM_SETREADONLY = 0xCF,
    EM_GETLIMITTEXT = 0xD5,
    WM_CUT = 0x300,
    WM_COPY = 0x301,
    WM_PASTE = 0x302,
    WM_CLEAR = 0x303,
    WM_UNDO = 0x304,
};

// Positions and lengths count bytes; none ever lies inside a Chinese character.
class CEdit : public CWnd
{
public:
    bool Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id);

    void SetLimitText(int bytes); // typed and pasted text is cut there, at a whole character; 0: no limit
    void LimitText(int bytes) { SetLimitText(bytes); }
    void GetSel(int& start, int& end) const;
    void SetSel(int start, int end, bool scroll = true); // 0, -1 chooses all; -1 nothing
    void ReplaceSel(std::string_view text, bool canUndo = false);
    void SetReadOnly(bool on = true);
    void SetCueBanner(std::string_view text); // dim, while nothing is typed
};

// ---- Static text, picture or line

enum StaticStyle : std::uint32_t {
    SS_LEFT = 0,
    SS_CENTER = 1,
    SS_RIGHT = 2,
    SS_ICON = 3,
    SS_BLACKFRAME = 7,
    SS_GRAYFRAME = 8,
    SS_SIMPLE = 11,
    SS_LEFTNOWORDWRAP = 12,
    SS_OWNERDRAW = 13,
    SS_BITMAP = 14,
    SS_ETCHEDHORZ = 16,
    SS_ETCHEDFRAME = 18,
    SS_TYPEMASK = 31,
    SS_NOPREFIX = 0x80,
    SS_NOTIFY = 0x100,
    SS_CENTERIMAGE = 0x200,
    SS_SUNKEN = 0x1000,
    SS_ENDELLIPSIS = 0x4000,
};
template <>
inline constexpr bool IsStyleFlag<StaticStyle> = true;
enum StaticNotice { STN_CLICKED = 0, STN_DBLCLK = 1 };

class CStatic : public CWnd
{
public:
    bool Create(std::string_view text, std::uint32_t style, const CRect& rect, CWnd* parent, int id = 0xFFFF);
    void SetBitmap(const CBitmap* bitmap); // copied
};

// ---- List box

enum ListBoxStyle : std::uint32_t {
    LBS_NOTIFY = 1,
    LBS_SORT = 2,
    LBS_OWNERDRAWFIXED = 0x10,
    LBS_OWNERDRAWVARIABLE = 0x20,
    LBS_HASSTRINGS = 0x40,
    LBS_NOINTEGRALHEIGHT = 0x100,
    LBS_EXTENDEDSEL = 0x800,
    LBS_STANDARD = LBS_NOTIFY | LBS_SORT | 0x00A00000,
};
template <>
inline constexpr bool IsStyleFlag<ListBoxStyle> = true;
enum ListBoxNotice { LBN_SELCHANGE = 1, LBN_DBLCLK = 2, LBN_SETFOCUS = 4, LBN_KILLFOCUS = 5 };

class CListBox : public CWnd
{
public:
    bool Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id);

    int GetCount() const;
    int AddString(std::string_view text);               // its place: by GBK bytes with LBS_SORT, else the last
    int InsertString(int index, std::string_view text); // -1: the last
    int DeleteString(int index);
    void ResetContent();
    std::string GetText(int index) const;
    std::uintptr_t GetItemData(int index) const;
    int SetItemData(int index, std::uintptr_t data);

    int GetCurSel() const;
    int SetCurSel(int index);
    bool GetSel(int index) const;
    int SelItemRange(bool on, int first, int last);
    int GetCaretIndex() const;

    int FindString(int after, std::string_view start) const; // after this one, then from the top; without regard to case
    int FindStringExact(int after, std::string_view text) const;
    int GetTopIndex() const;
    int SetTopIndex(int index);
    int SetItemHeight(int index, int height);
    bool GetItemRect(int index, CRect* rect) const;
    void SetHorizontalExtent(int pixels);

    virtual void MeasureItem(MEASUREITEMSTRUCT* item);
    virtual void DrawItem(DRAWITEMSTRUCT* item);
};

// ---- Combo box: a list that drops down, with or without an edit

enum ComboBoxStyle : std::uint32_t {
    CBS_DROPDOWN = 2,
    CBS_DROPDOWNLIST = 3,
    CBS_OWNERDRAWFIXED = 0x10,
    CBS_OWNERDRAWVARIABLE = 0x20,
    CBS_AUTOHSCROLL = 0x40,
    CBS_HASSTRINGS = 0x200,
};
template <>
inline constexpr bool IsStyleFlag<ComboBoxStyle> = true;
enum ComboBoxNotice {
    CBN_SELCHANGE = 1,
    CBN_DBLCLK,
    CBN_SETFOCUS,
    CBN_KILLFOCUS,
    CBN_EDITCHANGE,
    CBN_EDITUPDATE,
    CBN_DROPDOWN,
    CBN_CLOSEUP,
    CBN_SELENDOK,
    CBN_SELENDCANCEL,
};
enum ComboBoxMessage : std::uint32_t {
    CB_LIMITTEXT = 0x141,
    CB_GETCOUNT = 0x146,
    CB_GETCURSEL = 0x147,
    CB_RESETCONTENT = 0x14B,
    CB_SETCURSEL = 0x14E,
    CB_SHOWDROPDOWN = 0x14F,
    CB_GETDROPPEDSTATE = 0x157,
};

class CComboBox : public CWnd
{
public:
    // The height of a drop-down box follows its font; the rectangle's reaches down to the end of the open list.
    bool Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id);

    int GetCount() const;
    int AddString(std::string_view text);
    void ResetContent();
    std::string GetLBText(int index) const;
    std::uintptr_t GetItemData(int index) const;
    int SetItemData(int index, std::uintptr_t data);

    int GetCurSel() const;
    int SetCurSel(int index); // -1: none
    int FindString(int after, std::string_view start) const;
    int FindStringExact(int after, std::string_view text) const;

    CWnd* GetEditCtrl() const; // null for a plain drop-down list; its id is 1001
    void LimitText(int bytes);

    void ShowDropDown(bool show = true);
    bool GetDroppedState() const;
    void SetDroppedWidth(int pixels);
    void SetMinVisibleItems(int count);
    int SetItemHeight(int index, int height); // -1: of the closed box

    virtual void MeasureItem(MEASUREITEMSTRUCT* item);
    virtual void DrawItem(DRAWITEMSTRUCT* item);
};

// ---- Scroll bar, slider, up-down pair, progress

enum ScrollBarStyle : std::uint32_t { SBS_HORZ = 0, SBS_VERT = 1 };
template <>
inline constexpr bool IsStyleFlag<ScrollBarStyle> = true;
enum ScrollBar { SB_HORZ = 0, SB_VERT = 1 };
enum ScrollCode {
    SB_LINEUP = 0,
    SB_LINEDOWN = 1,
    SB_PAGEUP = 2,
    SB_PAGEDOWN = 3,
    SB_THUMBPOSITION = 4,
    SB_THUMBTRACK = 5,
    SB_TOP = 6,
    SB_BOTTOM = 7,
    SB_ENDSCROLL = 8,
};
struct SCROLLINFO
{
    enum Mask : unsigned { SIF_RANGE = 1, SIF_PAGE = 2, SIF_POS = 4, SIF_ALL = 23 };
    unsigned fMask = SIF_ALL;
    int nMin = 0;
    int nMax = 0; // the last position shown at the end is nMax - nPage + 1
    int nPage = 0;
    int nPos = 0;
};

// Tells WM_HSCROLL or WM_VSCROLL; the position moves only when the parent sets it.
class CScrollBar : public CWnd
{
public:
    bool Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id);
    bool SetScrollInfo(const SCROLLINFO* info, bool redraw = true);
};

enum SliderStyle : std::uint32_t { TBS_AUTOTICKS = 1 };
template <>
inline constexpr bool IsStyleFlag<SliderStyle> = true;

// Tells WM_HSCROLL or WM_VSCROLL after it moved.
class CSliderCtrl : public CWnd
{
public:
    bool Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id);
    void SetPos(int position);
    void SetRange(int minimum, int maximum, bool redraw = false);
    void SetTicFreq(int every);
};

enum SpinStyle : std::uint32_t {
    UDS_SETBUDDYINT = 2,
    UDS_ALIGNRIGHT = 4,
    UDS_AUTOBUDDY = 0x10,
    UDS_ARROWKEYS = 0x20,
};
template <>
inline constexpr bool IsStyleFlag<SpinStyle> = true;
constexpr int UDN_DELTAPOS = -722;
struct NMUPDOWN
{
    NMHDR hdr;
    int iPos = 0;
    int iDelta = 0; // +1 up, -1 down, more when held; the handler may change it, or answer 1 to keep the position
};

class CSpinButtonCtrl : public CWnd
{
public:
    bool Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id);
    CWnd* SetBuddy(CWnd* buddy);
    CWnd* GetBuddy() const;
    int SetPos(int position);
    int GetPos() const;
    void SetRange(int lower, int upper); // lower may be the greater: then up counts down
};

enum ProgressStyle : std::uint32_t { PBS_SMOOTH = 1 };
template <>
inline constexpr bool IsStyleFlag<ProgressStyle> = true;

class CProgressCtrl : public CWnd
{
public:
    bool Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id);
    void SetRange(int lower, int upper);
    int SetPos(int position);
    int GetPos() const;
    void SetBarColors(COLORREF start, COLORREF end); // from one to the other along the whole length
};

// ---- Date picker

enum DateTimeStyle : std::uint32_t { DTS_UPDOWN = 1, DTS_SHOWNONE = 2, DTS_TIMEFORMAT = 9 };
template <>
inline constexpr bool IsStyleFlag<DateTimeStyle> = true;
constexpr int DTN_DATETIMECHANGE = -759;
constexpr int DTN_DROPDOWN = -754;
constexpr int DTN_CLOSEUP = -753;
struct SYSTEMTIME;
struct NMDATETIMECHANGE
{
    NMHDR nmhdr;
    bool isNone = false;
};

class CDateTimeCtrl : public CWnd
{
public:
    bool Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id);
    bool GetTime(SYSTEMTIME* time) const; // false: none chosen
    bool SetTime(const SYSTEMTIME* time); // null: none; false outside the range
    int GetDate() const;                  // yyyymmdd, 0 for none
    bool SetDate(int date);
    void SetRange(const SYSTEMTIME* first, const SYSTEMTIME* last); // null: open
    void SetDateRange(int first, int last);
    bool SetFormat(std::string_view format); // "yyyy-MM-dd", "yyyy年", "HH:mm:ss"
};

#include "platform/ui/Bars.h"
#include "platform/ui/Lists.h"
#include "platform/ui/RichEdit.h"
