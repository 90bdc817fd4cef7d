#pragma once

// The quote panel beside the charts of a page: the five best bids and asks of one instrument, its prices, volumes and what
// else its kind has. Prices can be clicked to trade at, icons lead to related instruments and ratings.

#include "data/controls/MyToolTipCtrl.h"
#include "data/controls/PriceText.h"
#include "data/controls/TextSheet.h"
#include "data/pages/unit/Unit.h"
#include "data/panels/BookLevels.h"
#include "data/panels/HqFigures.h"
#include "data/panels/HqServices.h"
#include "data/panels/UnitQuotes.h"
#include "data/records/ReferenceRecords.h"

enum HqVariant { FullPanel = 0, CompactPanel = 1 }; // the compact one has no order book

// What can be pointed at, as it was drawn; empty when it wasn't.
struct HqRegions
{
    std::array<CRect, BookLevels> bids, asks;
    CRect last;
    CRect related, rating, contribution, csi300, margin;
    CRect balanceLines; // of the market's waiting orders
};

class CHqUnit : public CUnit
{
public:
    CHqUnit(const UnitCreateBlock* block, int variant);
    ~CHqUnit() override;
    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

    // fromReply: the host's answer lies in the channel; else it is asked, if wanted.
    enum class QuoteFrom { Store, Host, Reply };
    void LoadQuote(QuoteFrom source);
    void RecalcFigures();

    // Everything in its place, and the regions with it.
    void PaintInstrument(CTextSheet& sheet);
    const HqRegions& GetRegions() const { return m_regions; }
    const StockFigures& GetFigures() const { return m_figures; }
    bool IsAnswered() const { return m_isAnswered; }

private:
    enum class Half { Left, Right, Whole };
    struct Shown
    {
        std::string text; // empty: only the label is drawn
        COLORREF color = 0;
    };

    // Messages
    void Paint();
    void OnPush(int index);
    int OnReply(int sub);
    void OnReplay(bool isOn);
    void CopyQuote();
    void ShowNextRelated();
    void OnMouseMove(CPoint at);
    void OnLButtonDown(CPoint at);
    void OnLButtonDblClk(CPoint at);
    void OnRButtonUp(CPoint at);
    std::string GetTipAt(CPoint at, CRect& region) const;
    bool CanTrade() const;
    bool HasDisclaimer(CPoint at) const;
    CRect GetDisclaimerBand() const;
    bool HasAdjustments() const; // to be looked up by a double click
    BookHit FindLevel(CPoint at) const;

    // Shares, funds, bonds, warrants
    void PaintStockPanel(CTextSheet& sheet);
    void PaintBigStockPanel(CTextSheet& sheet);
    int PaintTitleLine(CTextSheet& sheet, float last, float change, double changePercent);
    void PaintIcons(CTextSheet& sheet);
    void PaintTitle(CTextSheet& sheet, int y);
    int GetTitleX() const;
    int PaintBook(CTextSheet& sheet);
    void PaintMiddleRow(CTextSheet& sheet, int y);
    void PaintTradesRow(CTextSheet& sheet, int y);
    int PaintPillarBook(CTextSheet& sheet);
    int PaintBigBook(CTextSheet& sheet, int y);
    void PaintShareBar(CTextSheet& sheet, int y) const;
    void PaintLevel(CTextSheet& sheet, int y, const char* label, const BookLevel& level, bool isBid, CRect& region);
    void PaintKindRows(CTextSheet& sheet, int y);
    void PaintEtfRows(CTextSheet& sheet, int y);
    void PaintListedFundRows(CTextSheet& sheet, int y);
    void PaintWarrantRows(CTextSheet& sheet, int y);
    void PaintBondRows(CTextSheet& sheet, int y);
    void PaintCompanyRows(CTextSheet& sheet, int y);
    COLORREF GetTradeColor() const;
    static const char* GetEarningsLabel(float reportMonths);
    CRect Row(CTextSheet& sheet, int y, Half half, const char* label, const Shown& value) const; // where the value may stand

    // Indexes
    void PaintIndexPanel(CTextSheet& sheet);
    int PaintBalanceLines(CTextSheet& sheet, int top);
    void PaintMarketSignal(CTextSheet& sheet) const;

    // Extended markets
    void PaintPanel(CTextSheet& sheet);
    void PaintHkCompactPanel(CTextSheet& sheet);
    int PaintExtendedRows(CTextSheet& sheet, std::span<QuoteFieldRow> rows, bool isNarrow);

    Shown PriceOf(double value) const; // against the previous close
    Shown PriceOf(double value, double reference) const;
    static Shown ChangeOf(double value, int decimals);
    static Shown PercentOf(double value);
    static Shown CountOf(std::uint32_t value, COLORREF color);
    bool IsCrossMarket() const { return IsCsi300Index; } // an index of both markets
    int Font() const { return GetPanelFont(LocalRect.Width()); }
    int RightEdge() const { return LocalRect.Width() - GetPanelMargin(LocalRect.Width()); }

    const int m_variant;
    bool m_isReplay = false;
    int m_replayMinute = 0;
    bool m_hasNoData = true;

    QuoteRecord m_quote {};
    QuoteDepthRecord m_depth {};
    DsQuoteExtraRecord m_extra {};
    MarketStatistics m_statistics;
    StockFigures m_figures;
    IndexFigures m_index;

    bool m_isAnswered = false; // by the host, for this instrument
    bool m_isTold = false;     // the same, or a push has come: nothing is compared with what a list or an earlier visit has left
    OrderBook m_shownBook;     // the last one,
    OrderBook m_bookBefore;    // and the one before: the panel shows what has changed since
    COldQuote m_oldQuote;

    int m_bidTrend = 0, m_askTrend = 0; // of the market's waiting orders: 1 more, -1 fewer
    bool m_areLinesShown = false;
    bool m_hasRating = false;
    std::vector<RelationRecord> m_related;
    std::vector<HqOrder> m_orders;
    HqRegions m_regions;
    CPoint m_markAt; // beside the name
    CMyToolTipCtrl m_tip;
};
