#pragma once

// How the costs of the holders are worked out, as the user keeps it in cbset.dat.

#include <vector>

struct ChipSettings
{
    static constexpr float leastDecay = 0.1f, mostDecay = 10;
    static constexpr int fewestDays = 5, mostDays = 500;
    static constexpr size_t mostWindows = 6;

    float decay = 1;                                    // so many times its turnover a bar takes from the older holders
    bool isTriangular = true;                           // most of a bar's volume lies in its middle; else it is spread evenly
    std::vector<int> before { 5, 10, 20, 30, 60, 100 }; // what was bought so many bars ago or earlier
    std::vector<int> within { 5, 10, 20, 30, 60, 100 };

    static ChipSettings Load();
    void Save() const;
};
