#pragma once

// A request, what its answer is made from, and the answer. Each group of requests has a file of its own with a table of
// them; a request that nobody knows, or that makes no sense, is answered with nothing.

#include "modules/wire/PackedNumbers.h"
#include "modules/wire/Requests.h"
#include "platform/base/Text.h"
#include "quotehost/HostBehaviour.h"
#include "quotehost/HostMarket.h"

class CHostFiles;

struct HostRequest
{
    std::uint16_t type;
    CByteReader body; // from the type on
    const CQuoteBoard& board;
    CHostMarket& market;
    CHostFiles& files;
    const HostBehaviour& behaviour;
    HostTime now;
    wire::CWireWriter reply = {};

    template <typename Request>
    Request Read()
    {
        return body.Read<Request>();
    }

    const CInstrumentDay* Find(const wire::Instrument& asked) const { return board.Find(asked.market, text::Field(asked.code)); }
    const CInstrumentDay* Find(const wire::ListItem& asked) const { return board.Find(asked.market, text::Field(asked.code)); }
    const CInstrumentDay* Find(const wire::ExtInstrument& asked) const { return board.Find(asked.market, text::Field(asked.code)); }

    // The u16 count in front of a list whose length is known only at its end.
    void SetCount(size_t count, size_t at = 0) { reply.Set(at, static_cast<std::uint16_t>(count)); }
    bool HasRoomFor(size_t bytes) const { return reply.Size() + bytes <= wire::MaxReplyBody; }
};

struct Answer
{
    std::uint16_t type;
    void (*make)(HostRequest& request);
};

std::span<const Answer> LoginAnswers();
std::span<const Answer> QuoteAnswers();
std::span<const Answer> BarAnswers();
std::span<const Answer> IntradayAnswers();
std::span<const Answer> TickAnswers();
std::span<const Answer> FlowAnswers();
std::span<const Answer> FileAnswers();
std::span<const Answer> EventAnswers();
std::span<const Answer> SecondHostAnswers();
std::span<const Answer> SecondHostDayAnswers();
