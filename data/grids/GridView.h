#pragma once

// The page "Grid": a quote table and nothing else.

#include "data/grids/HqGridUnit.h"
#include "data/pages/ViewList.h"

class CGridView : public CView, public InstrumentView
{
public:
    CGridView();
    ~CGridView() override;

    CHqGridUnit& GetUnit() { return *m_unit; }
    int GetCurrentStock() override { return m_unit->GetGrid().GetCurrentStock(); }

    void OnInitialUpdate() override;
    void OnActivateView(bool activate, CView* activated, CView* deactivated) override;
    void OnDraw(CDC* dc) override;
    bool PreTranslateMessage(MSG* message) override;

    DECLARE_MESSAGE_MAP()

protected:
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    int OnCreate(CREATESTRUCT* how);
    void OnDestroy();
    void OnSize(unsigned kind, int width, int height);
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnTimer(std::uintptr_t timer);
    void OnKeyDown(unsigned key, unsigned repeat, unsigned flags);
    bool OnMouseWheel(unsigned keys, short delta, CPoint at);
    LRESULT OnSetRequestView(WPARAM, LPARAM);
    LRESULT OnQuoteReply(WPARAM channel, LPARAM);
    LRESULT OnTitleChanged(WPARAM, LPARAM);
    void OnHostCommand(int id);
    void OnUpdateCategory(CCmdUI* ui);
    void OnUpdateAutoPage(CCmdUI* ui);

private:
    std::unique_ptr<CHqGridUnit> m_unit;
    std::array<std::uint16_t, 16> m_requestIds {}; // the last ones
    size_t m_requestCount = 0;
    bool m_isKeyWizardOpen = false;
};
