/*
 * The page works on its own copies of the schemes and fonts, and only OnApply writes them to the
 * global settings. Rows of the two lists are indexes into colorRoles and fontRoles, which tie each
 * label to a word of the scheme or to a font. The colour lines and the sample are drawn by the
 * page itself from the scheme chosen in the box, so a change of colour or scheme needs no more
 * than a repaint. Font texts are stored in their list and have to be written again by ShowFonts.
 */
#include "data/shell/settings/AppearancePage.h"

#include "data/formula/indicators/FormulaTree.h"
#include "data/frame/OptionPage.h"
#include "data/store/ShellServices.h"
#include "platform/base/Text.h"
#include "platform/ui/CommonDialogs.h"
#include "platform/ui/DC.h"
#include "platform/ui/PlainFont.h"
#include "platform/ui/Theme.h"

BEGIN_MESSAGE_MAP(CAppearancePage, CPropertyPage)
    ON_WM_DRAWITEM()
    ON_CBN_SELCHANGE(SchemeBox, ShowColors)
    ON_LBN_DBLCLK(ColorList, OnChangeColor)
    ON_COMMAND(ColorButton, OnChangeColor)
    ON_COMMAND(StandardColorsButton, OnStandardColors)
    ON_NOTIFY(NM_DBLCLK, FontList, OnFontOpened)
    ON_COMMAND(FontButton, OnChangeFont)
    ON_COMMAND(StandardFontsButton, OnStandardFonts)
END_MESSAGE_MAP()

namespace
{

// The place in the table is the row in the list, so rows can be moved freely; what a row changes
// depends on its word, an index into the colours of a scheme.
struct ColorRole
{
    const char* label;
    int word;
    int twin = word; // is set along with it
};
constexpr ColorRole colorRoles[] = {
    { "背景色", SchemeBackground },
    { "坐标轴,框", SchemeAxes },
    { "坐标文字颜色", SchemeAxisText },
    { "阳线及上涨字", SchemeRise },
    { "阴线", SchemeFallBar },
    { "平线", SchemeLevel },
    { "下跌字", SchemeFall },
    { "大标题", SchemeTitle },
    { "其它线", SchemeOtherLines },
    { "图形文字", SchemeText },
    { "高亮背景色", SchemeHighlight },
    { "画线工具默认颜色", SchemeDrawing },
    { "指标输出1颜色", SchemeOutput1 },
    { "指标输出2颜色", SchemeOutput1 + 1 },
    { "指标输出3颜色", SchemeOutput1 + 2 },
    { "指标输出4颜色", SchemeOutput1 + 3 },
    { "指标输出5颜色", SchemeOutput1 + 4 },
    { "指标输出6颜色", SchemeOutput1 + 5 },
    { "成交量颜色/资料文本颜色", SchemeVolume, SchemeGridVolume },
    { "行情表背景", SchemeGridBackground },
    { "行情表框线(与背景相同则隐去)", SchemeGridLines },
    { "行情表选中线", SchemeGridSelection },
    { "行情表栏目文字", SchemeGridHeader },
    { "行情表排序标记", SchemeSortMark },
    { "行情表上涨字", SchemeGridRise },
    { "行情表下跌字", SchemeGridFall },
    { "行情表平盘字", SchemeGridLevel },
    { "行情表代码和名称", SchemeGridName },
    { "行情表其它数值", SchemeGridValue },
    { "财经资讯文本", SchemeInfoText },
    { "财经资讯和功能树背景", SchemeInfoBackground, SchemeTreeBackground },
    { "功能树文字", SchemeTreeText },
};

struct FontRole
{
    const char* label;
    bool hasFixedLines; // they don't grow with the font
};
// The order must be that of UserSettings::fonts, as a row of the list indexes both.
constexpr FontRole fontRoles[] = {
    { "行情报价", false }, { "图形文字", true }, { "资讯文本", false }, { "盘口", true }, { "一般文字", true }, { "列表", true }, { "大字报价", false },
};
// This catches a different number of fonts, but not a different order.
static_assert(std::size(fontRoles) == std::extent_v<decltype(UserSettings::fonts)>);

// A few bars with their average line, over two lines of a quote grid.
void DrawSample(CDC& dc, const CRect& area, const ColorScheme& scheme)
{
    // The closes are percentages of the chart's height. With the shadows they reach from 30 - 7 =
    // 23 to 82 + 7 = 89, so no bar leaves the chart.
    constexpr int lineHeight = 18, air = 6, closes[] = { 30, 42, 38, 52, 64, 58, 46, 54, 70, 82, 74, 78 }, shadow = 7;
    // Two grid lines and a gap are kept free at the bottom: of a height of 150, the chart gets 150
    // - 36 - 6 = 108.
    const CRect chart(area.left, area.top, area.right, area.bottom - 2 * lineHeight - air);
    dc.FillSolidRect(area, scheme[SchemeGridBackground]);
    dc.FillSolidRect(chart, scheme[SchemeBackground]);
    dc.FillSolidRect(CRect(chart.left, chart.bottom - 1, chart.right, chart.bottom), scheme[SchemeAxes]);

    const int step = chart.Width() / static_cast<int>(std::size(closes));
    // Screen coordinates grow downwards, so 0 percent is the bottom edge and 100 the top.
    const auto yOf = [&chart](int percent) { return chart.bottom - chart.Height() * percent / 100; };
    const CPen averagePen(PS_SOLID, 1, scheme[SchemeOutput1 + 1]);
    const CPen* before = dc.SelectObject(&averagePen);
    dc.MoveTo(chart.left + step, yOf(closes[0]));
    // Each bar opens at the close before it, so the loop starts at 1 and twelve closes give eleven
    // bars. With a width of 240 the step is 20, and the bars stand at 20 to 220 from the left
    // edge.
    for (int i = 1, average = closes[0]; i < std::ssize(closes); ++i) {
        const int x = chart.left + i * step;
        const auto [low, high] = std::minmax(closes[i - 1], closes[i]);
        const COLORREF color = scheme[closes[i] == high ? SchemeRise : SchemeFallBar];
        dc.FillSolidRect(CRect(x, yOf(high + shadow), x + 1, yOf(low - shadow)), color);
        dc.FillSolidRect(CRect(x - step / 3, yOf(high), x + step / 3 + 1, yOf(low)), color);
        // The old average weighs twice as much as the new close, in whole numbers: 30, then (60 +
        // 42) / 3 = 34, then (68 + 38) / 3 = 35.
        average = (2 * average + closes[i]) / 3;
        dc.LineTo(x, yOf(average));
    }
    // The pen must be out of the device context before averagePen is destroyed at the end of the
    // function.
    dc.SelectObject(before);

    dc.SetBkMode(TRANSPARENT);
    const auto write = [&](int x, int y, int word, std::string_view words) {
        dc.SetTextColor(scheme[word]);
        dc.TextOut(area.left + air + x, y, words);
    };
    write(0, chart.top + air / 2, SchemeText, "日线");
    for (const auto& [y, word, price] :
        { std::tuple(chart.bottom + air, SchemeGridRise, "12.34"), std::tuple(chart.bottom + air + lineHeight, SchemeGridFall, "56.78") }) {
        write(0, y, SchemeGridName, "示例股份");
        write(area.Width() * 2 / 5, y, word, price);
        write(area.Width() * 2 / 3, y, SchemeGridVolume, "9012");
    }
}

const OptionPage page(10, [] { return std::make_unique<CAppearancePage>(); });

} // namespace

