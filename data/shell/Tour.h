#pragma once

// A walk through the pages as a user would take it, in both colour schemes, with a picture of each.

#include "platform/base/Geometry.h"

#include <string>
#include <string_view>
#include <vector>

class CMainFrame;

// The stops where the program showed something else than it should. Replies come in during the pause before each picture.
std::vector<std::string> WalkThroughPages(
    CMainFrame& frame, std::string_view folder, unsigned pauseMilliseconds, std::string_view only = {}); // the stops whose names begin so

void StartTour(CMainFrame& frame, std::string_view folder, CSize size); // once the program runs; it ends afterwards
