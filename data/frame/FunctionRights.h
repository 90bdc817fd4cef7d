#pragma once

// Functions that only users of some levels may run, as the information settings list them.

#include <string>
#include <string_view>

void LoadFunctionRights();                                       // section "right" of the information settings
const std::string* FindFunctionRight(std::string_view function); // its levels, with a comma behind each; null: everybody
bool IsNumberInCommaList(std::string_view list, int number);
bool HasFunctionRight(std::string_view function, int level);
bool MayRunFunction(std::string_view function, int level); // tells the user when the answer is no
