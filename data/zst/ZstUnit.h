#pragma once

// The intraday chart: the trading day of one instrument minute by minute, with average and volume, further days beside it,
// other instruments over it, and a pane of statistics or an indicator below.
//
//     CZstUnit      messages, keys, mouse, menus and the line of titles       calls all below
//     CZstPicture   draws                                                     reads all below
//     CZstTrading   orders and deals of the user, and orders from the chart   reads layout and minutes
//     CZstLayout    where everything lies, and how far the axes reach         reads minutes
//     CZstMinutes   the minutes: host, cache, quotes                          knows none of the others
//
// Quotes and replies go to the minutes; where these say that something has changed, OnMinutesChanged brings the rest up to date. The
// mouse wheel stays with the page, which turns to the next instrument.

#include "data/charts/ChartLayer.h"
#include "data/charts/lines/DrawnLines.h"
#include "data/controls/MyToolTipCtrl.h"
#include "data/controls/VrlnSwitchEx.h"
#include "data/pages/ChartStates.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/pages/unit/UnitPicture.h"
#include "data/zst/ZstHotAreas.h"
#include "data/zst/ZstIndicators.h"
#include "data/zst/ZstLayout.h"
#include "data/zst/ZstMines.h"
#include "data/zst/ZstMinutes.h"
#include "data/zst/ZstPicture.h"
#include "data/zst/ZstTrading.h"
#include "platform/ui/PendingPaint.h"

enum ZstMessage : std::uint32_t { WM_ZST_MOREDAYS = 1175, WM_ZST_FEWERDAYS = 1176, WM_ZST_BACK = 1177 };

class CTitleLine;

class CZstUnit final : public CUnit, public ChartUnit
{
public:
    explicit CZstUnit(const UnitCreateBlock* block);
    ~CZstUnit() override;

    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

    // What pages ask
    std::vector<const CodeRecord*> GetOverlays() const override { return m_minutes.GetOverlays(); }
    bool IsLoading() const override { return m_minutes.IsLoading(); }
    bool TakesCommand(std::uint32_t message) const override;
    bool CanDrawLines() const override { return !IsSmallChart(Style) && Value == 0 && !IsPastDay(); }
    void OnDrawLineCommand(int id) override { m_drawnLines.OnDrawLineCommand(id); }
    int GetDrawTool() const override { return m_drawnLines.GetDrawTool(); }
    bool AreLinesShown() const override { return CDrawnLines::AreShown(); }
    void SetYAxisMode(int mode) override { m_layout.SetYAxisMode(mode); }

    // Painting: the scales, the picture, then the page gets it, with what lies over it
    void PrepareScales();
    void PaintPicture();
    void ShowPicture(CDC* page);
    void Repaint(); // once in a turn of the loop
    void RepaintNow();
    void DrawCursor(CPoint at);
    void ShowCross(CPoint at);

    struct DayMinute
    {
        int daysBack = 0;
        int minute = 0; // of the day; the first one of a session begins with its auction
    };
    DayMinute ToDayMinute(ZstPlace place) const;

    // The parts
    CZstMinutes m_minutes { *this };
    CZstLayout m_layout;
    CZstHotAreas m_hotAreas;
    ZstCursor m_cursor;

private:
    // Messages (ZstUnitMessages.cpp)
    int OnPlace(WPARAM wParam, LPARAM lParam);
    int OnPaint(bool reload, WPARAM waits);
    int OnSetCode(WPARAM wParam, LPARAM lParam);
    int OnReload(bool sendRequests);
    void LoadData(bool sendRequests);
    void LoadTrades();
    void GiveWayToDays(int extraDays);
    void OnMinutesChanged();
    int OnReply(int number);
    int OnTimer(WPARAM timer);
    int OnRefreshTimer();
    int OnPush(int index);
    int OnTick();
    int OnKey(int key);
    int OnEnter();
    int OnEscape();
    int OnOtherMessage(std::uint32_t message, WPARAM wParam, LPARAM lParam);
    int RemoveOverlays();
    int OnChar(int character);
    int SetPane(int pane, bool load);
    int StepPane(bool backward);
    int ChangeDays(int by);

    enum { NotifyCursorMinute = 1, NotifyReplayMinute = 2 }; // kinds of WM_UNIT_NOTIFY

    // Mouse (ZstUnitMouse.cpp), in the unit's coordinates
    enum class Drag { None, Band };
    int OnMouse(std::uint32_t message, CPoint at);
    void OnMouseMove(CPoint at);
    void OnMouseLeft();
    void OnLButtonDown(CPoint at);
    void OnLButtonUp(CPoint at);
    void OnLButtonDblClk(CPoint at);
    void OnRButtonDown(CPoint at);
    void OnRButtonUp(CPoint at);
    void Act(std::function<void()> action); // then paints anew
    void SelectNoMark();
    void BeginDrag(Drag drag, CPoint at);
    void DragBand(CPoint at);
    void EndDrag();
    void ShowTip(std::string_view text); // empty: none

    // Cursor (ZstUnitCursor.cpp)
    enum CursorStep { StepLeft, StepRight, ToFirst, ToLast };
    void MoveCursor(CursorStep kind, int step);
    void HideCursor();
    int PriceYAtX(int x) const;
    CPoint GetPointOfSlot(int slot) const;
    void ArrangeSlots(int onlySession, int extraDays);
    void UpdateLayer();         // after anything over the picture has changed
    void PaintLayer(CDC* page); // all of it

