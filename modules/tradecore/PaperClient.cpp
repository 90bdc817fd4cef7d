#include "modules/tradecore/PaperClient.h"

#include "modules/api/CodeKind.h"
#include "modules/api/InstrumentKey.h"
#include "modules/api/ModuleRequests.h"
#include "modules/tradecore/AddinPort.h"
#include "modules/tradecore/PaperBroker.h"
#include "modules/utilkit/Blowfish.h"
#include "modules/utilkit/Keys.h"
#include "platform/base/Base.h"
#include "platform/base/SinglePrecision.h"
#include "platform/ui/App.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <set>

CPaperClient g_paperClient;

namespace
{

constexpr short shenzhen = 0, shanghai = 1;
constexpr unsigned clockMilliseconds = 3000;
constexpr char dayIsOver[] = "已经收市,今天不能再委托!";

void WriteCache(const std::string& path, std::string bytes)
{
    const std::string key = GetAccountCacheKey();
    CBlowfish(key.data(), static_cast<std::int16_t>(key.size())).Encrypt(bytes.data(), static_cast<std::uint32_t>(bytes.size()));
    files::Replace(path, bytes);
}

} // namespace

// Looks at the open orders while somebody is signed in.
class CPaperClient::CClock : public CWnd
{
public:
    CClock()
    {
        Create("", "", WS_POPUP, {}, nullptr, 0);
        SetTimer(1, clockMilliseconds);
    }
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_TIMER)
            g_paperClient.OnClock();
        else if (message == WM_MODULE_QUOTES)
            g_paperClient.TakeQuotes(wParam);
        return CWnd::WindowProc(message, wParam, lParam);
    }
};

CPaperClient::CPaperClient()
{
    m_book.marketClock = [this]() -> std::optional<PaperMoment> {
        const auto clock = m_market.GetClock();
        return clock ? std::optional(PaperMoment { clock->date, clock->time }) : std::nullopt;
    };
    m_book.marketDay = [this](const PaperStock& stock) {
        return m_market.GetMarketDay({ .code = stock.code, .market = static_cast<short>(stock.market) });
    };
    m_book.tradingDay = [this] { return m_market.GetTradingDay(); };
    m_book.dividends = [this](const PaperStock& stock) {
        return m_market.GetDividends({ .code = stock.code, .market = static_cast<short>(stock.market) });
    };
}

CPaperClient::~CPaperClient() = default;

void CPaperClient::Start(const char* installFolder, const char* userFolder, const char* configuration)
{
    m_isOn = ini::GetInt(configuration, "Version", "PaperTrade") != 0;
    m_level = std::max(ini::GetInt(configuration, "Version", "PaperLevel"), 0);
    m_installFolder = installFolder;
    m_userFolder = userFolder;
    m_choices = {};
    if (!m_isOn)
        return;
    const std::string older = GetFolder() + "options.ini", file = files::Exists(GetChoicesFile()) ? GetChoicesFile() : older;
    m_choices = { ini::GetInt(file, "Order", "DblClick") != 0, ini::GetInt(file, "Order", "BookQuantity") != 0 };
    m_choices.strategy.Read(file);
}

bool CPaperClient::SetChoices(const PaperChoices& choices)
{
    m_choices = choices;
    Tell(TradeOptionsChanged);
    ini::CBatch batch(GetChoicesFile());
    ini::SetInt(GetChoicesFile(), "Order", "DblClick", choices.ordersByDoubleClick);
    ini::SetInt(GetChoicesFile(), "Order", "BookQuantity", choices.takesBookQuantity);
    choices.strategy.Write(GetChoicesFile());
    return batch.Commit();
}

void CPaperClient::Stop()
{
    m_clock.reset();
    m_addins.reset();
    m_book.Close();
    m_market.Use(nullptr);
    m_command = nullptr;
    m_isOn = false;
}

void CPaperClient::SetCallbacks(ModuleDataCallback data, ModuleCommandCallback command)
{
    m_market.Use(data);
    m_command = command;
}

