#pragma once

// What the list of combined screening says of a condition: "26-12-25 MA(5,10):MA5大于MA10". Scheme files keep the parameters and the
// names of the lines in this text alone, so it is written and read here and nowhere else.

#include "data/formula/select/CombineSelector.h"

// The sides are the names that the user chose, or the number that he typed.
std::string WriteConditionText(const ConditionRecord& condition, std::string_view left = {}, std::string_view right = {});

void SetTextDate(std::string& text, int date);
void SetTextParameters(ConditionRecord& condition); // writes its values into its text
std::vector<float> ReadTextParameters(std::string_view text);

// Finds the lines that the text names among those of the formula, which the user may have moved since. False where one is missing.
bool FindTextLines(ConditionRecord& condition, std::span<const std::string> lineNames);
