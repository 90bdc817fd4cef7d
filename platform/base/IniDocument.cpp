/*
 * Splits a settings file into sections and lines that keep their exact bytes, and finds values
 * through indexes of folded names. The constructor cuts the bytes into lines, starts a section at
 * each header and then builds the indexes; Bytes joins everything again, so an unedited document
 * comes out as it went in. The indexes hold positions, not pointers, so whatever moves lines or
 * sections must index them anew. Of equal names the first counts, in lookups and in lists alike.
 */
#include "platform/base/IniDocument.h"

#include "platform/base/Text.h"

#include <array>

namespace ini
{

namespace
{

constexpr std::string_view Blanks = " \t\r\n";
constexpr size_t None = std::string_view::npos;
constexpr std::string_view Utf8Mark = "\xEF\xBB\xBF";

// A name in lower case, mostly without touching the heap.
class FoldedName
{
public:
    // Names of up to 64 bytes are folded in place, longer ones on the heap. The second byte of a
    // two-byte character may have the value of a capital letter, so it is copied untouched.
    explicit FoldedName(std::string_view name)
    {
        name = text::Trim(name, Blanks);
        if (name.size() > m_short.size()) {
            m_long = text::Lower(name);
            m_name = m_long;
            return;
        }
        for (size_t at = 0; at < name.size();) {
            const size_t bytes = text::CharBytes(name, at);
            const char byte = name[at];
            m_short[at] = bytes == 1 && byte >= 'A' && byte <= 'Z' ? static_cast<char>(byte + 32) : byte;
            if (bytes == 2)
                m_short[at + 1] = name[at + 1];
            at += bytes;
        }
        m_name = { m_short.data(), name.size() };
    }
    // The view may point into the object's own array, so a copy would refer to the original. A
    // temporary lasts to the end of the full expression, long enough for a lookup.
    FoldedName(const FoldedName&) = delete;
    FoldedName& operator=(const FoldedName&) = delete;