bool CPaperClient::Login(std::string_view account, std::string_view password)
{
    m_loginText.clear();
    m_legs.clear(); // another account has the same numbers
    if (!m_isOn) {
        m_loginText = "没有可用的交易系统!";
        return false;
    }
    if (m_addins)
        m_addins->SignOut();
    switch (m_book.Open(GetFolder(), account, password)) {
    case CPaperBook::Opened::Done: break;
    case CPaperBook::Opened::WrongPassword: m_loginText = "模拟交易帐号的密码错误!"; break;
    case CPaperBook::Opened::Damaged: m_loginText = "模拟交易帐号的数据已损坏,不能登录!"; break;
    case CPaperBook::Opened::Unknown: {
        CWnd none;
        CWnd* const over = CWnd::GetActiveWindow();
        const std::string question = text::Format("还没有模拟交易帐号%s,现在开户吗?\r\n\r\n初始资金%.0f元,密码为刚才输入的密码。",
            std::string(account).c_str(), CPaperBook::StartMoney);
        if ((over ? over : &none)->MessageBox(question, "模拟交易", MB_OKCANCEL | MB_ICONQUESTION) != IDOK)
            m_loginText = "没有这个模拟交易帐号!";
        else if (!m_book.Create(GetFolder(), account, password))
            m_loginText = IsAccountName(account) ? "模拟交易帐号不能存盘!\n" + files::LastErrorText()
                                                 : "模拟交易帐号不能开户! 帐号只能由字母和数字组成。";
        break;
    }
    }
    if (!m_book.IsOpen())
        return false;
    KeepForTerminal();
    KeepHoldings();
    Match(); // the orders of an earlier day have ended
    SignInToAddins(password);
    m_clock = std::make_unique<CClock>();
    KeepFresh();
    return true;
}

// The account can trade without the rights that the add-in fetches.
void CPaperClient::SignInToAddins(std::string_view password)
{
    if (!m_addins) {
        m_addins = std::make_unique<CAddinPort>(m_userFolder, GetFolder(), CPaperBroker(GetFolder(), m_book, m_level));
        m_addins->Load();
    }
    const std::string failure = m_addins->SignIn(CAddinPort::MakeSession(m_book.GetAccount(), password));
    if (!failure.empty())
        CWnd().MessageBox("未能获取帐号的资讯权限: " + failure, "模拟交易", MB_OK | MB_ICONWARNING);
}

// The terminal takes from this file what the account may see of itself.
void CPaperClient::KeepForTerminal() const
{
    TradeAccountCache cache { .canSeeDetails = 1, .date = clocks::Today(), .canQuery = 1 };
    text::SetField(cache.account, m_book.GetAccount());
    text::SetField(cache.folder, m_installFolder);
    WriteCache(m_userFolder + "clcache.dat", { reinterpret_cast<const char*>(&cache), sizeof cache });
}

// And from this one what it holds, for a list of quotes and for the reports on it.
void CPaperClient::KeepHoldings() const
{
    std::string cache(TradeHoldingsHead, '\0');
    for (const PaperHolding& holding : m_book.GetHoldings()) {
        TradeHoldingCache record {};
        text::SetField(record.code, holding.stock.code);
        cache.append(record.code, sizeof record.code);
    }
    WriteCache(m_userFolder + "cccache.dat", std::move(cache));
}

// ---- What the terminal knows

std::string CPaperClient::GetName(const PaperStock& stock) const
{
    MarketInstrument now;
    return m_market.FindInstrument(stock.code, static_cast<short>(stock.market), now) ? now.name : stock.name;
}

PaperQuote CPaperClient::GetQuote(const PaperStock& stock) const
{
    const MarketInstrument of { .code = stock.code, .market = static_cast<short>(stock.market) };
    MarketQuote quote;
    m_market.GetQuote(of, quote);
    constexpr size_t bidAt = 61, bidLotsAt = 81, askAt = 101, askLotsAt = 121; // the first of either side
    const auto read = [&quote]<typename Value>(size_t offset, Value value) {
        std::memcpy(&value, reinterpret_cast<const char*>(&quote) + offset, sizeof value);
        return value;
    };
    const auto priceAt = [&read](size_t offset) {
        return WithoutNoise(read(offset, 0.0f)); // else an order at just this price wouldn't meet it
    };
    return { .last = WithoutNoise(quote.last),
        .previousClose = WithoutNoise(quote.previousClose),
        .bid = priceAt(bidAt),
        .ask = priceAt(askAt),
        .bidLots = read(bidLotsAt, 0),
        .askLots = read(askLotsAt, 0),
        .phase = m_market.GetPhase(of) };
}

