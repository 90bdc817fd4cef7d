#pragma once

// The K-line chart: the bars of one instrument in twelve periods, indicators over them and in panes below, scales, cursor.
// The picture lies ready in a bitmap; the cursor and its figures are drawn over it on the page.

#include "data/charts/ChartLayer.h"
#include "data/charts/lines/DrawnLines.h"
#include "data/fxt/BarText.h"
#include "data/fxt/FxtLayout.h"
#include "data/fxt/KlineInfoMine.h"
#include "data/controls/GdiKit.h"
#include "data/controls/MyToolTipCtrl.h"
#include "data/controls/VrlnSwitchEx.h"
#include "data/pages/ChartStates.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/pages/unit/LostReplies.h"
#include "data/pages/IndicatorTemplates.h"
#include "data/pages/SpecialCharts.h"
#include "data/pages/unit/UnitPicture.h"
#include "data/pages/unit/UnitTypes.h"
#include "platform/ui/DC.h"
#include "platform/ui/PendingPaint.h"

#include <functional>
#include <memory>
#include <string>

// Sent by the buttons beside the list of indicators below the chart.
enum FxtButtonMessage : std::uint32_t { WM_FXT_ZOOMOUT = 1175, WM_FXT_ZOOMIN = 1176, WM_FXT_ZOOMUNIT = 1177 };

// Which request of the chart a reply answers. Any other number from FirstFxtReply on is a page of bars.
enum FxtReply : int { FirstFxtReply = 100, ReplyOfQuote = 103, ReplyOfExtQuote = 105, ReplyOfStatistics = 109 };

// Pages of bars have a number each, so that late ones are told apart.
constexpr int FirstPageNumber = 120;
constexpr int PageNumbers = 100;

constexpr int SwitchBarHeight = 18;
constexpr int MaximumIndicatorPanes = 10; // what the user may open; names and layouts hold no more
constexpr int MaximumOverlays = 3;
constexpr int overlayColors[MaximumOverlays] = { SchemeOutput1 + 5, SchemeVolume, SchemeOutput1 + 4 };

// Of a trade system, in the order of its lines: buying below the bar, selling above it, short trades one step further away.
struct SignalMark
{
    bool isBuy;
    int distance; // of its middle from the bar's end
    const char* text;
};
constexpr SignalMark SignalMarks[] = { { true, 8, "多头买入" }, { false, 8, "多头卖出" }, { false, 16, "空头卖出" },
    { true, 16, "空头买入" } };
constexpr int RoomForSignals = 16; // above the highest bar and below the lowest

constexpr int MaximumBars = 32000; // the engine counts them in 16 bits

class CCursorDataDlg;

class CFxtUnit final : public CUnit, public ChartUnit, public CFxtLayout
{
public:
    explicit CFxtUnit(const UnitCreateBlock* block);
    ~CFxtUnit() override;

    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

    // What pages ask
    std::vector<const CodeRecord*> GetOverlays() const override;
    bool IsLoading() const override { return m_requestPending; }
    bool TakesCommand(std::uint32_t message) const override;
    std::optional<WPARAM> GetChoice(std::uint32_t message) const override;
    bool CanDrawLines() const override { return !m_isCompact; }
    void OnDrawLineCommand(int id) override { m_drawnLines.OnDrawLineCommand(id); }
    int GetDrawTool() const override { return m_drawnLines.GetDrawTool(); }
    bool AreLinesShown() const override { return CDrawnLines::AreShown(); }
    void SetYAxisMode(int mode) override; // 1: no price axis
    void SetKlineStyle(int style) override;
    void SetPanMode(bool on) override;
    bool GetPanMode() const override { return m_panMode; }
    int GetPeriod() const override { return m_period; }
    bool HasSignalSeries() const override { return FindSeries(0, SystemFormula) || FindSeries(0, ColorBarFormula); }
    bool ExportText(std::string_view path, int format) override;
    void ApplyLayoutTemplate(const TemplateRecord& record, bool withMainIndex) override;
    void GetLayoutTemplate(TemplateRecord* record) const override;
    int SetPaneIndicatorByName(std::string_view name, int pane) override; // pane -1: the current one; without a name so many panes
    bool ShowsIndicator(int number) const override;

