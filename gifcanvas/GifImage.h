#pragma once

// A picture out of a file, with all its frames if it is an animated GIF. A file that is none gives an empty picture.

#include "platform/ui/Animation.h"
#include "platform/ui/DC.h"

#include <chrono>

class CGifImage
{
public:
    explicit CGifImage(std::u16string_view fileName);

    CSize GetSize() const { return m_frames.GetSize(); }
    bool IsAnimated() const { return m_frames.IsAnimated(); }
    std::chrono::milliseconds GetFrameDelay() const; // of the frame that shows
    void NextFrame() { m_frames.Next(); }
    void Draw(CDC& dc, const CRect& bounds) const { m_frames.Draw(dc, bounds); }

private:
    CAnimation m_frames;
};
