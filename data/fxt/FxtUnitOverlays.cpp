// Instruments that the user lays over the bars. The next chart shows them as well.

#include "data/fxt/FxtUnit.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/store/ShellServices.h"
#include "data/store/history/DataChecks.h"
#include "data/store/table/StockTable.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <utility>

// Lays other instruments over the price bars in pane 0, one series for each, and carries them over
// to later charts. A choice by the user passes the questions and checks here, then AddOverlay
// makes the series and RememberOverlays copies codes and axis mode into OverlayMemory, from which
// ReapplyRememberedOverlays restores them. AddOverlay checks index, line style, number and
// duplicates itself, so both paths can rely on its result. After a step that may outlast the
// chart, life is tested before a member is touched again.
void CFxtUnit::AddOverlayByChoice()
{
    constexpr std::array periods { PeriodDay, PeriodWeek, PeriodMonth, PeriodQuarter, PeriodYear };
    const HWND owner = Host ? Host->m_hWnd : 0;
    const auto warn = [owner](const char* text) { ShowMessageBox(owner, text, MB_OK | MB_ICONWARNING); };
    if (m_kLineStyle > 0)
        return warn("不定周期下不支持叠加!");
    if (std::ranges::find(periods, m_period) == periods.end())
        return warn("当前周期不支持叠加!");
    const std::weak_ptr<bool> life = m_life; // any of the questions may outlast this chart
    const int index = ChooseCompanionOf(Host, Code, CompanionUse::KlineOverlay);
    const CodeRecord* code = life.expired() ? nullptr : RecordOf(index);
    if (!code)
        return;
    if (index == StockIndex
        || std::ranges::any_of(m_panes[0].series, [index](const FxtSeriesPtr& one) { return one->IsOverlay() && one->codeIndex == index; }))
        return warn("当前品种已经存在该品种!");
    EnsureDayFileCurrent(code->market, text::Field(code->code), GetTradingDate());
    if (life.expired())
        return;
    constexpr int fewest = 2;
    if (g_stockTable->GetLocalRecordCount(code, m_period, GetPeriodUnitCount(m_period)) < fewest)
        warn("本地数据不全,若需要完整的叠加信息,请先用[数据下载]功能补充日线数据");
    if (life.expired())
        return;
    const bool wantsPercent =
        m_axisMode != PercentScale && ShowMessageBox(owner, "是否换成百分比坐标 ?", MB_YESNO | MB_ICONQUESTION) == IDYES;
    if (life.expired() || !AddOverlay(index))
        return;
    if (wantsPercent)
        OnCommand(WM_UNIT_SETAXIS, PercentScale, 0);
    RememberOverlays();
}

std::vector<ChartStates::Instrument> CFxtUnit::ListOverlays() const
{
    std::vector<ChartStates::Instrument> list;
    for (const CodeRecord* code : GetOverlays()) {
        if (code)
            list.push_back({ code->market, std::string(text::Field(code->code)) });
    }
    return list;
}

void CFxtUnit::RememberOverlays() const
{
    // A chart without overlays leaves the memory as it is, so it does not wipe out what was stored
    // earlier.
    if (OverlayMemory.isOff || GetOverlays().empty())
        return;
    OverlayMemory.axisMode = m_axisMode;
    OverlayMemory.codes = ListOverlays();
}

void CFxtUnit::ReapplyRememberedOverlays()
{
    if (m_kLineStyle > 0 || m_isCompact)
        return;
    const auto add = [this](const std::vector<ChartStates::Instrument>& codes) {
        bool isAdded = false;
        for (const ChartStates::Instrument& one : codes) {
            // This series serves only to turn code and market into a codeIndex; AddOverlay makes
            // the one that is kept. A code that is not found gives null and is skipped.
            if (const FxtSeriesPtr series = NewSeriesForCode(KlineSeries, "STANDK", one.code, one.market))
                isAdded |= AddOverlay(series->codeIndex);
        }
        return isAdded;
    };
    // The list is emptied as it is read, so a second call does not bring back overlays that have
    // been removed since.
    add(std::exchange(m_ownOverlays, {}));
    // With 2 remembered and 2 already shown nothing is added, and the axis mode stays as well.
    if (OverlayMemory.isOff || OverlayMemory.codes.size() <= GetOverlays().size())
        return;
    if (add(OverlayMemory.codes))
        m_axisMode = OverlayMemory.axisMode;
    else if (GetOverlays().empty() && m_axisMode == OverlayMemory.axisMode)
        m_axisMode = OrdinaryScale; // it was chosen for them
}

bool CFxtUnit::AddOverlay(int codeIndex)
{
    if (codeIndex < 0 || codeIndex == StockIndex || m_kLineStyle > 0)
        return false;
    std::vector<FxtSeriesPtr>& series = m_panes[0].series;
    if (std::ranges::count_if(series, [](const FxtSeriesPtr& one) { return one->IsOverlay(); }) >= MaximumOverlays)
        return false;
    if (std::ranges::any_of(series, [codeIndex](const FxtSeriesPtr& one) { return one->IsOverlay() && one->codeIndex == codeIndex; }))
        return false;
    const FxtSeriesPtr made = NewSeries(KlineSeries, -1, codeIndex);
    RefreshOverlayBars(*made);
    // Passing false skips the calculation at once, but AddToPane still sets m_calcDirty.
    AddToPane(0, made, false);
    return true;
}

void CFxtUnit::RemoveOverlays()
{
    if (std::erase_if(m_panes[0].series, [](const FxtSeriesPtr& one) { return one->IsOverlay(); }) == 0)
        return;
    // The selection names a series by pane and slot, and erasing shifts the slots behind it.
    m_selection = {};
    m_calcDirty = true;
}
