#pragma once

// The rows below a grid's titles that say something of the whole list.

enum StatisticsRow { AverageRow, SumRow, HighestRow, LowestRow, DeviationRow, StatisticsRows };

struct ColumnStatistics
{
    void Add(double number, double weight);
    void AddDeviation(double number); // once the average is known
    double Get(StatisticsRow row) const;

    int count = 0;
    double weighted = 0, totalWeight = 0, sum = 0, highest = 0, lowest = 0;
    double average = 0;
    int deviations = 0;
    double squares = 0;
};
