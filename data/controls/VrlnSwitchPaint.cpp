// The looks of a tab strip: quiet labels in the scheme's colours, or tabs in colours of the owner's.

#include "data/controls/GdiKit.h"
#include "data/controls/PaintHelper.h"
#include "data/controls/VrlnSwitchEx.h"
#include "platform/ui/Theme.h"

// Paints the strip from the rectangles and overflow marks that the layout left in the items.
// OnPaint and Redraw both lead to Paint, which fills the ground and then chooses one of three
// looks: chips in the scheme's colours, or slanting or flat tabs in the owner's. The first two
// paint the chosen tab after the others and the arrows last, as neighbours overlap and scrolled
// tabs can lie below the arrows. The looks share DrawLabel for rows and columns, and nothing here
// moves an item.
void CVrlnSwitchEx::OnPaint()
{
    CPaintDC dc(this);
    Paint(&dc);
}

// Paints at once instead of waiting for the next paint message; without a window there is nothing
// to draw on.
void CVrlnSwitchEx::Redraw()
{
    if (!m_hWnd)
        return;
    CClientDC dc(this);
    Paint(&dc);
}

void CVrlnSwitchEx::Paint(CDC* dc)
{
    if (m_bar.IsRectEmpty())
        return;
    CMemDC picture(dc, m_bar);
    picture.SetBkMode(TRANSPARENT);
    picture.SelectObject(&m_font);
    // Filled before the check for items, so that a strip that lost its last item doesn't go on
    // showing it.
    picture.FillSolidRect(m_bar, m_hasOwnColors ? m_colors.background : GetTheme().bar);
    if (m_items.empty())
        return;
    if (!m_hasOwnColors)
        PaintChips(&picture);
    else if (IsPolygon())
        PaintPolygons(&picture);
    else
        PaintFlat(&picture);
}

// An overflow item shows the menu's mark in place of its text. In a row the flags go on to
// DrawText, with DT_NOPREFIX so that an ampersand stays visible; in a column only DT_VCENTER
// counts, and each piece is centred across.
void CVrlnSwitchEx::DrawLabel(CDC* dc, const SwitchItemRecord& item, const CRect& rect, COLORREF color, unsigned flags)
{
    const std::string_view label = item.isOverflow ? std::string_view(">>") : std::string_view(item.text);
    dc->SetTextColor(color);
    if (!IsVertical()) {
        dc->DrawText(label, rect, flags | DT_SINGLELINE | DT_NOPREFIX);
        return;
    }
    const int line = dc->GetTextExtent("笔").cy;
    const std::vector<std::string_view> pieces = SplitColumnLabel(label);
    // Three pieces of 16 pixels in a height of 100 begin (100 - 48) / 2 = 26 pixels below the top.
    int y = flags & DT_VCENTER ? rect.top + (rect.Height() - line * static_cast<int>(pieces.size())) / 2 : rect.top;
    for (const std::string_view piece : pieces) {
        dc->TextOut(rect.left + (rect.Width() - dc->GetTextExtent(piece).cx) / 2, y, piece);
        y += line;
    }
}

// The last three pixels of a bar with labels of their own width belong to the menu's mark.
bool CVrlnSwitchEx::HasRoomForLabel(const SwitchItemRecord& item) const
{
    if (item.isOverflow)
        return true;
    // In a bar 200 wide, an item whose text rectangle reaches 197 gets no label. Its ground is
    // painted all the same.
    if (m_style == SwitchFlatLabels)
        return item.textRect.right < m_bar.Width() - 3;
    return m_style != SwitchFlatColumn || item.textRect.bottom < m_bar.Height() - 3;
}

// ---- In the scheme's colours: the chosen label on a filled ground, the one below the mouse on a lighter one

