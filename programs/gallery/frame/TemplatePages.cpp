// Pages for what the program has anyway: a dialog or menu template appears here without a line of its own.

#include "programs/gallery/frame/GalleryWindow.h"

#include "platform/ui/Art.h"

namespace
{

constexpr CSize IconField { 66, 58 };
constexpr int IconsInRow = 16;

// Every icon in both sizes, with its number.
void DrawIcons(CDC& dc, const CRect&)
{
    int place = 0;
    for (const int id : Icons::All()) {
        const int x = 16 + place % IconsInRow * IconField.cx, y = 14 + place / IconsInRow * IconField.cy;
        dc.SetTextColor(GetTheme().text);
        dc.DrawIcon(x, y, id, 32);
        dc.DrawIcon(x + 38, y, id, 16);
        dc.SetTextColor(GetTheme().dimText);
        dc.TextOut(x, y + 36, text::Format("%d", id));
        ++place;
    }
}

// The program's other pictures, one below the other.
void DrawPictures(CDC& dc, const CRect&)
{
    int y = 14;
    for (const int id : Pictures::All()) {
        CBitmap bitmap;
        if (!bitmap.LoadBitmap(id))
            continue;
        CDC source;
        source.CreateCompatibleDC(&dc);
        source.SelectObject(&bitmap);
        const CSize size = bitmap.GetSize();
        dc.TextOut(16, y, text::Format("%d", id));
        dc.BitBlt(70, y, size.cx, size.cy, &source, 0, 0, SRCCOPY);
        source.DeleteDC();
        y += std::max(12, size.cy) + 10;
    }
}

} // namespace

void AddTemplatePages()
{
    const int rows = (static_cast<int>(Icons::All().size()) + IconsInRow - 1) / IconsInRow;
    GalleryPage("图片", "图标", { 32 + IconsInRow * IconField.cx, 20 + rows * IconField.cy }, DrawIcons);
    int height = 20;
    for (const int id : Pictures::All())
        height += std::max(12, Pictures::Find(id)->size.cy) + 10;
    if (height > 20)
        GalleryPage("图片", "位图", { 900, height }, DrawPictures);
    for (const int id : templates::DialogIds()) {
        GalleryPage::Popup(
            "对话框", text::Format("%s %d", std::string(templates::DialogFile(id)).c_str(), id).c_str(), { 40, 40 }, [id](CWnd& owner) {
                CDialog dialog(id, &owner);
                dialog.DoModal();
            });
    }
    for (const int id : templates::MenuIds()) {
        GalleryPage::Popup("菜单", text::Format("%d", id).c_str(), { 40, 40 }, [id](CWnd& owner) {
            CMenu menu;
            if (!menu.LoadMenu(id))
                return;
            CPoint at { 0, 0 };
            owner.ClientToScreen(&at);
            // A menu bar shows its first menu, a template of pop-ups its first as well.
            CMenu* first = menu.GetSubMenu(0);
            (first ? *first : menu).TrackPopupMenu(0, at.x, at.y, &owner);
        });
    }
}
