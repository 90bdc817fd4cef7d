#pragma once

// Walks through the program as a user would and leaves a picture of every stop.

#include <string_view>

class CMainFrame;

void StartTour(CMainFrame& frame, std::string_view folder); // ends the program afterwards
