/*
 * Draws the radar's signals as a table inside a page and lets the user page through them and
 * choose one. The signals belong to g_warnEngine and are filtered anew for each use; the unit
 * itself keeps only where its view ends and a copy of the chosen signal. ProcessMsg turns signals,
 * clicks and keys into changes of these two, each followed by Paint. The engine counts the units
 * from constructor to destructor, since the radar also runs for their sake.
 */
#include "data/formula/alarms/RadarUnit.h"

#include "data/controls/ColorScheme.h"
#include "data/controls/GdiKit.h"
#include "data/formula/alarms/WarnEngine.h"
#include "data/ids/FrameCommands.h"
#include "data/pages/PageServices.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/Instruments.h"

namespace
{

constexpr int LeastHeight = 20;
// Measured from the upper left corner of the unit, not of the window.
constexpr int TitleLeft = 75, TitleTop = 3, TitleLine = 22, HeadingTop = 26, HeadingLine = 44, HeaderHeight = 49;
constexpr int RowStep = 19, TimeLeft = 2;
constexpr int SettingsIcon = 146, IconSize = 16, IconRoom = 20;

// The columns grow with the width: at 300 names begin at 60, prices at 158 and signals at 218.
constexpr int NameLeft(int width) { return width / 6 + 10; }
constexpr int PriceLeft(int width) { return width / 2 + 8; }
constexpr int SignalLeft(int width) { return 2 * width / 3 + 18; }

// The pointers lead into the engine's list and hold only until it changes, so they are fetched for
// each use and not kept.
std::vector<const RadarSignalRecord*> Signals()
{
    std::vector<const RadarSignalRecord*> signals;
    for (const RadarSignalRecord& signal : g_warnEngine.GetSignals(WarnList::Radar)) {
        if (IsWanted(signal))
            signals.push_back(&signal);
    }
    return signals;
}
// Must filter just as Signals does, because places counted here are used as indexes there.
int SignalCount() { return static_cast<int>(std::ranges::count_if(g_warnEngine.GetSignals(WarnList::Radar), IsWanted)); }

const UnitClass<CRadarUnit> registered(RADAR_UNIT);

} // namespace

// The view starts at the end of the list, with the newest signals.
CRadarUnit::CRadarUnit(const UnitCreateBlock* block) : CUnit(block), m_end(SignalCount()) { g_warnEngine.AddRadarUnit(); }

CRadarUnit::~CRadarUnit() { g_warnEngine.RemoveRadarUnit(); }

int CRadarUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_PAINT: wParam == 1 ? Reload() : Paint(); return 1;
    case WM_RADAR_SIGNAL:
    // A new signal brings a user who has paged back to the newest ones again.
    case WM_UNIT_RELOAD: Reload(); return 1;
    case WM_UNIT_GETCODE: return GetCurrentStockIndex();
    case WM_UNIT_LEAVEROW:
        m_chosen = {};
        Paint();
        return 1;
    // The base class gets the click as well.
    case WM_LBUTTONDOWN: OnClick({ GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam) }); break;
    case WM_KEYDOWN:
        if (wParam != VK_UP && wParam != VK_DOWN)
            break;
        TurnPage(wParam == VK_UP ? -1 : 1);
        return 1;
    }
    return CUnit::ProcessMsg(message, wParam, lParam);
}

bool CRadarUnit::IsInList(int, int y) const { return y - Rect.top >= HeaderHeight; }

int CRadarUnit::GetCurrentStockIndex() const
{
    const auto signals = Signals();
    const auto isChosen = [this](const RadarSignalRecord* signal) { return signal->IsSame(m_chosen); };
    // Only the rows in view are searched. A chosen signal that has been pushed out gives -1,
    // although it is still remembered and counts again once it is paged into view.
    return std::any_of(signals.begin() + GetFirst(), signals.begin() + GetEnd(), isChosen) ? m_chosen.index : -1;
}

// At a height of 239 there is room for (239 - 49) / 19 = 10 rows; a unit lower than its header has
// none.
int CRadarUnit::GetRowsPerPage() const { return std::max((Rect.Height() - HeaderHeight) / RowStep, 0); }

// Keeps the view filled and inside the list. With 30 signals and 10 rows, an m_end of 5 becomes 10
// and one of 40 becomes 30; with only 3 signals it is 3. This also covers a list that has shrunk
// since m_end was set.
int CRadarUnit::GetEnd() const { return std::min(std::max(m_end, GetRowsPerPage()), SignalCount()); }

CRect CRadarUnit::GetSettingsIcon() const { return { CPoint(Rect.Width() - IconRoom, TitleTop), CSize(IconSize, IconSize) }; }

void CRadarUnit::Reload()
{
    m_end = SignalCount();
    Paint();
}

