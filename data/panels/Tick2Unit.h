/*
 * Fills in the hooks of CTickByTickUnit for trades: the base decides when to ask and where a page
 * belongs, while this class says what is requested, which records count and how a row looks.
 */
#pragma once

// Every single trade of a share of Shenzhen or Shanghai, to the second.

#include "data/panels/FlowHeader.h"
#include "data/panels/TickByTickUnit.h"

class CTick2Unit : public CTickByTickUnit<TickTradeRecord>
{
public:
    explicit CTick2Unit(const UnitCreateBlock* block);
    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

private:
    bool HasRecords() const override;
    int PageSize() const override;
    // Records that fail this are dropped from a page, though the host's numbering still counts
    // them.
    bool IsValid(const TickTradeRecord& trade) const override { return trade.time != 0 && trade.price != 0; }
    bool RequestPage(std::uint32_t start, int count, bool fromNewest) override;
    bool RequestTotal(std::uint32_t held) override;
    int DecodePage(std::span<TickTradeRecord> room, std::uint32_t* nextStart) override;
    void Forget() override;

    void PaintSheet(CTextSheet& sheet) override;
    Blocks PaintHeadings(CTextSheet& sheet) const;
    void PaintTrade(CTextSheet& sheet, int index, const CRect& place) const;
    std::string FormatLots(const TickTradeRecord& trade) const;

    CFlowHeader m_flow;
};
