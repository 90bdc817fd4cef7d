#include "data/controls/SkinButton.h"

#include "data/controls/PaintHelper.h"
#include "platform/ui/Theme.h"

#include <algorithm>

static constexpr std::uintptr_t checkedTimer = 2;

BEGIN_MESSAGE_MAP(CSkinButton, CWnd)
    ON_WM_CREATE()
    ON_WM_SIZE()
    ON_WM_PAINT()
    ON_WM_ERASEBKGND()
    ON_WM_MOUSEMOVE()
    ON_MESSAGE(WM_SKINBTN_HOVER, OnHover)
    ON_WM_MOUSELEAVE()
    ON_WM_LBUTTONDOWN()
    ON_WM_LBUTTONDBLCLK()
    ON_WM_LBUTTONUP()
    ON_WM_KEYDOWN()
    ON_WM_KEYUP()
    ON_WM_SETFOCUS()
    ON_WM_KILLFOCUS()
    ON_WM_ENABLE()
    ON_WM_TIMER()
END_MESSAGE_MAP()

SkinBitmaps LoadSkinBitmaps(const int (&ids)[9])
{
    SkinBitmaps bitmaps;
    std::ranges::transform(ids, bitmaps.begin(), [](int id) {
        auto bitmap = std::make_shared<CBitmap>();
        return id && bitmap->LoadBitmap(id) ? bitmap : nullptr;
    });
    return bitmaps;
}

CSkinButton::CSkinButton(int id, std::string_view text, int kind, unsigned textFormat, bool useRegion, COLORREF transparent)
{
    Init(id, text, kind, textFormat, useRegion, transparent);
}

void CSkinButton::Init(int id, std::string_view text, int kind, unsigned textFormat, bool useRegion, COLORREF transparent)
{
    m_id = id;
    m_text = text;
    m_kind = kind;
    m_textFormat = textFormat;
    m_useRegion = useRegion;
    m_transparent = transparent;
}

// ---- Looks

void CSkinButton::LoadBitmaps(const char* const (&names)[9])
{
    int ids[9];
    std::transform(std::begin(names), std::end(names), ids, [](const char* name) { return name ? FindSkinBitmap(name) : 0; });
    LoadBitmapsById(ids);
}

void CSkinButton::LoadBitmapsById(const int (&ids)[9]) { m_bitmaps = LoadSkinBitmaps(ids); }

bool CSkinButton::HasBitmaps() const
{
    return std::any_of(m_bitmaps.begin(), m_bitmaps.end(), [](const auto& bitmap) { return bitmap != nullptr; });
}

void CSkinButton::SetImage(int iconId, int size)
{
    m_icon = iconId;
    m_iconSize = size;
    Invalidate(false);
}

void CSkinButton::SetText(std::string_view text)
{
    m_text = text;
    Invalidate(false);
}

void CSkinButton::SetTipText(std::string_view text)
{
    m_tipText = text;
    if (m_tip.m_hWnd)
        m_tip.UpdateTipText(text, this);
}

void CSkinButton::SetTextColors(COLORREF normal, COLORREF pressed, COLORREF hover)
{
    m_textColors[Normal] = normal;
    m_textColors[Pressed] = pressed;
    m_textColors[Hover] = hover;
    m_hasTextColors = true;
}

void CSkinButton::SetFontStyles(int normal, int pressed, int hover)
{
    m_fontStyles[Normal] = normal;
    m_fontStyles[Pressed] = pressed;
    m_fontStyles[Hover] = hover;
}

void CSkinButton::SetFontHeights(int normal, int pressed, int hover)
{
    m_fontHeights[Normal] = normal;
    m_fontHeights[Pressed] = pressed == -1 ? normal : pressed;
    m_fontHeights[Hover] = hover == -1 ? normal : hover;
}

void CSkinButton::SetTextLayout(int dxNormal, int dyNormal, int dxPressed, int dyPressed, int dxHover, int dyHover)
{
    m_textOffsets[Normal] = { dxNormal, dyNormal };
    m_textOffsets[Pressed] = { dxPressed, dyPressed };
    m_textOffsets[Hover] = { dxHover, dyHover };
}

void CSkinButton::Set3DColors(COLORREF topLeft, COLORREF bottomRight) { m_frameColors = { topLeft, bottomRight }; }

int CSkinButton::GetState() const { return m_kind == SKINBTN_TAB && m_isChecked ? SKINBTN_DOWN : m_look; }

