#pragma once

// The code tables of both markets as a login fetches them, and after them the financial figures and capital changes of the
// instruments for which the host has newer ones. Files change only whole.

#include "data/quote/QuoteProtocol.h"

#include <string>
#include <vector>

class CTableRefresh
{
public:
    void SetHost(std::string_view address, int port);
    void SetStamps(const ServerInfo& info) { m_stamps = info; }
    void Reset();

    int IsTnfOutdated(int market) const;

    // The tables, page by page. False when the page brought nothing that was missing.
    void Expect(int market, int count);
    bool TakePage(int market);
    bool IsComplete(int market) const { return m_markets[market].entries.size() >= m_markets[market].count; }
    int GetReceived(int market) const { return static_cast<int>(m_markets[market].entries.size()); }
    int GetPercent(int market) const;

    bool Save();       // both tables; tells the user when they can't be written
    void Invalidate(); // both are fetched again at the next login
    bool IsReplaced() const { return m_isReplaced; }

    // What the new tables ask for: figures (finance) at first, then capital changes.
    std::vector<wire::ListItem> NextFinanceItems();
    std::vector<wire::ListItem> NextCapitalItems();
    bool TakeFinance(); // false when nothing came
    enum class Merged { Some, Nothing, NotWritten };
    Merged TakeCapitalChanges();
    int GetUpdatePercent() const;
    int SaveFinanceUpdates();
    void WriteUpdateMap(int finance);

private:
    struct Market
    {
        size_t count = 0;
        std::vector<wire::CodeListEntry> entries;
        std::vector<CodeRecord> records;
    };
    int SaveTnf(int market) const;
    void InvalidateTnf(int market) const;
    std::vector<wire::ListItem> NextItems(std::int16_t CodeRecord::*version, size_t most);
    void CountUpdates(std::int16_t CodeRecord::*version);

    Market m_markets[2];
    ServerInfo m_stamps;
    std::string m_host;
    int m_port = 0;
    bool m_isReplaced = false;

    size_t m_position = 0; // of the next instrument, counted through both markets
    int m_total = 0;
    int m_done = 0;
    std::vector<CodeRecord*> m_withFigures;
};
