#include "data/grids/funds/FundPlatformGrid.h"

#include "data/controls/ColorScheme.h"
#include "data/grids/TablePage.h"
#include "data/grids/funds/FundHoldDlg.h"
#include "data/ids/FrameCommands.h"
#include "data/manage/transfer/UpdateDataDlg.h"
#include "data/pages/PageServices.h"
#include "data/store/RefreshChecks.h"
#include "data/store/table/Instruments.h"
#include "platform/base/SinglePrecision.h"
#include "platform/ui/Menu.h"

#include <algorithm>
#include <cmath>
#include <numeric>

struct FundColumn
{
    enum Field {
        Code,
        Name,
        Date,
        NetValue,
        PreviousNetValue,
        AccumulatedValue,
        Units,
        Assets,
        AssetsChange,
        StockRatio,
        TopShare,
        TopGain,
        Company,
        InvestmentType,
        InvestmentAttribute,
        FundCount,
        Shares,
        SharesChange,
        PartOfCapital,
        MarketValue, // of a share in all funds
    };
    const char* title;
    int width;
    Field field;
};

namespace
{

using enum FundColumn::Field;

constexpr FundColumn fundColumns[] = {
    { "代码", 7, Code }, { "基金名称", 17, Name }, { "更新日期", 9, Date }, { "净值", 7, NetValue }, { "上期净值", 9, PreviousNetValue },
    { "累计净值", 9, AccumulatedValue }, { "总份额(万)", 11, Units }, { "净值总额(万)", 12, Assets }, { "净值季增(万)", 12, AssetsChange },
    { "股票比", 7, StockRatio }, { "今日首席股", 12, TopShare }, { "首席增值(万)", 13, TopGain }, { "基金公司名称", 20, Company },
    { "投资类型", 15, InvestmentType }, { "投资属性", 15, InvestmentAttribute },
};
constexpr FundColumn moneyColumns[] = {
    { "代码", 7, Code }, { "基金名称", 15, Name }, { "更新日期", 9, Date }, { "万份收益", 9, NetValue }, { "上期万份收益", 13, PreviousNetValue },
    { "7日年化收益率", 12, AccumulatedValue }, { "总份额(万份)", 12, Units }, { "净值总额(万)", 12, Assets }, { "净值季增(万)", 12, AssetsChange },
    { "基金公司名称", 19, Company }, { "投资类型", 12, InvestmentType },
};
constexpr FundColumn heavyColumns[] = {
    { "代码", 8, Code }, { "品种名称", 16, Name }, { "重仓基金家数", 14, FundCount }, { "合计持股(万)", 12, Shares },
    { "合计季增(万)", 12, SharesChange }, { "占上市公司", 12, PartOfCapital }, { "合计市值(万)", 12, MarketValue },
};
constexpr int closedEndNameWidth = 10;
constexpr int oldestQuotes = 600; // seconds
constexpr const char* paneNames[CFundPlatformGrid::PaneCount] = { "开放式基金", "封闭式基金", "货币型基金", "基金重仓品种" };

bool IsText(FundColumn::Field field) { return field == Name || field == TopShare || (field >= Company && field <= InvestmentAttribute); }

// The figures come from files of the host, which may hold anything.
TableCell Number(double value, int decimals, int color)
{
    return MakeNumberCell(std::isfinite(value) ? value : NoCellValue, decimals, g_scheme[color]);
}

TableCell MakeHoldingCell(const std::string& code)
{
    const CodeRecord* record = g_stockTable->FindCodeRecordAnyMarket(code);
    return record ? MakeNameCell(*record, -1) : MakeTextCell(code, g_scheme[SchemeGridName]);
}

TableCell MakeFundCell(const FundBaseRecord& fund, FundColumn::Field field)
{
    switch (field) {
    case Code: return MakeCodeCell(fund.code);
    case Name: return MakeTextCell(fund.name, g_scheme[SchemeGridName]);
    case Date: return Number(fund.date, 0, SchemeText);
    case NetValue: return Number(fund.netValue, 4, SchemeGridValue);
    case PreviousNetValue: return Number(fund.previousNetValue, 4, SchemeGridValue);
    case AccumulatedValue: return Number(fund.accumulatedValue, 4, SchemeGridValue);
    case Units: return Number(WithoutNoise(fund.units) / Wan, 2, SchemeGridVolume);
    case Assets: return Number(WithoutNoise(fund.size) / Wan, 1, SchemeGridValue);
    case AssetsChange: return Number((WithoutNoise(fund.size) - WithoutNoise(fund.previousSize)) / Wan, 1, SchemeGridValue);
    case StockRatio: return Number(fund.stockRatio, 2, SchemeText);
    case TopShare: return MakeHoldingCell(FindTopHolding(fund.code).code);
    case TopGain: {
        const auto top = FindTopHolding(fund.code);
        return top.code.empty() ? TableCell() : MakeSignedCell(top.gain / Wan, 2);
    }
    case Company: return MakeTextCell(fund.company, g_scheme[SchemeText]);
    case InvestmentType: return MakeTextCell(fund.investmentType, g_scheme[SchemeText]);
    default: return MakeTextCell(fund.investmentAttribute, g_scheme[SchemeText]);
    }
}

TableCell MakeHeavyCell(const HeavyHoldingRecord& held, FundColumn::Field field)
{
    switch (field) {
    case Code: return MakeCodeCell(held.code);
    case Name: return MakeTextCell(held.name, g_scheme[SchemeGridName]);
    case FundCount: return Number(held.funds, 0, SchemeText);
    case Shares: return Number(held.shares / Wan, 2, SchemeGridVolume);
    case SharesChange: return MakeSignedCell(held.change / Wan, 2);
    case PartOfCapital: return Number(held.percentOfCapital, 2, SchemeText);
    default: return Number(HasValue(held.value) ? held.value / Wan : NoCellValue, 2, SchemeGridValue);
    }
}

// Funds that are not listed have codes that shares have too.
const CodeRecord* FindFundRecord(std::string_view code)
{
    constexpr int openEndMarket = 33, moneyMarket = 34;
    for (const int market : { int { Shenzhen }, int { Shanghai }, openEndMarket, moneyMarket }) {
        const int kind = GetCodeKind(market, code);
        const bool isFund = IsFundKind(kind) || g_stockTable->IsDsCode(market, code);
        if (const CodeRecord* record = isFund ? g_stockTable->FindCodeRecord(code, market) : nullptr)
            return record;
    }
    return nullptr;
}

} // namespace

