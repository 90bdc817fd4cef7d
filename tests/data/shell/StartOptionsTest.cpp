#include "data/shell/StartOptions.h"
#include "data/store/GlobalState.h"
#include "platform/base/Files.h"
#include "tests/TemporaryFolder.h"

#include <sys/wait.h>
#include <unistd.h>

namespace
{

TEST(StartOptions, AccountsAreTakenFromTheCommandLine)
{
    const StartOptions options = ReadStartOptions({ "nodetect", "externzh:王小明|a|b", "tour=/tmp/x" });
    EXPECT_TRUE(options.canRunTwice);
    EXPECT_EQ(options.user, "王小明");
    EXPECT_EQ(options.password, "a|b");
    EXPECT_EQ(options.tour, "/tmp/x");
}

// The lock goes with its program, however that ends.
TEST(StartOptions, ASecondProgramCallsTheFirstToTheFront)
{
    CTemporaryFolder folder;
    SetFolders(folder / "install", folder / "user");
    ASSERT_TRUE(files::CreateFolder(g_strUserPath));
    int ready[2], end[2];
    ASSERT_EQ(::pipe(ready) | ::pipe(end), 0);
    const pid_t first = ::fork();
    if (first == 0) {
        char byte = TakeUserFolder();
        (void)!::write(ready[1], &byte, 1);
        ::close(end[1]);
        (void)!::read(end[0], &byte, 1);
        ::_exit(0);
    }
    char taken = 0;
    ASSERT_EQ(::read(ready[0], &taken, 1), 1);
    EXPECT_TRUE(taken);
    EXPECT_FALSE(TakeUserFolder());
    CallToFront();
    EXPECT_TRUE(WasCalledToFront());
    EXPECT_FALSE(WasCalledToFront());
    ::close(end[1]);
    ::waitpid(first, nullptr, 0);
    EXPECT_TRUE(TakeUserFolder());
    LeaveUserFolder();
}

} // namespace
