#pragma once

// The order of a table's rows, where it is made here and not by a host.

#include "data/grids/GridRow.h"
#include "data/ids/GridColumnIds.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

struct GridSort
{
    int column = CodeColumn; // its id; the code's is the natural order
    bool descending = true;
    bool IsOn() const { return column != CodeColumn; }
    bool operator==(const GridSort&) const = default;
};
IndexList SortGridRows(IndexList rows, const GridSort& sort, const GridSurroundings& around, bool withPairs);

// Rows without a key come last in both directions. Equal ones stand in the rows' own order, which turns round with the keys.
template <typename Row, typename KeyOf>
void SortByKey(std::vector<Row>& rows, bool descending, KeyOf keyOf)
{
    using Key = typename decltype(keyOf(rows.front()))::value_type;
    std::vector<std::pair<Key, Row>> keyed;
    std::vector<Row> without;
    keyed.reserve(rows.size());
    for (const Row& row : rows) {
        if (auto key = keyOf(row))
            keyed.emplace_back(std::move(*key), row);
        else
            without.push_back(row);
    }
    std::sort(keyed.begin(), keyed.end(),
        [](const auto& a, const auto& b) { return a.first != b.first ? a.first < b.first : a.second < b.second; });
    std::sort(without.begin(), without.end());
    if (descending) {
        std::reverse(keyed.begin(), keyed.end());
        std::reverse(without.begin(), without.end());
    }
    std::copy(
        without.begin(), without.end(), std::transform(keyed.begin(), keyed.end(), rows.begin(), [](auto& one) { return one.second; }));
}

inline std::optional<double> KeyOfValue(double value) { return HasValue(value) ? std::optional(value) : std::nullopt; }
