/*
 * Runs the news functions against text files in a temporary folder. The fixture writes one file of
 * news and one of notes and calls INFO_Init; the tests add files of their own. Some ask for titles
 * and read the answer back, others show a pane in a page window and look into its children, where
 * item 1 is the list of titles and item 2 the text. New files are noticed at the next question or
 * when the pane gets a WM_TIMER message. A pane shown in a page is ended through INFO_ProcessMsg
 * with WM_DESTROY.
 */
#include "modules/api/ModuleRequests.h"
#include "modules/api/NewsClient.h"
#include "modules/newsclient/NewsStore.h"
#include "platform/base/Text.h"
#include "platform/ui/Dib.h"
#include "platform/ui/Robot.h"
#include "platform/ui/Lists.h"
#include "platform/ui/ReadingLook.h"
#include "platform/ui/RichEdit.h"
#include "platform/ui/Theme.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace
{

class News : public testing::Test
{
protected:
    News()
    {
        files::CreateFolder(folder / "news");
        files::CreateFolder(folder / "notes");
        // Three entries count here, two of them for 600000 and one without a code. The line before
        // the first entry belongs to none, the bracket in front of 第一行 stays part of the text, and
        // the last line has no proper date. The tests rely on these counts and on the texts.
        files::Replace(folder / "news\\a.txt",
            "no entry yet\r\n[20261224 093100 600000] 旧闻\r\n[正文] 第一行\r\n第二行\r\n[20261225 100000 600000] 新闻|运\r\n全文\r\n[20261225 110000 ] 大盘\r\n[1 2 3] no date\r\n");
        // This file begins with the UTF-8 mark, while the one above is written in the encoding of
        // the literals. Both must be readable.
        files::Replace(folder / "notes\\n.txt", "\xEF\xBB\xBF[20261220 080000 600000] " + text::ToUtf8("买入理由") + "\n");
        INFO_Init(folder.Path().c_str(), folder.Path().c_str());
    }
    CTemporaryFolder folder;
};

TEST(NewsStore, TakesNoTextOfTheCurrentFolderForNews)
{
    const CTemporaryFolder folder;
    files::Replace(folder / "letter.txt", "[20261225 100000 600000] 不是新闻\r\n");
    const std::filesystem::path before = std::filesystem::current_path();
    std::filesystem::current_path(folder.Native());
    const bool isEmpty = CNewsStore().Newest(1).empty(); // nobody has opened it yet
    // The current folder belongs to the whole process, so it is put back before the check.
    std::filesystem::current_path(before);
    EXPECT_TRUE(isEmpty);
}

TEST_F(News, GivesTheTitlesOfAnInstrumentAndItsDays)
{
    // The question fixes the answer; the number and the titles are then read from it until the
    // next question.
    EXPECT_TRUE(INFO_AskMineTitle(1, "600000", 1, 0, 0));
    ASSERT_EQ(INFO_GetMineNum(), 2);
    ext_info_title titles[3] {};
    // There is room for one title only, and the newest comes first.
    EXPECT_EQ(INFO_GetMineTitle(1, titles), 1);
    EXPECT_EQ(text::Field(titles[0].text), "新闻|运");
    // Checks two fields in one number: the day 20261225 and the kind 2.
    EXPECT_EQ(titles[0].date * 10LL + titles[0].listKind, 202612252);
    // Both days belong to the span, so the same day twice asks for just that day.
    INFO_AskMineTitle(1, "600000", 0, 20261224, 20261224);
    ASSERT_EQ(INFO_GetMineTitle(3, titles), 1);
    EXPECT_EQ(text::Field(titles[0].text), "旧闻");
    EXPECT_EQ(titles[0].listKind, DayTitles);
    INFO_AskMineTitle(1, "600001", 0, 0, 0);
    EXPECT_EQ(INFO_GetMineNum(), 0);
    ext_ggbw_title notes[3];
    EXPECT_EQ(INFO_GetGGBWTitle(1, "600000", notes, 3), 1);
    EXPECT_EQ(text::Field(notes[0].text), "买入理由");
    EXPECT_EQ(INFO_GetRollTitle(0, 3, titles), 3);

    // New files count at once.
    files::Replace(folder / "news\\b.txt", "[20261226 090000 600001] 又一条\r\n");
    INFO_AskMineTitle(1, "600001", 0, 0, 0);
    EXPECT_EQ(INFO_GetMineNum(), 1);
}

TEST_F(News, OfAShareAreNotThoseOfAnIndexWithItsCode)
{
    // The code 000009 can mean a share in one market and an index in another, while the entry
    // itself names no market.
    files::Replace(folder / "news\\b.txt", "[20261225 090000 000009] 公告\r\n[20261225 090000 999999] 指数\r\n");
    // Plays the host, which knows a profile only for 000009 in market 0. It captures nothing, so
    // it can be passed as a plain function pointer.
    const auto knowsShare = [](char* code, short market, short type, void*, short, tag_NTime, tag_NTime, unsigned char, unsigned long) {
        return type == ModuleProfile && market == 0 && code == std::string_view("000009") ? 1L : -1L;
    };
    INFO_RegisterCallBack(knowsShare, nullptr, nullptr);
    CWnd page;
    page.Create("Page", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 400, 300), nullptr, 0);
    const struct
    {
        int market;
        const char* code;
        int count;
    } cases[] = { { 0, "000009", 1 }, { 1, "000009", 0 }, { 33, "000009", 0 }, { 1, "999999", 1 } };
    // The entry for 000009 counts in market 0 alone. 999999 keeps its news although the host knows
    // no profile for it. The question and the list in the pane must agree.
    for (const auto& [market, code, count] : cases) {
        INFO_AskMineTitle(market, code, 1, 0, 0);
        EXPECT_EQ(INFO_GetMineNum(), count) << market << code;
        INFO_ShowFunc(page.m_hWnd, MinePane, 0, 0, market, code, 0, nullptr, nullptr, -1, 0);
        EXPECT_EQ(static_cast<CListCtrl*>(page.GetFirstChild()->GetDlgItem(1))->GetItemCount(), count) << market << code;
    }
    INFO_ProcessMsg(MinePane, page.m_hWnd, WM_DESTROY, 0, 0);
    // The callback is registered for the whole module and would otherwise stay for the tests that
    // follow.
    INFO_RegisterCallBack(nullptr, nullptr, nullptr);
}

