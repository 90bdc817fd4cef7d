// The trade client as the terminal calls it: a paper account, for practice with the market's own quotes.

#include "modules/tradecore/OrderDlg.h"
#include "modules/tradecore/TradePanel.h"
#include "modules/api/TradeRecords.h"
#include "modules/utilkit/Blowfish.h"
#include "modules/utilkit/Keys.h"
#include "platform/base/Base.h"
#include "platform/ui/App.h"
#include "platform/ui/KeyGuard.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace
{

std::unique_ptr<CTradePanel> g_panel;
// CancelOrder sets this before it knows whether the withdrawal succeeds; OrderOnGrid then looks
// the number up among the book's orders to fill the form for a replacement. CancelOrders, which
// takes many at once, leaves it alone.
int g_lastWithdrawn = 0; // the order that the terminal asked to withdraw last

constexpr size_t loginTextRoom = 255;
constexpr char orderKey[] = "MN"; // marks the orders of this client

// ---- Start and end

int Init(char* brokerName, const char* installFolder, const char* userFolder, const char* configuration, const char*, int)
{
    constexpr size_t nameRoom = 256;
    if (brokerName) // usually no broker stands behind it
        text::SetField(brokerName, nameRoom, ini::GetText(configuration, "Version", "PaperBroker"));
    g_paperClient.Start(installFolder, userFolder, configuration);
    return 1;
}

int SetCallbacks(ModuleDataCallback data, ModuleCommandCallback command)
{
    g_paperClient.SetCallbacks(data, command);
    return 1;
}

int Uninit()
{
    // The panel goes first: its destructor takes back the callback that it gave to the client, so
    // the client can't call into a window that is gone while it stops.
    g_panel.reset();
    g_paperClient.Stop();
    return 1;
}

// ---- Login

int Login(int, int, void* enciphered, int)
{
    if (!enciphered)
        return 0;
    TradeLoginRecord record;
    // The caller's buffer must hold a whole TradeLoginRecord. Deciphering works on this copy, so
    // the caller's bytes stay as they came.
    std::memcpy(&record, enciphered, sizeof record);
    const std::string key = GetTradeLoginKey();
    CBlowfish(key.data(), static_cast<std::int16_t>(key.size())).Decrypt(&record, sizeof record);
    const bool isIn = g_paperClient.Login(text::Field(record.account), text::Field(record.password));
    // The record holds the password in plain text by now. It is wiped before any further step, and
    // with explicit_bzero because a compiler may drop a plain memset of a variable that is not
    // read again.
    explicit_bzero(&record, sizeof record);
    // The terminal may have created the panel before the login; without this it would go on saying
    // that nobody is logged in.
    if (isIn && g_panel)
        g_panel->Refresh();
    return isIn;
}

int GetLoginText(char* text)
{
    if (text)
        text::SetField(text, loginTextRoom, g_paperClient.GetLoginText());
    return 1;
}

int GetStatus(char* text, int* value, int)
{
    const bool isIn = g_paperClient.IsLoggedIn();
    // The text and the result say the same: not logged in gives an empty text and 0. Each output
    // pointer may be null on its own.
    if (text)
        text::SetField(text, loginTextRoom, isIn ? "模拟交易" : "");
    if (value)
        *value = 0;
    return isIn;
}

// The text begins with the letters of the quote rights; those of an account without a level are the same.
int GetRights(std::uint32_t* rights, int, char* text, int)
{
    if (rights)
        *rights = 0;
    constexpr size_t room = 16;
    const int level = g_paperClient.GetLevel();
    // Level 2 gives "A-2"; level 0 or below gives an empty text.
    if (text)
        text::SetField(text, room, level > 0 ? "A-" + std::to_string(level) : "");
    return 1;
}

// ---- Answers

struct Request
{
    std::string_view asked;
    char* answer;
    size_t room;

    // Copies no more than the record holds and no more than was sent. A shorter request leaves the
    // remaining fields zero, which the query functions read as "no restriction"; a longer one is
    // cut off. Copying also spares the sender's bytes from having to be aligned for the record.
    template <typename Record>
    Record Asked() const
    {
        Record record {};
        std::memcpy(&record, asked.data(), std::min(asked.size(), sizeof record));
        return record;
    }
};

// What was written; nothing: not answered.
using Written = std::optional<size_t>;

template <typename Record>
Written Give(const Request& request, const std::vector<Record>& records)
{
    // Whole records only: room for 100 bytes and records of 40 give 2 of them, 80 bytes. What
    // doesn't fit is dropped without a sign to the caller. An empty list gives 0 bytes, which
    // still counts as answered, unlike an empty Written.
    const size_t count = std::min(records.size(), request.room / sizeof(Record));
    if (count)
        std::memcpy(request.answer, records.data(), count * sizeof(Record));
    return count * sizeof(Record);
}
// Goes through the list version for its check of the room: if the record doesn't fit, nothing is
// copied and the answer has 0 bytes.
template <typename Record>
Written Give(const Request& request, const Record& record)
{
    return Give(request, std::vector<Record> { record });
}

// A query without a code takes every stock, and its market is then not looked at. With a code both
// must agree, since the same digits can name different instruments in two markets.
bool Fits(const TradeQueryRecord& query, const PaperStock& stock)
{
    const std::string_view code = text::Field(query.code);
    return code.empty() || (stock.code == code && stock.market == query.market);
}

// The texts that name an order.
template <typename Record>
void SetAccount(Record& record)
{
    text::SetField(record.key, orderKey);
    text::SetField(record.account, g_paperClient.GetBook().GetAccount());
}

// Describes the order as it was placed. The deal price and the dealt quantity stay zero here;
// AnswerOrderDeals fills them in for each of its records.
TradeOrderRecord MakeOrder(const PaperOrder& order)
{
    TradeOrderRecord record {};
    SetAccount(record);
    text::SetField(record.number, std::to_string(order.number));
    record.market = static_cast<std::uint16_t>(order.stock.market);
    text::SetField(record.code, order.stock.code);
    record.direction = static_cast<std::int16_t>(order.side);
    record.date = order.date;
    record.time = order.time;
    record.price = static_cast<float>(order.price);
    record.quantity = order.quantity;
    return record;
}

Written AnswerOrders(const Request& request)
{
    const auto query = request.Asked<TradeQueryRecord>();
    std::vector<TradeOrderRecord> records;
    for (const PaperOrder& order : g_paperClient.GetBook().GetOrders())
        if (Fits(query, order.stock))
            records.push_back(MakeOrder(order));
    return Give(request, records);
}

// One record for each deal and each withdrawal of today's orders.
Written AnswerOrderDeals(const Request& request)
{
    const auto query = request.Asked<TradeQueryRecord>();
    const CPaperBook& book = g_paperClient.GetBook();
    std::vector<TradeOrderRecord> records;
    for (const PaperOrder& order : book.GetOrders()) {
        if (!Fits(query, order.stock))
            continue;
        // An order gets as many records as it has deals, and one more if a part was withdrawn. An
        // order of 500 with deals of 200 and 100 and the rest withdrawn gives three records: 200,
        // 100 and -200. An order without either gives none.
        for (const PaperDeal& deal : book.GetDeals()) {
            if (deal.order != order.number)
                continue;
            TradeOrderRecord record = MakeOrder(order);
            record.time = deal.time;
            record.dealPrice = static_cast<float>(deal.price);
            record.dealt = deal.quantity;
            records.push_back(record);
        }
        if (order.withdrawn > 0) {
            TradeOrderRecord record = MakeOrder(order);
            // The minus sign is what tells a withdrawal from a deal. The record keeps the time of
            // the order and a deal price of zero.
            record.dealt = -order.withdrawn;
            records.push_back(record);
        }
    }
    return Give(request, records);
}

Written AnswerPositions(const Request& request)
{
    std::vector<TradePositionRecord> records;
    for (const PaperHolding& holding : g_paperClient.GetBook().GetHoldings()) {
        TradePositionRecord record {};
        SetAccount(record);
        record.market = static_cast<std::int16_t>(holding.stock.market);
        text::SetField(record.code, holding.stock.code);
        record.cost = static_cast<float>(holding.cost);
        record.quantity = holding.quantity;
        // Can be less than the quantity held, so both are reported.
        record.available = g_paperClient.GetBook().GetFreeQuantity(holding.stock);
        records.push_back(record);
    }
    return Give(request, records);
}

Written AnswerAccounts(const Request& request)
{
    TradeAccountRecord record {};
    SetAccount(record);
    record.balance = g_paperClient.GetBook().GetMoney();
    return Give(request, record);
}

Written AnswerDeals(const Request& request)
{
    const auto query = request.Asked<TradeQueryRecord>();
    std::vector<TradeDealRecord> records;
    for (const PaperDeal& deal : g_paperClient.GetBook().GetDeals()) {
        // Dividends and shares given stand among the deals of the book but aren't trades, so they
        // are left out. Both limits of the date are inclusive; a first date of 0 shuts nothing
        // out, and a last date of 0 means no upper limit.
        if (!deal.IsTrade() || !Fits(query, deal.stock) || deal.date < query.firstDate
            || (query.lastDate > 0 && deal.date > query.lastDate))
            continue;
        // The date is one number with the digits of year, month and day in a row: dividing by
        // 10000 leaves the year, and the remainders by 100 give the other two.
        TradeDealRecord record { .year = deal.date / 10000, .month = deal.date / 100 % 100, .day = deal.date % 100 };
        // The time counts the seconds since midnight: 34215 gives 9 hours, 30 minutes and 15
        // seconds.
        record.hour = deal.time / 3600;
        record.minute = deal.time / 60 % 60;
        record.second = deal.time % 60;
        text::SetField(record.account, g_paperClient.GetBook().GetAccount());
        text::SetField(record.number, std::to_string(deal.order));
        text::SetField(record.code, deal.stock.code);
        text::SetField(record.operation, deal.side == PaperBuy ? "模拟买入" : "模拟卖出");
        record.direction = deal.side;
        record.price = deal.price;
        record.quantity = deal.quantity;
        records.push_back(record);
    }
    return Give(request, records);
}

Written AnswerSettings(const Request& request)
{
    // The user has one choice for the quantity, while the record has two switches; both get the
    // same value.
    const bool takesQuantity = g_paperClient.GetChoices().takesBookQuantity;
    const PaperStrategy& strategy = g_paperClient.GetChoices().strategy;
    return Give(request,
        TradeStrategySettings {
            .quantitySwitches = { takesQuantity, takesQuantity },
            .followsBuys = strategy.followsBuys,
            .markup = static_cast<float>(strategy.markup),
            .followsSells = strategy.followsSells,
            .markdown = static_cast<float>(strategy.markdown),
            .hasStops = strategy.hasStops,
            .loss = static_cast<float>(strategy.loss),
            .profit = static_cast<float>(strategy.profit),
        });
}

Written AnswerOptions(const Request& request)
{
    return Give(
        request, TradeClientOptions { .ordersByDoubleClick = g_paperClient.GetChoices().ordersByDoubleClick, .hasOnlyMainMarkets = 1 });
}

Written AnswerPresets(const Request& request)
{
    std::vector<TradeCodeItem> records;
    for (const PaperPreset& preset : g_paperClient.GetBook().GetPresets()) {
        // The side goes out as a character, not as a number, and the exchange counts from 1:
        // market 0 becomes 1 and market 1 becomes 2.
        TradeCodeItem record { .side = preset.side == PaperBuy ? '0' : '1',
            .exchange = static_cast<std::uint8_t>(preset.stock.market + 1),
            .quantity = preset.quantity,
            .price = static_cast<float>(preset.price) };
        text::SetField(record.code, preset.stock.code);
        records.push_back(record);
    }
    return Give(request, records);
}

// No other accounts.
Written AnswerNothing(const Request&) { return 0; }

Written CancelOrder(const Request& request)
{
    const auto asked = request.Asked<TradeCancelRequest>();
    g_lastWithdrawn = text::ToInt(text::Field(asked.number));
    // Withdraw answers with the reason for a refusal; an empty text means success. That text
    // becomes the flag, and where it is empty the user gets the message of success instead.
    const std::string why = g_paperClient.Withdraw(g_lastWithdrawn);
    TradeCancelAnswer answer { .isCancelled = why.empty() };
    text::SetField(answer.text, why.empty() ? "模拟交易: 撤单已成功。" : why);
    return Give(request, answer);
}

Written CancelOrders(const Request& request)
{
    TradeCancelCounts counts {};
    // Walks the request item by item. A remainder that is shorter than one item ends the loop and
    // isn't counted as submitted.
    for (std::string_view rest = request.asked; rest.size() >= sizeof(TradeCancelItem); rest.remove_prefix(sizeof(TradeCancelItem))) {
        TradeCancelItem item;
        std::memcpy(&item, rest.data(), sizeof item);
        ++counts.submitted;
        // Adds 1 for each empty reason, so one refusal neither stops the rest nor shows in more
        // than the difference of the two counts.
        counts.succeeded += g_paperClient.Withdraw(text::ToInt(text::Field(item.number))).empty();
    }
    return Give(request, counts);
}

Written AnswerText(const Request& request)
{
    constexpr int account = 5;
    TradeTextAnswer answer { .kind = request.Asked<TradeTextRequest>().kind };
    // Other kinds give an empty Written, so Ask returns 0 rather than an empty answer.
    if (answer.kind != account)
        return {};
    text::SetField(answer.text, g_paperClient.GetBook().GetAccount());
    return Give(request, answer);
}

// ---- Spreads

CWnd& GetOwner()
{
    // Lets callers show a message box through a reference even while there is no main window: the
    // box then has no owner.
    static CWnd none;
    return GetMainWnd() ? *GetMainWnd() : none;
}

// An index stands for shares of the same worth as the contracts against it.
PaperBatch::Leg MakeLeg(const TradeSpreadLeg& leg, const TradeSpreadLeg& other)
{
    // A leg that isn't traded itself, the index, borrows quantity and multiplier from the leg
    // against it, so both legs get the same value per point. Against 2 contracts with a multiplier
    // of 300, each leg counts 2 * 300 = 600.
    const TradeSpreadLeg& measure = leg.isTraded ? leg : other;
    const auto terms = measure.market <= 1 ? g_paperClient.GetTerms(text::Field(measure.code), measure.market) : std::nullopt;
    // For a traded share or fund the lot comes in as well: 5 lots of 100 with a multiplier of 1
    // make 500 a point.
    const double shares = terms ? terms->lot : 1; // contracts count by their multiplier alone
    return { { leg.market, std::string(text::Field(leg.code)), std::string(text::Field(leg.name)) }, leg.quantity,
        shares * measure.quantity * measure.multiplier, leg.price };
}

bool ConfirmBatch(const PaperBatch& batch)
{
    const auto line = [](const char* side, const PaperBatch::Leg& leg) {
        // Only markets 0 and 1 are asked for terms; any other leg is shown with two decimals.
        const auto terms = leg.stock.market <= 1 ? g_paperClient.GetTerms(leg.stock.code, leg.stock.market) : std::nullopt;
        return text::Format("%s %s %d手, 价格%.*f\r\n", side, leg.stock.name.c_str(), leg.quantity, terms ? terms->decimals : 2, leg.price);
    };
    const std::string question =
        line("卖出", batch.sold) + line("买入", batch.bought) + text::Format("保证金%.2f元, 确定下单吗?", batch.Margin());
    return GetOwner().MessageBox(question, "模拟交易 - 套利", MB_OKCANCEL | MB_ICONQUESTION) == IDOK;
}

Written RunSpread(const Request& request)
{
    const auto asked = request.Asked<TradeSpreadRequest>();
    int number = asked.batch;
    // Stands as the answer unless a branch below replaces it: for an unknown command, for a new
    // order that hasn't exactly two legs, and for two legs on the same side.
    std::string why = "模拟交易不支持此类委托!";
    if (asked.command == TradeSpreadRequest::Close || asked.command == TradeSpreadRequest::Cancel) {
        why = g_paperClient.EndBatch(number, asked.command == TradeSpreadRequest::Cancel);
    } else if (asked.command == TradeSpreadRequest::NewOrder && asked.legCount == 2 && asked.legs[0].side != asked.legs[1].side) {
        // The legs may come in either order. From here on they go by side, since the book keeps a
        // sold and a bought leg.
        const bool sellsFirst = asked.legs[0].side == SellAction;
        const TradeSpreadLeg sold = asked.legs[sellsFirst ? 0 : 1], bought = asked.legs[sellsFirst ? 1 : 0];
        const PaperBatch batch { .sold = MakeLeg(sold, bought), .bought = MakeLeg(bought, sold) };
        why = g_paperClient.CheckBatch(batch); // before the question: a second Return would end a refusal behind it unseen
        if (why.empty()) {
            // The user said no. That is no refusal to report, so nothing is answered and Ask
            // returns 0.
            if (!ConfirmBatch(batch))
                return {};
            // Replaces the number that came with the request by that of the new batch, which the
            // answer then carries. On a refusal the answer carries -1 and the reason.
            why = g_paperClient.PlaceBatch(batch, &number);
        }
    }
    TradeSpreadAnswer answer { .result = why.empty() ? number : -1, .isDone = why.empty() };
    text::SetField(answer.text, why);
    return Give(request, answer);
}

// Those that wait have no quantity yet.
Written AnswerBatches(const Request& request)
{
    std::vector<ArbitrageBatch> records;
    for (const PaperBatch& batch : g_paperClient.GetBook().GetBatches()) {
        // Sold minus bought: 3520 against 3500 opens at 20.
        ArbitrageBatch record { .number = batch.number, .openingSpread = batch.sold.price - batch.bought.price };
        record.firstMarket = static_cast<std::int16_t>(batch.sold.stock.market);
        record.secondMarket = static_cast<std::int16_t>(batch.bought.stock.market);
        text::SetField(record.firstCode, batch.sold.stock.code);
        text::SetField(record.secondCode, batch.bought.stock.code);
        record.quantity = batch.isDealt ? batch.sold.CountUnits() : 0;
        records.push_back(record);
    }
    return Give(request, records);
}

// ---- The user's own stocks, kept beside his account

std::vector<std::string> ReadLines(const std::string& file)
{
    std::vector<std::string> lines;
    const std::string bytes = files::Read(file, 1 << 20).value_or("");
    for (const std::string_view line : text::Split(bytes, '\n'))
        if (const std::string_view key = text::Trim(line); !key.empty())
            lines.emplace_back(key);
    return lines;
}

// The lines of one file that another lacks, behind its own: nothing that the user has is lost. How many, -1 on failure.
int AddMissing(const std::string& from, const std::string& to)
{
    const std::vector<std::string> there = ReadLines(to);
    std::string all;
    for (const std::string& line : there)
        all += line + "\r\n";
    int added = 0;
    for (const std::string& line : ReadLines(from)) {
        // Compares with what the target held at the start and keeps its order. A target of A, B
        // and a source of B, C end as A, B, C, and the result is 1.
        if (std::ranges::find(there, line) != there.end())
            continue;
        all += line + "\r\n";
        ++added;
    }
    // With nothing to add the target isn't written at all, so its time stamp stays and a write
    // can't fail.
    return added == 0 || files::Replace(to, all) ? added : -1;
}

Written ExchangeBlock(const Request& request)
{
    constexpr int toTerminal = 1;
    const auto asked = request.Asked<TradeBlockRequest>();
    const std::string terminal(text::Field(asked.file));
    const std::string own = files::SafePath(g_paperClient.GetFolder(), g_paperClient.GetBook().GetAccount() + ".blk");
    // The two directions differ: a download adds to the terminal's file the lines that it lacks,
    // while an upload puts the terminal's file in place of the account's copy.
    const bool isDownload = asked.mode == toTerminal;
    TradeBlockAnswer answer {};
    if (isDownload && !files::Exists(own)) {
        text::SetField(answer.text, "模拟交易帐号还没有上传过自选股!");
        return Give(request, answer);
    }
    const int added = isDownload                                  ? AddMissing(own, terminal)
        : files::Replace(own, files::Read(terminal).value_or("")) ? static_cast<int>(ReadLines(own).size())
                                                                  : -1;
    // An upload doesn't touch the terminal's file, and a download that finds nothing new doesn't
    // write it; neither is reported as a change.
    answer.hasChanged = isDownload && added > 0;
    text::SetField(answer.text,
        added < 0 ? "自选股不能存盘!\n" + files::LastErrorText()
                  : text::Format(isDownload ? "自选股已下载,新增%d只。" : "自选股已上传,共%d只。", added));
    return Give(request, answer);
}

struct Answer
{
    int number;
    Written (*give)(const Request& request);
};
// The numbers that the terminal can ask and who answers them. Several numbers share a function
// where the same data is asked for in two ways. A number without a row here is refused by Ask.
constexpr Answer answers[] = {
    { TradeSettings, AnswerSettings }, { TradePresetOrders, AnswerPresets }, { TradeCancel, CancelOrder }, { TradeOrders, AnswerOrders }, { TradeOrdersAgain, AnswerOrders },
    { TradeOrderDeals, AnswerOrderDeals }, { TradeOrderDealsAgain, AnswerOrderDeals }, { TradePositions, AnswerPositions }, { TradePositionsAgain, AnswerPositions },
    { TradeAccounts, AnswerAccounts }, { TradeReportedAccounts, AnswerNothing }, { TradeDeals, AnswerDeals }, { TradeDealsAgain, AnswerDeals }, { TradeText, AnswerText },
    { TradeCancelMany, CancelOrders }, { TradeSpread, RunSpread }, { TradeSpreadBatches, AnswerBatches }, { TradeOwnBlock, ExchangeBlock },
    { TradeOptions, AnswerOptions },
};

// The length is used both ways: the room on entry, the bytes written on return. A request refused
// at the first check leaves it untouched; one that its function doesn't answer sets it to 0. The
// result tells whether there is an answer, so an empty list returns 1 with a length of 0.
int Ask(int number, const void* asked, int askedLength, void* answer, int* answerLength, int)
{
    const auto found = std::ranges::find(answers, number, &Answer::number);
    // These two read only the user's choices, which don't depend on an account.
    const bool needsLogin = number != TradeSettings && number != TradeOptions;
    if (found == std::end(answers) || !answer || !answerLength || *answerLength < 0 || (needsLogin && !g_paperClient.IsLoggedIn()))
        return 0;
    // Null or a length below 1 becomes an empty request, which Asked turns into a record of zeros.
    const std::string_view request =
        asked && askedLength > 0 ? std::string_view(static_cast<const char*>(asked), static_cast<size_t>(askedLength)) : std::string_view();
    const Written written = found->give({ request, static_cast<char*>(answer), static_cast<size_t>(*answerLength) });
    *answerLength = static_cast<int>(written.value_or(0));
    return written.has_value();
}

// ---- Orders and windows

constexpr size_t longestCode = 9;

// Null becomes an empty text, so the callers below can hand on optional arguments as they get
// them.
std::string TextOf(const char* text, size_t longest) { return text ? std::string(text::Field(text, longest)) : std::string(); }

// Codes of other markets may be those of shares, and an order on credit is no plain one: neither may reach the form.
const char* FindRefusal(int action, int market)
{
    // NoMarket passes: the terminal hasn't said which market it means.
    if (market != NoMarket && market != 0 && market != 1)
        return "模拟交易只支持深沪品种!";
    // The range relies on the plain buys and sells having neighbouring numbers. LightningHand is
    // taken only without a market.
    const bool isPlain =
        (action >= BuyAction && action <= OrdinarySell) || action == PresetAction || (action == LightningHand && market == NoMarket);
    return isPlain ? nullptr : "模拟交易不支持此类委托!";
}

// The one that a form was opened with is gone once it has been sent, whatever the user changed.
void RemoveSentPreset(const PaperPreset& sent)
{
    // The price has been through a float and a text on its way to the terminal and back, so 10.1
    // may return as 10.1000004. Half a thousandth absorbs that and still keeps 10.100 and 10.101
    // apart.
    constexpr double tiny = 0.0005;
    for (const PaperPreset& preset : g_paperClient.GetBook().GetPresets()) {
        if (preset.stock == sent.stock && preset.side == sent.side && preset.quantity == sent.quantity
            && std::abs(preset.price - sent.price) < tiny) {
            // Hands over a copy, because the reference points into the very list that RemovePreset
            // changes. For the same reason the loop ends at once; of several equal presets just
            // the first is removed.
            g_paperClient.RemovePreset(PaperPreset(preset));
            return;
        }
    }
}

// Nothing is ordered before the user has seen the form.
int Act(int action, int level, int market, const char* code, const char*, const char* price, const char* quantity, int source)
{
    if (!g_paperClient.IsLoggedIn())
        return 0;
    // Answered before the check for refusals, since showing an instrument's orders places none.
    if (action == ShowInstrument) {
        if (g_panel && g_panel->m_hWnd)
            g_panel->ShowInstrument({ market, TextOf(code, longestCode) });
        return g_panel != nullptr;
    }
    // Every action but the two sells opens the form on the buying side.
    const bool isSell = action == SellAction || action == OrdinarySell;
    const bool isTyped = source == FromMenu && action >= BuyAction && action <= OrdinarySell;
    // The return value of 1 here says that the panel has taken the key, not that an order was
    // sent.
    if (isTyped && g_panel && g_panel->IsChild(CWnd::GetFocus())) { // it is for the row there
        g_panel->OpenForm(isSell ? PaperSell : PaperBuy);
        return 1;
    }
    if (const char* why = FindRefusal(action, market)) {
        GetOwner().MessageBox(why, "模拟交易", MB_ICONWARNING | MB_PASSING);
        return 0;
    }
    if (g_panel && g_panel->m_hWnd) {
        // Drops the row chosen in the panel unless it is of the same stock. Otherwise a later
        // click on a button there would still be for a row that the user has moved on from.
        g_panel->LeaveRowBeside({ market, TextOf(code, longestCode) });
        if (action == PresetAction)
            g_panel->ShowPresets();
    }
    COrderDlg form(GetMainWnd());
    form.isLightning = action != OrdinaryBuy && action != OrdinarySell;
    form.side = isSell ? PaperSell : PaperBuy;
    form.market = market;
    form.code = TextOf(code, longestCode);
    form.price = TextOf(price, 20);
    // The best price is that of the other side: a buyer takes the first ask, a seller the first
    // bid. Any other level leaves the price as it was passed.
    form.isBestPrice = level == (form.side == PaperBuy ? FirstAskLevel : FirstBidLevel);
    form.quantity = TextOf(quantity, 20);
    form.isOffered = source == FromMenu;
    form.isPreset = action == PresetAction;
    // Taken before the form runs, because the form's fields may hold something else afterwards.
    // RemoveSentPreset looks for the preset by these first values.
    const PaperPreset opened { { market, form.code }, form.side, text::ToDouble(form.price), text::ToInt(form.quantity) };
    if (form.DoModal() != IDOK)
        return 0;
    if (source == FromPreset)
        RemoveSentPreset(opened);
    return 1;
}

// Below the market the form offers to buy, above it to sell; in place of a withdrawn order, what was left of that.
int OrderOnGrid(int market, const char* code, const char*, const char* price, char* reply, int* side, void* details)
{
    constexpr int mostOrders = 9;
    // Without a market no terms are looked up. Missing terms then end the call below, as the side
    // can't be chosen without a quote.
    const auto terms = market == NoMarket ? std::nullopt : g_paperClient.GetTerms(TextOf(code, longestCode), market);
    if (!g_paperClient.IsLoggedIn() || !terms || !details) {
        if (reply)
            text::SetField(reply, TradeGridRequest::ReplyRoom, g_paperClient.IsLoggedIn() ? "模拟交易只支持深沪品种!" : "模拟交易未登录!");
        return 0;
    }
    TradeGridRequest request;
    std::memcpy(&request, details, sizeof request);
    if (g_panel && g_panel->m_hWnd)
        g_panel->LeaveRowBeside(terms->stock);
    COrderDlg form(GetMainWnd());
    // A count of 0 becomes 1 and a count of 20 becomes 9.
    form.gridOrders = std::clamp(int { request.count }, 1, mostOrders);
    form.market = market;
    form.code = terms->stock.code;
    form.price = TextOf(price, 20);
    // With the market at 10.20, a click at 10.50 offers a sale; 10.10 offers a purchase, and so
    // does 10.20 itself.
    form.side = text::ToDouble(form.price) > terms->quote.Price() ? PaperSell : PaperBuy;
    const auto& orders = g_paperClient.GetBook().GetOrders();
    const auto before = std::ranges::find(orders, g_lastWithdrawn, &PaperOrder::number);
    // Applies only if the order withdrawn last is still in the book and of the same stock;
    // otherwise the side stays as the price decided it. Of an order of 500 with 200 dealt, the
    // form offers the 300 that were withdrawn.
    if (request.kind == TradeGridRequest::Again && before != orders.end() && before->stock == terms->stock) {
        form.side = before->side;
        form.quantity = std::to_string(before->withdrawn);
    }
    if (form.DoModal() != IDOK)
        return 0;
    // Read after the form has closed, as the side may have been changed in it. On cancel the
    // caller's value stays untouched.
    if (side)
        *side = form.side;
    return 1;
}

int CreateAll(HWND parent, int)
{
    CWnd* const page = CWnd::FromHandle(parent);
    if (!page)
        return 0;
    // The terminal may call this again for the same page. Keeping the window keeps its tab and its
    // chosen row.
    if (g_panel && g_panel->m_hWnd && g_panel->GetParent() == page)
        return 1; // it shows what it showed
    // The assignment destroys an earlier panel, whose destructor clears the client's callback. The
    // new one must therefore be filled in by CreateIn afterwards; set any earlier, its own
    // callback would be wiped.
    g_panel = std::make_unique<CTradePanel>();
    if (!g_panel->CreateIn(page))
        g_panel.reset();
    return g_panel != nullptr;
}

int Arrange(int bottomMargin)
{
    if (g_panel && g_panel->m_hWnd)
        g_panel->Arrange(bottomMargin);
    return 1;
}

int PreTranslate(MSG*) { return 0; } // its windows take their keys themselves
int BeforeHide() { return 1; }
int ShowDialog(int) { return 0; } // no key device, no messages of a broker
int GetVersion() { return 1; }
int TakeNotice() { return 1; }

// Registers the functions under the names by which the terminal asks for them when it loads the
// module; the object does so as it is constructed. Names that need the same fixed answer share one
// function, so a change to GetVersion or TakeNotice reaches each of them.
const modules::CRegistration registration("TradeCore.dll",
    { modules::Export("TC_Init_Environ", Init), modules::Export("TC_RegisterCallBack", SetCallbacks), modules::Export("TC_Uninit", Uninit),
        modules::Export("TC_Login", Login), modules::Export("TC_GetLoginRet", GetLoginText), modules::Export("TC_GetJyStatus", GetStatus),
        modules::Export("TC_GetRightInfo", GetRights), modules::Export("TC_DoPellamGN", Ask), modules::Export("TC_DoPellamJy", Act),
        modules::Export("TC_DoGridJy", OrderOnGrid), modules::Export("TC_CreateAll", CreateAll), modules::Export("TC_ArrangeWnd", Arrange),
        modules::Export("TC_PreTransMsg", PreTranslate), modules::Export("TC_BeforeHideWT", BeforeHide),
        modules::Export("TC_GetDlg", ShowDialog), modules::Export("TC_GetVersion", GetVersion),
        modules::Export("TC_GetClientInfo", GetVersion), modules::Export("TC_SetFeedBackMsg", TakeNotice),
        modules::Export("TC_AfterStatusChange", TakeNotice) });

} // namespace
