#pragma once

// A tree of XML that writes itself: one tag a line, indented by tabs.

#include "modules/shieldcrt/LiteXml.h"

#include <optional>

class CLiteXmlDoc : public CLiteXml
{
public:
    static constexpr size_t LongestLine = 2047; // a longer one is cut

    CLiteXmlDoc(const char* rootName, int textCodePage) : CLiteXml(rootName), m_textCodePage(textCodePage) {}

    // Both put the declaration into the tree. The text is turned into the script of textCodePage; only the Unicode forms of
    // fileCodePage convert it further. Without a buffer, length is the size that one needs.
    bool Serialize(char* buffer, size_t size, size_t* length, int textCodePage, int fileCodePage);
    bool SaveFile(const char* path, const char* passPhrase, int textCodePage, int fileCodePage); // false: an older file stands

    // As much of a text as takes so many bytes when it is written.
    static std::string_view CutAsWritten(std::string_view text, size_t bytes);

private:
    std::string Compose(int fileCodePage);
    void WriteNode(XmlNode* node, std::string& out, size_t depth);
    std::optional<std::string> Encode(std::string text, size_t size, int textCodePage, int fileCodePage) const;
    void ConvertScript(std::string& text, int textCodePage) const;

    const int m_textCodePage;
};
