/*
 * Puts the questions of outside modules to the terminal through OnModuleQuery and
 * g_moduleServices, and listens with a window of its own to what the frame announces. Wizard
 * questions pass through Ask, which supplies the answer's memory and checks its edges; an index
 * from the first kind of question can be handed to the second to get its texts.
 */
#include "data/bridge/ModuleCallbacks.h"
#include "data/bridge/ModuleServices.h"
#include "data/bridge/OutsideModules.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Functions.h"
#include "data/pages/PageServices.h"
#include "data/quote/AccountCaches.h"
#include "data/shell/KeyWizard.h"
#include "data/shell/MainMenu.h"
#include "data/store/blocks/BlockCategories.h"
#include "platform/base/Text.h"
#include "tests/data/shell/Terminal.h"

#include <cstring>

namespace
{

// Packed, the fields take 21 + 1 + 1 + 4 = 27 bytes. Otherwise wanted would move from offset 23 to
// 24 and the receiver would read the wrong bytes.
struct [[gnu::packed]] MatchQuestion
{
    char typed[21];
    std::int8_t market;
    char mode;
    std::int32_t wanted;
};
// 4 + 137 * 2 = 278 bytes; without packing the size would be rounded up to 280.
struct [[gnu::packed]] Matches
{
    std::int32_t count;
    std::int16_t indexes[137];
};
struct ItemTexts
{
    char text[255];
    char key[23];
};

// Guard bytes lie on both sides of the answer.
template <typename Answer, typename Question>
Answer Ask(int kind, Question& question)
{
    // Both answer types have this size: 4 + 274 and 255 + 23.
    static_assert(sizeof(Answer) == 278);
    // A guard is longer than 8000 indexes of two bytes, so even an answer of that many would end
    // inside it and be noticed. The room between is filled as well, so bytes left unwritten do not
    // pass for zeros.
    const std::string guard(20000, '#');
    std::string room = guard + std::string(sizeof(Answer), '#') + guard;
    int length = sizeof(Answer);
    EXPECT_EQ(OnModuleQuery(kind, &question, sizeof question, room.data() + guard.size(), length, 0), 1);
    EXPECT_TRUE(room.starts_with(guard) && room.ends_with(guard));
    Answer answer;
    // Copied out because the place within the string need not be aligned for the answer type.
    std::memcpy(&answer, room.data() + guard.size(), sizeof answer);
    return answer;
}

TEST_F(Terminal, ModulesGetNoMoreMatchesThanTheirAnswerHolds)
{
    Start({ "offline" });
    const int all = g_stockTable->GetCount(MainCount); // Shenzhen and Shanghai
    // One shared pinyin makes the whole table match, which gives more hits than an answer can
    // hold.
    for (int index = 0; index < all; ++index)
        text::SetField(g_stockTable->GetCodeRecord(index)->pinyin, "QQQ");
    ASSERT_GT(all, 137);

    for (const auto& [wanted, given] : { std::pair(20000, 137), { 138, 137 }, { 3, 3 }, { 0, 0 }, { -5, 0 } }) {
        MatchQuestion question { "qqq", -1, 0, wanted };
        const auto matches = Ask<Matches>(20, question);
        // The query writes its limit back into the question: 20000 becomes 8000, while 138 and -5
        // stay. The plus makes a copy, as a packed field cannot be bound to a reference.
        EXPECT_EQ(+question.wanted, std::min(wanted, 8000));
        ASSERT_EQ(+matches.count, given);
        // Matches come in table order from 0, and the places after the last one are cleared.
        for (int i = 0; i < 137; ++i)
            EXPECT_EQ(+matches.indexes[i], i < given ? i : 0);
    }

    MatchQuestion question { "000001", Shenzhen, 0, 10 };
    const auto matches = Ask<Matches>(20, question);
    ASSERT_EQ(+matches.count, 1);
    const struct
    {
        std::int32_t item[2];
        std::string text, key;
    } cases[] = {
        { { InstrumentWizardItem, matches.indexes[0] }, g_stockTable->FindCodeRecord("000001", Shenzhen)->name, "000001" },
        { { GridFunction, FunctionFirstCategory + CategoryGrowthBoard }, "创业板", "15" }, { { InstrumentWizardItem, 1 << 20 }, "", "" }, { { 99, 1 }, "", "" },
    };
    // An index of 1 << 20 and the unknown kind 99 still count as answered, with both texts empty.
    for (const auto& one : cases) {
        std::int32_t item[] = { one.item[0], one.item[1] };
        const auto texts = Ask<ItemTexts>(21, item);
        EXPECT_EQ(texts.text, one.text);
        EXPECT_EQ(texts.key, one.key);
    }
}

TEST_F(Terminal, TheWizardOfAModuleOpensWhereItIsWanted)
{
    Start({ "offline" });
    // A place in the first pair of numbers wins over the second pair; with 0, 0 there, the second
    // pair decides. The '6' is the key already pressed, so the five zeros typed below complete
    // 600000.
    for (KeyWizardCall call : { KeyWizardCall { 120, 90, 5, 5, 0, 1, '6' }, KeyWizardCall { 0, 0, 120, 90, 0, 1, '6' } }) {
        CRect place;
        // Prepared before the query, which does not return until the wizard has closed.
        InDialog<CKeyWizardDlg>([&](CKeyWizardDlg& wizard) {
            wizard.GetWindowRect(&place);
            robot.Type("00000");
            robot.Key(VK_RETURN);
        });
        char chosen[64];
        int length = 0;
        EXPECT_EQ(OnModuleQuery(11, &call, sizeof call, chosen, length, 0), 1);
        EXPECT_STREQ(chosen, "600000");
        constexpr int border = 4; // which the desktop adds
        EXPECT_NEAR(place.left, 120, border);
        EXPECT_NEAR(place.top, 90, border);
    }
}

TEST_F(Terminal, ModulesLearnTheRightsOfTheUsersLevelInSilence)
{
    ini::SetText(g_strUserPath + g_state.infoIniName, "right", "func_right1", "973|1,13");
    Start({ "offline" });
    HearMessages();
    // The list holds 1 and 13, so level 13 may run function 973. Level 3 may not, although its
    // digit occurs in 13. Function 974 has no entry and stays open to all three.
    for (const auto& [level, isAllowed] : { std::pair("88-13", true), { "88-3", false }, { "", false } }) {
        OtCacheRecord cached {};
        text::SetField(cached.text, level);
        SaveOtCacheRecord(cached);
        EXPECT_EQ(g_moduleServices.mayRunFunction("973"), isAllowed) << level;
        EXPECT_TRUE(g_moduleServices.mayRunFunction("974"));
    }
    EXPECT_TRUE(messages.empty());
}

TEST_F(Terminal, OneEditionsClientHearsThatTheFrameHidesAndComesBack)
{
    struct CListener : CWnd
    {
        LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
        {
            // Resizing and moving are left out, so that heard holds just the states the frame
            // passes through.
            if (message == RegisterWindowMessage("ZMRBCLIENT") && wParam != FrameResized && wParam != FrameMoved)
                heard.push_back(wParam);
            return CWnd::WindowProc(message, wParam, lParam);
        }
        std::vector<WPARAM> heard;
    } client;
    Start({ "offline" });
    client.Create("", "", WS_POPUP, {}, nullptr, 0);
    g_editionCode = 2;
    frame->SendMessage(WM_COMMAND, CommandHide);
    EXPECT_TRUE(frame->IsIconic());
    frame->SendMessage(WM_SYSCOMMAND, SC_RESTORE);
    frame->SendMessage(WM_SYSCOMMAND, SC_MAXIMIZE);
    robot.Rest();
    // Put back before the comparison, as the edition is shared by the whole process.
    g_editionCode = 0;
    EXPECT_EQ(client.heard, (std::vector<WPARAM> { FrameMinimized, FrameRestored, FrameZoomed }));
}

} // namespace