    // Bars
    int LoadBars(int reply);        // 0 asks for the first or the next older page, 1 takes what has come; 0: there are no older ones
    void UpdateLastBar(bool force); // from the quote
    void OnBarsChanged(bool relayout, bool recalcOverlays);
    int SetPeriod(int period, bool reload, bool repaint, bool asUserChoice);
    int SetRightsMode(int mode); // of all charts: 0 none, 1 forward, 2 backward, 3 from a fixed date
    void ApplyRiseFallPeriod();  // as long as the price goes one way it is one bar
    void RefreshOverlayBars(FxtSeries& series) const;
    void RefreshOverlays() const;
    void UpdateOverlays(); // from their quotes
    bool IsLocalData() const;
    bool NeedsExdayCache() const; // an indicator computes with the statistics of each day

    // Series
    FxtSeriesPtr NewSeries(int kind, int number, int codeIndex = -1) const; // null when the engine doesn't have it
    FxtSeriesPtr NewSeriesByName(int kind, std::string_view name) const;    // unknown names give VOL, over the bars MA
    FxtSeriesPtr NewSeriesForCode(int kind, std::string_view name, std::string_view code, int market) const; // null for unknown ones
    bool CalcSeries(FxtSeries& series); // false: the engine failed, the values stay
    bool CalcAllSeries();
    int SetPaneIndex(int pane, int number, int kind, bool calcNow, bool remember);
    void RemoveSeries(int pane, int slot, bool remember);
    bool AddOverlay(int codeIndex); // false: there are three, or it is there already
    void RemoveOverlays();
    void ApplyDefaultSignals();                  // trade system and coloured bars that the user last had
    void ApplyTemplate(int number, bool isKept); // kept: the user's own choice from now on
    void TakeTemplateOff();
    int SetPaneCount(int count);
    void RefreshSeriesInfo(FxtSeries& series); // its formula was edited

    // Marks of events
    int GetMineMarkY(int kind, int visibleBar, bool isBelow) const; // below the title, at the bar or below all; of a picture of 32 pixels
    void GetMineBand(int kind, int& top, int& bottom, int visibleBar, bool isBelow) const;
    CKlineInfoMine* FindMine(int kind) const;

    // Words
    bool FormatBarValues(int bar, BarTextRecord& texts) const; // false without bars
    bool BuildCursorTip(CPoint at, std::string& tip) const;    // in the unit's coordinates
    void PublishCursorState(int y, int bar);
    CCursorDataDlg* GetDataWindow() const { return m_pDataWnd.get(); } // while it is open

    // Painting: into the bitmap; then the page gets it, with the cursor.
    void Paint(CDC* dc);
    void Repaint(); // once in a turn of the loop

    // State, as the parts of the chart and the tests see it
    bool m_dataReady = false;
    bool m_requestPending = false;
    bool m_historyEnd = false;
    int m_curPane = 1;                 // takes the next indicator; never that of the bars while there are others
    int m_curPane2 = 1;                // touched last: commands about "the current indicator" mean it
    bool m_cursorOn = false;           // the cross follows the mouse
    CPoint m_cursorPt;                 // in the unit's coordinates, also of the keyboard's
    BarTextRecord m_titleItems;        // of the bar at the cursor, else the newest
    int m_kLineStyle = 0;              // 1 rises and falls, 2 crosses and circles
    std::vector<DayRecord> m_pRawBars; // as they came, without adjustment

    void SaveChartDefaults() override; // of the main chart alone: the next one begins with them

private:
    // Messages (FxtUnitMessages.cpp, FxtUnitKeys.cpp)
    int OnPlace(WPARAM wParam, LPARAM lParam);
    int OnPaint(bool reload);
    int OnSetCode(WPARAM wParam, LPARAM lParam);
    int OnReload(bool wait);
    int OnReply(int sub);
    void OnFirstBars();
    void LoadBarsForAverages();
    void AskAgainWhenLost();
    int OnTick(bool force);
    int OnMouse(std::uint32_t message, WPARAM wParam, CPoint at);
    bool OnQuoteMessage(std::uint32_t message, WPARAM wParam); // false: it is another one
    bool OnCursorMessage(std::uint32_t message, WPARAM wParam);
    void OnChangeElsewhere(std::uint32_t message, WPARAM wParam, LPARAM lParam);
    int OnCommand(std::uint32_t command, WPARAM wParam, LPARAM lParam);
    enum class CommandResult { Unknown, Refused, Done, Changed }; // Changed: it is to be painted
    CommandResult RunIndicatorCommand(std::uint32_t command, int value, int number);
    CommandResult RunTemplateCommand(std::uint32_t command, int value, bool isKept);
    CommandResult RunChartCommand(std::uint32_t command, int value);
    int OnKey(int key, int repeat);
    void ExportCursorData() const;
    void ReadQuote();
    enum Notice { BarsNotice = 3, LoadNotice = 4, CursorNotice = 5, CrossNotice = 6 }; // for the units beside the chart
    void Notify(Notice kind);

