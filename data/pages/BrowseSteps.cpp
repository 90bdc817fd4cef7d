#include "data/pages/BrowseSteps.h"

#include "data/ids/Messages.h"
#include "data/pages/PageServices.h"

static bool IsLoadedInParts(const GridRowList& page) { return page.sortState != 0 && IsCodePageKind(page); }

int StepThroughTable(int index, bool forward)
{
    const int first = index < FirstExtendedIndex ? 0 : FirstExtendedIndex;
    const int count = g_stockTable->GetCount(first == 0 ? MainCount : ExtendedCount);
    return count > 0 ? first + (index - first + (forward ? 1 : count - 1)) % count : -1;
}

void CBrowseSteps::SetList(IndexList list, const GridRowList* page)
{
    m_list = std::move(list);
    m_page = page ? *page : GridRowList();
    const bool isInParts = IsLoadedInParts(m_page);
    if (!isInParts)
        std::erase(m_list, -1); // rows without an instrument
    m_isLoaded.assign(m_list.size(), !isInParts);
    const int count = static_cast<int>(m_list.size()), first = std::clamp(m_page.firstRow, 0, count);
    std::fill_n(m_isLoaded.begin() + first, std::clamp(m_page.fullPageRows, 0, count - first), true);
}

void CBrowseSteps::Renumber(const std::function<int(int)>& numberOf)
{
    for (std::int16_t& index : m_list)
        index = static_cast<std::int16_t>(index < 0 ? -1 : numberOf(index));
    SetList(std::move(m_list), nullptr);
}

GridRowList CBrowseSteps::GetList() const
{
    GridRowList list = m_page;
    list.rows = m_list;
    return list;
}

int CBrowseSteps::Find(int stock, int from) const
{
    const int count = static_cast<int>(m_list.size());
    for (int i = 0; i < count; ++i) {
        const int place = (std::max(from, 0) + i) % count;
        if (m_list[static_cast<size_t>(place)] == stock)
            return place;
    }
    return -1;
}

int CBrowseSteps::Hold(int stock, int from)
{
    const int place = Find(stock, from);
    if (place >= 0)
        m_isLoaded[static_cast<size_t>(place)] = true;
    return place;
}

int CBrowseSteps::Locate(int place)
{
    if (place < 0 || m_isLoaded[static_cast<size_t>(place)])
        return place;
    const int stock = m_list[static_cast<size_t>(place)];
    GridRowList page = GetList();
    page.firstRow = place;
    constexpr LPARAM aroundIt = 1; // the rows among which the host has this one, else those from this row on
    if (SendToFrame(WM_FETCH_BROWSE_LIST, reinterpret_cast<WPARAM>(&page), aroundIt) && std::ssize(page.rows) == std::ssize(m_list)) {
        page.fullPageRows = page.pageRows;
        SetList(page.rows, &page);
    }
    return Hold(stock);
}

void CBrowseSteps::Replace(int place, int stock)
{
    std::int16_t& at = m_list[static_cast<size_t>(place)];
    std::ranges::replace(m_list, static_cast<std::int16_t>(stock), std::int16_t { at }); // where that one stood
    at = static_cast<std::int16_t>(stock);
    m_isLoaded[static_cast<size_t>(place)] = true;
}

void CBrowseSteps::Forget()
{
    GridRowList list = GetList();
    list.fullPageRows = 0;
    SetList(list.rows, &list);
}

void CBrowseSteps::Load(int first, int count, bool forward)
{
    count = std::min(count, static_cast<int>(m_list.size()) - first);
    for (int i = 0; i < count; ++i) {
        const int place = forward ? first + i : first + count - 1 - i;
        if (!m_isLoaded[static_cast<size_t>(place)] && !Fetch(place, forward))
            return;
    }
}

int CBrowseSteps::StepBrowse(int current, bool forward)
{
    if (current < 0)
        return -1;
    const int now = Locate(Find(current));
    if (now < 0) {
        SetList({}, nullptr);
        return StepThroughTable(current, forward);
    }

    const auto count = static_cast<int>(m_list.size());
    const int place = (now + (forward ? 1 : count - 1)) % count;
    Load(place, 1, forward);
    return m_list[static_cast<size_t>(place)];
}

int CBrowseSteps::StepBrowse(int current, bool forward, const GridRowList& page)
{
    const auto order = std::tuple(page.category, page.block, page.sortColumn, page.sortState);
    if (current != m_lastStep || order != m_steppedOrder || !IsLoadedInParts(page))
        SetList(page.rows, &page);
    m_steppedOrder = order;
    return m_lastStep = StepBrowse(current, forward);
}

// A grid that the host sorts knows only the rows around those that it shows; the others stand in any order. What the host
// tells fills the places from this one on. Those that are known already keep their instruments: the user has seen them there.
bool CBrowseSteps::Fetch(int place, bool forward)
{
    const int count = static_cast<int>(m_list.size()), room = std::max(m_page.pageRows, 1);
    m_page.firstRow = forward ? place : std::max(place + 1 - room, 0);
    m_page.rows = m_list;
    if (!SendToFrame(WM_FETCH_BROWSE_LIST, reinterpret_cast<WPARAM>(&m_page)) || std::ssize(m_page.rows) != std::ssize(m_list))
        return false;
    m_page.fullPageRows = 0;

    IndexList told(m_page.rows.begin() + m_page.firstRow, m_page.rows.begin() + (forward ? std::min(place + room, count) : place + 1));
    if (!forward)
        std::ranges::reverse(told);
    for (int to = place; const std::int16_t stock : told) {
        const auto found = std::ranges::find(m_list, stock);
        if (found == m_list.end() || m_isLoaded[static_cast<size_t>(found - m_list.begin())])
            continue;
        std::swap(*found, m_list[static_cast<size_t>(to)]);
        m_isLoaded[static_cast<size_t>(to)] = true;
        to += forward ? 1 : -1;
        if (to < 0 || to >= count || m_isLoaded[static_cast<size_t>(to)])
            break;
    }
    return m_isLoaded[static_cast<size_t>(place)] = true;
}
