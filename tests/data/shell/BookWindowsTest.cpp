// The windows beside the pages that show order books and the seats of brokers.

#include "data/bridge/ModuleEntries.h"
#include "data/frame/ModelessDialogs.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/pages/PageServices.h"
#include "data/panels/BrokerSeatDlg.h"
#include "data/panels/SeatUnit.h"
#include "data/panels/warrants/KQS2Dlg.h"
#include "data/panels/warrants/KQSDlg.h"
#include "data/store/own/LocalCodeStore.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "tests/data/shell/Terminal.h"

namespace
{

// Starts every test with a live link to the test host. Message boxes are collected in messages,
// and the right to the warrant book is granted before any window opens.
class BookWindows : public Terminal
{
protected:
    void SetUp() override
    {
        // The port has to be in the settings before Start, or the program would look for its host
        // elsewhere.
        ini::SetInt(g_strHomePath + "Revazez.dll", "HQHOST", "Port01", TheHost().MainPort());
        Start({ "connect" });
        // A failed assertion in SetUp makes googletest skip the test body, so no test runs on
        // without a link.
        ASSERT_TRUE(robot.WaitUntil([] { return g_bHqConnected != 0; }, 20000));
        HearMessages();
        g_UserRights.warrantBook = 1;
    }
    // Sends the menu command and waits for it to return, then looks the window up by its type. The
    // result is dereferenced unchecked, so Window must be the type that the current settings open.
    template <typename Window>
    Window& Open(int command)
    {
        frame->SendMessage(WM_COMMAND, static_cast<WPARAM>(command));
        return *g_modelessDialogs.Find<Window>();
    }
    static CRect PlaceOf(const CWnd& window)
    {
        CRect place;
        window.GetWindowRect(&place);
        return place;
    }
    // Joins the first column from top to bottom with a space behind each cell, so one comparison
    // covers the rows, their order and their number. An empty list gives an empty string.
    static std::string Column(CWnd& dialog, int id)
    {
        const auto& list = static_cast<CListCtrl&>(*dialog.GetDlgItem(id));
        std::string cells;
        for (int row = 0; row < list.GetItemCount(); ++row)
            cells += list.GetItemText(row, 0) + " ";
        return cells;
    }
};

TEST_F(BookWindows, AClickOnAMarkOrdersAtItsPrice)
{
    auto& window = Open<CKQSDlg>(CommandOrderBookWindow);
    window.SendMessage(WM_COMMAND, CKQSDlg::CommandFirstWarrant);
    ASSERT_TRUE(robot.WaitUntil([&] { return window.GetMarks().size() == 20; }, 20000)); // though no page shows the warrant
    const CRect place = PlaceOf(window);
    QuoteRecord quote {};
    g_stockTable->GetQuoteByCode(&quote, "580001", Shanghai);

    // Static, because a lambda that becomes a plain function pointer can't capture a local.
    static std::string order;
    const auto client =
        std::exchange(TC_DoPellamJy, [](int kind, int, int, const char* code, const char*, const char* price, const char*, int) {
            order = text::Format("%d %s %s", kind, code, price);
            // Tries to close the window while its own order call is still running. The window must
            // refuse with a message and live on, since the click handler returns into it.
            g_modelessDialogs.Find<CKQSDlg>()->SendMessage(WM_COMMAND, IDCANCEL);
            return 1;
        });
    // Counted from zero, mark 13 belongs to the second bid, hence kind 1 and quote.bid[1] in the
    // order expected below.
    const CPoint sellAtBid2 = window.GetMarks()[13].rect.CenterPoint();
    robot.Click(window, sellAtBid2);
    EXPECT_EQ(order, "") << "nobody is logged in";
    g_shell.isTradeLoggedIn = [] { return true; };
    robot.Click(window, sellAtBid2);
    TC_DoPellamJy = client;
    EXPECT_EQ(order, text::Format("1 580001 %.3f", quote.bid[1]));
    EXPECT_EQ(messages.back(), "请先关闭闪电下单对话框");

    // The same command that was refused during the order closes the window now.
    window.SendMessage(WM_COMMAND, IDCANCEL);
    EXPECT_TRUE(robot.WaitUntil([] { return !g_modelessDialogs.Find<CKQSDlg>(); }));
    EXPECT_FALSE(FClient_Start);
    EXPECT_EQ(PlaceOf(Open<CKQSDlg>(CommandOrderBookWindow)), place) << "it opens where it was";
}

TEST_F(BookWindows, AWarrantsBookStaysOpenWithNewTables)
{
    auto& window = Open<CKQSDlg>(CommandOrderBookWindow);
    window.SendMessage(WM_COMMAND, CKQSDlg::CommandFirstWarrant);
    ASSERT_TRUE(robot.WaitUntil([&] { return !window.GetMarks().empty(); }, 20000));
    g_pageServices.renumberInstruments([] { // one of the user's own lies in front of all of Shanghai
        ExternCodeRecord own {};
        text::SetField(own.code, "397001");
        g_localCodes->AddExtern(own);
        g_stockTable->AppendLocalCodes(Shenzhen, true);
    });
    // The address must be unchanged: the window keeps its warrant through the renumbering and
    // isn't closed and opened again.
    ASSERT_EQ(g_modelessDialogs.Find<CKQSDlg>(), &window);
    CClientDC dc(&window);
    CTextSheet sheet(&dc);
    window.FillSheet(sheet);
    const auto isOfWarrant = [](const auto& item) { return item.text.starts_with("580001"); };
    EXPECT_TRUE(std::ranges::any_of(sheet.Texts(), isOfWarrant));
}

TEST_F(BookWindows, TenLevelsFollowThePageAndKeepTheLastTrades)
{
    // Set before the command, because this setting decides that CKQS2Dlg opens and not CKQSDlg.
    g_settings.tenLevels = true;
    auto& window = Open<CKQS2Dlg>(CommandOrderBookWindow);
    frame->SetActiveWindow();
    Find("600000");
    ASSERT_TRUE(robot.WaitUntil(
        [&] {
            return !window.GetMarks().empty() && CodeInFront() == "600000"
                && window.GetWindowText().ends_with(g_stockTable->FindCodeRecord("600000", Shanghai)->name);
        },
        20000));

    const CodeRecord* code = g_stockTable->FindCodeRecord("600000", Shanghai);
    QuoteRecord quote {};
    g_stockTable->GetQuote(code, &quote);
    // Each pass raises the total volume by one lot more than the last, so the trades shown are 1,
    // 2, up to 7 lots and can be told apart.
    for (int lots = 1; lots <= 7; ++lots) {
        quote.volume += lots;
        g_stockTable->SetQuote(Shanghai, code->index, &quote);
        window.SendMessage(WM_FEED_DATA);
    }
    CClientDC dc(&window);
    CTextSheet sheet(&dc);
    window.FillSheet(sheet);
    // Each trade takes three texts with its lots last. The newest, 7, is the final text, and 3
    // stands four trades or twelve texts before it, so five trades are kept.
    EXPECT_EQ(sheet.Texts().end()[-13].text + sheet.Texts().back().text, "37");

    // Lists bring the first five levels alone.
    ASSERT_EQ(window.GetMarks().size(), 40);
    // One cent up, the fifth ask can reach the price of the old sixth. Levels six to ten are then
    // out of date, and half of the 40 marks must go.
    for (int level = 0; level < 5; ++level) {
        quote.bid[level] += 0.01f;
        quote.ask[level] += 0.01f;
    }
    g_stockTable->SetQuote(Shanghai, code->index, &quote);
    window.SendMessage(WM_FEED_DATA);
    window.FillSheet(sheet);
    EXPECT_EQ(window.GetMarks().size(), 20) << "older levels hold prices that the first five have reached";
}

TEST_F(BookWindows, SeatsAreFoundByNumberOrNameAndListedByStep)
{
    g_UserRights.hongKong = 0;
    // With the link reported as up, only the missing right to Hong Kong can be the reason for the
    // refusal. The old value goes back straight after the command.
    const int wasConnected = g_bDsConnected.exchange(1);
    frame->SendMessage(WM_COMMAND, CommandBrokerQueue);
    g_bDsConnected = wasConnected;
    EXPECT_EQ(messages, std::vector<std::string> { "实时港股才有经纪席位追踪功能!" });

    // Good lines use commas or bars. The others, with stray bytes, a negative seat or too few
    // fields, must neither stop the reading nor show up in a list.
    files::Replace(g_strUserPath + "hq_cache\\brkseat.dat", "7,0,12\r\n8|0|3120\r\n\xFF\xFE,\r\n7,0,-12\r\n7,0,45\r\n7\r\n");
    files::Replace(g_strUserPath + "hq_cache\\brkcomp.dat", "7,东方,东方证券\r\n,,\r\n8,西岭,西岭证券\r\n");
    auto& dialog = *g_modelessDialogs.Show<CBrokerSeatDlg>(frame);
    robot.Type("12\n");
    EXPECT_EQ(Column(dialog, CBrokerSeatDlg::SeatList), "0012 3120 ");
    robot.Click(*dialog.GetDlgItem(CBrokerSeatDlg::ByNameRadio));
    // These two characters occur only inside the longer name of broker 7, so a match in the middle
    // of a name counts. Both of its seats, 12 and 45, are listed.
    dialog.SetDlgItemText(CBrokerSeatDlg::NameCombo, "方证");
    robot.Click(*dialog.GetDlgItem(CBrokerSeatDlg::SearchButton));
    EXPECT_EQ(Column(dialog, CBrokerSeatDlg::SeatList), "0012 0045 ");
    dialog.ShowSeat(12);
    EXPECT_EQ(g_trackedSeat, 12) << "the seats beside the chart highlight it";
    // No name contains 45, so the hit shows that the dialog searches by number again after
    // ShowSeat, and that the old 12 isn't left in front.
    robot.Type("45\n");
    EXPECT_EQ(Column(dialog, CBrokerSeatDlg::SeatList), "0045 ");

    // Builds a raw record: the market 31 in byte 0, the code from byte 1 and the step as two bytes
    // from byte 12. The rest stays zero, which ends the code.
    const auto place = [](std::string_view code, std::int16_t step) {
        BrokerQueueRecord record { { 31 } };
        code.copy(record.bytes + 1, code.size());
        std::memcpy(record.bytes + 12, &step, sizeof step);
        return record;
    };
    // The neighbour of 00001 in the table, so its code is certain to be known there.
    const std::string other = g_stockTable->GetCodeRecord(g_stockTable->GetCodeIndex("00001", 31) + 1)->code;
    const BrokerQueueRecord places[] = { place("00001", 3), place(other, 1), place("77777", 1), place("00001", 0), place("00001", -1),
        place(other, -2) };
    dialog.ShowQueues(places);
    // Positive steps go to the sell list and negative ones to the buy list, nearest first. A row
    // 2S stands ahead of step 3, and -1S ahead of step -2. The code 77777 appears in neither.
    EXPECT_EQ(Column(dialog, CBrokerSeatDlg::SellList), other + " 2S 00001 ");
    EXPECT_EQ(Column(dialog, CBrokerSeatDlg::BuyList), "00001 -1S " + other + " ");
}

} // namespace
