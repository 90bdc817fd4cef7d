#include "data/bridge/ModuleCallbacks.h"

#include "data/quote/LinkWindows.h"
#include "data/store/GlobalState.h"
#include "data/store/StockTable.h"
#include "data/store/UserBlocks.h"

#include <cstring>
#include <utility>

namespace
{

struct Command
{
    std::string_view code;
    short market;
    const char* data;
    long length;
    short number;
    short arg;
    unsigned long param;
};

constexpr std::uint32_t refreshViews = 4054;

long ReloadMarks(const Command&)
{
    if (!g_hMainWnd || !g_stockTable)
        return 1;
    g_stockTable->LoadMarks();
    g_stockTable->LoadDsMarks();
    LoadUserBlocks();
    g_state.blockChangeFlags[0] = 1;
    LinkWindows().Post(g_hMainWnd, refreshViews, 0, 0);
    return 1;
}

long HaveBlocksChanged(const Command& command)
{
    return command.arg >= 0 && command.arg <= 2 && std::exchange(g_state.blockChangeFlags[command.arg + 1], 0) != 0;
}

long IsFavorite(const Command& command)
{
    const CodeRecord* record = g_stockTable ? g_stockTable->FindCodeRecord(command.code, command.market) : nullptr;
    return !record || IsCodeInFavorites(record);
}

long AddFavorite(const Command& command)
{
    AddCodeToBlock(FavoritesBlock, command.code, command.market);
    g_state.RaiseBlockChange();
    return 1;
}

struct Action
{
    short number;
    long (*run)(const Command& command);
};
constexpr Action actions[] = { { 20, ReloadMarks }, { 21, HaveBlocksChanged }, { 31, IsFavorite }, { 32, AddFavorite } };

} // namespace

long OnModuleCommand(char* code, short market, char* data, long dataLength, short command, short arg, unsigned long param)
{
    const std::string_view named = code ? std::string_view(code, strnlen(code, 20)) : std::string_view();
    for (const Action& action : actions) {
        if (action.number == command)
            return action.run({ named, market, data, dataLength, command, arg, param });
    }
    return 1;
}

long OnModuleQuery(int, void*, int, void*, int&, long) { return 0; }
