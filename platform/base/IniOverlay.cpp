/*
 * Works out which keys differ between two documents and puts such a difference onto another one.
 * The difference is itself a settings document, with a marker as the value of deleted keys.
 */
#include "platform/base/IniOverlay.h"

#include "platform/base/IniDocument.h"
#include "platform/base/Text.h"

namespace ini
{

namespace
{

constexpr std::string_view Deleted = "\x18"; // as a value: nobody types this

// Visits copies of the names and values, without quotes around them, and of equal keys the first.
template <typename Action>
void ForEachKey(const CDocument& document, Action action)
{
    for (const std::string& section : document.SectionNames())
        for (const Entry& entry : document.Entries(section))
            action(section, entry.key, entry.value);
}

} // namespace

CDocument Difference(const CDocument& from, const CDocument& to)
{
    CDocument difference;
    ForEachKey(to, [&](const std::string& section, const std::string& key, std::string_view value) {
        const std::string_view old = from.Value(section, key);
        // The null check matters for a new key with an empty value, which would otherwise equal a
        // missing one.
        if (!old.data() || old != value)
            difference.Set(section, key, Quoted(value));
    });
    ForEachKey(from, [&](const std::string& section, const std::string& key, std::string_view) {
        if (!to.Value(section, key).data())
            difference.Set(section, key, Deleted);
    });
    return difference;
}

void Apply(const CDocument& difference, CDocument& document)
{
    ForEachKey(difference, [&](const std::string& section, const std::string& key, std::string_view value) {
        if (value == Deleted)
            document.Delete(section, key);
        else
            document.Set(section, key, Quoted(value));
    });
}

} // namespace ini
