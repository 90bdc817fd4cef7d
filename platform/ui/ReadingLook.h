#pragma once

#include "platform/ui/Gdi.h"

// The font and the colours that the user has chosen for texts to read. Modules show theirs in them, too; SetTheme tells them of others.
struct ReadingLook
{
    LOGFONT font;
    COLORREF text;
    COLORREF ground;
};

const ReadingLook& GetReadingLook();
void SetReadingLook(const ReadingLook& look);
