#pragma once

// What a window says in its middle while it has nothing to show.

#include "platform/ui/Ui.h"

void DrawNotice(CDC& dc, const CRect& room, std::string_view text); // in as many lines as it needs
