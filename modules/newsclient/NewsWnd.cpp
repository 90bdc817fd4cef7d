#include "modules/newsclient/NewsWnd.h"

#include "platform/base/Text.h"

namespace
{

enum Child { TitlesChild = 1, TextChild = 2 };
constexpr int dateWidth = 84, timeWidth = 60;

} // namespace

BEGIN_MESSAGE_MAP(CNewsWnd, CWnd)
    ON_WM_SIZE()
    ON_WM_ERASEBKGND()
    ON_NOTIFY(LVN_ITEMCHANGED, TitlesChild, OnChosen)
END_MESSAGE_MAP()

bool CNewsWnd::Open(std::uint32_t style, const CRect& rect, CWnd* parent)
{
    constexpr std::uint32_t child = WS_CHILD | WS_VISIBLE | WS_TABSTOP;
    if (!Create("NewsWnd", "资讯", style, rect, parent, 0)
        || !m_titles.Create(child | LVS_REPORT | LVS_SINGLESEL | LVS_SHOWSELALWAYS, CRect(), this, TitlesChild)
        || !m_text.Create(child | WS_VSCROLL | ES_MULTILINE | ES_READONLY | ES_AUTOVSCROLL, CRect(), this, TextChild))
        return false;
    m_titles.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    m_titles.InsertColumn(0, "日期", LVCFMT_LEFT, dateWidth);
    m_titles.InsertColumn(1, "时间", LVCFMT_LEFT, timeWidth);
    m_titles.InsertColumn(2, "标题", LVCFMT_LEFT, 300);
    m_text.SetAutoURLDetect();
    OnSize(0, GetClientRect().Width(), GetClientRect().Height());
    return true;
}

void CNewsWnd::Show(std::vector<NewsEntry> entries, int selected)
{
    m_entries = std::move(entries);
    m_shown = -1;
    m_titles.SetRedraw(false);
    m_titles.DeleteAllItems();
    for (const NewsEntry& entry : m_entries) {
        const int item = m_titles.InsertItem(
            m_titles.GetItemCount(), text::Format("%04d-%02d-%02d", entry.date / 10000, entry.date / 100 % 100, entry.date % 100));
        m_titles.SetItemText(item, 1, text::Format("%02d:%02d", entry.time / 10000, entry.time / 100 % 100));
        m_titles.SetItemText(item, 2, entry.title);
    }
    m_titles.SetRedraw(true);
    const int chosen = selected >= 0 && selected < m_titles.GetItemCount() ? selected : 0;
    m_titles.SetItemState(chosen, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    m_titles.EnsureVisible(chosen);
    ShowText(chosen);
}

void CNewsWnd::ShowText(int item)
{
    if (item == m_shown)
        return;
    m_shown = item;
    m_text.SetWindowText("");
    if (item < 0 || item >= static_cast<int>(m_entries.size()))
        return m_text.AppendText("暂无资讯", { .color = GetTheme().dimText });
    const NewsEntry& entry = m_entries[static_cast<size_t>(item)];
    m_text.AppendText(entry.title + "\n", { .bold = true });
    m_text.AppendText("\n" + entry.text, { .bold = false });
    m_text.SetSel(0, 0);
}

void CNewsWnd::OnChosen(NMHDR*, LRESULT*)
{
    if (const int item = m_titles.GetNextItem(-1, LVNI_SELECTED); item >= 0)
        ShowText(item);
}

void CNewsWnd::OnSize(unsigned, int width, int height)
{
    const int titles = height * 2 / 5;
    m_titles.MoveWindow(0, 0, width, titles);
    m_titles.SetColumnWidth(2, std::max(width - dateWidth - timeWidth - GetSystemMetrics(SM_CXVSCROLL) - 4, 120));
    m_text.MoveWindow(0, titles + 1, width, std::max(height - titles - 1, 0));
}

bool CNewsWnd::OnEraseBkgnd(CDC* dc)
{
    dc->FillSolidRect(GetClientRect(), GetTheme().line);
    return true;
}
