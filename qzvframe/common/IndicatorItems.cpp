/*
 * Turns the flat node list of an index into tree items and keeps two maps, from item to indicator
 * and from key to item, for lookups in both directions.
 */
#include "qzvframe/common/IndicatorItems.h"

void CIndicatorItems::Fill(const SysIndex& index, TListTree& tree, VSearchBox* searchBox)
{
    std::vector<HTREEITEM> items;
    for (const SysIndex::Node& node : index.nodes) {
        // The items vector runs parallel to index.nodes, so a parent's number is also its place
        // here. A parent must therefore precede its children in the list.
        HTREEITEM parent = node.parent == SysIndex::None ? nullptr : items[node.parent];
        if (node.indicator == SysIndex::None) {
            items.push_back(tree.AddFolder(parent, node.text));
            continue;
        }
        const SysIndicatorRec& indicator = index.indicators[node.indicator];
        items.push_back(tree.AddItem(parent, node.text));
        m_indicators[items.back()] = &indicator;
        // If a key occurs twice, the later item is the one ItemOf finds, while IndicatorOf still
        // knows both.
        m_items[indicator.Key()] = items.back();
        if (searchBox)
            searchBox->AddItem(indicator.Key());
    }
    // Folders are opened in a second pass, when their children exist.
    for (size_t at = 0; at < items.size(); ++at) {
        if (index.nodes[at].isOpen)
            tree.SetOpenList(items[at]);
    }
}

const SysIndicatorRec* CIndicatorItems::IndicatorOf(HTREEITEM item) const
{
    const auto found = m_indicators.find(item);
    return found == m_indicators.end() ? nullptr : found->second;
}

HTREEITEM CIndicatorItems::ItemOf(std::string_view key) const
{
    const auto found = m_items.find(key);
    return found == m_items.end() ? nullptr : found->second;
}
