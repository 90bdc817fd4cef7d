/*
 * Moves the marked row and the first shown row, and decides what the mark holds on to when rows
 * change places. GoTo holds the instrument, TurnPage only the row, until OnPageAnswered or Stay
 * lets Follow move the mark again. If Follow carries the mark out of sight, m_left keeps the row
 * where it stood, and GetStart begins the next step there.
 */
#include "data/grids/ListPosition.h"

#include <utility>

// What opens below the list covers its last rows. The marked one stays in sight, and goes back to its place with the room.
void CListPosition::SetRoom(int rows)
{
    const int room = std::max(1, rows);
    if (room == m_room)
        return;
    const bool wasInSight = IsInSight(m_current);
    m_room = room;
    // With 20 rows of room, first row 0 and mark 15, a room of 10 moves the first row to 15 - 10 +
    // 1 = 6. When the room is 20 again, 6 still equals m_pushedTo and the first row returns to 0.
    // If the user has scrolled meanwhile, his position stays.
    if (m_first == m_pushedTo)
        m_first = m_pushedFrom;
    m_pushedFrom = m_first;
    if (wasInSight)
        m_first = std::max(m_first, m_current - m_room + 1);
    m_pushedTo = m_first == m_pushedFrom ? -1 : m_first;
}

void CListPosition::SetCount(int rows)
{
    if (rows < std::exchange(m_count, rows))
        m_first = std::min(m_first, GetLastFirst());
    m_current = std::clamp(m_current, 0, std::max(0, rows - 1));
}

void CListPosition::Begin()
{
    m_first = m_current = 0;
    m_left = m_pushedTo = -1;
    m_hold = Top;
}

void CListPosition::Leave()
{
    m_left = -1;
    m_hold = Top;
}

// ---- The user moves

// The hand goes on from where the mark was last seen.
int CListPosition::GetStart() const { return m_left >= 0 && !IsInSight(m_current) ? m_left : m_current; }

bool CListPosition::GoTo(int row)
{
    if (m_count == 0)
        return false;
    m_current = std::clamp(row, 0, m_count - 1);
    m_hold = Instrument;
    m_left = -1;
    const int before = m_first;
    if (m_current < m_first)
        m_first = m_current;
    else if (m_current >= m_first + m_room)
        m_first = m_current - m_room + 1;
    return m_first != before;
}

bool CListPosition::GoUp(bool staysInPage)
{
    const int start = GetStart();
    if (!IsInSight(start) || (start == m_first && staysInPage))
        return GoTo(GetLastShown());
    return start > 0 && GoTo(start - 1);
}

bool CListPosition::GoDown(bool staysInPage)
{
    const int start = GetStart();
    if (!IsInSight(start))
        return GoTo(GetLastShown());
    if (start == m_count - 1)
        return false;
    return GoTo(start == GetLastShown() && staysInPage ? m_first : start + 1);
}

bool CListPosition::TurnPage(bool forward)
{
    if (m_count <= m_room)
        return GoTo(forward ? m_count - 1 : 0);
    const int inPage = std::clamp(GetStart() - m_first, 0, m_room - 1);
    const bool isAtEnd = forward ? GetLastShown() == m_count - 1 : m_first == 0;
    // With 25 rows and room for 10, pages begin at 0, 10 and 20, and then at 0 again. Backwards
    // from 0 the page begins at 15, so that it is full.
    if (isAtEnd) {
        m_first = m_current = forward ? 0 : GetLastFirst();
    } else {
        m_first = forward ? m_first + m_room : std::max(0, m_first - m_room);
        m_current = std::min(m_first + inPage, m_count - 1);
    }
    m_left = -1;
    m_hold = Row;
    return true;
}

bool CListPosition::ScrollTo(int first)
{
    first = std::clamp(first, 0, std::max(0, m_count - 1));
    m_left = -1;
    return std::exchange(m_first, first) != first;
}

// ---- Rows change places

// Also out of sight: the next order or alarm is for that instrument.
void CListPosition::Follow(int row)
{
    const int before = m_current;
    if (FollowsInstrument() && row >= 0)
        m_current = std::min(row, std::max(0, m_count - 1));
    // Only the step that takes the mark out of sight sets m_left; later moves out there leave it
    // alone.
    if (IsInSight(before) && !IsInSight(m_current))
        m_left = before;
}

void CListPosition::OnPageAnswered()
{
    if (m_hold == Row)
        m_hold = AnsweredRow;
}

void CListPosition::Stay()
{
    if (m_hold != Instrument)
        m_hold = AnsweredRow;
}

void CListPosition::ComeBack()
{
    if (m_hold != AnsweredRow || !IsInSight(GetStart()))
        return;
    m_current = GetStart();
    m_hold = Row;
}
