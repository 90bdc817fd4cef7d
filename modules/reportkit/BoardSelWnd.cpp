/*
 * Shows the market's sectors as a two-level tree with check boxes and turns the checked ones into
 * a list of security ids. CreatBoardSelWnd creates the window, then the tree inside it, and fills
 * it once through the session's query engine. Clicks and the space bar end in OnClick, where
 * TakeChecks compares the boxes with the remembered marks, brings groups and sectors into line,
 * and a change is sent to the registered window. GenSqlOption reads the boxes when asked.
 */
#include "modules/reportkit/BoardSelWnd.h"

#include "modules/api/ReportTables.h"
#include "modules/reportkit/Sessions.h"
#include "platform/base/Text.h"

#include <set>

namespace
{

constexpr int TreeId = 1;

struct BoardKind
{
    SectorKind kind;
    const char* title;
};
constexpr BoardKind boardKinds[] = {
    { IndustrySector, "行业板块" },
    { RegionSector, "地区板块" },
    { ConceptSector, "概念板块" },
    { StyleSector, "风格板块" },
};

// Without a session the answer is empty, so callers see no rows and need no check of their own.
QueryAnswer Ask(const std::string& query, std::span<const FilterPair> filters = {})
{
    const T2EEClientSession* session = GetGlobalMainT2EEClientSession();
    return session ? session->engine->Ask(query, filters) : QueryAnswer();
}

} // namespace

BEGIN_MESSAGE_MAP(CBoardSelWnd, CWnd)
    ON_WM_SIZE()
    ON_NOTIFY(NM_CLICK, TreeId, OnClick)
    ON_NOTIFY(NM_DBLCLK, TreeId, OnClick)
END_MESSAGE_MAP()

std::unique_ptr<CBoardSelWnd> CBoardSelWnd::CreatBoardSelWnd(CWnd* parent, const CRect& rect, std::uint32_t style, int id)
{
    // The tree fills the window, so border and focus are the tree's.
    const std::uint32_t passedOn = style & (WS_BORDER | WS_TABSTOP);
    const std::uint32_t treeStyle = passedOn | WS_CHILD | WS_VISIBLE | TVS_HASBUTTONS | TVS_LINESATROOT | TVS_CHECKBOXES;
    auto window = std::make_unique<CBoardSelWnd>();
    // The outer window must exist first, as it is the tree's parent. If either creation fails, the
    // unique_ptr destroys what there is.
    if (!window->Create("CBoardSelWnd", {}, style & ~passedOn, rect, parent, id)
        || !window->m_tree.Create(treeStyle, window->GetClientRect(), window.get(), TreeId))
        return nullptr;
    window->FillTree();
    return window;
}

void CBoardSelWnd::RegisterCheckBoxNotify(HWND window, unsigned message)
{
    m_notified = window;
    m_message = message;
}

std::string CBoardSelWnd::GenSqlOption() const
{
    FilterPair chosen { 1 };
    for (const Group& group : m_groups) {
        for (const Board& board : group.boards) {
            if (m_tree.GetCheck(board.item))
                chosen.values += board.key + ",";
        }
    }

    const QueryAnswer members = Ask(text::Format("select T002 from %d", SectorMemberTable), { &chosen, 1 });
    // A share may belong to several checked sectors; the set keeps it once and sorts the ids. The
    // views point into members, which therefore has to stay alive until the list is built.
    std::set<std::string_view> ids;
    for (size_t row = 0; row < members.rows.size(); ++row)
        ids.insert(members.Cell(row, 0));
    std::string list;
    for (const std::string_view id : ids)
        list.append(list.empty() ? "" : ",").append(id);
    return list;
}

// The tree tells nobody when the space bar has changed a box.
bool CBoardSelWnd::PreTranslateMessage(MSG* message)
{
    // By the time the key is released the tree has already changed the box. The message is still
    // passed on below.
    if (message->message == WM_KEYUP && message->wParam == VK_SPACE)
        OnClick(nullptr, nullptr);
    return CWnd::PreTranslateMessage(message);
}

void CBoardSelWnd::FillTree()
{
    for (const auto& [kind, title] : boardKinds) {
        const QueryAnswer sectors = Ask(text::Format("select T001,T002 from %d where T003=%d order by T002 asc", SectorTable, kind));
        // A kind without sectors gets no heading in the tree.
        if (sectors.rows.empty())
            continue;
        // The reference holds only until the next group is added, because the vector may then move
        // its elements; it is not used beyond this round.
        Group& group = m_groups.emplace_back(Group { m_tree.InsertItem(title) });
        for (size_t row = 0; row < sectors.rows.size(); ++row)
            group.boards.push_back({ m_tree.InsertItem(sectors.Cell(row, 0), group.item), std::string(sectors.Cell(row, 1)) });
    }
    if (!m_groups.empty())
        m_tree.Expand(m_groups.front().item, TVE_EXPAND);
}

// A group's box checks all its sectors, and is checked with the last of them.
bool CBoardSelWnd::TakeChecks(Group& group)
{
    // The box differs from the remembered mark only if the user has changed it, as every call ends
    // with both equal.
    const bool isGroupClicked = m_tree.GetCheck(group.item) != group.isChecked;
    bool hasChanged = false;
    for (Board& board : group.boards) {
        // A changed group box overrides all its sectors. Otherwise each sector's own box counts:
        // clearing one in a checked group leaves the group box as it was, so only that sector
        // changes.
        const bool isChecked = isGroupClicked ? !group.isChecked : m_tree.GetCheck(board.item);
        hasChanged |= isChecked != board.isChecked;
        board.isChecked = isChecked;
        m_tree.SetCheck(board.item, isChecked);
    }
    // Clearing one sector thus clears the group's box as well, and storing the mark with it keeps
    // the next call from taking this for a click on the group.
    group.isChecked = std::ranges::all_of(group.boards, &Board::isChecked);
    m_tree.SetCheck(group.item, group.isChecked);
    return hasChanged;
}

void CBoardSelWnd::OnSize(unsigned, int width, int height) { m_tree.MoveWindow(0, 0, width, height); }

void CBoardSelWnd::OnClick(NMHDR*, LRESULT*)
{
    // A click beside the boxes comes here too; it finds no difference and sends nothing.
    bool hasChanged = false;
    for (Group& group : m_groups)
        hasChanged |= TakeChecks(group);
    // Sent once, after all groups have been brought into line, so a receiver that calls
    // GenSqlOption at once reads the final marks.
    if (hasChanged)
        ::SendMessage(m_notified, m_message);
}