void CVrlnSwitchEx::PaintChips(CDC* dc)
{
    const int last = GetItemCount() - 1;
    for (int i = 0; i <= last; ++i)
        if (i != m_selection)
            PaintChip(dc, i);
    // The selection may name no item, so its range is checked before it is used as an index.
    if (m_selection >= 0 && m_selection <= last)
        PaintChip(dc, m_selection);

    // A thin line parts the tabs from what they switch.
    const COLORREF line = GetTheme().line;
    // The first condition wins: a roomy row has its line at the top whatever its style.
    if (m_style == SwitchBelow || (m_isRoomy && !IsVertical()))
        dc->FillSolidRect(m_bar.left, m_bar.top, m_bar.Width(), 1, line);
    else if (m_style == SwitchAbove)
        dc->FillSolidRect(m_bar.left, m_bar.bottom - 1, m_bar.Width(), 1, line);
    else if (IsVertical())
        dc->FillSolidRect(m_bar.right - 1, m_bar.top, 1, m_bar.Height(), line);
    // Earlier tabs are shifted back beneath the arrows, whose ground has to cover them.
    if (m_hasArrows)
        PaintArrows(dc, GetTheme().bar, GetTheme().bar, GetTheme().dimText);
}

// Paints a ground only for a chosen or hot item, then the label. Others show the bar's ground.
void CVrlnSwitchEx::PaintChip(CDC* dc, int index)
{
    const Theme& theme = GetTheme();
    const SwitchItemRecord& item = m_items[static_cast<size_t>(index)];
    // A tab that was chosen in the menu has no place of its own: the menu's mark stands for it.
    const bool isChosen = index == m_selection || (item.isOverflow && m_selection > index), isHot = index == m_hot;
    CRect chip = item.textRect;
    if (IsPolygon()) {
        // Half of the slant on each side, so that neighbours don't touch.
        const int from = IsVertical() ? item.hitRect.top + m_half : item.hitRect.left + m_half;
        const int to = IsVertical() ? item.hitRect.bottom - m_half : item.hitRect.right - m_half;
        // With a half thickness of 10 the room is 4: a tab from 0 to 66 gets a chip from 6 to 60,
        // and the next one, from 56, a chip from 62, which leaves two pixels between them.
        const int room = m_half / 2 - 1;
        // The pixel left free at the right of a column, or at the bottom with SwitchAbove, is
        // where PaintChips draws its thin line.
        chip = IsVertical() ? CRect(item.hitRect.left, from - room, item.hitRect.right - 1, to + room)
                            : CRect(from - room, item.hitRect.top + 1, to + room, item.hitRect.bottom - (m_style == SwitchAbove));
    }
    if (isChosen || isHot)
        dc->FillSolidRect(chip, isChosen ? theme.chosen : CPaintHelper::MixColors(theme.chosen, 35, theme.bar));
    if (!HasRoomForLabel(item))
        return;
    const COLORREF own = item.color != CLR_INVALID ? item.color : theme.dimText;
    // An item's own colour stays while the mouse is over it; only being chosen overrides it.
    const COLORREF color = isChosen ? theme.chosenText : isHot && item.color == CLR_INVALID ? theme.text : own;
    // In a column the mark is drawn like any other character of the text.
    if (IsVertical() || !item.text.ends_with("▲"))
        return DrawLabel(dc, item, chip, color, DT_CENTER | DT_VCENTER);

    // The mark of a menu, smaller than its letter.
    const std::string_view label = std::string_view(item.text).substr(0, item.text.size() - 2);
    const CSize size = dc->GetTextExtent(label);
    // Label and arrow are centred together, with 9 pixels kept for the arrow. In a chip 60 wide a
    // label of 30 begins at 10, and the arrow's point of reference lies at 46.
    const int x = chip.left + (chip.Width() - size.cx - 9) / 2;
    dc->SetTextColor(color);
    dc->TextOut(x, chip.top + (chip.Height() - size.cy) / 2, label);
    CPaintHelper::DrawArrowHead(dc, { x + size.cx + 6, chip.CenterPoint().y }, 2, CPaintHelper::Up, color);
}

// ---- In colours of the owner's

