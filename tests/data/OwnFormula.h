#pragma once

// A formula of the user's own, as a file brings it. The test has the engine running.

#include "data/store/settings/GlobalState.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/base/Files.h"

inline int ImportFormula(std::string_view text) // its number, or -1
{
    const std::string file = g_strUserPath + "own.txt";
    int kind = -1, number = -1;
    files::Replace(file, text);
    g_formulas->AutoImportExport(0, file, kind, number);
    return number;
}

inline void RewriteFormula(std::string_view text) // of the same name
{
    const std::string file = g_strUserPath + "own.txt";
    files::Replace(file, text);
    g_formulas->ImportFormulas(file, [](const std::string&) { return FormulaDouble::Replace; });
}
