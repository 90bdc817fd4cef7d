// The three tabs of the interval statistics.

#include "data/controls/GdiKit.h"
#include "data/pages/ExportResult.h"
#include "data/pages/PageServices.h"
#include "data/store/NumberText.h"
#include "data/store/ShellServices.h"
#include "data/store/table/Instruments.h"
#include "data/zst/ZstStatDlg.h"
#include "platform/base/Files.h"
#include "platform/base/Sheet.h"
#include "platform/base/Text.h"
#include "platform/ui/Menu.h"
#include "platform/ui/Theme.h"

#include <algorithm>
#include <ranges>
#include <utility>

namespace
{

constexpr char unknown[] = "--";
// Indexed by the direction of a big order, 0 to 2. The icons in the dialog's image list are in the
// same order, so the one number picks both.
constexpr const char* directionNames[] = { "主买", "主卖", "中性" };

// The order is shared by the columns table, the cells that FillBigOrders writes and the keys in
// SortKey. A new column has to go to the same place in each.
enum Column { DirectionColumn, PriceColumn, VolumeColumn, DateColumn, TimeColumn };
constexpr struct
{
    const char* title;
    int format;
    int width;
} columns[] = {
    { "方向", LVCFMT_LEFT, 80 }, { "成交价", LVCFMT_RIGHT, 100 }, { "成交量", LVCFMT_RIGHT, 100 }, { "日期", LVCFMT_CENTER, 90 }, { "时间", LVCFMT_CENTER, 90 },
};

// Blanks around the number are cut, so that it can be joined to other text, as BigText does.
std::string VolumeText(double volume) { return std::string(TrimBlank(FormatMoney(volume))); }
std::string CountText(int count) { return text::Format("%d个", count); }
std::string BigText(double volume, int count) { return VolumeText(volume) + "[" + CountText(count) + "]"; }

// The column must be one of the five. The -1 that stands for no sorting has to be kept out by the
// caller, since it would read outside the array.
int SortKey(const ZstBigOrder& order, int column)
{
    const int keys[] = { order.direction, order.price, order.volume, order.date, order.minute };
    return keys[column];
}

} // namespace

// Takes a price in whole units: with a unit of 0.01 and two decimals, 1234 is shown as 12.34. Zero
// or less stands for a price that is not known and gives the dashes.
std::string CZstStatDlg::PriceText(double whole) const { return whole > 0 ? FormatDecimals(ToPrice(whole), m_decimals) : unknown; }

// Switches the controls to the selected tab. On the tab of price levels both the figures and the
// list are hidden, which leaves the dialog's own surface free for OnPaint.
void CZstStatDlg::ShowTab()
{
    const int tab = m_tabs.GetCurSel();
    const auto show = [this](int id, bool isShown) { GetDlgItem(id)->ShowWindow(isShown ? SW_SHOW : SW_HIDE); };
    // Relies on the ids from MinutesEdit to BigSellEdit having no gaps. Their labels run in step
    // from 1900: VolumeEdit is 1870, so its label is 1900 + 1870 - 1862 = 1908.
    for (int edit = MinutesEdit; edit <= BigSellEdit; ++edit) {
        show(edit, tab == FiguresTab);
        show(LabelOf(edit), tab == FiguresTab);
    }
    show(BigOrderList, tab == BigOrdersTab);
    show(ExportHint, tab == BigOrdersTab);
    ShowStatistics();
    // Also wipes the painted chart when its tab is left, since ShowStatistics invalidates that
    // area only while the tab is selected.
    Invalidate();
}

void CZstStatDlg::ShowProgress()
{
    // An overdue request reads as a failure even while its reply may still come, and so does one
    // that was never sent. A complete interval shows neither text: it leaves the label blank or
    // says that there were no trades.
    const char* progress = m_isWaiting && !m_isOverdue ? "正在获取成交明细..." : "未能获取全部成交明细!";
    SetDlgItemText(ProgressLabel, !m_isComplete ? progress : m_stats.m_tradeCount == 0 ? "区间内没有成交" : "");
}

void CZstStatDlg::ShowStatistics()
{
    ShowProgress();
    // Called on each tab, not just the first, because ShowPie also hides the pie where it does not
    // belong.
    ShowPie();
    switch (m_tabs.GetCurSel()) {
    case FiguresTab: return ShowFigures();
    case BigOrdersTab: return FillBigOrders();
    // Nothing is drawn here; the paint message that follows leads to PaintPriceVolume.
    default: return InvalidateRect(&m_rcChart);
    }
}

