#pragma once

// The functions of the formula language. Each works on a stretch of bars and goes on where the stretch before it ended, so
// that everything a formula needs at a time stays in the processor's cache. A missing value is not a number.

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <span>
#include <string_view>
#include <vector>

// For the loops that most formulas spend their time in: built a second time for processors that take four numbers at once.
// The results are the same. The thread sanitizer starts too late for code that is chosen while the program loads.
#if defined(__x86_64__) && !defined(__SANITIZE_THREAD__) && !defined(__clang__)
#define WIDE_LOOPS [[gnu::target_clones("avx2", "default")]]
#else
#define WIDE_LOOPS
#endif

namespace formula
{

constexpr double Missing = std::numeric_limits<double>::quiet_NaN();
inline bool IsMissing(double value) { return value != value; }

// 1.15 * 100 comes out a little below 115. It equals 115, and counts as 115 where whole numbers are asked for.
constexpr double RoundingError = 1e-7;
inline bool Near(double a, double b)
{
    constexpr double largest = 1e6; // beyond it the error grows no more: 20261224 and 20261225 are two days
    return std::fabs(a - b) <= RoundingError * std::min(std::max(1.0, std::fabs(a)), largest);
}

// An argument: one number for all bars, or a value for each.
struct Argument
{
    const double* at = nullptr; // of the stretch's first bar; earlier bars lie before it for functions that look back
    double number = 0;
    bool isNumber = true;
    bool mayMiss = false; // also after its first value
    int begin = 0;        // the first bar that has one

    double operator[](int bar) const { return isNumber ? number : at[bar]; }
};

struct Call
{
    int from = 0; // the stretch's first bar
    int count = 0;
    int bars = 0;  // of the whole series
    int begin = 0; // the first bar with a value; those before are missing already
    std::span<const Argument> arguments;
    double* out = nullptr;              // from - 1 is the value of the bar before, where the function asked for it
    double* carried = nullptr;          // what the function keeps from one stretch to the next; zeros at the start
    std::int64_t* visitsLeft = nullptr; // of single values in windows that can't be moved along; below 0 nothing more is computed

    int First() const { return std::max(begin - from, 0); } // within the stretch
    const Argument& operator[](int argument) const { return arguments[argument]; }
};

constexpr int CarriedValues = 8;

// The first bar that has a value, from those of the arguments.
using BeginRule = int (*)(std::span<const Argument> arguments);

struct Function
{
    std::string_view name;
    int arguments = 0;
    void (*run)(const Call& call) = nullptr;
    BeginRule begin = nullptr;
    unsigned looksBackAt = 0; // bits of the arguments whose earlier bars are read
    bool usesFuture = false;
    bool makesMissing = false;  // values may be missing again after the first
    bool isElementwise = false; // of numbers it gives a number
    std::string_view group;
    std::string_view usage;
    unsigned numbersAt = 0; // bits of the arguments that must be the same for all bars
    unsigned gapsAt = 0;    // bits of those that may leave a bar without a value when they change from bar to bar
};

// By name, without regard to case; null when there is none.
const Function* FindFunction(std::string_view name);
std::span<const Function> AllFunctions();

// Windows are whole numbers; 0 stands for all bars so far.
int Window(double value);

} // namespace formula
