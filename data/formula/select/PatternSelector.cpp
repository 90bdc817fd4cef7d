/*
 * Sorts instruments by candle pattern, kind of company and buy signals in one pass, and then
 * answers questions from the stored results. Select takes over what the cache file still offers,
 * classifies the rest, and writes the whole set back if the quotes allow it. A result is one
 * record with a word of flags and a pattern number, so the hit lists are mere filters over
 * m_entries and need a pass first. m_time goes with these results and decides how long they serve.
 */
#include "data/formula/select/PatternSelector.h"

#include "data/controls/LongWork.h"
#include "data/formula/select/CustomFields.h"
#include "data/formula/select/Patterns.h"
#include "data/formula/select/SchemeBytes.h"
#include "data/formula/select/SelectDomains.h"
#include "data/manage/ChoiceDialogs.h"
#include "data/store/CalcBusy.h"
#include "data/store/LinkState.h"
#include "data/store/RefreshChecks.h"
#include "data/store/ShellServices.h"
#include "data/store/history/DataChecks.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/FinanceMeanings.h"
#include "data/store/table/HostClock.h"
#include "data/store/table/SessionMinute.h"
#include "data/store/table/TradingTime.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Clock.h"
#include "platform/base/Files.h"
#include "platform/base/LocalTime.h"
#include "platform/base/Reader.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <map>

