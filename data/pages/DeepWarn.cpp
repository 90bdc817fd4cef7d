/*
 * Collects the host's big-money signals into one store ordered by time, and shows filtered copies
 * of it in lists. The timer runs Ask, the reply runs Take, and Take posts WM_RADAR_SIGNAL so that
 * pages can bring their lists up to date with Refilter. A list works on its own copy, so new
 * records leave its rows alone until then. Drawing settles which rows are in view, and hit testing
 * and MoveSelection rely on that range. Open lists are counted, and without one nothing is
 * requested.
 */
#include "data/pages/DeepWarn.h"

#include "data/frame/FrameCommand.h"
#include "data/frame/FrameEvents.h"
#include "data/ids/FrameCommands.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/pages/ViewList.h"
#include "data/quote/LinkSupervisor.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/blocks/CodeBlocks.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/LifeStep.h"
#include "data/store/LinkState.h"
#include "data/store/NumberText.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/Instruments.h"
#include "platform/base/Text.h"

std::vector<DeepWarnRecord> g_deepWarnRecords;

namespace
{

constexpr int DeepWarnTimer = 621, DeepWarnTag = 44;
constexpr unsigned period = 1500; // the two markets take turns
constexpr int mostOfReply = 100;
constexpr int barHeight = 19, labelTop = 3, buttonWidth = 28, buttons = 6, firstRow = 22, rowHeight = 15;

int g_openLists = 0;
// Outlives the lists: a closing list leaves its filter here and the next one starts with it.
int g_lastFilter = FilterAll;
int g_askedMarket = Shenzhen;
// Indexed by market, so a record's market must be checked before it is used here.
int g_nextNumber[2] = { -1, -1 }; // of each market; -1 asks for the newest
int g_day = 0;                    // that they count

// ---- From the host

// Another host, or another day, counts anew.
void BeginAnew()
{
    g_day = g_HostOptions.tradingDate;
    g_deepWarnRecords.clear();
    g_nextNumber[Shenzhen] = g_nextNumber[Shanghai] = -1;
    g_viewList.PostToAll(WM_RADAR_SIGNAL); // lists that stay open forget their rows, too
}

// Runs every 1500 ms. As the markets alternate, one market's turn comes about every 3 seconds
// while requests go through.
void Ask()
{
    if (g_day != g_HostOptions.tradingDate) // an open dialog puts off what follows a login, not the link's new day
        BeginAnew();
    if (g_openLists == 0 || !g_bHqConnected || g_state.isDownloading || !g_linkSupervisor)
        return;
    const int market = g_askedMarket == Shenzhen ? Shanghai : Shenzhen;
    // The turn passes on only when the request was accepted. After a refusal the next tick tries
    // the same market again.
    if (g_linkSupervisor->Request(DeepWarnTag, [market] { return g_quoteProtocol->RequestHostStatus(market, g_nextNumber[market]); }))
        g_askedMarket = market;
}

void Take()
{
    std::vector<DeepWarnRecord> records(mostOfReply);
    // The decoded count is clamped to 0 to 100, so a negative or excessive result can't size the
    // vector wrongly.
    records.resize(static_cast<size_t>(std::clamp(g_quoteProtocol->DecodeHostStatus(records), 0, mostOfReply)));
    // Hour, minute and second become one sortable number: hour 9 with minuteSecond 3105 gives
    // 93105, that is 09:31:05.
    const auto timeOf = [](const DeepWarnRecord& record) { return record.hour * 10000 + record.minuteSecond; };
    bool hasNew = false;
    for (const DeepWarnRecord& record : records) {
        // A number below the next expected one has been taken already, so overlapping replies add
        // no duplicates. INT_MAX is refused because the line below adds 1 to it. The market test
        // comes first, as it guards the index into g_nextNumber.
        if (record.market > Shanghai || record.number < g_nextNumber[record.market] || record.number == INT_MAX)
            continue;
        g_nextNumber[record.market] = record.number + 1;
        // Inserting at the upper bound merges both markets by time, and records of the same time
        // keep the order in which they came.
        g_deepWarnRecords.insert(std::ranges::upper_bound(g_deepWarnRecords, timeOf(record), {}, timeOf), record);
        hasNew = true;
    }
    if (hasNew)
        g_viewList.PostToAll(WM_RADAR_SIGNAL);
}

const FrameTimer timer(DeepWarnTimer, period, Ask);
const FrameReply reply(FrameReply::MainHost, DeepWarnTag, Take);
const LifeStep beginsAnew(LifeStep::AfterLogin, 0, BeginAnew);

// ---- In words

const CodeRecord* FindCode(const DeepWarnRecord& record) { return g_stockTable->FindCodeRecord(text::Field(record.code), record.market); }

// What a row says about its record. A value colour that is left out follows the colour of the
// kind, since valueColor is initialised from color.
struct Words
{
    const char* kind = "";
    int color = SchemeVolume;
    std::string value;
    int valueColor = color;
};

// Turns a record into its label, figures and colours. What value and secondValue mean depends on
// the kind: a price and shares for a big trade, an amount and shares for a guessed order, a
// fraction for a percentage.
Words Describe(const DeepWarnRecord& record, const CodeRecord& code)
{
    constexpr const char* orders[] = { "挂买(估)", "撤买(估)", "挂卖(估)", "撤卖(估)" };
    constexpr const char* trades[] = { "主力买入", "主力卖出", "主力买卖" };
    constexpr const char* moves[] = { "加速拉升", "加速下跌", "低位反弹", "高位回落", "撑杆跳高", "平台跳水" };
    constexpr int orderColors[] = { SchemeRise, SchemeFall, SchemeFall, SchemeRise },
                  sideColors[] = { SchemeRise, SchemeFall, SchemeLevel };
    const size_t sub = record.subKind;
    const double value = record.value, shares = record.secondValue;
    const std::string price = FormatDecimals(value, GetPriceDecimals(&code) == 3 ? 3 : 2), percent = FormatDecimals(value * 100, 3) + "%";
    // Shares become lots: 5000 shares at a lot size of 100 give "/50". A lot size of 0 or 1 leaves
    // the shares as they are, which also avoids dividing by zero.
    const std::string lots = "/" + FormatDecimals(shares / (code.lotSize > 1 ? code.lotSize : 1), 0);
    switch (record.kind) {
    case TractorOrders: {
        // The volumes form an even series. With firstVolume 100, volumeStep 10 and orderCount 5
        // the last is 100 + 4 * 10 = 140, shown as (100-140)×5. 1LL makes the sum 64 bits wide.
        const long long first = record.firstVolume, last = first + (record.orderCount - 1LL) * record.volumeStep;
        // Sub-kinds 0 and 1 have a side and so a colour; for others the label stands alone.
        if (sub > 1)
            return { "拖拉机单" };
        return { "拖拉机单", SchemeVolume, price + text::Format("/(%lld-%lld)×%d", first, last, int { record.orderCount }),
            sideColors[sub] };
    }
    case GuessedOrder:
        // An unknown sub-kind gives empty words, so the row shows just time and name. The price is
        // amount by shares: 1000000 / 50000 is 20, and without shares it is "--".
        return sub < std::size(orders)
            ? Words { orders[sub], orderColors[sub], (shares > 0 ? FormatDecimals(value / shares, 3) : "--") + lots }
            : Words {};
    case BigTrade: return sub < std::size(trades) ? Words { trades[sub], sideColors[sub], price + lots } : Words {};
    case SingleImpact: return { "单笔冲击", value > 0 ? SchemeRise : SchemeFall, percent };
    case VolumeBurst: return { "区间放量", SchemeVolume, FormatDecimals(value, 3) + "倍" };
    // The moves alternate between rise and fall, so an even distance from FirstMove takes the rise
    // colour and an odd one the fall colour.
    default: return { moves[record.kind - FirstMove], sideColors[(record.kind - FirstMove) % 2], percent };
    }
}

// Decides by instrument, not by record. The block filter uses the big volume block if there is
// one, else the CSI 300. An unlisted filter value behaves like FilterAll, which hides 880 codes
// unless they are configured indices.
bool Passes(const CodeRecord& code, int filter, int currentIndex)
{
    const int index = g_stockTable->GetGlobalIndex(&code);
    switch (filter) {
    case FilterBlock: return g_state.hasBigVolumeBlock ? IsCodeInBigVolBlock(&code) : IsCsi300Member(index);
    case FilterFavorites: return IsCodeInFavorites(&code);
    case FilterCurrent: return index == currentIndex;
    default: return !Is880Code(code.code) || IsConfigIndexCode(code.code);
    }
}

} // namespace

