#pragma once

// Everything that the made-up market trades. Names are invented; codes follow the rules of the exchanges.

#include "data/records/ExtendedMarkets.h"

#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

enum class InstrumentKind : std::uint8_t {
    Index,
    Share,         // Shenzhen and Shanghai A shares, all boards
    ForeignShare,  // B shares
    TransferShare, // codes that begin with 4
    Fund,
    Bond,
    Convertible,
    Repo,
    Warrant,
    HongKongShare,
    HongKongWarrant,
    Future,
    OpenFund,
    MoneyFund,
    Currency,
    Figure, // of the economy
};

// How the members of an index are found.
enum class IndexRule : std::uint8_t {
    None,   // has a walk of its own
    Market, // all shares of the market
    Shares, // A shares of the market
    ForeignShares,
    Funds,
    Bonds,
    Board,   // codes that begin with the argument
    Both,    // A shares of both markets
    Largest, // the argument largest shares of the market
    LargestOfBoth,
    Group, // shares of the market of an industry group
    Region,
    Industry,
    Concept,
    Style,
};

// What a code of a futures product stands for.
enum class ContractSeries : std::uint8_t {
    Index, // all its months together
    Month, // the argument
    Ahead, // the listed month at the argument's place, the nearest being 0
    Main,  // the month that is traded most
};

struct Instrument
{
    std::uint8_t market = 0;
    std::string code;
    std::string name;
    InstrumentKind kind = InstrumentKind::Share;
    int number = 0; // position in CInstruments::All()
    int decimals = 2;
    int divisor = 100; // steps of the price in one unit
    int tick = 1;      // steps between two prices; in Hong Kong it grows with the price
    int lotSize = 100;

    int industry = -1; // positions in the tables of Industries.h; -1 for none
    int region = -1;
    bool isSpecial = false; // under special treatment: half the price limit

    int listedDay = -1; // of the trading calendar; -1: before its first day
    int listingDate = 0;
    bool isNew = false; // listed within the last year
    double basePrice = 10;
    double volatility = 0.018; // of a day
    double beta = 1;
    double turnover = 0.01; // part of the float that changes hands in a day
    double totalShares = 0; // in units of 10,000, on the first day
    double floatShares = 0;
    double split = 1; // of a listed fund: what each unit becomes on this date
    static constexpr int SplitDate = 20260916;

    IndexRule rule = IndexRule::None;
    int argument = 0;

    // Extended markets
    int classNumber = 0;
    int timeRecord = 0;
    int multiplier = 0;
    int underlying = -1; // number of the instrument that a warrant follows
    int aShare = -1;     // of an H share: number of its company's A share
    bool isPut = false;  // a warrant to sell
    double strike = 0;   // on the day of its listing
    double ratio = 0;    // units of the underlying for one warrant, on that day
    ContractSeries series = ContractSeries::Index;
    int limit = 0;        // of a day's change, per cent
    int countedSides = 1; // commodity futures count the buyer and the seller in volume and open interest

    std::uint64_t seed = 0; // the contracts of a futures product have the same

    bool IsExtended() const { return market > 1; }
    bool IsIndex() const { return kind == InstrumentKind::Index; }
    bool IsHongKong() const { return kind == InstrumentKind::HongKongShare || kind == InstrumentKind::HongKongWarrant; }
    bool IsWarrant() const { return kind == InstrumentKind::Warrant || kind == InstrumentKind::HongKongWarrant; }
    static constexpr int ExpiryInYear = 619; // of Hong Kong's warrants, which live for two years
    int ExpiryDate() const { return (listingDate / 10000 + 2) * 10000 + ExpiryInYear; }
    // Nothing trades: a value is published each evening.
    bool IsOpenFund() const { return kind == InstrumentKind::OpenFund || kind == InstrumentKind::MoneyFund; }
    // Without the codes that only tell the value of another fund.
    bool IsListedFund() const { return kind == InstrumentKind::Fund && !name.ends_with("申赎"); }
    bool IsBond() const { return kind == InstrumentKind::Bond || kind == InstrumentKind::Convertible || kind == InstrumentKind::Repo; }
    bool IsTreasury() const { return kind == InstrumentKind::Bond && (code.starts_with('0') || code.starts_with("10")); }
    bool HasLimits() const { return market <= 1 && (CountsShares() || kind == InstrumentKind::Warrant); }
    // Day bars count shares, quotes count lots.
    bool CountsShares() const
    {
        return kind == InstrumentKind::Share || kind == InstrumentKind::ForeignShare || kind == InstrumentKind::TransferShare
            || kind == InstrumentKind::Fund;
    }

    // Hong Kong's indexes have their turnover, in thousands, in the place of a volume.
    static constexpr double TurnoverUnit = 1000;
    bool CountsTurnover() const { return IsIndex() && market == HongKongIndexMarket; }

    // Hong Kong tells every volume in shares; its board lot comes with the quote.
    std::uint32_t UnitsPerLot() const { return IsHongKong() ? static_cast<std::uint32_t>(lotSize) : 1; }
    std::int32_t ToldVolume(double lots) const { return static_cast<std::int32_t>(std::min<double>(lots * UnitsPerLot(), INT32_MAX)); }
    int ToldLotSize() const { return IsHongKong() ? 1 : lotSize; }

    int TickAt(int price) const;    // up to the next price
    int OnTick(double price) const; // the nearest price that can be paid
    double StepMoney() const { return static_cast<double>(lotSize) * (multiplier > 0 ? multiplier : 1) / divisor; } // of one lot
    // What is paid for a lot. The price of a repo is its yearly interest; it is the face value that changes hands.
    double LotMoney(double steps) const { return kind == InstrumentKind::Repo ? FaceValue * lotSize : steps * StepMoney(); }
    static constexpr double FaceValue = 100; // of a bond
};

// In the order of the code lists: Shenzhen, Shanghai, then the extended markets. Small markets hold what the program
// looks up by name and a little of everything. The date decides which month contracts exist.
std::vector<Instrument> MakeInstruments(std::uint64_t seed, bool isSmall, int date);
