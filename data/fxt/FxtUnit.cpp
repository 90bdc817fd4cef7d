#include "data/fxt/FxtUnit.h"

#include "data/controls/GdiKit.h"
#include "data/fxt/CursorDataDlg.h"
#include "data/store/table/CodeGroups.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/table/StockTable.h"
#include "data/store/settings/UserSettings.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/ui/Wnd.h"

#include <algorithm>

static const UnitClass<CFxtUnit> klineChart(FXT_UNIT);

CFxtUnit::CFxtUnit(const UnitCreateBlock* block) : CUnit(block)
{
    m_isCompact = Style == CompactStyle;
    m_period = m_periodChosen = m_periodByHand = IsValidPeriod(g_settings.defaultPeriod) ? g_settings.defaultPeriod : PeriodDay;
    m_axisMode = g_charts.klineAxis;
    m_isFlipped = g_charts.isKlineFlipped;
    if (m_isCompact)
        m_paneSplit[2] = { 0.75f, 1.0f };
    else
        LoadPaneSplits();
    LoadChartDefaults();
    if (g_shell.activeIndex)
        CodeGroup = GetCodeGroupForUnit(g_shell.activeIndex());
    m_own = g_charts.indicators[static_cast<size_t>(std::clamp(CodeGroup, 0, static_cast<int>(g_charts.indicators.size()) - 1))];
    m_ownShowMainIndex = g_charts.hasKlineIndicator;
    MakePanes();
    if (!m_isCompact) {
        for (const int kind : { GbbqMine, GgbwMine, FcMine, ThunderMine, DsdivMine, SignMine, CjmxMine })
            m_mines.push_back(std::make_unique<CKlineInfoMine>(kind, this));
    }
    if (!Host)
        return;
    m_tip.CreateFor(Host);
    CreateSwitchBars();
}

CFxtUnit::~CFxtUnit()
{
    SaveChartDefaults();
    CloseDataWindow();
    if (m_drag != Drag::None)
        ClipCursor(nullptr);
    if (Host && Host->m_hWnd)
        m_tip.RemoveTool(Host);
    // Other windows read the bars of this chart through KlineCursorShare, and must not find them once it is gone.
    if (KlineCursorShare.bars == m_main->bars.data())
        KlineCursorShare = {};
}

// ---- What pages ask

std::vector<const CodeRecord*> CFxtUnit::GetOverlays() const
{
    std::vector<const CodeRecord*> codes;
    for (const FxtSeriesPtr& series : m_panes[0].series) {
        if (series->IsOverlay() && g_stockTable)
            codes.push_back(series->codeIndex < FirstExtendedIndex ? g_stockTable->GetCodeRecord(series->codeIndex)
                                                                   : g_stockTable->GetDsRecord(series->codeIndex));
    }
    return codes;
}

void CFxtUnit::SetYAxisMode(int mode)
{
    m_axisWidth = mode == 1 ? 0 : AxisColumnWidth;
    m_layoutDirty = true;
}

void CFxtUnit::SetKlineStyle(int style)
{
    m_kLineStyle = std::clamp(style, 0, 2);
    if (m_barCount == 0)
        return;
    // The new bars may cover other spans of time. The chart goes on showing the same days.
    const bool wasAtEnd = IsAtEnd();
    const int date = Bars()[static_cast<size_t>(m_lastBar)].date;
    CancelCursor();
    m_rangeStart = m_rangeEnd = -1;
    RebuildBars();
    m_lastBar = wasAtEnd ? m_barCount - 1 : std::max(FindBarByDate(date), 0);
    RefreshOverlays();
    LoadMines();
    CalcAllSeries();
    m_calcDirty = true;
    LoadBarsForAverages(); // rises and falls are fewer than the days they are made of
}

void CFxtUnit::SetPanMode(bool on)
{
    m_panMode = on;
    if (on)
        return;
    ResetPan();
    m_calcDirty = true;
    Repaint();
}

// ---- Small things that many parts ask

int CFxtUnit::TitleHeight() const { return std::max(3 * std::abs(g_settings.fonts[1].height) - 29, 16); }
bool CFxtUnit::HasQuoteLine() const { return !g_settings.klineInfoWindow && !m_isCompact; }

void CFxtUnit::Notify(Notice kind)
{
    if (Host)
        Host->SendMessage(WM_UNIT_NOTIFY, static_cast<WPARAM>(kind), UnitId);
}

void CFxtUnit::ReadQuote()
{
    if (Code && g_stockTable)
        g_stockTable->GetQuote(Code, &m_quote, nullptr, &m_quoteExtra);
}
