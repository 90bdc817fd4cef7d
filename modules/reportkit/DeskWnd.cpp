/*
 * Lets the user pick a list of instruments and tick figures in a tree, and shows both as a grid
 * that the terminal's quotes keep current. The ticked figures become the columns and the chosen
 * list the rows, while a timer refills the values and asks the terminal for quotes. The combo box
 * and m_blocks run in parallel, m_shown holds the names of the present columns, and
 * m_secondsSinceAsked paces the requests. Open has to come before SetScheme and Load, which work
 * on the child windows that it creates. Waiting for quotes or managing scripts may end with the
 * window destroyed, so the handle is tested before members are used again.
 */
#include "modules/reportkit/DeskWnd.h"

#include "modules/api/IndicatorDesk.h"
#include "modules/api/InstrumentKey.h"
#include "modules/api/ModuleRequests.h"
#include "modules/common/Markup.h"
#include "modules/reportkit/ScriptIndicators.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"
#include "platform/ui/ControlOptions.h"
#include "platform/ui/KeyGuard.h"

namespace
{

// The message map tells the children apart by these numbers, so no two may be equal.
enum Child { ListsChild = 1, FiguresChild = 2, GridChild = DeskTable, ManageChild = DeskManageButton };
constexpr int sideWidth = 180, listsHeight = 24, buttonHeight = 26, gap = 4;
constexpr unsigned everySecond = 1000;
// Counted in timer ticks, and only in those that find the window visible.
constexpr int secondsBetweenQuotes = 5;
constexpr std::string_view columnsKey = "Columns=";
constexpr const char* favorites = "自选股";

// "Columns=现价|涨幅%"
std::vector<std::string> ReadScheme(const std::string& path)
{
    std::vector<std::string> names;
    const std::string text = ReadMarkupFile(path);
    for (const std::string_view line : text::Split(text, '\n')) {
        if (!line.starts_with(columnsKey))
            continue;
        // Split cuts at '\n' alone, but KeepChoice ends the line with "\r\n". Trim takes off the
        // '\r', which would else cling to the last name and keep it from matching a figure.
        for (const std::string_view name : text::Split(text::Trim(line.substr(columnsKey.size())), '|'))
            names.emplace_back(name);
    }
    return names;
}

} // namespace

BEGIN_MESSAGE_MAP(CFigureTree, CXHtmlTree)
    ON_WM_SETFOCUS()
    ON_WM_KILLFOCUS()
END_MESSAGE_MAP()

void CFigureTree::OnSetFocus(CWnd*) { DimChoice(*this, false); }
void CFigureTree::OnKillFocus(CWnd*) { DimChoice(*this, true); }

BEGIN_MESSAGE_MAP(CDeskWnd, CWnd)
    ON_WM_SIZE()
    ON_WM_ERASEBKGND()
    ON_WM_TIMER()
    ON_CBN_SELCHANGE(ListsChild, OnListChosen)
    ON_COMMAND(ManageChild, OnManage)
    ON_NOTIFY(XTN_CHECKED, FiguresChild, OnFigureChecked)
    ON_NOTIFY(LVN_COLUMNCLICK, GridChild, OnColumnClicked)
    ON_NOTIFY(NM_DBLCLK, GridChild, OnInstrumentOpened)
    ON_NOTIFY(NM_RETURN, GridChild, OnInstrumentOpened)
END_MESSAGE_MAP()

bool CDeskWnd::Open(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    constexpr std::uint32_t child = WS_CHILD | WS_VISIBLE | WS_TABSTOP;
    // The 300 pixels of the combo box include its dropped-down list.
    if (!Create("IndicatorDesk", "", style, rect, parent, id)
        || !m_lists.Create(child | CBS_DROPDOWNLIST, CRect(0, 0, sideWidth, 300), this, ListsChild)
        || !m_figures.Create(child | WS_BORDER | TVS_HASBUTTONS | TVS_LINESATROOT, CRect(), this, FiguresChild)
        || !m_grid.Create(child | WS_BORDER | LVS_REPORT | LVS_SINGLESEL | LVS_SHOWSELALWAYS, CRect(), this, GridChild)
        || !m_manage.Create("指标管理...", child | BS_PUSHBUTTON, CRect(), this, ManageChild))
        return false;
    m_figures.Initialize(true);
    m_grid.SetExtendedStyle(LVS_EX_FULLROWSELECT);

    ReadLists();
    SetTimer(1, everySecond);
    // Most children were created with empty rectangles, so they are laid out here instead of at
    // the next change of size.
    OnSize(0, GetClientRect().Width(), GetClientRect().Height());
    return true;
}

