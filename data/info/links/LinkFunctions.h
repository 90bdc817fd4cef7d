#pragma once

// Functions of the program that a link names with one word, such as "ZXG" or "F10".

#include <string_view>

void RunNamedFunction(std::string_view name); // nothing for a name that is none
