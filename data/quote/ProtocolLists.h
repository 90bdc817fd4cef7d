#pragma once

// Requests that end in a list, and how they name an instrument.

#include "data/quote/QuoteProtocol.h"
#include "platform/base/Text.h"

#include <optional>

// As many items as fit into a request behind its head: nobody asks for more than a page.
template <typename Item>
std::span<const Item> Fitting(std::span<const Item> items, size_t headSize)
{
    return items.first(std::min(items.size(), (wire::MaxRequestBody - headSize) / sizeof(Item)));
}

template <typename Head, typename Item>
int CQuoteProtocol::SendList(int channel, const Head& head, std::span<const Item> items, std::string_view tail)
{
    static_assert(std::is_trivially_copyable_v<Head> && std::is_trivially_copyable_v<Item>);
    const size_t size = sizeof head + items.size_bytes() + tail.size();
    if (!m_buffer || size > wire::MaxRequestBody)
        return 0;
    char* next = m_buffer.get();
    std::memcpy(next, &head, sizeof head);
    next += sizeof head;
    if (!items.empty())
        std::memcpy(next, items.data(), items.size_bytes());
    std::copy(tail.begin(), tail.end(), next + items.size_bytes());
    return SendBody(channel, m_buffer.get(), size);
}

// The instrument's field in the requests of the main host.
inline wire::Instrument InstrumentOf(int market, std::string_view code)
{
    wire::Instrument instrument { static_cast<std::uint16_t>(market), {} };
    std::memcpy(instrument.code, code.data(), std::min(code.size(), sizeof instrument.code));
    return instrument;
}
inline wire::Instrument InstrumentOf(const CodeRecord* code) { return InstrumentOf(code->market, text::Field(code->code)); }

inline wire::ListItem ItemOf(const CodeRecord* code)
{
    wire::ListItem item { code->market, {} };
    std::memcpy(item.code, code->code, sizeof item.code);
    return item;
}

// And of the second host.
inline wire::ExtInstrument ExtInstrumentOf(const CodeRecord* code)
{
    wire::ExtInstrument instrument { code->market, {} };
    text::SetField(instrument.code, text::Field(code->code));
    return instrument;
}

template <size_t Size>
std::string_view CodeOf(const char (&code)[Size])
{
    return text::Field(code, Size);
}

// Today's minutes from the local cache, as RequestMinuteData says. The day is room for the whole cached block.
bool ReadCachedMinutes(const CodeRecord* code, std::span<ZstMinuteRecord> day, int stamp, int* minuteCount, ZstMinuteRecord* minutes,
    const SessionTable* table);

// Whether minutes can be this instrument's: a spoilt reply unpacks to minutes, too, and what is kept comes back at every start of the
// day. Today's are measured by the quote, those of a past day by its previous close.
bool CanBeMinutesOf(const CodeRecord* code, std::span<const ZstMinuteRecord> minutes, std::optional<float> previousClose = {});
