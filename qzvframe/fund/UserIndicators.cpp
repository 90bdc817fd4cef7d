/*
 * Keeps the user's formulas in a settings file with one section each, while the text of a formula
 * lives in its script. Loading checks each section against its script and holds on to the entries
 * of those it can't use, so that a save writes them back. Add and Remove first take in what the
 * file holds by now, then rewrite it whole, and replace the list only if that worked. The
 * destructor deletes scripts that nothing names; where the list looks incomplete, loading first
 * moves those with a formula aside.
 */
#include "qzvframe/fund/UserIndicators.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"
#include "qzvframe/fund/ScriptFile.h"

#include <utility>

namespace
{

constexpr char MainSection[] = "MAIN";
constexpr char CountKey[] = "用户指标个数";
constexpr char ScriptFolderKey[] = "脚本路径";
constexpr char UsualScriptFolder[] = "script";
constexpr std::string_view ScriptExtension = ".py";

// The keys of a section count by their position. The code file follows the references.
enum EntryPosition : size_t { NameAt, AliasAt, DataTypeAt, ReferenceCountAt, FirstReferenceAt };

// The order must match EntryPosition, because ReadEntries goes by position and doesn't look at the
// keys.
std::vector<ini::Entry> MakeEntries(const UserIndicator& indicator)
{
    std::vector<ini::Entry> entries {
        { "指标名称", indicator.Name },
        { "指标别名", indicator.Alias },
        { "指标数据类型", std::to_string(indicator.DataType) },
        { "指标引用个数", std::to_string(indicator.Refs.size()) },
    };
    std::ranges::move(CIniProfile::Numbered("指标引用", indicator.Refs), std::back_inserter(entries));
    entries.push_back({ "代码文件", indicator.CodeFile });
    return entries;
}

std::optional<UserIndicator> ReadEntries(const std::vector<ini::Entry>& entries)
{
    if (entries.size() <= FirstReferenceAt)
        return {};
    const int count = text::ToInt(entries[ReferenceCountAt].value);
    const int dataType = text::ToInt(entries[DataTypeAt].value);
    // Two references need at least 7 entries: four fixed ones, the references at 4 and 5, and the
    // code file at 6. The type is checked here because ResultType uses it as an index as it is.
    if (count <= 0 || entries.size() <= FirstReferenceAt + count || dataType < 0 || dataType >= std::ssize(UserDataTypes))
        return {};

    UserIndicator indicator { .Name = entries[NameAt].value, .Alias = entries[AliasAt].value, .DataType = dataType };
    for (int reference = 0; reference < count; ++reference)
        indicator.Refs.push_back(entries[FirstReferenceAt + reference].value);
    indicator.CodeFile = entries[FirstReferenceAt + count].value;
    return indicator;
}

} // namespace

std::shared_ptr<UserIndicatorList> UserIndicatorList::Open(const std::string& path)
{
    // A weak pointer, so that this function doesn't keep the list alive and the destructor runs
    // when the last holder lets go.
    static std::weak_ptr<UserIndicatorList> shared;
    std::shared_ptr<UserIndicatorList> list = shared.lock();
    if (!list || list->m_profile.GetPath() != path)
        shared = list = std::make_shared<UserIndicatorList>(path);
    return list;
}

UserIndicatorList::UserIndicatorList(const std::string& path) : m_profile(path) { LoadUserIndicators(); }

const UserIndicator* UserIndicatorList::Find(std::string_view name) const
{
    const auto found = std::ranges::find(m_indicators, name, &UserIndicator::Name);
    return found == m_indicators.end() ? nullptr : &*found;
}

// With an empty folder setting the scripts lie beside the settings file. FindOrphanScripts passes
// "*" to get a search pattern.
std::string UserIndicatorList::ScriptPath(std::string_view codeFile) const
{
    const std::string folder = m_scriptFolder.empty() ? "" : m_scriptFolder + "\\";
    return FolderOf(m_profile.GetPath()) + folder + std::string(codeFile) + std::string(ScriptExtension);
}

std::string UserIndicatorList::TakeReadFailure() { return std::exchange(m_readFailure, {}); }

bool UserIndicatorList::Add(const UserIndicator& indicator)
{
    std::vector<UserIndicator> indicators = WithThoseOfOthers();
    indicators.push_back(indicator);
    return SaveUserIndicators(std::move(indicators));
}

// Takes away the entry alone; the script stays until FindOrphanScripts finds that nothing names
// it.
bool UserIndicatorList::Remove(std::string_view name)
{
    std::vector<UserIndicator> indicators = WithThoseOfOthers();
    std::erase_if(indicators, [name](const UserIndicator& indicator) { return indicator.Name == name; });
    return SaveUserIndicators(std::move(indicators));
}

