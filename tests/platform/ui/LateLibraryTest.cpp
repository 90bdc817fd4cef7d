/*
 * Registers a dialog and a menu under 90101 in the program, then loads and frees a library that
 * reports texts of its own. After each round the program must still find its own templates under
 * that number. A second test looks at which names the library exports and at a companion library
 * that outlives it.
 */
#include "platform/base/Modules.h"
#include "platform/ui/Ui.h"

#include <gtest/gtest.h>

namespace
{

constexpr int SharedNumber = 90101;

// The install folder is not there: the folder of that name beside the program is taken.
constexpr char LateSample[] = "C:\\install\\samples\\LateSample.dll";

const templates::Source g_source("LateLibraryTest.rc", R"(
90101 DIALOG 0, 0, 120, 40
CAPTION "the program's"
BEGIN
END

90101 MENU
BEGIN
    MENUITEM "the program's", 1
END
)");

} // namespace

TEST(LateLibrary, ShowsItsOwnDialogAndMenuAlsoAfterItWasFreed)
{
    // Created before the first load and kept open through both rounds.
    CDialog first;
    ASSERT_TRUE(first.Create(SharedNumber));

    // The second round would show anything the first load or free left behind.
    for (int round = 0; round < 2; ++round) {
        const HMODULE library = LoadLibrary(LateSample);
        const auto read = GetProcAddressAs<void (*)(std::string&, std::string&)>(library, "ReadOwnTemplates");
        ASSERT_TRUE(read);
        std::string caption, entry;
        read(caption, entry);
        EXPECT_EQ(caption, "库的对话框");
        EXPECT_EQ(entry, "库的菜单");
        EXPECT_TRUE(FreeLibrary(library));

        CDialog own;
        ASSERT_TRUE(own.Create(SharedNumber));
        EXPECT_EQ(own.GetWindowText(), "the program's");
        CMenu menu;
        ASSERT_TRUE(menu.LoadMenu(SharedNumber));
        EXPECT_EQ(menu.GetMenuString(0, MF_BYPOSITION), "the program's");
    }
}

TEST(LateLibrary, HidesAllButItsExportsAndMayRegisterAModule)
{
    const HMODULE library = LoadLibrary(LateSample);
    ASSERT_TRUE(library);
    EXPECT_FALSE(GetProcAddress(library, "g_lateCount"));
    // This is CountLate() as the Itanium C++ ABI spells it.
    EXPECT_FALSE(GetProcAddress(library, "_Z9CountLatev"));

    // The companion's handle is not freed here, so Seven must stay callable after the sample
    // library has gone.
    const auto seven = GetProcAddressAs<int (*)()>(LoadLibrary("LateCompanion.dll"), "Seven");
    EXPECT_TRUE(FreeLibrary(library));
    ASSERT_TRUE(seven);
    EXPECT_EQ(seven(), 7) << "its code is still there";
}
