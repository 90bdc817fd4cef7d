#include "data/store/reference/ConfigTables.h"

#include "data/store/settings/GlobalState.h"
#include "data/store/NumberText.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cmath>

std::unique_ptr<CConfigTables> g_configTables;

constexpr const char* IndustrySections[] = { "ZJHHY", "QZVNHY", "SWHY" };
constexpr std::string_view FundClasses[] = { "FUND_LB", "FUND_TZLB", "FUND_TZStyle", "FUND_Company" };

static bool BeginsNoCase(std::string_view text, std::string_view with)
{
    return text.size() >= with.size() && text::EqualNoCase(text.substr(0, with.size()), with);
}

// Industries

void CConfigTables::LoadClassifications()
{
    CFile file(g_strHomePath + "incon.dat", CFile::modeRead | CFile::typeText);
    if (!file.IsOpen())
        return;
    for (auto& list : m_lists)
        list.clear();
    m_byNumber.clear();

    int section = -1;
    for (std::string line; file.ReadString(line);) {
        if (line.starts_with('#')) {
            // "QZVNHY" begins none of the others, so the first that fits is the one.
            const std::string_view name = std::string_view(line).substr(1);
            const auto found = std::find_if(
                std::begin(IndustrySections), std::end(IndustrySections), [name](const char* each) { return BeginsNoCase(name, each); });
            section = found == std::end(IndustrySections) ? -1 : static_cast<int>(found - IndustrySections);
        } else if (section >= 0) {
            AddClassLine(section, text::Trim(GetSubField(line, '|', 1)), text::Trim(GetSubField(line, '|', 2)));
        }
    }
    LoadCodeIndustries();
    LoadIndexFiles();
}

void CConfigTables::AddEntry(int list, ClassEntry entry)
{
    entry.position = static_cast<std::int32_t>(m_lists[list].size());
    m_lists[list].push_back(entry);
    if (list == ClassListZjhhy)
        m_byNumber[entry.number] = entry;
}

void CConfigTables::AddClassLine(int section, std::string_view code, std::string_view name)
{
    ClassEntry entry;
    text::SetField(entry.code, code);
    text::SetField(entry.name, name);
    const size_t length = code.size();
    if (section == 0) {
        if (code.empty())
            return;
        // A letter in front counts from 10.
        entry.number = text::ToInt(std::to_string(static_cast<unsigned char>(code[0]) - 55) + std::string(code.substr(1)));
        if (entry.number <= 0)
            return;
        entry.flag = length == 3 || code[0] == 'M';
        const int levels[] = { 0, code == "C" ? 0 : 1, 1, 2, 0, 3 };
        entry.level = static_cast<std::uint8_t>(length < std::size(levels) ? levels[length] : 0);
        return AddEntry(ClassListZjhhy, entry);
    }
    if (section == 1) {
        if (length != 3 && length != 5 && length != 7)
            return;
        entry.level = static_cast<std::uint8_t>((length - 1) / 2);
        entry.flag = entry.level == 2;
        if (entry.level == 2)
            AddEntry(ClassListQzvnhyLevel2, entry);
        return AddEntry(ClassListQzvnhy, entry);
    }
    if (code.empty())
        return;
    const std::string_view rest = code.substr(std::min<size_t>(2, length));
    entry.level = rest == "0000" ? 1 : rest.ends_with("00") && rest.size() == 4 ? 2 : 3;
    entry.flag = entry.level == 2;
    if (entry.level == 2)
        AddEntry(ClassListSwhyLevel2, entry);
    AddEntry(ClassListSwhy, entry);
}

// "1|600000|T1001|480100": the industries of each code.
void CConfigTables::LoadCodeIndustries()
{
    CFile file(g_strUserPath + "hq_cache\\qzvhy.cfg", CFile::modeRead | CFile::typeText);
    for (std::string line; file.IsOpen() && file.ReadString(line);) {
        std::vector<std::string_view> fields = text::Split(line, '|');
        fields.resize(4);
        const CodeRecord* record = g_stockTable->FindCodeRecord(fields[1], text::ToInt(fields[0]));
        CodeExtraRecord* extra = record ? g_stockTable->GetCodeExtra(record->market, record->index) : nullptr;
        if (!extra)
            continue;
        text::SetField(extra->industryCode, text::Trim(fields[2]));
        text::SetField(extra->secondClassCode, text::Trim(fields[3]));
    }
}

int CConfigTables::GetCount(int list) const { return list >= 0 && list < ClassListCount ? static_cast<int>(m_lists[list].size()) : 0; }

const ClassEntry* CConfigTables::GetEntry(int list, int position) const
{
    return position >= 0 && position < GetCount(list) ? &m_lists[list][position] : nullptr;
}

int CConfigTables::GetEntryLevel(int list, int position) const
{
    const ClassEntry* entry = GetEntry(list, position);
    return entry ? entry->level : 0;
}

int CConfigTables::GetEntryFlag(int list, int position) const
{
    const ClassEntry* entry = GetEntry(list, position);
    return entry ? entry->flag : 0;
}

std::string CConfigTables::GetName(int list, int position) const
{
    const ClassEntry* entry = GetEntry(list, position);
    return entry ? entry->name : "空";
}

