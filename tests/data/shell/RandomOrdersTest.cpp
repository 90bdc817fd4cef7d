// Lists worked at random, alone and beside charts: after each step an order has to be for what shows. The game is short and always begins
// the same way; SEED and STEPS in the environment make others:
//
//     SEED=7 STEPS=1000 build/test/tests_data_shell --gtest_filter='RandomOrders.*'

#include "data/formula/alarms/WarnEngine.h"
#include "data/grids/GridView.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/GridCommands.h"
#include "data/layouts/ComView2.h"
#include "data/pages/DeepWarn.h"
#include "data/store/blocks/UserBlocks.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "tests/data/shell/Life.h"

#include <random>

namespace
{

// A variable that is set but holds no number counts as 0, because atoi gives that: with STEPS=x
// the loop in Play does not run.
int GetNumber(const char* name, int otherwise) { return std::getenv(name) ? std::atoi(std::getenv(name)) : otherwise; }

// An index without a record gives an empty string, and as Step::wanted that means any code that
// shows will do.
std::string CodeOf(int stock) { return RecordOf(stock) ? RecordOf(stock)->code : ""; }

class RandomOrders : public Life
{
protected:
    // The shares that fill the favorites are also the ones that are typed and that get new quotes,
    // so the random steps keep meeting on the same rows.
    void Begin()
    {
        GoOnline();
        g_alarms.radar.sound = SoundNone;
        g_settings.layoutLinkMode = LinkByClickAndKeys;
        m_shares = GetCategoryCodes(-1, CategorySzAShares, 200);
        WriteBlockCodes(FavoritesBlock, m_shares);
    }

    // No page is known at first, so the first step opens one; whenever another view has come to
    // the front, the next step opens it again. A failed ASSERT leaves only this method, so the
    // caller has to ask HasFailure itself.
    void Play(int steps, const std::function<void()>& openPage)
    {
        const CView* page = nullptr;
        std::string story; // the last step first
        for (int left = GetNumber("STEPS", steps); left > 0; --left) {
            const bool isInFront = page && page == g_viewList.ActiveView(); // a step may lead to a chart's own page
            const Step step = isInFront ? ChooseStep() : Step { "opened", openPage };
            // Put in front and cut at 300 characters, the story keeps the steps just before a
            // failure and drops the oldest.
            story = (step.name + "; " + story).substr(0, 300);
            step.act();
            robot.Rest();
            // The quotes change only after the view has been read anew, as GetNewQuotes sorts the
            // grids of the page in front.
            if (!isInFront) {
                page = g_viewList.ActiveView();
                GetNewQuotes();
            }
            // A step with a wanted code is left out: two more keys could move the order away from
            // the code that is checked below.
            if (step.wanted.empty() && dynamic_cast<CGridView*>(g_viewList.ActiveView())) {
                robot.Key(VK_UP); // until the user goes to a row, the same one stays lit, whichever share comes to stand there
                robot.Key(VK_DOWN);
            }
            // The order may follow a step with some delay, so this waits. The next check does not:
            // once the order is for what shows, it must already be the wanted code.
            ASSERT_TRUE(robot.WaitUntil(IsOrderForWhatShows, patience)) << CodeInFront() << " after " << story;
            ASSERT_TRUE(step.wanted.empty() || CodeInFront() == step.wanted)
                << CodeInFront() << ", not " << step.wanted << " after " << story;
        }
    }

private:
    struct Step
    {
        std::string name;
        std::function<void()> act;
        std::string wanted; // the code that an order is for afterwards; empty: any that shows
    };

    // Gives 0 to limit - 1. A limit of 0 or less counts as 1, so a room without height gives 0 and
    // no division by zero.
    int Below(int limit) { return static_cast<int>(m_chance() % static_cast<unsigned>(std::max(limit, 1))); }
    // The list must not be empty: Below would still give 0, and the first element would be read.
    // The reference points into the list itself.
    template <typename List>
    const auto& OneOf(const List& list)
    {
        return list[static_cast<size_t>(Below(static_cast<int>(std::size(list))))];
    }

