// Code tables and quote files.

#include "modules/utilkit/UtilKit.h"
#include "modules/wire/Wire.h"
#include "platform/base/Text.h"
#include "quotehost/MarketFiles.h"

namespace
{

// The record's bytes go out as they lie in memory, so the layout of the struct is the layout of
// the file.
template <typename Record>
void Append(std::string& bytes, const Record& record)
{
    bytes.append(reinterpret_cast<const char*>(&record), sizeof record);
}

} // namespace

CodeRecord CMarketFiles::CodeRecordOf(const CInstrumentDay& day) const
{
    const auto& it = day.Of();
    CodeRecord record {};
    const auto name = m_day.NameOf(it);
    text::SetField(record.code, it.code);
    text::SetField(record.name, text::Cut(name, 8));
    text::SetField(record.pinyin, GetPYStr(name, 8));
    record.decimals = static_cast<std::uint8_t>(it.decimals);
    record.lotSize = static_cast<float>(it.lotSize);
    record.amountFactor = 1;
    record.minuteVolume = day.MinuteVolume();
    // The reference is a whole number of price steps: 1234 with a divisor of 100 becomes 12.34.
    // Dividing as double keeps the decimals until the float is stored.
    record.prevClose = static_cast<float>(static_cast<double>(day.Bar().reference) / it.divisor);
    record.market = it.market;
    return record;
}

std::string CMarketFiles::CodeTable(int market) const
{
    std::string bytes;
    TnfHeader header {};
    text::SetField(header.host, "127.0.0.1");
    header.listWord = wire::MainPort;
    header.tradingDate = m_day.Date();
    header.listStamp = 83000;
    Append(bytes, header);
    // QuoteFile and DepthFile walk the same list, so the order of the records here is also theirs.
    for (const auto& day : m_day.Market(market))
        Append(bytes, CodeRecordOf(*day));
    return bytes;
}

std::string CMarketFiles::QuoteFile(int market) const
{
    std::string bytes;
    for (const auto& day : m_day.Market(market))
        Append(bytes, m_day.QuoteAt(*day, EndOfDay));
    return bytes;
}

std::string CMarketFiles::DepthFile(int market) const
{
    std::string bytes;
    for (const auto& day : m_day.Market(market))
        Append(bytes, m_day.DepthAt(*day, EndOfDay));
    // One zeroed queue record for each instrument follows after all the depth records. An empty
    // market gives an empty file.
    return bytes + std::string(m_day.Market(market).size() * sizeof(OrderQueueRecord), '\0');
}
