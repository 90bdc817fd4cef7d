// Where the items of a tab strip lie.

#include "data/controls/VrlnSwitchEx.h"
#include "platform/base/Text.h"

// Finds the place of each tab along the strip and keeps it in two rectangles, one for the mouse
// and one for the label. Layout stores the bar, places the arrows, measures the labels through
// CalcItemRects and ends with ApplyScroll. CalcItemRects leaves unscrolled home rectangles in the
// items; ApplyScroll derives the shown ones from them. The order matters, since the scroll needs
// both the home places and the decision whether there are arrows.
static constexpr int arrowLength = 13;

namespace
{

// Slanting tabs overlap by half their thickness. At tabs below or to the left of what they switch, the label has more room towards the
// end, and the tab is a little shorter.
struct Slant
{
    // Pixels taken off the length of each tab.
    int less;
    int textEnd; // half thicknesses between the label and the end of the tab
};
constexpr Slant wide { 4, 1 }, narrow { 0, 2 };

// Leaves out the last pixel along the strip, where PaintFlatItem draws the dividing line, and one
// pixel on both sides across. A flat item of (0, 0, 50, 20) in a row gets (0, 1, 49, 19).
CRect Deflated(const CRect& rect, bool isVertical)
{
    return isVertical ? CRect(rect.left + 1, rect.top, rect.right - 1, rect.bottom - 1)
                      : CRect(rect.left, rect.top + 1, rect.right - 1, rect.bottom - 1);
}

} // namespace

// What stands on each line of a label in a column: a Chinese character, or two letters.
std::vector<std::string_view> CVrlnSwitchEx::SplitColumnLabel(std::string_view label)
{
    // The pieces are views into the label, so its text must outlive them and stay unchanged
    // meanwhile.
    std::vector<std::string_view> pieces;
    for (size_t at = 0; at < label.size();) {
        size_t length = text::CharBytes(label, at);
        // A single byte pairs only with another single byte: "ABC" gives "AB" and "C", and a
        // letter before a Chinese character stands alone.
        if (length == 1 && at + 1 < label.size() && text::CharBytes(label, at + 1) == 1)
            length = 2;
        pieces.push_back(label.substr(at, length));
        at += length;
    }
    return pieces;
}

int CVrlnSwitchEx::LabelLength(CDC* dc, const SwitchItemRecord& item) const
{
    if (!IsVertical())
        return dc->GetTextExtent(item.text).cx;
    // One line height for each piece. DrawLabel steps by the same height, so both must change
    // together.
    return static_cast<int>(SplitColumnLabel(item.text).size()) * dc->GetTextExtent("笔").cy;
}

// Takes places along the strip only; the extent across is the same for all items and is measured
// back from the bar's right or bottom edge. With a bar from 0 to 30 and a thickness of 20, tabs
// lie from 10 to 30.
void CVrlnSwitchEx::SetAlong(SwitchItemRecord& item, int hitFrom, int hitTo, int textFrom, int textTo)
{
    const int thickness = m_thickness > 0 ? m_thickness : IsVertical() ? m_bar.Width() : m_bar.Height();
    const int across = (IsVertical() ? m_bar.right : m_bar.bottom) - thickness;
    const auto place = [&](int from, int to) {
        return IsVertical() ? CRect(across, from, m_bar.right, to) : CRect(from, across, to, m_bar.bottom);
    };
    item.hitRect = place(hitFrom, hitTo);
    item.textRect = place(textFrom, textTo);
}

// Returns where the last tab ends. With a half thickness of 10, a start at 0 and a label of 40, a
// wide slant gives 10 + 40 + 20 - 4 = 66: the tab spans 0 to 66, its text 10 to 56, and the next
// tab begins at 56. A narrow slant gives a tab up to 70 with its text from 10 to 50.
int CVrlnSwitchEx::PlacePolygons(CDC* dc)
{
    const Slant slant = m_style == SwitchBelow || m_style == SwitchLeft ? wide : narrow;
    int from = Start(), to = Start() + m_half;
    for (SwitchItemRecord& item : m_items) {
        // The mark becomes part of the text before it is measured. The check for it keeps a
        // repeated layout from adding it again.
        if (item.Has(ItemCallsHandler) && slant.less && !item.text.ends_with("▲"))
            item.text += "▲";
        to += LabelLength(dc, item) + 2 * m_half - slant.less;
        SetAlong(item, from, to, from + m_half, to - slant.textEnd * m_half);
        from = to - m_half;
    }
    return to;
}

