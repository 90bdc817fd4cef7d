// Capital changes of the main host, merged into the local file.

#include "data/quote/ProtocolLists.h"
#include "data/store/settings/GlobalState.h"
#include "modules/utilkit/Blowfish.h"
#include "modules/utilkit/Keys.h"
#include "platform/base/Base.h"

#include <map>

namespace
{

std::string CapitalFile() { return g_strUserPath + "hq_cache\\gbbq"; }

// As they lie in the file, deciphered; a file of a wrong size counts as empty.
std::vector<GbbqRecord> ReadCapitalChanges(CBlowfish& cipher)
{
    const auto bytes = files::Read(CapitalFile());
    if (!bytes)
        return {};
    CByteReader reader(*bytes);
    const size_t count = reader.Read<std::uint32_t>();
    if (!reader.Ok() || reader.Left() != count * sizeof(GbbqRecord))
        return {};
    std::vector<GbbqRecord> records(count);
    reader.ReadRecords(count, std::span(records));
    for (auto& record : records)
        cipher.Decrypt(&record, GbbqEncipheredBytes);
    return records;
}

bool WriteCapitalChanges(CBlowfish& cipher, std::vector<GbbqRecord>& records)
{
    for (auto& record : records)
        cipher.Encrypt(&record, GbbqEncipheredBytes);
    const auto count = static_cast<std::uint32_t>(records.size());
    std::string bytes(reinterpret_cast<const char*>(&count), sizeof count);
    bytes.append(reinterpret_cast<const char*>(records.data()), records.size() * sizeof(GbbqRecord));
    files::SetReadOnly(CapitalFile(), false);
    return files::Replace(CapitalFile(), bytes);
}

using MarketAndCode = std::string;

MarketAndCode KeyOf(std::uint8_t market, const char* code) { return MarketAndCode(1, static_cast<char>(market)).append(code, 6); }

} // namespace

int CQuoteProtocol::MergeCapitalChangeBase(int* count, std::span<CodeRecord> shenzhen, std::span<CodeRecord> shanghai)
{
    // What the host sent, by instrument.
    std::map<MarketAndCode, std::vector<GbbqRecord>> news;
    std::vector<MarketAndCode> order;
    auto body = Body(0);
    *count = 0;
    for (size_t left = body.Read<std::uint16_t>(); left > 0; --left) {
        const auto item = body.Read<wire::ListItem>();
        const size_t announced = body.Read<std::uint16_t>();
        if (!body.Ok() || body.ClipCount(announced, sizeof(GbbqRecord)) != announced)
            break; // an instrument whose records were cut off keeps the old ones
        std::vector<GbbqRecord> records(announced);
        body.ReadRecords(announced, std::span(records));
        const auto key = KeyOf(item.market, item.code);
        if (news.insert_or_assign(key, std::move(records)).second)
            order.push_back(key);
        ++*count;
    }

    const auto secret = GetCapitalChangesKey();
    CBlowfish cipher(secret.data(), static_cast<std::int16_t>(secret.size()));
    std::vector<GbbqRecord> merged;
    const auto take = [&](const MarketAndCode& key) {
        auto& records = news[key];
        merged.insert(merged.end(), records.begin(), records.end());
        records.clear();
    };
    for (const auto& record : ReadCapitalChanges(cipher)) {
        const auto key = KeyOf(record.market, record.code);
        if (news.contains(key))
            take(key); // at the place of the old run
        else
            merged.push_back(record);
    }
    for (const auto& key : order)
        take(key);
    if (!WriteCapitalChanges(cipher, merged))
        return 0;

    const auto mark = [&](std::span<CodeRecord> rows, std::uint8_t market) {
        for (auto& row : rows)
            if (row.capitalChangeVersion > 0 && news.contains(KeyOf(market, row.code)))
                row.capitalChangeVersion = static_cast<std::int16_t>(-row.capitalChangeVersion);
    };
    mark(shenzhen, Shenzhen);
    mark(shanghai, Shanghai);
    return 1;
}
