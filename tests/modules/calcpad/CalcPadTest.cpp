/*
 * Checks the arithmetic of a trade first by itself, then through the window of CalcPad.dll. The
 * second test hands the library a price callback of its own, opens the window and drives it with
 * typed keys and texts set in its fields. Callback and test share one global price, so a changed
 * market shows in the window with nobody typing. The steps build on each other: quantity and
 * prices entered early are still used by later expectations.
 */
#include "modules/api/ModuleCallbacks.h"
#include "modules/calcpad/TradeCosts.h"
#include "platform/base/Modules.h"
#include "platform/ui/Robot.h"

#include <gtest/gtest.h>

#include <bit>
#include <cstring>

namespace
{

TEST(TradeCosts, CountBothFeesAndTheTax)
{
    const TradeRates rates { 0.25, 5, 0.5 };
    const TradeOutcome large = CalcTrade(10, 11, 10000, rates); // 25 to buy, 27.5 and 55 to sell
    EXPECT_NEAR(large.buyFee, 25, 1e-9);
    EXPECT_NEAR(large.sellFee, 82.5, 1e-9);
    EXPECT_NEAR(large.profit, 9892.5, 1e-9);
    // The percentage is of all that was paid, the fee of the purchase included: 100000 + 25.
    EXPECT_NEAR(large.percent, 9892.5 / 100025 * 100, 1e-9);

    // At the price that breaks even nothing is lost, a cent below it something is; also with the least commission.
    for (const double quantity : { 100.0, 10000.0 }) {
        // The selling price may be 0 here, as the break-even price follows from the purchase
        // alone. 100 shares cost 1000, whose 0.25 of commission is raised to the least one of 5;
        // 10000 shares pay the reckoned 25.
        const double price = CalcTrade(10, 0, quantity, rates).breakEven;
        EXPECT_GE(CalcTrade(10, price, quantity, rates).profit, 0) << quantity;
        EXPECT_LT(CalcTrade(10, price - 0.01, quantity, rates).profit, 0) << quantity;
    }
    // Fees of 10.175, 11.25 and 22.50: what is shown adds up to the cent.
    const TradeOutcome odd = CalcTrade(4.07, 4.5, 10000, rates);
    // Each fee is rounded before the sum: 10.18 + 11.25 + 22.50 = 43.93, and 45000 - 40700 - 43.93
    // = 4256.07.
    EXPECT_NEAR(odd.buyFee + odd.sellFee, 43.93, 1e-9);
    EXPECT_NEAR(odd.profit, 4256.07, 1e-9);
    // With steps of 0.001 the exact 3.46246 goes up to 3.463; rounded down it would leave a loss.
    EXPECT_NEAR(CalcTrade(3.459, 0, 10000, rates, 0.001).breakEven, 3.463, 1e-9);
    EXPECT_EQ(CalcTrade(0, 11, 100, rates).profit, 0);
    EXPECT_EQ(CalcTrade(10, 11, 0, rates).breakEven, 0);
    // (10 * 100 + 8 * 300) / 400 = 8.5. With no shares at all the result is 0 instead of a
    // division by zero.
    EXPECT_NEAR(CalcAverageCost(10, 100, 8, 300), 8.5, 1e-9);
    EXPECT_EQ(CalcAverageCost(10, 0, 8, 0), 0);
}

float g_fundPrice = 3.459f;

// Both prices go out as the bits of a float in an int. The warrant gets its name only outside
// market 1, so seeing that name proves which market the window asked for.
int Price(char* code, short market, char* name, int* last, int* before)
{
    const bool isFund = !std::strcmp(code, "510050"), isWarrant = !std::strcmp(code, "031005");
    std::strcpy(name,
        market != 1                        ? (isWarrant ? "国安权证" : code)
            : isFund                       ? "虹塘ETF"
            : !std::strcmp(code, "600000") ? "浦江银行"
                                           : code);
    *last = std::bit_cast<int>(isFund ? g_fundPrice : isWarrant ? 1.234f : 11.0f);
    *before = std::bit_cast<int>(10.0f);
    return 1;
}

TEST(Calculator, WorksWhileTyping)
{
    const HMODULE module = LoadLibrary("CalcPad.dll");
    GetProcAddressAs<int (*)(InstrumentPriceCallback)>(module, "CALCTOOL_RegisterCallBack")(Price);
    const auto show = GetProcAddressAs<int (*)(HWND)>(module, "CALCTOOL_ShowFunc");
    CWnd frame;
    frame.Create("Frame", "", WS_OVERLAPPED | WS_VISIBLE, CRect(0, 0, 600, 400), nullptr, 0);
    ASSERT_TRUE(show(frame.m_hWnd));
    CRobot robot;
    robot.Rest();
    // The library returns no window, so the test takes the one that has become active.
    CWnd* dialog = CWnd::GetActiveWindow();
    ASSERT_TRUE(dialog && dialog != &frame);
    const auto type = [&](int control, const char* text) {
        dialog->GetDlgItem(control)->SetFocus();
        robot.Type(text);
        robot.Rest();
    };
    type(101, "600000");
    EXPECT_EQ(dialog->GetDlgItemText(102), "浦江银行  11.00");
    type(103, "10");
    type(105, "10000");
    // Nobody has typed a selling price: the 11.00 of the market has filled that field.
    EXPECT_EQ(dialog->GetDlgItemText(113), "9892.50");
    dialog->SetDlgItemText(101, "");
    type(101, "510050");
    EXPECT_EQ(dialog->GetDlgItemText(102), "虹塘ETF  3.459");
    EXPECT_EQ(dialog->GetDlgItemText(104), "3.459");
    g_fundPrice = 3.5f;
    EXPECT_TRUE(robot.WaitUntil([&] { return dialog->GetDlgItemText(104) == "3.500"; })) << "nobody has typed another price";
    // From here on the price counts as typed, though it equals the market's.
    dialog->SetDlgItemText(104, "");
    type(104, "3.500");
    dialog->GetDlgItem(103)->SetFocus();
    g_fundPrice = 3.55f;
    EXPECT_TRUE(robot.WaitUntil([&] { return dialog->GetDlgItemText(102) == "虹塘ETF  3.550"; }));
    EXPECT_EQ(dialog->GetDlgItemText(104), "3.500") << "a typed price stays, also where it is that of the market";
    dialog->SetDlgItemText(103, "2.5");
    dialog->SetDlgItemText(104, "2.6");
    g_fundPrice = 3.6f;
    EXPECT_TRUE(robot.WaitUntil([&] { return dialog->GetDlgItemText(102) == "虹塘ETF  3.600"; }));
    EXPECT_EQ(dialog->GetDlgItemText(113), "987.25") << "6.25 and 6.50 of commission, no tax";
    // 25006.25 / (10000 * 0.99975) = 2.50125, rounded up to the fund's step of 0.001.
    EXPECT_EQ(dialog->GetDlgItemText(112), "2.502");
    dialog->SetDlgItemText(101, "");
    // Without a code the tax of shares applies: 26000 * 0.5 / 1000 = 13, and 987.25 - 13 = 974.25.
    EXPECT_EQ(dialog->GetDlgItemText(113), "974.25") << "a share's tax is 13";
    dialog->SetDlgItemText(101, "031005");
    EXPECT_EQ(dialog->GetDlgItemText(102), "国安权证  1.234");
    EXPECT_FALSE(dialog->GetDlgItem(108)->IsWindowEnabled()) << "a warrant has no tax, either";
    dialog->SetDlgItemText(101, "510050");
    dialog->SetDlgItemText(103, "10");
    type(109, "8");
    type(110, "10000");
    // 10000 at 10 and 10000 at 8 average 9, with the three decimals of a fund.
    EXPECT_EQ(dialog->GetDlgItemText(115), "9.000");

    ASSERT_TRUE(show(frame.m_hWnd)); // the same one
    EXPECT_EQ(CWnd::GetActiveWindow(), dialog);
    // Kept as a plain handle, because the object behind the pointer may be gone once Escape has
    // closed the window.
    const HWND window = dialog->m_hWnd;
    robot.Key(VK_ESCAPE);
    robot.Rest();
    EXPECT_FALSE(CWnd::FromHandle(window));
}

} // namespace
