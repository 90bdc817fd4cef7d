/*
 * Shows the paper account as a tabbed list and turns its buttons and double clicks into orders,
 * withdrawals and closings. Refresh is the hub: the client's callback, a change of page and the
 * commands go through it, and it patches the list to match the rows built from the book. Commands
 * find the stock or preset of a row by its position in the book, so they must refresh first. The
 * chosen row and the count of page turns at that choice decide whether an order is for the row or
 * for the instrument in front.
 */
#include "modules/tradecore/TradePanel.h"

#include "modules/common/PriceLook.h"
#include "modules/tradecore/AddinPort.h"
#include "modules/tradecore/OrderDlg.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/KeyGuard.h"
#include "platform/ui/Theme.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace
{

enum Control {
    AccountLabel = 201,
    BuyButton,
    SellButton,
    WithdrawButton,
    PageTabs,
    RowList,
    DoubleClickBox,
    QuantityBox,
    AccountButton,
    StrategyButton
};
constexpr int Template = 62022;

struct Column
{
    const char* title;
    int width;
    bool isText = false;
};
constexpr Column holdingColumns[] = {
    { "代码", 70, true }, { "名称", 90, true }, { "数量", 80 }, { "可卖", 80 }, { "成本价", 80 }, { "现价", 80 }, { "市值", 110 }, { "盈亏", 110 },
};
constexpr Column orderColumns[] = {
    { "时间", 80, true }, { "代码", 70, true }, { "名称", 90, true }, { "买卖", 50, true }, { "委托价", 80 }, { "数量", 80 }, { "成交", 80 }, { "状态", 80, true }, { "合同号", 70 },
};
constexpr Column dealColumns[] = {
    { "日期", 90, true }, { "时间", 80, true }, { "代码", 70, true }, { "名称", 90, true }, { "买卖", 50, true }, { "成交价", 80 }, { "数量", 80 }, { "合同号", 70 },
};
constexpr Column presetColumns[] = {
    { "代码", 70, true }, { "名称", 90, true }, { "买卖", 50, true }, { "委托价", 80 }, { "数量", 80 },
};
constexpr Column batchColumns[] = {
    { "批次号", 70, true }, { "卖出", 90, true }, { "买入", 90, true }, { "手数", 60 }, { "开仓价差", 90 }, { "保证金", 110 }, { "盈亏", 110 }, { "状态", 80, true },
};
// Indexed by the selected tab, so the order here must match the titles in OnInitDialog and the
// page constants. Each list of columns must also match, cell by cell, what the Make function of
// its page puts into a row.
constexpr std::span<const Column> columnsOf[] = { holdingColumns, orderColumns, dealColumns, presetColumns, batchColumns };

// 52205 seconds give 14:30:05.
std::string TimeText(int seconds) { return text::Format("%02d:%02d:%02d", seconds / 3600, seconds / 60 % 60, seconds % 60); }
std::string PriceText(double price) { return text::Format("%.3f", price); }
std::string LotsText(const PaperBatch& batch)
{
    // 2 and 2 give "2"; 1 and 3 give "1:3", sold first.
    const int sold = batch.sold.quantity, bought = batch.bought.quantity;
    return sold == bought ? std::to_string(sold) : text::Format("%d:%d", sold, bought);
}
// Legs of different worth wait for the money between them, which no difference of prices tells.
std::string SpreadText(const PaperBatch& batch)
{
    return batch.sold.pointValue == batch.bought.pointValue ? PriceText(batch.sold.price - batch.bought.price) : "--";
}
std::string ProfitText(const PaperBatch& batch)
{
    const std::optional<double> profit = g_paperClient.GetProfit(batch);
    // A loss of 0.3 rounds to minus zero, which would print as "-0"; adding 0.0 makes it plain
    // zero, shown as "+0".
    return profit ? text::Format("%+.0f", std::round(*profit) + 0.0) : "--";
}
const char* SideText(int side)
{
    // The numbers of the sides index this table, so it must keep their order. A number out of
    // range shows the nearest text rather than reading past the end.
    constexpr const char* texts[] = { "买入", "卖出", "分红", "送转股" };
    return texts[std::clamp<int>(side, PaperBuy, PaperSharesGiven)];
}

const char* StateText(const PaperOrder& order)
{
    // A withdrawal is tested first: an order of 500 with 200 dealt and 300 withdrawn is partly
    // withdrawn, not partly dealt.
    if (order.withdrawn > 0)
        return order.dealt > 0 ? "部分撤单" : "已撤单";
    return order.Open() == 0 ? "全部成交" : order.dealt > 0 ? "部分成交" : "未成交";
}

} // namespace