void UserIndicatorList::LoadUserIndicators()
{
    m_scriptFolder = m_profile.GetString(MainSection, ScriptFolderKey, UsualScriptFolder);

    size_t sectionCount = 0;
    for (const CIniProfile::Section& section : m_profile.GetSections()) {
        if (text::EqualNoCase(section.name, MainSection))
            continue;
        ++sectionCount;
        if (!LoadSection(section))
            m_unreadSections.push_back(section.entries);
    }

    // The stored count shows a file that was cut off between sections: with "5" stored and four
    // sections left, each may read well and the list is still not whole.
    const bool isWhole = m_unreadSections.empty() && m_profile.GetString(MainSection, CountKey) == std::to_string(sectionCount);
    if (!isWhole)
        RescueFormulas();
}

// Another terminal of the same user may have added to the file meanwhile.
const std::vector<UserIndicator>& UserIndicatorList::WithThoseOfOthers()
{
    // Indicators already known aren't added twice, because LoadSection turns down a name that Find
    // knows. The main section has too few entries to pass for an indicator.
    for (const CIniProfile::Section& section : m_profile.GetSections())
        LoadSection(section);
    return m_indicators;
}

bool UserIndicatorList::LoadSection(const CIniProfile::Section& section)
{
    std::optional<UserIndicator> indicator = ReadEntries(section.entries);
    // The name of the code file is checked before it becomes part of a path. When the list is
    // first loaded, a second section with a known name ends up among the unread ones.
    if (!indicator || indicator->Name.empty() || Find(indicator->Name) || !files::IsSafeName(indicator->CodeFile))
        return false;
    const std::string path = ScriptPath(indicator->CodeFile);
    if (!files::Exists(path))
        return false;

    if (const std::optional<std::string> script = files::Read(path)) {
        const std::optional<std::string> formula = ReadFormula(*script);
        if (!formula)
            return false;
        indicator->PseudoCode = *formula;
    } else {
        // The script is there but can't be read now, so the indicator stays in the list without
        // its formula, and the reason is kept for TakeReadFailure.
        m_readFailure = files::LastErrorText();
    }
    m_indicators.push_back(std::move(*indicator));
    return true;
}

bool UserIndicatorList::SaveUserIndicators(std::vector<UserIndicator> indicators)
{
    // The main section takes index 0, so the size of the vector is the number of the next section,
    // and the first indicator gets 1.
    std::vector<CIniProfile::Section> sections { { .name = MainSection } };
    const auto add = [&sections](std::vector<ini::Entry> entries) {
        sections.push_back({ text::Format("指标%zu", sections.size()), std::move(entries) });
    };
    for (const UserIndicator& indicator : indicators)
        add(MakeEntries(indicator));
    std::ranges::for_each(m_unreadSections, add);
    // Filled in last, when the count is known: two indicators and one unread section give 3, which
    // LoadUserIndicators compares with what it finds.
    sections.front().entries = { { CountKey, std::to_string(sections.size() - 1) }, { ScriptFolderKey, m_scriptFolder } };

    const std::string& path = m_profile.GetPath();
    // A file that exists but can't be read is moved aside, since writing over it would destroy its
    // contents. If it can't be moved, nothing is written.
    if (files::Exists(path) && !files::Read(path) && !userfiles::MoveAside(path))
        return false;
    if (!m_profile.WriteSections(sections))
        return false;
    m_indicators = std::move(indicators);
    return true;
}

// A script that the file names anywhere is none, whether its section could be read or not.
std::vector<std::string> UserIndicatorList::FindOrphanScripts() const
{
    const std::optional<std::string> listed = files::Read(m_profile.GetPath());
    // As long as the file is there but can't be read, nobody can tell which scripts it names, so
    // none is reported. If the file is gone, only the list in memory speaks for a script.
    if (!listed && files::Exists(m_profile.GetPath()))
        return {};

    std::vector<std::string> paths;
    for (const files::Entry& file : files::Find(ScriptPath("*"))) {
        const std::string title = file.name.substr(0, file.name.size() - ScriptExtension.size());
        // A title found inside a longer word also counts as listed; in doubt the script is kept.
        const bool isListed = listed && listed->find(title) != std::string::npos;
        if (IsScriptName(title) && !isListed && std::ranges::count(m_indicators, title, &UserIndicator::CodeFile) == 0)
            paths.push_back(ScriptPath(title));
    }
    return paths;
}

// Where the list is cut off or gone, a script that it doesn't name may be all that is left of an indicator.
void UserIndicatorList::RescueFormulas() const
{
    for (const std::string& path : FindOrphanScripts()) {
        if (ReadFormula(files::Read(path).value_or(std::string())))
            userfiles::MoveAside(path);
    }
}

void UserIndicatorList::DeleteOrphanScripts() const { std::ranges::for_each(FindOrphanScripts(), DeleteScriptFiles); }