// Returns where the last item ends, which is never beyond End(), because longer rows are cut
// there.
int CVrlnSwitchEx::PlaceFlat(CDC* dc)
{
    const bool isEqual = m_style == SwitchFlatEqual || m_style == SwitchFlatRaised || m_style == SwitchFlatColumnEqual;
    const int count = GetItemCount();
    const int air = m_isRoomy ? 16 : 8; // from one label to the next
    int from = Start() + 1, to = Start();
    bool hasOverflow = false;
    for (int i = 0; i < count; ++i) {
        SwitchItemRecord& item = m_items[static_cast<size_t>(i)];
        item.isOverflow = false;
        // Equal shares are rounded down and the last item takes the rest: 100 pixels for three
        // items end at 33, 66 and 100.
        to = !isEqual ? to + LabelLength(dc, item) + air : i == count - 1 ? End() : Start() + (i + 1) * ((End() - Start()) / count);
        if (to > End()) {
            to = End();
            // Only the first command item that doesn't fit becomes the menu. From then on the
            // items begin and end at End(), so they are empty.
            if (m_style == SwitchFlatLabels && !hasOverflow && item.message == WM_COMMAND) {
                SwitchItemRecord* menu = &item;
                // Where the menu's mark would be cut off, the tab before goes into the menu, too.
                if (i > 0 && to - from <= dc->GetTextExtent(">>").cx && (menu - 1)->message == WM_COMMAND
                    && !(menu - 1)->Has(ItemCallsHandler)) {
                    --menu;
                    // The tab before now reaches to the end, and moving the start along leaves the
                    // current item empty.
                    menu->hitRect.right = from = to;
                    menu->textRect = Deflated(menu->hitRect, false);
                }
                menu->isOverflow = hasOverflow = true;
            }
        }
        // The start is one pixel ahead at first. Where the equal share is 0, the first item would
        // otherwise end before it begins.
        SetAlong(item, std::min(from, to), to, 0, 0);
        item.textRect = Deflated(item.hitRect, IsVertical());
        from = to;
    }
    return to;
}

int CVrlnSwitchEx::CalcItemRects(CDC* dc)
{
    // PlacePolygons and the painting of slanting tabs both read this half, so it is set before
    // anything is placed.
    m_half = (m_thickness > 0 ? m_thickness : IsVertical() ? m_bar.Width() : m_bar.Height()) / 2;
    if (m_items.empty())
        return 0;
    const int end = IsPolygon() ? PlacePolygons(dc) : PlaceFlat(dc);
    for (SwitchItemRecord& item : m_items) {
        // The comparison relies on the order of the style values.
        if (item.Has(ItemIsIndented) && (m_style <= SwitchFlatLabels || m_style == SwitchAbove))
            item.textRect.top += 3;
        // Saved after the indent, so that ApplyScroll brings the indent back with it.
        item.homeText = item.textRect;
        item.homeHit = item.hitRect;
    }
    return end - Start();
}

void CVrlnSwitchEx::PlaceArrows()
{
    // Both arrows keep the bar's full extent across; only their ends along the strip change. In a
    // row beginning at 0 they take 0 to 13 and 13 to 26.
    m_back = m_forward = m_bar;
    if (IsVertical()) {
        m_back.bottom = m_forward.top = m_bar.top + arrowLength;
        m_forward.bottom = m_forward.top + arrowLength;
        return;
    }
    m_back.right = m_forward.left = m_bar.left + arrowLength;
    m_forward.right = m_forward.left + arrowLength;
}

// What another part of the program chooses may lie beyond the end.
void CVrlnSwitchEx::ScrollToChosen()
{
    const SwitchItemRecord* chosen = GetItem(m_selection);
    if (!chosen)
        return;
    const auto from = [this](int item) {
        const CRect& home = m_items[static_cast<size_t>(item)].homeHit;
        return IsVertical() ? home.top : home.left;
    };
    const int end = IsVertical() ? chosen->homeHit.bottom : chosen->homeHit.right;
    // A chosen item before the first visible one pulls the view back to itself.
    m_firstVisible = std::min(m_firstVisible, m_selection);
    // Goes on until the chosen item's end fits beside the arrows, but not past its beginning. With
    // 200 pixels there is room for 174, so an item ending at 300 needs a first one that begins at
    // 126 or later.
    while (m_firstVisible < m_selection && end - from(m_firstVisible) > End() - Start() - 2 * arrowLength)
        ++m_firstVisible;
}

// Moves all items from their home places so that the first visible one lies beside the arrows.
void CVrlnSwitchEx::ApplyScroll()
{
    if (!m_hasArrows)
        m_firstVisible = 0;
    // Items may have become fewer. The inner maximum keeps the upper bound at 0 for an empty
    // strip, as std::clamp needs bounds in order.
    m_firstVisible = std::clamp(m_firstVisible, 0, std::max(0, GetItemCount() - 1));
    if (m_hasArrows && m_followsChosen)
        ScrollToChosen();
    // With arrows, Start() at 0 and the first visible item at home at 60, the shift is 26 - 60 =
    // -34, which puts that item at 26.
    int by = m_hasArrows ? 2 * arrowLength : 0;
    if (m_firstVisible > 0) {
        const CRect& first = m_items[static_cast<size_t>(m_firstVisible)].homeHit;
        by -= (IsVertical() ? first.top : first.left) - Start();
    }
    for (SwitchItemRecord& item : m_items) {
        // Starting from home each time keeps repeated calls from adding up their shifts.
        item.textRect = item.homeText;
        item.hitRect = item.homeHit;
        item.textRect.OffsetRect(IsVertical() ? 0 : by, IsVertical() ? by : 0);
        item.hitRect.OffsetRect(IsVertical() ? 0 : by, IsVertical() ? by : 0);
    }
}

int CVrlnSwitchEx::Layout(const CRect& bar)
{
    m_bar = bar;
    PlaceArrows();
    CDC memory;
    memory.CreateCompatibleDC(nullptr);
    // Paint draws with the same font, so the measured lengths hold there.
    memory.SelectObject(&m_font);
    const int length = CalcItemRects(&memory);
    // A bar without any length decides nothing: the arrows stay as they were.
    if (End() > Start())
        m_hasArrows = End() < length;
    ApplyScroll();
    return length;
}

int CVrlnSwitchEx::RecalcLayout()
{
    const int length = Layout(m_bar);
    // The ground needn't be erased, since Paint fills the whole bar itself.
    Invalidate(false);
    return length;
}
