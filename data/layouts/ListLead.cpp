#include "data/layouts/ListLead.h"

#include <utility>

CListLead::Answer CListLead::Ask(const Row& row, int shownCode, bool isBusy, std::uint64_t now)
{
    Drop();
    m_guessingSlot = row.isGuessed ? row.slot : -1;
    if (row.isGuessed)
        return AwaitHost;
    if (row.code < 0)
        return Nothing;
    if (!isBusy && now - m_lastFollowed >= Pause)
        return FollowNow;
    if (row.code == shownCode) // back at what the charts show
        return Nothing;
    m_late = row;
    return FollowLater;
}

std::optional<int> CListLead::TakeLate(int focusSlot)
{
    const int slot = std::exchange(m_late.slot, -1);
    return slot >= 0 && slot == focusSlot ? std::optional(m_late.code) : std::nullopt;
}

bool CListLead::TakeKnown(int slot) { return std::exchange(m_guessingSlot, -1) == slot; }