int CFundPlatformGrid::ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam)
{
    if (message == WM_KEYDOWN && wParam == VK_TAB)
        SetPane((m_pane + 1) % PaneCount);
    else if (message == WM_COMMAND)
        OnCommand(static_cast<int>(wParam));
    return CGridUnitBase::ProcessMsg(message, wParam, lParam);
}

void CFundPlatformGrid::FillTabs()
{
    m_tabs.Clear();
    for (int pane = 0; pane < PaneCount; ++pane)
        m_tabs.AddTab(paneNames[pane], CommandFirstFundPane + pane);
}

// ---- Panes

std::string CFundPlatformGrid::GetPaneName() const { return paneNames[m_pane]; }

std::span<const FundColumn> CFundPlatformGrid::GetColumnTable() const
{
    if (m_pane == HeavyHoldingsPane)
        return heavyColumns;
    return m_pane == MoneyPane ? std::span<const FundColumn>(moneyColumns) : fundColumns;
}

void CFundPlatformGrid::SetPane(int pane)
{
    if (!m_columns.empty()) // whoever opens the page asks it for a pane next
        UpdateFundArchiveOnce();
    RefreshAllQuotesIfDue(oldestQuotes);
    if (pane >= 0)
        m_pane = pane < PaneCount ? static_cast<Pane>(pane) : OpenEndPane;
    m_columns.clear();
    for (const FundColumn& column : GetColumnTable()) {
        const auto order = column.field == FundColumn::Code ? TableColumn::ByItem
            : IsText(column.field)                          ? TableColumn::ByText
                                                            : TableColumn::ByNumber;
        const int width = column.field == Name && m_pane == ClosedEndPane ? closedEndNameWidth : column.width;
        m_columns.push_back({ column.title, width, order, order != TableColumn::ByNumber });
    }
    if (CDocument* document = static_cast<CView*>(Host)->GetDocument())
        document->SetTitle("基金分析平台-" + GetPaneName());
    ResetPosition();
    FillRows();
    SyncTabs();
}

void CFundPlatformGrid::FillRows()
{
    m_funds.clear();
    m_heavyHoldings.clear();
    g_stockTable->LoadFundHoldings();
    if (m_pane == HeavyHoldingsPane)
        m_heavyHoldings = ListHeavyHoldings();
    else
        std::ranges::copy_if(g_funds.base, std::back_inserter(m_funds),
            [this](const auto& fund) { return fund.kind == FundBaseRecord::OpenEnd + int { m_pane }; });
    m_rows.resize(std::min<size_t>(m_funds.size() + m_heavyHoldings.size(), GridRowMaximum));
    std::iota(m_rows.begin(), m_rows.end(), std::int16_t {});
    SortRows();
    ResetScrollBars();
}

