/*
 * Checks with tables of cases, and without any network, how the data link measures its records,
 * writes and reads Base64 and talks to a proxy. The tests share no state. The last one plays the
 * proxy: it collects what a step sends, feeds back exactly the bytes the step wants and repeats
 * this until the outcome is final.
 */
#include "cwdatalink/coding/Base64Coding.h"
#include "cwdatalink/ProxyHandshake.h"
#include "cwdatalink/Records.h"
#include "platform/base/Text.h"

#include <gtest/gtest.h>

using namespace std::literals;

// The body is the total less the head, 14 bytes for a request and 24 for a reply. A result below 0
// or above the capacity counts as no body and isn't cut to fit: 10254 gives 10240, but 10255 gives
// 0.
TEST(CwRecords, AnImpossibleLengthMeansNoBody)
{
    Request request;
    for (const auto& [total, body] : { std::pair(13, 0), { 14, 0 }, { 10254, 10240 }, { 10255, 0 } }) {
        request.GetHead()->totalLength = total;
        EXPECT_EQ(request.GetBodyLength(), body) << total;
    }
    Reply reply;
    for (const auto& [total, body] : { std::pair(23, 0), { 24, 0 }, { 61464, 61440 }, { 61465, 0 } }) {
        reply.GetHead()->totalLength = total;
        EXPECT_EQ(reply.GetBodyLength(), body) << total;
    }
}

TEST(CwRecords, AReplyRefusesWhatDoesNotFit)
{
    struct Case
    {
        const char* data;
        unsigned length;
        int code;
        bool isTaken;
        int total, codeAfter;
    };
    // "abc" makes a total of 24 + 3 = 27. The code 101 or a body of 61441 bytes is refused, which
    // leaves a bare head and the code -1. A null pointer is taken as an empty body despite its
    // length of 10.
    for (const Case& it : { Case { "abc", 3, 100, true, 27, 100 }, { "abc", 3, 101, false, 24, -1 }, { "", 0, -7, true, 24, -7 },
             { nullptr, 10, 0, true, 24, 0 }, { "", 61441, 0, false, 24, -1 } }) {
        Reply reply;
        EXPECT_EQ(reply.Set(it.data, it.length, it.code), it.isTaken);
        EXPECT_EQ(reply.GetTotalLength(), it.total);
        EXPECT_EQ(reply.GetCode(), it.codeAfter);
    }
}

TEST(Base64, WritesAndReadsThePublishedExamples)
{
    CBase64Coding coder;
    CBase64Coding::CBase64ByteArray result;
    for (const auto& [plain, coded] :
        { std::pair(""s, ""s), { "f", "Zg==" }, { "fo", "Zm8=" }, { "foobar", "Zm9vYmFy" }, { "\xFF\xFE\xFD", "//79" } }) {
        coder.Encode(plain.data(), static_cast<int>(plain.size()), result);
        EXPECT_EQ(result.Bytes, coded);
        EXPECT_TRUE(coder.Decode(coded.data(), static_cast<int>(coded.size()), result));
        EXPECT_EQ(result.Bytes, plain);
    }
    // Blanks and line ends are skipped, and what follows the padding is ignored. An incomplete
    // last group or a foreign character fails the whole call with size 0, even where "YWJjY"
    // starts with a readable "abc".
    for (const auto& [coded, plain] :
        { std::pair("YW Jj\r\n"s, "abc"s), { "YWI=*", "ab" }, { "YWJ", "" }, { "YW*j", "" }, { "YWJjY", "" } }) {
        char buffer[8];
        int size = sizeof buffer;
        EXPECT_EQ(coder.DecodeToBuffer(coded.data(), static_cast<int>(coded.size()), buffer, &size), !plain.empty()) << coded;
        EXPECT_EQ(std::string(buffer, static_cast<size_t>(size)), plain);
    }
    char small[] = "...";
    // The size goes in as the room and comes out as the need: 3 bytes can't take the 4 letters, so
    // nothing is written.
    int size = 3;
    EXPECT_FALSE(coder.EncodeToBuffer("abc", 3, small, &size));
    EXPECT_EQ(size, 4);
    EXPECT_STREQ(small, "...");
}

