/*
 * Makes a folder of pages ready for use and writes the scheme's colours into it as a style sheet.
 * PrepareWebPages returns the folder with its closing backslash, so callers can append a file name
 * directly.
 */
#include "data/info/web/PageFiles.h"

#include "data/controls/ColorScheme.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/StoreFiles.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"
#include "platform/ui/Theme.h"

std::string PrepareWebPages()
{
    const std::string shipped = g_strHomePath + "webs\\", folder = userfiles::WritablePath(shipped);
    files::CreateFolder(folder);
    // Where the installation's folder can itself be written, both paths are the same and there is
    // nothing to copy.
    if (folder != shipped)
        CopyDirTree(shipped, folder, false);
    WriteSchemeStyle(folder);
    return folder;
}

bool WriteSchemeStyle(const std::string& folder)
{
    const Theme& theme = GetTheme();
    const std::pair<const char*, COLORREF> colors[] = {
        { "ground", g_scheme[SchemeBackground] }, { "panel", theme.panel }, { "line", theme.line }, { "text", theme.text },
        { "dim", theme.dimText }, { "accent", theme.accent }, { "title", g_scheme[SchemeTitle] }, { "hover", theme.hover },
    };
    std::string style = text::Format(":root { color-scheme: %s;", theme.isDark ? "dark" : "light");
    // A COLORREF keeps red in its lowest byte, so the parts are taken out one by one: 0x0000FF
    // becomes #FF0000.
    for (const auto& [name, color] : colors)
        style += text::Format(" --%s: #%02X%02X%02X;", name, GetRValue(color), GetGValue(color), GetBValue(color));
    style += " }\r\n";
    const std::string file = folder + SchemeStyleFile;
    // An unchanged file is not written again and still counts as success; false means that writing
    // failed.
    return files::Read(file) == style || files::Replace(file, style);
}
