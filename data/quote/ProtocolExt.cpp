// The second host: signing in, its tables, its quotes.

#include "data/quote/ProtocolLists.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/TradingTime.h"
#include "data/store/LinkState.h"
#include "modules/utilkit/Blowfish.h"
#include "modules/utilkit/Keys.h"
#include "platform/base/Base.h"

namespace
{

constexpr float ClientProtocolVersion = 2.50f;
constexpr float NewQuotesAbove = 2.12f;
constexpr int SecondsPerDay = 86400;

// The host tells its time but no date: the nearer way around midnight is meant.
void FollowSecondHostClock(int hour, int minute, int second)
{
    SYSTEMTIME local;
    GetServerLocalTime(&local);
    int difference = ((hour - local.wHour) * 60 + minute - local.wMinute) * 60 + second - local.wSecond;
    if (difference > SecondsPerDay / 2)
        difference -= SecondsPerDay;
    else if (difference < -SecondsPerDay / 2)
        difference += SecondsPerDay;
    g_hostClockOffset[1] = g_hostClockOffset[0] + difference;
}

CodeRecord* Find(const wire::ExtInstrument& item) { return g_stockTable->FindDsRecord(item.market, CodeOf(item.code)); }

} // namespace

int CQuoteProtocol::RequestExtLogin()
{
    wire::ExtLoginRequest request {};
    request.type = wire::ExtLogin;
    text::SetField(request.user, advancedUser.name);
    text::SetField(request.password, advancedUser.password);
    request.clientVersion = ClientProtocolVersion;
    request.pushOnly = GetEditionNumber("Other", "DSPushOnly") != 0;
    request.hongKongRight = g_UserRights.hongKong != 0;
    request.one = 1;
    request.userValue = g_UserRights.hongKong ? advancedUser.value : 0;

    const auto key = GetCipherKey("SecondHostLogin", wire::SecondLoginKey);
    CBlowfish cipher(key.data(), static_cast<std::int16_t>(key.size()));
    cipher.Encrypt(reinterpret_cast<char*>(&request) + sizeof request.type, sizeof request - sizeof request.type);
    return Send(1, request);
}

int CQuoteProtocol::RequestExt9200() { return Send<std::uint16_t>(1, wire::ExtHostInfo); }
int CQuoteProtocol::RequestExt9204() { return Send<std::uint16_t>(1, wire::ExtMarkets); }

int CQuoteProtocol::RequestExt9205(std::uint32_t first, int count)
{
    return Send(1, wire::ExtTablePageRequest { wire::ExtCodes, first, static_cast<std::uint16_t>(count) });
}

int CQuoteProtocol::RequestExt9203(std::uint32_t first, int count)
{
    return Send(1, wire::ExtTablePageRequest { wire::ExtTimeRecords, first, static_cast<std::uint16_t>(count) });
}

int CQuoteProtocol::RequestExt9210(const CodeRecord* code)
{
    return code ? Send(1, wire::ExtInstrumentRequest { wire::ExtSingleQuote, ExtInstrumentOf(code) }) : 0;
}

int CQuoteProtocol::RequestExtQuotes(std::span<const wire::ExtInstrument> items, bool newForm)
{
    struct [[gnu::packed]]
    {
        wire::ListHead head;
        wire::ExtInstrument none; // an empty list is as long as one with a single item
    } empty {};
    const auto type = newForm && g_secondHostVersion > NewQuotesAbove ? wire::ExtQuotes : wire::ExtQuotesOld;
    items = Fitting(items, sizeof(wire::ListHead));
    if (!items.empty())
        return SendList(1, wire::ListHead { type, static_cast<std::uint16_t>(items.size()) }, items);
    empty.head.type = type;
    return Send(1, empty);
}

int CQuoteProtocol::RequestExt9216(int kind, int a, int b, int c, int d)
{
    return Send(1,
        wire::ExtQuotePageRequest { wire::ExtQuotePage, static_cast<std::uint8_t>(kind), static_cast<std::uint16_t>(a),
            static_cast<std::uint16_t>(b), static_cast<std::uint16_t>(c), static_cast<std::uint16_t>(d) });
}

int CQuoteProtocol::DecodeExtLogin(std::string* errorText)
{
    auto body = Body(1);
    const auto accepted = body.Read<std::uint8_t>();
    if (!accepted || !body.Ok()) {
        body.Skip(2);
        const auto text = body.Rest();
        *errorText = text.substr(0, text.find('\0'));
        return 0;
    }
    body.SeekTo(57);
    const int minute = body.Read<std::uint8_t>();
    const int hour = body.Read<std::uint8_t>();
    body.Skip(1);
    const int second = body.Read<std::uint8_t>();
    body.SeekTo(82);
    g_secondHostVersion = body.Read<float>();
    FollowSecondHostClock(hour, minute, second);
    return 1;
}

