#pragma once

// The categories, blocks and markets that dialogs offer as ranges of instruments.

#include "data/store/blocks/BlockCategories.h"

#include <vector>

// The kind of a BlockRef.
enum RangeKind : std::int16_t {
    NoRange = -1,
    CategoryRange,
    RegionRange,
    IndustryRange,
    ConceptRange,
    StyleRange,
    IndexRange,
    CompositeRange,
    UserBlockRange,
    ExtendedMarketRange,
};

BlockRef MakeRange(RangeKind kind, int number, std::string_view name);
std::vector<BlockRef> ListRanges(RangeKind kind); // each with its name
