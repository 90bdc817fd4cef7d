#pragma once

// The small strip of tabs with fixed names in a docked side bar. It tells its owner which one was clicked; the owner then
// chooses it.

#include "platform/ui/Wnd.h"

#include <string>
#include <string_view>
#include <vector>

constexpr unsigned WM_CONTROLBAR_TAB = 2577; // wParam: the tab

class CMySwitchBar2 : public CWnd
{
public:
    static constexpr int MaximumTabs = 20;
    static constexpr int Gap = 2; // between two tabs

    void SetNotify(CWnd* window, unsigned message);
    void SetMinTabWidth(int pixels) { m_minimumWidth = pixels; }
    int AddTab(std::string_view name); // 0 when there are 20
    int DeleteTab(int index);
    int GetTabCount() const { return static_cast<int>(m_tabs.size()); }
    void SetCurSel(int index); // any that doesn't exist: none
    int GetCurSel() const { return m_selection; }
    virtual void Refresh(int = 0) { Invalidate(false); }

    DECLARE_MESSAGE_MAP()

protected:
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnLButtonDown(unsigned, CPoint at) { Choose(at); }
    void OnLButtonDblClk(unsigned, CPoint at) { Choose(at); }
    void OnRButtonDown(unsigned, CPoint at) { Choose(at); }
    void OnRButtonUp(unsigned, CPoint at) { Choose(at); }
    void OnMouseMove(unsigned keys, CPoint at);
    void OnMouseLeave();

private:
    int TabWidth() const;
    int TabAt(CPoint at) const;
    void Choose(CPoint at);

    HWND m_notify = 0;
    unsigned m_message = 0;
    int m_minimumWidth = 10;
    int m_maximumWidth = 100;
    int m_selection = 0;
    int m_hot = -1;
    std::vector<std::string> m_tabs;
};