// Choosing a row reports in through three notices. The clicks are needed besides LVN_ITEMCHANGED
// because a click on the row that is already chosen changes no state, yet is a fresh choice.
BEGIN_MESSAGE_MAP(CTradePanel, CDialog)
    ON_WM_SIZE()
    ON_BN_CLICKED(BuyButton, OnBuy)
    ON_BN_CLICKED(SellButton, OnSell)
    ON_BN_CLICKED(WithdrawButton, OnWithdraw)
    ON_BN_DOUBLECLICKED(WithdrawButton, OnWithdrawAgain)
    ON_BN_CLICKED(AccountButton, OnAccount)
    ON_BN_CLICKED(StrategyButton, OnStrategy)
    ON_BN_CLICKED(DoubleClickBox, OnChoice)
    ON_BN_CLICKED(QuantityBox, OnChoice)
    ON_NOTIFY(TCN_SELCHANGE, PageTabs, OnPage)
    ON_NOTIFY(NM_CLICK, RowList, OnRowChosen)
    ON_NOTIFY(NM_RCLICK, RowList, OnRowChosen)
    ON_NOTIFY(LVN_ITEMCHANGED, RowList, OnRowChosen)
    ON_NOTIFY(NM_DBLCLK, RowList, OnRowDoubleClicked)
END_MESSAGE_MAP()

CTradePanel::~CTradePanel() { g_paperClient.changed = nullptr; }

bool CTradePanel::CreateIn(CWnd* parent)
{
    if (!Create(Template, parent))
        return false;
    // Holds a bare pointer to the panel, so the destructor has to clear it. It is set once the
    // window exists, since Refresh works on the controls.
    g_paperClient.changed = [this](bool hasOrdered) { Refresh(hasOrdered); };
    Arrange(0);
    ShowWindow(SW_SHOW);
    return true;
}

bool CTradePanel::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_tabs.SubclassDlgItem(PageTabs, this);
    m_list.SubclassDlgItem(RowList, this);
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    for (const char* page : { "持仓", "当日委托", "成交", "预埋单", "套利" })
        m_tabs.InsertItem(m_tabs.GetItemCount(), page);
    CheckDlgButton(DoubleClickBox, g_paperClient.GetChoices().ordersByDoubleClick);
    CheckDlgButton(QuantityBox, g_paperClient.GetChoices().takesBookQuantity);
    // Needs the tabs from above, as the selected one decides the columns; it also fills in the
    // first rows.
    ShowColumns();
    return true;
}

void CTradePanel::Arrange(int bottomMargin)
{
    if (!GetParent())
        return;
    const CRect room = GetParent()->GetClientRect();
    // Fills the page down to the margin that the terminal keeps for itself. A margin larger than
    // the page gives a height of 0, not a negative one.
    MoveWindow(0, 0, room.Width(), std::max(room.Height() - bottomMargin, 0));
}

