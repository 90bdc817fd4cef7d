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

class CCmdTarget;
class CWnd;
class CDC;
class CMenu;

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
};

struct MessageEntry
{
    enum Kind : std::uint8_t { Message, Registered, Command, UpdateCommand, Control, Notify, ReflectControl, ReflectNotify, ReflectColor };

    Kind kind;
    std::uint32_t message;                // or the notification code
    int firstId;
    int lastId;
    const std::uint32_t* registered;      // the number, known only at run time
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

    static const MessageMap* BaseMessageMap() { return nullptr; }
    virtual const MessageMap* GetMessageMap() const { return nullptr; }

protected:
    const MessageEntry* FindEntry(MessageEntry::Kind kind, std::uint32_t message, int id) const;
};

#include "platform/ui/MessageMap.h"
