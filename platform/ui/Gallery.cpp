#include "platform/ui/Gallery.h"

#include "platform/ui/Controls.h"

void GalleryPanel::Label(int x, int y, std::string_view text, int width) { Add<CStatic>(0, { x, y, x + width, y + 16 }, text); }

void GalleryPanel::Heading(int x, int y, std::string_view text)
{
    static const CFont bold = [] {
        CFont font;
        font.CreateFont(14, 700, "宋体");
        return font;
    }();
    Add<CStatic>(0, { x, y, x + 260, y + 18 }, text).SetFont(&bold);
}

static std::vector<GalleryPage>& Pages()
{
    static std::vector<GalleryPage> pages;
    return pages;
}

void GalleryPage::Register() const
{
    std::vector<GalleryPage>& pages = Pages();
    const auto after = std::find_if(pages.rbegin(), pages.rend(), [this](const GalleryPage& page) { return page.group == group; });
    pages.insert(after == pages.rend() ? pages.end() : after.base(), *this);
}

GalleryPage GalleryPage::Popup(const char* inGroup, const char* called, CSize room, Open how)
{
    GalleryPage page(inGroup, called, room);
    page.open = std::move(how);
    page.Register();
    return page;
}

const std::vector<GalleryPage>& GalleryPage::All() { return Pages(); }
