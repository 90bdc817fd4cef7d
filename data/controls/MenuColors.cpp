/*
 * Decides which menu entries get the theme's warning colour by looking them up in a fixed table.
 * UseMenuColors hands GetMenuColor to CMenu as its colour rule; an empty answer means that the
 * entry has no colour of its own.
 */
#include "data/controls/MenuColors.h"

#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "platform/ui/Theme.h"

#include <algorithm>

namespace
{

struct ColoredMenuTitle
{
    int command = 0; // 0: known by its title
    std::string_view title;
};
constexpr int firstLinkOfEdition = 2321, firstModelOfEdition = 32881; // entries that only some editions have
// An entry with a command is matched by that number alone. Those with 0 are compared by their
// exact title, including a mnemonic such as "(&T)", so a changed menu text has to be changed here
// too.
constexpr ColoredMenuTitle g_ColoredMenuTitles[] = {
    { CommandFirstGridTrade },
    { firstLinkOfEdition },
    { CommandIllustratedData },
    { firstLinkOfEdition + 1 },
    { CommandBrokerQueue },
    { CommandHistoryRecall },
    { CommandLightningBuyAtAsk },
    { CommandLightningSellAtBid },
    { CommandInfoWorkshop },
    { CommandObserverNews },
    { CommandTradeSystems },
    { firstModelOfEdition },
    { firstModelOfEdition + 1 },
    { firstModelOfEdition + 2 },
    { firstModelOfEdition + 3 },
    { firstModelOfEdition + 4 },
    { CommandBlockSupStatistics },
    { CommandMainForceTrack },
    { CommandMainForceVane },
    { CommandFirstPlugInPage },
    { CommandFirstPlugInPage + 1 },
    { CommandFirstPlugInPage + 2 },
    { CommandFirstPlugInPage + 3 },
    { CommandFirstPlugInPage + 4 },
    { CommandShapeMatch },
    { 0, "定制版面" }, { 0, "开放式基金" }, { 0, "决策(&T)" }, { 0, "特色(&T)" }, { 0, "特色专区" }, { 0, "DDE和SUP选股" }, { 0, "大资金流向" },
    { 0, "恒指权证" }, { 0, "牛熊证" }, { 0, "股本权证" }, { 0, "新上市权证" },
};

} // namespace

std::optional<COLORREF> GetMenuColor(const CMenu::Item& item)
{
    // Entries that can't be chosen, and separators, get no special colour even if the table lists
    // them.
    if (item.flags & (MF_GRAYED | MF_DISABLED | MF_SEPARATOR))
        return {};
    // Drops the shortcut text: "Open\tCtrl+O" is compared as "Open". Without a tab, find answers
    // npos and substr keeps the whole text.
    const std::string_view title = std::string_view(item.text).substr(0, item.text.find('\t'));
    const auto isMeant = [&](const ColoredMenuTitle& one) { return one.command ? one.command == item.id : one.title == title; };
    return std::ranges::any_of(g_ColoredMenuTitles, isMeant) ? std::optional(GetTheme().warning) : std::nullopt;
}

void UseMenuColors() { CMenu::SetColorRule(GetMenuColor); }
