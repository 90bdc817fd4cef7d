/*
 * Hosts a CDeepWarnList as a unit of a page. Construction, a radar signal, a view refresh, a
 * filter button and a change of instrument all lead to m_list.Refilter(StockIndex), while clicks
 * and arrow keys go to the list's own selection. The list holds all the state, so each change to
 * it after construction is followed by Paint.
 */
#include "data/panels/BigVolUnit.h"

#include "data/ids/FrameCommands.h"
#include "data/pages/PageServices.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/store/table/StockTable.h"
#include "platform/ui/Ui.h"

static const UnitClass<CBigVolUnit> isRegistered(BIGVOL_UNIT);

CBigVolUnit::CBigVolUnit(const UnitCreateBlock* block) : CSideUnit(block), m_list(!IsInLayout(), true) { m_list.Refilter(StockIndex); }

int CBigVolUnit::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_UNIT_GETCODE: return m_list.SelectedCode() ? g_stockTable->GetGlobalIndex(m_list.SelectedCode()) : -1;
    case WM_LBUTTONDOWN: OnClick(ToLocal(lParam)); return 1;
    case WM_LBUTTONDBLCLK: OnDoubleClick(ToLocal(lParam)); return 1;
    case WM_UNIT_LEAVEROW:
        m_list.Select(-1);
        Paint();
        return 1;
    case WM_RADAR_SIGNAL:
    case WM_REFRESH_VIEWS:
        m_list.Refilter(StockIndex);
        Paint();
        return 1;
    default: return CSideUnit::ProcessMsg(message, wParam, lParam);
    }
}

void CBigVolUnit::Forget()
{
    // A list under another filter stays as it is, with its selection.
    if (m_list.filter != FilterCurrent)
        return;
    m_list.Refilter(StockIndex);
    Paint();
}

bool CBigVolUnit::OnKey(int key)
{
    if (key != VK_UP && key != VK_DOWN)
        return false;
    // With Ctrl held the key still counts as handled, but the selection doesn't move.
    if (!IsKeyDown(VK_CONTROL)) {
        m_list.MoveSelection(key == VK_UP ? -1 : 1);
        Paint();
    }
    return true;
}

void CBigVolUnit::OnClick(CPoint at)
{
    const int hit = m_list.HitTestDeepWarnItem(at);
    if (hit == CDeepWarnList::FloatButton || hit == CDeepWarnList::SettingsButton)
        return PostFrameCommand(hit == CDeepWarnList::FloatButton ? CommandMonitorWindow : CommandMonitorSettings);
    // Filter buttons count downwards: a hit two below FirstFilterButton sets filter 2. Greater
    // hits go to Select as rows.
    if (hit <= CDeepWarnList::FirstFilterButton) {
        m_list.filter = CDeepWarnList::FirstFilterButton - hit;
        m_list.Refilter(StockIndex);
    } else {
        m_list.Select(hit);
    }
    Paint();
}

void CBigVolUnit::OnDoubleClick(CPoint at)
{
    const CodeRecord* code = m_list.TakeDoubleClick(at);
    Paint();
    if (code)
        OpenCodeInCurrentComView(code); // must come last: the page may delete this unit
}