// The range is tested first because kind then serves as an index into the settings.
bool IsDeepWarnKindOn(int kind) { return kind >= TractorOrders && kind <= VolumeBurst && g_settings.deepAlarmKinds[kind]; }

// Keeps the store's order, oldest first. Records of kinds switched off and of instruments not
// found in the table are left out.
std::vector<DeepWarnRecord> CopyDeepWarnRecords(int filter, int currentIndex)
{
    std::vector<DeepWarnRecord> copy;
    for (const DeepWarnRecord& record : g_deepWarnRecords) {
        const CodeRecord* code = IsDeepWarnKindOn(record.kind) ? FindCode(record) : nullptr;
        if (code && Passes(*code, filter, currentIndex))
            copy.push_back(record);
    }
    return copy;
}

// ---- The list

CDeepWarnList::CDeepWarnList(bool hasCurrentButton, bool hasFloatButton)
    : filter(g_lastFilter == FilterCurrent && !hasCurrentButton ? FilterAll : g_lastFilter), m_hasCurrentButton(hasCurrentButton),
      m_hasFloatButton(hasFloatButton)
{
    // From now on Ask may send requests. A list without the button for the current instrument
    // can't keep that filter, so it has started with FilterAll instead.
    ++g_openLists;
}

CDeepWarnList::~CDeepWarnList()
{
    --g_openLists;
    g_lastFilter = filter;
}

