#pragma once

// The K-line chart: the bars of one instrument in twelve periods, indicators over them and in panes below. It takes what the user and
// the page want, and has its parts do the work:
//
//     CFxtPicture   draws, and knows what lies where             reads all below, changes none
//     CFxtPanes     what each pane shows, templates, overlays    reads bars and layout
//     CFxtLayout    which bars show and where; scales            reads bars
//     CFxtBars      the bars themselves: files, host, quotes     knows none of the others
//
// A wheel: OnWheel has the layout zoom, and asks for older bars if the averages need them. A quote: OnTick has the bars follow it, then
// the indicators are computed. A page of bars: OnReply has the bars take it, and OnBars moves all that counts bars. Whatever changed is
// spoiled, and Repaint draws it anew.

#include "data/charts/lines/DrawnLines.h"
#include "data/controls/MyToolTipCtrl.h"
#include "data/formula/indicators/FormulaTree.h"
#include "data/fxt/FxtPicture.h"
#include "data/fxt/FxtStrip.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/pages/unit/UnitTypes.h"
#include "platform/ui/PendingPaint.h"

class CCursorDataDlg;
class CUnitTabDlg;

class CFxtUnit : public CUnit, public ChartUnit
{
public:
    explicit CFxtUnit(const UnitCreateBlock* block);
    ~CFxtUnit() override;

    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

    // What pages ask
    std::vector<const CodeRecord*> GetOverlays() const override { return m_panes.GetOverlays(); }
    bool IsLoading() const override { return m_bars.IsAwaiting(); }
    bool TakesCommand(std::uint32_t message) const override;
    std::optional<WPARAM> GetChoice(std::uint32_t message) const override;
    bool CanDrawLines() const override { return !m_layout.m_isCompact; }
    void OnDrawLineCommand(int id) override { m_drawnLines.OnDrawLineCommand(id); }
    int GetDrawTool() const override { return m_drawnLines.GetDrawTool(); }
    bool AreLinesShown() const override { return CDrawnLines::AreShown(); }
    void SetYAxisMode(int mode) override; // 1: no price axis
    void SetKlineStyle(int style) override;
    void SetPanMode(bool on) override;
    bool GetPanMode() const override { return m_panMode; }
    int GetPeriod() const override { return m_bars.GetPeriod(); }
    bool HasSignalSeries() const override { return m_panes.HasSignals(); }
    bool ExportText(std::string_view path, int format) override;
    void ApplyLayoutTemplate(const TemplateRecord& record, bool withMainIndex) override;
    void GetLayoutTemplate(TemplateRecord* record) const override;
    int SetPaneIndicatorByName(std::string_view name, int pane) override; // pane -1: the current one; without a name so many panes
    bool ShowsIndicator(int number) const override { return m_panes.ShowsIndicator(number); }
    void SaveChartDefaults() override; // of the main chart alone: the next one begins with them

    const std::vector<DayRecord>& Bars() const { return m_bars.GetBars(); }
    const CFxtLayout& GetLayout() const { return m_layout; }
    const BarTextRecord& GetBarTexts() const { return m_marks.texts; }
    CCursorDataDlg* GetDataWindow() const { return m_dataWindow.get(); } // while it is open
    int GetZoom() const;                                                 // how many bars the user wants to see

protected: // for tests and the gallery, whose charts derive from this one
    // Messages (FxtUnitMessages.cpp)
    int OnPlace(WPARAM wParam, LPARAM lParam);
    int OnPaint(bool reload);
    int OnSetCode(WPARAM wParam, LPARAM lParam);
    int OnReload(bool wait);
    int OnReply(int reply);
    int OnTick(bool force);
    void AskAgainWhenLost();
    bool OnQuoteMessage(std::uint32_t message, WPARAM wParam); // false: it is another one
    bool OnCursorMessage(std::uint32_t message, WPARAM wParam);
    void OnChangeElsewhere(std::uint32_t message, WPARAM wParam, LPARAM lParam);
    int OnCommand(std::uint32_t command, WPARAM wParam, LPARAM lParam);
    enum class CommandResult { Unknown, Refused, Done, Changed }; // Changed: it is to be painted
    CommandResult RunIndicatorCommand(std::uint32_t command, int value, int number);
    CommandResult RunTemplateCommand(std::uint32_t command, int value, bool isKept);
    CommandResult RunChartCommand(std::uint32_t command, int value);
    void MakeRoomForStrip();
    void ExportCursorData() const;
    enum Notice { BarsNotice = 3, LoadNotice = 4, CursorNotice = 5, CrossNotice = 6 }; // for the units beside the chart
    void Notify(Notice kind);

