/*
 * Keeps blocks of minute data on disk and finds them again by instrument and date. A date above 0
 * leads to a file for each instrument, in which days are rows of one fixed size, searched from the
 * front. Without a date, an extended market has one stamped block in a file for each instrument,
 * while Shenzhen and Shanghai have one file for each market, with an index in front and the blocks
 * behind it. That market file has to be made by CreateTodayIntradayFile before WriteToday can
 * store anything in it.
 */
#include "data/store/history/IntradayCache.h"

#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/LocalStores.h"
#include "data/store/StoreFiles.h"
#include "platform/base/Base.h"

#include <algorithm>

namespace
{

bool IsExtended(const CodeRecord& record) { return record.market >= FirstExtendedMarket; }

// The market is part of the name, so equal codes of two markets get separate files: market 0 with
// code 000001 gives "0#000001.zst".
std::string CachePath(const CodeRecord& record, const char* extension)
{
    const char* folder = IsExtended(record) ? "ds_cache\\" : "zst_cache\\";
    return files::SafePath(
        g_strUserPath + folder, text::Format("%d#%s.%s", record.market, std::string(text::Field(record.code)).c_str(), extension));
}

std::string TodayPath(int market) { return g_strUserPath + "hq_cache\\" + GetMarketPrefix(market) + ".tfz"; }

bool SeekTo(CFile& file, std::int64_t position) { return file.Seek(position, CFile::begin) == position; }

// What yesterday's host sent must not stand in for today's.
const bool isRegistered = AddLocalStore(0, ClearLocalCaches);

constexpr std::int64_t PastHeaderSize = offsetof(IntradayCacheRecord, data);

// Where the day lies in the file of past days; -1 when it isn't there.
std::int64_t FindPastDay(CFile& file, int date, std::int32_t* stamp)
{
    // Rounded down to whole rows: a file of two and a half rows is searched as two.
    const std::int64_t end = file.GetLength() / sizeof(IntradayCacheRecord) * sizeof(IntradayCacheRecord);
    for (std::int64_t at = 0; at < end; at += sizeof(IntradayCacheRecord)) {
        std::int32_t header[2];
        // Date and stamp are read in one go, so together they must fill the record exactly up to
        // its data.
        static_assert(sizeof header == PastHeaderSize);
        if (!SeekTo(file, at) || !file.ReadRecord(header))
            return -1;
        if (header[0] != date)
            continue;
        if (stamp)
            *stamp = header[1];
        return at;
    }
    return -1;
}

// The file of today begins with an index: a row for each instrument, none for the user's own. A row that points outside the file is
// damaged and counts as missing.
bool ReadTodayEntry(CFile& file, const CodeRecord& record, IntradayTodayIndex& entry)
{
    const std::int64_t at = std::int64_t { record.index } * sizeof entry;
    if (record.index < 0 || IsLocalCustomCode(&record) || !SeekTo(file, at) || !file.ReadRecord(entry))
        return false;
    // The block has to start behind its own index row and to end within the file.
    const bool isInside = entry.offset >= at + static_cast<std::int64_t>(sizeof entry)
        && entry.offset + std::int64_t { IntradayTodayBlockSize } <= file.GetLength();
    // The result stays true for a row without a block, because WriteToday then adds one.
    entry.present = entry.present == 1 && isInside;
    return true;
}

void WritePastDay(const CodeRecord& record, int date, std::int32_t stamp, std::span<const char> data)
{
    CFile file;
    if (!OpenForChange(file, CachePath(record, "zst")) || FindPastDay(file, date, nullptr) >= 0)
        return;
    // The record starts out cleared, so data shorter than a block are followed by zeros.
    auto row = std::make_unique<IntradayCacheRecord>();
    row->date = date;
    row->stamp = stamp;
    std::copy_n(data.begin(), std::min<size_t>(data.size(), IntradayBlockSize), row->data);
    // Rounded as in FindPastDay: a row that was cut short at the end is overwritten, and the rows
    // after it stay in step.
    if (SeekTo(file, file.GetLength() / sizeof *row * sizeof *row))
        file.WriteRecord(*row);
}

bool ReadPastDay(const CodeRecord& record, int date, std::int32_t* stamp, std::span<char> data)
{
    CFile file;
    if (!file.Open(CachePath(record, "zst"), CFile::modeRead))
        return false;
    const std::int64_t at = FindPastDay(file, date, stamp);
    const size_t size = std::min<size_t>(data.size(), IntradayBlockSize);
    // The stamp has been handed over by now even if reading the data fails, so callers must go by
    // the result.
    return at >= 0 && SeekTo(file, at + PastHeaderSize) && file.Read(data.data(), size) == size;
}

void WriteToday(const CodeRecord& record, std::int32_t stamp, std::span<const char> data)
{
    CFile file;
    if (IsExtended(record)) {
        std::vector<char> block(sizeof stamp + IntradayBlockSize);
        std::memcpy(block.data(), &stamp, sizeof stamp);
        std::copy_n(data.begin(), std::min<size_t>(data.size(), IntradayBlockSize), block.begin() + sizeof stamp);
        if (OpenForChange(file, CachePath(record, "dfz")) && file.SetLength(0))
            file.Write(block.data(), block.size());
        return;
    }

    IntradayTodayIndex entry;
    if (!file.Open(TodayPath(record.market), CFile::modeReadWrite) || !ReadTodayEntry(file, record, entry))
        return;
    const bool isNew = !entry.present;
    // The first block of an instrument goes to the end of the file; later ones overwrite it in
    // place and leave the index row alone.
    if (isNew)
        entry = { 1, static_cast<std::int32_t>(file.GetLength()) };

    // Written at full size, with zeros after short data, because ReadTodayEntry rejects a block
    // that would end beyond the file.
    std::vector<char> block(IntradayTodayBlockSize);
    std::copy_n(data.begin(), std::min(data.size(), block.size()), block.begin());
    // The index row comes last: if writing the block fails, no row points at it.
    if (SeekTo(file, entry.offset) && file.Write(block.data(), block.size()) && isNew
        && SeekTo(file, std::int64_t { record.index } * sizeof entry))
        file.WriteRecord(entry);
}

bool ReadToday(const CodeRecord& record, std::int32_t stamp, std::span<char> data)
{
    CFile file;
    if (IsExtended(record)) {
        std::int32_t written = 0;
        const size_t size = std::min<size_t>(data.size(), IntradayBlockSize);
        // The data are read before the stamps are compared, so the buffer may hold an older block
        // when the result is false.
        return file.Open(CachePath(record, "dfz"), CFile::modeRead) && file.ReadRecord(written) && file.Read(data.data(), size) == size
            && written == stamp;
    }

    IntradayTodayIndex entry;
    const size_t size = std::min<size_t>(data.size(), IntradayTodayBlockSize);
    return file.Open(TodayPath(record.market), CFile::modeRead) && ReadTodayEntry(file, record, entry) && entry.present
        && SeekTo(file, entry.offset) && file.Read(data.data(), size) == size;
}

} // namespace