void CTradePanel::OnSize(unsigned, int width, int height)
{
    // A size message can arrive while the window is still being created, before OnInitDialog has
    // attached the list.
    if (!m_list.m_hWnd)
        return;
    constexpr int gap = 6;
    int right = width - gap;
    // Placed from the right edge inwards. With a width of 600 and buttons 80 wide, the first
    // starts at 594 - 80 = 514 and the next one ends at 508.
    for (const int id : { AccountButton, StrategyButton, WithdrawButton, SellButton, BuyButton }) {
        const CSize size = GetDlgItem(id)->GetClientRect().Size();
        GetDlgItem(id)->MoveWindow(right - size.cx, gap, size.cx, size.cy);
        right -= size.cx + gap;
    }
    const int button = GetDlgItem(BuyButton)->GetClientRect().Height();
    const CSize label = GetDlgItem(AccountLabel)->GetClientRect().Size();
    // The label gets the width that the buttons have left, or none in a narrow window, and stands
    // at half their height.
    GetDlgItem(AccountLabel)->MoveWindow(gap + 2, gap + (button - label.cy) / 2, std::max(right - gap, 0), label.cy);
    const int tabs = m_tabs.GetClientRect().Height(), top = button + 2 * gap;
    right = width - gap;
    // The boxes share the line of the tabs, again from the right; the tabs get what remains, and
    // the list all the room below.
    for (const int id : { QuantityBox, DoubleClickBox }) {
        const CSize size = GetDlgItem(id)->GetClientRect().Size();
        GetDlgItem(id)->MoveWindow(right - size.cx, top + (tabs - size.cy) / 2, size.cx, size.cy);
        right -= size.cx + gap;
    }
    m_tabs.MoveWindow(gap, top, std::max(right - gap, 0), tabs);
    m_list.MoveWindow(gap, top + tabs, std::max(width - 2 * gap, 0), std::max(height - top - tabs - gap, 0));
}

// ---- Rows

std::vector<CTradePanel::Row> CTradePanel::MakeHoldings() const
{
    std::vector<Row> rows;
    const CPaperBook& book = g_paperClient.GetBook();
    const PriceLook live = GetPriceLook(), dim = MakeDim(live, m_list.GetBkColor());
    for (const PaperHolding& one : book.GetHoldings()) {
        const std::optional<double> known = g_paperClient.GetPrice(one.stock);
        // A price may be known and still be an old one. Such rows are drawn in the dim colours.
        const bool isFed = known && g_paperClient.IsFed(one.stock);
        const PriceLook& look = isFed ? live : dim;
        // Without a price the cost stands in, which makes the profit 0 and its colour neutral; the
        // cells themselves show "--".
        const double price = known.value_or(one.cost);
        // Rounded to cents before the sign is looked at: a cost of 10.123 against 10.20 for 300
        // shares gives +23.10. The limits of half a cent below then colour a row by the figure
        // that it shows.
        const double profit = std::round((price - one.cost) * one.quantity * 100) / 100 + 0.0; // never -0.00
        rows.push_back({ { one.stock.code, g_paperClient.GetName(one.stock), std::to_string(one.quantity),
                             std::to_string(book.GetFreeQuantity(one.stock)), PriceText(one.cost), known ? PriceText(price) : "--",
                             known ? text::Format("%.2f", price * one.quantity) : "--", known ? text::Format("%+.2f", profit) : "--" },
            0, 7,
            profit >= 0.005        ? look.rise
                : profit <= -0.005 ? look.fall
                                   : look.level,
            isFed });
    }
    return rows;
}

std::vector<CTradePanel::Row> CTradePanel::MakeOrders() const
{
    std::vector<Row> rows;
    for (const PaperOrder& one : g_paperClient.GetBook().GetOrders()) {
        // The order number is also the row's data. Refresh finds the row again by it, and
        // WithdrawRow withdraws by it.
        rows.push_back({ { TimeText(one.time), one.stock.code, g_paperClient.GetName(one.stock), SideText(one.side), PriceText(one.price),
                             std::to_string(one.quantity), std::to_string(one.dealt), StateText(one), std::to_string(one.number) },
            static_cast<std::uintptr_t>(one.number), 3, one.side == PaperBuy ? GetPriceLook().rise : GetPriceLook().fall });
    }
    // The book lists the oldest first and the page the newest. GetStock counts from the end for
    // the same reason, so the two must change together.
    std::ranges::reverse(rows);
    return rows;
}