    operator std::string_view() const { return m_name; }

private:
    std::array<char, 64> m_short;
    std::string m_long;
    std::string_view m_name;
};

// Null data for a line that is no header. The last bracket closes the name, so "[ Main ] ; x"
// gives "Main" and "[a]b]" gives "a]b".
std::string_view SectionName(std::string_view line)
{
    line = text::Trim(line, Blanks);
    if (!line.starts_with('['))
        return {};
    size_t end = text::FindLast(line, ']');
    if (end == None && line.ends_with(']')) // behind half a character, which takes it for its other half
        end = line.size() - 1;
    return end == None ? std::string_view() : text::Trim(line.substr(1, end - 1), Blanks);
}

// A value must stay on its line.
std::string OneLine(std::string_view value)
{
    std::string line(value);
    for (char& byte : line)
        if (byte == '\r' || byte == '\n' || byte == '\0')
            byte = ' ';
    return line;
}

} // namespace

CDocument::Line::Line(std::string_view whole) : bytes(whole)
{
    const std::string_view line = text::TrimRight(whole, Blanks);
    const size_t equals = line.find('=');
    if (equals == None || text::TrimLeft(line, Blanks).starts_with(';') || text::Trim(line.substr(0, equals), Blanks).empty())
        return;

    // Positions are kept instead of views, since the bytes may move with the line. For Name = "A
    // B" the equals sign is at 5, the value at 8 and its size 3. The key is not blank, so keyEnd
    // is at least 1 and 0 stays free to mean no key.
    keyEnd = equals;
    std::string_view value = text::TrimLeft(line.substr(equals + 1), Blanks);
    // One pair of equal quotes goes, no more; Quoted relies on that.
    if (value.size() >= 2 && (value.front() == '"' || value.front() == '\'') && value.back() == value.front())
        value = value.substr(1, value.size() - 2);
    valueAt = value.empty() ? line.size() : static_cast<size_t>(value.data() - whole.data());
    valueSize = value.size();
}

std::string_view CDocument::Line::Key() const { return text::Trim(std::string_view(bytes).substr(0, keyEnd), Blanks); }

void CDocument::Section::IndexKeys()
{
    keys.clear();
    for (size_t at = 0; at < lines.size(); ++at)
        if (lines[at].keyEnd)
            keys.try_emplace(std::string(FoldedName(lines[at].Key())), at);
}

CDocument::CDocument(std::string_view bytes)
{
    // The first section has no name and takes what stands above the first header. It is there even
    // in an empty document, so m_sections.back() works everywhere.
    m_sections.emplace_back();
    if (bytes.starts_with(Utf8Mark)) {
        m_sections.back().header = Utf8Mark;
        bytes.remove_prefix(Utf8Mark.size());
    }
    // The first line end decides what new lines get. A file without any keeps the default.
    if (const size_t end = bytes.find('\n'); end != None && (end == 0 || bytes[end - 1] != '\r'))
        m_lineEnd = "\n";

    while (!bytes.empty()) {
        // Without a line end the search gives the largest number, and the minimum then takes all
        // that is left: of "a=1\nb=2" first 4 bytes, then 3. The loop condition keeps size() - 1
        // from wrapping round.
        const std::string_view line = bytes.substr(0, std::min(bytes.find('\n'), bytes.size() - 1) + 1);
        bytes.remove_prefix(line.size());
        if (const std::string_view name = SectionName(line); name.data())
            m_sections.push_back({ std::string(line), std::string(name), {}, {} });
        else
            m_sections.back().lines.emplace_back(line);
    }
    for (Section& section : m_sections)
        section.IndexKeys();
    IndexSections();
}

void CDocument::IndexSections()
{
    m_names.clear();
    // Starts behind the nameless section, so keys above the first header cannot be found by name.
    for (size_t at = 1; at < m_sections.size(); ++at)
        m_names.try_emplace(std::string(FoldedName(m_sections[at].name)), at);
}

const CDocument::Section* CDocument::FindSection(std::string_view name) const
{
    const auto found = m_names.find(std::string_view(FoldedName(name)));
    return found == m_names.end() ? nullptr : &m_sections[found->second];
}

// Looks only into the first section of that name. The view points into the line and holds until
// the document changes.
std::string_view CDocument::Value(std::string_view section, std::string_view key) const
{
    const Section* there = FindSection(section);
    if (!there)
        return {};
    const auto found = there->keys.find(std::string_view(FoldedName(key)));
    return found == there->keys.end() ? std::string_view() : there->lines[found->second].Value();
}

// Needed before text is added at the end, which would otherwise continue an unfinished last line.
// A lone byte order mark gets no line end, as the first line follows it directly. Adding at the
// end leaves the line's positions valid.
void CDocument::EndLastLine()
{
    Section& last = m_sections.back();
    std::string& line = last.lines.empty() ? last.header : last.lines.back().bytes;
    if (!line.empty() && !line.ends_with('\n') && line != Utf8Mark)
        line += m_lineEnd;
}

bool CDocument::Set(std::string_view section, std::string_view key, std::string_view value)
{
    const std::string written = OneLine(value);
    Section* there = FindSection(section);
    if (!there) {
        EndLastLine();
        const std::string name(text::Trim(section, Blanks));
        m_sections.push_back({ "[" + name + "]" + m_lineEnd, name, {}, {} });
        m_names.try_emplace(std::string(FoldedName(name)), m_sections.size() - 1);
        // Taken after push_back, which may have moved the sections.
        there = &m_sections.back();
    }

    const auto found = there->keys.find(std::string_view(FoldedName(key)));
    if (found != there->keys.end()) {
        Line& line = there->lines[found->second];
        // The raw text is compared, quotes included: setting 1 where "1" stands in quotes rewrites
        // the line, although both read the same.
        const std::string_view old = text::Trim(std::string_view(line.bytes).substr(line.keyEnd + 1), Blanks);
        if (old == text::Trim(written, Blanks))
            return false;
        const size_t lineEnd = text::TrimRight(line.bytes, "\r\n").size();
        // Keeps the key as it was spelled and the line's own end: "Width = 10\r\n" set to 20
        // becomes "Width =20\r\n". The line keeps its place, so the index still fits.
        line = Line(line.bytes.substr(0, line.keyEnd + 1) + written + line.bytes.substr(lineEnd));
        return true;
    }

    // Below the last line that says something, above the blank ones that part the sections.
    size_t at = there->lines.size();
    while (at > 0 && text::Trim(there->lines[at - 1].bytes, Blanks).empty())
        --at;
    if (there == &m_sections.back() && at == there->lines.size())
        EndLastLine();
    there->lines.insert(
        there->lines.begin() + static_cast<std::ptrdiff_t>(at), Line(std::string(text::Trim(key, Blanks)) + "=" + written + m_lineEnd));
    // No new index is needed: only blank lines were moved down, and they have no keys.
    there->keys.try_emplace(std::string(FoldedName(key)), at);
    return true;
}

bool CDocument::Delete(std::string_view section, std::string_view key)
{
    Section* there = FindSection(section);
    const FoldedName folded(key);
    if (!there || !there->keys.contains(std::string_view(folded)))
        return false;
    // All lines with this key go, since removing only the first would bring the next one to light.
    // The others move up, hence the new index.
    std::erase_if(there->lines, [&](const Line& line) { return line.keyEnd && FoldedName(line.Key()) == std::string_view(folded); });
    there->IndexKeys();
    return true;
}

bool CDocument::DeleteSection(std::string_view section)
{
    const FoldedName folded(section);
    const size_t before = m_sections.size();
    // The nameless section is spared even if the name asked for is empty.
    const auto first = m_sections.begin() + 1;
    m_sections.erase(
        std::remove_if(first, m_sections.end(), [&](const Section& there) { return FoldedName(there.name) == std::string_view(folded); }),
        m_sections.end());
    IndexSections();
    return m_sections.size() != before;
}

std::vector<std::string> CDocument::SectionNames() const
{
    std::vector<std::string> names;
    for (size_t at = 1; at < m_sections.size(); ++at)
        if (m_names.find(std::string_view(FoldedName(m_sections[at].name)))->second == at)
            names.push_back(m_sections[at].name);
    return names;
}

std::vector<Entry> CDocument::Entries(std::string_view section) const
{
    std::vector<Entry> entries;
    const Section* there = FindSection(section);
    for (size_t at = 0; there && at < there->lines.size(); ++at) {
        const Line& line = there->lines[at];
        if (line.keyEnd && there->keys.find(std::string_view(FoldedName(line.Key())))->second == at)
            entries.push_back({ std::string(line.Key()), std::string(line.Value()) });
    }
    return entries;
}

std::string CDocument::Bytes() const
{
    std::string bytes;
    for (const Section& section : m_sections) {
        bytes += section.header;
        for (const Line& line : section.lines)
            bytes += line.bytes;
    }
    return bytes;
}

// Reading takes off blanks and one pair of quotes, so a value that could lose something gets an
// outer pair to lose instead. A value that starts with a quote is wrapped even if it doesn't end
// with one.
std::string Quoted(std::string_view value)
{
    const bool asItIs = value.empty() || (text::Trim(value) == value && value.front() != '"' && value.front() != '\'');
    return asItIs ? std::string(value) : "\"" + std::string(value) + "\"";
}

} // namespace ini