// ---- Figures

void CZstStatDlg::ShowFigures()
{
    const ZstIntervalStats& all = m_stats;
    // Without a start price the rise and the swing show dashes, which also avoids dividing by
    // zero. An index has no buying and selling sides, so those figures and the average price show
    // dashes too.
    const bool hasPrices = all.m_startPrice > 0, hasSides = !IsIndexRecord(&m_code);
    const double rise = all.m_endPrice - all.m_startPrice;
    const auto percent = [](double part, double whole) { return FormatDecimals(part * 100 / whole, 2) + "%"; };
    constexpr double moneyUnit = 10000;
    // The divisor is at least 1, so no trades means no division by zero; the field then shows
    // dashes instead of the 0.
    const double mean = all.m_volume / std::max(all.m_tradeCount, 1);
    // Index volumes count money in units of 10000: a volume of 250 in 100 trades gives 2.5, shown
    // as 25000. For others the fraction is dropped, so 1000 in 3 trades gives 333.
    const std::string perTrade = CountsMoney() ? VolumeText(mean * moneyUnit) : std::to_string(static_cast<std::int64_t>(mean));
    const std::pair<int, std::string> texts[] = {
        { MinutesEdit, CountText(m_interval.CountMinutes()) },
        { StartPriceEdit, PriceText(all.m_startPrice) },
        { EndPriceEdit, PriceText(all.m_endPrice) },
        { HighEdit, PriceText(all.m_highPrice) },
        { LowEdit, PriceText(all.m_lowPrice) },
        { AverageEdit, PriceText(hasSides && all.m_volume > 0 ? all.m_amount / all.m_volume : 0) },
        { RiseEdit, hasPrices ? FormatDecimals(ToPrice(rise), m_decimals) + "(" + percent(rise, all.m_startPrice) + ")" : unknown },
        { SwingEdit, hasPrices ? percent(all.m_highPrice - all.m_lowPrice, all.m_lowPrice) : unknown },
        { VolumeEdit, VolumeText(CountsMoney() ? all.m_volume * moneyUnit : all.m_volume) },
        { TradesEdit, CountText(all.m_tradeCount) },
        { PerTradeEdit, all.m_tradeCount > 0 ? perTrade : unknown },
        { OuterEdit, hasSides ? VolumeText(all.m_outerVolume) : unknown },
        { InnerEdit, hasSides ? VolumeText(all.m_innerVolume) : unknown },
        { BigEdit, hasSides ? BigText(all.m_bigVolume, all.m_bigCount) : unknown },
        { BigBuyEdit, hasSides ? BigText(all.m_bigBuyVolume, all.m_bigBuyCount) : unknown },
        { BigSellEdit, hasSides ? BigText(all.m_bigSellVolume, all.m_bigSellCount) : unknown },
    };
    for (const auto& [edit, shown] : texts)
        SetDlgItemText(edit, shown);
}

void CZstStatDlg::ShowPie()
{
    constexpr int circle = 360;
    const ZstIntervalStats& all = m_stats;
    // The test for a volume above zero also guards the division by it below.
    const bool isShown = m_tabs.GetCurSel() == FiguresTab && !IsIndexRecord(&m_code) && all.m_volume > 0;
    m_pie->ShowWindow(isShown ? SW_SHOW : SW_HIDE);
    if (!isShown)
        return;
    // The five slices add up to the whole volume. With 1000 in all, 600 bought, 300 sold and big
    // trades of 200 and 100, they are 200, 400, 100, 200 and 100, the last being what belongs to
    // neither side.
    const struct { const char* name; double volume; COLORREF color; } slices[] = {
        { "主买大单", all.m_bigBuyVolume, RGB(200, 0, 0) },
        { "主买小单", all.m_outerVolume - all.m_bigBuyVolume, RGB(120, 0, 0) },
        { "主卖大单", all.m_bigSellVolume, RGB(0, 190, 0) },
        { "主卖小单", all.m_innerVolume - all.m_bigSellVolume, RGB(0, 110, 0) },
        { "不明成交", all.m_volume - all.m_outerVolume - all.m_innerVolume, RGB(0, 0, 0) },
    };
    // Each slice ends where the sum so far ends. Rounded one by one, the slices would leave a gap that looks like trades of unknown
    // side.
    m_pie->RemoveAll();
    double sum = 0;
    int begins = 0;
    for (const auto& slice : slices) {
        sum += slice.volume;
        // If the first three slices are 100 each of 700, they end at 51, 103 and 154 degrees and
        // so measure 51, 52 and 51. The last slice ends at 360, as the sum has then reached the
        // whole volume.
        const int ends = static_cast<int>(sum * circle / all.m_volume + 0.5), degrees = ends - begins;
        m_pie->AddSlice(slice.color, RGB(255, 255, 255), degrees, text::Format("%s:%2.0f%%", slice.name, degrees * 100.0 / circle));
        begins = ends;
    }
    m_pie->Invalidate();
}

