/*
 * Finds the function that a class's message map names for a message, command or notification, and
 * calls it. CallEntry asks FindEntry, which looks into a shared table of earlier answers and on a
 * miss has Search walk the maps from the class to its bases. OnCmdMsg turns a command, or the
 * question for its state, into such a call.
 */
#include "platform/ui/Wnd.h"

namespace
{

// Where an entry was found, or that there is none: large maps of long class lines are searched once for a message.
struct Found
{
    // Null in an unused place, which therefore matches no request: FindEntry turns back before the
    // table when a class has no map.
    const MessageMap* map = nullptr;
    std::uint32_t message = 0;
    int id = 0;
    MessageEntry::Kind kind {};
    const MessageEntry* entry = nullptr;
};
constexpr size_t cacheSize = 4096;
Found g_cache[cacheSize];

constexpr std::uint32_t firstRegisteredMessage = 0xC000;

bool Fits(const MessageEntry& entry, MessageEntry::Kind kind, std::uint32_t message, int id)
{
    switch (kind) {
    case MessageEntry::Message:
        // A registered entry whose variable is still 0 must not answer message 0.
        return entry.kind == MessageEntry::Registered ? *entry.registered == message && message != 0
                                                      : entry.kind == kind && entry.message == message;
    case MessageEntry::Command:
    case MessageEntry::Control:
        // A click on a button and a menu command are the same thing.
        return (entry.kind == MessageEntry::Command || entry.kind == MessageEntry::Control) && entry.message == message
            && id >= entry.firstId && id <= entry.lastId;
    case MessageEntry::ReflectControl:
    case MessageEntry::ReflectNotify:
    case MessageEntry::ReflectColor: return entry.kind == kind && entry.message == message;
    default: return entry.kind == kind && entry.message == message && id >= entry.firstId && id <= entry.lastId;
    }
}

// The first fit wins, so a class goes before its bases, and within one map an earlier entry goes
// before a later one.
const MessageEntry* Search(const MessageMap* map, MessageEntry::Kind kind, std::uint32_t message, int id)
{
    for (; map; map = map->base())
        for (const MessageEntry& entry : map->entries)
            if (Fits(entry, kind, message, id))
                return &entry;
    return nullptr;
}

} // namespace

const MessageEntry* CCmdTarget::FindEntry(MessageEntry::Kind kind, std::uint32_t message, int id) const
{
    const MessageMap* map = GetMessageMap();
    if (!map)
        return nullptr;
    // The number behind a registered message's variable may still come.
    if (kind == MessageEntry::Message && message >= firstRegisteredMessage)
        return Search(map, kind, message, id);

    const size_t place =
        (reinterpret_cast<std::uintptr_t>(map) >> 4) * 31 + message * 7 + static_cast<std::uint32_t>(id) * 13 + kind * 1021u;
    // Requests that share a place overwrite each other. The whole key is compared, so that costs a
    // new search, never a wrong entry. A null entry is kept too and saves the search for messages
    // nobody handles.
    Found& found = g_cache[place % cacheSize];
    if (found.map != map || found.message != message || found.id != id || found.kind != kind)
        found = { map, message, id, kind, Search(map, kind, message, id) };
    return found.entry;
}

// False when there is no entry or when its function declined; the bases are not searched again
// after a function declined.
bool CCmdTarget::CallEntry(MessageEntry::Kind kind, MessageCall& call, std::uint32_t message)
{
    const MessageEntry* entry = FindEntry(kind, message, call.id);
    return entry && entry->call(*this, call);
}

bool CCmdTarget::OnCmdMsg(int id, int code, CCmdUI* ui)
{
    MessageCall call;
    call.id = id;
    if (!ui)
        return CallEntry(MessageEntry::Command, call, static_cast<std::uint32_t>(code));
    // The handler finds the CCmdUI in lParam. The code plays no part in this question, so entries
    // are looked up under 0.
    call.lParam = reinterpret_cast<LPARAM>(ui);
    return CallEntry(MessageEntry::UpdateCommand, call, 0);
}

CWnd* message_map::Window(HWND window) { return CWnd::FromHandle(window); }
