#pragma once

// The rankings in a window of their own, which floats at the bottom right of the screen.

#include "data/controls/CaptionButtonDlg.h"
#include "data/frame/ModelessDialogs.h"
#include "data/grids/ranking/ZhSortUnit.h"

#include <memory>

class CMultiUnitDlg : public CCaptionButtonDlg, public OutlivesLogin
{
public:
    static constexpr int IDD = 379;
    explicit CMultiUnitDlg(CWnd* parent = nullptr) : CCaptionButtonDlg(IDD, parent) {}
    bool Create(CWnd* parent) { return CDialog::Create(IDD, parent); }

    CZhSortUnit& GetUnit() { return *m_unit; }

    bool OnInitDialog() override;
    void OnCancel() override;
    bool PreTranslateMessage(MSG* message) override;
    void SetupCaptionButtons() override;
    void OnCaptionButton1() override { SetRankLayout(Layout1By4); }
    void OnCaptionButton2() override { SetRankLayout(Layout3By3); }
    void Renumber(const InstrumentHolder::Numbering&) override; // asks for the new day's figures

    DECLARE_MESSAGE_MAP()

protected:
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;

private:
    void OnSize(unsigned kind, int width, int height);
    void OnPaint();
    void OnTimer(std::uintptr_t timer);
    LRESULT OnSetRequestView(WPARAM, LPARAM);
    LRESULT OnQuoteReply(WPARAM channel, LPARAM);
    LRESULT OnQuotesRefreshed(WPARAM, LPARAM);
    LRESULT OnLeaveRow(WPARAM, LPARAM);
    void OnCategory(int id);
    void OnSettings();
    void SetRankLayout(int layout);
    void PlaceUnit();
    void MoveToCorner(CSize inside);
    void OpenCurrent() const;
    bool IsAwaitingReply() const;

    std::unique_ptr<CZhSortUnit> m_unit;
    UnitTable m_units;
    CRect InitialRect;
    bool Wide = false; // names and prices of the extended markets are longer
    std::uint16_t RequestId = 0;
    std::uint64_t m_askedAt = 0; // 0: the host has answered
    int m_pageRequest = 0;       // of the page in front at that time
};
