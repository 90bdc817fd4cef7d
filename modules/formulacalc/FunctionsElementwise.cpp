/*
 * Computes operators, mathematics and logic in which a bar's result depends on the arguments at
 * that same bar alone. Small function objects do the arithmetic for one bar; One, Two and Three
 * run them over a stretch, from call.First() on, and write into call.out. Nothing is carried over,
 * so stretches don't depend on each other here. Missing values are NaN: plain arithmetic passes
 * them on by itself, while comparisons and choices have to test for them. The table ties names to
 * these loops and to a rule for the first bar with a value.
 */
#include "modules/formulacalc/FunctionTables.h"

#include <algorithm>

namespace formula
{

namespace
{

// The loops are written for each mixture of numbers and series and read nothing but their own variables, so that the
// compiler makes vector code of them.
template <typename Operation>
void One(const Call& call)
{
    double* __restrict const out = call.out;
    // May be null when the argument is a number; the loop then takes call[0].number and doesn't
    // touch a.
    const double* const a = call[0].at;
    for (int i = call.First(); i < call.count; ++i)
        out[i] = Operation()(call[0].isNumber ? call[0].number : a[i]);
}

template <typename Operation>
WIDE_LOOPS void Two(const Call& call)
{
    const int first = call.First();
    const int count = call.count;
    double* __restrict const out = call.out;
    const double* const a = call[0].at;
    const double* const b = call[1].at;
    const double left = call[0].number;
    const double right = call[1].number;
    // The mixture is chosen once, outside the loops, so that no loop has to ask at each bar.
    if (call[0].isNumber && call[1].isNumber) {
        for (int i = first; i < count; ++i)
            out[i] = Operation()(left, right);
    } else if (call[1].isNumber) {
        for (int i = first; i < count; ++i)
            out[i] = Operation()(a[i], right);
    } else if (call[0].isNumber) {
        for (int i = first; i < count; ++i)
            out[i] = Operation()(left, b[i]);
    } else {
        for (int i = first; i < count; ++i)
            out[i] = Operation()(a[i], b[i]);
    }
}

template <typename Operation>
void Three(const Call& call)
{
    // Three arguments make eight mixtures; here Argument's own operator picks number or series at
    // each bar.
    for (int i = call.First(); i < call.count; ++i)
        call.out[i] = Operation()(call[0][i], call[1][i], call[2][i]);
}

// Comparisons with NaN are false and NaN != 0 is true, so without this test a missing side would
// give 0 for <, but 1 for <> and possibly for AND.
double Truth(bool value, double a, double b) { return IsMissing(a) || IsMissing(b) ? Missing : value ? 1.0 : 0.0; }

struct Add
{
    double operator()(double a, double b) const { return a + b; }
};
struct Subtract
{
    double operator()(double a, double b) const { return a - b; }
};
struct Multiply
{
    double operator()(double a, double b) const { return a * b; }
};
// The + 0 clears the sign: -5 * 0 is -0, and -0 + 0 is 0.
double NothingOf(double a) { return a * 0 + 0; } // 0, or missing like the number itself

struct Divide
{
    double operator()(double a, double b) const
    {
        // Both results are ready before the choice, which leaves the loop without a branch. 7 / 0
        // gives 0, missing / 0 stays missing.
        const double quotient = a / b;
        const double nothing = NothingOf(a);
        return b == 0 ? nothing : quotient;
    }
};
struct Less
{
    // 1.15 * 100 < 115 gives 0, although the product is a little smaller as a double.
    double operator()(double a, double b) const { return Truth(a < b && !Near(a, b), a, b); }
};
struct Greater
{
    double operator()(double a, double b) const { return Truth(a > b && !Near(a, b), a, b); }
};
struct LessEqual
{
    double operator()(double a, double b) const { return Truth(a < b || Near(a, b), a, b); }
};
struct GreaterEqual
{
    double operator()(double a, double b) const { return Truth(a > b || Near(a, b), a, b); }
};
struct Equal
{
    // Less, Equal and Greater ask the same Near(a, b), so exactly one of them holds for two finite
    // numbers. The tolerance grows with a: for 100 it is 0.00001.
    double operator()(double a, double b) const { return Truth(Near(a, b), a, b); }
};
struct Unequal
{
    double operator()(double a, double b) const { return Truth(!Near(a, b), a, b); }
};
struct And
{
    // Any number except 0 counts as true, negative ones too. 0 AND missing is missing, not 0.
    double operator()(double a, double b) const { return Truth(a != 0 && b != 0, a, b); }
};
struct Or
{
    double operator()(double a, double b) const { return Truth(a != 0 || b != 0, a, b); }
};

struct Maximum
{
    // With a missing side both comparisons fail and the result is missing; std::max would hand
    // back one of its arguments instead.
    double operator()(double a, double b) const { return a > b ? a : a <= b ? b : Missing; }
};
struct Minimum
{
    double operator()(double a, double b) const { return a < b ? a : a >= b ? b : Missing; }
};

struct Remainder
{
    double operator()(double a, double b) const
    {
        const double remainder = b == 0 ? NothingOf(a) : std::fmod(a, b);
        // fmod(0.3, 0.1) comes out just below 0.1, because 0.3 isn't exact. A remainder that close
        // to the divisor means that the division came out even, so it becomes 0.
        return std::fabs(b) - std::fabs(remainder) < RoundingError && b != 0 ? 0 : remainder;
    }
};
struct Power
{
    double operator()(double a, double b) const
    {
        const double value = std::pow(a, b);
        // POW(0,-1) is infinite and POW(-8,0.5) is not a number; both become missing. b is tested
        // as well, since pow(1, y) is 1 even for a missing y.
        return std::isfinite(value) && !IsMissing(a) && !IsMissing(b) ? value : Missing; // pow(x, 0) is 1 for any x
    }
};

struct Negate
{
    double operator()(double a) const { return -a; }
};
struct Not
{
    double operator()(double a) const { return IsMissing(a) ? a : a == 0 ? 1.0 : 0.0; }
};
struct Absolute
{
    double operator()(double a) const { return std::fabs(a); }
};
struct Sign
{
    // For a missing value both comparisons are false and the difference would be 0, hence the test
    // before it.
    double operator()(double a) const { return IsMissing(a) ? a : (a > 0) - (a < 0); }
};
struct Root
{
    double operator()(double a) const { return a < 0 ? Missing : std::sqrt(a); }
};
struct Exponent
{
    double operator()(double a) const
    {
        // EXP(710) is too large for a double and would be infinite, so it becomes missing.
        const double value = std::exp(a);
        return std::isfinite(value) ? value : Missing;
    }
};
struct Logarithm
{
    // The test also fails for a missing value, which stays missing that way.
    double operator()(double a) const { return a > 0 ? std::log(a) : Missing; }
};
struct Logarithm10
{
    double operator()(double a) const { return a > 0 ? std::log10(a) : Missing; }
};
struct Truncate
{
    // The nudge goes away from 0 on both sides: 114.99999999999999 becomes 115, and its negative
    // -115.
    double operator()(double a) const { return std::trunc(a + std::copysign(RoundingError, a)); }
};
struct Ceiling
{
    // Nudged downwards, against the rounding direction: 3.00000001 gives 3 and not 4. Floor does
    // the reverse.
    double operator()(double a) const { return std::ceil(a - RoundingError); }
};
struct Floor
{
    double operator()(double a) const { return std::floor(a + RoundingError); }
};
struct Round
{
    // 1.005 * 100 comes out just below 100.5 and still rounds to 101. Halves go away from 0, so
    // -2.5 gives -3.
    double operator()(double a) const { return std::round(a + std::copysign(RoundingError, a)); }
};
struct Sine
{
    double operator()(double a) const { return std::sin(a); }
};
struct Cosine
{
    double operator()(double a) const { return std::cos(a); }
};
struct Arctangent
{
    double operator()(double a) const { return std::atan(a); }
};

struct Choose
{
    double operator()(double condition, double yes, double no) const
    {
        // The chosen side is passed on as it is, even if it is missing where the other has a
        // value. That is why IF is marked as makesMissing in the table.
        return IsMissing(condition) ? condition : condition != 0 ? yes : no;
    }
};
struct Between
{
    double operator()(double value, double a, double b) const
    {
        // The bounds may come in either order: BETWEEN(5,10,1) gives 1. Both ends belong to the
        // range.
        const bool isBetween = (value >= std::min(a, b) && value <= std::max(a, b)) || Near(value, a) || Near(value, b);
        return IsMissing(value) || IsMissing(a) || IsMissing(b) ? Missing : isBetween ? 1.0 : 0.0;
    }
};

// A choice has a value where the chosen side has one.
int BeginOfChoice(std::span<const Argument> arguments)
{
    // With a condition from bar 3 and sides from bars 10 and 20 the result begins at 10; up to bar
    // 19 it is missing wherever the later side is chosen.
    return std::max(arguments[0].begin, std::min(arguments[1].begin, arguments[2].begin));
}

constexpr Function Unary(
    std::string_view name, void (*run)(const Call&), std::string_view group, std::string_view usage, bool makesMissing = false)
{
    // The fields go by position: no earlier bars read, no future used, and a number as the result
    // when the argument is a number.
    return { name, 1, run, BeginOfAll, 0, false, makesMissing, true, group, usage };
}
constexpr Function Binary(
    std::string_view name, void (*run)(const Call&), std::string_view group, std::string_view usage, bool makesMissing = false)
{
    return { name, 2, run, BeginOfAll, 0, false, makesMissing, true, group, usage };
}

constexpr std::string_view operators = "运算符";
constexpr std::string_view mathematics = "数学函数";
constexpr std::string_view logic = "逻辑函数";

// Those that pass true can lack a value at a bar where their arguments have one, as SQRT does for
// -1.
constexpr Function functions[] = {
    Binary("+", Two<Add>, operators, "加"),
    Binary("-", Two<Subtract>, operators, "减"),
    Binary("*", Two<Multiply>, operators, "乘"),
    Binary("/", Two<Divide>, operators, "除，除数为0时得0"),
    Binary("<", Two<Less>, operators, "小于"),
    Binary(">", Two<Greater>, operators, "大于"),
    Binary("<=", Two<LessEqual>, operators, "小于或等于"),
    Binary(">=", Two<GreaterEqual>, operators, "大于或等于"),
    Binary("=", Two<Equal>, operators, "等于"),
    Binary("<>", Two<Unequal>, operators, "不等于"),
    Binary("AND", Two<And>, operators, "两个条件都成立"),
    Binary("OR", Two<Or>, operators, "至少一个条件成立"),
    Unary("NEGATE", One<Negate>, operators, "NEGATE(X)：X的相反数"),

    Binary("MAX", Two<Maximum>, mathematics, "MAX(A,B)：两者中较大的"),
    Binary("MIN", Two<Minimum>, mathematics, "MIN(A,B)：两者中较小的"),
    Binary("MOD", Two<Remainder>, mathematics, "MOD(A,B)：A除以B的余数"),
    Binary("POW", Two<Power>, mathematics, "POW(A,B)：A的B次幂", true),
    Unary("ABS", One<Absolute>, mathematics, "ABS(X)：绝对值"),
    Unary("SGN", One<Sign>, mathematics, "SGN(X)：正数得1，负数得-1，零得0"),
    Unary("SQRT", One<Root>, mathematics, "SQRT(X)：平方根", true),
    Unary("EXP", One<Exponent>, mathematics, "EXP(X)：e的X次幂", true),
    Unary("LN", One<Logarithm>, mathematics, "LN(X)：自然对数", true),
    Unary("LOG", One<Logarithm10>, mathematics, "LOG(X)：以10为底的对数", true),
    Unary("INTPART", One<Truncate>, mathematics, "INTPART(X)：整数部分"),
    Unary("CEILING", One<Ceiling>, mathematics, "CEILING(X)：向上取整"),
    Unary("FLOOR", One<Floor>, mathematics, "FLOOR(X)：向下取整"),
    Unary("ROUND", One<Round>, mathematics, "ROUND(X)：四舍五入"),
    Unary("SIN", One<Sine>, mathematics, "SIN(X)：正弦，X为弧度"),
    Unary("COS", One<Cosine>, mathematics, "COS(X)：余弦，X为弧度"),
    Unary("ATAN", One<Arctangent>, mathematics, "ATAN(X)：反正切"),

    Unary("NOT", One<Not>, logic, "NOT(X)：X为0时得1，否则得0"),
    { "IF", 3, Three<Choose>, BeginOfChoice, 0, false, true, true, logic, "IF(X,A,B)：X成立时得A，否则得B" },
    { "BETWEEN", 3, Three<Between>, BeginOfAll, 0, false, false, true, logic, "BETWEEN(X,A,B)：X在A与B之间时得1，否则得0" },
};

} // namespace

std::span<const Function> ElementwiseFunctions() { return functions; }

// The latest of the beginnings, or 0 without arguments. INT_MAX, which a window rule gives when
// there is never a value, comes through unchanged.
int BeginOfAll(std::span<const Argument> arguments)
{
    int begin = 0;
    for (const Argument& argument : arguments)
        begin = std::max(begin, argument.begin);
    return begin;
}

} // namespace formula
