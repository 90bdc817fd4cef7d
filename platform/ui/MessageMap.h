/*
 * Turns a list of ON_ lines into a static table that ties messages, commands and notices to member
 * functions. BEGIN_MESSAGE_MAP opens the table inside ThisMessageMap, each ON_ line adds one
 * element, and END_MESSAGE_MAP closes it and links it to the table of the base class. An element
 * holds what it matches and a small lambda that unpacks the MessageCall, calls the function and
 * returns whether the message was taken. MESSAGE_ENTRY discards the function's result,
 * ANSWERING_ENTRY stores it in call.result, and CHOOSING_ENTRY makes it the decision whether the
 * message was taken.
 */
#pragma once

// The macros behind a message map; included by CmdTarget.h. An entry whose function does not fit its message does not
// compile: the compiler then names the signature that it wants.

#define DECLARE_MESSAGE_MAP()                                                                                                              \
public:                                                                                                                                    \
    static const MessageMap* ThisMessageMap();                                                                                             \
    const MessageMap* GetMessageMap() const override { return ThisMessageMap(); }

// Leaves a function body and an array initializer open, so only entry macros may follow until
// END_MESSAGE_MAP. The lambdas stand inside a member function of Class and may therefore name its
// private and protected handlers. ThisClass serves the entries, BaseClass the closing macro.
// DECLARE_MESSAGE_MAP leaves the class in public access, so what is declared after it is public
// until the next access label.
#define BEGIN_MESSAGE_MAP(Class, Base)                                                                                                     \
    const MessageMap* Class::ThisMessageMap()                                                                                              \
    {                                                                                                                                      \
        using ThisClass [[maybe_unused]] = Class;                                                                                          \
        using BaseClass = Base;                                                                                                            \
        static const MessageEntry entries[] = {

// The blank last element keeps the array legal when a map has no entries; the count leaves it out,
// so two ON_ lines make three elements and a count of 2. The base is linked by the address of its
// function, not by its map, so the base table is built when it is asked for and no order of
// initialization matters.
#define END_MESSAGE_MAP()                                                                                                                  \
    {}                                                                                                                                     \
    }                                                                                                                                      \
    ;                                                                                                                                      \
    static const MessageMap map { &BaseClass::ThisMessageMap, { entries, std::size(entries) - 1 } };                                       \
    return &map;                                                                                                                           \
    }

// The remaining arguments are what the function is called with, taken out of the MessageCall named call.
#define MESSAGE_ENTRY(kind, number, first, last, registered, Parameters, function, ...)                                                    \
    { MessageEntry::kind, static_cast<std::uint32_t>(number), first, last, registered,                                                     \
        [](CCmdTarget& target, [[maybe_unused]] MessageCall& call) -> bool {                                                               \
            void(ThisClass::*handler) Parameters = &ThisClass::function;                                                                   \
            (static_cast<ThisClass&>(target).*handler)(__VA_ARGS__);                                                                       \
            return true;                                                                                                                   \
        } },
// Always reports the message as taken, even when the answer is 0 or false; a function that wants
// to decline needs CHOOSING_ENTRY. Parameters comes in its own parentheses, because the
// preprocessor would otherwise split it at the commas. The typed member pointer checks the
// signature, picks the right overload and still reaches an override of a virtual function. The
// static_cast is unchecked: the target must really be a ThisClass.
#define ANSWERING_ENTRY(kind, number, first, last, registered, Result, Parameters, function, ...)                                          \
    { MessageEntry::kind, static_cast<std::uint32_t>(number), first, last, registered, [](CCmdTarget& target, MessageCall& call) -> bool { \
         Result(ThisClass::*handler) Parameters = &ThisClass::function;                                                                    \
         call.result = message_map::Answer((static_cast<ThisClass&>(target).*handler)(__VA_ARGS__));                                       \
         return true;                                                                                                                      \
     } },
// The function itself says whether it took the command; false lets the next target try.
#define CHOOSING_ENTRY(kind, number, first, last, Parameters, function, ...)                                                               \
    { MessageEntry::kind, static_cast<std::uint32_t>(number), first, last, nullptr,                                                        \
        [](CCmdTarget& target, [[maybe_unused]] MessageCall& call) -> bool {                                                               \
            bool(ThisClass::*handler) Parameters = &ThisClass::function;                                                                   \
            return (static_cast<ThisClass&>(target).*handler)(__VA_ARGS__);                                                                \
        } },
