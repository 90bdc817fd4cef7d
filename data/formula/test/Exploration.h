#pragma once

// How the search for the best indicator scores a trade system. It deals without costs, at the closes of the signals weighted by
// their bars' amounts. The last trade, which no later purchase has ended, counts half, except for the target TrimmedReturn.

#include "data/formula/test/Evaluation.h"

#include <optional>

struct ExploredScore
{
    double score = 0;
    int wins = 0;
    int losses = 0;
};

std::optional<ExploredScore> ScoreSystem(const SignalBars& run, int target); // nothing without a purchase
