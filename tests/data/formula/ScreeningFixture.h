/*
 * Sets up what the screening tests share: a market, a robot for input, the formula engine and a
 * message box that answers by itself and keeps each text in told. Tests run a selection and hand
 * its hits to ExpectHits, which works out the expected ones share by share with Where. The shell's
 * functions are global; the fixture saves them before it changes them and puts them back at the
 * end.
 */
#pragma once

// The made-up market with the shipped formulas, and a user who agrees with every message.

#include "data/bridge/FormulaStart.h"
#include "data/formula/indicators/FormulaRun.h"
#include "data/store/LinkState.h"
#include "data/store/RefreshChecks.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/BlockCategories.h"
#include "data/store/history/BarFiles.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/Robot.h"
#include "tests/MadeMarket.h"
#include "tests/data/OwnFormula.h"

#include <gtest/gtest.h>

#include <source_location>

// A terminal that is online, and how its refresh of all quotes ends.
struct CRefreshThatEnds
{
    // The message to the frame is answered at once with the chosen end, so no real refresh runs.
    // The stamps are reset first, so that the quotes count as old and a refresh is asked for at
    // all.
    explicit CRefreshThatEnds(RefreshEnd end)
    {
        g_bHqConnected = 1;
        g_shell.isFrameShown = [] { return true; };
        g_shell.sendToFrame = [end](std::uint32_t, WPARAM, LPARAM) {
            g_quotesRefreshEnd = end;
            if (end != RefreshEnd::Complete)
                ResetRefreshStamps();
            return LRESULT(0);
        };
        ResetRefreshStamps();
    }
    // Leaves the two functions of the shell as they are; the fixture's destructor restores them,
    // so this object belongs inside such a test.
    ~CRefreshThatEnds()
    {
        g_bHqConnected = 0;
        g_quotesRefreshEnd = RefreshEnd::Complete;
        ResetRefreshStamps();
    }
};

class ScreeningFixture : public testing::Test
{
protected:
    ScreeningFixture()
    {
        g_shell.messageBox = [this](HWND, std::string_view text, std::uint32_t type, std::string_view) {
            told.emplace_back(text);
            return int { (type & MB_YESNO) == MB_YESNO ? IDYES : IDOK };
        };
        // Lets runs go on without a question about lacking day data. A test that wants the
        // question sets it to false.
        g_state.isDayDataComplete = true;
        InitFormulaEngine();
    }
    ~ScreeningFixture() override
    {
        // The message box holds a pointer to this fixture, so it has to go before the fixture
        // does.
        g_formulas.reset();
        g_shell = m_shellBefore;
    }

    using Days = std::vector<DayRecord>;

    static CodeRecord& Code(int index) { return *g_stockTable->GetCodeRecord(index); }
    static tag_INDEXINFO& Formula(int kind, const char* name) { return *g_formulas->GetIndexInfo(kind, name); }
    static IndexList Sorted(IndexList list) { return std::ranges::sort(list), list; }
    static IndexList Shares() { return Sorted(GetCategoryCodes(-1, CategoryAShares)); }

    // As they lie in the store.
    static Days DaysOf(const CodeRecord& code, int lastDate = MadeMarketDate)
    {
        Days days = g_stockTable->ReadLocalRecords(&code, 2000, PeriodDay);
        std::erase_if(days, [lastDate](const DayRecord& day) { return day.date > lastDate; });
        return days;
    }
    static float Close(const Days& days, size_t back = 0) { return days[days.size() - 1 - back].close; }
    // Needs count + 1 days, and the size is tested first because Close does not check its index.
    // Closes of 10, 11 and 12 have risen twice; 10, 11 and 11 have not, since an equal close is no
    // rise.
    static bool HasRisen(const Days& days, size_t count)
    {
        bool hasRisen = days.size() > count;
        for (size_t back = 0; hasRisen && back < count; ++back)
            hasRisen = Close(days, back) > Close(days, back + 1);
        return hasRisen;
    }

    static IndexList Where(const std::function<bool(const CodeRecord&)>& holds)
    {
        IndexList hits = Shares();
        std::erase_if(hits, [&](int index) { return !holds(Code(index)); });
        return hits;
    }
    // Two lists that are empty or hold everything would agree with almost any rule.
    static void ExpectHits(const IndexList& found, const std::function<bool(const CodeRecord&)>& rule,
        std::source_location where = std::source_location::current())
    {
        // The default argument is evaluated where ExpectHits is called, so a failure names the
        // line of the test.
        SCOPED_TRACE(where.line());
        const IndexList expected = Where(rule);
        EXPECT_EQ(Sorted(found), expected);
        EXPECT_GT(expected.size(), 0u);
        EXPECT_LT(expected.size(), Shares().size());
    }

    CMadeMarket market;
    CRobot robot;
    std::vector<std::string> told;

private:
    // Initialized before the constructor's body runs, so it holds the functions as they were
    // before the change.
    ShellServices m_shellBefore = g_shell;
};