CSkinButton::Order CSkinButton::LookOrder() const
{
    const int look = GetState();
    return look == SKINBTN_DOWN ? Pressed : look == SKINBTN_HOT ? Hover : Normal;
}

void CSkinButton::SetLook(int look)
{
    m_look = look;
    Redraw();
}

void CSkinButton::SetCheck(bool isChecked)
{
    m_isChecked = isChecked;
    if (m_kind == SKINBTN_TAB)
        return Invalidate(false);
    if (m_hWnd && isChecked && m_ticksWhileChecked)
        SetTimer(checkedTimer, 50);
    else if (m_hWnd)
        KillTimer(checkedTimer);
    SetLook(isChecked ? SKINBTN_DOWN : SKINBTN_NORMAL);
}

void CSkinButton::CreateStateFont(CFont* font) const
{
    const Order look = LookOrder();
    const int style = m_fontStyles[look];
    font->CreateFont(m_fontHeights[look], style & SkinBold ? 600 : 400, "宋体", style & SkinItalic, style & SkinUnderline);
}

void CSkinButton::Redraw()
{
    if (!m_hWnd)
        return;
    if (m_kind != SKINBTN_TAB && m_useRegion && HasBitmaps()) {
        CRgn region;
        BuildRegion(&region);
        SetWindowRgn(&region);
    }
    Invalidate(false);
}

// ---- Shape

std::array<CPoint, 6> GetTabShape(const CRect& rect)
{
    return { CPoint { rect.left, rect.bottom }, CPoint { rect.left + TabSlant - 2, rect.top + 2 },
        CPoint { rect.left + TabSlant, rect.top }, CPoint { rect.right - TabSlant, rect.top },
        CPoint { rect.right - TabSlant + 2, rect.top + 2 }, CPoint { rect.right, rect.bottom } };
}

void CSkinButton::BuildRegion(CRgn* region) const
{
    region->CreateRectRgn(0, 0, 0, 0);
    const CRect all = GetClientRect();
    if (!m_useRegion || all.IsRectEmpty())
        return;
    if (!HasBitmaps()) {
        const auto shape = GetTabShape(all);
        if (m_kind == SKINBTN_TAB)
            region->CreatePolygonRgn(shape.data(), static_cast<int>(shape.size()));
        else
            region->CreateRectRgnIndirect(all);
        return;
    }
    const Order look = LookOrder();
    CRgn part;
    const int left = CPaintHelper::CreateRegionFromBitmap(region, GetPiece(look, LeftEnd), m_transparent).cx;
    const int right = CPaintHelper::CreateRegionFromBitmap(&part, GetPiece(look, RightEnd), m_transparent).cx;
    part.OffsetRgn(all.right - right, 0);
    region->CombineRgn(region, &part, CRgn::RGN_OR);

    const int gap = all.right - left - right;
    if (CPaintHelper::GetBitmapObjectSize(GetPiece(look, Middle)).cx == gap)
        CPaintHelper::CreateRegionFromBitmap(&part, GetPiece(look, Middle), m_transparent);
    else
        part.CreateRectRgn(0, 0, std::max(0, gap), all.bottom);
    part.OffsetRgn(left, 0);
    region->CombineRgn(region, &part, CRgn::RGN_OR);
}

bool CSkinButton::IsInside(CPoint at) const
{
    if (!GetClientRect().PtInRect(at))
        return false;
    if (!m_useRegion)
        return true;
    CRgn region;
    BuildRegion(&region);
    return region.PtInRegion(at);
}

// ---- Input

int CSkinButton::OnCreate(CREATESTRUCT*)
{
    if (Default() == -1)
        return -1;
    m_tip.Create(this);
    m_tip.AddTool(this, m_tipText);
    m_tip.SetDelayTime(200);
    if (m_isChecked && m_kind != SKINBTN_TAB && m_ticksWhileChecked)
        SetTimer(checkedTimer, 50);
    return 0;
}

void CSkinButton::OnSize(unsigned, int width, int)
{
    Default();
    if (width)
        Redraw();
}

void CSkinButton::OnMouseMove(unsigned, CPoint)
{
    if (m_isInside)
        return;
    m_isInside = true;
    TrackMouse();
    PostMessage(WM_SKINBTN_HOVER);
}

LRESULT CSkinButton::OnHover(WPARAM, LPARAM)
{
    if (m_isInside && (m_kind == SKINBTN_TAB || (!m_isChecked && m_look == SKINBTN_NORMAL)))
        SetLook(SKINBTN_HOT);
    return 0;
}

