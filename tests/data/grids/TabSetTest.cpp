#include "data/bridge/OutsideModules.h"
#include "data/controls/VrlnSwitchEx.h"
#include "data/ids/Functions.h"
#include "data/ids/GridCommands.h"
#include "data/ids/Messages.h"
#include "data/grids/BlockMenus.h"
#include "data/pages/com/ComView.h"
#include "data/quote/OemOptions.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/reference/ConfigTables.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/settings/SettingsTable.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/Modules.h"
#include "platform/base/Text.h"
#include "platform/ui/Dib.h"
#include "tests/data/grids/LiveMarket.h"
#include "data/ids/FrameCommands.h"

namespace
{

// Order flow and a link of the edition, as a login may bring them.
class CFlowMarket : public CLiveMarket
{
public:
    CFlowMarket()
    {
        g_HostOptions.secondCodeSet = 1;
        g_oemOptions.VornBarLinks = { { "研究所", "https://example.com/" } };
        LoadGridTabSets();
    }
    ~CFlowMarket()
    {
        g_HostOptions = {};
        g_oemOptions = {};
        FreeGridTabSets();
    }
};

TEST(GridTabSets, OfferColumnsAndLinksAndKnowTheirPlaces)
{
    CFlowMarket market;
    const Vorn_Info& shares = GetGridTabSet(1);
    ASSERT_EQ(shares.groups.size(), 7u);
    EXPECT_EQ(text::Field(shares.groups[3].text), "DDE排名");
    EXPECT_EQ(shares.pages.back().type, TabOfLink);
    EXPECT_EQ(GetGridTabSet(3).groups.size(), 2u); // funds have no order flow
    EXPECT_EQ(FindTabSetGroupOfItem(1, 3), 3);
    EXPECT_EQ(FindTabSetFirstPage(1, 3), 3);
    for (const int wild : { -1, 7, 1000 }) {
        EXPECT_EQ(FindTabSetGroupOfItem(1, wild), -1);
        EXPECT_EQ(GetTabSetPageItem(1, wild), -1);
        EXPECT_EQ(GetTabSetPagePosition(wild, 0), -1);
    }
    // Of a group with several items opens a menu.
    EXPECT_EQ(BuildBlockMenu(-(2 + 1 * 100 + 100)).GetMenuItemID(0), CommandFirstTabSet + 102);

    g_oemOptions.VornBarLinks.assign(30, { "多", "https://example.com/" });
    LoadGridTabSets();
    EXPECT_EQ(GetGridTabSet(0).groups.size(), Vorn_Info::MostGroups);
}

TEST(GridTabSets, TakeGroupsFromFiles)
{
    CFlowMarket market;
    const auto read = GetProcAddressAs<int (*)(const char*, Vorn_Info*, int)>(LoadLibrary("PanelInfo.dll"), "Control_GetVornInfo");
    ASSERT_TRUE(read);
    const std::string path = market.UserFile("vorn_std.xml");
    files::Replace(path,
        R"(<tabs><group text="research" color="1"><item text="shares"><page name="gg01" text="ratings"/><page name="..\x" text="wild" domain="1"/></item>
        <item text="empty"/></group><group text="none"/></tabs>)");
    Vorn_Info set = GetGridTabSet(0);
    const size_t items = set.items.size();
    EXPECT_EQ(read(path.c_str(), &set, 0), 2);
    EXPECT_EQ(set.items.size(), items + 2);
    EXPECT_EQ(set.pages.back().item, items);
    EXPECT_EQ(set.pages.back().kind, DomainPage);
    files::Replace(path, "<tabs><group");
    EXPECT_EQ(read(path.c_str(), &set, 0), 0);
}

TEST(QuoteGrid, AnalysisPagesTakeItsPlace)
{
    CFlowMarket market;
    files::Replace(market.UserFile("vorn_std.xml"),
        R"(<tabs><group text="figures"><item text="all"><page name="all" text="all" tip="every figure" domain="1"/></item></group></tabs>)");
    bool& hasPages = *std::get<bool*>(FindSetting("GridAnalysisPages")->value);
    hasPages = true;
    LoadGridTabSets();
    {
        CTestGrid page(market);
        const int group = static_cast<int>(GetGridTabSet(0).items.size()) - 2; // before the link
        page.SendMessage(WM_GRID_TABITEM, 0, group);
        market.robot.Rest();
        EXPECT_TRUE(page.Grid().GetRect().IsRectEmpty());
        const auto* categories = page.GetDlgItem(211);
        EXPECT_GT(categories->GetClientRect().Height(), 0);
        page.SendMessage(WM_PAGE_FUNCTION, FunctionFirstCategory); // back to the quotes
        EXPECT_FALSE(page.Grid().GetRect().IsRectEmpty());
        EXPECT_EQ(page.Grid().GetCategory(), CategoryShAShares);
    }
    hasPages = false;
    UnloadJBPluginModules();
}

TEST(QuoteGrid, CommandsMeanTheInstrumentOfAScriptPage)
{
    CFlowMarket market;
    files::Replace(
        market.UserFile("vorn_std.xml"), R"(<tabs><group text="g"><item text="i"><page name="one" text="p"/></item></group></tabs>)");
    files::CreateFolder(market.UserFile("xml_cache"));
    files::Replace(
        market.UserFile("xml_cache\\vorn_std_one.xml"), R"(<t><r code="600000" market="1" 名称="银行"/><r code="000001" market="0"/></t>)");
    ini::SetInt(g_strHomePath + "Revazez.dll", "Other", "HasXMLFunc", 1);
    LoadGridTabSets();
    ASSERT_TRUE(LoadGridScriptModule()); // as in the program: later
    {
        CTestGrid page(market);
        page.SendMessage(WM_GRID_TABITEM, 0, std::ssize(GetGridTabSet(0).items) - 2); // before the link
        WriteBlockCodes(FavoritesBlock, {});
        page.SendMessage(WM_COMMAND, CommandAddToFavorites);
        EXPECT_EQ(GetBlockCodes(FavoritesBlock), IndexList(1, static_cast<std::int16_t>(g_stockTable->GetCodeIndex("600000", Shanghai))));
        page.SetFocus();
        market.robot.Key(VK_DOWN);
        market.robot.Rest();
        EXPECT_EQ(page.GetCurrentStock(), g_stockTable->GetCodeIndex("000001", Shenzhen)) << "keys move through what shows";
        page.SendMessage(WM_PAGE_RELOAD); // a new login
        EXPECT_EQ(page.GetUnit().GetShownTitle(), "p");
        page.SendMessage(WM_COMMAND, CommandSecondColumnSet);
        EXPECT_EQ(page.GetUnit().GetShownTitle(), page.GetUnit().GetCategoryTitle()) << "columns are the grid's";
        page.SendMessage(WM_GRID_TABITEM, 0, std::ssize(GetGridTabSet(0).items) - 2);
        page.SendMessage(WM_COMMAND, CommandBonds);
        EXPECT_EQ(page.GetCurrentStock(), GetCategoryCodes(-1, CategoryBonds).at(0)) << "a category leads back to the quotes";
        page.SendMessage(WM_GRID_TABITEM, 0, std::ssize(GetGridTabSet(0).items) - 2);
        page.ShowCategory(CategoryFunds, -1); // from the main menu
        EXPECT_EQ(page.GetCurrentStock(), GetCategoryCodes(-1, CategoryFunds).at(0));
    }
    UnloadGridScriptModule();
}

TEST(QuoteGrid, TabsAboveItChangeTheColumnsAndEscLeadsBack)
{
    CFlowMarket market;
    CTestGrid page(market);
    std::string opened;
    g_shell.openLink = [&](std::string_view link, int, Origin) { opened = link; };
    page.SendMessage(WM_COMMAND, CommandFirstTabSet + 1);
    EXPECT_EQ(page.Grid().GetColumnSet(), 1);
    EXPECT_TRUE(page.Grid().HasColumn(256));
    page.SendMessage(WM_COMMAND, CommandFirstTabSet + 5);
    EXPECT_EQ(page.Grid().GetKind(), FlowManyDaysKind);
    page.SendMessage(WM_COMMAND, CommandFirstTabSet + 6);
    EXPECT_EQ(opened, "https://example.com/");
    EXPECT_EQ(page.Grid().GetKind(), FlowManyDaysKind); // what shows stays
    page.SetFocus();
    market.robot.Key(VK_ESCAPE);
    market.robot.Rest();
    EXPECT_EQ(page.Grid().GetColumnSet(), 0);
    g_shell.openLink = nullptr;
}

TEST(QuoteGrid, AnExportOfMoneyFlowHoldsItForAllRows)
{
    constexpr int dayFlow = 3;
    CFlowMarket market;
    CTestGrid page(market);
    page.SendMessage(WM_COMMAND, CommandFirstTabSet + dayFlow);
    const CodeRecord& last = *g_stockTable->GetCodeRecord(page.Grid().CopyRowOrder().back());
    const QuoteRecord quote { .prevClose = 10, .last = 11, .volume = 1000 };
    g_stockTable->SetQuote(last.market, last.index, &quote);
    g_bHqConnected = 1;
    g_shell.sendToFrame = [&last](std::uint32_t message, WPARAM, LPARAM) -> LRESULT {
        FlowStatRecord flow {};
        flow.factors[0] = 1e9f;
        flow.counts[0][0][0] = 50;
        if (message == WM_REFRESH_STATISTICS)
            g_stockTable->SetFlowStats(last.market, last.index, nullptr, &flow);
        return 0;
    };
    const std::string path = market.UserFile("flow.txt");
    g_pageServices.askExport = [&path](CWnd*, std::string_view, ExportChoice& choice, bool) {
        choice = { ExportChoice::Text, path, true };
        return true;
    };
    page.SendMessage(WM_COMMAND, CommandExport);
    const std::string written = files::Read(path).value_or("");
    const std::string row(written.substr(written.find(last.code)));
    EXPECT_EQ(text::Find(row.substr(0, row.find('\n')), "--"), std::string::npos) << row.substr(0, row.find('\n'));
    g_pageServices.askExport = nullptr;
    g_shell.sendToFrame = nullptr;
    g_bHqConnected = 0;
}

TEST(QuoteGrid, MarketsWithoutMoneyFlowStandUnderTheTabOfPrices)
{
    constexpr int groupRow = 213, flows = 2;
    CFlowMarket market;
    CTestGrid page(market);
    const auto& tabs = dynamic_cast<CVrlnSwitchEx&>(*page.GetDlgItem(groupRow));
    page.SendMessage(WM_COMMAND, CommandFirstTabSet + flows);
    EXPECT_EQ(tabs.GetCurSel(), flows);
    page.GetUnit().SwitchCategory({ CategoryExtended + FindDsMarket(HongKongMainBoard), -1 });
    EXPECT_EQ(tabs.GetCurSel(), 0);
    page.GetUnit().SwitchCategory({ CategoryAShares, -1 });
    EXPECT_EQ(tabs.GetCurSel(), flows);
}

TEST(QuoteGrid, ColumnsOfMoneyFlowLeadBackToTheListThatHasNone)
{
    constexpr int groupRow = 213;
    CFlowMarket market;
    CTestGrid page(market);
    const auto& tabs = dynamic_cast<CVrlnSwitchEx&>(*page.GetDlgItem(groupRow));
    const auto titles = [&tabs] {
        std::string all;
        for (int i = 0; i < tabs.GetItemCount(); ++i)
            all += std::string(tabs.GetItemText(i)) + "|";
        return all;
    };
    const std::string ofShares = titles();
    const CategoryChoice hongKong { CategoryExtended + FindDsMarket(HongKongMainBoard), -1 };
    page.ShowCategory(hongKong.category, hongKong.block);
    EXPECT_EQ(titles(), "行情报价|研究所|") << "nobody tells its flows";
    const auto takePicture = [&] {
        market.robot.Rest();
        CBitmap picture;
        tabs.CopyPicture(&picture);
        return GetDIBits(picture, 24)->rows;
    };
    const auto shown = takePicture();
    page.RefreshLook(); // lays out everything anew
    EXPECT_TRUE(takePicture() == shown);

    page.SendMessage(WM_COMMAND, CommandSecondColumnSet); // as links of pages do
    EXPECT_EQ(page.GetCategory(), (CategoryChoice { CategoryAShares, -1 }));
    EXPECT_EQ(titles(), ofShares);
    page.SendMessage(WM_COMMAND, CommandThirdColumnSet);
    page.SendMessage(WM_COMMAND, CommandFirstTabSet); // 行情报价
    EXPECT_EQ(page.GetCategory(), hongKong);
    page.ShowCategory(CategoryBonds, -1);
    page.SendMessage(WM_COMMAND, CommandFirstTabSet);
    EXPECT_EQ(page.GetCategory(), (CategoryChoice { CategoryBonds, -1 }));
}

TEST(QuoteGrid, AfterALoginAtAHostWithoutMoneyFlowItShowsPrices)
{
    CFlowMarket market;
    CTestGrid page(market);
    page.SendMessage(WM_COMMAND, CommandDayFlowColumns);
    ASSERT_NE(page.Grid().GetColumnSet(), QuoteSet);
    g_HostOptions.secondCodeSet = 0;
    page.SendMessage(WM_PAGE_RELOAD);
    EXPECT_EQ(page.Grid().GetColumnSet(), QuoteSet);
}

TEST(QuoteGrid, TabsOfMarketsOpenTheirLists)
{
    constexpr int indexes = 12;
    CLiveMarket market;
    ASSERT_TRUE(market.Connect() && market.Connect(1));
    CTestGrid page(market);
    page.GetUnit().InitTabs(ForeignTabs, 0);
    page.GetUnit().SwitchCategory({ CategoryExtended + FindDsMarket(indexes), -1 });
    const auto& tabs = dynamic_cast<CVrlnSwitchEx&>(*page.GetDlgItem(211));
    ASSERT_GT(tabs.GetItemCount(), 1);
    for (int i = tabs.GetItemCount() - 1; i >= 0; --i) {
        page.SendMessage(WM_COMMAND, tabs.GetItem(i)->wParam);
        EXPECT_EQ(page.GetUnit().GetCategoryTitle(), tabs.GetItemText(i));
    }
}

TEST(QuoteGrid, ALinkToTheTabsOfAnotherMarketTakesOneThatTheHostHas)
{
    constexpr int worldIndexes = 12;
    CLiveMarket market;
    ASSERT_TRUE(market.Connect() && market.Connect(1));
    ini::SetInt(g_strHomePath + "Revazez.dll", "Version", "InfoScreen", 1);
    std::vector<DsMarketRecord> markets = std::exchange(g_dsMarkets, {}); // the page is older than the link to the second host
    CTestGrid page(market);
    std::erase_if(markets, [](const DsMarketRecord& one) { return one.market == worldIndexes; });
    g_dsMarkets = markets;
    for (const auto& [set, title] : { std::pair(HongKongTabs, "香港主板"), { FundTabs, "开放式基金" }, { ForeignTabs, "基本汇率" } }) {
        page.SendMessage(WM_GRID_DEFAULTTAB, set);
        EXPECT_EQ(page.GetUnit().GetCategoryTitle(), title);
    }
}

TEST(QuoteGrid, IndustriesCanTakeThePlaceOfCategories)
{
    CFlowMarket market;
    ini::SetInt(g_strHomePath + "Revazez.dll", "Version", "HasHYFLSel", 1);
    LoadGridTabSets();
    g_configTables = std::make_unique<CConfigTables>();
    g_configTables->LoadClassifications();
    CTestGrid page(market);
    const auto* categories = dynamic_cast<const CVrlnSwitchEx*>(page.GetDlgItem(211));
    const auto* parts = dynamic_cast<const CVrlnSwitchEx*>(page.GetDlgItem(212));
    ASSERT_TRUE(categories && parts);
    const std::string before = categories->GetItemText(0);
    page.SendMessage(WM_COMMAND, CommandFirstClassification + OwnIndustries);
    page.SendMessage(WM_GRID_SYNCTABS); // the menu has closed
    ASSERT_GT(categories->GetItemCount(), 3);
    const SwitchItemRecord industry = *categories->GetItem(1);
    EXPECT_EQ(industry.text, g_configTables->GetName(ClassListQzvnhy, static_cast<int>(industry.wParam) - CommandFirstClass2));
    page.SendMessage(WM_COMMAND, industry.wParam);
    EXPECT_EQ(page.GetUnit().GetCategoryTitle(), industry.text);
    EXPECT_EQ(parts->GetItemText(0), industry.text + "(全)");
    EXPECT_GT(parts->GetClientRect().Height(), 0);
    page.SendMessage(WM_PAGE_FUNCTION, FunctionFirstCategory + CategoryAShares);
    EXPECT_EQ(categories->GetItemText(0), before);
    g_configTables.reset();
}

TEST(QuoteGrid, ARowDraggedOntoAnotherPageOpensThere)
{
    CLiveMarket market;
    CTestGrid grid(market);
    CComView page;
    page.CreateInFrame(&market.frame, nullptr, 2);
    const CRect all = market.frame.GetClientRect();
    grid.MoveWindow({ 0, 0, all.right / 2, all.bottom });
    page.MoveWindow({ all.right / 2, 0, all.right, all.bottom });
    page.OnInitialUpdate();
    WriteBlockCodes(FavoritesBlock, GetCategoryCodes(-1, CategorySzAShares, 3));
    grid.SendMessage(WM_GRID_OPENBLOCK, static_cast<WPARAM>(-2), -1);
    market.robot.Rest();
    const IndexList rows = grid.Grid().CopyRowOrder();
    ASSERT_EQ(rows.size(), 3u);
    const int y = grid.Grid().GetRect().top + 24 + 23 + 8;
    market.robot.Drag(grid, { 100, y }, { all.right / 2 + 200, y + 10 });
    market.robot.Rest();
    EXPECT_EQ(page.StockIndex, rows[1]);
    EXPECT_EQ(page.CopyMultiCodes(), rows);
    EXPECT_EQ(grid.Grid().CopyRowOrder(), rows); // nothing has moved here

    // Within its list it takes the place where it is dropped: also the next one, and the last.
    constexpr int height = 23;
    market.robot.Drag(grid, { 100, y }, { 100, y + height });
    EXPECT_EQ(grid.Grid().CopyRowOrder(), (IndexList { rows[0], rows[2], rows[1] }));
    market.robot.Drag(grid, { 100, y + height }, { 100, y - height });
    EXPECT_EQ(grid.Grid().CopyRowOrder(), (IndexList { rows[1], rows[0], rows[2] }));
    market.robot.Drag(grid, { 100, y - height }, { 100, y + 5 * height }); // below them all
    EXPECT_EQ(grid.Grid().CopyRowOrder(), (IndexList { rows[0], rows[2], rows[1] }));
}

TEST(QuoteGrid, TheRowMenuIsAboutTheRowUnderTheMouse)
{
    CLiveMarket market;
    CTestGrid page(market);
    const CHqGrid& grid = page.Grid();
    const IndexList rows = grid.CopyRowOrder();
    const auto click = [&](int row, int button, int modifiers = CRobot::Plain) {
        constexpr int header = 24, height = 23, middle = 8;
        if (button == VK_RBUTTON)
            market.robot.Later([&] { market.robot.Key(VK_ESCAPE); }); // closes the menu
        market.robot.Click(page, { 100, grid.GetRect().top + header + row * height + middle }, button, modifiers);
        market.robot.Rest();
    };
    click(3, VK_LBUTTON);
    click(5, VK_LBUTTON, CRobot::Control);
    click(3, VK_RBUTTON);
    EXPECT_EQ(grid.GetCurrentStock(), rows[3]);
    EXPECT_EQ(grid.GetChosenStocks(), (IndexList { rows[3], rows[5] }));

    click(1, VK_RBUTTON); // an order from its menu bought the marked one
    EXPECT_EQ(grid.GetCurrentStock(), rows[1]);
    EXPECT_EQ(grid.GetChosenStocks(), IndexList { rows[1] });
}

} // namespace
