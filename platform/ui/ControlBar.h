#pragma once

// Bars at the edges of a frame: tool bars, side bars, the status bar.

#include "platform/ui/Bars.h"

#include <optional>

class CFrameWnd;

enum BarStyle : unsigned {
    CBRS_ALIGN_LEFT = 0x1000,
    CBRS_ALIGN_TOP = 0x2000,
    CBRS_ALIGN_RIGHT = 0x4000,
    CBRS_ALIGN_BOTTOM = 0x8000,
    CBRS_ALIGN_ANY = 0xF000,
};

class CControlBar : public CWnd
{
public:
    ~CControlBar() override;
    bool Create(CFrameWnd* frame, std::uint32_t style, int id, unsigned side = CBRS_ALIGN_TOP, std::string_view className = "ControlBar");

    // The room that the bar wants at an edge of that length. As wide as the edge: it shares its row with no other bar.
    virtual CSize CalcDynamicLayout(int length, bool horizontal)
    {
        return horizontal ? CSize { length, m_thickness } : CSize { m_thickness, length };
    }
    // Takes the bar's share off one edge of the frame's area that is still free, and moves the bar there.
    virtual void TakeRoom(CRect& free);
    virtual void OnUpdateCmdUI(CFrameWnd*) {} // the frame's commands may have changed their state

    // Across the edge. A sizable bar can be dragged wider by its inner border; others keep what they are given.
    void SetThickness(int pixels) { m_thickness = pixels; }
    int GetThickness() const { return m_thickness; }
    void SetSizable(int least, int most)
    {
        m_least = least;
        m_most = most;
    }
    bool IsSizable() const { return m_most > 0; }
    int ClampThickness(int pixels) const { return std::clamp(pixels, m_least, m_most); }

    CFrameWnd* GetDockingFrame() const { return m_frame; }
    unsigned GetSide() const { return m_side; }
    bool IsHorizontal() const { return m_side & (CBRS_ALIGN_TOP | CBRS_ALIGN_BOTTOM); }
    bool IsFloating() const { return m_isFloating; }
    bool IsBarVisible() const { return GetStyle() & WS_VISIBLE; } // also while the frame is hidden

protected:
    friend class CFrameWnd;
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    bool OnCommand(WPARAM wParam, LPARAM lParam) override; // commands and notices of what lies in the bar go to the frame
    bool OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* answer) override;
    bool OnEraseBkgnd(CDC* dc);
    DECLARE_MESSAGE_MAP()

    CFrameWnd* m_frame = nullptr;
    unsigned m_side = 0;
    int m_thickness = 24;
    int m_least = 0;
    int m_most = 0;
    bool m_isFloating = false;
};

// Holds the bars of one side of a frame, in rows from the outside in.
class CDockBar : public CControlBar
{
public:
    void AddBar(CControlBar* bar, bool newRow);
    void RemoveBar(const CControlBar* bar);
    const std::vector<CControlBar*>& GetBars() const { return m_bars; }

    CSize CalcDynamicLayout(int length, bool horizontal) override;
    void TakeRoom(CRect& free) override;
    void OnUpdateCmdUI(CFrameWnd* frame) override;

protected:
    int Arrange(int length, bool move); // the thickness of all rows together
    CControlBar* BorderAt(CPoint at) const;
    bool OnSetCursor(CWnd* window, unsigned hit, unsigned message);
    void OnLButtonDown(unsigned keys, CPoint at);
    void OnMouseMove(unsigned keys, CPoint at);
    void OnLButtonUp(unsigned keys, CPoint at);
    DECLARE_MESSAGE_MAP()

private:
    static constexpr int BorderWidth = 4;
    struct Border
    {
        CRect rect;
        CControlBar* bar;
    };
    std::vector<CControlBar*> m_bars;
    std::vector<const CControlBar*> m_rowStarts;
    std::vector<Border> m_borders;
    CControlBar* m_dragged = nullptr;
    CPoint m_dragFrom;
    int m_dragThickness = 0;
};

class CToolBar : public CControlBar
{
public:
    bool Create(CFrameWnd* frame, std::uint32_t style = TBSTYLE_FLAT | TBSTYLE_TOOLTIPS, int id = 0xE800, unsigned side = CBRS_ALIGN_TOP);
    CToolBarCtrl& GetToolBarCtrl() { return m_buttons; }

    CSize CalcDynamicLayout(int length, bool horizontal) override;
    void OnUpdateCmdUI(CFrameWnd* frame) override;

protected:
    void OnSize(unsigned kind, int width, int height);
    DECLARE_MESSAGE_MAP()

private:
    CToolBarCtrl m_buttons;
};

// Texts in panes. The first takes what the others leave. Child windows may lie in the panes, too.
class CStatusBar : public CControlBar
{
public:
    // Message 1032 sets the least height; the frame has to be laid out again then.
    static constexpr std::uint32_t SetMinimumHeight = 1032;

    struct Pane
    {
        int id = 0; // asked for its state, as a menu entry; 0: the program sets the text
        int width = 0;
        std::string text;
        std::optional<COLORREF> color;
        bool isEnabled = true;
    };

    bool Create(CFrameWnd* frame, int id = 0xE801);
    void SetPanes(std::vector<Pane> panes);
    int GetPaneCount() const { return static_cast<int>(m_panes.size()); }
    void SetPaneText(int index, std::string_view text);
    const std::string& GetPaneText(int index) const;
    void SetPaneWidth(int index, int width);
    void SetPaneColor(int index, std::optional<COLORREF> color);
    CRect GetPaneRect(int index) const;

    void OnUpdateCmdUI(CFrameWnd* frame) override;

protected:
    virtual CRect GetPanesRect() const { return GetClientRect(); } // what other contents of the bar leave to the panes
    LRESULT OnSetMinimumHeight(WPARAM height, LPARAM);
    void OnPaint();
    DECLARE_MESSAGE_MAP()

private:
    std::vector<Pane> m_panes;
};
