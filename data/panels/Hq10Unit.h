#pragma once

// The order book of one instrument, ten levels deep, with the averages and totals of all waiting orders. Its prices can be
// clicked to trade at.

#include "data/panels/BookLevels.h"
#include "data/panels/SideUnit.h"
#include "data/panels/UnitQuotes.h"

class CHq10Unit : public CSideUnit
{
public:
    using CSideUnit::CSideUnit;
    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

private:
    static constexpr size_t Levels = 10;
    enum Side : size_t { Ask, Bid };
    using SideLevels = std::array<BookLevel, Levels>; // the best first
    using Book = std::array<SideLevels, 2>;
    struct Totals
    {
        float average = 0;
        std::uint32_t volume = 0;
        int averageTrend = 0, volumeTrend = 0; // of the last change: 1 rose, -1 fell
        CRect volumePlace;                     // empty: not shown
    };

    void Forget() override;
    void Load(bool mayRequest) override;
    void OnReply(int sub) override;
    void OnTimer(int id) override;
    void OnPush() override;
    void TakeSnapshot();
    void OnMouse(std::uint32_t message, CPoint at);

    void PaintSheet(CTextSheet& sheet) override;
    int PaintTitle(CTextSheet& sheet) const;
    bool HasRow(int y) const;
    void PaintLevel(CTextSheet& sheet, int y, Side side, size_t level);
    void PaintBar(CTextSheet& sheet, int y, Side side, size_t level);
    void PaintTotals(CTextSheet& sheet, int y, Side side);
    void PaintGround(CDC& dc) override;
    void PaintExtendedBook(CTextSheet& sheet, int top);
    CRect PutPrice(CTextSheet& sheet, int left, int right, int y, float price, int font) const;
    std::int64_t GetChange(Side side, size_t level) const;
    int GetAverageMarker(Side side, size_t level) const; // 0: none
    bool IsEmpty() const;

    QuoteRecord m_quote {};
    DsQuoteExtraRecord m_extra {};
    Book m_book {};
    Book m_older {}; // as it was before its last change
    std::array<Totals, 2> m_totals {};
    bool m_isAnswered = false; // by the host, for this instrument
    bool m_isTold = false;     // the same, or a push has come: nothing is compared with what a list or an earlier visit has left
    COldQuote m_oldQuote;
    std::vector<HqOrder> m_orders;
    std::array<std::array<CRect, Levels>, 2> m_hitRows {};
};
