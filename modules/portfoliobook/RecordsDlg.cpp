/*
 * Lets the user enter and delete trades and shows what they add up to at current prices. A change
 * is made on a copy of the records and handed to Take, which checks the sums, writes the file and
 * only then adopts the copy and redraws both lists. A timer values the positions again every
 * second and looks for a price to offer for the typed code. m_records stays sorted by date, as
 * both the sums and the deletion by row depend on it.
 */
#include "modules/portfoliobook/RecordsDlg.h"

#include "modules/api/CodeKind.h"
#include "modules/common/TitlePage.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/TypedNumber.h"

#include <bit>
#include <cmath>

namespace
{

constexpr char unknown[] = "--";
constexpr int shenzhen = 0, shanghai = 1;
constexpr int PriceTimer = 1;
constexpr unsigned pricePeriod = 1000;

// Adding 0.0 turns a negative zero into a plain one: -0.001 rounds to -0 and would otherwise read
// "-0.00".
std::string Money(double amount) { return text::Format("%.2f", std::round(amount * 100) / 100 + 0.0); }
std::string Price(double price) { return text::Format("%.3f", price); }

// The first columns hold texts, the others figures.
void MakeColumns(CListCtrl& list, int texts, std::initializer_list<const char*> titles)
{
    constexpr int scrollRoom = 20;
    // Equal widths, with room set aside so that a vertical scroll bar doesn't bring up a
    // horizontal one.
    const int width = (list.GetClientRect().Width() - scrollRoom) / static_cast<int>(titles.size());
    list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    for (const char* title : titles)
        list.InsertColumn(list.GetColumnCount(), title, list.GetColumnCount() < texts ? LVCFMT_LEFT : LVCFMT_RIGHT, width);
}

void FillRow(CListCtrl& list, int row, const std::vector<std::string>& cells)
{
    for (size_t column = 0; column < cells.size(); ++column)
        list.SetItemText(row, static_cast<int>(column), cells[column]);
}

// The book counts yuan and shares: it knows no rates of exchange for B shares, and no sizes of contracts. What repos are quoted in is a
// yearly rate of interest.
bool IsCountedInYuan(int market, std::string_view code)
{
    // The market -1 that FindMarket gives for an unknown code is turned down here too.
    return (market == shenzhen || market == shanghai) && !IsBShareKind(GetCodeKind(market, code)) && !IsRepoCode(market, code);
}

} // namespace

BEGIN_MESSAGE_MAP(CRecordsDlg, CDialog)
    ON_WM_TIMER()
    ON_BN_CLICKED(BuyButton, OnBuy)
    ON_BN_CLICKED(SellButton, OnSell)
    ON_BN_CLICKED(DeleteButton, OnDelete)
    ON_EN_CHANGE(CodeEdit, OnCodeTyped)
    ON_EN_CHANGE(PriceEdit, OnPriceTyped)
END_MESSAGE_MAP()

CRecordsDlg::CRecordsDlg(
    CWnd* owner, std::string file, InstrumentPriceCallback prices, ModuleDataCallback data, int market, std::string code, int today)
    : CDialog(IDD, owner), m_file(std::move(file)), m_prices(prices), m_market(market), m_code(std::move(code)), m_today(today),
      m_records(ReadInvestmentRecords(m_file))
{
    m_terminal.Use(data);
}

bool CRecordsDlg::OnInitDialog()
{
    constexpr int mostDigits = 9;
    CDialog::OnInitDialog();
    m_positions.SubclassDlgItem(PositionList, this);
    m_list.SubclassDlgItem(RecordList, this);
    MakeColumns(m_positions, 2, { "代码", "名称", "持有数量", "成本价", "现价", "浮动盈亏", "已实现盈亏" });
    MakeColumns(m_list, 4, { "日期", "代码", "名称", "买卖", "价格", "数量", "费用" });
    for (const int edit : { CodeEdit, PriceEdit, FeeEdit })
        static_cast<CEdit*>(GetDlgItem(edit))->SetLimitText(mostDigits);
    DatePicker().SetDate(m_today);
    SetDlgItemText(CodeEdit, m_code);
    // After the code is set, since it reads the code back from the field.
    OfferPrice(1);
    ShowPositions();
    ShowRecords();
    SetTimer(PriceTimer, pricePeriod);
    GetDlgItem(m_code.empty() ? CodeEdit : QuantityEdit)->SetFocus();
    // False because the focus was set above: on the code if none was given, else on the quantity.
    return false;
}

CDateTimeCtrl& CRecordsDlg::DatePicker() { return *static_cast<CDateTimeCtrl*>(GetDlgItem(DateField)); }

