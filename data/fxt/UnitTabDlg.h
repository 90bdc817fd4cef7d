#pragma once

// One day of the K-line chart in a window of its own: its intraday chart, and beside it its trades, minutes or figures.
// To its two units it is a small page.

#include "data/controls/VrlnSwitchEx.h"
#include "data/pages/unit/Unit.h"
#include "platform/ui/Dialog.h"

#include <array>
#include <memory>

class CUnitTabDlg : public CDialog
{
public:
    static constexpr int IDD = 502;
    enum Slot { ChartSlot, DetailSlot, SlotCount };
    enum DetailTab { TradesTab, MinutesTab, FiguresTab, TabCount };

    CUnitTabDlg(
        CWnd* source, int codeIndex, const RecalledBar& day); // the source is the page of the K-line chart, which steps through the days
    ~CUnitTabDlg() override;

    CUnit* GetUnit(int slot) const { return slot >= 0 && slot < SlotCount ? m_units[static_cast<size_t>(slot)].get() : nullptr; }
    int GetDate() const { return m_date; }
    void SetDetailTab(int tab);
    void TakeBar(const DayRecord& bar); // today's grows with each trade
    void SendToUnits(std::uint32_t message, WPARAM wParam = 0, LPARAM lParam = 0) const;

    bool OnInitDialog() override;
    void OnOK() override {}
    bool OnCmdMsg(int id, int code, CCmdUI* ui) override;
    bool PreTranslateMessage(MSG* message) override;

    DECLARE_MESSAGE_MAP()

protected:
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    void OnDestroy();
    void OnSize(unsigned kind, int width, int height);
    void OnGetMinMaxInfo(MINMAXINFO* limits);
    void OnPaint();
    void OnTimer(std::uintptr_t timer);
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnCaptureChanged(CWnd*) { m_splitting = false; }
    LRESULT OnSetRequestView(WPARAM, LPARAM);
    LRESULT OnQuoteReply(WPARAM channel, LPARAM);
    LRESULT OnUnitNotify(WPARAM kind, LPARAM minute);
    LRESULT OnIndexReload(WPARAM, LPARAM) { return Send(ChartSlot, WM_UNIT_INDEXRELOAD); }

    void OnDetailTab(int id);
    void OnUpdateDetailTab(CCmdUI* ui);
    void OnMultiDay(int id);
    void OnUpdateMultiDay(CCmdUI* ui);
    void OnOverlayIndex();
    void OnUpdateOverlayIndex(CCmdUI* ui);
    void OnFlipAxis();
    void OnUpdateFlipAxis(CCmdUI* ui);
    void OnNextPane();
    void OnExport();

private:
    void CreateUnit(int slot, int type, int style);
    void SetUnitDate(int slot);
    int Send(int slot, std::uint32_t message, WPARAM wParam = 0, LPARAM lParam = 0) const;
    void Layout();
    void Reload();
    void StepDay(bool forward);
    bool TranslateKey(const MSG& message);
    void OnMouse(std::uint32_t message, WPARAM keys, CPoint at);
    bool DragBorder(std::uint32_t message, CPoint at); // false: the mouse is not at the border

    const HWND m_pSourceWnd;
    const int m_codeIndex;
    int m_date;
    int m_detailTab;
    UnitTable m_table;
    std::array<std::unique_ptr<CUnit>, SlotCount> m_units;
    CVrlnSwitchEx m_pSwitchBar { this, this };
    bool m_splitting = false;
    bool m_wasConnected = false;
    std::uint16_t m_requestId = 0; // 0: the next request takes a new one
};
