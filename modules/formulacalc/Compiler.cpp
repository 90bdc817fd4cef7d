/*
 * Turns the text of a formula into a list of nodes and a list of outputs. CCompiler reads it by
 * recursive descent with one token in hand: Next cuts the tokens, Statement and the methods it
 * calls recognise them, and Add appends nodes to m_nodes. Arguments are added before the call that
 * uses them, so a node refers to lower places alone and CFormula::Run can compute the list from
 * front to back. What cannot be read throws a Failure, which CompileAsWritten turns into a null
 * result and a place in the source.
 */
#include "modules/formulacalc/Formula.h"
#include "modules/formulacalc/Keywords.h"

#include "platform/base/CodePages.h"
#include "platform/base/Text.h"

#include <algorithm>
#include <map>

namespace formula
{

namespace
{

struct Token
{
    enum Kind { End, Number, Name, Text, Sign } kind = End;
    std::string text; // names in capitals
    double number = 0;
    size_t at = 0;
};

// Longer signs stand before those they begin with, since Next takes the first that fits: with ":"
// in front, "A:=1" would be read as ":" and "=".
constexpr std::string_view signs[] = { ":=", "<=", ">=", "<>", "!=", "&&", "||", "+", "-", "*", "/", "(", ")", "[", "]", ",", ";", ":", "=",
    "<", ">" };

struct Failure
{
    // In bytes of the text that was compiled; when that was the narrowed text, Compile shifts the
    // place back to the user's own.
    size_t at;
    std::string text;
};

char PlainSign(std::string_view character)
{
    constexpr std::pair<std::string_view, char> typed[] = { { "《", '<' }, { "》", '>' }, { "‘", '\'' }, { "’", '\'' }, { "“", '"' },
        { "”", '"' } };
    const auto* found = std::ranges::find(typed, character, &std::pair<std::string_view, char>::first);
    return found == std::end(typed) ? HalfWidth(character) : found->second;
}

// A Chinese input method types signs of its own for plain ones. What stands in quotes or is a comment stays as it is.
struct PlainSource
{
    explicit PlainSource(std::string_view source)
    {
        char end = 0; // of the quote or comment
        bool endsChinese = false;
        for (size_t at = 0; at < source.size(); at += text::CharBytes(source, at)) {
            const std::string_view character = source.substr(at, text::CharBytes(source, at));
            const bool isPlain = character.size() == 1;
            const char sign = isPlain ? character[0] : PlainSign(character);
            // A plain sign closes what either kind opened, a Chinese one just what a Chinese sign
            // opened: in 'a’b' the middle sign stays part of the text.
            const bool isEnd = end && sign == end && (isPlain || endsChinese);
            const bool isNarrowed = !isPlain && sign && (!end || isEnd);
            // Noted before the sign is appended, so this is its own place; the places rise, which
            // the search in Compile relies on.
            if (isNarrowed)
                narrowed.push_back(text.size());
            text += isNarrowed ? std::string_view(&sign, 1) : character;
            if (end) {
                end = isEnd ? 0 : end;
                continue;
            }
            endsChinese = !isPlain;
            if (sign == '\'' || sign == '"')
                end = sign;
            else if (sign == '{')
                end = '}';
            else if (source.substr(at).starts_with("//"))
                end = '\n';
        }
    }

    std::string text;
    std::vector<size_t> narrowed; // places in the text
};

constexpr size_t maximumSource = 64 * 1024;
// Add goes through the whole list for each node, so this limit also bounds its time.
constexpr size_t maximumNodes = 2000;
// Factor comes back to itself through parentheses, signs and arguments; the limit keeps a long row
// of "(" from using up the stack.
constexpr int maximumDepth = 100;

} // namespace

class CCompiler
{
public:
    // The source and keepText are not copied and must outlive the object. Parameters are found by
    // their names in capitals; of two equal names the later one counts.
    CCompiler(std::string_view source, std::span<const std::string> parameters, const CFormula::TextKeeper& keepText, CFormula& formula)
        : m_source(source), m_keepText(keepText), m_formula(formula)
    {
        for (size_t i = 0; i < parameters.size(); ++i)
            m_parameters[text::Upper(parameters[i])] = static_cast<int>(i);
    }

