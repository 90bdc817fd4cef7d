/*
 * Answers the frame's questions about news and notes from two stores of text files: as lists of
 * titles, as windows and as written pages. INFO_Init opens the stores and has to come before the
 * questions; INFO_RegisterCallBack supplies the market data behind the clock and the instrument
 * lookup. INFO_AskMineTitle and INFO_AskCjzx2Title keep their result in a global list and post a
 * message to the main window, and the matching Get functions copy from that list. INFO_ShowFunc
 * finds or makes a pane and gives it entries, along with a function that can ask for them anew.
 */
#include "modules/api/NewsClient.h"

#include "modules/api/MarketReader.h"
#include "modules/api/MetaItem.h"
#include "modules/common/TitlePage.h"
#include "modules/newsclient/NewsWnd.h"
#include "platform/base/Clock.h"
#include "platform/base/DesktopPath.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"

#include <climits>
#include <map>

namespace
{

constexpr size_t mostShown = 500;
enum RollGroup { NewestGroup, MarketGroup };

std::string g_installFolder;
CMarketReader g_market;
CNewsStore g_news;
CNewsStore g_notes;
std::vector<ext_info_title> g_mines; // of the last question
std::vector<ext_info_title> g_latest;
std::map<std::pair<int, HWND>, HWND> g_panes;

// Each window has its own pane of a kind; that of window 0 stands alone.
HWND& PaneOf(int pane, HWND window)
{
    // Windows that are gone are dropped first, so the handle returned is that of an existing
    // window or null. A new key starts as null, and PaneIn writes the handle through the
    // reference.
    std::erase_if(g_panes, [](const auto& known) { return !IsWindow(known.second); });
    return g_panes[{ pane, window }];
}

void Tell(const char* message, WPARAM wParam, LPARAM lParam)
{
    // Posted, not sent: the frame handles the message after the current call has returned. Without
    // a main window nothing happens.
    if (CWnd* frame = GetMainWnd())
        frame->PostMessage(RegisterWindowMessage(message), wParam, lParam);
}

void TellOfChange()
{
    // The store calls this before it has replaced its entries. Because the messages are only
    // posted, the questions they lead to come later and meet the new ones.
    Tell("SendCjzxMessage", NewsChanged, 0);
    Tell("HqMineInfoMesssage", 0, 0);
    for (const RollGroup group : { NewestGroup, MarketGroup })
        Tell("RollInfoTitleOK", group, 0);
}

std::vector<ext_info_title> TitlesOf(const std::vector<const NewsEntry*>& entries, int listKind)
{
    std::vector<ext_info_title> titles;
    for (const NewsEntry* entry : entries)
        titles.push_back(TitleOf(*entry, listKind));
    return titles;
}

template <typename Title>
int Copy(const std::vector<Title>& titles, int most, Title* out)
{
    // A negative limit counts as 0, and without a buffer nothing is copied and the result is 0.
    // With 12 titles and a limit of 10, the first 10 are copied and 10 is returned.
    const size_t count = std::min(titles.size(), static_cast<size_t>(std::max(most, 0)));
    std::copy_n(titles.begin(), out ? count : 0, out);
    return out ? static_cast<int>(count) : 0;
}

// What stands behind titles, also once another file has given them other numbers; one that is no longer there keeps its title.
template <typename Title>
std::vector<NewsEntry> EntriesOf(CNewsStore& store, const std::string& about, int count, const Title* titles)
{
    const std::vector<const NewsEntry*> known = about.empty() ? store.Newest(SIZE_MAX) : store.Of(about);
    std::vector<NewsEntry> entries;
    for (int i = 0; i < count; ++i) {
        const std::string_view title = text::Field(titles[i].text);
        // The title from the caller has been through a field of fixed size, so the stored one is
        // cut to the same length before they are compared.
        const auto isAlike = [&](const NewsEntry* entry) {
            return entry->date == titles[i].date && entry->time == titles[i].time
                && text::Cut(entry->title, sizeof titles[i].text - 1) == title;
        };
        // The number is tried first but counts only if date, time and title agree, for the store
        // numbers its entries anew when files change. If a newer entry has turned item 3 into item
        // 4, the number leads to a different title, and the search by likeness finds the right
        // one, provided the instrument is known.
        auto found = std::ranges::find(known, titles[i].item, &NewsEntry::item);
        if (found == known.end() || !isAlike(*found)) // of another instrument there may be one with the same title
            found = about.empty() ? known.end() : std::ranges::find_if(known, isAlike);
        if (found != known.end())
            entries.push_back(**found);
        else
            entries.push_back({ titles[i].item, titles[i].date, titles[i].time, {}, std::string(title), {} });
    }
    return entries;
}

// News name their instrument by its code alone. Where an index of Shanghai or a fund has that of a Shenzhen share, the share is meant.
std::vector<const NewsEntry*> NewsOf(int market, const std::string& code, int fromDate = 0, int toDate = 0)
{
    constexpr short shenzhen = 0;
    MarketInstrument share;
    // If market 1 is asked for a code that market 0 also has, and that one isn't an index, the
    // list stays empty. The entries then appear only under market 0.
    if (market != shenzhen && g_market.FindInstrument(code, shenzhen, share) && !share.isIndex)
        return {};
    return g_news.Of(code, fromDate, toDate);
}

std::vector<const NewsEntry*> NotesOf(int market, std::string_view code)
{
    std::vector<const NewsEntry*> notes = g_notes.Of(code);
    std::erase_if(notes, [market](const NewsEntry* note) { return note->market != NewsEntry::AnyMarket && note->market != market; });
    return notes;
}

// The stores hand out pointers into their own list, which is cleared when a later question finds
// changed files. Whatever a window keeps has to be a copy.
std::vector<NewsEntry> Copies(const std::vector<const NewsEntry*>& entries)
{
    std::vector<NewsEntry> copies;
    for (const NewsEntry* entry : entries)
        copies.push_back(*entry);
    return copies;
}

NewsEntry DescribeSettings()
{
    std::string lines = "资讯来自文件夹 " + ShowPath(g_installFolder + "news")
        + "\n每个栏目是其中的一个文件夹，放入的文本文件立即生效。\n"
          "每条资讯的第一行为 [日期 时间 代码] 标题，如:\n[20261225 093100 600000] 年度报告\n没有代码的是市场资讯。\n\n";
    // The loop runs over a copy of the map: Newest reads the folder again and refills the very map
    // that Columns refers to. The counts leave out entries that aren't due yet.
    for (const auto& [column, name] : std::map(g_news.Columns()))
        lines += text::Format("%6d  %-16s%4zu条\n", column, name.c_str(), g_news.Newest(SIZE_MAX, column).size());
    return { .date = clocks::Today(), .time = clocks::TimeNow(), .title = "资讯设置", .text = lines };
}

// Of a column or a tool; the newest of all for any other function.
std::vector<NewsEntry> EntriesOfFunction(CNewsStore& store, int function)
{
    if (function == InfoSettings)
        return { DescribeSettings() };
    if (function == InfoFavorites)
        return Copies(g_notes.Newest(mostShown));
    const size_t most = function == InfoSearch ? SIZE_MAX : mostShown; // what isn't listed can't be found
    return Copies(store.Newest(most, store.Columns().contains(function) ? function : CNewsStore::AnyColumn));
}

CNewsWnd* PaneIn(HWND window, int pane)
{
    auto* shown = dynamic_cast<CNewsWnd*>(CWnd::FromHandle(PaneOf(pane, window)));
    CWnd* parent = CWnd::FromHandle(window);
    // Only a pane that stands alone is restored or brought to the front. One inside a parent
    // window is returned as it is.
    if (shown && !parent) {
        shown->ShowWindow(shown->IsIconic() ? SW_RESTORE : SW_SHOW);
        shown->SetActiveWindow();
    }
    if (shown)
        return shown;

    constexpr int width = 640, height = 480;
    auto made = std::make_unique<CNewsWnd>();
    if (pane == NotesPane)
        made->emptyText = "暂无日记";
    // With a parent the pane fills its client area. Without one it becomes a window with a
    // caption, owned by the main window, which is then centred and shown.
    const bool isOpen = parent ? made->Open(WS_CHILD | WS_VISIBLE, parent->GetClientRect(), parent)
                               : made->Open(WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME, CRect(0, 0, width, height), GetMainWnd());
    if (!isOpen)
        return nullptr;
    if (!parent) {
        made->CenterWindow(GetMainWnd());
        made->ShowWindow(SW_SHOW);
    }
    shown = made.get();
    // The handle is recorded and the plain pointer taken before the move, since made is empty
    // afterwards. From then on the pane lives as long as its window, and PaneOf notices when that
    // is gone.
    PaneOf(pane, window) = made->m_hWnd;
    CWnd::KeepWithWindow(std::move(made));
    return shown;
}

} // namespace

