#pragma once

// The report of the hot blocks in a window of its own, as one place of a layout. The grids of its group list the chosen block.

#include "data/grids/reports/HotBlockReportGrid.h"
#include "data/pages/unit/ComponentAdapter.h"

class CReportHolder : public CComponentWnd
{
public:
    CReportHolder() { m_grid.SetOption(true); }

    CHotBlockReportGrid& GetGrid() { return m_grid; }
    const CComponentAdapter* adapter = nullptr;

    DECLARE_MESSAGE_MAP()

protected:
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

private:
    int OnCreate(CREATESTRUCT*);
    void OnSize(unsigned, int width, int height) { m_grid.PlaceAt(width, height); }
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnKeyDown(unsigned key, unsigned, unsigned);
    void OnLButtonDown(unsigned, CPoint at);
    void OnLButtonDblClk(unsigned, CPoint at);
    void OnRButtonUp(unsigned, CPoint at) { m_grid.ShowContextMenu(at); }
    bool OnMouseWheel(unsigned, short delta, CPoint);
    void OnTimer(std::uintptr_t);
    void OnGridCommand(int id);
    void OnUpdateKind(CCmdUI* ui);

    CHotBlockReportGrid m_grid;
};
