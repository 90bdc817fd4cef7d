/*
 * Stateless helpers for the controls and rectangles of a caller's dialog. The date helpers build
 * on one another: both pickers get their range before either gets a date. The history helper only
 * reads the box and returns a new list, so the caller has to refill or store it.
 */
#include "data/controls/ControlHelpers.h"

#include "platform/base/Text.h"
#include "platform/ui/Controls.h"

#include <algorithm>

void PlayAlertBeep(bool question)
{
    constexpr std::uint32_t SimpleBeep = 0xFFFFFFFF;
    MessageBeep(question ? MB_ICONQUESTION : SimpleBeep);
    MessageBeep(question ? SimpleBeep : MB_ICONINFORMATION);
}

void SetDateTimeCtrlRange(CDateTimeCtrl& picker) { picker.SetDateRange(19800101, 20380101); }

void DropWideEnough(CComboBox& combo)
{
    // The width is estimated, not measured: 7 pixels for each byte and 24 besides. A longest text
    // of 10 bytes gives 94, an empty list 24.
    constexpr int letter = 7, besides = 24;
    size_t longest = 0;
    for (int i = 0; i < combo.GetCount(); ++i)
        longest = std::max(longest, combo.GetLBText(i).size());
    combo.SetDroppedWidth(static_cast<int>(longest) * letter + besides);
}

void ShowDates(CDateTimeCtrl& first, CDateTimeCtrl& last, int firstDate, int lastDate)
{
    SetDateTimeCtrlRange(first);
    SetDateTimeCtrlRange(last);
    first.SetDate(firstDate);
    last.SetDate(lastDate);
}

CPoint MoveInto(const CRect& area, const CRect& window)
{
    // The min pulls the window back from the right or bottom edge, then the max lets the left or
    // top edge win. In an area from 0 to 100, a window from 90 to 120 moves to 70, and one 130
    // wide starts at 0.
    return { std::max(std::min(window.left, area.right - window.Width()), area.left),
        std::max(std::min(window.top, area.bottom - window.Height()), area.top) };
}

std::vector<std::string> UpdateComboHistory(const CComboBox& combo, size_t capacity)
{
    constexpr size_t EntryBytes = 29;
    std::vector<std::string> history;
    // Old entries are cut to the same 29 bytes as the typed text, or a long one would not be found
    // again below.
    for (int i = 0; i < combo.GetCount(); ++i)
        history.emplace_back(text::Cut(combo.GetLBText(i), EntryBytes));
    const std::string typed = combo.GetWindowText();
    const std::string entered(text::Cut(text::Trim(typed), EntryBytes));
    const auto known = std::find(history.begin(), history.end(), entered);
    // With A, B, C in the list, entering C gives C, B, A.
    if (known != history.end())
        std::swap(*known, history.front());
    else if (!entered.empty())
        history.insert(history.begin(), entered);
    // Shortened after the insertion, so that a full list loses its last entry and not the new one.
    history.resize(std::min(history.size(), capacity));
    return history;
}
