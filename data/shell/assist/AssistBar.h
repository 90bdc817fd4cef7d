#pragma once

// The bar below the pages: news and notes of the instrument in front, the trade client, pages of the web.

#include "data/controls/MyControlBar.h"
#include "data/shell/assist/AssisWnd.h"

class CAssistBar : public CMyControlBar
{
public:
    enum ButtonId { FullSizeButton = 613, WriteButton = 614 };

    static CAssistBar* Current(); // null where the installation has no tabs

    bool CreateWith(CFrameWnd* frame, std::vector<AssistTab> tabs);
    int FindTab(const std::function<bool(const AssistTab&)>& isMeant) const; // -1: none
    CAssisWnd* ShowTab(int place);                                           // null: there is no such tab
    CAssisWnd* GetTabWindow(int place) const { return static_cast<CAssisWnd*>(GetPane(place)); }
    bool Shows(AssistTabKind kind) const;

    DECLARE_MESSAGE_MAP()

private:
    void OnChanged() override;
    void ArrangeButtons();
    void OnFullSize();
    void OnWrite();
    void OnLButtonDblClk(unsigned, CPoint) { OnFullSize(); }

    std::vector<AssistTab> m_tabList;
    bool m_wasFullSize = false;
    CMyButton m_fullSize, m_home, m_forward, m_back;
    CButton m_write;
};

CAssisWnd* ShowAssistTab(AssistTabKind kind); // null where the installation has none of that kind
CAssisWnd* GetAssistPane(AssistTabKind kind);
