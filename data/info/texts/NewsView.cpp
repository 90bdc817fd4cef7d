/*
 * Shows the host's notices in three panes: categories, the titles of the chosen one, and a text. A
 * selection in a list leads through its change notification to a request or to files cached on
 * disk. One request is awaited at a time, and its tag in m_awaited tells OnReply which method
 * takes the answer; that method asks for the next piece or shows and saves the whole. m_received
 * gathers the pieces, and its size is the offset of the next one. The harbour, the last category,
 * has its own list and files, whose texts are kept in memory only.
 */
#include "data/info/texts/NewsView.h"

#include "data/bridge/NoteUrls.h"
#include "data/controls/ColorScheme.h"
#include "data/controls/ListIcons.h"
#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/Messages.h"
#include "data/ids/PageReload.h"
#include "data/ids/TextCommands.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/StoreFiles.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "modules/wire/ReplyLimits.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/DC.h"
#include "platform/ui/WindowClass.h"

#include <bit>
#include <utility>

namespace
{

enum RequestTag { NoTag = 0, NoticeChunkTag = 102, NoticeInfoTag = 103, TitlesTag = 104, HarbourListTag = 166, HarbourTextTag = 167 };
enum Icon { CategoryIcon = 772, TitleIcon = 598 };
// Positions in the image list, so the order must be that of the icons given to MakeListIcons in
// OnCreate.
enum Image { CategoryImage, TitleImage };

constexpr int mostTitles = 256;
// Bounds the size that a host announces, the pieces that are gathered and what is read back from
// the cache.
constexpr size_t longestText = 10 * 1024 * 1024;
constexpr size_t mostHarbourLines = 100, longestHarbourLine = 255;
constexpr int lineWidth = 2;

// A larger font needs a wider column.
int GetCategoriesWidth()
{
    constexpr int width = 150, usualFont = 14;
    // Heights may be negative, hence the absolute value. A height of -21 gives 150 * 21 / 14 =
    // 225; fonts below 14 keep the 150.
    return width * std::max(std::abs(g_settings.fonts[2].height), usualFont) / usualFont;
}

const bool registered = RegisterWindowClass<CNewsView>("CNewsView");

std::string CacheFolder() { return g_strUserPath + "info_cache\\"; }
bool IsOnline() { return g_bHqConnected && g_quoteProtocol; }

void Select(CListCtrl& list, int item)
{
    // A list sends its change notification from within this call, so the category or title is
    // opened before Select returns. A row that is selected already causes no such notification,
    // and in an empty list nothing happens.
    list.SetItemState(item, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    list.EnsureVisible(item);
}

// The lines "name|kind" of the last login that had any: without them the cached texts could not be reached offline.
std::string CategoriesPath() { return CacheFolder() + "categories.lst"; }

} // namespace

std::vector<RemoteMessageKind> GetNoticeCategories()
{
    constexpr size_t longestName = 18;
    std::vector<RemoteMessageKind> kinds = g_quoteProtocol ? g_quoteProtocol->GetMessageKinds() : std::vector<RemoteMessageKind>();
    // The kept list replaces the host's only while offline; online, an empty answer stays empty.
    if (kinds.empty() && !IsOnline()) {
        const std::string kept = files::Read(CategoriesPath()).value_or("");
        for (const std::string_view line : text::Split(kept, '\n')) {
            // Split at the last bar, so a name may itself contain one: "a|b|7" is the name "a|b"
            // of kind 7.
            if (const size_t bar = text::FindLast(line, '|'); bar != std::string::npos)
                kinds.push_back({ std::string(line.substr(0, bar)), text::ToInt(line.substr(bar + 1)) });
        }
    }
    for (RemoteMessageKind& kind : kinds)
        kind.name = std::string(text::Trim(text::Cut(kind.name, longestName)));
    return kinds;
}

BEGIN_MESSAGE_MAP(CNewsView, CView)
    ON_WM_CREATE()
    ON_WM_SIZE()
    ON_WM_TIMER()
    ON_WM_SETFOCUS()
    ON_MESSAGE(WM_HOSTVIEW_OPEN, OnOpen)
    ON_MESSAGE(WM_PAGE_RELOAD, OnReload)
    ON_MESSAGE(WM_QUOTE_REPLY, OnReply)
    ON_NOTIFY(LVN_ITEMCHANGED, CategoriesId, OnCategoryChanged)
    ON_NOTIFY(LVN_ITEMCHANGED, TitlesId, OnTitleChanged)
    ON_NOTIFY(EN_LINK, TextId, OnLink)
    ON_COMMAND(CannotSaveId, OnCannotSave)
    ON_COMMAND(CommandFullWindowText, OnFullWindow)
    ON_UPDATE_COMMAND_UI(CommandFullWindowText, OnUpdateFullWindow)
END_MESSAGE_MAP()

// ---- Categories and titles

void CNewsView::FillCategories()
{
    m_kinds = GetNoticeCategories();
    // Forgetting the category lets OnCategoryChanged accept the same row again after the list has
    // been rebuilt.
    m_category = -1;
    m_categories.DeleteAllItems();
    std::string lines;
    for (const RemoteMessageKind& kind : m_kinds) {
        m_categories.InsertItem(m_categories.GetItemCount(), kind.name, CategoryImage);
        lines += text::Format("%s|%d\r\n", kind.name.c_str(), kind.kind);
    }
    // The harbour comes after all kinds, so its row equals m_kinds.size(). That is why OnOpen and
    // OnReload accept an index which would be past the end of m_kinds.
    m_categories.InsertItem(m_categories.GetItemCount(), HarbourName, CategoryImage);
    if (IsOnline() && files::CreateFolder(CacheFolder()))
        files::Replace(CategoriesPath(), lines);
}

LRESULT CNewsView::OnOpen(WPARAM function, LPARAM)
{
    SetFocus();
    if (const int category = static_cast<int>(function) - FunctionFirstNewsCategory; category >= 0 && category <= std::ssize(m_kinds))
        Select(m_categories, category);
    return 0;
}

// Posted, so the lists are rebuilt only after the caller has finished its renumbering.
void CNewsView::RenumberInstruments(const Numbering&) { PostMessage(WM_PAGE_RELOAD); }

// What was read online and is whole stays where only the link was away.
LRESULT CNewsView::OnReload(WPARAM reason, LPARAM)
{
    // All four must hold: only the link was away, the category was opened online, no piece is
    // outstanding, and some text is there. A text that broke off halfway still has a tag in
    // m_awaited and is loaded anew.
    if (reason == LinkIsBack && m_isFromHost && m_awaited == NoTag && !text::Trim(m_text.GetWindowText()).empty())
        return 0;
    const int category = m_category;
    FillCategories();
    // A shorter list moves the selection to its last row: category 7 with 5 kinds left becomes row
    // 5, the harbour.
    if (category >= 0)
        Select(m_categories, std::min(category, static_cast<int>(m_kinds.size())));
    return 0;
}

void CNewsView::OnCategoryChanged(NMHDR*, LRESULT*)
{
    // The notification also comes for rows that lose the selection or the focus, so the list
    // itself is asked which row is selected now.
    if (const int category = m_categories.GetNextItem(-1, LVNI_SELECTED); category >= 0 && category != m_category)
        ChooseCategory(category);
}

void CNewsView::ChooseCategory(int category)
{
    m_category = category;
    m_isFromHost = IsOnline();
    // OnTitleChanged skips the title that is already open; without this reset the first title of
    // the new category could be taken for it.
    m_item = -1;
    m_titles.DeleteAllItems();
    m_text.ShowText("");
    m_received.clear();
    // Drops what the previous category was waiting for, so that a late reply cannot add titles or
    // text here. This matters most where nothing new is asked, as with cached titles.
    Ask(NoTag);

    if (IsHarbour()) {
        m_harbourFile = "infoharbor.lst";
        Ask(HarbourListTag);
    } else if (m_kinds[static_cast<size_t>(category)].kind == wire::NewsSingleText) {
        // This kind has no list of titles; its one text is handled as the first item.
        OpenNotice(0);
    } else if (IsOnline()) {
        Ask(TitlesTag);
    } else {
        ReadCachedTitles();
    }
}

void CNewsView::AddTitle(std::string_view title)
{
    if (m_titles.GetItemCount() < mostTitles)
        m_titles.InsertItem(m_titles.GetItemCount(), text::Trim(title), TitleImage);
}

void CNewsView::TakeTitles()
{
    std::string page;
    const int total = std::min(g_quoteProtocol->DecodeTextReply(&page), mostTitles);
    // The least of three: whole records in the page, the size of a page, and the titles still
    // missing. A page that was cut off thus yields no partial title.
    const int count =
        std::min({ static_cast<int>(page.size() / wire::NewsTitle), wire::NewsTitlesPerPage, total - m_titles.GetItemCount() });
    for (int i = 0; i < count; ++i)
        AddTitle(text::Field(page.data() + static_cast<size_t>(i) * wire::NewsTitle, wire::NewsTitle - 1));
    // The next request starts at the number of titles in the list, so the page has to be added
    // first. A page that is not full ends the list even if the total promised more, which keeps a
    // wrong total from causing endless requests.
    if (count == wire::NewsTitlesPerPage && m_titles.GetItemCount() < total) {
        Ask(TitlesTag);
        return;
    }

    // Titles move on from day to day: a cached text stays only with the title that it came with.
    const std::string before = files::Read(GetListPath()).value_or("");
    std::string lines;
    for (int i = 0; i < m_titles.GetItemCount(); ++i) {
        const std::string name = text::Format("%02d%02d.txt", m_category + 1, i + 1);
        const std::string entry = name + m_titles.GetItemText(i, 0) + "\r\n\r\n";
        // The entry is compared with its file name and the blank line after it. A title that moved
        // to another row does not match, and neither does one that merely begins a longer title.
        if (before.find(entry) == std::string::npos)
            files::Delete(CacheFolder() + name);
        lines += entry;
    }
    // Written after the comparison, since it replaces the very list that was compared.
    Save(GetListPath(), lines);
    // A title chosen while the list was loading was ignored then. OnReply has cleared m_awaited by
    // now, so it opens on this second call.
    if (m_titles.GetNextItem(-1, LVNI_SELECTED) >= 0)
        OnTitleChanged(nullptr, nullptr);
    else
        Select(m_titles, 0);
}

void CNewsView::ReadCachedTitles()
{
    constexpr std::string_view nameEnd = ".txt";
    const std::string lines = files::Read(GetListPath()).value_or("");
    for (const std::string_view line : text::Split(lines, '\n')) {
        // A line looks like "0103.txt" followed directly by the title. The blank lines between
        // entries lack the mark and drop out.
        if (const size_t at = line.find(nameEnd); at != std::string::npos)
            AddTitle(line.substr(at + nameEnd.size()));
    }
    Select(m_titles, 0);
}

void CNewsView::OnTitleChanged(NMHDR*, LRESULT*)
{
    const int item = m_titles.GetNextItem(-1, LVNI_SELECTED);
    const bool isListComing = m_awaited == TitlesTag && IsOnline(); // what is chosen early opens with the last titles
    if (item < 0 || item == m_item || isListComing)
        return;
    if (IsHarbour())
        OpenHarbourTitle(item);
    else
        OpenNotice(item);
}

void CNewsView::Ask(int tag)
{
    BeginRequest(tag);
    // Offline nothing is awaited, so Send finds no request to make and the timer has nothing to
    // repeat.
    m_awaited = IsOnline() ? tag : NoTag;
    Send();
}

void CNewsView::Send()
{
    // Counts only pieces that were taken in, so a repeated request asks for the same piece again.
    const auto received = static_cast<std::uint32_t>(m_received.size());
    // The global function, not the member of the same name.
    const auto host = ::Ask(GetAsker());
    int isSent = 0;
    switch (m_awaited) {
    case TitlesTag: isSent = host->RequestNoticeList(m_category, m_titles.GetItemCount()); break;
    case NoticeInfoTag: isSent = host->RequestNoticeText(m_category, m_item); break;
    case NoticeChunkTag: isSent = host->RequestCode706(m_category, m_item, received); break;
    case HarbourListTag:
    case HarbourTextTag: isSent = host->RequestFileChunk(m_harbourFile, received); break;
    default: break;
    }
    m_lostReplies.Asked(*this, isSent != 0);
}

void CNewsView::OnTimer(std::uintptr_t)
{
    // Repeats through Send and not through Ask: a new BeginRequest is not wanted, because the
    // reply to either of the two may still serve.
    if (m_lostReplies.IsLost(*this, m_awaited != NoTag, 0))
        Send();
}

LRESULT CNewsView::OnReply(WPARAM channel, LPARAM)
{
    if (channel != 0 || !IsWantedReply(0))
        return 0;
    // Cleared before the handler runs, because the handler may Ask for the next piece and set it
    // again.
    switch (std::exchange(m_awaited, NoTag)) { // a request that was repeated may be answered twice
    case TitlesTag: TakeTitles(); break;
    case NoticeInfoTag: TakeNoticeInfo(); break;
    case NoticeChunkTag: TakeNoticeChunk(); break;
    case HarbourListTag:
        if (TakeHarbourFile(HarbourListTag))
            ListHarbour();
        break;
    case HarbourTextTag:
        // The text is kept under its whole list line and shown in one step. m_item still names the
        // right title, since opening another one replaces the request.
        if (TakeHarbourFile(HarbourTextTag))
            m_text.ShowText(m_harbourTexts[m_harbourLines[static_cast<size_t>(m_item)]] = m_received);
        break;
    default: break;
    }
    return 0;
}

// ---- Notices

std::string CNewsView::GetListPath() const { return CacheFolder() + text::Format("%02d.lst", m_category + 1); }
// Counted from 1: the third title of the first category is "0103.txt". TakeTitles builds the same
// names, so both must change together.
std::string CNewsView::GetNoticePath() const { return CacheFolder() + text::Format("%02d%02d.txt", m_category + 1, m_item + 1); }

void CNewsView::OpenNotice(int item)
{
    m_item = item;
    m_received.clear();
    // Online the pane stays empty until the host has described the text; offline the cached copy
    // is all there is, and the request below sends nothing.
    m_text.ShowText(IsOnline() ? "" : "\r\n" + files::Read(GetNoticePath(), longestText).value_or(""));
    Ask(NoticeInfoTag);
}

void CNewsView::TakeNoticeInfo()
{
    std::string digest;
    const int size = g_quoteProtocol->DecodeFileInfo(nullptr, &digest);
    if (size <= 0 || static_cast<size_t>(size) > longestText)
        return;
    const std::optional<std::string> cached = files::Read(GetNoticePath(), longestText);
    // The cached copy serves if its size agrees and its digest too, where the host gives one.
    // Otherwise the download begins at 0, as OpenNotice has emptied m_received.
    if (cached && std::ssize(*cached) == size && (digest.empty() || text::EqualNoCase(digest, GetFileMD5(GetNoticePath()))))
        m_text.ShowText("\r\n" + *cached);
    else
        Ask(NoticeChunkTag);
}

void CNewsView::TakeNoticeChunk()
{
    std::string chunk;
    const auto announced = static_cast<size_t>(g_quoteProtocol->DecodeTextReply(&chunk));
    // Cut to the least of what arrived, what was announced and one piece, so resize can only
    // shorten it.
    chunk.resize(std::min({ chunk.size(), announced, wire::NewsPiece }));
    m_received += chunk;

    // Setting the text takes longer as it grows: a long one shows anew each time that it has doubled.
    const bool hasMore = chunk.size() == wire::NewsPiece && m_received.size() < longestText;
    // The text is shown after 1, 2, 4 and 8 full pieces, not after 3, 5, 6 or 7, and in any case
    // at the end. A text that fills its last piece exactly needs one more request, whose empty
    // answer ends it.
    if (!hasMore || std::has_single_bit(m_received.size() / wire::NewsPiece))
        m_text.ShowText("\r\n" + m_received);
    if (hasMore)
        Ask(NoticeChunkTag);
    else
        Save(GetNoticePath(), m_received);
}

void CNewsView::Save(const std::string& path, std::string_view bytes)
{
    if (!files::CreateFolder(CacheFolder()) || !files::Replace(path, bytes))
        PostMessage(WM_COMMAND, CannotSaveId); // the link waits for the end of this reply
}

void CNewsView::OnCannotSave()
{
    // Warns once in the life of the view. The flag is set before the box opens, because messages
    // go on arriving while it is shown.
    if (!std::exchange(m_hasWarned, true))
        ShowMessageBox(m_hWnd, "不能将远程公告新闻存盘!", MB_ICONWARNING);
}

// ---- The harbour

bool CNewsView::TakeHarbourFile(int tag)
{
    // A full piece means that more may follow. True goes back only when nothing further was asked,
    // and only then may a caller use m_received as a whole.
    const bool hasMore =
        static_cast<size_t>(g_quoteProtocol->DecodeFileChunk(&m_received)) == wire::FileChunk && m_received.size() < longestText;
    if (hasMore)
        Ask(tag);
    return !hasMore;
}

// Lines of "title|file".
void CNewsView::ListHarbour()
{
    m_harbourLines.clear();
    for (const std::string_view whole : text::Split(m_received, '\r')) {
        const std::string_view line = text::Cut(text::Trim(whole), longestHarbourLine);
        // Row and line must keep the same index, since OpenHarbourTitle looks the line up by row.
        // The limit of 100 lies below that of AddTitle, so no title is dropped there while its
        // line is kept.
        if (const auto fields = text::Split(line, '|'); fields.size() >= 2 && m_harbourLines.size() < mostHarbourLines) {
            m_harbourLines.emplace_back(line);
            AddTitle(fields[0]);
        }
    }
    Select(m_titles, 0);
}

void CNewsView::OpenHarbourTitle(int item)
{
    const std::string& line = m_harbourLines[static_cast<size_t>(item)];
    m_item = item;
    m_received.clear();
    if (const auto known = m_harbourTexts.find(line); known != m_harbourTexts.end()) {
        // Ends the wait for a text chosen before, whose reply would otherwise be shown over this
        // one.
        Ask(NoTag);
        return m_text.ShowText(known->second);
    }
    m_text.ShowText("");
    // The second field exists, because ListHarbour keeps only lines with at least two.
    m_harbourFile = text::Split(line, '|')[1];
    Ask(HarbourTextTag);
}

// ---- The window

int CNewsView::OnCreate(CREATESTRUCT*)
{
    constexpr std::uint32_t style =
        WS_CHILD | WS_VISIBLE | WS_TABSTOP | LVS_REPORT | LVS_SINGLESEL | LVS_NOCOLUMNHEADER | LVS_SHOWSELALWAYS;
    if (!m_categories.Create(style, CRect(), this, CategoriesId) || !m_titles.Create(style, CRect(), this, TitlesId)
        || !m_text.Create(this, TextId))
        return -1;
    m_icons = MakeListIcons({ CategoryIcon, TitleIcon });
    for (CListCtrl* list : { &m_categories, &m_titles }) {
        list->SetExtendedStyle(LVS_EX_FULLROWSELECT);
        list->SetImageList(&m_icons, LVSIL_SMALL);
        list->InsertColumn(0, "", LVCFMT_LEFT, GetCategoriesWidth());
    }
    m_text.SetMenuIndex(CFontRichEdit::ReaderMenu);
    m_text.SetAutoURLDetect();
    // Has to come before RefreshLook: the layout measures the first row of this list, and the
    // harbour's entry makes sure that there is one.
    FillCategories();
    RefreshLook();
    return 0;
}

bool CNewsView::RefreshLook()
{
    const FontSetting& font = g_settings.fonts[2];
    m_font.CreateFont(font.height, font.weight, font.name);
    for (CListCtrl* list : { &m_categories, &m_titles }) {
        list->SetFont(&m_font);
        list->SetBkColor(g_scheme[SchemeInfoBackground]);
        list->SetTextBkColor(g_scheme[SchemeInfoBackground]);
        list->SetTextColor(g_scheme[list == &m_titles ? SchemeInfoText : SchemeTreeText]);
    }
    m_text.ApplyLook();
    // The font decides the height of the rows and the width of the categories, so both lists are
    // laid out again.
    Arrange();
    return true;
}

// Of both lists: whole rows, whatever their font.
int CNewsView::GetListsHeight() const
{
    constexpr int least = 138;
    CRect row;
    m_categories.GetItemRect(0, &row);
    const int rowHeight = std::max(row.Height(), 1);
    // Rounded up to whole rows: at a height of 20, (138 + 19) / 20 = 7 rows make 140. The minimum
    // of 1 above prevents a division by zero.
    return (least + rowHeight - 1) / rowHeight * rowHeight;
}

void CNewsView::Arrange()
{
    constexpr int textLeft = 16, aboveText = 7, besideTitles = 30; // the line and a scroll bar
    // Before the text exists there is nothing to arrange, and the lists may not be ready to be
    // measured.
    if (!m_text.m_hWnd)
        return;
    const CRect all = GetClientRect();
    const int categoriesWidth = GetCategoriesWidth(), listsHeight = GetListsHeight();
    m_categories.ShowWindow(m_isFullWindow ? SW_HIDE : SW_SHOW);
    m_titles.ShowWindow(m_isFullWindow ? SW_HIDE : SW_SHOW);
    m_categories.MoveWindow(0, 0, categoriesWidth, listsHeight);
    m_categories.SetColumnWidth(0, categoriesWidth - GetSystemMetrics(SM_CXVSCROLL));
    m_titles.MoveWindow(CRect(categoriesWidth + lineWidth, 0, all.right, listsHeight));
    // Kept from going below 0 in a narrow window, since list controls read certain negative widths
    // as requests to size the column automatically.
    m_titles.SetColumnWidth(0, std::max(all.right - categoriesWidth - besideTitles, 0));
    m_text.MoveWindow(m_isFullWindow ? all : CRect(textLeft, listsHeight + aboveText, all.right, all.bottom));
    Invalidate();
}

void CNewsView::OnDraw(CDC* dc)
{
    const CRect all = GetClientRect();
    dc->FillSolidRect(all, g_scheme[SchemeInfoBackground]);
    if (m_isFullWindow)
        return;
    const int listsHeight = GetListsHeight();
    // Both lines fall into gaps that Arrange leaves: one between the lists, the other between them
    // and the text.
    dc->FillSolidRect(GetCategoriesWidth(), 0, lineWidth, listsHeight, g_scheme[SchemeAxes]);
    dc->FillSolidRect(0, listsHeight, all.right, lineWidth, g_scheme[SchemeAxes]);
}

void CNewsView::OnFullWindow()
{
    m_isFullWindow = !m_isFullWindow;
    Arrange();
    m_text.SetFocus();
}

void CNewsView::OnSetFocus(CWnd*)
{
    if (m_isFullWindow)
        m_text.SetFocus();
    else
        m_categories.SetFocus();
}

void CNewsView::OnLink(NMHDR* notice, LRESULT*) { OpenRichEditLink(*reinterpret_cast<ENLINK*>(notice)); }

// Categories, titles, text, and round again.
void CNewsView::MoveFocus()
{
    if (m_isFullWindow)
        return;
    if (GetFocus() == &m_categories) {
        m_titles.SetFocus();
        // With no title open yet the first row is selected, which also opens it.
        Select(m_titles, std::max(m_item, 0));
    } else if (GetFocus() == &m_titles) {
        m_text.SetFocus();
    } else {
        m_categories.SetFocus();
        Select(m_categories, std::max(m_category, 0));
    }
}

bool CNewsView::PreTranslateMessage(MSG* message)
{
    if (message->message == WM_KEYDOWN && (message->wParam == VK_TAB || message->wParam == VK_RETURN)) {
        // Tab and Enter end here even in the full window, where MoveFocus does nothing; the
        // controls do not receive them.
        MoveFocus();
        return true;
    }
    return m_text.TakesKey(*message) || OffersKeys(*message) || CView::PreTranslateMessage(message);
}

static const TourStop noticesStop(405, "notices", [](CTour& tour) {
    tour.Command(CommandAnnouncements);
    const auto* page = dynamic_cast<CNewsView*>(g_viewList.ActiveView());
    // Waits for a text or for the loss of the link. If another view is active, the wait is skipped
    // and the stop reports failure, but the picture and the way back still follow.
    const bool isShown = page && tour.WaitUntil([page] { return !g_bHqConnected || !page->GetDlgItemText(CNewsView::TextId).empty(); });
    tour.Picture();
    tour.Command(CommandBack);
    return isShown;
});
