#pragma once

// A picture that follows the mouse above all windows, as long as the object lives. The mouse passes through it.

#include "platform/base/Geometry.h"

#include <memory>

class CImageList;

class CDragImage
{
public:
    CDragImage(const CImageList& images, int index, CPoint hotSpot); // the spot of the picture that lies below the mouse
    ~CDragImage();

    void DragMove(CPoint screen); // shows it there

private:
    class Widget;
    std::unique_ptr<Widget> m_widget;
    CPoint m_hotSpot;
};
