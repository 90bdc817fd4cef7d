#include "modules/shieldcrt/LiteXmlDoc.h"

#include "modules/shieldcrt/ChineseScripts.h"
#include "modules/shieldcrt/DesCipher.h"
#include "platform/base/CodePages.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

namespace
{

constexpr char Version[] = "1.0";
constexpr size_t DeepestIndent = 259;

// A file in one of the Unicode forms gets twice the text's length as room, and its mark and terminator.
struct Encoding
{
    int codePage;
    const char* name;
    bool isUnicode = false;
    std::string_view mark = "";
};
constexpr Encoding encodings[] = {
    { CP_GBK, "GB2312" },
    { CP_BIG5, "BIG5" },
    { CP_UTF16, "UTF-16", true, "\xFF\xFE" },
    { CP_UTF16BE, "unicode", true, "\xFE\xFF" },
    { CP_UTF7, "UTF-7", true },
    { CP_UTF8, "UTF-8", true },
};
constexpr size_t UnicodeTerminator = 2;

Encoding EncodingOf(int codePage)
{
    const auto found = std::ranges::find(encodings, codePage, &Encoding::codePage);
    return found != std::end(encodings) ? *found : Encoding { codePage, "" };
}

size_t NeededSize(size_t textLength, int fileCodePage)
{
    const Encoding encoding = EncodingOf(fileCodePage);
    return encoding.isUnicode ? encoding.mark.size() + 2 * textLength + UnicodeTerminator : textLength + 1;
}

// None of these signs can be the second byte of a character.
constexpr char EscapedSigns[] = "\"<&";

std::string_view AsWritten(const char& byte)
{
    switch (byte) {
    case '"': return "'";
    case '<': return "&lt;";
    case '&': return "&amp;";
    default: return { &byte, 1 };
    }
}

void AppendEscaped(std::string& out, const char* text)
{
    for (;;) {
        const size_t plain = std::strcspn(text, EscapedSigns);
        out.append(text, plain);
        if (!text[plain])
            return;
        out += AsWritten(text[plain]);
        text += plain + 1;
    }
}

void AppendTag(std::string& out, std::string_view opening, const XmlNode& node)
{
    out += opening;
    AppendEscaped(out, node.name.text);
    for (const XmlAttr* attr = node.firstAttr; attr; attr = attr->next) {
        out += ' ';
        AppendEscaped(out, attr->name.text);
        out += "=\"";
        AppendEscaped(out, attr->value.text);
        out += '"';
    }
}

void AppendEndTag(std::string& out, const XmlNode& node)
{
    out += "</";
    AppendEscaped(out, node.name.text);
    out += '>';
}

template <typename Fill>
void AppendLine(std::string& out, size_t depth, Fill fill)
{
    const size_t start = out.size();
    out.append(std::min(depth, DeepestIndent), '\t');
    fill();
    out += "\r\n";
    if (out.size() - start > CLiteXmlDoc::LongestLine)
        out.resize(start + text::Cut(std::string_view(out).substr(start), CLiteXmlDoc::LongestLine).size());
}

// The text's length, then the text in whole groups of the cipher.
std::string Encipher(std::string text, const char* passPhrase)
{
    constexpr size_t group = CDesCipher::GroupSize;
    const auto length = static_cast<std::uint32_t>(text.size());
    text.resize((text.size() + group - 1) / group * group);
    CDesCipher(passPhrase, CDesCipher::TripleBlockMode).Encrypt(text.data(), text.size());
    return std::string(reinterpret_cast<const char*>(&length), sizeof length) + text;
}

} // namespace

bool CLiteXmlDoc::Serialize(char* buffer, size_t size, size_t* length, int textCodePage, int fileCodePage)
{
    if (!length)
        return false;
    std::string text = Compose(fileCodePage);
    if (!buffer || size == 0) {
        *length = NeededSize(text.size(), fileCodePage);
        return true;
    }
    const std::optional<std::string> bytes = Encode(std::move(text), size, textCodePage, fileCodePage);
    if (!bytes)
        return false;
    std::fill(buffer + bytes->copy(buffer, size), buffer + std::min(size, bytes->size() + UnicodeTerminator), '\0');
    *length = bytes->size();
    return true;
}

bool CLiteXmlDoc::SaveFile(const char* path, const char* passPhrase, int textCodePage, int fileCodePage)
{
    std::string text = Compose(fileCodePage);
    const size_t size = NeededSize(text.size(), fileCodePage);
    std::optional<std::string> bytes = Encode(std::move(text), size, textCodePage, fileCodePage);
    if (bytes && passPhrase)
        bytes = Encipher(std::move(*bytes), passPhrase);
    return path && bytes && files::Replace(path, *bytes);
}

std::string_view CLiteXmlDoc::CutAsWritten(std::string_view text, size_t bytes)
{
    size_t fitting = 0;
    for (size_t written = 0; fitting < text.size(); ++fitting) {
        written += AsWritten(text[fitting]).size();
        if (written > bytes)
            break;
    }
    return text::Cut(text, fitting);
}

std::string CLiteXmlDoc::Compose(int fileCodePage)
{
    XmlNode* declaration = CreatePath("xml", XNODE_DECL, XADD_FRONT);
    SetAttr(declaration, "version", Version);
    SetAttr(declaration, "encoding", EncodingOf(fileCodePage).name);

    std::string text;
    for (XmlNode* node = GetFirstChild(nullptr); node; node = node->next)
        WriteNode(node, text, 0);
    return text;
}

void CLiteXmlDoc::WriteNode(XmlNode* node, std::string& out, size_t depth)
{
    const bool isElement = node->kind == XNODE_ELEMENT;
    const bool isDeclaration = node->kind == XNODE_DECL;
    if (!isElement && !isDeclaration && node->kind != XNODE_EMPTY)
        return;

    const char* const text = isElement ? GetNodeText(node) : nullptr;
    const bool holdsElements = isElement && node->firstChild && !text;
    AppendLine(out, depth, [&] {
        AppendTag(out, isDeclaration ? "<?" : "<", *node);
        if (text && *text) {
            out += '>';
            AppendEscaped(out, text);
            AppendEndTag(out, *node);
        } else {
            out += isDeclaration ? "?>" : holdsElements ? ">" : "/>";
        }
    });
    if (!holdsElements)
        return;
    for (XmlNode* child = node->firstChild; child; child = child->next)
        WriteNode(child, out, depth + 1);
    AppendLine(out, depth, [&] { AppendEndTag(out, *node); });
}

// Nothing where a Unicode form doesn't fit into this size.
std::optional<std::string> CLiteXmlDoc::Encode(std::string text, size_t size, int textCodePage, int fileCodePage) const
{
    ConvertScript(text, textCodePage);
    const Encoding encoding = EncodingOf(fileCodePage);
    if (!encoding.isUnicode)
        return text;
    const std::string converted = WideCharToMultiByte(fileCodePage, MultiByteToWideChar(textCodePage, text));
    if (converted.empty() || encoding.mark.size() + converted.size() + UnicodeTerminator > size)
        return {};
    return std::string(encoding.mark) + converted;
}

void CLiteXmlDoc::ConvertScript(std::string& text, int textCodePage) const
{
    const bool simplifies = m_textCodePage == CP_BIG5 && textCodePage == CP_GBK;
    if (!simplifies && !(m_textCodePage == CP_GBK && textCodePage == CP_BIG5))
        return;
    const auto convert = simplifies ? Big5ToGb : GbToBig5;
    const int size = static_cast<int>(text.size());
    text.resize(static_cast<size_t>(convert(text.data(), size, text.data(), size)));
}
