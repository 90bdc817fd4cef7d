// The picture of the grid. Rows whose instruments have not moved are not drawn again.

#include "data/controls/CodeMark.h"
#include "data/controls/GdiKit.h"
#include "data/controls/HoverTipList.h"
#include "data/controls/PaintHelper.h"
#include "data/grids/GridIcons.h"
#include "data/grids/HqGrid.h"
#include "data/grids/HqGridUnit.h"
#include "data/controls/HelpTexts.h"
#include "data/formula/signals/SignalTable.h"
#include "data/grids/InfoMarkers.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/store/LinkRules.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/InstrumentValues.h"
#include "data/store/table/QuoteAge.h"
#include "data/store/table/SessionMinute.h"
#include "data/store/blocks/Marks.h"
#include "data/store/settings/UserSettings.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace
{

constexpr int iconSize = 14;
// Prices and amounts are floating-point numbers; differences below this count as none.
constexpr double tiny = 0.0001;

// The strength moves with the index and the volume ratio with the clock, also where the instrument stands still.
constexpr int driftingColumns[] = { StrengthColumn, VolumeRatioColumn };

template <typename Record>
bool IsSameRecord(const Record& a, const Record& b)
{
    // The raw bytes are compared, so this suits only plain records that hold their values
    // themselves. Differing padding bytes count as a change, which costs no more than drawing the
    // row once again.
    return std::memcmp(&a, &b, sizeof a) == 0;
}

int FadingAfter(float before, float now, int fading, int steps)
{
    // The sign of the count tells the direction and its size the steps still to go: a price going
    // from 10 to 11 gives +steps, back to 10 gives -steps. An unchanged or missing price leaves a
    // running count alone.
    if (!IsGiven(before) || !IsGiven(now) || std::fabs(now - before) <= tiny)
        return fading;
    return now > before ? steps : -steps;
}

} // namespace

// ---- Sizes

void CHqGrid::CalcMetrics()
{
    MeasureFont();
    // With glyphs 16 high, the header takes 44 pixels for two lines and 24 for one. The first row
    // begins below the statistics rows: 24 + 2 * 20 = 64 with two of them, each 20 high.
    // RepaintChanged doesn't measure again, so these values must still be those of the last full
    // painting.
    m_headerHeight = m_hasTwoLines ? 2 * m_glyphHeight + 12 : m_glyphHeight + 8;
    m_firstRowOffset = m_headerHeight + CountStatisticsRows() * m_rowHeight;
}

int CHqGrid::ColumnWidth(int column) const
{
    constexpr float codeWidth = 7;
    constexpr float longCodeWidth = 9;
    constexpr float longNameWidth = 16;
    // Widths are in characters and become pixels at the end: 7 with glyphs of 8 gives 56, plus
    // ColumnAir. A column number out of range gets the air alone. Codes and long names have a
    // least width here that the user's own setting can't go below.
    float width = column >= 0 && column < GridColumnCount ? GetGridColumnSettings().widths[static_cast<size_t>(column)] : 0;
    if (column == CodeColumn)
        width = std::max(width, IsDsMarket51To53(MarketNumber()) ? longCodeWidth : codeWidth);
    if (column == NameColumn && m_hasLongNames)
        width = std::max(width, longNameWidth);
    return static_cast<int>(width * static_cast<float>(m_glyphWidth)) + ColumnAir;
}

// Futures count contracts where shares have their earnings.
std::string CHqGrid::GetColumnTitle(int column, bool withGroups) const
{
    if (m_kind == FuturesKind && column == EarningsRatioColumn)
        return IsDsMarket50To53(MarketNumber()) ? "订货量" : "持仓量";
    return withGroups ? GetGridColumnTitle(column, true) : GetFlatColumnTitle(column);
}

// Scrolling ends where the last column has come into sight.
int CHqGrid::GetLastFirstColumn() const
{
    int width = 0;
    // The room is what the fixed columns leave free. Columns are taken from the last one backwards
    // as long as they fit: with 8 scrolling columns of 100 pixels and room for 300, the loop stops
    // at 5, and 5, 6 and 7 fill the page.
    int room = m_rect.Width() - GetColumnX(FixedColumns + m_firstColumn, width);
    int first = GetScrollColumnCount();
    while (first > 0 && (room -= ColumnWidth(GetColumnIdAt(FixedColumns + first - 1))) >= 0)
        --first;
    return std::min(first, CGridTable::GetLastFirstColumn());
}

