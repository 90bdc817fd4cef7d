/*
 * Collects the dated events of one kind for an instrument, ties them to the chart's bars, draws a
 * mark at each visible bar that has some and builds the tip for it. LoadMines has to run first,
 * and again whenever the instrument, the bars or the period change. It fills two lists that belong
 * together: the records sorted by time, and for each bar a run of neighbours in them. Drawing, hit
 * test and tip read these lists along with the layout, while the table of kinds supplies icons,
 * headings and limits.
 */
#include "data/fxt/KlineInfoMine.h"

#include "data/bridge/TradeQueries.h"
#include "data/controls/ColorScheme.h"
#include "data/formula/signals/StrategySignals.h"
#include "data/fxt/FxtLayout.h"
#include "data/fxt/KlineBars.h"
#include "data/store/history/BarFiles.h"
#include "data/store/table/Instruments.h"
#include "data/store/MineTitles.h"
#include "data/store/NumberText.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/TradingTime.h"
#include "data/pages/ChartStates.h"
#include "platform/base/Text.h"
#include "platform/ui/Art.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace
{

constexpr int mostRecords = 500;
// The shift centres a mark in its picture: (32 - 16) / 2 = 8.
constexpr int iconSize = 16, iconShift = 8; // pictures of 32 pixels with the mark in the middle
constexpr int iconMargin = 2;               // free of the mark
constexpr int belowTitle = 25;              // where the mark would lie behind the title
constexpr int belowEvents = 16;
constexpr int atBar = 27; // a signal touches its bar

enum MineIcon {
    RightsIcon = 9321,
    NameIcon = 9322,
    DiaryIcon = 9323,
    NewsIcon = 9324,
    ManyNewsIcon = 9325,
    BoughtIcon = 9326,
    SoldIcon = 9327,
    BothIcon = 9328,
    FirstSignalIcon = 9334 // of each strategy one to buy and one to sell
};
// Strategies 1 to 3 have a switch and a pair of icons each; GetSignalMines and GetIcon both rely
// on this number.
constexpr int switchedStrategies = 3;
// GetIcon computes the signal icons from FirstSignalIcon, so those rows must stay in pairs, buy
// before sell, in the order of the strategies.
const Icons icons {
    { RightsIcon, "gold fill M7 2l5 5-5 5-5-5z" },
    { NameIcon, "accent M2 3h11v9h-11zM5 6h5M5 9h3" },
    { DiaryIcon, "rise M4 1h8v13h-8zM6 5h4M6 8h4" },
    { NewsIcon, "gold M2 7a5 5 0 1 0 10 0a5 5 0 1 0-10 0zM7 4v3M7 9.5v0" },
    { ManyNewsIcon, "gold fill M2 7a5 5 0 1 0 10 0a5 5 0 1 0-10 0z" },
    { BoughtIcon, "rise fill M7 5l4 5h-8z" }, // low on their field, below the marks of events
    { SoldIcon, "fall fill M7 10l4-5h-8z" },
    { BothIcon, "accent fill M4 5h6v5h-6z" },
    { FirstSignalIcon, "rise fill M7 1l3 4h-6z; rise M7 7v7" },
    { FirstSignalIcon + 1, "fall M7 1v7; fall fill M7 14l3-4h-6z" },
    { FirstSignalIcon + 2, "rise fill M7 1l3 4h-6z; rise M5 7h4v3h-4v4h4" },
    { FirstSignalIcon + 3, "fall M5 1h4v3h-4v4h4; fall fill M7 14l3-4h-6z" },
    { FirstSignalIcon + 4, "rise fill M7 1l3 4h-6z; rise M5 7h4v7h-4M6 10h3" },
    { FirstSignalIcon + 5, "fall M5 1h4v7h-4M6 4h3; fall fill M7 14l3-4h-6z" },
};

struct MineKindRow
{
    int kind;
    std::optional<ChartToken> token; // none: it has switches of its own
    // The second one is taken when a bar holds several records and they do not agree on a side.
    int icon, iconOfMany;
    const char* heading;   // of the tip, above all texts
    const char* separator; // between them
    size_t mostTexts;
    bool isOfMinutes;           // shown in minute periods as well
    // LoadMines also passes this as keepsLate, so a kind that sets it keeps records newer than the
    // last bar.
    bool isNewestFirst = false; // in the tip
};
// The two kinds under RightsToken never fill for the same instrument, since GetRecords gives one
// to extended instruments and the other to the rest. BothIcon of trades and signals appears just
// for bars with both sides; GetIcon picks another icon otherwise.
constexpr MineKindRow kinds[] = {
    { GbbqMine, RightsToken, RightsIcon, RightsIcon, "权息资料变动\n", "\r\n\r\n", 20, true },
    { ThunderMine, NewsToken, NewsIcon, ManyNewsIcon, "历史信息地雷(双击标记进入查看)\n", "\n", 8, false, true },
    { GgbwMine, DiaryToken, DiaryIcon, DiaryIcon, "", "\r\n", 20, true, true },
    { FcMine, NameToken, NameIcon, NameIcon, "", "\r\n\r\n", 20, true },
    { CjmxMine, TradeToken, BothIcon, BothIcon, "历史成交:\n", "\n", 9, false },
    { DsdivMine, RightsToken, RightsIcon, RightsIcon, "", "\n", 20, true },
    { SignMine, {}, BothIcon, BothIcon, "", "\n", 20, false },
};

// Null for a kind that is not in the table. LoadMines then leaves both lists empty, which is why
// the methods behind IsShown and GetMineAt use the row without a check.
const MineKindRow* FindKind(int kind)
{
    const auto* found = std::ranges::find(kinds, kind, &MineKindRow::kind);
    return found == std::end(kinds) ? nullptr : found;
}

std::string DateText(int date) { return FormatDateSep(date, '/'); }

// ---- Texts

// Shares of listed funds were counted in hundreds while they cost more than 50.
double CashUnit(const CodeRecord& code)
{
    const std::string_view name = text::Field(code.code);
    const bool isFund = name.starts_with("1599") || name.starts_with("16") || (name.starts_with("5") && !name.starts_with("50"));
    // A dividend of 2.5 for such a fund at a previous close of 80 becomes 2.5 * 0.01 = 0.025.
    return isFund && code.prevClose > 50 ? 0.01 : 1;
}

// An empty text means that the category has no mark; GetCapitalMines drops such records.
std::string TextOf(const GbbqRecord& record, const CodeRecord& code)
{
    const std::string date = DateText(record.date);
    const auto value = [&record](int i) { return static_cast<double>(record.values[i]); };
    switch (record.category) {
    case GbbqExRights: {
        std::string shown = "除权,除息:" + date;
        const struct { double value; const char* format; } parts[] = {
            { static_cast<double>(record.dividend) * CashUnit(code), "\n每10股派现金%.3f元" }, { static_cast<double>(record.rightsPrice), "\n每股配股价%.3f元" },
            { static_cast<double>(record.bonusShares), "\n每10股送转股比例%.3f股" }, { static_cast<double>(record.rightsShares), "\n每10股配股比例%.3f股" },
        };
        // Parts of 0.0001 or less are left out. With a dividend of 3 and nothing else, the date
        // line is followed by the cash line with 3.000 alone.
        for (const auto& part : parts) {
            if (part.value > 0.0001)
                shown += text::Replace(part.format, "%.3f", text::Format("%.3f", part.value));
        }
        return shown;
    }
    case GbbqExpansion: return text::Format("流通股扩股:%s\n扩股比例:%.3f倍", date.c_str(), value(2));
    case GbbqReduction: return text::Format("非流通股缩股:%s\n缩股比例:%.3f倍", date.c_str(), value(2));
    case GbbqCallWarrants: return text::Format("送认购权证:%s\n每10股送:%.3f份\n行权价:%.3f", date.c_str(), value(2), value(0));
    case GbbqPutWarrants: return text::Format("送认沽权证:%s\n每10股送:%.3f份\n行权价:%.3f", date.c_str(), value(2), value(0));
    default: return {};
    }
}

std::vector<MineRecord> GetCapitalMines(const CodeRecord& code)
{
    std::vector<MineRecord> mines;
    for (const GbbqRecord& record : g_stockTable->GetCapitalChanges(&code, true, mostRecords)) {
        if (std::string shown = TextOf(record, code); !shown.empty())
            mines.push_back({ record.date, std::move(shown) });
    }
    return mines;
}

// A record tells only the former name. What the instrument was called from then on is the former name of the next record.
std::vector<MineRecord> GetNameMines(const CodeRecord& code)
{
    constexpr int mostNames = 100;
    std::vector<MineRecord> mines;
    const std::vector<ProfileRecord> records = g_stockTable->GetProfileText(&code, mostNames);
    // Relies on the records coming in the order of their dates, as the sorting happens later in
    // LoadMines. Former names A and B with the present name C give A to B, then B to C.
    for (size_t i = 0; i < records.size(); ++i) {
        const std::string former(text::Field(records[i].formerName)), reason(text::Trim(text::Field(records[i].text)));
        const std::string later(i + 1 < records.size() ? text::Field(records[i + 1].formerName) : text::Field(code.name));
        mines.push_back({ records[i].date,
            "更名:" + DateText(records[i].date) + "\n旧名:" + former + "\n新名:" + later + (reason.empty() ? "" : "\n原因:" + reason) });
    }
    return mines;
}

std::vector<MineRecord> GetSideMines(const CodeRecord& code)
{
    std::vector<MineRecord> mines;
    for (const SideEventRecord& record : g_stockTable->GetSideEvents(&code, mostRecords))
        mines.push_back({ record.date, DateText(record.date) + "\n" + std::string(text::Field(record.text)) });
    return mines;
}

std::vector<MineRecord> GetNewsMines(const CodeRecord& code)
{
    std::vector<MineRecord> mines;
    const auto found = g_klineMineTitles.find(IdOf(code));
    if (found == g_klineMineTitles.end())
        return mines;
    // The item is the place in the stored list of titles, the same list that ShowMineInfo hands
    // over, so it still finds its title after the records are sorted.
    for (const auto& title : found->second.titles)
        mines.push_back({ title.date, std::string(text::Trim(text::Field(title.text))), static_cast<int>(mines.size()), 0, title.time });
    return mines;
}

std::vector<ext_ggbw_title> ReadNotes(const CodeRecord& code)
{
    constexpr int mostNotes = 1000;
    if (!INFO_IsConnect())
        return {};
    std::vector<ext_ggbw_title> notes(mostNotes);
    const int count = INFO_GetGGBWTitle(code.market, std::string(text::Field(code.code)).c_str(), notes.data(), mostNotes);
    // The count may be negative or larger than the buffer; clamped, it can neither wrap around as
    // a size nor add notes that were not read.
    notes.resize(static_cast<size_t>(std::clamp(count, 0, mostNotes)));
    return notes;
}

std::vector<MineRecord> GetDiaryMines(const CodeRecord& code)
{
    std::vector<MineRecord> mines;
    // No note is skipped, not even one without text, so that the item stays equal to the place in
    // the list of ReadNotes.
    for (const ext_ggbw_title& note : ReadNotes(code))
        mines.push_back({ note.date, std::string(text::Trim(text::Field(note.text))), static_cast<int>(mines.size()), 0, note.time });
    return mines;
}

// Deals of the user's trading account.
std::vector<MineRecord> GetTradeMines(const CodeRecord& code, int firstDate)
{
    std::vector<TradeDealRecord> deals;
    QueryTradeDeals(false, &code, firstDate, GetMarketToday(), deals);
    std::vector<MineRecord> mines;
    for (const TradeDealRecord& deal : deals) {
        // Direction 0 is a purchase and any other value counts as a sale.
        const bool isBuy = deal.direction == 0;
        // Put together as yyyymmdd to compare with the bars: 2023, 5 and 6 give 20230506. The time
        // of day goes into the text alone, so deals of one day keep the order of the query.
        const int date = deal.year * 10000 + deal.month * 100 + deal.day;
        const std::string shown = text::Format("[%s]%s[%s](%s %02d:%02d):%s %d", std::string(text::Field(deal.account)).c_str(),
            isBuy ? "买入" : "卖出", std::string(text::Field(deal.operation)).c_str(), DateText(date).c_str(), deal.hour, deal.minute,
            FloatToPriceStr(deal.price, GetPriceDecimals(&code)).c_str(), deal.quantity);
        mines.push_back({ date, shown, static_cast<int>(mines.size()), isBuy ? 1 : -1 });
    }
    return mines;
}

std::vector<MineRecord> GetSignalMines(const CodeRecord& code)
{
    std::vector<MineRecord> mines;
    for (const StrategySignalRecord signal : g_strategySignals.GetCodeSignals(&code, mostRecords)) {
        // The switches are read here and not while drawing, so a changed one shows after the next
        // LoadMines. Strategies outside 1 to 3 always pass.
        if (signal.strategy >= 1 && signal.strategy <= switchedStrategies && !g_strategySignals.ShowsStrategy(signal.strategy))
            continue;
        const bool isBuy = signal.kind == StrategySignalRecord::Buy;
        // GetTip splits a single signal at these commas, so the text must not hold others.
        const std::string shown =
            DateText(signal.date) + "," + std::to_string(signal.strategy) + "号策略," + (isBuy ? "买入信号" : "卖出信号");
        // Here the item is the number of the strategy, not a place in a list; GetIcon chooses the
        // picture by it.
        mines.push_back({ signal.date, shown, signal.strategy, isBuy ? 1 : -1 });
    }
    return mines;
}

// Extended instruments get side events, news and notes, other instruments everything but side
// events. The first date limits trades only.
std::vector<MineRecord> GetRecords(int kind, const CodeRecord& code, int firstDate)
{
    const bool isExtended = code.index >= FirstExtendedIndex;
    switch (kind) {
    case GbbqMine: return isExtended ? std::vector<MineRecord>() : GetCapitalMines(code);
    case FcMine: return isExtended ? std::vector<MineRecord>() : GetNameMines(code);
    case DsdivMine: return isExtended ? GetSideMines(code) : std::vector<MineRecord>();
    case ThunderMine: return GetNewsMines(code);
    case GgbwMine: return GetDiaryMines(code);
    case CjmxMine: return isExtended ? std::vector<MineRecord>() : GetTradeMines(code, firstDate);
    case SignMine: return isExtended ? std::vector<MineRecord>() : GetSignalMines(code);
    default: return {};
    }
}

} // namespace

