/*
 * Turns an indicator's formula into the text of a Python script and gets it back from there.
 * BuildPseudocode wraps the formula in markers, and FindPseudocode followed by StripPseudocode
 * undoes that. The other functions find a formula's references, write the function's head, and
 * make, check and delete script files by name.
 */
#include "modules/qzvctrl/IndicatorScript.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <random>

namespace
{

constexpr std::string_view NamePrefix = "fun", HexDigits = "0123456789abcdef";
constexpr size_t NameDigits = 32;
constexpr std::string_view BeginMarker = "#BEGIN_PSEUDOCODE", EndMarker = "#END_PSEUDOCODE";

} // namespace

std::vector<std::string_view> FindReferenceTokens(std::string_view formula)
{
    std::vector<std::string_view> tokens;
    // An opening brace without a partner ends the search: "{a}+{b" gives only "{a}". The tokens
    // point into the caller's text, which must outlive them.
    for (size_t open, close;
         (open = text::Find(formula, '{')) != formula.npos && (close = text::Find(formula, '}', open)) != formula.npos;) {
        tokens.push_back(formula.substr(open, close + 1 - open));
        formula.remove_prefix(close + 1);
    }
    return tokens;
}

std::string BuildPseudocode(std::string_view formula)
{
    // The line break put in front gives the first line its # too: "a\nb" becomes "\r\n#a\n#b".
    const std::string lines = text::Replace("\r\n" + std::string(formula), "\n", "\n#");
    return std::string(BeginMarker) + lines + "\r\n" + std::string(EndMarker) + "\r\n\r\n";
}

std::string BuildFunctionText(std::string_view name, std::span<const int> parameterNumbers, std::string_view body)
{
    std::string parameters;
    for (const int number : parameterNumbers)
        parameters += text::Format("%sparam%d", parameters.empty() ? "" : ",", number);
    // The tab indents only the first line of the body; further lines must bring their own. Numbers
    // 3 and 7 give "(param3,param7)".
    return "import time,math\r\ndef " + std::string(name) + "(" + parameters + "):\r\n\t" + std::string(body);
}

std::string FindPseudocode(std::string_view script)
{
    // A formula may speak of the marker, and an editor may have changed the line ends.
    size_t end = script.find("\r\n" + std::string(EndMarker) + "\r\n");
    if (end == script.npos)
        end = script.find("\n" + std::string(EndMarker));
    return std::string(script.substr(0, end == script.npos ? 0 : end));
}

std::string StripPseudocode(std::string_view pseudocode)
{
    const size_t begin = pseudocode.find(BeginMarker);
    if (begin == pseudocode.npos)
        return std::string(pseudocode);
    // The added line break lets the first # be found like the others, and substr(1) takes it off
    // again: "#a\n#b" becomes "\n#a\n#b", then "\na\nb", then "a\nb".
    return text::Replace("\n" + std::string(text::TrimLeft(pseudocode.substr(begin + BeginMarker.size()))), "\n#", "\n").substr(1);
}

std::string NewScriptName()
{
    std::random_device random;
    std::string name(NamePrefix);
    for (size_t digit = 0; digit < NameDigits; ++digit)
        name += HexDigits[random() % HexDigits.size()];
    return name;
}

bool IsScriptName(std::string_view name)
{
    // The length must be exactly 35, and capital hexadecimal digits are refused.
    return name.starts_with(NamePrefix) && name.size() == NamePrefix.size() + NameDigits
        && name.find_first_not_of(HexDigits, NamePrefix.size()) == name.npos;
}

void DeleteScriptFiles(const std::string& path)
{
    if (path.empty())
        return;
    files::Delete(path);
    files::Delete(path + "c");
}
