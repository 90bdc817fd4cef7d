#pragma once

#include "platform/ui/Gdi.h"

// The font that the user has chosen for texts to read. Modules show theirs in it, too; SetTheme tells them of another one.
const LOGFONT& GetReadingFont();
void SetReadingFont(const LOGFONT& font);
