#include "data/shell/StartOptions.h"

#include "data/bridge/ModuleServices.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/StoreFiles.h"
#include "modules/utilkit/Keys.h"
#include "platform/base/Diversion.h"
#include "platform/base/Files.h"
#include "platform/base/Ini.h"
#include "platform/base/OwnFolders.h"
#include "platform/base/PrivateFiles.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"

#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>
#include <utility>

namespace
{

constexpr std::string_view accountArgument = "externzh:";
int g_lock = -1;
std::string g_memoryFolder;                // native; holds the caches of a user folder that may not be written
int g_memoryLock = -1;                     // held as long as the program lives
const char* const callName = "front.call"; // written by a later start

std::filesystem::path LockPath() { return files::NativePath(g_strUserPath + "running.lock"); }

// Asks for the rights alone instead of writing a file: on a disk that is full for the moment the user would be sent to another
// folder, without his settings.
bool MayWriteIn(const std::string& folder) { return ::access(files::NativePath(folder).c_str(), W_OK | X_OK) == 0; }

bool IsOwn(const std::string& folder)
{
    struct stat found
    {};
    return ::stat(files::NativePath(folder).c_str(), &found) == 0 && found.st_uid == ::geteuid();
}

void ReleaseLock()
{
    if (g_lock >= 0)
        ::close(g_lock);
    g_lock = -1;
}

constexpr std::string_view memoryName = "terminal-caches.";

// The folder as a lock; nothing while another program has it.
int LockFolder(const std::string& folder, int how)
{
    const int lock = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
    if (lock >= 0 && ::flock(lock, how) == 0)
        return lock;
    if (lock >= 0)
        ::close(lock);
    return -1;
}

// A program that was killed could not remove its folder: its lock is free, and the memory would be lost until the machine starts anew.
void RemoveLeftFolders(const std::string& place)
{
    std::error_code ignored;
    for (const auto& found : std::filesystem::directory_iterator(place, ignored)) {
        if (!found.path().filename().native().starts_with(memoryName))
            continue;
        if (const int lock = LockFolder(found.path(), LOCK_EX | LOCK_NB); lock >= 0) {
            std::filesystem::remove_all(found.path(), ignored);
            ::close(lock);
        }
    }
}

bool MakeMemoryFolder(const std::string& place)
{
    RemoveLeftFolders(place);
    for (;;) {
        std::string folder = place + "/" + std::string(memoryName) + "XXXXXX";
        if (!::mkdtemp(folder.data()))
            return false;
        g_memoryLock = LockFolder(folder, LOCK_EX);
        if (std::filesystem::exists(folder)) { // else a program that starts now took it for a left one
            g_memoryFolder = folder;
            return true;
        }
        ::close(g_memoryLock);
    }
}

// Today's tables and quotes pass through files. Without a place on the disk these live in memory, as long as the program, and begin
// with what the user's own hold.
void KeepCachesInMemory()
{
    const char* const ofSession = std::getenv("XDG_RUNTIME_DIR");
    for (const std::string place : { ofSession ? ofSession : "", "/dev/shm" }) {
        if (place.empty() || !MakeMemoryFolder(place))
            continue;
        for (const char* cache :
            { "hq_cache", "info_cache", "xml_cache", "ext_cache", "zst_cache", "ds_cache", "cw_cache", "sd_cache", "cache", "tmp" }) {
            const std::string own = g_strUserPath + cache, copy = files::FromNativePath(g_memoryFolder) + "\\" + cache;
            files::CreateFolder(copy);
            CopyDirTree(own + "\\", copy + "\\", true);
            files::Divert(own, files::NativePath(copy));
        }
        return;
    }
}

} // namespace

StartOptions ReadStartOptions(const std::vector<std::string>& arguments)
{
    constexpr std::string_view tour = "tour=";
    StartOptions options;
    for (const std::string& argument : arguments) {
        if (argument == "connect")
            options.isSecondStart = true;
        else if (argument == "nodetect")
            options.canRunTwice = true;
        else if (argument == "offline")
            options.isOffline = true;
        else if (argument.starts_with(tour))
            options.tour = argument.substr(tour.size());
        else if (argument.starts_with("size="))
            std::sscanf(argument.c_str(), "size=%dx%d", &options.tourWidth, &options.tourHeight);
        else if (argument.starts_with(accountArgument)) {
            const std::string_view both = std::string_view(argument).substr(accountArgument.size());
            const size_t bar = text::Find(both, '|');
            options.user = both.substr(0, bar);
            options.password = bar == std::string_view::npos ? std::string_view() : both.substr(bar + 1);
        }
    }
    return options;
}

