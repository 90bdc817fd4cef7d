/*
 * Keeps one shared font, 14 high until another is set.
 */
#include "platform/ui/ReadingFont.h"

static LOGFONT s_readingFont { .lfHeight = 14 };

const LOGFONT& GetReadingFont() { return s_readingFont; }
void SetReadingFont(const LOGFONT& font) { s_readingFont = font; }
