#pragma once

// The indicators that a window offers, and the tree in which it shows them, out of its system-indicator file.

#include <array>
#include <string>
#include <string_view>
#include <vector>

enum IndicatorValueType { ValueInteger, ValueFloating, ValueDate, ValueText, ValueNone };

// The attributes of one element, by their position. From the eighth on, each kind of window has its own use for them.
struct SysIndicatorRec
{
    std::array<std::string, 12> values;

    const std::string& At(size_t position) const { return values.at(position - 1); } // from 1

    const std::string& Key() const { return At(1); }
    const std::string& Title() const { return At(2); }
    const std::string& Table() const { return At(3); }
    const std::string& ValueField() const { return At(4); }
    int ValueType() const;
    const std::string& KeyField() const { return At(6); }
    int Decimals() const;
};

struct SysIndex
{
    enum Layout {
        NestedGroups, // elements with the attribute "open" hold others
        FolderPaths,  // a flat list; the eleventh attribute names the folders
    };

    static constexpr int None = -1;

    struct Node
    {
        std::string text;
        int parent = None;    // an earlier node
        int indicator = None; // none for a group
        bool isOpen = false;
    };

    std::vector<SysIndicatorRec> indicators; // in file order
    std::vector<Node> nodes;

    const SysIndicatorRec* Find(std::string_view key) const; // the last of that key
};

SysIndex ReadSysIndex(std::string_view path, SysIndex::Layout layout); // empty for a missing or damaged file; on any thread
