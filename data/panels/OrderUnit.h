/*
 * Supplies the tick-by-tick base class with what is particular to orders: when there are any, how
 * pages are asked for and decoded, and how a record is drawn.
 */
#pragma once

// The orders for a share of Shenzhen, one by one as the exchange took them.

#include "data/panels/TickByTickUnit.h"

class COrderUnit : public CTickByTickUnit<TickOrderRecord>
{
public:
    using CTickByTickUnit::CTickByTickUnit;

private:
    bool HasRecords() const override;
    int PageSize() const override;
    bool RequestPage(std::uint32_t start, int count, bool fromNewest) override;
    bool RequestTotal(std::uint32_t held) override;
    int DecodePage(std::span<TickOrderRecord> room, std::uint32_t* nextStart) override;
    bool OnKey(int key) override;

    // Loading and painting both ask this, so an instrument that gets a notice is also one for
    // which HasRecords is false.
    bool IsShenzhenShare() const { return Market == Shenzhen && !IsIndex; }
    void PaintSheet(CTextSheet& sheet) override;
    void PaintOrder(CTextSheet& sheet, int index, const CRect& place) const;
    std::string FormatOrderVolume(const TickOrderRecord& order) const;
};
