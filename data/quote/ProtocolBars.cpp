// Bars for charts and for the local history, and day statistics, from the main host.

#include "data/quote/AskedDays.h"
#include "data/quote/LiveBar.h"
#include "data/quote/ProtocolLists.h"
#include "data/store/history/BarFiles.h"
#include "data/store/own/LocalCodeStore.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/LinkState.h"
#include "data/store/table/HostClock.h"
#include "modules/api/IsGiven.h"
#include "modules/wire/ReplyLimits.h"
#include "platform/base/Base.h"

namespace
{

std::string ExdayCacheFile(const CodeRecord* code)
{
    const std::string prefix = GetMarketPrefix(code->market);
    const auto name = prefix + std::string(text::Field(code->code, sizeof code->code)) + ".cah";
    return files::SafePath(g_strHistoryPath + prefix + "\\eday\\", name);
}

// The local copy holds every trading day before today.
bool IsExdayCacheCurrent(const std::string& path)
{
    CFile file(path, CFile::modeRead);
    CahRecord newest {};
    if (!file.IsOpen() || file.GetLength() < static_cast<std::int64_t>(sizeof newest))
        return false;
    file.Seek(-static_cast<std::int64_t>(sizeof newest), CFile::end);
    return file.ReadRecord(newest) && NextWorkdayDate(newest.date) >= GetHostDate();
}

} // namespace

int CQuoteProtocol::RequestBars(const CodeRecord* code, int offset, int count, int period, int periodValue, std::span<DayRecord> bars)
{
    if (!code || (IsDelistedCode(code) && period != PeriodDay))
        return 0;
    const auto most = std::clamp(count, 0, static_cast<int>(bars.size()));
    const auto hand = [&](const std::vector<DayRecord>& local) {
        std::copy(local.begin(), local.end(), bars.begin());
        return static_cast<int>(local.size());
    };
    if (!bars.empty() && !g_bHqConnected)
        return hand(g_stockTable->ReadLastRecords(code, most, period, offset, GetPeriodUnitCount(period)));

    // A quote of another day than the tables' would replace their last bar.
    if (!bars.empty() && period == PeriodDay && !g_state.isTableStale) {
        auto cached = ReadCacheRecords(code, most, GetCacheBlockAt(offset));
        if (!cached.empty()) {
            QuoteRecord quote;
            if (cached.back().date == g_state.tradingDate && g_stockTable->GetQuote(code, &quote) && IsGiven(quote.prevClose))
                RebuildLiveBar(code, cached.back(), quote, quote.volume);
            return hand(cached);
        }
    }

    if (!IsDelistedCode(code))
        return Send(0,
                   wire::BarsRequest { wire::TypeBars, InstrumentOf(code), static_cast<std::uint16_t>(period),
                       static_cast<std::uint16_t>(periodValue), static_cast<std::uint16_t>(offset), static_cast<std::uint16_t>(count) })
            ? 0
            : -1;

    const DelistedCodeRecord* delisted = g_localCodes ? g_localCodes->FindDelisted(text::Field(code->code)) : nullptr;
    if (!delisted)
        return 0;
    const auto former = InstrumentOf(delisted->formerMarket, text::Field(delisted->formerCode));
    return Send(0,
               wire::DelistedBarsRequest {
                   wire::TypeDelistedBars, former, static_cast<std::uint16_t>(offset), static_cast<std::uint16_t>(count) })
        ? 0
        : -1;
}

int CQuoteProtocol::RequestBarsDownload(const CodeRecord* code, int from, int to, int period)
{
    if (!code)
        return 0;
    g_askedDays[0] = { from, to };
    return Send(0,
        wire::BarsDownloadRequest { wire::TypeBarsDownload, InstrumentOf(code), static_cast<std::uint32_t>(from),
            static_cast<std::uint32_t>(to), static_cast<std::uint16_t>(period) });
}

int CQuoteProtocol::RequestCode4043(std::uint32_t date, std::uint32_t offset, std::uint32_t count, int kind)
{
    return Send(0, wire::DayStatisticsRequest { wire::TypeDayStatistics, static_cast<std::uint16_t>(kind), date, offset, count });
}

