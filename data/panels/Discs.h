#pragma once

// Pies and dials. Angles count in turns, counter-clockwise from the right.

#include "platform/ui/DC.h"

struct Disc
{
    CPoint centre;
    int radius = 0;
};
constexpr double TopOfDisc = 0.25;

void FillSector(CDC& dc, const Disc& disc, double start, double turns, COLORREF color);
void OutlineDisc(CDC& dc, const Disc& disc, COLORREF color);
