#pragma once

// A walk through the pages as a user would take it, in both colour schemes, with a picture of each.

#include "platform/base/Geometry.h"

#include <string>
#include <string_view>
#include <vector>

class CMainFrame;
class CTour;
struct TourStop;

// The answer: the stops where the program showed something else than it should.
std::vector<std::string> WalkThroughPages(CMainFrame& frame, CTour& tour, const std::vector<const TourStop*>& route);

// Once the program runs; it ends afterwards, with a failure when a stop was missed.
void StartTour(CMainFrame& frame, std::string_view folder, CSize size, int& exitCode);
