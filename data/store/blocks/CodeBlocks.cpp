/*
 * Works out which blocks hold an instrument, what is related to it, and, the other way, which
 * instruments a block index stands for. Results are mostly lists of positions in g_stockTable,
 * filled through AppendCode, which leaves out unknown codes and whatever exceeds the maximum.
 * Membership is found by building a block's list and searching it, so a block's position, its id
 * and its list function must agree. BuildCompositeIndexTables fills g_compositeBlocks, from which
 * GetCodeBlocks takes the composite blocks. Without g_configTables, g_localCodes or a function of
 * g_shell, the lists that depend on them stay empty.
 */
#include "data/store/blocks/CodeBlocks.h"

#include "data/records/ExtendedMarkets.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/reference/ConfigTables.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/own/LocalCodeStore.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/table/TradingTime.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <cstdlib>

static bool Holds(const IndexList& list, int index) { return std::find(list.begin(), list.end(), index) != list.end(); }

// Blocks of an instrument

class CBlockCollector
{
public:
    explicit CBlockCollector(int index) : m_index(index) {}

    // Tests the finished list, so an instrument that the maximum cut off counts as outside the
    // block. The size of the same list becomes the count of the record.
    void Add(const std::string& name, int blockId, const IndexList& members)
    {
        if (Holds(members, m_index))
            found.push_back({ name, static_cast<int>(members.size()), blockId });
    }
    void AddAll(const std::vector<SystemBlock>& blocks, int firstId, IndexList (*members)(int, int))
    {
        // The position i is both the argument for the member function and the offset of the id, so
        // the vector must have the order that the function counts in. The third style block, for
        // example, has i = 2 and gets id 1000 + 2 = 1002.
        for (int i = 0; i < static_cast<int>(blocks.size()); ++i)
            Add(blocks[i].name, firstId + i, members(i, BlockCodeMaximum));
    }

    std::vector<CodeBlockRecord> found;

private:
    int m_index;
};

// Needs no search in the member list: the class is found from the record's own
// finance.stateShares, which is the key into the class table here.
static void AddClass0Block(std::vector<CodeBlockRecord>& found, const CodeRecord& record)
{
    // An entry proves that g_configTables exists, so the selection below can use it without
    // another check.
    const ClassEntry* entry = g_configTables ? g_configTables->FindZjhhyEntry(record.finance.stateShares) : nullptr;
    if (!entry)
        return;
    const int position = entry->position;
    const auto members = SelectCodes(BlockCodeMaximum,
        [position](const CodeRecord& other) { return g_configTables->FindZjhhyIndex(other.finance.stateShares) == position; });
    found.push_back({ entry->name, static_cast<int>(members.size()), BlockClass0 + position });
}

// The blocks come in a fixed order of kinds, and a kind without a match adds nothing. An unknown
// index gives an empty list.
std::vector<CodeBlockRecord> GetCodeBlocks(int index, bool withRelated)
{
    const CodeRecord* record = g_stockTable->GetCodeRecord(index);
    if (!record)
        return {};
    CBlockCollector blocks(index);
    if (withRelated) {
        const bool isIndex = IsBlockIndexCode(record->code) || IsCompositeIndexCode(record);
        // Goes straight into found, as there is no member list to search and the count stays 0.
        // Its negative id can't collide with a real block id, as those start at 0.
        blocks.found.push_back(isIndex ? CodeBlockRecord { "成份股", 0, CodeBlockRecord::Constituents }
                                       : CodeBlockRecord { "关联品种", 0, CodeBlockRecord::RelatedInstruments });
    }
    if (g_state.isOnlyHongKong)
        return blocks.found;

    // Regions count from 1, ids and lists from 0: region 3 has the name number 3, the id 400 + 3 -
    // 1 = 402 and the list 2. The market test matters because region has another use elsewhere;
    // for a fund it is the position of its info record, see InfoOf.
    if (record->market <= Shanghai && record->region >= 1 && record->region <= RegionCount)
        blocks.Add(GetRegionNameOf(record->region), BlockRegion + record->region - 1, GetRegionCodes(record->region - 1));
    // This one setting picks both the class list and the member function below. They have to
    // change together, or position i would name one industry and list another.
    const bool second = g_state.useSecondClassification;
    const int list = second ? ClassListSwhyLevel2 : ClassListQzvnhyLevel2;
    for (int i = 0; g_configTables && i < g_configTables->GetCount(list); ++i) {
        const std::string_view own = GetIndustryCode(*record);
        // The comparison of codes comes first so that a member list is built just for entries that
        // match. The loop goes on after a match, so several entries can each add a block.
        if (!own.empty() && g_configTables->MatchEntryCode(list, own, i))
            blocks.Add(g_configTables->GetName(list, i), BlockIndustry + i,
                second ? GetSecondClassListCodes(i, false) : GetClassListCodes(i, false));
    }
    if (!withRelated)
        AddClass0Block(blocks.found, *record);
    // The id counts user blocks from 0, while GetBlockCodes expects the same position after
    // FirstOwnBlock.
    for (int i = 0; i < static_cast<int>(g_userBlocks.size()); ++i)
        blocks.Add(g_userBlocks[i].name, BlockUser + i, GetBlockCodes(FirstOwnBlock + i));
    blocks.AddAll(g_conceptBlocks, BlockConcept, GetConceptBlockCodes);
    if (!withRelated) {
        blocks.AddAll(g_styleBlocks, BlockStyle, GetStyleBlockCodes);
        blocks.AddAll(g_indexBlocks, BlockIndex, GetIndexBlockCodes);
    }
    blocks.AddAll(g_compositeBlocks, BlockComposite, GetCompositeIndexCodes);
    return blocks.found;
}

