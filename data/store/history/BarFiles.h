#pragma once

// The local history on disk: day files, 5-minute files, and the day bars that hosts sent for charts.

#include "data/records/HistoryRecords.h"
#include "data/records/MinuteDate.h"
#include "data/records/Records.h"

#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Prices of Shenzhen and Shanghai day files are whole numbers: 1000 for each unit of instruments with three decimals and of
// bonds, 100 of all others.
int GetDayFileFactor(const CodeRecord* record);
std::uint32_t ToStoredPrice(double price, int factor);
std::vector<StoredDayRecord> ToStoredBars(std::span<const DayRecord> bars, int factor);
void ToPrices(std::span<DayRecord> storedBars, int factor); // in place

// Empty where the code can't be a file name.
std::string GetDayFileName(int market, std::string_view code);
std::string GetMinuteFileName(int market, std::string_view code);
std::string GetDayCacheName(int market, std::string_view code);

// Bars of days and longer periods may have a date that no calendar has, in damaged files and from hosts that mean harm. One that a host has
// sent becomes empty, without any date: the host counts it, and so does whoever asks for the bars before it.
void EmptyImpossibleDays(std::span<DayRecord> bars);
size_t DropImpossibleDays(std::span<DayRecord> bars); // takes them out and moves the rest to the front; their number

// The newest rows of a file, oldest first, as they stand there.
std::vector<DayRecord> ReadNewestRows(std::string_view path, int maximum);
std::vector<DayRecord> ReadNewestDays(std::string_view path, int maximum); // of a day file, without impossible ones
int CountRows(std::string_view path);

// Merge bars by date into the instrument's file: whole days are replaced. False when the work that needs it should stop;
// the user has been told why, or asked.
bool WriteDayFile(const CodeRecord* record, std::span<const StoredDayRecord> rows); // as a host sends them
bool WriteDayFile(const CodeRecord* record, std::span<const DayRecord> bars);
bool WriteMinuteFile(const CodeRecord* record, std::span<const DayRecord> bars);

// Day bars that a chart was sent, in blocks counted from the newest; block 1000 is all of them.
int GetCacheBlockAt(int offset); // the block that begins so many bars before the newest; 0 where none begins
std::vector<DayRecord> ReadCachedDays(const CodeRecord* record); // of all blocks that have come, in their order
std::vector<DayRecord> ReadCacheRecords(const CodeRecord* record, int maximum, int block);
void WriteCacheRecords(const CodeRecord* record, std::span<const DayRecord> bars, int block);

// The row of the trading date, from the instrument's quote; false when it has none that counts.
bool MakeTodayDayRecord(const CodeRecord* record, StoredDayRecord& row);

// How far the local history reaches, as yyyymmdd: as far as downloads of everything have brought it without a gap. The file of one index
// tells it, which they write last.
enum class LocalHistory { Days, ExtendedDays, Minutes };
int GetLastLocalDayDate(LocalHistory kind = LocalHistory::Days); // half a day of minutes isn't there yet
int GetLastDayDateOf(std::string_view path);                     // 20070701 when the file is missing or older
constexpr int MostDaysInAnswer = 800;                            // of a host
int CountDaysSince(int last, int today);                         // bars to ask for, so that both days and all between them come
constexpr int MinuteHistoryDays = 25;                            // as far back as hosts have minutes
int GetLastLocalMinuteDate(bool* isTodayIncomplete = nullptr);
int GetDayFileDateRange(int market, std::string_view code, int* firstDate = nullptr); // the last date, 0 without a file
int GetLocalDaySpan(LocalHistory kind = LocalHistory::Days); // days from the first bar of the reference index to the last

std::pair<int, const char*> GetReferenceIndex(LocalHistory kind); // that index: its market and code
std::string GetReferenceFile(LocalHistory kind);
// Call it before a file is written that the others don't follow. If it is the one of that index, a note beside it tells from now on how far
// the others reach; it isn't to be written where that fails.
bool KeepLocalReach(std::string_view file);
bool SetLocalReach(LocalHistory kind, int date); // writes that note
void EndLocalReach(LocalHistory kind, int to);   // a download of everything has come to this day without a gap
// Where a download from this day on has to begin that leaves no gap in the instrument's file, or without an instrument in all. A first one
// may begin at any day.
int GetDownloadStart(LocalHistory kind, const CodeRecord* record, int from);
