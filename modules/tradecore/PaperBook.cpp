#include "modules/tradecore/PaperBook.h"

#include "modules/api/CodeKind.h"
#include "modules/utilkit/Passwords.h"
#include "platform/base/Base.h"
#include "platform/base/IniDocument.h"
#include "platform/base/Replacement.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr char accountSection[] = "Account";
constexpr char pricesSection[] = "LastPrices"; // not in the lines of the spreads, where an older program would take them for damage
constexpr char lastLine[] = "[End]\r\n";       // a file that was cut lacks it
constexpr int formWithLastLine = 2;
constexpr size_t mostDeals = 3000, mostPresets = 200, mostBatches = 100;
constexpr double marginShare = 0.12; // of the larger leg of a spread

int SecondsOf(int time) { return time / 10000 * 3600 + time / 100 % 100 * 60 + time % 100; }

std::string FileOf(std::string_view folder, std::string_view account) { return files::SafePath(folder, std::string(account) + ".ini"); }

double Cents(double money) { return std::round(money * 100) / 100; }

bool IsAuctioned(ModuleMarketPhase phase) { return phase == MarketOpened || phase == MarketClosing; }

double Exact(double price) { return std::round(price * 1000) / 1000; } // it came as a float

// What a holding cost is less by the cash, so that its profit counts that, too.
void Credit(double& money, PaperHolding& holding, const MarketDividend& dividend, std::vector<PaperDeal>& lines)
{
    const double cash = Cents(dividend.cash * holding.quantity);
    const int given = static_cast<int>(dividend.SharesFor(holding.quantity));
    const auto add = [&](PaperSide side, double price, int quantity) {
        lines.push_back({ .date = dividend.date, .stock = holding.stock, .side = side, .price = price, .quantity = quantity });
    };
    if (cash > 0)
        add(PaperDividendPaid, dividend.cash, holding.quantity);
    if (given != 0)
        add(PaperSharesGiven, 0, given);
    money = Cents(money + cash);
    holding.cost = (holding.cost * holding.quantity - cash) / (holding.quantity + given);
    holding.quantity += given;
}

bool DealBatch(PaperBatch& batch, const PaperLegs& now)
{
    constexpr double tiny = 0.0015;
    const PaperBatch::Leg &sale = batch.sold, &purchase = batch.bought;
    if (now.sold.phase != MarketDeals || now.bought.phase != MarketDeals)
        return false;
    const double sold = Exact(now.sold.last), bought = Exact(now.bought.last);
    // In money: a point of a future is worth more than one of a fund.
    const double better = sale.pointValue * (sold - sale.price) - purchase.pointValue * (bought - purchase.price);
    if (sold <= 0 || bought <= 0 || better < -tiny * std::min(sale.pointValue, purchase.pointValue))
        return false;
    batch.sold.price = batch.sold.last = sold;
    batch.bought.price = batch.bought.last = bought;
    return batch.isDealt = true;
}

// ---- Lines of the file: fields between bars

class CFields
{
public:
    explicit CFields(std::string_view line) : m_fields(text::Split(line, '|')) {}

    std::string Text() { return std::string(Next()); }
    int Int() { return text::ToInt(Next()); }
    double Double() { return text::ToDouble(Next()); }
    PaperStock Stock()
    {
        PaperStock stock;
        stock.market = Int();
        stock.code = Text();
        stock.name = Text();
        return stock;
    }
    bool AreAll() const { return m_next == m_fields.size(); }

private:
    std::string_view Next()
    {
        const size_t at = m_next++;
        return at < m_fields.size() ? m_fields[at] : std::string_view();
    }

    std::vector<std::string_view> m_fields;
    size_t m_next = 0;
};

std::string StockText(const PaperStock& stock)
{
    return text::Format("%d|%s|%s", stock.market, stock.code.c_str(), text::Replace(stock.name, "|", " ").c_str());
}

