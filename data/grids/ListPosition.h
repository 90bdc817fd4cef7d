#pragma once

// Where the user is in a list: which rows show, and which one is marked. It counts rows and knows nothing of what stands in them.

#include <algorithm>

class CListPosition
{
public:
    void SetRoom(int rows);  // whole rows that fit
    void SetCount(int rows); // a list that became shorter still fills the page
    void Begin();            // another list, or another order: at its top
    void Leave();            // the user has turned to something that isn't here

    int GetCount() const { return m_count; }
    int GetRoom() const { return m_room; }
    int GetFirst() const { return m_first; }
    int GetShown() const { return std::min(m_room, m_count - m_first); }
    int GetLastShown() const { return m_first + GetShown() - 1; }
    int GetLastFirst() const { return std::max(0, m_count - m_room); } // where the scroll bar ends
    int GetCurrent() const { return m_current; }
    bool IsInSight(int row) const { return row >= m_first && row <= GetLastShown(); }

    // The user moves. True: other rows show now.
    bool GoTo(int row);
    bool GoUp(bool staysInPage);
    bool GoDown(bool staysInPage);
    bool TurnPage(bool forward); // from the last to the first one and back
    bool ScrollTo(int first);    // the mark stays

    // Rows change places. He stays with the instrument that he went to. A turned page shows old rows at first: until they are answered,
    // he stays on the one that it brought, and then with what stands there, as long as he looks at the page.
    bool HasMoved() const { return m_hold != Top; }
    bool HasChosen() const { return m_hold == Instrument; }
    bool FollowsInstrument() const { return m_hold == Instrument || m_hold == AnsweredRow; }
    void Follow(int row); // where that instrument stands now; -1: it is gone
    void OnPageAnswered();
    void Stay();     // with what stands in his row, also if he has only opened the list
    void ComeBack(); // from another page of the program

private:
    enum Hold { Top, Row, AnsweredRow, Instrument };

    int GetStart() const; // where the next step begins

    int m_room = 1;
    int m_count = 0;
    int m_first = 0;
    int m_current = 0;
    int m_pushedFrom = 0, m_pushedTo = -1; // the first row before and since the list shrank over the marked one; -1: it didn't
    int m_left = -1;                       // where the marked instrument stood when it moved out of sight
    Hold m_hold = Top;
};
