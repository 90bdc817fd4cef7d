#include "data/layouts/UnitStyles.h"

#include "data/store/table/DsMarkets.h"

#include <vector>

namespace
{

struct StyleName
{
    int style;
    std::string name;
};

#define NAMED(style) StyleName(style, #style)

// Those of the extended markets follow the groups that this installation has.
std::vector<StyleName> ListStyleNames()
{
    std::vector<StyleName> names = {
        NAMED(ZST_BIG), NAMED(ZST_SHDP), NAMED(ZST_SZDP), NAMED(ZST_HS300), NAMED(ZST_ZXB), NAMED(ZST_CYB), NAMED(ZST_HSI),
        NAMED(ZST_ZXG0), NAMED(ZST_ZXG1), NAMED(ZST_ZXG2),
        NAMED(FXT_BIG), NAMED(FXT_SHDP), NAMED(FXT_SZDP), NAMED(FXT_HS300), NAMED(FXT_ZXB), NAMED(FXT_CYB), NAMED(FXT_HSI),
        NAMED(FXT_ZXG0), NAMED(FXT_ZXG1), NAMED(FXT_ZXG2),
        NAMED(TICK_BIG), NAMED(TICK_SMALL), NAMED(FJB_BIG), NAMED(FJB_SMALL), NAMED(FSB_BIG), NAMED(FSB_SMALL), NAMED(MMP_BIG), NAMED(MMP_SMALL),
        NAMED(HQGRID_ALL), NAMED(HQGRID_AG), NAMED(HQGRID_BG), NAMED(HQGRID_QZ), NAMED(HQGRID_ZQ), NAMED(HQGRID_JJ), NAMED(HQGRID_SB),
        NAMED(HQGRID_SPEC), NAMED(HQGRID_ZX), NAMED(HQGRID_DY), NAMED(HQGRID_HY), NAMED(HQGRID_GN), NAMED(HQGRID_FG), NAMED(HQGRID_ZS),
        NAMED(HQGRID_ZH), NAMED(HQGRID_ZD), NAMED(HQGRID_ZJHHY), NAMED(HQGRID_CCG), NAMED(HQGRID_SHAG), NAMED(HQGRID_SZAG),
        NAMED(HQGRID_ZXB), NAMED(HQGRID_CYB), NAMED(HQGRID_AJH), NAMED(HQGRID_HKRELATE), NAMED(HQGRID_SYSBK),
    };
    int style = HQGRID_EXTENDED;
    for (const GuiMarketSet& group : g_dsGroups)
        names.emplace_back(style++, "HQGRID_" + group.name);
    return names;
}

} // namespace

std::string GetUnitStyleName(int style)
{
    for (const StyleName& known : ListStyleNames()) {
        if (known.style == style)
            return known.name;
    }
    return {};
}

std::optional<int> FindUnitStyle(std::string_view name)
{
    for (const StyleName& known : ListStyleNames()) {
        if (known.name == name)
            return known.style;
    }
    return std::nullopt;
}
