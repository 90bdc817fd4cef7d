#pragma once

// The finished picture of a chart, which its cursor is drawn over and erased from.

#include "platform/ui/DC.h"

class CUnitPicture : public CDC
{
public:
    ~CUnitPicture() override;

    // True when the size has changed. What the picture holds is then of no use, and all of it has to be painted.
    bool Fit(CWnd* page, CSize size);
    CSize GetSize() const { return m_size; }

private:
    CBitmap m_bitmap;
    CSize m_size;
    CSize m_room; // of the bitmap, which may be larger
};