PaperQuote CPaperClient::GetOffer(const PaperStock& stock) const
{
    return m_market.HasNewQuote({ .code = stock.code, .market = static_cast<short>(stock.market) }) ? GetQuote(stock) : PaperQuote();
}

bool CPaperClient::IsFed(const PaperStock& stock) const
{
    return m_market.IsFed({ .code = stock.code, .market = static_cast<short>(stock.market) });
}

// An order is for the next day then, whose price limits count from the last price of this one. From the opening auction on the quotes are
// the new day's, though the terminal keeps the tables of the old one as long as a form is open.
bool CPaperClient::IsDayOver(const PaperQuote& quote) const
{
    constexpr int auctionBegins = 91500;
    const auto clock = m_market.GetClock();
    const int day = m_market.GetTradingDay();
    return quote.phase >= MarketClosing || (clock && day > 0 && clock->date != day && clock->time < auctionBegins);
}

std::optional<PaperTerms> CPaperClient::GetTerms(std::string_view typed, int market) const
{
    for (const short place : { shenzhen, shanghai }) {
        MarketInstrument found;
        if (typed.empty() || (market >= 0 && market != place) || !m_market.FindInstrument(typed, place, found)
            || (found.isIndex && market < 0))
            continue;
        PaperTerms terms { .stock = { place, found.code, found.name }, .decimals = found.decimals, .isIndex = found.isIndex };
        constexpr size_t lotAt = 9;
        std::int16_t lot = 0;
        if (MarketFinance figures; m_market.GetFinance(found, figures))
            std::memcpy(&lot, figures.data() + lotAt, sizeof lot);
        terms.lot = std::max<int>(lot, 1);
        terms.quote = GetQuote(terms.stock);
        const bool isForNextDay = IsDayOver(terms.quote);
        const double base = isForNextDay ? terms.quote.Price() : terms.quote.previousClose;
        if (const auto limits = m_market.GetLimits(found, static_cast<float>(base), isForNextDay)) {
            terms.upperLimit = WithoutNoise(limits->upper);
            terms.lowerLimit = WithoutNoise(limits->lower);
        }
        return terms;
    }
    return {};
}

std::optional<PaperStock> CPaperClient::GetShownInstrument() const
{
    MarketInstrument shown;
    if (!m_market.GetInstrument(m_market.GetActiveIndex(), shown) || shown.isIndex)
        return {};
    const auto terms = GetTerms(shown.code, shown.market);
    return terms ? std::optional(terms->stock) : std::nullopt;
}

std::optional<double> CPaperClient::GetPrice(const PaperStock& stock) const
{
    const double price = GetQuote(stock).Price();
    return price > 0 ? std::optional(price) : std::nullopt;
}

double CPaperClient::GetWealth() const
{
    double wealth = m_book.GetMoney();
    for (const PaperHolding& holding : m_book.GetHoldings())
        wealth += GetPrice(holding.stock).value_or(holding.cost) * holding.quantity;
    for (const PaperBatch& batch : m_book.GetBatches())
        wealth += GetProfit(batch).value_or(0);
    return wealth;
}

// ---- Orders

std::string CPaperClient::CheckOrder(const PaperTerms& terms, int side, double price, int quantity) const
{
    constexpr double tiny = 0.00001;
    if (terms.isIndex)
        return "指数不能交易!";
    if (side == PaperBuy && quantity % terms.lot != 0)
        return text::Format("买入数量必须是%d的整数倍!", terms.lot);
    if (side == PaperBuy && IsBShareKind(GetCodeKind(terms.stock.market, terms.stock.code)))
        return "模拟帐号只有人民币资金,不能买入B股!";
    if (IsRepoCode(terms.stock.market, terms.stock.code))
        return "国债回购的报价是年利率,模拟帐号不能交易!";
    const int free = m_book.GetFreeQuantity(terms.stock), odd = quantity % terms.lot;
    if (side == PaperSell && quantity <= free && odd != 0 && odd != free % terms.lot)
        return text::Format("不足%d的零头必须一次卖出,其余数量必须是%d的整数倍!", terms.lot, terms.lot);
    // Between two steps it would wait beside an offer that is shown as the same price.
    const double steps = price * std::pow(10.0, terms.decimals);
    if (std::abs(steps - std::round(steps)) > 0.01)
        return text::Format("委托价格最多%d位小数!", terms.decimals);
    if ((terms.upperLimit > 0 && price > terms.upperLimit + tiny) || (terms.lowerLimit > 0 && price < terms.lowerLimit - tiny))
        return text::Format("委托价格超出涨跌停范围(%.*f - %.*f)!", terms.decimals, terms.lowerLimit, terms.decimals, terms.upperLimit);
    return {};
}