void WriteIntradayCache(const CodeRecord* record, int date, std::int32_t stamp, std::span<const char> data)
{
    if (record && !data.empty())
        date > 0 ? WritePastDay(*record, date, stamp, data) : WriteToday(*record, stamp, data);
}

bool ReadIntradayCache(const CodeRecord* record, int date, std::int32_t* stamp, std::span<char> data)
{
    if (!record)
        return false;
    // A null stamp counts as 0 for today; for a past day it just isn't filled in.
    return date > 0 ? ReadPastDay(*record, date, stamp, data) : ReadToday(*record, stamp ? *stamp : 0, data);
}

bool CreateTodayIntradayFile(int market, size_t rowCount)
{
    // A row of zeros isn't marked present, so each instrument starts without a block.
    return files::Replace(TodayPath(market), std::string(rowCount * sizeof(IntradayTodayIndex), '\0'));
}

void ClearLocalCaches()
{
    for (const char* folder : { "zst_cache", "cache" })
        DeleteDirTree(g_strUserPath + folder);
    // Deleted by pattern and not as a folder, because the packages of CExdayStore lie in folders
    // of this kind too.
    for (const int market : { Shenzhen, Shanghai })
        DeleteFilesByPattern(g_strHistoryPath + GetMarketPrefix(market) + "\\eday\\", "*.cah");
}