    // Windows (FxtUnitWindows.cpp)
    void OpenDataWindow();
    bool CloseDataWindow(); // false: it wasn't open
    void UpdateDataWindow();
    int RecallBar(int bar) const; // for the window of its day; its date
    int OnStepBar(int direction);
    int OpenDay(bool isCommand);
    int OpenOtherPage();
    void MarkRange();
    void ShowRangeStatistics(int first, int last);
    void MatchBand() const;

    // Words (FxtUnitText.cpp)
    void UpdateBarTexts();    // after the cursor or the bars have changed
    int GetCursorBar() const; // without a cursor the newest
    double GetValueAt(CPoint at) const;
    float GetBasePrice(const DayRecord& before) const; // that the change of the next bar counts from
    bool IsFuture() const;
    bool IsHongKongShare() const;
    bool BuildTitleTip(const FxtPane& pane, int number, CPoint at, std::string& tip) const;
    bool BuildLineTip(const FxtSeries& series, int bar, const ValueMap& map, int y, std::string& tip) const;
    bool BuildSignalTip(const FxtSeries& series, int bar, int y, std::string& tip) const;
    std::string DescribeBar(int bar) const;
    std::string DescribeOverlaidBar(const CodeRecord* code, const DayRecord& bar) const;

    void ZoomIn();
    void ZoomOut();
    void ZoomTo(int barsWanted);
    void MoveCursor(int direction, int bars);
    void JumpCursor(bool toStart);
    void PlaceKeyCursor(int bar);
    void BeginKeyCursor();
    void OnCursorMoved();
    bool CancelCursor(); // false: there was none
    void CyclePeriod(int direction);
    void CycleIndicator(int direction);
    void ScrollView(int delta); // and pages older bars

    // Overlaid instruments (FxtUnitOverlays.cpp)
    void AddOverlayByChoice();
    std::vector<ChartStates::Instrument> ListOverlays() const;
    void RememberOverlays() const;
    void ReapplyRememberedOverlays();

    // Marks of events (FxtUnitMines.cpp)
    void LoadMines();
    void RequestMineTitles();
    void OnMineTitles(int number, int kind);
    void LoadMineTitles();
    void ReadDiary(bool isShown);
    void ShowMineInfo(int kind, int item);

    // Mouse (FxtUnitMouse.cpp)
    void OnMouseMove(CPoint at);
    void OnButtonDown(CPoint at, bool isRight);
    void OnButtonUp(CPoint at);
    void OnLButtonDblClk(CPoint at);
    bool ClickCornerButton(CPoint at);
    void OnWheel(int delta, CPoint at);
    void ShowMouseCursor(CPoint at);
    void DrawDrag(CDC* page);
    void FollowMouse(CPoint at);
    void SetDragCursor();
    void OnRButtonUp(CPoint at);
    enum class MenuZone { None, Pane, Prices, Indicator, Axis, Period, Overlay, Band, TradeSystem, ColorBars };
    MenuZone MenuZoneAt(CPoint at) const;
    void ShowContextMenu(MenuZone zone, CPoint at);
    void ShowCellMenu(CPoint at); // of a chart among many
    void DragTimeAxis(CPoint at);
    void DragView(CPoint at);
    void ZoomToBand(CPoint at);
    void DropSeries(CPoint at);
    bool HitTestSeries(CPoint at);
    int GetSignalY(size_t mark, const DayRecord& bar) const;
    std::vector<CPoint> GetSignalMarks(const FxtSeries& series, size_t number) const; // where they stand in the picture
    bool HitSignalIcons(int pane, int slot, int bar, CPoint at) const;                // of a trade system, at this bar
    bool IsBetweenValues(int pane, float a, float b, int slot, int y) const;
    bool HitMines(int bar, CPoint at);
    int HitPaneBorder(CPoint at) const; // the pane above it, -1
    void ApplyPaneBorderDrag(int y);
    int PaneAt(CPoint at) const;