std::string Line(const PaperHolding& one)
{
    return text::Format("%s|%d|%.6f|%d|%d", StockText(one.stock).c_str(), one.quantity, one.cost, one.lastBuy, one.boughtThen);
}
std::string Line(const PaperOrder& one)
{
    return text::Format("%d|%d|%d|%s|%d|%.4f|%d|%d|%d", one.number, one.date, one.time, StockText(one.stock).c_str(), one.side, one.price,
        one.quantity, one.dealt, one.withdrawn);
}
std::string Line(const PaperDeal& one)
{
    return text::Format(
        "%d|%d|%d|%s|%d|%.4f|%d", one.order, one.date, one.time, StockText(one.stock).c_str(), one.side, one.price, one.quantity);
}
std::string Line(const PaperPreset& one)
{
    return text::Format("%s|%d|%.4f|%d", StockText(one.stock).c_str(), one.side, one.price, one.quantity);
}
std::string Line(const PaperBatch& one)
{
    std::string line = text::Format("%d|%d", one.number, one.isDealt);
    for (const PaperBatch::Leg* leg : { &one.sold, &one.bought })
        line += text::Format("|%s|%d|%.4f|%.4f", StockText(leg->stock).c_str(), leg->quantity, leg->pointValue, leg->price);
    return line + text::Format("|%d", one.date);
}

bool Parse(CFields& fields, PaperPreset& one)
{
    one = { fields.Stock(), fields.Int(), fields.Double(), fields.Int() };
    return one.quantity > 0;
}
bool Parse(CFields& fields, PaperBatch& one)
{
    one.number = fields.Int();
    one.isDealt = fields.Int() != 0;
    for (PaperBatch::Leg* leg : { &one.sold, &one.bought })
        *leg = { fields.Stock(), fields.Int(), fields.Double(), fields.Double() };
    constexpr int longAgo = 1;
    one.date = fields.AreAll() ? longAgo : fields.Int(); // older files don't tell the day
    return one.number > 0;
}
bool Parse(CFields& fields, PaperHolding& one)
{
    one.stock = fields.Stock();
    one.quantity = fields.Int();
    one.cost = fields.Double();
    one.lastBuy = fields.Int();
    one.boughtThen = fields.Int();
    return one.quantity > 0;
}
bool Parse(CFields& fields, PaperOrder& one)
{
    one.number = fields.Int();
    one.date = fields.Int();
    one.time = fields.Int();
    one.stock = fields.Stock();
    one.side = fields.Int();
    one.price = fields.Double();
    one.quantity = fields.Int();
    one.dealt = fields.Int();
    one.withdrawn = fields.Int();
    return one.number > 0 && one.quantity > 0 && one.Open() >= 0;
}
bool Parse(CFields& fields, PaperDeal& one)
{
    one.order = fields.Int();
    one.date = fields.Int();
    one.time = fields.Int();
    one.stock = fields.Stock();
    one.side = fields.Int();
    one.price = fields.Double();
    one.quantity = fields.Int();
    return one.quantity > 0 || one.side == PaperSharesGiven;
}

template <typename Record>
void AppendSection(std::string& file, const char* section, const std::vector<Record>& records)
{
    file += text::Format("[%s]\r\n", section);
    for (size_t i = 0; i < records.size(); ++i)
        file += std::to_string(i + 1) + "=" + Line(records[i]) + "\r\n";
}

template <typename Record>
bool ParseLine(std::string_view line, Record& record)
{
    CFields fields(line);
    return Parse(fields, record) && fields.AreAll();
}

// In an older file a name may end with half a character, which takes the bar behind it.
std::string WithWholeNames(std::string line)
{
    for (size_t bar = line.find('|'); bar != std::string::npos; bar = line.find('|', bar + 1)) {
        if (!text::IsCharStart(line, bar))
            line[bar - 1] = '?';
    }
    return line;
}

// False where a line isn't one: an account that lost half its lines must not go on as if it were whole.
template <typename Record>
bool ReadSection(const ini::CDocument& file, const char* section, std::vector<Record>& records)
{
    for (const ini::Entry& entry : file.Entries(section)) {
        Record record;
        if (!ParseLine(WithWholeNames(entry.value), record) && !ParseLine(entry.value, record = {}))
            return false;
        records.push_back(record);
    }
    return true;
}

