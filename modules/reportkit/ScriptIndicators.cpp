/*
 * Keeps the indicators that the user writes as scripts and calculates them for lists of
 * instruments. Each has an entry file with its name, type and description beside its script; the
 * records read from these, together with the built-in figures, form the container that the manager
 * library works on. Scripts are compiled when a value is first asked for and kept by script name.
 * An indicator may use figures and other indicators, so calculating one calls itself for each of
 * its parameters. A script whose run fails is stopped until it is explicitly released.
 */
#include "modules/reportkit/ScriptIndicators.h"

#include "platform/base/Base.h"
#include "platform/base/Decimals.h"
#include "platform/base/UserFiles.h"

#include <utility>

namespace
{

constexpr char ManagerFile[] = "DAVererav\\IndicatorDesk.dll";
constexpr char ScriptEnding[] = ".py", EntryEnding[] = ".txt";
constexpr char OwnGroup[] = "我的指标";
constexpr int Unreadable = -1; // the kind of a record that only keeps its script from being deleted
constexpr int FloatingDecimals = 2;

// The lines of an entry file in the order in which Save writes them. EndLine is what follows the
// last line break, so its presence shows that the description line was finished.
enum EntryLine { NameLine, TypeLine, DescriptionLine, EndLine };

template <typename Function>
Function* FindEntry(const char* name)
{
    // The library is never released here, so the function pointers stay valid after the call.
    const HMODULE manager = LoadLibrary(ManagerFile);
    return manager ? GetProcAddressAs<Function*>(manager, name) : nullptr;
}

// These characters mark references in a formula and columns in a scheme.
bool IsGoodName(std::string_view name)
{
    // ReadNewEntries trims names, so one with blanks at its ends would come back changed. An
    // underscore would also cut the name short in ScriptOf.
    return !name.empty() && userfiles::IsName(name) && text::Trim(name) == name && text::FindAnyOf(name, "_{}|") == name.npos;
}

size_t CountParameters(std::string_view script, const std::string& function)
{
    // The function has to start a line after the first. "def fun1(a, b)" has one comma and counts
    // 2; "def fun1()" ends at the bracket and counts 0. Commas are simply counted, so default
    // values must not contain any.
    const size_t open = script.find("\ndef " + function + "(");
    const std::string_view list = open == script.npos ? "" : script.substr(open, script.find(')', open) - open);
    return list.ends_with('(') || list.empty() ? 0 : static_cast<size_t>(std::ranges::count(list, ',')) + 1;
}

// Python tells only when it runs that a name is misspelt or a loop has no end. What depends on the figures may fail here.
bool PassesTrial(IIndexCalcParticle& calculator, size_t parameterCount, std::string& error)
{
    // A single call in which each parameter is the number 1.
    const std::vector<CalcValue> call[] = { std::vector(parameterCount, CalcValue { CalcFloating, 1 }) };
    std::vector<CalcOutcome> outcomes;
    if (!calculator.RunAll(call, CalcText, outcomes, error))
        return false;
    const std::string& failure = outcomes.front().error;
    // Only errors that no other figures could cure refuse the script. A division by zero, for
    // instance, may come from the ones of the trial and passes.
    if (failure.starts_with("NameError") || failure.starts_with("AttributeError: module"))
        error = failure;
    return error.empty();
}

std::unique_ptr<IndexBase> RecordOf(const DeskIndex& figure)
{
    std::unique_ptr<IndexBase> record;
    if (figure.record == DeskIndex::QuoteRecord) {
        record = std::make_unique<HqIndex>();
        record->kind = IndexBase::Quote;
    } else {
        auto system = std::make_unique<SysIndex>();
        system->group = figure.group;
        record = std::move(system);
    }
    record->name = figure.name;
    return record;
}

} // namespace

