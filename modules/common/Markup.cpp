/*
 * Reads markup files into GBK text and turns that text into elements, tables or styled pieces.
 * ReadMarkupFile settles the encoding, so that the rest can take GBK for granted. XML goes through
 * TinyXML: ReadXml converts to UTF-8, checks the nesting and hides each "&", then copies the
 * parsed nodes into XmlElement values that no longer depend on the parser. MakeTable flattens such
 * a tree into rows. HTML is scanned by hand in a single pass, without a tree, because pages
 * needn't be well-formed.
 */
#include "modules/common/Markup.h"

#include "platform/base/CodePages.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <tinyxml.h>

#include <algorithm>

namespace
{

constexpr std::uint64_t longestFile = 16 << 20;
constexpr std::string_view utf8Mark = "\xEF\xBB\xBF";

bool IsSpace(char byte) { return byte == ' ' || byte == '\t' || byte == '\r' || byte == '\n'; }

// "&lt;" and the like; an entity that isn't known stays as it is.
std::string Decode(std::string_view text)
{
    struct Entity
    {
        std::string_view name;
        std::string_view character;
    };
    constexpr Entity entities[] = { { "amp", "&" }, { "lt", "<" }, { "gt", ">" }, { "quot", "\"" }, { "apos", "'" }, { "nbsp", " " } };
    // Counted from the "&" and with the ";". An "&" that has no ";" within this reach is plain
    // text and is copied alone.
    constexpr size_t longestEntity = 10;
    std::string plain;
    for (size_t at = 0; at < text.size();) {
        const size_t end = text[at] == '&' ? text.substr(at, longestEntity).find(';') : std::string_view::npos;
        if (end == std::string_view::npos) {
            plain += text[at++];
            continue;
        }
        const std::string_view name = text.substr(at + 1, end - 1);
        const auto known =
            std::find_if(std::begin(entities), std::end(entities), [name](const Entity& entity) { return entity.name == name; });
        if (known != std::end(entities)) {
            plain += known->character;
        } else if (name.starts_with('#')) {
            const bool isHex = name.size() > 1 && (name[1] == 'x' || name[1] == 'X');
            const auto code = std::strtoul(std::string(name.substr(isHex ? 2 : 1)).c_str(), nullptr, isHex ? 16 : 10);
            // "&#x41;" is read in base 16 as 65 and gives "A". Control codes, numbers that don't
            // fit one UTF-16 unit and those without digits, which read as 0, become a blank.
            plain += code >= 32 && code < 0xFFFF ? text::FromUtf16(std::u16string(1, static_cast<char16_t>(code))) : " ";
        } else {
            plain += text.substr(at, end + 1);
        }
        at += end + 1;
    }
    return plain;
}

// ---- XML

// TinyXML drops an "&" that begins no entity of its own, as in a link's query. It gets this byte instead, and Decode the entities.
constexpr char hiddenAmpersand = '\x01';

// Behind the ">" of the tag that begins there.
size_t EndOfTag(std::string_view xml, size_t at)
{
    // A ">" inside a quoted value doesn't end the tag: in <a b="x>y"> the search jumps from the
    // first quote to behind the second. A quote that is never closed takes the rest of the text.
    while ((at = xml.find_first_of("\"'>", at)) != std::string_view::npos && xml[at] != '>') {
        at = xml.find(xml[at], at + 1);
        at += at != std::string_view::npos;
    }
    return at == std::string_view::npos ? xml.size() : at + 1;
}

// TinyXML calls itself for each level, without a limit. Declarations are blanked on the way: the text is UTF-8 whatever they say.
bool PrepareForTinyXml(std::string& xml)
{
    // The loop stops as soon as the depth leaves 0 to 100, and the result is then false, as it is
    // for tags left open. MakeElement calls itself for each level too and relies on the same
    // limit.
    constexpr int deepest = 100;
    std::ranges::replace(xml, '&', hiddenAmpersand);
    int depth = 0;
    for (size_t at = 0; (at = xml.find('<', at)) != std::string::npos && depth >= 0 && depth <= deepest;) {
        const auto begins = [&](std::string_view start) { return xml.compare(at, start.size(), start) == 0; };
        // Where the end is missing, find gives npos; the smaller of the two is then the size less
        // the end's length, and the sum is the end of the text.
        const auto behind = [&](std::string_view start, std::string_view end) {
            return std::min(xml.find(end, at + start.size()), xml.size() - end.size()) + end.size();
        };
        if (begins("<?")) {
            const size_t length = behind("<?", "?>") - at;
            // Blanks of the same length keep every later position where it was.
            xml.replace(at, length, length, ' ');
        } else if (begins("<!--")) {
            at = behind("<!--", "-->");
        } else if (begins("<![CDATA[")) {
            at = behind("<![CDATA[", "]]>");
        } else if (begins("</")) {
            at = behind("</", ">");
            --depth;
        } else if (const auto first = static_cast<unsigned char>(xml[at + 1]); std::isalpha(first) || first == '_' || first >= 0x7F) {
            at = EndOfTag(xml, at);
            // Just before the ">" a "/" means that the element closes itself, so it opens no
            // level.
            depth += xml[at - 2] != '/';
        } else {
            at = behind("<", ">");
        }
    }
    return depth == 0;
}

// Undoes the hiding of "&" and goes back to GBK. It has to run before Decode, which looks for the
// real "&".
std::string FromTinyXml(std::string text)
{
    std::ranges::replace(text, hiddenAmpersand, '&');
    return text::FromUtf8(text);
}

// Copies the node with all below it, so the result outlives the TinyXML document. Text in CDATA is
// literal and keeps its entities; other text and attribute values are decoded. Nodes that are
// neither element nor text, such as comments, are passed over.
XmlElement MakeElement(const TiXmlElement& read)
{
    XmlElement element { .name = FromTinyXml(read.Value()) };
    for (const TiXmlAttribute* attribute = read.FirstAttribute(); attribute; attribute = attribute->Next())
        element.values.emplace_back(FromTinyXml(attribute->Name()), Decode(FromTinyXml(attribute->Value())));
    for (const TiXmlNode* node = read.FirstChild(); node; node = node->NextSibling()) {
        if (const TiXmlElement* child = node->ToElement())
            element.children.push_back(MakeElement(*child));
        else if (const TiXmlText* words = node->ToText())
            element.text += words->CDATA() ? FromTinyXml(words->Value()) : Decode(FromTinyXml(words->Value()));
    }
    element.text = text::Trim(element.text);
    return element;
}

// The element with the most direct children, at whatever depth. Only a longer list replaces the
// one found, so among equals the outer or earlier one stays. The result refers into the given tree
// and lives no longer than that does.
const XmlElement& LongestList(const XmlElement& element)
{
    const XmlElement* longest = &element;
    for (const XmlElement& child : element.children) {
        const XmlElement& inside = LongestList(child);
        if (inside.children.size() > longest->children.size())
            longest = &inside;
    }
    return *longest;
}

} // namespace

