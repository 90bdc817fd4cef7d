#pragma once

// The statistics of an interval of the intraday chart: figures, big trades, and volumes by price. It fetches the ticks day by
// day and page by page, backwards in time, and shows what it has after each page.

#include "data/controls/PieChartCtrl.h"
#include "data/zst/ZstIntervalStats.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/Lists.h"

class CZstStatDlg : public CDialog
{
public:
    static constexpr int IDD = 635;
    enum Control {
        Pie = 572,
        ExportHint = 1211,
        Tabs = 1855,
        BigOrderList = 1856,
        StartEdit = 1860,
        EndEdit = 1861,
        MinutesEdit = 1862,
        StartPriceEdit,
        EndPriceEdit,
        HighEdit,
        LowEdit,
        AverageEdit,
        RiseEdit,
        SwingEdit,
        VolumeEdit,
        TradesEdit,
        PerTradeEdit,
        OuterEdit,
        InnerEdit,
        BigEdit,
        BigBuyEdit,
        BigSellEdit,
        ThresholdEdit = 1890,
        ThresholdButton = 1891,
        ProgressLabel = 1892,
        FirstFigureLabel = 1900, // in the order of their edits
    };
    enum Tab { FiguresTab, BigOrdersTab, LevelsTab };
    static constexpr int CommandExportBigOrders = 34389;
    static constexpr int ReplyTimer = 1;

    CZstStatDlg(CWnd* parent, const CodeRecord& code, ZstInterval interval);

    bool IsComplete() const { return m_isComplete; }
    const ZstIntervalStats& GetStats() const { return m_stats; }

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnCancel() override;
    DECLARE_MESSAGE_MAP()

private:
    // Fetching
    void LoadDay(int day);
    void RequestPage();
    LRESULT OnQuoteReply(WPARAM channel, LPARAM);
    void OnTimer(std::uintptr_t timer);
    std::span<const TickRecord> GetOverlap() const;
    std::vector<TickRecord> DecodePage();
    void TakeTicks(std::span<const TickRecord> ticks);
    void Count(int day, std::span<const TickRecord> ticks);
    void FinishDay();
    bool IsLiveDay() const { return m_curDay == 0 && m_interval.endsToday; }
    bool IsExtended() const { return m_code.market > Shanghai; }
    bool CountsMoney() const; // as the ticks of an index do
    int GetCodeIndex() const; // -1: a new login has taken the instrument away
    int& Threshold() const;
    void OnSetThreshold();
    void RecountBigOrders();

    // Showing (ZstStatDlgShow.cpp)
    void OnTabChange(NMHDR*, LRESULT*) { ShowTab(); }
    void ShowTab();
    void ShowStatistics();
    void ShowProgress();
    static int LabelOf(int edit) { return FirstFigureLabel + edit - MinutesEdit; }
    void ShowFigures();
    void ShowPie();
    void FillBigOrders();
    void OnColumnClick(NMHDR* notice, LRESULT*);
    void OnListMenu(NMHDR*, LRESULT*);
    void OnExportBigOrders();
    std::string FormatBigOrders() const;
    void OnPaint();
    void PaintPriceVolume(CDC* dc) const;
    double ToPrice(double whole) const { return whole * m_priceUnit; }
    std::string PriceText(double whole) const;

    const CodeRecord m_code; // a copy: a new login frees the store's
    const ZstInterval m_interval;
    const int m_infoGroup;
    const int m_decimals;
    const double m_priceUnit;

    std::vector<std::vector<TickRecord>> m_dayTicks; // by day, in time order
    int m_curDay = 0;
    size_t m_position = 0; // where the next page ends, counted back from the day's last trade
    std::uint16_t m_requestId = 0;
    bool m_isWaiting = false;
    bool m_isOverdue = false;
    bool m_isComplete = false;
    ZstIntervalStats m_stats;

    CTabCtrl m_tabs;
    CListCtrl m_list;
    CImageList m_images;
    CPieChartCtrl* m_pie = nullptr;
    CRect m_rcChart;
    int m_sortColumn = -1;
    bool m_isAscending = true;
};
