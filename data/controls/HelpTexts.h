#pragma once

// Short explanations of columns, lists and panes, out of ihelp.dat of the install folder. A mark is only shown where there is
// something to be read.

#include <string_view>

std::string_view FindHelpText(std::string_view key);                 // empty when there is none
bool ShowFunctionHelp(std::string_view key, std::string_view title); // false when there is nothing to show

// Columns by the set that the user chose and the kind of the grid; lists by their category; panes by their type.
bool CanShowColumnHelp(int columnSet, int kind);
void ShowColumnHelp(int columnSet, int kind);
bool CanShowPoolHelp(int category);
void ShowPoolHelp(int category);
bool CanShowIntradayHelp(int pane);
void ShowIntradayHelp(int pane);
