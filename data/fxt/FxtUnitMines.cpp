// Marks of events: where they stand, and the titles of news that come later.

#include "data/fxt/FxtUnit.h"
#include "data/store/GlobalState.h"

#include <algorithm>

int CFxtUnit::GetMineMarkY(int kind, int visibleBar, bool isBelow) const
{
    const FxtPane& pane = m_panes[0];
    if (kind == ThunderMine)
        return pane.rcPlot.top - 28;
    if (kind != SignMine || visibleBar < 0 || visibleBar >= m_barsShown)
        return pane.rcPane.bottom - 32;
    const DayRecord& bar = Bars()[static_cast<size_t>(m_firstBar + visibleBar)];
    return isBelow ? ValueToY(0, static_cast<double>(bar.low), 0) - 23 : ValueToY(0, static_cast<double>(bar.high), 0) - 52;
}

void CFxtUnit::GetMineBand(int kind, int& top, int& bottom, int visibleBar, bool isBelow) const
{
    const FxtPane& pane = m_panes[0];
    if (kind == ThunderMine) {
        top = pane.rcPane.top + 5;
        bottom = pane.rcPlot.top + 10;
    } else if (kind != SignMine || visibleBar < 0 || visibleBar >= m_barsShown) {
        top = pane.rcPlot.bottom - 18;
        bottom = pane.rcPane.bottom;
    } else {
        const DayRecord& bar = Bars()[static_cast<size_t>(m_firstBar + visibleBar)];
        top = isBelow ? ValueToY(0, static_cast<double>(bar.low), 0) : ValueToY(0, static_cast<double>(bar.high), 0) - 20;
        bottom = top + 20;
    }
}

CKlineInfoMine* CFxtUnit::FindMine(int kind) const
{
    const auto found = std::ranges::find_if(m_mines, [kind](const auto& mine) { return mine->GetKind() == kind; });
    return found == m_mines.end() ? nullptr : found->get();
}

void CFxtUnit::LoadMines()
{
    for (const auto& mine : m_mines)
        mine->LoadMines(Code, std::span(Bars()).first(static_cast<size_t>(m_barCount)), m_period);
    m_isPictureStale = true;
}

void CFxtUnit::ShowMineInfo(int, int) { }