std::vector<CTradePanel::Row> CTradePanel::MakeDeals() const
{
    std::vector<Row> rows;
    for (const PaperDeal& one : g_paperClient.GetBook().GetDeals()) {
        // Dividends and shares given have no time and no order, so those cells stay empty. In
        // colour they go with the purchases.
        rows.push_back(
            { { std::to_string(one.date), one.IsTrade() ? TimeText(one.time) : "", one.stock.code, one.stock.name, SideText(one.side),
                  PriceText(one.price), std::to_string(one.quantity), one.IsTrade() ? std::to_string(one.order) : "" },
                0, 4, one.side == PaperSell ? GetPriceLook().fall : GetPriceLook().rise });
    }
    std::ranges::reverse(rows);
    return rows;
}

std::vector<CTradePanel::Row> CTradePanel::MakePresets() const
{
    std::vector<Row> rows;
    // Kept in the order of the book, because GetPreset uses the row as an index into it.
    for (const PaperPreset& one : g_paperClient.GetBook().GetPresets()) {
        rows.push_back(
            { { one.stock.code, g_paperClient.GetName(one.stock), SideText(one.side), PriceText(one.price), std::to_string(one.quantity) },
                0, 2, one.side == PaperBuy ? GetPriceLook().rise : GetPriceLook().fall });
    }
    return rows;
}

std::vector<CTradePanel::Row> CTradePanel::MakeBatches() const
{
    std::vector<Row> rows;
    constexpr int profitCell = 6;
    const PriceLook live = GetPriceLook(), dim = MakeDim(live, m_list.GetBkColor());
    for (const PaperBatch& one : g_paperClient.GetBook().GetBatches()) {
        // The row carries the batch number, which EndBatch needs. The profit stays in a neutral
        // colour and is dimmed while the legs have no new quotes.
        rows.push_back({ { std::to_string(one.number), one.sold.stock.name, one.bought.stock.name, LotsText(one), SpreadText(one),
                             text::Format("%.2f", one.Margin()), ProfitText(one), one.isDealt ? "全部成交" : "未成交" },
            static_cast<std::uintptr_t>(one.number), profitCell, (g_paperClient.HasNewLegs(one) ? live : dim).level });
    }
    return rows;
}

// Gives rows without a number of their own an identity made from their first cells. The count
// behind the key tells equal rows apart: two equal presets hash "...|0" and "...|1". If the first
// is removed, the second becomes "...|0" and so inherits its identity; WithdrawRow takes care of
// that.
std::vector<CTradePanel::Row> CTradePanel::WithKeys(std::vector<Row> rows, size_t keyCells)
{
    std::map<std::string, int> alike;
    for (Row& row : rows) {
        std::string key;
        for (const std::string& cell : std::span(row.cells).first(keyCells))
            key += cell + "|";
        row.data = std::hash<std::string>()(key + std::to_string(alike[key]++));
    }
    return rows;
}

std::vector<CTradePanel::Row> CTradePanel::MakeRows() const
{
    constexpr size_t codeAndName = 2;
    switch (m_tabs.GetCurSel()) {
    case Orders: return MakeOrders();
    case Deals: return WithKeys(MakeDeals(), std::size(dealColumns));
    case Presets: return WithKeys(MakePresets(), std::size(presetColumns));
    case Batches: return MakeBatches();
    // A holding is known by code and name alone. Its quantity, price and profit change while it
    // stays the same holding, and as parts of the key they would lose the selection at each quote.
    default: return WithKeys(MakeHoldings(), codeAndName);
    }
}

void CTradePanel::ShowColumns()
{
    // Emptied before the columns change, so Refresh finds no selection and carries none over from
    // the page before. The remembered choice is dropped with it.
    m_list.DeleteAllItems();
    m_chosenRow = 0;
    while (m_list.GetColumnCount() > 0)
        m_list.DeleteColumn(0);
    for (const Column& column : columnsOf[std::clamp<int>(m_tabs.GetCurSel(), Holdings, Batches)])
        m_list.InsertColumn(m_list.GetColumnCount(), column.title, column.isText ? LVCFMT_LEFT : LVCFMT_RIGHT, column.width);
    Refresh();
}

