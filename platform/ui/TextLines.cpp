/*
 * Breaks a text into measured lines for drawing in a given room, as the DT_ flags ask. The
 * constructor runs the whole path: it takes out shortcut marks and tabs, splits at line breaks,
 * wraps, shortens with dots and last takes the widest line as width. Wrap and Add get views into
 * one local string, and Add turns a view's distance from m_start into the place of the underline.
 * Each finished line holds its own copy of its text.
 */
#include "platform/ui/native/TextLines.h"

#include "platform/base/Text.h"
#include "platform/ui/DC.h"

namespace
{

// "&x" marks a shortcut, "&&" stands for one "&". The last mark counts.
std::string TakePrefix(std::string_view text, size_t* marked)
{
    std::string result;
    for (size_t at = 0; at < text.size();) {
        if (text[at] == '&') {
            // The mark and the character behind it are handled in the same turn, so the second "&"
            // of "&&" is not read as a new mark. A lone "&" at the very end is dropped.
            ++at;
            if (at == text.size())
                break;
            // An index into the result, not into the given text: "Sa&ve" gives 2. Without a mark
            // *marked keeps the value it had.
            if (text[at] != '&')
                *marked = result.size();
        }
        const size_t bytes = text::CharBytes(text, at);
        result.append(text, at, bytes);
        at += bytes;
    }
    return result;
}

std::string ExpandTabs(std::string_view text, bool expand)
{
    std::string result;
    size_t column = 0;
    for (char byte : text) {
        if (byte != '\t') {
            result += byte;
            column = byte == '\n' ? 0 : column + 1;
            continue;
        }
        // Up to the next multiple of 8, counted in bytes since the last line break: after "ab" a
        // tab gives 6 blanks, after 8 bytes another 8.
        const size_t blanks = expand ? 8 - column % 8 : 1;
        result.append(blanks, ' ');
        column += blanks;
    }
    return result;
}

// Marks that never stand at the start of a line, and those never at its end.
bool ClingsToLast(std::string_view character)
{
    return text::Find("，。、；：？！）》」』】〉”’％…·,.;:?!)]}%", character) != std::string::npos;
}
bool ClingsToNext(std::string_view character) { return text::Find("（《「『【〈“‘([{", character) != std::string::npos; }

// The end of the next piece that stays together: a word with its blanks, or one Chinese character with its marks.
size_t PieceEnd(std::string_view text, size_t from)
{
    size_t at = from;
    while (at < text.size()) {
        const std::string_view character = text.substr(at, text::CharBytes(text, at));
        at += character.size();
        if (at == text.size())
            return at;
        const std::string_view next = text.substr(at, text::CharBytes(text, at));
        // Blanks go with the word before them, so a wrapped line starts with a word and not with
        // the gap.
        if (next == " ")
            continue;
        if (character == " ")
            return at;
        // Beside a two-byte character a break needs no blank, unless a mark forbids it: "中，文"
        // gives "中，" and then "文".
        const bool wide = character.size() == 2 || next.size() == 2;
        if (wide && !ClingsToLast(next) && !ClingsToNext(character))
            return at;
    }
    return at;
}

} // namespace

TextLines::TextLines(std::string_view given, const CFont::Face& face, CSize room, std::uint32_t flags) : m_face(face), m_room(room.cx)
{
    std::string text = flags & DT_NOPREFIX ? std::string(given) : TakePrefix(given, &m_marked);
    if (text.find('\t') != std::string::npos) {
        // Expanding just the part before the mark gives the mark's new index: "a\t&b" has it at 2,
        // and "a\t" grows to 8 bytes.
        const size_t marked = m_marked == std::string::npos ? text.size() : m_marked;
        const std::string before = ExpandTabs(std::string_view(text).substr(0, marked), flags & DT_EXPANDTABS);
        if (m_marked != std::string::npos)
            m_marked = before.size();
        text = ExpandTabs(text, flags & DT_EXPANDTABS);
    }
    // Only after the last assignment to text, which may move its buffer. Add subtracts this
    // pointer from those of its views.
    m_start = text.data();

    if (flags & DT_SINGLELINE) {
        std::erase_if(text, [](char byte) { return byte == '\r' || byte == '\n'; });
        Add(text);
    } else {
        // With "<=" an empty text still gives one empty line. "a\n\nb" gives three, the middle one
        // empty.
        for (size_t at = 0; at <= text.size();) {
            const size_t end = std::min(text.size(), text.find('\n', at));
            std::string_view line(text.data() + at, end - at);
            if (line.ends_with('\r'))
                line.remove_suffix(1);
            if (flags & DT_WORDBREAK)
                Wrap(line, flags & DT_EDITCONTROL);
            else
                Add(line);
            at = end + 1;
            if (at == text.size() && !text.empty())
                break; // a break at the very end opens no line
        }
    }

    // When only measuring, the lines stay whole, so width tells what the full text needs.
    if (flags & (DT_END_ELLIPSIS | DT_PATH_ELLIPSIS | DT_WORD_ELLIPSIS) && !(flags & DT_CALCRECT)) {
        // What finds no room below is told by dots at the end of the last line that shows.
        const size_t fitting = static_cast<size_t>(std::max(1, room.cy / std::max(1, face.height)));
        const bool cut = flags & DT_WORDBREAK && lines.size() > fitting;
        if (cut)
            lines.resize(fitting);
        for (Line& line : lines)
            Shorten(line, flags, cut && &line == &lines.back());
    }
    for (const Line& line : lines)
        width = std::max(width, line.width);
}

