#pragma once

// What becomes of the formulas of a file.

#include <functional>
#include <string>

enum class FormulaDouble { Replace, KeepBoth, LeaveOut };

// Answers for a formula of the user's own that differs from one of its name in the file.
using FormulaDoubleRule = std::function<FormulaDouble(const std::string& code)>;

struct FormulaImport
{
    int added = 0;
    int renamed = 0; // of those added: their names belonged to others
    int replaced = 0;
    int faulty = 0; // of those added and replaced: they don't compile
    int known = 0;  // the same are there already
    int leftOut = 0;
    int refused = 0;  // no number is free
    int misnamed = 0; // no formula may be called like that
    int kind = -1;    // of one of them, wherever it stands now
    int number = -1;
    bool isWritten = true; // false: the disk refuses

    bool HasChanged() const { return added + replaced > 0; }
    bool IsEmpty() const { return added + replaced + known + leftOut + refused + misnamed == 0; }
};
