#include "data/store/reference/HqCacheStore.h"

#include "data/store/own/LocalCodeStore.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkState.h"
#include "modules/api/IsGiven.h"
#include "modules/utilkit/Blowfish.h"
#include "modules/utilkit/Keys.h"
#include "platform/base/Base.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace
{

constexpr int LastPlaceholderDate = 9; // records dated up to this stand for no event

std::uint32_t CodeKey(int market, std::string_view code)
{
    return static_cast<std::uint32_t>(market) * 1000000 + static_cast<std::uint32_t>(std::clamp(text::ToInt(code), 0, 999999));
}

// A delisted instrument has the events of the share that it stands for.
std::uint32_t CodeKey(const CodeRecord& record)
{
    const std::string_view code = text::Field(record.code);
    const DelistedCodeRecord* delisted = IsDelistedCode(&record) && g_localCodes ? g_localCodes->FindDelisted(code) : nullptr;
    return delisted ? CodeKey(delisted->formerMarket, text::Field(delisted->formerCode)) : CodeKey(record.market, code);
}

bool IsPriceEvent(const GbbqRecord& event)
{
    return event.category == GbbqExRights || (event.category >= GbbqExpansion && event.category <= GbbqPutWarrants);
}

bool IsAShare(const GbbqRecord& event) { return IsAShareKind(GetCodeKind(event.market, text::Field(event.code))); }

// The file tells every dividend in yuan. Those of B shares are converted into the currency of their quotes.
void ConvertDividend(GbbqRecord& event)
{
    if (event.category != GbbqExRights || !IsGiven(event.dividend))
        return;
    const int kind = GetCodeKind(event.market, text::Field(event.code));
    const double rate = kind == KindSzBShare ? g_state.hongKongRate : kind == KindShBShare ? g_state.dollarRate : 1;
    if (rate > 0)
        event.dividend = static_cast<float>(event.dividend / rate);
}

} // namespace

void CHqCacheStore::FreeAll()
{
    *this = CHqCacheStore();
    g_funds = {};
}

int CHqCacheStore::LoadGbbq()
{
    static std::pair<double, double> convertedAt; // the user may set other rates for the dividends of B shares
    const std::pair rates(g_state.hongKongRate, g_state.dollarRate);
    if (std::exchange(convertedAt, rates) == rates && !m_capitalChanges.empty())
        return static_cast<int>(m_capitalChanges.size());
    m_capitalChanges.clear();
    m_capitalChangeKeys.clear();

    const auto bytes = files::Read(g_strUserPath + "hq_cache\\gbbq");
    if (!bytes)
        return -1;
    CByteReader reader(*bytes);
    const auto count = reader.Read<std::int32_t>();
    if (!reader.Ok() || count < 0 || reader.Left() != static_cast<size_t>(count) * sizeof(GbbqRecord))
        return -1;

    std::vector<GbbqRecord> records(count);
    reader.ReadRecords(count, std::span(records));
    const std::string key = GetCapitalChangesKey();
    CBlowfish cipher(key.data(), static_cast<std::int16_t>(key.size()));
    for (GbbqRecord& record : records) {
        cipher.Decrypt(&record, GbbqEncipheredBytes);
        record.code[6] = 0;
        ConvertDividend(record);
    }

    // By instrument, each one's events by date.
    std::vector<std::uint32_t> keys(count);
    std::transform(records.begin(), records.end(), keys.begin(),
        [](const GbbqRecord& record) { return CodeKey(record.market, text::Field(record.code)); });
    std::vector<int> order(count);
    std::iota(order.begin(), order.end(), 0);
    const auto placeOf = [&](int position) { return std::pair(keys[position], int { records[position].date }); };
    std::stable_sort(order.begin(), order.end(), [&](int a, int b) { return placeOf(a) < placeOf(b); });
    m_capitalChanges.reserve(count);
    m_capitalChangeKeys.reserve(count);
    for (int position : order) {
        m_capitalChanges.push_back(records[position]);
        m_capitalChangeKeys.push_back(keys[position]);
    }
    return count;
}

std::span<const GbbqRecord> CHqCacheStore::CapitalChangesOf(const CodeRecord* record)
{
    if (!record || record->market > Shanghai || LoadGbbq() <= 0)
        return {};
    const auto [first, last] = std::equal_range(m_capitalChangeKeys.begin(), m_capitalChangeKeys.end(), CodeKey(*record));
    auto changes = std::span(m_capitalChanges).subspan(first - m_capitalChangeKeys.begin(), last - first);
    while (!changes.empty() && changes.front().date <= LastPlaceholderDate)
        changes = changes.subspan(1);
    return changes;
}

std::vector<GbbqRecord> CHqCacheStore::GetCapitalChanges(const CodeRecord* record, bool priceEventsOnly, int maximum)
{
    std::vector<GbbqRecord> found;
    for (const GbbqRecord& event : CapitalChangesOf(record)) {
        if (static_cast<int>(found.size()) >= maximum)
            break;
        if (!priceEventsOnly || IsPriceEvent(event))
            found.push_back(event);
    }
    return found;
}

std::vector<GbbqRecord> CHqCacheStore::GetCapitalChangesByDate(int selection)
{
    const int today = g_nHostToday;
    const auto isWanted = [&](int date) {
        switch (selection) {
        case 0: return date > today;
        case 1: return date == today;
        case 2: return date < today && date > today - 10000;
        default: return false;
        }
    };

    std::vector<GbbqRecord> found;
    if (LoadGbbq() > 0)
        std::copy_if(m_capitalChanges.begin(), m_capitalChanges.end(), std::back_inserter(found),
            [&](const GbbqRecord& event) { return isWanted(event.date) && IsAShare(event); });
    return found;
}

std::vector<ShareCapital> CHqCacheStore::GetShareCapitalSeries(const CodeRecord* record, std::span<const int> dates, ShareCapital missing)
{
    std::vector<ShareCapital> series(dates.size(), missing);
    if (dates.empty())
        return series;

    auto changes = CapitalChangesOf(record);
    while (!changes.empty() && changes.front().date < dates.front())
        changes = changes.subspan(1);

    ShareCapital current { -1, -1 };
    const auto first = std::find_if(
        changes.begin(), changes.end(), [](const GbbqRecord& event) { return ChangesCapital(event) && event.floatBefore > 1; });
    if (first != changes.end()) {
        current = { first->floatBefore, first->totalBefore };
        std::fill(series.begin(), series.end(), current);
    }
    for (const GbbqRecord& event : changes) {
        if (!ChangesCapital(event))
            continue;
        if (IsGiven(event.floatAfter))
            current = { event.floatAfter, event.totalAfter };
        if (current.floating >= 0 && current.total >= 0)
            std::fill(series.begin() + (std::lower_bound(dates.begin(), dates.end(), event.date) - dates.begin()), series.end(), current);
    }
    return series;
}

ShareCapital CHqCacheStore::GetShareCapitalAt(const CodeRecord* record, int date, ShareCapital missing)
{
    ShareCapital capital = missing;
    for (const GbbqRecord& event : CapitalChangesOf(record)) {
        if (!ChangesCapital(event))
            continue;
        if (date < event.date)
            return { event.floatBefore, event.totalBefore };
        capital = { event.floatAfter, event.totalAfter };
    }
    return capital;
}
