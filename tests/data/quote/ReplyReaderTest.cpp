/*
 * Pushes framed replies through a reader in pieces and checks what comes out. Bytes enter through
 * Feed, which fills the reader's own free room and then reports how many it wrote; Take is called
 * afterwards until it yields no further reply. The first test compares bodies and header fields of
 * a valid stream cut at random places, the second expects Broken for single frames whose lengths
 * or packed content contradict each other.
 */
#include "data/quote/ReplyReader.h"
#include "tests/data/quote/TestPeers.h"

#include <random>

using Next = CReplyReader::Next;

static void Feed(CReplyReader& reader, std::string_view bytes)
{
    const auto room = reader.Room();
    // A fatal assertion leaves only this helper, not the calling test, so callers keep their
    // pieces within Room themselves.
    ASSERT_GE(room.size(), bytes.size());
    std::copy(bytes.begin(), bytes.end(), room.begin());
    reader.Received(bytes.size());
}

TEST(ReplyReader, CutsRepliesOutOfWhateverPiecesArrive)
{
    const RequestHeader request { wire::MainHostLink, 2049, 41, 2, 0, 0 };
    std::mt19937 random(7);
    std::vector<std::string> bodies;
    std::string stream;
    for (int i = 0; i < 60; ++i) {
        const size_t sizes[] = { 0, 1, 500, wire::MaxReplyBody };
        bodies.emplace_back(sizes[i % 4], static_cast<char>(i));
        // Sizes repeat after four replies and packing after three, so each size but the empty one
        // comes both plain and packed within twelve replies.
        stream += ReplyFrame(request, bodies.back(), i % 3 == 1 && !bodies.back().empty());
    }

    CReplyReader reader;
    const auto reply = std::make_unique<ChannelReply>();
    size_t taken = 0;
    for (size_t at = 0; at < stream.size();) {
        const size_t longest[] = { 1, 17, 3000, 100000 };
        // The piece is capped by the free room. Complete replies are taken out after each piece;
        // without that the room would run out, piece would be 0 and the loop would stand still.
        const size_t piece = std::min({ stream.size() - at, longest[random() % 4], reader.Room().size() });
        Feed(reader, std::string_view(stream).substr(at, piece));
        at += piece;
        while (reader.Take(*reply) == Next::Reply) {
            ASSERT_EQ(std::string_view(reply->body, reply->Length()), bodies[taken]) << taken;
            EXPECT_EQ(+reply->header.requestId, 2049);
            EXPECT_EQ(+reply->header.routingTag, 41);
            ++taken;
        }
    }
    EXPECT_EQ(taken, bodies.size());
}

TEST(ReplyReader, RefusesWhatCannotBeAReply)
{
    const auto frame = [](std::uint8_t flags, size_t wireLength, size_t unpackedLength, std::string_view body) {
        const ReplyHeader header { {}, flags, 1, 1, 1, 0, static_cast<std::uint16_t>(wireLength),
            static_cast<std::uint16_t>(unpackedLength) };
        return std::string(reinterpret_cast<const char*>(&header), sizeof header) + std::string(body);
    };
    // Cutting off the header leaves the packed form of exactly 1000 bytes, so 999 and 1001 below
    // miss the true length by one on either side.
    const auto packed = ReplyFrame({}, std::string(1000, 'x'), true).substr(sizeof(ReplyHeader));
    auto damaged = packed;
    damaged[packed.size() / 2] ^= 0x55;

    const struct
    {
        const char* what;
        std::string bytes;
    } cases[] = {
        { "more on the wire than the buffer holds", frame(0, wire::MaxReplyBody + 1, wire::MaxReplyBody + 1, "") },
        { "more to unpack than the buffer holds", frame(wire::CompressedFlag, packed.size(), 65535, packed) },
        { "unpacks to less than announced", frame(wire::CompressedFlag, packed.size(), 1001, packed) },
        { "unpacks to more than announced", frame(wire::CompressedFlag, packed.size(), 999, packed) },
        { "damaged", frame(wire::CompressedFlag, damaged.size(), 1000, damaged) },
        { "two lengths of one plain body", frame(0, 4, 5, "12345") },
    };
    const auto reply = std::make_unique<ChannelReply>();
    for (const auto& [what, bytes] : cases) {
        CReplyReader reader;
        Feed(reader, bytes);
        EXPECT_EQ(reader.Take(*reply), Next::Broken) << what;
    }
}
