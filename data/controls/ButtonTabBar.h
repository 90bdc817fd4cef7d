#pragma once

// A row of overlapping tabs, each a button of its own, such as the layouts of the custom page. What doesn't fit goes to further
// pages, which two buttons at the right end turn. A click tells the parent.
//
//     CreateButtonTabBar(this, &m_tabs, 19300);
//     m_tabs.EnableLayout(false);
//     m_tabs.AddButton(-1, 19400, "定制版面", "", 0);
//     m_tabs.EnableLayout(true);

#include "data/controls/SkinButton.h"

#include <array>
#include <memory>
#include <optional>
#include <vector>

constexpr unsigned WM_TABBAR_SELCHANGE = 2027; // sent to the parent; lParam: a TabBarChange that lives as long as the call

struct TabBarChange
{
    int barId;
    int oldSelection; // -1: none
    int oldId;        // -1: none
    int newSelection;
    int id;
};

class CButtonTabBar : public CWnd
{
public:
    void Init(int barId, int leftMargin, int topMargin);
    void SetOverlap(int pixels) { m_overlap = pixels; }

    // The bar has the colours of the current scheme, except for what is set here. An id of 0: no bitmap.
    void SetSkinBitmaps(const int (&ids)[9]);                                     // of the tabs, as CSkinButton::LoadBitmapsById has them
    void SetPageButtonBitmaps(const int (&backward)[3], const int (&forward)[3]); // normal, pressed, below the mouse
    void SetBackgroundColors(COLORREF top, COLORREF bottom);
    void SetTabTextColors(COLORREF normal, COLORREF pressed, COLORREF hover, int index = -1); // -1: of all, also those to come

    int AddButton(int position, int id, std::string_view text, std::string_view tip, int data); // -1: at the end; 0 when the id is taken
    void DeleteAllButtons();
    int GetButtonCount() const { return static_cast<int>(m_tabs.size()); }
    CSkinButton* GetButton(int index) const;
    void EnableLayout(bool on); // off and on again around many changes

    int SetCurSel(int index, int id = 0); // a negative index: the tab with the id. The page stays
    void GetCurSel(int* index, int* id) const;
    void AddMarkedId(int index); // clicks on this tab are told even while it is chosen

    struct Page
    {
        int first, last;
        int advance;
    }; // pixels to the next page's first tab; -1 for the last page
    const std::vector<Page>& GetPages() const { return m_pages; }

    DECLARE_MESSAGE_MAP()

protected:
    int OnCreate(CREATESTRUCT* how);
    void OnSize(unsigned kind, int width, int height);
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    bool OnMouseWheel(unsigned keys, short delta, CPoint at);
    LRESULT OnButton(WPARAM, LPARAM id);

private:
    enum { BackwardId = 0xFFFE, ForwardId = 0xFFFF };
    struct ButtonTabEntry
    {
        std::unique_ptr<CSkinButton> button;
        int width;
        int id;
        int data;
        int x = 0;
        CRgn shape;
    };

    int FindId(int id) const;
    void LockRedraw();
    void UnlockRedraw();
    void Layout();
    void BuildPages();
    Page MeasurePage(int first) const;
    bool FitsFrom(int tab, int x) const;
    void PlaceTabs();
    void UpdateRegions();
    void ShowPageButtons();
    void TurnPage(int by);
    void Dress(CSkinButton& tab) const;
    int MeasureTab(const CSkinButton& tab) const;
    int Width(int tab) const { return m_tabs[static_cast<size_t>(tab)].width; }

    int m_barId = 0;
    std::vector<ButtonTabEntry> m_tabs;
    CSkinButton m_backward, m_forward;
    std::vector<Page> m_pages;
    int m_page = -1;
    bool m_turnsToSelection = false;
    int m_overlap = 1;
    int m_leftMargin = 0;
    int m_topMargin = 0;
    int m_selection = -1;
    bool m_isSuspended = false;
    int m_redrawDepth = 0;
    std::vector<int> m_marked;
    std::optional<SkinBitmaps> m_skin;
    std::optional<std::array<COLORREF, 2>> m_ground;
    std::optional<std::array<COLORREF, 3>> m_textColors;
};

int CreateButtonTabBar(CWnd* parent, CButtonTabBar* bar, int id);
void ApplyButtonTabBarSkin(CButtonTabBar* bar); // the scheme's looks, after a change of colours