// Related instruments

static bool IsBlockDefinition(const IndexConfigRecord& index)
{
    // Types 3 to 5 are region, concept and style, as GetBlockIndexMembers resolves them. Whether
    // an industry index counts depends on the classification that the user chose.
    return IsIndustryDefinition(index) || (index.type >= 3 && index.type <= 5);
}

template <typename Fits>
static void AppendBlockIndexes(IndexList& found, int maximum, Fits fits)
{
    for (int i = 0; g_configTables && i < g_configTables->GetIndexConfigCount(); ++i) {
        const IndexConfigRecord& index = *g_configTables->GetIndexConfig(i);
        if (Is880Code(index.code) && fits(index))
            AppendCode(found, index.code, Shanghai, maximum);
    }
}

static void AppendRelations(IndexList& found, const CodeRecord& record, int maximum)
{
    // Takes at most 100 relations, whatever the maximum of the list is.
    for (const RelationRecord& related : g_stockTable->GetRelatedCodes(&record, 100)) {
        const std::string_view code = text::Field(related.code);
        // Five characters mark a Hong Kong code. The market of the relation is then ignored, and
        // the code is tried in market 31 and, if that fails, in 48.
        const bool isHongKong = code.size() == 5;
        if (!isHongKong)
            AppendCode(found, code, related.market, maximum);
        else if (!AppendCode(found, code, 31, maximum))
            AppendCode(found, code, 48, maximum);
    }
}

// The kinds of instruments are tested in order and most branches return at once, so moving a
// branch changes what later kinds receive. A missing, external or delisted instrument has no
// related ones.
IndexList GetRelatedInstruments(int index, int maximum)
{
    const CodeRecord* record = g_stockTable->GetCodeRecord(index);
    IndexList found;
    if (!record || IsExternCode(record) || IsDelistedCode(record))
        return found;

    if (IsIndexRecord(record) || IsHkRecord(record)) {
        AppendCode(found, "999999", Shanghai, maximum);
        for (const char* code : { "399001", "399005", "399006", "399300" })
            AppendCode(found, code, Shenzhen, maximum);
        // Hong Kong instruments share the main indexes above, but just an index goes on to the
        // list of block indexes.
        if (IsIndexRecord(record))
            AppendBlockIndexes(found, maximum, IsBlockDefinition);
        return found;
    }
    if (IsFhRecord(record) || IsDsMarket23To26(record->market)) {
        for (const char* code : { "HSI", "GEM", "HZ5014", "HZ5015" })
            AppendCode(found, code, HongKongIndexMarket, maximum);
        return found;
    }
    if ((record->market >= FirstCommodityExchange && record->market <= LastCommodityExchange) || record->market == IndexFuturesMarket)
        return g_stockTable->GetCode2GpIndexes(text::Field(record->code), maximum);

    // Assigns instead of appending, which loses nothing, as no branch that reaches this line has
    // filled the list. The linked instruments therefore come first.
    if (record->kind == HongKongClass)
        found = GetLinkedCodes(index, maximum);
    if (g_state.isOnlyHongKong)
        return found;
    if (IsCsi300Member(index))
        AppendCode(found, "399300", Shenzhen, maximum);
    AppendRelations(found, *record, maximum);
    if (record->market > Shanghai)
        return found;
    AppendBlockIndexes(found, maximum, [record](const IndexConfigRecord& each) {
        // The industry level depends on the classification: type 8 for the second one, otherwise
        // type 2 with a member text of exactly five characters. A type 2 index with a
        // three-character text is left out here, though GetBlockIndexMembers can still expand it.
        const bool isIndustry =
            g_state.useSecondClassification ? each.type == 8 : each.type == 2 && text::Field(each.memberText).size() == 5;
        return (isIndustry || each.type == 3 || each.type == 4) && g_configTables->IsCodeInIndexConfig(record, &each);
    });
    return found;
}