// Matched by message number alone, so the id range is left at 0. Without further arguments
// __VA_ARGS__ is empty and the function is called with none.
#define WINDOW_ENTRY(number, Parameters, function, ...) MESSAGE_ENTRY(Message, number, 0, 0, nullptr, Parameters, function, __VA_ARGS__)
// The same for functions whose return value is the answer to the message.
#define ANSWERING_WINDOW_ENTRY(number, Result, Parameters, function, ...)                                                                  \
    ANSWERING_ENTRY(Message, number, 0, 0, nullptr, Result, Parameters, function, __VA_ARGS__)

// Any message by number:                       LRESULT OnQuoteReply(WPARAM, LPARAM)
#define ON_MESSAGE(number, function) ANSWERING_WINDOW_ENTRY(number, LRESULT, (WPARAM, LPARAM), function, call.wParam, call.lParam)
// The number is known only at run time, so the entry keeps the address of the variable and leaves
// its own number 0. The variable must live as long as the static table: a global or static one,
// never a local.
#define ON_REGISTERED_MESSAGE(variable, function)                                                                                          \
    ANSWERING_ENTRY(Registered, 0, 0, 0, &variable, LRESULT, (WPARAM, LPARAM), function, call.wParam, call.lParam)

// Commands of menus, tool bars and shortcuts:  void OnReconnect(), void OnColumnSet(int id), bool OnTry(int id)
#define ON_COMMAND(id, function) MESSAGE_ENTRY(Command, 0, id, id, nullptr, (), function)
// The last id belongs to the range, as ON_COMMAND shows by giving the same id twice. The function
// is told which id it was.
#define ON_COMMAND_RANGE(first, last, function) MESSAGE_ENTRY(Command, 0, first, last, nullptr, (int), function, call.id)
// The function must return bool; with false the command counts as not taken.
#define ON_COMMAND_EX_RANGE(first, last, function) CHOOSING_ENTRY(Command, 0, first, last, (int), function, call.id)
// The update function always gets the CCmdUI, for one id as for a range.
#define ON_UPDATE_COMMAND_UI(id, function) ON_UPDATE_COMMAND_UI_RANGE(id, id, function)
// Here lParam carries a pointer to the CCmdUI. The kind UpdateCommand keeps these entries apart
// from ON_COMMAND, so both may name the same id in one map.
#define ON_UPDATE_COMMAND_UI_RANGE(first, last, function)                                                                                  \
    MESSAGE_ENTRY(UpdateCommand, 0, first, last, nullptr, (CCmdUI*), function, reinterpret_cast<CCmdUI*>(call.lParam))

// Notices of child controls:                   void OnKindChanged(), void OnAnyChanged(int id)
#define ON_CONTROL(code, id, function) MESSAGE_ENTRY(Control, code, id, id, nullptr, (), function)
// One function for the same notice from several controls; it gets the id of the control that sent
// it.
#define ON_CONTROL_RANGE(code, first, last, function) MESSAGE_ENTRY(Control, code, first, last, nullptr, (int), function, call.id)
// This and the following short forms only fill in the notice code. The code's name is looked up
// where the map is written, so it must be declared there. Their functions take no parameters; to
// learn the control's id use ON_CONTROL_RANGE.
#define ON_BN_CLICKED(id, function) ON_CONTROL(BN_CLICKED, id, function)
#define ON_BN_DOUBLECLICKED(id, function) ON_CONTROL(BN_DOUBLECLICKED, id, function)
#define ON_EN_KILLFOCUS(id, function) ON_CONTROL(EN_KILLFOCUS, id, function)
#define ON_EN_CHANGE(id, function) ON_CONTROL(EN_CHANGE, id, function)
#define ON_LBN_DBLCLK(id, function) ON_CONTROL(LBN_DBLCLK, id, function)
#define ON_CBN_SELCHANGE(id, function) ON_CONTROL(CBN_SELCHANGE, id, function)
#define ON_CBN_CLOSEUP(id, function) ON_CONTROL(CBN_CLOSEUP, id, function)
#define ON_CBN_SELENDOK(id, function) ON_CONTROL(CBN_SELENDOK, id, function)

// Notices with a record:                       void OnColumnClick(NMHDR* header, LRESULT* answer)
#define ON_NOTIFY(code, id, function)                                                                                                      \
    ON_NOTIFY_RANGE_OF((NMHDR*, LRESULT*), code, id, id, function, reinterpret_cast<NMHDR*>(call.lParam), &call.result)
