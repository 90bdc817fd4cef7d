/*
 * Shows a captioned tree of indicators and passes its activations to the parent window. Create
 * makes the tree, so it must succeed before GetTree or Mark is called. The tree's notices arrive
 * here first: an activation goes on with the kind of list, while a selection only updates
 * m_currentNode, which Mark also sets.
 */
#include "indicatordesk/WndUserIndex.h"

#include "modules/qzvctrl/SchemeColors.h"
#include "qzvwidgets/MyInterface.h"

namespace
{

constexpr int TreeId = 21501;
constexpr int CaptionHeight = 18, CaptionIndent = 6;

} // namespace

BEGIN_MESSAGE_MAP(CWndUserIndex, CWnd)
    ON_WM_PAINT()
    ON_MESSAGE(WM_LIST_ACTIVATE, OnListActivate)
    ON_MESSAGE(WM_LIST_SELECT, OnListSelect)
END_MESSAGE_MAP()

bool CWndUserIndex::Create(const CRect& rect, CWnd* parent, int id)
{
    if (!CWnd::Create("CWndUserIndex", {}, WS_CHILD | WS_VISIBLE, rect, parent, id))
        return false;
    const CRect belowCaption(0, CaptionHeight, rect.Width(), rect.Height());
    m_tree = TListTree::CreatTListTree(this, belowCaption, WS_CHILD | WS_VISIBLE | WS_BORDER | WS_TABSTOP, TreeId);
    m_tree->SetNotify(m_hWnd, WM_LIST_ACTIVATE, WM_LIST_SELECT);
    return true;
}

void CWndUserIndex::OnPaint()
{
    CPaintDC dc(this);
    const Theme& theme = GetTheme();
    CRect band(0, 0, GetClientRect().Width(), CaptionHeight);
    CMyInterface::GradientFillRect(&dc, band, theme.bar, BlendColors(theme.bar, theme.line, 70), false);
    dc.SelectObject(GetParent()->GetFont());
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(theme.text);
    band.left += CaptionIndent;
    dc.DrawText(m_caption, band, DT_SINGLELINE | DT_VCENTER);
}

void CWndUserIndex::Mark(HTREEITEM node)
{
    m_currentNode = node;
    if (node)
        m_tree->GoToItem(node);
    else
        m_tree->SelectItem(nullptr);
}

LRESULT CWndUserIndex::OnListActivate(WPARAM node, LPARAM)
{
    // The caption decides which list the parent is told of, so a list with any text but
    // OwnIndicatorsCaption reports as WholeList.
    return GetParent()->SendMessage(WM_LIST_ACTIVATE, node, m_caption == OwnIndicatorsCaption ? OwnList : WholeList);
}

LRESULT CWndUserIndex::OnListSelect(WPARAM node, LPARAM flag)
{
    // Notices with another flag leave the current node as it was.
    if (flag == 0)
        m_currentNode = reinterpret_cast<HTREEITEM>(node);
    return 0;
}