int INFO_Init(const char* installFolder, const char* userFolder)
{
    // Names are appended to both folders directly, so they have to end with a backslash. A folder
    // that isn't empty is also what makes INFO_IsConnect answer 1.
    g_installFolder = installFolder;
    g_news.Open(g_installFolder + "news\\", std::string(userFolder) + "hq_cache\\");
    g_news.now = [] {
        // Without a clock the moment is later than any date an entry can have, so nothing is held
        // back.
        const auto clock = g_market.GetClock();
        return clock ? std::pair(clock->date, clock->time) : std::pair(INT_MAX, 0);
    };
    g_news.onChange = TellOfChange;
    // The notes get neither a clock nor a change handler: those with a later date are listed at
    // once, and a change in their files posts no message.
    g_notes.Open(std::string(userFolder) + "notes\\");
    return 1;
}

int INFO_RegisterCallBack(ModuleDataCallback data, ModuleCommandCallback, ModuleQueryCallback)
{
    g_market.Use(data);
    return 1;
}

int INFO_IsConnect() { return !g_installFolder.empty(); }

// ---- Windows

int INFO_ShowFunc(HWND window, int pane, int, int function, int market, const char* code, int count, const ext_info_title* titles,
    const ext_ggbw_title* notes, int selected, LPARAM)
{
    CNewsWnd* shown = PaneIn(window, pane);
    if (!shown)
        return 0;
    CNewsStore& store = pane == NotesPane ? g_notes : g_news;
    // The question is kept as a function so that the pane can repeat it on its timer. It holds its
    // own copy of the code, because the caller's pointer need not outlive this call.
    const std::function<std::vector<NewsEntry>()> entries = [&store, pane, function, market, about = std::string(code ? code : "")] {
        if (about.empty())
            return EntriesOfFunction(store, function);
        return Copies(pane == NotesPane ? NotesOf(market, about) : NewsOf(market, about));
    };
    // Titles handed in by the caller take precedence over the question; only without them is the
    // store asked by code or function.
    if (count > 0 && pane == NotesPane && notes)
        shown->Show(EntriesOf(store, code ? code : "", count, notes), selected);
    else if (count > 0 && titles)
        shown->Show(EntriesOf(store, code ? code : "", count, titles), selected);
    else
        shown->Show(entries(), selected);
    // A list of given titles and the settings page are fixed, so the pane gets nothing to repeat
    // for them.
    shown->follow = count > 0 || function == InfoSettings ? nullptr : entries;
    // This comes last: Show ends any search, and the search field's handler calls follow.
    if (function == InfoSearch)
        shown->BeginSearch();
    return 1;
}

