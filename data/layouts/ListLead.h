#pragma once

// When the charts of a layout follow the list in which the user moves. A hand that runs through a list is not followed row by row: the
// charts show the row at which it stops.

#include <cstdint>
#include <optional>

class CListLead
{
public:
    static constexpr unsigned Pause = 200; // milliseconds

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

    void Drop() { m_late.slot = m_guessingSlot = -1; } // he has turned to something else

private:
    int m_guessingSlot = -1;
    Row m_late { -1, -1, false };
    std::uint64_t m_lastFollowed = 0;
};
