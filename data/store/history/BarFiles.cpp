#include "data/store/history/BarFiles.h"

#include "data/store/CalcBusy.h"
#include "data/store/LifeStep.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/StoreFiles.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/TradingDates.h"
#include "data/store/table/TradingTime.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Base.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr std::int64_t RowSize = sizeof(DayRecord);
constexpr int EarliestDayDate = 20070701;
constexpr int EarliestMinuteDate = 20070101;

bool IsExtended(int market) { return market >= FirstExtendedMarket; }

std::string MarketPath(std::string_view folder, const char* subFolder, int market, std::string_view name)
{
    return files::SafePath(std::string(folder) + GetMarketPrefix(market) + "\\" + subFolder + "\\", name);
}

std::string PrefixedName(int market, std::string_view code, const char* extension)
{
    return text::Format("%s%.*s.%s", GetMarketPrefix(market), static_cast<int>(code.size()), code.data(), extension);
}

std::string NumberedName(int market, std::string_view code, const char* extension)
{
    return text::Format("%d#%.*s.%s", market, static_cast<int>(code.size()), code.data(), extension);
}

std::string NoteBeside(const std::string& referenceFile) { return referenceFile + ".all"; }

int EarliestDateOf(LocalHistory kind)
{
    return kind == LocalHistory::Minutes ? std::max(AddDays(g_nHostToday, -MinuteHistoryDays), EarliestMinuteDate) : EarliestDayDate;
}

// The reference index may have come further than all others.
int ReachOfAll(LocalHistory kind, int reachOfReference)
{
    const auto note = files::Read(NoteBeside(GetReferenceFile(kind)), 8);
    return std::max(note ? std::min(text::ToInt(*note), reachOfReference) : reachOfReference, EarliestDateOf(kind));
}

bool ReadRow(CFile& file, std::int64_t row, DayRecord& record)
{
    return row >= 0 && file.Seek(row * RowSize, CFile::begin) == row * RowSize && file.ReadRecord(record);
}

// Rows of a day and a 5-minute file differ in how they tell the date.
template <typename Row>
int DateOf(const Row& row)
{
    return row.date;
}
int DateOfMinute(const DayRecord& row) { return MinuteDateToInt(row.dateWord); }

// The newest row with a date: a power failure may leave empty ones behind it.
template <typename ToDate>
bool ReadLastRow(CFile& file, DayRecord& record, ToDate toDate)
{
    std::int64_t row = file.GetLength() / RowSize;
    while (row-- > 0 && ReadRow(file, row, record)) {
        if (IsValidDate(toDate(record)))
            return true;
    }
    return false;
}

struct LastMinutes
{
    int date = 0;
    int bars = 0; // of that day
};
LastMinutes FindLastMinutes(const std::string& path = GetReferenceFile(LocalHistory::Minutes))
{
    LastMinutes found;
    CFile file;
    DayRecord last {};
    if (path.empty() || !file.Open(path, CFile::modeRead) || !ReadLastRow(file, last, DateOfMinute))
        return found;
    found.date = MinuteDateToInt(last.dateWord);
    if (last.dateWord >> 11 == 0) // without a year
        found.date = g_state.tradingDate / 10000 * 10000 + found.date % 10000;
    found.bars = MinuteToBarIndex(last.minute, Period5Minutes, GetSessionTable(Shanghai));
    return found;
}

bool AskToGoOn()
{
    return ShowMessageBox(0, "文件打开或创建失败!请确定目录是否可写或是否有防病毒软件干扰!\n是否继续?", MB_OKCANCEL | MB_ICONWARNING)
        == IDOK;
}

bool RefuseWriting()
{
    ShowMessageBox(0, "写文件失败,请确定目录是否可写,硬盘空间是否足够!", MB_OK | MB_ICONWARNING);
    return false;
}

