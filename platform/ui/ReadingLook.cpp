/*
 * Keeps one shared font and pair of colours, the dark theme's until others are set.
 */
#include "platform/ui/ReadingLook.h"

#include "platform/ui/Theme.h"

static ReadingLook s_readingLook { .font = { .lfHeight = 14 }, .text = DarkTheme.text, .ground = DarkTheme.window };

const ReadingLook& GetReadingLook() { return s_readingLook; }
void SetReadingLook(const ReadingLook& look) { s_readingLook = look; }
