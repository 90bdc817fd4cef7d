#pragma once

#include <cstdint>

// A list of servers of one kind; the trade module fills those of its centres.
struct [[gnu::packed]] HostTable
{
    static constexpr int Room = 150;

    std::int16_t count;
    std::int16_t primaryHost;   // -1 when the list is empty; trade tables: the ordinary trade centre
    std::int16_t xyPrimaryHost; // trade tables: credit trading,
    std::int16_t qhPrimaryHost; // futures trading,
    std::int16_t ucPrimaryHost; // adviser login
    std::uint8_t reserved[2];
    char name[Room][50];
    char address[Room][50];
    std::uint16_t port[Room];
    std::int32_t weight[Room]; // 0 none to 100 the strongest
    char areas[Room][50];      // numbers of network areas with commas between; empty: every area
    std::int32_t hostType[Room];
    char yybIds[Room][100];
};
static_assert(sizeof(HostTable) == 39012);