// One pass over both lists, which must ascend by date. Take bars of 20230504, 20230505 and
// 20230508: a record of 20230506 goes to the third bar, or with toBarBefore to the second. One of
// 20230510 goes to the third bar with toBarBefore or keepsLate, else nowhere.
std::vector<MinesOfBar> AssignMines(
    std::span<const MineRecord> records, std::span<const DayRecord> bars, int period, bool toBarBefore, bool keepsLate)
{
    std::vector<MinesOfBar> assigned(bars.size());
    const auto dateOf = [&](size_t bar) { return GetBarDate(bars[bar], period); };
    size_t bar = 0;
    for (size_t i = 0; i < records.size() && !bars.empty(); ++i) {
        const int date = records[i].date;
        // Older than the chart. Skipping these also makes sure that below a bar before the found
        // one exists.
        if (date < dateOf(0))
            continue;
        while (bar < bars.size() && dateOf(bar) < date)
            ++bar;
        size_t place = bar;
        if (bar == bars.size() ? toBarBefore || keepsLate : toBarBefore && dateOf(bar) > date)
            place = bar - 1;
        // Later records are at least as new, so none of them would find a bar either.
        if (place >= bars.size())
            break;
        // Places never go back, so the records of a bar are neighbours and the first number with a
        // count describes them all.
        if (assigned[place].count++ == 0)
            assigned[place].first = static_cast<int>(i);
    }
    return assigned;
}