    // Bars (FxtUnitBars.cpp)
    void MoveCursorShare(const DayRecord* before) const;
    void ResetPaging();
    void ReadLocalBars();
    void TakePage(std::span<const DayRecord> page);
    void RequestPage();
    void CutEmptyBars();
    void RequestStatistics(); // once for an instrument
    void RebuildBars();       // out of the raw ones: adjustment, rises and falls, rows for the engine
    void FinishLoad();
    bool UpdateMinuteBar();
    void UpdateMinuteTotals(DayRecord& bar);
    bool UpdateDayBar();
    int GetElapsedBars() const;
    int CountTodaysBars() const;
    int GetTradingDate() const;
    bool HasNewDayToGroup() const;
    bool IsKeptDuringDay() const;
    void AllocSeriesBuffers(FxtSeries& series) const;
    void InputBars();

    // Panes (FxtUnitSeries.cpp)
    void MakePanes();
    void RefillPanes(int count); // overlays and signals stay
    void FillPane(int pane);
    void AddExtraIndicators();
    const std::vector<FxtSeriesPtr>& GetSeriesOfPane(int pane) const;
    void AddToPane(int pane, const FxtSeriesPtr& series, bool calcNow);
    std::string FindUnusedIndicator() const;
    FxtSeries* FindSeries(int pane, int kind) const;
    void ForEachSeries(const std::function<void(FxtSeries&)>& action) const;
    IndicatorGroup& GetDefaults(); // of the instrument's group; charts in layouts have their own
    bool& HasDefaultIndex();
    void RememberNames();
    void OnGroupChanged();
    void ShowPaneAlone(int pane); // and all again
    void ShowAllPanes();
    void SetSignalSeries(int kind, int number, bool remember); // -1 takes it off
    void RemoveSignalSeries(bool persist);
    void DeleteSelected();
    void TouchPane(int pane);
    void KeepPanesInRange();

    // Choosing indicators (FxtUnitChoose.cpp)
    int ChooseFormula(int kind, bool isOverPrices, std::string_view chosen, int& chosenKind); // -1: none
    void ChooseMainIndicator(int command);
    void ChoosePaneIndicator(int command);
    FxtSeriesPtr GetMeantSeries() const; // the selected one, else the last indicator of the pane touched last; may be null
    void ShowParameters(bool isFormula);
    void ShowUsageNote();
    void ExportFormula(const tag_INDEXINFO* formula) const;
    void SendIndicator() const;
    void ChooseDrawingColor();
    void SaveTemplate();

    // Painting (FxtUnitPaint.cpp, FxtUnitAxes.cpp)
    void RepaintNow();
    bool PreparePicture(); // all but the pixels; false: there is no room for a chart
    void PaintPicture();
    void PaintPane(CDC* dc, int pane);
    void DrawGrid(CDC* dc, const FxtPane& pane);
    void DrawSeries(CDC* dc, int pane, int slot);
    void DrawFormula(CDC* dc, int pane, int slot);
    void DrawPaneTitles(CDC* dc, int bar);
    void DrawPaneTitle(CDC* dc, int pane, int bar);
    int DrawValues(CDC* dc, int pane, int slot, int bar, int x);
    void DrawQuoteLine(CDC* dc, int y);
    void DrawFrameAndHeader(CDC* dc);
    void DrawCompactHeader(CDC* dc);
    void DrawGapMarker(CDC* dc);
    void DrawGapLabel(CDC* dc);
    void DrawHighLowMarks(CDC* dc);
    bool HasBarsAt(const CRect& place) const;
    bool HasSignalsAt(CRect place) const;
    void PaintAxisColumn(CDC* dc);
    void DrawPriceAxis(CDC* dc, int pane);
    struct AxisMark;
    void DrawSpecialAxis(CDC* dc);
    void DrawRatioAxis(CDC* dc);
    void DrawSpecialMarks(CDC* dc, std::span<const AxisMark> marks, bool isFirstDrawn);
    std::string FormatSpecialMiddle(double from, double to) const;
    double GetFirstOpen() const;
    void DrawAxisLabel(CDC* dc, const std::string& shown, int top);
    void DrawAxisTicks(CDC* dc, const FxtPane& pane, int from, int to, const std::string& middle); // between two lines
    void DrawTimeAxis(CDC* dc);
    void DrawTimeSpan(CDC* dc);
    void DrawPeriodLabel(CDC* dc);
    int GetLineDecimals(const tag_INDEXINFO& info) const; // of the values of an indicator
    std::string FormatAxisValue(int pane, double value, bool atCursor) const;
    std::string FormatMiddle(int pane, double value) const; // between two lines
    std::string FormatBarTime(const DayRecord& bar, bool isLong) const;
    std::string GetPeriodText() const;
    std::string GetTitle() const;
    int DrawSignalTitle(CDC* dc, int pane, int slot, int x);
    void DrawCornerButtons(CDC* dc);
    int GetTitleEnd(int pane) const;
    std::string FormatBarVolume(const DayRecord& bar) const;
    int GetBarDate(int bar) const; // yyyymmdd
    std::span<const DayRecord> GetTradedBars() const;
    double GetTradedCount(int bar) const;
    bool IsRisingBar(int bar) const;
    COLORREF GetLineColor(const FxtSeries& series, int line) const;
    static COLORREF GetOverlayColor(int number) { return g_scheme[overlayColors[number % MaximumOverlays]]; }

