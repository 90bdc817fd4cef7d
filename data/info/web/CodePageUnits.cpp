/*
 * Keeps two kinds of page units filled: one about the unit's instrument, one about its industry.
 * NavigateCurrent stamps the time and queues a request for titles; the answer arrives at
 * OnPageDataReady, which writes the page from the shared ranking list and navigates to it. The
 * instrument's unit can instead ask the information client or open its address directly, depending
 * on WebPageMode. The unit timer repeats the cycle when the last attempt is more than 300 seconds
 * old, but leaves a reader alone who has moved on from a page made of titles.
 */
#include "data/info/web/CodePageUnits.h"

#include "data/bridge/ModuleServices.h"
#include "data/info/links/LinkSettings.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/LinkState.h"
#include "data/store/reference/ConfigTables.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/table/DsMarkets.h"
#include "modules/api/NewsClient.h"
#include "platform/base/Text.h"

#include <cstring>

namespace
{

const UnitClass<CGpPageUnit> instrumentPage(GPPAGE_UNIT);
const UnitClass<CHyPageUnit> industryPage(HYPAGE_UNIT);

enum PageKind { InstrumentPage = 0, IndustryPage = 1, ExtendedPage = 3 }; // as the run module counts; the first two as the host does
enum TitleList { InstrumentTitles = FirstRankingList, IndustryTitles, ExtendedTitles = FirstExtRankingList };
constexpr int MostTitles = 80;
constexpr const char* ShanghaiIndex = "999999";

// Goes with the request and comes back with the list, which reaches all units of the page: only those that still show this
// instrument take it.
LPARAM AskerOf(const CUnit& unit) { return unit.StockIndex + 1; }

void AskForTitles(const CUnit& unit, TitleList list, const std::string& code, const std::string& industry = {})
{
    CQuoteRefreshQueue* queue = g_moduleServices.refreshQueue;
    if (!queue)
        return;
    // Extended titles also travel under InstrumentPage, which is why CGpPageUnit::OnPageDataReady
    // tests for that page alone and chooses the list by IsExtended.
    const PageKind page = list == IndustryTitles ? IndustryPage : InstrumentPage;
    const RankingParameters asked {
        .kind = page, .value = list == ExtendedTitles ? 0 : -1, .a = MostTitles, .b = unit.Market, .texts = { code, industry }
    };
    const std::int16_t indexes[] = { static_cast<std::int16_t>(unit.StockIndex) };
    // The units of a layout may show several instruments: none may take the place of another's job.
    queue->AddJob(unit.Host->m_hWnd, WM_MODULE_RANKING, page, AskerOf(unit), list, indexes,
        unit.IsInLayout() ? WaitsItsTurn : ReplacesItsKind, {}, &asked);
}

// The run module knows two of the host's columns by other numbers.
void RenumberColumns(RankingList& list)
{
    constexpr size_t columnAt = 133;
    constexpr std::pair<std::int32_t, std::int32_t> numbers[] = { { 16001, 10001 }, { 16004, 10003 } };
    for (TitleRecord& title : list.titles) {
        // The column is reached by its byte offset in the record. As 133 is not a multiple of
        // four, the number is compared and copied as bytes instead of being read through an
        // integer pointer.
        char* column = reinterpret_cast<char*>(&title) + columnAt;
        // A title with 16001 leaves with 10001. The new numbers are not among those looked for, so
        // a list that several units renumber in turn comes to no harm.
        for (const auto& [ofHost, ofModule] : numbers) {
            if (std::memcmp(column, &ofHost, sizeof ofHost) == 0)
                std::memcpy(column, &ofModule, sizeof ofModule);
        }
    }
}

// Titles that are older may lack the latest news.
bool AreTitlesOld(int askedAt)
{
    constexpr int freshSeconds = 300;
    // The absolute value covers midnight, when the seconds start again: asked at 86390 and now 10
    // gives 86380, which counts as old.
    return std::abs(GetSecondsOfDay() - askedAt) > freshSeconds;
}

std::string GetIndustryNumber(const CUnit& unit)
{
    constexpr int ofIndustry = 1;
    // A stock carries the number in its own record; an index is looked up by code among the
    // configured ones below.
    if (!unit.IsIndex)
        return std::to_string(unit.Code->industry);
    for (int i = 0; g_configTables && i < g_configTables->GetIndexConfigCount(); ++i) {
        const IndexConfigRecord& index = *g_configTables->GetIndexConfig(i);
        if (index.type == ofIndustry && text::EqualNoCase(text::Field(index.code), text::Field(unit.Code->code)))
            return std::to_string(index.memberNumber);
    }
    // No configured industry index has this code, or the tables aren't loaded; the request then
    // goes out with an empty industry.
    return {};
}

} // namespace

// ---- About the instrument

void CGpPageUnit::SetMode(Mode mode, int infoKind)
{
    WebPageMode = mode;
    InfoKind = infoKind;
}

