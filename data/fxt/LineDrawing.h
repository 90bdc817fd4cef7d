#pragma once

// One line of an indicator on its way to the screen.

#include "data/fxt/FxtUnit.h"

struct CFxtUnit::LineDrawing
{
    CDC* dc;
    int pane;
    int slot;
    int line;
    const FxtSeries& series;
    ValueMap y;
    COLORREF color;
    int width;
    int barCount;
    int firstBar;

    // Of the bars that are shown.
    const float* Block(int number) const { return series.GetBlock(line, number, barCount) + firstBar; }
    float Last(int block) const { return series.GetBlock(line, block, barCount)[barCount - 1]; }
    float First(int block) const { return series.GetBlock(line, block, barCount)[0]; }
};

inline bool IsSignal(float value) { return !IsNoValue(value) && std::abs(value - 1) < 0.0001f; }