TEST_F(News, TakesInWhatTheQuoteHostSentForAColumn)
{
    files::CreateFolder(folder / "hq_cache");
    // The folder of the column begins with the number that is in the name of the cached file.
    files::CreateFolder(folder / "news\\201 公司新闻");
    const auto unpackedAt = std::filesystem::file_time_type::clock::now();
    for (const char* code : { "600001", "600002" }) { // the host's archive gives all its files the same date
        const std::string file = folder / "hq_cache\\news201.txt";
        files::Replace(file, text::Format("[20261226 090000 %s] 今日新闻\r\n", code));
        // Both rounds write a file of equal length and give it the same time, so neither tells
        // that the content is new.
        std::filesystem::last_write_time(files::NativePath(file), unpackedAt);
        files::Replace(folder / "hq_cache\\zhb.zip", code);
        // The archive's time is the only one that differs: the code is used as a number of hours,
        // which puts the second round one hour after the first.
        std::filesystem::last_write_time(
            files::NativePath(folder / "hq_cache\\zhb.zip"), unpackedAt + std::chrono::hours(text::ToInt(code)));
        INFO_AskMineTitle(1, code, 0, 0, 0);
        EXPECT_EQ(INFO_GetMineNum(), 1) << code;
    }
}

TEST_F(News, ATitleFindsItsTextAgainOnceAnotherFileHasCome)
{
    INFO_AskMineTitle(1, "600000", 1, 0, 0);
    ext_info_title titles[2] {};
    ASSERT_EQ(INFO_GetMineTitle(2, titles), 2);
    // Adds a newer title for 600000, which moves the others down, and an entry of another code
    // with the same date, time and title as 旧闻. Neither the place in the list nor the title alone
    // finds the right text now.
    files::Replace(
        folder / "news\\b.txt", text::ToUtf8("[20261226 090000 600000] 又一条\r\n[20261224 093100 600001] 旧闻\r\n别的公司\r\n"));
    CWnd page;
    page.Create("Page", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 400, 300), nullptr, 0);
    // Shows the titles fetched before the new file came and chooses the second of them, the older
    // one.
    ASSERT_TRUE(INFO_ShowFunc(page.m_hWnd, MinePane, 0, 0, 1, "600000", 2, titles, nullptr, 1, 0));
    EXPECT_EQ(page.GetFirstChild()->GetDlgItem(2)->GetWindowText(), "旧闻\r\n\r\n[正文] 第一行\r\n第二行\r\n");
    INFO_ProcessMsg(MinePane, page.m_hWnd, WM_DESTROY, 0, 0);

    ASSERT_EQ(INFO_GetGGCjzxTitle(0, 1, titles), 1);
    EXPECT_EQ(text::Field(titles[0].text), "又一条") << "UTF-8 without a mark";
}

