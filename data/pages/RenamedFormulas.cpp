// Charts, templates and lists of indicators name them: what the user renames is found there under its new name.

#include "data/pages/RenamedFormulas.h"

#include "data/pages/ChartStates.h"
#include "data/pages/IndicatorTemplates.h"
#include "data/store/LifeStep.h"
#include "data/store/settings/SettingsFiles.h"
#include "data/store/settings/UserSettings.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/base/Text.h"

#include <algorithm>

std::string NameInPane(int pane, const tag_INDEXINFO& before, const tag_INDEXINFO& after)
{
    const bool leavesPrices = before.flags & OverPriceBars && !(after.flags & OverPriceBars);
    return pane == 0 && leavesPrices ? "MA" : after.code;
}

void FollowFormula(std::span<std::string> paneNames, const tag_INDEXINFO& before, const tag_INDEXINFO& after)
{
    for (size_t pane = 0; pane < paneNames.size() && after.kind == IndicatorFormula; ++pane) {
        if (paneNames[pane] == before.code)
            paneNames[pane] = NameInPane(static_cast<int>(pane), before, after);
    }
}

void FollowFormula(IndicatorGroup& choices, const tag_INDEXINFO& before, const tag_INDEXINFO& after)
{
    FollowFormula(choices.paneNames, before, after);
    if (after.kind == SystemFormula && choices.tradeSystem == before.code)
        choices.tradeSystem = after.code;
    if (after.kind == ColorBarFormula && choices.colorKlines == before.code)
        choices.colorKlines = after.code;
    if (after.kind != IndicatorFormula)
        return;
    for (std::string& more : choices.extra) { // "|KDJ|RSI"
        more = text::Replace(more + "|", "|" + before.code + "|", "|" + after.code + "|");
        more.pop_back();
    }
}

static void FollowInTemplates(const tag_INDEXINFO& before, const tag_INDEXINFO& after)
{
    bool isOne = false;
    for (TemplateRecord& record : g_templates) {
        for (int pane = 0; pane < std::ssize(record.indicators); ++pane) {
            const std::string name = NameInPane(pane, before, after);
            if (text::Field(record.indicators[pane]) != before.code || name == before.code)
                continue;
            text::SetField(record.indicators[pane], name);
            isOne = true;
        }
    }
    if (isOne)
        SavePriPack();
}

void AnnounceFormulaChanged(const tag_INDEXINFO& before, const tag_INDEXINFO& after)
{
    for (const FormulaFollower* follower : FormulaFollower::All())
        follower->onChanged(before, after);
    for (IndicatorGroup& group : g_charts.indicators)
        FollowFormula(group, before, after);
    if (after.kind != IndicatorFormula)
        return;
    for (std::string* name : { &g_charts.mainIndicator, &g_charts.paneIndicator }) {
        if (*name == before.code)
            *name = after.code;
    }
    std::ranges::replace(g_settings.commonIndicators, before.code, after.code);
    std::ranges::replace(g_settings.sortIndicators, before.code, after.code);
    FollowInTemplates(before, after);
}

static const LifeStep followsNames(LifeStep::AfterLogin, 0, [] {
    if (!g_formulas)
        return;
    g_formulas->onChanged = [](const tag_INDEXINFO& before, const tag_INDEXINFO& after) {
        AnnounceFormulaChanged(before, after);
        WriteSettingsFiles(); // the formula has its new name on the disk already
    };
});