void CKlineInfoMine::LoadMines(const CodeRecord* code, std::span<const DayRecord> bars, int period)
{
    m_records.clear();
    // Both lists are emptied before the checks, so a chart that fails them shows no marks of the
    // former instrument or period.
    m_bars.clear();
    const MineKindRow* kind = FindKind(m_kind);
    if (!code || !kind || bars.empty() || (IsMinutePeriod(period) && !kind->isOfMinutes) || (m_kind == SignMine && period != PeriodDay))
        return;
    m_records = GetRecords(m_kind, *code, bars.front().date);
    // AssignMines needs this order. The sort is stable because trades and signals have time 0 and
    // would otherwise lose their order within a day.
    std::ranges::stable_sort(m_records, {}, [](const MineRecord& record) { return std::pair(record.date, record.time); });
    // News of a weekend stand at Friday's bar; longer bars hold their days themselves.
    m_bars = AssignMines(m_records, bars, period, m_kind == ThunderMine && period == PeriodDay, kind->isNewestFirst);
}

int CKlineInfoMine::GetMineAt(int bar) const
{
    if (bar < 0 || bar >= std::ssize(m_bars) || m_bars[static_cast<size_t>(bar)].count == 0)
        return -1;
    const MinesOfBar& mines = m_bars[static_cast<size_t>(bar)];
    // With a first record of 4 and a count of 3, kinds that show the newest first begin at record
    // 6, the others at 4.
    return FindKind(m_kind)->isNewestFirst ? mines.first + mines.count - 1 : mines.first;
}

