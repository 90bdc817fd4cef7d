// The distribution of costs as it is drawn.

#include "data/panels/chips/CbUnit.h"

#include "data/store/settings/UserSettings.h"
#include "platform/base/Text.h"
#include "platform/ui/Art.h"

#include <cmath>

namespace
{

constexpr int firstButtonIcon = 9270;
// PaintSheet adds the button's number to firstButtonIcon, so the order must follow CCbUnit::Mode.
const Icons icons {
    { firstButtonIcon, "M3 3h5M3 5h9M3 7h7; gold M3 9h10M3 11h6M3 13h3" },
    { firstButtonIcon + 1, "rise fill M3 2l10 6l-10 6z; gold fill M3 5l5 3l-5 3z" },
    { firstButtonIcon + 2, "accent fill M3 2l10 6l-10 6z; fill M3 5l5 3l-5 3z" },
    { firstButtonIcon + CCbUnit::SettingsButton, "M2 4h11M2 8h11M2 12h11; accent M5 2v4M10 6v4M7 10v4" },
};

constexpr COLORREF beforeColors[] = { RGB(255, 0, 0), RGB(255, 128, 128), RGB(255, 0, 128), RGB(255, 128, 0), RGB(255, 255, 128),
    RGB(255, 255, 0) };
constexpr COLORREF withinColors[] = { RGB(0, 0, 128), RGB(0, 40, 160), RGB(80, 80, 255), RGB(120, 120, 255), RGB(160, 160, 255),
    RGB(120, 80, 255) };
constexpr int lossColor = SchemeOutput1, profitColor = SchemeOutput1 + 1;
constexpr int lineStep = 17, textLeft = 4;
constexpr double tiny = 0.0001;

// Place is the window's position in its list and must stay below six, the length of both tables.
// The dialog's limit on the number of windows has to agree with that.
COLORREF GetWindowColor(size_t place) { return (g_settings.chipDays == CCbUnit::BeforeDays ? beforeColors : withinColors)[place]; }

COLORREF GetTextColorOn(COLORREF ground)
{
    constexpr int brightestForWhite = 120;
    // Green weighs most and blue least. RGB(255, 0, 0) gives 76 and gets white text, RGB(255, 128,
    // 0) gives 153 and gets black.
    const int brightness = (3 * GetRValue(ground) + 6 * GetGValue(ground) + GetBValue(ground)) / 10;
    return brightness > brightestForWhite ? RGB(0, 0, 0) : RGB(255, 255, 255);
}

} // namespace

std::span<const CChipDistribution::Window> CCbUnit::ShownWindows() const
{
    if (g_settings.chipDays == ByProfit)
        return {};
    return g_settings.chipDays == BeforeDays ? m_chips.Before() : m_chips.Within();
}

double CCbUnit::GetPriceAt(int y) const
{
    // 0 at lowY and 1 at highY, whichever of them is higher on the screen. Halfway between 10 and
    // 40 the price is 20 on a logarithmic axis and 25 on a linear one.
    const double part = static_cast<double>(m_feed.lowY - y) / (m_feed.lowY - m_feed.highY);
    return m_feed.isLogarithmic ? m_feed.low * std::pow(m_feed.high / m_feed.low, part) : std::lerp(m_feed.low, m_feed.high, part);
}

std::vector<CCbUnit::Row> CCbUnit::GetRows() const
{
    std::vector<Row> rows;
    for (int y = std::max(m_feed.lowY, m_feed.highY); y > std::min(m_feed.lowY, m_feed.highY); --y) {
        const int bucket = m_chips.BucketOf(GetPriceAt(y));
        // Pixels whose price lies outside the buckets give no row, and a bucket keeps the first
        // pixel met. If y 300, 299 and 298 fall in buckets 5, 5 and 6, the rows are at 300 and
        // 298.
        if (bucket >= 0 && bucket < std::ssize(m_chips.All()) && (rows.empty() || rows.back().bucket != static_cast<size_t>(bucket)))
            rows.push_back({ y, static_cast<size_t>(bucket) });
    }
    return rows;
}

