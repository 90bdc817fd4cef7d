#pragma once

// A tree of indicators below a band with its caption.

#include "modules/qzvctrl/ListTree.h"

constexpr unsigned WM_LIST_SELECT = 1025;
constexpr unsigned WM_LIST_ACTIVATE = 1026; // goes on to the parent: wParam the node, lParam a ListKind
enum ListKind { OwnList, WholeList };

constexpr char OwnIndicatorsCaption[] = "我的指标";

class CWndUserIndex : public CWnd
{
public:
    explicit CWndUserIndex(std::string caption) : m_caption(std::move(caption)) {}
    bool Create(const CRect& rect, CWnd* parent, int id);

    TListTree& GetTree() { return *m_tree; }
    HTREEITEM GetCurrentNode() const { return m_currentNode; }
    void Mark(HTREEITEM node); // makes it the current one; null: none is

    DECLARE_MESSAGE_MAP()

private:
    void OnPaint();
    LRESULT OnListActivate(WPARAM node, LPARAM);
    LRESULT OnListSelect(WPARAM node, LPARAM flag);

    std::string m_caption;
    std::unique_ptr<TListTree> m_tree;
    HTREEITEM m_currentNode = nullptr;
};