void CSkinButton::OnMouseLeave()
{
    m_isInside = false;
    if (m_isCaptured)
        return;
    const int look = m_isChecked && m_kind != SKINBTN_TAB ? SKINBTN_DOWN : SKINBTN_NORMAL;
    if (look != m_look)
        SetLook(look);
}

void CSkinButton::OnLButtonDown(unsigned, CPoint)
{
    if (m_look != SKINBTN_DOWN && m_kind != SKINBTN_TAB)
        SetLook(SKINBTN_DOWN);
    SetCapture();
    m_isCaptured = true;
}

void CSkinButton::OnLButtonUp(unsigned, CPoint at)
{
    if (!m_isCaptured)
        return;
    m_isCaptured = false;
    ReleaseCapture();
    if (!IsInside(at))
        return SetLook(m_isChecked && m_kind != SKINBTN_TAB ? SKINBTN_DOWN : SKINBTN_NORMAL);
    // A tab is drawn as chosen when its bar says so.
    if (m_kind == SKINBTN_TAB)
        m_isChecked = true;
    else if (m_kind == SKINBTN_TOGGLE)
        SetCheck(true);
    else
        SetLook(m_isChecked ? SKINBTN_DOWN : SKINBTN_HOT);
    Click();
}

void CSkinButton::Click()
{
    if (CWnd* parent = GetParent())
        parent->PostMessage(WM_SKINBTN_CLICKED, 0, m_id);
}

void CSkinButton::OnKeyDown(unsigned key, unsigned, unsigned)
{
    if (key != VK_SPACE)
        Default();
    else if (m_kind != SKINBTN_TAB && m_look != SKINBTN_DOWN)
        SetLook(SKINBTN_DOWN);
}

void CSkinButton::OnKeyUp(unsigned key, unsigned, unsigned)
{
    if (key != VK_SPACE || IsKeyDown(VK_CONTROL) || IsKeyDown(VK_MENU)) {
        Default();
        return;
    }
    if (m_kind == SKINBTN_TOGGLE)
        SetCheck(true);
    else if (m_kind != SKINBTN_TAB)
        SetLook(m_isChecked ? SKINBTN_DOWN : SKINBTN_NORMAL);
    Click();
}

void CSkinButton::OnSetFocus(CWnd*)
{
    Default();
    m_isFocused = true;
    Invalidate(false);
}

void CSkinButton::OnKillFocus(CWnd*)
{
    Default();
    m_isFocused = false;
    Invalidate(false);
}

void CSkinButton::OnEnable(bool)
{
    Default();
    Invalidate(false);
}

void CSkinButton::OnTimer(std::uintptr_t id)
{
    CWnd* parent = GetParent();
    if (id == checkedTimer && m_isChecked && parent)
        parent->PostMessage(WM_SKINBTN_CHECKED_TICK, 0, m_id);
}

// ---- Painting

COLORREF CSkinButton::GetTextColor(Order look) const
{
    const Theme& theme = GetTheme();
    if (!IsWindowEnabled())
        return theme.disabledText;
    if (m_hasTextColors)
        return m_textColors[look];
    if (m_kind == SKINBTN_TAB)
        return look == Pressed ? theme.chosenText : look == Hover ? theme.text : theme.dimText;
    return m_isChecked ? theme.chosenText : theme.text;
}

void CSkinButton::PaintPieces(CDC* dc, const CRect& rect) const
{
    const Order look = LookOrder();
    CBitmap* left = GetPiece(look, LeftEnd);
    CBitmap* right = GetPiece(look, RightEnd);
    const int leftWidth = CPaintHelper::GetBitmapObjectSize(left).cx, rightWidth = CPaintHelper::GetBitmapObjectSize(right).cx;
    // The window's shape can't follow a slanting end exactly. What remains beside the end looks like the bar behind the tab.
    dc->FillSolidRect(rect, m_kind == SKINBTN_TAB ? GetTheme().bar : GetTheme().panel);
    CPaintHelper::DrawTransparentBitmap(dc, 0, 0, leftWidth, rect.bottom, m_transparent, left);
    CPaintHelper::DrawTransparentBitmap(dc, rect.right - rightWidth, 0, rightWidth, rect.bottom, m_transparent, right);
    if (rect.right > leftWidth + rightWidth)
        CPaintHelper::DrawBitmap(dc, GetPiece(look, Middle), leftWidth, 0, rect.right - leftWidth - rightWidth, rect.bottom);
}