CRecordsDlg::Instrument CRecordsDlg::Ask(int market, std::string code) const
{
    char name[32] = {};
    int last = 0, before = 0;
    // An empty name, or one that merely repeats the beginning of the code, counts as no
    // instrument; starts_with is true for both. The empty result has no name, which is what
    // FindMarket tests.
    if (!m_prices || code.empty() || !m_prices(code.data(), static_cast<short>(market), name, &last, &before) || code.starts_with(name))
        return {};
    // The callback's integers carry the bits of floats, so they are reinterpreted and not
    // converted.
    const float traded = std::bit_cast<float>(last);
    // Before the first trade of the day the previous close serves to value the holdings, and
    // isTraded tells OfferPrice not to offer it.
    return { name, traded > 0 ? traded : std::bit_cast<float>(before), traded > 0 };
}

// Shenzhen comes first: its shares have the codes of Shanghai's indexes.
int CRecordsDlg::FindMarket(const std::string& code) const
{
    // The code that the dialog was opened with is tried in its own market first, so an index or
    // share of the same code isn't mistaken for it.
    for (const int market : { code == m_code ? m_market : shenzhen, shenzhen, shanghai }) {
        if (!Ask(market, code).name.empty())
            return market;
    }
    return -1;
}

// The first look may find a price of hours ago, and has the terminal ask for that of now.
void CRecordsDlg::OnCodeTyped()
{
    constexpr int looksUntilPriceOfNow = 3;
    OfferPrice(looksUntilPriceOfNow);
}

// The last close is no offer: today's price may be on its way.
void CRecordsDlg::OfferPrice(int looksToCome)
{
    const std::string code = GetDlgItemText(CodeEdit);
    const int market = FindMarket(code);
    const Instrument instrument = market < 0 ? Instrument() : Ask(market, code);
    const std::string offered = instrument.isTraded ? Price(instrument.price) : "";
    // Set only when it differs, because each setting raises EN_CHANGE and would disturb the caret.
    if (offered != GetDlgItemText(PriceEdit)) {
        SetDlgItemText(PriceEdit, offered);
        if (GetFocus() == GetDlgItem(PriceEdit))
            static_cast<CEdit*>(GetDlgItem(PriceEdit))->SetSel(0, -1); // what is typed takes its place
    }
    // With a price found, a count of 3 leads to three more looks by the timer, with 2, 1 and 0 to
    // come. With none, the count stays at 1 or more, so the timer goes on looking.
    m_looksToCome = offered.empty() ? std::max(looksToCome, 1) : looksToCome; // a slow host may take longer
}

void CRecordsDlg::OnTimer(std::uintptr_t)
{
    ShowPositions();
    if (m_looksToCome > 0)
        OfferPrice(m_looksToCome - 1);
}

std::optional<std::vector<InvestmentPosition>> CRecordsDlg::Sum(const std::vector<InvestmentRecord>& records) const
{
    const auto dividendsOf = [this](int market, const std::string& code) {
        return m_terminal.GetDividends({ .code = code, .market = static_cast<short>(market) });
    };
    return SumInvestments(records, dividendsOf, m_today);
}

// The rows stay where they are while the prices move.
void CRecordsDlg::ShowPositions()
{
    const auto positions = Sum(m_records);
    // Surplus rows go from the end and the others are refilled in place, so selection and
    // scrolling survive the timer. Without valid sums all rows go.
    while (m_positions.GetItemCount() > (positions ? std::ssize(*positions) : 0))
        m_positions.DeleteItem(m_positions.GetItemCount() - 1);
    if (!positions)
        return (void)SetDlgItemText(SumLabel, "记录有误: 卖出数量超过了当时的持有数量!");
    double floating = 0, realized = 0;
    bool areAllPriced = true, hasDividends = false;
    int row = 0;
    for (const InvestmentPosition& held : *positions) {
        const Instrument instrument = Ask(held.market, held.code);
        const auto shares = static_cast<double>(held.quantity);
        // A holding that is sold out needs no price, so a missing one doesn't spoil the total.
        const bool isValued = instrument.price > 0 || held.quantity == 0;
        // 1000 shares that cost 10050 with fees, at a price of 10.50, give 10500 - 10050 = 450.
        const double profit = instrument.price * shares - held.cost;
        if (row == m_positions.GetItemCount())
            m_positions.InsertItem(row, "");
        FillRow(m_positions, row++,
            { held.code, instrument.name, std::to_string(held.quantity), held.quantity > 0 ? Price(held.cost / shares) : unknown,
                instrument.price > 0 ? Price(instrument.price) : unknown, isValued ? Money(profit) : unknown, Money(held.realized) });
        // Also adds the meaningless profit of a holding without a price, but areAllPriced then has
        // the total shown as unknown.
        floating += profit;
        realized += held.realized;
        areAllPriced &= isValued;
        hasDividends |= held.hasDividends;
    }
    SetDlgItemText(SumLabel,
        "浮动盈亏 " + (areAllPriced ? Money(floating) : unknown) + "   已实现盈亏 " + Money(realized)
            + (hasDividends ? "   (已计入分红和送转股)" : ""));
}

