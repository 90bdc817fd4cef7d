#pragma once

// The page "Jj": the funds, and what they hold.

#include "data/grids/funds/FundPlatformGrid.h"
#include "data/pages/PagePicture.h"
#include "data/pages/ViewList.h"

class CJJView : public CPrintedView, public InstrumentView
{
public:
    ~CJJView() override;

    CFundPlatformGrid& GetGrid() { return m_grid; }
    int GetCurrentStock() override;
    bool RefreshLook() override;
    void OnSettingsChanged() override;

    void OnInitialUpdate() override;
    void OnActivateView(bool activate, CView* activated, CView* deactivated) override;
    void OnDraw(CDC* dc) override;
    bool PreTranslateMessage(MSG* message) override;

    DECLARE_MESSAGE_MAP()

protected:
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

private:
    int OnCreate(CREATESTRUCT* how);
    void OnSize(unsigned, int width, int height) { m_grid.PlaceAt(width, height); }
    bool OnEraseBkgnd(CDC*) { return true; }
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
    bool m_isKeyWizardOpen = false;
    bool m_isAutoPageOn = false;
};