namespace
{

// Large size and good earnings have the value 0, so they can be recognised only through a mask
// that covers their bits.
constexpr std::int32_t SizeAndAge = SizeMask | NewListing, SizeAndEarnings = SizeMask | EarningsMask;
constexpr std::int32_t Expandable = RichInAssets | RichInReserve;

// An instrument belongs to a kind if its flags under the mask equal the kind's flags. For 201 the
// mask is 7 and the flags are 5: small is 4, newly listed 1.
constexpr SmartKind companyKinds[] = {
    { 201, "小盘次新股", SizeAndAge, SmallSize | NewListing },
    { 202, "中盘次新股", SizeAndAge, MediumSize | NewListing },
    { 203, "大盘次新股", SizeAndAge, LargeSize | NewListing },
    { 204, "小盘绩优股", SizeAndEarnings, SmallSize | GoodEarnings },
    { 205, "小盘绩平股", SizeAndEarnings, SmallSize | AverageEarnings },
    { 206, "小盘绩差股", SizeAndEarnings, SmallSize | PoorEarnings },
    { 207, "中盘绩优股", SizeAndEarnings, MediumSize | GoodEarnings },
    { 208, "中盘绩平股", SizeAndEarnings, MediumSize | AverageEarnings },
    { 209, "中盘绩差股", SizeAndEarnings, MediumSize | PoorEarnings },
    { 210, "大盘绩优股", SizeAndEarnings, LargeSize | GoodEarnings },
    { 211, "大盘绩平股", SizeAndEarnings, LargeSize | AverageEarnings },
    { 212, "大盘绩差股", SizeAndEarnings, LargeSize | PoorEarnings },
    { 213, "亏损股", EarningsMask, LossEarnings },
    { 214, "具股本扩张能力股", Expandable, Expandable },
    { 215, "具高送配能力股", Expandable | SizeMask, Expandable | SmallSize },
    { 216, "具丰厚滚存利润股", RichInProfit, RichInProfit },
};

// The position gives the bit, so the order must be that of buySignalKinds; ClassifyStock uses one
// index for both.
constexpr const char* buyFormulas[] = { "BIAS买入", "SAR买入", "KDJ买入", "RSI买入", "MACD买入", "MTM买入" };
constexpr SmartKind BuySignal(int formula, const char* name)
{
    constexpr int firstId = 301;
    // Formula 2 gets the id 303 and the bit 0x400.
    return { firstId + formula, name, FirstBuySignal << formula, FirstBuySignal << formula };
}
constexpr SmartKind buySignalKinds[] = {
    BuySignal(0, "BIAS买入指示"), BuySignal(1, "SAR买入指示"), BuySignal(2, "KDJ买入指示"),
    BuySignal(3, "RSI买入指示"), BuySignal(4, "MACD买入指示"), BuySignal(5, "MTM买入指示"),
};

struct [[gnu::packed]] CacheHeader
{
    std::int32_t writtenAt; // seconds since 1970
    std::int32_t date;
    std::uint8_t isValid;
};
static_assert(sizeof(CacheHeader) == 9);

// With fewer bars than leastSignalDays an instrument keeps its company flags but gets neither
// pattern nor signals.
constexpr int mostDays = 500, leastSignalDays = 4;
constexpr size_t mostHits = 8000;

std::string CacheFolder() { return g_strUserPath + "tmp\\"; }
std::string CachePath() { return CacheFolder() + "clecache.tmp"; }

IndexList ListInstruments()
{
    constexpr int bothExchanges = 3, aShareKinds = 0x481;
    IndexList indexes = g_stockTable->CollectIndexes(bothExchanges, aShareKinds);
    // The edition is part of the loop's condition, so other editions don't enter the loop at all.
    for (int i = 0; g_state.isHongKongEdition && i < g_stockTable->GetCount(ExtendedCount); ++i) {
        const CodeRecord* code = g_stockTable->GetCodeRecord(FirstExtendedIndex + i);
        if (code && IsHongKongShare(*code) && std::ssize(indexes) < MostCandidates)
            indexes.push_back(static_cast<std::int16_t>(FirstExtendedIndex + i));
    }
    return indexes;
}

// The cache doesn't say with which values it was made, so it serves the standard ones alone.
bool HasStandardValues(const char* buyFormula)
{
    // A formula that doesn't exist counts as standard, since it can't give a signal either.
    const tag_INDEXINFO* formula = g_formulas->GetIndexInfo(ConditionFormula, buyFormula);
    const auto isStandard = [](const FormulaParameter& parameter) { return parameter.values[DaySlot] == parameter.standard; };
    return !formula || std::ranges::all_of(std::span(formula->parameters, formula->parameterCount), isStandard);
}

std::int32_t GetMarketTime() { return static_cast<std::int32_t>(AddSecondsToTime(GetSteadyTime(), g_hostClockOffset[0])); }

// The opening and the close change them all; between those they serve for an hour.
bool DoHitsServe(std::int32_t foundAt)
{
    constexpr std::int64_t secondsValid = 3600;
    const std::int32_t now = GetMarketTime();
    // Widened before subtracting, so that distant times can't overflow. A negative age, from a
    // clock that was set back, doesn't serve.
    const std::int64_t age = std::int64_t { now } - foundAt;
    // Compares minutes of the day, 9:30 being 570. Results ten minutes old are thus dropped if
    // another part of the day has begun since.
    const auto partOf = [](std::time_t time) { return GetDayPart(ToSecondOfDay(ToHostTime(time)) / 60); };
    return age >= 0 && age < secondsValid && partOf(foundAt) == partOf(now);
}

// Covers the case that the results went stale and no later pass cleared the flag; otherwise the
// next start could still find the old file.
const LifeStep dropsStaleCache(LifeStep::BeforeExit, 426, [] {
    if (g_bSelectCacheStale)
        files::Delete(CachePath());
});

} // namespace

std::span<const SmartKind> GetCompanyKinds() { return companyKinds; }
std::span<const SmartKind> GetBuySignalKinds() { return buySignalKinds; }

std::int32_t ClassifyCompany(const CodeRecord& code)
{
    constexpr float mostSmall = 4500, mostMedium = 15000; // float shares, in ten thousands
    constexpr int mostNewDays = 120;
    constexpr float leastGood = 0.6f, leastAverage = 0.1f; // like the following, yuan for each share
    constexpr float richAssets = 2.5f, richReserve = 1.5f, richProfit = 0.5f;

    // The bounds belong to the smaller class: 4500 is still small, 15000 still medium.
    std::int32_t flags = code.floatShares > mostMedium ? LargeSize : code.floatShares > mostSmall ? MediumSize : SmallSize;
    flags |= GetDaysSinceListing(&code) <= mostNewDays ? NewListing : 0;
    // Without a figure the instrument counts as average, not as one that makes a loss.
    const float earnings = GetYearlyEarningsPerShare(code).value_or(leastAverage);
    // Tested from the top down: 0.6 is good, 0.1 average, 0 poor, and anything below 0 a loss.
    flags |= earnings >= leastGood ? GoodEarnings
        : earnings >= leastAverage ? AverageEarnings
        : earnings >= 0            ? PoorEarnings
                                   : LossEarnings;

    const FinanceFigures finance = code.finance;
    // Fewer than one share means no figure, which also keeps the division from zero. Net assets of
    // 30000 over 10000 shares give 3 and reach the bound of 2.5.
    const auto reaches = [&](float figure, float bound) { return finance.totalShares >= 1 && figure / finance.totalShares >= bound; };
    flags |= reaches(finance.netAssets, richAssets) ? RichInAssets : 0;
    flags |= reaches(finance.capitalReserve, richReserve) ? RichInReserve : 0;
    flags |= reaches(finance.undistributedProfit, richProfit) ? RichInProfit : 0;
    return flags;
}