void CRadarUnit::TurnPage(int pages)
{
    // Counts from the limited end and not from m_end, so that keys pressed at either end of the
    // list don't add up and have to be undone.
    m_end = GetEnd() + pages * GetRowsPerPage();
    Paint();
}

void CRadarUnit::OnClick(CPoint at)
{
    // The icon's place is relative to the unit, the click's is not.
    if (GetSettingsIcon().PtInRect(CPoint(at.x - Rect.left, at.y - Rect.top)))
        return PostFrameCommand(CommandRadarSettings);
    if (!IsInList(at.x, at.y))
        return;
    // A click 70 below the top gives (70 - 49) / 19 = 1, the second row in view.
    const int place = GetFirst() + (at.y - Rect.top - HeaderHeight) / RowStep;
    // The space below the last signal clears the choice. The signal is copied, since the engine
    // may drop or move its own.
    m_chosen = place < GetEnd() ? *Signals()[place] : RadarSignalRecord();
    Paint();
}

void CRadarUnit::Paint()
{
    if (IsRectEmpty())
        return;

    CUnitDC dc(*this);
    const int width = Rect.Width(), height = Rect.Height();
    const auto line = [&](int x1, int y1, int x2, int y2) { g_GdiKit.DrawLineWithPen(&dc, x1, y1, x2, y2, g_scheme[SchemeAxes]); };
    line(0, 0, 0, height);
    line(0, height - 1, width, height - 1);
    if (g_settings.sidePanelLeft && !IsInLayout())
        line(width - 1, 0, width - 1, height);
    // Too low for a title; the border lines are all there is.
    if (height < LeastHeight)
        return;

    constexpr int roomy = 320; // a price of seven digits and a signal of four letters fit in the user's largest font
    const CFont* font = g_GdiKit.SelectFont(&dc, width < roomy ? NarrowPanelFont : TextFont);
    g_GdiKit.TextOutFormatted(&dc, TitleLeft, TitleTop, g_scheme[SchemeTitle], "市场雷达");
    dc.SetTextColor(g_scheme[SchemeText]);
    dc.DrawIcon(GetSettingsIcon().left, GetSettingsIcon().top, SettingsIcon);
    line(0, TitleLine, width, TitleLine);
    line(0, HeadingLine, width, HeadingLine);
    const std::pair<int, const char*> headings[] = {
        { TimeLeft, "时间" }, { NameLeft(width), "名称" }, { PriceLeft(width), "价格" }, { SignalLeft(width), "信号" },
    };
    for (const auto& [x, heading] : headings)
        g_GdiKit.TextOutFormatted(&dc, x, HeadingTop, g_scheme[SchemeText], "%s", heading);

    const auto signals = Signals();
    // GetEnd never exceeds the number of signals, so the index stays within the list.
    for (int row = 0, first = GetFirst(), count = GetEnd() - first; row < count; ++row) {
        const int y = HeaderHeight - 1 + row * RowStep, bottom = y + RowStep - 2;
        const RadarSignalRecord& signal = *signals[first + row];
        PaintRow(&dc, y, signal);
        // Inverts what is already drawn and so has to follow PaintRow: either the whole row or
        // just a line of one pixel under it.
        if (signal.IsSame(m_chosen))
            dc.InvertRect(CRect(1, g_settings.longSelection ? bottom - 1 : y - 1, width - 1, bottom));
    }
    g_GdiKit.RestoreFont(&dc, font);
}

void CRadarUnit::PaintRow(CDC* dc, int y, const RadarSignalRecord& signal) const
{
    constexpr SchemeWord colors[] = { SchemeRise, SchemeFall, SchemeLevel }; // by colour class
    // Without a record the row stays empty but keeps its place, so that clicks still meet the
    // right signal.
    const CodeRecord* code = g_stockTable->GetCodeRecord(signal.index);
    if (!code)
        return;

    const int width = Rect.Width();
    // The colour class is the index into the list above, whose order must therefore match it.
    const COLORREF signalColor = g_scheme[colors[GetWarnKindColorClass(signal.kind, signal.side)]];
    g_GdiKit.TextOutFormatted(dc, TimeLeft, y, g_scheme[SchemeText], "%s", signal.GetTimeText().c_str());
    constexpr int gap = 4; // a narrow place cuts names short
    g_GdiKit.DrawTextFormatted(dc, { NameLeft(width), y, PriceLeft(width) - gap, y + RowStep },
        GetCodeBlockColor(code, g_scheme[SchemeGridName]), DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS, "%.17s", code->name);
    g_GdiKit.TextOutPriceColored(dc, PriceLeft(width), y, signal.price, g_stockTable->GetPrevClose(code), GetPriceDecimals(code), 0);
    g_GdiKit.TextOutFormatted(dc, SignalLeft(width), y, signalColor, "%s", signal.name.c_str());
}