// Block indexes

static const IndexConfigRecord* FindDefinition(std::string_view code)
{
    // Compares without regard to case, and the first definition wins.
    for (int i = 0; g_configTables && i < g_configTables->GetIndexConfigCount(); ++i) {
        const IndexConfigRecord* index = g_configTables->GetIndexConfig(i);
        if (text::EqualNoCase(index->code, code))
            return index;
    }
    return nullptr;
}

// The name is written just for a definition of a known type. In the other cases the caller's
// string keeps its old content.
IndexList GetBlockIndexMembers(std::string_view code, int maximum, std::string* name)
{
    if (!Is880Code(code)) {
        IndexList members = g_shell.outsideIndexMembers ? g_shell.outsideIndexMembers(code) : IndexList();
        // A negative maximum becomes 0 before the cast, as it would otherwise turn into a huge
        // size. Taking the smaller size keeps resize from padding the list with zeros, which would
        // be read as instrument 0. With 50 members, a maximum of 30 leaves 30 and a maximum of 80
        // leaves 50.
        members.resize(std::min(members.size(), static_cast<size_t>(std::max(maximum, 0))));
        return members;
    }
    const IndexConfigRecord* index = FindDefinition(code);
    if (!index)
        return {};
    const auto called = [name](const std::string& text) {
        if (name)
            *name = text;
    };
    const std::string member = index->memberText;
    // The type decides which field is the key: memberNumber, counted from 1, for types 1 and 3,
    // and memberText for the others. A definition was found, so g_configTables exists here.
    switch (index->type) {
    case 1: called(GetIndustryNameOf(index->memberNumber)); return GetIndustryNumberCodes(index->memberNumber - 1, maximum);
    case 2: called(g_configTables->GetQzvnhyName(member)); return GetClassCodesByPrefix(member, maximum);
    case 3: called(GetRegionNameOf(index->memberNumber)); return GetRegionCodes(index->memberNumber - 1, maximum);
    case 4: called(member); return GetConceptBlockCodesByName(member, maximum);
    case 5: called(member); return GetStyleBlockCodesByName(member, maximum);
    case 8: called(g_configTables->GetSwhyName(member)); return GetClassCodesBySecondCode(member, maximum);
    default: return {};
    }
}

int FindBlockIndexCategory(std::string_view code)
{
    const IndexConfigRecord* index = FindDefinition(code);
    if (!index)
        return -1;
    // Passes a failed search on as -1. Without this, a missing concept would become 600 - 1 = 599,
    // an id in the range of industries.
    const auto from = [](int firstId, int position) { return position < 0 ? -1 : firstId + position; };
    switch (index->type) {
    case 1: return BlockIndustry + index->memberNumber - 1;
    case 2: return from(BlockClass2, g_configTables->FindQzvnhyIndex(index->memberText));
    // Computed from the number alone: region 5 gives 400 + 5 - 1 = 404, the id that GetCodeBlocks
    // uses for it.
    case 3: return BlockRegion + index->memberNumber - 1;
    case 4: return from(BlockConcept, FindConceptBlock(index->memberText));
    case 5: return from(BlockStyle, FindStyleBlock(index->memberText));
    case 8: return from(BlockClass4, g_configTables->FindSwhyIndex(index->memberText));
    default: return -1;
    }
}

bool IsConfigIndexCode(std::string_view code)
{
    const IndexConfigRecord* index = g_configTables ? g_configTables->FindIndexConfig(code) : nullptr;
    return index && IsBlockDefinition(*index);
}

// Uses g_localCodes unchecked, so call it just with a position taken from GetComposites, which is
// empty without the store.
static IndexList MembersOfComposite(int position, int maximum)
{
    IndexList found;
    for (const CompositeMemberRecord& member : g_localCodes->LoadCompositeMembers(position))
        AppendCode(found, text::Field(member.code), member.market, maximum);
    return found;
}

static std::span<const CompositeCodeRecord> GetComposites()
{
    return g_localCodes ? g_localCodes->GetCompositeCodes() : std::span<const CompositeCodeRecord>();
}

