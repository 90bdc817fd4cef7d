#include "modules/formulacalc/FormulaBook.h"

#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Steps.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"

#include <algorithm>

namespace
{

constexpr size_t maximumTexts = 30000;

// The colours in which charts repaint price bars; red in the low byte.
constexpr std::uint32_t palette[] = {
    0x0000A8, 0xA80000, 0x00A800, 0xA8A800, 0x808080, 0xA800A8, 0x969696, 0x0040A8, 0x549600, 0xC0C000, 0x969696, 0x0040A8, 0x5454FC, 0xFC54FC,
    0x54FCFC, 0xC0C0C0, 0xFFFF00,
};

int NearestInPalette(std::uint32_t color)
{
    const auto distance = [color](std::uint32_t other) {
        int sum = 0;
        for (int shift = 0; shift < 24; shift += 8) {
            const int apart = static_cast<int>(color >> shift & 0xFF) - static_cast<int>(other >> shift & 0xFF);
            sum += apart * apart;
        }
        return sum;
    };
    return static_cast<int>(
        std::min_element(std::begin(palette), std::end(palette), [&](auto a, auto b) { return distance(a) < distance(b); }) - palette);
}

std::vector<std::string> ParameterNames(const tag_INDEXINFO& info)
{
    std::vector<std::string> names;
    for (int i = 0; i < info.parameterCount; ++i)
        names.push_back(info.parameters[i].name);
    return names;
}

// The file has the standard values alone; what the user has set stays with its parameter.
void TakeValues(tag_INDEXINFO& info, const tag_INDEXINFO& before)
{
    for (FormulaParameter& parameter : info.parameters) {
        const auto same = std::ranges::find_if(
            before.parameters, [&](const FormulaParameter& one) { return text::EqualNoCase(one.name, parameter.name); });
        if (!parameter.name.empty() && same != std::end(before.parameters))
            parameter.TakeValues(*same);
    }
}

// Each parameter has one mark, or the form could not return its value.
bool IsCompleteForm(const tag_INDEXINFO& info, std::string_view form)
{
    int marks = 0;
    for (size_t at = 0; (at = text::Find(form, "Param#", at)) != std::string_view::npos; ++at)
        ++marks;
    return marks == info.parameterCount;
}

std::string MakeForm(const tag_INDEXINFO& info)
{
    std::string form;
    for (int i = 0; i < info.parameterCount; ++i)
        form += (i ? "\r\n" : "") + info.parameters[i].name + "：Param#" + std::to_string(i + 1);
    return form;
}

std::string ParameterSection(int kind, const tag_INDEXINFO& info) { return text::Format("%d.%s", kind, info.code.c_str()); }

constexpr size_t MostNameBytes = 15; // of a line

// Whatever they are called, and wherever they stand.
bool AreSame(FormulaText a, FormulaText b)
{
    for (FormulaText* formula : { &a, &b }) {
        formula->info.code.clear();
        formula->info.number = -1;
        formula->info.status &= NeedsStatistics;
    }
    return WriteFormulas({ a }) == WriteFormulas({ b });
}

// Whether no line of the file gets lost when the formulas are written again.
bool HoldsAll(const std::vector<FormulaText>& formulas, std::string_view file)
{
    const std::string written = WriteFormulas(formulas);
    std::set<std::string_view> lines;
    for (std::string_view line : text::Split(written, '\n'))
        lines.insert(text::TrimRight(line, " \r"));
    return std::ranges::all_of(
        text::Split(file, '\n'), [&](std::string_view line) { return lines.contains(text::TrimRight(line, " \r")); });
}

// "KDJ" is followed by "KDJ-2", and that by "KDJ-3".
std::string NextCode(std::string_view code)
{
    const size_t sign = text::FindLast(code, '-');
    const std::string_view digits = sign == std::string_view::npos ? "" : code.substr(sign + 1);
    const bool isCounted = !digits.empty() && digits.size() < 4 && digits.find_first_not_of("0123456789") == std::string_view::npos;
    const std::string ending = "-" + std::to_string(isCounted ? text::ToInt(digits) + 1 : 2);
    return std::string(text::Cut(isCounted ? code.substr(0, sign) : code, MaximumCode - ending.size())) + ending;
}

} // namespace