    // Of the page in front; in a layout perhaps only those of the group that the user works with.
    static std::vector<CUnit*> GetUnits(bool onlyOfGroup = false)
    {
        // A list alone has one unit and no groups, so onlyOfGroup makes no difference here.
        if (auto* list = dynamic_cast<CGridView*>(g_viewList.ActiveView()))
            return { &list->GetUnit() };
        // Stays empty for a page that is neither a list nor a layout; IsOrderForWhatShows then
        // holds at once.
        std::vector<CUnit*> units;
        const auto* layout = dynamic_cast<CComView2*>(g_viewList.ActiveView());
        for (int slot = 0; layout && slot < layout->Units.count; ++slot) {
            if (!onlyOfGroup || layout->GetGroup(slot) == layout->GetGroup(layout->FocusSlot))
                units.push_back(layout->GetUnit(slot));
        }
        return units;
    }

    // Null for a unit that is no list, so it also serves as the question whether a unit is one.
    static CHqGrid* GetGrid(CUnit* unit)
    {
        auto* list = dynamic_cast<CHqGridUnit*>(unit);
        return list ? &list->GetGrid() : nullptr;
    }

    // A list may also highlight no row.
    static bool IsOrderForWhatShows()
    {
        // A negative index means that the unit shows no code, and that passes. A list fails while
        // its row is only guessed, even if the code is the right one. Units of other groups may
        // show something else, so they are not asked.
        return std::ranges::all_of(GetUnits(true), [](CUnit* unit) {
            const int shown = unit->ProcessMsg(WM_UNIT_GETCODE, 0, 0);
            return (shown < 0 || shown == GetActiveViewCodeIndex()) && !(GetGrid(unit) && GetGrid(unit)->IsRowGuessed());
        });
    }

    // Needs a page with at least one unit. The unit, point, direction and typed code are drawn
    // before the step, whether or not that step uses them.
    Step ChooseStep()
    {
        CView* const page = g_viewList.ActiveView();
        const std::vector<CUnit*> units = GetUnits();
        CUnit* const unit = OneOf(units);
        CHqGrid* const grid = GetGrid(unit);
        CRect room = grid ? grid->GetRect() : unit->Rect;
        room.DeflateRect(60, grid ? 0 : 24, 0, 0); // without buttons; a click on the first title of a grid sorts it
        // For a unit whose left edge is at 200, x lies from 260 to 299; y may be anywhere in what
        // is left of the height.
        const CPoint at = room.TopLeft() + CPoint(Below(40), Below(room.Height()));
        const bool up = Below(2);
        // GetGrid is the predicate, and a grid that is not null counts. Where deletion is not
        // allowed, the step does nothing and the checks still run.
        const bool mayDelete = std::ranges::count_if(units, GetGrid) == 1; // a second list lights the next row, but its charts stay
        // All read before the step acts: new quotes and scrolling must leave the order at the code
        // shown until then, and a click may itself change what stands at the point.
        const std::string shown = CodeInFront(), clicked = grid ? CodeOf(grid->StockAtPoint(at)) : "", typed = CodeOf(OneOf(m_shares));
        // The actions capture by value, since Play runs them after this method has returned and
        // its locals are gone.
        const Step steps[] = {
            { "new quotes", [=, this] { GetNewQuotes(); }, shown },
            { "scrolled", [=, this] { if (grid) grid->OnScroll(false, Below(grid->GetLastFirstRow())); }, shown },
            { "click", [=, this] { robot.Click(*page, at); }, clicked },
            { "click with Ctrl", [=, this] { robot.Click(*page, at, VK_LBUTTON, CRobot::Control); }, clicked },
            { "click with Shift", [=, this] { robot.Click(*page, at, VK_LBUTTON, CRobot::Shift); }, clicked },
            { "wheel", [=, this] { robot.Wheel(*page, at, up ? 1 : -1); } },
            { "arrow", [=, this] { robot.Key(up ? VK_UP : VK_DOWN); } },
            { "page", [=, this] { robot.Key(up ? VK_PRIOR : VK_NEXT); } },
            { "to an end", [=, this] { robot.Key(up ? VK_HOME : VK_END, CRobot::Control); } },
            { "typed " + typed, [=, this] { Find(typed); }, typed },
            { "Del", [=, this] { if (mayDelete) robot.Key(VK_DELETE); } },
            { "another list", [=, this] { frame->SendMessage(WM_COMMAND, up ? CommandSzAShares : CommandFavorites); } },
            { "into a chart and back",
                [=, this] {
                    // Each key goes to whatever page is in front by then, so the program rests
                    // between them. No code is wanted, as the second key may move on to another
                    // share.
                    for (const int key : { VK_RETURN, VK_NEXT, VK_ESCAPE }) {
                        robot.Key(key);
                        robot.Rest();
                    }
                } },
        };
        // A copy, because the name gets the unit and the point for the message of a failure.
        Step step = OneOf(steps);
        step.name += text::Format(" (%d: %d, %d)", unit->UnitId, int { at.x }, int { at.y });
        return step;
    }

