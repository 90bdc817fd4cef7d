#pragma once

// Cuts whole replies out of what a host sends, whatever pieces it arrives in, and unpacks them.

#include "modules/wire/Wire.h"
#include "platform/base/Reader.h"

#include <memory>
#include <span>
#include <vector>

// The last reply of a channel. Valid while its WM_QUOTE_REPLY is handled.
struct ChannelReply
{
    ReplyHeader header {};
    bool isPlain = false;
    char body[wire::MaxReplyBody + 1] = {}; // a zero byte always follows the body

    size_t Length() const { return header.unpackedLength; }
    CByteReader Reader(size_t from = 0) const;
    // Several windows may read the same reply: only the first call changes the body.
    void Unscramble(std::uint8_t value);
};

inline ChannelReply g_replies[2];

class CReplyReader
{
public:
    CReplyReader();
    ~CReplyReader();

    std::span<char> Room(); // where the next bytes go
    void Received(size_t count) { m_held += count; }

    // Broken: lengths beyond the buffer, or a body that does not inflate to exactly the announced length. What follows
    // such a reply can't be trusted either.
    enum class Next { Reply, NeedMore, Broken };
    Next Take(ChannelReply& reply);

    void Clear() { m_held = m_at = 0; }

private:
    bool Inflate(std::string_view packed, char* body, size_t length);

    std::vector<char> m_bytes;
    size_t m_held = 0; // end of what was received
    size_t m_at = 0;   // start of what was not taken yet
    struct Inflater;
    std::unique_ptr<Inflater> m_inflater;
};
