#pragma once

#include <string>

namespace text
{

// Like "%.*f", but quick: lists show thousands of numbers. What shows as zero has no sign.
std::string Fixed(double value, int decimals);

} // namespace text
