// The table of the user's blocks and the colours with which blocks mark their instruments.

#include "data/store/UserBlocks.h"

#include "data/store/GlobalState.h"
#include "data/store/ShellServices.h"
#include "platform/base/Files.h"
#include "platform/base/Reader.h"
#include "platform/base/Text.h"

#include <algorithm>

std::vector<UserBlock> g_userBlocks;
BlockColorSlot g_blockColors[BlockColorSlotCount];

// The records below are the files' layout byte for byte; a changed size would shift each record
// after the first.
struct [[gnu::packed]] StoredBlock
{
    char name[50];
    char abbreviation[50];
    // Not interpreted here, only carried from loading to saving.
    char rest[20];
};
static_assert(sizeof(StoredBlock) == 120);

struct [[gnu::packed]] OldStoredBlock
{
    char name[9];
    char abbreviation[10];
};
static_assert(sizeof(OldStoredBlock) == 19);

// Packed, because the colour starts at byte 50: the compiler would otherwise move it to 52 and the
// record would no longer be 80 bytes.
struct [[gnu::packed]] StoredColor
{
    char name[50];
    std::int32_t color;
    char rest[26];
};
static_assert(sizeof(StoredColor) == 80);

struct [[gnu::packed]] OldStoredColor
{
    char name[10];
    std::int32_t color;
    char rest[4];
};
static_assert(sizeof(OldStoredColor) == 18);

static std::string BlockFolder() { return g_strUserPath + "blocknew\\"; }

// Appends to the table, so the caller clears it first. An incomplete record at the end is ignored.
template <typename Stored> static void ReadBlocks(const std::string& bytes)
{
    CByteReader reader(bytes);
    while (reader.Left() >= sizeof(Stored) && g_userBlocks.size() < UserBlockMaximum)
    {
        const auto stored = reader.Read<Stored>();
        UserBlock block { std::string(text::Field(stored.name)), std::string(text::Field(stored.abbreviation)), {} };
        // The old record has no such field; its blocks keep an empty rest, which is saved as
        // zeros.
        if constexpr (requires { stored.rest; })
            block.rest.assign(stored.rest, sizeof stored.rest);
        // A block without a name or a usable file name is skipped. Those behind it move up, and
        // with them their block numbers, which are positions in this table.
        if (!block.name.empty() && !GetBlockFileName(block.abbreviation).empty())
            g_userBlocks.push_back(std::move(block));
    }
}

void LoadBlockConfig()
{
    g_userBlocks.clear();
    // The old file is read only when the new one can't be. A new file without records therefore
    // means no blocks, not a return to the old ones.
    if (const auto bytes = files::Read(BlockFolder() + "blocknew.cfg"))
        ReadBlocks<StoredBlock>(*bytes);
    else if (const auto old = files::Read(BlockFolder() + "block.cfg"))
        ReadBlocks<OldStoredBlock>(*old);
}

template <typename Stored> static void Append(std::string& bytes, const Stored& stored)
{
    bytes.append(reinterpret_cast<const char*>(&stored), sizeof stored);
}

bool SaveBlockConfig()
{
    std::string bytes;
    for (const UserBlock& block : g_userBlocks)
    {
        // Zeroed first, so that the bytes behind short texts are the same at each save.
        StoredBlock stored {};
        text::SetField(stored.name, block.name);
        text::SetField(stored.abbreviation, block.abbreviation);
        std::copy_n(block.rest.data(), std::min(block.rest.size(), sizeof stored.rest), stored.rest);
        Append(bytes, stored);
    }
    if (files::CreateFolder(BlockFolder()) && files::Replace(BlockFolder() + "blocknew.cfg", bytes))
        return true;
    // The table in memory stays as it is, so saving can be tried again.
    ShowMessageBox(0, "不能将板块配置文件存盘!", MB_ICONWARNING);
    return false;
}

