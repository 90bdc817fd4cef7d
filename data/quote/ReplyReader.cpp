/*
 * Collects received bytes in one buffer and cuts them into replies. The caller writes into Room,
 * reports the count with Received and calls Take until it needs more. The body then lies in the
 * ChannelReply, unpacked if necessary, for windows to read.
 */
#include "data/quote/ReplyReader.h"

#include <zlib.h>

CByteReader ChannelReply::Reader(size_t from) const
{
    CByteReader reader(body, Length());
    reader.Skip(from);
    return reader;
}

void ChannelReply::Unscramble(std::uint8_t value)
{
    if (!isPlain)
        wire::Scramble(body, Length(), value);
    isPlain = true;
}

struct CReplyReader::Inflater
{
    // One zlib stream serves all bodies and is only reset between them.
    z_stream stream {};
    Inflater() { inflateInit(&stream); }
    ~Inflater() { inflateEnd(&stream); }
};

CReplyReader::CReplyReader() : m_bytes(4 * (sizeof(ReplyHeader) + wire::MaxReplyBody)), m_inflater(std::make_unique<Inflater>()) {}
// Defined here because the unique_ptr needs the complete Inflater to delete it.
CReplyReader::~CReplyReader() = default;

std::span<char> CReplyReader::Room()
{
    // What is held moves to the front only when a whole reply would no longer fit behind it.
    if (m_at == m_held)
        Clear();
    else if (m_bytes.size() - m_at < sizeof(ReplyHeader) + wire::MaxReplyBody) {
        // The two ranges may overlap, which memcpy doesn't allow.
        std::memmove(m_bytes.data(), m_bytes.data() + m_at, m_held - m_at);
        m_held -= m_at;
        m_at = 0;
    }
    return { m_bytes.data() + m_held, m_bytes.size() - m_held };
}

CReplyReader::Next CReplyReader::Take(ChannelReply& reply)
{
    if (m_held - m_at < sizeof(ReplyHeader))
        return Next::NeedMore;
    ReplyHeader header;
    std::memcpy(&header, m_bytes.data() + m_at, sizeof header);
    const bool packed = header.flags & wire::CompressedFlag;
    // Checked before waiting for the body, as an oversized one might never fit. The limit also
    // keeps a place for the zero byte.
    if (header.wireLength > wire::MaxReplyBody || header.unpackedLength > wire::MaxReplyBody
        || (!packed && header.wireLength != header.unpackedLength))
        return Next::Broken;
    if (m_held - m_at - sizeof header < header.wireLength)
        return Next::NeedMore;

    const char* body = m_bytes.data() + m_at + sizeof header;
    if (!packed)
        std::memcpy(reply.body, body, header.wireLength);
    else if (!Inflate({ body, header.wireLength }, reply.body, header.unpackedLength))
        return Next::Broken;
    reply.body[header.unpackedLength] = 0;
    reply.header = header;
    reply.isPlain = false;
    // Moves only on success: after NeedMore the same header is read again.
    m_at += sizeof header + header.wireLength;
    return Next::Reply;
}

bool CReplyReader::Inflate(std::string_view packed, char* body, size_t length)
{
    auto& stream = m_inflater->stream;
    if (inflateReset(&stream) != Z_OK)
        return false;
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed.data()));
    stream.avail_in = static_cast<uInt>(packed.size());
    stream.next_out = reinterpret_cast<Bytef*>(body);
    stream.avail_out = static_cast<uInt>(length);
    // A shorter result leaves room in the output, and a longer one doesn't reach the stream's end;
    // both fail.
    return inflate(&stream, Z_FINISH) == Z_STREAM_END && stream.avail_out == 0;
}
