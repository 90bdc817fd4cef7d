#pragma once

// The book of a paper account: money, holdings, orders and deals, without any window. It lies in a file of the account's
// name; each change is on the disk before it counts.

#include "modules/api/MarketReader.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

enum PaperSide {
    PaperBuy = 0,
    PaperSell = 1,
    PaperDividendPaid = 2, // among the deals alone, as is the next
    PaperSharesGiven = 3,  // or taken, in a consolidation
};

struct PaperStock
{
    int market = 0;
    std::string code;
    std::string name;

    bool operator==(const PaperStock& other) const { return market == other.market && code == other.code; }
};

struct PaperOrder
{
    int number = 0;
    int date = 0; // yyyymmdd; 0 until the market's day is known
    int time = 0; // seconds of the day
    PaperStock stock;
    int side = PaperBuy;
    double price = 0;
    int quantity = 0;
    int dealt = 0;
    int withdrawn = 0;

    int Open() const { return quantity - dealt - withdrawn; }
};

// A trade, or what a holding brought.
struct PaperDeal
{
    int order = 0; // 0: none
    int date = 0;
    int time = 0;
    PaperStock stock;
    int side = PaperBuy;
    double price = 0;
    int quantity = 0;

    bool IsTrade() const { return side <= PaperSell; }
};

struct PaperHolding
{
    PaperStock stock;
    int quantity = 0;
    double cost = 0; // of one share
    int lastBuy = 0; // the day
    int boughtThen = 0;
};

// An order that lies ready until the user sends it.
struct PaperPreset
{
    PaperStock stock;
    int side = PaperBuy;
    double price = 0;
    int quantity = 0;

    bool operator==(const PaperPreset&) const = default;
};

// A spread: one instrument sold and another bought. It waits until their difference is as wide as that of its prices.
struct PaperBatch
{
    struct Leg
    {
        PaperStock stock;
        int quantity = 0;
        double pointValue = 0; // money for a move of 1 in its price, of the whole leg
        double price = 0;
        double last = 0; // the newest that came together with the other leg's: once it has expired, the spread ends at these

        int CountUnits() const; // as deals count: all shares of its lots
    };
    int number = 0;
    int date = 0; // yyyymmdd of the order; 0 until the market's day is known
    Leg sold, bought;
    bool isDealt = false;

    double Margin() const;
    double Profit(double soldNow, double boughtNow) const;
};

struct PaperQuote
{
    double last = 0;
    double previousClose = 0;
    double bid = 0; // 0: nobody
    double ask = 0;
    int bidLots = 0; // that are offered at these prices
    int askLots = 0;
    ModuleMarketPhase phase = MarketDeals;

    double Price() const { return last > 0 ? last : previousClose; }
};

// Both sides of a spread as they came together.
struct PaperLegs
{
    PaperQuote sold, bought;

    // Of the same day: one that hasn't been traded yet has only the price of the day before.
    std::pair<double, double> Prices() const
    {
        return sold.last > 0 && bought.last > 0 ? std::pair(sold.last, bought.last) : std::pair(sold.previousClose, bought.previousClose);
    }
};

struct PaperMoment
{
    int date = 0; // yyyymmdd
    int time = 0; // hhmmss
};

class CPaperBook
{
public:
    static constexpr double StartMoney = 1'000'000;

    // The market's clock. Where it isn't known, the machine's stands in.
    std::function<std::optional<PaperMoment>()> marketClock;
    PaperMoment Now() const;

    // The day that a stock's trades count for, which may have begun on the evening before; 0: not known yet. Without it, the clock's.
    std::function<int(const PaperStock& stock)> marketDay;

    // The day up to which dividends are known (0: not now), and all those of a share.
    std::function<int()> tradingDay;
    std::function<std::vector<MarketDividend>(const PaperStock& stock)> dividends;