// The topics of this installation are the columns of its news.
int INFO_ShowTopic(HWND window, int topic, int)
{
    // The topic goes in as the function, which EntriesOfFunction looks up among the columns. With
    // -1 as the selection, an entry that is already open stays open if it is in the new list.
    return INFO_ShowFunc(window, TopicPane, 0, topic, 0, nullptr, 0, nullptr, nullptr, -1, 0);
}

int INFO_ShowCjzx2Content(HWND window, const ext_info_title* title)
{
    // Without a title the count is 0, and function 0, which can't be a column, brings the newest
    // of all.
    return INFO_ShowFunc(window, NewsPane, 0, 0, 0, nullptr, title ? 1 : 0, title, nullptr, 0, 0);
}

int INFO_ProcessMsg(int pane, HWND window, std::uint32_t message, WPARAM, LPARAM)
{
    CWnd* shown = CWnd::FromHandle(PaneOf(pane, window));
    if (!shown)
        return 0;
    if (message == WM_DESTROY)
        return shown->DestroyWindow();
    // Only a pane directly inside this window follows its size; one that stands alone keeps its
    // own.
    if (message == WM_SIZE && shown->GetParent() && shown->GetParent()->m_hWnd == window)
        shown->MoveWindow(shown->GetParent()->GetClientRect());
    return 1;
}

