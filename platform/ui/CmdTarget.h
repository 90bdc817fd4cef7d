#pragma once

// Message maps: a class lists which of its functions handle which messages and commands.
//
//     BEGIN_MESSAGE_MAP(CGridView, CView)
//         ON_WM_PAINT()
//         ON_MESSAGE(WM_QUOTE_REPLY, OnQuoteReply)           LRESULT OnQuoteReply(WPARAM, LPARAM)
//         ON_COMMAND(33297, OnReconnect)                     void OnReconnect()
//         ON_COMMAND_RANGE(7091, 7095, OnColumnSet)          void OnColumnSet(int id)
//         ON_UPDATE_COMMAND_UI_RANGE(7091, 7095, OnUpdate)   void OnUpdate(CCmdUI* ui)
//         ON_NOTIFY(LVN_COLUMNCLICK, 1001, OnColumnClick)    void OnColumnClick(NMHDR* header, LRESULT* answer)
//         ON_REGISTERED_MESSAGE(g_mineMessage, OnMines)
//     END_MESSAGE_MAP()
//
// Every entry's function is checked against the signature that belongs to its message.

#include "platform/ui/Message.h"

#include <span>

class CBrush;
class CCmdTarget;
class CDC;
class CMenu;
class CWnd;
struct COPYDATASTRUCT;
struct CREATESTRUCT;
struct DRAWITEMSTRUCT;
struct MEASUREITEMSTRUCT;
struct MINMAXINFO;

// State of a menu entry or tool button, asked for just before it shows.
class CCmdUI
{
public:
    virtual ~CCmdUI() = default;
    int m_nID = 0;
    int m_nIndex = 0;
    CMenu* m_pMenu = nullptr;
    virtual void Enable(bool on = true) { m_enabled = on; }
    virtual void SetCheck(int check = 1) { m_check = check; }
    virtual void SetText(std::string_view) {}

    bool m_enabled = true;
    int m_check = 0;
};

struct MessageCall
{
    std::uint32_t message = 0;
    WPARAM wParam = 0;
    LPARAM lParam = 0;
    LRESULT result = 0;
    int id = 0; // of the command or control
};

struct MessageEntry
{
    enum Kind : std::uint8_t { Message, Registered, Command, UpdateCommand, Control, Notify, ReflectControl, ReflectNotify, ReflectColor };

    Kind kind;
    std::uint32_t message; // or the notification code
    int firstId;
    int lastId;
    const std::uint32_t* registered;         // the number, known only at run time
    bool (*call)(CCmdTarget&, MessageCall&); // false: go on looking
};

struct MessageMap
{
    const MessageMap* (*base)();
    std::span<const MessageEntry> entries;
};

class CCmdTarget
{
public:
    virtual ~CCmdTarget() = default;

    // Commands go from the active view to its frame to the application; each answers true when it took it.
    // With ui set, only the state of the command is asked for.
    virtual bool OnCmdMsg(int id, int code, CCmdUI* ui);

    static const MessageMap* ThisMessageMap() { return nullptr; }
    virtual const MessageMap* GetMessageMap() const { return nullptr; }

    // The entry of the class itself or of the nearest base that has one. Interface thread only, as all of this.
    const MessageEntry* FindEntry(MessageEntry::Kind kind, std::uint32_t message, int id) const;
    bool CallEntry(MessageEntry::Kind kind, MessageCall& call, std::uint32_t message);
};

namespace message_map
{

CWnd* Window(HWND window);
inline CPoint Point(LPARAM at) { return { GET_X_LPARAM(at), GET_Y_LPARAM(at) }; }
template <typename Type>
LRESULT Answer(Type* pointer)
{
    return reinterpret_cast<LRESULT>(pointer);
}
inline LRESULT Answer(LRESULT value) { return value; }

} // namespace message_map

#include "platform/ui/MessageMap.h"
