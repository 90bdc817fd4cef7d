#pragma once

// A tree of folders and entries that tells one window what the user selects and activates. Texts, data, children, siblings and
// the selected item are those of every tree.

#include "platform/ui/Controls.h"

class TListTree : public CTreeCtrl
{
public:
    static std::unique_ptr<TListTree> CreatTListTree(CWnd* parent, const CRect& rect, std::uint32_t style, int id);

    // Both messages carry the HTREEITEM in wParam and 0 in lParam. Activated: a double click or Enter. What code does is not told.
    void SetNotify(HWND window, unsigned activated, unsigned selected);

    HTREEITEM AddItem(HTREEITEM parent, std::string_view text, std::uintptr_t data = 0); // parent null: at the top level
    HTREEITEM AddFolder(HTREEITEM parent, std::string_view text);
    void DeleteItem(HTREEITEM item); // no other item takes over its selection
    HTREEITEM GetRoot(int index = 0) const;

    void SetOpenList(HTREEITEM item, bool open = true); // once it has children
    void GoToItem(HTREEITEM item);                      // selects and shows it

    // An inactive tree shows its selection dimly. It follows the focus by itself.
    void SetActive(bool on);

    bool PreTranslateMessage(MSG* message) override;

    DECLARE_MESSAGE_MAP()

private:
    void Tell(unsigned message, HTREEITEM item) const;
    HTREEITEM ItemUnderMouse() const;
    bool OnSelectionChanged(NMHDR* header, LRESULT*);
    bool OnClick(NMHDR*, LRESULT*);
    bool OnDoubleClick(NMHDR*, LRESULT*);
    void OnSetFocus(CWnd*);
    void OnKillFocus(CWnd*);

    CImageList m_icons;
    HWND m_notified = 0;
    unsigned m_activated = 0;
    unsigned m_selected = 0;
    HTREEITEM m_toldBefore = nullptr; // by the press of the click that is under way
};
