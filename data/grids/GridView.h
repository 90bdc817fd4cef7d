/*
 * Puts a page around one CHqGridUnit: what the frame asks of a page is handed on to the unit,
 * inline where nothing else is to be done. The page itself keeps the ids of its latest quote
 * requests, by which it knows its own replies.
 */
#pragma once

// The page "Grid": a quote table and nothing else.

#include "data/grids/HqGridUnit.h"
#include "data/grids/TablePage.h"

class CGridView : public CTablePage
{
public:
    CGridView();

    CHqGridUnit& GetUnit() { return *m_unit; }
    int GetCurrentStock() override { return m_unit->GetCurrentStock(); }
    void RenumberInstruments(const Numbering& numberOf) override { m_unit->Renumber(numberOf); }
    IndexList CopyRowStocks(size_t most = GridRowMaximum) const { return m_unit->CopyRowStocks(most); }
    CategoryChoice GetCategory() const { return m_unit->GetCategory(); }
    void OnMarketsChanged() override;
    void LeaveRows() override { m_unit->ProcessMsg(WM_UNIT_LEAVEROW, 0, 0); }
    void ShowCategory(int category, int block) override { m_unit->ShowCategory({ category, block }); }
    GridRowList GetSteppingRows() override { return m_unit->GetRowListInfo(); }
    bool OpenCurrentInChart() override;
    void GoOnFrom(int stock, const GridRowList& stepped) override { m_unit->GoOnFrom(stock, stepped); }
    bool RefreshLook() override;
    void OnSettingsChanged() override;

    void OnInitialUpdate() override;
    void OnActivateView(bool activate, CView* activated, CView* deactivated) override;
    bool OnCmdMsg(int id, int code, CCmdUI* ui) override;

    DECLARE_MESSAGE_MAP()

protected:
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    bool PreTranslateMessage(MSG* message) override;
    void PaintTable(CDC& dc) override { m_unit->Paint(dc); }
    bool OnPageKey(const MSG& message) override;
    int OnCreate(CREATESTRUCT* how);
    void OnSize(unsigned kind, int width, int height);
    void OnTimer(std::uintptr_t timer);
    void OnKeyDown(unsigned key, unsigned repeat, unsigned flags);
    bool OnMouseWheel(unsigned keys, short delta, CPoint at);
    LRESULT OnGetRequestId(WPARAM, LPARAM);
    LRESULT OnQuoteReply(WPARAM channel, LPARAM);
    LRESULT OnTitleChanged(WPARAM, LPARAM);

private:
    // Made in the constructor, before there is a window, so the handlers use it without a null
    // test. Its own Create follows in OnCreate.
    std::unique_ptr<CHqGridUnit> m_unit;
    std::array<std::uint16_t, 16> m_requestIds {}; // the last ones
    // Counts on without a reset; its remainder by 16 is the place in m_requestIds. As 16 divides
    // the range of size_t, the places stay in turn even when the count wraps.
    size_t m_requestCount = 0;
};