void TextLines::Add(std::string_view text)
{
    Line line { std::string(text), m_face.Width(text) };
    // The view must point into the constructor's text. With "ab\ncd" and the mark at 4, the second
    // line starts at 3 and gets its underline at 1.
    const size_t start = static_cast<size_t>(text.data() - m_start);
    if (m_marked >= start && m_marked < start + text.size())
        line.underlined = static_cast<int>(m_marked - start);
    lines.push_back(std::move(line));
}

void TextLines::Wrap(std::string_view text, bool breakWords)
{
    // From start to end is the line being gathered, whole pieces only. What lies before start has
    // already been added.
    size_t start = 0;
    size_t end = 0; // of what fits so far
    while (end < text.size()) {
        const size_t next = PieceEnd(text, end);
        // Blanks at the end don't count, so a word still fits when only the gap behind it sticks
        // out.
        const std::string_view line = text::TrimRight(text.substr(start, next - start), " ");
        if (m_face.Width(line) <= m_room) {
            end = next;
            continue;
        }
        // The piece that didn't fit is tried again on a fresh line. With room for 7 equal
        // characters, "one two three" gives "one two", then "three".
        if (end > start) {
            Add(text::TrimRight(text.substr(start, end - start), " "));
            start = end;
            continue;
        }
        // One piece alone is too wide.
        if (!breakWords) {
            // The piece is taken although it is too wide. The next one then finds no room beside
            // it, and the long word gets a line of its own.
            end = next;
            continue;
        }
        // The first character is taken unmeasured, or a room narrower than it would keep the loop
        // from moving on.
        size_t cut = start + text::CharBytes(text, start);
        while (cut < next && m_face.Width(text.substr(start, cut + text::CharBytes(text, cut) - start)) <= m_room)
            cut += text::CharBytes(text, cut);
        Add(text.substr(start, cut - start));
        start = end = cut;
    }
    // An empty paragraph still takes up a line.
    if (start < text.size() || text.empty())
        Add(text::TrimRight(text.substr(start), " "));
}

void TextLines::Shorten(Line& line, std::uint32_t flags, bool always) const
{
    if (line.width <= m_room && !always)
        return;
    const std::string_view dots = "...";
    const int dotsWidth = m_face.Width(dots);
    std::string tail;
    if (flags & DT_PATH_ELLIPSIS) {
        // The last part of a path is kept whole if it fits together with the dots. Otherwise the
        // text is cut at its end like any other.
        const size_t slash = text::FindLast(line.text, '\\');
        if (slash != std::string::npos && m_face.Width(std::string_view(line.text).substr(slash)) + dotsWidth <= m_room)
            tail = line.text.substr(slash);
    }
    // What is left for the beginning: of 100, with dots of 12 and a tail of 30, it gets 58.
    const int room = m_room - dotsWidth - m_face.Width(tail);
    size_t end = 0;
    while (end < line.text.size() - tail.size()) {
        const size_t next = end + text::CharBytes(line.text, end);
        if (m_face.Width(std::string_view(line.text).substr(0, next)) > room)
            break;
        end = next;
    }
    // The first character stays however narrow the room is.
    if (end == 0 && !line.text.empty() && tail.empty())
        end = text::CharBytes(line.text, 0);
    line.text = line.text.substr(0, end) + std::string(dots) + tail;
    line.width = m_face.Width(line.text);
    // Behind the cut the old index no longer points at the marked character, not even when that is
    // in the tail.
    if (line.underlined >= static_cast<int>(end))
        line.underlined = -1;
}