void AppendPrices(std::string& file, const std::vector<PaperBatch>& batches)
{
    file += text::Format("[%s]\r\n", pricesSection);
    for (const PaperBatch& batch : batches)
        file += text::Format("%d=%.4f|%.4f\r\n", batch.number, batch.sold.last, batch.bought.last);
}

// An older file has none: then those of the opening are the last ones known.
void ReadPrices(const ini::CDocument& file, std::vector<PaperBatch>& batches)
{
    for (PaperBatch& batch : batches) {
        CFields fields(file.Value(pricesSection, std::to_string(batch.number)));
        const double sold = fields.Double(), bought = fields.Double();
        const bool isKnown = sold > 0 && bought > 0;
        batch.sold.last = isKnown ? sold : batch.sold.price;
        batch.bought.last = isKnown ? bought : batch.bought.price;
    }
}

bool IsWhole(const ini::CDocument& file, std::string_view bytes)
{
    if (text::ToInt(file.Value(accountSection, "Form")) >= formWithLastLine)
        return bytes.ends_with(lastLine);
    return bytes.find("[Deals]") != std::string_view::npos && bytes.ends_with('\n'); // all that the first form can tell
}

} // namespace

// ---- The file

bool CPaperBook::Read(std::string_view bytes, State& state)
{
    const ini::CDocument file(bytes);
    state.password = file.Value(accountSection, "Password");
    state.money = text::ToDouble(file.Value(accountSection, "Money"));
    state.lastOrder = text::ToInt(file.Value(accountSection, "LastOrder"));
    state.lastDay = text::ToInt(file.Value(accountSection, "LastDay"));
    const bool isRead = IsWhole(file, bytes) && !state.password.empty() && ReadSection(file, "Holdings", state.holdings)
        && ReadSection(file, "Orders", state.orders) && ReadSection(file, "Deals", state.deals)
        && ReadSection(file, "Presets", state.presets) && ReadSection(file, "Batches", state.batches);
    ReadPrices(file, state.batches);
    return isRead;
}

// Another program may have the same account open: each change begins with what that one has left.
void CPaperBook::Refresh()
{
    auto bytes = IsOpen() ? files::Read(m_file) : std::nullopt;
    if (!bytes || *bytes == m_bytes)
        return;
    if (State state; Read(*bytes, state))
        m_state = std::move(state);
    m_bytes = std::move(*bytes);
}

static std::string NotKept(const char* undone, const std::string& why)
{
    return why.empty() ? "" : text::Format("交易数据不能存盘,%s!\n%s", undone, why.c_str());
}

std::string CPaperBook::Keep(State next)
{
    std::string file = text::Format("[%s]\r\nForm=%d\r\nPassword=%s\r\nMoney=%.2f\r\nLastOrder=%d\r\nLastDay=%d\r\n", accountSection,
        formWithLastLine, next.password.c_str(), next.money, next.lastOrder, next.lastDay);
    AppendSection(file, "Holdings", next.holdings);
    AppendSection(file, "Orders", next.orders);
    AppendSection(file, "Deals", next.deals);
    AppendSection(file, "Presets", next.presets);
    AppendSection(file, "Batches", next.batches);
    AppendPrices(file, next.batches);
    file += lastLine;
    CReplacement replacement(m_file);
    const bool isOpen = replacement.Open(); // from here on the other program waits
    if (isOpen && files::Read(m_file).value_or(m_bytes) != m_bytes)
        return "另一个程序刚刚改动了交易数据";
    if (!isOpen || !replacement.Write(file) || !replacement.Finish())
        return files::LastErrorText();
    m_bytes = std::move(file);
    m_state = std::move(next);
    m_hasNewPrices = false;
    return {};
}

