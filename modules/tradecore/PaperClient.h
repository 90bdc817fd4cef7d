#pragma once

// The trade client's one session: the paper account that is signed in, with the terminal's quotes behind it.

#include "modules/api/MarketReader.h"
#include "modules/tradecore/PaperBook.h"
#include "modules/tradecore/StrategyDlg.h"
#include "modules/api/TradeRecords.h"
#include "platform/ui/Wnd.h"

#include <functional>
#include <map>
#include <memory>
#include <optional>

class CAddinPort;

// What the terminal knows of an instrument.
struct PaperTerms
{
    PaperStock stock;
    int decimals = 2;
    int lot = 100; // buys are whole lots
    bool isIndex = false;
    PaperQuote quote;
    double upperLimit = 0; // 0: none
    double lowerLimit = 0;
};

// How the user orders from the terminal's order book.
struct PaperChoices
{
    bool ordersByDoubleClick = false;
    bool takesBookQuantity = false; // the form opens with all that is offered up to the price
    PaperStrategy strategy;
};

class CPaperClient
{
public:
    CPaperClient();
    ~CPaperClient();

    void Start(const char* installFolder, const char* userFolder,
        const char* configuration); // trading is off unless the configuration turns it on
    void Stop();
    void SetCallbacks(ModuleDataCallback data, ModuleCommandCallback command);
    bool IsOn() const { return m_isOn; }
    int GetLevel() const { return m_level; } // of its users; 0: the configuration names none

    const PaperChoices& GetChoices() const { return m_choices; }
    bool SetChoices(const PaperChoices& choices); // false: they hold until the program ends, but the disk didn't take them

    bool Login(std::string_view account, std::string_view password); // offers to open an account that isn't there
    const std::string& GetLoginText() const { return m_loginText; }
    bool IsLoggedIn() const { return m_book.IsOpen(); }

    CAddinPort* GetAddins() const { return m_addins.get(); } // null before the first login

    const CPaperBook& GetBook() const { return m_book; }
    std::string GetFolder() const { return m_userFolder + "papertrade\\"; }
    double GetWealth() const;                                      // money and holdings at the last prices
    std::optional<double> GetPrice(const PaperStock& stock) const; // the last one; none of what is listed no more, which counts at its cost

    // Shenzhen and Shanghai; without a market the one that isn't an index.
    std::optional<PaperTerms> GetTerms(std::string_view code, int market = -1) const;
    std::optional<PaperStock> GetShownInstrument() const; // of the terminal's page in front, if it can be ordered
    int CountPageTurns() const { return m_market.CountPageTurns(); }
    bool IsPageCovered() const;                         // by the enlarged bar that holds the trade window
    std::string GetName(const PaperStock& stock) const; // of now: it may have changed since the order
    PaperQuote GetQuote(const PaperStock& stock) const; // the last known one
    PaperQuote GetOffer(const PaperStock& stock) const; // at which orders are dealt; none unless the host has sent it just now
    bool IsFed(const PaperStock& stock) const;          // its host is there and has sent a quote since it came last
    void Watch(const CWnd& form, const std::optional<PaperStock>& stock); // an order form's: its quote stays fresh, too

    // Empty, or which rule of the market speaks against it.
    std::string CheckOrder(const PaperTerms& terms, int side, double price, int quantity) const;
    // Empty when it was done, else why not. An order that the market meets is a deal at once.
    std::string Place(const PaperTerms& terms, int side, double price, int quantity, int* number = nullptr);
    std::string Withdraw(int number);
    void Match();
    void OnClock();
    void TakeQuotes(std::uint64_t askedAt); // what was asked then has come
    std::string AddPreset(const PaperTerms& terms, int side, double price, int quantity);
    std::string RemovePreset(const PaperPreset& preset);
    std::string CheckBatch(const PaperBatch& batch) const; // empty, or why it can't be placed
    std::string PlaceBatch(const PaperBatch& batch, int* number);
    std::string CheckClosing(const PaperBatch& batch) const { return CPaperBook::CheckClosing(GetClosing(batch)); }
    std::string EndBatch(int number, bool cancels);                 // or closes it
    std::optional<double> GetProfit(const PaperBatch& batch) const; // none before both prices have come together
    bool HasNewLegs(const PaperBatch& batch) const;                 // they came just now
    bool HasExpired(const PaperBatch& batch) const;                 // no price comes any more: it ends at the last ones

    std::function<void(bool hasOrdered)> changed; // tells the trade window; ordered: by the user, just now

private:
    class CClock;

    // The last quotes of a spread that came together.
    struct LastLegs
    {
        std::uint64_t askedSince = 0; // from then on in each question
        std::uint64_t cameAt = 0;     // 0: none have
        PaperLegs quotes;
    };

    bool IsDayOver(const PaperQuote& quote) const;
    std::string TellIfDone(std::string why, TradeNotice what = TradeOrdersChanged, bool hasOrdered = false);
    void KeepForTerminal() const;
    void KeepHoldings() const;
    void SignInToAddins(std::string_view password);
    std::string GetChoicesFile() const { return GetFolder() + "options.cfg"; } // each .ini is an account's book
    void Tell(TradeNotice what, bool hasOrdered = false);                      // the trade window and the terminal
    void KeepFresh();                                                          // the quotes of what is held or ordered
    PaperLegs GetOffer(const PaperBatch& batch) const;                         // at which it is dealt; none unless they came just now
    PaperLegs GetClosing(const PaperBatch& batch) const;

    bool m_isOn = false;
    int m_level = 0;
    PaperChoices m_choices;
    std::string m_installFolder;
    std::string m_userFolder;
    std::string m_loginText;
    CMarketReader m_market;
    ModuleCommandCallback m_command = nullptr;
    CPaperBook m_book;
    std::map<const CWnd*, PaperStock> m_watched; // by the form that is open for it
    std::map<int, LastLegs> m_legs;              // by the number of the spread
    std::unique_ptr<CClock> m_clock;
    std::unique_ptr<CAddinPort> m_addins;
};
extern CPaperClient g_paperClient;
