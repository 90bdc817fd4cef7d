/*
 * Lets the user choose a colour in a modal dialog and gives it back only on OK. The colour field
 * turns mouse positions into hue, saturation and brightness and sends each pick to the dialog as a
 * message; the dialog then updates the sample and the number boxes. Typed numbers go the other
 * way, from the boxes to field and sample. The field keeps hue and saturation beside the RGB
 * colour, since RGB loses them for black.
 */
#include "platform/ui/CommonDialogs.h"

#include "platform/ui/Theme.h"

#include <cmath>

namespace
{

enum { FieldId = 101, SampleId = 102, RedId = 103 };
constexpr int MessagePicked = WM_USER + 1; // to the dialog: the field has another colour

struct Hsv
{
    double hue = 0, saturation = 0, value = 0; // 0 to 1
};

// Hue comes in sixths of the circle, counted from the largest part, and is then scaled to 0 to 1.
// Pure green gives 2, so 2 / 6 = 0.333; a red with more blue than green comes out negative and
// moves up by 1. Greys have no span, so hue and saturation stay 0.
Hsv ToHsv(COLORREF color)
{
    const double red = GetRValue(color) / 255.0, green = GetGValue(color) / 255.0, blue = GetBValue(color) / 255.0;
    const double most = std::max({ red, green, blue }), span = most - std::min({ red, green, blue });
    double hue = 0;
    if (span > 0)
        hue = most == red ? (green - blue) / span : most == green ? 2 + (blue - red) / span : 4 + (red - green) / span;
    return { hue < 0 ? hue / 6 + 1 : hue / 6, most > 0 ? span / most : 0, most };
}

// Each part is the full value less a share set by the hue's distance from that part's own colour.
// For hue 1/3 with saturation and value 1, red has at = 1 and loses everything, green has at = 5
// and keeps 255. The 0.5 rounds to the nearest whole number.
COLORREF FromHsv(const Hsv& from)
{
    const auto part = [&](double shift) {
        const double at = std::fmod(shift + from.hue * 6, 6.0);
        return static_cast<int>(255 * (from.value - from.value * from.saturation * std::max(0.0, std::min({ at, 4 - at, 1.0 }))) + 0.5);
    };
    return RGB(part(5), part(3), part(1));
}

// FieldRect leaves room for BasicRows rows of PerRow cells, so a change from 32 colours here needs
// a change of those constants too.
constexpr COLORREF Basic[] = {
    RGB(255, 255, 255), RGB(240, 71, 79), RGB(230, 180, 80), RGB(240, 195, 60), RGB(31, 191, 117), RGB(40, 184, 200), RGB(76, 157, 240), RGB(224, 107, 224),
    RGB(192, 192, 192), RGB(255, 0, 0), RGB(255, 128, 0), RGB(255, 255, 0), RGB(0, 255, 0), RGB(0, 255, 255), RGB(0, 0, 255), RGB(255, 0, 255),
    RGB(128, 128, 128), RGB(128, 0, 0), RGB(128, 64, 0), RGB(128, 128, 0), RGB(0, 128, 0), RGB(0, 128, 128), RGB(0, 0, 128), RGB(128, 0, 128),
    RGB(0, 0, 0), RGB(64, 0, 0), RGB(64, 32, 0), RGB(64, 64, 0), RGB(0, 64, 0), RGB(0, 64, 64), RGB(0, 0, 64), RGB(64, 0, 64),
};
constexpr int PerRow = 8, BasicRows = 4, CellGap = 4, CellHeight = 18, StripHeight = 14;

// Usual colours above, hue and saturation in a field, brightness in a strip below.
class CColorField : public CWnd
{
public:
    COLORREF color = 0;

    // For colours from outside the field. It sends no MessagePicked, so the dialog can call it
    // without getting its own colour back.
    void Choose(COLORREF wanted)
    {
        color = wanted;
        m_hsv = ToHsv(wanted);
        Invalidate(false);
    }

