/*
 * Converts formulas with references in braces into Python scripts, reads the typed formula back
 * from them and removes scripts that no user indicator claims. BuildScriptText saves the typed
 * text first, then lets NumberReferences put parameters in place of the references. The functions
 * for references work on views into the formula they were given, so that text must stay alive and
 * unchanged while tokens are in use.
 */
#include "indicatordesk/ScriptFiles.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <numeric>
#include <set>

namespace
{

constexpr size_t ScriptNameLength = 35;
constexpr std::uint64_t LargestScript = 16 << 20;

struct Reference
{
    // Takes a token with its braces: "{现价_1}" gives the name 现价 and the number 1. The name is a
    // view into the token, not a copy.
    explicit Reference(std::string_view token)
    {
        const std::string_view inner = text::Trim(token.substr(1, token.size() - 2));
        const size_t joint = text::Find(inner, '_');
        name = joint == inner.npos ? "" : inner.substr(0, joint);
        // Without an underscore, npos + 1 wraps to 0, so the whole inner text is converted and
        // substr can't throw.
        number = text::ToInt(inner.substr(joint + 1));
    }
    std::string_view name;
    int number;
};

int NextReferenceNumber(std::string_view name, std::string_view formula)
{
    std::set<int> taken;
    for (const std::string_view token : FindReferenceTokens(formula)) {
        if (const Reference reference(token); text::EqualNoCase(reference.name, name))
            taken.insert(reference.number);
    }
    // With 1 and 3 taken the result is 2; a name not yet in the formula starts at 1.
    int number = 1;
    while (taken.contains(number))
        ++number;
    return number;
}

// By name, in the order in which the names first stand; the references of one name in the order of their bytes.
std::vector<std::string_view> InParameterOrder(const std::vector<std::string_view>& tokens)
{
    std::map<std::string, size_t> groupOfName;
    std::set<std::pair<size_t, std::string_view>> sorted;
    for (const std::string_view token : tokens)
        sorted.emplace(groupOfName.emplace(text::Lower(Reference(token).name), groupOfName.size()).first->second, token);
    std::vector<std::string_view> ordered;
    for (const auto& entry : sorted)
        ordered.push_back(entry.second);
    return ordered;
}

bool IsUserScript(const std::vector<IndexBase*>& records, std::string_view fileName)
{
    return std::ranges::any_of(records, [fileName](const IndexBase* record) {
        const auto* own = dynamic_cast<const UsrIndex*>(record);
        // Compares just the first 35 characters, which cuts off the extension. A script name of
        // any other length would never match, and its file would be deleted as unclaimed.
        return own && text::EqualNoCase(own->scriptName, fileName.substr(0, ScriptNameLength));
    });
}

} // namespace

std::string MakeReferenceToken(std::string_view name, std::string_view formula)
{
    return text::Format("{%s_%d}", std::string(name).c_str(), NextReferenceNumber(name, formula));
}

std::string_view FindBadReference(std::string_view formula)
{
    for (const std::string_view token : FindReferenceTokens(formula)) {
        // Catches both "{abc}", which has no underscore, and "{_1}", which has nothing before it.
        if (Reference(token).name.empty())
            return token;
    }
    return {};
}

std::vector<std::string> CollectReferenceNames(std::string_view formula)
{
    std::vector<std::string> names;
    for (const std::string_view token : FindReferenceTokens(formula)) {
        // Case counts here, unlike in NextReferenceNumber: "{Ma_1}+{ma_1}" gives two names.
        if (const Reference reference(token); !reference.name.empty() && std::ranges::find(names, reference.name) == names.end())
            names.emplace_back(reference.name);
    }
    return names;
}

std::string RenameReferences(std::string_view formula, std::string_view oldName, std::string_view newName)
{
    std::string renamed;
    size_t copied = 0;
    for (const std::string_view token : FindReferenceTokens(formula)) {
        const std::string_view name = Reference(token).name;
        if (name != oldName)
            continue;
        // The name lies inside the formula, so the pointer difference is its offset. Only the name
        // is exchanged: A to CC turns "{A_1}+{B_1}" into "{CC_1}+{B_1}". A token without a name
        // views a literal instead, so oldName must not be empty.
        const auto place = static_cast<size_t>(name.data() - formula.data());
        renamed.append(formula.substr(copied, place - copied)).append(newName);
        copied = place + name.size();
    }
    return renamed.append(formula.substr(copied));
}

int NumberReferences(std::string& formula, std::vector<std::string>& mapping)
{
    // "{B_2}+{a_1}+{B_10}" becomes "param2+param3+param1": B stands first, and by bytes "{B_10}"
    // precedes "{B_2}".
    const std::vector<std::string_view> tokens = FindReferenceTokens(formula), parameters = InParameterOrder(tokens);
    mapping.insert(mapping.end(), parameters.begin(), parameters.end());
    std::string numbered;
    const char* copiedUpTo = formula.data();
    for (const std::string_view token : tokens) {
        numbered.append(copiedUpTo, token.data());
        numbered += text::Format("param%d", static_cast<int>(std::ranges::find(parameters, token) - parameters.begin()) + 1);
        copiedUpTo = token.data() + token.size();
    }
    // Assigned only at the end, since tokens and parameters point into the old text; after this
    // only their count may be used.
    formula = numbered + copiedUpTo;
    return static_cast<int>(parameters.size());
}

std::string ScriptPath(IndicatorContainer& container, std::string_view scriptName)
{
    return files::SafePath(container.GetScriptFolder() + "\\", std::string(scriptName) + ".py");
}

std::string BuildScriptText(std::string formula, std::string_view scriptName)
{
    // Must precede NumberReferences, which overwrites the references in formula.
    const std::string pseudocode = BuildPseudocode(formula);
    std::vector<std::string> mapping;
    std::vector<int> parameters(static_cast<size_t>(NumberReferences(formula, mapping)));
    std::iota(parameters.begin(), parameters.end(), 1);
    // The tab keeps the formula's further lines inside the Python function's body.
    return pseudocode + BuildFunctionText(scriptName, parameters, text::Replace(formula, "\n", "\n\t"));
}

std::optional<std::string> LoadPseudocode(std::string_view path)
{
    const std::optional<std::string> bytes = files::Read(path, LargestScript);
    return bytes ? std::optional(FindPseudocode(bytes->c_str())) : std::nullopt;
}

int CleanScriptFolder(IndicatorContainer& container, const std::string& folder)
{
    // An empty name would make the search pattern "\*.py", the root of the current drive.
    if (folder.empty())
        return 0;
    const std::vector<files::Entry> entries = files::Find(folder + "\\*.py");
    std::vector<IndexBase*> records;
    container.GetAll(records);
    int deleted = 0;
    for (const files::Entry& entry : entries) {
        const std::string path = folder + "\\" + entry.name;
        std::error_code error;
        // Links are neither followed nor deleted.
        if (std::filesystem::is_symlink(files::NativePath(path), error))
            continue;
        if (entry.isFolder) {
            deleted += CleanScriptFolder(container, path);
        } else if (!IsUserScript(records, entry.name)) {
            DeleteScriptFiles(path);
            ++deleted;
        }
    }
    return deleted;
}
