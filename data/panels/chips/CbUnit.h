#pragma once

// The costs of the holders beside the K-line chart, at the bar under its cursor and on its axis of prices.

#include "data/pages/ChartStates.h"
#include "data/panels/chips/ChipDistribution.h"
#include "data/panels/SideUnit.h"

class CCbUnit : public CSideUnit
{
public:
    enum Mode { ByProfit = 0, BeforeDays = 1, WithinDays = 2, SettingsButton = 3 };

    using CSideUnit::CSideUnit;
    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

    bool IsShown() const { return m_isComputed && m_feed.bar > 0 && !m_chips.IsEmpty(); }
    CRect GetButtonRect(int button) const; // a mode, or the settings; in the unit

private:
    static constexpr int ButtonsHeight = 22, FiguresHeight = 102, LeastCostsHeight = 20;
    bool HasRoomForCosts() const { return LocalRect.Height() >= ButtonsHeight + LeastCostsHeight + FiguresHeight; }

    void Forget() override { m_isComputed = false; }
    void Load(bool mayRequest) override;
    void OnPush() override;
    void OnClick(CPoint at);
    const KlineCursor* FindFeed() const; // null while the chart shows no bars of this instrument, or none with shares
    void TakeFeed(bool hasCursor);
    void MoveAxisIntoUnit();
    void TakeBars();
    std::vector<ChipBar> MakeBars() const;

    struct Row
    {
        int y;
        size_t bucket;
    };
    double GetPriceAt(int y) const;
    // From below; one for each bucket in sight, at most one for each pixel. Each reaches up to the next.
    std::vector<Row> GetRows() const;
    std::span<const CChipDistribution::Window> ShownWindows() const;
    void PaintGround(CDC& dc) override;
    void PaintSheet(CTextSheet& sheet) override;
    void PaintLegend(CTextSheet& sheet, int bottom) const;
    void PaintFigures(CTextSheet& sheet, int top) const;
    void PaintProfitBar(CTextSheet& sheet, const CRect& box, double ratio) const;

    CChipDistribution m_chips;
    KlineCursor m_feed; // without its bars, which are the chart's; y counts in the unit
    int m_barCount = 0; // of the chart
    int m_date = 0;     // of the bar under the cursor
    bool m_isComputed = false;
    bool m_hasGrown = false; // the newest bar, since the costs were computed
    bool m_hasCursor = false;
};