COLORREF CVrlnSwitchEx::LabelColor(int index) const
{
    // The chosen item goes first, then the one below the mouse, then the item's own colour. Unlike
    // in PaintChip, the mouse overrides an own colour here.
    if (index == m_selection)
        return m_colors.selectedText;
    if (index == m_hover)
        return m_colors.hoverText;
    const COLORREF own = m_items[static_cast<size_t>(index)].color;
    return own != CLR_INVALID ? own : m_colors.text;
}

void CVrlnSwitchEx::PaintPolygons(CDC* dc)
{
    for (int i = 0; i < GetItemCount(); ++i) {
        // In a row, painting stops at the first tab whose text would run past the bar. In a column
        // the right edges are equal, so this leaves out nothing. The chosen tab is painted
        // afterwards in either case.
        if (m_items[static_cast<size_t>(i)].textRect.right > m_bar.right)
            break;
        if (i != m_selection)
            PaintPolygon(dc, i);
    }
    if (m_selection >= 0 && m_selection < GetItemCount())
        PaintPolygon(dc, m_selection);
    if (m_hasArrows)
        PaintArrows(dc, m_colors.background, m_colors.arrow, m_colors.arrow);
    if (m_style != SwitchLeft)
        return;

    // Paint has returned already for a strip without items, so there is a first and a last one.
    const CRect first = m_items.front().hitRect, last = m_items.back().hitRect;
    // Where the bar has room for the tabs from the first visible one on, judged by the first tab's
    // height, the frame continues from the last tab to the bottom. A bar of 300 with a first tab
    // of 60 has room for 5. The height is checked first because it is the divisor.
    if (first.Height() > 0 && m_bar.Height() / first.Height() >= GetItemCount() - m_firstVisible)
        g_GdiKit.FillSolidBox(dc, m_bar.right - 1, last.bottom, m_bar.right, m_bar.bottom, m_colors.frame);
    dc->FillSolidRect(m_bar.left, m_bar.bottom - 1, m_bar.Width(), 1, m_colors.frame);
}

void CVrlnSwitchEx::PaintPolygon(CDC* dc, int index)
{
    const SwitchItemRecord& item = m_items[static_cast<size_t>(index)];
    const bool isChosen = index == m_selection;
    // Polygon draws its outline on the corner points themselves, so they lie one pixel further in
    // to stay within the item.
    const CRect hit(item.hitRect.left, item.hitRect.top, item.hitRect.right - 1, item.hitRect.bottom - 1);
    const CRect text(item.textRect.left, item.textRect.top, item.textRect.right - 1, item.textRect.bottom - 1);

    // Tabs above and beside what they switch have a rounded first corner.
    const CPoint below[] = { hit.TopLeft(), { hit.right, hit.top }, { text.right, hit.bottom }, { text.left, hit.bottom } };
    // The start is upright and only the end slants, from the text's end at the top to the tab's
    // end at the bottom.
    const CPoint above[] = { { hit.left + 2, hit.top }, { text.right, hit.top }, { hit.right, hit.bottom }, { hit.left, hit.bottom },
        { hit.left, hit.top + 2 } };
    const CPoint beside[] = { { hit.left, hit.top + 2 }, { hit.left, text.bottom }, { hit.right, hit.bottom }, { hit.right, hit.top },
        { hit.left + 2, hit.top } };

    const CPen pen(PS_SOLID, 1, m_colors.frame);
    // The mouse changes the face of the chosen tab only; on others it changes just the label.
    const CBrush face(!isChosen ? m_colors.tabFace : index == m_hover ? m_colors.hotSelectedFace : m_colors.selectedFace);
    const CPen* penBefore = dc->SelectObject(&pen);
    const CBrush* brushBefore = dc->SelectObject(&face);
    if (m_style == SwitchBelow)
        dc->Polygon(below, static_cast<int>(std::size(below)));
    else if (m_style == SwitchAbove)
        dc->Polygon(above, static_cast<int>(std::size(above)));
    else
        dc->Polygon(beside, static_cast<int>(std::size(beside)));
    // The pen and brush end with this method, so the earlier ones must be back in the device
    // context by then.
    dc->SelectObject(brushBefore);
    dc->SelectObject(penBefore);

    // The chosen tab is open towards what it shows.
    if (isChosen && m_style == SwitchBelow)
        dc->FillSolidRect(item.hitRect.left, item.hitRect.top, item.hitRect.Width(), 1, m_colors.background);
    else if (isChosen && m_style == SwitchAbove)
        dc->FillSolidRect(item.hitRect.left, item.hitRect.bottom - 1, item.hitRect.Width(), 1, m_colors.selectedFace);
    else if (isChosen)
        dc->FillSolidRect(item.hitRect.right - 1, item.hitRect.top, 1, item.hitRect.Height(), m_colors.selectedFace);

    CRect label = item.textRect;
    if (m_style == SwitchBelow || isChosen)
        label.left += 1;
    DrawLabel(dc, item, label, LabelColor(index), (m_style == SwitchAbove ? DT_LEFT : DT_CENTER) | (IsVertical() ? DT_TOP : DT_VCENTER));
}

