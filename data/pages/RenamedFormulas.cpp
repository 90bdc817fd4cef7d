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

static void FollowName(int kind, const std::string& before, const std::string& after)
{
    const auto follow = [&](std::string& name) {
        if (name == before)
            name = after;
    };
    for (IndicatorGroup& group : g_charts.indicators) {
        if (kind == SystemFormula)
            follow(group.tradeSystem);
        if (kind == ColorBarFormula)
            follow(group.colorKlines);
        if (kind != IndicatorFormula)
            continue;
        std::ranges::for_each(group.paneNames, follow);
        for (std::string& more : group.extra) { // "|KDJ|RSI"
            more = text::Replace(more + "|", "|" + before + "|", "|" + after + "|");
            more.pop_back();
        }
    }
    if (kind != IndicatorFormula)
        return;
    follow(g_charts.mainIndicator);
    follow(g_charts.paneIndicator);
    std::ranges::for_each(g_settings.commonIndicators, follow);
    std::ranges::for_each(g_settings.sortIndicators, follow);
    for (TemplateRecord& record : g_templates) {
        for (char(&name)[32] : record.indicators) {
            if (text::Field(name) == before)
                text::SetField(name, after);
        }
    }
    SavePriPack();
}

void AnnounceFormulaChanged(const tag_INDEXINFO& before, const tag_INDEXINFO& after)
{
    for (const FormulaFollower* follower : FormulaFollower::All())
        follower->onChanged(before, after);
    if (before.code != after.code)
        FollowName(after.kind, before.code, after.code);
}

static const LifeStep followsNames(LifeStep::AfterLogin, 0, [] {
    if (!g_formulas)
        return;
    g_formulas->onChanged = [](const tag_INDEXINFO& before, const tag_INDEXINFO& after) {
        AnnounceFormulaChanged(before, after);
        WriteSettingsFiles(); // the formula has its new name on the disk already
    };
});
