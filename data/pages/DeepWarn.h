#pragma once

// What the host has noticed of big money in the whole market, and the list in which a unit or a window shows it. The host is asked
// for as long as there is such a list; pages hear of new records by WM_RADAR_SIGNAL.

#include "data/controls/TextSheet.h"
#include "data/quote/ReplyRecords.h"

#include <vector>

extern std::vector<DeepWarnRecord> g_deepWarnRecords; // the oldest first

enum DeepWarnFilter { FilterAll, FilterBlock, FilterFavorites, FilterCurrent };
bool IsDeepWarnKindOn(int kind);
std::vector<DeepWarnRecord> CopyDeepWarnRecords(int filter, int currentIndex);

class CDeepWarnList
{
public:
    // What is hit beside rows; the buttons of the filters count down from the first.
    enum Hit { Nothing = -1, FirstFilterButton = -10, SettingsButton = -14, FloatButton = -15 };

    CDeepWarnList(bool hasCurrentButton, bool hasFloatButton);
    ~CDeepWarnList(); // the next list begins with its filter
    CDeepWarnList(const CDeepWarnList&) = delete;
    CDeepWarnList& operator=(const CDeepWarnList&) = delete;

    void Refilter(int currentIndex); // and shows the newest
    void Select(int row) { m_selected = row; }
    const CodeRecord* TakeDoubleClick(CPoint at); // the instrument to open
    void MoveSelection(int rows);                 // a selection that is out of sight only comes to the first or last row that shows
    const CodeRecord* SelectedCode() const;
    int Count() const { return static_cast<int>(m_records.size()); }

    static int RowsIn(int height);
    void DrawDeepWarnItem(CTextSheet& sheet, CSize size);
    int HitTestDeepWarnItem(CPoint at) const; // a row, or a Hit

    int filter;

private:
    bool HasButton(int button) const;
    void DrawRow(CTextSheet& sheet, const DeepWarnRecord& record, int y, int width) const;

    const bool m_hasCurrentButton, m_hasFloatButton;
    std::vector<DeepWarnRecord> m_records;
    int m_selected = -1;
    int m_first = 0, m_last = -1; // shown
};
