#pragma once

// Whether and when the charts of a layout follow the list in which the user moves. A hand that runs through a list is not followed
// row by row: the charts show the row at which it stops.

#include <cstdint>
#include <optional>

class CListLead
{
public:
    static constexpr unsigned Pause = 200; // milliseconds

    // The user has gone to a row of this list, which its charts don't show yet, if they follow at all.
    void GoTo(int slot)
    {
        m_aheadSlot = slot;
        DropLate();
    }
    int GetAheadSlot() const { return m_aheadSlot; } // -1: the charts show what their lists mark
    void CatchUp()                                   // now they do, or the user has typed another instrument
    {
        m_aheadSlot = m_guessingSlot = -1;
        DropLate();
    }

    // They are to follow.
    struct Row
    {
        int slot;
        int code;       // below 0: no instrument
        bool isGuessed; // the host has yet to tell what stands there
    };
    enum Answer { Nothing, FollowNow, FollowLater, AwaitHost };
    Answer Ask(const Row& row, int shownCode, bool isBusy, std::uint64_t now);
    void Rest(std::uint64_t now) { m_lastFollowed = now; } // for one pause nothing is followed at once

    std::optional<int> TakeLate(int focusSlot); // when the pause is over: the instrument to follow to
    bool TakeKnown(int slot);                   // the host has told what stands in the row: ask again

    void DropLate() { m_late.slot = -1; }

private:
    int m_aheadSlot = -1;
    int m_guessingSlot = -1;
    Row m_late { -1, -1, false };
    std::uint64_t m_lastFollowed = 0;
};