void HideAccount(std::span<char*> commandLine)
{
    for (char* argument : commandLine) {
        if (std::string_view(argument).starts_with(accountArgument))
            std::ranges::fill(std::span(argument, std::strlen(argument)).subspan(accountArgument.size()), '*');
    }
}

bool FindFolders(const std::string& installFolder)
{
    const std::string beside = installFolder + "T0002\\";
    const bool isWritable = MayWriteIn(files::Exists(beside) ? beside : installFolder);
    const bool isLocked = !isWritable && IsOwn(beside) && !files::Exists(files::UserDataFolder() + "T0002");
    const bool staysBeside = isWritable || isLocked;
    if (!isLocked && (!staysBeside || !MayWriteIn(installFolder))) {
        ini::SetOverlayFolder(installFolder, files::UserConfigFolder() + "install\\");
        userfiles::SetStandIn(installFolder, files::UserDataFolder());
        userfiles::SetStandIn(installFolder + "webs\\", files::UserCacheFolder() + "webs\\");
    }
    SetFolders(installFolder, staysBeside ? beside : userfiles::WritablePath(beside));
    SetKeyFile(EditionFile());
    for (const char* folder : { "", "hq_cache", "info_cache", "xml_cache", "blocknew", "pad", "tmp", "signals", "cw_cache", "sd_cache" })
        files::CreateFolder(g_strUserPath + folder);
    files::KeepFromOthers(g_strUserPath);
    const bool isKept = MayWriteIn(g_strUserPath);
    if (!isKept)
        KeepCachesInMemory();
    return isKept;
}

void ReadMainConfiguration()
{
    g_state.productName = GetEditionText("Other", "PreName", g_state.productName);
    g_state.infoIniName = GetEditionText("Other", "QzvInfoIniName", g_state.infoIniName);
    g_state.productTitle = std::string(text::Cut(GetEditionText("Other", "Version_Title", g_state.productTitle), 37));
    g_state.helpAddress = std::string(text::Cut(GetEditionText("Other", "HelpURL"), 249));
    g_state.isDebugMode = GetEditionNumber("Other", "DebugMode");
    g_state.writesLog = g_state.isDebugMode || GetEditionNumber("Other", "WriteLog");
    g_state.terminalMode = GetEditionNumber("Other", "TerminalMode");
    g_state.isOnlyHongKong = GetEditionNumber("Version", "OnlyHK");
    g_state.isHongKongEdition = GetEditionNumber("Version", "HKVersion") || g_state.isOnlyHongKong;
    g_state.isFuturesEdition = GetEditionNumber("Version", "QHVersion");
    g_state.hasRiskLevels = GetEditionNumber("Version", "DZVersion");
    g_state.useSecondClassification = GetEditionNumber("Version", "UseSWHY");
    g_state.screenMode = GetEditionNumber("Version", "WhichScreen");
    g_state.programMode = GetEditionNumber("Version", "ProgramMode");
    g_state.traditionalChinese = GetEditionNumber("Version", "TradChinese");
    g_moduleServices.linkMode = GetEditionNumber("Version", "LinkOpenMode", LinkInPage);
    g_state.hasSpreadTrading = GetEditionNumber("Version", "HasTL");
    g_state.hasExtendedMarkets = GetEditionNumber("Other", "HasDS");
    g_state.hasFlowStatistics[0] = GetEditionNumber("Version", "FlowStatSZ", 1);
    g_state.hasFlowStatistics[1] = GetEditionNumber("Version", "FlowStatSH", 1);
}

bool TakeUserFolder()
{
    g_lock = ::open(LockPath().c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600);
    // A folder that can't be locked is no reason not to start.
    if (g_lock >= 0 && ::flock(g_lock, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) {
        ReleaseLock();
        return false;
    }
    return true;
}

void CallToFront() { files::Replace(g_strUserPath + callName, {}); }

bool WasCalledToFront() { return files::Exists(g_strUserPath + callName) && files::Delete(g_strUserPath + callName); }

// Who closes the terminal and starts it again at once meets the old one still writing its files, without a window. On a busy machine
// that takes its time.
bool FollowLastProgram()
{
    constexpr std::chrono::milliseconds pause { 50 };
    constexpr int mostPauses = 2400;
    for (int i = 0; i < mostPauses && files::Exists(g_strUserPath + callName); ++i) {
        if (TakeUserFolder()) {
            WasCalledToFront();
            return true;
        }
        std::this_thread::sleep_for(pause);
    }
    return false;
}

void LeaveUserFolder()
{
    ReleaseLock();
    if (g_memoryFolder.empty())
        return;
    files::EndDiversions();
    std::error_code ignored;
    std::filesystem::remove_all(std::exchange(g_memoryFolder, {}), ignored);
    ::close(std::exchange(g_memoryLock, -1));
}