// A UTF-8 mark decides first and is cut off; without one, a declaration in the first 1024 bytes
// does, compared in lower case. Everything else is left to ReadForeignText. A file that can't be
// read gives an empty text.
std::string ReadMarkupFile(std::string_view path)
{
    const std::string bytes = files::Read(path, longestFile).value_or(std::string());
    const std::string_view all = bytes;
    if (all.starts_with(utf8Mark))
        return text::FromUtf8(all.substr(utf8Mark.size()));
    constexpr size_t head = 1024;
    const std::string start = text::Lower(all.substr(0, head));
    const bool saysUtf8 = start.find("encoding=\"utf-8\"") != std::string::npos || start.find("charset=utf-8") != std::string::npos
        || start.find("charset=\"utf-8\"") != std::string::npos;
    return saysUtf8 ? text::FromUtf8(all) : ReadForeignText(all);
}

std::string Attribute(const XmlElement& element, std::string_view name)
{
    const std::string* value = element.Find(name);
    return value ? *value : std::string();
}

// The first of several equal names wins, and case matters. The pointer leads into values, so it
// holds only while those stay unchanged.
const std::string* XmlElement::Find(std::string_view attribute) const
{
    for (const auto& [name, value] : values) {
        if (name == attribute)
            return &value;
    }
    return nullptr;
}

std::optional<XmlElement> ReadXml(std::string_view text)
{
    std::string xml = text::ToUtf8(text); // a second byte of GBK may look like markup
    if (!PrepareForTinyXml(xml))
        return {};
    TiXmlDocument document;
    document.Parse(xml.c_str(), nullptr, TIXML_ENCODING_UTF8);
    const TiXmlElement* root = document.RootElement();
    // Text with a second element beside the root is refused, as MakeElement would copy only the
    // first.
    if (document.Error() || !root || root->NextSiblingElement())
        return {};
    return MakeElement(*root);
}

