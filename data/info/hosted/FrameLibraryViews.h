#pragma once

// The commands that open the four pages of the frame library's financial windows.

constexpr int CommandFundScreening = 34271;
constexpr int CommandSectorComparison = 34272;
constexpr int CommandSectorStatements = 34273;
constexpr int CommandShareStatements = 34274;
