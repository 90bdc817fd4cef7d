#pragma once

// The code tables of both markets as a login fetches them, and after them the financial figures and capital changes of the
// instruments for which the host has newer ones. Files change only whole, and the tables get the stamp that makes them current
// last of all: a login that ends before, in whatever way, is made up for by the next.

#include "data/quote/QuoteProtocol.h"

#include <string>
#include <vector>

class CTableRefresh
{
public:
    void SetHost(std::string_view address, int port);
    void SetStamps(const ServerInfo& info) { m_stamps = info; }
    void Reset();

    // The host has newer ones, or a file that came with them no longer has the length with which it came.
    bool AreTablesOutdated() const;

    // The tables, page by page. False when the page brought nothing that was missing.
    void Expect(int market, int count);
    bool TakePage(int market);
    bool IsComplete(int market) const { return m_markets[market].entries.size() >= m_markets[market].count; }
    int GetReceived(int market) const { return static_cast<int>(m_markets[market].entries.size()); }
    int GetPercent(int market) const;

    bool Unpack(); // false: the program couldn't start with them; those before stay
    bool Save();   // both tables, still without their stamp; tells the user when they can't be written
    bool AreReplaced() const { return m_isReplaced; }

    // What the new tables ask for: figures (finance) at first, then capital changes.
    std::vector<wire::ListItem> NextFinanceItems();
    std::vector<wire::ListItem> NextCapitalItems();
    void TakeFinance();
    enum class Merged { Some, Nothing, NotWritten };
    Merged TakeCapitalChanges();
    bool HasCapitalChanges() const; // of any instrument
    int GetUpdatePercent() const;
    int SaveFinanceUpdates();
    void WriteUpdateMap(int finance);

    void NoteFile(const std::string& path);          // of the user folder; it came with the tables
    void MarkIncomplete() { m_isIncomplete = true; } // something did not: they get no stamp
    void Commit();

private:
    struct Market
    {
        size_t count = 0;
        std::vector<wire::CodeListEntry> entries;
        std::vector<CodeRecord> records;
        std::string rows; // the records as the file keeps them: before the host's figures are put into them
    };
    int IsTnfOutdated(int market) const;
    bool WriteTnf(int market, bool withStamp) const;
    int SaveTnf(int market) const;
    int CountDue(std::int16_t CodeRecord::*version) const;
    std::vector<wire::ListItem> NextItems(std::int16_t CodeRecord::*version, size_t most);
    void CountUpdates(std::int16_t CodeRecord::*version);

    Market m_markets[2];
    ServerInfo m_stamps;
    std::string m_host;
    int m_port = 0;
    bool m_isReplaced = false;
    bool m_isIncomplete = false;
    std::vector<std::string> m_notedFiles;

    size_t m_position = 0; // of the next instrument, counted through both markets
    size_t m_leftOut = 0;  // the host has no capital changes of those before it
    int m_total = 0;
    int m_done = 0;
    std::vector<CodeRecord*> m_withFigures;
};
