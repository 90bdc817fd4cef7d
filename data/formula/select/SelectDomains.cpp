#include "data/formula/select/SelectDomains.h"

#include "data/manage/BlockTable.h"
#include "data/manage/InstrumentRanges.h"
#include "data/store/settings/MainSettings.h"
#include "platform/base/Ini.h"
#include "platform/base/IniDocument.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

constexpr const char* section = "XGDomain";
constexpr size_t longestName = 49;

std::string Key(const char* name, int number) { return text::Format("%s%02d", name, number); }

SelectDomainRecord MakeDomain(int kind, int number, std::string_view name)
{
    SelectDomainRecord domain { static_cast<std::int16_t>(kind), static_cast<std::int16_t>(number) };
    text::SetField(domain.owner, text::Cut(name, longestName));
    return domain;
}

std::string_view NameOf(const SelectDomainRecord& domain)
{
    constexpr std::string_view unkept = " \t\"'"; // by a settings file, at the ends of a value
    return text::Trim(text::Cut(text::Field(domain.owner), longestName), unkept);
}

// Blocks are numbered by their places, which move when the user deletes one or the host brings others. The name tells which was meant.
void FollowBlocks(std::vector<SelectDomainRecord>& domains)
{
    std::erase_if(domains, [](SelectDomainRecord& domain) {
        if (domain.kind == CategoryRange || domain.kind == ExtendedMarketRange || NameOf(domain).empty())
            return false;
        const std::vector<BlockRef> blocks = ListRanges(static_cast<RangeKind>(domain.kind));
        const auto isMeant = [&](const BlockRef& block) { return NameOf(block) == NameOf(domain); };
        const auto sameNumber = std::ranges::find(blocks, domain.number, &BlockRef::number);
        if (sameNumber != blocks.end() && isMeant(*sameNumber))
            return false; // the host gives some blocks one name
        const auto named = std::ranges::find_if(blocks, isMeant);
        if (named == blocks.end())
            return !blocks.empty(); // else their table is missing
        domain.number = named->number;
        return false;
    });
}

void FollowRenaming(int block, std::string_view name)
{
    std::vector<SelectDomainRecord> domains = LoadSelectDomains();
    const auto renamed = std::ranges::find_if(
        domains, [block](const SelectDomainRecord& domain) { return domain.kind == UserBlockRange && domain.number == block; });
    if (renamed == domains.end())
        return;
    *renamed = MakeDomain(UserBlockRange, block, name);
    SaveSelectDomains(domains);
}

void FollowTable()
{
    std::vector<SelectDomainRecord> domains = LoadSelectDomains();
    if (std::ranges::none_of(domains, [](const SelectDomainRecord& domain) { return domain.kind == UserBlockRange; }))
        return;
    FollowBlocks(domains);
    SaveSelectDomains(domains);
}

const BlockTableFollower follower(FollowRenaming, FollowTable);

} // namespace

std::vector<SelectDomainRecord> LoadSelectDomains(int maximum)
{
    const std::string file = UserFile();
    const int count = std::min(maximum, ini::GetInt(file, section, "DomainNum"));
    std::vector<SelectDomainRecord> domains;
    for (int i = 1; i <= count; ++i) {
        const int kind = ini::GetInt(file, section, Key("Flag", i), -1);
        const int number = ini::GetInt(file, section, Key("Which", i), -1);
        if (kind >= CategoryRange && kind <= ExtendedMarketRange && number >= 0 && number <= INT16_MAX)
            domains.push_back(MakeDomain(kind, number, ini::GetText(file, section, Key("Name", i))));
    }
    return domains;
}

void SaveSelectDomains(std::span<const SelectDomainRecord> domains)
{
    const std::string file = UserFile();
    const int count = std::min(static_cast<int>(domains.size()), MostDomains);
    const ini::CBatch batch(file);
    ini::SetInt(file, section, "DomainNum", count);
    for (int i = 1; i <= count; ++i) {
        const SelectDomainRecord& domain = domains[i - 1];
        ini::SetInt(file, section, Key("Flag", i), domain.kind);
        ini::SetInt(file, section, Key("Which", i), domain.number);
        ini::SetText(file, section, Key("Name", i), ini::Quoted(text::Field(domain.owner)));
    }
}

std::vector<SelectDomainRecord> GetScreeningDomains()
{
    std::vector<SelectDomainRecord> domains = LoadSelectDomains();
    FollowBlocks(domains);
    if (ini::GetInt(UserFile(), section, "DomainNum", -1) >= 0)
        return domains;
    return { MakeDomain(CategoryRange, CategoryShAShares, "上证Ａ股"), MakeDomain(CategoryRange, CategorySzAShares, "深证Ａ股") };
}
