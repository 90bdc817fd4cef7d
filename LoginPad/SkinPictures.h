#pragma once

// What the dialogs add to their pictures.

#include "platform/ui/DC.h"

void DrawProductTitle(CDC& dc, std::string_view title); // into the head of the login