// Items with labels of their own length may leave the rest of the bar free, so those styles fill
// all of it with one face. The items come after the frame and paint over it where they touch it.
void CVrlnSwitchEx::PaintFlat(CDC* dc)
{
    const bool isOneFace = m_style == SwitchFlatLabels || m_style == SwitchFlatColumn;
    if (isOneFace)
        dc->FillSolidRect(m_bar, m_colors.flatSelectedFace);
    const CBrush frame(m_colors.frame);
    dc->FrameRect(m_bar, &frame);
    for (int i = 0; i < GetItemCount(); ++i)
        PaintFlatItem(dc, i, isOneFace ? m_colors.flatSelectedFace : m_colors.tabFace);
}

void CVrlnSwitchEx::PaintFlatItem(CDC* dc, int index, COLORREF face)
{
    const SwitchItemRecord& item = m_items[static_cast<size_t>(index)];
    const CRect& hit = item.hitRect;
    // The dividing line takes the item's last pixel, which the text rectangle leaves out, so the
    // fills below don't cover it.
    if (IsVertical())
        dc->FillSolidRect(hit.left, hit.bottom - 1, hit.Width(), 1, m_colors.frame);
    else
        dc->FillSolidRect(hit.right - 1, hit.top, 1, hit.Height(), m_colors.frame);
    if (index == m_selection) {
        dc->FillSolidRect(item.textRect, m_colors.background);
        CRect inside = item.textRect;
        // Shrinking only along the strip leaves one pixel of the background colour at each end of
        // the chosen item.
        inside.DeflateRect(IsVertical() ? 0 : 1, IsVertical() ? 1 : 0);
        dc->FillSolidRect(inside, m_colors.flatSelectedFace);
    } else
        dc->FillSolidRect(item.textRect, face);
    if (!HasRoomForLabel(item))
        return;
    CRect label = item.textRect;
    label.OffsetRect(IsVertical() ? 0 : 1, IsVertical() ? 1 : 0);
    DrawLabel(dc, item, label, LabelColor(index), DT_CENTER | (IsVertical() ? DT_TOP : DT_VCENTER));
}

// Ground and frame span both arrows as one box, from the first one's top left to the second one's
// bottom right. A frame in the colour of the ground, as PaintChips passes it, can't be seen.
void CVrlnSwitchEx::PaintArrows(CDC* dc, COLORREF ground, COLORREF frame, COLORREF arrow)
{
    const CRect area(m_back.left, m_back.top, m_forward.right, m_forward.bottom);
    const CBrush frameBrush(frame);
    dc->FillSolidRect(area, ground);
    dc->FrameRect(area, &frameBrush);
    CPaintHelper::DrawArrowHead(dc, m_back.CenterPoint(), 4, IsVertical() ? CPaintHelper::Up : CPaintHelper::Left, arrow);
    CPaintHelper::DrawArrowHead(dc, m_forward.CenterPoint(), 4, IsVertical() ? CPaintHelper::Down : CPaintHelper::Right, arrow);
}
