/*
 * Runs the whole updater against a real update service in the same process and checks its last
 * message, the files it leaves and the words it starts the client with. Installation holds both
 * sides: "newest" is the signed folder that the service offers, "folder" is the old program to be
 * updated. A test spoils one side, calls Update(), which shows the dialog until it is done, and
 * then WaitForStart(). Where the service itself does not matter, functions of the patcher are
 * replaced instead, and these reach the test through globals and statics because they capture
 * nothing.
 */
#include "Patcher/common/Signature.h"
#include "Update/UpdateDlg.h"
#include "services/UpdateService.h"
#include "tests/MessageBoxes.h"
#include "tests/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace
{

namespace fs = std::filesystem;
using Signatures = CUpdateService::Signatures;

// Set by the constructor of Installation and read by the download functions, so just one
// Installation may be in use at a time.
std::string g_folder;

// The real library downloads beside the test program; from there a way leads to the installation.
bool DownloadIntoInstallation(HWND window, std::string url, std::string name)
{
    // The library takes a name relative to the program's folder. From /a/bin to /tmp/x the way is
    // ../../tmp/x, and the file's name is put behind it.
    const fs::path way = fs::relative(files::NativePath(g_folder), files::NativePath(GetProgramFolder()));
    return LoadPatcher().downloadFile(window, url, files::FromNativePath(way) + "\\" + name);
}

struct Installation
{
    explicit Installation(Signatures signatures = Signatures::Right) : service(host, newest.Path(), signatures)
    {
        files::CreateFolder(newest / "webs");
        files::Replace(newest / "a.dll", std::string(30000, 'n'));
        files::Replace(newest / "webs\\公告 #1.htm", "new page");
        // Signing comes after the files are written, because it covers their content, and before
        // the host starts to offer them. An empty text means success.
        EXPECT_EQ(SignVersion(newest.Path(), "2.0", keys.privateKey), "");
        host.Start();

        g_folder = folder.Path();
        patcher.downloadFile = DownloadIntoInstallation;
        files::Replace(folder / "a.dll", "old");
        // Writes each argument in angle brackets, which shows where one ends and the next begins.
        // The file gets its final name by a rename, so whoever waits for "started" finds it
        // complete.
        files::Replace(folder / LauncherFile, "#!/bin/sh\nprintf '<%s>' \"$@\" > words; mv words started\n");
        fs::permissions(folder.Native() / LauncherFile, fs::perms::owner_all);
        Set("VerNo", "1.0");
        Set("SvrUrl", host.GetAddress());
        Set("PublicKey", keys.publicKey);
        // The quotes must hold "a b" together as one argument, and $c must arrive as it is, not
        // replaced by a shell variable.
        Set("StartExE", "LoginPad \"a b\" $c");
    }
    ~Installation() { host.Stop(); }

    void Set(const char* key, const std::string& value) { ini::SetText(folder / UpdateSettingsFile, "Setting", key, value); }

    // The last word of the updater.
    std::string Update()
    {
        const CWinApp app;
        CMessageBoxes boxes;
        CUpdateDlg(folder.Path(), patcher).DoModal();
        // A run has to speak exactly once. None or several boxes give a text that no test expects.
        return boxes.seen.size() == 1 ? boxes.seen.front() : "not one box";
    }
    // Gives "" when nothing started in time. Tests that do not need the words call it too, so that
    // the script has finished writing before its folder is removed.
    std::string WaitForStart()
    {
        const CWinApp app;
        CRobot().WaitUntil([this] { return files::Exists(folder / "started"); }, CMessageBoxes::Patience);
        return files::Read(folder / "started").value_or("");
    }
    bool IsOld() const { return files::Read(folder / "a.dll") == "old" && ReadUpdateSettings(folder.Path()).version == "1.0"; }
    bool HasDownloads() const
    {
        // Looks into subfolders as well, since one of the files belongs into "webs".
        return std::ranges::any_of(fs::recursive_directory_iterator(folder.Native()),
            [](const fs::directory_entry& file) { return file.path().extension() == DownloadEnding; });
    }

    // Leaves it to whoever listens there, as an https service is trusted.
    void TrustAnswer(std::string (*answer)(std::string, std::string))
    {
        Set("PublicKey", "");
        Set("SvrUrl", "https://update.test:8443/");
        patcher.getVersionInfo = answer;
    }

    // Members are built in this order: the service takes the host and the path of "newest", so
    // both must stay above it. It is also destroyed before them.
    const CTemporaryFolder folder, newest;
    const SigningKeys keys = MakeSigningKeys();
    CServiceHost host;
    CUpdateService service;
    PatcherApi patcher = LoadPatcher();
};

TEST(Updater, InstallsASignedVersionAndStartsTheClient)
{
    Installation installation;
    EXPECT_EQ(installation.Update(), "升级完成: 您的程序已经升级完成");
    EXPECT_EQ(files::Read(installation.folder / "a.dll"), std::string(30000, 'n'));
    EXPECT_EQ(files::Read(installation.folder / "webs\\公告 #1.htm"), "new page");
    EXPECT_EQ(installation.WaitForStart(), "<a b><$c>");

    // Otherwise the wait below would be content with the file of the first start.
    files::Delete(installation.folder / "started");
    EXPECT_EQ(installation.Update(), "提醒: 您的程序已经是最新版本，暂时不需要升级");
    // "nocheck" is added when nothing was installed. After a successful update, above, it is
    // missing.
    EXPECT_EQ(installation.WaitForStart(), "<a b><$c><nocheck>");
}

void CutList(Installation& installation)
{
    const std::string file = installation.newest / VersionListFile;
    // Names and digests belong together by position, so both lose their first entry, a.dll. What
    // remains fits the answer "2.0|8|webs/公告 #1.htm", but the signature is still that of the full
    // list.
    UpdateReply list = *ParseVersionList(files::Read(file).value());
    list.names.erase(list.names.begin());
    list.digests.erase(list.digests.begin());
    files::Replace(file, FormatVersionList(list));
}

TEST(Updater, BelievesNoListButItsMakers)
{
    struct Case
    {
        const char* answer;
        const char* words;
        const char* installed = "1.0";
        void (*forge)(Installation&) = [](Installation&) {};
    };
    // In order: a reply without names, the list of 2.0 offered as 3.0, a shortened list, and twice
    // the genuine list of 2.0 for a program that is newer or the same. The sizes are those of the
    // files: 30000 + 8 = 30008.
    const Case cases[] = {
        { .answer = "3.0|0|", .words = "版本信息" },
        { .answer = "3.0|8|webs/公告 #1.htm", .words = "签名" },
        { .answer = "2.0|8|webs/公告 #1.htm", .words = "签名", .forge = CutList },
        { .answer = "2.0|30008|a.dll*webs/公告 #1.htm", .words = "已经是最新版本", .installed = "2.1" },
        { .answer = "2.0|30008|a.dll*webs/公告 #1.htm", .words = "已经是最新版本", .installed = "2.0" },
    };
    for (const Case& one : cases) {
        Installation installation;
        installation.Set("VerNo", one.installed);
        one.forge(installation);
        CServiceHost attacker; // has all that was ever signed, but no key
        // This second host gives the case's answer to the version check, while the service below
        // offers the genuine folder with its signatures. The settings then point to it instead of
        // the first host.
        attacker.Serve(CheckPath, [&](const ServiceRequest&) { return ServiceReply { one.answer }; });
        const CUpdateService service(attacker, installation.newest.Path());
        attacker.Start();
        installation.Set("SvrUrl", attacker.GetAddress());

        const std::string words = installation.Update();
        EXPECT_NE(words.find(one.words), std::string::npos) << text::ToUtf8(one.answer + (": " + words));
        EXPECT_EQ(ReadUpdateSettings(installation.folder.Path()).version, one.installed) << text::ToUtf8(one.answer);
        EXPECT_EQ(files::Read(installation.folder / "a.dll"), "old");
        EXPECT_FALSE(files::Exists(installation.folder / "webs\\公告 #1.htm"));
        installation.WaitForStart();
        attacker.Stop();
    }
}

void MixTwoVersionsOfOneName(Installation& installation)
{
    // Signs twice as 2.0 with the same key, then puts back the first list and its signature. These
    // two fit each other, but a.dll is of the second signing, so only a comparison with the list
    // can tell.
    const auto list = files::Read(installation.newest / VersionListFile);
    const auto signature = files::Read(installation.newest / VersionListFile + SignatureEnding);
    files::Replace(installation.newest / "a.dll", "of the second signing");
    SignVersion(installation.newest.Path(), "2.0", installation.keys.privateKey);
    files::Replace(installation.newest / VersionListFile, *list);
    files::Replace(installation.newest / VersionListFile + SignatureEnding, *signature);
}

TEST(Updater, SaysWhatWentWrongAndChangesNothing)
{
    struct Case
    {
        const char* words;
        void (*spoil)(Installation&) = [](Installation&) {};
        Signatures signatures = Signatures::Right;
    };
    // The words are what the message must contain. Those starting with a line break want the name
    // of the bad file on a line of its own.
    const Case cases[] = {
        { "版本信息", [](Installation& it) { it.host.Stop(); } },
        { "版本信息", [](Installation& it) { it.host.SetFaults({ .errorStatus = 503 }); } },
        { "版本信息", [](Installation& it) { it.host.SetFaults({ .talksNonsense = true }); } },
        { "下载失败", [](Installation& it) { it.host.SetFaults({ .cutsFiles = true }); } },
        { "PublicKey", [](Installation& it) { it.Set("PublicKey", ""); } },
        { .words = "签名", .signatures = Signatures::Wrong },
        { .words = "签名", .signatures = Signatures::Missing },
        { "\nwebs/公告 #1.htm", [](Installation& it) { files::Replace(it.newest / "webs\\公告 #1.htm", "forged"); } },
        { "\na.dll", MixTwoVersionsOfOneName },
        { "不安全", [](Installation& it) { it.TrustAnswer([](auto, auto) { return std::string("2|1|a.dll*../b"); }); } },
        { "无法替换", [](Installation& it) { files::CreateFolder(it.folder / "webs\\公告 #1.htm"); } },
    };
    for (const Case& one : cases) {
        Installation installation(one.signatures);
        // The host is already running, so a fault or a changed file meets a service that has
        // signed and started properly.
        one.spoil(installation);
        const std::string words = installation.Update();
        EXPECT_TRUE(words.starts_with("升级失败") && words.find(one.words) != words.npos) << text::ToUtf8(one.words + (" in " + words));
        EXPECT_TRUE(installation.IsOld());
        EXPECT_FALSE(installation.HasDownloads()) << text::ToUtf8(one.words);
        // A failed update must not keep the user from the program: the client starts all the same,
        // told not to check again.
        EXPECT_EQ(installation.WaitForStart(), "<a b><$c><nocheck>");
    }
}

TEST(Updater, DeletesNothingThatItHasNotFetched)
{
    Installation installation;
    files::Replace(installation.newest / "a.dll", "forged");
    // The user's own file lies where the second download would go. The run already fails at a.dll,
    // so clearing up must leave this file, which it did not fetch, as it was.
    const std::string backup = installation.folder / "webs\\公告 #1.htm" + DownloadEnding;
    files::CreateFolder(installation.folder / "webs");
    files::Replace(backup, "the user's");
    EXPECT_NE(installation.Update().find("a.dll"), std::string::npos);
    EXPECT_EQ(files::Read(backup), "the user's");
    installation.WaitForStart();
}

TEST(Updater, TrustsASecureServiceWithoutAKey)
{
    Installation installation;
    installation.TrustAnswer([](auto, auto) { return std::string("2|1|a.dll"); });
    // Writes the address as the file's content, so the test can read what was asked for. The slash
    // at the end of SvrUrl must not be doubled.
    installation.patcher.downloadFile = [](HWND, auto url, auto name) { return files::Replace(g_folder + name, url); };
    installation.Update();
    EXPECT_EQ(files::Read(installation.folder / "a.dll"), "https://update.test:8443/DownLoad/a.dll");
    installation.WaitForStart();
}

TEST(Updater, LeavesAFolderAloneThatIsBusyOrReadOnly)
{
    Installation installation;
    const auto fetch = [&] { return CUpdateJob(installation.folder.Path(), installation.patcher).Fetch(0); };
    // The unnamed CFileSwap lives to the end of the statement, so fetch() runs while another one
    // holds the folder.
    EXPECT_EQ((CFileSwap(installation.folder.Path()), fetch()), UpdateOutcome::Busy);

    constexpr uid_t nobody = 65534;
    const uid_t self = geteuid();
    installation.patcher.getVersionInfo = [](auto, auto) { return std::string("2|1|a.dll"); };
    fs::permissions(installation.folder.Native(), static_cast<fs::perms>(0555));
    // Permissions do not stop root, so a test run by root acts as another user for this one call.
    // Without root the folder's mode 0555 is enough.
    ASSERT_TRUE(self != 0 || seteuid(nobody) == 0);
    const UpdateOutcome outcome = fetch();
    // Back to the first user before anything else, then the right to write, without which the
    // folder could not be emptied at the end.
    ASSERT_EQ(seteuid(self), 0);
    fs::permissions(installation.folder.Native(), fs::perms::owner_all);
    EXPECT_EQ(outcome, UpdateOutcome::ReadOnly);
}

TEST(Updater, BarFollowsLargeTotalsAndSurvivesWrongOnes)
{
    static std::string reply;
    static std::atomic<bool> isHeld, mayGoOn;
    // 4000000000 does not fit a signed 32-bit number, and 1000000000 of it is 25 percent. With a
    // total of zero, below zero or smaller than what has come, the bar stops at 99.
    for (const auto& [total, position] : { std::pair("4000000000", 25), { "0", 99 }, { "-5", 99 }, { "10", 99 } }) {
        Installation installation;
        installation.Set("StartExE", "");
        reply = std::string("2|") + total + "|a.dll";
        isHeld = mayGoOn = false;
        installation.TrustAnswer([](auto, auto) { return reply; });
        installation.patcher.downloadFile = [](HWND window, auto, auto) {
            // The progress is posted before isHeld is set, so it is in the queue once the test
            // sees the flag. The download then waits, which keeps the dialog open while the bar is
            // read.
            PostMessage(window, WM_DOWNLOAD_PROGRESS, 0, 1000000000);
            isHeld = true;
            mayGoOn.wait(false);
            return false;
        };
        const CWinApp app;
        CMessageBoxes boxes;
        CUpdateDlg dialog(installation.folder.Path(), installation.patcher);
        dialog.Create(CUpdateDlg::IDD);
        CRobot().WaitUntil([] { return isHeld.load(); }, CMessageBoxes::Patience);
        CRobot().Rest();
        EXPECT_EQ(static_cast<CProgressCtrl*>(dialog.GetDlgItem(CUpdateDlg::ProgressBar))->GetPos(), position) << total;
        // The value must change before the call that wakes the waiter, which otherwise would go on
        // sleeping. The download then returns false, and the box taken below is the message about
        // it.
        mayGoOn = true;
        mayGoOn.notify_all();
        boxes.Next();
    }
}

TEST(Updater, WithoutItsLibrarySaysSoAndStaysWithItsAboutBox)
{
    const CTemporaryFolder folder;
    const CWinApp app;
    CMessageBoxes boxes;
    CUpdateDlg dialog(folder.Path(), {});
    dialog.Create(CUpdateDlg::IDD);
    dialog.ShowWindow(SW_SHOW);
    EXPECT_EQ(boxes.Next(), "出错: Patcher.dll找不到");

    CRobot robot;
    std::string caption;
    // Arranged beforehand, because SendMessage does not return until the about box is closed.
    robot.Later([&] {
        caption = CWnd::GetActiveWindow()->GetWindowText();
        robot.Key(VK_RETURN);
    });
    dialog.SendMessage(WM_SYSCOMMAND, CUpdateDlg::CommandAbout);
    EXPECT_EQ(caption, "关于 Update");
    robot.Key(VK_RETURN); // only Esc and its frame close it
    robot.Rest();
    EXPECT_TRUE(dialog.IsWindowVisible());
}

} // namespace
