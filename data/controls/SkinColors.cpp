// The skin's table of colours, written out in the current scheme's and theme's.

#include "data/controls/ColorScheme.h"
#include "data/controls/PaintHelper.h"
#include "platform/base/Text.h"
#include "platform/ui/Theme.h"

std::string GetSkinText(std::string_view resource)
{
    if (!text::EqualNoCase(resource, "IDR_COLOR"))
        return {};
    const Theme& theme = GetTheme();
    const COLORREF track = theme.isDark ? CPaintHelper::LightenColor(8, theme.panel) : CPaintHelper::DarkenColor(8, theme.panel);
    const struct { const char* key; COLORREF color; } colors[] = {
        // Ground from top to bottom, chosen text, other text, frame, face from top to bottom.
        { "CMySwitchBar2_0", theme.bar }, { "CMySwitchBar2_1", theme.bar }, { "CMySwitchBar2_2", theme.chosenText },
        { "CMySwitchBar2_3", theme.dimText }, { "CMySwitchBar2_4", theme.bar }, { "CMySwitchBar2_5", theme.bar },
        { "CMySwitchBar2_6", theme.bar },
        // The parts of a scroll bar, as CVrlnScrollBar numbers them.
        { "Tree_MyScrollBar_0", track }, { "Tree_MyScrollBar_1", track }, { "Tree_MyScrollBar_2", track },
        { "Tree_MyScrollBar_3", theme.strongLine }, { "Tree_MyScrollBar_4", theme.strongLine }, { "Tree_MyScrollBar_5", theme.strongLine },
        { "Tree_MyScrollBar_6", theme.strongLine }, { "Tree_MyScrollBar_7", theme.strongLine }, { "Tree_MyScrollBar_8", theme.dimText },
        { "Tree_MyScrollBar_9", theme.isDark ? theme.dimText : theme.panel },
        { "CONTROLBAR_BK_0", theme.bar }, { "CONTROLBAR_BK_1", theme.bar },
        { "LOGODLG_SELBT_N", theme.dimText }, { "LOGODLG_SELBT_D", theme.text }, { "LOGODLG_SELBT_O", theme.accent },
        { "LOGODLG_STATUS_STATIC", theme.dimText },
    };
    std::string all;
    for (const auto& line : colors)
        all += text::Format("%s=0x%06X\r\n", line.key, line.color);
    return all;
}
