#pragma once

// The whole market at one second. Every reply of that second is made from the same board, so that pages, quotes and
// rankings agree; a quote is computed when it is first asked for.

#include "quotehost/TradingDay.h"

#include <mutex>

// Order of a sorted page.
enum class SortOrder {
    Natural,
    Descending,
    Ascending,
};

class CQuoteBoard
{
public:
    CQuoteBoard(std::shared_ptr<const CTradingDay> day, int second);

    const CTradingDay& Day() const { return *m_day; }
    int Second() const { return m_second; }
    // Since the midnight before the instrument's trading day began.
    int SecondOf(const CInstrumentDay& day) const { return m_second + (m_day->Day() - day.Bar().day) * SecondsOfClock; }

    const CInstrumentDay* Find(int market, std::string_view code) const { return m_day->Find(market, code); }
    const QuoteRecord& QuoteOf(const CInstrumentDay& day) const;
    QuoteDepthRecord DepthOf(const CInstrumentDay& day) const { return m_day->DepthAt(day, SecondOf(day)); }
    float SpeedOf(const CInstrumentDay& day, int minutes) const; // wire::NoSpeed without one
    struct Deal
    {
        double price = 0;
        double volume = 0;
    };
    Deal DealOf(const CInstrumentDay& day) const; // the last price and all that was traded; in the opening auction what it has come to
    std::optional<double> VolumeRatioOf(const CInstrumentDay& day) const;

    using Rows = std::vector<const CInstrumentDay*>;
    // The instruments of a category as the client numbers them: 0 to 14, and 50 + n for market n of the second host.
    Rows RowsOf(int category) const;
    // The same by a column of the quote list. Rows without a value come last either way; an unknown column leaves them be.
    std::shared_ptr<const Rows> Sorted(int category, int column, SortOrder order, int minutes) const;

private:
    double AverageOf(const CInstrumentDay& day) const;       // 0 before the first trade
    double EarningsRatioOf(const CInstrumentDay& day) const; // 0 without one
    std::optional<double> SortKey(const CInstrumentDay& day, int column, int minutes) const;

    std::shared_ptr<const CTradingDay> m_day;
    int m_second;
    std::unique_ptr<std::once_flag[]> m_isMade; // by instrument number
    std::unique_ptr<QuoteRecord[]> m_quotes;

    struct SortedRows
    {
        int category, column, minutes;
        SortOrder order;
        std::shared_ptr<const Rows> rows;
    };
    mutable std::mutex m_lock;
    mutable std::vector<SortedRows> m_sorted;
};

constexpr int FirstExtendedCategory = 50;
