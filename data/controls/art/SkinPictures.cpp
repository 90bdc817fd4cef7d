// Pictures that windows are made of, drawn in the colours of the moment.

#include "data/controls/PaintHelper.h"
#include "data/controls/SkinButton.h"
#include "platform/ui/Art.h"
#include "platform/ui/Theme.h"

// Draws notices, tab pieces, round marks, close buttons and arrows by code instead of loading
// them. The table of pictures ties a number and a size to a drawing function; some of these
// functions are made on the spot for a part, a direction or a colour. They read the theme while
// drawing, so a picture drawn again follows a changed scheme. FindSkinBitmap leads from a resource
// name to one of these numbers.
static constexpr int closeIcon = 30100;

static const Icons icons {
    { closeIcon, "M4 4l7 7M11 4l-7 7" },
    { 580, "M1 3h13v9h-13zM5 14h5M7 12v2; accent M4 9l2-3 2 2 3-3" }, // a trade program without an icon of its own
    { 809, "M5 1v4M10 1v4M3 5h9v2c0 2.5-2 4-4.5 4s-4.5-1.5-4.5-4zM7.5 11v3" },
};

namespace
{

// Fills what must not show. A theme colour of exactly this value couldn't be told apart from it.
constexpr COLORREF seeThrough = 0x00FF00;

// The ground of a notice at the edge of the screen: a title with a mark, a line, room for the text.
void DrawNotice(CDC& dc, const CRect& whole)
{
    const Theme& theme = GetTheme();
    const CBrush frame(theme.strongLine);
    dc.FillSolidRect(whole, theme.panel);
    // Later fills lie over earlier ones: the title takes rows 0 to 29, the accent its first two,
    // and the thin line row 30. The frame comes last, so that it closes over the ends of all
    // three.
    dc.FillSolidRect(whole.left, whole.top, whole.Width(), 30, theme.bar);
    dc.FillSolidRect(whole.left, whole.top, whole.Width(), 2, theme.accent);
    dc.FillSolidRect(whole.left, whole.top + 30, whole.Width(), 1, theme.line);
    dc.FrameRect(whole, &frame);
    dc.SetTextColor(theme.dimText);
    dc.DrawIcon(10, 8, 559);
    dc.TextOut(32, 9, "提示");
}

enum TabPart { TabLeft, TabRight, TabMiddle };

// A piece of a tab: its end slants within the piece, the rest is see-through.
PictureShape::Draw TabPiece(TabPart part, COLORREF Theme::*face)
{
    // Keeps a pointer to the theme's member, not a colour, so the colour is looked up at each
    // drawing.
    return [part, face](CDC& dc, const CRect& whole) {
        dc.FillSolidRect(whole, part == TabMiddle ? GetTheme().*face : seeThrough);
        if (part == TabMiddle)
            return;
        // The shape is longer than the piece by twice the slant, so its other slanting end falls
        // outside and only one end shows.
        const auto shape = GetTabShape(part == TabLeft ? CRect(whole.left, whole.top, whole.right + 2 * TabSlant, whole.bottom)
                                                       : CRect(whole.left - 2 * TabSlant, whole.top, whole.right - 1, whole.bottom));
        // The pen has the colour of the face, so no outline appears where a piece meets the
        // middle.
        const CPen pen(PS_SOLID, 1, GetTheme().*face);
        const CBrush brush(GetTheme().*face);
        const CPen* penBefore = dc.SelectObject(&pen);
        const CBrush* brushBefore = dc.SelectObject(&brush);
        dc.Polygon(shape.data(), static_cast<int>(shape.size()));
        // Pen and brush are local and must be out of the device context before they end.
        dc.SelectObject(brushBefore);
        dc.SelectObject(penBefore);
    };
}

PictureShape::Draw Arrow(CPaintHelper::Direction direction)
{
    return [direction](CDC& dc, const CRect& whole) {
        dc.FillSolidRect(whole, GetTheme().face);
        CPaintHelper::DrawArrowHead(&dc, whole.CenterPoint(), 3, direction, GetTheme().text);
    };
}

// Round marks in four looks, empty and filled.
void DrawMarks(CDC& dc, const CRect& whole)
{
    const Theme& theme = GetTheme();
    const COLORREF lines[] = { theme.strongLine, theme.text, theme.accent, theme.line };
    dc.FillSolidRect(whole, seeThrough);
    // Each mark has a cell of 16 pixels, and the looks repeat after four. Mark 5 has the second
    // look, spans 83 to 93 and, being in the filled half, gets a dot from 86 to 90.
    for (int i = 0; i < 8; ++i) {
        const CRect mark(16 * i + 3, 3, 16 * i + 13, 13);
        const CPen pen(PS_SOLID, 1, lines[i % 4]);
        // The dot's brush is never selected; only its colour is used.
        const CBrush ground(theme.window), dot(i % 4 == 3 ? theme.disabledText : theme.accent);
        const CPen* penBefore = dc.SelectObject(&pen);
        const CBrush* brushBefore = dc.SelectObject(&ground);
        dc.Ellipse(mark);
        if (i >= 4)
            dc.FillSolidRect(mark.left + 3, mark.top + 3, 4, 4, dot.m_color);
        dc.SelectObject(brushBefore);
        dc.SelectObject(penBefore);
    }
}

// The button that closes a notice.
PictureShape::Draw Close(COLORREF Theme::*ground, COLORREF Theme::*color)
{
    // Centres a 16 pixel icon: in a button of 24 by 22 it begins at 4, 3.
    return [ground, color](CDC& dc, const CRect& whole) {
        dc.FillSolidRect(whole, GetTheme().*ground);
        dc.SetTextColor(GetTheme().*color);
        dc.DrawIcon((whole.Width() - 16) / 2, (whole.Height() - 16) / 2, closeIcon);
    };
}

void DrawNoticeBar(CDC& dc, const CRect& whole)
{
    dc.FillSolidRect(whole, GetTheme().bar);
    dc.FillSolidRect(whole.left, whole.bottom - 1, whole.Width(), 1, GetTheme().line);
}

void DrawNoticeMark(CDC& dc, const CRect& whole)
{
    // Starts from the same ground and bottom line, so that the mark joins the bar without a seam.
    DrawNoticeBar(dc, whole);
    dc.SetTextColor(GetTheme().dimText);
    dc.DrawIcon(6, (whole.Height() - 16) / 2, 495);
}

constexpr CSize end { 12, 24 }, middle { 16, 24 };

// The pieces of one look share a height and a theme colour; changing just one of them would show
// at the joint.
const Pictures pictures {
    { 165, { 260, 120 }, DrawNotice },
    { 715, { 128, 16 }, DrawMarks },
    { 743, middle, TabPiece(TabMiddle, &Theme::bar) },
    // A tab that lies behind, the chosen one, the one below the mouse
    { 756, end, TabPiece(TabLeft, &Theme::face) },
    { 762, end, TabPiece(TabRight, &Theme::face) },
    { 746, middle, TabPiece(TabMiddle, &Theme::face) },
    { 754, end, TabPiece(TabLeft, &Theme::chosen) },
    { 760, end, TabPiece(TabRight, &Theme::chosen) },
    { 744, middle, TabPiece(TabMiddle, &Theme::chosen) },
    { 758, end, TabPiece(TabLeft, &Theme::faceHover) },
    { 764, end, TabPiece(TabRight, &Theme::faceHover) },
    { 748, middle, TabPiece(TabMiddle, &Theme::faceHover) },
    { 30101, { 24, 22 }, Close(&Theme::bar, &Theme::dimText) },
    { 30102, { 24, 22 }, Close(&Theme::facePressed, &Theme::text) },
    { 30103, { 24, 22 }, Close(&Theme::hover, &Theme::text) },
    { 30104, { 16, 26 }, DrawNoticeBar },
    { 30105, { 28, 26 }, DrawNoticeMark },
    { 750, { 16, 20 }, Arrow(CPaintHelper::Left) },
    { 751, { 16, 20 }, Arrow(CPaintHelper::Right) },
};

} // namespace

// Names must match exactly, including case; an unknown one gives 0. Both families of close buttons
// lead to the same three pictures, so a change to one of these shows under both names.
int FindSkinBitmap(std::string_view name)
{
    static constexpr struct { std::string_view name; int id; } names[] = {
        { "IDB_DLGBAR_CLOSEBT_N", 30101 }, { "IDB_DLGBAR_CLOSEBT_D", 30102 }, { "IDB_DLGBAR_CLOSEBT_O", 30103 },
        { "IDB_BT_CLOSE_N", 30101 }, { "IDB_BT_CLOSE_D", 30102 }, { "IDB_BT_CLOSE_O", 30103 },
        { "IDB_DLGBAR_BK", 30104 }, { "IDB_DLGBAR_LOGO", 30105 },
    };
    for (const auto& one : names)
        if (one.name == name)
            return one.id;
    return 0;
}