CPaperBook::Opened CPaperBook::Open(std::string_view folder, std::string_view account, std::string_view password)
{
    Close();
    const std::string file = FileOf(folder, account);
    if (account.empty() || file.empty() || !files::Exists(file))
        return Opened::Unknown;
    State state;
    std::string bytes = files::Read(file).value_or("");
    if (!Read(bytes, state))
        return Opened::Damaged;
    if (!IsPassword(password, state.password))
        return Opened::WrongPassword;
    m_file = file;
    m_account = account;
    m_bytes = std::move(bytes);
    m_state = std::move(state);
    return Opened::Done;
}

bool CPaperBook::Create(std::string_view folder, std::string_view account, std::string_view password)
{
    Close();
    m_file = FileOf(folder, account);
    const std::string hash = HashPassword(password);
    if (account.empty() || m_file.empty() || hash.empty() || files::Exists(m_file) || !files::CreateFolder(folder))
        return false;
    State state;
    state.password = hash;
    state.money = StartMoney;
    if (!Keep(std::move(state)).empty())
        return false;
    m_account = account;
    return true;
}

bool CPaperBook::Exists(std::string_view folder, std::string_view account) { return files::Exists(FileOf(folder, account)); }

bool CPaperBook::SetPassword(std::string_view password)
{
    Refresh();
    State next = m_state;
    next.password = HashPassword(password);
    return IsOpen() && !next.password.empty() && Keep(std::move(next)).empty();
}

void CPaperBook::Close()
{
    if (m_hasNewPrices)
        Keep(m_state);
    m_hasNewPrices = false;
    m_account.clear();
    m_file.clear();
    m_bytes.clear();
    m_state = {};
}

// ---- What is free

PaperMoment CPaperBook::Now() const
{
    const std::optional<PaperMoment> market = marketClock ? marketClock() : std::nullopt;
    return market.value_or(PaperMoment { clocks::Today(), clocks::TimeNow() });
}

std::optional<PaperMoment> CPaperBook::GetMarketMoment() const { return marketClock ? marketClock() : Now(); }

int CPaperBook::GetDay(const PaperStock& stock) const
{
    return marketDay ? marketDay(stock) : GetMarketMoment().value_or(PaperMoment()).date;
}

// Until the market's day is known, this machine's date may be another one. A host whose clock is a day behind ends nothing, either.
bool CPaperBook::HasEnded(const PaperStock& stock, int date) const { return date != 0 && date < GetDay(stock); }

double CPaperBook::GetFreeMoney() const
{
    double bound = 0;
    for (const PaperOrder& order : m_state.orders)
        bound += order.side == PaperBuy && !HasEnded(order) ? order.price * order.Open() : 0;
    for (const PaperBatch& batch : m_state.batches)
        bound += HasEnded(batch) ? 0 : batch.Margin();
    return Cents(m_state.money - bound);
}

// Unlike shares and funds, warrants and bonds may be sold on the day of their purchase.
static bool IsSoldSameDay(const PaperStock& stock)
{
    const int kind = GetCodeKind(stock.market, stock.code);
    return IsBondKind(kind) || IsWarrantKind(kind);
}

// What was bought today and can't be sold before tomorrow.
int CPaperBook::GetNewQuantity(const PaperStock& stock) const
{
    const auto holding = std::ranges::find(m_state.holdings, stock, &PaperHolding::stock);
    const bool isNew = holding != m_state.holdings.end() && holding->lastBuy >= Now().date && !IsSoldSameDay(stock);
    return isNew ? holding->boughtThen : 0;
}

int CPaperBook::GetFreeQuantity(const PaperStock& stock) const
{
    const auto holding = std::ranges::find(m_state.holdings, stock, &PaperHolding::stock);
    if (holding == m_state.holdings.end())
        return 0;
    int free = holding->quantity - GetNewQuantity(stock);
    for (const PaperOrder& order : m_state.orders)
        free -= order.side == PaperSell && order.stock == stock && !HasEnded(order) ? order.Open() : 0;
    return std::max(free, 0);
}

std::string CPaperBook::CheckSale(const PaperStock& stock, int quantity) const
{
    const int free = GetFreeQuantity(stock);
    return quantity <= free
        ? ""
        : text::Format("可卖数量不足! 可卖%d%s。", free, GetNewQuantity(stock) > 0 ? ",今日买入的下一交易日才能卖出" : "");
}