    void OnPaint()
    {
        CPaintDC paint(this);
        CMemDC dc(&paint, GetClientRect());
        const Theme& theme = GetTheme();
        dc.FillSolidRect(GetClientRect(), theme.panel);
        const CBrush line(theme.strongLine), accent(theme.accent);
        for (int i = 0; i < static_cast<int>(std::size(Basic)); ++i) {
            const CRect cell = CellRect(i);
            dc.FillSolidRect(cell, Basic[i]);
            dc.FrameRect(cell, Basic[i] == color ? &accent : &line);
        }

        const CRect field = FieldRect();
        // Hue runs across and saturation falls to white at the bottom, at full brightness whatever
        // m_hsv holds. OnMouseMove reads positions by the same layout, so both must change
        // together.
        for (int x = field.left; x < field.right; ++x) {
            const double hue = static_cast<double>(x - field.left) / field.Width();
            dc.GradientFill(CRect(x, field.top, x + 1, field.bottom), FromHsv({ hue, 1, 1 }), FromHsv({ hue, 0, 1 }), true);
        }
        const CRect strip = StripRect();
        dc.GradientFill(strip, RGB(0, 0, 0), FromHsv({ m_hsv.hue, m_hsv.saturation, 1 }), false);

        // The reverse of the sums in OnMouseMove: in a field 301 wide, hue 0.5 lies 150 from the
        // left, and a click there gives 150 / 300 = 0.5 again.
        const int x = field.left + static_cast<int>(m_hsv.hue * (field.Width() - 1)),
                  y = field.top + static_cast<int>((1 - m_hsv.saturation) * (field.Height() - 1));
        const CBrush black(RGB(0, 0, 0)), white(RGB(255, 255, 255));
        dc.FrameRect(CRect(x - 4, y - 4, x + 5, y + 5), &black);
        dc.FrameRect(CRect(x - 3, y - 3, x + 4, y + 4), &white);
        const int at = strip.left + static_cast<int>(m_hsv.value * (strip.Width() - 1));
        dc.FrameRect(CRect(at - 2, strip.top - 1, at + 3, strip.bottom + 1), &black);
        dc.FrameRect(CRect(at - 1, strip.top, at + 2, strip.bottom), &white);
    }

    void OnLButtonDown(unsigned, CPoint at)
    {
        SetFocus();
        for (int i = 0; i < static_cast<int>(std::size(Basic)); ++i)
            if (CellRect(i).PtInRect(at))
                return Picked(Basic[i], ToHsv(Basic[i]));
        m_drags = FieldRect().PtInRect(at) ? 1 : StripRect().PtInRect(at) ? 2 : 0;
        if (m_drags) {
            SetCapture();
            OnMouseMove(0, at);
        }
    }
    void OnLButtonUp(unsigned, CPoint)
    {
        if (std::exchange(m_drags, 0))
            ReleaseCapture();
    }
    void OnMouseMove(unsigned, CPoint at)
    {
        if (!m_drags)
            return;
        const CRect room = m_drags == 1 ? FieldRect() : StripRect();
        // With the mouse captured, positions outside the field or strip come in too; they count as
        // its edge.
        const double across = std::clamp((at.x - room.left) / (room.Width() - 1.0), 0.0, 1.0);
        Hsv next = m_hsv;
        // Black would stay black for every hue, so a pick in the field then starts again at full
        // brightness.
        if (m_drags == 1)
            next = { std::min(across, 0.9999), 1 - std::clamp((at.y - room.top) / (room.Height() - 1.0), 0.0, 1.0),
                m_hsv.value > 0 ? m_hsv.value : 1 };
        else
            next.value = across;
        Picked(FromHsv(next), next);
    }