CScriptIndicators::CScriptIndicators(std::string folder, std::vector<DeskIndex> figures)
    : m_folder(std::move(folder)), m_figures(std::move(figures))
{
    for (const DeskIndex& figure : m_figures)
        m_figureRecords.push_back(RecordOf(figure));
    // Comes after the records of the figures, because ReadNewEntries refuses names that a figure
    // already has.
    ReadNewEntries();
}

void CScriptIndicators::Manage(CWnd& owner)
{
    const auto show = FindEntry<decltype(ShowIndicatorDesk)>("ShowIndicatorDesk");
    if (!show) {
        owner.MessageBox("无法加载IndicatorDesk.dll", "错误", MB_ICONERROR);
        return;
    }
    files::CreateFolder(m_folder);
    show(this);
    // This also drops what was compiled from scripts that may have been edited in the manager.
    m_scripts.clear(); // one that was stopped gets another try
}

std::vector<DeskIndex> CScriptIndicators::AsColumns()
{
    std::vector<DeskIndex> columns;
    for (const UsrIndex& own : m_own) {
        // Each column shares ownership of this object, so it lives as long as a column does. It
        // must itself be held by a shared_ptr, or shared_from_this throws.
        if (own.kind == IndexBase::User)
            columns.push_back({ .group = OwnGroup, .name = own.name, .scripts = shared_from_this() });
    }
    return columns;
}

// ---- The container

// Also those that another terminal of this user has saved meanwhile.
void CScriptIndicators::ReadNewEntries()
{
    std::vector<files::Entry> entries = files::Find(PathOf("fun*", EntryEnding));
    // Oldest first, so that of two entries with the same name the later one wins in the loop
    // below.
    std::ranges::stable_sort(entries, {}, &files::Entry::modified);
    for (const files::Entry& entry : entries) {
        const std::string scriptName = entry.name.substr(0, entry.name.size() - std::strlen(EntryEnding));
        // Unreadable entries have records as well, so no file is read twice.
        if (std::ranges::find(m_own, scriptName, &UsrIndex::scriptName) != m_own.end())
            continue;
        const std::string content = files::Read(PathOf(scriptName, EntryEnding)).value_or("");
        const auto lines = text::Split(content, '\n');
        const std::string name(lines.size() > EndLine ? text::Trim(lines[NameLine]) : "");
        // The older record gives up its name before Find is asked below; otherwise the newer entry
        // would be refused as a duplicate. The record itself stays in the list.
        if (UsrIndex* older = FindOwn(name)) {
            older->kind = Unreadable;
            older->name.clear();
        }
        const bool isSound = IsGoodName(name) && !Find(name);

        UsrIndex& own = m_own.emplace_back();
        own.scriptName = scriptName;
        own.kind = isSound ? IndexBase::User : Unreadable;
        if (!isSound)
            continue;
        own.name = name;
        own.dataType = text::ToInt(lines[TypeLine]);
        own.description = text::Trim(lines[DescriptionLine]);
    }
}

// Unreadable records have empty names, so a search for an empty name would find one of them. It
// gives null instead.
UsrIndex* CScriptIndicators::FindOwn(const std::string& name)
{
    const auto found = std::ranges::find(m_own, name, &UsrIndex::name);
    return name.empty() || found == m_own.end() ? nullptr : &*found;
}

// Figures come first: their names can't be taken by an indicator.
IndexBase* CScriptIndicators::Find(const std::string& name)
{
    const auto figure = std::ranges::find(m_figureRecords, name, &IndexBase::name);
    return figure != m_figureRecords.end() ? figure->get() : FindOwn(name);
}

// The pointers lead into this object's own records. The caller must not delete them, and that of
// an indicator ends when Delete removes it.
void CScriptIndicators::GetAll(std::vector<IndexBase*>& records)
{
    ReadNewEntries();
    for (UsrIndex& own : m_own)
        records.push_back(&own);
    for (const auto& record : m_figureRecords)
        records.push_back(record.get());
}