std::string CPaperClient::Place(const PaperTerms& terms, int side, double price, int quantity, int* number)
{
    std::string why = terms.quote.phase >= MarketClosing ? dayIsOver : CheckOrder(terms, side, price, quantity);
    if (why.empty())
        why = m_book.Place({ .stock = terms.stock, .side = side, .price = price, .quantity = quantity }, number);
    if (!why.empty())
        return why;
    KeepFresh();
    const int deals = m_book.Match([this](const PaperStock& stock) { return GetOffer(stock); });
    Tell(deals > 0 ? TradeDealsChanged : TradeOrdersChanged, true);
    return {};
}

std::string CPaperClient::TellIfDone(std::string why, TradeNotice what, bool hasOrdered)
{
    if (why.empty())
        Tell(what, hasOrdered);
    return why;
}

std::string CPaperClient::Withdraw(int number) { return TellIfDone(m_book.Withdraw(number)); }

std::string CPaperClient::AddPreset(const PaperTerms& terms, int side, double price, int quantity)
{
    const std::string why = CheckOrder(terms, side, price, quantity);
    return why.empty() ? TellIfDone(m_book.AddPreset({ terms.stock, side, price, quantity }), TradeOrdersChanged, true) : why;
}

std::string CPaperClient::RemovePreset(const PaperPreset& preset) { return TellIfDone(m_book.RemovePreset(preset)); }

void CPaperClient::Match()
{
    if (!m_book.IsOpen())
        return;
    const auto count = [this] { return m_book.GetOrders().size() + m_book.GetBatches().size(); };
    const size_t orders = count();
    if (m_book.Match([this](const PaperStock& stock) { return GetOffer(stock); }) > 0)
        Tell(TradeDealsChanged);
    else if (count() != orders) // those of an earlier day have ended
        Tell(TradeOrdersChanged);
}

void CPaperClient::OnClock()
{
    KeepFresh(); // the terminal had no tables yet at the login, or has others now
    Match();
    if (changed)
        changed(false); // prices are others at least
}

void CPaperClient::Tell(TradeNotice what, bool hasOrdered)
{
    if (what == TradeDealsChanged)
        KeepHoldings();
    if (changed)
        changed(hasOrdered);
    if (CWnd* frame = GetMainWnd())
        frame->PostMessage(WM_TRADE_NOTIFY, what, 0);
}

void CPaperClient::Watch(const CWnd& form, const std::optional<PaperStock>& stock)
{
    if (stock)
        m_watched[&form] = *stock;
    else
        m_watched.erase(&form);
    KeepFresh();
}

bool CPaperClient::IsPageCovered() const
{
    char none[] = "";
    return m_command && m_command(none, -1, none, 0, ModuleIsAssistBarFull, 0, 0) != 0;
}

void CPaperClient::KeepFresh()
{
    if (!m_command || !m_clock)
        return;
    std::string held;
    for (const PaperHolding& holding : m_book.GetHoldings())
        held += MakeInstrumentKey(holding.stock.market, holding.stock.code);
    char none[] = "";
    if (!held.empty())
        m_command(none, -1, held.data(), static_cast<long>(held.size()), ModulePollQuotes, 0, 0);

    std::set<std::string> traded; // only at quotes that came just now
    const auto add = [&traded](const PaperStock& stock) { traded.insert(MakeInstrumentKey(stock.market, stock.code)); };
    for (const PaperOrder& order : m_book.GetOrders())
        if (order.Open() > 0)
            add(order.stock);
    for (const auto& [form, stock] : m_watched) // the form offers its price
        add(stock);
    if (const std::optional<PaperStock> shown = GetShownInstrument()) // it may be ordered next; its page hears of changes alone
        add(*shown);
    for (const PaperBatch& batch : m_book.GetBatches()) {
        m_legs.try_emplace(batch.number, LastLegs { .askedSince = GetTickCount() });
        add(batch.sold.stock);
        add(batch.bought.stock);
    }
    std::string keys;
    for (const std::string& key : traded)
        keys += key;
    if (!keys.empty())
        m_command(none, -1, keys.data(), static_cast<long>(keys.size()), ModuleQueueQuotes, ModuleOwnWindow, m_clock->m_hWnd);
}