    enum class Opened { Done, Unknown, WrongPassword, Damaged };
    Opened Open(std::string_view folder, std::string_view account, std::string_view password);
    bool Create(std::string_view folder, std::string_view account, std::string_view password); // and opens it
    static bool Exists(std::string_view folder, std::string_view account);
    bool SetPassword(std::string_view password); // false: the old one holds
    void Close();
    bool IsOpen() const { return !m_account.empty(); }
    const std::string& GetAccount() const { return m_account; }

    double GetMoney() const { return m_state.money; }
    double GetFreeMoney() const;                        // not bound by open orders and spreads
    int GetFreeQuantity(const PaperStock& stock) const; // bought before today, not offered yet
    int GetNewQuantity(const PaperStock& stock) const;
    std::string CheckSale(const PaperStock& stock, int quantity) const; // empty, or why so many can't be sold
    const std::vector<PaperHolding>& GetHoldings() const { return m_state.holdings; }
    const std::vector<PaperOrder>& GetOrders() const { return m_state.orders; } // today's
    const std::vector<PaperDeal>& GetDeals() const { return m_state.deals; }    // all, oldest first

    // Empty when it was done, else why not.
    std::string Place(PaperOrder order, int* number = nullptr);
    std::string Withdraw(int number);

    // Orders that the market meets become deals, and holdings bring their dividends; how many of both. Orders and spreads
    // that wait since an earlier day end.
    using Quotes = std::function<PaperQuote(const PaperStock& stock)>;
    int Match(const Quotes& quotes);

    const std::vector<PaperPreset>& GetPresets() const { return m_state.presets; }
    std::string AddPreset(const PaperPreset& preset);
    std::string RemovePreset(const PaperPreset& preset);

    const std::vector<PaperBatch>& GetBatches() const { return m_state.batches; }
    std::string CheckBatch(const PaperBatch& batch) const; // empty, or why it can't be placed
    std::string PlaceBatch(PaperBatch batch, int* number);
    std::string CancelBatch(int number); // one that waits

    using LegQuotes = std::function<PaperLegs(const PaperBatch& batch)>;
    int DealBatches(const LegQuotes& quotes);              // those that wait no longer; how many
    static std::string CheckClosing(const PaperLegs& now); // empty, or why a spread can't be closed at them
    std::string CloseBatch(int number, const LegQuotes& quotes);
    void NotePrices(const LegQuotes& quotes); // of dealt spreads; on the disk with the next change, at the latest after the close

private:
    struct State
    {
        std::string password; // its hash
        double money = 0;
        int lastOrder = 0;
        int lastDay = 0; // whose dividends are booked
        std::vector<PaperHolding> holdings;
        std::vector<PaperOrder> orders;
        std::vector<PaperDeal> deals;
        std::vector<PaperPreset> presets;
        std::vector<PaperBatch> batches;
    };

    static bool Read(std::string_view bytes, State& state);
    std::optional<PaperMoment> GetMarketMoment() const; // nothing before the host has told it
    int GetDay(const PaperStock& stock) const;
    bool HasEnded(const PaperStock& stock, int date) const; // what was ordered then, with its day
    bool HasEnded(const PaperOrder& order) const { return HasEnded(order.stock, order.date); }
    bool HasEnded(const PaperBatch& batch) const { return !batch.isDealt && HasEnded(batch.sold.stock, batch.date); }
    bool IsInTime(const PaperOrder& order, ModuleMarketPhase phase) const;
    void Refresh();
    void Deal(State& state, PaperOrder& order, double price) const;
    int BookDividends(State& state) const;
    void AddDeal(State& state, PaperDeal deal) const; // without a date: of now
    void AddLegs(State& state, const PaperBatch& batch, bool isClosing) const;
    std::string Keep(State next); // why the disk doesn't take it: then nothing has changed

    std::string m_account;
    std::string m_file;
    std::string m_bytes; // of the file that the state is of
    State m_state;
    bool m_hasNewPrices = false; // that the file lacks
};
