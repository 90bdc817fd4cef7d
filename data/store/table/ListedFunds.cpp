#include "data/store/table/ListedFunds.h"

#include "platform/base/Text.h"

#include <algorithm>

namespace
{

constexpr float CheapPrice = 10;

} // namespace

const EtfEntry* FindEtf(const CodeRecord* record)
{
    if (!record || record->market > Shanghai)
        return nullptr;
    const auto code = text::Field(record->code, sizeof record->code);
    const auto* found = std::find_if(
        std::begin(KnownEtfs), std::end(KnownEtfs), [&](const EtfEntry& etf) { return etf.market == record->market && code == etf.code; });
    return found == std::end(KnownEtfs) ? nullptr : found;
}

bool IsEtfCode(const CodeRecord* record)
{
    if (!record)
        return false;
    if (record->market == Shenzhen)
        return text::Field(record->code, sizeof record->code).starts_with("1599");
    return FindEtf(record) != nullptr;
}

bool IsCheapListedFund(const CodeRecord* record)
{
    if (!record)
        return false;
    // The previous close, so that the answer stays the same for the whole day.
    if (record->market == Shenzhen)
        return (IsEtfCode(record) || text::Field(record->code, sizeof record->code).starts_with("16")) && record->prevClose <= CheapPrice;
    return FindEtf(record) != nullptr;
}
