#include "data/store/table/NameKeyIndex.h"

#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

constexpr size_t longestKey = 40;

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

} // namespace

void CNameKeyIndex::AddInstrument(int index, bool withName)
{
    const CodeRecord* record = g_stockTable->GetCodeRecord(index);
    if (!record || IsIndexRecord(record))
        return;
    m_keys[0].emplace(text::Field(record->code), index);
    const std::string name(text::Trim(text::Field(record->name)));
    if (!withName || name.empty() || name.size() > longestKey)
        return;
    m_keys[1].emplace(name, index);
    const auto place = std::lower_bound(m_nameSizes.begin(), m_nameSizes.end(), name.size(), std::greater());
    if (place == m_nameSizes.end() || *place != name.size())
        m_nameSizes.insert(place, name.size());
}

void CNameKeyIndex::AddAll(bool withNames)
{
    const int count = g_stockTable->GetCount(MainCount);
    for (int index = 0; index < count; ++index)
        AddInstrument(index, withNames);
}

size_t CNameKeyIndex::AddMatches(std::string_view key, Kind kind)
{
    const auto [first, last] = m_keys[kind - 1].equal_range(std::string(key));
    for (auto entry = first; entry != last; ++entry) {
        const int index = entry->second;
        if (std::none_of(m_found.begin(), m_found.end(), [index](const Match& match) { return match.index == index; }))
            m_found.push_back({ index, kind });
    }
    return first == last ? 0 : key.size();
}

size_t CNameKeyIndex::Find(std::string_view text, unsigned kinds, size_t at)
{
    size_t digitsEnd = at;
    while (digitsEnd < text.size() && IsDigit(text[digitsEnd]))
        ++digitsEnd;
    if (digitsEnd > at && (kinds & Code) && AddMatches(text.substr(at, digitsEnd - at), Code))
        return digitsEnd;
    if (kinds & Name) { // some begin with digits: "50ETF"
        for (size_t size : m_nameSizes) {
            if (at + size > text.size())
                continue;
            if (const size_t known = AddMatches(text.substr(at, size), Name))
                return at + known;
        }
    }
    return std::max(digitsEnd, at + text::CharBytes(text, at));
}

void CNameKeyIndex::FindAll(std::string_view text, unsigned kinds)
{
    ClearList();
    for (size_t at = 0; at < text.size();)
        at = Find(text, kinds, at);
}