    // Bars (FxtUnitBars.cpp)
    bool LoadBars(CFxtBars::Reason reason); // false: there are no older ones
    bool HasCostsBeside() const;
    void LoadBarsForAverages();
    bool LoadOlderBars();                 // false: there are none, or some are under way
    bool OnBars(const BarChange& change); // after each of its operations but Follow
    void OnFirstBars();
    void UpdateLastBar(bool force); // from the quote
    void SetPeriod(int period);     // by the user
    enum class Whose { User, Template };
    bool TakePeriod(int period, Whose whose); // without its bars; false: there is none of that number
    void LoadPeriod();
    int SetRightsMode(int mode);  // of all charts: 0 none, 1 forward, 2 backward, 3 from a fixed date
    bool NeedsExdayCache() const; // an indicator computes with the statistics of each day
    void RequestStatistics();     // once with each request id of the page, which another instrument and a new day bring

    // Indicators, templates, overlaid instruments (FxtUnitChoose.cpp)
    bool OnPanesChanged(bool isChanged = true); // hands it on
    bool SetPaneIndex(int pane, int number, int kind, CFxtPanes::Choice choice);
    struct FormulaChoice
    {
        int number = -1; // none
        int kind = IndicatorFormula;
        bool hasNewValues = false;
    };
    FormulaChoice ChooseFormula(int kind, CFormulaTree::Which which, std::string_view chosen);
    void ChooseMainIndicator(int command);
    void ChoosePaneIndicator(int command);
    FxtSeriesPtr GetMeantSeries() const; // by a command: the selected one, else the last indicator of the pane touched last
    void DeleteSelected();
    void ShowParameters(bool isFormula);
    void SendIndicator() const;
    void ChooseDrawingColor();
    void ApplyTemplate(int number, bool isKept); // kept: the user's own choice from now on
    void TakeTemplateOff();
    void FollowTemplate(int period, Whose whose);
    void SaveTemplate();
    void AddOverlayByChoice();

    // Keys, zoom and the cursor (FxtUnitKeys.cpp)
    int OnKey(int key, int repeat);
    void ZoomIn(std::optional<int> x = {}); // around this place
    void ZoomOut(std::optional<int> x = {});
    void ZoomTo(int barsWanted, std::optional<int> x = {});
    void ScrollView(int delta); // and pages older bars
    void MoveCursor(int direction, int bars);
    void JumpCursor(bool toStart);
    void PlaceKeyCursor(int bar);
    void BeginKeyCursor();
    void OnCursorMoved();
    bool CancelCursor(); // and closes the window of its figures; false: there was neither
    void DropCursor();   // the window goes on with the newest bar
    void KeepCursorInView();
    void UpdateBarTexts();
    void PublishCursorState(int y, int bar);
    void PublishView();
    int GetCursorBar() const { return m_layout.GetCursorBar(m_marks.cursor); }
    void CyclePeriod(int direction);
    void CycleIndicator(int direction);

