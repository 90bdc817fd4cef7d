#pragma once

// The lines across a chart of prices, alike above and below its middle.
struct PriceLines
{
    int count;    // on either side
    double reach; // from the middle to the outermost
};

// The bands of a cheap share are few steps of price high. There the chart reaches further by some of them, so that each line stands at
// a price that there can be.
PriceLines FitPriceLines(double reach, double step, int most);
