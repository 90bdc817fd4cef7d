#include "data/grids/reports/HotBlockReportGrid.h"

#include "data/bridge/ModuleServices.h"
#include "data/controls/ColorScheme.h"
#include "data/grids/OwnBlock.h"
#include "data/grids/reports/ReportCommands.h"
#include "data/grids/TablePage.h"
#include "data/ids/Messages.h"
#include "data/manage/ChoiceDialogs.h"
#include "data/pages/PageServices.h"
#include "data/quote/LinkSupervisor.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/history/DataChecks.h"
#include "data/store/LinkRules.h"
#include "data/store/LinkState.h"
#include "data/store/NumberText.h"
#include "data/store/reference/ConfigTables.h"
#include "data/store/RefreshChecks.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/ShellServices.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"
#include "platform/ui/View.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace
{

constexpr int TradeTimeMargin = 15; // minutes

using Kind = CHotBlockReportGrid::Kind;

enum Column { BlockName, AverageChange, WeightedChange, Amount, Leader, Rising, MarketShare, Turnover, EarningsRatio, FirstFlow };

constexpr struct
{
    const char* name;
    const char* shortName;
    const char* inMenu = name;
} kinds[] = {
    { "所有板块", "所有" }, { "自定义板块", "自定义" }, { "地区板块", "地区" }, { "行业板块", "行业" }, { "概念板块", "概念" },
    { "风格板块", "风格" }, { "指数板块", "指数" }, { "组合板块", "组合" }, { "证监会行业", "证监会行业", "证监会行业板块" },
};

constexpr size_t MostBlocks = 1234;
constexpr std::uint32_t FirstRefreshNotice = 4074, LastRefreshNotice = 4124;

int CountClasses(int list) { return g_configTables ? g_configTables->GetCount(list) : 0; }

std::vector<CategoryChoice> GetListsOf(int kind)
{
    const int industries = CountClasses(g_state.useSecondClassification ? ClassListSwhyLevel2 : ClassListQzvnhyLevel2);
    const struct { Kind kind; int first; std::ptrdiff_t count; } ranges[] = {
        { Kind::UserKind, BlockUser, std::ssize(g_userBlocks) },
        { Kind::RegionKind, BlockRegion, RegionCount },
        { Kind::IndustryKind, BlockIndustry, std::min(industries, BlockConcept - BlockIndustry) },
        { Kind::ConceptKind, BlockConcept, std::ssize(g_conceptBlocks) },
        { Kind::StyleKind, BlockStyle, std::ssize(g_styleBlocks) },
        { Kind::IndexKind, BlockIndex, std::ssize(g_indexBlocks) },
        { Kind::CompositeKind, BlockComposite, std::ssize(g_compositeBlocks) },
    };
    std::vector<CategoryChoice> lists;
    for (const auto& range : ranges) {
        if (kind != range.kind && kind != Kind::AllKinds)
            continue;
        for (int i = 0; i < range.count; ++i)
            lists.push_back({ CategoryBlocks, range.first + i });
        if (range.kind == Kind::UserKind)
            lists.insert(lists.end(), { { CategoryFavorites, -1 }, { CategoryCondition, -1 } });
    }
    const int entries = kind == Kind::RegulatorKind ? std::min(CountClasses(ClassListZjhhy), BlockClass2 - BlockClass0) : 0;
    for (int entry = 0; entry < entries; ++entry) {
        if (g_configTables->GetEntryFlag(ClassListZjhhy, entry))
            lists.push_back({ CategoryBlocks, BlockClass0 + entry });
    }
    lists.resize(std::min(lists.size(), MostBlocks));
    return lists;
}

IndexList GetMembers(const CategoryChoice& list) { return GetCategoryCodes(list.block, list.category); }

TableCell MakeFlowCell(double value)
{
    TableCell cell = MakeSignedCell(value, 2);
    if (HasValue(value))
        cell.shown.text = FormatBigNumber(value);
    return cell;
}

} // namespace

CHotBlockReportGrid::CHotBlockReportGrid() : CReportGrid(1) { m_sort = { AverageChange, true }; }

