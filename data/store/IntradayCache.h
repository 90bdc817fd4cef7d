#pragma once

// Minutes that hosts sent, kept until the next start or login, so that a chart can be drawn again without asking. The
// blocks of data are the decoders' own.

#include "data/store/HistoryRecords.h"
#include "data/store/Records.h"

#include <span>

// Past days of an instrument: a block of IntradayBlockSize with a stamp of the writer's. A day that is there stays.
void WritePastIntraday(const CodeRecord* record, int date, std::int32_t stamp, std::span<const char> data);
bool ReadPastIntraday(const CodeRecord* record, int date, std::int32_t* stamp, std::span<char> data);

// Today: IntradayTodayBlockSize for Shenzhen and Shanghai, else IntradayBlockSize, which counts only under its stamp.
void WriteTodayIntraday(const CodeRecord* record, std::int32_t stamp, std::span<const char> data);
bool ReadTodayIntraday(const CodeRecord* record, std::int32_t stamp, std::span<char> data);

// The file of today of Shenzhen or Shanghai, empty, for a code table of so many rows.
bool CreateTodayIntradayFile(int market, int rowCount);

void ClearLocalCaches();