// Replaces the stored rows from the first new date to the last by the new ones.
template <typename Row, typename ToDate>
std::vector<Row> MergeRows(const std::vector<Row>& stored, const std::vector<Row>& added, ToDate toDate)
{
    const int from = toDate(added.front());
    const int to = toDate(added.back());
    std::vector<Row> merged;
    merged.reserve(stored.size() + added.size());
    std::copy_if(stored.begin(), stored.end(), std::back_inserter(merged), [&](const Row& row) { return toDate(row) < from; });
    merged.insert(merged.end(), added.begin(), added.end());
    std::copy_if(stored.begin(), stored.end(), std::back_inserter(merged), [&](const Row& row) { return toDate(row) > to; });
    return merged;
}

// What a host sent, in date order and without rows that have no date.
template <typename Row, typename ToDate>
std::vector<Row> SortRows(std::span<const Row> rows, ToDate toDate)
{
    std::vector<Row> sorted;
    std::copy_if(rows.begin(), rows.end(), std::back_inserter(sorted), [&](const Row& row) { return IsValidDate(toDate(row)); });
    std::stable_sort(sorted.begin(), sorted.end(), [&](const Row& a, const Row& b) { return toDate(a) < toDate(b); });
    return sorted;
}

template <typename Row, typename ToDate>
bool MergeIntoFile(const std::string& path, std::span<const Row> sent, ToDate toDate)
{
    const std::vector<Row> rows = SortRows(sent, toDate);
    if (rows.empty())
        return true;

    CFile file;
    if (!OpenForChange(file, path))
        return AskToGoOn();

    // A power failure may leave empty rows at the end.
    const auto readRow = [&file](std::int64_t at, Row& row) { return file.Seek(at * RowSize, CFile::begin) >= 0 && file.ReadRecord(row); };
    std::int64_t count = file.GetLength() / RowSize + 1;
    Row last {};
    while (--count) {
        if (!readRow(count - 1, last))
            return RefuseWriting();
        if (IsValidDate(toDate(last)))
            break;
    }
    // A download that is repeated brings the last days once more. They are written where they stand: to replace thousands of files
    // takes minutes.
    constexpr int mostRepeated = 100;
    std::int64_t kept = count;
    while (kept && count - kept < mostRepeated && toDate(last) >= toDate(rows.front()) && toDate(last) <= toDate(rows.back())) {
        if (--kept && !readRow(kept - 1, last))
            return RefuseWriting();
    }
    if (!kept || toDate(last) < toDate(rows.front())) {
        // What a broken-off write left behind the last whole row goes when the new rows are there.
        const std::int64_t end = kept + std::ssize(rows);
        const bool written =
            file.Seek(kept * RowSize, CFile::begin) >= 0 && file.Write(rows.data(), rows.size() * RowSize) && file.SetLength(end * RowSize);
        return (file.Close() && written) || RefuseWriting();
    }

    std::vector<Row> stored(count);
    if (file.Seek(0, CFile::begin) != 0 || file.Read(stored.data(), count * RowSize) != static_cast<size_t>(count * RowSize))
        return RefuseWriting();
    file.Close();
    const std::vector<Row> merged = MergeRows(stored, rows, toDate);
    return files::Replace(path, { reinterpret_cast<const char*>(merged.data()), merged.size() * sizeof(Row) }) || RefuseWriting();
}

} // namespace

int GetDayFileFactor(const CodeRecord* record)
{
    return GetPriceDecimals(record) == 3 || IsBondKind(GetCodeKind(record->market, text::Field(record->code))) ? 1000 : 100;
}

std::uint32_t ToStoredPrice(double price, int factor)
{
    return price > 0 ? static_cast<std::uint32_t>(std::min(price * factor + 0.51, 2147483647.0)) : 0;
}

std::vector<StoredDayRecord> ToStoredBars(std::span<const DayRecord> bars, int factor)
{
    const auto toStored = [factor](float price) { return ToStoredPrice(price, factor); };
    std::vector<StoredDayRecord> rows;
    rows.reserve(bars.size());
    for (const DayRecord& bar : bars)
        rows.push_back({ bar.date, toStored(bar.open), toStored(bar.high), toStored(bar.low), toStored(bar.close), bar.amount, bar.volume,
            bar.tailWord });
    return rows;
}

