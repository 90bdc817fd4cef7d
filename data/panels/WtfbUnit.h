#pragma once

// Where the waiting orders lie between the day's two price limits: a shape for each side, as wide as its orders are dense and
// widest at their average price.

#include "data/panels/SideUnit.h"

#include <optional>

struct OrderDistribution
{
    struct Shape
    {
        int top = 0, bottom = 0;
        int average = 0;
        int reach = 0;    // of the curve's two handles; 0: there is no shape
        double bulge = 0; // 1 with the average at an end
    };
    Shape sells, buys;
    int bookTop = 0, bookBottom = 0; // what the ten levels cover
    int previousClose = 0;
};

// Nothing without a span between the limits.
std::optional<OrderDistribution> CalcOrderDistribution(
    const QuoteRecord& quote, const QuoteDepthRecord& depth, float limitDown, float limitUp, CSize size);

class CWtfbUnit : public CSideUnit
{
public:
    using CSideUnit::CSideUnit;

private:
    void Load(bool mayRequest) override;
    void OnReply(int sub) override;
    void OnPush() override { Paint(); }
    void PaintSheet(CTextSheet& sheet) override;
    void PaintGround(CDC& dc) override;

    std::optional<OrderDistribution> m_shown;
};
