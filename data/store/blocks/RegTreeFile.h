#pragma once

// A small tree of named nodes with values in one file, as the quote host delivers its blocks. A path that ends in a
// backslash names a key node, else its last part names a value node: "Block\", "Block\Val".

#include "data/records/BlockFileRecords.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

class CRegTreeFile
{
public:
    static constexpr int NodeMaximum = 4096;
    enum TypeSelector { KeyNodes = 0, ValueNodes = 64, AllNodes = 256 }; // any other number: that type

    explicit CRegTreeFile(std::string_view version) : m_version(version) {}

    // A missing file gives an empty tree. False for another version and for a damaged file: then there are no values.
    bool Load(std::string_view path, bool newTree = false);

    std::optional<std::string> GetValue(std::string_view path) const;
    int FindPath(std::string_view path) const; // -1 when there is none
    int FindChild(std::string_view name, int parent, int selector) const;
    int AddNode(std::string_view name, int type, std::string_view value = {}, int parent = -1); // -1 when the tree is full

private:
    struct Node
    {
        std::string name;
        int type = 0;
        std::string value;
        int nextSibling = -1;
        int firstChild = -1;
    };

    bool Parse(std::string_view bytes);

    std::string m_version;
    std::vector<Node> m_nodes;
    int m_liveCount = 0;
    bool m_isLoaded = false;
};