void ToPrices(std::span<DayRecord> storedBars, int factor)
{
    // Quotients, not products with 0.01: only they are the nearest numbers to the decimal prices.
    const auto divisor = static_cast<float>(factor);
    for (DayRecord& bar : storedBars) {
        StoredDayRecord stored;
        std::memcpy(&stored, &bar, sizeof stored);
        bar.open = static_cast<float>(static_cast<std::int32_t>(stored.open)) / divisor;
        bar.high = static_cast<float>(static_cast<std::int32_t>(stored.high)) / divisor;
        bar.low = static_cast<float>(static_cast<std::int32_t>(stored.low)) / divisor;
        bar.close = static_cast<float>(static_cast<std::int32_t>(stored.close)) / divisor;
    }
}

std::string GetDayFileName(int market, std::string_view code)
{
    return MarketPath(
        g_strHistoryPath, "lday", market, IsExtended(market) ? NumberedName(market, code, "day") : PrefixedName(market, code, "day"));
}

std::string GetMinuteFileName(int market, std::string_view code)
{
    return MarketPath(g_strHistoryPath, "fzline", market, PrefixedName(market, code, "lc5"));
}

std::string GetDayCacheName(int market, std::string_view code)
{
    return IsExtended(market) ? files::SafePath(g_strUserPath + "ds_cache\\", NumberedName(market, code, "day"))
                              : files::SafePath(g_strUserPath + "cache\\", PrefixedName(market, code, "day"));
}

std::vector<DayRecord> ReadNewestRows(std::string_view path, int maximum)
{
    std::vector<DayRecord> rows;
    CFile file;
    if (maximum <= 0 || path.empty() || !file.Open(path, CFile::modeRead))
        return rows;
    const std::int64_t count = file.GetLength() / RowSize;
    const std::int64_t wanted = std::min<std::int64_t>(count, maximum);
    if (wanted <= 0 || file.Seek((count - wanted) * RowSize, CFile::begin) < 0)
        return rows;

    rows.reserve(wanted + 1); // today's bar may follow
    rows.resize(wanted);
    rows.resize(file.Read(rows.data(), rows.size() * RowSize) / RowSize);
    return rows;
}

// Most days lie in the month of the one before: they need no second look.
static auto FindImpossibleDays()
{
    return [month = 1900'01'00](const DayRecord& bar) mutable {
        if (bar.date > month && bar.date <= month + 28)
            return false;
        const bool isValid = IsValidDate(bar.date);
        if (isValid)
            month = bar.date - bar.date % 100;
        return !isValid;
    };
}

void EmptyImpossibleDays(std::span<DayRecord> bars) { std::ranges::replace_if(bars, FindImpossibleDays(), DayRecord()); }

size_t DropImpossibleDays(std::span<DayRecord> bars) { return bars.size() - std::ranges::remove_if(bars, FindImpossibleDays()).size(); }

std::vector<DayRecord> ReadNewestDays(std::string_view path, int maximum)
{
    std::vector<DayRecord> days = ReadNewestRows(path, maximum);
    days.resize(DropImpossibleDays(days));
    return days;
}

int CountRows(std::string_view path)
{
    return path.empty() ? 0 : static_cast<int>(std::min<std::uint64_t>(files::GetSize(path) / RowSize, INT32_MAX));
}

bool WriteDayFile(const CodeRecord* record, std::span<const StoredDayRecord> rows)
{
    g_bSelectCacheStale = true;
    return !record || MergeIntoFile(GetDayFileName(record->market, text::Field(record->code)), rows, DateOf<StoredDayRecord>);
}

bool WriteDayFile(const CodeRecord* record, std::span<const DayRecord> bars)
{
    if (!record)
        return true;
    g_bSelectCacheStale = true;
    if (IsExtended(record->market))
        return MergeIntoFile(GetDayFileName(record->market, text::Field(record->code)), bars, DateOf<DayRecord>);
    return WriteDayFile(record, std::span<const StoredDayRecord>(ToStoredBars(bars, GetDayFileFactor(record))));
}

bool WriteMinuteFile(const CodeRecord* record, std::span<const DayRecord> bars)
{
    return !record || MergeIntoFile(GetMinuteFileName(record->market, text::Field(record->code)), bars, DateOfMinute);
}

