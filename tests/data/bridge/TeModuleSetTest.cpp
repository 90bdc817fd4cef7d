/*
 * Loads made plug-ins from a temporary folder and checks which ones the set keeps, how they are
 * found again, and that start, scheme and end calls match in number. The made plug-ins share one
 * set of functions, so global counters tell how often these ran and a global list supplies their
 * descriptions in the order of asking. The last test loads the real instrument plug-in and drives
 * it in live windows.
 */
#include "data/bridge/TeModuleSet.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Text.h"
#include "platform/ui/Robot.h"
#include "tests/MadeMarket.h"

#include <gtest/gtest.h>

#include <map>

namespace
{

int Nothing() { return 0; }
// Counted over all plug-ins together, so the numbers expected are the kept plug-ins times the
// calls to each.
int g_inits = 0, g_ends = 0, g_schemes = 0;
COLORREF g_mark = 0;
int Init(const char*, const char*, int) { return ++g_inits; }
int End(int) { return ++g_ends; }
int SetScheme(SchemeColorRecord colors, SchemeFontRecord fonts, int)
{
    // The mark is taken only if words 18 and 19 agree; otherwise it is 0 and the test's comparison
    // fails.
    g_mark = colors.words[18] == colors.words[19] ? colors.words[18] : 0;
    EXPECT_EQ(text::Field(fonts.fonts[1].name), "宋体");
    return ++g_schemes;
}

// Every plug-in of the test is the same code; what it says of itself is told apart by the order in which they are asked.
std::vector<TeModuleInfo> g_infos;
// Must go back to 0 before each test, or the first plug-in would get a description from the middle
// of the list.
size_t g_asked = 0;
int GetInfo(TeModuleInfo* info)
{
    *info = g_infos[g_asked++ % g_infos.size()];
    return 1;
}

using modules::Export;
// Without isWhole the ending function is exported under another name, so that the entry the set
// needs is missing.
void Register(const std::string& name, bool isWhole = true)
{
    const modules::CRegistration registration(name, {
        Export("TE_GetModuleInfo", GetInfo), Export("TE_RegisterCallBack", Nothing), Export("TE_SetScheme", SetScheme), Export("TE_InitModule", Init),
        Export("TE_ShowFunc", Nothing), Export("TE_ShowModule", Nothing), Export("TE_ArrangeWnd", Nothing), Export("TE_ProcMsg", Nothing),
        Export("TE_ExitModule", Nothing), Export("TE_GetCurrentGPInfo", Nothing), Export("TE_SetCurrentGPCode", Nothing),
        Export(isWhole ? "TE_UnInitModule" : "TE_Other", End),
    });
}

// The number goes into unitNumber for a page unit and into pageSlot for other kinds; the field not
// used stays 0.
TeModuleInfo Info(int kind, const char* name, int number = 0)
{
    TeModuleInfo info {};
    info.kind = kind;
    text::SetField(info.name, name);
    (kind == TePageUnit ? info.unitNumber : info.pageSlot) = static_cast<std::int16_t>(number);
    return info;
}

class TeModules : public testing::Test
{
protected:
    void SetUp() override
    {
        SetFolders(folder.Path(), folder / "user");
        files::CreateFolder(folder / "GNPlugins");
        g_asked = g_inits = g_ends = g_schemes = 0;
    }
    // Plug-ins that lie in the folder, one for each description.
    int Load(std::vector<TeModuleInfo> infos)
    {
        g_infos = std::move(infos);
        for (size_t i = 0; i < g_infos.size(); ++i) {
            // Three digits keep the names in the order of their numbers, 002 before 010, so that
            // they can match the order of the descriptions.
            const std::string name = text::Format("TE_%03d.dll", static_cast<int>(i));
            static std::map<std::string, bool> known;
            // The exchange returns false the first time a name comes up, so each name is
            // registered once even when several tests load it.
            if (!std::exchange(known[name], true))
                Register(name);
            // The file only has to be there to be found; the functions come from the registration.
            files::Replace(folder / ("GNPlugins\\" + name), "-");
        }
        return set.LoadAll();
    }

