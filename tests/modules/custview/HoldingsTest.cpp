#include "modules/api/ModuleCallbacks.h"
#include "modules/api/OutsideWindows.h"
#include "modules/api/TradeRecords.h"
#include "platform/base/Modules.h"
#include "platform/base/Text.h"

#include <gtest/gtest.h>

namespace
{

// Read by GetStatus at each call, so the test can sign in while the window is open.
bool g_isSignedIn = false;
int GetStatus(char*, int*, int) { return g_isSignedIn; }

// 200 of one share, 100 of the other.
int Ask(int request, const void*, int, void* answer, int* length, int)
{
    TradePositionRecord holdings[2] {};
    // The caller's length is the room it offers; with too little, nothing is written.
    if (request != TradePositions || *length < static_cast<int>(sizeof holdings))
        return 0;
    int which = 0;
    // Given with the smaller holding first, so that the order in the list shows that the window
    // sorts.
    for (const char* code : { "600001", "600000" }) {
        TradePositionRecord& holding = holdings[which++];
        holding.market = 1;
        text::SetField(holding.code, code);
        holding.quantity = code[5] == '1' ? 100 : 200;
        holding.cost = code[5] == '1' ? 0.0f : 10.5f;
    }
    *length = sizeof holdings;
    std::memcpy(answer, holdings, sizeof holdings);
    return 1;
}
// Lives as long as the program, so the functions are there before any test loads the library.
const modules::CRegistration client(
    "TradeCore.dll", { modules::Export("TC_GetJyStatus", GetStatus), modules::Export("TC_DoPellamGN", Ask) });

// Answers only requests of type 102, with a last price of 10 at byte 20 of the buffer.
long Answer(char*, short, short type, void* buffer, short, tag_NTime, tag_NTime, unsigned char, unsigned long)
{
    const float last = 10;
    if (type == 102)
        std::memcpy(static_cast<char*>(buffer) + 20, &last, sizeof last);
    return type == 102;
}

TEST(CustomerWindows, ShowTheHoldingsOfTheTradeClient)
{
    const HMODULE module = LoadLibrary("CustView.dll");
    GetProcAddressAs<int (*)(ModuleDataCallback, ModuleCommandCallback)>(module, "RegisterCallBackFunc")(Answer, nullptr);
    CWnd page;
    page.Create("Page", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 460, 200), nullptr, 0);
    const auto texts = [&page](int column) {
        auto* list = static_cast<CListCtrl*>(page.GetFirstChild()->GetDlgItem(1));
        std::string all;
        for (int row = 0; row < list->GetItemCount(); ++row)
            all += list->GetItemText(row, column) + " ";
        return all;
    };
    const auto create = GetProcAddressAs<ICustomerWnd* (*)(HWND, int, int)>(module, "CreateKHFXWnd");
    const auto remove = GetProcAddressAs<void (*)(ICustomerWnd*)>(module, "DeleteKHFXWnd");
    EXPECT_FALSE(create(0, 0, 0));

    g_isSignedIn = false;
    ICustomerWnd* window = create(page.m_hWnd, 0, 0);
    ASSERT_TRUE(window);
    EXPECT_EQ(page.GetFirstChild()->GetDlgItem(2)->GetWindowText(), "交易未登录,无持股信息");
    g_isSignedIn = true;
    page.GetFirstChild()->SendMessage(WM_TIMER, 1);
    EXPECT_EQ(texts(0), "600000 600001 "); // the larger one first
    // A cost of 0 counts as unknown and shows as dashes; its profit below is then 0.
    EXPECT_EQ(texts(3), "10.50 -- ");
    EXPECT_EQ(texts(5), "2000.00 1000.00 ");
    // (10 - 10.5) * 200 = -100.
    EXPECT_EQ(texts(6), "-100.00 +0.00 ");
    // Shares of the whole value: 2000 and 1000 of 3000.
    EXPECT_EQ(texts(7), "66.7 33.3 ");
    // Sends the timer message first, as the selection is to be checked after a refresh.
    const auto litRow = [&page] {
        page.GetFirstChild()->SendMessage(WM_TIMER, 1);
        return static_cast<CListCtrl*>(page.GetFirstChild()->GetDlgItem(1))->GetNextItem(-1, LVNI_SELECTED);
    };
    EXPECT_EQ(litRow(), -1);
    EXPECT_TRUE(window->SetStock(1, "600001"));
    EXPECT_EQ(litRow(), 1);
    // A share that isn't held is refused, and the row lit before goes dark.
    EXPECT_FALSE(window->SetStock(1, "600002"));
    EXPECT_EQ(litRow(), -1) << "an order isn't for it";
    remove(window);
    EXPECT_FALSE(page.GetFirstChild());
}

} // namespace
