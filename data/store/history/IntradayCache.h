#pragma once

// Minutes that hosts sent, kept until the next start or login, so that a chart can be drawn again without asking. The
// blocks of data are the decoders' own.

#include "data/records/HistoryRecords.h"
#include "data/records/Records.h"

#include <span>

// A past day is a block of IntradayBlockSize with a stamp of the writer's, which reading gives back; a day that is there
// stays. Date 0 is today: IntradayTodayBlockSize for Shenzhen and Shanghai, else IntradayBlockSize, which counts only under
// the stamp that the reader hands in.
void WriteIntradayCache(const CodeRecord* record, int date, std::int32_t stamp, std::span<const char> data);
bool ReadIntradayCache(const CodeRecord* record, int date, std::int32_t* stamp, std::span<char> data);

// The file of today of Shenzhen or Shanghai, empty, for a code table of so many rows.
bool CreateTodayIntradayFile(int market, size_t rowCount);

void ClearLocalCaches();
