/*
 * Tests the path of a query from its text to the rows of a fetch handle, along with the helpers
 * and the sector picker built on the same tables. A small table is written for each test; SendWait
 * answers at once, while Send answers later with a message to the owner window, which counts it. A
 * handle holds one result at a time, so each new query replaces the rows of the last. The owner
 * must outlive the handle's requests, as its window receives their messages.
 */
#include "modules/reportkit/BoardSelWnd.h"
#include "platform/ui/Robot.h"
#include "tests/ReportData.h"

#include <gtest/gtest.h>

namespace
{

constexpr unsigned AnswerMessage = 3025, ProgressMessage = 3026;
constexpr unsigned Patience = 60000;

// A real window is needed because answers and progress arrive as window messages.
class COwner : public CWnd
{
public:
    COwner() { Create("Owner", {}, WS_POPUP | WS_VISIBLE, CRect(0, 0, 300, 400), nullptr, 0); }

    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == ProgressMessage)
            progress.push_back(wParam);
        // The count rises before the callback runs, and the callback may delete the handle that
        // sent the message.
        if (message == AnswerMessage && ++answers && onAnswer)
            onAnswer();
        return CWnd::WindowProc(message, wParam, lParam);
    }

    int answers = 0;
    std::vector<WPARAM> progress;
    std::function<void()> onAnswer;
};

// Members are built in the order of declaration: the handle needs the owner's window, so the owner
// comes first.
class Queries : public testing::Test
{
protected:
    Queries()
    {
        // Row 3 has an empty number and row 4 ends after its third cell; both still count as rows.
        data.WriteTable(7,
            "T001\tT002\tT003\tT004\r\n"
            "1\t20111231\t5\t甲 and 乙\r\n"
            "2\t20111231\t10.5\t丙\r\n"
            "3\t20101231\t\t丁\r\n"
            "4\t20101231\t-2");
    }
    // The handle may be null here, after a test that deleted it in a callback.
    ~Queries() override { DeleteFetchDataHandle(handle); }

    // Joins the keys in row order, so one string such as "2143" checks both the selection and the
    // sorting.
    std::string Keys() const
    {
        std::string keys;
        for (int row = 0; row < handle->RowCount(); ++row)
            keys += handle->TextOf(row, "T001");
        return keys;
    }

    CReportData data;
    COwner owner;
    IFetchDataHandle* handle = CreateFetchDataHandle(owner.m_hWnd, AnswerMessage);
    CRobot robot;
};

TEST_F(Queries, FindTheRowsThatTheyAskFor)
{
    struct Case
    {
        const char* query;
        const char* keys;
        std::vector<FilterPair> filters;
    };
    // An empty cell meets no comparison, not even an unequal one, so row 3 is missing from
    // "T003!=5"; in the descending order it comes last. Pages count from 0, and a page past the
    // end is empty but no failure. A filter names its column by number, even one that is not
    // selected: keys 4 and 2 with 20101231 leave row 4. Rows keep the table's order, and a filter
    // without values matches nothing.
    const Case cases[] = {
        { "select * from 7", "1234" },
        { "select T003,T001 from 7 where T002='20111231' and T003>5", "2" },
        { "select T001 from 7 where T003>=5", "12" },
        { "select T001 from 7 where T003<5", "4" },
        { "select T001 from 7 where T003<=+5.0", "14" },
        { "select T001 from 7 where T003!=5", "24" },
        { "select T001 from 7 where T003=-2", "4" },
        { "select T001 from 7 where T004='甲 and 乙'", "1" },
        { "select T001 from 7 where T004!='丙'", "13" },
        { "select T001 from 7 order by T003 desc", "2143" },
        { "select page 0 pageframe 3 T001 from 7 order by T002 asc", "341" },
        { "select page 1 pageframe 3 T001 from 7", "4" },
        { "select page 9 pageframe 3 T001 from 7", "" },
        { "select T001 from 7", "24", { { 1, "4,2,9" } } },
        { "select T001 from 7", "4", { { 1, "4,2" }, { 2, "20101231" } } },
        { "select T001 from 7", "", { { 1, "-1" } } },
        { "select T001 from 7", "", { { 3, "" } } },
    };
    for (const auto& [query, keys, filters] : cases) {
        EXPECT_TRUE(handle->SendWait(query, filters)) << query;
        EXPECT_EQ(Keys(), keys) << query;
    }
}

