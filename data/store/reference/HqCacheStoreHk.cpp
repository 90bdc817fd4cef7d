#include "data/store/reference/HqCacheStore.h"

#include "data/records/ExtendedMarkets.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/LinkState.h"
#include "data/store/table/StockTable.h"
#include "modules/utilkit/Blowfish.h"
#include "modules/utilkit/Keys.h"
#include "platform/base/Base.h"

#include <algorithm>
#include <optional>

// The Hong Kong files: lines of fields, enciphered as a whole.

namespace
{

constexpr size_t MostFields = 10;
constexpr size_t LongestLine = 1023;

using Fields = std::vector<std::string_view>;

std::optional<std::string> ReadEnciphered(const char* name)
{
    auto bytes = files::Read(g_strUserPath + "hq_cache\\" + name);
    if (!bytes || bytes->empty())
        return bytes;
    const std::string key = GetCipherKey("HongKongFiles", "GLOBED41863072_WRAKM");
    const CBlowfish cipher(key.data(), static_cast<std::int16_t>(key.size()));
    cipher.Decrypt(bytes->data(), static_cast<std::uint32_t>((bytes->size() - 1) / 8 * 8)); // the last 1 to 8 bytes are plain
    return bytes;
}

// Calls for each line with its fields, the code first. False when the file is missing.
template <typename Handle>
bool ReadLines(const char* name, Handle handle)
{
    const auto bytes = ReadEnciphered(name);
    if (!bytes)
        return false;
    for (std::string_view line : text::Split(*bytes, '\n')) {
        line = text::TrimRight(line.substr(0, LongestLine), "\r");
        Fields fields = text::Split(line, '|');
        if (fields.size() > 1 && fields.back().empty()) // a delimiter at the end
            fields.pop_back();
        if (fields.size() > MostFields)
            fields.resize(MostFields);
        if (!fields[0].empty())
            handle(fields);
    }
    return true;
}

CodeRecord* FindHkRecord(std::string_view code)
{
    CodeRecord* record = g_stockTable->FindCodeRecord(code, HongKongMainBoard);
    return record ? record : g_stockTable->FindCodeRecord(code, HongKongGrowthBoard);
}

// Where the fields behind the code go.
struct FigureField
{
    size_t offset; // within the finance figures
    double factor;
};
constexpr size_t NoFigure = SIZE_MAX;

void StoreFigures(CodeRecord& record, const Fields& fields, std::span<const FigureField> places)
{
    for (size_t i = 1; i < fields.size() && i <= places.size(); ++i) {
        const FigureField& place = places[i - 1];
        if (place.offset != NoFigure)
            record.figures[place.offset / sizeof(float)] = static_cast<float>(text::ToDouble(fields[i]) * place.factor);
    }
}

void StoreFinance(const Fields& fields)
{
    constexpr FigureField places[] = {
        { offsetof(FinanceFigures, hShares), 0.0001 },
        { NoFigure, 0 }, // the date
        { offsetof(FinanceFigures, mainRevenue), 1 },
        { offsetof(FinanceFigures, undistributedProfit), 0.01 },
        { offsetof(FinanceFigures, staffShares), 0.01 },
        { offsetof(FinanceFigures, totalAssets), 1 },
        { offsetof(FinanceFigures, netAssets), 1 },
        { offsetof(FinanceFigures, netProfit), 1 },
        { offsetof(FinanceFigures, adjustedNetAssetsPerShare), 1 },
    };
    CodeRecord* record = FindHkRecord(fields[0]);
    if (!record)
        return;
    StoreFigures(*record, fields, places);
    if (fields.size() > 2)
        record->financeDate = text::ToInt(fields[2]);
}

void StoreWarrant(const Fields& fields)
{
    constexpr FigureField places[] = {
        { offsetof(FinanceFigures, hShares), 1 }, // issue amount
        { NoFigure, 0 },                          // listing date
        { offsetof(FinanceFigures, currentLiabilities), 1 },  // last trading date
        { offsetof(FinanceFigures, longTermLiabilities), 1 }, // expiry date
        { offsetof(FinanceFigures, adjustedNetAssetsPerShare), 1 }, // exercise price
        { offsetof(FinanceFigures, intangibleAssets), 1 },    // exercise ratio
        { NoFigure, 0 },                          // type
        { NoFigure, 0 },                          // exercise style
        { offsetof(FinanceFigures, undistributedProfit), 1 }, // call price
    };
    CodeRecord* record = g_stockTable->FindCodeRecord(fields[0], HongKongWarrantMarket);
    if (!record)
        return;
    const auto letter = [&](size_t field) { return static_cast<std::int16_t>(fields[field].empty() ? '0' : fields[field][0]); };
    StoreFigures(*record, fields, places);
    if (fields.size() > 2)
        record->listingDate = text::ToInt(fields[2]);
    if (fields.size() > 7)
        record->industry = letter(7);
    if (fields.size() > 8)
        record->region = letter(8);
}

} // namespace

void CHqCacheStore::LoadHkFiles()
{
    if (g_dsOptions.hasHongKong && !ReadLines("hkcwdata.dat", StoreFinance))
        return;
    if (!g_UserRights.hongKong || !ReadLines("hkqzinfo.dat", StoreWarrant))
        return;
    ReadLines("hkqxinfo.dat", [this](const Fields& fields) {
        const CodeRecord* record = FindHkRecord(fields[0]);
        if (!record)
            return;
        const auto field = [&](size_t number) { return number < fields.size() ? fields[number] : std::string_view(); };
        SideEventRecord event;
        event.kind = HongKongEvent;
        text::SetField(event.code, text::Field(record->code));
        event.date = text::ToInt(field(1));
        text::SetField(event.text, field(2));
        event.factor = static_cast<float>(text::ToDouble(field(3)));
        event.amount = static_cast<float>(text::ToDouble(field(4)));
        m_sideEvents.push_back(event);
    });
}

std::vector<SideEventRecord> CHqCacheStore::SideEventsOf(const CodeRecord* record, int kind) const
{
    const std::string_view code = text::Field(record->code);
    std::vector<SideEventRecord> events;
    std::copy_if(m_sideEvents.begin(), m_sideEvents.end(), std::back_inserter(events), [&](const SideEventRecord& event) {
        return (kind == AnyEvent || event.kind == kind) && text::EqualNoCase(text::Field(event.code), code);
    });
    return events;
}

std::vector<SideEventRecord> CHqCacheStore::GetSideEvents(const CodeRecord* record, int maximum) const
{
    if (!record || maximum <= 0 || !g_stockTable->IsDsRecord(record))
        return {};
    std::vector<SideEventRecord> events = SideEventsOf(record, AnyEvent);
    events.resize(std::min<size_t>(events.size(), maximum));
    return events;
}
