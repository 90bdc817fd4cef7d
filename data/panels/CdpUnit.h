#pragma once

// A sheet of facts by the kind of instrument: limits, market value and pivot levels of a share, the statistics of an index's
// market, the terms of a contract, the company or the terms of a warrant in Hong Kong.

#include "data/panels/FieldRows.h"
#include "data/panels/MarketStatistics.h"
#include "data/panels/SideUnit.h"

class CCdpUnit : public CSideUnit
{
public:
    using CSideUnit::CSideUnit;
    bool IsLoading() const override { return m_isPending; }

private:
    void Forget() override { m_isPending = false; }
    void Load(bool mayRequest) override;
    void OnReply(int sub) override;
    void OnPush() override { Paint(); }

    void PaintSheet(CTextSheet& sheet) override;
    void PaintGround(CDC& dc) override;
    void AddStatistics(CFieldRows& rows) const;

    MarketStatistics m_statistics;
    bool m_isPending = false;
};
