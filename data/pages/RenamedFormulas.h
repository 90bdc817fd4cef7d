#pragma once

// Formulas that the user renames, gives other parameters or takes from the prices, and those in higher rooms who keep their names, or
// values for them.

#include "data/store/Registered.h"

#include <functional>
#include <span>
#include <string>

struct IndicatorGroup;
struct tag_INDEXINFO;

struct FormulaFollower : Registered<FormulaFollower>
{
    using Function = std::function<void(const tag_INDEXINFO& before, const tag_INDEXINFO& after)>;
    explicit FormulaFollower(Function follow) : onChanged(std::move(follow)) {}

    Function onChanged;
};

void AnnounceFormulaChanged(const tag_INDEXINFO& before, const tag_INDEXINFO& after);

// What a pane shows in place of the indicator: the standard one, where it doesn't belong over the prices of pane 0 any more.
std::string NameInPane(int pane, const tag_INDEXINFO& before, const tag_INDEXINFO& after);
void FollowFormula(std::span<std::string> paneNames, const tag_INDEXINFO& before, const tag_INDEXINFO& after);
void FollowFormula(IndicatorGroup& choices, const tag_INDEXINFO& before, const tag_INDEXINFO& after);