// ---- Big trades

void CZstStatDlg::FillBigOrders()
{
    // Sorting works on a copy, because the export follows the order in m_stats whatever column is
    // chosen.
    std::vector<ZstBigOrder> orders = m_stats.m_bigOrders;
    if (m_sortColumn >= 0) {
        // Descending order comes from negated keys, not from a reversed list, so orders with equal
        // keys keep their original sequence in both directions.
        std::ranges::stable_sort(
            orders, {}, [this](const ZstBigOrder& order) { return SortKey(order, m_sortColumn) * (m_isAscending ? 1 : -1); });
    }
    m_list.SetRedraw(false);
    m_list.DeleteAllItems();
    // The columns are added on the first call only; after that the count is already five and the
    // loop does nothing.
    for (int i = m_list.GetColumnCount(); i < static_cast<int>(std::size(columns)); ++i)
        m_list.InsertColumn(i, columns[i].title, columns[i].format, columns[i].width);
    m_list.SetSortMark(m_sortColumn, m_isAscending);
    for (const ZstBigOrder& order : orders) {
        // The direction serves as the index of the name and of the icon. It fills the first
        // column, so the cells below begin with the price.
        const int row = m_list.InsertItem(m_list.GetItemCount(), directionNames[order.direction], order.direction);
        m_list.SetItemText(row, PriceColumn, PriceText(order.price));
        m_list.SetItemText(row, VolumeColumn, std::to_string(order.volume));
        m_list.SetItemText(row, DateColumn, FormatMonthDay(order.date));
        m_list.SetItemText(row, TimeColumn, MinuteToHHMM(order.minute));
    }
    m_list.SetRedraw(true);
}

void CZstStatDlg::OnColumnClick(NMHDR* notice, LRESULT*)
{
    const int column = reinterpret_cast<NMLISTVIEW*>(notice)->iSubItem;
    // A first click on a column sorts it ascending, a second one turns the order round, and a
    // click on another column starts ascending again. The exchange has to be evaluated first, as
    // it stores the new column and returns the old one.
    m_isAscending = std::exchange(m_sortColumn, column) != column || !m_isAscending;
    FillBigOrders();
}

void CZstStatDlg::OnListMenu(NMHDR*, LRESULT*)
{
    CMenu menu;
    menu.AppendMenu(MF_STRING, CommandExportBigOrders, "导出大单信息");
    CPoint at;
    GetCursorPos(&at);
    // The menu wants screen coordinates, which is what GetCursorPos gives. With this dialog as
    // owner, the chosen command reaches OnExportBigOrders through the message map.
    menu.TrackPopupMenu(TPM_RIGHTBUTTON, at.x, at.y, this);
}

// Builds the text of the export, with tabs between the fields and the orders in reverse of how
// m_stats holds them.
std::string CZstStatDlg::FormatBigOrders() const
{
    const std::string name(text::Field(m_code.name)), code(text::Field(m_code.code));
    std::string file = text::Format("                  %s (%s)\r\n\r\n", name.c_str(), code.c_str());
    file += text::Format("%8s\t%6s\t%8s\t%15s\t%8s\t\r\n", "日期", "时间", "价格", "数量", "方向");
    for (const ZstBigOrder& order : m_stats.m_bigOrders | std::views::reverse) {
        // The star takes m_decimals as the precision, so it must stand right before the price.
        // Minute 575 is split into 575 / 60 = 9 and 575 % 60 = 35.
        file += text::Format("%8s\t% 02d:%02d\t%-8.*f\t%15d\t%8s\r\n", FormatMonthDay(order.date).c_str(), order.minute / 60,
            order.minute % 60, m_decimals, ToPrice(order.price), order.volume, directionNames[order.direction]);
    }
    return file;
}