// The selection stays with its record.
void CDeepWarnList::Refilter(int currentIndex)
{
    const bool hasSelection = m_selected >= 0 && m_selected < Count();
    // The record is copied by value, because the next line replaces the vector that holds it.
    const DeepWarnRecord selected = hasSelection ? m_records[static_cast<size_t>(m_selected)] : DeepWarnRecord {};
    m_records = CopyDeepWarnRecords(filter, currentIndex);
    // Numbers count separately for each market, so number and market together identify a record.
    const auto found = std::ranges::find_if(
        m_records, [&](const DeepWarnRecord& each) { return each.number == selected.number && each.market == selected.market; });
    m_selected = hasSelection && found != m_records.end() ? static_cast<int>(found - m_records.begin()) : -1;
    // Only the end is set here, which scrolls to the newest record. The next drawing works out
    // m_first from it and the height.
    m_last = Count() - 1;
}

void CDeepWarnList::MoveSelection(int rows)
{
    if (m_records.empty())
        return;
    // Moving up enters the visible rows from the bottom, moving down from the top. No selection,
    // -1, counts as out of sight too.
    if (m_selected < m_first || m_selected > m_last) {
        m_selected = rows < 0 ? m_last : m_first;
        return;
    }
    m_selected = std::clamp(m_selected + rows, 0, Count() - 1);
    if (m_selected < m_first || m_selected > m_last) {
        // The view shifts by the same number of rows, but not past either end. With rows 36 to 45
        // shown of 50, a move by 10 shifts the view by 4, to 40 to 49.
        const int step = std::clamp(rows, -m_first, Count() - 1 - m_last);
        m_first += step;
        m_last += step;
    }
}

// The first click has chosen the record. New ones may have moved it from under the second.
const CodeRecord* CDeepWarnList::TakeDoubleClick(CPoint at)
{
    const int hit = HitTestDeepWarnItem(at);
    // The row now under the mouse is used only if the selection yields no instrument. Otherwise
    // the record chosen by the first click wins.
    if (hit >= 0 && !SelectedCode())
        Select(hit);
    return hit >= 0 ? SelectedCode() : nullptr;
}

const CodeRecord* CDeepWarnList::SelectedCode() const
{
    return m_selected >= 0 && m_selected < Count() ? FindCode(m_records[static_cast<size_t>(m_selected)]) : nullptr;
}

// Also the bounds check for clicks on the bar: a position right of the last button gives a number
// below FloatButton, and the last line returns false for it.
bool CDeepWarnList::HasButton(int button) const
{
    if (button == SettingsButton)
        return FrameCommand::Offers(CommandMonitorSettings);
    if (button == FloatButton)
        return m_hasFloatButton && FrameCommand::Offers(CommandMonitorWindow);
    return button > FloatButton && (button != FirstFilterButton - int { FilterCurrent } || m_hasCurrentButton);
}

// At least one row, however low the area. A height of 200 gives (200 - 22) / 15 = 11 rows.
int CDeepWarnList::RowsIn(int height) { return std::max(1, (height - firstRow) / rowHeight); }

