#pragma once

// What an instrument is, by market, code and class, and how its prices and volumes are counted.

#include "data/records/HistoryRecords.h"
#include "data/records/Records.h"
#include "modules/api/CodeKind.h"
#include "platform/base/Text.h"

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

bool IsShareKindCode(int market, std::string_view code); // quote volumes in lots, bar volumes in shares
bool IsIndexCode(std::string_view code, int market);
bool IsIndexRecord(const CodeRecord* record);
bool IsTrueIndex(const CodeRecord* record); // a delisted share only has the code of one
bool IsBlockIndexCode(std::string_view code, bool allow8800 = false);
bool Is880Code(std::string_view code);
bool Is888Code(const CodeRecord* record);            // a basket that can be traded; only some editions have them
bool IsSpecialRequestCode(const CodeRecord* record); // stands in the status window

// The user's own instruments, listed behind those of Shenzhen; null until their store is open.
struct LocalInstrument
{
    std::string code;
    std::string name;
    std::string formerCode; // of a delisted one
};
extern std::function<std::vector<LocalInstrument>()> g_localInstruments;
std::vector<LocalInstrument> GetLocalInstruments();
bool IsCompositeIndexCode(const CodeRecord* record);
bool IsDelistedCode(const CodeRecord* record);
bool IsExternCode(const CodeRecord* record);
bool IsLocalCustomCode(const CodeRecord* record);

// "sz", "sh", "ds": folders and file names
const char* GetMarketPrefix(int market);

// The codes are compared, and the markets as well if the second one is Shenzhen or Shanghai.
bool IsSameInstrument(std::string_view code, int market, std::string_view otherCode, int otherMarket);
bool DsKeyLess(const CodeRecord& one, const CodeRecord& other); // by market, then by code

// Whether both are of one instrument, in whatever records.
template <typename One, typename Other>
bool HaveSameCode(const One& one, const Other& other)
{
    return one.market == other.market && text::Field(one.code) == text::Field(other.code);
}

// The A share of a B share's company.
bool FindCompanionAShare(std::string& foundCode, int& foundMarket, std::string_view code, int market);

// Prices
int GetPriceDecimals(const CodeRecord* record);
float GetCurrentPrice(const QuoteRecord& quote); // before the first trade the previous close
float GetCurrentPrice(const CodeRecord* record);
bool IsRepo(const CodeRecord& record);                        // its price is an interest rate
double GetUnitsPerLot(const CodeRecord& record);              // what quotes count as one: shares, bonds; 1 in extended markets
double GetMoneyOfLot(const CodeRecord& record, double price); // what is paid for one
float GetAvgPrice(const CodeRecord* record, const QuoteRecord& quote, const DsQuoteExtraRecord* extra = nullptr);
float GetAverageLine(const CodeRecord* record, const QuoteRecord& quote, const DsQuoteExtraRecord* extra = nullptr); // where charts draw it
double IntToPrice(const CodeRecord* record, int price, int decimals);
int PriceToInt(const CodeRecord* record, float price);

// Volumes
bool IsPlainVolumeCode(const CodeRecord* record, const QuoteRecord& quote);
double GetQuoteVolume(bool packed, const QuoteRecord& quote);
double GetCodeVolume(const CodeRecord* record, const QuoteRecord& quote);
double GetScaledCount(const DayRecord& bar);
void SetScaledCount(DayRecord& bar, double count);      // more than a bar can count one by one is kept in hundreds
int GetCountUnit(const CodeRecord* record, int period); // bars of weeks and longer count hundreds; of futures, bonds, warrants single lots
double GetBarVolume(const CodeRecord* record, const DayRecord& bar, int period); // all that was traded
double GetBarUnitsPerLot(const CodeRecord* record);   // bars of shares and listed funds count shares; all others count as their quotes do
double GetSharesPerBarUnit(const CodeRecord* record); // 1 where bars count shares; else the shares or units of a lot
bool HasOpenInterest(const CodeRecord* record);       // futures: their bars hold it in the place of the amount
double GetTurnoverRate(const CodeRecord* record, double volume, double floatShares, int period); // percent

// Trading
bool CanTradeCode(const CodeRecord* record);
bool CheckTradeLogin(std::uintptr_t owner); // tells the user when the answer is no
