#pragma once

// A page in a window that stays open beside the main frame. The frame has four: see WM_SHOW_POPUP_BROWSER and the next three.

#include "data/info/web/WebPageDlg.h"

class CPopupBrowserDlg : public CBrowserDlg
{
public:
    static constexpr int IDD = 11002;
    CPopupBrowserDlg(CWnd* parent, bool followActive, bool sizeable, bool fixed);

    bool Create(CWnd* parent);
    void SetTitle(std::string_view title) { SetWindowText(title); }
    // Macros are expanded only where the page follows the instrument in front.
    void SetUrl(std::string_view address, int codeIndex, Origin origin = Origin::Own);
    void NavigateUrl();
    void OnCancel() override;
    bool PreTranslateMessage(MSG* message) override;

protected:
    bool OnInitDialog() override;
    void OnTimer(std::uintptr_t id);
    DECLARE_MESSAGE_MAP()

private:
    bool KeepsItsSize() const { return m_isSizeable && !m_isFixed; }
    CRect GetFirstPlace(const CRect& work) const;

    const bool m_followsActive, m_isSizeable, m_isFixed;
    std::string m_address;
    Origin m_origin = Origin::Own; // of the address
    int m_codeIndex = -1;
};