int CQuoteProtocol::RequestExdayCache(const CodeRecord* code, int days)
{
    auto* extra = code ? g_stockTable->GetCodeExtra(code->market, code->index) : nullptr;
    if (!extra)
        return 0;
    if (extra->hasDayStatistics)
        return 1;
    const auto path = ExdayCacheFile(code);
    if (!path.empty() && IsExdayCacheCurrent(path)) {
        extra->hasDayStatistics = 1;
        return 1;
    }
    wire::ExdayCacheRequest request { wire::TypeExdayCache, code->market, {}, static_cast<std::uint16_t>(days), {} };
    text::SetField(request.code, text::Field(code->code, sizeof code->code));
    return Send(0, request);
}

int CQuoteProtocol::DecodeBars(const CodeRecord* code, std::span<DayRecord> bars, int period, int offset)
{
    auto body = Body(0);
    const int announced = body.Read<std::int16_t>();
    const int count = UnpackBars(body, announced, bars);
    if (count > 0 && code && period == PeriodDay && offset >= 0)
        WriteCacheRecords(code, bars.first(static_cast<size_t>(count)), GetCacheBlockAt(offset));
    // Lots come in hundreds, unless the host gives the factor.
    if (IsLongPeriod(period) && GetCountUnit(code, period) == 1) {
        for (DayRecord& bar : bars.first(static_cast<size_t>(count)))
            SetScaledCount(bar, GetScaledCount(bar) * (bar.tail.marker == VolumeFactorMarker ? 1 : 100));
    }
    if (period == PeriodDay || IsLongPeriod(period))
        EmptyImpossibleDays(bars.first(static_cast<size_t>(count)));
    return count;
}

int CQuoteProtocol::DecodeBarsDownload(const CodeRecord* code)
{
    auto body = Body(0);
    const int period = body.Read<std::uint16_t>();
    const size_t announced = body.Read<std::uint32_t>() / sizeof(DayRecord);
    const size_t count = body.ClipCount(announced, sizeof(DayRecord));
    if (!code || count == 0)
        return 1;
    if (period == PeriodDay) {
        std::vector<StoredDayRecord> rows(count);
        body.ReadRecords(count, std::span(rows));
        std::erase_if(rows, [](const StoredDayRecord& row) { return !g_askedDays[0].Hold(row.date); });
        return WriteDayFile(code, std::span<const StoredDayRecord>(rows));
    }
    if (period == Period5Minutes) {
        std::vector<MinuteRecord> rows(count);
        body.ReadRecords(count, std::span(rows));
        std::erase_if(rows, [](const MinuteRecord& row) {
            const bool knowsYear = row.dateWord != GetMonthDay(row.dateWord);
            return knowsYear && !g_askedDays[0].Hold(MinuteDateToInt(row.dateWord));
        });
        return WriteMinuteFile(code, std::span<const MinuteRecord>(rows));
    }
    return 1;
}

int CQuoteProtocol::DecodeCode4043(int* kind, std::uint32_t* total, std::uint32_t* length, std::span<char> buffer)
{
    auto body = Body(0);
    const int market = body.Read<std::uint16_t>() - wire::FirstDayStatistics;
    *total = body.Read<std::uint32_t>();
    *length = body.Read<std::uint32_t>();
    if ((market != Shenzhen && market != Shanghai) || *length > buffer.size() || *length > body.Left())
        return 0;
    const auto data = body.ReadBytes(*length);
    std::copy(data.begin(), data.end(), buffer.begin());
    *kind = market;
    return 1;
}

int CQuoteProtocol::DecodeExdayCache()
{
    struct [[gnu::packed]] Head
    {
        std::uint8_t market;
        char code[17];
        std::uint16_t count;
        std::uint32_t bytes;
    };
    auto body = Body(0);
    const auto head = body.Read<Head>();
    const auto* code = g_stockTable->FindCodeRecord(text::Field(head.code, sizeof head.code), head.market);
    auto* extra = code ? g_stockTable->GetCodeExtra(code->market, code->index) : nullptr;
    if (!extra || head.bytes != head.count * sizeof(CahRecord) || body.Left() < head.bytes)
        return 0;
    const auto path = ExdayCacheFile(code);
    if (path.empty())
        return 0;
    files::CreateFolder(g_strHistoryPath + GetMarketPrefix(code->market) + "\\eday");
    if (!files::Replace(path, body.ReadBytes(head.bytes)))
        return 0;
    extra->hasDayStatistics = 1;
    return 1;
}