    // The cursor's own drawing, over the picture
    void ShowPicture(CDC* page);
    void DrawCrossHair(CDC* page);
    void DrawValueBox(CDC* page, CPoint at);
    void DrawTimeBox(CDC* page, CPoint at);
    CRect GetPanesRect() const;
    void PaintLayer(CDC* page); // all that lies over the picture
    void UpdateCursor();        // after any of it has changed
    bool HasCursor() const { return m_cursorOn || m_keyCursorOn; }

    // Price bars (FxtUnitPriceBars.cpp)
    struct BarStyle;
    void DrawPriceBars(CDC* dc, int pane, int slot, int drawing, int mappedPane);
    void DrawCandles(
        CDC* dc, const FxtSeries& series, const ValueMap& y, const BarStyle& style, int drawing, const std::vector<float>* only);
    void CollectColumns(std::span<const DayRecord> bars, const ValueMap& y, const float* only);
    void CollectCandles(std::span<const DayRecord> bars, const ValueMap& y, const BarStyle& style, int drawing, const float* only);
    void DrawCloseLine(CDC* dc, const FxtSeries& series, const ValueMap& y, COLORREF color, bool withDots);
    void DrawTower(CDC* dc, const FxtSeries& series, const ValueMap& y);
    void DrawCrossesAndCircles(CDC* dc, const FxtSeries& series, const ValueMap& y);
    void DrawColorKlines(CDC* dc, const FxtSeries& series, const ValueMap& y, int drawing);
    void DrawRangeMarks(CDC* dc);
    void DrawTradeSystem(CDC* dc, int slot);

    // Charts that are no formulas (FxtUnitSpecial.cpp)
    void DrawSpecialChart(CDC* dc, int pane, int slot);
    double SumVisibleVolume(int count) const;
    void DrawBoxesByVolume(CDC* dc, int chart, const ValueMap& y);
    void DrawOxChart(CDC* dc, bool byHighLow, const FxtPane& pane, const ValueMap& y);
    void DrawOxColumn(CDC* dc, const FxtPane& pane, int column, int fromRow, int toRow, int direction);
    void DrawTpoLetters(CDC* dc, const FxtPane& pane, const ValueMap& y);
    void DrawLineBoxes(CDC* dc, const ValueMap& y);
    static bool IsColored(float value) { return !IsNoValue(value) && std::abs(value) > 0.0001f; }
    static bool IsSignal(float value) { return !IsNoValue(value) && std::abs(value) > 0.1f; }

    // Whole indicators and marks on what is selected (FxtUnitLines.cpp)
    void DrawSarDots(CDC* dc, int pane, int slot);
    void DrawTrajectory(CDC* dc, int pane, int slot);
    void DrawSelectionMarks(CDC* dc, int pane, int slot, int everyBars = 1);

    // Bars below the chart (FxtUnitSwitch.cpp)
    bool HasSwitchBars() const;
    void CreateSwitchBars();
    void LayoutSwitchBars();
    void MakeRoomForBars();
    void FillIndicatorList();
    void FillTemplateList();
    void SyncSwitchSelection();
    void LoadChartDefaults();
    bool LoadPaneSplits(); // false: none were kept
    void SavePaneSplits();

    int TitleHeight() const;
    bool HasQuoteLine() const;

    QuoteRecord m_quote {};
    DsQuoteExtraRecord m_quoteExtra {};
    std::vector<CalcBarRecord> m_pEngineBars;
    int m_trailingGap = 0; // empty bars left out: the next request starts so many further back
    int m_todayBars = 0;   // of the current day, for minutes
    int m_groupedDay = 0;  // whose first trade has had the groups of days loaded anew
    bool m_localLoaded = false;
    bool m_isReloadDue = false;
    bool m_pagesByScroll = false;
    int m_awaitedPage = 0; // number of the page asked for last
    CLostReplies m_lostReplies;
    int m_statisticsOf = -1;                   // the instrument they were asked for
    double m_snapVolume = 0, m_snapAmount = 0; // what the newest bar has counted in already
    const CodeRecord* m_snapCode = nullptr;