std::string CConfigTables::GetEntryCode(int list, int position) const
{
    const ClassEntry* entry = list == ClassListZjhhy ? nullptr : GetEntry(list, position);
    return entry ? entry->code : "";
}

// How many digits of an industry's code stand also at the beginning of all codes below it.
static size_t SignificantLength(std::string_view code)
{
    if (code.size() == 6 && code.ends_with("0000"))
        return 2;
    return code.size() == 6 && code.ends_with("00") ? 4 : 6;
}

bool CConfigTables::MatchEntryCode(int list, std::string_view code, int position) const
{
    const ClassEntry* entry = GetEntry(list, position);
    if (!entry)
        return false;
    std::string_view wanted = text::Field(entry->code);
    if (list == ClassListSwhyLevel2)
        wanted = wanted.substr(0, 4);
    else if (list == ClassListSwhy)
        wanted = wanted.substr(0, SignificantLength(wanted));
    return code.starts_with(wanted);
}

static int FindCode(const std::vector<ClassEntry>& list, std::string_view code)
{
    const auto found =
        std::find_if(list.begin(), list.end(), [code](const ClassEntry& entry) { return text::EqualNoCase(entry.code, code); });
    return found == list.end() ? -1 : static_cast<int>(found - list.begin());
}

int CConfigTables::FindQzvnhyIndex(std::string_view code) const { return FindCode(m_lists[ClassListQzvnhy], code); }
int CConfigTables::FindSwhyIndex(std::string_view code) const { return FindCode(m_lists[ClassListSwhy], code); }

std::string CConfigTables::GetQzvnhyName(std::string_view code) const
{
    const ClassEntry* entry = GetEntry(ClassListQzvnhy, FindQzvnhyIndex(code));
    return entry ? entry->name : "";
}

std::string CConfigTables::GetSwhyName(std::string_view code) const
{
    const ClassEntry* entry = GetEntry(ClassListSwhy, FindSwhyIndex(code));
    return entry ? entry->name : "";
}

static int CountLevel(const std::vector<ClassEntry>& list, int level, std::string_view prefix)
{
    return static_cast<int>(std::count_if(
        list.begin(), list.end(), [&](const ClassEntry& entry) { return entry.level == level && BeginsNoCase(entry.code, prefix); }));
}

int CConfigTables::CountSwhyLevel2(std::string_view prefix) const { return CountLevel(m_lists[ClassListSwhy], 2, prefix.substr(0, 2)); }
int CConfigTables::CountSwhyLevel3(std::string_view prefix) const { return CountLevel(m_lists[ClassListSwhy], 3, prefix.substr(0, 4)); }

// An industry number as its digits: 122701 and 1227 name the same entry, 1227.
static std::string DigitsOf(float number) { return std::to_string(static_cast<std::int64_t>(std::clamp(number, -1e9f, 1e9f) + 0.5f)); }

int CConfigTables::FindZjhhyIndex(float number) const
{
    const auto found = m_byNumber.find(text::ToInt(DigitsOf(number).substr(0, 4)));
    return found != m_byNumber.end() && found->first > 0 ? found->second.position : -1;
}

const ClassEntry* CConfigTables::FindZjhhyEntry(float number) const { return GetEntry(ClassListZjhhy, FindZjhhyIndex(number)); }

bool CConfigTables::IsZjhhyPrefix(float number, int position) const
{
    const ClassEntry* entry = GetEntry(ClassListZjhhy, position);
    return entry && DigitsOf(number).starts_with(std::to_string(entry->number));
}

// Funds

void CConfigTables::LoadFundClasses()
{
    m_fundClasses.clear();
    CFile file(g_strHomePath + "incon.dat", CFile::modeRead | CFile::typeText);
    int current = -1;
    for (std::string line; file.IsOpen() && file.ReadString(line);) {
        if (line.starts_with("##")) {
            current = -1;
        } else if (current >= 0) {
            m_fundClasses[{ current, std::string(text::Cut(GetSubField(line, '|', 1), 49)) }] =
                text::Cut(text::Trim(GetSubField(line, '|', 2)), 49);
        } else if (line.starts_with('#')) {
            const std::string_view name = text::Trim(std::string_view(line).substr(1));
            const auto found = std::find_if(
                std::begin(FundClasses), std::end(FundClasses), [name](std::string_view each) { return BeginsNoCase(name, each); });
            current = found == std::end(FundClasses) ? -1 : static_cast<int>(found - FundClasses);
        }
    }
}

bool CConfigTables::GetFundClassText(std::string_view className, std::string_view code, std::string& name) const
{
    const auto known = std::find_if(
        std::begin(FundClasses), std::end(FundClasses), [className](std::string_view each) { return BeginsNoCase(className, each); });
    if (known == std::end(FundClasses))
        return false;
    const auto found = m_fundClasses.find({ static_cast<int>(known - FundClasses), std::string(code) });
    if (found == m_fundClasses.end())
        return false;
    name = found->second;
    return true;
}

static const bool s_isRegistered = CStockTable::AddLoadStep(CStockTable::LoadStage::ExtendedMarkets, 20, [](CStockTable&) {
    if (g_configTables)
        g_configTables->LoadFundClasses();
});
