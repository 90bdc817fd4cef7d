#include "data/controls/MenuColors.h"

#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

#include <algorithm>

static constexpr int coloredCommands[] = { 5361, 2321, 646, 2322, 34392, 33181, 5091, 5102, 644, 610, 33035, 32881, 32882, 32883, 32884, 32885, 33704,
    33707, 33708, 23501, 23502, 23503, 23504, 23505, 33257 };
static constexpr std::string_view coloredTitles[] = { "定制版面", "开放式基金", "决策(&T)", "特色(&T)", "特色专区", "DDE和SUP选股", "大资金流向", "恒指权证",
    "牛熊证", "股本权证", "新上市权证" };

std::optional<COLORREF> GetMenuColor(const CMenu::Item& item)
{
    if (item.flags & (MF_GRAYED | MF_DISABLED | MF_SEPARATOR))
        return {};
    const std::string_view title = std::string_view(item.text).substr(0, item.text.find('\t'));
    const bool isColored = std::find(std::begin(coloredCommands), std::end(coloredCommands), item.id) != std::end(coloredCommands)
        || std::find(std::begin(coloredTitles), std::end(coloredTitles), title) != std::end(coloredTitles);
    return isColored ? std::optional(GetTheme().warning) : std::nullopt;
}

void UseMenuColors()
{
    CMenu::SetColorRule(GetMenuColor);
}