CAppearancePage::CAppearancePage() : CPropertyPage(IDD), m_fonts(std::begin(g_settings.fonts), std::end(g_settings.fonts)) {}

bool CAppearancePage::OnInitDialog()
{
    m_schemeBox.SubclassDlgItem(SchemeBox, this);
    m_schemeBox.AddString("深色");
    m_schemeBox.AddString("浅色");
    // The box must have one entry for each scheme, in the same order, because Chosen uses its
    // selection as an index. With four schemes, two own ones are added after the built-in names.
    for (int own = 1; m_schemeBox.GetCount() < std::ssize(m_schemes); ++own)
        m_schemeBox.AddString(text::Format("自定义%d", own));
    // Chosen has no valid index until something is selected, so this must come before anything is
    // drawn.
    m_schemeBox.SetCurSel(g_settings.colorScheme);

    constexpr int colorLineHeight = 20;
    m_colorList.SubclassDlgItem(ColorList, this);
    for (const ColorRole& role : colorRoles)
        m_colorList.AddString(role.label);
    m_colorList.SetItemHeight(0, colorLineHeight);
    m_colorList.SetCurSel(0);

    m_fontList.SubclassDlgItem(FontList, this);
    m_fontList.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    const int width = m_fontList.GetClientRect().Width();
    m_fontList.InsertColumn(0, "用于", LVCFMT_LEFT, width / 4);
    m_fontList.InsertColumn(1, "字体", LVCFMT_LEFT, width * 2 / 3);
    for (const FontRole& role : fontRoles)
        m_fontList.InsertItem(m_fontList.GetItemCount(), role.label);
    SelectRow(m_fontList, 0);
    // Sets texts in rows that exist, so the rows have to be inserted first.
    ShowFonts();
    return CPropertyPage::OnInitDialog();
}