void CHotBlockReportGrid::FillTabs()
{
    m_tabs.Clear();
    for (int kind = 0; kind < KindCount; ++kind)
        m_tabs.AddTab(m_isEmbedded ? kinds[kind].shortName : kinds[kind].name, CommandFirstBlockKind + kind);
}

// ---- Choices

void CHotBlockReportGrid::SetReportKind(int kind)
{
    const int wanted = kind >= 0 && kind < KindCount ? kind : AllKinds;
    if (std::exchange(m_kind, wanted) != wanted)
        ForgetBlocks();
    g_settings.currentBlock = m_kind;
    ResetPosition();
    SyncTabs();
    RefreshCaption();
    Recalculate();
}

DateRange CHotBlockReportGrid::GetDateRange() const { return m_range.value_or(DateRange { GetMarketToday(), GetMarketToday() }); }

void CHotBlockReportGrid::SetDateRange(const DateRange& range, bool skipsCheck)
{
    if (!skipsCheck && !CheckMin5DataComplete())
        return;
    if (range.start < GetMarketToday()) {
        const DayBars calendar = ReadCalendar();
        if (calendar.empty())
            return;
        const int start = FindTradingDay(calendar, range.start);
        m_range = { start, std::max(start, range.end) };
    }
    if (std::max(range.start, GetDateRange().start) >= GetMarketToday())
        m_range.reset();
    SetReportKind(m_hasRun ? m_kind : g_settings.currentBlock);
}

void CHotBlockReportGrid::ChooseInterval()
{
    CSelectIntervalDlg dialog(Host);
    dialog.m_isSingle = false;
    dialog.m_start = GetDateRange().start;
    dialog.m_end = GetDateRange().end;
    if (dialog.DoModal() == IDOK)
        SetDateRange({ dialog.m_start, dialog.m_end });
}

void CHotBlockReportGrid::OpenSelectedBlock()
{
    if (GetCurrentItem() < 0)
        return;
    const CategoryChoice list = m_blocks[static_cast<size_t>(GetCurrentItem())].list;
    if (m_isEmbedded) {
        m_position.Stay();
        Host->SendMessage(WM_GRID_BLOCKCMD, static_cast<WPARAM>(list.block), list.category);
        return;
    }
    const int standard = list.category == CategoryFavorites ? FavoritesBlock : ConditionBlock;
    const int block = list.category == CategoryBlocks ? list.block : standard - FirstOwnBlock;
    g_handOver.refreshesGridInFront = false;
    if (CView* grid = ActivateViewByName("Grid"))
        grid->SendMessage(WM_GRID_OPENBLOCK, static_cast<WPARAM>(block), -1);
    g_handOver.refreshesGridInFront = true;
}

bool CHotBlockReportGrid::OnCommand(int command)
{
    switch (command) {
    case CommandOpenBlock: OpenSelectedBlock(); return true;
    case CommandHotBlocksOfInterval: ChooseInterval(); return true;
    case CommandHotBlocksOfToday: SetDateRange({ GetMarketToday(), GetMarketToday() }, true); return true;
    case CommandRecalculate: Recalculate(true); return true;
    default:
        if (command < CommandFirstBlockKind || command > CommandLastBlockKind)
            return false;
        SetReportKind(command - CommandFirstBlockKind);
        return true;
    }
}

// ---- Computing

bool CHotBlockReportGrid::ShowsFlows() const { return !m_isEmbedded && IsHqLinkReady(); }

void CHotBlockReportGrid::RefreshByTimer()
{
    if (!IsOfToday() || IsComputing() || g_state.isDownloading)
        return;
    // The program may have run over night, and the page may come back after the close.
    if (g_bHqConnected && (IsTradeTimeNow(TradeTimeMargin) || m_isProvisional || HasOldFigures()))
        return Recalculate();
    const IndexList extended = GetExtendedMembers();
    if (MayRefresh(extended) && g_shell.queueRefresh)
        g_shell.queueRefresh(RefreshQuotes, Host->m_hWnd, extended, 0, 0); // the report is computed again when they come
}

