// What a layout keeps of each kind of unit.

#include "data/controls/TextInputDlg.h"
#include "data/fxt/FxtUnit.h"
#include "data/grids/HqGridUnit.h"
#include "data/grids/ranking/ZhSortUnit.h"
#include "data/info/web/WebPageUnit.h"
#include "data/layouts/ComView2.h"
#include "data/layouts/OwnAddresses.h"
#include "data/manage/BlockTable.h"
#include "data/pages/RenamedFormulas.h"
#include "data/records/TemplateRecords.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/DsMarkets.h"
#include "platform/base/Ini.h"
#include "platform/base/IniDocument.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

// ---- K-line charts

constexpr int UsualPeriodFromOne = 4;

std::string FormulaKey(int pane) { return text::Format("Formula%02d", pane + 1); }

void ApplyPanes(CFxtUnit& chart, const CStepKeys& keys)
{
    TemplateRecord panes {};
    panes.paneCount = static_cast<std::int16_t>(std::clamp(keys.GetInt("WndNum"), 0, MaximumIndicatorPanes));
    panes.period = static_cast<std::int16_t>(std::clamp<int>(keys.GetInt("FXPeriod", UsualPeriodFromOne), 0, INT16_MAX) - 1);
    for (int pane = 0; pane < panes.paneCount; ++pane)
        text::SetField(panes.indicators[pane], text::Trim(keys.GetText(FormulaKey(pane))));
    chart.ApplyLayoutTemplate(panes, true);
}

CStepKeys DescribePanes(const CFxtUnit& chart)
{
    TemplateRecord panes {};
    chart.GetLayoutTemplate(&panes);
    CStepKeys keys;
    keys.SetInt("InitShowNum", chart.GetZoom());
    keys.SetInt("WndNum", panes.paneCount);
    keys.SetInt("FXPeriod", panes.period + 1);
    for (int pane = 0; pane < panes.paneCount; ++pane)
        keys.SetText(FormulaKey(pane), text::Field(panes.indicators[pane]));
    return keys;
}

// ---- Quote grids

// Their numbers change with the host's tables, their names don't.
struct NamedBlocks
{
    int first;
    const char* key;
    const std::vector<SystemBlock>& blocks;
    int (*find)(std::string_view name);
};
const NamedBlocks namedBlocks[] = {
    { BlockConcept, "ConceptBlockName", g_conceptBlocks, FindConceptBlock },
    { BlockStyle, "FGBlockName", g_styleBlocks, FindStyleBlock },
    { BlockIndex, "ZSBlockName", g_indexBlocks, FindIndexBlock },
    { BlockComposite, "CompositeBlockName", g_compositeBlocks, FindCompositeBlock },
};

constexpr const char* ownBlockKey = "OwnBlockName";

CategoryChoice ReadCategory(const CStepKeys& keys)
{
    const bool isEmpty = keys.Has("BlockFlag") && keys.GetText("BlockFlag").empty();
    CategoryChoice choice { keys.GetInt("GPType", CategoryAShares), isEmpty ? -1 : keys.GetInt("BlockFlag") };
    if (choice.category != CategoryBlocks)
        return { choice.category, -1 };
    for (const NamedBlocks& kind : namedBlocks) {
        const std::string name = keys.GetText(kind.key);
        if (name.empty() || kind.blocks.empty() || choice.block < kind.first || choice.block >= kind.first + SystemBlockMaximum)
            continue;
        if (const int found = kind.find(name); found >= 0)
            choice.block = kind.first + found;
        else if (kind.first != BlockComposite) // which the user may have renamed in its place
            choice.block = -1;
    }
    // Once the user has deleted his block, its number is that of another one.
    const std::string own = keys.GetText(ownBlockKey);
    if (!own.empty() && choice.block >= 0 && choice.block < UserBlockMaximum)
        choice.block = FindUserBlockByName(own) - FirstOwnBlock;
    return choice;
}

bool IsExtended(const CategoryChoice& choice)
{
    return choice.category >= CategoryExtended || (choice.block >= BlockExtended && choice.block < BlockExtended + DsCategoryCount);
}

bool Exists(const CategoryChoice& choice)
{
    if (choice.category >= CategoryExtended)
        return g_state.hasExtendedMarkets && choice.category - CategoryExtended < std::ssize(g_dsMarkets);
    if (choice.category == CategoryBlocks)
        return choice.block >= 0 && !GetCategoryName(choice.category, choice.block).empty();
    return choice.category >= 0 && choice.category <= CategoryStrategy;
}

