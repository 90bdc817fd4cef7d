#pragma once

#include <string>

namespace text
{

// Like "%.*f", but quick, as lists show thousands of numbers, and with halves rounded up: 0.125 becomes "0.13". What shows as
// zero has no sign.
std::string Fixed(double value, int decimals);
std::string FixedWithSign(double value, int decimals); // "+0.13"; also without one for zero

} // namespace text
