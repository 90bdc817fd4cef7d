#pragma once
// The radar's signals inside a page, the newest at the bottom.

#include "data/formula/alarms/WarnSignal.h"
#include "data/pages/unit/Unit.h"

class CRadarUnit : public CUnit
{
public:
    explicit CRadarUnit(const UnitCreateBlock* block);
    ~CRadarUnit() override;

    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    bool IsInList(int x, int y) const;
    int GetCurrentStockIndex() const; // of the chosen row; -1: none

private:
    int GetRowsPerPage() const;
    int GetEnd() const; // behind the last shown signal
    int GetFirst() const { return std::max(GetEnd() - GetRowsPerPage(), 0); }
    CRect GetSettingsIcon() const;

    void Reload();
    void TurnPage(int pages);
    void OnClick(CPoint at);
    void Paint();
    void PaintRow(CDC* dc, int y, const RadarSignalRecord& signal) const;

    int m_end = 0;
    RadarSignalRecord m_chosen; // it stays chosen while new ones push it up
};
