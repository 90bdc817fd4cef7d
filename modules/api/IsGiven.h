#pragma once

// Hosts and files give 0 for a price or figure that is not there, and computing may leave a little of it.
constexpr bool IsGiven(double value) { return value > 0.0001; }