int CScriptIndicators::Delete(const std::string& name, std::string& error)
{
    const UsrIndex* own = FindOwn(name);
    const std::string path = own ? PathOf(own->scriptName, EntryEnding) : "";
    // A file that is already gone counts as deleted, as another terminal may have removed it. If
    // deleting fails the record stays; without it ReadNewEntries would bring the indicator back
    // from the file.
    if (!own || (files::Exists(path) && !files::Delete(path))) {
        error = "无法删除指标: " + (own ? files::LastErrorText() : name);
        return false;
    }
    m_own.remove_if([own](const UsrIndex& other) { return &other == own; });
    return true;
}

int CScriptIndicators::Compile(const std::vector<std::string>& references, const std::string& scriptName, std::string& error)
{
    // A missing reference is reported before anything is compiled, and with its name.
    for (const std::string& name : references) {
        if (!Find(name)) {
            error = "没有这个指标: " + name;
            return false;
        }
    }
    const std::string path = PathOf(scriptName, ScriptEnding);
    const Calculator calculator(CreateIndexCalcParticle(), DeleteIndexCalcParticle);
    // The script name is also the name of the function in it, which is how the parameters are
    // counted. This calculator serves only the test; values come from the one that ScriptOf makes.
    return calculator->Compile(path, error) && PassesTrial(*calculator, CountParameters(files::Read(path).value_or(""), scriptName), error);
}

int CScriptIndicators::Save(const std::string& name, const std::string& description, int dataType,
    const std::vector<std::string>& references, const std::string& scriptName, std::string& error)
{
    UsrIndex* own = FindOwn(name);
    // The order matters: the file is written in the last condition, so only when each check before
    // it has passed. An existing indicator of the user with this name is replaced, while the name
    // of a figure is refused.
    if (!IsGoodName(name))
        error = "指标名不能含有 _ { } | ,首尾不能有空格";
    else if (!own && Find(name))
        error = "已有同名的系统指标";
    else if (std::ranges::find(references, name) != references.end())
        error = "指标不能引用它自己";
    else if (!files::Replace(
                 PathOf(scriptName, EntryEnding), text::Format("%s\r\n%d\r\n%s\r\n", name.c_str(), dataType, description.c_str())))
        error = "无法保存指标: " + files::LastErrorText();
    else
        error.clear();
    // Up to here no record has changed, so a failed write leaves the indicator as it was.
    if (!error.empty())
        return false;

    if (own)
        files::Delete(PathOf(own->scriptName, EntryEnding));
    else
        own = &m_own.emplace_back();
    own->kind = IndexBase::User;
    own->name = name;
    own->description = description;
    own->dataType = dataType;
    own->scriptName = scriptName;
    return true;
}

// ---- Values

CScriptIndicators::Script& CScriptIndicators::ScriptOf(const UsrIndex& indicator)
{
    // The entry is made before the script is tried. A failure thus stays in the map without a
    // calculator and is not repeated for each refresh, until Manage or LetStoppedRun removes it.
    const auto [entry, isNew] = m_scripts.try_emplace(indicator.scriptName);
    Script& script = entry->second;
    if (!isNew)
        return script;

    // A script that is cut shows no values; the manager says why when it is opened there.
    const std::string path = PathOf(indicator.scriptName, ScriptEnding);
    const auto getMapping = FindEntry<decltype(GetIdxNameMapping)>("GetIdxNameMapping");
    Calculator calculator(CreateIndexCalcParticle(), DeleteIndexCalcParticle);
    std::vector<std::string> tokens;
    std::string error;
    const bool isWhole = files::Read(path).value_or("").find("\n#END_PSEUDOCODE") != std::string::npos;
    if (!getMapping || !isWhole || !calculator->Compile(path, error) || !getMapping(this, &indicator.name, &tokens))
        return script;
    // Drops the first character of the token and all from the first underscore on: "#Close_2"
    // gives "Close". The order of the tokens is the order of the arguments in ValuesOf.
    for (const std::string& token : tokens)
        script.parameters.emplace_back(text::TrimLeft(std::string_view(token).substr(1, text::Find(token, '_') - 1)));
    // Set last, since a calculator is the sign for ValuesOf that the script can run.
    script.calculator = std::move(calculator);
    return script;
}

