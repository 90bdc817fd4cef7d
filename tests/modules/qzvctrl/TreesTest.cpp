/*
 * Checks three controls by the messages that their parent gets: a tree with check boxes, a list
 * tree and a bar of labels. The listeners ask the control for its state while the message is being
 * handled, so the tests show that the state is up to date before the parent hears of it. Each test
 * clears the listener at its end, as the texts it writes to are destroyed before the host.
 */
#include "modules/qzvctrl/ListTree.h"
#include "modules/qzvctrl/SwitchEx.h"
#include "modules/qzvctrl/XHtmlTree.h"
#include "tests/modules/qzvctrl/Host.h"

namespace
{

CPoint MiddleOf(const CTreeCtrl& tree, HTREEITEM item)
{
    CRect rect;
    // Asks for the rectangle of the text alone, so that the middle lies on the item and not on the
    // empty rest of its row.
    tree.GetItemRect(item, &rect, true);
    return rect.CenterPoint();
}

Texts CheckedTexts(const CXHtmlTree& tree)
{
    Texts texts;
    for (HTREEITEM item = tree.GetFirstCheckedItem(); item; item = tree.GetNextCheckedItem(item))
        texts.push_back(tree.GetItemText(item));
    return texts;
}

}

TEST(CheckTree, MarksFollowDownAndUpBeforeTheParentIsTold)
{
    CRobot robot;
    CHost host;
    CXHtmlTree tree;
    tree.Create(WS_VISIBLE, { 0, 0, 200, 200 }, &host, 1);
    tree.Initialize(true);
    const HTREEITEM year = tree.InsertItem("year");
    const HTREEITEM first = tree.InsertItem("first", year, { .bChecked = true });
    tree.InsertItem("second", year, { .bChecked = false });
    tree.InsertItem("other", TVI_ROOT, { .bChecked = true });
    // Only one of its two children is checked, so the year itself does not count as checked.
    EXPECT_EQ(CheckedTexts(tree), (Texts { "first", "other" }));

    Texts whenTold;
    host.listener = [&](unsigned message, WPARAM, LPARAM lParam) {
        // Keeps the marks as they stand during the notice; read after the click, they would not
        // show the order.
        if (message == WM_NOTIFY && reinterpret_cast<NMHDR*>(lParam)->code == XTN_CHECKED)
            whenTold = CheckedTexts(tree);
    };
    CRect text;
    tree.GetItemRect(year, &text, true);
    // Ten pixels left of the text lies the check box. Checking the year checks both children with
    // it.
    robot.Click(tree, { text.left - 10, text.CenterPoint().y });
    EXPECT_EQ(whenTold, (Texts { "year", "first", "second", "other" }));

    tree.SelectItem(first);
    // Clearing one child also takes the mark off the year, but leaves the second child checked.
    robot.Key(VK_SPACE);
    EXPECT_EQ(whenTold, (Texts { "second", "other" }));
    host.listener = nullptr;
}

TEST(ListTree, TellsWhatTheUserSelectsAndActivatesButNotWhatCodeDoes)
{
    enum { Activated = WM_USER + 2, Selected };
    CRobot robot;
    CHost host;
    const auto tree = TListTree::CreatTListTree(&host, { 0, 0, 200, 200 }, WS_VISIBLE, 1);
    tree->SetNotify(host.m_hWnd, Activated, Selected);
    const HTREEITEM folder = tree->AddFolder(nullptr, "folder");
    const HTREEITEM first = tree->AddItem(folder, "first");
    const HTREEITEM second = tree->AddItem(folder, "second");
    Texts told;
    host.listener = [&](unsigned message, WPARAM item, LPARAM) {
        // Both messages carry the item in the WPARAM, and its text is read at once, while the item
        // still exists.
        if (message == Activated || message == Selected)
            told.push_back((message == Activated ? "open " : "select ") + tree->GetItemText(reinterpret_cast<HTREEITEM>(item)));
    };

    // This and the click on the same item give one "select first" between them: going there from
    // code is not told.
    tree->GoToItem(first);
    robot.Click(*tree, MiddleOf(*tree, first));
    robot.Key(VK_RETURN);
    robot.DoubleClick(*tree, MiddleOf(*tree, second));
    // Deleting the selected item tells nothing, and the selection does not pass to a neighbour.
    tree->DeleteItem(second);
    EXPECT_EQ(told, (Texts { "select first", "open first", "select second", "open second" }));
    EXPECT_EQ(tree->GetSelectedItem(), nullptr);
    host.listener = nullptr;
}

TEST(SwitchBar, ALabelIsCurrentWhenItsCommandArrives)
{
    CRobot robot;
    CHost host;
    CSwitchEx bar(&host);
    bar.Create(&host, 1, { 0, 0, 300, 22 });
    bar.InsertSwitchLabel(0, "数据", "", WM_COMMAND, 21);
    bar.InsertSwitchLabel(1, "图型", "", WM_COMMAND, 22);
    std::vector<std::pair<WPARAM, int>> told;
    host.listener = [&](unsigned message, WPARAM command, LPARAM) {
        if (message == WM_COMMAND)
            told.emplace_back(command, bar.GetCurLabel());
    };
    robot.Click(bar, bar.GetLabelRect(1).CenterPoint());
    // Right of both labels, so no command may follow.
    robot.Click(bar, { 290, 10 });
    EXPECT_EQ(told, (decltype(told) { { 22, 1 } }));
    host.listener = nullptr;
}