void CCbUnit::PaintGround(CDC& dc)
{
    if (!IsShown() || !HasRoomForCosts())
        return;
    const std::vector<Row> rows = GetRows();
    double largest = 0;
    for (const Row& row : rows)
        largest = std::max(largest, m_chips.All()[row.bucket]);
    // Also keeps lengthOf from dividing by zero.
    if (largest < tiny)
        return;
    // The longest row in sight spans the width less 2 pixels. The windows use the same scale, so
    // their lengths can be compared with the whole.
    const auto lengthOf = [&](double value) { return static_cast<int>(value * (LocalRect.Width() - 2) / largest); };

    const int closeBucket = m_chips.BucketOf(m_chips.Bars()[static_cast<size_t>(m_feed.bar)].close);
    for (size_t i = 0; i < rows.size(); ++i) {
        const Row& row = rows[i];
        // Rows at y 300 and 298 give a height of 2, so the bar covers 299 and 300 and leaves no
        // gap. The last row has no successor and takes one pixel.
        const int height = i + 1 < rows.size() ? row.y - rows[i + 1].y : 1;
        // Buckets up to that of the close are in profit. The other modes use lossColor throughout,
        // since there the colours tell the windows apart.
        const bool isProfit = g_settings.chipDays == ByProfit && static_cast<int>(row.bucket) <= closeBucket;
        dc.FillSolidRect(0, row.y - height + 1, lengthOf(m_chips.All()[row.bucket]), height, g_scheme[isProfit ? profitColor : lossColor]);
    }
    if (g_settings.chipDays == ByProfit && m_hasCursor)
        dc.FillSolidRect(0, m_feed.cursorY, LocalRect.Width(), 1, g_scheme[SchemeLevel]);

    // Each window is a filled outline through the ends of its rows.
    for (size_t place = 0; const CChipDistribution::Window& window : ShownWindows()) {
        // The place advances for a window without buckets too, so that the colours match those of
        // the legend.
        const CBrush brush(GetWindowColor(place++));
        for (size_t i = 0; i + 1 < rows.size() && !window.buckets.empty(); ++i) {
            const int from = lengthOf(window.buckets[rows[i].bucket]), to = lengthOf(window.buckets[rows[i + 1].bucket]);
            const int height = rows[i].y - rows[i + 1].y;
            for (int step = 0; step < height; ++step) {
                const int y = rows[i].y - step;
                // From 10 to 20 over 5 pixels the lengths are 10, 12, 14, 16 and 18, and the next
                // pair of rows starts at 20. Where the length is 0 no outline is drawn either.
                if (const int length = from + (to - from) * step / height; length > 0) {
                    dc.FillRect({ 0, y, length, y + 1 }, &brush);
                    dc.FillSolidRect(length, y, 1, 1, g_scheme[lossColor]);
                }
            }
        }
    }
}

void CCbUnit::PaintSheet(CTextSheet& sheet)
{
    sheet.Put(textLeft, 2, g_scheme[SchemeTitle], text::Field(Code->code), AxisFont, GetButtonRect(ByProfit).left);
    for (int button = ByProfit; button <= SettingsButton; ++button) {
        CRect rect = GetButtonRect(button);
        sheet.Icon(rect.left, rect.top, firstButtonIcon + button, g_scheme[SchemeText]);
        if (button != g_settings.chipDays)
            continue;
        // The larger rectangle goes first, so that one pixel of it is left as a frame around the
        // highlight.
        sheet.Fill({ rect.left - 1, rect.top - 1, rect.right + 1, rect.bottom + 1 }, g_scheme[SchemeGridSelection]);
        sheet.Fill(rect, g_scheme[SchemeHighlight]);
    }
    if (!IsShown())
        return;
    if (HasRoomForCosts())
        PaintLegend(sheet, LocalRect.bottom - FiguresHeight - 2);
    // In a unit 90 high the figures would start at -12, so they start at 22 below the buttons, and
    // those that do not fit are left out.
    PaintFigures(sheet, std::max(LocalRect.bottom - FiguresHeight, ButtonsHeight));
}