// Rows come and go; the chosen one stays the one that the buttons sell or withdraw, and nothing takes its place.
// The list scrolls only to what the user has just ordered himself: for all else he may be about to click in it.
void CTradePanel::Refresh(bool hasOrdered)
{
    const CPaperBook& book = g_paperClient.GetBook();
    // A batch without a known profit is missing from the total, and the label then says so.
    const bool isWhole =
        std::ranges::all_of(book.GetBatches(), [](const PaperBatch& one) { return g_paperClient.GetProfit(one).has_value(); });
    SetDlgItemText(AccountLabel,
        book.IsOpen() ? text::Format("模拟交易  帐号 %s   可用 %.2f   总资产 %.2f%s", book.GetAccount().c_str(), book.GetFreeMoney(),
            g_paperClient.GetWealth(), isWhole ? "" : " (未计套利盈亏)")
                      : std::string("模拟交易  未登录"));
    for (const int id : { BuyButton, SellButton, WithdrawButton })
        EnableDlgItem(id, book.IsOpen() && (id != WithdrawButton || m_tabs.GetCurSel() == Orders || m_tabs.GetCurSel() >= Presets));
    SetDlgItemText(WithdrawButton, m_tabs.GetCurSel() == Batches ? "了结(&W)" : "撤单(&W)");
    EnableDlgItem(AccountButton, g_paperClient.GetAddins() && !g_paperClient.GetAddins()->GetFeatures().empty());

    // The chosen row is remembered by its data, not its position, before the texts are written
    // anew: a new order on top moves every other one down.
    const int selected = m_list.GetNextItem(-1, LVNI_SELECTED);
    const std::uintptr_t chosen = selected < 0 ? 0 : m_list.GetItemData(selected);
    const std::vector<Row> rows = MakeRows();
    constexpr int firstPrice = 5; // of a holding: behind it all follows the quotes
    const COLORREF dimFigures = MakeDim(GetPriceLook(), m_list.GetBkColor()).level;
    const int before = m_list.GetItemCount(), count = static_cast<int>(rows.size());
    // Rows are reused in place and only the surplus is cut off at the end, so the list keeps its
    // scroll position.
    while (m_list.GetItemCount() > count)
        m_list.DeleteItem(m_list.GetItemCount() - 1);
    for (int i = 0; i < count; ++i) {
        const Row& row = rows[static_cast<size_t>(i)];
        if (i >= m_list.GetItemCount())
            m_list.InsertItem(i, row.cells[0]);
        for (int cell = 0; cell < static_cast<int>(row.cells.size()); ++cell) {
            // Writes only the cells whose text differs, so a quote that moves one figure leaves
            // the others untouched.
            if (m_list.GetItemText(i, cell) != row.cells[static_cast<size_t>(cell)])
                m_list.SetItemText(i, cell, row.cells[static_cast<size_t>(cell)]);
        }
        m_list.SetItemData(i, row.data);
        for (int cell = firstPrice; cell < static_cast<int>(row.cells.size()); ++cell)
            m_list.SetItemColors(i, cell, row.isFed ? 0xFFFFFFFF : dimFigures);
        // Comes after the loop, which would otherwise paint over the colour of the profit in a
        // holding.
        m_list.SetItemColors(i, row.coloredCell, row.color);
    }
    // Moves the selection to where the row stands now. If it has gone, SelectRow finds no match
    // and clears the selection, so the buttons don't act on the row that has moved up.
    if (chosen && (selected >= count || m_list.GetItemData(selected) != chosen))
        SelectRow(chosen);
    const bool isNewestFirst = m_tabs.GetCurSel() == Orders || m_tabs.GetCurSel() == Deals;
    // The newest row is the first one on the two reversed pages and the last one elsewhere.
    if (hasOrdered && count > before)
        m_list.EnsureVisible(isNewestFirst ? 0 : count - 1, false);
}

