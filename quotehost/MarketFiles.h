#pragma once

// The made-up market as the files that a terminal keeps or fetches, as they are after the close of a day.

#include "quotehost/TradingDay.h"

#include <functional>
#include <string>

class CMarketFiles
{
public:
    // The day that was last closed; quotes and bars include it.
    explicit CMarketFiles(const CTradingDay& day) : m_day(day) {}

    // Code tables and last quotes of Shenzhen (0) and Shanghai (1)
    std::string CodeTable(int market) const;
    std::string QuoteFile(int market) const;
    std::string DepthFile(int market) const;
    CodeRecord CodeRecordOf(const CInstrumentDay& day) const;

    // What a host hands out under this name; empty for anything else. The news comment on the day once it is over.
    std::string HostFile(std::string_view name, bool isOver = false) const;
    // The reference files that a terminal has in its cache once it fetched them all.
    struct NamedFile
    {
        std::string name;
        std::string bytes;
    };
    std::vector<NamedFile> CacheFiles() const;
    std::vector<NamedFile> ExtendedFiles() const; // lists of the extended markets
    std::vector<NamedFile> BaseFiles() const;     // finance and capital changes, with their versions
    static std::vector<NamedFile> InstallFiles(); // of the program itself: hosts, options, classifications

    // Bars
    static std::string DayFile(const CMarket& market, const Instrument& instrument, std::span<const DayBar> bars);
    static std::string MinuteFile(const CMarket& market, const Instrument& instrument, std::span<const DayBar> bars);

    // The order flow of a market's shares over the last days; large even for a small market.
    std::string FlowPackage(int market, int days) const;

private:
    static std::string Classifications();
    std::string BlockFile(std::string_view name) const;

    const CTradingDay& m_day;
};

// Writes the folders "install" and "user", or one installation as a terminal expects it; false, with a reason, when a file
// can't be written.
struct MakerSettings
{
    std::uint64_t seed = 1;
    bool isSmall = false;
    int date = 0; // yyyymmdd; the last trading day on or before it is the newest in the files
    int years = 5;
    int minuteDays = 20;
    int flowDays = 0;            // 0: no order flow
    bool hasReports = false;     // what the financial windows show
    bool onlySettings = false;   // what an installation needs without a market of its own
    bool isInstallation = false; // the folder is the install folder, and holds the user's as "T0002"
};
bool WriteMarket(const std::string& folder, const MakerSettings& settings, std::string& failure);