void CCbUnit::PaintLegend(CTextSheet& sheet, int bottom) const
{
    constexpr int boxWidth = 126, indent = 6;
    const int right = LocalRect.right - textLeft;
    const char* const side = g_settings.chipDays == BeforeDays ? "前" : "内";
    const char* const bars = m_feed.period == PeriodDay ? "日" : "根";
    for (size_t place = 0; const CChipDistribution::Window& window : ShownWindows()) {
        // The boxes stack upwards from the figures, the first window lowest. They end before one
        // would reach into the buttons: with bottom at 38 the next would start at 21, above 22.
        if (bottom - lineStep < ButtonsHeight)
            return;
        const COLORREF color = GetWindowColor(place++);
        const std::string share = window.buckets.empty() ? "--" : text::Format("%.1f%%", window.share * 100);
        const CRect box(right - boxWidth, bottom - lineStep, right, bottom);
        sheet.Fill(box, color);
        sheet.Put(box.left + indent, box.top + 1, GetTextColorOn(color),
            text::Format("%d%s%s成本%s", window.days, bars, side, share.c_str()), AxisFont, right);
        bottom = box.top;
    }
}

void CCbUnit::PaintFigures(CTextSheet& sheet, int top) const
{
    constexpr int gap = 10, barHeight = 16;
    const int right = LocalRect.right - 2;
    // Each call moves top down one step, so the order of the calls is the order on the screen. An
    // empty rectangle means that the line had no room.
    const auto line = [&](const std::string& shown) {
        if (top + lineStep > LocalRect.bottom)
            return CRect(); // a pane that is too low shows only the first lines
        const CRect rect = sheet.Put(textLeft, top, g_scheme[SchemeText], shown, AxisFont, right);
        top += lineStep;
        return rect;
    };
    const double close = m_chips.Bars()[static_cast<size_t>(m_feed.bar)].close;
    const bool isOnClose = m_feed.cursorY == m_feed.closeY; // a pixel can span several prices
    // On the pixel of the close the exact close is used, so that this line agrees with the profit
    // bar above it. The close also stands in when there is no cursor or its value is not positive.
    const double pointed = m_hasCursor && !isOnClose && m_feed.cursorValue > 0 ? m_feed.cursorValue : close;
    const double average = m_chips.AverageCost();

    line("成本分布,日期: " + FormatDateSep(m_date, '/'));
    if (const CRect label = line("获利比例:"); !label.IsRectEmpty())
        PaintProfitBar(sheet, { label.right + gap, label.top - 1, right - 2, label.top - 1 + barHeight }, m_chips.ProfitRatio(close));
    line(text::Format("%.2f处获利盘:%.2f%%", pointed, m_chips.ProfitRatio(pointed) * 100));
    line(average > 0 ? text::Format("平均成本:  %.2f元", average) : "平均成本:  --");
    for (const int percent : { 90, 70 }) {
        const CChipDistribution::Band band = m_chips.GetBand(percent / 100.0);
        // A band up to 999.50 shows two decimals at both ends, one up to 1234.50 shows none.
        const int decimals = band.to < 1000 ? 2 : 0; // there is no room for more
        line(text::Format("%d%%成本%.*f-%.*f集中%.1f%%", percent, decimals, band.from, decimals, band.to, band.concentration));
    }
}

// Its figure stands in the middle of the larger part, so that it has one ground.
void CCbUnit::PaintProfitBar(CTextSheet& sheet, const CRect& box, double ratio) const
{
    CRect inside = box;
    inside.DeflateRect(1, 1);
    CRect filled = inside, empty = inside;
    // With 100 pixels inside and a ratio of 0.3, 30 are filled and 70 stay empty, and the figure
    // goes into the empty part. The ratio has to lie between 0 and 1 for the border to stay inside
    // the box.
    filled.right = empty.left = inside.left + static_cast<int>(inside.Width() * ratio);
    // Filled first and over its full size: the two parts cover all but its outermost pixel, which
    // stays as the frame.
    sheet.Fill(box, g_scheme[lossColor]);
    sheet.Fill(empty, g_scheme[SchemeBackground]);
    sheet.Fill(filled, g_scheme[profitColor]);

    const bool isInFilled = filled.Width() > empty.Width();
    const CRect& part = isInFilled ? filled : empty;
    const std::string shown = text::Format("%3.1f%%", ratio * 100);
    const int x = part.left + (part.Width() - sheet.Measure(shown, AxisFont).cx) / 2;
    sheet.Put(x, inside.top, g_scheme[isInFilled ? SchemeBackground : SchemeText], shown, AxisFont);
}