void CDeepWarnList::DrawDeepWarnItem(CTextSheet& sheet, CSize size)
{
    // The first four labels stand in the order of DeepWarnFilter, so a place on the bar can be
    // compared with filter directly.
    const char* const labels[buttons] = { "全部", g_state.hasBigVolumeBlock ? "自定" : "300", "自选", "当前", "设置", "浮出" };
    for (int place = 0; place < buttons; ++place) {
        if (!HasButton(FirstFilterButton - place))
            continue;
        const int left = place * buttonWidth;
        if (place == filter)
            sheet.Fill({ left, 0, left + buttonWidth, barHeight }, g_scheme[SchemeHighlight]);
        sheet.Fill({ left + buttonWidth, 0, left + buttonWidth + 1, barHeight }, g_scheme[SchemeAxes]);
        const int x = left + (buttonWidth + 1 - sheet.Measure(labels[place], SmallFont).cx) / 2;
        sheet.Put(x, labelTop, g_scheme[place == filter ? SchemeTitle : SchemeAxisText], labels[place], SmallFont);
    }
    sheet.Line(0, size.cx, barHeight);

    const int rows = RowsIn(size.cy);
    // The view hangs on its last row. With 50 records, 11 rows and m_last 49, m_first becomes 39.
    // With 5 records m_last is 4 and m_first 0; with none m_last is -1 and the loop doesn't run.
    m_last = std::min(std::max(m_last, rows - 1), Count() - 1);
    m_first = std::max(0, m_last - rows + 1);
    for (int row = m_first, y = firstRow; row <= m_last && !g_state.isOnlyHongKong; ++row, y += rowHeight) {
        if (row == m_selected)
            sheet.Fill({ 1, y, size.cx, y + rowHeight }, g_scheme[SchemeHighlight]);
        DrawRow(sheet, m_records[static_cast<size_t>(row)], y, size.cx);
    }
}

void CDeepWarnList::DrawRow(CTextSheet& sheet, const DeepWarnRecord& record, int y, int width) const
{
    constexpr int timeX = 3, nameX = 36, kindX = 88, gap = 2;
    const CodeRecord* code = FindCode(record);
    // The caller has already advanced past this row's height, so an instrument that is no longer
    // found leaves a gap and the rows below still match the hit test.
    if (!code)
        return;
    const Words words = Describe(record, *code);
    const COLORREF color = Is880Code(code->code)
        ? g_scheme[SchemeLevel]
        : GetCodeBlockColor(code, g_scheme[words.color], filter == FilterFavorites ? int { CategoryFavorites } : -1);
    sheet.Put(timeX, y, color, text::Format("%02d:%02d", record.hour, record.minuteSecond / 100), SmallFont);
    sheet.Put(nameX, y, color, text::Field(code->name), SmallFont, kindX - gap);
    const int left = sheet.Put(kindX, y, g_scheme[words.color], words.kind, SmallFont).right + gap;

    // Half a figure is never shown: where there is no room for all, the price goes first, then the volumes of repeated orders.
    std::string value = words.value;
    const auto fits = [&] { return sheet.Measure(value, SmallFont).cx <= width - gap - left; };
    // "10.50/(100-140)×5" shrinks to "(100-140)×5" and then to "×5". If the character is missing,
    // find gives npos, npos + 1 wraps to 0, and nothing is erased. A value that still doesn't fit
    // is left out.
    for (const char end : { '/', ')' }) {
        if (!fits())
            value.erase(0, value.find(end) + 1);
    }
    if (fits())
        sheet.PutRight(left, width - gap, y, g_scheme[words.valueColor], value, SmallFont);
}

int CDeepWarnList::HitTestDeepWarnItem(CPoint at) const
{
    if (at.x < 0 || at.y < 0)
        return Nothing;
    // Undoes the layout of the bar: x = 60 is place 2, so the hit is -10 - 2 = -12, the favorites
    // filter.
    if (at.y < barHeight)
        return HasButton(FirstFilterButton - at.x / buttonWidth) ? FirstFilterButton - at.x / buttonWidth : Nothing;
    const int row = m_first + (at.y - firstRow) / rowHeight;
    // The test against firstRow is needed because division truncates towards zero: y = 20 would
    // otherwise count as the first row shown.
    return at.y >= firstRow && row <= m_last ? row : Nothing;
}