// New quotes have come. A report of past days doesn't need them, and a report that is being computed takes them into account
// anyway.
bool CHotBlockReportGrid::OnNotice(std::uint32_t message)
{
    if (message < FirstRefreshNotice || message > LastRefreshNotice)
        return false;
    if (message == WM_STATISTICS_REFRESHED)
        UpdateMultiDayStats();
    if (m_hasRun && IsOfToday() && !IsComputing())
        RunAlone([this] { RunStatistics(); });
    return true;
}

void CHotBlockReportGrid::Recalculate(bool withFreshQuotes)
{
    RunAlone([this, withFreshQuotes] {
        if (!IsOfToday()) {
            if (const auto chosen = GetChosenBlock(); chosen && m_isEmbedded)
                MarkList(chosen->list);
            ForgetBlocks(); // their figures are of another interval
        }
        ListBlocks();
        const bool areQuotesComing = RefreshSources(withFreshQuotes);
        if (!areQuotesComing || m_quoteDay == g_state.tradingDate) // a new day begins with the quotes of a few instruments
            RunStatistics();
    });
}

bool CHotBlockReportGrid::Block::IsSame(const Block& other) const { return COwnBlock::IsSame(list, name, other.list, other.name); }

void CHotBlockReportGrid::ForgetBlocks()
{
    m_blocks.clear();
    m_rows.clear();
}

// Lists the blocks of the chosen kind. Those that were there before keep their figures until new ones have been computed.
void CHotBlockReportGrid::ListBlocks()
{
    const std::optional<Block> chosen = GetChosenBlock();
    const std::vector<Block> before = std::exchange(m_blocks, {});
    for (const CategoryChoice& list : GetListsOf(m_kind)) {
        Block& block = m_blocks.emplace_back(GetCategoryName(list.category, list.block), list);
        const auto same = std::ranges::find_if(before, [&block](const Block& other) { return block.IsSame(other); });
        if (same != before.end()) {
            block.figures = same->figures;
            block.members = same->members;
        }
    }
    m_rows.resize(m_blocks.size());
    std::iota(m_rows.begin(), m_rows.end(), 0);
    ArrangeColumns();
    if (!before.empty())
        SortAround(chosen);
    ResetScrollBars();
}

// To sum all blocks over an interval again takes long: that waits for F8.
bool CHotBlockReportGrid::HasOldList() const
{
    return (m_kind == UserKind || IsOfToday())
        && std::ranges::any_of(m_blocks, [](const Block& block) { return block.members != GetMembers(block.list); });
}

IndexList CHotBlockReportGrid::GetExtendedMembers() const
{
    IndexList members;
    for (const Block& block : m_blocks)
        std::ranges::copy_if(GetMembers(block.list), std::back_inserter(members), [](int stock) { return stock >= FirstExtendedIndex; });
    return members;
}

void CHotBlockReportGrid::FollowOwnBlocks()
{
    if (m_hasRun && !IsComputing())
        ListBlocks();
}

// None while the first row is only chosen because nobody chose another. In a layout it may be the one that is listed.
std::optional<CHotBlockReportGrid::Block> CHotBlockReportGrid::GetChosenBlock() const
{
    const int item = GetCurrentItem();
    if (item < 0)
        return {};
    const Block& block = m_blocks[static_cast<size_t>(item)];
    const bool isAskedAbout = block.figures.members > 0 && IsBelowMenuOrDialog(*Host);
    const bool hasGoneThere = m_isEmbedded ? HasMark() : m_position.GetCurrent() > 0;
    return hasGoneThere || isAskedAbout ? std::optional(block) : std::nullopt;
}

// The chosen block stays chosen while it can be seen, and below a menu or dialog wherever it goes: the next command is about it.
// In a layout it always does, since the grids list its members.
void CHotBlockReportGrid::SortAround(const std::optional<Block>& chosen)
{
    SortRows();
    const auto found = std::ranges::find_if(m_blocks, [&chosen](const Block& block) { return chosen && block.IsSame(*chosen); });
    if (found == m_blocks.end())
        return;
    const int item = static_cast<int>(found - m_blocks.begin());
    if (m_isEmbedded) {
        m_position.SetCount(GetRowCount());
        m_position.Stay();
        m_position.Follow(static_cast<int>(std::ranges::find(m_rows, item) - m_rows.begin()));
    } else if (std::ranges::count(GetPageItems(), item) || IsBelowMenuOrDialog(*Host)) {
        SelectStock(item);
    }
}

