#pragma once

// A picture out of a file, with all its frames if it is an animated GIF. A file that is none gives an empty picture.

#include "platform/ui/Animation.h"

#include <chrono>

class CGifImage
{
public:
    explicit CGifImage(std::u16string_view fileName);

    CSize GetSize() const;
    bool IsAnimated() const { return m_frames.size() > 1; }
    std::chrono::milliseconds GetFrameDelay() const; // of the frame that shows
    void NextFrame();
    void Draw(CDC& dc, const CRect& bounds); // stretched; what is clear stays as it was

private:
    COLORREF m_clear; // stands in the frames where they are clear
    std::vector<AnimationFrame> m_frames;
    size_t m_shown = 0;
};
