#include "data/bridge/ArbitrageSet.h"
#include "data/bridge/LevelOrders.h"
#include "data/bridge/ModuleCallbacks.h"
#include "data/bridge/ModuleEntries.h"
#include "data/bridge/TradeQueries.h"
#include "data/formula/alarms/AlarmEditDlgs.h"
#include "data/formula/alarms/DeepWarnDlg.h"
#include "data/formula/alarms/WarnGPDlg.h"
#include "data/frame/ModelessDialogs.h"
#include "data/grids/funds/FundHoldDlg.h"
#include "data/grids/GridMenus.h"
#include "data/grids/GridView.h"
#include "data/grids/list/GlhqUnit.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/ids/GridCommands.h"
#include "data/pages/ChartStates.h"
#include "data/pages/com/ComView.h"
#include "data/pages/InstrumentMenu.h"
#include "data/pages/PageServices.h"
#include "data/pages/TradeMenu.h"
#include "data/panels/HqServices.h"
#include "data/panels/HqUnit.h"
#include "data/quote/AccountCaches.h"
#include "data/quote/TradeAccounts.h"
#include "data/shell/assist/AssistBar.h"
#include "data/shell/assist/TradeStrategies.h"
#include "data/shell/AutoCloseMsgDlg.h"
#include "data/shell/KeyWizard.h"
#include "data/shell/Openers.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/QuoteAge.h"
#include "data/zst/ZstReplayDlg.h"
#include "data/zst/ZstUnit.h"
#include "modules/api/ModuleRequests.h"
#include "modules/tradecore/OrderDlg.h"
#include "platform/ui/KeyGuard.h"
#include "platform/ui/ModalDialogs.h"
#include "tests/data/shell/Terminal.h"

namespace
{

using Texts = std::vector<std::string>;

class Trading : public Terminal
{
protected:
    void StartWithClient(bool signsIn = true)
    {
        ini::SetInt(g_strHomePath + "Revazez.dll", "Version", "PaperTrade", 1);
        Start({ "offline" });
        g_bHqConnected = g_bDsConnected = 1; // orders are dealt at quotes of hosts that are there
        g_state.isOffline = false;
        HearMessages();
        robot.WaitUntil([] { return false; }, 1100); // what was typed behind a notice ends with a pause
        if (!signsIn)
            return;
        robot.Later([this] { robot.Key(VK_RETURN); }); // opens the account
        ASSERT_TRUE(g_paperClient.Login("880012345", "secret"));
        TakeTradeSwitches();
    }
    void TearDown() override
    {
        Terminal::TearDown();
        g_bHqConnected = g_bDsConnected = 0;
        g_completeTradeAccounts = {};
    }

    // Bids from 9.99 down with 1, 2, 3... lots, asks from 10.01 up with 10, 20, 30...
    void ShowWithBook(CodeRecord* code)
    {
        QuoteRecord quote {};
        QuoteDepthRecord depth {};
        const auto fill = [](auto& book, int before) {
            for (int i = 0, level = before + 1; i < 5; ++i, ++level) {
                book.bid[i] = 10 - 0.01f * static_cast<float>(level);
                book.ask[i] = 10 + 0.01f * static_cast<float>(level);
                book.bidVolume[i] = level;
                book.askVolume[i] = 10 * level;
            }
        };
        fill(quote, 0);
        fill(depth, 5);
        quote.prevClose = 9.8f;
        quote.last = 10;
        g_stockTable->SetQuote(code->market, code->index, &quote, &depth);
        OpenCodeInCurrentComView(code);
        robot.Rest();
    }
    static CodeRecord* Bank() { return g_stockTable->FindCodeRecord("600000", Shanghai); }

    void Choose(PaperChoices choices)
    {
        ASSERT_TRUE(g_paperClient.SetChoices(choices));
        robot.Rest();
    }

    // In place of the client: kind, level, market, code, price and quantity of each request.
    static inline Texts requests;
    static void HearRequests()
    {
        TC_DoPellamJy = [](int kind, int level, int market, const char* code, const char*, const char* price, const char* quantity, int) {
            requests.push_back(text::Format("%d %d %d %s %s %s", kind, level, market, code, price, quantity));
            return 1;
        };
    }
    Texts Request(int command)
    {
        requests.clear();
        frame->SendMessage(WM_COMMAND, static_cast<WPARAM>(command));
        return requests;
    }

    static void OfferShares(float ask, int lots)
    {
        QuoteRecord quote {};
        g_stockTable->GetQuote(Bank(), &quote);
        quote.ask[0] = ask;
        quote.askVolume[0] = lots;
        g_stockTable->SetQuote(Shanghai, Bank()->index, &quote);
    }

    // Title, side, code, price and quantity of the form that an action opens; the user leaves it.
    std::string FormOf(const std::function<void()>& action)
    {
        std::string seen;
        InDialog<COrderDlg>([&](COrderDlg& form) {
            const std::string title = form.GetWindowText();
            const std::string side = title.substr(0, std::strlen("买入"));
            EXPECT_EQ(form.GetDlgItemText(IDOK), side);
            seen = title.substr(std::strlen("买入 模拟交易 - ")) + " " + side.substr(0, std::strlen("买"));
            for (const int field : { 103, 105, 107 })
                seen += " " + form.GetDlgItemText(field);
            robot.Key(VK_ESCAPE);
        });
        action();
        robot.WaitUntil([&] { return !seen.empty(); });
        robot.Rest();
        return seen;
    }

    // A key may open a window that takes the next.
    void TypeOneByOne(const std::string& keys)
    {
        if (keys.empty())
            return;
        robot.Later([this, keys] {
            TypeOneByOne(keys.substr(1));
            robot.Type(keys.substr(0, 1));
        });
    }

    static std::string NoteOf(const COrderDlg& form) { return form.GetDlgItemText(110); }