    void Compile()
    {
        if (m_source.size() > maximumSource)
            throw Failure { 0, "公式太长" };
        // From here on m_token is the token not used yet and m_at the byte behind it.
        Next();
        while (m_token.kind != Token::End) {
            if (!Take(";"))
                Statement();
        }
        // Lines with := alone compute something but show nothing, so such a formula is refused.
        if (m_formula.outputs.empty())
            throw Failure { m_source.size(), "公式没有输出" };
    }

private:
    using Node = CFormula::Node;

    void Next();
    void SkipBlanks();
    // The kind is compared too, or a quoted ';' would end a statement.
    bool Is(std::string_view sign) const { return m_token.kind == Token::Sign && m_token.text == sign; }
    bool Take(std::string_view sign)
    {
        if (!Is(sign))
            return false;
        Next();
        return true;
    }
    void Expect(std::string_view sign)
    {
        if (!Take(sign))
            throw Failure { m_token.at, "缺少\"" + std::string(sign) + "\"" };
    }

    void Statement();
    void AddOutput(std::string name, int parameter, std::vector<int> nodes, int command, size_t at);
    void ReadAttributes(Output& output);
    int Operation(int level);
    int Factor();
    int NamedValue(const Token& name);
    int CallFunction(const Token& name);
    std::vector<int> Arguments(int count, const Token& name);
    int AddCall(const Function* function, std::vector<int> arguments, size_t at);
    int Add(Node node, size_t at);
    // A text's node carries the number that the text keeper gave it, which would otherwise pass
    // unnoticed as a value in arithmetic.
    int NotText(int value, size_t at) const
    {
        if (m_formula.m_nodes[value].isText)
            throw Failure { at, "文字不是数值" };
        return value;
    }
    int AddNumber(double number, size_t at) { return Add({ .kind = Node::Number, .number = number }, at); }

