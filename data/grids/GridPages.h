#pragma once

// What a quote grid asks the hosts for: the quotes of its rows and, where a host sorts the list, pages of rows in the host's order.

#include "data/grids/GridSort.h"
#include "data/grids/GridTable.h"
#include "data/quote/QuoteProtocol.h"

#include <array>
#include <deque>
#include <span>
#include <utility>

class CHqGridUnit;

class CGridPages
{
public:
    struct Page
    {
        int category = 0;
        GridSort sort;
        int first = 0; // row
        bool isSortedByHost = false;
        bool operator==(const Page&) const = default;
    };

    using Links = std::array<bool, 2>; // the host's and the second one's

    explicit CGridPages(CHqGridUnit& host) : m_host(host) {}

    void Ask(const Page& page, int count, bool isBackground);
    void AskForQuotes(const Page& page, std::span<const wire::ListItem> main, std::span<const wire::ExtInstrument> extended,
        bool isBackground, Links links);
    bool IsWaiting() const { return m_isWaiting; }
    Links TakeRefusals() { return std::exchange(m_isRefused, {}); } // the link was too busy for the last question
    bool IsFetching() const { return m_fetchTicket != 0; }
    static bool IsReply(int link); // among those that a page gets

    // The quotes of a reply are always taken. True: they are those of the page that shows now. If the host sorts it, its rows then stand
    // in the host's order.
    bool TakeReply(int link, const Page& shown, IndexList& rows);

    // Wait for the host; false when it is silent.
    bool Fetch(GridRowList& list);                                                              // a page of another page's list
    bool FetchRowOf(int stock, int lastRow, const GridSurroundings& around, GridRowList& list); // the page in which it stands now

private:
    struct Question
    {
        std::uint32_t ticket;
        Page page;
    };

    Asker GetAsker(bool isExtended, int tag);
    std::uint32_t Request(const Page& page, int count, bool isBackground); // returns its ticket
    void Remember(std::uint32_t ticket, const Page& page);

    CHqGridUnit& m_host;
    std::deque<Question> m_questions;
    std::uint8_t m_serial = 0; // of the next question, where a grid stands among other units
    bool m_isWaiting = false;
    Links m_isRefused {};
    std::uint32_t m_fetchTicket = 0; // 0: nobody waits
    IndexList m_fetched;
};
