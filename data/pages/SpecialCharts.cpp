#include "data/pages/SpecialCharts.h"

#include "platform/base/Text.h"

#include <algorithm>
#include <array>

namespace
{

struct Row
{
    const char* code;
    const char* name;
    const char* note;
};
constexpr Row rows[] = {
    { "EQUVOL", "等量图", "每根K线画成从最高价到最低价的方框,方框的宽度表示成交量。" },
    { "EQUK", "等量Ｋ线", "K线实体的宽度表示成交量,量越大,实体越宽。" },
    { "CAN", "压缩图", "K线实体的宽度按成交量与显示范围内最大成交量的比例确定。" },
    { "OX", "圈叉图", "按收盘价画:上涨画叉,下跌画圈,方向改变时另起一列。" },
    { "OXHL", "高低圈叉图", "按最高价和最低价画:创新高画叉,创新低画圈,反向超过一定幅度时另起一列。" },
    { "TPO", "四度空间", "每根K线用一个字母标出它经过的价位,字母多的价位成交时间长。" },
    { "TBL", "新三价线", "每根K线画成从最高价到最低价的实心方框,颜色表示涨跌。" },
    { "TOW", "宝塔线", "收盘价高于前一段的高点转红,低于前一段的低点转绿。" },
};

std::array<tag_INDEXINFO, std::size(rows)> MakeCharts()
{
    std::array<tag_INDEXINFO, std::size(rows)> charts;
    for (size_t i = 0; i < charts.size(); ++i) {
        charts[i].number = static_cast<std::int16_t>(i);
        charts[i].kind = SpecialChartKind;
        charts[i].code = rows[i].code;
        charts[i].name = rows[i].name;
        charts[i].usageNote = rows[i].note;
        charts[i].status = ShippedFormula;
    }
    return charts;
}

} // namespace

std::span<const tag_INDEXINFO> GetSpecialCharts()
{
    static const std::array<tag_INDEXINFO, std::size(rows)> charts = MakeCharts();
    return charts;
}

const tag_INDEXINFO* FindSpecialChart(std::string_view shortName)
{
    const std::span<const tag_INDEXINFO> charts = GetSpecialCharts();
    const auto found =
        std::ranges::find_if(charts, [shortName](const tag_INDEXINFO& chart) { return text::EqualNoCase(chart.code, shortName); });
    return found == charts.end() ? nullptr : &*found;
}