CStepKeys DescribeCategory(const CategoryChoice& choice)
{
    CStepKeys keys;
    keys.SetInt("GPType", choice.category);
    keys.SetInt("BlockFlag", choice.block);
    for (const NamedBlocks& kind : namedBlocks) {
        if (const int position = choice.block - kind.first; position >= 0 && position < std::ssize(kind.blocks))
            keys.SetText(kind.key, kind.blocks[position].name);
    }
    if (choice.category == CategoryBlocks && choice.block >= 0 && choice.block < std::ssize(g_userBlocks))
        keys.SetText(ownBlockKey, g_userBlocks[choice.block].name);
    return keys;
}

// A file may know the user's block by its number alone, which is soon that of another one.
bool NameOwnBlock(CStepKeys& keys)
{
    const std::string name = keys.GetType() == HQGRID_UNIT ? DescribeCategory(ReadCategory(keys)).GetText(ownBlockKey) : std::string();
    if (name.empty() || keys.Has(ownBlockKey))
        return false;
    keys.SetText(ownBlockKey, name);
    return true;
}

// Also layouts that aren't open find under its new name what the user has renamed.
void RenameInFiles(const std::vector<std::string>& keys, std::string_view before, std::string_view name)
{
    if (name == before)
        return;
    for (const ScreenLayoutRecord& layout : g_layouts) {
        const std::string path = layout.Path();
        ini::CBatch batch(path);
        for (const std::string& section : ini::Sections(path)) {
            for (const std::string& key : keys) {
                if (text::Trim(ini::GetText(path, section, key)) == before)
                    ini::SetText(path, section, key, ini::Quoted(name));
            }
        }
    }
}
const BlockTableFollower followsBlocks(
    [](int block, std::string_view name) { RenameInFiles({ ownBlockKey }, GetUserBlockName(FirstOwnBlock + block), name); }, [] {});
const FormulaFollower followsIndicators([](const tag_INDEXINFO& before, const tag_INDEXINFO& after) {
    if (after.kind != IndicatorFormula)
        return;
    std::vector<std::string> keys;
    for (int pane = 1; pane < MaximumIndicatorPanes; ++pane)
        keys.push_back(FormulaKey(pane));
    RenameInFiles({ FormulaKey(0) }, before.code, NameInPane(0, before, after));
    RenameInFiles(keys, before.code, after.code);
});

// ---- Rankings

void ApplyRankings(CZhSortUnit& rankings, const CStepKeys& keys)
{
    const int market = keys.GetInt("GPType", CategoryAShares);
    rankings.SetMarket(Exists({ market, -1 }) ? market : CategoryAShares);
    if (const std::string options = keys.GetText("NewSortOpt"); !options.empty())
        rankings.SetSortOpts(ParseRankingOptions(options));
    rankings.SetLayout(CZhSortUnit::LayoutFromCode(keys.GetInt("SortNum")));
}

CStepKeys DescribeRankings(const CZhSortUnit& rankings)
{
    int code = 0, market = 0;
    std::string options;
    rankings.GetLayoutState(code, options, market);
    CStepKeys keys;
    keys.SetInt("SortNum", code);
    keys.SetInt("GPType", market);
    keys.SetText("NewSortOpt", options);
    return keys;
}

// ---- Components

// True when the user gave an answer.
bool AskForKey(CWnd* owner, CStepKeys& keys, const char* key, const std::string& title, const char* prompt)
{
    CTextInputDlg dialog(owner);
    dialog.Title = title;
    dialog.Prompt = prompt;
    if (dialog.DoModal() != IDOK || text::Trim(dialog.Text).empty())
        return false;
    keys.SetText(key, text::Trim(dialog.Text));
    return true;
}

} // namespace

bool CComView2::NeedsExtendedHost(const LayoutContent& content) const
{
    const auto showsExtended = [](const LayoutFileStep& step) {
        const int type = step.keys.GetType();
        const bool hasCategory = type == HQGRID_UNIT || type == ZHSORT_UNIT;
        return step.Group == HangSengGroup || (hasCategory && IsExtended(ReadCategory(step.keys)))
            || (type == HQGRID_UNIT && step.keys.GetStyle() >= HQGRID_EXTENDED);
    };
    return m_groups.MissesExtendedCode() || std::ranges::any_of(content.steps, showsExtended);
}

