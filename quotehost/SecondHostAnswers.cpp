// The second host: signing in, the lists of its markets, and quotes.

#include "modules/utilkit/Blowfish.h"
#include "platform/base/Text.h"
#include "quotehost/ExtendedTables.h"
#include "quotehost/HostRequest.h"

namespace
{

void AnswerLogin(HostRequest& request)
{
    constexpr std::uint32_t EncipheredBytes = 80;
    const auto& refusal = request.behaviour.loginRefusal;
    auto asked = request.Read<wire::ExtLoginRequest>();
    const CBlowfish cipher(wire::SecondLoginKey, sizeof wire::SecondLoginKey - 1);
    cipher.Decrypt(reinterpret_cast<char*>(&asked) + sizeof asked.type, EncipheredBytes);
    const bool isClient = request.body.Ok() && asked.one == 1;
    auto& reply = request.reply;
    if (!isClient || !refusal.empty()) {
        reply.PutZeros(3);
        reply.PutField(refusal.empty() ? "登录信息不正确" : refusal, 83);
        return;
    }
    const int second = request.now.second;
    reply.Put<std::uint8_t>(1);
    reply.PutZeros(56);
    reply.Put(static_cast<std::uint8_t>(second / 60 % 60));
    reply.Put(static_cast<std::uint8_t>(second / 3600));
    reply.Put<std::uint8_t>(0);
    reply.Put(static_cast<std::uint8_t>(second % 60));
    reply.PutZeros(21);
    reply.Put(wire::SecondHostVersion);
}

ExtendedTables TablesOf(const HostRequest& request)
{
    auto tables = ExtendedTablesOf(request.board.Day());
    const int wanted = request.behaviour.extendedCodeCount;
    if (wanted <= 0)
        return tables;
    const size_t own = tables.codes.size();
    tables.codes.resize(static_cast<size_t>(wanted), tables.codes.front());
    for (size_t i = own; i < tables.codes.size(); ++i)
        text::SetField(tables.codes[i].code, text::Format("X%05zu", i));
    tables.header.codeCount = wanted;
    return tables;
}

void AnswerHostInfo(HostRequest& request) { request.reply.Put(TablesOf(request).header); }

void AnswerMarkets(HostRequest& request)
{
    const auto tables = ExtendedTablesOf(request.board.Day());
    request.reply.Put(static_cast<std::int16_t>(tables.markets.size()));
    for (const auto& market : tables.markets)
        request.reply.Put(market);
}

// A page shorter than asked for, be it empty, ends the table.
template <typename Row>
void PutPage(HostRequest& request, const std::vector<Row>& rows)
{
    const auto asked = request.Read<wire::ExtTablePageRequest>();
    request.reply.Put(asked.first);
    request.reply.Put<std::uint16_t>(0);
    const size_t first = std::min<size_t>(asked.first, rows.size());
    const size_t count = std::min<size_t>({ rows.size() - first, asked.count, static_cast<size_t>(wire::MaxSecondHostPage) });
    for (size_t i = first; i < first + count; ++i)
        request.reply.Put(rows[i]);
    request.SetCount(count, 4);
}

void AnswerCodes(HostRequest& request) { PutPage(request, TablesOf(request).codes); }
void AnswerTimes(HostRequest& request) { PutPage(request, ExtendedTablesOf(request.board.Day()).times); }

// Instrument, quote, and what extended markets have besides.
constexpr size_t QuoteSize = sizeof(wire::ExtInstrument) + sizeof(QuoteRecord) + sizeof(DsQuoteExtraRecord);

void PutQuote(HostRequest& request, const CInstrumentDay& day, bool withDepth = false)
{
    const auto& it = day.Of();
    auto quote = request.board.QuoteOf(day);
    quote.hasExtra = 1; // the other block follows
    request.reply.Put(it.market);
    request.reply.PutField(it.code, 9);
    request.reply.Put(quote);
    if (withDepth)
        request.reply.Put(request.board.Day().DepthAt(day, request.board.SecondOf(day)));
    request.reply.Put(request.board.Day().ExtraAt(day, request.board.SecondOf(day)));
}

void AnswerQuote(HostRequest& request)
{
    const auto asked = request.Read<wire::ExtInstrumentRequest>();
    if (const auto* day = request.Find(asked.instrument); day && day->Of().IsExtended())
        PutQuote(request, *day);
}

void AnswerQuotes(HostRequest& request)
{
    constexpr size_t DepthFollows = 2000; // in the count
    const bool withDepth = request.behaviour.offer == HostOffer::All;
    const size_t size = QuoteSize + (withDepth ? sizeof(QuoteDepthRecord) : 0);
    const size_t asked = request.Read<wire::ListHead>().count;
    request.reply.Put<std::uint16_t>(0);
    size_t count = 0;
    for (size_t i = request.body.ClipCount(asked, sizeof(wire::ExtInstrument)); i > 0 && request.HasRoomFor(size); --i) {
        const auto* day = request.Find(request.Read<wire::ExtInstrument>());
        if (!day || !day->Of().IsExtended())
            continue;
        PutQuote(request, *day, withDepth);
        ++count;
    }
    request.SetCount(count + (withDepth ? DepthFollows : 0));
}

void AnswerQuotePage(HostRequest& request)
{
    const auto asked = request.Read<wire::ExtQuotePageRequest>(); // market; column, first row, rows, order
    request.reply.Put<std::uint16_t>(0);
    const auto rows =
        request.board.Sorted(FirstExtendedCategory + asked.kind, asked.a, static_cast<SortOrder>(std::min<int>(asked.d, 2)), 5);
    size_t count = 0;
    for (size_t i = asked.b; i < rows->size() && count < asked.c && request.HasRoomFor(QuoteSize); ++i, ++count)
        PutQuote(request, *(*rows)[i]);
    request.SetCount(count);
}

constexpr Answer answers[] = {
    { wire::ExtLogin, AnswerLogin },
    { wire::ExtHostInfo, AnswerHostInfo },
    { wire::ExtMarkets, AnswerMarkets },
    { wire::ExtCodes, AnswerCodes },
    { wire::ExtTimeRecords, AnswerTimes },
    { wire::ExtSingleQuote, AnswerQuote },
    { wire::ExtQuotes, AnswerQuotes },
    { wire::ExtQuotesOld, AnswerQuotes },
    { wire::ExtQuotePage, AnswerQuotePage },
};

} // namespace

std::span<const Answer> SecondHostAnswers() { return answers; }
