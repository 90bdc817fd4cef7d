#pragma once

// What lies over the finished picture of a chart: cursor, band, pick line, the line that is being drawn or dragged. It is drawn
// on the page and taken away by copying back what it covered, so neither a move nor a tick leaves a trace or wipes anything.
//
// A chart draws all of it from its state in one function, PaintLayer, after the picture and after every change of that state:
//
//     m_layer.Erase(&page);
//     PaintLayer(&page);

#include "data/pages/unit/UnitPicture.h"

#include <vector>

class CChartLayer
{
public:
    explicit CChartLayer(const CUnitPicture& picture) : m_picture(picture) {}

    void ShowPicture(CDC* page); // all of it, with nothing over it
    void Erase(CDC* page);
    bool IsEmpty() const { return m_covered.empty(); }

    // The caller draws there itself.
    void Cover(const CRect& rect);
    void CoverLine(CPoint from, CPoint to, int reach); // and so many pixels around it

    void Fill(CDC* page, const CRect& rect, COLORREF color);
    void DrawBand(CDC* page, const CRect& rect); // what a drag has spanned

private:
    const CUnitPicture& m_picture;
    std::vector<CRect> m_covered;
};