CFormulaBook::CFormulaBook()
{
    for (int kind = 0; kind < FormulaKinds; ++kind)
        m_records[kind].reserve(MaximumFormulas);
}

bool CFormulaBook::Load(std::string_view installFolder, std::string_view userFolder)
{
    for (int kind = 0; kind < FormulaKinds; ++kind) {
        m_records[kind].clear();
        m_entries[kind].clear();
        m_groups[kind].clear();
        m_numbers[kind].clear();
    }
    m_texts.clear();
    m_userFolder = userFolder;

    const std::string folder = std::string(installFolder) + "formula\\";
    for (const files::Entry& file : files::Find(folder + "*.txt")) {
        for (FormulaText& formula : ReadFormulas(files::Read(folder + file.name).value_or("")))
            Place(std::move(formula), true);
    }
    LoadOwn();
    WriteTexts();
    LoadParameters();
    return GetCount(IndicatorFormula) > 0;
}

bool CFormulaBook::IsKnown(int kind, int number) const
{
    return kind >= 0 && kind < FormulaKinds && number >= 0 && number < GetCount(kind) && !m_records[kind][number].code.empty()
        && !m_records[kind][number].IsDeleted();
}

int CFormulaBook::GetCount(int kind) const { return kind >= 0 && kind < FormulaKinds ? static_cast<int>(m_records[kind].size()) : 0; }

tag_INDEXINFO* CFormulaBook::GetFirst(int kind) { return GetCount(kind) > 0 ? m_records[kind].data() : nullptr; }

tag_INDEXINFO* CFormulaBook::Get(int kind, int number) { return IsKnown(kind, number) ? &m_records[kind][number] : nullptr; }

int CFormulaBook::Find(int kind, std::string_view code) const
{
    if (kind < 0 || kind >= FormulaKinds)
        return -1;
    const auto found = m_numbers[kind].find(code);
    return found == m_numbers[kind].end() ? -1 : found->second;
}

const formula::CFormula* CFormulaBook::GetCompiled(int kind, int number) const
{
    return IsKnown(kind, number) ? m_entries[kind][number].compiled.get() : nullptr;
}

FormulaText CFormulaBook::GetText(int kind, int number) const
{
    if (number < 0 || number >= GetCount(kind))
        return {};
    const Entry& entry = m_entries[kind][number];
    FormulaText formula { m_records[kind][number], entry.groupName, entry.text };
    formula.info.formText = entry.form;
    return formula;
}

bool CFormulaBook::IsUnused(int kind, int number) const
{
    return number >= FirstOwn && number < MaximumFormulas && (number >= GetCount(kind) || m_records[kind][number].code.empty());
}

// Those that nobody ever had come first, then those of deleted formulas. A new formula never gets one that a scheme names, not even where
// its owner is unknown: the user may have put back an older file.
int CFormulaBook::FreeNumber(int kind, int wanted) const
{
    if (IsUnused(kind, wanted))
        return wanted;
    const std::set<int> named = getNamedNumbers ? getNamedNumbers(kind) : std::set<int>();
    int next = std::max(GetCount(kind), FirstOwn);
    while (named.contains(next))
        ++next;
    if (next < MaximumFormulas)
        return next;
    for (int number = FirstOwn; number < MaximumFormulas; ++number) {
        if (!IsKnown(kind, number) && !named.contains(number))
            return number;
    }
    return -1;
}

std::string CFormulaBook::FreeCode(int kind, std::string_view wanted) const
{
    std::string code(wanted);
    while (Find(kind, code) >= 0)
        code = NextCode(code);
    return code;
}

int CFormulaBook::Put(FormulaText formula)
{
    TakeNewerOwn();
    std::vector<FormulaText> before = GetOwn(true);
    const int number = Enter(std::move(formula));
    return number < 0 || KeepOwn(std::move(before)) ? number : NotWritten;
}

