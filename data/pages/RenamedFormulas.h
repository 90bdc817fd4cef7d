#pragma once

// Formulas that the user renames or gives other parameters, and those in higher rooms who keep their names, or values for them.

#include "data/store/Registered.h"

#include <functional>

struct tag_INDEXINFO;

struct FormulaFollower : Registered<FormulaFollower>
{
    using Function = std::function<void(const tag_INDEXINFO& before, const tag_INDEXINFO& after)>;
    explicit FormulaFollower(Function follow) : onChanged(std::move(follow)) {}

    Function onChanged;
};

void AnnounceFormulaChanged(const tag_INDEXINFO& before, const tag_INDEXINFO& after);
