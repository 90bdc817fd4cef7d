/*
 * Sends framed requests to a host on the local machine and returns the unpacked bodies of its
 * replies. Ask joins Send and Receive; used apart, they must alternate, because Receive accepts
 * only the number of the latest request. The object owns its socket and closes it at the end.
 */
#pragma once

// A terminal's end of the wire, as small as it can be.

#include "modules/utilkit/Network.h"
#include "modules/wire/PackedNumbers.h"
#include "modules/wire/Requests.h"

#include <optional>
#include <unistd.h>
#include <zlib.h>

class CHostClient
{
public:
    explicit CHostClient(int port, std::uint8_t kind = wire::MainHostLink)
        : m_socket(network::ConnectTo("127.0.0.1", port, network::In(5000), nullptr)), m_kind(kind)
    {}
    ~CHostClient()
    {
        if (m_socket >= 0)
            close(m_socket);
    }
    // A copy would close the same descriptor a second time.
    CHostClient(const CHostClient&) = delete;

    int Socket() const { return m_socket; }

    bool Send(std::string_view body)
    {
        // The length travels in 16 bits, so a body may have at most 65535 bytes. Both length
        // fields are equal because requests are sent unpacked.
        const auto length = static_cast<std::uint16_t>(body.size());
        const RequestHeader header { m_kind, ++m_id, 41, 2, length, length };
        std::string frame(reinterpret_cast<const char*>(&header), sizeof header);
        frame += body;
        return network::SendAll(m_socket, frame.data(), frame.size(), network::In(5000));
    }

    // The body, unpacked and unscrambled; nothing when the link ended or the echoes are wrong.
    std::optional<std::string> Receive(int patience = 20000)
    {
        ReplyHeader header;
        if (network::ReceiveExactly(m_socket, &header, sizeof header, network::In(patience), nullptr) != network::Received::All)
            return {};
        std::string body(header.wireLength, '\0');
        if (network::ReceiveExactly(m_socket, body.data(), body.size(), network::In(patience), nullptr) != network::Received::All)
            return {};
        // The body has been read by now, so even after a wrong echo the stream stands at the start
        // of the next reply.
        if (header.requestId != m_id || header.routingTag != 41 || header.priority != 2)
            return {};
        if (header.flags & wire::CompressedFlag) {
            std::string plain(header.unpackedLength, '\0');
            // uncompress takes the room in size and puts the real length there, which must equal
            // what the header promised.
            uLongf size = plain.size();
            if (uncompress(reinterpret_cast<Bytef*>(plain.data()), &size, reinterpret_cast<const Bytef*>(body.data()), body.size()) != Z_OK
                || size != plain.size())
                return {};
            body = plain;
        }
        // The scrambling covers the plain body, so it can be undone only after unpacking.
        wire::Scramble(body.data(), body.size(), wire::ScrambleOf(header.typeCode));
        return body;
    }

    std::optional<std::string> Ask(std::string_view body) { return Send(body) ? Receive() : std::nullopt; }
    // The constraint leaves strings to the overload above; other types are sent as their raw
    // bytes, padding included, and so must be trivially copyable.
    template <typename Request>
    requires(!std::is_convertible_v<Request, std::string_view>) std::optional<std::string> Ask(const Request& request)
    {
        static_assert(std::is_trivially_copyable_v<Request>);
        return Ask(std::string_view(reinterpret_cast<const char*>(&request), sizeof request));
    }

private:
    int m_socket;
    std::uint8_t m_kind;
    std::uint16_t m_id = 2048;
};
