#pragma once

// The dragon-tiger view: the day's buying and selling by the size of the orders, as a pie or as two columns, and as a table.

#include "data/panels/SideUnit.h"
#include "data/store/LinkState.h"

#include <array>
#include <optional>

class CTickStatUnit : public CSideUnit
{
public:
    struct Modes
    {
        bool hasColumns = false; // else the pie
        bool isByVolume = true;  // else by the number of orders
        bool isOfAll = true;     // else of the active side of each trade
    };

    explicit CTickStatUnit(const UnitCreateBlock* block);
    ~CTickStatUnit() override; // the next one begins with its modes
    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    bool IsLoading() const override { return m_isPending; }

private:
    enum Part : size_t { SellLarge, SellMedium, SellSmall, BuySmall, BuyMedium, BuyLarge, Parts }; // around the pie
    using Shares = std::array<double, Parts>;

    void Forget() override;
    void Load(bool mayRequest) override;
    void OnReply(int sub) override;
    void OnTimer(int id) override;
    Shares ComputeShares() const;

    void PaintSheet(CTextSheet& sheet) override;
    void PaintGround(CDC& dc) override;
    void DrawTitleBar(CTextSheet& sheet) const;
    void DrawTable(CTextSheet& sheet) const;
    void DrawBars(CDC& dc, const CRect& room) const;
    void DrawPieChart(CDC& dc, const CRect& room) const;
    bool HasStatistics() const { return g_HostOptions.secondCodeSet && !IsExtended; }
    bool HasTable() const;

    Modes m_modes;
    FlowStatRecord m_statistics {};
    std::optional<int> m_lastRequest; // second of the day
    bool m_isPending = false;
};
