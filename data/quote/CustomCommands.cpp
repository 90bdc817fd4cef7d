/*
 * Load reads the custom commands and, if asked, the network areas, and then installs the filter
 * g_isHostInArea that tells whether a host serves the current area. Lookups give pointers into the
 * two vectors, or null, and these pointers end with the next Load. The current area itself is a
 * global that ReadCurrentArea and ChooseArea keep in step with the user's file.
 */
#include "data/quote/CustomCommands.h"

#include "data/quote/HostProbe.h"
#include "data/quote/SettingsSource.h"
#include "data/store/settings/GlobalState.h"
#include "modules/utilkit/Keys.h"
#include "platform/base/Base.h"

namespace
{

constexpr size_t longestLine = 254;

std::string FieldAt(const std::vector<std::string_view>& fields, size_t at, size_t longest)
{
    return at < fields.size() ? std::string(text::Cut(fields[at], longest)) : std::string();
}

std::string AreaFile() { return g_strUserPath + "userareas.ini"; }

template <typename Item>
const Item* At(const std::vector<Item>& items, int index)
{
    return index >= 0 && index < static_cast<int>(items.size()) ? &items[static_cast<size_t>(index)] : nullptr;
}

template <typename Item, typename Fits>
const Item* FindItem(const std::vector<Item>& items, Fits fits)
{
    const auto found = std::ranges::find_if(items, fits);
    return found == items.end() ? nullptr : &*found;
}

} // namespace

int CCustomCmdList::Load(int loadAreas, int edition)
{
    m_commands.clear();
    const CSettingsSource from(g_strHomePath + "cmddiy.dai", GetQzvIniPassPhrase());
    const bool hasCommands = edition == 1 || edition == 2;
    // At this exit the commands are already gone, while the areas and the host filter remain from
    // the load before.
    if (hasCommands && !from.IsOpen())
        return 0;
    constexpr int mostCommands = 10000;
    const int count = hasCommands ? std::min(from.Number("CMD", "CmdNum"), mostCommands) : 0;
    for (int i = 1; i <= count; ++i) {
        const std::string line = from.Text("CMD", "Cmd" + std::to_string(i), longestLine + 1);
        const auto fields = text::Split(text::Trim(line), '|');
        CustomCommandEntry command { FieldAt(fields, 0, 10), FieldAt(fields, 1, 30), FieldAt(fields, 2, 100), FieldAt(fields, 3, 100),
            FieldAt(fields, 4, 100) };
        // A line whose code is not a number other than 0 is dropped, so an index counts the kept
        // commands and may differ from the number in the file.
        if (text::ToInt(command.code) != 0)
            m_commands.push_back(std::move(command));
    }
    m_areas.clear();
    if (loadAreas)
        LoadAreas();
    // Without areas every host serves everybody, and lists need no filter.
    g_isHostInArea = {};
    // The filter holds this list by its address, so the list must live as long as the filter is in
    // use. The current area is read at each call, so ChooseArea takes effect without another Load.
    if (!m_areas.empty())
        g_isHostInArea = [this](std::string_view areas) { return IsHostInArea(g_currentArea, areas); };
    return 1;
}

void CCustomCmdList::LoadAreas()
{
    CFile file(g_strHomePath + "areas.dat", CFile::modeRead | CFile::typeText);
    if (!file.IsOpen())
        return;
    m_areas.push_back({ 0, "我不知道", "我不知道" });
    for (std::string line; file.ReadString(line);) {
        const auto fields = text::Split(text::Trim(text::Cut(line, longestLine)), '|');
        const auto id = static_cast<std::int16_t>(text::ToInt(fields[0]));
        if (id != 0)
            m_areas.push_back({ id, FieldAt(fields, 1, 20), FieldAt(fields, 2, 200) });
    }
}

const CustomCommandEntry* CCustomCmdList::GetItem(int index) const { return At(m_commands, index); }

const CustomCommandEntry* CCustomCmdList::FindByTarget(std::string_view text) const
{
    return FindItem(m_commands, [&](const CustomCommandEntry& one) { return text::EqualNoCase(one.target, text); });
}

const CustomCommandEntry* CCustomCmdList::FindByFields(std::string_view target, std::string_view text4, std::string_view text5) const
{
    return FindItem(m_commands, [&](const CustomCommandEntry& one) {
        return text::EqualNoCase(one.target, target) && text::EqualNoCase(one.matchText1, text4)
            && text::EqualNoCase(one.matchText2, text5);
    });
}

const NetworkArea* CCustomCmdList::GetArea(int index) const { return At(m_areas, index); }

const NetworkArea* CCustomCmdList::FindArea(int id) const
{
    return FindItem(m_areas, [&](const NetworkArea& area) { return area.id == static_cast<std::int16_t>(id); });
}

int CCustomCmdList::GetAreaIndex(int id) const
{
    const NetworkArea* area = FindArea(id);
    return area ? static_cast<int>(area - m_areas.data()) : 0;
}

// A blank list, or an area that is not above 0 and below the count, lets every host pass.
// Otherwise the number must be listed: area 3 fits "1, 3,5" but not "1,2".
bool CCustomCmdList::IsHostInArea(int area, std::string_view hostAreas) const
{
    if (area <= 0 || area >= GetAreaCount() || text::Trim(hostAreas).empty())
        return true;
    const auto numbers = text::Split(hostAreas, ',');
    return std::ranges::any_of(
        numbers, [&](std::string_view number) { return !text::Trim(number).empty() && text::ToInt(text::Trim(number)) == area; });
}

// Four letters cover both http and https; a shorter target simply does not match.
bool IsWebCommand(const CustomCommandEntry& command) { return text::EqualNoCase(std::string_view(command.target).substr(0, 4), "http"); }

// Where nothing is stored the area becomes -1, with which IsHostInArea accepts all hosts.
void ReadCurrentArea() { g_currentArea = ini::GetInt(AreaFile(), "Other", "CurArea", -1); }

// The choice holds for this run even if it cannot be written; the result tells only about the
// file.
bool ChooseArea(int id)
{
    g_currentArea = id;
    return ini::SetInt(AreaFile(), "Other", "CurArea", id);
}