template <typename Stored> static void ReadColors(const std::string& bytes)
{
    CByteReader reader(bytes);
    // A slot is known by its position alone. A short file leaves the slots behind its last full
    // record as they were.
    for (BlockColorSlot& slot : g_blockColors)
    {
        if (reader.Left() < sizeof(Stored))
            return;
        const auto stored = reader.Read<Stored>();
        slot.name = text::Field(stored.name);
        slot.color = static_cast<COLORREF>(stored.color);
        slot.rest.assign(stored.rest, sizeof stored.rest);
    }
}

void LoadBlockColors()
{
    for (BlockColorSlot& slot : g_blockColors)
        slot = {};
    // Returns at once: what follows is for the old file, or for none at all.
    if (const auto bytes = files::Read(BlockFolder() + "blocknew.clr"))
        return ReadColors<StoredColor>(*bytes);

    if (const auto old = files::Read(BlockFolder() + "block.clr"))
        ReadColors<OldStoredColor>(*old);
    // The old record's 4 bytes must not be saved as the beginning of the new record's 26.
    for (BlockColorSlot& slot : g_blockColors)
        slot.rest.clear();
    // Only without a new file; there an empty first name is kept.
    if (g_blockColors[0].name.empty())
        g_blockColors[0].name = "自选股";
}

bool SaveBlockColors()
{
    std::string bytes;
    // Empty slots are written too, as leaving one out would give the later colours to the wrong
    // slots.
    for (const BlockColorSlot& slot : g_blockColors)
    {
        StoredColor stored {};
        text::SetField(stored.name, slot.name);
        stored.color = static_cast<std::int32_t>(slot.color);
        std::copy_n(slot.rest.data(), std::min(slot.rest.size(), sizeof stored.rest), stored.rest);
        Append(bytes, stored);
    }
    if (files::CreateFolder(BlockFolder()) && files::Replace(BlockFolder() + "blocknew.clr", bytes))
        return true;
    ShowMessageBox(0, "不能将板块颜色配置存盘!", MB_ICONWARNING);
    return false;
}

// Names

std::string GetUserBlockAbbr(int block)
{
    if (block == FavoritesBlock)
        return "ZXG";
    if (block == ConditionBlock)
        return "TJG";
    // The user's own blocks are numbered from FirstOwnBlock, so that number is entry 0 of the
    // table. Numbers outside it give an empty text.
    const int entry = block - FirstOwnBlock;
    return entry >= 0 && static_cast<size_t>(entry) < g_userBlocks.size() ? g_userBlocks[entry].abbreviation : std::string();
}

std::string GetUserBlockName(int block)
{
    if (block == FavoritesBlock)
        return "自选股";
    if (block == ConditionBlock)
        return "条件股";
    const int entry = block - FirstOwnBlock;
    return entry >= 0 && static_cast<size_t>(entry) < g_userBlocks.size() ? g_userBlocks[entry].name : std::string();
}

int FindUserBlockByName(std::string_view name)
{
    // Counts through the fixed numbers as well as the user's own, so the names of the built-in
    // blocks are found too. Of two blocks with the same name the lower number wins.
    for (int block = 0; block < FirstOwnBlock + static_cast<int>(g_userBlocks.size()); ++block)
    {
        if (GetUserBlockName(block) == name)
            return block;
    }
    return -1;
}

// A dot and a capital letter, such as ".A1"; ".a1" and "A1" are not.
bool IsDynamicBlock(std::string_view abbreviation)
{
    return abbreviation.size() >= 2 && abbreviation[0] == '.' && abbreviation[1] >= 'A' && abbreviation[1] <= 'Z';
}

std::string GetBlockFileName(std::string_view abbreviation)
{
    // Otherwise the name would be ".blk" alone. ReadBlocks takes an empty result as a sign that
    // the abbreviation can't be used.
    if (abbreviation.empty())
        return {};
    return files::SafePath(BlockFolder(), std::string(abbreviation) + ".blk");
}
