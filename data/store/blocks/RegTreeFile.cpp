/*
 * Reads a tree of named nodes from a file and finds values by paths with backslashes. The nodes
 * lie in one vector and refer to each other by position, through the first child and the next
 * sibling, with -1 as the end. Load comes first: it starts a new tree or lets Parse check and copy
 * the stored one, and the searches then start at node 0.
 */
#include "data/store/blocks/RegTreeFile.h"

#include "platform/base/Files.h"
#include "platform/base/Reader.h"
#include "platform/base/Text.h"

// 0 and 64 are the first types of the two ranges that FindChild tells apart, keys and values;
// neither carries data.
static bool HasValue(int type) { return type != 0 && type != 64; }

bool CRegTreeFile::Load(std::string_view path, bool newTree)
{
    m_nodes.clear();
    m_liveCount = 0;
    m_isLoaded = false;
    // A missing file counts as a new tree and succeeds with just the root. A file that exists but
    // can't be read or parsed fails.
    if (newTree || !files::Exists(path)) {
        AddNode("Root", 0);
        return m_isLoaded = true;
    }
    const auto bytes = files::Read(path);
    m_isLoaded = bytes && Parse(*bytes);
    // Parse copies nodes while it walks, so a failure halfway leaves part of a tree that must go.
    if (!m_isLoaded)
        m_nodes.clear();
    return m_isLoaded;
}

bool CRegTreeFile::Parse(std::string_view bytes)
{
    CByteReader reader(bytes);
    const auto header = reader.Read<RegTreeHeader>();
    // The node count is checked before it sets the size of the vectors, so a damaged header can't
    // ask for a huge allocation.
    if (!reader.Ok() || text::Field(header.version) != m_version || header.nodeCount < 1 || header.nodeCount > NodeMaximum)
        return false;
    if (header.nodeTable < 0 || header.valueArea < 0)
        return false;

    reader.SeekTo(header.nodeTable);
    std::vector<RegTreeNode> stored(header.nodeCount);
    if (!reader.Ok() || reader.ReadRecords(stored.size(), std::span(stored)) != stored.size())
        return false;

    // In a damaged file the links between nodes may form a circle, so each node is taken once.
    m_nodes.assign(stored.size(), {});
    // Capped so that a parent below m_liveCount is also a valid position in m_nodes.
    m_liveCount = std::min(header.liveCount, header.nodeCount);
    std::vector<bool> isSeen(stored.size());
    // Walks with its own stack instead of recursion, so a long chain of siblings can't exhaust the
    // call stack. Nodes that no link reaches stay empty.
    for (std::vector<int> pending = { 0 }; !pending.empty();) {
        const int at = pending.back();
        pending.pop_back();
        if (at == -1)
            continue;
        if (at < 0 || at >= header.nodeCount || isSeen[at])
            return false;
        isSeen[at] = true;

        const RegTreeNode& from = stored[at];
        Node& node = m_nodes[at];
        node = { std::string(text::Field(from.name)), from.type, {}, from.nextSibling, from.firstChild };
        if (HasValue(from.type)) {
            // Added in 64 bits, as two large 32-bit values could overflow: 2000000000 + 2000000000
            // no longer fits. In a file of 100 bytes, a value at 90 may have 10 bytes, not 11.
            const std::int64_t start = static_cast<std::int64_t>(header.valueArea) + from.valueOffset;
            if (from.valueLength < 0 || start < 0 || start + from.valueLength > static_cast<std::int64_t>(bytes.size()))
                return false;
            node.value = bytes.substr(start, from.valueLength);
        }
        pending.push_back(from.nextSibling);
        pending.push_back(from.firstChild);
    }
    return true;
}

int CRegTreeFile::FindChild(std::string_view name, int parent, int selector) const
{
    if (parent < 0 || parent >= m_liveCount)
        return -1;
    // Keys have types 0 to 63, values 64 to 127. A selector other than the three named ones asks
    // for exactly that type.
    const auto isSelected = [selector](int type) {
        switch (selector) {
        case KeyNodes: return type >= 0 && type < 64;
        case ValueNodes: return type >= 64 && type < 128;
        case AllNodes: return type >= 0 && type < 128;
        default: return type == selector;
        }
    };
    for (int at = m_nodes[parent].firstChild; at >= 0; at = m_nodes[at].nextSibling) {
        if (m_nodes[at].name == name && isSelected(m_nodes[at].type))
            return at;
    }
    return -1;
}

int CRegTreeFile::FindPath(std::string_view path) const
{
    std::vector<std::string_view> parts;
    for (std::string_view part : text::Split(path, '\\')) {
        if (!part.empty())
            parts.push_back(part);
    }
    if (parts.empty() || m_nodes.empty())
        return -1;
    // A closing backslash asks for a key. In "A\B\C" the last part must be a value, in "A\B\" both
    // parts must be keys. The root's own name isn't part of a path.
    const bool isKey = path.back() == '\\';
    int at = 0;
    for (size_t i = 0; i < parts.size() && at >= 0; ++i)
        at = FindChild(parts[i], at, i + 1 < parts.size() || isKey ? KeyNodes : ValueNodes);
    return at;
}

std::optional<std::string> CRegTreeFile::GetValue(std::string_view path) const
{
    const int at = m_isLoaded ? FindPath(path) : -1;
    // A node without data gives nothing, which differs from a value that is an empty string.
    if (at < 0 || !HasValue(m_nodes[at].type))
        return std::nullopt;
    return m_nodes[at].value;
}

int CRegTreeFile::AddNode(std::string_view name, int type, std::string_view value, int parent)
{
    const int added = static_cast<int>(m_nodes.size());
    // A parent must already exist, so the first node can only be added with a negative parent, and
    // it becomes the root.
    if (added >= NodeMaximum || parent >= added)
        return -1;
    Node node { std::string(name.substr(0, 63)), type, std::string(value), -1, -1 };
    if (parent >= 0) {
        // The new node goes in front of its siblings, so among equal names FindChild meets the
        // latest one first.
        node.nextSibling = m_nodes[parent].firstChild;
        m_nodes[parent].firstChild = added;
    }
    m_nodes.push_back(std::move(node));
    ++m_liveCount;
    return added;
}