// The user's scheme wins over the given one. If neither names a column, the figures of the first
// group are taken: of the groups A, A, B, the two in A.
void CDeskWnd::SetScheme(const std::string& scheme, const std::string& userScheme)
{
    m_userScheme = userScheme;
    std::vector<std::string> chosen = ReadScheme(userScheme);
    if (chosen.empty())
        chosen = ReadScheme(scheme);
    if (chosen.empty()) {
        for (const DeskIndex& index : m_desk.Indexes()) {
            if (index.group == m_desk.Indexes().front().group)
                chosen.push_back(index.name);
        }
    }
    // Names that the desk doesn't know drop out here, since TakeColumns reads the choice back from
    // the tree.
    FillFigures(chosen);
    TakeColumns();
}

int CDeskWnd::Load(const std::string& quoteIndexes, const std::string& systemIndexes, const std::string& userIndexes,
    const std::string& scheme, const std::string& userScheme)
{
    if (!m_desk.Load(quoteIndexes, systemIndexes, userIndexes))
        return 0;
    SetScheme(scheme, userScheme);
    return 1;
}

// DeskFreshQuotes waits for the quotes of all rows; other commands read the lists again. Either
// way the grid is then filled from what the market reader holds. 0 means that the window went away
// during the wait, so no member may be touched after it.
int CDeskWnd::Command(int command, const std::string&, const std::string&)
{
    if (command != DeskFreshQuotes)
        ShowListAgain();
    else if (!WaitForQuotes())
        return 0;
    m_grid.Refresh(m_market);
    return 1;
}

void CDeskWnd::ReadLists()
{
    const int row = m_lists.GetCurSel();
    // A copy, because m_blocks is emptied next. Without a selection the search starts from the
    // favorites.
    const MarketBlock before = row < 0 ? MarketBlock { .name = favorites } : m_blocks[static_cast<size_t>(row)];
    m_blocks.clear();
    for (const auto kind : { CMarketReader::Categories, CMarketReader::UserBlocks, CMarketReader::Industries, CMarketReader::Concepts }) {
        for (MarketBlock& block : m_market.GetBlocks(kind))
            m_blocks.push_back(std::move(block));
    }
    m_lists.ResetContent();
    // The entries go in by the order of m_blocks, so the selected row is also the index of its
    // block. Sorting the combo box would break that.
    for (const MarketBlock& block : m_blocks)
        m_lists.AddString(block.name + (block.hasOthers ? " (仅深沪)" : ""));

    auto chosen = std::ranges::find_if(
        m_blocks, [&before](const MarketBlock& block) { return block.kind == before.kind && block.name == before.name; });
    if (chosen == m_blocks.end()) // it may have got another name
        chosen = std::ranges::find(m_blocks, before.members, &MarketBlock::members);
    // Without an earlier selection before.members is empty, so the search by members may have hit
    // an empty list; the second half of the test sends it on to the first list that has members.
    // The test for the end must stand first, as chosen is dereferenced after it.
    if (chosen == m_blocks.end() || (row < 0 && chosen->members.empty()))
        chosen = std::ranges::find_if(m_blocks, [](const MarketBlock& block) { return !block.members.empty(); });
    m_lists.SetCurSel(static_cast<int>(chosen - m_blocks.begin()));
}

// The reference points into m_blocks and is good only until ReadLists runs again.
const std::vector<MarketInstrument>& CDeskWnd::GetMembers() const
{
    static const std::vector<MarketInstrument> none;
    const int chosen = m_lists.GetCurSel();
    return chosen < 0 ? none : m_blocks[static_cast<size_t>(chosen)].members;
}

// The user's blocks may hold others. Where this one does, the user's row stays his.
void CDeskWnd::ShowListAgain()
{
    // A copy, since ReadLists replaces the blocks. If the members are the same, the grid keeps its
    // rows, selection and scroll position.
    const std::vector<MarketInstrument> before = GetMembers();
    ReadLists();
    if (GetMembers() == before)
        return;
    // Noted before ShowList replaces the rows that At points into. The key is kept and not the row
    // number, because the instrument may now stand in another row.
    const MarketInstrument* chosen = m_grid.At(m_grid.GetNextItem(-1, LVNI_SELECTED));
    const std::string key = chosen ? MakeInstrumentKey(chosen->market, chosen->code) : "";
    ShowList();
    for (int row = 0; row < m_grid.GetItemCount(); ++row) {
        if (KeysOfRows(row, row + 1) != key)
            continue;
        m_grid.SetItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
        m_grid.EnsureVisible(row);
    }
}