// ---- Orders

std::string CPaperBook::Place(PaperOrder order, int* number)
{
    if (!IsOpen())
        return "模拟交易未登录!";
    Refresh();
    if (order.quantity <= 0 || !(order.price > 0))
        return "委托价格和数量必须大于0!";
    if (order.side == PaperBuy && order.price * order.quantity > GetFreeMoney() + 0.001)
        return text::Format("可用资金不足! 需要%.2f元,可用%.2f元。", order.price * order.quantity, GetFreeMoney());
    if (const std::string why = order.side == PaperSell ? CheckSale(order.stock, order.quantity) : ""; !why.empty())
        return why;

    State next = m_state;
    order.number = ++next.lastOrder;
    order.date = GetDay(order.stock);
    order.time = SecondsOf(Now().time);
    order.dealt = order.withdrawn = 0;
    next.orders.push_back(order);
    if (const std::string why = Keep(std::move(next)); !why.empty())
        return NotKept("委托没有提交", why);
    if (number)
        *number = order.number;
    return {};
}

std::string CPaperBook::Withdraw(int number)
{
    Refresh();
    State next = m_state;
    const auto order = std::ranges::find(next.orders, number, &PaperOrder::number);
    if (order == next.orders.end())
        return "没有这个委托!";
    if (order->Open() <= 0)
        return "此委托已全部成交或已撤单!";
    order->withdrawn += order->Open();
    return NotKept("委托没有撤销", Keep(std::move(next)));
}

void CPaperBook::AddDeal(State& state, PaperDeal deal) const
{
    if (deal.date == 0) {
        deal.date = Now().date;
        deal.time = SecondsOf(Now().time);
    }
    state.deals.push_back(std::move(deal));
    if (state.deals.size() > mostDeals)
        state.deals.erase(state.deals.begin());
}

void CPaperBook::Deal(State& state, PaperOrder& order, double price) const
{
    const int quantity = order.Open(), today = Now().date;
    order.dealt += quantity;
    state.money = Cents(state.money + (order.side == PaperSell ? 1 : -1) * price * quantity);
    AddDeal(state, { .order = order.number, .stock = order.stock, .side = order.side, .price = price, .quantity = quantity });

    auto holding = std::ranges::find(state.holdings, order.stock, &PaperHolding::stock);
    if (order.side == PaperSell) {
        if (holding != state.holdings.end() && (holding->quantity -= quantity) <= 0)
            state.holdings.erase(holding);
        return;
    }
    if (holding == state.holdings.end())
        holding = state.holdings.insert(holding, PaperHolding { .stock = order.stock });
    holding->cost = (holding->cost * holding->quantity + price * quantity) / (holding->quantity + quantity);
    holding->quantity += quantity;
    holding->boughtThen = (holding->lastBuy == today ? holding->boughtThen : 0) + quantity;
    holding->lastBuy = today;
}

// Each day is booked once: it is written together with what it brought. All that is held then was held over the close before, as
// nothing is dealt on a day before its dividends are known. An account that has no day yet, or one that only a host with a wrong clock
// can have brought, begins with this one.
int CPaperBook::BookDividends(State& state) const
{
    constexpr int mostDaysAhead = 10;
    const int today = tradingDay ? tradingDay() : 0;
    const bool isWrong = today > 0 && state.lastDay > AddDays(std::max(today, clocks::Today()), mostDaysAhead);
    const int booked = isWrong ? 0 : state.lastDay;
    if (today <= booked)
        return 0;
    state.lastDay = today;
    if (booked == 0)
        return 0;

    std::vector<PaperDeal> lines;
    for (PaperHolding& holding : state.holdings) {
        for (const MarketDividend& one : dividends(holding.stock)) {
            if (one.date > booked && one.date <= today)
                Credit(state.money, holding, one, lines);
        }
    }
    std::ranges::stable_sort(lines, {}, &PaperDeal::date);
    for (PaperDeal& line : lines)
        AddDeal(state, std::move(line));
    return static_cast<int>(lines.size());
}

