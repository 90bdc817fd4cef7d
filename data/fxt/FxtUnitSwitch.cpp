// The row below the chart: often used indicators, and buttons that show more or fewer bars.

#include "data/fxt/FxtUnit.h"
#include "data/pages/UnitStrips.h"
#include "data/store/UserSettings.h"
#include "modules/formulacalc/CalcInterface.h"

#include <algorithm>

bool CFxtUnit::HasSwitchBars() const { return g_settings.klineTabs && !m_isCompact && m_pSwitchIndex; }

void CFxtUnit::CreateSwitchBars()
{
    if (m_isCompact)
        return;
    m_pSwitchIndex = MakeUnitStrip(*this, 216, SwitchFlatLabels);
    m_pBtnMore = MakeUnitButton(*this, 254, "+", "增加显示的分析数据", WM_FXT_ZOOMOUT);
    m_pBtnLess = MakeUnitButton(*this, 255, "-", "减少显示的分析数据", WM_FXT_ZOOMIN);
    m_pBtnZoom = HostOption ? MakeUnitButton(*this, 256, "Z", "在单独的界面中放大显示", WM_FXT_ZOOMUNIT) : MakeUnitButton(*this, 256, "O", "后退至上一界面", WM_FXT_ZOOMUNIT);
    FillIndicatorList();
}

void CFxtUnit::LayoutSwitchBars()
{
    if (!m_pSwitchIndex)
        return;
    const bool isShown = HasSwitchBars() && !Rect.IsRectEmpty();
    const int top = Rect.bottom;
    const int axis = Rect.right - m_axisWidth;
    const auto place = [&](CVrlnSwitchEx& bar, int left, int right) {
        bar.SetWindowPos(nullptr, left, top, std::max(right - left, 0), SwitchBarHeight);
        bar.RecalcLayout();
        bar.ShowWindow(isShown && right > left ? SW_SHOW : SW_HIDE);
    };
    place(*m_pSwitchIndex, Rect.left, axis);
    const int width = m_axisWidth > 0 ? 17 : 0;
    place(*m_pBtnMore, axis, axis + width);
    place(*m_pBtnLess, axis + width, axis + 2 * width);
    place(*m_pBtnZoom, axis + 2 * width, m_axisWidth > 0 ? Rect.right : axis + 2 * width);
}

void CFxtUnit::FillIndicatorList()
{
    if (!m_pSwitchIndex)
        return;
    m_pSwitchIndex->DeleteAllItems();
    for (const std::string& name : g_settings.commonIndicators) {
        const int number = g_formulas ? g_formulas->GetIndexNo(IndicatorFormula, name) : -1;
        if (number >= 0)
            m_pSwitchIndex->InsertItem(m_pSwitchIndex->GetItemCount(), name, WM_UNIT_APPLYINDEX, static_cast<WPARAM>(number), 0, false, true);
    }
    m_pSwitchIndex->RecalcLayout();
    SyncSwitchSelection();
}

void CFxtUnit::SyncSwitchSelection()
{
    if (!HasSwitchBars())
        return;
    if (m_curPane < 1 || m_curPane >= m_paneCount)
        m_curPane = m_paneCount - 1;
    const FxtSeries* shown = FindSeries(m_curPane, IndicatorFormula);
    int chosen = CVrlnSwitchEx::NoSelection;
    for (int i = 0; shown && i < m_pSwitchIndex->GetItemCount(); ++i) {
        if (m_pSwitchIndex->GetItemText(i) == shown->name)
            chosen = i;
    }
    m_pSwitchIndex->SetCurSel(chosen);
}
