/*
 * Steps from one instrument to the next or the one before, wrapping at the ends. The list that was
 * set comes first; an instrument it lacks drops the list, and the step goes through the table's
 * main or extended range. A negative list entry is a row not yet known, which Fetch asks the frame
 * for.
 */
#include "data/info/texts/BrowseSteps.h"

#include "data/ids/Messages.h"
#include "data/pages/PageServices.h"

namespace
{

int StepInTable(int current, bool forward)
{
    const int first = current < FirstExtendedIndex ? 0 : FirstExtendedIndex;
    const int count = g_stockTable->GetCount(first == 0 ? MainCount : ExtendedCount);
    // Adding count - 1 steps back without a negative remainder: with 3 entries, 0 goes to (0 + 2)
    // % 3 = 2.
    return count > 0 ? first + (current - first + (forward ? 1 : count - 1)) % count : -1;
}

} // namespace

void CBrowseSteps::SetList(IndexList list, const GridRowList* page)
{
    m_list = std::move(list);
    m_page = page ? *page : GridRowList();
}

void CBrowseSteps::Renumber(const std::function<int(int)>& numberOf)
{
    for (std::int16_t& index : m_list)
        index = static_cast<std::int16_t>(index < 0 ? -1 : numberOf(index));
    std::erase(m_list, -1);
    m_page = {};
}

int CBrowseSteps::StepBrowse(int current, bool forward)
{
    if (current < 0)
        return -1;
    const auto found = std::ranges::find(m_list, current);
    if (found == m_list.end()) {
        SetList({}, nullptr);
        return StepInTable(current, forward);
    }

    const auto count = static_cast<int>(m_list.size());
    const int place = (static_cast<int>(found - m_list.begin()) + (forward ? 1 : count - 1)) % count;
    // Backwards the page ends at the wanted row: for row 30 and 20 rows it starts at 11.
    if (m_list[static_cast<size_t>(place)] < 0)
        Fetch(forward ? place : std::max(place + 1 - m_page.pageRows, 0));
    // Fetch may have replaced the list with a shorter one.
    return place < std::ssize(m_list) ? m_list[static_cast<size_t>(place)] : -1;
}

// A grid that the host sorts knows only the rows around those that it shows.
void CBrowseSteps::Fetch(int firstRow)
{
    if (!m_page.isValid || !IsCodePageKind(m_page))
        return;
    m_page.firstRow = firstRow;
    m_page.rows = m_list;
    SendToFrame(WM_FETCH_BROWSE_LIST, reinterpret_cast<WPARAM>(&m_page));
    if (!m_page.rows.empty())
        m_list = m_page.rows;
}