void CTradePanel::SelectRow(std::uintptr_t data)
{
    // Visits every row, since the old selection has to be cleared as well. A value that no row
    // carries leaves nothing chosen.
    for (int row = 0; row < m_list.GetItemCount(); ++row) {
        const bool isMeant = m_list.GetItemData(row) == data;
        m_list.SetItemState(row, isMeant ? unsigned { LVIS_SELECTED | LVIS_FOCUSED } : 0, LVIS_SELECTED | LVIS_FOCUSED);
    }
}

void CTradePanel::ShowPresets()
{
    m_tabs.SetCurSel(Presets);
    // Setting the tab from code sends no TCN_SELCHANGE, so OnPage isn't called and the columns
    // have to be changed here.
    ShowColumns();
}

void CTradePanel::ShowInstrument(const PaperStock& stock)
{
    m_tabs.SetCurSel(Orders);
    ShowColumns();
    int chosen = 0; // the newest of its orders that is open, else the newest
    bool isOpen = false;
    for (const PaperOrder& order : g_paperClient.GetBook().GetOrders()) {
        // Orders come oldest first. An open one replaces whatever was found before; a finished one
        // does so only while none is open. With 4 open, 6 open and 7 finished the choice is 6;
        // with 4 and 7 both finished it is 7.
        if (order.stock == stock && (order.Open() > 0 || !isOpen)) {
            chosen = order.number;
            isOpen = order.Open() > 0;
        }
    }
    SelectRow(static_cast<std::uintptr_t>(chosen));
    m_list.EnsureVisible(m_list.GetNextItem(-1, LVNI_SELECTED), false);
    m_list.SetFocus();
}

// ---- Commands

// The list tells of a choice also when it only finds the chosen row again at another place.
void CTradePanel::OnRowChosen(NMHDR* header, LRESULT*)
{
    const int row = m_list.GetNextItem(-1, LVNI_SELECTED);
    // A click on the same row gets past this check and renews the count of page turns, so that the
    // row is meant again. A mere change of state on that row doesn't.
    if (row < 0 || (header->code == LVN_ITEMCHANGED && m_list.GetItemData(row) == m_chosenRow))
        return;
    m_chosenRow = m_list.GetItemData(row);
    m_turnsAtChoice = g_paperClient.CountPageTurns();
}

// Of the row that is meant for an order; -1: the instrument in front is, once the user has turned to it. What a sorted list has put below
// its mark, or a page that turns by itself has brought, he hasn't. And he can't sell what he doesn't hold.
int CTradePanel::GetOrderedRow(int side) const
{
    const auto isHeld = [](const std::optional<PaperStock>& shown) {
        return shown && std::ranges::count(g_paperClient.GetBook().GetHoldings(), *shown, &PaperHolding::stock) > 0;
    };
    const int page = m_tabs.GetCurSel();
    const bool hasTurnedToPage = g_paperClient.CountPageTurns() != m_turnsAtChoice;
    // A chosen holding stays meant for a sale even after the user has turned to another
    // instrument, as long as he doesn't hold that one. If he does, the sale is for the instrument
    // in front.
    const bool sellsHolding = side == PaperSell && page == Holdings && !isHeld(g_paperClient.GetShownInstrument());
    // A spread has two instruments and can't fill a form for one, so that page gives -1 whatever
    // is selected.
    return page != Batches && (sellsHolding || !hasTurnedToPage) ? m_list.GetNextItem(-1, LVNI_SELECTED) : -1;
}

void CTradePanel::LeaveRowBeside(const PaperStock& ordered)
{
    // Brings the rows in line with the book before GetStock uses the position as an index.
    Refresh();
    const int row = m_list.GetNextItem(-1, LVNI_SELECTED);
    if (row < 0 || (m_tabs.GetCurSel() != Batches && GetStock(row) == ordered))
        return;
    // Forgotten before the state changes, so a later choice of the same row counts as new. The
    // index -1 addresses all rows at once.
    m_chosenRow = 0;
    m_list.SetItemState(-1, 0, LVIS_SELECTED);
}

