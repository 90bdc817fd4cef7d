#include "data/store/blocks/SystemBlocks.h"

#include "data/store/blocks/BlockCategories.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/blocks/RegTreeFile.h"
#include "data/store/ShellServices.h"
#include "platform/base/Reader.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <bitset>

std::vector<SystemBlock> g_conceptBlocks;
std::vector<SystemBlock> g_styleBlocks;
std::vector<SystemBlock> g_indexBlocks;
std::vector<SystemBlock> g_compositeBlocks;

using IndexSet = std::bitset<32768>;
static IndexSet s_csi300;
static IndexSet s_marginTrade;

constexpr std::string_view RecentlyListed = "次新股";

// Loading

static std::vector<SystemBlock> ReadBlockFile(const char* name)
{
    CRegTreeFile tree(SystemBlockFileVersion);
    std::vector<SystemBlock> blocks;
    if (!tree.Load(g_strUserPath + "hq_cache\\" + name))
        return blocks;
    const std::string count = tree.GetValue("Block\\").value_or(std::string());
    const std::string values = tree.GetValue("Block\\Val").value_or(std::string());
    CByteReader reader(values);
    const int announced = std::min<int>(CByteReader(count).Read<std::int16_t>(), SystemBlockMaximum);
    bool isFull = false;
    for (int i = 0; i < announced && reader.Left() >= sizeof(SysBlockFileRecord); ++i) {
        const auto record = reader.Read<SysBlockFileRecord>();
        const std::string_view name = text::Cut(text::Field(record.name), 8);
        // A large index goes on in the next record.
        if (!isFull || blocks.back().name != name)
            blocks.push_back({ std::string(name), {} });
        SystemBlock& block = blocks.back();
        const int members = std::clamp<int>(record.count, 0, SysBlockFileRecord::MostMembers);
        isFull = members == SysBlockFileRecord::MostMembers;
        for (int member = 0; member < members; ++member) {
            const int index = g_stockTable->GetCodeIndexAnyMarket(text::Field(record.codes[member], 6));
            if (index >= 0)
                block.codes.push_back(static_cast<std::int16_t>(index));
        }
    }
    return blocks;
}

static int Fill(IndexSet& set, const IndexList& codes)
{
    set.reset();
    for (int index : codes)
        set.set(index);
    return static_cast<int>(codes.size());
}

void LoadConceptBlocks() { g_conceptBlocks = ReadBlockFile("block_gn.dat"); }

int LoadStyleBlocks()
{
    g_styleBlocks = ReadBlockFile("block_fg.dat");
    return Fill(s_marginTrade, GetStyleBlockCodesByName("融资融券"));
}

int LoadIndexBlocks()
{
    g_indexBlocks = ReadBlockFile("block_zs.dat");
    return Fill(s_csi300, GetIndexBlockCodesByName("沪深300"));
}

void ReloadSystemBlocks()
{
    LoadConceptBlocks();
    LoadStyleBlocks();
    LoadIndexBlocks();
    BuildCompositeIndexTables();
}

// By name

static int FindBlock(const std::vector<SystemBlock>& blocks, std::string_view name)
{
    const auto found =
        std::find_if(blocks.begin(), blocks.end(), [name](const SystemBlock& block) { return text::EqualNoCase(block.name, name); });
    return found == blocks.end() ? -1 : static_cast<int>(found - blocks.begin());
}

// The members that are Shenzhen or Shanghai instruments.
static IndexList MembersOf(const std::vector<SystemBlock>& blocks, int position, int maximum)
{
    IndexList found;
    if (position < 0 || static_cast<size_t>(position) >= blocks.size())
        return found;
    const int end = g_stockTable->GetCount(MainCount);
    for (std::int16_t index : blocks[position].codes) {
        if (found.size() >= static_cast<size_t>(std::max(maximum, 0)))
            break;
        if (index >= 0 && index < end)
            found.push_back(index);
    }
    return found;
}