TEST_F(News, ShowsTheTextOfTheChosenTitle)
{
    CWnd page;
    page.Create("Page", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 400, 300), nullptr, 0);
    ASSERT_TRUE(INFO_ShowFunc(page.m_hWnd, MinePane, 0, 0, 1, "600000", 0, nullptr, nullptr, 1, 0));
    CWnd* pane = page.GetFirstChild();
    ASSERT_TRUE(pane);
    EXPECT_EQ(pane->GetDlgItem(2)->GetWindowText(), "旧闻\r\n\r\n[正文] 第一行\r\n第二行\r\n");
    CRobot robot;
    pane->GetDlgItem(1)->SetFocus();
    // The newest title is at the top, so this goes from the older to the newer one.
    robot.Key(VK_UP);
    robot.Rest();
    EXPECT_EQ(pane->GetDlgItem(2)->GetWindowText(), "新闻|运\r\n\r\n全文\r\n");

    // What is new joins the titles, and the text that is read stays.
    files::Replace(folder / "news\\b.txt", "[20261226 090000 600000] 又一条\r\n");
    // Sends the timer's message directly instead of waiting for it. SendMessage returns only when
    // the pane has dealt with it.
    pane->SendMessage(WM_TIMER, 1);
    EXPECT_EQ(static_cast<CListCtrl*>(pane->GetDlgItem(1))->GetItemCount(), 3);
    EXPECT_EQ(pane->GetDlgItem(2)->GetWindowText(), "新闻|运\r\n\r\n全文\r\n");

    // Also where the next is written behind it.
    const std::string last = "[20261227 090000 600000] 末条\r\n文\r\n";
    // The text of this entry ends with the file. Once another entry follows, it ends at that one's
    // header and must still count as the same text.
    files::Replace(folder / "news\\c.txt", last);
    pane->SendMessage(WM_TIMER, 1);
    robot.Key(VK_HOME);
    EXPECT_EQ(pane->GetDlgItem(2)->GetWindowText(), "末条\r\n\r\n文\r\n");
    files::Replace(folder / "news\\c.txt", last + "[20261227 100000 600000] 再一条\r\n");
    pane->SendMessage(WM_TIMER, 1);
    EXPECT_EQ(pane->GetDlgItem(2)->GetWindowText(), "末条\r\n\r\n文\r\n");

    // A window of its own takes nothing from the page, and Esc closes it.
    ASSERT_TRUE(INFO_ShowFunc(0, MinePane, 0, 0, 1, "600000", 0, nullptr, nullptr, 0, 0));
    robot.Rest();
    // Page 0 stands for the window of its own. The result tells whether there is one, so it turns
    // false after Esc.
    EXPECT_TRUE(INFO_ProcessMsg(MinePane, 0, WM_SIZE, 0, 0));
    robot.Key(VK_ESCAPE);
    robot.Rest();
    EXPECT_FALSE(INFO_ProcessMsg(MinePane, 0, WM_SIZE, 0, 0));
    ASSERT_EQ(page.GetFirstChild(), pane);

    page.MoveWindow(0, 0, 500, 200);
    // The pane takes its new size when the page passes the message on.
    INFO_ProcessMsg(MinePane, page.m_hWnd, WM_SIZE, 0, 0);
    EXPECT_EQ(pane->GetClientRect(), CRect(0, 0, 500, 200));
    INFO_ProcessMsg(MinePane, page.m_hWnd, WM_DESTROY, 0, 0);
    robot.Rest();
    EXPECT_FALSE(page.GetFirstChild());
    // The pane is gone, so there is nothing left to take the message.
    EXPECT_FALSE(INFO_ProcessMsg(MinePane, page.m_hWnd, WM_DESTROY, 0, 0));
}

