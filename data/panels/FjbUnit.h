#pragma once

// At which prices an instrument was traded, and how much at each: beside the charts, or as a whole page. Today's table grows
// with every quote.

#include "data/panels/ListUnit.h"
#include "data/quote/ReplyRecords.h"

#include <vector>

class CFjbUnit : public CListUnit
{
public:
    using CListUnit::CListUnit;

    std::span<const PriceVolumeRow> GetRows() const { return m_rows; } // the highest price first
    bool IsLoading() const override { return m_isPending; }

private:
    static constexpr size_t mostRows = 800;

    void Forget() override;
    void Load(bool mayRequest) override;
    void RequestTable();
    void OnReply(int sub) override;
    void OnPush() override;
    bool AddTrade(int price, int volume, int side);

    bool HasTable() const { return !IsExtended || Value == 0; } // the second host has none of past days
    int RowCount() const override { return static_cast<int>(m_rows.size()); }
    bool IsSmall() const override;
    void PaintSheet(CTextSheet& sheet) override;
    Blocks PaintHeadings(CTextSheet& sheet) const;
    void PaintRow(CTextSheet& sheet, int x, int y, int width, const PriceVolumeRow& row, int largest) const;

    std::vector<PriceVolumeRow> m_rows;
    QuoteRecord m_quote {};
    double m_volumeBefore = 0; // of the last quote; indexes: amount in hundreds
    float m_priceBefore = 0;
};
