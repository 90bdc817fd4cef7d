#pragma once

// The brokers who wait to sell and to buy a share of Hong Kong, by seat number or by name.

#include "data/controls/MyToolTipCtrl.h"
#include "data/panels/SideUnit.h"

#include <array>

inline int g_trackedSeat = -1; // which the window for tracking seats follows

class CSeatUnit : public CSideUnit
{
public:
    explicit CSeatUnit(const UnitCreateBlock* block);
    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    bool IsLoading() const override { return m_isPending; }

private:
    struct Cell
    {
        CRect rect;
        std::string seat;
    };

    void Forget() override;
    void Load(bool mayRequest) override;
    void OnReply(int sub) override;
    void OnTimer(int id) override;
    bool HasSeats() const;

    const Cell* CellAt(CPoint at) const;
    void TrackTip(CPoint at);

    void PaintSheet(CTextSheet& sheet) override;
    void PaintHead(CTextSheet& sheet);
    void PaintList(CTextSheet& sheet, std::span<const std::string> entries, int top, int rows);

    QuoteRecord m_quote {};
    DsQuoteExtraRecord m_extra {};
    std::vector<std::string> m_buyers, m_sellers;
    bool m_isPending = false;

    std::vector<Cell> m_cells;
    CRect m_nameButton;
    Cell m_tipped;
    CMyToolTipCtrl m_tip;
};
