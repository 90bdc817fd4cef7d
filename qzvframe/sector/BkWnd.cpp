/*
 * Shows a tree of sectors and keeps the user's choice among them, in SectorSelection and in a
 * settings file. OnCreate asks for the list of all sectors, and its answer fills m_sectors, builds
 * the tree and loads the saved choice. A double click finds the sector behind a tree entry, adds
 * it, saves and tells the owner's window. Until the first answer has come, m_isLoaded keeps
 * SaveSelection from writing.
 */
#include "qzvframe/sector/BkWnd.h"

#include "platform/base/Text.h"
#include "qzvframe/sector/SectorIds.h"

#include <ranges>

namespace
{

constexpr unsigned WM_SECTOR_LIST = 4025;
constexpr char SectorListQuery[] = "select * from 210110000 order by T001 asc";
constexpr char TitleField[] = "T001", KeyField[] = "T002", KindField[] = "T003";
constexpr char NoSector[] = "无";

constexpr char OwnIndustries[] = "964", Regions[] = "974", SecondIndustries[] = "966", OfficialIndustries[] = "997";

// The code names the code list that the sector belongs to, and subCodeField the answer's column
// with its item in that list. Together they let FindSectorKey match a tree entry with a sector.
struct Category
{
    const char* code;
    const char* name;
    const char* subCodeField = "";
};

// By the sector's kind.
constexpr Category Categories[] = {
    { "", "Orvelle综合基准" },
    { "", "Orvelle老行业", "T005" },
    { OwnIndustries, "Orvelle新行业", "T006" },
    { Regions, "Orvelle地域", "T007" },
    { "", "Orvelle概念", "T008" },
    { "", "Orvelle风格", "T009" },
    { "", "股票集1" },
    { "", "股票集2" },
    { SecondIndustries, "申万二级", "T010" },
    { OfficialIndustries, "证监会二级" },
    { SecondIndustries, "申万一级" },
    { OfficialIndustries, "证监会一级" },
    { SecondIndustries, "申万三级" },
    { OfficialIndustries, "证监会三级" },
    { OwnIndustries, "Orvelle一级" },
    { OwnIndustries, "Orvelle二级" },
    { OwnIndustries, "Orvelle三级" },
    { "", "Orvelle指数" },
};

// These codes also occur in Categories; an entry under any other code would find no sector.
constexpr CCodeListTree::Group Groups[] = {
    { OwnIndustries, "Orvelle行业", "0" },
    { Regions, "Orvelle地域", "" },
    { SecondIndustries, "申银万国行业", "0" },
};

SectorRecord ReadSector(const IFetchDataHandle& answer, int row)
{
    SectorRecord sector { .key = answer.TextOf(row, KeyField), .title = answer.TextOf(row, TitleField) };
    const std::string kindText = answer.TextOf(row, KindField);
    const int kind = text::ToInt(kindText);
    // An empty kind is tested by itself, because 0 is a valid place in the table. A sector of
    // unknown kind keeps its key and title alone. Kind 2, for example, takes its sub code from
    // T006 and belongs to list 964.
    if (kindText.empty() || kind < 0 || kind >= std::ssize(Categories))
        return sector;

    sector.subCode = answer.TextOf(row, Categories[kind].subCodeField);
    sector.categoryCode = Categories[kind].code;
    sector.categoryName = Categories[kind].name;
    return sector;
}

} // namespace

BEGIN_MESSAGE_MAP(CBkWnd, CQzvPane)
    ON_WM_CREATE()
    ON_WM_SIZE()
    ON_MESSAGE(WM_SECTOR_LIST, OnSectorListAnswer)
    ON_NOTIFY(NM_DBLCLK, SectorTreeId, OnTreeDoubleClick)
END_MESSAGE_MAP()

CBkWnd::CBkWnd(std::string_view templatePath, std::string_view fileName)
    : CQzvPane("CBkWnd"), m_file(CIniProfile::Beside(templatePath, fileName))
{}

void CBkWnd::SetNotify(HWND window, unsigned message)
{
    m_notified = window;
    m_notifyMessage = message;
}

int CBkWnd::OnCreate(CREATESTRUCT*)
{
    m_tabBar = CreateTabBar(this, SectorTabBarId, { { "待选板块", CommandSectorsTab } });
    m_tree.Create(this, SectorTreeId, false);
    // The answer comes as a message to this window, so the link has to be opened with its handle
    // before LoadSectorList sends.
    m_link.Open(m_hWnd, WM_SECTOR_LIST);
    LoadSectorList();
    return 0;
}

void CBkWnd::OnSize(unsigned, int width, int height)
{
    if (!m_tabBar)
        return;
    m_tabBar->MoveWindow(0, 0, width, TabBarHeight);
    // In a pane lower than the tab bar the height would be negative, so it stops at 0.
    m_tree.MoveWindow(0, TabBarHeight, width, std::max(0, height - TabBarHeight));
}

// ---- All sectors