// ---- The pass

bool CPatternSelector::RunSelectToDate(int* date)
{
    // The quotes are refreshed only if the local days pass. If either fails, the caller's date is
    // left untouched.
    if (!CheckMin5DataComplete(g_state.isHongKongEdition ? LocalHistory::ExtendedDays : LocalHistory::Days)
        || !RefreshQuotesToScreen(OldestScreeningQuotes, g_state.isHongKongEdition))
        return false;

    CSelectIntervalDlg dialog(m_owner);
    dialog.m_start = g_nHostToday;
    dialog.m_caption = "选择截止日期,实时选股请选择当日";
    *date = dialog.DoModal() == IDOK ? dialog.m_start : g_nHostToday;
    if (*date != g_nHostToday) {
        ShowMessageBox(m_owner ? m_owner->m_hWnd : 0,
            "您选择的截止日期不是今天,\r\n(系统只支持最近两年内的截止日期),\r\n\r\n模式选股和技术指标选股将按截止日期满足条件来进行!",
            MB_ICONWARNING);
    }
    return Select(*date);
}

bool CPatternSelector::Select(int date)
{
    // Taken before the work starts, so the duration of the pass counts towards the age of its
    // results. ReadCache may replace it by an earlier time.
    m_time = GetMarketTime();
    std::map<std::string, CachedRecord, std::less<>> cached;
    // Reads and clears the flag in one step. If it stayed set, the step before exit would delete
    // the file that this pass writes.
    if (g_bSelectCacheStale.exchange(false))
        files::Delete(CachePath());
    // One changed parameter in any of the six formulas rules out both reading and writing the
    // cache.
    const bool usesCache = std::ranges::all_of(buyFormulas, HasStandardValues);
    for (const CachedRecord& record : usesCache ? ReadCache(date) : std::vector<CachedRecord>())
        cached.emplace(text::Field(record.code), record);

    m_entries.clear();
    const IndexList instruments = ListInstruments();
    // Before the opening the quotes are still those of the day before, so results for today
    // mustn't be kept. The first instrument stands for all.
    const bool isOfDayBefore = date >= g_nHostToday && !instruments.empty() && IsBeforeOpening(g_stockTable->GetCodeRecord(instruments[0]));
    bool isAnyComputed = false;
    CLongWork work(m_owner, "正在计算，请稍等...");
    const CLongWork::Outcome outcome = work.ForEach(instruments, [&](size_t position, const CodeRecord& code) {
        // Instruments without a previous close get no entry and can't be hits.
        if (!IsGiven(code.prevClose))
            return;
        // The code is cut to the six bytes that the cache holds, or a longer one would never be
        // found again.
        const auto known = cached.find(text::Field(code.code, sizeof CachedRecord::code));
        isAnyComputed |= known == cached.end();
        // The index comes from the present table; the cache knows instruments by code alone.
        m_entries.push_back({ instruments[position], known == cached.end() ? ClassifyStock(code, date) : known->second });
    });
    m_isComplete = outcome == CLongWork::Done;
    // A stopped pass is written too: while the file serves, the next pass takes these results from
    // it and computes just the others. If everything came from the cache there is nothing new to
    // write.
    if (usesCache && isAnyComputed && !isOfDayBefore && g_quotesRefreshEnd == RefreshEnd::Complete)
        WriteCache(date);
    return m_isComplete || !m_entries.empty();
}

