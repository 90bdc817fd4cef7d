#include "data/bridge/TeModuleSet.h"
#include "data/pages/unit/UnitTypes.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Text.h"
#include "tests/MadeMarket.h"

namespace
{

// A plug-in that writes down what it hears.
std::string g_heard;
// Appends the word, each number after a space, and a semicolon: Hear("arrange", 200, 150, 4) adds
// "arrange 200 150 4;".
template <typename... Numbers>
int Hear(const char* what, Numbers... numbers)
{
    g_heard += what;
    ((g_heard += " " + std::to_string(numbers)), ...);
    g_heard += ";";
    return 1;
}
int GetInfo(TeModuleInfo* info)
{
    info->kind = TePageUnit;
    info->unitNumber = 98;
    text::SetField(info->name, "Heard");
    return 1;
}
int Nothing() { return 0; }
int ShowModule(HWND parent, char*, int instance) { return parent ? Hear("show", instance) : 0; }
int ArrangeWnd(int width, int height, int instance) { return Hear("arrange", width, height, instance); }
int ProcMsg(std::uint32_t message, WPARAM, LPARAM, int instance) { return Hear("message", message, instance); }
int ExitModule(int instance) { return Hear("exit", instance); }
int SetCode(short market, const char* code, int instance) { return Hear(code, market, instance); }
int SetScheme(SchemeColorRecord, SchemeFontRecord, int) { return 1; }

using modules::Export;
// The name must match the file that the test puts in the plug-in folder, since that file holds
// only a dash and has no functions of its own.
const modules::CRegistration registration("TE_Heard.dll", {
    Export("TE_GetModuleInfo", GetInfo), Export("TE_RegisterCallBack", Nothing), Export("TE_SetScheme", SetScheme), Export("TE_InitModule", Nothing),
    Export("TE_ShowFunc", Nothing), Export("TE_ShowModule", ShowModule), Export("TE_ArrangeWnd", ArrangeWnd), Export("TE_ProcMsg", ProcMsg),
    Export("TE_ExitModule", ExitModule), Export("TE_GetCurrentGPInfo", Nothing), Export("TE_SetCurrentGPCode", SetCode), Export("TE_UnInitModule", Nothing),
});

TEST(ExternUnit, GivesItsPlaceToThePlugIn)
{
    CMadeMarket market;
    files::CreateFolder(g_strHomePath + "GNPlugins");
    files::Replace(g_strHomePath + "GNPlugins\\TE_Heard.dll", "-");
    ASSERT_EQ(g_teModules.LoadAll(), 1);
    CWnd page;
    page.Create("Page", "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 600, 400), nullptr, 0);

    for (const int isCustomLayout : { 0, 1 }) {
        g_heard.clear();
        auto unit = MakeUnit({ .Host = &page, .UnitId = 3, .Type = 148, .HostOption = isCustomLayout });
        unit->ProcessMsg(WM_UNIT_PLACE, MAKELPARAM(10, 20), MAKELPARAM(200, 150));
        // This one must leave no entry in the log; only the next code does.
        unit->ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(-1), 0); // nothing to show
        unit->ProcessMsg(WM_UNIT_SETCODE, static_cast<WPARAM>(g_stockTable->GetCodeIndex("600000", 1)), 0);
        unit->ProcessMsg(WM_TIMER, 1, 0);
        CWnd* child = page.GetFirstChild();
        EXPECT_EQ(child->GetClientRect(), CRect(0, 0, 200, 150));

        // Too little room: the window hides, but the plug-in knows the size.
        unit->ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(119, 150));
        EXPECT_TRUE(child->GetClientRect().IsRectEmpty());
        unit->ProcessMsg(WM_PAINT, 0, 0);
        // Destroying the unit produces the final "exit" entry and removes the child window, so it
        // has to come before the comparison.
        unit.reset();
        EXPECT_FALSE(page.GetFirstChild());
        // For unit 3 the instance number is 4, or 104 with the host option set. No other number in
        // the log contains a 4, so the replacement touches instances only. 275 is WM_TIMER;
        // WM_PAINT leaves no entry.
        EXPECT_EQ(text::Replace(g_heard, isCustomLayout ? "104" : "4", "#"),
            "show #;arrange 200 150 #;600000 1 #;message 275 #;arrange 119 150 #;exit #;");
    }

    // One whose plug-in is not installed is empty.
    auto missing = MakeUnit({ .Host = &page, .UnitId = 0, .Type = 50 });
    ASSERT_TRUE(missing);
    missing->ProcessMsg(WM_UNIT_PLACE, 0, MAKELPARAM(200, 150));
    missing->ProcessMsg(WM_PAINT, 0, 0);
    missing->ProcessMsg(WM_TIMER, 1, 0);
    EXPECT_FALSE(page.GetFirstChild());
    g_teModules.Release();
}

} // namespace
