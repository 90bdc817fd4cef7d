// What a device context draws: one page for each kind of operation.

#include "platform/ui/Gallery.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

#include <cmath>

namespace
{

// Draws the gallery's pages on device context operations and lists them in the table at the end,
// each with its size and drawing function. Pages laid out as grids get their cells from one
// helper, which writes a label and returns the rectangle for the sample below it. Pens, brushes
// and fonts are mostly locals, so the order in which they are selected, used and dropped matters
// throughout. The chart page builds its prices from a fixed start number and therefore looks the
// same on each run.
constexpr char Group[] = "绘图";

// A label and, below it, a field to draw on.
CRect Field(CDC& dc, int column, int row, CSize size, const char* label)
{
    // The 34 added to the height is 18 for the label and 16 for the gap below. With 100 by 60
    // fields, column 1 of row 1 starts at x = 16 + 116 = 132 and y = 14 + 94 = 108, so its field
    // begins at y 126.
    const int x = 16 + column * (size.cx + 16), y = 14 + row * (size.cy + 34);
    dc.SetTextColor(GetTheme().dimText);
    dc.TextOut(x, y, label);
    // Back to the normal colour, so that a sample which writes text is not dimmed like its label.
    dc.SetTextColor(GetTheme().text);
    return { { x, y + 18 }, size };
}

// One field for each case, so many in a row.
template <typename Cases>
void ShowCases(CDC& dc, const Cases& cases, int columns, CSize size)
{
    int place = 0;
    for (const auto& one : cases) {
        const CRect field = Field(dc, place % columns, place / columns, size, one.label);
        // Saved for each case, so that a pen chosen by one of them, such as the thick one, does
        // not carry over to the next.
        const int saved = dc.SaveDC();
        one.draw(dc, field);
        dc.RestoreDC(saved);
        ++place;
    }
}

// Plain function pointers: a lambda given here can't capture anything and has to work from the
// context, the field and globals such as the theme.
struct Case
{
    const char* label;
    void (*draw)(CDC& dc, const CRect& field);
};

void DrawPens(CDC& dc, const CRect&)
{
    const struct
    {
        const char* label;
        int style, width;
    } pens[] = { { "实线", PS_SOLID, 1 }, { "虚线", PS_DASH, 1 }, { "点线", PS_DOT, 1 }, { "点划线", PS_DASHDOT, 1 },
        { "双点划线", PS_DASHDOTDOT, 1 }, { "粗2", PS_SOLID, 2 }, { "粗3", PS_SOLID, 3 }, { "粗5", PS_SOLID, 5 } };
    int y = 24;
    for (const auto& one : pens) {
        const CPen pen(one.style, one.width, GetTheme().accent);
        // Starts 6 above the line, which puts the line at mid-height of a text 12 high.
        dc.TextOut(16, y - 6, one.label);
        dc.SelectObject(&pen);
        dc.Line(90, y, 250, y);
        // A slanted line and a zigzag follow the level one, to show how the pattern runs at an
        // angle and round corners.
        dc.Line(270, y + 8, 420, y - 8);
        const CPoint steps[] = { { 440, y + 8 }, { 470, y - 8 }, { 500, y + 8 }, { 530, y - 8 }, { 560, y + 8 } };
        dc.Polyline(steps, 5);
        // The pen dies at the end of this pass, so it is taken out of the context first. The cast
        // picks the overload for pens, as a bare nullptr would fit those for brushes and fonts
        // too.
        dc.SelectObject(static_cast<const CPen*>(nullptr));
        y += 30;
    }
}

void DrawFigures(CDC& dc, const CRect&)
{
    // The table is built once, but the lambdas ask for the theme when they draw, so their colours
    // are not frozen with it.
    static const Case cases[] = {
        { "矩形", [](CDC& dc, const CRect& at) { dc.Rectangle(at); } },
        { "圆角矩形", [](CDC& dc, const CRect& at) { dc.RoundRect(at, { 16, 16 }); } },
        { "椭圆", [](CDC& dc, const CRect& at) { dc.Ellipse(at); } },
        { "圆弧", [](CDC& dc, const CRect& at) { dc.Arc(at, { at.right, at.top }, { at.left, at.bottom }); } },
        { "扇形", [](CDC& dc, const CRect& at) { dc.Pie(at, { at.right, at.CenterPoint().y - 20 }, { at.left, at.top }); } },
        { "多边形",
            [](CDC& dc, const CRect& at) {
                // The points visit every second tip of the star, so the edges cross, and Polygon
                // joins the last to the first. The middle shows which fill mode is in force.
                const CPoint star[] = { { at.left + 50, at.top }, { at.left + 78, at.bottom - 1 }, { at.left + 4, at.top + 26 }, { at.right - 4, at.top + 26 }, { at.left + 22, at.bottom - 1 } };
                dc.Polygon(star, 5);
            } },
        { "贝塞尔曲线",
            [](CDC& dc, const CRect& at) {
                // Start, two control points, end. The control points lie 40 outside the field, but
                // the curve only bends towards them: halfway along it is about 30 below the top.
                const CPoint curve[] = { { at.left, at.bottom - 1 }, { at.left + 30, at.top - 40 }, { at.left + 70, at.bottom + 40 }, { at.right - 1, at.top } };
                dc.PolyBezier(curve, 4);
            } },
        { "路径",
            [](CDC& dc, const CRect& at) {
                // Between BeginPath and EndPath the ellipses are recorded, not drawn. Both then
                // count as one figure, so the inner one can act as a hole, which two separate
                // calls would not show.
                dc.BeginPath();
                dc.Ellipse(at);
                dc.Ellipse({ at.left + 24, at.top + 16, at.right - 24, at.bottom - 16 });
                dc.EndPath();
                dc.StrokeAndFillPath();
            } },
        { "粗边", [](CDC& dc, const CRect& at) {
             // Half of a stroke 4 wide falls outside the outline, so the ellipse is drawn 4
             // further in to stay within its field.
             const CPen pen(PS_SOLID, 4, GetTheme().accent);
             dc.SelectObject(&pen);
             dc.Ellipse({ at.left + 4, at.top + 4, at.right - 4, at.bottom - 4 });
         } },
        { "立体边框", [](CDC& dc, const CRect& at) { dc.Draw3dRect(at, GetTheme().accent, GetTheme().line); } },
        { "焦点框", [](CDC& dc, const CRect& at) { dc.DrawFocusRect(at); } },
        { "反色", [](CDC& dc, const CRect& at) {
             // The text has to come first, because inverting changes the pixels already there.
             // Just the upper 30 rows of the field are flipped.
             dc.TextOut(at.left + 8, at.top + 8, "上证指数");
             dc.InvertRect({ at.left, at.top, at.right, at.top + 30 });
         } },
    };
    // Selected before the cases run, so each SaveDC records this pair and each RestoreDC returns
    // to it.
    const CPen pen(PS_SOLID, 1, GetTheme().accent);
    const CBrush brush(GetTheme().chosen);
    dc.SelectObject(&pen);
    dc.SelectObject(&brush);
    // Twelve cases in four columns give three rows. The last field ends at x 464 and y 280, inside
    // the 484 by 300 set for this page in the table.
    ShowCases(dc, cases, 4, { 100, 60 });
}

void DrawFonts(CDC& dc, const CRect&)
{
    const struct
    {
        const char* face;
        int height, weight;
    } fonts[] = { { "宋体", 12, 400 }, { "宋体", 13, 400 }, { "宋体", 14, 400 }, { "宋体", 14, 700 }, { "宋体", 16, 400 },
        { "宋体", 20, 700 }, { "楷体_GB2312", 18, 400 }, { "Arial", 14, 400 }, { "Arial", 14, 700 }, { "Arial", 20, 700 },
        { "Tahoma", 14, 400 }, { "Tahoma", 16, 700 } };
    int y = 14;
    for (const auto& one : fonts) {
        CFont font;
        font.CreateFont(one.height, one.weight, one.face);
        dc.SetTextColor(GetTheme().dimText);
        // Written before the sample font is selected, so the name stays in the ordinary font. The
        // offset centres it on the sample: for height 20 it moves down by 4.
        dc.TextOut(16, y + (one.height - 12) / 2, text::Format("%s %d%s", one.face, one.height, one.weight == 700 ? " 粗" : ""));
        dc.SelectObject(&font);
        dc.SetTextColor(GetTheme().text);
        dc.TextOut(150, y, "中国平安 601318  48.65  +1.27%  成交额 35.2亿");
        dc.SelectObject(static_cast<const CFont*>(nullptr));
        // The step grows with the font. The twelve heights add up to 185, so y ends at 14 + 185 +
        // 120 = 319, and the page is 330 high.
        y += one.height + 10;
    }
}

void DrawTexts(CDC& dc, const CRect&)
{
    // DT_VCENTER and DT_BOTTOM take effect only together with DT_SINGLELINE, hence the pairs. In
    // the shortcut sample a single & underlines the next letter and && gives a plain ampersand.
    static const struct
    {
        const char* label;
        const char* text;
        std::uint32_t flags;
    } cases[] = {
        { "左上", "沪深300", DT_LEFT }, { "正中", "沪深300", DT_CENTER | DT_VCENTER | DT_SINGLELINE }, { "右下", "沪深300", DT_RIGHT | DT_BOTTOM | DT_SINGLELINE },
        { "自动换行", "提示:该品种最近一年的分红方案已经公布,请注意除权除息日。", DT_WORDBREAK },
        { "换行,居中", "The quick brown fox jumps over the lazy dog.", DT_WORDBREAK | DT_CENTER },
        { "省略号", "中国石油天然气股份有限公司公告", DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS },
        { "路径省略", "D:\\行情数据\\誠信證券\\上海日线\\sh600000.day", DT_SINGLELINE | DT_VCENTER | DT_PATH_ELLIPSIS },
        { "快捷键", "文件(&F)  A&&B", DT_SINGLELINE | DT_VCENTER }, { "制表符", "名\t值\n开\t12.5", DT_EXPANDTABS },
    };
    int place = 0;
    for (const auto& one : cases) {
        const CRect field = Field(dc, place % 3, place / 3, { 170, 54 }, one.label);
        // The filled ground shows the edges of the field, against which alignment, wrapping and
        // shortening can be judged.
        dc.FillSolidRect(field, GetTheme().hover);
        dc.DrawText(one.text, field, one.flags);
        ++place;
    }
}

void DrawCopies(CDC& dc, const CRect&)
{
    CBitmap bitmap;
    CDC source;
    source.CreateCompatibleDC(&dc);
    // Made to match the target, not the new memory context: that one starts with a monochrome
    // bitmap, and a match to it would lose the colours.
    bitmap.CreateCompatibleBitmap(&dc, 60, 60);
    source.SelectObject(&bitmap);
    source.GradientFill({ 0, 0, 60, 60 }, RGB(0xF0, 0x47, 0x4F), RGB(0x4C, 0x9D, 0xF0), true);
    const CBrush white(RGB(255, 255, 255));
    source.SelectObject(&white);
    source.Ellipse({ 10, 10, 50, 50 });
    source.TextOut(16, 24, "买12");

    const struct
    {
        const char* label;
        std::uint32_t operation;
    } cases[] = { { "SRCCOPY", SRCCOPY }, { "SRCAND", SRCAND }, { "SRCPAINT", SRCPAINT }, { "SRCINVERT", SRCINVERT },
        { "NOTSRCCOPY", NOTSRCCOPY }, { "DSTINVERT", DSTINVERT } };
    int place = 0;
    for (const auto& one : cases) {
        const CRect field = Field(dc, place++, 0, { 70, 60 }, one.label);
        // Operations that mix source and target need something underneath. The copy is 60 wide in
        // a field of 70, so a strip of the untouched gradient stays visible beside it.
        dc.GradientFill(field, RGB(20, 30, 40), RGB(200, 210, 220), false);
        dc.BitBlt(field.left, field.top, 60, 60, &source, 0, 0, one.operation);
    }
    const struct
    {
        const char* label;
        CSize size;
        int mode;
    } stretched[] = { { "拉伸", { 70, 30 }, COLORONCOLOR }, { "平滑缩小", { 30, 30 }, HALFTONE }, { "镜像", { -60, 60 }, COLORONCOLOR } };
    place = 0;
    for (const auto& one : stretched) {
        const CRect field = Field(dc, place++, 1, { 70, 60 }, one.label);
        dc.SetStretchBltMode(one.mode);
        // A negative width mirrors the picture: it starts at the right edge, field.left + 60, and
        // runs 60 to the left, so it covers the same place as an unmirrored copy.
        dc.StretchBlt(one.size.cx < 0 ? field.left + 60 : field.left, field.top, one.size.cx, one.size.cy, &source, 0, 0, 60, 60, SRCCOPY);
    }
    const CRect field = Field(dc, place++, 1, { 70, 60 }, "透明色");
    // Pixels in the brush's white are left out, so the disc drops away and the page shows through.
    dc.TransparentBlt(field.left, field.top, 60, 60, &source, 0, 0, 60, 60, white.m_color);
    // Locals are destroyed in reverse order, the brush before the context. Deleting the context
    // here ends its hold on brush and bitmap while both still exist.
    source.DeleteDC();
}

void DrawColours(CDC& dc, const CRect&)
{
    CRect field = Field(dc, 0, 0, { 150, 60 }, "渐变,横");
    dc.GradientFill(field, GetTheme().accent, GetTheme().window, false);
    field = Field(dc, 1, 0, { 150, 60 }, "渐变,竖");
    dc.GradientFill(field, GetTheme().accent, GetTheme().window, true);
    field = Field(dc, 2, 0, { 150, 60 }, "半透明");
    dc.DrawText("成交量 12.5万手", field, DT_SINGLELINE | DT_VCENTER);
    // Drawn over the left half, after the text, so that tinted and plain text stand side by side.
    dc.FillTranslucent({ field.left, field.top, field.left + 75, field.bottom }, GetTheme().accent, 40);

    field = Field(dc, 0, 1, { 150, 60 }, "剪裁区域");
    CRgn ring, hole;
    ring.CreateEllipticRgn(field.left, field.top, field.right, field.bottom);
    hole.CreateEllipticRgn(field.left + 40, field.top + 15, field.right - 40, field.bottom - 15);
    // Takes the inner ellipse out of the outer one. The stripes below run across the whole field,
    // and the clip region leaves just the ring of them.
    ring.CombineRgn(&ring, &hole, CRgn::RGN_DIFF);
    dc.SelectClipRgn(&ring);
    for (int x = field.left; x < field.right; x += 4)
        dc.FillSolidRect(x, field.top, 2, field.Height(), GetTheme().accent);
    // Without this the remaining fields would be clipped to the ring as well.
    dc.SelectClipRgn(nullptr);

    field = Field(dc, 1, 1, { 150, 60 }, "异或两次还原");
    // On a ground of exactly the window colour, XOR with this value gives the accent colour, and a
    // second XOR gives the window colour back.
    const CPen pen(PS_SOLID, 1, GetTheme().window ^ GetTheme().accent);
    const CPen* before = dc.SelectObject(&pen);
    dc.SetROP2(R2_XORPEN);
    // The line is drawn three times and stays, the ellipse twice and vanishes.
    for (int times = 0; times < 3; ++times) {
        dc.Line(field.left, field.CenterPoint().y, field.right, field.CenterPoint().y);
        if (times < 2)
            dc.Ellipse(field);
    }
    dc.SetROP2(R2_COPYPEN);
    dc.SelectObject(before);

    field = Field(dc, 2, 1, { 150, 60 }, "斜排文字");
    LOGFONT slanting;
    // In tenths of a degree, counter-clockwise: 300 is 30 degrees. The texts climb to the right,
    // so they start near the bottom of the field.
    slanting.lfEscapement = 300;
    CFont font;
    font.CreateFontIndirect(slanting);
    dc.SelectObject(&font);
    for (int i = 0; i < 4; ++i)
        dc.TextOut(field.left + i * 34, field.bottom - 12, "净资产收益率");
    dc.SelectObject(static_cast<const CFont*>(nullptr));
}

// A chart in small: frames, grid, bars, curves, cross-hair.
void DrawChart(CDC& dc, const CRect& page)
{
    // The margins hold the title above and the price labels on the right.
    const CRect area(page.left + 12, page.top + 34, page.right - 62, page.bottom - 26);
    const bool isDark = GetTheme().isDark;
    const COLORREF rise = isDark ? RGB(0xF0, 0x47, 0x4F) : RGB(0xD0, 0x20, 0x2A),
                   fall = isDark ? RGB(0x28, 0xB8, 0xC8) : RGB(0x0B, 0x7F, 0x8F);
    dc.TextOut(area.left, page.top + 12, "600000 某某银行  日线  前复权");
    for (int i = 0; i <= 5; ++i) {
        // Multiplied before dividing, so rounding does not add up from line to line. The labels
        // run from 13.00 down to 11.00 and are a fixed scale, not taken from the bars.
        const int y = area.top + i * area.Height() / 5;
        dc.DottedLine({ area.left, y }, { area.right, y }, 4, GetTheme().strongLine);
        dc.SetTextColor(GetTheme().dimText);
        dc.DrawText(text::Format("%.2f", 13.0 - i * 0.4), { area.right + 6, y - 6, page.right - 8, y + 6 }, DT_RIGHT | DT_SINGLELINE);
    }
    std::vector<CPointF> average;
    double price = 0.5, mean = 0.5;
    std::uint32_t chance = 7;
    for (int x = area.left + 6; x < area.right - 8; x += 8) {
        // The product wraps round at 32 bits, as unsigned arithmetic allows. The upper 24 bits
        // give a value from -0.5 up to, but not including, 0.5. Captured by reference, the number
        // carries on from bar to bar.
        const auto next = [&chance] {
            chance = chance * 1664525 + 1013904223;
            return (chance >> 8) / double(1 << 24) - 0.5;
        };
        const double open = price;
        // Prices are shares of the chart's height. The limits leave room for the thin lines above
        // and below a bar.
        price = std::clamp(price + next() * 0.12 + std::sin(x / 70.0) * 0.02, 0.08, 0.92);
        // A running mean that moves a fifth of the way to each new price: from 0.50 with a price
        // of 0.60 it goes to 0.52.
        mean += (price - mean) * 0.2;
        const auto at = [&](double value) { return area.bottom - static_cast<int>(value * area.Height()); };
        const COLORREF color = price >= open ? rise : fall;
        // When open and close fall on the same pixel, the body still gets a height of 1.
        const int top = at(std::max(open, price)), bottom = std::max(top + 1, at(std::min(open, price)));
        dc.FillSolidRect(x + 2, top - 5, 1, 5, color);
        dc.FillSolidRect(x + 2, bottom, 1, 6, color);
        const CBrush brush(color);
        if (price >= open)
            dc.FrameRect({ x, top, x + 5, bottom + 1 }, &brush);
        else
            dc.FillRect({ x, top, x + 5, bottom }, &brush);
        // Kept as fractions, unlike the bars, so the curve does not move in whole-pixel steps. It
        // is drawn after the loop and lies over the bars.
        average.push_back({ x + 2.0f, static_cast<float>(area.bottom - mean * area.Height()) });
    }
    const CPen curve(PS_SOLID, 1, isDark ? RGB(0xF0, 0xC3, 0x3C) : RGB(0x9A, 0x6A, 0x00)), cross(PS_SOLID, 1, GetTheme().dimText);
    dc.SelectObject(&curve);
    dc.Curve(average);
    dc.SelectObject(&cross);
    dc.Line(area.left, area.top + 70, area.right, area.top + 70);
    dc.Line(area.left + 290, area.top, area.left + 290, area.bottom);
    dc.SelectObject(static_cast<const CPen*>(nullptr));
    const CBrush frame(GetTheme().strongLine);
    // The right and bottom edges of a rectangle are exclusive, so 1 is added to put the frame on
    // the pixels at area.right and area.bottom.
    dc.FrameRect({ area.left, area.top, area.right + 1, area.bottom + 1 }, &frame);
}

// The sizes have to hold what the functions lay out. On the text page the third column ends at 558
// of 576 and the third row at 262 of 286, so a further row needs a greater height here.
const GalleryPage pages[] = {
    { Group, "画笔", { 600, 270 }, DrawPens },
    { Group, "图形", { 484, 300 }, DrawFigures },
    { Group, "字体", { 640, 330 }, DrawFonts },
    { Group, "文字排列", { 576, 286 }, DrawTexts },
    { Group, "位图", { 550, 210 }, DrawCopies },
    { Group, "颜色与剪裁", { 520, 206 }, DrawColours },
    { Group, "图表", { 760, 360 }, DrawChart },
};

} // namespace