// Under its number if that is one of the user's own or free.
int CFormulaBook::Enter(FormulaText formula)
{
    const int kind = formula.info.kind;
    if (kind >= FormulaKinds || formula.info.code.size() > MaximumCode || !IsFormulaCode(formula.info.code))
        return -1;
    const int number = IsOwn(kind, formula.info.number) ? int { formula.info.number } : FreeNumber(kind, formula.info.number);
    const int same = Find(kind, formula.info.code);
    if (number < 0 || (same >= 0 && same != number))
        return -1;
    formula.info.number = static_cast<std::int16_t>(number);
    Place(std::move(formula), false);
    return number;
}

bool CFormulaBook::Delete(int kind, int number)
{
    TakeNewerOwn();
    if (!IsOwn(kind, number))
        return false;
    std::vector<FormulaText> before = GetOwn(true);
    tag_INDEXINFO& info = m_records[kind][number];
    m_numbers[kind].erase(info.code);
    info.status |= DeletedFormula;
    return KeepOwn(std::move(before));
}

FormulaImport CFormulaBook::Import(std::vector<FormulaText> formulas, const FormulaDoubleRule& rule)
{
    TakeNewerOwn();
    std::vector<FormulaText> before = GetOwn(true);
    std::erase_if(formulas, [](const FormulaText& formula) { return formula.info.IsDeleted(); });
    // Schemes that move with them keep numbers, so no other one may take a number before its owner has come.
    std::ranges::stable_partition(
        formulas, [this](const FormulaText& formula) { return IsUnused(formula.info.kind, formula.info.number); });
    FormulaImport result;
    for (FormulaText& formula : formulas) {
        const int kind = formula.info.kind;
        const int number = ImportOne(std::move(formula), rule, result);
        if (number >= 0 && result.number < 0) {
            result.kind = kind;
            result.number = number;
        }
    }
    return KeepOwn(std::move(before)) ? result : FormulaImport { .isWritten = false };
}

// The answer is its number; -1 when it stays out.
int CFormulaBook::ImportOne(FormulaText formula, const FormulaDoubleRule& rule, FormulaImport& result)
{
    const int kind = formula.info.kind;
    const int same = Find(kind, formula.info.code);
    // It may have come before, and got another name then.
    std::string code = formula.info.code;
    int known = same;
    while (known >= 0 && !AreSame(GetText(kind, known), formula))
        known = Find(kind, code = NextCode(code));
    if (known >= 0) {
        ++result.known;
        return known;
    }

    const FormulaDouble answer = rule && IsOwn(kind, same) ? rule(formula.info.code) : FormulaDouble::KeepBoth;
    if (answer == FormulaDouble::LeaveOut) {
        ++result.leftOut;
        return -1;
    }
    const bool replaces = answer == FormulaDouble::Replace;
    formula.info.status &= NeedsStatistics;
    if (replaces) {
        formula.info.number = static_cast<std::int16_t>(same);
        TakeValues(formula.info, m_records[kind][same]);
    } else {
        formula.info.code = code;
        const auto back = std::ranges::find_if(
            m_records[kind], [&code](const tag_INDEXINFO& known) { return known.IsDeleted() && !code.empty() && known.code == code; });
        if (back != m_records[kind].end()) { // the user's schemes still name its number
            formula.info.number = back->number;
            SetFree(kind, back->number);
        } else if (!IsUnused(kind, formula.info.number)) {
            formula.info.number = -1;
        }
    }
    const int number = Enter(std::move(formula));
    ++(number < 0 ? result.refused : replaces ? result.replaced : result.added);
    result.renamed += number >= 0 && same >= 0 && !replaces;
    result.faulty += number >= 0 && m_records[kind][number].status & FaultyFormula;
    return number;
}

