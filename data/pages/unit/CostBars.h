#pragma once

// Of how many bars the costs of the holders are computed. Beside them the K-line chart loads as many before those that it shows.
constexpr int CostBars = 1000;