CPatternSelector::CachedRecord CPatternSelector::ClassifyStock(const CodeRecord& code, int date)
{
    CachedRecord found { .flags = ClassifyCompany(code) };
    text::SetField(found.code, sizeof found.code, text::Field(code.code), false);
    // The bars end with the chosen date, so "newest" below means that day and not today.
    const std::vector<DayRecord> days = ReadDaysUpTo(code, date, mostDays);
    if (LoadDayBars(code, days) < leastSignalDays)
        return found;

    const std::optional<PositionStatistics> position = MeasurePosition(days, m_output);
    // Without a measured position no pattern is sought, and the number stays 0.
    if (const Pattern* pattern = position ? RecognizePatterns(days, *position) : nullptr)
        found.pattern = static_cast<std::int16_t>(pattern->id);
    for (size_t i = 0; i < std::size(buyFormulas); ++i) {
        tag_INDEXINFO* formula = g_formulas->GetIndexInfo(ConditionFormula, buyFormulas[i]);
        // The signal has to stand on the newest bar; earlier ones don't count.
        if (formula && m_output.Calc(*formula, DaySlot, {}, 1) && IsSignal(m_output.Last(0)))
            found.flags |= buySignalKinds[i].flags;
    }
    return found;
}

// ---- The cache

bool CPatternSelector::IsCurrent() const { return DoHitsServe(m_time); }

std::vector<CPatternSelector::CachedRecord> CPatternSelector::ReadCache(int date)
{
    const std::string bytes = files::Read(CachePath()).value_or("");
    CByteReader reader(bytes);
    const auto header = reader.Read<CacheHeader>();
    // The file serves one date only, the one it was made for.
    if (header.isValid != 1 || header.date != date || !DoHitsServe(header.writtenAt))
        return {};

    // New results join the old ones under the older time, which WriteCache writes again. A file
    // from 10:00 that is completed at 10:40 therefore still runs out at 11:00 at the latest.
    m_time = header.writtenAt;
    // The header has no count, so it follows from the remaining bytes: 120 of them hold 10
    // records.
    std::vector<CachedRecord> records(reader.ClipCount(MostCandidates, sizeof(CachedRecord)));
    reader.ReadRecords(records.size(), std::span(records));
    // Dropped records are missing from Select's map, so those instruments are classified anew.
    std::erase_if(records, [](const CachedRecord& record) { return record.flags < 0; }); // not classified
    return records;
}

void CPatternSelector::WriteCache(int date) const
{
    std::string bytes;
    AppendRecord(bytes, CacheHeader { m_time, date, 1 });
    // Writes the records without their index, which holds for the running table alone.
    for (const Entry& entry : m_entries)
        AppendRecord(bytes, entry.found);
    if (files::CreateFolder(CacheFolder()))
        files::Replace(CachePath(), bytes);
}

// ---- The results

IndexList CPatternSelector::Collect(const std::function<bool(const CachedRecord&)>& matches) const
{
    IndexList hits;
    for (const Entry& entry : m_entries) {
        // Keeps the order of the entries, so beyond the limit it is the later instruments that are
        // left out.
        if (hits.size() < mostHits && matches(entry.found))
            hits.push_back(entry.index);
    }
    return hits;
}

IndexList CPatternSelector::GetPatternHits(int patternId) const
{
    return Collect([patternId](const CachedRecord& found) { return found.pattern == patternId; });
}

IndexList CPatternSelector::GetKindHits(const SmartKind& kind) const
{
    // Bits outside the mask don't matter. For kind 204 the mask is 0x1E and the flags are 4, so a
    // small company with good earnings matches whether or not it is rich in assets.
    return Collect([&kind](const CachedRecord& found) { return (found.flags & kind.mask) == kind.flags; });
}

void CPatternSelector::Renumber(const InstrumentHolder::Numbering& numberOf)
{
    // All entries get their new number first; a negative one marks an instrument that has left the
    // table, and its entry goes.
    for (Entry& entry : m_entries)
        entry.index = static_cast<std::int16_t>(numberOf(entry.index));
    std::erase_if(m_entries, [](const Entry& entry) { return entry.index < 0; });
}