// One for each instrument; of the type CalcNone where there is none.
std::vector<CalcValue> CScriptIndicators::ValuesOf(const std::string& name, std::span<const FigureSource> instruments)
{
    std::vector<CalcValue> values(instruments.size());
    // Built-in figures end the recursion; they are read directly from each instrument's records.
    if (const auto figure = std::ranges::find(m_figures, name, &DeskIndex::name); figure != m_figures.end()) {
        for (size_t row = 0; row < values.size(); ++row) {
            if (const std::optional<double> number = ValueOf(*figure, instruments[row]))
                values[row] = { CalcFloating, *number };
        }
        return values;
    }
    const UsrIndex* own = FindOwn(name);
    Script* script = own ? &ScriptOf(*own) : nullptr;
    // The flag stops circles: if A uses B and B uses A, the inner call for A returns empty values.
    // It has to be tested last, or a script without a calculator would stay marked as running.
    if (!script || !script->calculator || std::exchange(script->isRunning, true))
        return values;

    std::vector<std::vector<CalcValue>> calls(values.size());
    for (const std::string& parameter : script->parameters) {
        // Calculates one parameter for all instruments at once, then spreads it over the rows. Two
        // instruments and three parameters give two calls with three values each. The script
        // reference must survive the entries that this recursion adds to m_scripts.
        const std::vector<CalcValue> given = ValuesOf(parameter, instruments);
        for (size_t row = 0; row < calls.size(); ++row)
            calls[row].push_back(given[row]);
    }
    std::vector<CalcOutcome> outcomes;
    std::string error;
    // The type comes from a file and may be any number; the clamp brings it into the range of the
    // enum.
    script->calculator->RunAll(calls, static_cast<CalcType>(std::clamp<int>(own->dataType, CalcInteger, CalcText)), outcomes, error);
    script->isRunning = false;
    if (!error.empty()) {
        m_stopped += "\n" + name + ": " + error;
        // Without its calculator the script returns empty values from now on, so a failing run
        // isn't started again with each refresh.
        script->calculator.reset();
    }
    // A run that broke off may have fewer outcomes than there are instruments. The remaining rows,
    // and those with an error of their own, keep CalcNone.
    for (size_t row = 0; row < outcomes.size(); ++row) {
        if (outcomes[row].error.empty())
            values[row] = std::move(outcomes[row].value);
    }
    return values;
}

// Hands over the messages once and empties the store. Each begins with a line break, so they can
// follow a heading.
std::string CScriptIndicators::TakeStopped() { return std::exchange(m_stopped, {}); }

void CScriptIndicators::LetStoppedRun()
{
    // Scripts that never compiled go too and get another try; those that work stay compiled.
    std::erase_if(m_scripts, [](const auto& script) { return !script.second.calculator; });
}

std::vector<ScriptValue> CScriptIndicators::Evaluate(const std::string& name, std::span<const FigureSource> instruments)
{
    std::vector<ScriptValue> shown;
    // One result for each instrument, in the given order. Texts and missing values carry no
    // number, floating numbers are shown with two decimals and the remaining types with none.
    for (CalcValue& value : ValuesOf(name, instruments)) {
        if (value.type == CalcNone)
            shown.push_back({ {}, UnknownFigure });
        else if (value.type == CalcText)
            shown.push_back({ {}, std::move(value.text) });
        else
            shown.push_back({ value.number, text::Fixed(value.number, value.type == CalcFloating ? FloatingDecimals : 0) });
    }
    return shown;
}