void BuildCompositeIndexTables()
{
    // The table has to be empty first, because its growing size serves as the position of the next
    // composite: 0 for the first, 1 for the second.
    g_compositeBlocks.clear();
    for (const CompositeCodeRecord& composite : GetComposites())
        g_compositeBlocks.push_back(
            { std::string(text::Field(composite.name)), MembersOfComposite(static_cast<int>(g_compositeBlocks.size()), BlockCodeMaximum) });
}

IndexList GetCompositeMembersByCode(std::string_view code, int maximum)
{
    const auto composites = GetComposites();
    for (size_t i = 0; i < composites.size(); ++i) {
        if (text::Field(composites[i].code) == code)
            return MembersOfComposite(static_cast<int>(i), maximum);
    }
    return {};
}

// Funds

static const FundInfoRecord* InfoOf(const CodeRecord* fund)
{
    // Region 1 is the first info record. Region 0 gives -1, which as size_t is beyond the end, so
    // the range check below also catches it, as it does a missing fund.
    const size_t position = fund ? static_cast<size_t>(fund->region - 1) : g_funds.info.size();
    return position < g_funds.info.size() ? &g_funds.info[position] : nullptr;
}

IndexList GetFundHoldingCodes(const CodeRecord* fund, int maximum)
{
    IndexList found;
    // For a fund, industry is the position of its holdings, counted from 1 and checked in the same
    // way as in InfoOf.
    const size_t position = fund ? static_cast<size_t>(fund->industry - 1) : g_funds.extendedHoldings.size();
    if (position >= g_funds.extendedHoldings.size())
        return found;
    const FundHoldRecord& holdings = g_funds.extendedHoldings[position];
    // The count comes from the data, so it is capped at what the record has room for.
    for (int i = 0; i < std::min<int>(holdings.count, FundHoldingMaximum); ++i)
        AppendCode(found, text::Field(holdings.holdings[i].code), -1, maximum);
    return found;
}

template <typename Fits>
static IndexList SelectFunds(const CodeRecord* fund, int maximum, Fits fits)
{
    IndexList found;
    // An own record implies that fund isn't null, which the loop relies on when it reads the
    // market. The fund is compared with itself too, so it can be in its own result.
    const FundInfoRecord* own = InfoOf(fund);
    for (const FundInfoRecord& other : g_funds.info) {
        if (own && fits(*own, other))
            AppendCode(found, text::Field(other.code), fund->market, maximum);
    }
    return found;
}

IndexList GetSameCompanyFundCodes(const CodeRecord* fund, int maximum)
{
    return SelectFunds(fund, maximum,
        [](const FundInfoRecord& own, const FundInfoRecord& other) { return text::Field(own.company) == text::Field(other.company); });
}

IndexList GetFundsListedNear(const CodeRecord* fund, int maximum)
{
    // Dates are numbers such as 20200101, and anything below FirstDate counts as unknown and
    // matches nothing. The limit is exclusive: 20200101 and 20200229 are 59 days apart and match,
    // 20200301 is 60 days away and doesn't.
    constexpr int FirstDate = 19000101, Days = 60;
    return SelectFunds(fund, maximum, [](const FundInfoRecord& own, const FundInfoRecord& other) {
        return own.inceptionDate >= FirstDate && other.inceptionDate >= FirstDate
            && std::abs(DaysBetween(own.inceptionDate, other.inceptionDate)) < Days;
    });
}

// The trade client

using TradeCodes = std::vector<ShellServices::TradeCode>;

// An empty std::function would throw when called, so an unset source answers with an empty list.
static TradeCodes Ask(const std::function<TradeCodes()>& source) { return source ? source() : TradeCodes(); }

static void AppendOnce(IndexList& found, const std::function<TradeCodes()>& source)
{
    for (const auto& each : Ask(source)) {
        const int index = g_stockTable->GetCodeIndex(each.code, each.market);
        if (index >= 0 && !Holds(found, index))
            found.push_back(static_cast<std::int16_t>(index));
    }
}

IndexList GetTradeHeldAndOrderedCodes()
{
    IndexList found;
    // Positions go first, so an instrument that is both held and ordered appears once, in its
    // place among the positions.
    AppendOnce(found, g_shell.tradePositions);
    AppendOnce(found, g_shell.tradeOrders);
    return found;
}

int GetTradeAccountCount() { return g_shell.tradeAccountCount ? g_shell.tradeAccountCount() : 0; }

IndexList GetTradeOrderListCodes()
{
    IndexList found;
    // Unlike AppendOnce, this drops neither repeated nor unknown instruments, so entry n still
    // belongs to order n.
    for (const auto& each : Ask(g_shell.tradeOrderList))
        found.push_back(static_cast<std::int16_t>(g_stockTable->GetCodeIndex(each.code, each.market)));
    return found;
}
