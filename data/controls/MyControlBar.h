#pragma once

// A bar at the side of the main frame: a caption, one of several panes, and their tabs. A pane is made when it first shows.

#include "data/controls/FlatButtons.h"
#include "data/controls/MySwitchBar2.h"
#include "platform/ui/ControlBar.h"
#include "platform/ui/WindowClass.h"

constexpr std::uint32_t WM_CONTROLBAR_PANE_SHOWN = 2578; // to the pane

class CMyControlBar : public CControlBar
{
public:
    enum ControlId { CloseButton = 615, TabsId = 616, FirstPaneId = 620 };

    bool Create(CFrameWnd* frame, std::string_view title, int id, unsigned side); // docked, and hidden
    void Show(bool isShown);

    void AddPane(std::string_view tab, WindowFactory make);
    void RemoveLastPane();
    CWnd* MakePane(int place); // ahead of its first showing; null when that fails
    void SelectPane(int place);
    int GetSelectedPane() const { return m_selected; }
    int GetPaneCount() const { return static_cast<int>(m_panes.size()); }
    CWnd* GetPane(int place) const; // null while it has never shown
    void SendToPanes(std::uint32_t message, WPARAM wParam = 0, LPARAM lParam = 0);

    // In full size the bar takes all the room of the pages.
    void SetFullSize(bool isFull);
    bool IsFullSize() const { return m_isFullSize; }
    CSize CalcDynamicLayout(int length, bool horizontal) override;

    DECLARE_MESSAGE_MAP()

protected:
    virtual void OnChanged() {}           // it was shown, hidden or sized, or shows another pane
    CRect GetButtonRect(int place) const; // in the caption, from the right; the first closes the bar

private:
    struct Pane
    {
        WindowFactory make;
        std::unique_ptr<CWnd> window;
    };
    CRect GetPaneRect() const;
    void Arrange();

    void OnSize(unsigned, int, int) { Arrange(); }
    void OnPaint();
    void OnCloseButton() { Show(false); }
    LRESULT OnTab(WPARAM place, LPARAM);

    std::vector<Pane> m_panes;
    int m_selected = 0;
    bool m_isFullSize = false;
    CMyButton m_close;
    CMySwitchBar2 m_tabs;
    int m_widestTab = 0; // with its whole name
};