// The user may change the size of a block at any time: what lies there in blocks of another size would be taken for other days.
static void DropBlocksOfOtherSize()
{
    static int size = g_state.BarsPerBlock();
    const int sizeBefore = std::exchange(size, g_state.BarsPerBlock());
    if (sizeBefore == size)
        return;
    for (const char* folder : { "cache\\", "ds_cache\\" })
        DeleteFilesByPattern(g_strUserPath + folder, "*.day");
}
// The next start couldn't tell that they are of another size.
static const LifeStep noticesSize(LifeStep::AfterSettings, 50, DropBlocksOfOtherSize);
static const LifeStep leavesBlocksOfOneSize(LifeStep::BeforeExit, 50, DropBlocksOfOtherSize);

int GetCacheBlockAt(int offset) { return offset >= 0 && offset % g_state.BarsPerBlock() == 0 ? offset / g_state.BarsPerBlock() + 1 : 0; }

std::vector<DayRecord> ReadCacheRecords(const CodeRecord* record, int maximum, int block)
{
    DropBlocksOfOtherSize();
    std::vector<DayRecord> bars;
    CFile file;
    DayCacheHeader header;
    if (!record || maximum <= 0 || block <= 0 || !file.Open(GetDayCacheName(record->market, text::Field(record->code)), CFile::modeRead)
        || !file.ReadRecord(header))
        return bars;

    std::int64_t skipped = 0;
    if (block != DayCacheComplete || header.blocks != DayCacheComplete) {
        if (header.blocks < block)
            return bars;
        skipped = std::int64_t { block - 1 } * g_state.BarsPerBlock();
    }
    const std::int64_t start = sizeof header + skipped * RowSize;
    const std::int64_t there = (file.GetLength() - start) / RowSize;
    if (there <= 0 || file.Seek(start, CFile::begin) != start)
        return bars;
    bars.resize(std::min<std::int64_t>(there, maximum));
    bars.resize(file.Read(bars.data(), bars.size() * RowSize) / RowSize);
    bars.resize(DropImpossibleDays(bars));
    return bars;
}

std::vector<DayRecord> ReadCachedDays(const CodeRecord* record)
{
    std::vector<DayRecord> days = ReadCacheRecords(record, INT_MAX, 1);
    std::ranges::sort(days, {}, &DayRecord::date);
    return days;
}

namespace
{

void WriteCacheBlock(const CodeRecord* record, std::span<const DayRecord> bars, int block)
{
    DropBlocksOfOtherSize();
    CFile file;
    if (!OpenForChange(file, GetDayCacheName(record->market, text::Field(record->code))))
        return;

    DayCacheHeader header {};
    if (file.GetLength() < static_cast<std::int64_t>(sizeof header) || !file.ReadRecord(header))
        header = {};
    if (header.blocks == DayCacheComplete)
        return;

    std::int64_t start = sizeof header;
    if (block != DayCacheComplete) {
        if (block != header.blocks + 1)
            return;
        start += std::int64_t { header.blocks } * g_state.BarsPerBlock() * RowSize;
    }
    const bool isLast = block == DayCacheComplete || static_cast<int>(bars.size()) < g_state.BarsPerBlock();
    header = { isLast ? DayCacheComplete : static_cast<std::int16_t>(block), 0 };

    // The header comes last: a block counts once its bars are there.
    if (file.SetLength(start) && file.Seek(start, CFile::begin) == start && file.Write(bars.data(), bars.size_bytes()) && file.Flush()
        && file.Seek(0, CFile::begin) == 0)
        file.WriteRecord(header);
}

// A spoilt reply unpacks to bars, too. Kept, they would stand in the chart until the next login, and in the day files for good.
bool AreSound(std::span<const DayRecord> bars)
{
    constexpr float largestLeap = 300; // more than any split or consolidation of shares
    const DayRecord* before = nullptr;
    for (const DayRecord& bar : bars) {
        if (!IsValidDate(bar.date) || (before && bar.date <= before->date))
            return false;
        if (IsGiven(bar.low - bar.close) || IsGiven(bar.close - bar.high))
            return false;
        const bool canCompare = before && IsGiven(before->close) && IsGiven(bar.close);
        if (canCompare && (bar.high > before->close * largestLeap || bar.low < before->close / largestLeap))
            return false;
        before = &bar;
    }
    return true;
}

} // namespace