    CTemporaryFolder folder;
    CTeModuleSet set;
};

TEST_F(TeModules, AreKeptWhenTheyDescribeThemselvesWell)
{
    EXPECT_EQ(set.LoadAll(), 0);
    const int loaded = Load({
        Info(TePageUnit, "Flow", 98),
        Info(TePageUnit, "flow", 5), // a name in another case
        Info(TePageUnit, "Outside", 99),
        Info(TePageUnit, "Low", -1), // no such unit
        Info(TePageUnit, "Taken", 98),
        Info(3, "Kind"),
        Info(TeFunctionPage, "Slot", 100),
        Info(TeFunctionPage, "Page", 7),
        Info(TeFunctionPage, "PageToo", 7),
        Info(TeMenuFunction, "Menu"),
        Info(TeMenuFunction, "Menu2"),
    });
    // Flow, Page, Menu and Menu2 remain. The others fall out for a name that differs only in case,
    // a unit outside the range or taken, an unknown kind, or a slot that is too high or taken.
    ASSERT_EQ(loaded, 4);
    // Unit 98 is known as 148 from here on: 50 is added, in the stored description too.
    EXPECT_STREQ(set.FindUnitModuleName(148), "Flow");
    EXPECT_FALSE(set.FindUnitModuleName(149));
    // The search is exact about case, although two names that differ only in case can't both be
    // loaded.
    EXPECT_FALSE(set.FindModuleByName("flow"));
    EXPECT_EQ(set.GetPositionInKind("Menu2", TeMenuFunction), 1);
    EXPECT_EQ(set.GetPositionInKind("Menu2", TeFunctionPage), -1);
    // Entries are numbered in the order of loading over all kinds, so Page is entry 1 but the
    // first of its own kind, and 4 is already past the end.
    EXPECT_EQ(set.FindModuleByKind(0, TeFunctionPage), set.GetEntry(1));
    EXPECT_FALSE(set.FindModuleByKind(1, TeFunctionPage));
    TeModuleInfo info;
    EXPECT_FALSE(set.GetModuleInfo(4, &info));
    ASSERT_TRUE(set.GetModuleInfo(0, &info));
    EXPECT_EQ(info.unitNumber, 148);

    // The seven that were refused were never started.
    EXPECT_EQ(g_inits, 4);
    EXPECT_EQ(g_mark, 37877u);
    set.ApplyScheme();
    // Four calls during loading and four more from ApplyScheme.
    EXPECT_EQ(g_schemes, 8);
    set.Release();
    EXPECT_EQ(g_ends, 4);
    EXPECT_FALSE(set.GetEntry(0));
}

TEST_F(TeModules, AreAHundredAtMost)
{
    std::vector<TeModuleInfo> infos;
    for (int i = 0; i < 101; ++i)
        infos.push_back(Info(TeMenuFunction, std::to_string(i).c_str()));
    EXPECT_EQ(Load(infos), 100);
    // The names run from "0" to "100", so the one left out is the last.
    EXPECT_FALSE(set.FindModuleByName("100"));
}

TEST_F(TeModules, LeaveOutOneThatCannotEnd)
{
    g_infos = { Info(TeMenuFunction, "Endless") };
    Register("TE_Endless.dll", false);
    files::Replace(folder / "GNPlugins\\TE_Endless.dll", "-");
    files::CreateFolder(folder / "GNPlugins\\TE_Folder.dll");
    files::Replace(folder / "GNPlugins\\TE_Text.dll", "no library");
    EXPECT_EQ(set.LoadAll(), 0);
    // The plug-in had already been started once when it was left out. The folder and the text file
    // have no functions to call and add nothing to the count.
    EXPECT_EQ(g_inits, 1);
}

// The one that comes with the program, as a page has it.
TEST(InstrumentPlugIn, ShowsTheInstrumentOfItsPlace)
{
    CMadeMarket market;
    std::error_code error;
    // Found from the place of the running test program, not from the working directory. If the
    // link can't be read, no exception is thrown and the copy below fails the test.
    const auto built = std::filesystem::read_symlink("/proc/self/exe", error).parent_path() / "bin/GNPlugins/TE_Instrument.dll";
    files::CreateFolder(g_strHomePath + "GNPlugins");
    ASSERT_TRUE(files::Copy(files::FromNativePath(built), g_strHomePath + "GNPlugins\\TE_Instrument.dll"));
    CTeModuleSet set;
    ASSERT_EQ(set.LoadAll(), 1);
    const TeModule& plugIn = *set.FindModuleByKind(0, TeMenuFunction);

    CWnd page;
    page.Create("Page", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 260, 160), nullptr, 0);
    char spare[260] = {}, code[260] = {};
    int shown = -1;
    // Before its window is shown, the plug-in has no instrument to tell of.
    EXPECT_FALSE(plugIn.TE_GetCurrentGPInfo(&shown, code, 4));
    ASSERT_TRUE(plugIn.TE_ShowModule(page.m_hWnd, spare, 4));
    // An unknown code is refused, and the next call shows that a good one is still accepted
    // afterwards.
    EXPECT_FALSE(plugIn.TE_SetCurrentGPCode(1, "xxxxxx", 4));
    EXPECT_TRUE(plugIn.TE_SetCurrentGPCode(1, "600000", 4));
    ASSERT_TRUE(plugIn.TE_GetCurrentGPInfo(&shown, code, 4));
    EXPECT_EQ(std::string(code) + "@" + std::to_string(shown), "600000@1");
    EXPECT_TRUE(page.GetFirstChild());
    plugIn.TE_ExitModule(4);
    // After the exit the same place number no longer has a window to arrange.
    EXPECT_FALSE(plugIn.TE_ArrangeWnd(10, 10, 4));

    struct : CWnd
    {
        // Keeps each character that is offered to the program and returns true, so that the
        // message goes no further.
        bool PreTranslateMessage(MSG* message) override
        {
            typed += static_cast<char>(message->wParam);
            return true;
        }
        std::string typed;
    } program;
    program.Create("Program", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 260, 160), nullptr, 0);
    CRobot robot;
    robot.Rest(); // the program is in front when the user calls it
    // Called as a function, the plug-in belongs to the program's window, and a key typed while it
    // is open must still reach the program.
    ASSERT_TRUE(plugIn.TE_ShowFunc(program.m_hWnd, 0, 0, 0));
    robot.Type("6");
    EXPECT_EQ(program.typed, "6");
}

} // namespace