void ShowMineInfo(int kind, const CodeRecord* code, HWND window, int item)
{
    if (!code || !INFO_IsConnect())
        return;
    const std::string name(text::Field(code->code));
    if (kind == GgbwMine) {
        const std::vector<ext_ggbw_title> notes = ReadNotes(*code);
        INFO_ShowFunc(window, NotesPane, 0, 0, code->market, name.c_str(), static_cast<int>(notes.size()), nullptr, notes.data(), item, 0);
    } else if (kind == ThunderMine) {
        // An instrument without titles gets an empty entry here, and the call goes out with a
        // count of 0.
        const std::vector<ext_info_title>& titles = g_klineMineTitles[IdOf(*code)].titles;
        INFO_ShowFunc(window, MinePane, 1, 0, code->market, name.c_str(), static_cast<int>(titles.size()), titles.data(), nullptr, item, 0);
    }
}

bool CKlineInfoMine::IsShown() const
{
    const MineKindRow* kind = FindKind(m_kind);
    // Signals have no token and pass here; GetSignalMines has already left out the strategies that
    // are switched off.
    return kind && !m_records.empty() && (!kind->token || g_charts.ShowsToken(*kind->token));
}

// Gives 1 for bought, -1 for sold and 0 for both. Records without a side count as sold, so the
// result is meaningful for trades and signals only; for other kinds the callers ignore it.
int CKlineInfoMine::GetSide(const MinesOfBar& mines) const
{
    bool isBought = false, isSold = false;
    for (int i = 0; i < mines.count; ++i)
        (m_records[static_cast<size_t>(mines.first + i)].side > 0 ? isBought : isSold) = true;
    return isBought - isSold;
}