void WriteCacheRecords(const CodeRecord* record, std::span<const DayRecord> bars, int block)
{
    if (!record || !AreSound(bars))
        return;
    if (block > 0)
        WriteCacheBlock(record, bars, block);

    const bool isReference = GetDayFileName(record->market, text::Field(record->code)) == GetReferenceFile(LocalHistory::Days);
    if (!g_state.writeDayFiles || bars.empty() || IsExtended(record->market) || isReference)
        return;
    // The newer days may have come before the user chose this: without them the file would end long ago.
    // The cache keeps the current day as it was when the chart first asked for it.
    std::vector<DayRecord> held = block > 1 ? ReadCachedDays(record) : std::vector<DayRecord>();
    std::erase_if(held, [](const DayRecord& bar) { return bar.date >= g_state.tradingDate; });
    if (!held.empty())
        bars = held;
    if (bars.back().date >= g_nHostToday) // not finished yet
        bars = bars.first(bars.size() - 1);
    WriteDayFile(record, bars);
}

bool MakeTodayDayRecord(const CodeRecord* record, StoredDayRecord& row)
{
    QuoteRecord quote;
    if (!record || !g_stockTable->GetQuote(record, &quote))
        return false;

    // Funds that hardly trade: what is missing stays at the last known price.
    const std::string_view code = text::Field(record->code);
    const bool isShenzhenFund = record->market == Shenzhen && code.starts_with("16");
    const bool isShanghaiFund = record->market == Shanghai && code.starts_with("519");
    const auto fill = [](float price, float missing) { return IsGiven(price) ? price : missing; };
    if (isShenzhenFund || isShanghaiFund) {
        quote.last = fill(quote.last, quote.prevClose);
        quote.open = fill(quote.open, quote.prevClose);
        quote.high = std::max<float>(fill(quote.high, quote.prevClose), quote.last);
        quote.low = std::min<float>(fill(quote.low, quote.prevClose), quote.last);
    } else if (record->market == Shanghai && code.starts_with("510")) {
        quote.open = fill(quote.open, quote.last);
        quote.high = fill(quote.high, quote.last);
        quote.low = fill(quote.low, quote.last);
    }

    const bool hasRange = IsGiven(quote.open) && IsGiven(quote.high) && IsGiven(quote.low);
    const bool isIndex = IsIndexRecord(record);
    if (!IsGiven(quote.last) || (!hasRange && !quote.serial) || (!isIndex && !quote.volume && !hasRange))
        return false;

    const int factor = GetDayFileFactor(record);
    row = { .date = g_state.tradingDate,
        .close = ToStoredPrice(quote.last, factor),
        .amount = quote.amount,
        .volume = static_cast<std::uint32_t>(quote.volume) };
    const auto price = [&](float value) { return IsGiven(value) ? ToStoredPrice(value, factor) : row.close; };
    row.open = price(quote.open);
    row.high = price(quote.high);
    row.low = price(quote.low);
    if (isIndex)
        row.tailWord =
            static_cast<std::uint32_t>(quote.bidVolume[0] & 0xFFFF) | static_cast<std::uint32_t>(quote.askVolume[0] & 0xFFFF) << 16;
    else if (IsShareKindCode(record->market, code))
        row.volume = static_cast<std::uint32_t>(
            std::clamp(static_cast<double>(row.volume) * record->lotSize + quote.OddShares(), 0.0, 4294967295.0));
    return true;
}

int GetLastDayDateOf(std::string_view path)
{
    CFile file;
    DayRecord last {};
    if (path.empty() || !file.Open(path, CFile::modeRead) || !ReadLastRow(file, last, DateOf<DayRecord>))
        return EarliestDayDate;
    return std::max<int>(last.date, EarliestDayDate);
}

int CountDaysSince(int last, int today) { return std::clamp(DaysBetween(today, last) + 1, 1, MostDaysInAnswer); }