std::unique_ptr<formula::CFormula> CFormulaBook::Check(const FormulaText& formula, formula::Error& error)
{
    auto compiled = formula::CFormula::Compile(formula.text, ParameterNames(formula.info), {}, &error);
    if (compiled)
        compiled->PutSignalsFirst(static_cast<FormulaKind>(formula.info.kind));
    return compiled;
}

void CFormulaBook::SetFree(int kind, int number)
{
    tag_INDEXINFO& info = m_records[kind][number];
    if (Find(kind, info.code) == number)
        m_numbers[kind].erase(info.code);
    info = {};
    info.number = static_cast<std::int16_t>(number);
    info.kind = static_cast<std::uint8_t>(kind);
    info.status = DeletedFormula;
    m_entries[kind][number] = {};
}

void CFormulaBook::SetOwnFree()
{
    for (int kind = 0; kind < FormulaKinds; ++kind) {
        for (int number = FirstOwn; number < GetCount(kind); ++number)
            SetFree(kind, number);
    }
}

// Into its number, which nobody else may have; a number that doesn't suit is left out.
void CFormulaBook::Place(FormulaText formula, bool isShipped)
{
    const int kind = formula.info.kind;
    const int number = formula.info.number;
    if (kind >= FormulaKinds || number < (isShipped ? 0 : FirstOwn) || number >= (isShipped ? FirstOwn : MaximumFormulas))
        return;
    const int same = Find(kind, formula.info.code);
    if (same >= 0 && same != number && !formula.info.IsDeleted())
        return;

    while (GetCount(kind) <= number) {
        m_records[kind].emplace_back();
        m_entries[kind].emplace_back();
        SetFree(kind, GetCount(kind) - 1);
    }
    SetFree(kind, number);
    tag_INDEXINFO& info = m_records[kind][number];
    Entry& entry = m_entries[kind][number];
    info = std::move(formula.info);
    info.status &= DeletedFormula | NeedsStatistics;
    if (isShipped)
        info.status |= ShippedFormula;
    info.group = static_cast<std::uint8_t>(GroupOf(kind, formula.groupName));
    entry = { std::move(formula.text), std::move(info.formText), std::move(formula.groupName), nullptr };
    const bool isDescribed = IsCompleteForm(info, entry.form) && (isShipped || !HasFormOfAnother(kind, entry));
    info.formText = isDescribed ? entry.form : MakeForm(info);
    if (!info.IsDeleted())
        m_numbers[kind][info.code] = number;
    Compile(info, entry);
    KeepParameters(kind, number);
}

// The copy of a shipped formula brings along the words that tell what that one does. They are wrong once the user has made another
// formula of it, and he can't change them.
bool CFormulaBook::HasFormOfAnother(int kind, const Entry& entry) const
{
    bool isOfAnother = false;
    for (int number = 0; number < std::min(FirstOwn, GetCount(kind)); ++number) {
        const Entry& shipped = m_entries[kind][number];
        if (shipped.form != entry.form)
            continue;
        if (shipped.text == entry.text)
            return false;
        isOfAnother = true;
    }
    return isOfAnother;
}

void CFormulaBook::Compile(tag_INDEXINFO& info, Entry& entry)
{
    entry.compiled = formula::CFormula::Compile(
        entry.text, ParameterNames(info), [this](std::string_view text) { return KeepText(text); }, nullptr);
    info.lineCount = 0;
    if (!entry.compiled) {
        info.status |= FaultyFormula;
        return;
    }
    entry.compiled->PutSignalsFirst(static_cast<FormulaKind>(info.kind));
    if (entry.compiled->usesFuture)
        info.status |= UsesFutureData;
    for (const formula::Output& output : entry.compiled->outputs) {
        FormulaLine& line = info.lines[info.lineCount++];
        line.style = info.kind == ColorBarFormula ? NearestInPalette(output.color) : output.style;
        line.color = output.color;
        line.width = output.width;
        line.command = output.command;
        line.name = !output.name.empty() ? output.name : (output.command ? "NOTEXT" : "OUT") + std::to_string(output.place);
        line.name = text::Cut(line.name, MostNameBytes);
        line.parameter = output.parameter;
    }
}

