/*
 * Loads, checks and saves indicator templates and the bindings of instruments to them. Loading
 * repairs or drops entries and then writes the cleaned lists back. Templates must be loaded first,
 * because a binding is kept only if its template is found in g_templates.
 */
#include "data/pages/IndicatorTemplates.h"

#include "data/pages/SpecialCharts.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "modules/formulacalc/CalcInterface.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"

#include <algorithm>
#include <climits>

std::vector<TemplateRecord> g_templates;
std::vector<TemplateBindRecord> g_templateBinds;

namespace
{

std::string TemplateFile() { return g_strUserPath + "PriPack.dat"; }
std::string BindFile() { return g_strUserPath + "PriBand.dat"; }

template <size_t Size>
void TrimField(char (&field)[Size])
{
    // The text is copied into a string first, since the trimmed view points into the field that
    // SetField overwrites. Size - 1 leaves out the last byte.
    text::SetField(field, std::string(text::Trim(text::Field(field, Size - 1))));
}

bool IsSoundTemplate(const TemplateRecord& record) { return userfiles::IsName(text::Field(record.name)); }
bool IsSoundBind(const TemplateBindRecord& record)
{
    return record.market >= 0 && record.market <= UCHAR_MAX && userfiles::IsName(text::Field(record.templateName));
}

bool IsKnown(std::string_view name) { return g_formulas->GetIndexInfo(IndicatorFormula, name) || FindSpecialChart(name); }

// Changes the record as it checks it: names are trimmed and unknown indicators replaced. A name
// already in g_templates is refused in any letter case, so the first of two equal templates stays.
bool IsUsable(TemplateRecord& record)
{
    TrimField(record.name);
    if (!record.name[0] || FindTemplate(text::Field(record.name)) >= 0 || record.paneCount < 0 || record.paneCount > 10)
        return false;
    for (int i = 0; i < 10; ++i) {
        char(&name)[32] = record.indicators[i];
        TrimField(name);
        // Of the panes in use, only the first may be without a name. Beyond paneCount empty names
        // do no harm.
        if (!name[0] && i > 0 && i < record.paneCount)
            return false;
        if (name[0] && !IsKnown(text::Field(name)))
            text::SetField(name, i == 0 ? "MA" : "MACD");
    }
    return true;
}

} // namespace

void LoadPriPack()
{
    g_templates.clear();
    // Without the formula engine names can't be checked, so the file stays untouched.
    if (!g_formulas)
        return;
    // The user's own default set comes first. The one in the home folder is copied only if there
    // is still no file.
    for (const std::string& folder : { g_strUserPath, g_strHomePath }) {
        if (!files::Exists(TemplateFile()))
            files::Copy(folder + "PriPack_def.dat", TemplateFile());
    }
    const auto stored = userfiles::ReadRecords(TemplateFile(), MostTemplates, IsSoundTemplate);
    for (TemplateRecord& record : stored.value_or(std::vector<TemplateRecord>())) {
        if (!IsUsable(record)) {
            // Saving below drops this record from the file, so the copy has to be made before
            // that.
            userfiles::KeepCopy(TemplateFile());
            continue;
        }
        // The file holds the period plus 1, so -1 in memory is stored as 0. A stored 5 becomes 4
        // here and 5 again on saving; a stored 40 is limited to 11.
        record.period = static_cast<std::int16_t>(std::clamp(record.period - 1, -1, 11));
        g_templates.push_back(record);
    }
    // Saved only if the file was read. After a failed read the list is empty and would replace
    // what is there.
    if (stored)
        SavePriPack();
}

void LoadPriBand()
{
    g_templateBinds.clear();
    const auto stored = userfiles::ReadRecords(BindFile(), MostTemplateBinds, IsSoundBind);
    for (TemplateBindRecord& record : stored.value_or(std::vector<TemplateBindRecord>())) {
        TrimField(record.code);
        TrimField(record.templateName);
        if (record.code[0] && FindTemplate(text::Field(record.templateName)) >= 0)
            g_templateBinds.push_back(record);
    }
    // If the templates could not be read, all bindings seem to lead nowhere. Their file must stay as it is then.
    if (stored && g_formulas && files::Exists(TemplateFile()))
        SavePriBand();
}

bool SavePriPack()
{
    // The periods are raised in a copy, so that the templates in memory keep theirs.
    std::vector<TemplateRecord> records = g_templates;
    for (TemplateRecord& record : records)
        ++record.period;
    return userfiles::WriteRecords(TemplateFile(), records);
}

bool SavePriBand() { return userfiles::WriteRecords(BindFile(), g_templateBinds); }

int FindTemplate(std::string_view name)
{
    // An empty name finds nothing, not even a record whose name is empty.
    const auto found = std::ranges::find_if(
        g_templates, [name](const TemplateRecord& record) { return !name.empty() && text::EqualNoCase(text::Field(record.name), name); });
    return found == g_templates.end() ? -1 : static_cast<int>(found - g_templates.begin());
}

int FindBoundTemplate(const CodeRecord* code)
{
    // The first binding with this code wins, and a null code matches none. The result is also -1
    // if the bound template no longer exists.
    const auto found =
        std::ranges::find_if(g_templateBinds, [code](const TemplateBindRecord& bind) { return code && HaveSameCode(bind, *code); });
    return found == g_templateBinds.end() ? -1 : FindTemplate(text::Field(found->templateName));
}