    DECLARE_MESSAGE_MAP()

private:
    void Picked(COLORREF wanted, const Hsv& how)
    {
        color = wanted;
        m_hsv = how; // kept as it is: black has no hue to go back to
        Invalidate(false);
        GetParent()->SendMessage(MessagePicked, color);
    }
    // One gap added to the width lets the last cell end at the right edge: for 300 the cells lie
    // 304 / 8 = 38 apart and are 34 wide, the last from 266 to 300.
    CRect CellRect(int index) const
    {
        const int width = GetClientRect().Width() + CellGap;
        const int column = index % PerRow, row = index / PerRow, top = row * (CellHeight + CellGap);
        return { column * width / PerRow, top, (column + 1) * width / PerRow - CellGap, top + CellHeight };
    }
    CRect FieldRect() const { return { 0, BasicRows * (CellHeight + CellGap) + 4, GetClientRect().right, StripRect().top - 8 }; }
    // Ends one pixel above the lower edge, because the black marker frame reaches one pixel below
    // the strip.
    CRect StripRect() const { return { 0, GetClientRect().bottom - StripHeight, GetClientRect().right, GetClientRect().bottom - 1 }; }

    Hsv m_hsv;
    int m_drags = 0; // 1 the field, 2 the strip
};

BEGIN_MESSAGE_MAP(CColorField, CWnd)
    ON_WM_PAINT()
    ON_WM_LBUTTONDOWN()
    ON_WM_LBUTTONUP()
    ON_WM_MOUSEMOVE()
END_MESSAGE_MAP()

class CColorSample : public CWnd
{
public:
    COLORREF color = 0;
    void OnPaint()
    {
        CPaintDC dc(this);
        const CBrush line(GetTheme().strongLine);
        dc.FillSolidRect(GetClientRect(), color);
        dc.FrameRect(GetClientRect(), &line);
    }
    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CColorSample, CWnd)
    ON_WM_PAINT()
END_MESSAGE_MAP()

const bool g_registered = RegisterWindowClass<CColorField>("ColorField") && RegisterWindowClass<CColorSample>("ColorSample");

class CColorBox : public CDialog
{
public:
    CColorBox(CWnd* parent, COLORREF start) : CDialog(61003, parent), color(start) {}
    COLORREF color;

    bool OnInitDialog() override
    {
        m_field = dynamic_cast<CColorField*>(GetDlgItem(FieldId));
        m_sample = dynamic_cast<CColorSample*>(GetDlgItem(SampleId));
        for (int i = 0; i < 3; ++i)
            GetDlgItem(RedId + i)->SendMessage(EM_LIMITTEXT, 3);
        m_field->Choose(color);
        ShowColor(true);
        return true;
    }

    // The field has its colour already. Calling Choose here would work the hue out from RGB again
    // and lose it for black and greys.
    LRESULT OnPicked(WPARAM picked, LPARAM)
    {
        color = static_cast<COLORREF>(picked);
        ShowColor(true);
        return 0;
    }
    void OnTyped(int)
    {
        // SetDlgItemInt sets off EN_CHANGE as well. Without this, going from 10, 20, 30 to 200,
        // 100, 50 would take 200, 20, 30 as the colour after the first box.
        if (m_isShowing)
            return;
        const auto part = [this](int index) { return std::min(GetDlgItemInt(RedId + index), 255); };
        color = RGB(part(0), part(1), part(2));
        m_field->Choose(color);
        ShowColor(false);
    }

    DECLARE_MESSAGE_MAP()

private:
    // numbers is false while the user types, so that the boxes are not rewritten under the cursor.
    void ShowColor(bool numbers)
    {
        m_sample->color = color;
        m_sample->Invalidate(false);
        if (!numbers)
            return;
        m_isShowing = true;
        for (int i = 0; i < 3; ++i)
            SetDlgItemInt(RedId + i, static_cast<int>(color >> (8 * i) & 255));
        m_isShowing = false;
    }
    CColorField* m_field = nullptr;
    CColorSample* m_sample = nullptr;
    bool m_isShowing = false;
};

BEGIN_MESSAGE_MAP(CColorBox, CDialog)
    ON_MESSAGE(MessagePicked, OnPicked)
    ON_CONTROL_RANGE(EN_CHANGE, RedId, RedId + 2, OnTyped)
END_MESSAGE_MAP()

} // namespace

int CColorDialog::DoModal()
{
    CColorBox box(m_parent, m_color);
    // Any other answer leaves m_color as it was.
    if (box.DoModal() != IDOK)
        return IDCANCEL;
    m_color = box.color;
    return IDOK;
}