TEST_F(News, KeepsThePlaceInALongTextWhenNewsArrive)
{
    // One entry of 200 lines and then 50 titles, so that both the text and the list can be
    // scrolled.
    std::string many = "[20261226 080000 600000] 长文\r\n";
    for (int i = 0; i < 200; ++i)
        many += "又一行\r\n";
    for (int i = 0; i < 50; ++i)
        many += "[20261225 120000 600000] 又一条\r\n";
    files::Replace(folder / "news\\b.txt", many);
    CWnd page;
    page.Create("Page", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 400, 300), nullptr, 0);
    ASSERT_TRUE(INFO_ShowFunc(page.m_hWnd, MinePane, 0, 0, 1, "600000", 0, nullptr, nullptr, -1, 0));
    CWnd* pane = page.GetFirstChild();
    ASSERT_TRUE(pane);
    auto& titles = *static_cast<CListCtrl*>(pane->GetDlgItem(1));
    auto& text = *static_cast<CRichEditCtrl*>(pane->GetDlgItem(2));
    text.LineScroll(100);
    titles.EnsureVisible(40);
    const int line = text.GetFirstVisibleLine(), top = titles.GetTopIndex();
    // Had nothing been scrolled, the comparisons below would hold without proving anything.
    ASSERT_GT(line, 0);
    ASSERT_GT(top, 0);

    files::Replace(folder / "news\\c.txt", "[20261226 090000 600000] 新到\r\n");
    pane->SendMessage(WM_TIMER, 1);
    EXPECT_EQ(titles.GetItemText(0, 2), "新到");
    EXPECT_EQ(titles.GetNextItem(-1, LVNI_SELECTED), 1);
    // The new title goes in above all others. The selected one therefore moves from row 0 to row
    // 1, and the first visible row moves on by one, so the same titles stay in view.
    EXPECT_EQ(titles.GetTopIndex(), top + 1);
    EXPECT_EQ(text.GetFirstVisibleLine(), line);
    INFO_ProcessMsg(MinePane, page.m_hWnd, WM_DESTROY, 0, 0);
}

TEST_F(News, SearchesAlsoWhatIsTooOldToBeListed)
{
    std::string many;
    // So many newer entries push those of the fixture out of the list, and only the search can
    // still reach them.
    for (int i = 0; i < 600; ++i)
        many += "[20261226 100000 600001] 又一条\r\n";
    files::Replace(folder / "news\\b.txt", many);
    CWnd page;
    page.Create("Page", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 400, 300), nullptr, 0);
    ASSERT_TRUE(INFO_ShowFunc(page.m_hWnd, NewsPane, 0, InfoSearch, 0, nullptr, 0, nullptr, nullptr, -1, 0));
    CWnd* pane = page.GetFirstChild();
    ASSERT_TRUE(pane);
    CRobot().Type("旧闻");
    EXPECT_TRUE(pane->GetDlgItem(2)->GetWindowText().starts_with("旧闻"));

    // What comes meanwhile is found, too.
    files::Replace(folder / "news\\c.txt", "[20261226 110000 600000] 旧闻续\r\n[20261226 110000 600000] 其他\r\n");
    // One of the two new entries matches. It comes first as the newer one, and the entry being
    // read moves to row 1.
    pane->SendMessage(WM_TIMER, 1);
    const auto& titles = *static_cast<CListCtrl*>(pane->GetDlgItem(1));
    EXPECT_EQ(titles.GetItemCount(), 2);
    EXPECT_EQ(titles.GetItemText(0, 2), "旧闻续");
    EXPECT_EQ(titles.GetNextItem(-1, LVNI_SELECTED), 1) << "the text that is read stays";
    INFO_ProcessMsg(NewsPane, page.m_hWnd, WM_DESTROY, 0, 0);
}

TEST_F(News, ASearchThatFindsTheOpenTextFirstShowsItsTitle)
{
    std::string many;
    // The first 30 entries have one title and the other 70 another. All are newer than those of
    // the fixture and have the same date, time and code.
    for (int i = 0; i < 100; ++i)
        many += text::Format("[20261225 120000 600000] %s\r\n", i < 30 ? "早" : "晚");
    files::Replace(folder / "news\\b.txt", many);
    CWnd page;
    page.Create("Page", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 400, 300), nullptr, 0);
    ASSERT_TRUE(INFO_ShowFunc(page.m_hWnd, NewsPane, 0, InfoSearch, 0, nullptr, 0, nullptr, nullptr, -1, 0));
    CWnd* pane = page.GetFirstChild();
    ASSERT_TRUE(pane);
    auto& titles = *static_cast<CListCtrl*>(pane->GetDlgItem(1));
    titles.SetItemState(40, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    titles.EnsureVisible(40);
    CRobot().Type("晚");
    EXPECT_EQ(titles.GetItemCount(), 70);
    // The matches are alike in all that their entries say, so the open text is found as the first
    // of them. The list, scrolled down to row 40 before, has to come back to the top.
    EXPECT_EQ(titles.GetNextItem(-1, LVNI_SELECTED), 0);
    EXPECT_EQ(titles.GetTopIndex(), 0);
    INFO_ProcessMsg(NewsPane, page.m_hWnd, WM_DESTROY, 0, 0);
}