std::string FormulaLine::GetName(std::span<const float> parameters) const
{
    if (parameter < 0 || parameter >= std::ssize(parameters))
        return name;
    return std::string(text::Cut(name + text::Format("%g", static_cast<double>(parameters[parameter])), MostNameBytes));
}

int CFormulaBook::GroupOf(int kind, const std::string& name)
{
    const std::string group = name.empty() ? "其他类型" : name;
    std::vector<std::string>& groups = m_groups[kind];
    const auto known = std::find(groups.begin(), groups.end(), group);
    if (known == groups.end() && groups.size() == 255)
        return 254;
    if (known == groups.end()) {
        groups.push_back(group);
        return static_cast<int>(groups.size()) - 1;
    }
    return static_cast<int>(known - groups.begin());
}

// Texts reach the charts by number, through a file. The numbers are given anew at each start.
int CFormulaBook::KeepText(std::string_view text)
{
    const std::string kept(text::Cut(text, FormulaTextBytes - 2));
    const auto known = std::find(m_texts.begin(), m_texts.end(), kept);
    if (known != m_texts.end())
        return static_cast<int>(known - m_texts.begin());
    if (m_texts.size() == maximumTexts)
        return -1;
    m_texts.push_back(kept);
    return static_cast<int>(m_texts.size()) - 1;
}

bool CFormulaBook::WriteTexts() const
{
    std::string bytes(m_texts.size() * FormulaTextBytes, '\0');
    for (size_t i = 0; i < m_texts.size(); ++i)
        std::copy(m_texts[i].begin(), m_texts[i].end(), bytes.begin() + static_cast<std::ptrdiff_t>(i * FormulaTextBytes));
    if (m_userFolder.empty())
        return true; // nothing is kept
    const std::string path = m_userFolder + "PriText.dat";
    return files::Read(path) == bytes || files::Replace(path, bytes);
}

void CFormulaBook::LoadOwn()
{
    if (m_userFolder.empty())
        return;
    const auto holdsFormulas = [](std::string_view bytes) { return text::Trim(bytes, " \r\n").empty() || !ReadFormulas(bytes).empty(); };
    const std::string file = userfiles::ReadText(OwnFile(), holdsFormulas).value_or("");
    std::vector<FormulaText> formulas = ReadFormulas(file);
    bool isWhole = HoldsAll(formulas, file);

    SetOwnFree();
    // Those with a number and a name of their own keep them, in whatever order they stand; the others take what is left.
    std::vector<FormulaText> homeless;
    for (FormulaText& formula : formulas) {
        const int kind = formula.info.kind;
        if (IsUnused(kind, formula.info.number) && (formula.info.IsDeleted() || Find(kind, formula.info.code) < 0))
            Place(std::move(formula), false);
        else if (!formula.info.IsDeleted())
            homeless.push_back(std::move(formula));
    }
    for (FormulaText& formula : homeless) {
        formula.info.code = FreeCode(formula.info.kind, formula.info.code);
        if (IsOwn(formula.info.kind, formula.info.number))
            formula.info.number = -1;
        isWhole &= Enter(std::move(formula)) >= 0;
    }
    if (!isWhole)
        userfiles::KeepCopy(OwnFile());
    if (!homeless.empty())
        WriteOwn(); // schemes may name their numbers from now on
}

void CFormulaBook::TakeNewerOwn()
{
    if (m_userFolder.empty() || !userfiles::IsNewer(OwnFile()))
        return;
    SaveParameters(); // loading a formula sets it back to its standard values
    LoadOwn();
    LoadParameters();
}

std::vector<FormulaText> CFormulaBook::GetOwn(bool withDeleted) const
{
    std::vector<FormulaText> own;
    for (int kind = 0; kind < FormulaKinds; ++kind) {
        for (int number = FirstOwn; number < GetCount(kind); ++number) {
            if (IsKnown(kind, number) || (withDeleted && !m_records[kind][number].code.empty()))
                own.push_back(GetText(kind, number));
        }
    }
    return own;
}

