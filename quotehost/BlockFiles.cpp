// The blocks that the host delivers, in tree files: concepts, styles, and the members of indexes.

#include "data/records/BlockFileRecords.h"
#include "platform/base/Text.h"
#include "quotehost/Blocks.h"
#include "quotehost/MarketFiles.h"

#include <algorithm>

namespace
{

constexpr std::int32_t PlainKey = 0, KeyWithBytes = 1, ValueOfBytes = 65; // types of nodes

// Parent and child are positions in the node table, with -1 for none. Siblings are fixed at -1, so
// this builds only chains in which a node has one child at most.
RegTreeNode Node(std::string_view name, std::int32_t type, std::int32_t parent, std::int32_t child, size_t valueAt, size_t valueLength)
{
    RegTreeNode node {};
    text::SetField(node.name, name);
    node.type = type;
    node.valueOffset = static_cast<std::int32_t>(valueAt);
    node.valueLength = static_cast<std::int32_t>(valueLength);
    node.previousSibling = node.nextSibling = -1;
    node.parent = parent;
    node.firstChild = child;
    node.inUse = 1;
    return node;
}

// Lays out header, node table and value area one after the other. The header's offsets are sums of
// these sizes, so the appends below must keep the same order.
std::string TreeFile(const std::vector<SysBlockFileRecord>& blocks)
{
    const auto count = static_cast<std::int16_t>(blocks.size());
    const size_t size = blocks.size() * sizeof(SysBlockFileRecord);
    // Value offsets count from the start of the value area: the 16-bit number of blocks lies at 0
    // and the records follow at 2.
    const RegTreeNode nodes[] = { Node("Root", PlainKey, -1, 1, 0, 0), Node("Block", KeyWithBytes, 0, 2, 0, sizeof count),
        Node("Val", ValueOfBytes, 1, -1, sizeof count, size) };
    RegTreeHeader header {};
    text::SetField(header.version, SystemBlockFileVersion);
    header.nodeTable = sizeof header;
    header.valueArea = sizeof header + sizeof nodes;
    header.nodeCount = header.liveCount = std::size(nodes);

    const auto append = [](std::string& bytes, const void* data, size_t length) { bytes.append(static_cast<const char*>(data), length); };
    std::string bytes;
    append(bytes, &header, sizeof header);
    append(bytes, nodes, sizeof nodes);
    append(bytes, &count, sizeof count);
    append(bytes, blocks.data(), size);
    return bytes;
}

// A full block ignores further codes. At most six bytes are copied and no terminator is written,
// so the record must have been zeroed; both callers create theirs value-initialized.
void AddMember(SysBlockFileRecord& block, std::string_view code)
{
    if (block.count < SysBlockFileRecord::MostMembers)
        std::memcpy(block.codes[block.count++], code.data(), std::min<size_t>(code.size(), 6));
}

template <typename Belongs>
std::string PlannedBlocks(const CTradingDay& day, std::span<const BlockPlan> plans, Belongs belongs)
{
    // One block per plan at the same position, which is also the number given to belongs. A plan
    // without members still yields its block, and members beyond the room of a block are dropped.
    std::vector<SysBlockFileRecord> blocks(plans.size());
    for (size_t i = 0; i < plans.size(); ++i) {
        text::SetField(blocks[i].name, plans[i].name);
        for (const auto& it : day.All())
            if (it->Of().market <= 1 && belongs(it->Of(), static_cast<int>(i)))
                AddMember(blocks[i], it->Of().code);
    }
    return TreeFile(blocks);
}

struct IndexBlock
{
    const char* name;
    const char* index; // whose members it holds; null for the codes that follow
    std::initializer_list<const char*> codes;
};
const IndexBlock indexBlocks[] = {
    { "沪深300", "000300", {} },
    { "上证50", "000016", {} },
    { "上证180", "000010", {} },
    { "中证100", "000903", {} },
    { "深证100", "399004", {} },
    { "重点沪指", nullptr, { "000010", "000016", "000009", "999999", "000012", "000011", "000013" } },
    { "精选指数", nullptr, { "999999", "399001", "399005", "399006", "000300", "000016", "399106" } },
    { "深证成指", "399001", {} },
    { "中小板指", "399005", {} },
    { "创业板指", "399006", {} },
};

std::string IndexBlocks(const CTradingDay& day)
{
    std::vector<SysBlockFileRecord> blocks;
    const auto& market = day.Market();
    for (const auto& plan : indexBlocks) {
        // A block has room for so many; a larger index goes on in another of the same name.
        auto add = [&, count = 0](std::string_view code) mutable {
            if (count++ % SysBlockFileRecord::MostMembers == 0)
                text::SetField(blocks.emplace_back().name, plan.name);
            AddMember(blocks.back(), code);
        };
        for (const char* code : plan.codes)
            add(code);
        // The first digit picks the market: 399004 is looked up in market 0, 000300 in market 1.
        // An index that isn't found adds nothing.
        const auto* index = plan.index ? market.Find(plan.index[0] == '3' ? 0 : 1, plan.index) : nullptr;
        // Members come as positions in the market's list of instruments, not as codes.
        if (index)
            for (int number : market.MembersOf(*index))
                add(market.All()[static_cast<size_t>(number)].code);
    }
    return TreeFile(blocks);
}

} // namespace

// Any name other than the two tested here gets the index blocks, so an unknown name is not
// reported.
std::string CMarketFiles::BlockFile(std::string_view name) const
{
    if (name == "block_gn.dat")
        return PlannedBlocks(m_day, ConceptPlans(), IsInConcept);
    if (name == "block_fg.dat")
        return PlannedBlocks(m_day, StylePlans(), IsInStyle);
    return IndexBlocks(m_day);
}
