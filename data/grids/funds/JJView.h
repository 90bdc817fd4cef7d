#pragma once

// The page "Jj": the funds, and what they hold.

#include "data/grids/funds/FundPlatformGrid.h"
#include "data/grids/TablePage.h"

class CJJView : public CTablePage
{
public:
    CJJView();

    CFundPlatformGrid& GetGrid() { return m_grid; }
    int GetCurrentStock() override;
    bool RefreshLook() override;
    void OnInitialUpdate() override;
    void OnActivateView(bool activate, CView* activated, CView* deactivated) override;

    DECLARE_MESSAGE_MAP()

protected:
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    void PaintTable(CDC& dc) override { m_grid.Paint(&dc); }
    int GetToolBar() const override;
    bool OnPageKey(const MSG& message) override;

private:
    int OnCreate(CREATESTRUCT* how);
    void OnSize(unsigned, int width, int height) { m_grid.PlaceAt(width, height); }
    void OnTimer(std::uintptr_t timer);
    void OnKeyDown(unsigned key, unsigned, unsigned) { m_grid.OnKeyDown(static_cast<int>(key)); }
    void OnLButtonDown(unsigned, CPoint at);
    void OnLButtonDblClk(unsigned, CPoint at);
    void OnRButtonUp(unsigned, CPoint at) { m_grid.ShowMenu(at); }
    bool OnMouseWheel(unsigned keys, short delta, CPoint at);
    void OnPane(int id) { m_grid.SetPane(id - CommandFirstFundPane); }
    void OnGridCommand(int id) { m_grid.ProcessMsg(WM_COMMAND, static_cast<WPARAM>(id), 0); }
    void OnAutoPage();
    void OnUpdateAutoPage(CCmdUI* ui) { ui->SetCheck(m_isAutoPageOn); }

    CFundPlatformGrid m_grid;
    bool m_isAutoPageOn = false;
};
