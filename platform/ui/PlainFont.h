#pragma once

#include "platform/ui/Gdi.h"

class CWnd;

// The font dialog for settings that keep a face, a height and a weight alone: it offers no slant and no line under the text.
// False when the user cancels.
constexpr int AnyFontHeight = 1000;
bool ChoosePlainFont(LOGFONT& font, CWnd* parent, int highest = AnyFontHeight);