// Columns come in the order in which their names first appear. Entries <i a="1"/> and <i b="2"/>
// give the columns a and b with the rows "1", "" and "", "2". Where an entry repeats a name, the
// last value stays.
TextTable MakeTable(const XmlElement& document)
{
    const XmlElement& list = LongestList(document);
    TextTable table;
    const auto column = [&table](const std::string& name) {
        const auto known = static_cast<size_t>(std::find(table.columns.begin(), table.columns.end(), name) - table.columns.begin());
        if (known == table.columns.size())
            table.columns.push_back(name);
        return known;
    };
    for (const XmlElement& entry : list.children) {
        auto& row = table.rows.emplace_back();
        const auto put = [&](const std::string& name, const std::string& value) {
            const size_t at = column(name);
            // A row grows only as far as the column it needs; rows written before a later column
            // appeared are filled up at the end.
            row.resize(std::max(row.size(), at + 1));
            row[at] = value;
        };
        for (const auto& [name, value] : entry.values)
            put(name, value);
        for (const XmlElement& part : entry.children)
            put(part.name, part.text);
        if (!entry.text.empty())
            put(entry.name, entry.text);
    }
    for (auto& row : table.rows)
        row.resize(table.columns.size());
    return table;
}

// ---- HTML

bool IsHtml(std::string_view text)
{
    const std::string start = text::Lower(text::TrimLeft(text.substr(0, std::min<size_t>(text.size(), 200))));
    return start.starts_with("<!doctype html") || start.starts_with("<html");
}

// Text is gathered into pieces, and a new one starts only where boldness or link changes. Tags
// that aren't handled here vanish, while the text between them stays.
std::vector<HtmlPiece> ReadHtml(std::string_view text)
{
    std::vector<HtmlPiece> pieces;
    // A count and not a flag, so that in <h1><b>x</b>y</h1> the y is still bold.
    int bold = 0;
    std::string link;
    bool atLineStart = true;
    const auto put = [&](std::string_view words) {
        if (words.empty())
            return;
        if (pieces.empty() || pieces.back().isBold != (bold > 0) || pieces.back().link != link)
            pieces.push_back({ {}, bold > 0, link });
        pieces.back().text += words;
        atLineStart = words.back() == '\n';
    };
    const auto breakLine = [&] {
        if (!atLineStart)
            put("\n");
    };

    for (size_t at = 0; at < text.size();) {
        if (text[at] != '<') {
            const size_t end = std::min(text.find('<', at), text.size());
            std::string words;
            for (const char byte : text.substr(at, end - at)) { // blanks in a row are one
                // At the start of a line leading blanks are dropped; elsewhere a run of them
                // becomes one. Entities are decoded afterwards, so two "&nbsp;" remain two blanks.
                if (!IsSpace(byte))
                    words += byte;
                else if (words.empty() ? !atLineStart : words.back() != ' ')
                    words += ' ';
            }
            put(Decode(words));
            at = end;
            continue;
        }
        if (text.substr(at).starts_with("<!--")) {
            at = std::min(text.find("-->", at), text.size() - 3) + 3;
            continue;
        }
        const size_t end = std::min(text.find('>', at), text.size());
        const std::string_view tag = text.substr(at + 1, end - at - 1);
        at = std::min(end + 1, text.size());
        const bool isEnd = tag.starts_with('/');
        const std::string name = text::Lower(tag.substr(isEnd, tag.find_first_of(" \t\r\n/", isEnd) - isEnd));
        if (!isEnd && (name == "script" || name == "style" || name == "title")) {
            // What lies inside isn't page text. Reading goes on at the closing tag, which then
            // falls through all the cases; without one the rest is skipped.
            const size_t close = text::FindNoCase(text, "</" + name, at);
            at = close == std::string_view::npos ? text.size() : close;
        } else if (name == "br") {
            put("\n");
        } else if (name == "td" || name == "th") {
            if (isEnd)
                put("\t");
        } else if (name == "b" || name == "strong") {
            bold += isEnd ? -1 : 1;
        } else if (name.size() == 2 && name[0] == 'h' && name[1] >= '1' && name[1] <= '6') {
            breakLine();
            bold += isEnd ? -1 : 1;
        } else if (name == "p" || name == "div" || name == "tr" || name == "li" || name == "table" || name == "ul") {
            // Both the opening and the closing tag ask for a new line, but "</p><p>" yields just
            // one, as breakLine does nothing at the start of a line.
            breakLine();
        } else if (name == "a") {
            // An opening tag without an address also ends the link before it.
            link.clear();
            const size_t address = isEnd ? std::string_view::npos : text::FindNoCase(tag, "href=");
            if (address != std::string_view::npos) {
                std::string_view value = tag.substr(address + 5);
                const char quote = value.empty() ? 0 : value.front();
                const bool isQuoted = quote == '"' || quote == '\'';
                value.remove_prefix(isQuoted);
                link = Decode(value.substr(0, isQuoted ? value.find(quote) : value.find_first_of(" \t\r\n")));
            }
        }
    }
    return pieces;
}
