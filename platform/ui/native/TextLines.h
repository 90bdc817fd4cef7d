#pragma once

// A text parted into the lines in which DrawText shows it.

#include "platform/base/Geometry.h"
#include "platform/ui/native/Glyphs.h"

struct TextLines
{
    struct Line
    {
        std::string text;
        int width = 0;
        int underlined = -1; // the character of its shortcut
    };
    std::vector<Line> lines;
    int width = 0; // of the widest

    TextLines(std::string_view text, const CFont::Face& face, CSize room, std::uint32_t flags);

private:
    void Add(std::string_view text);
    void Wrap(std::string_view text, bool breakWords);
    void Shorten(Line& line, std::uint32_t flags, bool always) const;

    const CFont::Face& m_face;
    int m_room;
    size_t m_marked = std::string::npos; // the shortcut's place in the whole text
    const char* m_start = nullptr;
};
