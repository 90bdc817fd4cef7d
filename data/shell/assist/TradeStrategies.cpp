/*
 * A timer of the main frame leads to CheckTradeStrategies, which fetches the positions and the
 * day's deals and compares them with those of the check before. Follow offers the opposite side of
 * an order that has just been finished; Stop offers a sale once the price has moved far enough
 * from the one paid. Both hand over to Offer, which asks the user and then calls up the trade
 * client's form. What must last between checks is kept in g_watch, which starts anew when the
 * account changes or the frame opens.
 */
#include "data/shell/assist/TradeStrategies.h"

#include "data/bridge/LevelOrders.h"
#include "data/bridge/ModuleEntries.h"
#include "data/bridge/TradeQueries.h"
#include "data/frame/FrameEvents.h"
#include "data/pages/PageServices.h"
#include "data/store/LifeStep.h"
#include "data/store/NumberText.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"
#include "platform/ui/App.h"
#include "platform/ui/KeyGuard.h"
#include "platform/ui/Menu.h"
#include "platform/ui/Theme.h"

#include <set>
#include <utility>

namespace
{

using Deals = std::vector<TradeOrderRecord>;
using Holdings = std::vector<TradePositionRecord>;

constexpr unsigned checkPeriod = 8000;
// The strategy settings are in percent: a markup of 1.5 becomes 1.5 * 0.01 = 0.015 of the price.
constexpr double percent = 0.01;

// What earlier checks have seen of the account that is signed in.
struct Watch
{
    std::string account;
    std::optional<Deals> prevDeals;                      // none until the first check, so that earlier deals bring up no prompt
    std::set<std::pair<int, std::string>> handledOrders; // by day and number: a broker may number anew each day
} g_watch;
// Set while a check runs. Its prompts are modal and go on handling messages, so the timer can fire
// again before the check has ended.
bool g_isChecking = false;

const CodeRecord* FindRecord(const TradeOrderRecord& deal) { return g_stockTable->FindCodeRecord(text::Field(deal.code), deal.market); }
bool IsDealt(const TradeOrderRecord& deal) { return IsGiven(deal.dealPrice) && deal.dealt > 0; }

bool IsOf(const TradeOrderRecord& deal, int market, std::string_view code)
{
    return deal.market == market && text::Field(deal.code) == code;
}

// Of the kinds that may be sold on the day of their purchase.
bool IsSoldSameDay(const CodeRecord& record)
{
    // Only warrants pass, which limits both the sale after a purchase and the stops to them; the
    // purchase offered after a sale has no such limit.
    const int kind = GetCodeKind(record.market, text::Field(record.code));
    return IsWarrantKind(kind);
}

std::string NameOf(const CodeRecord& record) { return std::string(text::Field(record.code)) + " " + std::string(text::Field(record.name)); }

QuoteRecord QuoteOf(const CodeRecord& record)
{
    QuoteRecord quote {};
    g_stockTable->GetQuote(&record, &quote);
    return quote;
}

// Without a price: the best bid of the moment, or the last price where nobody bids. The tables may be others after the prompt.
void Offer(CWnd* owner, const std::string& text, const TradeOrderRecord& deal, TradeAction side, TradeSource source, double price = 0)
{
    if (!ShowOrderPrompt(owner, text, side == BuyAction ? RedPrompt : GreenPrompt))
        return;
    const CodeRecord* record = FindRecord(deal);
    if (!record)
        return;
    OpenCodeInCurrentComView(record);
    // The source decides, not the value of the price: only a followed order brings its own, while
    // a stop reads the quote after the prompt, since the market may have moved while it was open.
    if (source != FromFollowing) {
        const QuoteRecord quote = QuoteOf(*record);
        price = IsGiven(quote.bid[0]) ? quote.bid[0] : quote.last;
    }
    constexpr int noLevel = -1;
    TC_DoPellamJy(side, noLevel, record->market, record->code, record->name,
        FloatToPriceStr(static_cast<float>(price), GetPriceDecimals(record)).c_str(), IntToCString(deal.dealt, 0).c_str(), source);
}

// Only an order dealt in full counts, and only if no record of the previous check matches it;
// otherwise it would prompt at every check. The caller must make sure that prevDeals is set, as it
// is dereferenced here.
void Follow(CWnd* owner, const TradeOrderRecord& deal)
{
    const TradeStrategySettings settings = g_tradeStrategySettings;
    const CodeRecord* record = FindRecord(deal);
    const auto isSame = [&deal](const TradeOrderRecord& before) { return MatchTradeRecords(deal, before); };
    if (!record || deal.dealt != deal.quantity || std::ranges::any_of(*g_watch.prevDeals, isSame))
        return;
    const double price = deal.dealPrice;
    const auto ask = [&](const char* done, const char* offered) {
        return text::Format("买卖跟随策略:\r\n\r\n检测到[%s]在[%.3f]价位上已经%s成功了[%d]股,\r\n\r\n是否立即生成%s?",
            NameOf(*record).c_str(), price, done, deal.dealt, offered);
    };
    // With a markup of 1.5, a purchase at 2.000 offers a sale at 2.030; with a markdown of 1.5, a
    // sale at 2.000 offers a purchase at 1.970.
    if (deal.direction == BuyAction && settings.followsBuys && IsSoldSameDay(*record))
        Offer(owner, ask("买入", "卖单"), deal, SellAction, FromFollowing, price * (1 + settings.markup * percent));
    else if (deal.direction == SellAction && settings.followsSells)
        Offer(owner, ask("卖出", "买单"), deal, BuyAction, FromFollowing, price * (1 - settings.markdown * percent));
}

// A purchase is watched if it is the latest deal of its instrument and some of the shares are still held.
bool IsProtected(const TradeOrderRecord& deal, const Deals& deals, const Holdings& holdings)
{
    int held = 0;
    for (const TradePositionRecord& holding : holdings) {
        if (IsOf(deal, holding.market, text::Field(holding.code)))
            held = holding.available;
    }
    // After purchases of one code at 10:00 and 10:30 only the second is watched. A later sale ends
    // the watch as well, even if some shares are left.
    const auto isLater = [&deal](const TradeOrderRecord& other) {
        return IsDealt(other) && IsOf(deal, other.market, text::Field(other.code)) && other.time > deal.time;
    };
    return held > 0 && deal.direction == BuyAction && std::ranges::none_of(deals, isLater);
}

void Stop(CWnd* owner, const TradeOrderRecord& deal)
{
    const TradeStrategySettings settings = g_tradeStrategySettings;
    const CodeRecord* record = FindRecord(deal);
    const std::pair order(g_state.tradingDate, std::string(text::Field(deal.number)));
    if (!record || !settings.hasStops || !IsSoldSameDay(*record) || g_watch.handledOrders.contains(order))
        return;
    const double last = QuoteOf(*record).last, paid = deal.dealPrice;
    // The limit is a percentage of the price paid, and one that isn't given never triggers. Paid
    // 2.000 with a limit of 5 allows a change of 0.10: a last price of 1.95 is quiet, 1.89 is not.
    const auto exceeds = [paid](double limit, double change) { return IsGiven(limit) && limit * paid * percent < change; };
    const bool hasLost = exceeds(settings.loss, paid - last);
    // Without a last price the differences above mean nothing, so this has to be tested before
    // hasLost is acted on.
    if (!IsGiven(last) || (!hasLost && !exceeds(settings.profit, last - paid)))
        return;
    // Noted before the prompt, so that a refusal counts too; otherwise the same order would ask
    // again at the next check.
    g_watch.handledOrders.insert(order);
    Offer(owner,
        text::Format("止损止赢策略:\r\n\r\n检测到[%s]最近成交单的%s比率达到[%.2f%%],\r\n\r\n是否立即生成%s卖单?", NameOf(*record).c_str(),
            hasLost ? "亏损" : "盈利", double { hasLost ? settings.loss : settings.profit }, hasLost ? "止损" : "止赢"),
        deal, SellAction, hasLost ? FromStopLoss : FromTakeProfit);
}

void CheckDeals(CWnd* owner)
{
    Holdings holdings;
    Deals deals;
    std::vector<TradeAccountRecord> accounts;
    // If either query fails, the watch stays as it is, and the next check compares with the last
    // complete list.
    if (!QueryTradePositions(true, holdings) || !QueryTodayOrderDeals(deals))
        return;
    QueryTradeAccounts(accounts);
    // Only the account is filled in, so prevDeals is empty again and the loop below offers nothing
    // in this round.
    if (const std::string_view account = accounts.empty() ? "" : text::Field(accounts[0].account); account != g_watch.account)
        g_watch = { std::string(account) };
    for (const TradeOrderRecord& deal : deals) {
        if (!g_watch.prevDeals || !IsDealt(deal))
            continue;
        Follow(owner, deal);
        if (IsProtected(deal, deals, holdings))
            Stop(owner, deal);
    }
    // Replaced only after the loop, because Follow compares each deal with the older list.
    g_watch.prevDeals = std::move(deals);
}

// Return would answer a prompt that comes while a code is typed, and the rest of the keys would fill in its order.
bool IsUserBusy(const CWnd& frame)
{
    // A modal dialog normally disables its owner, so a disabled frame tells of one even while
    // another window is active; the cast finds a modal dialog that has left the frame enabled.
    const auto* dialog = dynamic_cast<CDialog*>(CWnd::GetActiveWindow());
    return !frame.IsWindowEnabled() || CMenu::IsTracking() || (dialog && dialog->IsModal());
}

const FrameTimer checksStrategies(TradeStrategyTimer, checkPeriod, [] { CheckTradeStrategies(GetMainWnd()); });
const LifeStep beginsWatch(LifeStep::FrameOpened, 12, [] { g_watch = {}; });

} // namespace

void CheckTradeStrategies(CWnd* owner)
{
    // The exchange must stay last: it sets the flag, and a return by one of the other tests after
    // that would leave it set and end all further checks.
    if (!TC_DoPellamGN || (owner && IsUserBusy(*owner)) || std::exchange(g_isChecking, true))
        return;
    CheckDeals(owner);
    g_isChecking = false;
}

bool ShowOrderPrompt(CWnd* owner, std::string_view text, PromptColor color) { return CPromptDlg(owner, text, color).DoModal() == IDOK; }

// The plain colours are too dim on a dark ground.
bool CPromptDlg::OnInitDialog()
{
    // The comparison below gives 0 for red and 1 for green, so both arrays need red first.
    constexpr COLORREF onLight[] = { RGB(255, 0, 0), RGB(0, 128, 0) }, onDark[] = { RGB(0xF0, 0x47, 0x4F), RGB(0x1F, 0xBF, 0x75) };
    CDialog::OnInitDialog();
    SetWindowText("盘面下单提示");
    m_label.SubclassDlgItem(TextLabel, this);
    m_label.SetText(m_text).SetTextColor((GetTheme().isDark ? onDark : onLight)[m_color == GreenPrompt]);
    ComesUnasked(*this);
    return true;
}
