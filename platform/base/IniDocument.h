#pragma once

// The lines of one settings file, each as it was read, and an index of its keys.

#include "platform/base/Ini.h"

#include <unordered_map>
#include <utility>

namespace ini
{

// A value to be written so that it reads back the same, blanks and quotes at its ends included.
std::string Quoted(std::string_view value);

class CDocument
{
public:
    CDocument() : CDocument(std::string_view()) {}
    explicit CDocument(std::string_view bytes);

    // The value without blanks and quotes around it; null data where there is no such key.
    std::string_view Value(std::string_view section, std::string_view key) const;

    // True when the document is another one afterwards.
    bool Set(std::string_view section, std::string_view key, std::string_view value);
    bool Delete(std::string_view section, std::string_view key);
    bool DeleteSection(std::string_view section);

    std::vector<std::string> SectionNames() const;
    std::vector<Entry> Entries(std::string_view section) const;
    std::string Bytes() const;

private:
    struct Line
    {
        std::string bytes; // with its line end
        size_t keyEnd = 0; // 0: a comment, a blank line or anything else that is no key
        size_t valueAt = 0;
        size_t valueSize = 0;

        explicit Line(std::string_view whole);
        std::string_view Key() const;
        std::string_view Value() const { return std::string_view(bytes).substr(valueAt, valueSize); }
    };
    struct Hash
    {
        using is_transparent = void;
        size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
    };
    template <typename Value>
    using Names = std::unordered_map<std::string, Value, Hash, std::equal_to<>>;

    struct Section
    {
        std::string header; // its line; empty for what stands above the first section
        std::string name;
        std::vector<Line> lines;
        Names<size_t> keys; // lower case, to the line; the first of equal ones counts

        void IndexKeys();
    };

    const Section* FindSection(std::string_view name) const;
    Section* FindSection(std::string_view name) { return const_cast<Section*>(std::as_const(*this).FindSection(name)); }
    void IndexSections();
    void EndLastLine();

    std::string m_lineEnd = "\r\n";
    std::vector<Section> m_sections;
    Names<size_t> m_names; // lower case; the first of equal ones counts
};

} // namespace ini
