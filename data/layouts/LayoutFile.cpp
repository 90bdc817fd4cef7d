#include "data/layouts/LayoutFile.h"

#include "data/layouts/UnitStyles.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/IniDocument.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

constexpr int UsualStepCount = 3;
constexpr double UsualRatio = 50;
constexpr int LargestFixedSize = 8000;
constexpr std::uint64_t LargestFile = 1 << 20;

std::string GroupKey(int group) { return text::Format("GPSetCode_Code%d", group + 1); }

float ReadRatio(const CStepKeys& keys)
{
    const double ratio = keys.Has("SplitRatio") ? text::ToDouble(keys.GetText("SplitRatio")) : UsualRatio;
    return static_cast<float>(ratio >= 0 && ratio <= 100 ? ratio : UsualRatio);
}

LayoutFileStep ReadStep(const std::string& path, int number)
{
    LayoutFileStep step;
    CStepKeys& keys = step.keys;
    for (const ini::Entry& entry : ini::Entries(path, GetStepName(number)))
        keys.SetText(entry.key, entry.value);

    const int which = keys.GetInt("SplitWhich", -1);
    step.SplitWhich = which >= 0 && which < number ? which : number - 1;
    const int direction = keys.GetInt("HowToSplit", SideBySide);
    step.HowToSplit = direction == Stacked || direction == NotSplit ? direction : SideBySide;
    step.SplitRatio = ReadRatio(keys);
    const int groupFromOne = keys.GetInt("ShowGpNo", 1);
    step.Group = groupFromOne > Csi300Group && groupFromOne <= UserGroupCount ? groupFromOne - 1 : FirstUserGroup;
    step.Locked = keys.GetInt("IsLocked") != 0;
    const auto fixed = [&keys](const char* key) { return std::clamp(keys.GetInt(key), 0, LargestFixedSize); };
    step.Fixed = { fixed("Fixed_Width"), fixed("Fixed_Height") };

    if (const int group = GetGroupOfChartStyle(keys.GetType(), keys.GetStyle()); group != FirstUserGroup) {
        step.Group = group;
        step.Locked = step.Locked || !IsUserGroup(group);
    }
    return step;
}

void WriteStep(const std::string& path, int number, const LayoutFileStep& step)
{
    CStepKeys keys;
    keys.SetInt("SplitWhich", step.SplitWhich);
    keys.SetText("UnitType", step.keys.GetText("UnitType"));
    keys.SetText("UnitStyle", step.keys.GetText("UnitStyle"));
    keys.SetInt("HowToSplit", step.HowToSplit);
    keys.SetInt("SplitRatio", static_cast<int>(step.SplitRatio));
    keys.SetInt("ShowGpNo", step.Group + 1);
    keys.SetInt("IsLocked", step.Locked);
    keys.SetInt("Fixed_Width", step.Fixed.cx);
    keys.SetInt("Fixed_Height", step.Fixed.cy);
    for (const auto& [key, value] : step.keys.GetEntries()) {
        if (!keys.Has(key))
            keys.SetText(key, value);
    }

    const std::string section = GetStepName(number);
    for (const ini::Entry& entry : ini::Entries(path, section)) {
        if (!keys.Has(entry.key)) // of the unit that this step made before
            ini::DeleteKey(path, section, entry.key);
    }
    for (const auto& [key, value] : keys.GetEntries())
        ini::SetText(path, section, key, ini::Quoted(value));
}

} // namespace

const CStepKeys::Entry* CStepKeys::Find(std::string_view key) const
{
    const auto found = std::ranges::find_if(m_entries, [key](const Entry& entry) { return text::EqualNoCase(entry.first, key); });
    return found == m_entries.end() ? nullptr : &*found;
}

std::string CStepKeys::GetText(std::string_view key) const { return Has(key) ? Find(key)->second : std::string(); }

int CStepKeys::GetInt(std::string_view key, int missing) const { return Has(key) ? text::ToInt(GetText(key)) : missing; }

void CStepKeys::SetText(std::string_view key, std::string_view value)
{
    if (const Entry* known = Find(key))
        m_entries[static_cast<size_t>(known - m_entries.data())].second = value;
    else
        m_entries.emplace_back(key, value);
}

int CStepKeys::GetType() const { return FindUnitType(GetText("UnitType")); }

int CStepKeys::GetStyle() const
{
    constexpr int stylesOfType = 100;
    const int type = GetType();
    return FindUnitStyle(GetText("UnitStyle")).value_or(type > 0 ? type * stylesOfType + 1 : BlankUnit);
}

void CStepKeys::SetTypeAndStyle(int type, int style)
{
    SetText("UnitType", GetUnitTypeName(type));
    SetText("UnitStyle", GetUnitStyleName(style));
}

std::string GetStepName(int step) { return text::Format("STEP%d", step); }

std::optional<LayoutContent> ReadLayoutFile(const std::string& path)
{
    if (!files::Read(path, LargestFile))
        return std::nullopt;
    LayoutContent content;
    for (int group = 0; group < UserGroupCount; ++group)
        content.groups[group] = ini::GetText(path, LayoutSection, GroupKey(group));
    const int count = std::clamp(ini::GetInt(path, LayoutSection, "UnitNum", UsualStepCount), 1, UnitSlotCount + 1);
    for (int step = 0; step < count; ++step)
        content.steps.push_back(ReadStep(path, step));
    return content;
}

bool WriteLayoutFile(const std::string& path, const LayoutContent& content)
{
    ini::CBatch batch(path);
    for (int group = 0; group < UserGroupCount; ++group) {
        if (!content.groups[group].empty())
            ini::SetText(path, LayoutSection, GroupKey(group), content.groups[group]);
    }
    ini::SetInt(path, LayoutSection, "UnitNum", static_cast<int>(content.steps.size()));
    for (int step = 0; step < std::ssize(content.steps); ++step)
        WriteStep(path, step, content.steps[step]);
    return batch.Commit();
}