// An order that lies ready is sent as it is.
void CTradePanel::OpenForm(int side)
{
    Refresh();
    COrderDlg form(this);
    std::optional<PaperPreset> preset;
    form.side = side;
    const int row = GetOrderedRow(side);
    // From here the order is either for the row or for the instrument in front, which may be
    // missing; the form then opens without a code.
    const auto stock = row >= 0 ? std::optional(GetStock(row)) : g_paperClient.GetShownInstrument();
    if (row < 0)
        LeaveRowBeside(stock.value_or(PaperStock {}));
    if (stock) {
        form.market = stock->market;
        form.code = stock->code;
        // A preset lends its price and quantity only to its own side. The sell button on a preset
        // to buy opens a form with just the stock.
        if (row >= 0 && m_tabs.GetCurSel() == Presets && GetPreset(row).side == side) {
            preset = GetPreset(row);
            const auto terms = g_paperClient.GetTerms(form.code, form.market);
            form.price = text::Format("%.*f", terms ? terms->decimals : 3, preset->price);
            form.quantity = std::to_string(preset->quantity);
        }
    }
    // The preset was copied before the form ran, as the list may change meanwhile. It is removed
    // only after the order was accepted; a cancelled form leaves it waiting.
    if (form.DoModal() == IDOK && preset)
        g_paperClient.RemovePreset(*preset);
    LeaveButton(row >= 0);
}

// The keys are for the row or the page that was meant, not for the button that was clicked.
void CTradePanel::LeaveButton(bool isForRow)
{
    const bool hasRow = isForRow && m_list.GetItemCount() > 0;
    CWnd* meant = hasRow || g_paperClient.IsPageCovered() ? &m_list : GetMainWnd();
    // Moves the focus only if a button has it, so a focus that is already elsewhere isn't taken
    // away.
    if (meant && dynamic_cast<CButton*>(GetFocus()))
        meant->SetFocus();
}

PaperStock CTradePanel::GetStock(int row) const
{
    const CPaperBook& book = g_paperClient.GetBook();
    const auto at = static_cast<size_t>(row);
    switch (m_tabs.GetCurSel()) {
    // Row 0 is the last order of the book: with 5 orders, row 1 is index 3. The row must exist and
    // the list must be fresh. Batches would fall through to the holdings, so callers leave that
    // page out beforehand.
    case Orders: return book.GetOrders().rbegin()[row].stock;
    case Deals: return book.GetDeals().rbegin()[row].stock;
    case Presets: return book.GetPresets()[at].stock;
    default: return book.GetHoldings()[at].stock;
    }
}

PaperPreset CTradePanel::GetPreset(int row) { return g_paperClient.GetBook().GetPresets()[static_cast<size_t>(row)]; }

bool CTradePanel::ConfirmClosing(const PaperBatch& batch)
{
    // Closing turns the spread round: what was sold is bought back and what was bought is sold,
    // hence the crossed names and quantities.
    const std::string question = text::Format("%s:\r\n买入 %s %d手\r\n卖出 %s %d手\r\n目前盈亏%s元, 确定吗?",
        g_paperClient.HasExpired(batch) ? "合约已到期, 按最后的行情平仓" : "按成交时的行情平仓", batch.sold.stock.name.c_str(),
        batch.sold.quantity, batch.bought.stock.name.c_str(), batch.bought.quantity, ProfitText(batch).c_str());
    return MessageBox(question, "模拟交易 - 套利", MB_OKCANCEL | MB_ICONQUESTION) == IDOK;
}

