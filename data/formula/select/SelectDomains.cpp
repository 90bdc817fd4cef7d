#include "data/formula/select/SelectDomains.h"

#include "data/store/settings/GlobalState.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

constexpr const char* section = "XGDomain";
constexpr int CategoryDomain = 0, LastDomainKind = 8;
constexpr size_t longestName = 49;

std::string SettingsPath() { return g_strUserPath + "user.ini"; }
std::string Key(const char* name, int number) { return text::Format("%s%02d", name, number); }

SelectDomainRecord MakeDomain(int kind, int number, std::string_view name)
{
    SelectDomainRecord domain { static_cast<std::int16_t>(kind), static_cast<std::int16_t>(number) };
    text::SetField(domain.owner, text::Cut(name, longestName));
    return domain;
}

} // namespace

std::vector<SelectDomainRecord> LoadSelectDomains(int maximum)
{
    const std::string file = SettingsPath();
    const int count = std::min(maximum, ini::GetInt(file, section, "DomainNum"));
    std::vector<SelectDomainRecord> domains;
    for (int i = 1; i <= count; ++i) {
        const int kind = ini::GetInt(file, section, Key("Flag", i), -1);
        const int number = ini::GetInt(file, section, Key("Which", i), -1);
        if (kind >= CategoryDomain && kind <= LastDomainKind && number >= 0 && number <= INT16_MAX)
            domains.push_back(MakeDomain(kind, number, ini::GetText(file, section, Key("Name", i))));
    }
    return domains;
}

void SaveSelectDomains(std::span<const SelectDomainRecord> domains)
{
    const std::string file = SettingsPath();
    const int count = std::min(static_cast<int>(domains.size()), MostDomains);
    const ini::CBatch batch(file);
    ini::SetInt(file, section, "DomainNum", count);
    for (int i = 1; i <= count; ++i) {
        const SelectDomainRecord& domain = domains[i - 1];
        ini::SetInt(file, section, Key("Flag", i), domain.kind);
        ini::SetInt(file, section, Key("Which", i), domain.number);
        ini::SetText(file, section, Key("Name", i), text::Field(domain.owner));
    }
}

std::vector<SelectDomainRecord> GetScreeningDomains()
{
    std::vector<SelectDomainRecord> domains = LoadSelectDomains();
    if (!domains.empty())
        return domains;
    return { MakeDomain(CategoryDomain, CategoryShAShares, "上证Ａ股"), MakeDomain(CategoryDomain, CategorySzAShares, "深证Ａ股") };
}