// Gets fresh quotes. The first time, and for F8, the report waits for them. Later they are only asked for (then the answer is true),
// and the report is computed again when they come.
bool CHotBlockReportGrid::RefreshSources(bool withFreshQuotes)
{
    constexpr int freshSeconds = 10, queuedSeconds = 60, usualSeconds = 120;
    const bool needsFlows = ShowsFlows() && IsOfToday();
    const bool withExtended = !GetExtendedMembers().empty();
    if (std::exchange(m_hasRun, true) && !withFreshQuotes && IsOfToday()) {
        const bool areQuotesComing = QueueAllQuotesRequestIfDue(queuedSeconds, Host->m_hWnd, 0, 0, withExtended);
        if (needsFlows && !QueueAllStatisticsRequestIfDue(usualSeconds, Host->m_hWnd))
            UpdateMultiDayStats(); // another list may have asked, and alone hears of the answer
        return areQuotesComing;
    }
    const int oldest = withFreshQuotes ? freshSeconds : usualSeconds;
    if (withExtended && IsOfToday() && !g_bDsConnected)
        OfferExtMarketHost();
    RefreshAllQuotesIfDue(oldest, withExtended);
    if (needsFlows) {
        RefreshAllStatisticsIfDue(oldest);
        UpdateMultiDayStats();
        CheckMin5DataComplete(LocalHistory::Days, WhenIncomplete::Tell); // else its notice would pass behind the progress window
    }
    return false;
}

void CHotBlockReportGrid::RunStatistics()
{
    const std::optional<Block> chosen = GetChosenBlock();
    CLongWork::Outcome outcome = CLongWork::Done;
    NoteBasis();
    m_quoteDay = g_state.tradingDate;
    CQuoteRefreshQueue* queue = g_moduleServices.refreshQueue;
    m_isProvisional = IsTradeTimeNow(TradeTimeMargin) || (queue && !queue->IsIdle());
    if (IsOfToday()) {
        CBlockStatistician statistician(m_range);
        for (Block& block : m_blocks) {
            block.members = GetMembers(block.list);
            block.figures = statistician.Sum(block.members);
        }
    } else {
        outcome = SumOverInterval();
    }
    double total = 0;
    for (const Block& block : m_blocks)
        total += HasValue(block.figures.amount) ? block.figures.amount : 0;
    for (Block& block : m_blocks) {
        if (HasValue(block.figures.amount))
            block.figures.marketShare = IsGiven(total) ? block.figures.amount / total * 100 : 0;
    }
    SortAround(chosen);
    if (const auto list = std::exchange(m_listToMark, {}))
        SelectStock(static_cast<int>(std::ranges::find(m_blocks, *list, &Block::list) - m_blocks.begin()));
    ResetScrollBars();
    TellIfStopped(outcome);
}

CLongWork::Outcome CHotBlockReportGrid::SumOverInterval()
{
    CBlockStatistician statistician(m_range);
    CLongWork work(Host, ProgressText);
    return work.Run(std::ssize(m_blocks), [&](std::int64_t number) {
        Block& block = m_blocks[static_cast<size_t>(number)];
        work.SetText(block.name + "...");
        const IndexList members = GetMembers(block.list);
        for (const int stock : members) {
            if (!work.GoOn())
                return;
            statistician.Read(stock);
        }
        block.figures = statistician.Sum(members);
        block.members = members;
    });
}

// ---- Showing

void CHotBlockReportGrid::ArrangeColumns()
{
    constexpr int usualName = 10, regulatorName = 30, longestName = 36; // longer ones end with dots, so that figures stay in sight
    int nameWidth = m_kind == RegulatorKind ? regulatorName : usualName;
    for (const Block& block : m_blocks)
        nameWidth = std::clamp(static_cast<int>(block.name.size()) + 1, nameWidth, longestName);
    m_columns = {
        { "板块名称", nameWidth, TableColumn::ByText, true }, { "均涨幅%", 9 }, { "权涨幅%", 9 }, { "总成交", 9 },
        { "领涨股票", 10, TableColumn::ByNumber, true }, { "涨股比", 8 }, { "市场比%", 9 }, { "换手率%", 9 }, { "市盈(动)", 9 },
    };
    if (ShowsFlows()) {
        m_columns.push_back({ "主力净买", 12 });
        for (const int days : { g_state.shortWindow, g_state.longWindow })
            m_columns.push_back({ text::Format("%d日主力净买", days), 13 });
        m_columns.push_back({ "总资金流入", 12 });
    }
    if (m_sort.column >= GetColumnCount())
        m_sort = { AverageChange, true };
}