    // Mouse (FxtUnitMouse.cpp, FxtUnitMenu.cpp)
    int OnMouse(std::uint32_t message, WPARAM wParam, CPoint at);
    void OnMouseMove(CPoint at);
    void OnButtonDown(CPoint at, bool isRight);
    void OnButtonUp(CPoint at);
    void OnRButtonUp(CPoint at);
    void OnLButtonDblClk(CPoint at);
    void OnWheel(int delta, CPoint at);
    void ShowMouseCursor(CPoint at);
    void FollowMouse(CPoint at);
    bool HitTestSeries(CPoint at);      // selects what is there
    int HitPaneBorder(CPoint at) const; // the pane above it, -1
    void SetDragCursor();
    void DragTimeAxis(CPoint at);
    void DragView(CPoint at);
    void ZoomToBand(CPoint at);
    void DropSeries(CPoint at);
    void ApplyPaneBorderDrag(int y);
    enum class MenuZone { None, Pane, Prices, Indicator, Axis, Period, Overlay, Band, TradeSystem, ColorBars };
    MenuZone MenuZoneAt(CPoint at) const;
    void ShowContextMenu(MenuZone zone, CPoint at);
    void ShowCellMenu(CPoint at); // of a chart among many

    // Windows (FxtUnitWindows.cpp)
    void OpenDataWindow();
    bool CloseDataWindow(); // false: it wasn't open
    void UpdateDataWindow();
    int OnStepBar(int direction, RecalledBar* day); // the date of the bar that the cursor reaches
    int OpenDay(bool isCommand);
    int OpenOtherPage();
    void MarkRange();
    void ShowRangeStatistics(int first, int last);
    void MatchBand() const;

    // Marks of events (FxtUnitMines.cpp)
    CKlineInfoMine* FindMine(int kind) const;
    void LoadMines();
    void RequestMineTitles();
    void OnMineTitles(int number, int kind);
    void ReadDiary(bool isShown);
    void OpenMineInfo(int kind, int item); // news and notes

    // Painting (FxtUnit.cpp): into a picture; then the page gets it, with the cursor.
    enum Stale { Fresh, Picture, Scales, Places };
    void Spoil(Stale what) { m_stale = std::max(m_stale, what); }
    void Repaint(); // once in a turn of the loop
    void RepaintNow();
    void PreparePicture(); // all but the pixels
    void Paint(CDC* page);
    void PaintLayer(CDC* page); // all that lies over the picture
    void UpdateCursor();        // after any of it has changed
    void DrawDrag(CDC* page);

    CFxtBars m_bars { *this };
    CFxtLayout m_layout { m_bars.GetSeries() };
    CFxtPanes m_panes { *this, m_bars, m_layout };
    FxtMarks m_marks;
    CFxtPicture m_picture { *this, m_bars, m_layout, m_panes, m_marks };
    CFxtStrip m_strip { *this, m_panes };
    class CLineChart; // the chart as the user's drawn lines see it (FxtUnitDrawnLines.cpp)
    std::unique_ptr<LineChart> MakeLineChart();
    CDrawnLines m_drawnLines { *this, MakeLineChart() };

private:
    void LoadChartDefaults();
    int GetFirstBarsSetting() const;
    void KeepZoom();

    static constexpr int UsualBars = 130;
    int m_defaultBars = UsualBars;
    int m_periodChosen = PeriodDay; // also with a template
    int m_periodByHand = PeriodDay;
    int m_statisticsAskedWith = -1;
    bool m_isReloadDue = false;
    bool m_hasStrip = false; // the chart has given it some of its height
    Stale m_stale = Places;
    CPendingPaint m_repaint { [this] { RepaintNow(); } };

    struct Drag
    {
        enum Kind { None, Band, TimeAxis, View, Border, Series } kind = None;
        bool isRight = false;
        CPoint start;
        int firstBar = 0, barsWanted = 0; // at its start
        double value = 0, stretch = 1;
        int border = -1;
    };
    Drag m_drag;
    std::pair<int, int> m_bandBars { -1, -1 }; // of the last drag with the right button, first and last
    bool m_isBandKept = false;                 // while its menu is open
    bool m_hasBoxes = false;                   // value and time follow the mouse
    bool m_panMode = false;
    CPoint m_lastMouse { -1, -1 };

    std::unique_ptr<CCursorDataDlg> m_dataWindow;
    CUnitTabDlg* m_dayWindow = nullptr; // while it is open
    CMyToolTipCtrl m_tip;
    std::function<void()> m_onBars;                                // for a dialog that waits for older ones
    const std::shared_ptr<bool> m_life = std::make_shared<bool>(); // tells after a menu or dialog whether the chart is still there
};
