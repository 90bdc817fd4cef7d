#pragma once

// Formulas as text: what is shipped, what the user writes and what is passed on.
//
//     [MACD]
//     number=2
//     name=指数平滑异同平均线
//     group=趋向指标
//     parameter=SHORT,12,2,200,1
//     formula=
//         DIF:EMA(CLOSE,SHORT)-EMA(CLOSE,LONG);
//
// What takes several lines is set in by four blanks, so that no text can break the file. With "statistics=1" charts and
// grids fetch the statistics of the day for the formula.

#include "modules/formulacalc/IndexInfo.h"

#include <string_view>
#include <vector>

struct FormulaText
{
    tag_INDEXINFO info; // without lines, which come from the text
    std::string groupName;
    std::string text;
};

// Marked UTF-8 or GBK. What is missing or out of bounds takes a sound value, -1 for the number; a formula without a name that fits is
// left out, and counted.
std::vector<FormulaText> ReadFormulas(std::string_view bytes, int* misnamed = nullptr);
std::string WriteFormulas(const std::vector<FormulaText>& formulas); // GBK
std::string NumberText(float value);                                 // what reads back as the same value: 1234567, 0.1

constexpr int MaximumFormulas = 1000; // of a kind
constexpr size_t MaximumFormulaText = 60 * 1024;
constexpr size_t MaximumFormulaFile = 8 * 1024 * 1024;
constexpr size_t MaximumCode = 13;
constexpr size_t MaximumName = 49;
constexpr size_t MaximumParameterName = 15;

// Whether a formula or a parameter may be called this: letters, digits, Chinese, "-" and "_".
bool IsFormulaCode(std::string_view code);
