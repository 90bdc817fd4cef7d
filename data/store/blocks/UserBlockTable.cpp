// The table of the user's blocks and the colours with which blocks mark their instruments.

#include "data/store/blocks/UserBlocks.h"

#include "data/store/settings/GlobalState.h"
#include "data/store/settings/SettingsFile.h"
#include "data/store/ShellServices.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"

#include <algorithm>
#include <array>

std::vector<UserBlock> g_userBlocks;
BlockColorSlot g_blockColors[BlockColorSlotCount];

struct [[gnu::packed]] StoredBlock
{
    char name[50];
    char abbreviation[50];
    char rest[20];
};
static_assert(sizeof(StoredBlock) == 120);

struct [[gnu::packed]] OldStoredBlock
{
    char name[9];
    char abbreviation[10];
};
static_assert(sizeof(OldStoredBlock) == 19);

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

template <size_t Size>
static std::string Ended(const char (&field)[Size])
{
    return std::string(text::Field(field, Size - 1));
}

template <typename Stored>
static bool IsSoundBlock(const Stored& stored)
{
    return stored.name[0] && userfiles::IsName(Ended(stored.name)) && !GetBlockFileName(Ended(stored.abbreviation)).empty();
}

template <typename Stored>
static bool ReadBlocks(const char* name)
{
    const auto records = userfiles::ReadRecords(BlockFolder() + name, UserBlockMaximum, IsSoundBlock<Stored>);
    if (!records)
        return false;
    for (const Stored& stored : *records) {
        UserBlock& block = g_userBlocks.emplace_back(UserBlock { Ended(stored.name), Ended(stored.abbreviation), {} });
        if constexpr (requires { stored.rest; })
            block.rest.assign(stored.rest, sizeof stored.rest);
    }
    return true;
}

void LoadBlockConfig()
{
    g_userBlocks.clear();
    if (!ReadBlocks<StoredBlock>("blocknew.cfg"))
        ReadBlocks<OldStoredBlock>("block.cfg");
}

template <typename Stored>
static bool Save(const char* name, const std::vector<Stored>& records, const char* failure)
{
    files::CreateFolder(BlockFolder());
    if (userfiles::WriteRecords(BlockFolder() + name, records))
        return true;
    ShowMessageBox(0, failure, MB_ICONWARNING);
    return false;
}

bool SaveBlockConfig()
{
    std::vector<StoredBlock> records;
    for (const UserBlock& block : g_userBlocks) {
        StoredBlock& stored = records.emplace_back();
        text::SetField(stored.name, block.name);
        text::SetField(stored.abbreviation, block.abbreviation);
        std::copy_n(block.rest.data(), std::min(block.rest.size(), sizeof stored.rest), stored.rest);
    }
    return Save("blocknew.cfg", records, "不能将板块配置文件存盘!");
}

template <typename Stored>
using StoredColors = std::array<Stored, BlockColorSlotCount>;

template <typename Stored>
static bool AreSoundColors(const StoredColors<Stored>& colors)
{
    return std::ranges::all_of(colors,
        [](const Stored& stored) { return userfiles::IsName(Ended(stored.name)) && stored.color >= 0 && stored.color <= 0xFFFFFF; });
}

template <typename Stored>
static bool ReadColors(const char* name)
{
    const auto colors = userfiles::ReadRecord(BlockFolder() + name, AreSoundColors<Stored>);
    for (size_t i = 0; colors && i < colors->size(); ++i) {
        const Stored& stored = (*colors)[i];
        g_blockColors[i] = { Ended(stored.name), static_cast<COLORREF>(stored.color), { stored.rest, sizeof stored.rest } };
    }
    return colors.has_value();
}

void LoadBlockColors()
{
    for (BlockColorSlot& slot : g_blockColors)
        slot = {};
    if (ReadColors<StoredColor>("blocknew.clr"))
        return;

    ReadColors<OldStoredColor>("block.clr");
    for (BlockColorSlot& slot : g_blockColors)
        slot.rest.clear();
    if (g_blockColors[0].name.empty())
        g_blockColors[0].name = "自选股";
}

bool SaveBlockColors()
{
    std::vector<StoredColor> records;
    for (const BlockColorSlot& slot : g_blockColors) {
        StoredColor& stored = records.emplace_back();
        text::SetField(stored.name, slot.name);
        stored.color = static_cast<std::int32_t>(slot.color);
        std::copy_n(slot.rest.data(), std::min(slot.rest.size(), sizeof stored.rest), stored.rest);
    }
    return Save("blocknew.clr", records, "不能将板块颜色配置存盘!");
}

// Names

std::string GetUserBlockAbbr(int block)
{
    if (block == FavoritesBlock)
        return "ZXG";
    if (block == ConditionBlock)
        return "TJG";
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
    for (int block = 0; block < FirstOwnBlock + static_cast<int>(g_userBlocks.size()); ++block) {
        if (GetUserBlockName(block) == name)
            return block;
    }
    return -1;
}

bool IsDynamicBlock(std::string_view abbreviation)
{
    return abbreviation.size() >= 2 && abbreviation[0] == '.' && abbreviation[1] >= 'A' && abbreviation[1] <= 'Z';
}

std::string GetBlockFileName(std::string_view abbreviation)
{
    if (abbreviation.empty())
        return {};
    return files::SafePath(BlockFolder(), std::string(abbreviation) + ".blk");
}

static const SettingsFile blockFiles([] {
    LoadBlockConfig();
    LoadBlockColors();
});
