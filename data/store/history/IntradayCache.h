#pragma once

// Minutes that hosts sent, kept until the next start or login, so that a chart can be drawn again without asking. The
// blocks of data are the decoders' own.

#include "data/records/HistoryRecords.h"
#include "data/records/Records.h"

#include <span>

// Date 0 means today. Blocks have IntradayBlockSize bytes, those of today on Shenzhen and Shanghai IntradayTodayBlockSize. The stamp is
// any number of the writer's, for a past day its previous close. Reading a past day gives it back; today's block of an extended market is
// only read with the stamp that it was written with. A past day that is there already is not written again.
void WriteIntradayCache(const CodeRecord* record, int date, std::int32_t stamp, std::span<const char> data);
bool ReadIntradayCache(const CodeRecord* record, int date, std::int32_t* stamp, std::span<char> data);

// The file of today of Shenzhen or Shanghai, empty, for a code table of so many rows.
bool CreateTodayIntradayFile(int market, size_t rowCount);

void ClearLocalCaches();
