#pragma once

// The terminal's tab strip: a row or column of labels, one of them chosen. A click posts the item's message, calls a handler,
// or opens a menu of the items that found no room.
//
//     CVrlnSwitchEx tabs(page, page);
//     tabs.SetStyle(SwitchBelow);
//     tabs.Create("VRLN_SwitchEx", "", WS_CHILD | WS_VISIBLE, rect, page, 196);
//     tabs.InsertItem(0, "自选", WM_COMMAND, 37300);
//     tabs.RecalcLayout();
//     tabs.SetCurSel(0);

#include "data/controls/ColorScheme.h"
#include "platform/ui/Controls.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

enum SwitchStyle {
    SwitchBelow = 0,      // tabs below what they switch
    SwitchFlatEqual = 1,  // flat, all of one width
    SwitchFlatLabels = 2, // flat, as wide as their labels; what doesn't fit goes into a menu
    SwitchFlatRaised = 3, // as 1
    SwitchAbove = 4,      // tabs above what they switch
    SwitchLeft = 5,       // the rest are columns
    SwitchFlatColumn = 6,
    SwitchFlatColumnEqual = 7,
    SwitchLeftNarrow = 8,
};

class CVrlnSwitchEx;

// Where the item lies in the bar, and its message.
using SwitchClickHandler =
    std::function<void(CVrlnSwitchEx* bar, CWnd* mainWindow, const CRect& item, unsigned message, WPARAM wParam, LPARAM lParam)>;

enum SwitchItemFlags : unsigned {
    PlainItem = 0,
    ItemCallsHandler = 1, // a click calls the handler
    ItemActsAgain = 2,    // also a click on the chosen item
    ItemIsIndented = 4,
};

struct SwitchItemRecord
{
    CRect textRect;
    CRect hitRect;
    std::string text;
    std::string tip;
    unsigned message = 0; // 0: a click posts nothing
    WPARAM wParam = 0;    // with WM_COMMAND the command id, in the menu as well
    LPARAM lParam = 0;
    unsigned flags = PlainItem;
    bool isOverflow = false;      // the first that doesn't fit: a click opens the menu
    COLORREF color = CLR_INVALID; // of the label; none: the bar's
    CRect homeText, homeHit;      // before scrolling

    bool Has(SwitchItemFlags flag) const { return flags & flag; }
};

class CVrlnSwitchEx : public CWnd
{
public:
    static constexpr int NoSelection = -999;

    explicit CVrlnSwitchEx(CWnd* notify = nullptr, CWnd* menuOwner = nullptr);
    void SetNotify(CWnd* notify, CWnd* menuOwner);
    void SetClickHandler(SwitchClickHandler handler) { m_clickHandler = std::move(handler); }

    void SetStyle(int style);
    int GetStyle() const { return m_style; }
    void SetTabThickness(int pixels) { m_thickness = pixels; } // 0: as thick as the bar
    void SetRoomy() { m_isRoomy = true; }                      // a flat bar below a chart: air between its labels, a line above them

    // A bar follows the colours of the current scheme unless it is given its own.
    void UseScheme(int fontHeight = 14, std::string_view face = "宋体");
    void SetColorsAndFont(COLORREF background, COLORREF selectedFace, COLORREF tabFace, COLORREF hotSelectedFace, COLORREF frame,
        COLORREF text, COLORREF selectedText, COLORREF hoverText, COLORREF arrow, int fontHeight, std::string_view face);

    // After changes of items: RecalcLayout.
    void InsertItem(
        int index, std::string_view text, unsigned message = 0, WPARAM wParam = 0, LPARAM lParam = 0, unsigned flags = PlainItem);
    void InsertItemWithTip(int index, std::string_view text, std::string_view tip, unsigned message = 0, WPARAM wParam = 0,
        LPARAM lParam = 0, unsigned flags = PlainItem);
    void SetItemTexts(int index, std::string_view text, std::string_view tip);
    void SetItemTextColor(int index, COLORREF color);
    std::string GetItemText(int index) const;
    void DeleteAllItems();
    int GetItemCount() const { return static_cast<int>(m_items.size()); }
    const SwitchItemRecord* GetItem(int index) const;

