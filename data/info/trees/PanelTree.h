/*
 * Gives the side panes their common base. A derived class supplies Fill, which adds items with
 * actions made by ShellFunction, Command or Link; creation and Rebuild call it. The base keeps the
 * actions by item handle and runs them after a selection.
 */
#pragma once

// A pane of the side bars: a tree with the terminal's scroll bar, whose leaves open something.

#include "data/controls/FuncTreeBase.h"
#include "data/controls/KeySearchWnd.h"
#include "data/controls/VrlnScrollBar.h"
#include "modules/api/Origin.h"

#include <map>

constexpr std::uint32_t WM_SHOW_SIDE_BAR = 2127; // to the main frame: the bar "资讯"

// wParam of WM_SHELL_FUNCTION.
enum TreePane : WPARAM { IndicatorPane = 2, InformationPane = 4, FunctionPane = 6, FirstMetaPane = 7, SecondMetaPane = 8 };

enum TreeIcon {
    BranchIcon = 551,
    WebLinkIcon = 553,
    CodeLinkIcon = 554,
    IndicatorIcon = 595,
    IndicatorGroupIcon = 597,
    InfoItemIcon = 598,
    MetaItemIcon = 599,
    InfoGroupIcon = 772,
    InfoLinkIcon = 774,
    NoticeIcon = 871,
    MarkedTitleIcon = 875,
};

class CPanelTree : public CKeySearchWnd
{
public:
    virtual void Rebuild();
    void SetTreeColors(COLORREF background, COLORREF text);
    CFuncTreeBase& GetTree() { return m_tree; }

    bool PreTranslateMessage(MSG* message) override;
    bool OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* answer) override;

    DECLARE_MESSAGE_MAP()

protected:
    CPanelTree(int treeId, int scrollBarId) : m_treeId(treeId), m_scrollBarId(scrollBarId) {}

    // Called by Rebuild while drawing is off and the old items and actions are gone.
    virtual void Fill() = 0; // the empty tree
    // True lets an item that has children run its action too.
    virtual bool OpensGroups() const { return false; }

    using Action = std::function<void()>;
    static Action ShellFunction(TreePane pane, int value);
    static Action Command(int id);
    static Action Link(std::string address, Origin origin, bool opensBrowser = false); // none for an empty address

    HTREEITEM Add(std::string_view text, int icon, HTREEITEM parent = TVI_ROOT, Action open = {});
    void SetIcon(HTREEITEM item, int icon);
    void ExpandLevels(int levels, HTREEITEM below = TVI_ROOT);

    int OnCreate(CREATESTRUCT*);
    void OnSize(unsigned, int width, int height);
    LRESULT OnColorsChanged(WPARAM, LPARAM);

    CFuncTreeBase m_tree;

private:
    int ImageOf(int icon);
    LRESULT UpdateScrollBar(WPARAM, LPARAM);
    LRESULT OnScroll(WPARAM row, LPARAM);
    LRESULT OpenItem(WPARAM, LPARAM);
    // The tree and the scroll bar cover the pane between them, so there is no background to erase.
    bool OnEraseBkgnd(CDC*) { return true; }

    const int m_treeId, m_scrollBarId;
    CFont m_font;
    CImageList m_images;
    // The position of an icon number here is its image index in m_images.
    std::vector<int> m_icons; // of the images
    CVrlnScrollBar m_scrollBar;
    std::map<HTREEITEM, Action> m_actions;
    // Waits here from the selection until the posted message runs it.
    Action m_chosen;
};
