/*
 * Reads the layout files of the system and the user folder into g_layouts and keeps the numbers of
 * the custom ones unique. ReloadLayoutList rebuilds the list from nothing: it reads both folders,
 * takes numbers away from newcomers that clash with known files, then gives free numbers to those
 * without one and writes them back. The searches and counts work on that list in memory, while
 * WriteLayoutInfo and FindPlaceForLayout go to the files and leave the list as it is. A position
 * in g_layouts therefore holds only until the next reload.
 */
#include "data/layouts/LayoutList.h"

#include "data/layouts/LayoutFile.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/SettingsFile.h"
#include "data/store/settings/SettingsTable.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/IniDocument.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <utility>

std::vector<ScreenLayoutRecord> g_layouts;

namespace
{

// Longest display name, applied alike on reading, on writing and to a name from outside, so that
// comparisons see the same cut text.
constexpr size_t nameSize = 49;

std::string g_known; // the user's files when the list was last read: "/a/b/"
// The setting must have been loaded before ReloadLayoutList runs, or else all custom files count
// as new.
const bool isKept = AddSettings({ { "KnownLayouts", &g_known } });

// Looks at custom layouts only; a system layout may carry the same number without blocking it.
bool IsNumberUsed(int number)
{
    return std::ranges::any_of(g_layouts,
        [number](const ScreenLayoutRecord& layout) { return layout.kind == ScreenLayoutRecord::Custom && layout.number == number; });
}

bool WriteLayoutCmdNum(const std::string& path, int number) { return ini::SetInt(path, LayoutSection, "CmdNum", number); }

// Gives the index in all of g_layouts, not the position within the kind, or -1. The member pointer
// lets one search serve both names.
int FindLayout(std::string ScreenLayoutRecord::*field, std::string_view wanted, int kind)
{
    const auto found = std::ranges::find_if(
        g_layouts, [&](const ScreenLayoutRecord& layout) { return layout.kind == kind && text::EqualNoCase(layout.*field, wanted); });
    return found == g_layouts.end() ? -1 : static_cast<int>(found - g_layouts.begin());
}

void ReadFolder(int kind)
{
    const std::string folder = GetLayoutFolder(kind);
    std::vector<files::Entry> entries = files::Find(folder + "*.sp");
    // More files than numbers could not each have one: of 120 custom files the first 99 found are
    // listed. System layouts have no such limit.
    if (kind == ScreenLayoutRecord::Custom && entries.size() > MostCustomLayouts)
        entries.resize(MostCustomLayouts);
    for (const files::Entry& entry : entries) {
        const std::string path = folder + entry.name;
        ScreenLayoutRecord layout { .shortName = entry.name.substr(0, entry.name.size() - 3), .kind = kind };
        layout.displayName = text::Cut(ini::GetText(path, LayoutSection, "Name"), nameSize);
        if (layout.displayName.empty())
            layout.displayName = text::Cut(layout.shortName, nameSize);
        layout.number = ini::GetInt(path, LayoutSection, "CmdNum");
        // A file without this entry shows its tab.
        layout.showsTab = ini::GetInt(path, LayoutSection, "ShowShortCut", 1) != 0;
        layout.leavesForInstrument = ini::GetInt(path, LayoutSection, "KeyGuyToExtern") != 0;
        // Besides dropping useless values, this keeps the number within the array that
        // LeaveNumbersToKnownFiles indexes with it.
        if (layout.number < 1 || layout.number > MostCustomLayouts)
            layout.number = 0;
        g_layouts.push_back(layout);
    }
}

// A file that somebody has copied here brings the number of its original, or that of another one.
void LeaveNumbersToKnownFiles()
{
    // Indexed by number, 1 to 99. Slot 0 takes the layouts without a number, for which setting 0
    // again changes nothing.
    bool isUsed[MostCustomLayouts + 1] = {};
    std::string all = "/";
    // Known files claim their numbers first. If the known "a" and the new "b" both say 5, "a"
    // keeps it and "b" drops to 0, even when "b" comes first in the list.
    for (const bool isKnown : { true, false }) {
        for (ScreenLayoutRecord& layout : g_layouts) {
            // The slashes on both sides make whole names match: "/ab/" is not found in "/cab/".
            if (layout.kind != ScreenLayoutRecord::Custom || (g_known.find("/" + layout.shortName + "/") != g_known.npos) != isKnown)
                continue;
            if (std::exchange(isUsed[layout.number], true))
                layout.number = 0;
            all += layout.shortName + "/";
        }
    }
    g_known = all;
}

} // namespace

std::string GetLayoutFolder(int kind) { return kind == ScreenLayoutRecord::System ? g_strHomePath + "funcs\\" : g_strUserPath + "pad\\"; }

std::string GetNewLayoutPath() { return GetLayoutFolder(ScreenLayoutRecord::Custom) + "tmp.spo"; }

std::string ScreenLayoutRecord::Path() const { return GetLayoutFolder(kind) + shortName + ".sp"; }

std::string ScreenLayoutRecord::Shortcut() const { return number ? "." + FormatLayoutNumber(number) : std::string(); }

void ReloadLayoutList()
{
    g_layouts.clear();
    ReadFolder(ScreenLayoutRecord::System);
    ReadFolder(ScreenLayoutRecord::Custom);
    LeaveNumbersToKnownFiles();
    // Free numbers are given out only after all clashes are settled; earlier, a newcomer could
    // take a number that a later file rightly holds.
    for (ScreenLayoutRecord& layout : g_layouts) {
        if (layout.kind != ScreenLayoutRecord::Custom || layout.number)
            continue;
        if (const int number = GetFreeLayoutNumber()) {
            layout.number = number;
            // Written to the file as well, so that the next reload finds the same number there.
            WriteLayoutCmdNum(layout.Path(), number);
        }
    }
}

int FindLayoutByName(std::string_view displayName, int kind) { return FindLayout(&ScreenLayoutRecord::displayName, displayName, kind); }
int FindLayoutByFile(std::string_view shortName, int kind) { return FindLayout(&ScreenLayoutRecord::shortName, shortName, kind); }

int CountLayouts(int kind) { return static_cast<int>(std::ranges::count(g_layouts, kind, &ScreenLayoutRecord::kind)); }

bool WriteLayoutInfo(const ScreenLayoutRecord& layout)
{
    const std::string path = layout.Path();
    // The single results below are not looked at; success is what Commit reports for the batch.
    ini::CBatch batch(path);
    ini::SetText(path, LayoutSection, "Name", ini::Quoted(text::Cut(layout.displayName, nameSize)));
    WriteLayoutCmdNum(path, layout.number);
    ini::SetInt(path, LayoutSection, "KeyGuyToExtern", layout.leavesForInstrument);
    return batch.Commit();
}

// A custom layout with the same display name is returned as listed, with its file and number.
// Otherwise the record is new, custom and still without a number.
ScreenLayoutRecord FindPlaceForLayout(const std::string& shortName, std::string_view displayName)
{
    ScreenLayoutRecord layout { .shortName = shortName };
    layout.displayName = text::Cut(displayName.empty() ? shortName : displayName, nameSize);
    if (const int own = FindLayoutByName(layout.displayName, layout.kind); own >= 0)
        return g_layouts[own];
    // Asks the disk and not the list, which may leave out files beyond the limit. If "abc" is
    // taken, "abc2" is tried, then "abc3".
    for (int count = 2; files::Exists(layout.Path()); ++count) // other names have the same initials
        layout.shortName = shortName + std::to_string(count);
    return layout;
}

// Takes the lowest gap: with 1, 2 and 4 in use it gives 3.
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
