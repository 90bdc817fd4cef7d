/*
 * Looks up help texts in a small file under a temporary home path, which is put back at the end.
 */
#include "data/controls/HelpTexts.h"
#include "data/store/settings/GlobalState.h"
#include "platform/base/Files.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace
{

TEST(HelpTexts, AreFoundByTheBeginningOfTheirKey)
{
    const CTemporaryFolder folder;
    const std::string before = std::exchange(g_strHomePath, folder / "");
    files::Replace(g_strHomePath + "ihelp.dat", "#FUNC_abcolumns\r\nfirst\r\n#FUNC_DDE\r\nsecond\r\n##\r\n#FUNC_DKZ\r\nnever\r\n");
    // Case doesn't matter and the beginning is enough: ABCol finds abcolumns.
    EXPECT_EQ(FindHelpText("ABCol"), "first\r\n");
    EXPECT_TRUE(CanShowColumnHelp(3, 1));
    EXPECT_FALSE(CanShowColumnHelp(4, 1));
    EXPECT_FALSE(CanShowColumnHelp(0, 5));
    g_strHomePath = before;
}

} // namespace