    // Menu (ZstUnitMenu.cpp)
    void ShowMenu(CPoint at);
    void ShowCornerMenu();
    void ShowMarkMenu(CMenu menu, CPoint at);
    void ShowBandMenu(CPoint at);
    CMenu MakeIndicatorMenu() const;
    CMenu MakeChartMenu(unsigned kind) const;
    unsigned GetMenuAbilities() const;
    int PickOverlay();

    // Indicators (ZstUnitIndicators.cpp)
    static std::vector<std::string> GetMenuIndicators();
    std::string& PaneIndicatorName() const; // as last chosen for this kind of instrument
    void SelectPaneIndicator();
    const CZstIndicator* GetMeantIndicator() const; // by commands; null: none is shown
    int OnIndicatorCommand(std::uint32_t message, WPARAM wParam);
    void OnFormulaCommand(std::uint32_t message);
    void ChooseMainIndicator();
    void ShowPaneIndicator(const std::string& name);
    void RecalcAndRepaint();

    // Replay (ZstUnitReplay.cpp)
    int OnReplay(bool starts);
    int OnReplayStep(WPARAM step);
    int GetFirstReplayPos() const { return 1 - m_layout.m_extraDays * m_layout.m_minutesPerDay; }
    void ShowReplayAt(std::optional<int> position); // null ends the replay
    void ReportReplayDay(int day);

    // Intervals (ZstUnitInterval.cpp)
    bool HasBand() const;
    int OnRangeStatistics(bool isWhole);
    int OnIntervalMark();
    struct IntervalMark
    {
        int date;
        int record; // of that day
    };
    std::optional<ZstPlace> FindMark(const IntervalMark& mark) const;
    void ClearIntervalMarks();
    void ShowStatistics(DayMinute earlier, DayMinute later);
    void DrawIntervalMarks(CDC* page);

    // News and notes (ZstUnitMines.cpp)
    void LoadMineTitles();
    void OnMineTitles(int number, bool isForBars);
    bool FetchMineTitles();
    void SetMineTitles(std::vector<ext_info_title> titles);
    void ShowMineInfo(int selected) const;
    void ShowDiary(bool opensTab) const;
    CRect GetMineBox(const ZstMineRecord& mine) const;
    void DrawMines(CDC* dc);
    bool SelectMineTip(bool toEarlier);
    void DrawMineTip(CDC* page);

    // The row below (ZstUnitSwitch.cpp)
    void FillPaneTabs();
    void LayoutSwitchBars();
    void ShowChosenTab();
    int GetPaneCount() const;

    // The line of titles, with its buttons, and those beside the volumes (ZstUnitTitle.cpp, ZstUnitLinks.cpp)
    void Layout();
    void DrawContent(CDC* dc);
    void DrawTitle(CDC* dc);
    void DrawButtons(CDC* dc);
    void DrawPresetButtons(CDC* dc);
    void AddTitleButton(CDC* dc, const char* caption, int colorWord, const char* tip, std::function<void()> action);
    void AddIconButton(CDC* dc, const CRect& box, int icon, std::string tip, std::function<void()> action);
    void DrawCaptions(CTitleLine& line) const;
    void DrawVolumeCaption(CTitleLine& line) const;
    void DrawStateOfDay(CTitleLine& line) const;
    void DrawLimits(CTitleLine& line) const;
    std::vector<std::string> GetOverlayTitles(const CTitleLine& line) const;
    void DrawTitleIcons(CDC* dc, CTitleLine& line);
    void DrawAccount(CTitleLine& line) const;
    bool ShowsNotices() const;
    void DrawNoticeButton(CDC* dc, CTitleLine& line);
    void DrawQuoteTitle(CTitleLine& line) const;
    void LayoutLinks();
    void DrawLinks(CDC* dc);

    bool m_fullDay = true;       // else the current session alone
    bool m_hidesAuction = false; // while several days are shown
    int m_unitFlag = 0;
    ChartStates::PriceAlarm m_alarm;

    CUnitPicture m_memory;
    CPendingPaint m_repaint { [this] { RepaintNow(); } };
    CChartLayer m_layer { m_memory };
    CZstIndicators m_indicators;
    CZstPicture m_picture { *this, m_minutes, m_layout, m_indicators, m_layer };
    CZstTrading m_trading { *this, m_minutes, m_layout };
    int m_titleRight = 0;            // where the buttons of the title begin
    int m_titleEnd = 0;              // of its texts
    CRect m_rcTenLevel;              // shows and hides the panel beside the chart
    CRect m_rcCorner;                // below the right axis: a menu
    std::vector<CRect> m_rcBarItems; // open web pages

    std::unique_ptr<CVrlnSwitchEx> m_pSwitchPanes, m_pBtnMore, m_pBtnLess, m_pBtnBack;
    bool m_hasSwitchBar = false;
    CRect m_rcWhole; // with the row of switch bars

    CPoint m_lastMouse { -1, -1 };
    Drag m_drag = Drag::None;
    CPoint m_dragStart, m_dragEnd; // kept after the drag, for the commands of its menu
    bool m_isBandShown = false;
    std::vector<IntervalMark> m_marks; // that the space bar sets
    int m_replayDay = -1;              // the one that the page was told
    CMyToolTipCtrl m_tip;

    class CLineChart; // the user's own lines see the chart through it (ZstUnitDrawnLines.cpp)
    std::unique_ptr<LineChart> MakeLineChart();
    CDrawnLines m_drawnLines { *this, MakeLineChart() };

    std::vector<ext_info_title> m_mineTitles;
    std::vector<ZstMineRecord> m_mines;
    int m_mineSel = -1;
    bool m_infoBlink = false;

    std::shared_ptr<bool> m_life = std::make_shared<bool>(); // who opens a dialog sees by it whether the chart is still there
};