// ---- Titles

int INFO_AskMineTitle(int market, const char* code, int isForBars, int fromDate, int toDate)
{
    constexpr size_t numberAt = 2;
    if (!code)
        return 0;
    g_mines = TitlesOf(NewsOf(market, code, fromDate, toDate), isForBars ? BarTitles : DayTitles);
    const std::string_view all = code;
    // The message carries the code from its third character on as a number, so 600519 is sent as
    // 519. The limit keeps substr from throwing when the code is shorter than two characters.
    Tell("SendMineMessage", static_cast<WPARAM>(text::ToInt(all.substr(std::min(numberAt, all.size())))), isForBars != 0);
    return 1;
}

int INFO_GetMineNum() { return static_cast<int>(g_mines.size()); }
int INFO_GetMineTitle(int count, ext_info_title* titles) { return Copy(g_mines, count, titles); }

int INFO_GetMineCounts(int most, ext_mine_count* counts)
{
    // Without a market clock this is INT_MAX, which no entry has as its date, so there are no
    // counts at all.
    const int today = g_news.now ? g_news.now().first : 0;
    std::map<std::string, int> byCode;
    for (const NewsEntry* entry : g_news.Newest(SIZE_MAX)) {
        if (entry->date == today && !entry->code.empty())
            ++byCode[entry->code];
    }
    // The map hands out the codes in ascending order, so a small buffer gets the lowest codes and
    // not those with the most news.
    std::vector<ext_mine_count> all;
    for (const auto& [code, count] : byCode)
        text::SetField(all.emplace_back(ext_mine_count { .count = count }).code, code);
    return Copy(all, most, counts);
}

int INFO_GetGGBWTitle(int market, const char* code, ext_ggbw_title* titles, int most)
{
    if (!code)
        return 0;
    std::vector<ext_ggbw_title> notes;
    for (const NewsEntry* entry : NotesOf(market, code)) {
        notes.push_back({ .item = entry->item, .date = entry->date, .time = entry->time });
        text::SetField(notes.back().text, entry->title);
    }
    return Copy(notes, most, titles);
}

int INFO_AskCjzx2Title(int column)
{
    constexpr size_t most = 10;
    g_latest = TitlesOf(g_news.Newest(most, column), DayTitles);
    Tell("SendCjzxMessage", NewsTitlesAnswered, 0);
    return 1;
}

int INFO_GetCjzxNum() { return static_cast<int>(g_latest.size()); }
int INFO_GetCjzxTitle(int count, ext_info_title* titles) { return Copy(g_latest, count, titles); }
int INFO_GetGGCjzxTitle(int, int most, ext_info_title* titles) { return Copy(TitlesOf(g_news.Newest(mostShown), DayTitles), most, titles); }

int INFO_GetRollTitle(int group, int most, ext_info_title* titles)
{
    // An empty code picks the entries that name no instrument. A group other than these two gives
    // 0.
    if (group == MarketGroup)
        return Copy(TitlesOf(g_news.Of(""), DayTitles), most, titles);
    return group == NewestGroup ? INFO_GetGGCjzxTitle(0, most, titles) : 0;
}