TEST_F(Queries, ThatAreFaultyFailAndLeaveNoOldRows)
{
    // Besides unknown tables and columns, these break the grammar: "and" without "where", "or", a
    // missing operand, an open quote, nan as a number, a path as a table, and an order without a
    // direction.
    for (const char* query : { "", "select T001 from 8", "select T009 from 7", "select T001 from 7 where T009=1",
             "select T001 from 7 and T003>5", "select T001 from 7 where T003>", "select T001 from 7 where T003>5 or T003<5",
             "select T001 from 7 where T004='丙", "select T001 from 7 where T003>nan", "select T001 from ../7",
             "select T001 from 99999999999", "select T001 from 7 order by T001" }) {
        // Fills the handle first, so that rows left over from an earlier query would be noticed.
        ASSERT_TRUE(handle->SendWait("select * from 7"));
        EXPECT_FALSE(handle->SendWait(query)) << query;
        EXPECT_NE(handle->Failure(), "");
        EXPECT_EQ(handle->RowCount(), 0);
    }
}

TEST_F(Queries, GiveNoValueForAnEmptyOrCutCell)
{
    files::Replace(data.TableFile(9), "T001\tT002\n1\t2.6\n2\t\n3\t甲乙\n4\t12"); // was "1234"
    ASSERT_TRUE(handle->SendWait("select T002 from 9"));
    // The last line has no line end, so it is taken as cut off and its 12 is not shown.
    ASSERT_EQ(handle->RowCount(), 3);
    int whole = -1, column = -1;
    double number = -1;
    char text[4] = "old";
    EXPECT_FALSE(handle->ColumnByName("T001", &column));
    // Row -1 lies before the first, row 1 holds the empty cell and row 3 lies past the last.
    for (const int row : { -1, 1, 3 })
        EXPECT_FALSE(handle->GetIntCell(row, 0, &whole) || handle->GetDoubleCell(row, 0, &number) || handle->GetTextCell(row, 0, text, 4));
    EXPECT_FALSE(handle->GetDoubleCell(2, 0, &number));
    // Reads 2.6 as the whole number 3, so the value is rounded and not cut.
    EXPECT_TRUE(handle->GetIntCell(0, 0, &whole) && handle->GetDoubleCell(0, 0, &number) && handle->GetTextCell(2, 0, text, 4));
    EXPECT_EQ(whole, 3);
    EXPECT_EQ(number, 2.6);
    // Both characters take two bytes each. With room for three bytes and the closing zero, the
    // second would be split, so it is left out whole.
    EXPECT_STREQ(text, "甲");
}

TEST_F(Queries, TakeAFilterLongerThanTheBufferAndNeverRunWithoutIt)
{
    FilterPair filter { 1 };
    // 3000 keys of seven characters with their commas and the final 3 make 21001 characters. Only
    // key 3 is in the table.
    for (int key = 100000; key < 103000; ++key)
        filter.values += std::to_string(key) + ",";
    filter.values += "3";
    char block[PackedParamsSize], later[PackedParamsSize];
    const int length = handle->PackParams({ &filter, 1 }, block, sizeof block);
    EXPECT_TRUE(handle->SendWait("select T001 from 7", block, length, 0));
    EXPECT_EQ(Keys(), "3");

    // Packing again makes the earlier block stale. A query with it has to fail, since running it
    // unfiltered would return every row.
    handle->PackParams({ &filter, 1 }, later, sizeof later);
    EXPECT_FALSE(handle->SendWait("select T001 from 7", block, length, 0));
    // With room for a single byte the packing does not succeed, and the query with its result is
    // refused as well.
    EXPECT_FALSE(handle->SendWait("select T001 from 7", block, handle->PackParams({ &filter, 1 }, block, 1), 0));
}

TEST_F(Queries, AreAnsweredLaterAndOnlyTheLastOne)
{
    handle->RegisterProgress(owner.m_hWnd, ProgressMessage);
    handle->Send("select T001 from 7 where T001=1");
    handle->Send("select T001 from 7 where T001=2");
    // Send has only queued the work; the answer is handled once the robot lets messages through.
    EXPECT_EQ(owner.answers, 0);
    ASSERT_TRUE(robot.WaitUntil([&] { return owner.answers > 0; }, Patience));
    // Gives an answer to the first query the chance to arrive, so that the count of 1 means
    // something.
    robot.Rest();
    EXPECT_EQ(owner.answers, 1);
    EXPECT_EQ(Keys(), "2");
    EXPECT_TRUE(std::ranges::is_sorted(owner.progress));
    EXPECT_EQ(owner.progress.back(), 100u);

    handle->Send("select T001 from 8");
    ASSERT_TRUE(robot.WaitUntil([&] { return owner.answers == 2; }, Patience));
    EXPECT_EQ(handle->Failure(), "无法读取数据表8");
}

