// Related codes, former names, and the two code maps of the extended markets.

#include "data/store/reference/HqCacheStore.h"

#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/NumberText.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Files.h"
#include "platform/base/Reader.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <numeric>

static std::string CacheFile(const char* name) { return g_strUserPath + "hq_cache\\" + name; }

// Whatever is no letter or digit becomes a blank; blanks around the code go.
template <size_t Size>
static void CleanCode(char (&code)[Size])
{
    std::string cleaned(text::Field(code, Size - 1));
    for (char& letter : cleaned) {
        const bool isPlain = (letter >= '0' && letter <= '9') || (letter >= 'A' && letter <= 'Z') || (letter >= 'a' && letter <= 'z');
        letter = isPlain ? letter : ' ';
    }
    text::SetField(code, TrimBlank(cleaned));
}

// Related codes

void CHqCacheStore::FreeRelations()
{
    m_relations.clear();
    m_groupSizes.clear();
}

bool CHqCacheStore::LoadRelations()
{
    if (!m_relations.empty())
        return true;
    FreeRelations();
    const auto bytes = files::Read(CacheFile("relation.dat"));
    if (!bytes)
        return false;

    CByteReader reader(*bytes);
    const int groups = reader.Read<std::int16_t>();
    std::vector<int> sizes;
    for (int i = 0; i < groups && reader.Ok(); ++i)
        sizes.push_back(reader.Read<std::int16_t>());
    const bool isSound = reader.Ok() && groups > 0 && *std::min_element(sizes.begin(), sizes.end()) >= 0;
    const size_t count = isSound ? std::accumulate(sizes.begin(), sizes.end(), size_t(0)) : 0;
    if (count == 0 || reader.ClipCount(count, sizeof(RelationRecord)) < count)
        return false;

    m_relations.resize(count);
    reader.ReadRecords(count, std::span(m_relations));
    m_groupSizes = std::move(sizes);
    for (RelationRecord& record : m_relations) {
        CleanCode(record.code);
        record.type[sizeof record.type - 1] = 0;
    }
    return true;
}

std::vector<RelationRecord> CHqCacheStore::GetRelatedCodes(const CodeRecord* record, int maximum)
{
    std::vector<RelationRecord> found;
    if (!record || !LoadRelations())
        return found;
    const std::string_view code = text::Field(record->code);
    auto group = m_relations.begin();
    for (int size : m_groupSizes) {
        const auto end = group + size;
        const bool isMember = std::any_of(group, end, [&](const RelationRecord& related) {
            return IsSameInstrument(code, record->market, text::Field(related.code), related.market);
        });
        if (isMember && static_cast<int>(found.size()) + size >= maximum)
            break;
        if (isMember)
            found.insert(found.end(), group, end);
        group = end;
    }
    return found;
}

// Former names

void CHqCacheStore::FreeProfiles() { m_profiles.clear(); }

bool CHqCacheStore::LoadProfiles()
{
    if (!m_profiles.empty())
        return true;
    const auto bytes = files::Read(CacheFile("profile.dat"));
    if (!bytes || bytes->empty() || bytes->size() % sizeof(ProfileRecord) != 0)
        return false;
    m_profiles.resize(bytes->size() / sizeof(ProfileRecord));
    CByteReader(*bytes).ReadRecords(m_profiles.size(), std::span(m_profiles));
    for (ProfileRecord& record : m_profiles) {
        CleanCode(record.code);
        record.formerName[sizeof record.formerName - 1] = 0;
        record.text[sizeof record.text - 1] = 0;
    }
    return true;
}

std::span<const ProfileRecord> CHqCacheStore::GetProfiles()
{
    LoadProfiles();
    return m_profiles;
}

std::vector<ProfileRecord> CHqCacheStore::GetProfileRecords(const CodeRecord* record, int maximum)
{
    std::vector<ProfileRecord> found;
    if (!record || !LoadProfiles())
        return found;
    for (const ProfileRecord& profile : m_profiles) {
        if (static_cast<int>(found.size()) >= maximum)
            break;
        if (HaveSameCode(profile, *record))
            found.push_back(profile);
    }
    return found;
}

// Code maps

void CHqCacheStore::LoadCodeMapIni()
{
    CFile file(CacheFile("dzcode.ini"), CFile::modeRead | CFile::typeText);
    for (std::string line; g_state.hasRiskLevels && file.IsOpen() && file.ReadString(line);) {
        CodeMapEntry entry;
        text::SetField(entry.code, text::Trim(GetSubField(line, ',', 2)));
        entry.riskLevel = text::ToInt(text::Trim(GetSubField(line, ',', 4)));
        if (entry.code[0])
            m_codeMap.push_back(entry);
    }
}

bool CHqCacheStore::GetCodeMapEntry(const CodeRecord* record, CodeMapEntry& found) const
{
    found = {};
    if (!g_stockTable->IsDsRecord(record))
        return false;
    const auto entry = std::find_if(m_codeMap.begin(), m_codeMap.end(),
        [record](const CodeMapEntry& each) { return text::EqualNoCase(each.code, text::Field(record->code)); });
    if (entry == m_codeMap.end())
        return false;
    found = *entry;
    return true;
}

void CHqCacheStore::LoadCode2Gp()
{
    CFile file(CacheFile("code2gp.dat"), CFile::modeRead | CFile::typeText);
    for (std::string line; file.IsOpen() && file.ReadString(line);) {
        Code2GpEntry entry;
        text::SetField(entry.product, text::Trim(GetSubField(line, '|', 2)));
        entry.market = static_cast<std::int16_t>(text::ToInt(text::Trim(GetSubField(line, '|', 3))));
        text::SetField(entry.code, text::Trim(GetSubField(line, '|', 4)));
        if (!entry.product[0])
            continue;
        m_code2Gp.push_back(entry);
        const bool isKnown = std::any_of(
            m_products.begin(), m_products.end(), [&](const std::string& product) { return text::EqualNoCase(product, entry.product); });
        if (!isKnown)
            m_products.emplace_back(entry.product);
    }
}

std::vector<std::int16_t> CHqCacheStore::GetCode2GpIndexes(std::string_view code, int maximum) const
{
    const std::string product = GetFuturesProductPrefix(code);
    std::vector<std::int16_t> found;
    for (const Code2GpEntry& entry : m_code2Gp) {
        if (static_cast<int>(found.size()) >= maximum)
            break;
        const int index = text::EqualNoCase(entry.product, product) ? g_stockTable->GetCodeIndex(entry.code, entry.market) : -1;
        if (index >= 0)
            found.push_back(static_cast<std::int16_t>(index));
    }
    return found;
}

void CHqCacheStore::ClearSideTables()
{
    m_sideEvents.clear();
    m_qsFunds.clear();
    m_codeMap.clear();
    m_code2Gp.clear();
    m_products.clear();
}

// The files whose codes are those of the extended markets.
static const bool s_isRegistered = CStockTable::AddLoadStep(CStockTable::LoadStage::ExtendedMarkets, 10, [](CStockTable& table) {
    CHqCacheStore* reference = table.GetReferenceData();
    if (!reference)
        return;
    reference->ClearSideTables();
    reference->LoadHkFiles();
    reference->LoadFundFiles();
    reference->LoadCodeMapIni();
    reference->LoadCode2Gp();
});