void CHqGrid::SetRect(const CRect& rect)
{
    if (rect == m_rect)
        return;
    m_rect = rect;
    // RepaintChanged returns at once while this is empty, so no rows are drawn at the new place
    // before Paint has drawn the whole grid there.
    m_shown.clear(); // until it is painted there
    Redraw();
}

void CHqGrid::CalcSurroundings()
{
    struct
    {
        const char* code;
        int market;
    } constexpr indexes[] = { { "399001", Shenzhen }, { "999999", Shanghai } };
    // The change is a fraction, 0.01 for a rise from 3000 to 3030, and 0 if either price is
    // missing. It goes into m_around, which ReadRow hands on to each row, so this has to run
    // before rows are read.
    for (const auto& index : indexes) {
        QuoteRecord quote {};
        g_stockTable->GetQuoteByCode(&quote, index.code, index.market);
        m_around.indexChange[index.market] =
            IsGiven(quote.last) && IsGiven(quote.prevClose) ? (quote.last - quote.prevClose) / quote.prevClose : 0;
    }
}

// ---- Everything

void CHqGrid::Redraw()
{
    // Nothing is drawn here. The flag makes the next Paint ask for quotes if the page is in front,
    // and the layout is worked out at once so that calls before the painting find the right rows.
    m_wantsQuotes = true;
    CalcMetrics();
    CalcPage();
    m_host.OnGridChanged();
}

void CHqGrid::BeginStay()
{
    // Forgetting the shown rows does more than force a full drawing: each row's waiting time for
    // its first quotes starts anew, and running fades end.
    m_shown.clear();
    Redraw();
}

void CHqGrid::RefreshLayout() { m_host.Refresh(); }

void CHqGrid::Paint(CDC* dc)
{
    constexpr int least = 40;
    if (m_rect.Height() < least || m_rect.Width() < least)
        return;
    // The sizes come before the page, and both before anything is drawn, because every position
    // below rests on them. Positions count from the grid's own corner, not from the window's.
    CalcMetrics();
    CalcPage();
    const CTablePainting painting(*dc, m_rect);
    const CPriceColors colors(!IsLinkUp() && !g_state.isOffline);

    const int bottom = RowTop(m_position.GetShown());
    dc->FillSolidRect({ 0, bottom, m_rect.Width(), m_rect.Height() }, g_scheme[SchemeGridBackground]);
    CalcSurroundings();
    m_strip.Draw(dc, m_rect.Width(), m_around.signalDate);
    DrawHeader(dc);
    DrawStatRows(dc);
    if (m_rows.empty() || IsWithheld())
        DrawEmptyText(dc);
    // With false, every row is drawn whatever was there before, since the ground under it may have
    // been wiped. It also fills m_shown, against which RepaintChanged compares later.
    DrawRows(dc, false);
    if (m_wantsQuotes && m_host.IsInFront())
        SendQuoteRequests();
}

void CHqGrid::RepaintChanged()
{
    CWnd* window = m_host.GetWindow();
    // This draws straight into the window, outside its normal painting. That works only on top of
    // a full picture, so it gives up while the grid is hidden, has no size, or hasn't been painted
    // since m_shown was cleared.
    if (m_rect.IsRectEmpty() || !window || !window->IsWindowVisible() || m_shown.empty())
        return;
    CClientDC dc(window);
    const CTablePainting painting(dc, m_rect);
    const CPriceColors colors(!IsLinkUp() && !g_state.isOffline);
    // A fading step changes only the ground of price cells in the rows, so the statistics are left
    // alone.
    if (!m_isFadeStep)
        DrawStatRows(&dc);
    DrawRows(&dc, true);
}

void CHqGrid::FadeOn()
{
    // TakeShown reads this flag further down and takes one step off each count. It must be down
    // again afterwards, or repaints caused by new quotes would speed up the fading.
    m_isFadeStep = true;
    RepaintChanged();
    m_isFadeStep = false;
}