// ---- Spreads

std::string CPaperClient::CheckBatch(const PaperBatch& batch) const
{
    const bool isOver = std::max(GetQuote(batch.sold.stock).phase, GetQuote(batch.bought.stock).phase) >= MarketClosing;
    return isOver ? dayIsOver : m_book.CheckBatch(batch);
}

std::string CPaperClient::PlaceBatch(const PaperBatch& batch, int* number)
{
    std::string why = CheckBatch(batch); // the question before it may have stood for long
    if (why.empty())
        why = TellIfDone(m_book.PlaceBatch(batch, number), TradeOrdersChanged, true);
    KeepFresh(); // it is dealt when its legs have come
    return why;
}

// A page or an alarm may ask for one leg alone: its new price beside an old one of the other is a difference that never was.
// So spreads are dealt, valued and closed only at quotes that one question has brought.
void CPaperClient::TakeQuotes(std::uint64_t askedAt)
{
    constexpr std::uint64_t longestApart = 20000; // one leg may have come right after the question, the other just now
    const std::uint64_t cameAt = GetTickCount();
    if (cameAt - askedAt > longestApart)
        return;
    for (const PaperBatch& batch : m_book.GetBatches()) {
        const auto last = m_legs.find(batch.number);
        const PaperLegs now { GetOffer(batch.sold.stock), GetOffer(batch.bought.stock) };
        const auto [sold, bought] = now.Prices();
        if (last != m_legs.end() && last->second.askedSince <= askedAt && sold > 0 && bought > 0)
            last->second = { last->second.askedSince, cameAt, now };
    }
    const auto quotes = [this](const PaperBatch& batch) { return GetOffer(batch); };
    m_book.NotePrices(quotes);
    if (m_book.DealBatches(quotes) > 0)
        Tell(TradeDealsChanged);
    else if (changed && !m_book.GetBatches().empty())
        changed(false);
}

bool CPaperClient::HasNewLegs(const PaperBatch& batch) const
{
    constexpr std::uint64_t longestNew = 3 * clockMilliseconds; // longer only while the host doesn't answer
    const auto last = m_legs.find(batch.number);
    return last != m_legs.end() && last->second.cameAt > 0 && GetTickCount() - last->second.cameAt <= longestNew;
}

PaperLegs CPaperClient::GetOffer(const PaperBatch& batch) const
{
    if (!HasNewLegs(batch))
        return {};
    PaperLegs legs = m_legs.at(batch.number).quotes;
    legs.sold.phase = GetQuote(batch.sold.stock).phase; // the market may have closed since
    legs.bought.phase = GetQuote(batch.bought.stock).phase;
    return legs;
}

PaperLegs CPaperClient::GetClosing(const PaperBatch& batch) const
{
    return HasExpired(batch) ? PaperLegs { { .last = batch.sold.last }, { .last = batch.bought.last } } : GetOffer(batch);
}

std::string CPaperClient::EndBatch(int number, bool cancels)
{
    if (cancels)
        return TellIfDone(m_book.CancelBatch(number));
    return TellIfDone(m_book.CloseBatch(number, [this](const PaperBatch& batch) { return GetClosing(batch); }), TradeDealsChanged);
}

bool CPaperClient::HasExpired(const PaperBatch& batch) const
{
    return std::ranges::any_of(std::array { &batch.sold.stock, &batch.bought.stock }, [this](const PaperStock* stock) {
        return m_market.IsNoLongerListed({ .code = stock->code, .market = static_cast<short>(stock->market) });
    });
}

std::optional<double> CPaperClient::GetProfit(const PaperBatch& batch) const
{
    if (!batch.isDealt)
        return 0;
    if (HasExpired(batch))
        return batch.Profit(batch.sold.last, batch.bought.last);
    const auto last = m_legs.find(batch.number);
    if (last == m_legs.end() || last->second.cameAt == 0)
        return {};
    const auto [sold, bought] = last->second.quotes.Prices();
    return batch.Profit(sold, bought);
}