// One group with the columns.
int INFO_GetMetaItem(void* items, int most)
{
    constexpr int nodeBase = 100; // of a column's number
    std::vector<META_ITEM_INFO> all { { .id = 1, .kind = META_ITEM_INFO::Group } };
    text::SetField(all.back().name, "资讯栏目");
    for (const auto& [column, name] : g_news.Columns()) {
        // The size is read before the new item is added: the group has id 1, so the first column
        // gets 2. The division drops the last two digits, and column 101 is passed on as 1.
        all.push_back({ .id = static_cast<std::int16_t>(all.size() + 1),
            .kind = META_ITEM_INFO::Item,
            .parent = 1,
            .column = static_cast<std::int16_t>(column / nodeBase) });
        text::SetField(all.back().name, name);
    }
    return Copy(all, most, static_cast<META_ITEM_INFO*>(items));
}

// ---- Files

int INFO_CarryoutFunc(int function, const void* request, int length, void*, int* answerLength, long)
{
    constexpr std::string_view start = "stock_";
    // Cleared before the checks, so that the caller finds 0 whichever way the call ends.
    if (answerLength)
        *answerLength = 0;
    if (function != WriteInfoFile || !request || length < static_cast<int>(sizeof(InfoFileRequest::path)))
        return 0;
    const std::string path(text::Field(static_cast<const InfoFileRequest*>(request)->path));
    const std::string name = path.substr(text::FindLast(path, '\\') + 1);
    if (!name.starts_with(start) || !files::IsSafeName(name) || !(name.ends_with(".xml") || name.ends_with(".pdf")))
        return 0; // a page's link may have named it
    // From stock_600000.xml this takes the 6 characters between the prefix and the last dot,
    // 600000.
    const std::string code = name.substr(start.size(), name.rfind('.') - start.size());
    std::string document = "<?xml version=\"1.0\" encoding=\"GBK\"?>\r\n<news code=\"" + EscapeHtml(code) + "\">\r\n";
    // The request names no market, so the store is asked directly and not through NewsOf.
    for (const NewsEntry* entry : g_news.Of(code))
        document +=
            text::Format("<item 日期=\"%d\" 时间=\"%06d\" 标题=\"%s\"/>\r\n", entry->date, entry->time, EscapeHtml(entry->title).c_str());
    return files::Replace(path, document + "</news>\r\n");
}

int INFO_AskGGCjzx(int kind, int market, const char* code, int isLight)
{
    struct Page
    {
        const char* start;
        const char* heading;
    };
    constexpr Page pages[] = { { "rp", "研究报告" }, { "pj", "投资评级" }, { "hy", "行业资讯" }, { "gg", "公司公告" }, { "xw", "公司新闻" },
        { "gw", "个股备忘" }, { "pj2", "综合评级" } };
    // The code becomes part of a file name below, so it has to pass as one. Kind 3 with 600000
    // gives gg600000.htm.
    if (kind < 0 || kind >= static_cast<int>(std::size(pages)) || !code || !files::IsSafeName(code))
        return 0;
    std::vector<TitleRecord> titles;
    for (const NewsEntry* entry : NewsOf(market, code)) {
        TitleRecord& title = titles.emplace_back(TitleRecord { .item = entry->item, .folder = entry->date, .order = entry->time });
        text::SetField(title.text, entry->title);
    }
    const std::string folder = userfiles::WritablePath(g_installFolder + "webs\\web_cache");
    files::CreateFolder(folder);
    // The message goes out only once the page has been written; if writing fails the frame hears
    // nothing and gets 0.
    if (!files::Replace(folder + "\\" + pages[kind].start + code + ".htm", MakeTitlePage(pages[kind].heading, titles, isLight != 0)))
        return 0;
    Tell("GGCjzxTitleOK", 0, 0);
    return 1;
}

// ---- Page scripts

int INFO_PY_RemoteCall(int, int, const char*, int, int) { return 0; }
// The assignment is also the return value, so the caller gets a length of 0 and a result of 0.
int INFO_PY_GetRemoteCallResult(void*, int* length, int) { return length ? *length = 0 : 0; }
int INFO_PY_GetCJZXTitle(int, int, int, int, const char*, const char*, int, int, int) { return 0; }
int INFO_PY_GetCJZXTitleResult(void*, int* length, int) { return length ? *length = 0 : 0; }
int INFO_PY_GetCJZXContent(int, int, int, int, int, int, int) { return 0; }
int INFO_PY_GetCJZXContentResult(void*) { return 0; }
