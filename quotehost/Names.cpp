/*
 * Draws names of places, companies and people from fixed lists with the maker's own chance, so a
 * name depends on the seed and on the calls before it. Only company names are kept from repeating.
 */
#include "quotehost/Names.h"

#include "quotehost/Industries.h"

namespace
{

constexpr const char* firsts[] = { "澜", "霁", "岫", "汀", "砚", "鹭", "榆", "菱", "枫", "槐", "芦", "芷", "沅", "棠", "桐", "鹿", "雁",
    "鲸", "鹤", "莺", "麓", "苔", "竹", "杉", "柏", "栎", "柚", "橘", "萤", "霖", "雾", "虹", "珞", "琅", "瑶", "笙", "筝", "弦", "墨",
    "蓼" };
constexpr const char* seconds[] = { "谷", "屿", "庭", "汐", "堰", "畔", "渡", "垣", "崖", "坞", "矶", "浦", "岬", "泽", "原", "陵", "岭",
    "洲", "桥", "亭", "峡", "渊", "涧", "野", "坪", "津", "滩", "冈", "塘", "埠" };
constexpr const char* families[] = { "季", "阮", "尹", "虞", "柴", "桑", "邬", "芮", "聂", "裴", "晏", "滕" };
constexpr const char* givens[] = { "一舟", "思遥", "映川", "知野", "若谷", "听澜", "望舒", "景行", "未央", "听雨", "怀瑾", "清和" };

template <size_t Size>
const char* Pick(CChance& chance, const char* const (&list)[Size])
{
    return list[chance.Below(Size)];
}

} // namespace

std::string CNameMaker::Place()
{
    // Drawn in a statement of its own, because the operands of + may be evaluated in either order.
    const std::string first = Pick(m_chance, firsts);
    return first + Pick(m_chance, seconds);
}

std::string CNameMaker::Company(int industry, int word)
{
    // There are 40 * 30 = 1200 places, so one word yields at most 1200 names; another call after
    // that would not return.
    for (;;) {
        auto name = Place() + Industries()[industry].words[word];
        if (m_used.insert(name).second)
            return name;
    }
}

std::string CNameMaker::Person()
{
    const std::string family = Pick(m_chance, families);
    return family + Pick(m_chance, givens);
}
