// Instruments that the user lays over the bars. The next chart shows them as well.

#include "data/store/table/Instruments.h"
#include "data/fxt/FxtPanes.h"
#include "data/store/table/StockTable.h"
#include "data/pages/UnitView.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <utility>

std::vector<const CodeRecord*> CFxtPanes::GetOverlays() const
{
    std::vector<const CodeRecord*> codes;
    for (const FxtSeriesPtr& series : GetSeries(0)) {
        if (series->IsOverlay() && g_stockTable)
            codes.push_back(series->codeIndex < FirstExtendedIndex ? g_stockTable->GetCodeRecord(series->codeIndex)
                                                                   : g_stockTable->GetDsRecord(series->codeIndex));
    }
    return codes;
}

std::vector<ChartStates::Instrument> CFxtPanes::ListOverlays() const
{
    std::vector<ChartStates::Instrument> list;
    for (const CodeRecord* code : GetOverlays()) {
        if (code)
            list.push_back({ code->market, std::string(text::Field(code->code)) });
    }
    return list;
}

void CFxtPanes::RememberOverlays() const
{
    if (OverlayMemory.isOff || GetOverlays().empty())
        return;
    OverlayMemory.axisMode = m_layout.m_axisMode;
    OverlayMemory.codes = ListOverlays();
}

void CFxtPanes::ReapplyRememberedOverlays()
{
    if (m_bars.GetStyle() > 0 || m_layout.m_isCompact)
        return;
    const auto add = [this](const std::vector<ChartStates::Instrument>& codes) {
        bool isAdded = false;
        for (const ChartStates::Instrument& one : codes) {
            isAdded |= AddOverlay(g_stockTable->GetCodeIndex(one.code, one.market));
        }
        return isAdded;
    };
    add(std::exchange(m_ownOverlays, {}));
    if (OverlayMemory.isOff || OverlayMemory.codes.size() <= GetOverlays().size())
        return;
    if (add(OverlayMemory.codes))
        m_layout.m_axisMode = OverlayMemory.axisMode;
    else if (GetOverlays().empty() && m_layout.m_axisMode == OverlayMemory.axisMode)
        m_layout.m_axisMode = OrdinaryScale; // it was chosen for them
}

bool CFxtPanes::AddOverlay(int codeIndex)
{
    if (codeIndex < 0 || codeIndex == m_unit.StockIndex || m_bars.GetStyle() > 0)
        return false;
    if (GetOverlays().size() >= MaximumOverlays || HasOverlay(codeIndex))
        return false;
    const FxtSeriesPtr made = NewSeries(KlineSeries, -1, codeIndex);
    m_bars.FillOverlay(*made);
    AddToPane(0, made);
    return true;
}

bool CFxtPanes::HasOverlay(int codeIndex) const
{
    return std::ranges::any_of(
        GetSeries(0), [codeIndex](const FxtSeriesPtr& one) { return one->IsOverlay() && one->codeIndex == codeIndex; });
}

bool CFxtPanes::RemoveOverlays()
{
    return std::erase_if(Pane(0), [](const FxtSeriesPtr& one) { return one->IsOverlay(); }) > 0;
}

void CFxtPanes::RefreshOverlays() const
{
    ForEachSeries([this](FxtSeries& series) {
        if (series.IsOverlay())
            m_bars.FillOverlay(series);
    });
}

bool CFxtPanes::UpdateOverlays()
{
    bool isChanged = false;
    for (const FxtSeriesPtr& series : GetSeries(0)) {
        const float last = series->IsOverlay() && g_stockTable ? g_stockTable->GetLastPrice(RecordOf(series->codeIndex)) : 0;
        if (!IsGiven(last) || last == series->quotedPrice)
            continue;
        m_bars.FillOverlay(*series);
        isChanged = true;
    }
    return isChanged;
}