int CKlineInfoMine::GetIcon(const MinesOfBar& mines) const
{
    const int side = m_kind == CjmxMine || m_kind == SignMine ? GetSide(mines) : 0;
    if (m_kind == SignMine && mines.count == 1) {
        const int strategy = m_records[static_cast<size_t>(mines.first)].item;
        // Two icons for each strategy, the sale after the purchase: strategy 2 selling gives 9334
        // + 2 + 1 = 9337. Strategies beyond the switched ones share the pair of the first.
        return FirstSignalIcon + (strategy > 1 && strategy <= switchedStrategies ? 2 * (strategy - 1) : 0) + (side < 0);
    }
    // Several signals, or any number of trades, that agree on a side.
    if (side != 0)
        return side > 0 ? BoughtIcon : SoldIcon;
    return mines.count > 1 ? FindKind(m_kind)->iconOfMany : FindKind(m_kind)->icon;
}

int CKlineInfoMine::GetMineMarkY(int visibleBar, bool isBelow) const
{
    const FxtPane& pane = m_layout.GetPane(0);
    if (m_kind == ThunderMine)
        return pane.rcPlot.top - 28;
    // Signals land here when their bar is out of view, which also keeps GetBar within the shown
    // bars.
    if (m_kind != SignMine || visibleBar < 0 || visibleBar >= m_layout.m_barsShown)
        return pane.rcPane.bottom - 32;
    const DayRecord& bar = m_layout.GetBar(m_layout.m_firstBar + visibleBar);
    // These are tops of the large picture, and ForEachMark adds 27 for signals. A low at y 300
    // puts the mark at 300 - 23 + 27 = 304, reaching to 320; a high at y 200 puts it at 175,
    // reaching to 191.
    return isBelow ? m_layout.ValueToY(0, static_cast<double>(bar.low), 0) - 23
                   : m_layout.ValueToY(0, static_cast<double>(bar.high), 0) - 52;
}

