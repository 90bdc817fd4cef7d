#pragma once

// Walks through the program as a user would and leaves a picture of every stop.

#include "platform/base/Geometry.h"

#include <string_view>

class CMainFrame;

void StartTour(CMainFrame& frame, std::string_view folder, CSize size); // ends the program afterwards
