/*
 * Reads from the settings which levels may run which function, and answers from the map that this
 * fills. The loader is also registered as a SettingsFile, and clears the map first, so that a
 * repeated load leaves no old entries. A function without an entry is open to everybody.
 */
#include "data/frame/FunctionRights.h"

#include "data/store/settings/GlobalState.h"
#include "data/store/settings/SettingsFile.h"
#include "data/store/ShellServices.h"
#include "data/store/StoreFiles.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"

#include <map>

namespace
{

std::map<std::string, std::string, std::less<>> g_rights;

constexpr size_t nameSize = 10;
constexpr size_t levelsSize = 100;

} // namespace

void LoadFunctionRights()
{
    g_rights.clear();
    const std::string file = FindInfoSettings().path;
    // The numbers must run on from 1: without func_right3, func_right4 is not read.
    for (int i = 1; ini::Has(file, "right", text::Format("func_right%d", i)); ++i) {
        const std::string entry = ini::GetText(file, "right", text::Format("func_right%d", i));
        const size_t bar = text::Find(entry, '|');
        // An entry without a bar is skipped and doesn't end the loop.
        if (bar == std::string::npos)
            continue;
        std::string levels(text::Cut(std::string_view(entry).substr(bar + 1), levelsSize));
        // "trade|1,3" is kept as "trade" with "1,3,". An empty list stays empty and then fits no
        // level.
        if (!levels.empty() && levels.back() != ',')
            levels += ',';
        g_rights[std::string(text::Cut(std::string_view(entry).substr(0, bar), nameSize))] = levels;
    }
}

const std::string* FindFunctionRight(std::string_view function)
{
    const auto found = g_rights.find(function);
    return found == g_rights.end() ? nullptr : &found->second;
}

bool IsNumberInCommaList(std::string_view list, int number)
{
    // The search below needs a comma on both sides, so that 3 isn't found in ",13,". The first
    // number has none before it and is compared here.
    const bool isFirst = !list.empty() && text::ToInt(list) == number;
    return isFirst || (std::string(list) + ",").find("," + std::to_string(number) + ",") != std::string::npos;
}

bool HasFunctionRight(std::string_view function, int level)
{
    const std::string* levels = FindFunctionRight(function);
    return !levels || IsNumberInCommaList(*levels, level);
}

bool MayRunFunction(std::string_view function, int level)
{
    if (HasFunctionRight(function, level))
        return true;
    ShowMessageBox(0, "您的权限不够,请联系客服!", MB_ICONWARNING);
    return false;
}

static const SettingsFile rightsFile(LoadFunctionRights);