// As ON_NOTIFY, but the id comes first in the parameters, so one function can tell the controls
// apart.
#define ON_NOTIFY_RANGE(code, first, last, function)                                                                                       \
    ON_NOTIFY_RANGE_OF((int, NMHDR*, LRESULT*), code, first, last, function, call.id, reinterpret_cast<NMHDR*>(call.lParam), &call.result)
// Also serves ON_NOTIFY above; macros expand where they are used, so being defined later does no
// harm. The function answers by writing through the LRESULT pointer into call.result. A negative
// code is stored as 32 unsigned bits, -2 as 0xFFFFFFFE, so whoever compares it must convert
// NMHDR::code in the same way.
#define ON_NOTIFY_RANGE_OF(Parameters, code, first, last, function, ...)                                                                   \
    MESSAGE_ENTRY(Notify, code, first, last, nullptr, Parameters, function, __VA_ARGS__)

// A control's own notices, offered to the control itself before its parent; the EX forms answer whether they are done with.
#define ON_CONTROL_REFLECT(code, function) MESSAGE_ENTRY(ReflectControl, code, 0, 0, nullptr, (), function)
// The function takes nothing and returns bool: true when the notice is done with, false when it
// should go on. The id range stays 0, as the control needs no id to know itself.
#define ON_CONTROL_REFLECT_EX(code, function) CHOOSING_ENTRY(ReflectControl, code, 0, 0, (), function)
// Counts as taken whatever the function writes to the answer. Where the parent may still have to
// see the notice, use the EX form.
#define ON_NOTIFY_REFLECT(code, function)                                                                                                  \
    MESSAGE_ENTRY(ReflectNotify, code, 0, 0, nullptr, (NMHDR*, LRESULT*), function, reinterpret_cast<NMHDR*>(call.lParam), &call.result)
// Two results: the returned bool says whether the notice is done with, the LRESULT pointer carries
// the answer to the sender.
#define ON_NOTIFY_REFLECT_EX(code, function)                                                                                               \
    CHOOSING_ENTRY(ReflectNotify, code, 0, 0, (NMHDR*, LRESULT*), function, reinterpret_cast<NMHDR*>(call.lParam), &call.result)
// const CBrush* CtlColor(CDC* dc, unsigned kind): null leaves the colours to the parent
#define ON_WM_CTLCOLOR_REFLECT()                                                                                                           \
    ANSWERING_ENTRY(ReflectColor, 0, 0, 0, nullptr, const CBrush*, (CDC*, unsigned), CtlColor, reinterpret_cast<CDC*>(call.wParam),        \
        call.message - WM_CTLCOLORMSGBOX)

// The windows' own messages. Each has one function name; its parameters stand in the second column.
#define ON_WM_CREATE() ANSWERING_WINDOW_ENTRY(WM_CREATE, int, (CREATESTRUCT*), OnCreate, reinterpret_cast<CREATESTRUCT*>(call.lParam))
// For these macros the function name is fixed: a class that lists one must have or inherit a
// function with exactly this name and these parameters.
#define ON_WM_DESTROY() WINDOW_ENTRY(WM_DESTROY, (), OnDestroy)
#define ON_WM_CLOSE() WINDOW_ENTRY(WM_CLOSE, (), OnClose)
// Width and height share lParam, 16 bits each: 800 by 600 arrives as 600 * 65536 + 800 = 39322400
// and is split into 800 and 600 again.
#define ON_WM_SIZE()                                                                                                                       \
    WINDOW_ENTRY(WM_SIZE, (unsigned, int, int), OnSize, static_cast<unsigned>(call.wParam), LOWORD(call.lParam), HIWORD(call.lParam))
// The function changes the sender's record in place; there is no return value.
#define ON_WM_GETMINMAXINFO() WINDOW_ENTRY(WM_GETMINMAXINFO, (MINMAXINFO*), OnGetMinMaxInfo, reinterpret_cast<MINMAXINFO*>(call.lParam))
#define ON_WM_SHOWWINDOW() WINDOW_ENTRY(WM_SHOWWINDOW, (bool, unsigned), OnShowWindow, call.wParam != 0, static_cast<unsigned>(call.lParam))
#define ON_WM_ENABLE() WINDOW_ENTRY(WM_ENABLE, (bool), OnEnable, call.wParam != 0)
// wParam holds two values: 0x00010002 gives the state 2 and the flag true. The other window comes
// as a handle in lParam.
#define ON_WM_ACTIVATE()                                                                                                                   \
    WINDOW_ENTRY(WM_ACTIVATE, (unsigned, CWnd*, bool), OnActivate, static_cast<unsigned>(LOWORD(call.wParam)),                             \
        message_map::Window(static_cast<HWND>(call.lParam)), HIWORD(call.wParam) != 0)
