/*
 * Checks the services a program takes from its system: secrets, settings, modules, the clock and
 * the start of other programs. Each test works on real files in a temporary folder, and settings
 * are led there through an environment variable. Started scripts run on their own, so they answer
 * through a file that WaitForText polls for. The clock and the environment belong to the whole
 * process, which is why the tests put them back.
 */
#include "platform/base/Clock.h"
#include "platform/base/Files.h"
#include "platform/base/Modules.h"
#include "platform/base/OwnFolders.h"
#include "platform/base/Programs.h"
#include "platform/base/Registry.h"
#include "platform/base/ReplacedProgram.h"
#include "platform/base/Secrets.h"
#include "platform/base/Text.h"
#include "tests/EnvironmentVariable.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <unistd.h>

#include <future>

namespace
{

// The user's own folder, moved to a fresh place for one test.
struct UserFolder
{
    // Must stand before variable, whose initializer takes its path; at the end variable goes
    // first, while the folder is still there.
    const CTemporaryFolder folder;
    const CEnvironmentVariable variable { "XDG_CONFIG_HOME", folder.Native() };
};

// What a started script left behind, as soon as it is done.
std::string WaitForText(const std::string& file)
{
    // 30'000 turns of a millisecond limit the wait to about half a minute, after which a missing
    // file reads as "nothing" and the comparison fails instead of hanging.
    for (int turn = 0; turn < 30'000 && !files::Exists(file); ++turn)
        usleep(1000);
    return files::Read(file).value_or("nothing");
}

int Twice(int number) { return 2 * number; }
const modules::CRegistration registration("TestModule.DLL", { modules::Export("Twice", Twice) });

} // namespace

TEST(Secrets, OnlyThisUserReadsThem)
{
    const UserFolder user;
    // The length 7 keeps the null inside: two GBK characters of two bytes, the null, '=' and 'x'.
    // Without it the text would end after four bytes.
    const std::string secret("密码\0=x", 7);
    const std::string kept = secrets::Protect(secret);
    ASSERT_FALSE(kept.empty());
    EXPECT_EQ(kept.find("\xC3\xDC"), std::string::npos);
    EXPECT_NE(secrets::Protect(secret), kept); // equal secrets don't show
    EXPECT_EQ(secrets::Reveal(kept), secret);
    const auto key = files::NativePath(files::UserConfigFolder() + "key");
    EXPECT_EQ(std::filesystem::status(key).permissions(), std::filesystem::perms(0600));

    std::string changed = kept;
    // Takes B where an A already stands, so that the text surely differs.
    changed[10] = changed[10] == 'A' ? 'B' : 'A';
    for (const std::string& wrong : { changed, kept.substr(0, 20), kept + "=", std::string("$1$"), std::string("plain"), std::string() })
        EXPECT_FALSE(secrets::Reveal(wrong)) << wrong;

    // What was kept under the old key is lost with it, but Protect must still be able to start
    // anew.
    ASSERT_TRUE(files::Replace(files::UserConfigFolder() + "key", "damaged"));
    EXPECT_FALSE(secrets::Reveal(kept));
    EXPECT_EQ(secrets::Reveal(secrets::Protect("new")), "new");
}

TEST(Registry, KeepsAnyBytes)
{
    const UserFolder user;
    EXPECT_FALSE(registry::GetText("Software\\Viewer", "Path"));
    // The values hold what could upset a text file: outer blanks, quotes, line breaks, a section
    // head, and characters whose second bytes are '\' and '['. They are read back in another case
    // than they were written.
    for (const std::string& value : { std::string(" \"a\" "), std::string("a\r\n[x]\r\nb=%41"), std::string(), std::string("誠乕") }) {
        ASSERT_TRUE(registry::SetText("Software\\[x]", "a=b", value));
        EXPECT_EQ(registry::GetText("software\\[X]", "A=B"), value);
    }
    EXPECT_TRUE(registry::DeleteValue("Software\\[x]", "a=b"));
    EXPECT_FALSE(registry::GetText("Software\\[x]", "a=b"));
}

TEST(Modules, AreFoundByName)
{
    // Neither the folder nor the case of the name matters for a registered module, whereas a
    // function's name must match exactly.
    const HMODULE module = LoadLibrary("C:\\install\\testmodule.dll");
    ASSERT_TRUE(module);
    const auto twice = GetProcAddressAs<int (*)(int)>(module, "Twice");
    ASSERT_TRUE(twice);
    EXPECT_EQ(twice(21), 42);
    EXPECT_FALSE(GetProcAddress(module, "twice"));
    EXPECT_TRUE(FreeLibrary(module));
    EXPECT_FALSE(FreeLibrary(module));

    const CTemporaryFolder folder;
    // Broken.dll leads to the lower-case broken.so, so this load fails on the content and the next
    // one on the absence of a file.
    ASSERT_TRUE(files::Replace(folder / "broken.so", "no library"));
    EXPECT_FALSE(LoadLibrary(folder / "Broken.dll"));
    EXPECT_FALSE(LoadLibrary("missing.dll"));
    EXPECT_FALSE(LoadLibrary(""));
    EXPECT_FALSE(GetProcAddress(nullptr, "x"));
    EXPECT_FALSE(FreeLibrary(nullptr));

    // Any library of the machine will do for one that lies in a folder.
    std::filesystem::path library;
    for (const char* there : { "/usr/lib/x86_64-linux-gnu/libz.so.1", "/usr/lib/aarch64-linux-gnu/libz.so.1" })
        if (std::filesystem::exists(there))
            library = there;
    if (library.empty())
        GTEST_SKIP() << "no library to load";
    // Packed.dll must also be found under its name with lib in front.
    std::filesystem::copy_file(library, folder.Native() / "libpacked.so");
    const HMODULE loaded = LoadLibrary(folder / "Packed.dll");
    ASSERT_TRUE(loaded);
    EXPECT_TRUE(GetProcAddress(loaded, "zlibVersion"));
    EXPECT_TRUE(FreeLibrary(loaded));
    EXPECT_FALSE(GetProcAddress(loaded, "zlibVersion"));

    // What lies where the user has started the program may be anybody's.
    std::filesystem::create_directory(folder.Native() / "parts");
    std::filesystem::copy_file(library, folder.Native() / "parts" / "other.so");
    const std::filesystem::path before = std::filesystem::current_path();
    std::filesystem::current_path(folder.Native());
    // The same file is refused by a relative path and loaded by its full one, so the current
    // folder alone decides nothing.
    EXPECT_FALSE(LoadLibrary("parts\\Other.dll"));
    std::filesystem::current_path(before);
    EXPECT_TRUE(LoadLibrary(folder / "parts\\Other.dll"));

    // An update takes its place, while its code stays in memory.
    EXPECT_FALSE(modules::IsReplaced(folder.Native()));
    std::filesystem::copy_file(library, folder.Native() / "new");
    // A rename puts another file under the name and leaves the old one's bytes as they are for
    // those who have it mapped; copying over it would change them.
    std::filesystem::rename(folder.Native() / "new", folder.Native() / "libpacked.so");
    EXPECT_TRUE(modules::IsReplaced(folder.Native()));
}

TEST(Clock, StandsStillForATest)
{
    {
        // In this notation the sign is turned round: -8 lies eight hours east of Greenwich. tzset
        // makes the C library read the variable again.
        const CEnvironmentVariable zone("TZ", "CST-8");
        tzset();
        // Set in milliseconds, while Now counts seconds. 01:30:05 in Greenwich becomes 09:30:05
        // here, and as a plain number that is 93005.
        clocks::SetForTest(1'704'159'005'250); // 2024-01-02 09:30:05.250 in Beijing
        EXPECT_EQ(clocks::Today(), 20240102);
        EXPECT_EQ(clocks::TimeNow(), 93005);
        SYSTEMTIME time;
        GetLocalTime(&time);
        EXPECT_EQ(time.wDayOfWeek, 2);
        EXPECT_EQ(time.wMilliseconds, 250);
    }
    // Comes after the block, when zone is gone, so that later tests don't keep its hours.
    tzset();
    clocks::SetForTest({});
    EXPECT_GT(clocks::Now(), 1'704'159'005);
}

TEST(Programs, GetTheirArgumentsAsTheyAre)
{
    const CTemporaryFolder folder;
    const auto makeScript = [&](const char* name, const char* text) {
        ASSERT_TRUE(files::Replace(folder / name, text));
        std::filesystem::permissions(files::NativePath(folder / name), std::filesystem::perms(0755));
    };
    // Written under another name and then moved, so that whoever waits for started never reads
    // half of it.
    makeScript("Tool", "#!/bin/sh\necho \"$PWD|$1|$2\" > started.new; mv started.new started");
    // The file is called Tool, yet tool finds it. $(id) and the blanks must arrive as they are, in
    // a single argument.
    EXPECT_TRUE(StartProgram(folder / "tool", { "$(id); a b", "股" }));
    EXPECT_EQ(WaitForText(folder / "started"), folder.Native().native() + "|$(id); a b|" + text::ToUtf8("股") + "\n");
    EXPECT_FALSE(StartProgram(folder / "missing"));

    makeScript("xdg-open", "#!/bin/sh\ncd \"${0%/*}\"; echo \"$1\" > opened.new; mv opened.new opened");
    // The folder comes first, so that the script is found before the machine's own xdg-open.
    const CEnvironmentVariable path("PATH", folder.Native().native() + ":" + std::getenv("PATH"));
    ASSERT_TRUE(files::Replace(folder / "a b.txt", "x"));
    ASSERT_TRUE(files::Replace(folder / "evil.desktop", "x"));
    // An address is passed on unchanged, but a file's path in the spelling it has on disk: A B.txt
    // becomes a b.txt.
    for (const auto& [target, opened] : { std::pair { std::string("HTTP://a.test/?q=$(id)"), std::string("HTTP://a.test/?q=$(id)") },
             { folder / "A B.txt", (folder.Native() / "a b.txt").native() } }) {
        EXPECT_TRUE(OpenThroughDesktop(target));
        EXPECT_EQ(WaitForText(folder / "opened"), opened + "\n");
        // Otherwise the next turn would find this answer and not wait for its own.
        files::Delete(folder / "opened");
    }
    for (const std::string& refused : { folder / "tool", folder / "evil.desktop", folder / "missing", std::string("file:///etc/passwd"),
             std::string("javascript:1"), std::string("--help"), std::string() })
        EXPECT_FALSE(OpenThroughDesktop(refused)) << refused;

    makeScript("xdg-open", "#!/bin/sh\nexit 3"); // it knows no program for the file
    std::promise<void> told;
    // The start itself succeeds, hence true; that the script failed is only known later and told
    // through the callback.
    EXPECT_TRUE(OpenThroughDesktop(folder / "a b.txt", [&told] { told.set_value(); }));
    EXPECT_EQ(told.get_future().wait_for(std::chrono::seconds(30)), std::future_status::ready);
}