void CHqGrid::DrawEmptyText(CDC* dc)
{
    if (IsWithheld())
        return DrawHkOnlyNotice(dc, { 0, RowTop(0), m_rect.Width(), m_rect.Height() });
    const char* text = IsUserBlockCategory(m_category, m_block) ? "该用户板块没有设置品种" : "没有符合条件的品种";
    const int top = RowTop(0);
    g_GdiKit.DrawTextFormatted(dc, { 0, top, m_rect.Width(), top + 3 * m_rowHeight }, g_scheme[SchemeAxisText],
        DT_CENTER | DT_VCENTER | DT_SINGLELINE, "%s", text);
}

// An edition for Hong Kong shows no quotes of Shenzhen and Shanghai.
bool CHqGrid::IsWithheld() const { return g_state.isOnlyHongKong && m_category >= 0 && m_category <= CategoryGrowthBoard; }

// ---- Header

void CHqGrid::DrawHeader(CDC* dc)
{
    const Theme& theme = GetTheme();
    const CRect area = DrawHeaderGround(dc);
    if (m_rowNumberWidth > iconSize && !m_host.IsEmbedded())
        DrawGridIcon(dc, (m_rowNumberWidth - iconSize) / 2, area.top + (m_headerHeight - iconSize) / 2, GridCornerIcon, iconSize,
            theme.dimText); // a menu opens there
    // Emptied at each drawing, because the group captions and the end of the header put the icon
    // only where this is still empty. OnLButtonDown tests clicks against it, so it must match what
    // is on the screen.
    m_columnHelpRect = {};
    for (const ColumnPlace& place : m_places) {
        const std::string title = GetColumnTitle(place.column, m_hasTwoLines);
        // With two lines, a title may hold its group and its own name with GroupMark between them.
        // The name goes into the lower half and DrawGroupTitles writes the group above it; a title
        // without the mark takes the full height.
        const size_t mark = m_hasTwoLines ? text::Find(title, GroupMark) : std::string::npos;
        const TitleLook look { IsTextOnTheLeft(place.column), m_sort.IsOn() && place.column == m_sort.column, m_sort.descending };
        if (mark == std::string::npos)
            DrawTitle(dc, place, look, title, area.top, m_headerHeight);
        else
            DrawTitle(dc, place, look, std::string_view(title).substr(mark + GroupMark.size()), area.top + m_headerHeight / 2,
                m_headerHeight / 2);
    }
    if (m_hasTwoLines)
        DrawGroupTitles(dc);
    const int end = m_places.empty() ? 0 : m_places.back().x + m_places.back().width;
    // The icon follows the last column only if a group caption hasn't got it already and more than
    // 28 pixels are free there.
    if (m_columnHelpRect.IsRectEmpty() && end + 2 * iconSize < m_rect.Width() && CanShowColumnHelp(m_columnSet, m_kind))
        m_columnHelpRect = DrawHelpIcon(dc, end + 2 * iconSize, area.top + (m_headerHeight - iconSize) / 2);
}

// Neighbouring columns of one group have a common caption, with a thin line below it.
void CHqGrid::DrawGroupTitles(CDC* dc)
{
    const auto groupOf = [this](const ColumnPlace& place) {
        const std::string title = GetColumnTitle(place.column, m_hasTwoLines);
        const size_t mark = text::Find(title, GroupMark);
        return mark == std::string::npos ? std::string() : title.substr(0, mark);
    };
    // Each pass takes one run of neighbours: groups A A B A give three captions, the first across
    // two columns. The same group further on gets a caption of its own, and columns without a
    // group get none.
    for (size_t first = 0; first < m_places.size();) {
        const std::string group = groupOf(m_places[first]);
        size_t end = first + 1;
        while (end < m_places.size() && groupOf(m_places[end]) == group)
            ++end;
        if (!group.empty()) {
            const CRect area(
                m_places[first].x, m_stripHeight, m_places[end - 1].x + m_places[end - 1].width, m_stripHeight + m_headerHeight / 2);
            g_GdiKit.DrawTextFormatted(dc, area, g_scheme[SchemeGridHeader], DT_CENTER | DT_VCENTER | DT_SINGLELINE, "%s", group.c_str());
            dc->FillSolidRect({ area.left + CellMargin, area.bottom - 1, area.right - CellMargin, area.bottom }, GetTheme().line);
            // The first caption wider than 6 * 14 = 84 pixels gets the help icon; the rectangle it
            // leaves keeps the later ones and DrawHeader from drawing a second.
            if (m_columnSet != QuoteSet && m_columnHelpRect.IsRectEmpty() && area.Width() > 6 * iconSize
                && CanShowColumnHelp(m_columnSet, m_kind))
                m_columnHelpRect = DrawHelpIcon(dc, area.right - CellMargin, area.top + 2);
        }
        first = end;
    }
}