bool CComView2::CompleteKeys(LayoutContent& content)
{
    bool hasNew = false;
    for (int step = 0; step < std::ssize(content.steps) && m_hWnd; ++step) {
        CStepKeys& keys = content.steps[step].keys;
        const std::string section = "[" + GetStepName(step) + "]";
        if (keys.GetType() == CWCT_UNIT && keys.GetText("PyName").empty())
            hasNew |= AskForKey(
                this, keys, "PyName", section + "请输入qzv脚本文件名", "请输入qzv脚本文件(不写扩展名),此文件应该存在于figs/py目录下:");
        else if (keys.GetType() == INFO_UNIT && keys.GetInt("Topic") == 0)
            hasNew |= AskForKey(this, keys, "Topic", section + "请输入Topic数字", "请输入Topic数字,此文件应该存在于figs/info2目录下:");
        else
            hasNew |= NameOwnBlock(keys);
    }
    return hasNew;
}

const char* CComView2::GetAxisKey(int type) { return type == ZST_UNIT ? "ZstYAxisEmpty" : "FxtYAxisEmpty"; }

// In a narrow place the axes that the user wants would leave nothing of the picture.
void CComView2::ShowAxes(int slot)
{
    constexpr int narrowest = 160, withoutAny[] = { 3, 1 }; // of the intraday chart and of the K-lines
    const int type = UnitTypes[slot];
    auto* chart = type == ZST_UNIT || type == FXT_UNIT ? dynamic_cast<ChartUnit*>(GetUnit(slot)) : nullptr;
    if (chart)
        chart->SetYAxisMode(
            UnitRects[slot].Width() < narrowest ? withoutAny[type == FXT_UNIT] : m_places[slot].keys.GetInt(GetAxisKey(type)));
}

void CComView2::ApplyUnitKeys(int slot)
{
    constexpr size_t longestScriptName = 100, longestAddress = 259;
    const CStepKeys& keys = m_places[slot].keys;
    CUnit* unit = GetUnit(slot);
    if (auto* kline = dynamic_cast<CFxtUnit*>(unit))
        ApplyPanes(*kline, keys);
    if (auto* rankings = dynamic_cast<CZhSortUnit*>(unit))
        ApplyRankings(*rankings, keys);
    if (auto* page = dynamic_cast<CWebPageUnit*>(unit); page && UnitTypes[slot] == WEB_UNIT) {
        const std::string address = keys.GetText(UrlKey);
        page->SetUrl(text::Cut(address, longestAddress), IsOwnAddress(address) ? Origin::Own : Origin::Outside);
    }
    if (auto* component = dynamic_cast<CExternUnit*>(unit)) {
        component->SetParamText(text::Cut(keys.GetText("PyName"), longestScriptName));
        component->SetParamNumber(keys.GetInt("Topic"));
    }
}

void CComView2::ApplyGridCategory(int slot)
{
    CHqGridUnit& grid = *GetGrid(slot);
    const CStepKeys& keys = m_places[slot].keys;
    // A grid for one kind of list has its own to begin with.
    const CategoryChoice own = IsGeneralGrid(slot) ? CategoryChoice { CategoryAShares, -1 } : grid.GetCategory();
    const CategoryChoice kept = ReadCategory(keys);
    grid.ResetGridPosition();
    grid.SetFocusColumnMode(keys.GetInt("ZAFMode") != 0);
    grid.SwitchCategory(keys.Has("GPType") && Exists(kept) ? kept : own);
    grid.SetLinkFlag(keys.GetInt("WhichGUI"));
}

bool CComView2::ShowsKeptList(int slot) const { return ReadCategory(m_places[slot].keys) == GetGrid(slot)->GetCategory(); }

// As the unit is now.
CStepKeys CComView2::DescribeUnit(int slot) const
{
    const CUnit* unit = GetUnit(slot);
    if (const auto* kline = dynamic_cast<const CFxtUnit*>(unit))
        return DescribePanes(*kline);
    if (const CHqGridUnit* grid = GetGrid(slot))
        return DescribeCategory(grid->GetCategory());
    if (const auto* rankings = dynamic_cast<const CZhSortUnit*>(unit))
        return DescribeRankings(*rankings);
    return {};
}

// A unit that couldn't take what its keys ask for, such as an indicator or a market that this installation lacks, shows something
// else. The keys stay until the user has chosen another thing himself.
void CComView2::CollectUnitKeys(int slot)
{
    Place& place = m_places[slot];
    if (!place.IsLoaded)
        return;
    const CStepKeys now = DescribeUnit(slot);
    const bool isOtherList = GetGrid(slot) && now != place.described; // its keys count together
    for (const auto& [key, value] : now.GetEntries()) {
        if (isOtherList || !place.keys.Has(key) || value != place.described.GetText(key))
            place.keys.SetText(key, value);
    }
    place.described = now;
}
