/*
 * Shows a list of entries beside or above the text of the chosen one, with a search field when
 * asked for. Show sets a list; after that a timer calls follow and gives the result to List, which
 * also serves each change of the search word. List rebuilds the titles and ShowText fills the
 * text. m_shown, the index of the entry whose text is open, ties them together: it lets a refresh
 * leave the text alone while that entry is still there.
 */
#include "modules/newsclient/NewsWnd.h"

#include "platform/base/Text.h"
#include "platform/ui/ReadingLook.h"

#include <algorithm>

namespace
{

enum Child { TitlesChild = 1, TextChild = 2, SearchChild = 3 };
constexpr int searchHeight = 32, searchLeft = 72, searchWidth = 240, margin = 4;
constexpr int flatRatio = 3; // of width to height: from there on the text stands beside the titles
// In milliseconds, as SetTimer takes it.
constexpr unsigned followPeriod = 6000;

std::string DateOf(const NewsEntry& entry)
{
    // 20261225 is taken apart into 2026, 12 and 25. TimeOf does the same with 93100, which gives
    // 09:31 without the seconds.
    return text::Format("%04d-%02d-%02d", entry.date / 10000, entry.date / 100 % 100, entry.date % 100);
}
std::string TimeOf(const NewsEntry& entry) { return text::Format("%02d:%02d", entry.time / 10000, entry.time / 100 % 100); }

// The item number is left out on purpose: it shifts when a newer entry arrives, though the entry
// itself is the same.
bool IsSame(const NewsEntry& one, const NewsEntry& other)
{
    return one.date == other.date && one.time == other.time && one.title == other.title && one.text == other.text;
}

} // namespace

BEGIN_MESSAGE_MAP(CNewsWnd, CWnd)
    ON_WM_TIMER()
    ON_WM_SIZE()
    ON_WM_ERASEBKGND()
    ON_WM_SYSCOLORCHANGE()
    ON_NOTIFY(LVN_ITEMCHANGED, TitlesChild, OnChosen)
    ON_EN_CHANGE(SearchChild, OnSearch)
END_MESSAGE_MAP()

bool CNewsWnd::Open(std::uint32_t style, const CRect& rect, CWnd* parent)
{
    constexpr std::uint32_t child = WS_CHILD | WS_VISIBLE | WS_TABSTOP;
    if (!Create("NewsWnd", "资讯", style, rect, parent, 0)
        || !m_titles.Create(child | LVS_REPORT | LVS_SINGLESEL | LVS_SHOWSELALWAYS, CRect(), this, TitlesChild)
        || !m_text.Create(child | WS_BORDER | WS_VSCROLL | ES_MULTILINE | ES_READONLY | ES_AUTOVSCROLL, CRect(), this, TextChild)
        || !m_search.Create(WS_CHILD | WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL, CRect(), this, SearchChild))
        return false;
    m_titles.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    m_titles.InsertColumn(0, "日期");
    m_titles.InsertColumn(1, "时间");
    m_titles.InsertColumn(2, "标题");
    // Needs the controls and their columns, for it sets fonts and column widths and then lays
    // everything out.
    UseReadingLook();
    SetTimer(1, followPeriod);
    return true;
}

void CNewsWnd::UseReadingLook()
{
    constexpr int air = 16;
    const ReadingLook& look = GetReadingLook();
    m_font.CreateFontIndirect(look.font);
    CClientDC measuring(this);
    // The widths have to be measured in the font the list will use; otherwise dates could be cut
    // off.
    measuring.SelectObject(&m_font);
    m_titles.SetFont(&m_font);
    m_titles.SetColumnWidth(0, measuring.GetTextExtent("2026-12-28").cx + air);
    m_titles.SetColumnWidth(1, measuring.GetTextExtent("09:30").cx + air);
    m_titles.SetBkColor(look.ground);
    m_titles.SetTextColor(look.text);
    m_text.SetFont(&m_font);
    m_text.SetBackgroundColor(look.ground);
    m_text.SetDefaultFormat({ .color = look.text });
    m_text.SetAutoURLDetect(); // links keep their own colour
    OnSize(0, GetClientRect().Width(), GetClientRect().Height());
}

