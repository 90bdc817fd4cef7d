#include "data/layouts/UnitGroups.h"

#include "data/pages/BrowseSteps.h"
#include "data/pages/UnitView.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/blocks/BlockCategories.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

struct FixedGroup
{
    int group;
    int market;
    const char* code;
    int intradayStyle, klineStyle;
};
constexpr FixedGroup fixedGroups[] = {
    { Csi300Group, Shenzhen, "399300", ZST_HS300, FXT_HS300 },
    { SmallBoardGroup, Shenzhen, "399005", ZST_ZXB, FXT_ZXB },
    { GrowthBoardGroup, Shenzhen, "399006", ZST_CYB, FXT_CYB },
    { HangSengGroup, HongKongIndexMarket, "HSI", ZST_HSI, FXT_HSI },
    { ShanghaiGroup, Shanghai, "999999", ZST_SHDP, FXT_SHDP },
    { ShenzhenGroup, Shenzhen, "399001", ZST_SZDP, FXT_SZDP },
};

int FindInstrument(std::string_view code, int market)
{
    const CodeRecord* record = g_stockTable->FindCodeRecord(code, market);
    return record ? g_stockTable->GetGlobalIndex(record) : -1;
}

int FindInstrument(std::string_view text)
{
    const size_t line = text.find('_');
    return line == text.npos ? -1 : FindInstrument(text.substr(line + 1), text::ToInt(text));
}

int StandInFor(int group)
{
    constexpr int firstStandIn = 100;
    return RecordOf(firstStandIn + group) ? firstStandIn + group : 0;
}

int FirstPositionOf(int order) { return order == PlayEven ? 1 : 0; }
IndexList GetFavorites() { return GetCategoryCodes(-1, GetFavoritesCategory()); }

} // namespace

int GetGroupOfChartStyle(int type, int style)
{
    for (const FixedGroup& fixed : fixedGroups) {
        if ((type == ZST_UNIT && style == fixed.intradayStyle) || (type == FXT_UNIT && style == fixed.klineStyle))
            return fixed.group;
    }
    return GetPlayOrder(type, style) == NotPlaying ? FirstUserGroup : ReservedGroup;
}

PlayOrder GetPlayOrder(int type, int style)
{
    const int order = type == ZST_UNIT ? style - ZST_ZXG0 : type == FXT_UNIT ? style - FXT_ZXG0 : NotPlaying;
    return order >= PlayAll && order < PlayOrderCount ? static_cast<PlayOrder>(order) : NotPlaying;
}

void CUnitGroups::Load(const GroupTexts& texts)
{
    constexpr int usualCodeCount = 10; // 600800 to 600809
    m_texts = texts;
    GroupSource.fill(-1);
    PlayPos.fill(-1);
    for (int group = 0; group < UserGroupCount; ++group) {
        if (!m_texts[group].empty())
            continue;
        const int usual = group < usualCodeCount ? FindInstrument(text::Format("60080%d", group), Shanghai) : -1;
        SetCode(group, usual >= 0 ? usual : StandInFor(group));
    }
    LookUp();
}

void CUnitGroups::LookUp()
{
    for (int group = 0; group < UserGroupCount; ++group) {
        const int index = FindInstrument(m_texts[group]);
        GroupCodes[group] = index >= 0 ? index : StandInFor(group);
    }
}

bool CUnitGroups::MissesExtendedCode() const
{
    return std::ranges::any_of(m_texts, [](const std::string& one) { return text::ToInt(one) > Shanghai && FindInstrument(one) < 0; });
}

int CUnitGroups::GetCode(int group) const
{
    const auto* fixed = std::ranges::find(fixedGroups, group, &FixedGroup::group);
    if (fixed != std::end(fixedGroups))
        return FindInstrument(fixed->code, fixed->market);
    return GroupCodes[IsUserGroup(group) ? group : FirstUserGroup];
}

void CUnitGroups::SetCode(int group, int index)
{
    const CodeRecord* code = RecordOf(index);
    if (!code || !IsUserGroup(group))
        return;
    GroupCodes[group] = index;
    m_texts[group] = std::to_string(code->market) + "_" + std::string(text::Field(code->code));
}

void CUnitGroups::TurnPages()
{
    for (int group = 0; group < ReservedGroup; ++group) {
        if (FindInstrument(m_texts[group]) >= 0)
            SetCode(group, StepThroughTable(GroupCodes[group], true));
    }
}

void CUnitGroups::SetSource(int group, int slot)
{
    if (IsUserGroup(group))
        GroupSource[group] = slot;
}

void CUnitGroups::StartPlaying(PlayOrder order) { PlayPos[order] = std::max(PlayPos[order], FirstPositionOf(order)); }

bool CUnitGroups::PlayOn()
{
    if (std::ranges::max(PlayPos) < 0)
        return false;
    const int count = static_cast<int>(GetFavorites().size());
    for (int order = PlayAll; order < PlayOrderCount; ++order) {
        const int next = PlayPos[order] + (order == PlayAll ? 1 : 2);
        if (PlayPos[order] >= 0)
            PlayPos[order] = next < count ? next : FirstPositionOf(order);
    }
    return count > 0;
}

int CUnitGroups::GetPlayedCode(PlayOrder order) const
{
    const IndexList favorites = GetFavorites();
    const int position = std::max(PlayPos[order], FirstPositionOf(order));
    return position < std::ssize(favorites) ? favorites[position] : -1;
}
