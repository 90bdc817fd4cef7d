#include "data/grids/ListPosition.h"

#include <gtest/gtest.h>

#include <functional>

namespace
{

using Step = std::function<void(CListPosition&)>;

// A list of 53 rows on a page for 20, unless a case changes that.
TEST(ListPosition, KnowsWhichRowsShowAndWhichOneIsMarked)
{
    const auto turn = [](int pages) {
        return [pages](CListPosition& list) {
            for (int i = 0; i < std::abs(pages); ++i)
                list.TurnPage(pages > 0);
        };
    };
    const auto goTo = [](int row) { return [row](CListPosition& list) { list.GoTo(row); }; };
    const auto count = [](int rows) { return [rows](CListPosition& list) { list.SetCount(rows); }; };
    const auto room = [](int rows) { return [rows](CListPosition& list) { list.SetRoom(rows); }; };
    const auto follow = [](int row) { return [row](CListPosition& list) { list.Follow(row); }; };
    const Step answer = [](CListPosition&list) { list.OnPageAnswered(); }, comeBack = [](CListPosition&list) { list.ComeBack(); };
    const Step stay = [](CListPosition& list) { list.Stay(); };
    const Step down = [](CListPosition&list) { list.GoDown(true); }, up = [](CListPosition&list) { list.GoUp(false); };
    const Step begin = [](CListPosition&list) { list.Begin(); }, scroll = [](CListPosition&list) { list.ScrollTo(30); };
    struct Case
    {
        const char* name;
        std::vector<Step> steps;
        int first, shown, current;
    };
    for (const Case& one : {
             Case { "the last page ends with the list", { goTo(3), turn(2) }, 40, 13, 43 },
             Case { "it goes round to the first", { goTo(3), turn(3) }, 0, 20, 0 },
             Case { "and back to a full last one", { turn(-1) }, 33, 20, 33 },
             Case { "a shorter list fills the page", { goTo(3), turn(2), count(34) }, 14, 20, 33 },
             Case { "also one that has room for all", { turn(2), count(7) }, 0, 7, 6 },
             Case { "a longer one stays", { turn(1), count(90) }, 20, 20, 20 },
             Case { "another list begins at its top", { turn(2), count(30), begin }, 0, 20, 0 },
             Case { "an instrument that the user went to is followed", { goTo(3), follow(9) }, 0, 20, 9 },
             Case { "out of sight, too, and the hand goes on from where it stood", { goTo(3), follow(50), down }, 0, 20, 4 },
             Case { "a step behind the last row leads nowhere", { goTo(52), down }, 33, 20, 52 },
             Case { "the row that a turned page brought stays", { goTo(3), turn(1), follow(50) }, 20, 20, 23 },
             Case { "until the page is answered", { goTo(3), turn(1), answer, follow(25) }, 20, 20, 25 },
             Case { "and again when he comes back", { goTo(3), turn(1), answer, follow(50), comeBack, follow(45) }, 20, 20, 23 },
             Case { "or the user moves", { goTo(3), turn(1), up, follow(25) }, 20, 20, 25 },
             Case { "nobody has gone to the top of a new list", { begin, answer, follow(9) }, 0, 20, 0 },
             Case { "until he acts on what stands there", { begin, stay, follow(9) }, 0, 20, 9 },
             Case { "an instrument that is gone leaves its row", { goTo(3), follow(-1) }, 0, 20, 3 },
             Case { "scrolling leaves the mark", { goTo(3), scroll }, 30, 20, 3 },
             Case { "what opens below doesn't cover the marked row", { goTo(18), room(12) }, 7, 12, 18 },
             Case { "which goes back when that has closed", { goTo(18), room(12), room(1), room(20) }, 0, 20, 18 },
             Case { "a mark out of sight stays there", { goTo(3), scroll, room(12) }, 30, 12, 3 },
         }) {
        CListPosition list;
        list.SetRoom(20);
        list.SetCount(53);
        for (const Step& step : one.steps)
            step(list);
        EXPECT_EQ(list.GetFirst(), one.first) << one.name;
        EXPECT_EQ(list.GetShown(), one.shown) << one.name;
        EXPECT_EQ(list.GetCurrent(), one.current) << one.name;
    }
}

} // namespace
