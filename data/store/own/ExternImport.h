#pragma once

// Day bars out of text files of the user's, one line a day.

#include "data/records/HistoryRecords.h"
#include "data/store/own/LocalCodeStore.h"

#include <string_view>
#include <vector>

enum ImportDateFormat : std::int16_t {
    MonthDayYearSlash, // "MM/DD/YYYY"
    DayMonthYearSlash, // "DD/MM/YYYY"
    YearMonthDaySlash, // "YYYY/MM/DD"
    MonthDayYearDash,  // the same with '-'
    DayMonthYearDash,
    YearMonthDayDash,
    YearMonthDay, // "YYYYMMDD"
};

int ParseImportDate(std::string_view text, int format); // yyyymmdd, 0 when the text doesn't fit

// Only lines that end in a line feed count. Lines without a date are left out; the bars come in date order. None where the
// dates have day and month the other way round, a price is too large, or no line has a price: its fields are separated otherwise.
std::vector<StoredDayRecord> ParseImportFile(std::string_view lines, const ExternCodeRecord& layout);