double CHotBlockReportGrid::GetSortNumber(int item, int column) const
{
    constexpr int fewestMembers = 3;     // of fewer, the share that rises says nothing
    constexpr double beforeSize = 10000; // the share decides, then the size
    const BlockStatistics& figures = m_blocks[static_cast<size_t>(item)].figures;
    if (figures.members == 0)
        return NoCellValue;
    switch (column) {
    case AverageChange: return figures.averageChange;
    case WeightedChange: return figures.weightedChange;
    case Amount: return figures.amount;
    case Leader: return figures.leader.empty() ? NoCellValue : g_stockTable->GetIndexByKey(figures.leader);
    case Rising: return figures.members < fewestMembers ? 0 : figures.members + figures.rising * 100.0 / figures.members * beforeSize;
    case MarketShare: return figures.marketShare;
    case Turnover: return figures.turnover;
    case EarningsRatio: return figures.earningsRatio;
    default: return figures.flows.at(static_cast<size_t>(column - FirstFlow));
    }
}

TableCell CHotBlockReportGrid::GetCell(int item, int column) const
{
    const Block& block = m_blocks[static_cast<size_t>(item)];
    if (column == BlockName)
        return MakeTextCell(block.name, g_scheme[SchemeGridName]);
    if (column == Leader) {
        const CodeRecord* leader = g_stockTable->FindCodeRecordByKey(block.figures.leader);
        TableCell cell = leader ? MakeNameCell(*leader, CategoryBlocks) : MakeAmountCell(NoCellValue);
        cell.shown.isLeft = true;
        return cell;
    }
    if (column == Rising && block.figures.members > 0)
        return MakeTextCell(text::Format("%d/%d", block.figures.rising, block.figures.members), g_scheme[SchemeText], false);
    const double value = GetSortNumber(item, column);
    if (column == AverageChange || column == WeightedChange)
        return MakeSignedCell(value, 2);
    if (column == Amount)
        return MakeAmountCell(value);
    return column >= FirstFlow ? MakeFlowCell(value) : MakeNumberCell(value, 2, g_scheme[SchemeText]);
}

std::string CHotBlockReportGrid::GetTitle() const { return kinds[m_kind].name; }

CGridUnitBase::Heading CHotBlockReportGrid::GetHeading() const
{
    if (m_isEmbedded)
        return {};
    const int quoteDay = g_state.tradingDate > 0 ? g_state.tradingDate : GetMarketToday(); // Friday, all through the weekend
    const DateRange range = m_range.value_or(DateRange { quoteDay, quoteDay });
    const bool isOneDay = range.start == range.end;
    const std::string name = "热门板块分析--" + GetTitle() + (GetColumnCount() > FirstFlow ? " SUP统计" : "");
    const std::string dates = FormatDateWithWeekday(range.start) + (isOneDay ? "" : " 至 " + FormatDateWithWeekday(range.end));
    return { { name, IsOfToday() ? " 今日:" : isOneDay ? " " : " 区间:", dates }, Hint };
}

std::vector<CReportGrid::MenuLine> CHotBlockReportGrid::GetMenuLines() const
{
    std::vector<MenuLine> lines = { { CommandOpenBlock, "打开板块" }, { CommandRecalculate, "重新计算\tF8" }, {} };
    for (int kind = 0; kind < KindCount; ++kind)
        lines.push_back({ CommandFirstBlockKind + kind, kinds[kind].inMenu });
    lines.insert(lines.end(), { {}, { CommandHotBlocksOfToday, "今日热门板块" }, { CommandHotBlocksOfInterval, "区间热门板块" } });
    return lines;
}
