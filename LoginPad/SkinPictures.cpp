// The pictures of the launcher, in the hand of the terminal's own login: a dark head with a few candles, a quiet form below.

#include "LoginPad/SkinPictures.h"

#include "LoginPad/Skin.h"
#include "platform/ui/Art.h"
#include "platform/ui/Theme.h"

namespace
{

constexpr COLORREF RiseColor = RGB(0xF0, 0x47, 0x4F);
constexpr COLORREF FallColor = RGB(0x28, 0xB8, 0xC8);

constexpr int Margin = 40; // where the text of the notice page begins
constexpr int LoginHeadHeight = 140;
constexpr int FormHeadHeight = 52;
constexpr int FormMargin = 18;
constexpr int LinkHeight = 28;
constexpr int PlainHeight = 12, HeadingHeight = 14, TitleHeight = -26;
constexpr int Plain = 400, Bold = 700;

void DrawText(CDC& dc, const CRect& place, std::string_view text, COLORREF color, int height = PlainHeight, int weight = Plain)
{
    CFont font;
    font.CreateFont(height, weight, "宋体");
    const CFont* before = dc.SelectObject(&font);
    dc.SetTextColor(color);
    dc.DrawText(text, place, DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX);
    dc.SelectObject(before);
}

void DrawHeading(CDC& dc, const CRect& place, std::string_view text) { DrawText(dc, place, text, GetTheme().text, HeadingHeight, Bold); }

void DrawGround(CDC& dc, const CRect& whole, int headHeight)
{
    const Theme& theme = GetTheme();
    dc.FillSolidRect(whole, theme.panel);
    dc.FillSolidRect(0, 0, whole.right, headHeight, theme.window);
    dc.FillSolidRect(0, headHeight - 1, whole.right, 1, theme.line);
    dc.Draw3dRect(whole, theme.strongLine, theme.strongLine);
}

// Heights are pixels from the top: a candle that closes above its opening rises.
struct Candle
{
    int open, close;
};

void DrawCandles(CDC& dc, int left, int step, int percent, std::initializer_list<Candle> candles)
{
    constexpr int wick = 7;
    const int body = step / 2 | 1;
    for (const auto& [open, close] : candles) {
        const COLORREF color = close < open ? RiseColor : FallColor;
        const auto [high, low] = std::minmax(open, close);
        dc.FillTranslucent(CRect(left + body / 2, high - wick, left + body / 2 + 1, low + wick), color, percent);
        dc.FillTranslucent(CRect(left, high, left + body, low), color, percent);
        left += step;
    }
}

void DrawIcon(CDC& dc, const CRect& whole)
{
    constexpr int left = 10, step = 17, solid = 100;
    dc.FillSolidRect(whole, DarkTheme.window);
    DrawCandles(dc, left, step, solid, { { 46, 32 }, { 25, 39 }, { 31, 16 } });
}

void DrawLoginGround(CDC& dc, const CRect& whole)
{
    constexpr int candlesLeft = 404, candleStep = 14, candlePercent = 58;
    constexpr CRect subtitle(Margin, 88, 380, 106), noticeHeading(Margin, 164, 362, 182), noticeLine(Margin, 197, 348, 198);
    constexpr CRect divider(380, 164, 381, 427), userLabel(404, 164, 462, 182), passwordLabel(404, 199, 462, 217);
    constexpr CRect contactLine(404, 302, 641, 303), contactHeading(404, 323, 496, 341);
    const Theme& theme = GetTheme();
    DrawGround(dc, whole, LoginHeadHeight);
    DrawCandles(dc, candlesLeft, candleStep, candlePercent,
        { { 106, 113 }, { 111, 97 }, { 98, 103 }, { 102, 88 }, { 89, 95 }, { 93, 78 }, { 78, 83 }, { 83, 69 }, { 72, 81 }, { 81, 65 },
            { 66, 72 }, { 70, 54 }, { 55, 60 }, { 59, 44 }, { 46, 36 } });
    DrawText(dc, subtitle, "会员登录", theme.dimText, HeadingHeight);
    DrawHeading(dc, noticeHeading, "公告");
    DrawHeading(dc, contactHeading, "联系我们");
    DrawText(dc, userLabel, "用户名:", theme.text);
    DrawText(dc, passwordLabel, "密  码:", theme.text);
    for (const CRect& line : { noticeLine, divider, contactLine })
        dc.FillSolidRect(line, theme.line);
}

struct FormRow
{
    int middle; // of its edit
    const char* label;
};

void DrawForm(CDC& dc, const CRect& whole, std::string_view heading, std::initializer_list<FormRow> rows)
{
    DrawGround(dc, whole, FormHeadHeight);
    DrawHeading(dc, { FormMargin, 0, whole.right, FormHeadHeight }, heading);
    for (const auto& [middle, label] : rows)
        DrawText(dc, { FormMargin, middle - PlainHeight, whole.right, middle + PlainHeight }, label, GetTheme().text);
}

void DrawSignUpGround(CDC& dc, const CRect& whole)
{
    DrawForm(dc, whole, "注册新用户", { { 87, "用户名:" }, { 136, "密  码:" }, { 185, "确认密码:" } });
}

void DrawPasswordGround(CDC& dc, const CRect& whole)
{
    constexpr CRect hint(FormMargin, 66, 266, 84);
    DrawForm(dc, whole, "修改密码", { { 112, "用户名:" }, { 160, "原密码:" }, { 206, "新密码:" }, { 254, "确认密码:" } });
    DrawText(dc, hint, "新密码为6-20位，区分大小写", GetTheme().dimText);
}

void DrawNewsGround(CDC& dc, const CRect& whole)
{
    constexpr CRect heading(16, 7, 52, 32), divider(54, 11, 55, 28);
    DrawGround(dc, whole, whole.bottom);
    DrawText(dc, heading, "消息", GetTheme().accent, HeadingHeight, Bold);
    dc.FillSolidRect(divider, GetTheme().strongLine);
}

void DrawMainLink(CDC& dc, const CRect& whole) { dc.FillSolidRect(whole, GetTheme().accent); }

void DrawPlainLink(CDC& dc, const CRect& whole)
{
    dc.FillSolidRect(whole, GetTheme().face);
    dc.Draw3dRect(whole, GetTheme().strongLine, GetTheme().strongLine);
}

void DrawCloseLink(CDC& dc, const CRect& whole)
{
    constexpr int reach = 5;
    const CPoint middle = whole.CenterPoint();
    dc.FillSolidRect(whole, GetTheme().window);
    const CPen pen(PS_SOLID, 1, GetTheme().dimText);
    const CPen* before = dc.SelectObject(&pen);
    dc.Line(middle.x - reach, middle.y - reach, middle.x + reach + 1, middle.y + reach + 1);
    dc.Line(middle.x - reach, middle.y + reach, middle.x + reach + 1, middle.y - reach - 1);
    dc.SelectObject(before);
}

const Pictures pictures {
    { LauncherIcon, { 64, 64 }, DrawIcon },
    { LoginGround, { 660, 450 }, DrawLoginGround },
    { SignUpGround, { 280, 276 }, DrawSignUpGround },
    { PasswordGround, { 280, 349 }, DrawPasswordGround },
    { NewsGround, { 521, 39 }, DrawNewsGround },
    { LoginLink, { 84, LinkHeight }, DrawMainLink },
    { SignUpLink, { 96, LinkHeight }, DrawPlainLink },
    { FinishSignUpLink, { 162, LinkHeight }, DrawMainLink },
    { ConfirmPasswordLink, { 166, LinkHeight }, DrawMainLink },
    { CloseLink, { 26, LinkHeight }, DrawCloseLink },
};

} // namespace

void DrawProductTitle(CDC& dc, std::string_view title)
{
    constexpr CRect place(Margin, 42, 396, 80);
    DrawText(dc, place, title, GetTheme().text, TitleHeight, Bold);
}
