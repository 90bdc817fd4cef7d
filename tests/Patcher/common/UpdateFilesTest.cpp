/*
 * Checks how an update is read, judged and put in place: the reply's text, the order of versions,
 * signatures, file names and finally the swap of files. The swap tests start from Downloaded, a
 * folder of version 1 with the new files lying beside the old ones, and compare its one-line
 * description with Old or New. The last test kills a child process in the middle of that same
 * installation, and a fresh CFileSwap must then bring the folder to one of these two states.
 */
#include "Patcher/common/FileSwap.h"
#include "Patcher/common/Installation.h"
#include "Patcher/common/Signature.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <sys/ptrace.h>
#include <sys/wait.h>

namespace
{

namespace fs = std::filesystem;
using Names = std::vector<std::string>;

TEST(UpdateReply, ListsEachFileOnce)
{
    // A star ends a name, except where the name would be empty: "a**b" gives "a" and "*b". Bars
    // after the second belong to the names. Duplicates are found without regard to case or the
    // kind of slash, so "A|B" and "SUB/C" add nothing to "a|b" and "sub\c".
    const std::pair<const char*, Names> cases[] = {
        { "2| 10x|a", { "a" } },
        { "2|10|a*b*", { "a", "b" } },
        { "2|10|a|b*sub\\c*A|B*SUB/C", { "a|b", "sub/c" } },
        { "2|10|*a*b", { "*a*b" } },
        { "2|10|a**b", { "a", "*b" } },
        { "2|10|誠*弢", { "誠", "弢" } }, // their second bytes are "\" and "|"
    };
    for (const auto& [text, names] : cases) {
        const std::optional<UpdateReply> reply = ParseUpdateReply(text);
        ASSERT_TRUE(reply) << text;
        EXPECT_EQ(reply->version, "2");
        EXPECT_EQ(reply->totalBytes, 10);
        EXPECT_EQ(reply->names, names) << text;
    }
    // Refused are a version that is "0", empty or holds a control character, and a reply without a
    // single name.
    for (const char* text : { "", "0|1|a", "<html>", "2|10", "2|10|", "|10|a", "2\x01|10|a" })
        EXPECT_FALSE(ParseUpdateReply(text)) << text;
}

TEST(Version, IsNewerByItsNumbers)
{
    // Parts compare as numbers, not as text: 1.10 comes after 1.9. Each neighbouring pair is asked
    // both ways, and a version is not newer than itself.
    const char* rising[] = { "0", "1", "1.9", "1.10", "1.10.1", "V2.0", "2.1 beta 2", "20261228.093000" };
    for (size_t i = 1; i < std::size(rising); ++i) {
        EXPECT_TRUE(IsNewerVersion(rising[i], rising[i - 1])) << rising[i];
        EXPECT_FALSE(IsNewerVersion(rising[i - 1], rising[i]) || IsNewerVersion(rising[i], rising[i])) << rising[i];
    }
}

TEST(Signature, HoldsForOneContentNameVersionAndKey)
{
    const CTemporaryFolder folder;
    const std::string path = folder / "file", other = folder / "other";
    files::Replace(path, std::string(100000, 'a'));
    // As long as the first file and different in its last byte alone, so a signature that covered
    // just the beginning or the size would pass wrongly.
    files::Replace(other, std::string(99999, 'a') + 'b');
    const SigningKeys keys = MakeSigningKeys();
    const std::string signature = SignFile({ "1.2", "a.dll", path }, keys.privateKey);

    EXPECT_TRUE(IsSignedFile({ "1.2", "a.dll", path }, signature, keys.publicKey));
    // The last one moves a character from the version to the name: "1." + "2a.dll" and "1.2" +
    // "a.dll" join to the same text, so the border between the two has to be signed as well.
    const VersionFile forged[] = { { "1.2", "a.dll", other }, { "1.2", "b.dll", path }, { "1.3", "a.dll", path },
        { "1.", "2a.dll", path } };
    for (const VersionFile& file : forged)
        EXPECT_FALSE(IsSignedFile(file, signature, keys.publicKey));
    for (const std::string& key : { MakeSigningKeys().publicKey, std::string(), std::string(64, 'x') })
        EXPECT_FALSE(IsSignedFile({ "1.2", "a.dll", path }, signature, key));
}

TEST(FileSwap, TakesNoNameThatLeadsOutOfTheFolder)
{
    const CTemporaryFolder folder;
    fs::create_directory_symlink("/tmp", folder.Native() / "away");
    fs::create_symlink("/tmp/nothing", folder.Native() / "trap.bak");
    for (const char* name : { "a.dll", "new/folder/行情.htm", "a..b" })
        EXPECT_TRUE(IsInstallableName(folder.Path(), name)) << name;
    // "trap" is refused although nothing has that name, because the link trap.bak lies where its
    // backup would go. "AWAY/a" shows that a link is found in any case of letters. Two dots count
    // as a step upwards only when they are a whole part of the path, so "a..b" passes above.
    for (const char* name :
        { "", "..", "../a", "a/../../b", "..\\a", "/etc/a", "C:a", "a/", "a\nb", "away", "AWAY/a", "trap", "a.BAK", "update.swap" })
        EXPECT_FALSE(IsInstallableName(folder.Path(), name)) << name;
}

// Version 1, with the files of version 2 downloaded.
struct Downloaded
{
    // "added" has no old file, so one installation covers both replacing and creating. Its content
    // starts with "#!", which is what earns it the right to run in the test below.
    Downloaded()
    {
        files::Replace(folder / UpdateSettingsFile, "[Setting]\r\nVerNo=1\r\n");
        files::Replace(folder / "program", "old");
        files::Replace(folder / "last", "old");
        fs::permissions(folder.Native() / "program", fs::perms::owner_all);
        for (const std::string& name : update.names)
            files::Replace(folder / name + DownloadEnding, name == "added" ? "#!new" : "new");
    }
    std::string Describe() const
    {
        // The version, then the content of each file in the order of update.names, with "-" for
        // one that cannot be read. Old and New below are written in this form and must change with
        // it.
        std::string words = ReadUpdateSettings(folder.Path()).version;
        for (const std::string& name : update.names)
            words += " " + files::Read(folder / name).value_or("-");
        return words;
    }
    // The CFileSwap ends with this statement, so the next one on the same folder does not find it
    // busy.
    bool Install() const { return CFileSwap(folder.Path()).Install(update); }

