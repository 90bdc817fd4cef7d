#pragma once

// How a host behaves: what it offers at login, and the ways in which it goes wrong on demand. All of it can be changed
// while it runs; links that stand follow at their next request.

#include <cstdint>
#include <set>
#include <string>

// What the login reply announces.
enum class HostOffer {
    All,   // ticks and flows, and the rights to them and to Hong Kong's queues for every guest
    Ticks, // push, order queues, trades and orders one by one
    Flows, // order-flow statistics over several days
    Plain, // the older codes alone
};

enum class Packing {
    WhenShorter,
    Always,
    Never,
};

struct HostBehaviour
{
    HostOffer offer = HostOffer::Ticks;
    bool isClosedDay = false;    // says that today is no trading day
    std::string newsSite;        // address of the texts behind the titles that it lists; empty: they have none
    std::string notice;          // shown to every user; empty for none
    int noticeSerial = 0;        // grows with each notice: so terminals that are signed in learn of it
    std::string loginRefusal;    // why nobody gets in; empty lets everybody in
    std::string signOnHost;      // it serves only the branches that sign on at this trade centre; empty: all
    bool refusesService = false; // accepts the login, then sends the client away
    bool tellsDigests = true;    // of its files
    int extendedCodeCount = 0;   // the second host's table is cut to this, or filled with codes that never trade; 0: as it is

    Packing packing = Packing::WhenShorter;
    size_t pieceSize = 0;                // bytes that leave at once; 0: whole replies
    int delayMilliseconds = 0;           // before each reply
    std::set<std::uint16_t> silentTypes; // requests that get no answer

    int closeAfter = 0;              // replies of a link, then it is closed; 0: never
    std::uint16_t cutType = 0;       // the reply to this type breaks off half-way, and the link with it
    std::uint16_t damagedType = 0;   // its replies have wrong bytes in their bodies
    std::uint16_t oversizedType = 0; // its replies announce more than anybody has room for
    std::uint16_t wildCountType = 0; // its replies begin with the largest count there is
    std::string cutFile;             // a file that ends before its announced size; "*" for all
};