void CZstStatDlg::OnExportBigOrders()
{
    ExportChoice choice;
    if (!AskExport(this, text::Field(m_code.code), choice))
        return;
    if (choice.format == ExportChoice::Picture)
        ShowMessageBox(m_hWnd, "此数据不可导出为图象文件!", MB_OK | MB_ICONWARNING);
    else if (!WriteTable(choice.path, FormatBigOrders()))
        ShowMessageBox(m_hWnd, "文件创建错误!\n" + files::LastErrorText(), MB_OK | MB_ICONWARNING);
    else
        OfferToOpen(m_hWnd, choice.path);
}

// ---- Volumes by price

void CZstStatDlg::OnPaint()
{
    // Needed even when nothing is drawn: it marks the window as painted, and without it WM_PAINT
    // would keep coming.
    CPaintDC dc(this);
    // A paint message may arrive before the tab control is attached. Empty levels must not get
    // through, because PaintPriceVolume reads the last one and divides by their number.
    if (m_tabs.m_hWnd && m_tabs.GetCurSel() == LevelsTab && !m_stats.m_priceLevels.empty())
        PaintPriceVolume(&dc);
}

// The lowest price at the bottom; what was bought reaches left from a common line, what was sold right.
void CZstStatDlg::PaintPriceVolume(CDC* dc) const
{
    constexpr int labelMargin = 3, labelGap = 8, rightMargin = 10, edge = 4, thickest = 20;
    const Theme& theme = GetTheme();
    const auto& levels = m_stats.m_priceLevels;
    const CFont* before = g_GdiKit.SelectFont(dc, SmallFont);
    dc->FillSolidRect(m_rcChart, theme.isDark ? theme.window : RGB(240, 240, 240));
    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(theme.text);
    // The highest price is measured to set the width of the label column for all rows.
    const CSize label = dc->GetTextExtent(PriceText(levels.rbegin()->first));
    CRect plot = m_rcChart;
    // A label 40 wide moves the left edge of the plot in by 40 + 3 + 8 = 51.
    plot.DeflateRect(label.cx + labelMargin + labelGap, edge, rightMargin, edge);
    g_GdiKit.FrameRectWithPen(dc, plot, theme.isDark ? theme.line : RGB(200, 200, 200));
    plot.DeflateRect(1, 1, 0, 0);

    // The three maxima are found separately and may come from different prices.
    ZstIntervalStats::Level most;
    for (const auto& [price, level] : levels)
        most = { std::max(most.volume, level.volume), std::max(most.bought, level.bought), std::max(most.sold, level.sold) };
    const bool hasSides = most.bought + most.sold > 0;
    // The longest bar on the left and the longest on the right together fill the width. With 300
    // pixels, 400 bought and 200 sold at most, the scale is 0.5 and the common line lies 200
    // pixels from the left.
    const double scale = plot.Width() / (hasSides ? most.bought + most.sold : most.volume);
    const auto length = [scale](double volume) { return static_cast<int>(volume * scale); };
    const int middle = plot.left + length(most.bought);
    // Kept as a fraction, so that rounding does not add up over many rows.
    const double band = static_cast<double>(plot.Height()) / static_cast<double>(levels.size());
    // Ten levels in 400 pixels have bands of 40 and bars of 20, the limit. With 400 levels in 200
    // pixels the bars are held at 1 and overlap.
    const int thickness = std::clamp(static_cast<int>(band) - 1, 1, thickest);

    double centre = plot.bottom - band / 2;
    int free = m_rcChart.bottom; // labels end above it
    for (const auto& [price, level] : levels) {
        const int top = static_cast<int>(centre - thickness / 2.0), bottom = top + thickness;
        if (hasSides) {
            dc->GradientFill({ middle - length(level.bought), top, middle, bottom }, RGB(255, 40, 40), RGB(210, 0, 0), true);
            dc->GradientFill({ middle, top, middle + length(level.sold), bottom }, RGB(0, 255, 0), RGB(0, 180, 0), true);
        } else {
            dc->GradientFill({ plot.left, top, plot.left + length(level.volume), bottom }, RGB(0, 0, 255), RGB(0, 0, 180), true);
        }
        // A label is left out if it would run into the one below or over the top. With labels 12
        // high and bands of 5, every third price gets one.
        if (const int y = static_cast<int>(centre) - label.cy / 2; y + label.cy <= free && y >= m_rcChart.top) {
            dc->TextOut(m_rcChart.left + labelMargin, y, PriceText(price));
            free = y;
        }
        centre -= band;
    }
    g_GdiKit.RestoreFont(dc, before);
}
