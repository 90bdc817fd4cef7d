// Which lines of a trade system or of a condition are its signals.

#include "modules/formulacalc/Formula.h"

#include <algorithm>
#include <optional>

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

// Functions that answer yes or no. Some do so only where those of their arguments do that are marked by a bit.
struct Answering
{
    std::string_view name;
    unsigned passedOn = 0;
};
constexpr Answering answering[] = {
    { "<" }, { ">" }, { "<=" }, { ">=" }, { "=" }, { "<>" }, { "AND" }, { "OR" }, { "NOT" }, { "BETWEEN" }, { "EVERY" }, { "EXIST" },
    { "CROSS" }, { "LONGCROSS" }, { "FILTER" }, { "BACKSET" }, { "*", 0b11 }, { "+", 0b11 }, { "MAX", 0b11 }, { "MIN", 0b11 },
    { "IF", 0b110 }, { "REF", 0b1 }, { "REFX", 0b1 }, { "VALUEWHEN", 0b10 },
};

int FindSystemLine(const Output& output)
{
    const auto line = std::ranges::find(systemLines, output.name, &SystemLine::name);
    return output.command == NoCommand && line != std::end(systemLines) ? static_cast<int>(line - systemLines) : -1;
}

std::string NameOf(const Output& output) { return output.name.empty() ? "第" + std::to_string(output.place) + "条输出线" : output.name; }

} // namespace

bool CFormula::BuildsOn(const Output& output, const Output& other) const
{
    std::vector<bool> isUsed(m_nodes.size());
    for (const int node : output.nodes)
        isUsed[static_cast<size_t>(node)] = true;
    const auto wanted = static_cast<size_t>(other.nodes[0]);
    if (isUsed[wanted]) // the same value under two names
        return false;
    for (size_t node = m_nodes.size(); node-- > wanted + 1;) {
        for (int i = 0; isUsed[node] && i < m_nodes[node].argumentCount; ++i)
            isUsed[static_cast<size_t>(m_nodes[node].arguments[i])] = true;
    }
    return isUsed[wanted];
}

// The lines that answer yes or no, without those that only help another one. Where none answers, all of them may be meant. Where the
// order tells what a line is for, only a value that helps another line, such as an average, is none.
std::vector<const Output*> CFormula::FindSignals(bool isByOrder) const
{
    std::vector<bool> answers(m_nodes.size());
    for (size_t i = 0; i < m_nodes.size(); ++i) {
        const Node& node = m_nodes[i];
        if (node.kind == Node::Number)
            answers[i] = !node.isText && (node.number == 0 || node.number == 1);
        if (node.kind != Node::Call)
            continue;
        const auto function = std::ranges::find(answering, node.function->name, &Answering::name);
        answers[i] = function != std::end(answering);
        for (int k = 0; answers[i] && k < node.argumentCount; ++k)
            answers[i] = !(function->passedOn >> k & 1) || answers[static_cast<size_t>(node.arguments[k])];
    }

    const auto isAnswer = [&](const Output* line) { return answers[static_cast<size_t>(line->nodes[0])]; };
    std::vector<const Output*> lines;
    for (const Output& output : outputs) {
        if (output.command == NoCommand && (isByOrder || !m_nodes[static_cast<size_t>(output.nodes[0])].isNumber))
            lines.push_back(&output);
    }
    if (!isByOrder && std::ranges::any_of(lines, isAnswer))
        std::erase_if(lines, std::not_fn(isAnswer));
    const std::vector<const Output*> all = lines;
    std::erase_if(lines, [&](const Output* line) {
        return !(isByOrder && isAnswer(line)) && std::ranges::any_of(all, [&](const Output* one) { return BuildsOn(*one, *line); });
    });
    return lines;
}

void CFormula::PutSignalsFirst(FormulaKind kind)
{
    if (kind == SystemFormula)
        return ArrangeTradeSystem();
    const std::vector<const Output*> signals = kind == ConditionFormula ? FindSignals(false) : std::vector<const Output*>();
    if (signals.empty())
        return;
    const auto named = std::ranges::find(signals, conditionName, &Output::name);
    const auto condition = outputs.begin() + ((named != signals.end() ? *named : signals[0]) - outputs.data());
    std::rotate(outputs.begin(), condition, condition + 1);
}

// By their names. What has none of them goes by its order. Beside named lines it must be a signal itself, and a single one isn't taken for
// the entry of a side that no name speaks of: it would close the positions of the other side.
void CFormula::ArrangeTradeSystem()
{
    const bool hasNames = std::ranges::any_of(outputs, [](const Output& output) { return FindSystemLine(output) >= 0; });
    const std::vector<const Output*> signals = FindSignals(!hasNames);
    std::optional<Output> places[std::size(systemLines)];
    std::vector<Output> unnamed, others;
    for (Output& output : outputs) {
        const bool isSignal = std::ranges::count(signals, &output) > 0;
        if (const int line = FindSystemLine(output); line >= 0 && !places[line])
            places[line] = std::move(output);
        else
            (isSignal ? unnamed : others).push_back(std::move(output));
    }
    auto next = unnamed.begin();
    for (size_t entry = 0; entry < std::size(places); entry += 2) {
        if (hasNames && !places[entry] && !places[entry + 1] && unnamed.end() - next < 2)
            continue;
        for (std::optional<Output>& place : std::span(places).subspan(entry, 2)) {
            if (!place && next != unnamed.end())
                place = std::move(*next++);
        }
    }
    others.insert(others.begin(), std::move_iterator(next), std::move_iterator(unnamed.end()));

    outputs.clear();
    const auto isTaken = [](const std::optional<Output>& place) { return place.has_value(); };
    const auto end = others.empty() ? std::find_if(std::rbegin(places), std::rend(places), isTaken).base() : std::end(places);
    for (auto place = std::begin(places); place != end; ++place) {
        if (!*place) { // a line that never gives a signal
            m_nodes.push_back({ .kind = Node::Number, .number = Missing });
            *place = Output { .nodes = { static_cast<int>(m_nodes.size()) - 1 } };
        }
        outputs.push_back(std::move(**place));
    }
    outputs.insert(outputs.end(), std::move_iterator(others.begin()), std::move_iterator(others.end()));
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