TEST_F(News, NamesItsFolderAsTheFileManagerDoes)
{
    CWnd page;
    page.Create("Page", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 400, 300), nullptr, 0);
    ASSERT_TRUE(INFO_ShowFunc(page.m_hWnd, NewsPane, 0, InfoSettings, 0, nullptr, 0, nullptr, nullptr, -1, 0));
    CWnd* pane = page.GetFirstChild();
    ASSERT_TRUE(pane);
    // The space before and the line end behind make sure that the whole path is shown, with
    // forward slashes.
    EXPECT_NE(pane->GetDlgItem(2)->GetWindowText().find(" " + folder.Native().native() + "/news\r\n"), std::string::npos);
    INFO_ProcessMsg(NewsPane, page.m_hWnd, WM_DESTROY, 0, 0);
}

TEST_F(News, AnOpenTextTakesOtherColorsAndAnotherFont)
{
    const Theme& before = GetTheme();
    SetTheme(LightTheme);
    CWnd page;
    page.Create("Page", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 400, 300), nullptr, 0);
    INFO_ShowFunc(page.m_hWnd, MinePane, 0, 0, 1, "600000", 0, nullptr, nullptr, 0, 0);
    CWnd* pane = page.GetFirstChild();
    ASSERT_TRUE(pane);
    pane->GetDlgItem(1)->SetFocus();
    CRobot robot;
    // Lets the pending painting finish first, then gives the pixels of the text window for
    // comparison.
    const auto takePicture = [&] {
        robot.Rest();
        CBitmap picture;
        pane->GetDlgItem(2)->CopyPicture(&picture);
        return GetDIBits(picture, 24)->rows;
    };
    // The theme changes while the text is open, without choosing a title again.
    SetTheme(DarkTheme);
    const auto changed = takePicture();
    robot.Key(VK_DOWN);
    // Another text must give another picture; otherwise the equality below would say nothing.
    EXPECT_TRUE(takePicture() != changed);
    robot.Key(VK_UP); // shows the text anew
    // Text recoloured while open must look just like text shown afresh under the same theme.
    EXPECT_TRUE(takePicture() == changed);

    const ReadingLook usual = GetReadingLook();
    ReadingLook larger = usual, blue = usual;
    larger.font.lfHeight *= 2;
    blue.ground = RGB(0, 0, 64);
    // Each look differs from the usual one in a single thing, so font and ground are tested
    // separately. Both are compared with the picture of the usual look.
    for (const ReadingLook& look : { larger, blue }) {
        SetReadingLook(look);
        SetTheme(DarkTheme);
        EXPECT_TRUE(takePicture() != changed);
    }
    // Look and theme are shared by the whole program, so both are put back for the tests that
    // follow.
    SetReadingLook(usual);
    INFO_ProcessMsg(MinePane, page.m_hWnd, WM_DESTROY, 0, 0);
    SetTheme(before);
}

TEST_F(News, WritesPagesAndFilesAboutAnInstrument)
{
    InfoFileRequest request {};
    text::SetField(request.path, folder / "stock_600000.xml");
    // Starts with a value other than 0, so that the 0 below must come from the call.
    int result = -1;
    EXPECT_TRUE(INFO_CarryoutFunc(WriteInfoFile, &request, sizeof request, nullptr, &result, 0));
    EXPECT_EQ(result, 0);
    EXPECT_NE(files::Read(folder / "stock_600000.xml")->find("标题=\"新闻|运\""), std::string::npos);
    // Refused are a name that begins differently, one with another ending, and one that has both
    // right but contains line breaks.
    for (const char* name : { "other.xml", "stock_a.desktop", "stock_a\nExec=owned\n.xml" }) {
        text::SetField(request.path, folder / name);
        EXPECT_FALSE(INFO_CarryoutFunc(WriteInfoFile, &request, sizeof request, nullptr, nullptr, 0)) << name;
    }

    // The code becomes part of the name of the page's file. A code that is a path is therefore
    // refused below, as is the first argument 7.
    EXPECT_TRUE(INFO_AskGGCjzx(4, 1, "600000", 1));
    EXPECT_TRUE(files::Exists(folder / "webs\\web_cache\\xw600000.htm"));
    EXPECT_FALSE(INFO_AskGGCjzx(4, 1, "..\\x", 1));
    EXPECT_FALSE(INFO_AskGGCjzx(7, 1, "600000", 1));
}

} // namespace
