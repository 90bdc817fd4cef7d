#pragma once

// Formulas that the user renames, and those in higher rooms who keep names of formulas.

#include "data/store/Registered.h"

#include <functional>
#include <string>

struct FormulaNameFollower : Registered<FormulaNameFollower>
{
    using Function = std::function<void(int kind, const std::string& before, const std::string& after)>;
    explicit FormulaNameFollower(Function follow) : onRenamed(std::move(follow)) {}

    Function onRenamed;
};

void AnnounceFormulaRenamed(int kind, const std::string& before, const std::string& after);
