#include "data/fxt/FxtUnit.h"

#include "data/controls/GdiKit.h"
#include "data/store/CodeGroups.h"
#include "data/store/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/StockTable.h"
#include "data/store/UserSettings.h"
#include "modules/formulacalc/CalcInterface.h"

#include <algorithm>

static const UnitClass<CFxtUnit> klineChart(FXT_UNIT);

CFxtUnit::CFxtUnit(const UnitCreateBlock* block) : CUnit(block)
{
    m_isCompact = Style == CompactStyle;
    m_period = m_periodChosen = IsValidPeriod(g_settings.defaultPeriod) ? g_settings.defaultPeriod : PeriodDay;
    m_axisMode = g_charts.klineAxis;
    m_isFlipped = g_charts.isKlineFlipped;
    if (m_isCompact)
        m_paneSplit[2] = { 0.75f, 1.0f };
    else if (!g_charts.paneShares.empty())
        m_paneSplit = g_charts.paneShares;
    LoadChartDefaults();
    if (g_shell.activeIndex)
        CodeGroup = GetCodeGroupForUnit(g_shell.activeIndex());
    MakePanes();
    if (!Host)
        return;
    m_tip.CreateFor(Host);
    CreateSwitchBars();
}

CFxtUnit::~CFxtUnit()
{
    RememberNames();
    if (!HostOption && UnitId == 0)
        SaveChartDefaults();
    if (Host && Host->m_hWnd)
        m_tip.RemoveTool(Host);
    // Others look at the chart's own bars.
    if (KlineCursorShare.bars == m_main->bars.data())
        KlineCursorShare = {};
}

void CFxtUnit::LoadChartDefaults()
{
    constexpr int fewest = 20;
    const int most = g_state.BarsPerBlock();
    const int wanted = HostOption ? g_settings.firstBarsMulti : g_settings.firstBars;
    m_defaultBars = std::clamp(wanted >= fewest ? wanted : g_charts.barCount, fewest, most);
    m_barsWanted = m_defaultBars + 3;
    m_kLineStyle = g_charts.klineStyle;
}

void CFxtUnit::SaveChartDefaults()
{
    if (m_barsShown > 1)
        g_charts.barCount = std::clamp(m_barsShown, 20, g_state.BarsPerBlock());
    g_charts.klineStyle = m_kLineStyle;
}

// ---- What pages ask

std::vector<const CodeRecord*> CFxtUnit::GetOverlays() const
{
    std::vector<const CodeRecord*> codes;
    for (const FxtSeriesPtr& series : m_panes[0].series) {
        if (series->IsOverlay() && g_stockTable)
            codes.push_back(series->codeIndex < FirstExtendedIndex ? g_stockTable->GetCodeRecord(series->codeIndex) : g_stockTable->GetDsRecord(series->codeIndex));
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
    RebuildBars();
    m_lastBar = m_barCount - 1;
    CalcAllSeries();
    m_calcDirty = true;
}

void CFxtUnit::SetPanMode(bool on)
{
    m_panMode = on;
    if (on)
        return;
    m_panShift = 0;
    m_calcDirty = true;
    Repaint();
}

// ---- Small things that many parts ask

int CFxtUnit::TitleHeight() const { return std::max(3 * std::abs(g_settings.fonts[1].height) - 29, 16); }
bool CFxtUnit::HasQuoteLine() const { return !g_settings.klineInfoWindow && !m_isCompact; }

void CFxtUnit::Notify(int kind)
{
    if (Host)
        Host->SendMessage(WM_UNIT_NOTIFY, static_cast<WPARAM>(kind), UnitId);
}

void CFxtUnit::ReadQuote()
{
    if (Code && g_stockTable)
        g_stockTable->GetQuote(Code, &m_quote, nullptr, &m_quoteExtra);
}
