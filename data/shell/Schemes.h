#pragma once

// The colour schemes: the built-in dark and light ones and the user's own, and which of them the pages show.

#include "data/controls/ColorScheme.h"

#include <string_view>
#include <vector>

class CView;

extern std::vector<ColorScheme> g_schemes; // the built-in ones first

// scheme.dat of the user folder. A file of another length, or with wild counts, is kept aside and the built-in schemes hold.
void LoadSchemes();
bool SaveSchemes();

void ApplyColorScheme(int scheme, bool onlyActiveView = false);
void DimPrices(); // while no quotes come: what no longer moves must not look live
void RefreshViewColors(CView* view);

// Pages of dynamic blocks have a scheme of their own where the user wants it.
bool IsCom2DotCode(std::string_view viewName, std::string_view code);
int OnViewActivated(std::string_view viewName, std::string_view shortName, std::string_view code);
extern std::string g_activeViewKind; // at most 10 characters