// The other window travels as a handle number and is turned into a CWnd pointer just before the
// call.
#define ON_WM_SETFOCUS() WINDOW_ENTRY(WM_SETFOCUS, (CWnd*), OnSetFocus, message_map::Window(call.wParam))
#define ON_WM_KILLFOCUS() WINDOW_ENTRY(WM_KILLFOCUS, (CWnd*), OnKillFocus, message_map::Window(call.wParam))
// Unlike the focus messages, this one has the other window in lParam; wParam is not passed on.
#define ON_WM_CAPTURECHANGED()                                                                                                             \
    WINDOW_ENTRY(WM_CAPTURECHANGED, (CWnd*), OnCaptureChanged, message_map::Window(static_cast<HWND>(call.lParam)))

// The function is handed no CDC and has to obtain one itself.
#define ON_WM_PAINT() WINDOW_ENTRY(WM_PAINT, (), OnPaint)
// wParam holds the address of a CDC object, not a handle number. The bool becomes the answer of
// the message.
#define ON_WM_ERASEBKGND() ANSWERING_WINDOW_ENTRY(WM_ERASEBKGND, bool, (CDC*), OnEraseBkgnd, reinterpret_cast<CDC*>(call.wParam))
#define ON_WM_SYSCOLORCHANGE() WINDOW_ENTRY(WM_SYSCOLORCHANGE, (), OnSysColorChange)
// The entry stands under WM_CTLCOLOR for all kinds, while call.message must hold the particular
// one: WM_CTLCOLOREDIT gives 0x0133 - 0x0132 = 1 and WM_CTLCOLORSTATIC gives 6. With WM_CTLCOLOR
// itself the unsigned subtraction would wrap to a huge number.
#define ON_WM_CTLCOLOR()                                                                                                                   \
    ANSWERING_WINDOW_ENTRY(WM_CTLCOLOR, const CBrush*, (CDC*, CWnd*, unsigned), OnCtlColor, reinterpret_cast<CDC*>(call.wParam),           \
        message_map::Window(static_cast<HWND>(call.lParam)), call.message - WM_CTLCOLORMSGBOX)
#define ON_WM_DRAWITEM()                                                                                                                   \
    WINDOW_ENTRY(                                                                                                                          \
        WM_DRAWITEM, (int, DRAWITEMSTRUCT*), OnDrawItem, static_cast<int>(call.wParam), reinterpret_cast<DRAWITEMSTRUCT*>(call.lParam))

// Shared by the mouse messages whose wParam is passed whole, as MouseKeys bits, and whose lParam
// packs a point.
#define MOUSE_ENTRY(number, function)                                                                                                      \
    WINDOW_ENTRY(number, (unsigned, CPoint), function, static_cast<unsigned>(call.wParam), message_map::Point(call.lParam))
#define ON_WM_MOUSEMOVE() MOUSE_ENTRY(WM_MOUSEMOVE, OnMouseMove)
#define ON_WM_LBUTTONDOWN() MOUSE_ENTRY(WM_LBUTTONDOWN, OnLButtonDown)
#define ON_WM_LBUTTONUP() MOUSE_ENTRY(WM_LBUTTONUP, OnLButtonUp)
#define ON_WM_LBUTTONDBLCLK() MOUSE_ENTRY(WM_LBUTTONDBLCLK, OnLButtonDblClk)
#define ON_WM_RBUTTONDOWN() MOUSE_ENTRY(WM_RBUTTONDOWN, OnRButtonDown)
#define ON_WM_RBUTTONUP() MOUSE_ENTRY(WM_RBUTTONUP, OnRButtonUp)
#define ON_WM_MOUSELEAVE() WINDOW_ENTRY(WM_MOUSELEAVE, (), OnMouseLeave)
// The wheel's turn is signed, hence the cast to short: an upper half of 0xFF88 becomes -120, where
// without the cast it would read 65416. The keys are in the lower half, so wParam must not be
// taken whole as in MOUSE_ENTRY.
#define ON_WM_MOUSEWHEEL()                                                                                                                 \
    ANSWERING_WINDOW_ENTRY(WM_MOUSEWHEEL, bool, (unsigned, short, CPoint), OnMouseWheel, static_cast<unsigned>(LOWORD(call.wParam)),       \
        static_cast<short>(HIWORD(call.wParam)), message_map::Point(call.lParam))
