#pragma once

// The file that holds the order flow of a market's shares day by day: a header, a directory page for each share, and then pages of
// records.

#include "data/records/HistoryRecords.h"

namespace exday
{

constexpr int PageSize = 3072;
constexpr int SlotCapacity = 6000;
constexpr int FirstDataPage = SlotCapacity + 1;
constexpr int RecordsPerPage = PageSize / sizeof(ExdayRecord);
constexpr int PagesPerSlot = 761;

struct HeaderPage
{
    std::int32_t usedSlots;
    std::int32_t capacity;
    std::int32_t pageCount; // of the whole file
    char reserved[PageSize - 12];
};
static_assert(sizeof(HeaderPage) == PageSize);

// Where the records of one instrument lie.
struct DirectoryPage
{
    char code[7];
    char reserved[9];
    std::int32_t recordCount;
    std::int32_t pageCount;
    std::int32_t pages[PagesPerSlot];
    std::int32_t codeNumber;
};
static_assert(sizeof(DirectoryPage) == PageSize);

struct DataPage
{
    ExdayRecord records[RecordsPerPage];
    char reserved[PageSize - RecordsPerPage * sizeof(ExdayRecord)];
};
static_assert(sizeof(DataPage) == PageSize);

} // namespace exday
