/*
 * Prepares units on both sides of MakeUnit. Before it, a block can be rewritten so that its type
 * and second flag are those of a loaded plug-in's unit. After it, a unit that takes a variant is
 * told which one and, for some types, the path of its web page, while a new K-line chart gets its
 * period and indicator as messages.
 */
#include "data/pages/unit/UnitFactory.h"

#include "data/bridge/TeModuleSet.h"
#include "data/controls/HitTests.h"
#include "data/ids/Functions.h"
#include "data/pages/unit/ChartUnit.h"
#include "data/pages/unit/UnitPaint.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"

namespace
{

struct UsualVariant
{
    int type;
    int variant;
    const char* page;
};
// A null page leaves the unit's URL alone. Each type stands here once, so the lookup applies one
// row at most.
constexpr UsualVariant usualVariants[] = {
    { GLHQ_UNIT, 0, nullptr },
    { GP_PJPAGE_UNIT, 0, "webs\\gppjpage_%d.htm" },
    { HY_PJPAGE_UNIT, 1, "webs\\hypjpage_%d.htm" },
    { GPPAGE_UNIT, -1, "webs\\gppage_%d.htm" },
    { HYPAGE_UNIT, -1, "webs\\hypage_%d.htm" },
    { OBPAGE_UNIT, 0, "webs\\obpage.htm" },
    { ZNJPAGE_UNIT, 0, "webs\\znjppage_%d.htm" },
};

class CBlankUnit : public CUnit
{
public:
    using CUnit::CUnit;

    int ProcessMsg(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != WM_PAINT || IsRectEmpty())
            return CUnit::ProcessMsg(message, wParam, lParam);
        // Constructing it fills the ground and its end shows the result, so nothing has to be
        // drawn in between.
        const CUnitDC ground(*this);
        return 1;
    }
};

} // namespace

bool UsePlugIn(UnitCreateBlock& block, std::string_view name)
{
    const TeModule* module = g_teModules.FindModuleByName(name);
    if (!module)
        return false;
    block.Type = module->info.unitNumber;
    block.Flag2 = static_cast<std::int8_t>(module->info.unitFlag);
    return true;
}

bool UsePlugInOfType(UnitCreateBlock& block)
{
    // The name can be null, and a string_view must not be made from null, hence the test before
    // UsePlugIn.
    const char* name = g_teModules.FindUnitModuleName(block.Type);
    return name && UsePlugIn(block, name);
}

std::unique_ptr<CUnit> MakeBlankUnit(const UnitCreateBlock& block) { return std::make_unique<CBlankUnit>(&block); }

void ConfigureUnit(CUnit& unit, int type)
{
    for (const UsualVariant& usual : usualVariants) {
        if (usual.type == type)
            ConfigureUnit(unit, usual.variant, usual.page);
    }
}

void ConfigureUnit(CUnit& unit, int variant, const char* page)
{
    // A unit of another class is left as it is, so callers need not check first.
    auto* configured = dynamic_cast<VariantUnit*>(&unit);
    if (!configured)
        return;
    configured->SetVariant(variant);
    if (page) {
        // With number 3, "hypage_%d.htm" becomes "hypage_3.htm"; a page without "%d" stays the
        // same for every unit.
        const std::string number = std::to_string(GetWebPageNo(unit.UnitId, unit.HostOption));
        configured->SetUrl(userfiles::WritablePath(g_strHomePath + text::Replace(page, "%d", number)));
    }
}

void ApplyChartWishes(CUnit& kline, int period, int indicatorFunction)
{
    if (period >= 0)
        kline.ProcessMsg(WM_FXT_SETPERIOD, static_cast<WPARAM>(period), 0);
    // A function below the first common one gives a negative difference, which turns into a huge
    // size_t, so the one size check below covers both ends.
    const size_t position = static_cast<size_t>(indicatorFunction - FunctionFirstCommonIndicator);
    if (!g_formulas || position >= g_settings.commonIndicators.size())
        return;
    const int number = g_formulas->GetIndexNo(IndicatorFormula, g_settings.commonIndicators[position]);
    const auto* chart = dynamic_cast<const ChartUnit*>(&kline);
    // An indicator the chart already shows is not set again. A K-line unit that is no ChartUnit
    // can't be asked and always gets the message.
    if (number >= 0 && !(chart && chart->ShowsIndicator(number)))
        kline.ProcessMsg(WM_FXT_SETINDEX, static_cast<WPARAM>(number), 0);
}