// The newest on top.
void CRecordsDlg::ShowRecords()
{
    m_list.DeleteAllItems();
    for (const InvestmentRecord& one : m_records) {
        // Each record goes in at row 0, so the last one ends up on top. OnDelete counts on this
        // order.
        FillRow(m_list, m_list.InsertItem(0, ""),
            { DateText(one.date), one.code, Ask(one.market, one.code).name, one.quantity > 0 ? "买入" : "卖出", Price(one.price),
                std::to_string(std::llabs(one.quantity)), Money(one.fee) });
    }
}

void CRecordsDlg::Refuse(std::string_view why, int control)
{
    MessageBox(why, "投资记录", MB_OK | MB_ICONWARNING);
    GetDlgItem(control)->SetFocus();
}

bool CRecordsDlg::Take(std::vector<InvestmentRecord> records)
{
    // Refuses only a change that breaks sums which were right before. A file that already sells
    // too much can still be mended record by record.
    const bool breaksSums = Sum(m_records) && !Sum(records);
    // Written before m_records is replaced, so after a failure the lists and the memory still show
    // what is in the file.
    if (breaksSums || !WriteInvestmentRecords(m_file, records)) {
        Refuse(breaksSums ? "卖出数量不能超过当时的持有数量!" : "投资记录不能存盘!\n" + files::LastErrorText(), QuantityEdit);
        return false;
    }
    m_records = std::move(records);
    ShowPositions();
    ShowRecords();
    return true;
}

void CRecordsDlg::Add(bool isSale)
{
    const auto typed = [this](int edit) { return std::string(text::Trim(GetDlgItemText(edit))); };
    // Input that can't be read gets a value that a check below turns down: 0 for quantity and
    // price, -1 for the fee. An empty fee is allowed and means 0.
    InvestmentRecord record { DatePicker().GetDate(), FindMarket(typed(CodeEdit)), typed(CodeEdit),
        ReadTypedQuantity(typed(QuantityEdit)).value_or(0), ReadTypedNumber(typed(PriceEdit)).value_or(0),
        typed(FeeEdit).empty() ? 0 : ReadTypedNumber(typed(FeeEdit)).value_or(-1) };
    if (!IsCountedInYuan(record.market, record.code))
        return Refuse("请输入以人民币计价的深沪品种的代码!", CodeEdit);
    // Written as a negation so that a value that is not a number is refused too.
    if (!(record.price > 0))
        return Refuse("请输入正确的价格!", PriceEdit);
    if (record.quantity <= 0)
        return Refuse("请输入正确的数量!", QuantityEdit);
    if (!(record.fee >= 0))
        return Refuse("请输入正确的费用!", FeeEdit);
    // The sign is set after the check, so the user types a positive number for sales as well.
    if (isSale)
        record.quantity = -record.quantity;
    std::vector<InvestmentRecord> records = m_records;
    // Goes behind the records of the same date, which keeps the order that SumInvestments needs
    // and lets a sale follow a purchase entered earlier for that day.
    records.insert(std::ranges::upper_bound(records, record.date, {}, &InvestmentRecord::date), record);
    // Only the quantity is cleared, which guards against entering the same trade twice; the other
    // fields stay for the next one.
    if (Take(std::move(records)))
        SetDlgItemText(QuantityEdit, "");
}

void CRecordsDlg::OnDelete()
{
    const int row = m_list.GetNextItem(-1, LVNI_SELECTED);
    if (row < 0)
        return Refuse("请先选中一条记录!", RecordList);
    if (MessageBox("确定删除这条记录吗?", "投资记录", MB_OKCANCEL | MB_ICONQUESTION) != IDOK)
        return;
    std::vector<InvestmentRecord> records = m_records;
    // The rows run backwards: with 5 records, row 0 is index 4 and row 4 is index 0.
    records.erase(records.end() - 1 - row);
    // Taking out a purchase can leave a later sale without enough shares; Take then refuses and
    // the record stays.
    Take(std::move(records));
}