// What the disk refuses leaves no trace, neither here nor in what the file gets as soon as there is room.
bool CFormulaBook::KeepOwn(std::vector<FormulaText> before)
{
    WriteTexts();
    files::CSteps steps;
    steps.Take(WriteOwn());
    if (steps.AreDone()) {
        for (const auto& [old, group, text] : before) {
            const tag_INDEXINFO* info = Get(old.kind, old.number);
            if (!info)
                continue;
            const bool isElsewhere = (info->flags ^ old.flags) & OverPriceBars;
            // The number of a deleted formula may have gone to another one.
            if (info->code == old.code ? isElsewhere || ParameterNames(*info) != ParameterNames(old) : !old.IsDeleted())
                onChanged(old, *info);
        }
        return true;
    }
    SetOwnFree();
    for (FormulaText& formula : before)
        Place(std::move(formula), false);
    WriteOwn();
    return steps.AreDone();
}

bool CFormulaBook::WriteOwn() const { return m_userFolder.empty() || userfiles::Write(OwnFile(), WriteFormulas(GetOwn(true))); }

void CFormulaBook::LoadParameters()
{
    if (m_userFolder.empty())
        return;
    const std::string file = m_userFolder + "formulaparameters.ini";
    if (!userfiles::ReadText(file, [](std::string_view bytes) { return bytes.empty() || bytes.find('[') != std::string_view::npos; }))
        return;
    for (const std::string& section : ini::Sections(file)) {
        const size_t point = text::Find(section, '.');
        const int kind = text::ToInt(section);
        const int number = point == std::string::npos ? -1 : Find(kind, std::string_view(section).substr(point + 1));
        tag_INDEXINFO* info = Get(kind, number);
        if (!info)
            continue;
        for (const ini::Entry& entry : ini::Entries(file, section)) {
            const auto values = text::Split(entry.value, ',');
            for (int i = 0; i < info->parameterCount; ++i) {
                FormulaParameter& parameter = info->parameters[i];
                if (!text::EqualNoCase(parameter.name, entry.key))
                    continue;
                for (size_t slot = 0; slot < std::min<size_t>(values.size(), FormulaSlots); ++slot)
                    parameter.values[slot] =
                        std::clamp(static_cast<float>(text::ToDouble(values[slot])), parameter.minimum, parameter.maximum);
            }
        }
        KeepParameters(kind, number);
    }
}

void CFormulaBook::KeepParameters(int kind, int number)
{
    const tag_INDEXINFO* info = Get(kind, number);
    if (!info)
        return;
    std::vector<std::array<float, FormulaSlots>>& kept = m_entries[kind][number].kept;
    kept.resize(static_cast<size_t>(info->parameterCount));
    for (size_t i = 0; i < kept.size(); ++i)
        std::ranges::copy(info->parameters[i].values, kept[i].begin());
}

bool CFormulaBook::SaveParameters() const
{
    if (m_userFolder.empty())
        return true;
    std::string bytes;
    for (int kind = 0; kind < FormulaKinds; ++kind) {
        for (int number = 0; number < GetCount(kind); ++number) {
            const tag_INDEXINFO& info = m_records[kind][number];
            const auto& kept = m_entries[kind][number].kept;
            std::string section;
            for (size_t i = 0; IsKnown(kind, number) && i < kept.size(); ++i) {
                const FormulaParameter& parameter = info.parameters[i];
                if (std::ranges::all_of(kept[i], [&](float value) { return value == parameter.standard; }))
                    continue;
                section += parameter.name + "=";
                for (int slot = 0; slot < FormulaSlots; ++slot)
                    section += (slot ? "," : "") + NumberText(kept[i][slot]);
                section += "\r\n";
            }
            if (!section.empty())
                bytes += "[" + ParameterSection(kind, info) + "]\r\n" + section;
        }
    }
    const std::string path = m_userFolder + "formulaparameters.ini";
    return userfiles::Write(path, bytes);
}
