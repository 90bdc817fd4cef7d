#pragma once

// Order-flow statistics by day: one record a day for every Shenzhen and Shanghai instrument, kept in one paged file
// per market.

#include "data/records/HistoryRecords.h"

#include <array>
#include <functional>
#include <memory>
#include <span>
#include <string_view>

// One day's data of a market as the host sent it: ExdayRecords of all instruments.
struct ExdayBatch
{
    int date;
    std::string_view records;
};

constexpr int MostDayStatistics = 340; // of an instrument: nobody reads further back

class CExdayPackage;

class CExdayStore
{
public:
    // The packages lie in sz\eday\ and sh\eday\ of this folder; they are opened, or made, on first use.
    explicit CExdayStore(std::string_view historyFolder);
    ~CExdayStore();
    CExdayStore(const CExdayStore&) = delete;
    CExdayStore& operator=(const CExdayStore&) = delete;

    bool Open(); // true when both are open

    // How many records the code has after the first "skip", and a copy of those, oldest first, as far as the room goes.
    int CountRecords(int market, std::string_view code, int skip = 0);
    int ReadRecords(std::span<ExdayRecord> output, int market, std::string_view code, int skip = 0);

    int GetLastDate(int market); // up to which all days have been brought; 0 without one

    // Adds days that were downloaded; a day that is there already is replaced. "pump" is called now and then, so that
    // the windows stay alive.
    bool MergeBatch(int market, std::span<const ExdayBatch> days, const std::function<void()>& pump = {});

private:
    CExdayPackage* GetPackage(int market);

    std::array<std::unique_ptr<CExdayPackage>, 2> m_packages;
};

// Null until the local stores are made.
extern std::unique_ptr<CExdayStore> g_exdayStore;
