#pragma once

// Starts the formula engine, and names the user's common indicators as it does.

#include <string>
#include <string_view>

int InitFormulaEngine(); // 1: ready, also when it was before; 0: without formulas, and the user has been told

// "BRAR情绪指标": an entry of the keyboard wizard. "未知指标" when the engine doesn't know the name.
std::string GetIndicatorShortcut(std::string_view code);