    std::string_view m_source;
    const CFormula::TextKeeper& m_keepText;
    CFormula& m_formula;
    Token m_token;
    size_t m_at = 0;
    int m_depth = 0;
    std::map<std::string, int> m_parameters;
    std::map<std::string, int> m_values; // names given so far
};

void CCompiler::SkipBlanks()
{
    while (m_at < m_source.size()) {
        const char c = m_source[m_at];
        if (c == ' ' || c == '\t' || c == '\r' || c == '\n') {
            ++m_at;
        } else if (c == '{') {
            // Comments do not nest: the first "}" ends one.
            const size_t end = text::Find(m_source, '}', m_at);
            if (end == std::string_view::npos)
                throw Failure { m_at, "注释没有结束" };
            m_at = end + 1;
        } else if (m_source.substr(m_at, 2) == "//") {
            // On a last line without a line break Find gives npos, which the minimum turns into
            // the end of the source.
            m_at = std::min(text::Find(m_source, '\n', m_at), m_source.size());
        } else {
            return;
        }
    }
}

void CCompiler::Next()
{
    SkipBlanks();
    // Also sets the kind to End, which stays when nothing follows.
    m_token = { .at = m_at };
    if (m_at == m_source.size())
        return;
    const char c = m_source[m_at];
    const auto isDigit = [](char digit) { return digit >= '0' && digit <= '9'; };
    const auto isLetter = [](char letter) { return (letter >= 'A' && letter <= 'Z') || (letter >= 'a' && letter <= 'z') || letter == '_'; };

    // Both ".5" and "5." are numbers. A minus is not part of one: Factor makes "-5" a call of
    // NEGATE, which Prepare computes once.
    if (isDigit(c) || (c == '.' && m_at + 1 < m_source.size() && isDigit(m_source[m_at + 1]))) {
        size_t end = m_at;
        while (end < m_source.size() && (isDigit(m_source[end]) || m_source[end] == '.'))
            ++end;
        const std::string_view number = m_source.substr(m_at, end - m_at);
        // Digits and points are gathered first, so "1.2.3" is refused as a whole instead of being
        // read as two numbers.
        if (std::ranges::count(number, '.') > 1)
            throw Failure { m_at, "数字中有多余的小数点" };
        m_token.kind = Token::Number;
        m_token.number = text::ToDouble(number);
        m_at = end;
        return;
    }
    if (isLetter(c) || text::IsLeadByte(c)) {
        size_t end = m_at;
        // Goes on by whole characters, as the second byte of a Chinese one may look like a letter
        // or a sign.
        while (end < m_source.size() && (isLetter(m_source[end]) || isDigit(m_source[end]) || text::IsLeadByte(m_source[end])))
            end += text::CharBytes(m_source, end);
        m_token.kind = Token::Name;
        m_token.text = text::Upper(m_source.substr(m_at, end - m_at));
        m_at = end;
        return;
    }
    if (c == '\'' || c == '"') {
        // There is no escape sign; a text that holds one kind of quote has to stand in the other.
        const size_t end = text::Find(m_source, c, m_at + 1);
        if (end == std::string_view::npos)
            throw Failure { m_at, "文字没有结束" };
        m_token.kind = Token::Text;
        m_token.text = m_source.substr(m_at + 1, end - m_at - 1);
        m_at = end + 1;
        return;
    }
    for (std::string_view sign : signs) {
        if (!m_source.substr(m_at).starts_with(sign))
            continue;
        m_token.kind = Token::Sign;
        // One spelling for both, so the levels in Operation need just "<>".
        m_token.text = sign == "!=" ? "<>" : sign;
        m_at += sign.size();
        return;
    }
    throw Failure { m_at, "不认识的符号" };
}

void CCompiler::Statement()
{
    const size_t start = m_token.at;
    std::string name;
    int parameter = -1;
    bool isDrawn = true;
    if (m_token.kind == Token::Name) {
        // It takes a second token to tell "X:CLOSE" from "X+CLOSE". The first one and the place
        // behind it are kept, and reading goes back there when no colon follows.
        const Token first = m_token;
        const size_t after = m_at;
        Next();
        if (Take("[")) {
            const auto known = m_parameters.find(m_token.text);
            if (known == m_parameters.end())
                throw Failure { m_token.at, "方括号中应为参数名" };
            parameter = known->second;
            Next();
            Expect("]");
            // A line tied to a parameter has to be drawn, so ":=" is refused here.
            if (!Is(":"))
                throw Failure { m_token.at, "缺少\":\"" };
        }
        if (Is(":") || Is(":=")) {
            isDrawn = Is(":");
            name = first.text;
            // Names with a parameter in brackets skip this test: they do not enter m_values, so
            // several lines may share one. A function's name may be used too, because Factor tells
            // a call by its "(".
            if (parameter < 0 && (m_parameters.contains(name) || m_values.contains(name) || FindSeries(name) >= 0))
                throw Failure { first.at, "名称\"" + name + "\"已经用过" };
            Next();
        } else {
            m_token = first;
            m_at = after;
        }
    }

    // A command gives no value: its name does not enter m_values, and its arguments become the
    // nodes of a single output.
    if (const Command* command = m_token.kind == Token::Name ? FindCommand(m_token.text) : nullptr) {
        const Token called = m_token;
        Next();
        AddOutput(name, parameter, Arguments(command->arguments, called), command->code, start);
    } else {
        const int value = Operation(0);
        // Entered after the expression was read, so in "X:=X+1" the second X is not known yet and
        // the formula fails.
        if (!name.empty() && parameter < 0)
            m_values[name] = value;
        // Text is refused just for a drawn line; "T:='up'" may keep it for a later call.
        if (isDrawn)
            AddOutput(name, parameter, { NotText(value, start) }, 0, start);
    }
    // The last statement may do without its semicolon.
    if (m_token.kind != Token::End)
        Expect(";");
}

void CCompiler::AddOutput(std::string name, int parameter, std::vector<int> nodes, int command, size_t at)
{
    if (m_formula.outputs.size() == MaximumOutputs)
        throw Failure { at, "输出线太多" };
    Output output { .place = static_cast<int>(m_formula.outputs.size()) + 1,
        .name = std::move(name),
        .parameter = parameter,
        .command = command,
        .nodes = std::move(nodes) };
    ReadAttributes(output);
    m_formula.outputs.push_back(std::move(output));
}

void CCompiler::ReadAttributes(Output& output)
{
    while (Take(",")) {
        const Token word = m_token;
        constexpr std::string_view width = "WIDTH";
        if (const StyleName* style = FindStyle(word.text))
            output.style = style->style;
        else if (const auto color = FindColor(word.text))
            output.color = *color;
        else if (word.text.size() == width.size() + 1 && word.text.starts_with(width) && word.text.back() >= '1' && word.text.back() <= '9')
            output.width = word.text.back() - '0';
        else
            throw Failure { word.at, "不认识的画线方式\"" + word.text + "\"" };
        // WriteOutputs stores the command's number for CurveLine alone, so with another style the
        // command would be lost.
        if (output.command && output.style != CurveLine)
            throw Failure { word.at, "画图函数没有画线方式" };
        Next();
    }
}

// From what binds least to what binds most.
int CCompiler::Operation(int level)
{
    static const std::vector<std::string_view> levels[] = { { "OR", "||" }, { "AND", "&&" }, { "=", "<>", "<", ">", "<=", ">=" },
        { "+", "-" }, { "*", "/" } };
    if (level == static_cast<int>(std::size(levels)))
        return Factor();
    // Reads the next tighter level first and then repeats on its own, so equal signs group from
    // the left: "8-3-2" is 5, then 3. In "1+2*3" the right side of "+" is read one level further
    // down, which takes "2*3" whole.
    int value = Operation(level + 1);
    // Names are let in for AND and OR. Texts are not, or a quoted 'AND' would count as the
    // operator.
    while (m_token.kind == Token::Sign || m_token.kind == Token::Name) {
        if (std::find(levels[level].begin(), levels[level].end(), m_token.text) == levels[level].end())
            break;
        const std::string sign = m_token.text == "||" ? "OR" : m_token.text == "&&" ? "AND" : m_token.text;
        const size_t at = m_token.at;
        Next();
        const int right = Operation(level + 1);
        // AddCall uses the function without a test for null, so a sign added to the levels needs a
        // function of the same name.
        value = AddCall(FindFunction(sign), { NotText(value, at), NotText(right, at) }, at);
    }
    return value;
}

int CCompiler::Factor()
{
    if (++m_depth > maximumDepth)
        throw Failure { m_token.at, "公式嵌套太深" };
    const Token token = m_token;
    int value = 0;
    if (Take("-")) {
        // The minus takes a single factor and so binds more than "*": "-2*3" is NEGATE(2) times 3.
        value = AddCall(FindFunction("NEGATE"), { NotText(Factor(), token.at) }, token.at);
    } else if (Take("+")) {
        value = Factor();
    } else if (Take("(")) {
        value = Operation(0);
        Expect(")");
    } else if (token.kind == Token::Number) {
        Next();
        value = AddNumber(token.number, token.at);
    } else if (token.kind == Token::Text) {
        Next();
        // Without a keeper the number is 0. isText is part of the comparison in Add, so this node
        // is not mixed up with a plain 0.
        value = Add({ .kind = Node::Number, .number = m_keepText ? m_keepText(token.text) : 0.0, .isText = true }, token.at);
    } else if (token.kind == Token::Name) {
        Next();
        value = Is("(") ? CallFunction(token) : NamedValue(token);
    } else {
        throw Failure { token.at, token.kind == Token::End ? "公式不完整" : "这里应为数值或函数" };
    }
    --m_depth;
    return value;
}

// The order decides what a name means: the formula's own values, then parameters, series and
// colours. A parameter named like a series therefore hides it.
int CCompiler::NamedValue(const Token& name)
{
    if (const auto value = m_values.find(name.text); value != m_values.end())
        return value->second;
    if (const auto parameter = m_parameters.find(name.text); parameter != m_parameters.end())
        return Add({ .kind = Node::Parameter, .index = parameter->second }, name.at);
    if (const int series = FindSeries(name.text); series >= 0) {
        // Makes Prepare take all bars in one stretch.
        m_formula.usesFuture |= series == RestSeries;
        return Add({ .kind = Node::Series, .index = series, .isNumber = false }, name.at);
    }
    if (const auto color = FindColor(name.text))
        return AddNumber(*color, name.at);
    throw Failure { name.at, FindFunction(name.text) ? "函数\"" + name.text + "\"缺少参数" : "\"" + name.text + "\"没有定义" };
}

int CCompiler::CallFunction(const Token& name)
{
    const Function* function = FindFunction(name.text);
    if (!function) {
        const bool isCommand = FindCommand(name.text) != nullptr;
        throw Failure { name.at, isCommand ? "画图函数\"" + name.text + "\"应单独成句" : "没有函数\"" + name.text + "\"" };
    }
    return AddCall(function, Arguments(function->arguments, name), name.at);
}

std::vector<int> CCompiler::Arguments(int count, const Token& name)
{
    Expect("(");
    std::vector<int> arguments;
    if (!Is(")")) {
        do
            arguments.push_back(Operation(0));
        while (Take(","));
    }
    Expect(")");
    // The count has to fit exactly, as there are no default arguments; the failure points at the
    // name, not at the bracket.
    if (static_cast<int>(arguments.size()) != count)
        throw Failure { name.at, "\"" + name.text + "\"应有" + std::to_string(count) + "个参数" };
    return arguments;
}

int CCompiler::AddCall(const Function* function, std::vector<int> arguments, size_t at)
{
    // A call is a number when its function is elementwise and its arguments are all numbers. In
    // "CLOSE*(2+3)" the sum is one and is computed once, while the product is computed for each
    // bar.
    Node node { .kind = Node::Call,
        .function = function,
        .argumentCount = static_cast<int>(arguments.size()),
        .isNumber = function->isElementwise,
        .mayMiss = function->makesMissing };
    for (int i = 0; i < node.argumentCount; ++i) {
        // This reference must not be used after Add, whose push_back may move the list.
        Node& argument = m_formula.m_nodes[arguments[i]];
        node.arguments[i] = arguments[i];
        node.isNumber = node.isNumber && argument.isNumber;
        node.mayMiss = node.mayMiss || argument.mayMiss;
        // In these masks bit 0 is the first argument, so 0b10 means the second. The mark goes to
        // the argument, not to the call: Prepare then gives it room for all bars.
        if (function->looksBackAt >> i & 1)
            argument.isLookedBackAt = true;
        if ((function->numbersAt >> i & 1) && !argument.isNumber)
            throw Failure { at, "\"" + std::string(function->name) + "\"的第" + std::to_string(i + 1) + "个参数应为常数" };
        if ((function->gapsAt >> i & 1) && !argument.isNumber)
            node.mayMiss = true;
    }
    m_formula.usesFuture |= function->usesFuture;
    return Add(node, at);
}

// What was computed already is not computed twice.
int CCompiler::Add(Node node, size_t at)
{
    std::vector<Node>& nodes = m_formula.m_nodes;
    // Callers hold on to the place, so nodes must not be moved or removed later. The search comes
    // before the limit: a repeated piece costs no node.
    if (const auto same = std::find(nodes.begin(), nodes.end(), node); same != nodes.end())
        return static_cast<int>(same - nodes.begin());
    if (nodes.size() == maximumNodes)
        throw Failure { at, "公式太长" };
    nodes.push_back(node);
    return static_cast<int>(nodes.size()) - 1;
}

// Tries the source as written, and again with plain signs if that failed and there were signs to
// replace. keepText may thus be asked twice for the same text. Go by the result, not by error,
// which keeps the first failure even when the second try succeeds.
std::unique_ptr<CFormula> CFormula::Compile(
    std::string_view source, std::span<const std::string> parameters, const TextKeeper& keepText, Error* error)
{
    // A name may hold such signs on purpose.
    auto formula = CompileAsWritten(source, parameters, keepText, error);
    const PlainSource plain(formula ? std::string_view() : source.substr(0, maximumSource + 1));
    if (formula || plain.narrowed.empty())
        return formula;
    formula = CompileAsWritten(plain.text, parameters, keepText, error);
    // Each sign replaced before the place had shrunk from two bytes to one: with two of them, 10
    // becomes 12. Line and column count characters, which narrowing leaves alone, and need no
    // shift.
    if (!formula && error)
        error->at += static_cast<size_t>(std::ranges::lower_bound(plain.narrowed, error->at) - plain.narrowed.begin());
    return formula;
}

std::unique_ptr<CFormula> CFormula::CompileAsWritten(
    std::string_view source, std::span<const std::string> parameters, const TextKeeper& keepText, Error* error)
{
    auto formula = std::make_unique<CFormula>();
    try {
        CCompiler(source, parameters, keepText, *formula).Compile();
        return formula;
    } catch (const Failure& failure) {
        if (error) {
            *error = { .line = 1, .column = 1, .at = std::min(failure.at, source.size()), .text = failure.text };
            for (size_t at = 0; at < std::min(failure.at, source.size()); at += text::CharBytes(source, at)) {
                error->column = source[at] == '\n' ? 1 : error->column + 1;
                error->line += source[at] == '\n';
            }
        }
        return nullptr;
    }
}

} // namespace formula
