#pragma once

// At which prices an instrument was traded, and how much at each: beside the charts, or as a whole page. Today's table grows
// with every quote.

#include "data/controls/TextSheet.h"
#include "data/pages/unit/Unit.h"
#include "data/quote/ReplyRecords.h"

#include <vector>

class CFjbUnit : public CUnit
{
public:
    using CUnit::CUnit;
    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

    void PaintTable(CTextSheet& sheet);                                // everything in its place
    std::span<const PriceVolumeRow> GetRows() const { return m_rows; } // the highest price first
    int GetFirstShown() const { return m_first; }

private:
    static constexpr size_t mostRows = 800;

    void Load(bool mayRequest);
    void OnReply(int sub);
    void OnPush(int index);
    void AddTrade(int price, int volume, int side);
    void ShowEnd();
    bool OnKey(int key);
    void ScrollTo(int last);
    void Paint();
    bool IsSmall() const;
    void PaintBlocks(CTextSheet& sheet);
    void PaintRow(CTextSheet& sheet, int x, int y, int width, const PriceVolumeRow& row, int largest) const;

    std::vector<PriceVolumeRow> m_rows;
    QuoteRecord m_quote {};
    double m_volumeBefore = 0; // of the last quote; indexes: amount in hundreds
    float m_priceBefore = 0;
    int m_first = 0, m_last = -1; // shown
    int m_pageSize = 0;
};