CGpPageUnit::Instrument CGpPageUnit::GetInformedInstrument() const
{
    enum IndexCodeMode { OwnCodes, MarketReports, ShanghaiForAll };
    constexpr int advisersKind = 5;
    // Only indexes are subject to the edition's mode; any other instrument is asked about under
    // its own code and market.
    const int mode = IsIndex ? GetEditionNumber("Version", "IndexCodeMode") : OwnCodes;
    if (mode == MarketReports)
        return { Shenzhen, InfoKind == advisersKind ? "400039" : "400038" };
    if (mode == ShanghaiForAll)
        return { Shanghai, ShanghaiIndex };
    return { Market, std::string(text::Field(Code->code)) };
}

bool CGpPageUnit::NavigateMapped()
{
    // For an index the run of six x in the address gives way to the code chosen above; otherwise
    // the address is used as GetUrl gives it.
    return NavigateAddress(IsIndex ? text::Replace(GetUrl(), "xxxxxx", GetInformedInstrument().code) : GetUrl());
}

bool CGpPageUnit::NavigateCurrent()
{
    // Leaving before the time is stamped keeps a unit without an area or instrument due, so the
    // timer tries again at its next tick.
    if (IsRectEmpty() || !Code)
        return false;
    // Stamped before the request and not on its answer, so an unanswered request is repeated only
    // after the 300 seconds, not at each tick.
    LastNavigate = GetSecondsOfDay();
    if (WebPageMode == DirectPage)
        return NavigateMapped();
    if (WebPageMode == DataPage) {
        // Without the host no new titles will come, so the cleared page is shown at once where
        // ClearForeignPage reports that it did something.
        if (!IsHqConnected() && ClearForeignPage(IsExtended ? ExtendedPage : InstrumentPage))
            NavigateMapped();
        RequestPageData();
        return IsHqConnected(); // else it asks once the host is there
    }
    const Instrument informed = GetInformedInstrument();
    INFO_AskGGCjzx(InfoKind, informed.market, informed.code.c_str(), IsLightScheme());
    return true;
}

void CGpPageUnit::RequestPageData()
{
    if (!Code || !IsHqConnected())
        return;
    const std::string code(text::Field(Code->code));
    // Some extended records share the titles of one code instead of using their own, and below all
    // indexes ask under 999999.
    if (IsExtended)
        AskForTitles(*this, ExtendedTitles, IsFhRecord(Code) ? "HSI" : IsKrRecord(Code) ? "HKQZ" : code);
    else
        AskForTitles(*this, InstrumentTitles, IsIndex ? ShanghaiIndex : code);
}

void CGpPageUnit::OnPageDataReady(WPARAM page, LPARAM asker)
{
    // The asker is compared only in DataPage mode, where the list may belong to another unit's
    // request; the other modes don't read the list.
    if (page != InstrumentPage || (WebPageMode == DataPage && asker != AskerOf(*this)))
        return;
    if (WebPageMode == DataPage) {
        RankingList& list = GetRankingList(IsExtended ? ExtendedTitles : InstrumentTitles);
        if (!IsExtended)
            RenumberColumns(list);
        MakeWebPage(IsExtended ? ExtendedPage : InstrumentPage, list.count, list.titles.data());
    }
    NavigateMapped();
}

void CGpPageUnit::OnUnitTimer()
{
    // Only a page made from titles is spared while the user reads on from it; the other modes load
    // again regardless.
    const bool isReadOn = WebPageMode == DataPage && HasLeftItsPage();
    if (!isReadOn && AreTitlesOld(LastNavigate))
        NavigateCurrent();
}

// ---- About its industry

bool CHyPageUnit::NavigateCurrent()
{
    if (IsRectEmpty())
        return false;
    LastNavigate = GetSecondsOfDay();
    // With the host there, the old page stays until the titles arrive and OnPageDataReady replaces
    // it.
    if (g_bHqConnected)
        RequestPageData();
    else if (ClearForeignPage(IndustryPage))
        CWebPageUnit::NavigateCurrent();
    return g_bHqConnected; // else it asks once the host is there
}

void CHyPageUnit::RequestPageData()
{
    if (Code)
        AskForTitles(*this, IndustryTitles, std::string(text::Field(Code->code)), GetIndustryNumber(*this));
}

void CHyPageUnit::OnPageDataReady(WPARAM page, LPARAM asker)
{
    // Unlike the instrument's unit, this one has no other mode, so the asker must match each time.
    if (page != IndustryPage || asker != AskerOf(*this))
        return;
    const RankingList& list = GetRankingList(IndustryTitles);
    MakeWebPage(IndustryPage, list.count, list.titles.data());
    CWebPageUnit::NavigateCurrent();
}

void CHyPageUnit::OnUnitTimer()
{
    if (!HasLeftItsPage() && AreTitlesOld(LastNavigate))
        NavigateCurrent();
}