// Copies rather than moves, so the page can be edited and applied again while the sheet stays
// open.
bool CAppearancePage::OnApply()
{
    g_schemes = m_schemes;
    g_settings.colorScheme = m_schemeBox.GetCurSel();
    std::ranges::copy(m_fonts, g_settings.fonts);
    return true;
}

// ---- Colours

void CAppearancePage::ShowColors()
{
    // Both controls come back through OnDrawItem, which reads the colours afresh from the chosen
    // scheme.
    m_colorList.Invalidate();
    GetDlgItem(Sample)->Invalidate();
}

void CAppearancePage::OnDrawItem(int id, DRAWITEMSTRUCT* item)
{
    // An empty list may ask for item -1 to show its focus; that has no row in colorRoles.
    if (id == Sample)
        DrawSample(*item->dc, item->rcItem, Chosen());
    else if (item->itemID >= 0)
        DrawColorLine(*item);
}

void CAppearancePage::DrawColorLine(const DRAWITEMSTRUCT& item)
{
    constexpr int air = 3, patchWidth = 28;
    const ColorRole& role = colorRoles[item.itemID];
    const Theme& theme = GetTheme();
    const bool isChosen = item.itemState & ODS_SELECTED;
    item.dc->FillSolidRect(item.rcItem, isChosen ? theme.chosen : theme.window);
    CRect patch(item.rcItem.left + air, item.rcItem.top + air, item.rcItem.left + air + patchWidth, item.rcItem.bottom - air);
    // The whole patch is filled with the line colour and then, one pixel smaller on each side,
    // with the scheme's colour. The rim keeps a colour visible that equals the background of the
    // list.
    item.dc->FillSolidRect(patch, theme.strongLine);
    patch.DeflateRect(1, 1);
    item.dc->FillSolidRect(patch, Chosen()[role.word]);

    CRect line = item.rcItem;
    line.left = patch.right + 2 * air;
    item.dc->SetBkMode(TRANSPARENT);
    item.dc->SetTextColor(isChosen ? theme.chosenText : theme.text);
    item.dc->DrawText(role.label, &line, DT_SINGLELINE | DT_VCENTER);
}

void CAppearancePage::OnChangeColor()
{
    // Without a selection GetCurSel gives -1, and the first row is taken.
    const ColorRole& role = colorRoles[std::max(m_colorList.GetCurSel(), 0)];
    CColorDialog dialog(Chosen()[role.word], 0, this);
    if (dialog.DoModal() != IDOK)
        return;
    // For a row without a twin both indexes are the same. For the volume row, SchemeGridVolume
    // takes the new colour too, whatever it had before.
    Chosen().words[role.word] = Chosen().words[role.twin] = dialog.GetColor();
    ShowColors();
}

void CAppearancePage::OnStandardColors()
{
    const int scheme = m_schemeBox.GetCurSel();
    // The user's own schemes have no built-in counterpart and go back to the first built-in one,
    // the dark scheme.
    Chosen() = BuiltInSchemes[scheme < BuiltInSchemeCount ? scheme : 0];
    ShowColors();
}

// ---- Fonts

void CAppearancePage::ShowFonts()
{
    constexpr int bold = 600;
    int row = 0;
    // A font height is negative when it means the character height without internal leading, so
    // the sign is dropped: -16 shows as 16. Rows are counted along with m_fonts.
    for (const FontSetting& font : m_fonts)
        m_fontList.SetItemText(
            row++, 1, text::Format("%s  %d%s", font.name.c_str(), std::abs(font.height), font.weight >= bold ? "  粗体" : ""));
}

void CAppearancePage::OnChangeFont()
{
    constexpr size_t longestName = 38;
    constexpr int fixedLineHeight = 18;
    const auto row = static_cast<size_t>(std::max(GetSelectedRow(m_fontList), 0));
    FontSetting& font = m_fonts[row];
    LOGFONT chosen { .lfHeight = font.height, .lfWeight = font.weight, .lfFaceName = font.name };
    // Roles whose lines don't grow pass their line height of 18 to the font dialog; the others
    // pass AnyFontHeight. On a refusal the font stays as it was.
    if (!ChoosePlainFont(chosen, this, fontRoles[row].hasFixedLines ? fixedLineHeight : AnyFontHeight))
        return;
    font = { std::string(text::Cut(chosen.lfFaceName, longestName)), chosen.lfHeight, chosen.lfWeight };
    ShowFonts();
}

void CAppearancePage::OnStandardFonts()
{
    // A newly made UserSettings holds the standard fonts, as many as m_fonts has.
    std::ranges::copy(UserSettings().fonts, m_fonts.begin());
    ShowFonts();
}