    // They move the rows, and radar and monitor tell of them.
    void GetNewQuotes()
    {
        for (int change = 0; change < 20; ++change) {
            const std::int16_t stock = OneOf(m_shares);
            const CodeRecord& code = *RecordOf(stock);
            // Filled with the present quote first, so that the fields not set below keep their
            // values.
            QuoteRecord quote {};
            g_stockTable->GetQuote(&code, &quote);
            quote.prevClose = 100;
            // From 1 to 400 against a previous close of 100, that is from 99% down to 300% up, so
            // the order of the rows changes a lot.
            quote.last = static_cast<float>(1 + Below(400));
            quote.currentVolume = 5000;
            g_stockTable->SetQuote(code.market, code.index, &quote);
            g_warnEngine.Judge({ stock });
            DeepWarnRecord record { static_cast<std::uint8_t>(code.market), "", BigTrade };
            text::SetField(record.code, code.code);
            record.number = 1000000 + static_cast<int>(g_deepWarnRecords.size()); // the host counts its own from 0
            g_deepWarnRecords.push_back(record);
        }
        g_viewList.PostToAll(WM_RADAR_SIGNAL);
        // Sorting by the price that has just changed makes rows change places under the lit one,
        // which is when an order could stay with the wrong share.
        for (CUnit* unit : GetUnits()) {
            if (CHqGrid* grid = GetGrid(unit)) {
                constexpr int price = 6;
                grid->SetSortColumn(price);
                grid->SortRows();
                grid->Redraw();
            }
        }
    }

    // googletest makes a new fixture for each test, so each one starts from the same seed and does
    // not depend on which ran before.
    std::mt19937 m_chance { static_cast<unsigned>(GetNumber("SEED", 1)) };
    // Empty until Begin has run; Play draws from it.
    IndexList m_shares;
};

TEST_F(RandomOrders, AreForTheChosenRowOfAListAlone)
{
    Begin();
    Play(60, [this] { frame->SendMessage(WM_COMMAND, CommandFavorites); });
}

TEST_F(RandomOrders, AreForWhatTheChartsShowBesideLists)
{
    const std::string favorites = "HQGRID_UNIT UnitStyle=HQGRID_ZX", all = "HQGRID_UNIT UnitStyle=HQGRID_ALL", chart = "FXT_UNIT";
    const std::string ofAnotherGroup = " ShowGpNo=2 HowToSplit=-1";
    // Each space becomes a line break when the file is written, so one string holds the type of a
    // unit and its further settings.
    const std::vector<std::string> layouts[] = {
        { favorites, chart },
        { "ZHSORT_UNIT", chart },
        { "BIGVOL_UNIT", chart },
        { "RADAR_UNIT", chart },
        { favorites, all, chart },
        { favorites, chart, all + ofAnotherGroup, chart + ofAnotherGroup + " SplitWhich=1" },
    };
    files::CreateFolder(market.UserFile("pad"));
    for (int number = 0; const auto& units : layouts) {
        // UnitNum comes from the list, so a unit added to a layout above needs no change here.
        std::string file = text::Format("[DEAFULTGP]\nUnitNum=%zu\nGPSetCode_Code1=1_600000\nGPSetCode_Code2=0_000001\n", units.size());
        // The first unit of the first layout becomes the lines UnitType=HQGRID_UNIT and
        // UnitStyle=HQGRID_ZX under the name of step 0.
        for (int step = 0; const std::string& unit : units)
            file += "\n[" + GetStepName(step++) + "]\nUnitType=" + text::Replace(unit, " ", "\n") + "\n";
        // The number of the file is the place of the layout in the array, and the loop below adds
        // the same number to the first command: pad\0.sp belongs to CommandFirstCustomLayout
        // itself.
        files::Replace(market.UserFile(text::Format("pad\\%d.sp", number++)), file);
    }
    Begin();
    // Each layout gets its own 12 steps, the first of which opens it; STEPS replaces the 12 for
    // each layout, not for all together.
    for (int number = 0; number < std::ssize(layouts) && !HasFailure(); ++number) {
        SCOPED_TRACE(layouts[number].front());
        Play(12, [&] { frame->SendMessage(WM_COMMAND, static_cast<WPARAM>(CommandFirstCustomLayout + number)); });
    }
}

} // namespace