void CNewsWnd::OnSysColorChange()
{
    UseReadingLook();
    Default(); // for the controls
}

void CNewsWnd::OnTimer(std::uintptr_t)
{
    // A hidden window doesn't ask, and neither does one with a fixed list, whose follow is empty.
    if (follow && IsWindowVisible())
        List(follow());
}

void CNewsWnd::Show(std::vector<NewsEntry> entries, int selected)
{
    // Ended first, so that a word left in the search field doesn't filter the new list.
    SetSearching(false);
    List(std::move(entries), selected);
}

// Titles come anew while the user reads or searches: what he is reading stays, with its place and the titles around it, unless another
// one is asked for.
void CNewsWnd::List(std::vector<NewsEntry> entries, int selected)
{
    if (const std::string word(text::Trim(m_search.GetWindowText())); m_isSearching && !word.empty())
        std::erase_if(entries, [&](const NewsEntry& entry) {
            // The line breaks between the parts keep a word from matching across the end of one
            // and the start of the next.
            return text::FindNoCase(entry.code + '\n' + entry.title + '\n' + entry.text, word) == std::string::npos;
        });
    // Without a selection asked for, an unchanged list is left untouched. Otherwise the open entry
    // is looked up in the new list; if it is missing, the index equals the size and the next step
    // falls back to 0.
    if (selected < 0 && m_shown >= 0 && m_shown < std::ssize(m_entries)) {
        if (std::ranges::equal(entries, m_entries, IsSame))
            return;
        const auto isOpen = [this](const NewsEntry& entry) { return IsSame(entry, m_entries[static_cast<size_t>(m_shown)]); };
        selected = static_cast<int>(std::ranges::find_if(entries, isOpen) - entries.begin());
    }
    const int chosen = selected >= 0 && selected < std::ssize(entries) ? selected : 0;
    const bool isRead = m_shown >= 0 && m_shown < std::ssize(m_entries) && chosen < std::ssize(entries)
        && IsSame(m_entries[static_cast<size_t>(m_shown)], entries[static_cast<size_t>(chosen)]);
    const int top = m_titles.GetTopIndex();
    // The first visible row moves along with the open entry: with row 10 on top and entry 12 open,
    // two new titles above make it 14, and the top becomes 12. A list that stands at its beginning
    // stays there, so new titles come into view.
    const int newTop = top > 0 ? top + chosen - m_shown : 0;
    m_entries = std::move(entries);
    // If the same entry stays open, ShowText sees its own index and returns, which keeps the
    // reader's place in the text. With -1 it writes the text anew.
    m_shown = isRead ? chosen : -1;
    m_titles.SetRedraw(false);
    m_titles.DeleteAllItems();
    for (const NewsEntry& entry : m_entries) {
        const int item = m_titles.InsertItem(m_titles.GetItemCount(), DateOf(entry));
        m_titles.SetItemText(item, 1, TimeOf(entry));
        m_titles.SetItemText(item, 2, entry.title);
    }
    m_titles.SetRedraw(true);
    m_titles.SetItemState(chosen, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    if (isRead)
        m_titles.EnsureVisible(m_titles.GetItemCount() - 1); // from below, the next row to be seen becomes the top one
    m_titles.EnsureVisible(isRead ? newTop : chosen);
    // Called directly because an empty list has no row to select. Index 0 is then out of range,
    // and the text for an empty list appears.
    ShowText(chosen);
    OnSize(0, GetClientRect().Width(), GetClientRect().Height()); // a single entry takes all the room
}

// What is typed into a window of its own, but not into its search field, is a code. The program's window knows what to do with it.
bool CNewsWnd::PreTranslateMessage(MSG* message)
{
    if (message->message == WM_CHAR && !(GetStyle() & WS_CHILD) && GetParent())
        return GetParent()->PreTranslateMessage(message);
    // Escape closes only a window of its own; inside a parent the key takes the usual way.
    if (message->message != WM_KEYDOWN || message->wParam != VK_ESCAPE || GetStyle() & WS_CHILD)
        return CWnd::PreTranslateMessage(message);
    PostMessage(WM_CLOSE);
    return true;
}

void CNewsWnd::BeginSearch()
{
    m_search.SetWindowText("");
    SetSearching(true);
    m_search.SetFocus();
}

void CNewsWnd::SetSearching(bool isOn)
{
    m_isSearching = isOn;
    m_search.ShowWindow(isOn ? SW_SHOW : SW_HIDE);
    OnSize(0, GetClientRect().Width(), GetClientRect().Height());
    Invalidate(); // the caption beside the edit comes and goes with it
}

// It shows what it finds first.
void CNewsWnd::OnSearch()
{
    // With no open entry to hold on to, List goes to the first hit.
    m_shown = -1;
    List(follow());
}

void CNewsWnd::ShowText(int item)
{
    if (item == m_shown)
        return;
    // For an empty list this index lies past the end, which is why List compares m_shown with the
    // size before using it.
    m_shown = item;
    m_text.SetWindowText("");
    if (item < 0 || item >= static_cast<int>(m_entries.size()))
        return m_text.AppendText(emptyText);
    const NewsEntry& entry = m_entries[static_cast<size_t>(item)];
    m_text.AppendText(entry.title + "\n", { .bold = true });
    // A single entry is shown without the list of titles, so its date and time have to stand in
    // the text.
    if (m_entries.size() == 1)
        m_text.AppendText(DateOf(entry) + " " + TimeOf(entry) + "\n", { .bold = false });
    m_text.AppendText("\n" + entry.text, { .bold = false });
    m_text.SetSel(0, 0);
}

void CNewsWnd::OnChosen(NMHDR*, LRESULT*)
{
    // The notice also comes when a row loses its selection. If no row is selected at that moment,
    // the text stays.
    if (const int item = m_titles.GetNextItem(-1, LVNI_SELECTED); item >= 0)
        ShowText(item);
}

void CNewsWnd::OnSize(unsigned, int width, int height)
{
    // Only exactly one entry hides the list, and not during a search, where the next letter may
    // change the number of hits.
    const bool hasChoice = m_entries.size() != 1 || m_isSearching;
    // At 1000 by 300 the width exceeds 900, so the titles take 400 on the left and the text starts
    // at 401. At 600 by 480 the titles take the upper 192 and the text starts at 193.
    const bool isFlat = width > flatRatio * height;
    const CSize titles = isFlat ? CSize { width * 2 / 5, height } : CSize { width, height * 2 / 5 };
    const CPoint body = !hasChoice ? CPoint { 0, 0 } : isFlat ? CPoint { titles.cx + 1, 0 } : CPoint { 0, titles.cy + 1 };
    const int top = m_isSearching ? searchHeight : 0;
    m_search.MoveWindow(searchLeft, margin, searchWidth, searchHeight - 2 * margin);
    m_titles.ShowWindow(hasChoice ? SW_SHOW : SW_HIDE);
    // During a search the list begins lower but ends at the same height, so the text below it
    // doesn't move.
    m_titles.MoveWindow(0, top, titles.cx, std::max(titles.cy - top, 0));
    // Room for the vertical scroll bar is set aside so that the title column fits beside it; the
    // column never gets narrower than 120.
    const int besideTitle = m_titles.GetColumnWidth(0) + m_titles.GetColumnWidth(1) + GetSystemMetrics(SM_CXVSCROLL) + 4;
    m_titles.SetColumnWidth(2, std::max(titles.cx - besideTitle, 120));
    m_text.MoveWindow(body.x, body.y, std::max(width - body.x, 0), std::max(height - body.y, 0));
}

bool CNewsWnd::OnEraseBkgnd(CDC* dc)
{
    // The colour shows in the pixel that OnSize leaves free between titles and text, and so draws
    // the dividing line. The search panel stops one pixel short for the same reason.
    dc->FillSolidRect(GetClientRect(), GetTheme().line);
    if (m_isSearching) {
        dc->FillSolidRect(0, 0, GetClientRect().right, searchHeight - 1, GetTheme().panel);
        dc->SetBkMode(TRANSPARENT);
        dc->SetTextColor(GetTheme().text);
        dc->DrawText("资讯检索:", CRect(2 * margin, 0, searchLeft, searchHeight), DT_VCENTER | DT_SINGLELINE);
    }
    return true;
}
