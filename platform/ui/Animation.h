#pragma once

// A picture out of a file's bytes, with all its frames if it is an animated GIF. Each frame is drawn when its turn comes, so the longest
// animation takes no more memory than one picture.

#include "platform/base/Geometry.h"

#include <memory>
#include <string>

class CDC;

class CAnimation
{
public:
    explicit CAnimation(std::string bytes = {});
    ~CAnimation();
    CAnimation(CAnimation&&) noexcept;
    CAnimation& operator=(CAnimation&&) noexcept;

    CSize GetSize() const; // empty: no picture
    bool IsAnimated() const;
    int GetHundredths() const;                    // of a second that the frame in sight stays; -1: the file doesn't say
    void Next();                                  // behind the last frame the first one comes again
    void Draw(CDC& dc, const CRect& place) const; // stretched; what is clear stays as it was

private:
    struct Frames;
    std::unique_ptr<Frames> m_frames;
};