    static constexpr char Old[] = "1 old - old", New[] = "2 new #!new new";
    const CTemporaryFolder folder;
    const UpdateReply update { "2", 0, { "program", "added", "last" } };
};

TEST(FileSwap, KeepsRightsAndLeavesNothingBehind)
{
    const Downloaded installation;
    EXPECT_TRUE(installation.Install());
    EXPECT_EQ(installation.Describe(), Downloaded::New);
    EXPECT_EQ(fs::status(installation.folder.Native() / "program").permissions(), fs::perms::owner_all);
    EXPECT_NE(fs::status(installation.folder.Native() / "added").permissions() & fs::perms::owner_exec, fs::perms::none);
    // The settings and the three files. A download, backup or plan left behind would make it five.
    EXPECT_EQ(std::distance(fs::directory_iterator(installation.folder.Native()), {}), 4);
}

TEST(FileSwap, GoesBackWhenAFileOrTheVersionCannotBeWritten)
{
    const Downloaded blocked;
    // A folder in the place of "last" cannot be replaced by a file. The final "-" in the
    // description is that folder; "program" must be old again and "added" gone.
    files::Delete(blocked.folder / "last");
    files::CreateFolder(blocked.folder / "last");
    EXPECT_FALSE(blocked.Install());
    EXPECT_EQ(blocked.Describe(), "1 old - -");
    EXPECT_FALSE(CFileSwap(blocked.folder.Path()).IsInterrupted());

    const Downloaded guarded;
    files::SetReadOnly(guarded.folder / UpdateSettingsFile, true);
    EXPECT_FALSE(guarded.Install());
    EXPECT_EQ(guarded.Describe(), Downloaded::Old);
}

TEST(FileSwap, KeepsItsServiceAndKeyWhenTheVersionBringsSettings)
{
    // The new version brings a settings file of its own. The version number must come from the
    // update, 2 and not the shipped 1, while the server and the key stay those of the
    // installation.
    constexpr char known[] = "[Setting]\r\nVerNo=1\r\nSvrUrl=https://known\r\nPublicKey=ab\r\n";
    constexpr char shipped[] = "[Setting]\r\nVerNo=1\r\nSvrUrl=127.0.0.1\r\nPublicKey=\r\n";
    for (const bool wasCutOff : { false, true }) {
        const CTemporaryFolder folder;
        const std::string settings = folder / UpdateSettingsFile;
        const UpdateReply update { "2", 0, { UpdateSettingsFile } };
        files::Replace(settings, wasCutOff ? shipped : known);
        // The cut-off case is laid out by hand as a kill would leave it: the shipped settings
        // already in place, the known ones set aside as ".replaced", and the plan still there to
        // tell that the swap is unfinished.
        files::Replace(wasCutOff ? settings + ".replaced" : settings + DownloadEnding, wasCutOff ? known : shipped);
        if (wasCutOff)
            files::Replace(folder / SwapPlanFile, FormatUpdateReply(update));

        CFileSwap swap(folder.Path());
        EXPECT_TRUE(wasCutOff ? swap.FinishInterrupted() : swap.Install(update));
        const UpdateSettings now = ReadUpdateSettings(folder.Path());
        EXPECT_EQ(now.version + " " + now.server + " " + now.publicKey, "2 https://known ab");
    }
}

// Lets a process install, and kills it at one of its stops before and after a system call. False when it was done before.
bool KillAfter(int stops, const Downloaded& installation)
{
    // The child works on the same folder on disk. It leaves by _exit, which runs no destructors,
    // or it would delete the folder under the parent.
    const pid_t child = fork();
    if (child == 0) {
        ptrace(PTRACE_TRACEME, 0, nullptr, nullptr);
        // Stops the child before it installs, so that the parent can follow it from the first
        // system call on.
        raise(SIGSTOP);
        installation.Install();
        _exit(0);
    }
    int status = 0;
    // The SIGSTOP is stop 0; after it, odd stops are entries to system calls and even ones are
    // exits. With stops = 2 the child passes stop 0 and the first entry, and dies at that call's
    // exit, when the counter goes to -1. After the kill, waitpid reports a signal instead of a
    // stop and the loop ends.
    while (waitpid(child, &status, WUNTRACED) == child && WIFSTOPPED(status)) {
        if (stops-- == 0 || ptrace(PTRACE_SYSCALL, child, nullptr, nullptr) != 0)
            kill(child, SIGKILL);
    }
    // A child that finished by itself was not signalled, and one killed because ptrace failed has
    // not counted down to -1. Both give false.
    return WIFSIGNALED(status) && stops == -1;
}

TEST(FileSwap, KilledAtAnyMomentEndsAsOneWholeVersion)
{
    for (const bool goesBack : { false, true }) {
        int mixed = 0;
        // Steps of two kill after completed calls. An entry would add nothing, since the disk is
        // then as the previous call left it. The loop ends when the child finishes before its stop
        // is reached.
        for (int stops = 0;; stops += 2) {
            const Downloaded installation;
            // With read-only settings the version cannot be written, so the kills also hit the way
            // back to the old files.
            files::SetReadOnly(installation.folder / UpdateSettingsFile, goesBack);
            if (!KillAfter(stops, installation))
                break;
            const auto isWhole = [&] { return installation.Describe() == Downloaded::Old || installation.Describe() == Downloaded::New; };
            // Counted before the repair. Without one mixed state, the sweep would have proved
            // nothing about FinishInterrupted.
            mixed += !isWhole();
            CFileSwap(installation.folder.Path()).FinishInterrupted();
            ASSERT_TRUE(isWhole()) << installation.Describe() << " after " << stops;
        }
        EXPECT_GT(mixed, 0) << "no kill hit the swap itself";
    }
}

} // namespace
