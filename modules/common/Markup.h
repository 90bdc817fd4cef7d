#pragma once

// Texts of analysis pages as they lie in files: plain, HTML or XML, in GBK or UTF-8. What can't be read as markup is text.

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

std::string ReadMarkupFile(std::string_view path); // GBK; empty when there is none

struct XmlElement
{
    std::string name;
    std::vector<std::pair<std::string, std::string>> values; // attributes, in their order
    std::vector<XmlElement> children;
    std::string text;

    const std::string* Find(std::string_view attribute) const;
};
std::string Attribute(const XmlElement& element, std::string_view name); // empty where there is none
std::optional<XmlElement> ReadXml(std::string_view text);                // nothing where it isn't well-formed

// The longest list in a document: a row for each entry, a column for each attribute or element that entries have.
struct TextTable
{
    std::vector<std::string> columns;
    std::vector<std::vector<std::string>> rows;
};
TextTable MakeTable(const XmlElement& document);

struct HtmlPiece
{
    std::string text;
    bool isBold = false;
    std::string link;
};
bool IsHtml(std::string_view text);
std::vector<HtmlPiece> ReadHtml(std::string_view text);
