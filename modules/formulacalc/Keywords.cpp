/*
 * Tells whether a word of a formula is a drawing command, a line style or a colour, from three
 * constant tables. One template search serves them all and matches the whole word, case included.
 * Colours alone have a second way in: a word that is not in the table may still spell its value in
 * hex digits.
 */
#include "modules/formulacalc/Keywords.h"

#include "modules/formulacalc/DrawingCommands.h"
#include "modules/formulacalc/Formula.h"

#include <algorithm>
#include <string>

namespace formula
{

namespace
{

struct ColorName
{
    std::string_view name;
    std::uint32_t color;
};
// Red is in the low byte, as in the answers of FindColor: COLORRED is 0x4F47F0, so red F0, green
// 47, blue 4F.
constexpr ColorName colors[] = {
    { "COLORBLACK", 0x000000 }, { "COLORWHITE", 0xFFFFFF }, { "COLORGRAY", 0x969696 }, { "COLORRED", 0x4F47F0 }, { "COLORGREEN", 0x75BF1F },
    { "COLORBLUE", 0xF09D4C }, { "COLORYELLOW", 0x3CC3F0 }, { "COLORMAGENTA", 0xE06BE0 }, { "COLORCYAN", 0xC8B828 }, { "COLORBROWN", 0x406AA0 },
};

constexpr StyleName styles[] = {
    { "VOLSTICK", VolumeSticks, "成交量柱，颜色与K线相同" },
    { "COLORSTICK", ColorSticks, "彩色柱，0以上为红，0以下为绿" },
    { "STICK", Sticks, "柱线" },
    { "LINESTICK", CurveWithSticks, "曲线和柱线" },
    { "CIRCLES", CircleDots, "小圆圈" },
    { "CROSSES", CrossDots, "小叉" },
    { "DOTS", FilledDots, "点" },
    { "DOTTED", DottedCurve, "虚线" },
    { "NODRAW", TitleOnly, "不画线，只在标题中显示数值" },
    { "NOLINE", NoLine, "不画线" },
};

// The number in each entry counts the arguments in the brackets, colours and quoted texts
// included: DRAWBAND(A,颜色1,B,颜色2) has 4.
constexpr Command commands[] = {
    { "DRAWBARS", BarsCommand, 4, "DRAWBARS(H,O,L,C)：以四个价格画K线" },
    { "DRAWSTICK", StickCommand, 5, "DRAWSTICK(X,A,B,W,E)：X成立时在价格A与B之间画柱，W为宽度，E为1时空心" },
    { "DRAWICON", IconCommand, 3, "DRAWICON(X,P,N)：X成立时在价格P处画第N号图标" },
    { "DRAWTEXT", TextCommand, 3, "DRAWTEXT(X,P,'文字')：X成立时在价格P处写文字" },
    { "DRAWBAND", BandCommand, 4, "DRAWBAND(A,颜色1,B,颜色2)：填充两条线之间，A在上时用颜色1，B在上时用颜色2" },
    { "DRAWNUMBER", NumberCommand, 3, "DRAWNUMBER(X,P,N)：X成立时在价格P处写数值N" },
    { "PLACETEXT", PlacedTextCommand, 5, "PLACETEXT(X,A,B,R,'文字')：X成立时在窗口的(A,B)处写文字，A、B在0与1之间，R为1时右对齐" },
    { "PLACENUMBER", PlacedNumberCommand, 5, "PLACENUMBER(X,A,B,R,N)：X成立时在窗口的(A,B)处写数值N" },
    { "DRAWPICTURE", PictureCommand, 3, "DRAWPICTURE(X,P,'图片名')：X成立时在价格P处画图片" },
    { "DRAWGROUND", GroundCommand, 6, "DRAWGROUND(X,颜色1,颜色2,D,'图片名',S)：X成立时以渐变色或图片作背景，D为渐变方向，S为1时拉伸图片" },
    { "DRAWBOX", BoxCommand, 5, "DRAWBOX(A,B,C,D,颜色)：以(A,B)和(C,D)为对角画矩形，坐标在0与1000之间" },
};

// Null when no entry has the name. A found pointer leads into a constant table, so it stays valid
// and nobody frees it.
template <typename Entry, size_t Size>
const Entry* FindByName(const Entry (&entries)[Size], std::string_view name)
{
    const auto found = std::find_if(std::begin(entries), std::end(entries), [name](const Entry& entry) { return entry.name == name; });
    return found == std::end(entries) ? nullptr : found;
}

// Small letters fail. Empty text would pass, so the caller checks the length first.
bool IsHex(std::string_view text)
{
    return std::all_of(text.begin(), text.end(), [](char c) { return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'F'); });
}

} // namespace

std::span<const Command> AllCommands() { return commands; }
std::span<const StyleName> AllStyles() { return styles; }
const Command* FindCommand(std::string_view name) { return FindByName(commands, name); }
const StyleName* FindStyle(std::string_view name) { return FindByName(styles, name); }

std::optional<std::uint32_t> FindColor(std::string_view name)
{
    if (const ColorName* known = FindByName(colors, name))
        return known->color;
    constexpr std::string_view prefix = "COLOR";
    // The length is tested first, so substr never starts beyond the end of a short word.
    if (name.size() != prefix.size() + 6 || !name.starts_with(prefix) || !IsHex(name.substr(prefix.size())))
        return {};
    const auto value = static_cast<std::uint32_t>(std::strtoul(std::string(name.substr(prefix.size())).c_str(), nullptr, 16));
    // Swaps the outer bytes: COLORFF8000 is read as 0xFF8000 and becomes 0x0080FF. Six digits fill
    // 24 bits at most, so the last shift needs no mask.
    return (value & 0xFF) << 16 | (value & 0xFF00) | value >> 16;
}

} // namespace formula
