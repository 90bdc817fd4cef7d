/*
 * Computes a compiled formula over the bars and writes its lines for the charts. Run lets Prepare
 * settle the numbers and hand out memory, then goes through the bars in stretches, oldest first:
 * RunStretch computes each node for the stretch, and WriteOutputs copies the results before the
 * next stretch overwrites them. All three share one Workspace, whose arrays are indexed like
 * m_nodes.
 */
#include "modules/formulacalc/Formula.h"

#include "modules/formulacalc/DrawingCommands.h"

#include <algorithm>

namespace formula
{

// Reused from call to call: a screening computes hundreds of thousands of formulas.
struct CFormula::Workspace
{
    // Not cleared between calls, so a function has to write each bar from its begin on.
    std::vector<double> memory;
    std::vector<Argument> values;      // by node, as the functions see them
    std::vector<const double*> series; // by node; null for what is no series
    std::vector<double*> places;       // where a function's values lie; null for numbers and series
    // What a function hands itself from one stretch to the next; this is why stretches must run in
    // order.
    std::vector<std::array<double, CarriedValues>> carried;
    std::int64_t visitsLeft = 0;
};

namespace
{

constexpr int usualStretch = 256;

// What is missing or too large for the charts is without a value. By its bits, which the compiler can do for several at once.
float ToFloat(double value)
{
    constexpr std::uint32_t exponent = 0x7F800000;
    const std::uint32_t bits = std::bit_cast<std::uint32_t>(static_cast<float>(value));
    // An exponent of all ones is infinity or NaN: 1e39 does not fit a float and ends here. NoValue
    // itself is a finite number, so look for it with IsNoValue, not isnan.
    return std::bit_cast<float>((bits & exponent) == exponent ? NoValueBits : bits);
}

WIDE_LOOPS void ToFloats(const double* __restrict from, int count, float* __restrict to)
{
    for (int k = 0; k < count; ++k)
        to[k] = ToFloat(from[k]);
}

} // namespace

// isNumber and mayMiss follow from what is compared. isLookedBackAt is set later by other calls
// and must stay out, or equal nodes would no longer be found.
bool CFormula::Node::operator==(const Node& other) const
{
    return kind == other.kind && number == other.number && isText == other.isText && index == other.index && function == other.function
        && argumentCount == other.argumentCount && std::equal(arguments, arguments + argumentCount, other.arguments);
}

bool CFormula::Run(const CBarSeries& bars, std::span<const double> parameters, std::span<float* const> lines, std::int64_t mostVisits) const
{
    const int count = bars.GetCount();
    // One for each thread; a function must not call Run again, which would overwrite the values in
    // use.
    thread_local Workspace work;
    work.visitsLeft = mostVisits;
    const int stretch = Prepare(bars, parameters, work);
    for (int from = 0; from < count; from += stretch) {
        const int length = std::min(stretch, count - from);
        RunStretch(from, length, count, work);
        WriteOutputs(from, length, count, work, lines);
    }
    // False when the visits ran out; the lines may have been written all the same.
    return work.visitsLeft >= 0;
}

// Numbers are computed here, once; the rest gets its place and its first bar. The answer is the length of a stretch: some
// hundred bars, more where windows are long, and all bars when the future counts.
int CFormula::Prepare(const CBarSeries& bars, std::span<const double> parameters, Workspace& work) const
{
    const int count = bars.GetCount();
    const size_t nodes = m_nodes.size();
    work.values.assign(nodes, {});
    work.series.assign(nodes, nullptr);
    work.places.assign(nodes, nullptr);
    work.carried.assign(nodes, {});

    int longest = 0;
    Argument arguments[MaximumArguments];
    for (size_t i = 0; i < nodes; ++i) {
        const Node& node = m_nodes[i];
        Argument& value = work.values[i];
        value.isNumber = node.isNumber;
        value.mayMiss = node.mayMiss;
        switch (node.kind) {
        case Node::Number: value.number = node.number; break;
        // A parameter without a value counts as 0.
        case Node::Parameter: value.number = node.index < static_cast<int>(parameters.size()) ? parameters[node.index] : 0; break;
        case Node::Series: work.series[i] = bars.Get(node.index); break;
        case Node::Call:
            for (int k = 0; k < node.argumentCount; ++k)
                arguments[k] = work.values[node.arguments[k]];
            if (node.isNumber) {
                Call call {
                    .count = 1, .bars = 1, .arguments = { arguments, static_cast<size_t>(node.argumentCount) }, .out = &value.number
                };
                node.function->run(call);
                break;
            }
            value.begin = std::min(node.function->begin({ arguments, static_cast<size_t>(node.argumentCount) }), count);
            // Windows as long as all the bars or longer are left out, as is NaN, so the cast stays
            // in range.
            if (node.function->looksBackAt && node.argumentCount > 1 && arguments[1].isNumber && arguments[1].number < count)
                longest = std::max(longest, static_cast<int>(std::max(arguments[1].number, 0.0)));
            break;
        }
    }
    // A longest window of 60 leaves 256 bars, one of 100 gives 400.
    const int stretch = usesFuture ? std::max(count, 1) : std::max(usualStretch, 4 * longest);

    size_t size = 0;
    // An argument that is looked back at keeps all bars; others reuse the room of one stretch, so
    // their earlier bars are gone.
    const auto roomOf = [&](const Node& node) { return static_cast<size_t>(node.isLookedBackAt ? count : std::min(stretch, count)); };
    for (const Node& node : m_nodes)
        size += node.kind == Node::Call && !node.isNumber ? roomOf(node) : 0;
    if (work.memory.size() < size)
        work.memory.resize(size);
    double* place = work.memory.data();
    for (size_t i = 0; i < nodes; ++i) {
        if (m_nodes[i].kind != Node::Call || m_nodes[i].isNumber)
            continue;
        work.places[i] = place;
        place += roomOf(m_nodes[i]);
    }
    return stretch;
}

void CFormula::RunStretch(int from, int count, int bars, Workspace& work) const
{
    Argument arguments[MaximumArguments];
    for (size_t i = 0; i < m_nodes.size(); ++i) {
        const Node& node = m_nodes[i];
        Argument& value = work.values[i];
        if (work.series[i])
            value.at = work.series[i] + from;
        if (!work.places[i])
            continue;
        // Room for all bars is entered at this stretch, room for one stretch at its start.
        double* const out = work.places[i] + (node.isLookedBackAt ? from : 0);
        value.at = out;
        for (int k = 0; k < node.argumentCount; ++k)
            arguments[k] = work.values[node.arguments[k]];
        // With begin at 300 and stretches of 256, the first is missing throughout and the second
        // for 44 bars.
        std::fill(out, out + std::clamp(value.begin - from, 0, count), Missing);
        node.function->run({ from, count, bars, value.begin, { arguments, static_cast<size_t>(node.argumentCount) }, out,
            work.carried[i].data(), &work.visitsLeft });
    }
}

void CFormula::WriteOutputs(int from, int count, int bars, const Workspace& work, std::span<float* const> lines) const
{
    for (size_t i = 0; i < outputs.size() && i < lines.size(); ++i) {
        float* const line = lines[i];
        if (!line)
            continue;
        for (size_t block = 0; block < outputs[i].nodes.size(); ++block) {
            const Argument& value = work.values[outputs[i].nodes[block]];
            // With 1000 bars, the third block of the stretch from 256 starts at 2256.
            float* __restrict const to = line + block * bars + from;
            if (value.isNumber) {
                std::fill(to, to + count, ToFloat(value.number));
                continue;
            }
            ToFloats(value.at, count, to);
        }
        // Other styles leave this place as the caller filled it.
        if (outputs[i].style == CurveLine)
            line[BlocksOfLine * bars] = static_cast<float>(outputs[i].command);
    }
}

} // namespace formula
