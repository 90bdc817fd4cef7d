#pragma once

// The bars of days as a table that fills the page, the newest below.

#include "data/panels/ListUnit.h"
#include "data/records/HistoryRecords.h"
#include "data/store/reference/HqCacheStore.h"

#include <vector>

class CDayReportUnit : public CListUnit
{
public:
    using CListUnit::CListUnit;

    std::span<const DayRecord> GetBars() const { return m_bars; }
    bool IsLoading() const override { return m_isPending; }

private:
    void Forget() override { TakeBars({}); }
    void Load(bool mayRequest) override;
    void OnReply(int sub) override;
    void LoadDays(bool isReply);
    void TakeBars(std::vector<DayRecord> bars);

    int RowCount() const override { return static_cast<int>(m_bars.size()); }
    bool IsSmall() const override { return false; }
    void PaintSheet(CTextSheet& sheet) override;
    void PaintGround(CDC& dc) override;
    void PaintBar(CTextSheet& sheet, size_t index, const CRect& place) const;
    int ValueColumns() const;
    int ColumnLeft(int blockLeft, int column) const; // of a value; the date stands before the first
    double GetCloseBefore(size_t index) const;
    double GetReference(size_t index) const; // of the change; 0 when there is none
    std::string FormatTurnover(size_t index) const;

    std::vector<DayRecord> m_bars;
    std::vector<ShareCapital> m_capital; // at each bar
    Blocks m_blocks;
};
