#include "data/layouts/LayoutList.h"

#include "data/store/settings/GlobalState.h"
#include "data/store/settings/SettingsFile.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"

#include <algorithm>

std::vector<ScreenLayoutRecord> g_layouts;

namespace
{

constexpr const char* section = "DEAFULTGP"; // as it stands in all files
constexpr size_t nameSize = 49;

bool IsNumberUsed(int number)
{
    return std::ranges::any_of(g_layouts,
        [number](const ScreenLayoutRecord& layout) { return layout.kind == ScreenLayoutRecord::Custom && layout.number == number; });
}

void ReadFolder(const std::string& folder, int kind)
{
    std::vector<files::Entry> entries = files::Find(folder + "*.sp");
    if (kind == ScreenLayoutRecord::Custom && entries.size() > MostCustomLayouts)
        entries.resize(MostCustomLayouts);
    for (const files::Entry& entry : entries) {
        const std::string path = folder + entry.name;
        ScreenLayoutRecord layout { .shortName = entry.name.substr(0, entry.name.size() - 3), .kind = kind };
        layout.displayName = text::Cut(ini::GetText(path, section, "Name", layout.shortName), nameSize);
        layout.number = ini::GetInt(path, section, "CmdNum");
        layout.showsTab = ini::GetInt(path, section, "ShowShortCut", 1) != 0;
        layout.leavesForInstrument = ini::GetInt(path, section, "KeyGuyToExtern") != 0;
        if (layout.number < 1 || layout.number > MostCustomLayouts || (kind == ScreenLayoutRecord::Custom && IsNumberUsed(layout.number)))
            layout.number = 0; // a copied file brings the number of its original
        g_layouts.push_back(layout);
    }
}

} // namespace

std::string ScreenLayoutRecord::Path() const
{
    return (kind == System ? g_strHomePath + "funcs\\" : g_strUserPath + "pad\\") + shortName + ".sp";
}

std::string ScreenLayoutRecord::Shortcut() const { return number ? "." + FormatLayoutNumber(number) : std::string(); }

void ReloadLayoutList()
{
    g_layouts.clear();
    ReadFolder(g_strHomePath + "funcs\\", ScreenLayoutRecord::System);
    ReadFolder(g_strUserPath + "pad\\", ScreenLayoutRecord::Custom);
    for (ScreenLayoutRecord& layout : g_layouts) {
        if (layout.kind != ScreenLayoutRecord::Custom || layout.number)
            continue;
        if (const int number = GetFreeLayoutNumber()) {
            layout.number = number;
            WriteLayoutCmdNum(layout.Path(), number);
        }
    }
}

int FindLayoutByName(std::string_view displayName, int kind)
{
    for (size_t i = 0; i < g_layouts.size(); ++i) {
        if (g_layouts[i].kind == kind && text::EqualNoCase(g_layouts[i].displayName, displayName))
            return static_cast<int>(i);
    }
    return -1;
}

bool WriteLayoutName(const std::string& path, std::string_view name)
{
    return ini::SetText(path, section, "Name", text::Cut(name, nameSize));
}

bool WriteLayoutCmdNum(const std::string& path, int number) { return number >= 0 && ini::SetInt(path, section, "CmdNum", number); }

int GetFreeLayoutNumber()
{
    for (int number = 1; number <= MostCustomLayouts; ++number) {
        if (!IsNumberUsed(number))
            return number;
    }
    return 0;
}

std::string FormatLayoutNumber(int number)
{
    return number >= 1 && number <= MostCustomLayouts ? text::Format("%03d", number) : std::string();
}

static const SettingsFile layoutFiles(ReloadLayoutList);
