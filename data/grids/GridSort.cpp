/*
 * Sorts a list of instruments by one column, names as text and other columns by GetSortNumber;
 * without a sort the rows come back as given.
 */
#include "data/grids/GridSort.h"

#include "data/store/table/DsMarkets.h"

#include <string_view>

IndexList SortGridRows(IndexList rows, const GridSort& sort, const GridSurroundings& around, bool withPairs)
{
    if (sort.column == NameColumn) {
        SortByKey(rows, sort.descending, [](int stock) {
            const char* name = g_stockTable->GetNameByIndex(stock);
            return std::optional(std::string_view(name ? name : ""));
        });
    } else if (sort.IsOn()) {
        GridRow row, pair;
        SortByKey(rows, sort.descending, [&](int stock) {
            if (!row.Read(stock, around))
                return std::optional<double>();
            const CodeRecord* related = withPairs ? FindRelatedHkCodeRecord(row.code) : nullptr;
            // Set only after Read, which clears it. Both rows are reused for the next instrument,
            // so nothing may keep a pointer to them.
            if (related && pair.Read(g_stockTable->GetGlobalIndex(related), around))
                row.pair = &pair;
            return KeyOfValue(GetSortNumber(row, sort.column));
        });
    }
    return rows;
}