// What the user is to be told, if anything. A spread that was dealt is closed, one that waits is cancelled.
std::string CTradePanel::WithdrawRow(int row)
{
    const CPaperBook& book = g_paperClient.GetBook();
    // The number of an order or a batch. On the page of presets the data is a hash instead, which
    // is why that branch goes by the position.
    const auto number = static_cast<int>(m_list.GetItemData(row));
    if (m_tabs.GetCurSel() == Presets) {
        std::string why = g_paperClient.RemovePreset(GetPreset(row));
        if (why.empty())
            SelectRow(0); // else one that is exactly alike would be chosen now
        return why;
    }
    if (m_tabs.GetCurSel() == Batches) {
        // A copy, because messages go on being handled while the question is open and the book may
        // change under a reference.
        const PaperBatch batch = book.GetBatches()[static_cast<size_t>(row)];
        // Asked first, so the user doesn't confirm a closing that would then be refused.
        if (std::string why = batch.isDealt ? g_paperClient.CheckClosing(batch) : ""; !why.empty())
            return why;
        const std::string asked = ProfitText(batch);
        if (batch.isDealt && !ConfirmClosing(batch))
            return "";
        // Worked out again after the question. If the quotes have moved while it was open, the
        // user is told the result that differs from the one he agreed to.
        const std::string profit = ProfitText(batch);
        std::string why = g_paperClient.EndBatch(number, !batch.isDealt);
        return why.empty() && profit != asked ? "已按最新行情平仓, 盈亏" + profit + "元。" : why;
    }
    return g_paperClient.Withdraw(number);
}

void CTradePanel::OnWithdraw()
{
    Refresh(); // the account may have been read anew since, with the changes of another program
    const int row = m_list.GetNextItem(-1, LVNI_SELECTED);
    // With 10 as the top row and 8 rows to a page, rows 10 to 17 are in sight. A row outside is
    // brought into view and nothing is withdrawn until the next click.
    if (row >= 0 && (row < m_list.GetTopIndex() || row >= m_list.GetTopIndex() + m_list.GetCountPerPage())) {
        m_list.EnsureVisible(row, false); // newer ones have moved it out of sight: the user looks at it first
        return LeaveButton(true);
    }
    const std::string why = row < 0 ? "请先选中一个委托!" : WithdrawRow(row);
    LeaveButton(true);
    if (!why.empty())
        MessageBox(why, "模拟交易", MB_ICONWARNING | MB_PASSING);
}

// The second half of a double click: it would withdraw what the first has only brought into sight.
void CTradePanel::OnWithdrawAgain() { LeaveButton(true); }

void CTradePanel::OnAccount()
{
    CRect button;
    GetDlgItem(AccountButton)->GetWindowRect(&button);
    // The menu opens at the lower left corner of the button, in screen coordinates. Without
    // add-ins nothing happens.
    if (CAddinPort* addins = g_paperClient.GetAddins())
        addins->ShowMenu(*this, { button.left, button.bottom });
}

void CTradePanel::OnChoice()
{
    Keep({ IsDlgButtonChecked(DoubleClickBox) != 0, IsDlgButtonChecked(QuantityBox) != 0, g_paperClient.GetChoices().strategy });
    // Asks for the buying side, as the exception for selling a holding doesn't matter here: the
    // keys go back to the row only if the user hasn't turned away from it.
    LeaveButton(GetOrderedRow(PaperBuy) >= 0);
}

void CTradePanel::OnStrategy()
{
    // Works on a copy, so a cancelled dialog changes nothing and the two boxes keep their values
    // when the strategy is saved.
    PaperChoices choices = g_paperClient.GetChoices();
    CStrategyDlg dialog(this, choices.strategy);
    if (dialog.DoModal() == IDOK) {
        choices.strategy = dialog.strategy;
        Keep(choices);
    }
    LeaveButton(GetOrderedRow(PaperBuy) >= 0);
}

void CTradePanel::Keep(const PaperChoices& choices)
{
    if (!g_paperClient.SetChoices(choices))
        MessageBox("设置不能存盘!\n" + files::LastErrorText(), "模拟交易", MB_OK | MB_ICONWARNING);
}

void CTradePanel::OnPage(NMHDR*, LRESULT*) { ShowColumns(); }

void CTradePanel::OnRowDoubleClicked(NMHDR*, LRESULT*)
{
    // The book may have changed since the list was last filled, and both branches below go by the
    // position of the row.
    Refresh();
    const int row = m_list.GetNextItem(-1, LVNI_SELECTED);
    if (row >= 0 && m_tabs.GetCurSel() == Holdings)
        OnSell();
    else if (row >= 0 && m_tabs.GetCurSel() == Presets)
        OpenForm(GetPreset(row).side);
}