// ---- Rows

bool CHqGrid::ReadRow(int position, GridRow& row, GridRow& pair) const
{
    const size_t index = static_cast<size_t>(GetFirstRow() + position);
    // Positions count from the first row in sight, and false comes back past the end of the list,
    // where DrawRow then leaves the line empty.
    if (index >= m_rows.size() || !row.Read(m_rows[index], m_around))
        return false;
    const CodeRecord* related = GetAhMode() ? FindRelatedHkCodeRecord(row.code) : nullptr;
    // The row only points to the pair, which belongs to the caller. Both must live equally long,
    // and the pair must not be read anew while the row is in use.
    if (related && pair.Read(g_stockTable->GetGlobalIndex(related), m_around))
        row.pair = &pair;
    return true;
}

bool CHqGrid::ShownRow::IsSame(const ShownRow& other) const
{
    // Holds what the picture of a row depends on. The fields since and isTold are left out because
    // they act only through isFed. Anything new that a cell shows must be compared here too, or
    // its changes stay unseen until the next full drawing.
    return stock == other.stock && isCurrent == other.isCurrent && isMarked == other.isMarked && isFed == other.isFed
        && isPairFed == other.isPairFed && mark == other.mark && speed == other.speed && activity == other.activity
        && std::ranges::equal(drifting, other.drifting) && std::equal(fading, fading + 3, other.fading) && IsSameRecord(quote, other.quote)
        && IsSameRecord(extended, other.extended) && IsSameRecord(extra, other.extra) && IsSameRecord(orders, other.orders)
        && IsSameRecord(flow, other.flow) && IsSameRecord(days, other.days) && IsSameRecord(pairQuote, other.pairQuote);
}

const CHqGrid::ShownRow* CHqGrid::FindShown(int stock, int position) const
{
    // Usually the instrument still stands where it stood, so that place is tried first. The search
    // through the rest finds it after sorting or scrolling, and its fading and waiting time go on.
    if (position < std::ssize(m_shown) && m_shown[static_cast<size_t>(position)].stock == stock)
        return &m_shown[static_cast<size_t>(position)];
    const auto found = std::find_if(m_shown.begin(), m_shown.end(), [stock](const ShownRow& row) { return row.stock == stock; });
    return found == m_shown.end() ? nullptr : &*found;
}