void CDeskWnd::FillFigures(const std::vector<std::string>& chosen)
{
    m_figures.DeleteAllItems();
    HTREEITEM group = nullptr;
    const auto& indexes = m_desk.Indexes();
    for (size_t i = 0; i < indexes.size(); ++i) {
        // A new node starts wherever the group's name changes, so the figures of a group must
        // stand together: A, B, A would give two nodes A. The test for null comes first and keeps
        // i - 1 from being used when i is 0.
        if (!group || indexes[i].group != indexes[i - 1].group)
            group = m_figures.InsertItem(indexes[i].group);
        const HTREEITEM item = m_figures.InsertItem(indexes[i].name, group);
        m_figures.SetCheck(item, std::ranges::find(chosen, indexes[i].name) != chosen.end());
        // A node can be expanded only once it has a child, so this follows the insertion.
        m_figures.Expand(group, TVE_EXPAND);
    }
}

// The names come in the order of the tree, which is that of the desk's indexes. A scheme with
// 涨幅%|现价 still gives 现价 first if the desk lists it first.
std::vector<std::string> CDeskWnd::Chosen() const
{
    std::vector<std::string> names;
    for (HTREEITEM group = m_figures.GetRootItem(); group; group = m_figures.GetNextSiblingItem(group)) {
        for (HTREEITEM item = m_figures.GetChildItem(group); item; item = m_figures.GetNextSiblingItem(item)) {
            if (m_figures.GetCheck(item))
                names.push_back(m_figures.GetItemText(item));
        }
    }
    return names;
}

void CDeskWnd::TakeColumns()
{
    m_shown = Chosen();
    std::vector<DeskIndex> columns;
    // Find is dereferenced untested, because the names come from a tree built from the same
    // indexes. After a change of the desk's indexes, FillFigures must run before this.
    for (const std::string& name : m_shown)
        columns.push_back(*m_desk.Find(name));
    m_grid.SetColumns(std::move(columns));
    ShowList();
}

void CDeskWnd::OnListChosen()
{
    if (const auto scripts = m_desk.Scripts())
        scripts->LetStoppedRun(); // this list may be shorter
    ShowList();
}

void CDeskWnd::ShowList()
{
    m_grid.SetInstruments(GetMembers(), m_market);
    // Counts the full interval as passed, so that AskForQuotes asks at once, even for the same
    // keys.
    m_secondsSinceAsked = secondsBetweenQuotes; // a ranking waits for the quotes of the new rows
    AskForQuotes();
}

// What the user has newly written shows at once, unless the desk and its page have gone meanwhile.
void CDeskWnd::OnManage()
{
    const std::vector<DeskIndex> before = m_desk.Indexes();
    // The window may be destroyed while Manage runs. This copy of the handle can be tested without
    // touching the object, and the local pointer below keeps the scripts alive through the call.
    const HWND self = m_hWnd;
    if (const std::shared_ptr<CScriptIndicators> scripts = m_desk.Scripts())
        scripts->Manage(*this);
    if (!IsWindow(self))
        return;
    m_desk.ListScripts();
    // Figures whose names the desk didn't have before join those on show, and so come up ticked.
    std::vector<std::string> chosen = m_shown;
    for (const DeskIndex& index : m_desk.Indexes()) {
        if (std::ranges::find(before, index.name, &DeskIndex::name) == before.end())
            chosen.push_back(index.name);
    }
    FillFigures(chosen);
    // Also true when a shown figure has been deleted, as it has no node in the tree any more. An
    // unchanged choice leaves the columns and the user's file alone.
    if (Chosen() != m_shown)
        KeepChoice();
}

void CDeskWnd::KeepChoice()
{
    // Must come first, as it sets m_shown, from which the line is made.
    TakeColumns();
    std::string line(columnsKey);
    // Only the first name has the address of front(), so two names give Columns=现价|涨幅% without a
    // leading bar.
    for (const std::string& name : m_shown)
        line += (&name == &m_shown.front() ? "" : "|") + name;
    if (!m_userScheme.empty())
        userfiles::Write(m_userScheme, line + "\r\n");
}

void CDeskWnd::OnColumnClicked(NMHDR* header, LRESULT*)
{
    // Rows out of sight have old quotes or none, and must be ranked too.
    const int column = reinterpret_cast<const NMLISTVIEW*>(header)->iSubItem;
    // If the rows fit on one page, the timer keeps them fresh and no wait is needed. The wait
    // stands last, so it happens only when the ranking calls for it; false means the window is
    // gone.
    if (m_grid.FollowsQuotes(column) && m_grid.GetItemCount() > m_grid.GetCountPerPage() && !WaitForQuotes())
        return;
    m_grid.Refresh(m_market);
    m_grid.SortBy(column);
}