    int m_defaultBars = 130;
    int m_periodChosen = PeriodDay; // also with a template
    int m_periodByHand = PeriodDay;
    std::array<std::string, 12> m_indexNames; // over the bars, then of each pane
    bool m_showMainIndex = true;
    IndicatorGroup m_own; // of a chart in a layout
    bool m_ownShowMainIndex = true;
    int m_templateIndex = -1; // shown because the instrument is bound to it
    int m_templateKept = -1;  // chosen last
    // While one pane is shown alone below the bars, this keeps what the other panes had.
    struct PutAside
    {
        std::vector<std::vector<FxtSeriesPtr>> panes; // empty: all show
        int pane = 0;
    };
    PutAside m_altPane1;
    std::vector<int> m_removedIndexes; // the next new pane begins with the last one
    bool m_layoutDirty = true;
    bool m_calcDirty = true;
    bool m_isPictureStale = true;
    bool m_paintLock = false;
    bool m_hasBarRow = false; // the switch bars lie below the chart
    bool m_isMarked = false;  // by the page, among many
    std::vector<std::unique_ptr<CKlineInfoMine>> m_mines;

    // Selection
    struct Selection
    {
        bool isActive = false;
        int pane = 0, slot = 0, line = 0;
        std::uint8_t kind = 0; // of a series or a mark
        int item = -1;         // of a mark

        bool Is(int wanted) const { return isActive && kind == wanted; }
        bool IsSeries() const { return isActive && (kind <= SpecialSeries || kind == KlineSeries); }
    };
    Selection m_selection;

    // Mouse
    enum class Drag { None, Band, TimeAxis, View, Border, Series };
    Drag m_drag = Drag::None;
    bool m_isRightDrag = false;
    CPoint m_dragStart;
    std::pair<int, int> m_bandBars { -1, -1 }; // of the last drag with the right button, first and last
    bool m_isBandKept = false;                 // while its menu is open
    bool m_hasBoxes = false;                   // value and time follow the mouse
    CPoint m_lastMouse { -1, -1 };
    double m_dragValue = 0;
    double m_dragStretch = 1;
    int m_dragFirstBar = 0;
    int m_dragWanted = 0;
    int m_borderIndex = -1;
    CRect m_rcMaxButton, m_rcDiamondButton; // empty on pages without them
    bool m_panMode = false;
    int m_rangeStart = -1, m_rangeEnd = -1;

    // The user's own lines (FxtUnitDrawnLines.cpp)
    class CLineChart;
    std::unique_ptr<LineChart> MakeLineChart();
    CDrawnLines m_drawnLines { *this, MakeLineChart() };

    // Painting
    CUnitPicture m_memory;
    CPendingPaint m_repaint { [this] { RepaintNow(); } };
    CChartLayer m_layer { m_memory };
    int m_labelHalfHeight = 0;
    float m_cursorValue = 0;
    std::vector<ChartStates::Instrument> m_ownOverlays; // while all instruments get other numbers
    int m_overlayNumber = 0;                            // of those drawn
    std::pair<CPoint, std::string> m_gapLabel;          // until it is drawn
    std::vector<CRect> m_rects[4];
    std::vector<CDC::VerticalLine> m_lines[3];
    std::vector<CPointF> m_points;
    struct TitleItem
    {
        int pane, slot, line;
        std::uint8_t kind;
        CRect rect;
    };
    std::vector<TitleItem> m_titleHits;
    std::vector<std::pair<int, int>> m_timeLabels; // from, to

    std::vector<CRect> m_axisLabels; // where they stand

    std::unique_ptr<CCursorDataDlg> m_pDataWnd;
    const std::shared_ptr<bool> m_life = std::make_shared<bool>(); // tells after a menu or dialog whether the chart is still there
    CMyToolTipCtrl m_tip;
    int m_tabSel = 0; // 0 indicators, 1 templates
    std::unique_ptr<CVrlnSwitchEx> m_pSwitchTabs, m_pSwitchIndex, m_pBtnMore, m_pBtnLess, m_pBtnZoom;
};