CHqGrid::ShownRow CHqGrid::TakeShown(const GridRow& row, int position) const
{
    ShownRow shown;
    shown.isCurrent = GetFirstRow() + position == m_position.GetCurrent() && m_host.IsRowMeant();
    // A line without an instrument keeps only the cursor state and otherwise the starting values,
    // so two empty lines compare as the same and aren't drawn again.
    if (!row.code)
        return shown;
    shown.stock = row.stock;
    shown.isMarked = IsMarked(row.stock);
    const ShownRow* const before = FindShown(row.stock, position);
    const std::uint64_t now = GetTickCount();
    shown.since = before ? before->since : now;
    // Once told, a row stays told as long as it is in sight. Instruments that aren't trading now,
    // the user's own codes and offline use don't wait for new quotes at all.
    shown.isTold =
        (before && before->isTold) || IsQuoteNew(row.code) || g_state.isOffline || IsLocalCustomCode(row.code) || !IsTradedNow(row.code);
    // A row still waiting for its first quotes gets some time before it counts as not fed: one
    // first seen at tick 1000 keeps its state up to 1000 + QuickAnswer. A fast answer thus causes
    // no change of colours in between.
    shown.isFed = IsFed(row.stock) && (shown.isTold || now - shown.since <= QuickAnswer);
    // A row without a pair counts as fed here, so that its related columns don't take on the other
    // colours.
    shown.isPairFed = !row.pair || IsFed(row.pair->stock);
    shown.mark = row.code->mark;
    shown.speed = row.code->speed;
    shown.activity = row.code->activity;
    for (size_t i = 0; i < std::size(driftingColumns); ++i) {
        // Only columns now on the page are taken in; otherwise a row would be drawn again for a
        // figure that nobody sees.
        if (std::ranges::count(m_places, driftingColumns[i], &ColumnPlace::column))
            shown.drifting[i] = GetCellNumber(row, driftingColumns[i]);
    }
    shown.quote = row.quote;
    shown.extended = row.extended;
    if (row.extra)
        shown.extra = *row.extra;
    g_stockTable->GetFlowStats(row.code, &shown.orders, &shown.flow);
    if (row.days)
        shown.days = *row.days;
    if (row.pair)
        shown.pairQuote = row.pair->quote;
    // A row that wasn't shown before has no earlier price to compare with, so it appears without
    // fading.
    if (!before || !g_settings.blueNames)
        return shown;
    for (int i = 0; i < 3; ++i)
        shown.fading[i] = before->fading[i] - (m_isFadeStep ? std::clamp(before->fading[i], -1, 1) : 0);
    // Comes after the step, so a price that moves again starts at full strength.
    shown.fading[0] = FadingAfter(before->quote.last, row.quote.last, shown.fading[0], FadeSteps);
    // For domestic instruments only the last price fades; the first bid and ask do so for the
    // others.
    if (!row.isDomestic) {
        shown.fading[1] = FadingAfter(before->quote.bid[0], row.quote.bid[0], shown.fading[1], FadeSteps);
        shown.fading[2] = FadingAfter(before->quote.ask[0], row.quote.ask[0], shown.fading[2], FadeSteps);
    }
    return shown;
}

void CHqGrid::DrawRows(CDC* dc, bool onlyChanged)
{
    CalcSurroundings();
    std::vector<ShownRow> shownNow;
    shownNow.reserve(static_cast<size_t>(m_position.GetShown()));
    GridRow row, pair;
    bool fades = false;
    for (int position = 0; position < m_position.GetShown(); ++position) {
        const bool isThere = ReadRow(position, row, pair);
        ShownRow shown = TakeShown(row, position);
        // Compared with what stood at this very position, not with where the instrument was
        // before: a row that has moved must be drawn at its new place even if its values are the
        // same.
        const bool isKnown = onlyChanged && position < std::ssize(m_shown) && m_shown[static_cast<size_t>(position)].IsSame(shown);
        if (!isKnown)
            DrawRow(dc, position, isThere ? &row : nullptr, shown);
        fades = fades || shown.IsFading();
        shownNow.push_back(shown);
    }
    // Replaced only after the loop, because TakeShown looks up the earlier state of each row in
    // the old list.
    m_shown = std::move(shownNow);
    // Asked for again after each drawing as long as a row still fades; once the counts are at 0,
    // no more steps are requested.
    if (fades)
        m_host.StartFading();
}

void CHqGrid::DrawRow(CDC* dc, int position, const GridRow* row, const ShownRow& shown)
{
    const int top = RowTop(position);
    CHoverTipList::PaintOver(m_host.GetWindow(), { m_rect.TopLeft() + CPoint(0, top), CSize(m_rect.Width(), m_rowHeight) });
    // Drawn even where there is no row, so that a line whose instrument has gone from the list
    // doesn't keep its old picture.
    DrawSelectionBar(dc, position, shown.isCurrent || shown.isMarked);
    if (!row)
        return;
    DrawRowNumber(dc, position, shown.isCurrent);
    for (const ColumnPlace& place : m_places) {
        // Settled anew for each cell: old quotes of the instrument itself affect the whole row,
        // old quotes of its pair only the columns from PairCodeColumn on.
        const CPriceColors colors(!shown.isFed || (!shown.isPairFed && place.column >= PairCodeColumn));
        DrawCell(dc, *row, place, top, shown);
    }
    if (IsWithheld()) { // each row has its part of the notice that lies over them
        const int saved = dc->SaveDC();
        dc->IntersectClipRect({ 0, top, m_rect.Width(), top + m_rowHeight });
        DrawEmptyText(dc);
        dc->RestoreDC(saved);
    }
    if (shown.isCurrent)
        DrawRowCursor(dc, position);
}