    static int Wait(const char* code, double price)
    {
        int number = 0;
        EXPECT_EQ(g_paperClient.Place(*g_paperClient.GetTerms(code), PaperBuy, price, 200, &number), "");
        return number;
    }
};

TEST_F(Trading, EveryLevelBringsItsPriceAndAllThatIsOfferedUpToIt)
{
    StartWithClient();
    CodeRecord* first = g_stockTable->GetCodeRecord(0); // an index without a sign
    ASSERT_STREQ(first->code, "000001");
    ShowWithBook(first);
    Choose({ .takesBookQuantity = true });
    HearRequests();
    g_tradeAbilities.hasCredit = true;
    const std::pair<int, const char*> cases[] = {
        { 5080, "0 0 0 000001 10.00 0" }, { 5081, "0 1 0 000001 9.99 100" }, { 5085, "0 5 0 000001 9.95 1500" }, { 5086, "0 6 0 000001 9.94 2100" },
        { 5090, "0 10 0 000001 9.90 5500" }, { 5091, "0 11 0 000001 10.01 1000" }, { 5093, "0 13 0 000001 10.03 6000" }, { 5096, "0 16 0 000001 10.06 21000" },
        { 5100, "0 20 0 000001 10.10 55000" }, { 5101, "1 0 0 000001 10.00 0" }, { 5102, "1 1 0 000001 9.99 100" }, { 5121, "1 20 0 000001 10.10 55000" },
        { 5180, "6 0 0 000001 10.00 0" }, { 5200, "6 20 0 000001 10.10 55000" }, { 5201, "7 0 0 000001 10.00 0" }, { 5221, "7 20 0 000001 10.10 55000" },
        { 5280, "2 0 0 000001 10.00 0" }, { 5300, "2 20 0 000001 10.10 55000" }, { 5301, "3 0 0 000001 10.00 0" }, { 5321, "3 20 0 000001 10.10 55000" },
        { 5322, "4 0 0 000001  " }, { 5323, "6 0 -1   " },
    };
    for (const auto& [command, expected] : cases)
        EXPECT_EQ(Request(command), Texts { expected }) << command;

    g_tradeStrategySettings.quantitySwitches[1] = 0;
    EXPECT_EQ(Request(5093), Texts { "0 13 0 000001 10.03 0" });
    EXPECT_TRUE(messages.empty());
}

TEST_F(Trading, AnAlarmsRowOrdersItsOwnInstrumentAtTheBestPrice)
{
    StartWithClient();
    ShowWithBook(Bank());
    HearRequests();
    g_settings.conditionAlarms = true;
    g_alarms.options.sound = SoundNone;
    const std::pair<BreakAction, Texts> cases[] = {
        { BreakBuys, { "0 11 1 600000 10.01 0" } }, { BreakSells, { "1 1 1 600000 9.99 0" } }, { BreakOnly, {} },
    };
    for (const auto& [action, expected] : cases) {
        OpenCodeInCurrentComView(g_stockTable->GetCodeRecord(0));
        g_alarms.prices = { { .code = "600000", .market = Shanghai, .upPrice = 10, .upAction = action } };
        g_warnEngine.Reset();
        g_warnEngine.CheckConditionAlarms(*Bank());
        CWnd* window = g_modelessDialogs.Find<CConditionListDlg>();
        ASSERT_TRUE(window);
        EXPECT_NE(CWnd::GetActiveWindow(), window) << "the keyboard stays where it was";

        requests.clear();
        dynamic_cast<CListCtrl&>(*window->GetDlgItem(CWarnGPDlg::SignalList)).SetItemState(0, LVIS_SELECTED, LVIS_SELECTED);
        window->SendMessage(WM_COMMAND, CWarnGPDlg::AnalyseButton);
        EXPECT_EQ(requests, expected);
        EXPECT_EQ(CodeInFront(), "600000");
        window->DestroyWindow();
    }
}

TEST_F(Trading, MissingPricesFallBackAndBasketsHaveTheirOwnMarket)
{
    StartWithClient();
    ShowWithBook(Bank());
    Choose({ .takesBookQuantity = true });
    HearRequests();
    QuoteRecord quote {};
    quote.prevClose = 9.8f;
    g_stockTable->SetQuote(Shanghai, Bank()->index, &quote);
    EXPECT_EQ(Request(5084), Texts { "0 4 1 600000 9.80 0" });

    quote.last = quote.bid[0] = 10.78f; // at the upper limit nobody sells, and more wait than a number holds
    quote.bidVolume[0] = 30'000'000;
    g_stockTable->SetQuote(Shanghai, Bank()->index, &quote);
    EXPECT_EQ(Request(5091), Texts { "0 11 1 600000 10.78 0" });
    EXPECT_EQ(Request(5102), Texts { "1 1 1 600000 10.78 0" });

    CodeRecord basket = *Bank();
    text::SetField(basket.code, "888001");
    for (const bool hasBaskets : { false, true }) {
        g_state.canTrade888 = hasBaskets;
        PlaceLevelOrder(0, basket, OrdinaryBuy);
        EXPECT_TRUE(requests.back().starts_with(hasBaskets ? "2 0 999 888001" : "2 0 1 888001")) << requests.back();
    }
}

TEST_F(Trading, KeysAndDoubleClicksOpenTheFormAndOrderNothing)
{
    StartWithClient();
    ShowWithBook(Bank());
    const std::pair<const char*, const char*> keys[] = {
        { "21", "闪电下单 买 600000 10.01 " }, { "23", "闪电下单 卖 600000 9.99 " }, { "221", "委托下单 买 600000 10.00 " }, { "223", "委托下单 卖 600000 10.00 " },
    };
    for (const auto& [key, expected] : keys) {
        const auto found = MatchKeyWizardInput(key);
        ASSERT_FALSE(found.empty());
        EXPECT_EQ(FormOf([&] { PostFrameCommand(found[0].number); }), expected) << key;
    }

    Choose({ .ordersByDoubleClick = true, .takesBookQuantity = true });
    auto* page = dynamic_cast<CComView*>(g_viewList.ActiveView());
    const auto* panel = dynamic_cast<CHqUnit*>(page->GetUnit(QuoteSlot));
    ASSERT_TRUE(panel);
    const auto doubleClick = [&](CRect level) {
        return FormOf([&] { robot.DoubleClick(*page, level.CenterPoint() + panel->Rect.TopLeft()); });
    };
    EXPECT_EQ(doubleClick(panel->GetRegions().asks[2]), "闪电下单 买 600000 10.03 6000");
    EXPECT_EQ(doubleClick(panel->GetRegions().bids[4]), "闪电下单 卖 600000 9.95 ") << "nothing is held";
    QuoteRecord quote {};
    g_stockTable->GetQuote(Bank(), &quote);
    quote.askVolume[0] = 100'000; // lots
    g_stockTable->SetQuote(Shanghai, Bank()->index, &quote);
    EXPECT_EQ(doubleClick(panel->GetRegions().asks[0]), "闪电下单 买 600000 10.01 99900") << "as far as the money goes";
    EXPECT_TRUE(g_paperClient.GetBook().GetOrders().empty());

    TearDown();
    Start({ "offline" });
    EXPECT_TRUE(g_bDblClickOrder && g_tradeStrategySettings.quantitySwitches[0]) << "the choices hold in the next run";
}

TEST_F(Trading, WaitingOrdersShowAndAreWithdrawnByInstrument)
{
    StartWithClient();
    ShowWithBook(g_stockTable->GetCodeRecord(0));
    ShowWithBook(Bank());
    Wait("600000", 9.97);
    const int newest = Wait("600000", 9.98);
    Wait("000001", 9.98);
    EXPECT_EQ(g_hqServices.orders(Bank()).size(), 2u);

    frame->SendMessage(WM_COMMAND, CommandShowOrders);
    robot.Rest();
    auto* window = GetAssistPane(TradeTab);
    ASSERT_TRUE(window && window->IsWindowVisible());
    const auto* list = dynamic_cast<CListCtrl*>(CWnd::GetFocus());
    Wait("000001", 9.97); // comes on top
    EXPECT_EQ(list->GetItemText(list->GetNextItem(-1, LVNI_SELECTED), 8), std::to_string(newest));

    // Once a button of the window was used, the initials of a name don't press the one with their letter, which withdraws.
    constexpr int buyButton = 202;
    bool isWizardOpen = false;
    list->GetParent()->GetDlgItem(buyButton)->SetFocus();
    InDialog<CKeyWizardDlg>([&](CKeyWizardDlg&) {
        isWizardOpen = true;
        robot.Key(VK_ESCAPE);
    });
    robot.Type("w");
    robot.Rest();
    EXPECT_TRUE(isWizardOpen);
    EXPECT_EQ(g_hqServices.orders(Bank()).size(), 2u);

    // The enlarged bar hides whose orders would go.
    CAssistBar::Current()->SetFullSize(true);
    answer = IDNO;
    frame->SendMessage(WM_COMMAND, CommandCancelAll);
    EXPECT_EQ(messages, Texts { "撤消" + std::string(text::Field(Bank()->name)) + "的全部委托吗?" });
    EXPECT_EQ(g_hqServices.orders(Bank()).size(), 2u);
    CAssistBar::Current()->SetFullSize(false);
    messages.clear();

    frame->SendMessage(WM_COMMAND, CommandCancelAll);
    EXPECT_EQ(messages, Texts { "一键撤单提交2笔,成功2笔" });
    EXPECT_TRUE(g_hqServices.orders(Bank()).empty());
    EXPECT_EQ(g_hqServices.orders(g_stockTable->GetCodeRecord(0)).size(), 2u);
}

TEST_F(Trading, BehindACodeThatNobodyKnowsAnOrderIsForNoShare)
{
    StartWithClient();
    ShowWithBook(Bank());
    HearRequests();
    requests.clear();
    InDialog<CKeyWizardDlg>([&](CKeyWizardDlg& wizard) {
        robot.Type("zzzzz\n21");
        EXPECT_TRUE(wizard.GetDlgItem(1003)->IsWindowVisible()); // nothing matches
        robot.Type("\n300\n");
        EXPECT_TRUE(wizard.GetDlgItem(1003)->IsWindowVisible());
        robot.Key(VK_ESCAPE);
    });
    robot.Type("m");
    robot.Rest();
    EXPECT_EQ(requests, Texts {});
    EXPECT_EQ(CodeInFront(), "600000");
}

// The focus went to the button that closes the window, and stayed in its list.
TEST_F(Trading, TheChartHasTheKeysAfterASignInAChoiceOrACodeTypedInTheTradeWindow)
{
    StartWithClient(false);
    ShowWithBook(Bank());
    const auto turns = [this] {
        EXPECT_EQ(CodeInFront(), "600000");
        robot.Key(VK_NEXT);
        robot.Rest();
        return CodeInFront() != "600000";
    };
    CWnd* const window = ShowAssistTab(TradeTab);
    robot.Later([this] { robot.Key(VK_RETURN); });
    ASSERT_TRUE(g_paperClient.Login("880012345", "secret"));
    constexpr int signInButton = 634;
    CWnd* const signIn = window->GetDlgItem(signInButton);
    signIn->SetFocus();
    robot.Click(*signIn);
    robot.Rest();
    EXPECT_TRUE(turns());

    Wait("600000", 9.98);
    frame->SendMessage(WM_COMMAND, CommandShowOrders);
    robot.Rest();
    auto* const list = dynamic_cast<CListCtrl*>(CWnd::GetFocus());
    ASSERT_TRUE(list);
    InDialog<CKeyWizardDlg>([&](CKeyWizardDlg&) {
        robot.Type("00000");
        robot.Key(VK_RETURN);
    });
    robot.Type("6");
    robot.Rest();
    EXPECT_TRUE(turns());

    for (const int choice : { 207, 208 }) {
        ShowWithBook(Bank());
        robot.Click(*list->GetParent()->GetDlgItem(choice));
        robot.Rest();
        EXPECT_TRUE(turns()) << choice;
    }
}

TEST_F(Trading, TheTradeWindowOrdersTheChosenRowUntilTheUserTurnsToThePage)
{
    StartWithClient();
    ShowWithBook(Bank());
    Wait("600000", 9.98);
    ShowWithBook(g_stockTable->FindCodeRecord("000001", Shenzhen));
    frame->SendMessage(WM_COMMAND, CommandShowOrders);
    robot.Rest();
    CWnd& list = *CWnd::GetFocus();
    const auto codes = [&] { // by the keys and by the buttons
        std::string shown;
        for (const int command : { CommandLightningBuyAtAsk, CommandLightningSellAtBid, int { CommandBuy }, int { CommandSell } })
            shown += FormOf([&] { PostFrameCommand(command); }).substr(std::strlen("委托下单 ")) + "|";
        for (const int button : { 202, 203 })
            shown += FormOf([&] { robot.Click(*list.GetParent()->GetDlgItem(button)); }).substr(std::strlen("委托下单 ")) + "|";
        return shown;
    };
    robot.Key(VK_HOME);
    for (const AssistTabKind tab : { NotesTab, TradeTab }) {
        ShowAssistTab(tab);
        robot.Rest();
    }
    for (const bool isFull : { true, false }) {
        robot.Click(*CAssistBar::Current()->GetDlgItem(CAssistBar::FullSizeButton));
        robot.Rest();
        list.SetFocus();
        EXPECT_EQ(codes().find("000001"), std::string::npos) << "the row is meant";
        EXPECT_EQ(CAssistBar::Current()->IsFullSize(), isFull);
    }
    OpenCodeInCurrentComView(g_stockTable->FindCodeRecord("399001", Shenzhen));
    robot.Rest();
    frame->SendMessage(WM_COMMAND, CommandShowOrders);
    robot.Key(VK_HOME);
    EXPECT_EQ(codes().find("399001"), std::string::npos) << "an index can't be ordered, the row can";
    ShowWithBook(g_stockTable->FindCodeRecord("000001", Shenzhen));
    robot.Click(*g_viewList.ActiveView());
    FormOf([] { PostFrameCommand(CommandBuy); });
    EXPECT_EQ(dynamic_cast<CListCtrl&>(list).GetNextItem(-1, LVNI_SELECTED), -1) << "no row is lit beside an order for another";
    EXPECT_EQ(codes().find("600000"), std::string::npos) << "he has turned to the chart";

    frame->SendMessage(WM_COMMAND, CommandShowOrders);
    robot.Rest();
    robot.Key(VK_HOME);
    EXPECT_EQ(codes().find("000001"), std::string::npos);
    list.SetFocus();
    InDialog<CKeyWizardDlg>([&](CKeyWizardDlg&) {
        robot.Type("00001");
        robot.Key(VK_RETURN);
    });
    robot.Type("0"); // the one that is in front already
    robot.Rest();
    EXPECT_EQ(codes().find("600000"), std::string::npos);

    // Another list in the page that is there already, by a number and by the menu.
    for (const bool byMenu : { false, true }) {
        frame->SendMessage(WM_COMMAND, CommandShAShares);
        frame->SendMessage(WM_COMMAND, CommandShowOrders);
        robot.Rest();
        robot.Key(VK_HOME);
        EXPECT_NE(codes().find("600000"), std::string::npos) << byMenu;
        if (byMenu)
            frame->SendMessage(WM_COMMAND, CommandSzAShares);
        else
            RunFunction(GridFunction, FunctionFirstCategory + CategorySzAShares);
        robot.Rest();
        EXPECT_EQ(codes().find("600000"), std::string::npos) << byMenu;
    }

    ShowWithBook(Bank());
    frame->SendMessage(WM_COMMAND, CommandShowOrders);
    robot.Rest();
    robot.Key(VK_HOME);
    auto* chart = dynamic_cast<CComView*>(g_viewList.ActiveView());
    ASSERT_TRUE(chart);
    chart->AutoPage = true;
    chart->SendMessage(WM_TIMER, AutoPageTimer);
    robot.Rest();
    EXPECT_NE(CodeInFront(), "600000");
    EXPECT_EQ(codes().find(CodeInFront()), std::string::npos) << "the page has turned by itself";
    chart->GetParent()->SendMessage(WM_CLOSE);
    robot.Rest();
    EXPECT_EQ(codes().find("600000"), std::string::npos) << "he has closed it";
}

TEST_F(Trading, NothingIsAskedWithoutALoginOrOfWhatIsNotTraded)
{
    StartWithClient(false);
    ShowWithBook(Bank());
    const int bank = g_stockTable->GetGlobalIndex(Bank());
    const auto rowMenuOrders = [bank] {
        return BuildRowMenu(bank, false, [](int) { return true; }).GetItem(CommandLightningBuyAtAsk, MF_BYCOMMAND) != nullptr;
    };
    HearRequests();
    for (const int command :
        std::initializer_list<int> { CommandLightningBuyAtAsk, CommandLightningSellAtBid, CommandLightningHand, CommandCancelAll }) {
        messages.clear();
        EXPECT_TRUE(Request(command).empty());
        EXPECT_EQ(messages, Texts { "Quelmar交易系统尚未登录!不能使用此功能" });
    }
    robot.Later([this] { robot.Key(VK_ESCAPE); }); // the login of the trade window
    EXPECT_TRUE(Request(CommandBuy).empty());
    EXPECT_FALSE(rowMenuOrders());

    robot.Later([this] { robot.Key(VK_RETURN); });
    ASSERT_TRUE(g_paperClient.Login("880012345", "secret"));
    EXPECT_TRUE(rowMenuOrders());
    messages.clear();
    ShowWithBook(g_stockTable->FindCodeRecord("399001", Shenzhen));
    EXPECT_TRUE(Request(5091).empty());
    EXPECT_EQ(messages, Texts { "该品种不能进行此操作!" });

    ShowWithBook(Bank());
    ActivateViewByName("Cjzx");
    messages.clear();
    EXPECT_TRUE(Request(5091).empty());
    EXPECT_EQ(messages, Texts { "该品种不能进行此操作!" }) << "the news show no share";
}

TEST_F(Trading, NoRowBesideAListIsLitOnceAnOrderIsTypedOrChosenInTheMenu)
{
    StartWithClient();
    HearRequests();
    frame->SendMessage(WM_COMMAND, CommandBlockIndexes);
    robot.Key(VK_DOWN);
    auto& page = dynamic_cast<CGridView&>(*g_viewList.ActiveView());
    ASSERT_TRUE(robot.WaitUntil([&] { return page.GetUnit().GetListGrid() && page.GetUnit().GetListGrid()->GetRowCount() > 0; }));
    const CGlhqUnit& members = *page.GetUnit().GetListGrid();
    g_deepWarnRecords = { { Shanghai, "600000", BigTrade } };
    auto& monitor = *g_modelessDialogs.Show<CDeepWarnDlg>(frame);
    robot.Key(VK_DOWN);
    EXPECT_TRUE(monitor.GetList().SelectedCode());
    for (const bool byMenu : { false, true }) {
        robot.Click(page, members.GetCellRect(0, NameColumn).CenterPoint());
        EXPECT_EQ(members.GetSelectedRow(), 0);
        if (byMenu) {
            Request(CommandLightningBuyAtAsk);
        } else {
            InDialog<CKeyWizardDlg>([&](CKeyWizardDlg&) { robot.Key(VK_ESCAPE); });
            robot.Type("2");
        }
        robot.Rest();
        EXPECT_EQ(members.GetSelectedRow(), -1) << byMenu;
        EXPECT_EQ(monitor.GetList().SelectedCode() == nullptr, byMenu) << "a code for the page isn't typed there";
    }
    g_deepWarnRecords.clear();
}

// A fund may have the code of a share, and a sale on credit is no purchase.
TEST_F(Trading, ThePaperAccountOpensNoFormForWhatItCannotDo)
{
    StartWithClient();
    CodeRecord fund = *g_stockTable->GetCodeRecord(0);
    fund.market = 33;
    EXPECT_FALSE(CanOrder(&fund));
    for (const auto& [kind, market] : { std::pair(OrdinaryBuy, 33), { OrdinaryBuy, BasketMarket }, { CreditBuy, 0 }, { CreditSell, 0 } }) {
        bool isForm = false;
        robot.Later([&] {
            isForm = dynamic_cast<COrderDlg*>(CWnd::GetActiveWindow());
            robot.Key(VK_ESCAPE);
        });
        TC_DoPellamJy(kind, 0, market, "000001", "", "1.00", "100", 0);
        robot.Rest();
        EXPECT_FALSE(isForm) << kind << " " << market;
    }
}

TEST_F(Trading, AGivenPriceStaysAndAForgottenQuantityIsTypedAfterTheRefusal)
{
    constexpr int sellButton = 102, priceEdit = 105, quantityEdit = 107;
    StartWithClient();
    ShowWithBook(Bank());
    InDialog<COrderDlg>([&](COrderDlg& form) {
        robot.Click(*form.GetDlgItem(sellButton));
        robot.Click(*form.GetDlgItem(IDOK));
        robot.Type("100");
        EXPECT_EQ(form.GetDlgItemText(quantityEdit), "100");
        EXPECT_EQ(form.GetDlgItemText(priceEdit), "10.01") << "the one that was offered for the other side";
        robot.Key(VK_ESCAPE);
    });
    COrderDlg form(frame);
    form.code = "600000";
    form.price = "10.01";
    form.DoModal();
}

// Nobody closes a message: none takes a key.
TEST_F(Trading, OrdersAreTypedInARowAndARefusedOneIsCorrectedAtOnce)
{
    StartWithClient();
    ShowWithBook(g_stockTable->FindCodeRecord("000001", Shenzhen));
    ShowWithBook(Bank());
    TypeOneByOne("221\n9000000\n300\n000001\n221\n200\n");
    const auto& orders = g_paperClient.GetBook().GetOrders();
    robot.WaitUntil([&] { return orders.size() == 2; }, 30000);
    std::string ordered;
    for (const PaperOrder& order : orders)
        ordered += text::Format("%s %d, ", order.stock.code.c_str(), order.quantity);
    EXPECT_EQ(ordered, "600000 300, 000001 200, ");
}

TEST_F(Trading, WhatNamesAShareIsForThePageWhereverItIsTyped)
{
    StartWithClient();
    const struct
    {
        const char* refused;
        std::string typed;
        int key;
        const char* inFront; // empty: any other share
    } cases[] = {
        { "9000000\n", "000001", VK_RETURN, "000001" },
        { "9000000\n", "399001", VK_RETURN, "399001" },
        { "9000000\n\t", "000001", VK_RETURN, "000001" }, // on the button
        { "9000000\n", "", VK_NEXT, "" },
        { "\n\n", "399001", VK_RETURN, "399001" }, // Return pressed twice has opened the form alone
        { "9000000\n", "150", VK_RETURN, "600000" },
        { "9000000\n", "1oo", VK_RETURN, "600000" },
        { "", "1oo", VK_RETURN, "600000" }, // nothing was refused before
        { "", "000001", VK_RETURN, "000001" },
        { "", std::string(text::Field(g_stockTable->FindCodeRecord("000001", Shenzhen)->pinyin)), VK_RETURN, "000001" },
        { "", "399001", VK_RETURN, "399001" },
        { "500\t", "000001", VK_RETURN, "000001" }, // on the button of a whole order
        { "500\t", std::string(text::Field(g_stockTable->FindCodeRecord("000001", Shenzhen)->pinyin)), VK_RETURN, "000001" },
    };
    for (const auto& one : cases) {
        ShowWithBook(Bank());
        InDialog<COrderDlg>([&](COrderDlg& form) {
            robot.Type(one.refused);
            robot.Type(one.typed);
            robot.Key(one.key);
            if (form.IsWindowVisible()) {
                EXPECT_STREQ(one.inFront, "600000") << one.typed;
                robot.Key(VK_ESCAPE);
            }
        });
        frame->SendMessage(WM_COMMAND, CommandBuy);
        robot.Rest();
        if (*one.inFront)
            EXPECT_EQ(CodeInFront(), one.inFront) << one.typed;
        else
            EXPECT_NE(CodeInFront(), "600000");
    }
    ShowWithBook(Bank());
    InDialog<CFundHoldDlg>([&](CFundHoldDlg&) { robot.Type("000001\n"); });
    ShowFundHoldings(frame, CFundHoldDlg::OfInstrument, "600000");
    robot.Rest();
    EXPECT_EQ(CodeInFront(), "000001");

    // The share is so cheap that the code could be a quantity.
    CodeRecord* cheap = g_stockTable->FindCodeRecord("000001", Shenzhen);
    ShowWithBook(cheap);
    QuoteRecord quote {};
    quote.prevClose = quote.last = quote.ask[0] = 1;
    g_stockTable->SetQuote(Shenzhen, cheap->index, &quote);
    std::string question;
    InDialog<COrderDlg>([&](COrderDlg&) {
        robot.Type("9000000\n600000");
        robot.Later([&] {
            question = CWnd::GetActiveWindow()->GetWindowText();
            robot.Type("y\n");                           // the initials of one more
            robot.WaitUntil([] { return false; }, 1100); // now he looks
            robot.Key(VK_RETURN);
        });
        robot.Key(VK_RETURN);
    });
    frame->SendMessage(WM_COMMAND, CommandBuy);
    robot.Rest();
    EXPECT_EQ(question, "模拟交易");
    EXPECT_EQ(CodeInFront(), "600000");
    EXPECT_TRUE(g_paperClient.GetBook().GetOrders().empty());
}

TEST_F(Trading, InitialsTypedBehindAPriceAlarmDoNotAnswerWhetherAlarmsAreWanted)
{
    StartWithClient();
    ShowWithBook(Bank());
    g_shell.messageBox = [](HWND owner, std::string_view text, std::uint32_t type, std::string_view title) {
        return CWnd::FromHandle(owner)->MessageBox(text, title, type);
    };
    g_settings.conditionAlarms = false;
    InDialog<CPriceWarnEditDlg>([&](CPriceWarnEditDlg& dialog) {
        robot.Later([&] {
            robot.Type("yh\n");
            robot.WaitUntil([] { return false; }, 1100); // now he looks
            robot.Key(VK_ESCAPE);
        });
        dialog.SetDlgItemText(dialog.UpPriceEdit, "99");
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    frame->SendMessage(WM_COMMAND, CommandSetPriceAlarm);
    EXPECT_FALSE(g_settings.conditionAlarms);
    EXPECT_EQ(CWnd::GetActiveWindow(), frame); // no keyboard wizard with the rest
}

TEST_F(Trading, OrdersPartlyPlacedLeaveTheKeysToThePage)
{
    StartWithClient();
    ShowWithBook(Bank());
    COrderDlg form(frame);
    form.code = "600000";
    form.price = "10.01";
    form.gridOrders = 2;
    robot.Later([this] { robot.Type("60000\n"); }); // the money is enough for one
    EXPECT_EQ(form.DoModal(), IDOK);
    EXPECT_EQ(g_paperClient.GetBook().GetOrders().size(), 1u);
    EXPECT_EQ(CWnd::GetActiveWindow(), frame);
}

TEST_F(Trading, AFormWithoutAQuantityTellsWhatThePaperAccountCannotTrade)
{
    constexpr int buyButton = 101, sellButton = 102;
    constexpr const char* noRepos = "国债回购的报价是年利率,模拟帐号不能交易!";
    StartWithClient();
    for (const auto& [code, side, why] :
        { std::tuple("204001", buyButton, noRepos), { "204001", sellButton, noRepos }, { "600000", buyButton, "委托数量必须大于0!" } }) {
        ShowWithBook(g_stockTable->FindCodeRecord(code, Shanghai));
        COrderDlg form(frame);
        form.code = code;
        robot.Later([&] {
            robot.Click(*form.GetDlgItem(side)); // he has read the form
            robot.Click(*form.GetDlgItem(IDOK));
            EXPECT_EQ(NoteOf(form), why);
            robot.Key(VK_ESCAPE);
        });
        form.DoModal();
    }
}

TEST_F(Trading, ReturnInTheCodeOrThePriceLeadsOnToTheMissingQuantity)
{
    constexpr int codeEdit = 103, priceEdit = 105, quantityEdit = 107;
    StartWithClient();
    ShowWithBook(Bank());
    for (const auto& [field, typed] : { std::pair(codeEdit, "600000"), { priceEdit, "9.97" } }) {
        COrderDlg form(frame);
        form.code = "600000";
        robot.Later([&] {
            form.GotoDlgCtrl(form.GetDlgItem(field));
            robot.Type(typed);
            robot.WaitUntil([] { return false; }, 1000); // now the form counts as read
            if (field == codeEdit)
                form.SetDlgItemText(quantityEdit, "700"); // it was for another share
            robot.Key(VK_RETURN);
            robot.Type("300");
            EXPECT_EQ(form.GetDlgItemText(quantityEdit), "300");
            robot.Key(VK_ESCAPE);
        });
        form.DoModal();
    }
    EXPECT_TRUE(messages.empty());
}

TEST_F(Trading, WhatTheOrderBookOffersToOneSideIsNotForTheOther)
{
    constexpr int buyButton = 101, sellButton = 102, priceEdit = 105, quantityEdit = 107;
    StartWithClient();
    ShowWithBook(Bank());
    Choose({ .takesBookQuantity = true });
    const int thirdAsk = CommandLightningBuyAtAsk + 2;
    for (const auto& [command, own, other, price] : {
             std::tuple(CommandLightningBuyAtAsk, buyButton, sellButton, "9.99"),
             { CommandLightningSellAtBid, sellButton, buyButton, "10.01" },
             { thirdAsk, buyButton, sellButton, "10.03" }, // picked
         }) {
        InDialog<COrderDlg>([&](COrderDlg& form) {
            const std::string quantity = form.GetDlgItemText(quantityEdit);
            robot.Click(*form.GetDlgItem(own));
            EXPECT_EQ(form.GetDlgItemText(quantityEdit), quantity);
            robot.Click(*form.GetDlgItem(other));
            EXPECT_EQ(form.GetDlgItemText(priceEdit), price);
            EXPECT_EQ(form.GetDlgItemText(quantityEdit), "");
            robot.Key(VK_ESCAPE);
        });
        frame->SendMessage(WM_COMMAND, static_cast<WPARAM>(command));
        robot.Rest();
    }
}

TEST_F(Trading, ReturnSendsNoOrderWhoseFormNobodyHasReadYet)
{
    StartWithClient();
    ShowWithBook(Bank());
    Choose({ .takesBookQuantity = true });
    const auto order = [&](const std::function<void(COrderDlg&)>& meanwhile) {
        InDialog<COrderDlg>([&](COrderDlg& form) {
            meanwhile(form);
            robot.Key(VK_RETURN);
            if (form.IsWindowVisible())
                robot.Key(VK_ESCAPE);
        });
        frame->SendMessage(WM_COMMAND, CommandLightningBuyAtAsk);
        robot.Rest();
        const auto& orders = g_paperClient.GetBook().GetOrders();
        return orders.empty() ? 0 : orders.back().quantity;
    };
    EXPECT_EQ(order([](COrderDlg&) {}), 0) << "it was pressed twice to open the form";
    EXPECT_EQ(order([this](COrderDlg&) { robot.Type("200"); }), 200);
    const auto read = [this](COrderDlg&) { robot.WaitUntil([] { return false; }, 3000); }; // enough also where the machine is busy
    EXPECT_EQ(order(read), 1000);
}

TEST_F(Trading, AnOrderEndsUnsentOnceAnAlarmsRowLeadsToAnotherShare)
{
    StartWithClient();
    ShowWithBook(g_stockTable->FindCodeRecord("000001", Shenzhen));
    g_settings.conditionAlarms = true;
    g_alarms.options.sound = SoundNone;
    const auto& orders = g_paperClient.GetBook().GetOrders();
    for (const BreakAction action : { BreakOnly, BreakBuys }) {
        ShowWithBook(Bank());
        g_alarms.prices = { { .code = "000001", .market = Shenzhen, .upPrice = 10, .upAction = action } };
        g_warnEngine.Reset();
        g_warnEngine.CheckConditionAlarms(*g_stockTable->FindCodeRecord("000001", Shenzhen));
        CWnd* window = g_modelessDialogs.Find<CConditionListDlg>();
        ASSERT_TRUE(window);
        auto& list = dynamic_cast<CListCtrl&>(*window->GetDlgItem(CWarnGPDlg::SignalList));
        InDialog<COrderDlg>([&](COrderDlg& left) {
            robot.Type("400");
            if (action == BreakBuys) {
                InDialog<COrderDlg>([&](COrderDlg&) {
                    EXPECT_FALSE(left.IsWindowVisible());
                    robot.Type("100");
                    robot.Key(VK_RETURN);
                });
            }
            robot.DoubleClick(list, CPoint(20, 30));
            EXPECT_TRUE(robot.WaitUntil([&] { return !left.IsWindowVisible(); }));
        });
        frame->SendMessage(WM_COMMAND, CommandBuy);
        robot.Rest();
        EXPECT_EQ(CodeInFront(), "000001");
        EXPECT_TRUE(frame->IsWindowEnabled());
        window->DestroyWindow();
    }
    ASSERT_EQ(orders.size(), 1u);
    EXPECT_EQ(orders[0].stock.code, "000001");
    EXPECT_EQ(orders[0].quantity, 100);
}

TEST_F(Trading, AnOrderStaysWhereThePageTurnsToItsOwnShare)
{
    StartWithClient();
    ShowWithBook(Bank());
    InDialog<COrderDlg>([&](COrderDlg& form) {
        const auto ends = [&] { return robot.WaitUntil([&] { return !form.IsWindowVisible(); }, 500); };
        form.SetDlgItemText(103, "000001");
        ShowWithBook(g_stockTable->FindCodeRecord("000001", Shenzhen));
        EXPECT_FALSE(ends());
        form.SetDlgItemText(103, "00000"); // he corrects it
        EXPECT_FALSE(ends());
        form.SetDlgItemText(103, "000001");
        ShowWithBook(Bank());
        EXPECT_TRUE(ends());
        if (form.IsWindowVisible())
            robot.Key(VK_ESCAPE);
    });
    frame->SendMessage(WM_COMMAND, CommandBuy);
}

TEST_F(Trading, ACodeTypedIntoAListBesideAnOrderIsForThePage)
{
    StartWithClient();
    ShowWithBook(g_stockTable->FindCodeRecord("000001", Shenzhen));
    ShowWithBook(Bank());
    auto& monitor = *g_modelessDialogs.Show<CDeepWarnDlg>(frame);
    frame->SetActiveWindow();
    InDialog<COrderDlg>([&](COrderDlg&) {
        robot.Type("400");
        monitor.SetActiveWindow();
        TypeOneByOne("000001\n221\n300\n");
    });
    frame->SendMessage(WM_COMMAND, CommandBuy);
    const auto& orders = g_paperClient.GetBook().GetOrders();
    ASSERT_TRUE(robot.WaitUntil([&] { return !orders.empty(); }, 30000));
    EXPECT_EQ(orders[0].stock.code, "000001");
    EXPECT_EQ(orders[0].quantity, 300);
}

TEST_F(Trading, TheFormFollowsTheQuoteAndOrdersCarryTheMarketsTime)
{
    constexpr int buyButton = 101, sellButton = 102, priceEdit = 105, quoteLabel = 106, quantityEdit = 107;
    StartWithClient();
    ShowWithBook(Bank());
    ForgetFreshQuotes();
    InDialog<COrderDlg>([&](COrderDlg& form) {
        QuoteRecord quote {};
        g_stockTable->GetQuote(Bank(), &quote);
        EXPECT_EQ(form.GetDlgItemText(priceEdit), "10.01");
        EXPECT_FALSE(form.GetDlgItem(quoteLabel)->IsWindowEnabled()) << "it is old, and looks it";
        quote.ask[0] = 10.02f;
        form.GotoDlgCtrl(form.GetDlgItem(priceEdit));
        g_stockTable->SetQuote(Shanghai, Bank()->index, &quote);
        EXPECT_TRUE(robot.WaitUntil([&] { return form.GetDlgItemText(priceEdit) == "10.02"; }, 30000)) << "the first one was old";
        int from = 0, to = 0;
        static_cast<CEdit*>(form.GetDlgItem(priceEdit))->GetSel(from, to);
        EXPECT_EQ(to - from, 5) << "what is typed takes its place";
        EXPECT_TRUE(form.GetDlgItem(quoteLabel)->IsWindowEnabled());
        robot.Key(VK_END);
        quote.last = quote.bid[0] = 10.05f;
        quote.ask[0] = 10.06f;
        g_stockTable->SetQuote(Shanghai, Bank()->index, &quote);
        EXPECT_TRUE(robot.WaitUntil([&] { return form.GetDlgItemText(quoteLabel) == "现价10.05 买10.05 卖10.06"; }, 30000));
        CWnd* label = form.GetDlgItem(quoteLabel);
        CClientDC dc(label);
        dc.SelectObject(label->GetFont());
        EXPECT_LE(dc.GetTextExtent("现价1234.567 买1234.567 卖1234.567").cx, label->GetClientRect().Width())
            << "prices of bonds are longer";
        EXPECT_EQ(form.GetDlgItemText(priceEdit), "10.02") << "no price changes under the user's hand";
        robot.Click(*form.GetDlgItem(sellButton));
        EXPECT_EQ(form.GetDlgItemText(priceEdit), "10.05");
        form.GotoDlgCtrl(form.GetDlgItem(priceEdit));
        robot.Type("10.05");
        robot.Click(*form.GetDlgItem(buyButton));
        EXPECT_EQ(form.GetDlgItemText(priceEdit), "10.05") << "his own price holds for both sides, also where it was the offered one";
        form.SetDlgItemText(priceEdit, "10。05"); // typed with an input method
        form.SetDlgItemText(quantityEdit, "100");
        robot.Click(*form.GetDlgItem(IDOK));
        EXPECT_TRUE(g_paperClient.GetBook().GetOrders().empty()) << "it is not 10";
        robot.Type("9");
        EXPECT_EQ(form.GetDlgItemText(priceEdit), "9") << "what was refused makes room";
        robot.Key(VK_ESCAPE);
    });
    COrderDlg form(frame);
    form.code = "600000";
    form.DoModal();

    g_HostOptions.isClockKnown = 1;
    g_nHostToday = AddDays(MadeMarketDate, -1);
    g_hostClockOffset[0] = -23 * 3600; // the machine says ten o'clock of the next day
    Wait("600000", 9.5);
    g_hostClockOffset[0] = 0;
    EXPECT_EQ(g_paperClient.GetBook().GetOrders().back().date, g_nHostToday);
    EXPECT_EQ(g_paperClient.GetBook().GetOrders().back().time, 11 * 3600);
}

TEST_F(Trading, TheQuantityOfAnOrderBookIsForItsInstrumentAlone)
{
    StartWithClient();
    ShowWithBook(Bank());
    Choose({ .takesBookQuantity = true });
    for (const auto& [typed, left] : { std::pair("", ""), { "500", "500" } }) {
        COrderDlg form(frame);
        form.code = "600000";
        form.quantity = "300";
        form.isOffered = true;
        robot.Later([&] {
            EXPECT_EQ(form.GetDlgItemText(107), "300");
            if (*typed)
                form.SetDlgItemText(107, typed);
            form.SetDlgItemText(103, "000001");
            EXPECT_EQ(form.GetDlgItemText(107), left);
            robot.Key(VK_ESCAPE);
        });
        form.DoModal();
    }
}

TEST_F(Trading, WhatTheFormOffersIsOfTheNewestQuoteUntilTheUserTypesAQuantity)
{
    constexpr int timer = 1, priceEdit = 105, quantityEdit = 107;
    StartWithClient();
    for (const auto& [takesQuantity, hasQuote, typed, expected] :
        { std::tuple(true, true, "", "10.01 1000, 10.05 2500, 10.05 2500, 10.08 99200, "),
            { true, false, "", "10.00 , 10.05 2500, 10.05 2500, 10.08 99200, " }, // the host is slow
            { true, true, "500", "10.01 500, 10.01 500, 10.01 500, 10.01 500, " },
            { true, false, "500", "10.00 500, 10.05 500, 10.05 500, 10.05 500, " },
            { false, true, "", "10.01 , 10.05 , 10.05 , 10.08 , " } }) {
        ShowWithBook(Bank());
        Choose({ .takesBookQuantity = takesQuantity });
        if (!hasQuote) {
            OfferShares(0, 0);
            ForgetFreshQuotes();
        }
        std::string offers;
        InDialog<COrderDlg>([&, typed](COrderDlg& form) {
            const auto note = [&] { offers += form.GetDlgItemText(priceEdit) + " " + form.GetDlgItemText(quantityEdit) + ", "; };
            form.KillTimer(timer);
            robot.Type(typed);
            note();
            for (const auto& [ask, lots] :
                { std::pair(10.05f, 25), { 10.05f, 7 }, { 10.08f, 1'000'000 } }) { // at last more than he can pay
                OfferShares(ask, lots);
                form.SendMessage(WM_TIMER, timer);
                note();
            }
            robot.Key(VK_ESCAPE);
        });
        frame->SendMessage(WM_COMMAND, CommandLightningBuyAtAsk);
        robot.Rest();
        EXPECT_EQ(offers, expected);
    }
}

TEST_F(Trading, WhatIsTypedTakesThePlaceOfAQuantityThatHasChangedBehindAnotherWindow)
{
    constexpr int timer = 1, quantityEdit = 107;
    StartWithClient();
    ShowWithBook(Bank());
    Choose({ .takesBookQuantity = true });
    InDialog<COrderDlg>([&](COrderDlg& form) {
        robot.Later([&] {
            OfferShares(10.05f, 25);
            form.SendMessage(WM_TIMER, timer);
            robot.Key(VK_RETURN);
        });
        form.MessageBox("", "");
        EXPECT_EQ(form.GetDlgItemText(quantityEdit), "2500");
        robot.Type("300");
        EXPECT_EQ(form.GetDlgItemText(quantityEdit), "300");
        robot.Key(VK_ESCAPE);
    });
    frame->SendMessage(WM_COMMAND, CommandLightningBuyAtAsk);
}

TEST_F(Trading, AnOfferThatHasJustChangedByItselfIsNamedAndStaysAsNamed)
{
    constexpr int timer = 1, buyButton = 101;
    StartWithClient();
    ShowWithBook(Bank());
    Choose({ .takesBookQuantity = true });
    const auto& orders = g_paperClient.GetBook().GetOrders();
    InDialog<COrderDlg>([&](COrderDlg& form) {
        form.KillTimer(timer);
        robot.Click(*form.GetDlgItem(buyButton)); // he has read the form
        OfferShares(10.05f, 25);
        robot.Click(*form.GetDlgItem(IDOK));
        EXPECT_TRUE(orders.empty());
        EXPECT_EQ(NoteOf(form), "委托价格和数量刚变为10.05和2500,请核对后再委托!");
        OfferShares(10.08f, 7);
        for (int tick = 0; tick < 5; ++tick)
            form.SendMessage(WM_TIMER, timer);
        robot.Click(*form.GetDlgItem(IDOK));
    });
    frame->SendMessage(WM_COMMAND, CommandLightningBuyAtAsk);
    ASSERT_EQ(orders.size(), 1u);
    EXPECT_EQ(text::Format("%.2f %d", orders[0].price, orders[0].quantity), "10.05 2500");
}

// Nobody has asked for its quotes since it was last seen.
TEST_F(Trading, AnInstrumentThatIsNotInFrontGetsThePriceOfItsNewestQuote)
{
    StartWithClient();
    CodeRecord* other = g_stockTable->FindCodeRecord("000001", Shenzhen);
    ShowWithBook(other);
    ShowWithBook(Bank());
    const auto offerAt = [&](float ask) {
        QuoteRecord quote {};
        g_stockTable->GetQuote(other, &quote);
        quote.ask[0] = ask;
        g_stockTable->SetQuote(Shenzhen, other->index, &quote);
    };
    for (const bool isTyped : { true, false }) {
        offerAt(10.01f);
        COrderDlg form(frame);
        form.code = isTyped ? "600000" : "000001";
        robot.Later([&] {
            const auto offered = [&] { return form.GetDlgItemText(105); };
            if (isTyped)
                form.SetDlgItemText(103, "000001");
            EXPECT_EQ(offered(), "10.01");
            offerAt(10.05f);
            EXPECT_TRUE(robot.WaitUntil([&] { return offered() == "10.05"; }, 30000)) << isTyped;
            robot.Type("100");
            offerAt(10.08f);
            form.SendMessage(WM_TIMER, 1);
            EXPECT_EQ(offered(), "10.05") << "no price changes under the user's hand";
            robot.Key(VK_ESCAPE);
        });
        form.DoModal();
    }
}

TEST_F(Trading, NoOrderGoesAtTheOldPriceBeforeTheFirstQuoteHasCome)
{
    StartWithClient();
    for (const auto& [isTyped, isOfThisMorning] : { std::pair(true, false), { false, false }, { false, true } }) {
        ShowWithBook(Bank());
        if (isOfThisMorning)
            clocks::SetForTest(clocks::NowMilliseconds() + 4 * 3600 * 1000);
        else
            ForgetFreshQuotes();
        COrderDlg form(frame);
        form.code = isTyped ? "" : "600000";
        robot.Later([&] {
            if (isTyped)
                form.SetDlgItemText(103, "600000");
            form.GotoDlgCtrl(form.GetDlgItem(107));
            robot.Type("100");
            for (int tick = 0; tick < 8; ++tick) // the host is slow
                form.SendMessage(WM_TIMER, 1);
            robot.Key(VK_RETURN);
            EXPECT_EQ(NoteOf(form), "行情还没有到,请稍候再委托!");
            for (int tick = 0; tick < 5; ++tick) // he reads that
                form.SendMessage(WM_TIMER, 1);
            OfferShares(10.05f, 25);
            form.SendMessage(WM_TIMER, 1);
            robot.Key(VK_RETURN);
            EXPECT_EQ(NoteOf(form), "委托价格刚变为10.05,请核对后再委托!") << isTyped << isOfThisMorning;
            EXPECT_TRUE(g_paperClient.GetBook().GetOrders().empty()) << isTyped << isOfThisMorning;
            robot.Key(VK_ESCAPE);
        });
        form.DoModal();
    }
}

TEST_F(Trading, AFormLeftOpenOverNightSendsNoOrderAtThePriceOfTheDayBefore)
{
    StartWithClient();
    g_HostOptions.isClockKnown = 1;
    g_nHostToday = g_state.tradingDate;
    ShowWithBook(Bank());
    COrderDlg form(frame);
    form.code = "600000";
    robot.Later([&] {
        robot.Type("100");
        g_hostClockOffset[0] = 72 * 3600; // from Friday to Monday
        QuoteRecord quote {};
        g_stockTable->GetQuote(Bank(), &quote);
        quote.ask[0] = 10.05f;
        g_stockTable->SetQuote(Shanghai, Bank()->index, &quote);
        robot.Key(VK_RETURN);
        EXPECT_EQ(form.GetDlgItemText(105), "10.05");
        EXPECT_TRUE(g_paperClient.GetBook().GetOrders().empty());
        robot.Key(VK_ESCAPE);
    });
    form.DoModal();
    g_hostClockOffset[0] = 0;
}

TEST_F(Trading, NoOrderGoesAtAPriceThatHasJustChangedByItself)
{
    constexpr int quoteTimer = 1, priceEdit = 105;
    StartWithClient();
    ShowWithBook(Bank());
    COrderDlg form(frame);
    robot.Later([&] {
        form.SetDlgItemText(103, "600000");
        form.KillTimer(quoteTimer);
        form.GotoDlgCtrl(form.GetDlgItem(107));
        OfferShares(10.05f, 25);
        form.SendMessage(WM_TIMER, quoteTimer);
        EXPECT_EQ(form.GetDlgItemText(priceEdit), "10.05");
        robot.Type("100");
        robot.Key(VK_RETURN);
        EXPECT_TRUE(g_paperClient.GetBook().GetOrders().empty());
        robot.Key(VK_ESCAPE);
    });
    form.DoModal();
}

TEST_F(Trading, FromTheCloseOnPriceLimitsAreThoseOfTheNextDay)
{
    StartWithClient();
    ShowWithBook(Bank());
    g_HostOptions.isClockKnown = 1;
    g_nHostToday = g_state.tradingDate;
    for (const auto& [hoursLater, limit] : { std::pair(0, 10.78), { 6, 11.0 }, { 15, 11.0 }, { 72, 10.78 } }) {
        g_hostClockOffset[0] = hoursLater * 3600; // from ten o'clock on Friday; on Monday at ten the quotes are those of that day
        const PaperTerms terms = *g_paperClient.GetTerms("600000");
        EXPECT_NEAR(terms.upperLimit, limit, 0.001) << hoursLater;
        const std::string why = g_paperClient.Place(terms, PaperBuy, 99, 100);
        EXPECT_EQ(why.starts_with("委托价格超出"), hoursLater % 72 == 0) << "no other price would help once the market has closed";
    }
    g_hostClockOffset[0] = 0;
}

TEST_F(Trading, AnOrderTypedBehindANoticeIsNotSentWhenThatCloses)
{
    StartWithClient();
    ShowWithBook(Bank());
    InDialog<CAutoCloseMsgDlg>([this](CAutoCloseMsgDlg& notice) {
        for (const char* digit : { "1", "2" }) {
            robot.Type(digit);
            robot.WaitUntil([] { return false; }, 600); // both times together are longer than anybody types ahead
        }
        robot.Type("00\n"); // just as it closes
        notice.EndDialog(IDOK);
    });
    CAutoCloseMsgDlg(frame).DoModal();
    COrderDlg form(frame);
    form.code = "600000";
    robot.Later([&] {
        EXPECT_EQ(form.GetDlgItemText(107), "");
        robot.WaitUntil([] { return false; }, 1100); // he looks
        robot.Key(VK_ESCAPE);
    });
    form.DoModal();
    EXPECT_TRUE(g_paperClient.GetBook().GetOrders().empty());
}

TEST_F(Trading, WhatIsTypedBehindANoticeCallsNoForm)
{
    StartWithClient();
    ShowWithBook(Bank());
    robot.Rest();
    InDialog<CAutoCloseMsgDlg>([this](CAutoCloseMsgDlg& notice) {
        robot.Type("221");
        notice.EndDialog(IDOK);
    });
    CAutoCloseMsgDlg(frame).DoModal();
    robot.Type("\n1200\n");
    robot.Rest();
    EXPECT_FALSE(GetWaitingDialog());
}

TEST_F(Trading, AnOrderTypedBehindLongWorkStandsFilledInAndIsNotSent)
{
    StartWithClient();
    ShowWithBook(Bank());
    for (const bool waitsWithReturn : { false, true }) { // until just before the form comes
        std::string quantity;
        const COrderDlg* shown = nullptr;
        const std::function<void()> leaveFilledIn = [&] {
            quantity = shown->GetDlgItemText(107);
            if (quantity == "5" || GetWaitingDialog() != shown->m_hWnd)
                CancelDialogsAbove(0);
            else
                robot.Later(leaveFilledIn);
        };
        InDialog<COrderDlg>([&](const COrderDlg& form) {
            shown = &form;
            leaveFilledIn();
        });
        {
            const CKeysForLater work(frame->m_hWnd);
            robot.Type(waitsWithReturn ? "221\n1200" : "221\n1200\n5");
            robot.WaitUntil([] { return false; }, 1100); // longer than anybody types ahead
            if (waitsWithReturn)
                robot.Type("\n5");
        }
        EXPECT_TRUE(robot.WaitUntil([&] { return shown && !GetWaitingDialog(); }));
        EXPECT_EQ(quantity, "5") << "Return has sent nothing, and what is typed next takes the place: " << waitsWithReturn;
        EXPECT_TRUE(g_paperClient.GetBook().GetOrders().empty());
    }
}

TEST_F(Trading, WithoutAHostOrdersWaitForItsNextQuotes)
{
    StartWithClient();
    ShowWithBook(Bank());
    const auto deals = [] { return g_paperClient.GetBook().GetDeals().size(); };
    g_bHqConnected = 0;
    Wait("600000", 10.01);
    g_paperClient.OnClock();
    EXPECT_EQ(deals(), 0u);

    g_bHqConnected = 1;
    ForgetFreshQuotes(); // as the new link does
    for (int tick = 0; tick < 10; ++tick)
        g_paperClient.OnClock();
    EXPECT_EQ(deals(), 0u) << "the prices are still those from before";
    const PaperStock bank { .market = Shanghai, .code = "600000" };
    EXPECT_FALSE(g_paperClient.IsFed(bank)) << "and are shown dim";
    ShowWithBook(Bank());
    EXPECT_TRUE(g_paperClient.IsFed(bank));
    g_paperClient.OnClock();
    EXPECT_EQ(deals(), 1u);
}

TEST_F(Trading, MenusAndWizardShowOnlyWhatTheClientServes)
{
    const auto places = [this](int command) {
        CMenu context;
        context.AppendMenu(MF_STRING, command, "下单");
        RemoveDeadItems(context, g_viewList.ActiveView());
        const bool hasKey = std::ranges::any_of(
            KeyWizardTable(), [&](const KeyWizardEntry& entry) { return entry.kind == CommandKind && entry.number == command; });
        return std::string(frame->GetMenuBar()->GetMenu().GetItem(command, MF_BYCOMMAND) ? "main " : "")
            + (context.GetMenuItemCount() ? "context " : "") + (hasKey ? "key" : "");
    };
    ini::SetInt(g_strHomePath + "Revazez.dll", "Version", "PaperTrade", 0);
    Start({ "offline" });
    ShowWithBook(Bank());
    for (int command = CommandLightningBuy; command <= CommandLastGridTrade; ++command)
        EXPECT_EQ(frame->HasTarget(command), command == CommandSetPriceAlarm) << command << ": a page would take an order before the frame";
    for (const int command : std::initializer_list<int> { CommandLightningBuyAtAsk, CommandBuy, CommandShowOrders, CommandCancelAll,
             CommandFirstTradeWindow, CommandTrade, CommandBlockToTrade })
        EXPECT_EQ(places(command), "") << command;

    TearDown();
    StartWithClient(false);
    const std::pair<int, const char*> cases[] = {
        { CommandLightningBuyAtAsk, "main context key" }, { CommandLightningSellAtBid, "main context key" }, { CommandBuy, "main context key" }, { CommandSell, "main context key" }, { CommandShowOrders, "main context key" },
        { CommandCancelAll, "main context key" }, { CommandFirstTradeWindow, "context " }, { CommandFirstTradeWindow + 1, "context " }, { CommandTrade, "main context " }, { CommandCreditBuyAtAsk, "" }, { CommandCreditSellAtAsk, "" }, { CommandFirstGridTrade, "main context key" },
    };
    for (const auto& [command, expected] : cases)
        EXPECT_EQ(places(command), expected) << command;

    frame->SendMessage(WM_COMMAND, CommandRelatedNews);
    EXPECT_TRUE(FindOpenView("Cjzx"));
}

TEST_F(Trading, TheEditionSaysWhereOwnInstrumentsAreExchangedWithTheClient)
{
    for (const auto& [options, isOffered, isInMenu] : { std::tuple { "", false, false }, { "CanUpDownZXG=1\r\n", true, false },
             { "CanUpDownZXG=1\r\nUpDownZXGInJy=1\r\n", true, true } }) {
        files::Replace(g_strHomePath + "uioptions.dll", std::string("[EMBUI]\r\n") + options);
        StartWithClient(false);
        EXPECT_EQ(frame->HasTarget(CommandBlockToTrade), isOffered) << options;
        EXPECT_EQ(frame->GetMenuBar()->GetMenu().GetItem(CommandBlockToTrade, MF_BYCOMMAND) != nullptr, isInMenu) << options;
        TearDown();
    }
}

// ---- Follow-up orders

class Strategies : public Trading
{
protected:
    void Begin(const PaperStrategy& strategy)
    {
        StartWithClient();
        frame->KillTimer(TradeStrategyTimer);
        for (int index = 0; !warrant && RecordOf(index); ++index) {
            const int kind = GetCodeKind(RecordOf(index)->market, RecordOf(index)->code);
            warrant = IsWarrantKind(kind) ? RecordOf(index) : nullptr;
        }
        ASSERT_TRUE(warrant);
        g_HostOptions.noLimitCodes = warrant->code;
        Choose({ .strategy = strategy });
        HearRequests();
    }
    static void Quote(const CodeRecord* code, float last, float bid)
    {
        QuoteRecord quote { .prevClose = 10, .last = last };
        quote.bid[0] = bid;
        quote.ask[0] = last;
        g_stockTable->SetQuote(code->market, code->index, &quote);
    }
    static void Deal(const CodeRecord* code, int side, int quantity)
    {
        Quote(code, 10, 10);
        ASSERT_EQ(g_paperClient.Place(*g_paperClient.GetTerms(code->code, code->market), side, 10, quantity), "");
    }
    // What one tick of the timer asks the user, who gives the same answer to all.
    Texts Check(int answer = IDOK)
    {
        const auto asked = std::make_shared<std::optional<Texts>>(Texts {});
        AnswerPrompts(asked, answer);
        requests.clear();
        frame->SendMessage(WM_TIMER, TradeStrategyTimer);
        return *std::exchange(*asked, std::nullopt);
    }
    void AnswerPrompts(std::shared_ptr<std::optional<Texts>> asked, int answer)
    {
        robot.Later([=, this] {
            if (!*asked)
                return;
            AnswerPrompts(asked, answer);
            if (auto* prompt = dynamic_cast<CPromptDlg*>(CWnd::GetActiveWindow())) {
                (*asked)->push_back(prompt->GetDlgItemText(CPromptDlg::TextLabel));
                frame->SendMessage(WM_TIMER, TradeStrategyTimer); // the timer goes on behind it
                prompt->SendMessage(WM_COMMAND, static_cast<WPARAM>(answer));
            }
        });
    }
    std::string Order(int side, const char* rest) const
    {
        return text::Format("%d -1 %d %s %s", side, warrant->market, warrant->code, rest);
    }

    const CodeRecord* warrant = nullptr;
};

TEST_F(Strategies, AFinishedOrderOffersItsOtherSideOnce)
{
    Begin({ .followsBuys = true, .followsSells = true, .markup = 1.5 });
    EXPECT_EQ(Check(), Texts {});
    Deal(warrant, PaperBuy, 500); // the first of the day
    Deal(Bank(), PaperBuy, 100);  // can't be sold today
    const Texts asked = Check();
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_NE(asked[0].find("]在[10.000]价位上已经买入成功了[500]股"), std::string::npos);
    EXPECT_EQ(requests, Texts { Order(SellAction, "10.150 500") });
    EXPECT_EQ(CodeInFront(), warrant->code);
    EXPECT_EQ(Check(), Texts {});

    Deal(warrant, PaperSell, 200);
    EXPECT_EQ(Check().size(), 1u);
    EXPECT_EQ(requests, Texts { Order(BuyAction, "9.800 200") });
    Deal(warrant, PaperSell, 100);
    EXPECT_EQ(Check(IDCANCEL).size(), 1u);
    EXPECT_EQ(requests, Texts {});
}

// Else a code and its Return could agree to the prompt and fill in the order that follows.
TEST_F(Strategies, WhatIsTypedForThePageAnswersNoPrompt)
{
    Begin({ .followsBuys = true });
    EXPECT_EQ(Check(), Texts {});
    Deal(warrant, PaperBuy, 500);
    InDialog<CKeyWizardDlg>([&](CKeyWizardDlg&) {
        EXPECT_EQ(Check(), Texts {});
        robot.Key(VK_ESCAPE);
    });
    RunKeyWizard(frame, "6");

    bool hasStayed = false;
    InDialog<CPromptDlg>([&](CPromptDlg& prompt) {
        robot.Type("600000\n\n"); // the second out of habit
        hasStayed = CWnd::GetActiveWindow() == &prompt;
        robot.Click(*prompt.GetDlgItem(IDOK));
    });
    requests.clear();
    frame->SendMessage(WM_TIMER, TradeStrategyTimer);
    EXPECT_TRUE(hasStayed);
    EXPECT_EQ(requests.size(), 1u);
    robot.Rest();
    EXPECT_EQ(CodeInFront(), warrant->code) << "what was typed is forgotten";
}

TEST_F(Strategies, TheLatestPurchaseIsStoppedOnceBeyondItsLimits)
{
    Begin({ .followsBuys = true, .hasStops = true, .loss = 5, .profit = 8 });
    Deal(warrant, PaperBuy, 300);
    for (const float last : { 10.f, 9.5f, 10.79f }) { // nor is a deal from before the first check followed
        Quote(warrant, last, last);
        EXPECT_EQ(Check(), Texts {}) << last;
    }
    Quote(warrant, 9.49f, 0); // nobody bids
    const Texts asked = Check();
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_NE(asked[0].find("亏损比率达到[5.00%]"), std::string::npos);
    EXPECT_EQ(requests, Texts { Order(SellAction, "9.490 300") });
    EXPECT_EQ(Check(), Texts {});
    ++g_state.tradingDate; // whose orders may have the same numbers
    EXPECT_EQ(Check().size(), 1u);
    --g_state.tradingDate;

    Choose({ .strategy = { .hasStops = true, .profit = 8 } });
    Deal(warrant, PaperBuy, 100);
    g_hostClockOffset[0] += 60;
    g_HostOptions.isClockKnown = 1;
    Deal(warrant, PaperBuy, 200);
    g_hostClockOffset[0] = 0;
    Quote(warrant, 10.9f, 10.88f);
    EXPECT_EQ(Check().size(), 1u);
    EXPECT_EQ(requests, Texts { Order(SellAction, "10.880 200") });
}

// ---- In the intraday chart

class ChartTrading : public Trading
{
protected:
    void SetUp() override
    {
        StartWithClient();
        g_state.isOffline = true; // the chart has no host to ask for its minutes
        ShowWithBook(Bank());
        frame->SendMessage(WM_COMMAND, CommandShowIntraday);
        robot.Rest();
    }
    static CZstUnit& Chart(int slot = 0)
    {
        return dynamic_cast<CZstUnit&>(*dynamic_cast<CComView&>(*g_viewList.ActiveView()).GetUnit(slot));
    }

    // With 000001 below.
    CComView& ShowPair()
    {
        auto& page = dynamic_cast<CComView&>(*Chart().Host);
        ShowWithBook(g_stockTable->FindCodeRecord("000001", Shenzhen));
        ShowWithBook(Bank());
        const auto choose = std::exchange(g_pageServices.chooseCompanion,
            [](CWnd*, const CodeRecord*, CompanionUse) { return g_stockTable->GetCodeIndex("000001", Shenzhen); });
        page.SendMessage(WM_COMMAND, CommandSecondInstrument);
        g_pageServices.chooseCompanion = choose;
        return page;
    }

    // In the page: those whose tip begins so.
    std::vector<CPoint> Marks(std::string_view start)
    {
        robot.Rest();
        std::vector<CPoint> found;
        for (const ZstHotArea& area : Chart().m_hotAreas.All()) {
            if (area.tip && area.tip().starts_with(start))
                found.push_back(area.rect.CenterPoint() + Chart().Rect.TopLeft());
        }
        return found;
    }
    // The user fills in the form that the action opens.
    void Order(const std::function<void()>& action, const char* quantity, const char* price = nullptr)
    {
        InDialog<COrderDlg>([=, this](COrderDlg& form) {
            robot.Type(quantity);
            if (price)
                form.SetDlgItemText(105, price);
            form.OnOK();
        });
        action();
        robot.Rest();
    }

    // Of the trade window, with one of its pages.
    CWnd& OpenTradeList(int page)
    {
        constexpr int pageTabs = 205;
        frame->SendMessage(WM_COMMAND, CommandShowOrders);
        robot.Rest();
        CWnd& list = *CWnd::GetFocus();
        auto& tabs = dynamic_cast<CTabCtrl&>(*list.GetParent()->GetDlgItem(pageTabs));
        CRect tab;
        tabs.GetItemRect(page, &tab);
        robot.Click(tabs, tab.CenterPoint());
        return list;
    }
};

TEST_F(ChartTrading, GridOrdersGoAtThePickedPriceAndAreWithdrawnAndPlacedAgainByTheirMarks)
{
    frame->SendMessage(WM_COMMAND, CommandFirstGridTrade + 1);
    CWnd& page = *Chart().Host;
    robot.MoveTo(page, Chart().Rect.TopLeft() + CPoint { Chart().Rect.Width() / 2, Chart().m_layout.PriceToY(9.8) });
    robot.Key(VK_DOWN);
    Order([this] { robot.Key(VK_RETURN); }, "300");
    const auto& orders = g_paperClient.GetBook().GetOrders();
    ASSERT_EQ(orders.size(), 2u);
    EXPECT_DOUBLE_EQ(orders[1].price, 9.79);
    EXPECT_EQ(g_charts.gridOrders, 0);
    ASSERT_EQ(Marks("委托[买入]").size(), 2u);

    answer = IDYES;
    robot.DoubleClick(page, Marks("委托[买入]").back());
    EXPECT_EQ(Marks("委托[买入]").size(), 1u);
    robot.Key(VK_UP);
    EXPECT_EQ(FormOf([this] { robot.Key(VK_RETURN); }), "格线下单(1单) 买 600000 9.80 300");
    EXPECT_EQ(g_chartOrders.size(), 1u) << "a form that was left orders nothing";

    frame->SendMessage(WM_COMMAND, CommandFirstGridTrade);
    OpenCodeInCurrentComView(g_stockTable->FindCodeRecord("999999", Shanghai));
    robot.Rest();
    EXPECT_EQ(g_charts.gridOrders, 0) << "nobody buys an index";
}

TEST_F(ChartTrading, AnOrderPlacedAgainTakesNothingFromOneWithdrawnMeanwhile)
{
    CWnd& page = *Chart().Host;
    Wait("600000", 9.8);
    Wait("600000", 9.7);
    robot.Rest();
    answer = IDYES;
    robot.DoubleClick(page, Marks("委托[买入]").at(0));
    ASSERT_EQ(Marks("委托[买入]").size(), 1u);
    const auto& areas = Chart().m_hotAreas.All();
    std::ranges::find_if(areas, [](const ZstHotArea& area) { return area.onMenu != nullptr; })->onMenu(); // chooses the mark
    page.SendMessage(WM_COMMAND, CommandCancelOrder);
    EXPECT_TRUE(Marks("委托[买入]").empty());
    EXPECT_TRUE(FormOf([this] { robot.Key(VK_RETURN); }).ends_with(" ")) << "the user types how many";
}

TEST_F(ChartTrading, OrdersAreCopiedAndFilledOnesNotWithdrawn)
{
    CWnd& page = *Chart().Host;
    page.SendMessage(WM_COMMAND, CommandPasteOrder);
    EXPECT_TRUE(messages.back().starts_with("请先选中一个委托单"));
    Wait("600000", 10.01);
    ASSERT_EQ(Marks("模拟买入[买入]").size(), 1u);
    const CPoint filled = Marks("委托[买入]\r\n成交状态: 全部成交").at(0);
    messages.clear();
    robot.DoubleClick(page, filled);
    EXPECT_TRUE(messages.empty());
    Wait("000001", 9.5); // its news leave the mark chosen
    robot.Rest();
    page.SendMessage(WM_COMMAND, CommandCopyOrder);
    EXPECT_EQ(FormOf([&] { page.SendMessage(WM_COMMAND, CommandPasteOrder); }), "闪电下单 买 600000 10.01 200");
}

TEST_F(ChartTrading, AReplayShowsADealWhenItsMinuteHasCome)
{
    Chart().m_minutes.ShowMade(std::vector<ZstMinuteRecord>(240, { .price = 10 }), 10);
    Wait("600000", 10.01);
    ASSERT_EQ(Marks("模拟买入[买入]").size(), 1u);
    ASSERT_EQ(Chart().ProcessMsg(WM_ZST_REPLAY, 1, 0), 1);
    EXPECT_TRUE(Marks("模拟买入[买入]").empty());
    Chart().ProcessMsg(WM_ZST_REPLAYSTEP, ReplayToLast, 0);
    EXPECT_EQ(Marks("模拟买入[买入]").size(), 1u);
    Chart().ProcessMsg(WM_ZST_REPLAY, 0, 0);
}

TEST_F(ChartTrading, TheMenuOfASecondChartWithdrawsItsOwnOrder)
{
    CComView& page = ShowPair();
    Wait("600000", 9.8);
    Wait("000001", 9.8);
    robot.Click(page, Marks("委托[买入]").at(0));
    const auto& second = dynamic_cast<CZstUnit&>(*page.GetUnit(page.SecondSlot));
    const auto& areas = second.m_hotAreas.All();
    const auto mark = std::ranges::find_if(areas, [](const ZstHotArea& area) { return area.onMenu != nullptr; });
    ASSERT_NE(mark, areas.end());
    robot.Later([this] {
        for (const int key : { VK_DOWN, VK_DOWN, VK_RETURN })
            robot.Key(key);
    });
    robot.Click(page, mark->rect.CenterPoint() + second.Rect.TopLeft(), VK_RBUTTON);
    EXPECT_EQ(Marks("委托[买入]").size(), 1u);
    EXPECT_TRUE(std::ranges::none_of(areas, [](const ZstHotArea& area) { return area.onMenu != nullptr; }));
}

TEST_F(ChartTrading, OfTwoChartsTheMarkedOneGetsTheOrders)
{
    CComView& page = ShowPair();
    const auto isMarked = [&page](int slot) {
        CClientDC shown(&page);
        const CPoint title = page.UnitRects[static_cast<size_t>(slot)].TopLeft() + CPoint(Chart(slot).m_layout.m_axisLeft + 2, 2);
        return shown.GetPixel(title.x, title.y) == g_scheme[SchemeHighlight];
    };
    robot.Click(page, page.UnitRects[SecondChartSlot].CenterPoint());
    for (const auto& [clicked, marked, code] : { std::tuple(int { QuoteSlot }, int { MainSlot }, "600000"),
             std::tuple(int { SecondChartSlot }, int { SecondChartSlot }, "000001") }) {
        robot.Click(page, page.UnitRects[static_cast<size_t>(clicked)].CenterPoint());
        robot.Rest();
        for (const int slot : { MainSlot, SecondChartSlot })
            EXPECT_EQ(isMarked(slot), slot == marked) << clicked << ' ' << slot;
        const std::string order = "闪电下单 买 " + std::string(code) + " 10.01 ";
        EXPECT_EQ(FormOf([this] { frame->SendMessage(WM_COMMAND, CommandLightningBuyAtAsk); }), order);
        frame->SendMessage(WM_COMMAND, CommandFirstGridTrade);
        robot.Key(VK_DOWN);
        EXPECT_EQ(FormOf([this] { robot.Key(VK_RETURN); }), "格线下单(1单) 买 " + std::string(code) + " 9.99 ");
    }
    for (const int function : { FunctionKline, FunctionIntraday }) {
        page.SendMessage(WM_PAGE_FUNCTION, static_cast<WPARAM>(function));
        EXPECT_EQ(GetActiveViewCodeIndex(), page.SecondIndex) << "the choice holds on the other page";
    }
    robot.Rest();
    EXPECT_TRUE(isMarked(SecondChartSlot));
    page.SendMessage(WM_COMMAND, CommandSecondInstrument);
    robot.Rest();
    EXPECT_FALSE(isMarked(MainSlot)) << "alone it needs no mark";
}

TEST_F(ChartTrading, OfTwoChartsTheMarkedOneReplaysAndHasItsOwnTables)
{
    CComView& page = ShowPair();
    const auto codeOf = [&page](int slot) { return std::string(text::Field(page.GetUnit(slot)->Code->code)); };
    const auto isReplaying = [&page](int slot) { return page.GetUnit(slot)->ProcessMsg(WM_ZST_ISREPLAY, 0, 0) == 1; };
    for (const int slot : { MainSlot, SecondChartSlot })
        dynamic_cast<CZstUnit&>(*page.GetUnit(slot)).m_minutes.ShowMade(std::vector<ZstMinuteRecord>(240, { .price = 10 }), 10);
    for (const int marked : { SecondChartSlot, MainSlot }) {
        robot.Click(page, page.UnitRects[static_cast<size_t>(marked)].CenterPoint());
        const auto dialog = std::exchange(g_pageServices.runReplay, [&](CWnd*) {
            page.SendMessage(WM_ZST_REPLAYSTEP, ReplayForward);
            for (const int slot : { MainSlot, SecondChartSlot })
                EXPECT_EQ(isReplaying(slot), slot == marked) << slot;
            EXPECT_EQ(isReplaying(QuoteSlot), marked == MainSlot) << "it is for the upper one";
        });
        page.SendMessage(WM_COMMAND, CommandReplay);
        page.SendMessage(WM_COMMAND, CommandReplay); // ends it
        g_pageServices.runReplay = dialog;
        EXPECT_FALSE(isReplaying(marked));

        for (const int key : { VK_F1, VK_F2 }) {
            const std::string code = codeOf(marked);
            robot.Key(key);
            ASSERT_TRUE(IsFullPage(page.PageMode));
            EXPECT_EQ(codeOf(MainSlot), code);
            EXPECT_EQ(CodeInFront(), code);
            robot.Key(VK_ESCAPE);
            robot.Rest();
            ASSERT_TRUE(IsChartPage(page.PageMode));
            EXPECT_EQ(codeOf(MainSlot) + codeOf(SecondChartSlot), "600000000001");
            EXPECT_EQ(CodeInFront(), code);
        }
    }
    robot.Click(page, page.UnitRects[SecondChartSlot].CenterPoint());
    robot.Key(VK_F2);
    EXPECT_TRUE(page.OpenCode("600000", Shanghai));
    EXPECT_EQ(codeOf(MainSlot) + CodeInFront(), "600000600000");
}

TEST_F(ChartTrading, APresetOrderWaitsAtTheAxisUntilItIsSent)
{
    CWnd& page = *Chart().Host;
    ShowAssistTab(MineTab);
    Order([&] { robot.Click(page, Marks("设置预埋单").at(0)); }, "400", "9.75");
    const int shown = CAssistBar::Current()->GetSelectedPane();
    ShowAssistTab(TradeTab);
    EXPECT_EQ(CAssistBar::Current()->GetSelectedPane(), shown) << "the client's list came to the front";
    EXPECT_TRUE(g_paperClient.GetBook().GetOrders().empty());
    const auto presets = Marks("预埋单[买入]\r\n委托价格: 9.75\r\n买入数量: 400");
    ASSERT_EQ(presets.size(), 1u);
    Order([&] { robot.DoubleClick(page, presets[0]); }, "400");
    PaperTerms namesake = *g_paperClient.GetTerms("600000");
    namesake.stock.market = Shenzhen;
    ASSERT_EQ(g_paperClient.AddPreset(namesake, PaperBuy, 9.7, 300), "");
    robot.Rest();
    EXPECT_TRUE(Marks("预埋单").empty()) << "there is one with the same code at the other exchange";
    g_paperClient.RemovePreset(PaperPreset(g_paperClient.GetBook().GetPresets().at(0)));
    EXPECT_EQ(Marks("委托[买入]").size(), 1u);
    robot.Click(page, Marks("显示/隐藏").at(0));
    EXPECT_TRUE(Marks("委托[买入]").empty());

    // The trade window sends it as well, at its own price.
    constexpr int buyButton = 202, presetPage = 3;
    ASSERT_EQ(g_paperClient.AddPreset(*g_paperClient.GetTerms("600000"), PaperBuy, 9.7, 300), "");
    CWnd& list = OpenTradeList(presetPage);
    list.SetFocus();
    robot.Key(VK_HOME);
    const auto buy = [&] { robot.Click(*list.GetParent()->GetDlgItem(buyButton)); };
    EXPECT_EQ(FormOf(buy), "委托下单 买 600000 9.70 300");
    EXPECT_EQ(g_paperClient.GetBook().GetPresets().size(), 1u);
    Order(buy, "300");
    EXPECT_TRUE(g_paperClient.GetBook().GetPresets().empty());
}

TEST_F(ChartTrading, TheTradeWindowWithdrawsNothingUnseenAndShowsWhatIsOrderedNext)
{
    constexpr int withdrawButton = 204, orderPage = 1, presetPage = 3;
    const PaperTerms terms = *g_paperClient.GetTerms("600000");
    Wait("600000", 9.7);
    auto& list = dynamic_cast<CListCtrl&>(OpenTradeList(orderPage));
    const int room = list.GetCountPerPage();
    list.SetFocus();
    robot.Key(VK_HOME);
    for (int i = 0; i < room; ++i)
        Wait("600000", 9.8);
    const auto isOldestOpen = [] { return g_paperClient.GetBook().GetOrders()[0].Open() > 0; };
    CWnd& withdraw = *list.GetParent()->GetDlgItem(withdrawButton);
    robot.DoubleClick(withdraw, withdraw.GetClientRect().CenterPoint());
    EXPECT_TRUE(isOldestOpen());
    EXPECT_EQ(list.GetTopIndex(), 1);
    EXPECT_EQ(CWnd::GetFocus(), &list) << "the button would take the next Return";
    robot.Click(withdraw);
    EXPECT_FALSE(isOldestOpen());
    EXPECT_EQ(list.GetTopIndex(), 1) << "it shows as withdrawn";
    Wait("600000", 9.8);
    EXPECT_EQ(list.GetTopIndex(), 0);

    OpenTradeList(presetPage);
    for (int i = 0; i <= room; ++i)
        ASSERT_EQ(g_paperClient.AddPreset(terms, PaperBuy, 9.7, 100), "");
    EXPECT_EQ(list.GetTopIndex(), 1);
}

TEST_F(ChartTrading, ASpreadOfTheSetIsOrderedListedAndClosed)
{
    g_state.hasExtendedMarkets = true;
    LoadDsTables();
    const auto futures = g_stockTable->GetIndexFuturesCodes();
    const CodeRecord *near = RecordOf(futures.at(0)), *far = RecordOf(futures.at(1));
    const auto quote = [](const CodeRecord* code, float last) {
        QuoteRecord now { .prevClose = last, .last = last };
        g_stockTable->SetQuote(code->market, code->index, &now);
    };
    quote(near, 3520);
    quote(far, 3500);
    std::string message;
    EXPECT_EQ(PlaceArbitrageOrder(near, 3520, near, 3520, message), -1);
    EXPECT_EQ(PlaceArbitrageOrder(near, 3520, Bank(), 10, message), -1);
    EXPECT_NE(message.find("套利矩阵"), std::string::npos);

    g_settings.spread.unitsPerOrder = 2;
    robot.Later([this] { robot.Key(VK_RETURN); }); // the client asks
    const int batch = PlaceArbitrageOrder(near, 3520, far, 3500, message);
    ASSERT_GT(batch, 0);
    g_paperClient.TakeQuotes(GetTickCount()); // the host has told both prices
    quote(near, 3510);
    g_paperClient.TakeQuotes(GetTickCount());
    const double profit = QueryArbitrageBatches().at(0).profit;
    EXPECT_EQ(profit, 2 * 10 * int { near->contract.multiplier });
    EXPECT_FALSE(SendArbitrageBatchCommand(true, batch, message));

    // Whatever page shows, the client asks for both of its prices.
    static std::string asked;
    asked.clear();
    TC_RegisterCallBack(OnModuleDataRequest, [](char*, short, char* keys, long length, short command, short, unsigned long) -> long {
        constexpr short askQuotes = 40;
        if (command == askQuotes)
            asked.assign(keys, static_cast<size_t>(length));
        return 1;
    });
    EXPECT_TRUE(robot.WaitUntil([] { return !asked.empty(); }, 30000));
    for (const CodeRecord* leg : { near, far })
        EXPECT_NE(asked.find(static_cast<char>(leg->market) + std::string(text::Field(leg->code))), std::string::npos) << leg->code;

    // The button of the trade window asks before it closes. Where the prices have changed meanwhile, it tells the profit that was made.
    std::string told;
    constexpr int endButton = 204, batches = 4;
    CWnd& list = OpenTradeList(batches);
    for (const int key : { VK_ESCAPE, VK_RETURN }) {
        EXPECT_EQ(QueryArbitrageBatches().size(), 1u);
        g_paperClient.TakeQuotes(GetTickCount());
        list.SetFocus();
        robot.Key(VK_HOME);
        robot.Later([&, key] {
            if (key == VK_RETURN) {
                quote(near, 3505);
                g_paperClient.TakeQuotes(GetTickCount());
            }
            robot.Key(key);
        });
        robot.Click(*list.GetParent()->GetDlgItem(endButton));
        robot.Rest();
    }
    EXPECT_TRUE(QueryArbitrageBatches().empty());
    CRect whole;
    frame->GetWindowRect(&whole);
    const CWnd* notice = CWnd::WindowFromPoint(whole.CenterPoint())->GetTopLevelParent();
    for (const CWnd* child = notice->GetFirstChild(); child; child = child->GetNextSibling())
        told += child->GetWindowText();
    const double made = profit * 3 / 2;
    EXPECT_EQ(g_paperClient.GetWealth(), CPaperBook::StartMoney + made);
    EXPECT_NE(told.find(text::Format("盈亏%+.0f元", made)), std::string::npos) << told;

    // Once a contract is no longer listed, nobody quotes it.
    robot.Later([this] { robot.Key(VK_RETURN); });
    const int last = PlaceArbitrageOrder(near, 3505, far, 3500, message);
    g_paperClient.TakeQuotes(GetTickCount());
    text::SetField(RecordOf(futures.at(0))->code, "IF0001");
    EXPECT_TRUE(SendArbitrageBatchCommand(false, last, message)) << message;
    EXPECT_EQ(g_paperClient.GetBook().GetFreeMoney(), CPaperBook::StartMoney + made);

    // What the money doesn't reach for is refused without a question.
    g_settings.spread.unitsPerOrder = 100;
    message.clear();
    robot.Later([this] { robot.Key(VK_ESCAPE); });
    EXPECT_EQ(PlaceArbitrageOrder(far, 3510, RecordOf(futures.at(2)), 3500, message), -1);
    EXPECT_TRUE(message.starts_with("可用资金不足"));
}

} // namespace
