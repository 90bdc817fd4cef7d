/*
 * Drives a whole terminal, started offline, through changes to the user's own instruments and
 * checks that what belongs to a share still belongs to it afterwards. A change runs inside the
 * renumbering service, which is followed by a look at the charts, lists, dialogs or global records
 * that were filled before. Shares are therefore named by code across a change, since a number read
 * before it may mean another share after it. Global lists that a test fills are emptied at its
 * end.
 */
#include "data/formula/test/ParamTestDlg.h"
#include "data/fxt/FxtUnit.h"
#include "data/grids/GridView.h"
#include "data/ids/FrameCommands.h"
#include "data/manage/own/OwnInstrumentPages.h"
#include "data/pages/ChartStates.h"
#include "data/pages/DeepWarn.h"
#include "data/pages/PageServices.h"
#include "data/pages/com/ComView.h"
#include "data/pages/ViewList.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/blocks/Marks.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/own/LocalCodeStore.h"
#include "data/zst/ZstTrades.h"
#include "tests/data/shell/Terminal.h"

namespace
{

// FindMine is named through this derived struct, which is what C++ asks for where a base member is
// protected. The member pointer still has the type of the base, so it works on a chart that is no
// Marks, without a cast.
struct Marks : CFxtUnit
{
    static const CKlineInfoMine& News(const CFxtUnit& chart) { return *(chart.*&Marks::FindMine)(ThunderMine); }
};

// The user's own instruments lie in front of all of Shanghai: with one more or less, each share there has another number.
class OwnInstruments : public Terminal
{
protected:
    // The local codes are appended to the table within the same callback, so that the renumbering
    // covers both the edit and the rebuilt order. Callers may look at pages as soon as this
    // returns.
    void Change(const std::function<void()>& change)
    {
        g_pageServices.renumberInstruments([&] {
            change();
            g_stockTable->AppendLocalCodes(Shenzhen, true);
        });
        robot.Rest();
    }
    static void AddOne()
    {
        ExternCodeRecord own {};
        text::SetField(own.code, "397001");
        g_localCodes->AddExtern(own);
    }
    // The first title that its K-lines are marked with.
    std::string NewsOf(const std::string& code)
    {
        Find(code);
        frame->SendMessage(WM_COMMAND, CommandKlinePage);
        robot.Rest();
        const auto* page = dynamic_cast<CComView*>(g_viewList.ActiveView());
        const auto* chart = page ? dynamic_cast<CFxtUnit*>(page->GetFocusUnitOfType(FXT_UNIT)) : nullptr;
        // A page that kept another share in front gives "no chart", which differs from the empty
        // text for a share without marks. An expected "" thus also proves that the right chart was
        // shown.
        if (!chart || chart->Code->code != code)
            return "no chart";
        const MineRecord* first = Marks::News(*chart).GetRecord(0);
        return first ? first->text : "";
    }
};

TEST_F(OwnInstruments, OneIsRemovedAndNewsOrdersAndTheMonitorStayAsTheyAre)
{
    files::CreateFolder(g_strHomePath + "news");
    files::Replace(g_strHomePath + "news\\own.txt", "[20261224 093100 600000] 签订合同\r\n");
    Start({ "offline" });
    Change(AddOne);
    ASSERT_EQ(NewsOf("600000"), "签订合同");
    // The neighbour would betray a mark that is kept by number. If 600000 has number n here, this
    // share has n + 1; once the own instrument is gone it has n itself, and a stale mark would
    // appear on it.
    const std::string next = g_stockTable->GetCodeRecord(GetActiveViewCodeIndex() + 1)->code;
    g_deepWarnRecords.resize(3);
    g_chartOrders = { { Shanghai, "600000", {}, 12.5f } };

    Change([] { g_localCodes->RemoveExtern(0); });
    EXPECT_EQ(NewsOf(next), "");
    EXPECT_EQ(NewsOf("600000"), "签订合同");
    EXPECT_EQ(g_deepWarnRecords.size(), 3u);
    EXPECT_EQ(g_chartOrders.size(), 1u) << "the scale of the chart reaches to them";
    g_deepWarnRecords.clear();
    g_chartOrders.clear();
}

TEST_F(OwnInstruments, ADeletedCompositeLeavesNothingToTheNextWithItsCodeAndTheListOfAnotherOneStays)
{
    Start({ "offline" });
    HearMessages();
    CompositeMemberRecord member { .market = Shanghai };
    text::SetField(member.code, "600000");
    const auto add = [&](const char* code, const char* name) {
        CompositeCodeRecord own { .baseValue = 1000 };
        text::SetField(own.code, code);
        text::SetField(own.name, name);
        Change([&] { g_localCodes->AddComposite(own, { &member, 1 }); });
    };
    // Three are needed to tell a moved list from a wrong one. The grid shows the second; when the
    // first is deleted, a position that is not corrected would show the third.
    add("393001", "甲");
    add("393002", "乙");
    add("393003", "丙");
    // Looked up anew on each call, because a change rebuilds the table and the code is deleted and
    // added again in between.
    const auto find = [] { return const_cast<CodeRecord*>(g_stockTable->FindCodeRecord("393001", Shenzhen)); };
    AddCodeToBlock(FavoritesBlock, "393001", Shenzhen);
    WriteCodeTip(find(), "卖出");
    OverlayMemory.codes = { { Shenzhen, "393001" }, { Shenzhen, "393002" } };
    auto& page = dynamic_cast<CGridView&>(*ActivateViewByName("Grid"));
    page.GetUnit().SwitchCategory({ CategoryBlocks, BlockComposite + 1 });

    // The handler has to be in place before the command is sent, as the modal sheet holds up
    // SendMessage until it is closed.
    InDialog<CPropertySheet>([&](CPropertySheet& sheet) {
        sheet.GetActivePage()->SendMessage(WM_COMMAND, CLocalIndexMngDlg::RemoveButton);
        sheet.PressButton(IDOK);
    });
    frame->SendMessage(WM_COMMAND, CommandManageComposites);
    EXPECT_EQ(page.GetUnit().GetCategoryTitle(), "乙");
    EXPECT_GT(g_stockTable->GetPrevClose(g_stockTable->FindCodeRecord("393002", Shenzhen)), 0) << "no quotes are to come for it";
    add("393001", "丁");
    EXPECT_FALSE(GetCodeTipText(find()));
    EXPECT_FALSE(IsCodeInFavorites(find()));
    EXPECT_EQ(OverlayMemory.codes, (std::vector<InstrumentId> { { Shenzhen, "393002" } }));
    OverlayMemory.codes.clear();
}

TEST_F(OwnInstruments, OneIsAddedAndTheResultsOfABackTestStayWithTheirShares)
{
    Start({ "offline" });
    HearMessages();
    answer = IDYES;
    frame->SendMessage(WM_COMMAND, CommandTestTradeSystem);
    auto* test = g_modelessDialogs.Find<CParamTestDlg>();
    ASSERT_TRUE(test);
    test->AddInstruments({ static_cast<std::int16_t>(g_stockTable->GetCodeIndex("600000", Shanghai)) });
    test->SendMessage(WM_COMMAND, IDOK);
    auto& results = dynamic_cast<CListCtrl&>(*test->GetDlgItem(CTestDlg::ResultList));
    const std::string name = results.GetItemText(0, 0), change = results.GetItemText(0, 1);
    // Without a result here, the comparison after the renumbering would hold for two empty texts.
    ASSERT_FALSE(change.empty());

    Change(AddOne);
    // The dialog must be the same object, since the reference to its result list is used again
    // below.
    ASSERT_EQ(g_modelessDialogs.Find<CParamTestDlg>(), test);
    EXPECT_EQ(results.GetItemText(0, 1), change);
    test->AddInstruments({}); // shows them anew
    EXPECT_EQ(results.GetItemText(0, 0), name);
}

} // namespace