// The handle is copied first, because after the command the object itself may no longer exist.
// Without rows or a callback nothing is asked.
bool CDeskWnd::WaitForQuotes()
{
    const HWND self = m_hWnd;
    std::string keys = KeysOfRows(0, m_grid.GetItemCount());
    char none[24] = {};
    if (m_command && !keys.empty())
        m_command(none, 0, keys.data(), static_cast<long>(keys.size()), ModuleRefreshQuotes, 0, 0);
    return IsWindow(self);
}

void CDeskWnd::OnInstrumentOpened(NMHDR*, LRESULT*)
{
    const MarketInstrument* instrument = m_grid.Current();
    if (!instrument || !m_command)
        return;
    std::string key = MakeInstrumentKey(instrument->market, instrument->code);
    char code[24] = {};
    text::SetField(code, instrument->code);
    m_command(code, instrument->market, key.data(), static_cast<long>(key.size()), ModuleShowList, 0, 0);
}

void CDeskWnd::OnTimer(std::uintptr_t)
{
    // While hidden, the desk neither refills its rows nor counts the seconds, so it asks for
    // nothing.
    if (!IsWindowVisible())
        return;
    constexpr int secondsUntilAnswered = 2;
    const bool isRanking = m_grid.IsRanking();
    // The increment stands left of && so that it happens whether or not there is a ranking. A
    // ranking fills all its rows once, two ticks after the request, to give the answer time to
    // arrive; at other ticks the rows in sight are enough.
    if (++m_secondsSinceAsked == secondsUntilAnswered && isRanking)
        m_grid.Refresh(m_market);
    else
        m_grid.RefreshVisible(m_market);
    if (isRanking)
        m_grid.Sort();
    AskForQuotes();

    const auto scripts = m_desk.Scripts();
    if (const std::string stopped = scripts ? scripts->TakeStopped() : ""; !stopped.empty()) // the desk may be gone behind the message
        MessageBox("以下指标没有取得数值:" + stopped, "提示", MB_ICONINFORMATION | MB_SERVICE_NOTIFICATION);
}

// The terminal holds only quotes that somebody asked for: those in sight are asked for when they come there, and kept fresh. A
// ranking needs those of all rows.
void CDeskWnd::AskForQuotes()
{
    const bool isRanking = m_grid.IsRanking();
    const int first = isRanking ? 0 : std::max(m_grid.GetTopIndex(), 0);
    // One row more than a page holds, for the one that the lower edge cuts off. KeysOfRows clips
    // the end to the number of rows.
    std::string keys = KeysOfRows(first, isRanking ? m_grid.GetItemCount() : first + m_grid.GetCountPerPage() + 1);
    // Rows newly scrolled into sight are asked for at once, the same rows every five seconds.
    // Sorting changes the order of a ranking's keys though the instruments stay the same, so there
    // only the time counts.
    if (!m_command || keys.empty() || ((isRanking || keys == m_askedKeys) && m_secondsSinceAsked < secondsBetweenQuotes))
        return;
    // Noted before the command goes out, so that a call arriving during it finds the request
    // already counted.
    m_askedKeys = keys;
    m_secondsSinceAsked = 0;
    char none[24] = {};
    m_command(none, 0, keys.data(), static_cast<long>(keys.size()), ModuleQueueQuotes, ModuleMainWindow, 0);
}

// The keys follow one another without a separator. An empty range gives an empty string, which the
// callers take as nothing to ask for.
std::string CDeskWnd::KeysOfRows(int first, int end) const
{
    std::string keys;
    for (int row = first; row < std::min(end, m_grid.GetItemCount()); ++row)
        keys += MakeInstrumentKey(m_grid.At(row)->market, m_grid.At(row)->code);
    return keys;
}

void CDeskWnd::OnSize(unsigned, int width, int height)
{
    m_lists.MoveWindow(gap, gap, sideWidth - gap, 300);
    // At a height of 400 the tree starts at 32 and is 334 high, so it ends at 366, one gap above
    // the button at 370. The maximum keeps a very low window from giving a negative height.
    m_figures.MoveWindow(gap, listsHeight + 2 * gap, sideWidth - gap, std::max(height - listsHeight - buttonHeight - 4 * gap, 0));
    m_manage.MoveWindow(gap, height - buttonHeight - gap, sideWidth - gap, buttonHeight);
    m_grid.MoveWindow(sideWidth + gap, gap, std::max(width - sideWidth - 2 * gap, 0), std::max(height - 2 * gap, 0));
    // A taller grid brings rows into sight whose quotes may not have been asked for yet.
    AskForQuotes();
}

bool CDeskWnd::OnEraseBkgnd(CDC* dc)
{
    dc->FillSolidRect(GetClientRect(), GetTheme().panel);
    return true;
}
