/*
 * Joins four report grids in one page and passes input and commands on to the one that m_mode
 * names. Painting and placing go by m_drawnMode, which lags behind while a new report loads.
 * Actions that arrive meanwhile wait in m_waiting and run from a timer, so a caller can't count on
 * a report being there when its request returns. The hot blocks have blocks for rows and are left
 * out wherever instruments are meant.
 */
#pragma once

// The page "His": four reports, one of which shows. Each is computed when it first shows and keeps its figures.

#include "data/grids/reports/HotBlockReportGrid.h"
#include "data/grids/reports/IntervalReportGrid.h"
#include "data/grids/reports/ReportAnalysisGrid.h"
#include "data/grids/reports/StrengthReportGrid.h"
#include "data/grids/TablePage.h"

#include <deque>
#include <utility>

// They bring the page to the front, or open it.
void OpenReport(int function);
void OpenIntervalReport(const CategoryChoice& list, const DateRange& range, int columnSet);
void OpenHotBlockReport(const DateRange& range);

class CHisView : public CTablePage
{
public:
    // Used as numbers: a mode is the index in GetReport, the offset of the tool bar and that of
    // the report's command. A new one has to fit all three.
    enum Mode { HotBlocks, Indicators, Strength, Interval, ModeCount };
    // GridPageTimer arrives in the same OnTimer, so its number must differ from these.
    enum Timer : std::uintptr_t { RefreshTimer = 1, WaitingTimer = 3 };

    CHisView();

    int GetMode() const { return m_mode; }
    // columnSet matters only for Interval; isAsked is false when the page loads by itself.
    void SwitchMode(int mode, int columnSet = 0, bool isAsked = true); // by the user
    void ShowInterval(const CategoryChoice& list, const DateRange& range, int columnSet);
    void ShowHotBlocks(const DateRange& range);
    // This is already the new report while the old one is still painted.
    CReportGrid& GetReport() { return GetReport(m_mode); }
    bool IsComputing();

    int GetCurrentStock() override;
    bool ShowInstrument(int stock) override;
    void RenumberInstruments(const Numbering& numberOf) override;
    void OnMarketsChanged() override;
    void ShowCategory(int category, int block) override;
    GridRowList GetSteppingRows() override;
    bool OpenCurrentInChart() override { return OpenCurrentStock(false); }
    // The rows handed back aren't needed, as the report still has its own.
    void GoOnFrom(int stock, const GridRowList&) override { ShowInstrument(stock); }
    bool RefreshLook() override;
    void OnSettingsChanged() override;

    void OnInitialUpdate() override;
    void OnActivateView(bool activate, CView* activated, CView* deactivated) override;

    DECLARE_MESSAGE_MAP()

protected:
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    void PaintTable(CDC& dc) override { GetReport(m_drawnMode).Paint(&dc); }
    int GetToolBar() const override;
    bool OnPageKey(const MSG& message) override;

private:
    CReportGrid& GetReport(int mode);
    std::array<CInstrumentReport*, 3> GetInstrumentReports() { return { &m_indicators, &m_strength, &m_interval }; }
    CInstrumentReport* GetInstrumentReport() { return dynamic_cast<CInstrumentReport*>(&GetReport()); } // null for blocks
    // load runs after m_mode has changed, so GetReport() inside it means the new report.
    void ShowLoaded(int mode, const std::function<void()>& load);
    bool ChecksDays(int mode) const;
    bool MayShow(int mode) const;
    void LoadUnlessAsked();
    void ComputeAnewIfNeeded();
    void KeepList(const CategoryChoice& list);
    void FollowOwnBlocks();
    void PlaceReports();
    void WhenIdle(std::function<void()> action); // now, or when the computation has ended

    int OnCreate(CREATESTRUCT*);
    void OnSize(unsigned, int, int) { PlaceReports(); }
    void OnTimer(std::uintptr_t timer);
    void OnKeyDown(unsigned key, unsigned, unsigned);
    bool OnMouseWheel(unsigned, short delta, CPoint);
    void OnLButtonDown(unsigned, CPoint at);
    void OnLButtonDblClk(unsigned, CPoint at);
    void OnRButtonUp(unsigned, CPoint at);
    int GetCommandOfKey(const MSG& message) const; // 0: none
    void OnShowCategory(WPARAM what);
    void OpenCurrent();
    bool OpenCurrentStock(bool inAnotherPage);

    void OnAnyCommand(int command);
    void OnUpdateCommand(CCmdUI* ui);
    bool IsEnabled(int command);
    bool IsTicked(int command);
    void RunCommand(int command);
    void RunModeCommand(int command);
    void RunReportCommand(int command);
    void RunRowCommand(int command);
    void ChooseDay();
    void ChooseInterval();
    void ChooseBase();
    void ChooseStrengthDays();
    void OperateOnMany();

    CHotBlockReportGrid m_hotBlocks;
    CReportAnalysisGrid m_indicators;
    CStrengthReportGrid m_strength;
    CIntervalReportGrid m_interval;
    COwnBlock m_keptBlock; // what the reports of instruments begin with
    int m_mode = HotBlocks;
    int m_drawnMode = HotBlocks;         // the one before, while a report is computed for the first time
    std::pair<int, int> m_historyUsedOn; // the host's day and that of trading
    // Run in the order in which they came, by OnTimer.
    std::deque<std::function<void()>> m_waiting;
    // Dropped when the page is left or the user chooses a report.
    bool m_loadsUnlessAsked = false;

    // A click into the rows ends it.
    bool m_isAutoPageOn = false;
};