// The scheme's own look.
void CSkinButton::PaintFace(CDC* dc, const CRect& rect) const
{
    const Theme& theme = GetTheme();
    const Order look = LookOrder();
    const bool isEnabled = IsWindowEnabled(), isChosen = m_isChecked;
    const COLORREF face = !isEnabled ? theme.panel
        : isChosen                   ? theme.chosen
        : look == Pressed            ? theme.facePressed
        : look == Hover              ? theme.faceHover
                                     : theme.face;
    if (m_kind == SKINBTN_TAB) {
        dc->FillSolidRect(rect, theme.bar);
        const CPen pen(PS_SOLID, 1, isChosen ? theme.chosen : theme.line);
        const CBrush brush(isChosen ? theme.chosen : look == Hover ? theme.hover : theme.bar);
        const CPen* penBefore = dc->SelectObject(&pen);
        const CBrush* brushBefore = dc->SelectObject(&brush);
        const auto shape = GetTabShape({ rect.left + 1, rect.top, rect.right - 1, rect.bottom });
        dc->Polygon(shape.data(), static_cast<int>(shape.size()));
        dc->SelectObject(brushBefore);
        dc->SelectObject(penBefore);
        if (m_isFocused)
            dc->FillSolidRect(rect.left + TabSlant, rect.bottom - 2, rect.Width() - 2 * TabSlant, 1, theme.accent);
        return;
    }
    const CBrush line(m_isFocused && isEnabled ? theme.accent : isEnabled ? theme.strongLine : theme.line);
    dc->FillSolidRect(rect, face);
    dc->FrameRect(rect, &line);
}

void CSkinButton::PaintIcon(CDC* dc, const CRect& rect) const
{
    if (!m_icon)
        return;
    const int width = rect.Width();
    int x = (width - m_iconSize) / 2;
    if (m_kind == SKINBTN_IMAGE && !m_text.empty())
        x = m_textFormat & DT_RIGHT ? 5 : m_textFormat & DT_CENTER ? x : width - m_iconSize - 5;
    const int nudge = m_kind == SKINBTN_IMAGE && GetState() == SKINBTN_HOT ? 1 : 0;
    dc->DrawIcon(x - nudge, (rect.Height() - m_iconSize + 1) / 2 - nudge, m_icon, m_iconSize);
}

CRect CSkinButton::GetTextRect(const CRect& rect) const
{
    const Order look = LookOrder();
    CRect text = rect;
    if (m_kind == SKINBTN_TAB && HasBitmaps())
        text = { CPaintHelper::GetBitmapObjectSize(GetPiece(look, LeftEnd)).cx + 2, 2,
            rect.right - CPaintHelper::GetBitmapObjectSize(GetPiece(look, RightEnd)).cx, rect.bottom - 2 };
    else if (m_kind == SKINBTN_TAB)
        text = { TabSlant, 1, rect.right - TabSlant, rect.bottom };
    else if (m_kind == SKINBTN_IMAGE)
        text.DeflateRect(8, 0, 8, 2);
    text.OffsetRect(m_textOffsets[look]);
    return text;
}

void CSkinButton::OnPaint()
{
    const CRect rect = GetClientRect();
    CPaintDC window(this);
    CMemDC dc(&window, rect);
    if (HasBitmaps())
        PaintPieces(&dc, rect);
    else
        PaintFace(&dc, rect);
    if (m_look == SKINBTN_DOWN && (m_frameColors || (m_kind == SKINBTN_TOGGLE && HasBitmaps()))) {
        const auto [topLeft, bottomRight] = m_frameColors.value_or(std::array<COLORREF, 2> { 0x808080, 0xFFFFFF });
        dc.Draw3dRect(rect, topLeft, bottomRight);
    }
    if (m_drawCallback && m_kind != SKINBTN_IMAGE)
        m_drawCallback(this, &dc, rect, GetState(), m_isFocused);

    CFont font;
    CreateStateFont(&font);
    const CFont* before = dc.SelectObject(&font);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(GetTextColor(LookOrder()));
    PaintIcon(&dc, rect);
    unsigned format = DT_CENTER | DT_VCENTER;
    if (m_kind == SKINBTN_TAB && HasBitmaps())
        format = DT_LEFT | DT_VCENTER;
    else if (m_kind == SKINBTN_IMAGE)
        format = m_textFormat;
    dc.DrawText(m_text, GetTextRect(rect), format | DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
    dc.SelectObject(before);
}