// In an auction all deals are made at one moment and one price, the last one for a minute. Orders of that minute come too late.
bool CPaperBook::IsInTime(const PaperOrder& order, ModuleMarketPhase phase) const
{
    constexpr int priceComes = 10; // seconds later; until then the last one is of before the auction
    const int now = SecondsOf(Now().time), minuteBegan = now / 60 * 60;
    return phase == MarketDeals || (IsAuctioned(phase) && order.time < minuteBegan && now >= minuteBegan + priceComes);
}

int CPaperBook::Match(const Quotes& quotes)
{
    Refresh();
    State next = m_state;
    const auto hasEnded = [this](const auto& order) { return HasEnded(order); };
    const auto ended = std::erase_if(next.orders, hasEnded) + std::erase_if(next.batches, hasEnded);
    bool hasArrivals = false;
    if (const std::optional<PaperMoment> market = GetMarketMoment()) {
        for (PaperOrder& order : next.orders) {
            if (order.date != 0)
                continue;
            order.date = market->date;
            order.time = SecondsOf(market->time);
            hasArrivals = true;
        }
        for (PaperBatch& batch : next.batches) {
            if (batch.date != 0)
                continue;
            batch.date = GetDay(batch.sold.stock);
            hasArrivals = true;
        }
    }
    int deals = BookDividends(next);
    for (PaperOrder& order : next.orders) {
        if (order.Open() <= 0)
            continue;
        const PaperQuote quote = quotes(order.stock);
        if (!IsInTime(order, quote.phase))
            continue;
        const double other = order.side == PaperBuy ? quote.ask : quote.bid; // 0 at a price limit, where an auction finds nobody, either
        const double offered = other > 0 && IsAuctioned(quote.phase) ? quote.last : other;
        constexpr double tiny = 0.00001; // prices come as floats
        // In the opening auction both sides show the price it would deal at, but nothing is dealt before its end.
        if (quote.last <= 0 || offered <= 0 || (order.side == PaperBuy ? order.price < offered - tiny : order.price > offered + tiny))
            continue;
        Deal(next, order, std::round(offered * 10000) / 10000);
        ++deals;
    }
    return (ended || hasArrivals || deals || next.lastDay != m_state.lastDay) && Keep(std::move(next)).empty() ? deals : 0;
}

// ---- Orders that lie ready

std::string CPaperBook::AddPreset(const PaperPreset& preset)
{
    Refresh();
    if (preset.quantity <= 0 || !(preset.price > 0))
        return "委托价格和数量必须大于0!";
    if (m_state.presets.size() >= mostPresets)
        return "预埋单太多!";
    State next = m_state;
    next.presets.push_back(preset);
    return NotKept("预埋单没有保存", Keep(std::move(next)));
}

std::string CPaperBook::RemovePreset(const PaperPreset& preset)
{
    Refresh();
    State next = m_state;
    const auto found = std::ranges::find(next.presets, preset);
    if (found == next.presets.end())
        return "没有这个预埋单!";
    next.presets.erase(found);
    return NotKept("预埋单没有删除", Keep(std::move(next)));
}

// ---- Spreads

// A contract and an index have no shares.
int PaperBatch::Leg::CountUnits() const
{
    const int kind = GetCodeKind(stock.market, stock.code);
    return kind == KindOther || kind == KindShOther ? quantity : static_cast<int>(std::lround(pointValue));
}

double PaperBatch::Margin() const { return marginShare * std::max(sold.pointValue * sold.price, bought.pointValue * bought.price); }

double PaperBatch::Profit(double soldNow, double boughtNow) const
{
    return isDealt ? sold.pointValue * (sold.price - Exact(soldNow)) + bought.pointValue * (Exact(boughtNow) - bought.price) : 0;
}

// Both legs stand among the deals, at the opening and at the closing: else nobody could tell where money went.
void CPaperBook::AddLegs(State& state, const PaperBatch& batch, bool isClosing) const
{
    const PaperSide sold = isClosing ? PaperBuy : PaperSell, bought = isClosing ? PaperSell : PaperBuy;
    for (const auto& [leg, side] : { std::pair(&batch.sold, sold), { &batch.bought, bought } })
        AddDeal(state, { .order = batch.number, .stock = leg->stock, .side = side, .price = leg->price, .quantity = leg->CountUnits() });
}

