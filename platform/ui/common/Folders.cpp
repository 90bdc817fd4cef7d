/*
 * Path handling for the dialogs, together with their small icons and the box that creates a
 * folder. Inside the program the separator is a backslash; Exchange turns it into the form the
 * user sees and back. Usable climbs with Parent until it meets an existing folder, and MakeFolder
 * returns a path only after the folder was created.
 */
#include "platform/ui/common/Folders.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/native/ControlParts.h"

namespace folders
{

static std::string Exchange(std::string_view path, char from, char to)
{
    std::string changed(path);
    // Steps by whole characters, so a later byte of a multi-byte character is not mistaken for a
    // separator.
    for (size_t at = 0; at < changed.size(); at += text::CharBytes(changed, at))
        if (changed[at] == from)
            changed[at] = to;
    return changed;
}

std::string Shown(std::string_view path) { return Exchange(path, '\\', '/'); }
std::string FromTyped(std::string_view typed) { return Exchange(text::Trim(typed), '/', '\\'); }

static bool EndsWithSeparator(std::string_view path) { return !path.empty() && path[text::PreviousChar(path, path.size())] == '\\'; }

std::string Join(std::string_view folder, std::string_view name)
{
    // A name that starts at the root or has a drive letter replaces the folder: "\a" joined with
    // "\b" gives "\b".
    if (name.starts_with('\\') || (name.size() > 1 && name[1] == ':'))
        return std::string(name);
    return std::string(folder) + (EndsWithSeparator(folder) ? "" : "\\") + std::string(name);
}

std::string Parent(std::string_view folder)
{
    // Trailing separators go first, or the last part would count as empty: "\home\li\" becomes
    // "\home\li" and then "\home".
    while (folder.size() > 1 && EndsWithSeparator(folder))
        folder.remove_suffix(1);
    const size_t last = text::FindLast(folder, '\\');
    if (folder.size() <= 1 || last == std::string_view::npos)
        return {};
    // The minimum of 1 keeps the root's own separator: "\home" has its last one at 0 and gives
    // "\". The root itself has already returned empty above.
    return std::string(folder.substr(0, std::max<size_t>(last, 1)));
}

std::string Home()
{
    const char* home = std::getenv("HOME");
    return home && *home ? files::FromNativePath(home) : "\\";
}

std::string Usable(std::string_view folder)
{
    std::string path =
        folder.empty() ? Home() : files::FromNativePath(std::filesystem::absolute(files::NativePath(folder)).lexically_normal());
    // Ends because Parent shortens the path each time and finally returns an empty string.
    while (!path.empty() && !files::IsFolder(path))
        path = Parent(path);
    return path.empty() ? Home() : path;
}

const CImageList& Signs()
{
    // Drawn once, at the first call. The order of the loop fixes the image numbers that callers
    // pass to the tree.
    static const CImageList signs = [] {
        CImageList made;
        made.Create(16, 16);
        // Stands for transparent in Add, so no drawn part may use this colour.
        const COLORREF clear = RGB(255, 0, 255);
        for (const bool isFolder : { true, false }) {
            CBitmap bitmap;
            bitmap.CreateCompatibleBitmap(nullptr, 16, 16);
            QImage& image = bitmap.GetSurface()->image;
            image.fill(ToQt(clear));
            QPainter painter(&image);
            // Lets the shapes be given in units of a 16 by 16 icon whatever the real pixel size of
            // the surface.
            painter.scale(bitmap.GetSurface()->ratio, bitmap.GetSurface()->ratio);
            if (isFolder) {
                painter.fillRect(1, 3, 6, 2, QColor(0xC8, 0x92, 0x30));
                painter.fillRect(1, 5, 14, 9, QColor(0xE0, 0xAC, 0x48));
                painter.fillRect(1, 5, 14, 1, QColor(0xC8, 0x92, 0x30));
            } else {
                painter.fillRect(3, 1, 10, 14, QColor(0x8A, 0x97, 0xA6));
                painter.fillRect(4, 2, 8, 12, QColor(0xE8, 0xED, 0xF2));
                for (int y = 5; y < 12; y += 2)
                    painter.fillRect(5, y, 6, 1, QColor(0x8A, 0x97, 0xA6));
            }
            // Painting has to be finished before Add takes the picture; the painter itself lives
            // until the end of the block.
            painter.end();
            made.Add(&bitmap, clear);
        }
        return made;
    }();
    return signs;
}

namespace
{

class CNewFolderDialog : public CDialog
{
public:
    CNewFolderDialog(CWnd* parent, std::string_view inside) : CDialog(61006, parent), m_inside(inside) {}
    std::string made;

    void OnOK() override
    {
        const std::string name(text::Trim(GetDlgItemText(101)));
        const std::string path = files::SafePath(m_inside, name);
        // SafePath answers a name it refuses with an empty path. Each failing branch only shows a
        // message, so the box stays open for another try.
        if (path.empty())
            MessageBox("名称不能为空, 也不能含有 \\ / : 等符号。", "新建文件夹", MB_ICONWARNING);
        else if (files::Exists(path))
            MessageBox("\"" + name + "\" 已经存在。", "新建文件夹", MB_ICONWARNING);
        else if (!files::CreateFolder(path))
            MessageBox("不能建立文件夹 \"" + name + "\"。\n" + files::LastErrorText(), "新建文件夹", MB_ICONERROR);
        else {
            made = path;
            EndDialog(IDOK);
        }
    }

private:
    std::string m_inside;
};

} // namespace

std::string MakeFolder(CWnd* parent, std::string_view inside)
{
    CNewFolderDialog dialog(parent, inside);
    // The result is not needed: made is filled on success only and stays empty after a cancel.
    dialog.DoModal();
    return dialog.made;
}

} // namespace folders