void CBkWnd::LoadSectorList() { m_link.Send(SectorListQuery); }

LRESULT CBkWnd::OnSectorListAnswer(WPARAM, LPARAM)
{
    std::vector<SectorRecord> sectors;
    for (int row = 0; row < m_link->RowCount(); ++row)
        sectors.push_back(ReadSector(*m_link, row));
    // An unchanged list leaves the tree as the user has opened it. The first answer always goes
    // on, even without rows, because the saved selection is loaded further down.
    if (m_isLoaded && sectors == m_sectors)
        return 0;
    m_sectors = std::move(sectors);
    BuildTree();
    LoadSelection();
    // The owner is told after LoadSelection, so that it finds the saved sectors when it asks for
    // them.
    if (!SectorSelection.empty())
        NotifyOwner();
    if (!m_link->Failure().empty())
        ShowNotice(this, "读取板块列表失败!\n" + m_link->Failure());
    return 0;
}

void CBkWnd::BuildTree()
{
    m_tree.Clear();
    for (const CCodeListTree::Group& group : Groups)
        m_tree.AddCodeListGroup(group);
    m_tree.Expand(m_tree.GetRootItem(), TVE_EXPAND);
}

// Searches from the end: if several sectors share list and item code, the last one in the answer
// is taken.
std::string CBkWnd::FindSectorKey(const ConstListEntry& entry) const
{
    for (const SectorRecord& sector : m_sectors | std::views::reverse) {
        if (sector.categoryCode == entry.listCode && sector.subCode == entry.itemCode)
            return sector.key;
    }
    return {};
}

// Joins title and category with "_", and adds the key only if another sector has the same result.
// An unknown key gives an empty text, on which GetShownName falls back to the plain name.
std::string CBkWnd::GetSectorTitle(const std::string& key) const
{
    const auto found = std::ranges::find(m_sectors, key, &SectorRecord::key);
    if (found == m_sectors.end())
        return {};
    const auto titleOf = [](const SectorRecord& sector) { return sector.title + "_" + sector.categoryName; };
    const std::string title = titleOf(*found);
    const bool isShared = std::ranges::count(m_sectors, title, titleOf) > 1; // an industry may be called like its group
    return isShared ? title + "_" + key : title;
}

// ---- The chosen ones

void CBkWnd::OnTreeDoubleClick(NMHDR*, LRESULT*)
{
    const ConstListEntry* entry = m_tree.EntryOf(m_tree.GetSelectedItem());
    if (!entry || entry->itemName == NoSector)
        return;
    const std::string key = FindSectorKey(*entry);
    // try_emplace reports false for a sector that is already chosen, so a repeated double click
    // neither saves nor notifies.
    if (key.empty() || !SectorSelection.try_emplace(key, entry->itemName).second)
        return;
    SaveSelection();
    NotifyOwner();
}

// SendMessage returns only when the owner has handled the message, so the selection must be up to
// date before this call.
void CBkWnd::NotifyOwner() const { ::SendMessage(m_notified, m_notifyMessage); }

std::vector<std::string> CBkWnd::GetSelection() const
{
    const auto keys = std::views::keys(SectorSelection);
    return { keys.begin(), keys.end() };
}

// The key must be a chosen one, as at throws for any other. The longer title is used only where
// two chosen sectors have the same name.
std::string CBkWnd::GetShownName(const std::string& key) const
{
    const std::string& name = SectorSelection.at(key);
    const bool isShared = std::ranges::count(std::views::values(SectorSelection), name) > 1;
    const std::string title = isShared ? GetSectorTitle(key) : std::string();
    return title.empty() ? name : title;
}

// Removing saves the selection but, unlike a double click, sends the owner no message.
void CBkWnd::RemoveSector(const std::string& key)
{
    SectorSelection.erase(key);
    SaveSelection();
}

void CBkWnd::RemoveAllSectors()
{
    SectorSelection.clear();
    SaveSelection();
}

void CBkWnd::LoadSelection()
{
    for (const CIniProfile::Section& section : m_file.GetSections()) {
        for (const ini::Entry& entry : section.entries) {
            // "12$ABC" gives key 12 and name ABC; an entry without "$" or with nothing before it
            // is skipped. If a key occurs twice, the later name stays.
            if (const size_t mark = text::Find(entry.value, '$'); mark != std::string::npos && mark > 0)
                SectorSelection[entry.value.substr(0, mark)] = entry.value.substr(mark + 1);
        }
    }
    m_isLoaded = true;
}

void CBkWnd::SaveSelection() const
{
    // Before the saved selection has been read, writing would replace it with an incomplete one.
    if (!m_isLoaded)
        return;
    std::vector<std::string> values;
    for (const auto& [key, name] : SectorSelection)
        values.push_back(key + "$" + name);
    const CIniProfile::Section sections[] = { { "MAIN", CIniProfile::Numbered("板块", values) } };
    m_file.WriteSections(sections);
}
