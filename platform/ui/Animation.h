#pragma once

// Pictures that follow one another, out of a GIF.

#include "platform/ui/Gdi.h"

struct AnimationFrame
{
    CBitmap picture;     // the whole, as it stands after this frame
    int hundredths = -1; // of a second that it shows; -1: the file doesn't say
};

// Any other kind of picture is one frame. Where it is clear, the ground shows. Empty: no picture.
std::vector<AnimationFrame> LoadAnimation(std::string_view bytes, COLORREF ground);
