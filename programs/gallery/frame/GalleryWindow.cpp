/*
 * Shows a tree of grouped pages and, beside it, the page chosen there. A selection arrives as a
 * notification, which takes the page's address from the item and makes the page window anew; a
 * change of scheme ends on the same path once the new colours are set. A page that opens something
 * by itself gets a button instead of a window. Pages are only pointed to, never owned, so they
 * have to outlive the windows.
 */
#include "programs/gallery/frame/GalleryWindow.h"

#include "data/controls/ColorScheme.h"

namespace
{

// DarkId and LightId must stay neighbours, as one command range serves both.
enum { NamesId = 100, DarkId, LightId, OpenId };
constexpr int NamesWidth = 220, Margin = 16, BarHeight = 48;

} // namespace

BEGIN_MESSAGE_MAP(CPageWindow, CWnd)
    ON_WM_PAINT()
END_MESSAGE_MAP()

void CPageWindow::Show(const GalleryPage& page)
{
    m_page = &page;
    if (page.fill)
        page.fill(*this);
    Invalidate();
}

void CPageWindow::OnPaint()
{
    CPaintDC dc(this);
    CMemDC memory(&dc, GetClientRect());
    const bool isDrawn = m_page && m_page->paint;
    memory.FillSolidRect(GetClientRect(), isDrawn ? GetTheme().window : GetTheme().panel);
    if (!isDrawn)
        return;
    memory.SetBkMode(TRANSPARENT);
    memory.SetTextColor(GetTheme().text);
    m_page->paint(memory, GetClientRect());
}

BEGIN_MESSAGE_MAP(CGalleryWindow, CWnd)
    ON_WM_SIZE()
    ON_WM_PAINT()
    ON_NOTIFY(TVN_SELCHANGED, NamesId, OnChoose)
    ON_COMMAND_RANGE(DarkId, LightId, OnScheme)
    ON_COMMAND(OpenId, OnOpen)
END_MESSAGE_MAP()

CGalleryWindow::CGalleryWindow()
{
    Create("Gallery", "图库", WS_OVERLAPPED | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME, { 60, 40, 1380, 860 }, nullptr, 0);
    m_names.Create(WS_VISIBLE | TVS_HASBUTTONS | TVS_SHOWSELALWAYS, { 0, 0, NamesWidth, GetClientRect().bottom }, this, NamesId);
    const int left = NamesWidth + Margin;
    m_dark.Create("深色", WS_VISIBLE | BS_AUTORADIOBUTTON | BS_PUSHLIKE, { left, 12, left + 64, 36 }, this, DarkId);
    m_light.Create("浅色", WS_VISIBLE | BS_AUTORADIOBUTTON | BS_PUSHLIKE, { left + 64, 12, left + 128, 36 }, this, LightId);
    m_open.Create("打开", 0, { left, BarHeight + 8, left + 86, BarHeight + 32 }, this, OpenId);
    (GetTheme().isDark ? m_dark : m_light).SetCheck(1);

    HTREEITEM group = nullptr;
    HTREEITEM first = nullptr;
    for (const GalleryPage& page : GalleryPage::All()) {
        // Only the latest group is compared, so pages of one group must follow each other in the
        // list, or the group appears twice.
        if (!group || m_names.GetItemText(group) != page.group) {
            group = m_names.InsertItem(page.group);
            m_names.SetItemState(group, TVIS_BOLD, TVIS_BOLD);
        }
        const HTREEITEM item = m_names.InsertItem(page.name, group);
        m_names.SetItemData(item, reinterpret_cast<std::uintptr_t>(&page));
        // A group can't be expanded before it has a child, hence here and not where it is
        // inserted.
        m_names.Expand(group, TVE_EXPAND);
        first = first ? first : item;
    }
    // Selecting sends TVN_SELCHANGED, and that shows the first page.
    m_names.SelectItem(first);
    ShowWindow(SW_SHOW);
}

void CGalleryWindow::OnChoose(NMHDR*, LRESULT*)
{
    const HTREEITEM item = m_names.GetSelectedItem();
    m_chosen = item ? reinterpret_cast<const GalleryPage*>(m_names.GetItemData(item)) : nullptr;
    ShowChosen();
}

void CGalleryWindow::ShowChosen()
{
    // The old window goes first, also when no new one follows.
    m_page.reset();
    m_open.ShowWindow(m_chosen && m_chosen->open ? SW_SHOW : SW_HIDE);
    if (!m_chosen || m_chosen->open)
        return;
    m_page = std::make_unique<CPageWindow>();
    m_page->Create("Gallery", "", WS_CHILD | WS_VISIBLE, { { NamesWidth + Margin, BarHeight }, m_chosen->size }, this, 0);
    m_page->Show(*m_chosen);
}

// Pages choose some colours while they are filled: they are made anew.
void CGalleryWindow::OnScheme(int id)
{
    UseColorScheme(BuiltInSchemes[id == DarkId ? 0 : 1]);
    ShowChosen();
}

void CGalleryWindow::OnOpen()
{
    if (m_chosen && m_chosen->open)
        m_chosen->open(*this);
}

void CGalleryWindow::OnSize(unsigned, int, int height)
{
    // The first WM_SIZE can come while the constructor is still creating the frame, before there
    // is a tree.
    if (m_names.m_hWnd)
        m_names.MoveWindow({ 0, 0, NamesWidth, height });
}

void CGalleryWindow::OnPaint()
{
    CPaintDC dc(this);
    dc.FillSolidRect(dc.m_rcPaint, GetTheme().bar);
}
