// Formulas and files from anywhere: nothing crashes, hangs or reads beyond the bars.

#include "tests/modules/formulacalc/Engine.h"

#include "modules/formulacalc/Formula.h"
#include "modules/formulacalc/FormulaFile.h"
#include "platform/base/Files.h"

#include <random>

namespace
{

// Strings up to 29 random words together with no blanks between them, so neighbours may also merge
// into new names or numbers. Hardly any result is a formula; what counts is how it is refused.
std::string Scribble(std::mt19937& chance)
{
    // Built once, at the first call, and shared by all later ones.
    static const std::vector<std::string> words = [] {
        std::vector<std::string> all { "(", ")", ",", ";", ":", ":=", "+", "-", "*", "/", "<", ">=", "<>", "[", "]", "{", "}", "'", "//",
            "\n", "0", "1", "3.5", "-1", "1000000", "99999999999999999999", "N", "A", "B", "涨", "\xFF", "运", "COLORRED", "STICK",
            "DRAWTEXT", "DRAWBAND", "AND", "." };
        for (const auto& function : formula::AllFunctions())
            all.push_back(std::string(function.name) + "(");
        for (const auto& series : formula::AllSeries())
            all.push_back(std::string(series.name));
        return all;
    }();
    std::string text;
    for (unsigned count = chance() % 30; count > 0; --count)
        text += words[chance() % words.size()];
    return text;
}

// An expression that compiles, out of all functions, with the wildest arguments.
std::string Expression(std::mt19937& chance, int depth)
{
    static const char* const leaves[] = { "C", "V", "N", "0", "1", "-3", "2.7", "1000000", "BARPOS", "H-L", "SQRT(C-20)", "1/0",
        "BARSREST" };
    // Depth falls by one at each level and 0 gives a leaf, which ends the recursion.
    if (depth == 0 || chance() % 4 == 0)
        return leaves[chance() % std::size(leaves)];
    const auto functions = formula::AllFunctions();
    const formula::Function& function = functions[chance() % functions.size()];
    // Names that can't be a formula's code are signs such as +. AND and OR are made of letters,
    // yet stand between their operands too.
    const bool isSign = !IsFormulaCode(function.name) || function.name == "AND" || function.name == "OR";
    if (isSign)
        return "(" + Expression(chance, depth - 1) + " " + std::string(function.name) + " " + Expression(chance, depth - 1) + ")";
    std::string text = std::string(function.name) + "(";
    // Bit i of numbersAt says that argument i has to be a plain number: with a value of 2, the
    // second one gets 0 to 39 and the others an expression.
    for (int i = 0; i < function.arguments; ++i)
        text += (i ? "," : "") + (function.numbersAt >> i & 1 ? std::to_string(chance() % 40) : Expression(chance, depth - 1));
    return text + ")";
}

TEST(BadFormula, NothingThatIsTypedBreaksTheEngine)
{
    // A fixed seed, so a failure comes back at the next run.
    std::mt19937 chance(7);
    const std::string names[] = { "N" };
    // A long series, a single bar, and one shorter than many of the lengths that the formulas ask
    // for.
    formula::CBarSeries series[3];
    series[0].Set(MakeBars(600));
    series[1].Set(MakeBars(1));
    series[2].Set(MakeBars(30));
    int compiled = 0;
    for (int round = 0; round < 600; ++round) {
        const std::string source = round % 2 ? "A:" + Expression(chance, 4) : Scribble(chance);
        formula::Error error;
        const auto formula = formula::CFormula::Compile(source, names, {}, &error);
        if (!formula) {
            // A refusal must carry a place and a text. The place may lie just behind the last
            // character, where something is lacking.
            ASSERT_TRUE(error.line > 0 && error.column > 0 && error.at <= source.size() && !error.text.empty()) << source;
            continue;
        }
        ++compiled;
        for (const auto& bars : series) {
            const size_t count = static_cast<size_t>(bars.GetCount());
            std::vector<std::vector<float>> lines(formula->outputs.size(), std::vector<float>(count * 6 + 1));
            // Run writes through these bare pointers, so the vectors behind them must live and
            // keep their size until it is done.
            std::vector<float*> places;
            for (auto& line : lines)
                places.push_back(line.data());
            const double parameters[] = { static_cast<double>(chance() % 50) };
            formula->Run(bars, parameters, places);
            for (size_t i = 0; i < count; ++i)
                ASSERT_TRUE(std::isfinite(lines[0][i])) << source; // a value or the mark for none
        }
    }
    // Half of the 600 rounds use built expressions. Without this bound the test would also pass if
    // every formula were refused.
    EXPECT_GT(compiled, 200);
}

TEST(BadFormula, WhatWouldTakeTooLongIsGivenUp)
{
    // Twenty lengths from 500 to 519, all different, so no result can stand in for another.
    // Walking each window over 2000 bars takes some 20 million steps, far beyond the 1000000
    // allowed in the first run; the second has the usual limit.
    std::string source = "A:0";
    for (int i = 0; i < 20; ++i)
        source += "+AVEDEV(C," + std::to_string(500 + i) + ")";
    const auto formula = formula::CFormula::Compile(source, {}, {}, nullptr);
    ASSERT_TRUE(formula);
    formula::CBarSeries bars;
    bars.Set(MakeBars(2000));
    EXPECT_FALSE(formula->Run(bars, {}, {}, 1000000));
    EXPECT_TRUE(formula->Run(bars, {}, {}));
}

TEST(BadFormula, FilesAreReadAsFarAsTheyMakeSense)
{
    const std::string whole = files::Read("install\\formula\\indicators.txt").value_or("");
    // A missing file reads as empty text and fails at the next line rather than passing with
    // nothing tested.
    const auto known = ReadFormulas(whole);
    ASSERT_GT(known.size(), 20u);
    const std::string written = WriteFormulas(known);
    // The texts are compared, not the records: what reading or writing drops would make the second
    // text differ.
    EXPECT_EQ(WriteFormulas(ReadFormulas(written)), written) << "written and read again, nothing is lost";

    std::mt19937 chance(3);
    for (int round = 0; round < 200; ++round) {
        // Cut off anywhere, then up to 40 bytes overwritten. An empty rest is skipped, as the
        // remainder by its size would divide by zero.
        std::string broken = written.substr(0, chance() % written.size());
        for (int i = 0; i < 40 && !broken.empty(); ++i)
            broken[chance() % broken.size()] = static_cast<char>(chance());
        for (const FormulaText& formula : ReadFormulas(broken)) {
            // Whatever is still read must keep the limits that other code relies on when it uses
            // numbers and counts as indexes.
            ASSERT_TRUE(IsFormulaCode(formula.info.code) && formula.info.code.size() <= MaximumCode);
            ASSERT_TRUE(formula.info.number < MaximumFormulas && formula.info.kind < FormulaKinds && formula.info.parameterCount <= 16);
            for (const FormulaParameter& parameter : formula.info.parameters)
                ASSERT_TRUE(parameter.standard >= parameter.minimum && parameter.standard <= parameter.maximum);
        }
    }
}

TEST(BadFormula, ParametersWithoutTheirBoundsTakeSoundOnes)
{
    // Bounds that are missing, blank, no number or too large fall back to 0 to 1000 with a step of
    // 1, while the standard value of 5 stays.
    for (const char* parameter : { "N,5", "N, 5 ,,many", "N,5,0,1e99,?" }) {
        const auto read = ReadFormulas("[A]\nparameter=" + std::string(parameter));
        const FormulaParameter& n = read.at(0).info.parameters[0];
        EXPECT_EQ((std::array { n.standard, n.minimum, n.maximum, n.step }), (std::array { 5.f, 0.f, 1000.f, 1.f })) << parameter;
    }
}

} // namespace
