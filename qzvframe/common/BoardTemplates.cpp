#include "qzvframe/common/BoardTemplates.h"

#include "modules/common/Markup.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"
#include "qzvframe/common/IniProfile.h"
#include "qzvframe/common/ReportPeriod.h"
#include "qzvframe/common/ReportQuery.h"
#include "platform/base/XmlText.h"

namespace
{

constexpr char Declaration[] = R"(<?xml version="1.0" encoding="GB2312" standalone="yes" ?>)";
constexpr char LineEnd[] = "\r\n";
constexpr char Indent[] = "    ";

XmlElement EmptyDocument(BoardKind kind)
{
    XmlElement root { .name = "Boards", .values = { { "version", "1.00.0101" } } };
    if (kind == BoardKind::Fund || kind == BoardKind::Stock)
        root.values.emplace_back("count", "1461"); // part of the format: it counts nothing
    return root;
}

// Nothing where a file is in the way that can neither be read nor be moved aside.
std::optional<XmlElement> ReadDocument(const std::string& path, BoardKind kind)
{
    std::optional<XmlElement> root;
    userfiles::Read(path, [&](std::string_view) { return (root = ReadXml(ReadMarkupFile(path))).has_value(); });
    if (!root && !files::Exists(path))
        return EmptyDocument(kind);
    return root;
}

std::string Print(const XmlElement& element, const std::string& indent)
{
    std::string xml = indent + "<" + element.name;
    for (const auto& [name, value] : element.values)
        xml += " " + name + "=\"" + EscapeXml(value) + "\"";
    const bool isRoot = indent.empty();
    if (element.children.empty() && !isRoot)
        return xml + " />";

    xml += std::string(">") + LineEnd;
    for (const XmlElement& child : element.children)
        xml += Print(child, indent + Indent) + LineEnd;
    return xml + indent + "</" + element.name + ">";
}

bool WriteDocument(const std::string& path, const XmlElement& root)
{
    return ReplaceUserFile(path, std::string(Declaration) + LineEnd + Print(root, {}));
}

// Attributes count by their position, from 0, whatever they are called.
std::string Attribute(const XmlElement& element, size_t position)
{
    return position < element.values.size() ? element.values[position].second : std::string();
}

tagMyBoard ReadBoard(const XmlElement& element, BoardKind kind)
{
    size_t next = 0;
    tagMyBoard board { .name = Attribute(element, next++) };
    if (kind == BoardKind::SectorComparison) {
        for (const XmlElement& index : element.children) {
            if (board.parameters.try_emplace(Attribute(index, 0), Attribute(index, 1)).second)
                board.keys.push_back(Attribute(index, 0));
        }
        return board;
    }

    if (kind != BoardKind::Fund) {
        board.periods = CwFileUtil::SplitStr(Attribute(element, next++), ",");
        std::erase_if(board.periods, [](const std::string& period) { return !IsReportPeriod(period); });
    }
    board.keys = CwFileUtil::SplitStr(Attribute(element, next++), "$");
    if (const std::string growth = Attribute(element, next); kind == BoardKind::Stock && !growth.empty()) {
        for (const std::string_view field : text::Split(growth, ','))
            board.growth.emplace_back(field);
    }
    return board;
}

XmlElement MakeElement(const tagMyBoard& board, BoardKind kind)
{
    XmlElement element { .name = "board", .values = { { "name", board.name } } };
    if (kind == BoardKind::SectorComparison) {
        for (const std::string& key : board.keys) {
            const std::string parameter = board.parameters.contains(key) ? board.parameters.at(key) : std::string();
            element.children.push_back({ .name = "Index", .values = { { "indexStr", key }, { "time", parameter } } });
        }
        return element;
    }

    if (kind != BoardKind::Fund)
        element.values.emplace_back("time", JoinTexts(board.periods, ","));
    std::string keys = JoinTexts(board.keys, "$");
    for (const std::string& name : board.userKeys)
        keys += "$" + name;
    element.values.emplace_back("indexStr", keys);
    if (kind == BoardKind::Stock)
        element.values.emplace_back("zbfxInfo", JoinTexts(board.growth, ","));
    return element;
}

} // namespace

std::vector<tagMyBoard> CBoardTemplates::Load() const
{
    const std::optional<XmlElement> root = ReadDocument(m_path, m_kind);
    if (!root)
        return {};
    if (!files::Exists(m_path))
        WriteDocument(m_path, *root);

    std::vector<tagMyBoard> boards;
    for (const XmlElement& element : root->children) {
        if (!Attribute(element, 0).empty())
            boards.push_back(ReadBoard(element, m_kind));
    }
    return boards;
}

bool CBoardTemplates::Add(const tagMyBoard& board) const
{
    std::optional<XmlElement> root = ReadDocument(m_path, m_kind);
    if (!root)
        return false;
    root->children.push_back(MakeElement(board, m_kind));
    return WriteDocument(m_path, *root);
}

bool CBoardTemplates::Remove(std::string_view name) const
{
    std::optional<XmlElement> root = ReadDocument(m_path, m_kind);
    if (!root)
        return false;
    const auto found = std::ranges::find_if(root->children, [name](const XmlElement& board) { return Attribute(board, 0) == name; });
    if (found == root->children.end())
        return true;
    root->children.erase(found);
    return WriteDocument(m_path, *root);
}