int FindConceptBlock(std::string_view name) { return FindBlock(g_conceptBlocks, name); }
int FindStyleBlock(std::string_view name) { return FindBlock(g_styleBlocks, name); }
int FindIndexBlock(std::string_view name) { return FindBlock(g_indexBlocks, name); }
int FindCompositeBlock(std::string_view name) { return FindBlock(g_compositeBlocks, name); }
IndexList GetConceptBlockCodesByName(std::string_view name, int maximum)
{
    return MembersOf(g_conceptBlocks, FindConceptBlock(name), maximum);
}
IndexList GetStyleBlockCodesByName(std::string_view name, int maximum) { return MembersOf(g_styleBlocks, FindStyleBlock(name), maximum); }
IndexList GetIndexBlockCodesByName(std::string_view name, int maximum) { return MembersOf(g_indexBlocks, FindIndexBlock(name), maximum); }

static bool IsListedWithinYear(const CodeRecord& record)
{
    return record.listingDate > g_state.tradingDate - 10000 && record.listingDate < g_state.tradingDate;
}

static bool Holds(const std::vector<SystemBlock>& blocks, int position, int index)
{
    return position >= 0 && std::find(blocks[position].codes.begin(), blocks[position].codes.end(), index) != blocks[position].codes.end();
}

bool IsInConceptBlock(std::string_view name, int index)
{
    const int position = FindConceptBlock(name);
    if (position < 0 || g_conceptBlocks[position].name != RecentlyListed || g_state.isDebugMode)
        return Holds(g_conceptBlocks, position, index);
    const CodeRecord* record = g_stockTable->GetCodeRecord(index);
    return record && record->market <= Shanghai && IsListedWithinYear(*record);
}

bool IsInStyleBlock(std::string_view name, int index) { return Holds(g_styleBlocks, FindStyleBlock(name), index); }

// By position

IndexList GetConceptBlockCodes(int position, int maximum)
{
    const bool isComputed = position >= 0 && static_cast<size_t>(position) < g_conceptBlocks.size()
        && g_conceptBlocks[position].name == RecentlyListed && !g_state.isDebugMode;
    if (!isComputed)
        return MembersOf(g_conceptBlocks, position, maximum);
    return SelectCodes(maximum,
        [](const CodeRecord& record) { return IsListedWithinYear(record) && IsAShareKind(GetCodeKind(record.market, record.code)); });
}

IndexList GetStyleBlockCodes(int position, int maximum) { return MembersOf(g_styleBlocks, position, maximum); }

IndexList GetIndexBlockCodes(int position, int maximum)
{
    if (position < 0 || static_cast<size_t>(position) >= g_indexBlocks.size() || g_indexBlocks[position].name != "重点沪指")
        return MembersOf(g_indexBlocks, position, maximum);
    IndexList found;
    for (const char* code : { "000010", "000016", "000009", "999999", "000012", "000011", "000013" })
        AppendCode(found, code, Shanghai, maximum);
    return found;
}

IndexList GetCompositeIndexCodes(int position, int maximum) { return MembersOf(g_compositeBlocks, position, maximum); }

bool IsCsi300Member(int index) { return index >= 0 && index < 32768 && s_csi300[index]; }
bool IsMarginTradeMember(int index) { return index >= 0 && index < 32768 && s_marginTrade[index]; }

IndexList GetHShareCompanyCodes(int maximum)
{
    const int position = FindConceptBlock("含H股");
    IndexList found;
    if (position < 0)
        return found;
    for (std::int16_t index : g_conceptBlocks[position].codes) {
        if (found.size() < static_cast<size_t>(std::max(maximum, 0)) && g_stockTable->GetCodeRecord(index))
            found.push_back(index);
    }
    return found;
}

// In the grid

static int ShowInGrid(int position, int firstId)
{
    if (position >= 0 && g_shell.showInGrid)
        g_shell.showInGrid(firstId + position, CategoryBlocks);
    return position;
}

int ShowConceptBlockInGrid(std::string_view name) { return ShowInGrid(FindConceptBlock(name), BlockConcept); }
int ShowIndexBlockInGrid(std::string_view name) { return ShowInGrid(FindIndexBlock(name), BlockIndex); }

static const bool s_isRegistered =
    CStockTable::AddLoadStep(CStockTable::LoadStage::CodeTables, 20, [](CStockTable&) { ReloadSystemBlocks(); });
