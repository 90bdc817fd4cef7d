/*
 * Decides which shares belong to which concept and style blocks. Two tables give each block a
 * name, its home industries and a percentage, and a share's own seed settles whether it is in.
 * Nothing is stored: IsInConcept and IsInStyle work the answer out anew on each call, and it comes
 * out the same for the same share and position. Callers take a position from the spans of plans
 * and pass it back to these tests.
 */
#include "quotehost/Blocks.h"

#include "quotehost/Chance.h"

#include <algorithm>

namespace
{

// Industry positions as in Industries.cpp.
constexpr BlockPlan concepts[] = {
    { "含H股", { 0, 2, 4 }, 9 },
    { "次新股", { -1, -1, -1 }, 0 }, // decided by the listing date
    { "含B股", { 6, 22, 25 }, 4 },
    { "智能机器", { 25, 34, 28 }, 20 },
    { "云计算", { 23, 34, -1 }, 24 },
    { "大数据", { 23, 17, 0 }, 18 },
    { "物联网", { 34, 23, 50 }, 20 },
    { "移动支付", { 23, 34, 0 }, 12 },
    { "网络安全", { 23, -1, -1 }, 22 },
    { "在线教育", { 17, 23, -1 }, 14 },
    { "手机游戏", { 17, 23, -1 }, 16 },
    { "触摸屏", { 34, 47, -1 }, 16 },
    { "三维打印", { 25, 18, 49 }, 10 },
    { "石墨烯", { 51, 18, 35 }, 18 },
    { "稀缺资源", { 35, 19, -1 }, 26 },
    { "黄金概念", { 35, -1, -1 }, 18 },
    { "锂电池", { 35, 18, 28 }, 22 },
    { "新能源车", { 6, 28, 35 }, 26 },
    { "充电桩", { 28, 15, -1 }, 18 },
    { "风能", { 42, 15, 25 }, 24 },
    { "太阳能", { 34, 42, 47 }, 18 },
    { "核电", { 42, 15, 25 }, 16 },
    { "智能电网", { 28, 15, 50 }, 24 },
    { "页岩气", { 4, 25, -1 }, 24 },
    { "煤化工", { 19, 18, -1 }, 20 },
    { "节能环保", { 38, 42, 28 }, 24 },
    { "水利建设", { 20, 41, 38 }, 20 },
    { "海绵城市", { 20, 38, 46 }, 14 },
    { "高铁", { 25, 2, 28 }, 16 },
    { "通用航空", { 48, 7, -1 }, 30 },
    { "卫星导航", { 34, 50, 48 }, 16 },
    { "军工", { 48, 32, 34 }, 26 },
    { "海工装备", { 32, 25, 4 }, 24 },
    { "生态农业", { 16, 27, 13 }, 26 },
    { "土地流转", { 16, 10, -1 }, 16 },
    { "食品安全", { 13, 50, -1 }, 18 },
    { "白酒", { 36, -1, -1 }, 50 },
    { "基因概念", { 33, 8, -1 }, 18 },
    { "生物疫苗", { 33, -1, -1 }, 20 },
    { "维生素", { 33, 18, -1 }, 12 },
    { "养老概念", { 8, 10, 33 }, 14 },
    { "婴童概念", { 13, 40, 17 }, 12 },
    { "电商概念", { 11, 23, 12 }, 16 },
    { "冷链物流", { 7, 13, -1 }, 14 },
    { "自贸区", { 7, 10, 12 }, 18 },
    { "国企改革", { 1, 2, 19 }, 24 },
    { "参股金融", { 0, 24, 10 }, 18 },
    { "期货概念", { 12, 0, 35 }, 14 },
    { "体育概念", { 17, 40, 9 }, 14 },
    { "超导概念", { 28, 35, -1 }, 10 },
};

// The position of a row is part of the draw, so inserting or moving rows here or among the
// concepts changes the members of every block that shifts. New rows at the end leave the others
// alone.
constexpr BlockPlan styles[] = {
    { "融资融券", { -1, -1, -1 }, 12 },
    { "基金重仓", { -1, -1, -1 }, 8 },
    { "社保重仓", { -1, -1, -1 }, 4 },
    { "券商重仓", { -1, -1, -1 }, 4 },
    { "外资持股", { -1, -1, -1 }, 5 },
    { "高送转", { -1, -1, -1 }, 5 },
    { "股权激励", { -1, -1, -1 }, 7 },
    { "业绩预升", { -1, -1, -1 }, 8 },
    { "业绩预降", { -1, -1, -1 }, 6 },
    { "高管增持", { -1, -1, -1 }, 4 },
    { "定增预案", { -1, -1, -1 }, 6 },
    { "整体上市", { -1, -1, -1 }, 3 },
    { "重组预案", { -1, -1, -1 }, 2 },
    { "破净资产", { 0, 2, 15 }, 30 },
    { "ST板块", { -1, -1, -1 }, 0 }, // decided by the name
    { "低市净率", { 0, 2, 7 }, 30 },
};

bool Draws(const Instrument& share, const BlockPlan& plan, int position, int family)
{
    // Keeps concepts and styles apart while a table has fewer than 1000 rows: position 3 gives
    // 1003 as a concept and 2003 as a style. A fresh generator for each question makes the answer
    // independent of what was asked before.
    CChance chance(CChance::Mix(share.seed, static_cast<std::uint64_t>(family * 1000 + position)));
    // Without a first industry the percentage applies to all shares alike.
    if (plan.industries[0] < 0)
        return chance.Below(100) < plan.percent;
    const bool atHome = std::ranges::find(plan.industries, share.industry) != std::end(plan.industries);
    // Shares from elsewhere still get in at 3 in 1000. A plan with industries 0, 2, 4 and 9
    // percent takes about 9 of 100 shares there and 0.3 of 100 from the rest.
    return atHome ? chance.Below(100) < plan.percent : chance.Below(1000) < 3;
}

} // namespace

std::span<const BlockPlan> ConceptPlans() { return concepts; }
std::span<const BlockPlan> StylePlans() { return styles; }

bool IsInConcept(const Instrument& share, int concept_)
{
    if (share.kind != InstrumentKind::Share)
        return false;
    // A percentage of 0 marks the block that goes by a flag of the share and not by chance. The
    // position is not checked and has to lie within the table.
    return concepts[concept_].percent == 0 ? share.isNew : Draws(share, concepts[concept_], concept_, 1);
}

bool IsInStyle(const Instrument& share, int style)
{
    if (share.kind != InstrumentKind::Share)
        return false;
    // Here the flag is isSpecial, and the family number 2 keeps the draws apart from those of the
    // concepts.
    return styles[style].percent == 0 ? share.isSpecial : Draws(share, styles[style], style, 2);
}
