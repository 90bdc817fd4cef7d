#pragma once

// The tabs above a quote grid: groups of items, each with pages. A module reads them from files and adds them to what is there.

#include <cstddef>
#include <cstdint>
#include <vector>

struct [[gnu::packed]] TabSetGroup
{
    char key[11];
    char text[51];
    std::uint16_t color; // 0 the bar's, 1 red, 2 purple
};
static_assert(sizeof(TabSetGroup) == 64);

struct [[gnu::packed]] TabSetItem
{
    char key[11];
    char group[11]; // the key of its group
    char text[51];
};
static_assert(sizeof(TabSetItem) == 73);

enum TabPageKind : std::uint16_t { ScriptPage = 0, BrokerScriptPage = 1, QuoteGridPage = 2, DomainPage = 3 };

struct [[gnu::packed]] TabSetPage
{
    std::uint16_t item; // its place in the list
    std::uint16_t kind;
    std::uint16_t type; // of quote grids: 1 to 6 a set of columns, 7 and up a link
    char name[11];      // part of the file's name
    char text[51];
    char tip[51];
};
static_assert(sizeof(TabSetPage) == 119);

struct Vorn_Info
{
    static constexpr size_t MostGroups = 20, MostItems = 100, MostPages = 1800;

    std::vector<TabSetGroup> groups;
    std::vector<TabSetItem> items;
    std::vector<TabSetPage> pages;
};