void CHqGrid::DrawCell(CDC* dc, const GridRow& row, const ColumnPlace& place, int top, const ShownRow& shown)
{
    // The code and name stay readable under the notice; the columns after them are left blank.
    if (IsWithheld() && place.column > NameColumn)
        return;
    GridCell cell = GetCellValue(row, place.column);
    // Done before the cases part, so that each way of drawing the figure starts from a colour that
    // suits the highlight.
    if (shown.isCurrent || shown.isMarked)
        cell.color = GetFigureColorOn(g_scheme[SchemeHighlight], cell.color);
    switch (place.column) {
    case NameColumn: DrawName(dc, row, place, top, cell); return;
    case HighColumn:
    case LowColumn: DrawLimitNumber(dc, row, place, top, cell); return;
    case LastColumn: DrawFlashNumber(dc, place, top, cell, shown, 0); return;
    case BidColumn:
    case BidPriceColumn: DrawFlashNumber(dc, place, top, cell, shown, 1); return;
    case AskColumn:
    case AskPriceColumn: DrawFlashNumber(dc, place, top, cell, shown, 2); return;
    case SignalColumn:
        if (HasSignalIcons(m_category))
            DrawSignalIcons(dc, row, place, top);
        else
            DrawCellText(dc, place, top, cell);
        return;
    default:
        if (IsOrderSizeColumn(place.column) && !cell.isMissing)
            DrawFlowBar(dc, place, top, cell, GetOrderSizeScale(row, place.column));
        else
            DrawCellText(dc, place, top, cell);
    }
}

void CHqGrid::DrawName(CDC* dc, const GridRow& row, const ColumnPlace& place, int top, const GridCell& cell)
{
    DrawCellText(dc, place, top, cell);
    if (row.code->mark)
        DrawCodeMark(
            dc, row.code, place.x + CellMargin + dc->GetTextExtent(cell.text).cx + 1, top + 1, m_host.GetWindow(), m_rect.TopLeft());
    DrawInfoIcon(dc, row.stock, place, top);
}

void CHqGrid::DrawFlashNumber(CDC* dc, const ColumnPlace& place, int top, const GridCell& cell, const ShownRow& shown, int price)
{
    constexpr int strongest = 28; // percent of the colour in the ground
    const int fading = shown.fading[price];
    if (!fading)
        return DrawCellText(dc, place, top, cell);
    const COLORREF usual = g_scheme[shown.isCurrent || shown.isMarked ? SchemeHighlight : SchemeGridBackground];
    // The colour fades out evenly: 28 percent with all steps left, 14 with half of them, and none
    // at 0, where the plain text is drawn instead.
    const int share = strongest * std::abs(fading) / FadeSteps;
    const COLORREF ground = CPaintHelper::MixColors(g_scheme[fading > 0 ? SchemeGridRise : SchemeGridFall], share, usual);
    dc->FillSolidRect({ place.x + 4, top + 1, place.x + place.width - 1, top + m_rowHeight - 2 }, ground);
    GridCell figure = cell;
    // The ground is a mixture now, so the figure's colour is chosen against it and not against the
    // usual one.
    figure.color = GetFigureColorOn(ground, cell.color);
    DrawCellText(dc, place, top, figure);
}