    void SetCurSel(int index); // NoSelection: none; other negative ones keep what is chosen; too large ones choose the last
    int GetCurSel() const { return m_selection; }

    int RecalcLayout(); // pixels that the items need along the bar
    void SetWindowPos(const CWnd* after, int x, int y, int width, int height, unsigned flags = 0);
    bool HasArrows() const { return m_hasArrows; }
    void Redraw(); // now

    DECLARE_MESSAGE_MAP()

protected:
    int OnCreate(CREATESTRUCT* how);
    void OnSize(unsigned kind, int width, int height);
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnMouseMove(unsigned keys, CPoint at);
    void OnMouseLeave();
    void OnLButtonDown(unsigned keys, CPoint at);
    bool OnMouseWheel(unsigned keys, short delta, CPoint at);

private:
    struct Colors
    {
        COLORREF background, selectedFace, tabFace, hotSelectedFace, frame, text, selectedText, hoverText, arrow, flatSelectedFace;
    };

    // Layout
    bool IsVertical() const { return m_style >= SwitchLeft; }
    bool IsPolygon() const
    {
        return m_style == SwitchBelow || m_style == SwitchAbove || m_style == SwitchLeft || m_style == SwitchLeftNarrow;
    }
    int Start() const { return IsVertical() ? m_bar.top : m_bar.left; }
    int End() const { return IsVertical() ? m_bar.bottom : m_bar.right; }
    int CalcItemRects(CDC* dc);
    int PlacePolygons(CDC* dc);
    int PlaceFlat(CDC* dc);
    static std::vector<std::string_view> SplitColumnLabel(std::string_view label);
    int LabelLength(CDC* dc, const SwitchItemRecord& item) const;
    void SetAlong(SwitchItemRecord& item, int hitFrom, int hitTo, int textFrom, int textTo);
    void PlaceArrows();
    void ApplyScroll();
    void ScrollToChosen();
    int Layout(const CRect& bar);

    // Clicks
    int HitTest(CPoint at) const;
    bool ClickArrow(CPoint at);
    void Scroll(int by);
    void OnItemClick(int index);
    void ShowOverflowMenu(const SwitchItemRecord& item, int index);

    // Painting
    void Paint(CDC* dc);
    void PaintChips(CDC* dc);
    void PaintChip(CDC* dc, int index);
    void PaintPolygons(CDC* dc);
    void PaintPolygon(CDC* dc, int index);
    void PaintFlat(CDC* dc);
    void PaintFlatItem(CDC* dc, int index, COLORREF face);
    void PaintArrows(CDC* dc, COLORREF ground, COLORREF frame, COLORREF arrow);
    void DrawLabel(CDC* dc, const SwitchItemRecord& item, const CRect& rect, COLORREF color, unsigned flags);
    bool HasRoomForLabel(const SwitchItemRecord& item) const;
    COLORREF LabelColor(int index) const;

    int m_style = SwitchBelow;
    int m_selection = 0;
    std::vector<SwitchItemRecord> m_items;
    int m_thickness = 0;
    bool m_isRoomy = false;
    bool m_hasOwnColors = false;
    Colors m_colors {};
    CFont m_font;
    CWnd* m_notify;
    CWnd* m_menuOwner;
    SwitchClickHandler m_clickHandler;
    CToolTipCtrl m_tip;

    CRect m_bar;
    CRect m_back, m_forward; // the arrow buttons
    int m_half = 0;          // of a tab's thickness: its slanting ends
    int m_firstVisible = 0;
    bool m_followsChosen = false; // until the user scrolls
    bool m_hasArrows = false;
    int m_hover = -1; // below the mouse, if it has a tip
    int m_hot = -1;   // below the mouse
    bool m_isInside = false;
};