// Each of these waits for the worker, so its message is in the queue by then.
TEST_F(Queries, ThatWereDroppedTellNobody)
{
    handle->Send("select * from 7");
    GetGlobalMainCwRequestSession()->DropRequests(owner.m_hWnd);
    robot.Rest();
    handle->Send("select * from 7");
    // The new handle is created before the old one is deleted, so it cannot take over its address.
    // It shares the owner window, which still must hear nothing.
    DeleteFetchDataHandle(std::exchange(handle, CreateFetchDataHandle(owner.m_hWnd, AnswerMessage)));
    robot.Rest();
    EXPECT_EQ(owner.answers, 0);

    // Deletes the handle while its own answer is being handled. The exchange sets the member to
    // null first, so the fixture does not delete it again.
    owner.onAnswer = [this] { DeleteFetchDataHandle(std::exchange(handle, nullptr)); };
    handle->Send("select * from 7");
    EXPECT_TRUE(robot.WaitUntil([&] { return !handle; }, Patience));
}

TEST(FileUtil, SplitsWithoutEmptyPiecesAndBetweenWholeCharacters)
{
    using Pieces = std::vector<std::string>;
    // Separators at the start, at the end and doubled leave no empty pieces.
    EXPECT_EQ(CwFileUtil::SplitStr("$20101231$$20111231$", "$"), (Pieces { "20101231", "20111231" }));
    EXPECT_EQ(CwFileUtil::SplitStr("淺\\乙", "\\"), (Pieces { "淺", "乙" })); // its second byte is a backslash
    EXPECT_EQ(CwFileUtil::SplitStr("", ","), Pieces());
    EXPECT_EQ(CwFileUtil::SplitStr("ab", ""), Pieces { "ab" });
}

TEST_F(Queries, CodeListsFitTheCallersRoomAndUnknownSecuritiesHaveNoName)
{
    T2EEClientSession* session = GetGlobalMainT2EEClientSession();
    tagMemConstInfo entries[2];
    // The array's size limits the count, and the second entry names the first as its parent.
    ASSERT_EQ(CwFileUtil::GetConstList(session, "998", entries), 2);
    EXPECT_STREQ(entries[1].itemName, "开放式基金");
    EXPECT_STREQ(entries[1].parentCode, entries[0].itemCode);
    EXPECT_EQ(CwFileUtil::GetConstList(nullptr, "998", entries), 0);

    char name[41];
    EXPECT_TRUE(CwFileUtil::GetSecuAbbrByCode(session, name, sizeof name, "600000"));
    EXPECT_STREQ(name, "沅浦银行");
    EXPECT_FALSE(CwFileUtil::GetSecuAbbrByCode(session, name, sizeof name, "510050"));
    // The name found before was still in the buffer; a failed search empties it.
    EXPECT_STREQ(name, "");
}

TEST_F(Queries, TheBoardPickerNamesTheSharesOfTheCheckedSectors)
{
    data.WriteTable(SectorTable, "T001\tT002\tT003\n银行\t1\t2\n钢铁\t2\t2\n上海\t3\t3");
    // Share 2600000 belongs to two sectors, which shows below whether it is listed twice or
    // dropped too early.
    data.WriteTable(SectorMemberTable, "T001\tT002\n1\t2600000\n2\t1000001\n3\t2600000\n3\t2601398");
    const auto picker = CBoardSelWnd::CreatBoardSelWnd(&owner, owner.GetClientRect(), WS_CHILD | WS_VISIBLE | WS_BORDER | WS_TABSTOP, 0);
    ASSERT_TRUE(picker);
    picker->RegisterCheckBoxNotify(owner.m_hWnd, AnswerMessage);
    auto& tree = dynamic_cast<CTreeCtrl&>(*picker->GetFirstChild());
    // Checks an item as a user does, with the space bar, because the notification is part of the
    // test.
    const auto toggle = [&](HTREEITEM item) {
        tree.SetFocus();
        tree.SelectItem(item);
        robot.Key(VK_SPACE);
        robot.Rest();
        return picker->GenSqlOption();
    };
    const HTREEITEM industries = tree.GetRootItem(), banks = tree.GetChildItem(industries);
    EXPECT_EQ(picker->GenSqlOption(), "");
    EXPECT_EQ(toggle(banks), "2600000");
    // Checking a group checks its sectors. The share common to both is named once.
    EXPECT_EQ(toggle(tree.GetNextSiblingItem(industries)), "2600000,2601398");
    EXPECT_EQ(toggle(tree.GetNextSiblingItem(banks)), "1000001,2600000,2601398");
    // With its second sector checked as well, the group counts as checked.
    EXPECT_TRUE(tree.GetCheck(industries));
    // Unchecking the group takes both of its sectors away, but 2600000 stays through the other
    // group.
    EXPECT_EQ(toggle(industries), "2600000,2601398");
    // One message for each of the four key presses.
    EXPECT_EQ(owner.answers, 4);

    char code[256];
    CwFileUtil::GetSecuCode(GetGlobalMainT2EEClientSession(), code, sizeof code, "2601398");
    // The security's number is the code with one digit in front, which is removed here.
    EXPECT_STREQ(code, "601398");
}

} // namespace
