#include "LoginPad/Skin.h"

#include "platform/ui/Art.h"
#include "platform/ui/Theme.h"

namespace
{

constexpr int TextHeight = 12;
constexpr CSize TextLinkSize { 66, 14 };
constexpr int ShadePercent = 18;
constexpr int DisabledPercent = 55;
constexpr int FocusInset = 2;

// The link that matters most in a dialog is filled with the accent.
bool IsMainLink(int command) { return command == IDOK; }

void DrawTextLink(CDC& dc, const CRect& place, const std::string& text, int state)
{
    const bool isPointedAt = state & (ODS_HOTLIGHT | ODS_FOCUS);
    CFont font;
    font.CreateFontIndirect({ .lfHeight = TextHeight, .lfUnderline = isPointedAt });
    const CFont* before = dc.SelectObject(&font);
    dc.SetTextColor(state & ODS_DISABLED ? GetTheme().disabledText : GetTheme().accent);
    dc.DrawText(text, place, DT_RIGHT | DT_SINGLELINE);
    dc.SelectObject(before);
}

void DrawLinkState(CDC& dc, CRect place, int state, COLORREF focusColor)
{
    const Theme& theme = GetTheme();
    if (state & ODS_DISABLED)
        return dc.FillTranslucent(place, theme.panel, DisabledPercent);
    if (state & (ODS_SELECTED | ODS_HOTLIGHT))
        dc.FillTranslucent(place, state & ODS_SELECTED ? theme.window : theme.text, ShadePercent);
    if (state & ODS_FOCUS) {
        place.DeflateRect(FocusInset, FocusInset);
        dc.Draw3dRect(place, focusColor, focusColor);
    }
}

} // namespace

BEGIN_MESSAGE_MAP(CSkinDialog, CDialog)
    ON_WM_ERASEBKGND()
    ON_WM_DRAWITEM()
    ON_WM_NCHITTEST()
END_MESSAGE_MAP()

CSkinDialog::CSkinDialog(int templateId, SkinPicture ground) : CDialog(templateId), m_ground(ground) {}

bool CSkinDialog::OnInitDialog()
{
    CDialog::OnInitDialog();
    CRect place;
    GetWindowRect(&place);
    const CSize size = Pictures::Find(m_ground)->size;
    MoveWindow(place.CenterPoint().x - size.cx / 2, place.CenterPoint().y - size.cy / 2, size.cx, size.cy);
    if (CBitmap icon; icon.LoadBitmap(LauncherIcon))
        SetIcon(icon);
    return true;
}

void CSkinDialog::AddLink(int command, CPoint at, SkinPicture picture, std::string_view text)
{
    Link& link = m_links[command];
    link.picture = picture;
    const CSize size = picture == NoPicture ? TextLinkSize : Pictures::Find(picture)->size;
    const std::uint32_t style = WS_CHILD | WS_VISIBLE | BS_OWNERDRAW;
    link.button.Create(text, picture == CloseLink ? style : style | WS_TABSTOP, { at, size }, this, command);
}

void CSkinDialog::AddCloseLink(CPoint at)
{
    AddLink(IDCANCEL, at, CloseLink, "");
    m_tips.Create(this);
    m_tips.AddTool(GetDlgItem(IDCANCEL), "关闭");
}

void CSkinDialog::PlaceControl(int id, CPoint at, CSize size) { GetDlgItem(id)->MoveWindow({ at, size }); }

bool CSkinDialog::OnEraseBkgnd(CDC* dc)
{
    dc->SetBkMode(TRANSPARENT);
    Pictures::Find(m_ground)->draw(*dc, GetClientRect());
    DrawOverGround(*dc);
    return true;
}

void CSkinDialog::OnDrawItem(int id, DRAWITEMSTRUCT* item)
{
    const Link& link = m_links.at(id);
    const Theme& theme = GetTheme();
    CDC& dc = *item->dc;
    dc.SetBkMode(TRANSPARENT);
    if (link.picture == NoPicture)
        return DrawTextLink(dc, item->rcItem, link.button.GetWindowText(), item->itemState);

    Pictures::Find(link.picture)->draw(dc, item->rcItem);
    dc.SetTextColor(IsMainLink(id) ? theme.accentText : theme.text);
    dc.DrawText(link.button.GetWindowText(), item->rcItem, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
    DrawLinkState(dc, item->rcItem, item->itemState, IsMainLink(id) ? theme.accentText : theme.accent);
}