// The heights at which the mouse brings up a tip. They are set apart from GetMineMarkY, so a mark
// that is moved there needs its band moved here as well.
void CKlineInfoMine::GetMineBand(int& top, int& bottom, int visibleBar, bool isBelow) const
{
    const FxtPane& pane = m_layout.GetPane(0);
    if (m_kind == ThunderMine) {
        top = pane.rcPane.top + 5;
        bottom = pane.rcPlot.top + 10;
    } else if (m_kind != SignMine || visibleBar < 0 || visibleBar >= m_layout.m_barsShown) {
        // Trades and all events but news share this band, so the objects of several kinds can
        // answer for the same point.
        top = pane.rcPlot.bottom - 18;
        bottom = pane.rcPane.bottom;
    } else {
        const DayRecord& bar = m_layout.GetBar(m_layout.m_firstBar + visibleBar);
        top = isBelow ? m_layout.ValueToY(0, static_cast<double>(bar.low), 0) : m_layout.ValueToY(0, static_cast<double>(bar.high), 0) - 20;
        bottom = top + 20;
    }
}

// Drawing and hit test both go through here, so the tested place is always that of the drawn mark.
template <typename Action>
void CKlineInfoMine::ForEachMark(Action action) const
{
    if (!IsShown())
        return;
    const int shift = m_kind == ThunderMine ? belowTitle : m_kind == CjmxMine ? belowEvents : m_kind == SignMine ? atBar : iconShift;
    for (int i = 0; i < m_layout.m_barsShown; ++i) {
        const auto bar = static_cast<size_t>(m_layout.m_firstBar + i);
        // The layout may show bars that the last LoadMines did not cover; they have no marks.
        if (bar >= m_bars.size() || m_bars[bar].count == 0)
            continue;
        const int x = m_layout.GetMiddle(i), y = GetMineMarkY(i, GetSide(m_bars[bar]) > 0);
        // Seen from the bottom of the pane, an event's mark begins at -32 + 8 = -24 and a trade's
        // at -32 + 16 = -16, so that trades lie lower.
        action(CRect(CPoint(x - iconSize / 2, y + shift), CSize(iconSize, iconSize)), m_bars[bar]);
    }
}

void CKlineInfoMine::DrawMarks(CDC* dc) const
{
    ForEachMark([&](const CRect& place, const MinesOfBar& mines) { dc->DrawIcon(place.left, place.top, GetIcon(mines), iconSize); });
}

bool CKlineInfoMine::HasMarkAt(const CRect& place) const
{
    bool isFound = false;
    ForEachMark([&](CRect mark, const MinesOfBar&) {
        // The mark is a copy and may shrink: 16 pixels less 2 on each side leave 12. Rectangles
        // that merely touch do not count as overlapping.
        mark.DeflateRect(iconMargin, iconMargin);
        isFound |= mark.left < place.right && place.left < mark.right && mark.top < place.bottom && place.top < mark.bottom;
    });
    return isFound;
}

std::string CKlineInfoMine::GetTip(const MinesOfBar& mines) const
{
    const MineKindRow* kind = FindKind(m_kind);
    std::string tip = kind->heading;
    const size_t count = std::min(static_cast<size_t>(mines.count), kind->mostTexts);
    for (int i = 0, date = 0; i < static_cast<int>(count); ++i) {
        // With a first record of 10 and a count of 3 the newest first reads 12, 11, 10. When the
        // limit cuts the list, these kinds lose their oldest texts and the others their newest.
        const MineRecord& record = m_records[static_cast<size_t>(mines.first + (kind->isNewestFirst ? mines.count - 1 - i : i))];
        tip += i > 0 ? kind->separator : "";
        // The exchange returns the date of the note before, so notes of one day share a heading.
        // The date starts at 0, which gives the first note its heading too.
        if (m_kind == GgbwMine && std::exchange(date, record.date) != record.date)
            tip += "投资日记:" + FormatBarDate(record.date) + "\r\n";
        tip += record.text;
    }
    if (m_kind == SignMine && count == 1) // a single one has room for three lines
        return text::Replace(tip, ",", "\n");
    // A row of dots tells that records were left out, as with 10 news where 8 are the limit.
    return tip + (static_cast<size_t>(mines.count) > count ? "\r\n........" : "");
}

bool CKlineInfoMine::BuildTipText(int y, int bar, std::string& tip) const
{
    if (!IsShown() || !HasMineAt(bar))
        return false;
    const MinesOfBar& mines = m_bars[static_cast<size_t>(bar)];
    int top = 0, bottom = 0;
    // The band wants a place among the shown bars, while the bar is numbered from the start of the
    // chart. On a miss the tip is left as it was.
    GetMineBand(top, bottom, bar - m_layout.m_firstBar, GetSide(mines) > 0);
    if (y < top || y > bottom)
        return false;
    tip = GetTip(mines);
    return true;
}
