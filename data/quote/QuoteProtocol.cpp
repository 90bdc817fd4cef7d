#include "data/quote/QuoteProtocol.h"

#include "data/quote/ProtocolLists.h"
#include "data/store/table/Instruments.h"
#include "data/store/ShellServices.h"
#include "platform/base/Text.h"

#include <cassert>
#include <utility>

std::uint16_t MakeRequestId(std::uint16_t* counter, int kind)
{
    const int serial = *counter & 1023;
    *counter = static_cast<std::uint16_t>(kind * 1024 + (serial == 1023 ? 1 : serial + 1));
    return *counter;
}

PriceScale ScaleOf(int market, std::string_view code, const CodeRecord* record)
{
    PriceScale scale;
    scale.divisor = wire::PriceDivisor(record ? record->decimals : 2);
    scale.isIndex = IsIndexCode(code, market);
    return scale;
}

PriceScale ScaleOf(const CodeRecord* code)
{
    if (!code)
        return {};
    auto scale = ScaleOf(code->market, text::Field(code->code), code);
    scale.countsShares = IsShareKindCode(code->market, text::Field(code->code));
    return scale;
}

int CQuoteProtocol::Init()
{
    if (!g_quoteConnections[0])
        return 0;
    m_buffer.reset(new (std::nothrow) char[wire::MaxRequestBody]);
    if (m_buffer)
        return 1;
    ShowMessageBox(0, "致命错误,内存不足!", MB_ICONERROR);
    return 0;
}

void CQuoteProtocol::Destroy() { m_buffer.reset(); }

int CQuoteProtocol::SendBody(int channel, const void* body, size_t length)
{
    auto* connection = g_quoteConnections[channel];
    if (!connection)
        return 0;
    assert(m_asker && "Ask(...) tells whom the reply is for");
    return m_asker && connection->SendRequest(*m_asker, body, static_cast<int>(length)) == 0;
}

CAsking::CAsking(const Asker& asker)
    : m_asker(asker), m_outer(g_quoteProtocol ? std::exchange(g_quoteProtocol->m_asker, &m_asker) : nullptr)
{}

CAsking::~CAsking()
{
    if (g_quoteProtocol)
        g_quoteProtocol->m_asker = m_outer;
}