TEST(ProxyHandshake, SaysWhatTheProxyExpectsAndReadsNothingOfTheTunnel)
{
    struct Case
    {
        CwProxyType type;
        std::string host, user, answers, said;
        CProxyHandshake::Outcome outcome;
    };
    // The last two bytes of the tunnel request are the port, high byte first: 0x1E * 256 + 0x2A =
    // 7722. The literals hold zero bytes, so they need the s suffix to keep their full length.
    const std::string greeting = "\5\2\0\2"s, tunnel = "\5\1\0\1\x0A\0\0\x09\x1E\x2A"s, granted = "\5\0\0\1abcdpp"s;
    const std::string plainConnect = "CONNECT 10.0.0.9:7722 HTTP/1.1\r\nUser-Agent: Mozilla/4.0\r\n\r\n";
    const std::string longName(30, 'u');
    const Case cases[] = {
        { CwSocks5Proxy, "10.0.0.9", "me", "\5\0"s + granted, greeting + tunnel, CProxyHandshake::Connected },
        { CwSocks5Proxy, "10.0.0.9", longName, "\5\2\1\0"s + granted, greeting + "\1\x1E" + longName + "\3key" + tunnel, CProxyHandshake::Connected },
        { CwSocks5Proxy, "host", "", "\5\0\5\0\0\4"s + std::string(18, 'x'), greeting + "\5\1\0\3\4host\x1E\x2A"s, CProxyHandshake::Connected },
        { CwSocks5Proxy, "10.0.0.9", "me", "\5\xFF", greeting, CProxyHandshake::Broken },
        { CwSocks5Proxy, "10.0.0.9", "me", "\5\2\1\1", greeting + "\1\2me\3key", CProxyHandshake::Broken },
        { CwSocks5Proxy, "10.0.0.9", "me", "\5\0\5\5\0\1a"s, greeting + tunnel, CProxyHandshake::Refused },
        { CwHttpProxy, "10.0.0.9", "", "HTTP/1.1 200 OK\r\n\r\n", plainConnect, CProxyHandshake::Refused },
        { CwHttpProxy, "10.0.0.9", "", std::string(64 * 1024, 'x'), plainConnect, CProxyHandshake::Broken },
        { CwHttpProxy, "10.0.0.9", "me", "HTTP/1.0 200 Connection established\r\nVia: x\r\n\r\n",
            "CONNECT 10.0.0.9:7722 HTTP/1.1\r\nProxy-Authorization:Basic bWU6a2V5\r\nUser-Agent: Mozilla/4.0\r\nConnection: Keep-Alive\r\n\r\n",
            CProxyHandshake::Connected },
    };
    for (const Case& it : cases) {
        SCOPED_TRACE(&it - cases);
        CwHostRecord host { .port = "7722", .proxyType = it.type, .proxyPassword = "key" };
        text::SetField(host.host, it.host);
        text::SetField(host.proxyUser, it.user);
        CProxyHandshake handshake(host);
        std::string said;
        std::string_view rest = it.answers;
        auto outcome = CProxyHandshake::GoesOn;
        while (outcome == CProxyHandshake::GoesOn) {
            said += handshake.Step().send;
            const size_t wanted = handshake.Step().wanted;
            // On a real connection, wanting more than the proxy has to say would mean waiting in
            // vain.
            ASSERT_LE(wanted, rest.size());
            outcome = handshake.Take(rest.substr(0, wanted));
            rest.remove_prefix(wanted);
        }
        EXPECT_EQ(said, it.said);
        EXPECT_EQ(outcome, it.outcome);
        EXPECT_EQ(rest.size(), 0u);
    }
}