int CQuoteProtocol::DecodeExt9200(DsCodeHeader* header)
{
    *header = Body(1).Read<DsCodeHeader>();
    return 1;
}

int CQuoteProtocol::DecodeExt9204()
{
    auto body = Body(1);
    const int announced = body.Read<std::int16_t>();
    if (announced <= 0)
        return 0;
    std::vector<DsMarketRecord> markets(std::min<size_t>(static_cast<size_t>(announced), DsMarketMaximum));
    return body.ReadRecords(markets.size(), std::span(markets)) == markets.size() && WriteDsMarkets(markets);
}

int CQuoteProtocol::DecodeExt9205(std::vector<DsCodeRecord>* rows)
{
    auto body = Body(1);
    body.Skip(4);
    const size_t count = body.ClipCount(body.Read<std::uint16_t>(), sizeof(DsCodeRecord));
    for (size_t i = 0; i < count; ++i) {
        const auto row = body.Read<DsCodeRecord>();
        if (files::IsSafeName(CodeOf(row.code))) // codes become file names
            rows->push_back(row);
    }
    return static_cast<int>(count);
}

int CQuoteProtocol::DecodeExt9203(std::vector<DsTimeRecord>* rows)
{
    auto body = Body(1);
    body.Skip(4);
    const size_t count = body.ClipCount(body.Read<std::uint16_t>(), sizeof(DsTimeRecord));
    for (size_t i = 0; i < count; ++i)
        rows->push_back(body.Read<DsTimeRecord>());
    return static_cast<int>(count);
}

// One quote behind its instrument. False when the body ended inside it.
bool CQuoteProtocol::StoreExtQuote(
    CByteReader& body, const wire::ExtInstrument& item, ExtQuoteForm form, QuoteRecord* quoteOut, DsQuoteExtraRecord* extraOut)
{
    auto* record = Find(item);
    auto quote = body.Read<QuoteRecord>();
    QuoteDepthRecord depth {};
    if (form.withDepth)
        depth = body.Read<QuoteDepthRecord>();

    const bool hasExtra = quote.hasExtra != 0;
    DsQuoteExtraRecord extra {};
    if (hasExtra && form.isPartial) {
        const auto update = body.Read<DsExtraUpdate>();
        if (record)
            g_stockTable->GetDsQuote(record, nullptr, nullptr, &extra);
        MergeDsExtraUpdate(&extra, &update);
    } else if (hasExtra)
        extra = body.Read<DsQuoteExtraRecord>();
    if (!IsValidDate(extra.date))
        extra.date = 0;
    if (!body.Ok())
        return false;

    if (quoteOut)
        *quoteOut = quote;
    if (extraOut)
        *extraOut = extra;
    if (!record)
        return true;
    g_stockTable->SetDsQuote(record, &quote, form.withDepth ? &depth : nullptr, hasExtra ? &extra : nullptr);
    if (hasExtra) {
        record->speed = extra.speed;
        record->minuteVolume = extra.minuteVolume;
    }
    record->activity = quote.serial;
    std::memcpy(&record->activityRest, quote.reserved, sizeof quote.reserved);
    if (IsSpecialRequestCode(record) && events.statusQuotesChanged)
        events.statusQuotesChanged();
    return true;
}

int CQuoteProtocol::DecodeExt9210(QuoteRecord* quote, DsQuoteExtraRecord* extra)
{
    auto body = Body(1);
    const auto item = body.Read<wire::ExtInstrument>();
    return StoreExtQuote(body, item, {}, quote, extra);
}

int CQuoteProtocol::DecodeExtQuotes(std::span<wire::ExtInstrument> out)
{
    auto body = Body(1);
    const int countWord = body.Read<std::uint16_t>();
    const ExtQuoteForm form { .withDepth = countWord >= 2000, .isPartial = countWord >= 3000 || (countWord >= 1000 && countWord < 2000) };
    size_t copied = 0;
    for (int left = countWord % 1000; left > 0; --left) {
        auto item = body.Read<wire::ExtInstrument>();
        item.code[sizeof item.code - 1] = 0;
        if (!StoreExtQuote(body, item, form, nullptr, nullptr))
            break;
        if (copied < out.size())
            out[copied++] = item;
    }
    return static_cast<int>(copied);
}
