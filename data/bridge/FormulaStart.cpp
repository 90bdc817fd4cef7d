/*
 * Creates the formula engine once, gives it the functions through which it asks for data, commands
 * and lot sizes, and turns an indicator's code into a short label. The shared state is g_formulas,
 * which both functions test first, so labels can be asked for before the engine exists.
 */
#include "data/bridge/FormulaStart.h"

#include "data/bridge/ModuleCallbacks.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/SettingsFile.h"
#include "data/store/ShellServices.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/base/Text.h"

// Without an engine there are no parameters to save, and that counts as success.
static const SettingsFile parameterFile([] {}, [] { return !g_formulas || g_formulas->SaveParameters(); });

int InitFormulaEngine()
{
    if (g_formulas)
        return 1;
    g_formulas = std::make_unique<CalcInterface>();
    if (!g_formulas->Init(g_strHomePath, g_strUserPath, g_strHomePath + "QzvW.Ini")) {
        ShowMessageBox(0, "公式系统初始化错误", MB_OK | MB_ICONERROR);
        return 0;
    }
    g_formulas->RegisterCallBackFunc(OnModuleDataRequest, OnModuleCommand, OnModuleQuery);
    g_formulas->getUnitsPerLot = [](std::string_view code, int market) {
        return GetBarUnitsPerLot(g_stockTable->FindCodeRecord(code, market));
    };
    g_formulas->getSharesPerUnit = [](std::string_view code, int market) {
        return GetSharesPerBarUnit(g_stockTable->FindCodeRecord(code, market));
    };
    return 1;
}

std::string GetIndicatorShortcut(std::string_view code)
{
    if (!g_formulas)
        return std::string(code);
    const tag_INDEXINFO* info = g_formulas->GetIndexInfo(IndicatorFormula, code);
    // Code and name run together, held to 39 so that the label stays short.
    return info ? std::string(text::Cut(info->code + info->name, 39)) : "未知指标";
}