// Half a day of minutes isn't there yet.
static int GetLastWholeDayIn(LocalHistory kind, const std::string& path)
{
    if (kind != LocalHistory::Minutes)
        return GetLastDayDateOf(path);
    const LastMinutes last = FindLastMinutes(path);
    const bool isWhole = last.bars >= GetTotalBarCount(Period5Minutes, GetSessionTable(Shanghai));
    return std::max(isWhole ? last.date : PrevWorkdayDate(last.date), EarliestDateOf(kind));
}

std::pair<int, const char*> GetReferenceIndex(LocalHistory kind)
{
    if (kind != LocalHistory::ExtendedDays)
        return { Shanghai, "000001" };
    return g_state.isFuturesEdition ? std::pair(47, "IFL0") : std::pair(31, "00001");
}

std::string GetReferenceFile(LocalHistory kind)
{
    const auto [market, code] = GetReferenceIndex(kind);
    return kind == LocalHistory::Minutes ? GetMinuteFileName(market, code) : GetDayFileName(market, code);
}

int GetLastLocalMinuteDate(bool* isTodayIncomplete)
{
    const LastMinutes last = FindLastMinutes();
    if (isTodayIncomplete)
        *isTodayIncomplete = last.date == g_state.tradingDate && last.bars < GetTodayBarCount(Period5Minutes, GetSessionTable(Shanghai));
    return ReachOfAll(LocalHistory::Minutes, last.date);
}

int GetLastLocalDayDate(LocalHistory kind) { return ReachOfAll(kind, GetLastWholeDayIn(kind, GetReferenceFile(kind))); }

bool SetLocalReach(LocalHistory kind, int date)
{
    const std::string file = GetReferenceFile(kind);
    return files::CreateFolder(file.substr(0, text::FindLast(file, '\\'))) && files::Replace(NoteBeside(file), std::to_string(date));
}

bool KeepLocalReach(std::string_view file)
{
    return std::ranges::all_of(std::array { LocalHistory::Days, LocalHistory::ExtendedDays, LocalHistory::Minutes },
        [file](LocalHistory kind) { return file != GetReferenceFile(kind) || SetLocalReach(kind, GetLastLocalDayDate(kind)); });
}

int GetDownloadStart(LocalHistory kind, const CodeRecord* record, int from)
{
    const int reach = GetLastLocalDayDate(kind);
    const auto getFile = kind == LocalHistory::Minutes ? GetMinuteFileName : GetDayFileName;
    const int last = record ? GetLastWholeDayIn(kind, getFile(record->market, text::Field(record->code))) : reach;
    if (std::max(last, reach) == EarliestDateOf(kind)) // a first download
        return from;
    const int next = kind == LocalHistory::Minutes ? last : NextWorkdayDate(last); // hosts have minutes of the earliest day, too
    const bool wasHoliday = next < from && kind == LocalHistory::Days && from == g_state.tradingDate && last >= GetPrevTradingDate();
    return wasHoliday ? from : std::min(from, next);
}

void EndLocalReach(LocalHistory kind, int to)
{
    if (kind == LocalHistory::Days)
        g_state.isDayDataComplete |= NextWorkdayDate(to) >= g_state.tradingDate; // for which the quotes make up
    if (kind == LocalHistory::ExtendedDays)
        g_state.extendedDaysUntil = std::max(g_state.extendedDaysUntil, to);
    if (to >= GetLastWholeDayIn(kind, GetReferenceFile(kind)))
        files::Delete(NoteBeside(GetReferenceFile(kind)));
    else if (to > GetLastLocalDayDate(kind))
        SetLocalReach(kind, to);
}

int GetDayFileDateRange(int market, std::string_view code, int* firstDate)
{
    CFile file;
    DayRecord first {};
    DayRecord last {};
    const std::string path = GetDayFileName(market, code);
    if (path.empty() || !file.Open(path, CFile::modeRead) || !ReadRow(file, 0, first) || !ReadLastRow(file, last, DateOf<DayRecord>))
        return 0;
    if (firstDate)
        *firstDate = first.date;
    return last.date;
}

int GetLocalDaySpan(LocalHistory kind)
{
    const auto [market, code] = GetReferenceIndex(kind);
    int first = 0;
    const int last = GetDayFileDateRange(market, code, &first);
    return last ? DaysBetween(last, first) : 0;
}