std::string CPaperBook::CheckBatch(const PaperBatch& batch) const
{
    if (!(batch.sold.price > 0 && batch.bought.price > 0 && batch.sold.pointValue > 0 && batch.bought.pointValue > 0))
        return "委托价格和数量必须大于0!";
    if (m_state.batches.size() >= mostBatches)
        return "套利批次太多!";
    if (batch.Margin() > GetFreeMoney())
        return text::Format("可用资金不足! 需要%.2f元,可用%.2f元。", batch.Margin(), GetFreeMoney());
    return {};
}

std::string CPaperBook::PlaceBatch(PaperBatch batch, int* number)
{
    Refresh();
    if (std::string why = CheckBatch(batch); !why.empty())
        return why;
    State next = m_state;
    batch.number = *number = ++next.lastOrder;
    batch.date = GetDay(batch.sold.stock);
    batch.isDealt = false;
    next.batches.push_back(batch);
    return NotKept("委托没有提交", Keep(std::move(next)));
}

std::string CPaperBook::CancelBatch(int number)
{
    Refresh();
    State next = m_state;
    const auto batch = std::ranges::find(next.batches, number, &PaperBatch::number);
    if (batch == next.batches.end())
        return "没有这个批次号!";
    if (batch->isDealt)
        return "此批次已成交,只能平仓!";
    next.batches.erase(batch);
    return NotKept("委托没有撤销", Keep(std::move(next)));
}

int CPaperBook::DealBatches(const LegQuotes& quotes)
{
    Refresh();
    State next = m_state;
    int deals = 0;
    for (PaperBatch& batch : next.batches) {
        if (batch.isDealt || HasEnded(batch) || !DealBatch(batch, quotes(batch)))
            continue;
        AddLegs(next, batch, false);
        ++deals;
    }
    return deals > 0 && Keep(std::move(next)).empty() ? deals : 0;
}

std::string CPaperBook::CheckClosing(const PaperLegs& now)
{
    if (now.sold.last <= 0 || now.bought.last <= 0)
        return "两个品种的最新行情还没有到,请稍后再平仓!";
    if (now.sold.phase != MarketDeals || now.bought.phase != MarketDeals)
        return "现在不是交易时间,不能平仓!";
    return {};
}

std::string CPaperBook::CloseBatch(int number, const LegQuotes& quotes)
{
    Refresh();
    State next = m_state;
    const auto batch = std::ranges::find(next.batches, number, &PaperBatch::number);
    if (batch == next.batches.end())
        return "没有这个批次号!";
    if (!batch->isDealt)
        return "此批次还未成交,只能取消!";
    const PaperLegs now = quotes(*batch);
    if (std::string why = CheckClosing(now); !why.empty())
        return why;
    next.money = Cents(next.money + batch->Profit(now.sold.last, now.bought.last));
    batch->sold.price = Exact(now.sold.last);
    batch->bought.price = Exact(now.bought.last);
    AddLegs(next, *batch, true);
    next.batches.erase(batch);
    return NotKept("委托没有提交", Keep(std::move(next)));
}

void CPaperBook::NotePrices(const LegQuotes& quotes)
{
    Refresh();
    bool isOver = false;
    for (PaperBatch& batch : m_state.batches) {
        const PaperLegs now = quotes(batch);
        const auto [sold, bought] = now.Prices();
        if (!batch.isDealt || sold <= 0 || bought <= 0)
            continue;
        m_hasNewPrices |= batch.sold.last != Exact(sold) || batch.bought.last != Exact(bought);
        batch.sold.last = Exact(sold);
        batch.bought.last = Exact(bought);
        isOver |= now.sold.phase == MarketClosed && now.bought.phase == MarketClosed;
    }
    if (m_hasNewPrices && isOver)
        Keep(m_state);
}