// A highest or lowest price that has reached the day's price limit is marked.
void CHqGrid::DrawLimitNumber(CDC* dc, const GridRow& row, const ColumnPlace& place, int top, const GridCell& cell)
{
    const bool isHigh = place.column == HighColumn;
    const float price = isHigh ? row.quote.high : row.quote.low;
    // Only domestic instruments that aren't indexes are compared with a limit.
    const bool hasLimit = row.isDomestic && !row.isIndex && IsGiven(price);
    const float limit = hasLimit ? CalcLimitPrice(row.code, row.quote.prevClose, isHigh) : 0;
    if (IsGiven(limit) && std::fabs(limit - price) < tiny) {
        const int right = place.x + place.width;
        const int text = right - CellMargin - dc->GetTextExtent(cell.text).cx; // in a narrow column the mark takes the whole cell
        // The box begins 14 pixels into the cell, or further left to leave 3 pixels before the
        // figure, but not outside the cell. In a cell at 100, a figure from 110 on gives 107, and
        // one from 102 on gives 100.
        const int left = std::max(place.x, std::min(place.x + 14, text - 3));
        g_GdiKit.FrameBoxWithPen(dc, left, top + 2, right - 2, top + m_rowHeight - 4, g_scheme[SchemeOtherLines]);
    }
    DrawCellText(dc, place, top, cell);
}

// The main force's signals of the short and of the medium term
void CHqGrid::DrawSignalIcons(CDC* dc, const GridRow& row, const ColumnPlace& place, int top)
{
    if (!HasSignals(row))
        return;
    constexpr int slotsOfTerm = 4;
    const int y = top + (m_rowHeight - iconSize) / 2;
    for (const bool isMedium : { false, true }) {
        // The remainder brings the slot to 0 to 3, so 5 becomes 1. In C++ -1 % 4 stays -1, so a
        // missing signal is still below 0 and draws nothing.
        const int slot = g_signalTable.FindSignalSlot(row.stock, isMedium) % slotsOfTerm;
        // Each term has its own half of the cell: in a column 80 wide the short one stands at 14
        // and the medium one at 46, so a lone icon still shows which term it belongs to.
        if (slot >= 0)
            DrawGridIcon(dc, place.x + (isMedium ? place.width / 2 + 6 : 14), y, FirstSignalIcon + slot, iconSize, g_scheme[SchemeText]);
    }
}

void CHqGrid::DrawInfoIcon(CDC* dc, int stock, const ColumnPlace& place, int top)
{
    const int messages = GetInfoMarkerCount(stock);
    if (messages > 0)
        DrawGridIcon(dc, place.x + place.width - iconSize, top + (m_rowHeight - iconSize) / 2, messages == 1 ? InfoIcon : InfoManyIcon,
            iconSize, g_scheme[SchemeText]);
}

// The figure is written over the bar.
void CHqGrid::DrawFlowBar(CDC* dc, const ColumnPlace& place, int top, const GridCell& cell, double scale)
{
    // Without a usable scale the cell stays empty; the width below is divided by it.
    if (scale < tiny)
        return;
    constexpr int leastWidth = 2, darkening = 60;
    const int side = cell.number > tiny ? 1 : cell.number < -tiny ? -1 : 0;
    const COLORREF color = g_scheme[side > 0 ? SchemeGridRise : side < 0 ? SchemeGridFall : SchemeOtherLines];
    const bool isDark = IsDarkColor(g_scheme[SchemeGridBackground]);
    // The length is the amount's share of the scale: 50 of 200 in a column 84 wide gives a quarter
    // of 80, 20 pixels. Small amounts still get 2. The bar starts on the left for both directions,
    // and only its colour tells them apart.
    const int width = std::max(leastWidth, static_cast<int>(std::fabs(cell.number) / scale * (place.width - 4)));
    const CRect bar(place.x + 2, top + 3, place.x + 2 + width, top + m_rowHeight - 4);
    const COLORREF ground = CPaintHelper::MixColors(color, isDark ? 30 : 15, g_scheme[SchemeGridBackground]);
    CPaintHelper::GradientFillRect(dc, bar, ground, CPaintHelper::DarkenColor(darkening, ground), true);
    // An amount of about zero shows just the short neutral bar, without a figure.
    if (!side)
        return;
    GridCell figure = cell;
    figure.color = GetFigureColorOn(ground, color);
    DrawCellText(dc, place, top, figure);
}
