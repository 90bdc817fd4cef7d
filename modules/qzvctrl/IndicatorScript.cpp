#include "modules/qzvctrl/IndicatorScript.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <random>

namespace
{

constexpr std::string_view NamePrefix = "fun", HexDigits = "0123456789abcdef";
constexpr size_t NameDigits = 32;

} // namespace

std::vector<std::string_view> FindReferenceTokens(std::string_view formula)
{
    std::vector<std::string_view> tokens;
    for (size_t open, close;
         (open = text::Find(formula, '{')) != formula.npos && (close = text::Find(formula, '}', open)) != formula.npos;) {
        tokens.push_back(formula.substr(open, close + 1 - open));
        formula.remove_prefix(close + 1);
    }
    return tokens;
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
