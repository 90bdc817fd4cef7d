/*
 * Draws a row of labels and turns clicks into messages to the owner. Painting, clicking and
 * hovering all take their geometry from GetLabelRect, so what is drawn and what reacts can't drift
 * apart. The current and the hovered label are kept as indexes, and a change of either repaints
 * the window.
 */
#include "modules/qzvctrl/SwitchEx.h"

#include "platform/ui/Theme.h"

#include <utility>

namespace
{

constexpr int LabelPadding = 12;
constexpr int MarkHeight = 2;

}

BEGIN_MESSAGE_MAP(CSwitchEx, CWnd)
    ON_WM_PAINT()
    ON_WM_LBUTTONDOWN()
    ON_WM_MOUSEMOVE()
    ON_WM_MOUSELEAVE()
END_MESSAGE_MAP()

bool CSwitchEx::Create(CWnd* parent, int id, const CRect& rect, std::uint32_t style)
{
    // The tips belong to this window, so they are created only once it exists.
    return CWnd::Create("SwitchEx", {}, style | WS_CHILD, rect, parent, id) && m_tips.Create(this);
}

void CSwitchEx::SetStyle(Style style)
{
    m_style = style;
    Invalidate();
}

void CSwitchEx::InsertSwitchLabel(int index, std::string_view text, std::string_view tip, unsigned message, int command)
{
    // An index below 0 inserts at the front, and one past the end appends.
    const int place = std::clamp(index, 0, static_cast<int>(m_labels.size()));
    m_labels.insert(m_labels.begin() + place, { std::string(text), std::string(tip), message, command });
    Invalidate();
}

void CSwitchEx::SetCurLabel(int index)
{
    if (index < 0 || index >= std::ssize(m_labels))
        return;
    m_current = index;
    Invalidate();
}

// Adds up the widths from the left. Texts 30 and 40 wide give 0 to 54 and 54 to 118, with 12 of
// padding on both sides. An unknown index gives an empty rectangle.
CRect CSwitchEx::GetLabelRect(int index) const
{
    if (index < 0 || index >= std::ssize(m_labels))
        return {};
    const CDC measure;
    CRect rect(0, 0, 0, GetClientRect().bottom);
    for (const Label& label : std::span(m_labels).first(index + 1)) {
        rect.left = rect.right;
        rect.right += measure.GetTextExtent(label.text).cx + 2 * LabelPadding;
    }
    return rect;
}

int CSwitchEx::LabelAt(CPoint at) const
{
    // PtInRect leaves out the right edge, so a point on the border of two labels belongs to the
    // right one only.
    for (int index = 0; index < std::ssize(m_labels); ++index)
        if (GetLabelRect(index).PtInRect(at))
            return index;
    return -1;
}

void CSwitchEx::OnPaint()
{
    CPaintDC dc(this);
    const Theme& theme = GetTheme();
    const CRect all = GetClientRect();
    const bool isAbove = m_style == AbovePage;
    dc.FillSolidRect(all, theme.bar);
    dc.SetBkMode(TRANSPARENT);
    for (int index = 0; index < std::ssize(m_labels); ++index) {
        const CRect rect = GetLabelRect(index);
        const bool isCurrent = index == m_current;
        if (isCurrent || index == m_hovered)
            dc.FillSolidRect(rect, isCurrent ? theme.chosen : theme.hover);
        // The mark lies on the edge that faces the page: at the bottom when the row stands above
        // it, otherwise at the top.
        if (isCurrent)
            dc.FillSolidRect(rect.left, isAbove ? all.bottom - MarkHeight : 0, rect.Width(), MarkHeight, theme.accent);
        dc.SetTextColor(isCurrent ? theme.chosenText : index == m_hovered ? theme.text : theme.dimText);
        dc.DrawText(m_labels[index].text, rect, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    }
}

void CSwitchEx::OnLButtonDown(unsigned, CPoint at)
{
    const int index = LabelAt(at);
    if (index < 0)
        return;
    // Chosen before the message goes out, so the owner's handler already gets the new label from
    // GetCurLabel. A click on the current label sends its message again.
    SetCurLabel(index);
    ::SendMessage(m_owner, m_labels[index].message, m_labels[index].command);
}

void CSwitchEx::OnMouseMove(unsigned, CPoint at)
{
    TrackMouse();
    SetHovered(LabelAt(at));
}

void CSwitchEx::OnMouseLeave() { SetHovered(-1); }

void CSwitchEx::SetHovered(int index)
{
    // Mouse moves within one label end here, which spares a repaint and a new tip for each.
    if (std::exchange(m_hovered, index) == index)
        return;
    Invalidate();
    // The whole window is one tool, so the tip of the label before has to go first.
    m_tips.DelTool(this);
    // A tip that repeats its label says nothing.
    if (index >= 0 && !m_labels[index].tip.empty() && m_labels[index].tip != m_labels[index].text)
        m_tips.AddTool(this, m_labels[index].tip);
}
