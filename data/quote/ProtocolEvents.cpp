// Market events, popularity, ranking lists and signals of the main host.

#include "data/quote/ProtocolLists.h"
#include "data/store/LinkState.h"
#include "modules/wire/ReplyLimits.h"
#include "platform/base/Text.h"

#include <utility>

namespace
{

// "20240718" or "2024-07-18"
int DateOfText(std::string_view text)
{
    int date = 0;
    for (const char letter : text)
        if (letter >= '0' && letter <= '9' && date < 100000000)
            date = date * 10 + letter - '0';
    return date;
}

} // namespace

int CQuoteProtocol::RequestHostStatus(int market, int firstNumber, int count)
{
    return Send(0,
        wire::MarketEventsRequest {
            wire::TypeMarketEvents, static_cast<std::uint16_t>(market), firstNumber, static_cast<std::uint32_t>(count) });
}

int CQuoteProtocol::RequestOnlineCount() { return Send<std::uint32_t>(0, wire::TypeOnlineCount); }

int CQuoteProtocol::RequestRankingList(
    int kind, int value, int a, int b, std::string_view code, std::string_view firstDate, std::string_view secondDate)
{
    wire::RankingListRequest request { wire::TypeRankingList, static_cast<std::uint8_t>(kind), value, static_cast<std::uint16_t>(a),
        static_cast<std::uint16_t>(b), {}, DateOfText(firstDate), DateOfText(secondDate), 0, {}, {} };
    text::SetField(request.code, code);
    if (g_bLevel2Login) {
        request.userValue = advancedUser.value;
        text::SetField(request.userName, advancedUser.name);
    }
    return Send(0, request);
}

int CQuoteProtocol::RequestSignals(int date, int key, int count)
{
    return Send(0,
        wire::SignalsRequest {
            wire::TypeSignals, static_cast<std::uint32_t>(date), static_cast<std::uint32_t>(key), static_cast<std::uint32_t>(count), {} });
}

int CQuoteProtocol::DecodeHostStatus(std::span<DeepWarnRecord> records)
{
    auto body = Body(0);
    const size_t announced = std::min<size_t>(body.Read<std::uint16_t>(), wire::MostMarketEvents);
    if (records.empty())
        return static_cast<int>(body.ClipCount(announced, sizeof(DeepWarnRecord)));
    return static_cast<int>(body.ReadRecords(announced, records));
}

int CQuoteProtocol::DecodeOnlineCount(OnlineFigures* figures, std::string* explanation)
{
    struct [[gnu::packed]] Item
    {
        wire::ListItem instrument;
        std::int32_t value;
    };

    auto body = Body(0);
    *figures = {};
    figures->now = body.Read<std::uint32_t>();
    figures->today = body.Read<std::uint32_t>();
    figures->third = body.Read<std::uint32_t>();
    const auto name = body.ReadBytes(sizeof figures->hostName);
    text::SetField(figures->hostName, name.substr(0, name.find('\0')));
    for (auto& list : figures->lists)
        list.count = std::clamp<int>(body.Read<std::int16_t>(), 0, wire::PopularityRoom);
    for (auto& list : figures->lists) {
        const int told = std::exchange(list.count, 0);
        for (int i = 0; i < wire::PopularityRoom; ++i) {
            const auto item = body.Read<Item>();
            if (!body.Ok())
                return 0;
            const std::string_view code(item.instrument.code, sizeof item.instrument.code);
            const int index = i < told ? g_stockTable->GetCodeIndex(code, item.instrument.market) : -1;
            if (index < 0) // the tables here may be older than the host's
                continue;
            list.index[list.count] = static_cast<std::int16_t>(index);
            list.value[list.count++] = item.value;
        }
    }
    const size_t length = body.Read<std::uint32_t>();
    *explanation = body.Rest().substr(0, length);
    return 1;
}

int CQuoteProtocol::DecodeRankingList(std::span<TitleRecord> records, int* value)
{
    auto body = Body(0);
    *value = body.Read<std::int16_t>();
    const size_t announced = body.Read<std::uint16_t>();
    const size_t count = body.ReadRecords(announced, records);
    std::stable_sort(records.begin(), records.begin() + static_cast<std::ptrdiff_t>(count),
        [](const TitleRecord& a, const TitleRecord& b) { return a.folder != b.folder ? a.folder > b.folder : a.order > b.order; });
    return static_cast<int>(count);
}

int CQuoteProtocol::DecodeSignals(std::span<char> buffer, std::uint32_t* nextKey, std::uint32_t* more)
{
    auto body = Body(0);
    *nextKey = body.Read<std::uint32_t>();
    *more = body.Read<std::uint32_t>();
    body.Skip(8);
    const int announced = std::max(body.Read<std::int32_t>(), 0);
    const auto data = body.Rest().substr(0, std::min(static_cast<size_t>(announced), buffer.size()));
    std::copy(data.begin(), data.end(), buffer.begin());
    return static_cast<int>(data.size());
}
