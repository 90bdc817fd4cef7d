/*
 * Checks what happens before the main window exists: reading the command line, blotting out the
 * account in it, choosing the user's folders and locking them against a second program. The first
 * two tests are plain calls on strings. The other two fork, because rights, environment, folder
 * globals and the lock belong to a whole process. A child can't report through gtest, so it
 * answers by its exit status or a byte in a pipe, and the parent does the expecting.
 */
#include "data/shell/StartOptions.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/MainSettings.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/UserFiles.h"
#include "tests/FullDisk.h"
#include "tests/ReadByOthers.h"
#include "tests/TemporaryFolder.h"

#include <sys/wait.h>
#include <unistd.h>

namespace
{

TEST(StartOptions, AccountsAreTakenFromTheCommandLine)
{
    // The first bar ends the user's name and later bars belong to the password, so "王小明|a|b" gives
    // "王小明" and "a|b".
    const StartOptions options = ReadStartOptions({ "nodetect", "externzh:王小明|a|b", "tour=/tmp/x" });
    EXPECT_TRUE(options.canRunTwice);
    EXPECT_EQ(options.user, "王小明");
    EXPECT_EQ(options.password, "a|b");
    EXPECT_EQ(options.tour, "/tmp/x");
}

TEST(StartOptions, ThePasswordLeavesTheListOfProcesses)
{
    // Arrays instead of literals, since HideAccount overwrites the characters where they stand.
    char program[] = "data", caller[] = "externzh:zhang|secret", other[] = "nodetect";
    char* commandLine[] = { program, caller, other };
    HideAccount(commandLine);
    // One star for each byte behind the colon: 5 for the name, 1 for the bar and 6 for the
    // password make 12.
    EXPECT_STREQ(caller, "externzh:************");
    EXPECT_STREQ(other, "nodetect");
}

// In a process of its own, which gives up the right to write everywhere.
TEST(StartOptions, OnlyRightsDecideWhereTheUsersFilesLie)
{
    using std::filesystem::perms;
    // 0777 without 0222 is 0555: the folder can still be entered and listed, but nothing can be
    // made in it.
    constexpr perms readOnly = perms::all & ~(perms::owner_write | perms::group_write | perms::others_write);
    const struct
    {
        // An empty user means that T0002 doesn't exist beforehand; otherwise the value is its
        // mode.
        perms install;
        std::optional<perms> user;
        const char* userFolder;
        const char* history;
        bool isHisOwn = false; // and locked
    } cases[] = {
        { perms::all, {}, "install\\T0002\\", "install\\vipdoc\\" },
        { readOnly, {}, "terminal\\T0002\\", "terminal\\vipdoc\\" },
        { readOnly, perms::all, "install\\T0002\\", "terminal\\vipdoc\\" },
        { perms::all, readOnly, "terminal\\T0002\\", "terminal\\vipdoc\\" },
        { perms::all, readOnly, "install\\T0002\\", "install\\vipdoc\\", true },
        { readOnly, readOnly, "install\\T0002\\", "install\\vipdoc\\", true }, // tables live in memory, until the end
    };
    constexpr uid_t nobody = 65534;
    // Root passes over permission bits, so the modes below mean something only once the child has
    // become nobody.
    const bool isRoot = ::geteuid() == 0;
    for (const auto& one : cases) {
        // Without root the tester owns whatever he makes, so a locked T0002 of somebody else needs
        // a run as root. An empty user is unequal to readOnly and isn't skipped.
        if (one.user == readOnly && !one.isHisOwn && !isRoot)
            continue; // nobody else's folder can be made
        const CTemporaryFolder folder;
        ASSERT_TRUE(files::CreateFolder(folder / (one.user ? "install\\T0002" : "install")));
        if (one.user)
            std::filesystem::permissions(folder.Native() / "install/T0002", *one.user);
        if (one.isHisOwn && isRoot) {
            // The child runs as nobody, so its "own" folder has to be handed over before the fork.
            ASSERT_EQ(::chown((folder.Native() / "install/T0002").c_str(), nobody, nobody), 0);
        }
        // Comes after T0002 is made, because a read-only install would refuse a new folder to
        // anyone but root.
        std::filesystem::permissions(folder.Native() / "install", one.install);
        // The child may be another user than the one who made this folder, and it has to create
        // terminal and more in it.
        std::filesystem::permissions(folder.Native(), perms::all);
        const pid_t child = ::fork();
        // Each way out of this branch is _exit, which runs no destructors: the child's copy of
        // folder doesn't touch the directory that the parent still uses.
        if (child == 0) {
            if (isRoot && ::setuid(nobody) != 0)
                ::_exit(2);
            ::setenv("XDG_DATA_HOME", folder.Native().c_str(), 1);
            ::setenv("XDG_RUNTIME_DIR", folder.Native().c_str(), 1);
            const auto left = folder.Native() / "terminal-caches.killed"; // by a program that could not clear up
            std::filesystem::create_directory(left);
            std::filesystem::create_directories(folder.Native() / "terminal/install"); // by a pack of somebody else's
            files::Replace(folder / "terminal\\install\\revazez.dll", "[EXTERN]\nAlongPathFile=a\n");
            bool isWritable;
            {
                // Lasts for this call alone. FindFolders must still return true in the cases
                // without isHisOwn, while the table below is written after the block has ended.
                const CFullDisk full;
                isWritable = FindFolders(folder / "install\\");
            }
            struct stat user
            {};
            // Privacy is asked only of a folder that belongs to this process; one of another user
            // has the mode that the case gave it.
            const bool isOwn = ::stat(files::NativePath(g_strUserPath).c_str(), &user) == 0 && user.st_uid == ::geteuid();
            const std::string table = g_strUserPath + "hq_cache\\szex.tnf";
            const bool servesTables = files::Replace(table, "rows") && files::Read(table) == "rows";
            // Resolved before LeaveUserFolder, so that the later check looks at the very file that
            // served the table, even if the path would lead elsewhere by then.
            const auto place = files::NativePath(table);
            const bool takesForeign = ini::Has(EditionFile(), "EXTERN", "AlongPathFile")
                || userfiles::WritablePath(g_strHomePath + "webs\\").starts_with(folder / "terminal\\");
            // What is checked after this call depends on isWritable. If true, the table and the
            // folder left by the killed program must both still be there; if false, both must be
            // gone. The child exits with 0 when everything holds and with 1 otherwise.
            LeaveUserFolder();
            ::_exit(g_strUserPath != folder / one.userFolder || g_strHistoryPath != folder / one.history || isWritable == one.isHisOwn
                || (isOwn && IsReadByOthers(g_strUserPath)) || !servesTables || takesForeign || files::Exists(table) != isWritable
                || std::filesystem::exists(place) != isWritable || std::filesystem::exists(left) != isWritable);
        }
        // Starts as a failure, so a wait that fails isn't taken for success.
        int status = -1;
        ::waitpid(child, &status, 0);
        // This is the raw wait status: a failed check shows as 256, a failed setuid as 512. The
        // number printed behind it is the index of the case.
        EXPECT_EQ(status, 0) << &one - cases;
        // T0002 can be removed only while its parent is writable, so the right comes back before
        // folder goes out of scope.
        std::filesystem::permissions(folder.Native() / "install", perms::all);
    }
}

// The lock goes with its program, however that ends.
TEST(StartOptions, ASecondProgramCallsTheFirstToTheFront)
{
    CTemporaryFolder folder;
    SetFolders(folder / "install", folder / "user");
    ASSERT_TRUE(files::CreateFolder(g_strUserPath));
    // The first pipe tells the parent that the child has tried the lock; the second keeps the
    // child alive until the parent closes its end.
    int ready[2], end[2];
    ASSERT_EQ(::pipe(ready) | ::pipe(end), 0);
    const pid_t first = ::fork();
    if (first == 0) {
        // The result travels as one byte. Afterwards the child closes its own copy of end[1]; with
        // that open, its read wouldn't see the end of the pipe when the parent closes the other
        // copy.
        char byte = TakeUserFolder();
        (void)!::write(ready[1], &byte, 1);
        ::close(end[1]);
        (void)!::read(end[0], &byte, 1);
        ::_exit(0);
    }
    char taken = 0;
    // Blocks until the child has tried, so the parent's own attempt can't come first.
    ASSERT_EQ(::read(ready[0], &taken, 1), 1);
    EXPECT_TRUE(taken);
    EXPECT_FALSE(TakeUserFolder());
    // The parent plays both sides here: the child sits in read and doesn't look for calls. The
    // first query uses the call up, so the second finds none.
    CallToFront();
    EXPECT_TRUE(WasCalledToFront());
    EXPECT_FALSE(WasCalledToFront());
    EXPECT_FALSE(FollowLastProgram()) << "it has come to the front";
    // This call stays unanswered, and the holder ends as its pipe closes. Now FollowLastProgram
    // has to say true, where it said false after an answered call.
    CallToFront();
    ::close(end[1]); // it ends, and doesn't answer any more
    EXPECT_TRUE(FollowLastProgram());
    LeaveUserFolder();
    ::waitpid(first, nullptr, 0);
    EXPECT_TRUE(TakeUserFolder());
    LeaveUserFolder();
}

} // namespace