#define ON_WM_NCHITTEST() ANSWERING_WINDOW_ENTRY(WM_NCHITTEST, LRESULT, (CPoint), OnNcHitTest, message_map::Point(call.lParam))
// lParam is split into the hit code below and the mouse message above; the int returned is the
// answer.
#define ON_WM_MOUSEACTIVATE()                                                                                                              \
    ANSWERING_WINDOW_ENTRY(WM_MOUSEACTIVATE, int, (CWnd*, unsigned, unsigned), OnMouseActivate, message_map::Window(call.wParam),          \
        static_cast<unsigned>(LOWORD(call.lParam)), static_cast<unsigned>(HIWORD(call.lParam)))
// Unpacked like WM_MOUSEACTIVATE, but the answer is a bool: true when the function has set the
// cursor itself.
#define ON_WM_SETCURSOR()                                                                                                                  \
    ANSWERING_WINDOW_ENTRY(WM_SETCURSOR, bool, (CWnd*, unsigned, unsigned), OnSetCursor, message_map::Window(call.wParam),                 \
        static_cast<unsigned>(LOWORD(call.lParam)), static_cast<unsigned>(HIWORD(call.lParam)))
#define ON_WM_CONTEXTMENU()                                                                                                                \
    WINDOW_ENTRY(WM_CONTEXTMENU, (CWnd*, CPoint), OnContextMenu, message_map::Window(call.wParam), message_map::Point(call.lParam))

// lParam is split into two numbers: 0x00200003 hands over 3 and then 0x20. The first parameter is
// a virtual key for WM_KEYDOWN and WM_KEYUP, but a character for WM_CHAR.
#define KEY_ENTRY(number, function)                                                                                                        \
    WINDOW_ENTRY(number, (unsigned, unsigned, unsigned), function, static_cast<unsigned>(call.wParam),                                     \
        static_cast<unsigned>(LOWORD(call.lParam)), static_cast<unsigned>(HIWORD(call.lParam)))
// Matches WM_KEYDOWN only; WM_SYSKEYDOWN has a number of its own and needs ON_MESSAGE.
#define ON_WM_KEYDOWN() KEY_ENTRY(WM_KEYDOWN, OnKeyDown)
#define ON_WM_KEYUP() KEY_ENTRY(WM_KEYUP, OnKeyUp)
#define ON_WM_CHAR() KEY_ENTRY(WM_CHAR, OnChar)

// The timer's number is passed in full width, so it may also be an address.
#define ON_WM_TIMER() WINDOW_ENTRY(WM_TIMER, (std::uintptr_t), OnTimer, call.wParam)
// The position is taken by a shift and not by HIWORD, so where WPARAM has 64 bits it may exceed
// 65535: 100000 stays 100000, where 16 bits would leave 34464. A sender must pack it into a WPARAM
// of that width before shifting.
#define SCROLL_ENTRY(number, function)                                                                                                     \
    WINDOW_ENTRY(number, (unsigned, unsigned, CWnd*), function, static_cast<unsigned>(LOWORD(call.wParam)),                                \
        static_cast<unsigned>(call.wParam >> 16), message_map::Window(static_cast<HWND>(call.lParam)))
#define ON_WM_HSCROLL() SCROLL_ENTRY(WM_HSCROLL, OnHScroll)
#define ON_WM_VSCROLL() SCROLL_ENTRY(WM_VSCROLL, OnVScroll)
// lParam is passed on unsplit; the function has to take it apart itself.
#define ON_WM_SYSCOMMAND() WINDOW_ENTRY(WM_SYSCOMMAND, (unsigned, LPARAM), OnSysCommand, static_cast<unsigned>(call.wParam), call.lParam)
// wParam is the address of the CMenu itself, so the function can change its entries directly. The
// lower half of lParam is the menu's place, the upper half becomes the bool.
#define ON_WM_INITMENUPOPUP()                                                                                                              \
    WINDOW_ENTRY(WM_INITMENUPOPUP, (CMenu*, unsigned, bool), OnInitMenuPopup, reinterpret_cast<CMenu*>(call.wParam),                       \
        static_cast<unsigned>(LOWORD(call.lParam)), HIWORD(call.lParam) != 0)
