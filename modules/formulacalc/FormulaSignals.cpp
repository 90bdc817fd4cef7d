// Which lines of a trade system or of a condition are its signals. A condition is the line named BUY, else the first one. The lines of a
// trade system go by the names below; any other one is the signal of its own place, unless a name has taken that.

#include "modules/formulacalc/Formula.h"

#include <algorithm>
#include <span>
#include <utility>

namespace formula
{

namespace
{

struct SystemLine
{
    std::string_view name;
    const char* meaning;
};
constexpr SystemLine systemLines[] = {
    { "ENTERLONG", "多头买入" }, { "EXITLONG", "多头卖出" }, { "ENTERSHORT", "空头卖出" }, { "EXITSHORT", "空头买入" },
};

constexpr std::string_view conditionName = "BUY"; // in all shipped conditions

std::string NameOf(const Output& output) { return output.name.empty() ? "第" + std::to_string(output.place) + "条输出线" : output.name; }

} // namespace

void CFormula::PutSignalsFirst(FormulaKind kind)
{
    if (kind != ConditionFormula && kind != SystemFormula)
        return;
    const auto drawings = std::ranges::stable_partition(outputs, [](const Output& line) { return line.command == NoCommand; });
    const std::span lines(outputs.begin(), drawings.begin());
    if (kind == SystemFormula)
        return ArrangeTradeSystem(lines);
    if (const auto condition = std::ranges::find(lines, conditionName, &Output::name); condition != lines.end())
        std::rotate(lines.begin(), condition, condition + 1);
}

void CFormula::ArrangeTradeSystem(std::span<Output> lines)
{
    std::vector<Output> signals(std::size(systemLines));
    const auto isMissing = [](const Output& line) { return line.place == 0; };
    for (size_t i = 0; i < signals.size(); ++i) {
        if (const auto named = std::ranges::find(lines, systemLines[i].name, &Output::name); named != lines.end())
            std::swap(signals[i], *named);
    }
    for (size_t i = 0; i < std::min(lines.size(), signals.size()); ++i) {
        if (isMissing(signals[i]))
            std::swap(signals[i], lines[i]);
    }
    std::erase_if(outputs, isMissing);
    while (outputs.empty() && isMissing(signals.back()))
        signals.pop_back();
    for (Output& line : signals) {
        if (isMissing(line)) // it never gives a signal
            line.nodes = { static_cast<int>(m_nodes.size()) };
    }
    m_nodes.push_back({ .kind = Node::Number, .number = Missing });
    outputs.insert(outputs.begin(), std::move_iterator(signals.begin()), std::move_iterator(signals.end()));
    outputs.resize(std::min<size_t>(outputs.size(), MaximumOutputs));
}

std::string CFormula::DescribeSignals(FormulaKind kind) const
{
    std::string meanings;
    if (kind == ConditionFormula && outputs.size() > 1)
        meanings = "以\"" + NameOf(outputs[0]) + "\"为选股条件";
    for (size_t i = 0; kind == SystemFormula && i < std::min(outputs.size(), std::size(systemLines)); ++i) {
        if (outputs[i].place > 0)
            meanings += (meanings.empty() ? "" : "，") + std::string(systemLines[i].meaning) + "：" + NameOf(outputs[i]);
    }
    return meanings;
}

} // namespace formula
