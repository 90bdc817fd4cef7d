// The user's tabs below the quote grid.

#include "data/frame/OptionPage.h"
#include "data/grids/BlockMenus.h"
#include "data/grids/GridTabs.h"
#include "data/ids/GridCommands.h"
#include "data/shell/settings/ListPage.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/blocks/SystemBlocks.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

namespace
{

// The list of the base class holds the user's tabs in m_entries, and the tree beside it holds what
// can be added. Ask turns the chosen leaf into a new entry.
class CGridTabsPage : public CListPage<GridTabRecord>
{
public:
    static constexpr int IDD = 574;
    static constexpr int mostTabs = 40;
    CGridTabsPage() : CListPage(IDD, { { "栏目标签", 100 } }, mostTabs) {}

    bool OnInitDialog() override
    {
        LoadGridTabs(false);
        // A copy, taken between the two loads: it keeps what the call with false has read, while
        // the second call sets up the shared list again.
        m_entries = GetGridTabs();
        LoadGridTabs();

        m_tree.SubclassDlgItem(Offers, this);
        const HTREEITEM standard = m_tree.InsertItem("常用");
        for (const GridTabRecord& tab : GetStandardGridTabs())
            Offer(standard, tab);
        OfferCommands("分类", CommandShAShares, CategoryBlockIndexes + 1);
        OfferCommands("自定义板块", CommandFirstUserBlock, std::ssize(g_userBlocks));
        OfferCommands("概念板块", CommandFirstConceptBlock, std::ssize(g_conceptBlocks));
        OfferCommands("风格板块", CommandFirstStyleBlock, std::ssize(g_styleBlocks));
        OfferCommands("指数板块", CommandFirstIndexBlock, std::ssize(g_indexBlocks));
        m_tree.Expand(standard, TVE_EXPAND);
        return CListPage::OnInitDialog();
    }

    bool OnApply() override
    {
        GetGridTabs() = m_entries;
        // The error text is fetched before the message box opens, as later calls could replace the
        // last error. A failed save is reported but doesn't keep the sheet from going on.
        if (!SaveGridTabs())
            ShowMessageBox(m_hWnd, "栏目标签不能存盘!\n" + files::LastErrorText(), MB_ICONWARNING);
        LoadGridTabs();
        return true;
    }

private:
    void Offer(HTREEITEM group, const GridTabRecord& tab)
    {
        // Added first, so that the size is already the number of this offer: the first one gets 1.
        // A group title keeps 0, which Ask takes for no offer.
        m_offers.push_back(tab);
        m_tree.SetItemData(m_tree.InsertItem(text::Field(tab.text), group), m_offers.size());
    }

    void OfferCommands(std::string_view title, int first, std::ptrdiff_t count)
    {
        // An empty group gets no title; the null handle is never used, as the loop doesn't run
        // either.
        const HTREEITEM group = count > 0 ? m_tree.InsertItem(title) : nullptr;
        for (int command = first; command < first + count; ++command) {
            // Commands that stand for no category are left out.
            if (const std::optional<CategoryChoice> shown = GetCategoryOfCommand(command))
                Offer(group, MakeGridTab(GridTabRecord::OfUser, GetCategoryName(shown->category, shown->block), command, shown->category));
        }
    }

    std::vector<std::string> TextsOf(const GridTabRecord& tab) const override { return { std::string(text::Field(tab.text)) }; }

    std::optional<GridTabRecord> Ask(const GridTabRecord*) override
    {
        const HTREEITEM chosen = m_tree.GetSelectedItem();
        const size_t number = chosen ? m_tree.GetItemData(chosen) : 0;
        // The number 3 means m_offers[2]; a group title or no selection gives no entry.
        return number > 0 ? std::optional(m_offers[number - 1]) : std::nullopt;
    }

    void RestoreStandard() override { m_entries = GetStandardGridTabs(); }

    CTreeCtrl m_tree; // a leaf carries its place among the offers, from 1
    std::vector<GridTabRecord> m_offers;
};

const OptionPage page(70, [] { return std::make_unique<CGridTabsPage>(); });

} // namespace