// The chosen row stays chosen while it can be seen, and below a menu or dialog wherever it goes.
void CFundPlatformGrid::FollowQuotes()
{
    const int chosen = GetCurrentItem();
    FillRows();
    if (std::ranges::count(GetPageItems(), chosen) > 0 || IsBelowMenuOrDialog(*Host))
        SelectStock(chosen);
    AskForQuotes();
}

// The page stays open all day, and nothing else keeps the quotes of all holdings fresh.
void CFundPlatformGrid::AskForQuotes() const { QueueAllQuotesRequestIfDue(oldestQuotes, Host->m_hWnd); }

CGridUnitBase::Heading CFundPlatformGrid::GetHeading() const
{
    Heading heading { { GetPaneName() + "列表" }, {} };
    if (m_sort.column > 0 && m_sort.column < GetColumnCount())
        heading.texts.push_back("  -- " + m_columns[static_cast<size_t>(m_sort.column)].title + (m_sort.descending ? " 降序" : " 升序"));
    return heading;
}

TableCell CFundPlatformGrid::GetCell(int item, int column) const
{
    const FundColumn::Field field = GetColumnTable()[static_cast<size_t>(column)].field;
    const auto place = static_cast<size_t>(item);
    return m_pane == HeavyHoldingsPane ? MakeHeavyCell(m_heavyHoldings[place], field) : MakeFundCell(m_funds[place], field);
}

// Shares are in the order of their codes.
std::string CFundPlatformGrid::GetSortText(int item, int column) const
{
    if (GetColumnTable()[static_cast<size_t>(column)].field == TopShare)
        return FindTopHolding(m_funds[static_cast<size_t>(item)].code).code;
    return CGridUnitBase::GetSortText(item, column);
}

// ---- The current row

const FundBaseRecord* CFundPlatformGrid::GetCurrentFund() const
{
    const auto place = static_cast<size_t>(GetCurrentItem());
    return place < m_funds.size() ? &m_funds[place] : nullptr;
}

const CodeRecord* CFundPlatformGrid::GetCurrentCode() const
{
    if (const FundBaseRecord* fund = GetCurrentFund())
        return FindFundRecord(fund->code);
    const auto place = static_cast<size_t>(GetCurrentItem());
    return place < m_heavyHoldings.size() ? g_stockTable->FindCodeRecordAnyMarket(m_heavyHoldings[place].code) : nullptr;
}

void CFundPlatformGrid::ShowHoldings() const
{
    if (const FundBaseRecord* fund = GetCurrentFund())
        ShowFundHoldings(Host, CFundHoldDlg::OfFund, fund->code, fund->name);
    else if (const CodeRecord* code = GetCurrentCode())
        ShowFundHoldings(Host, CFundHoldDlg::OfInstrument, code->code);
}

void CFundPlatformGrid::OnCommand(int command) const
{
    if (command == CommandTopHoldings || command == CommandHoldingFunds)
        return ShowHoldings();
    const CodeRecord* code = command == CommandOpen ? GetCurrentCode() : nullptr;
    if (const FundBaseRecord* fund = GetCurrentFund(); fund && command == CommandOpenTopHolding)
        code = g_stockTable->FindCodeRecordAnyMarket(FindTopHolding(fund->code).code);
    if (code)
        SwitchComView(code);
}

void CFundPlatformGrid::ShowMenu(CPoint at)
{
    if (m_rows.empty() || !OnRowClick(at))
        return;
    CMenu menu;
    if (m_pane == HeavyHoldingsPane || m_pane == ClosedEndPane)
        menu.AppendMenu(MF_STRING, CommandOpen, "打开");
    if (m_pane == HeavyHoldingsPane) {
        menu.AppendMenu(MF_STRING, CommandHoldingFunds, "重仓持股基金");
    } else {
        menu.AppendMenu(MF_STRING, CommandOpenTopHolding, "打开首席股");
        menu.AppendMenu(MF_STRING, CommandTopHoldings, "十大持仓股");
    }
    Host->ClientToScreen(&at);
    menu.TrackPopupMenu(TPM_RIGHTBUTTON, at.x, at.y, Host);
}
