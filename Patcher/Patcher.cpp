// The update library: asks the update service and fetches its files. It keeps nothing between two calls.

#include "Patcher/common/Installation.h"
#include "Patcher/common/PatcherApi.h"
#include "Patcher/common/UpdateExchange.h"
#include "platform/ui/Message.h"
#include "platform/web/Download.h"

namespace
{

constexpr WebLimits ReplyLimits { .milliseconds = 30000 };

std::optional<std::string> ReadReplyText(const std::string& server, const std::string& path)
{
    return DownloadText(GetServiceAddress(server) + path, ReplyLimits);
}

} // namespace

bool IsCurVesion(std::string server, std::string path)
{
    const std::optional<std::string> reply = ReadReplyText(server, path);
    return !reply || SaysCurrent(*reply);
}

std::string getVersionInfo(std::string server, std::string path) { return ReadReplyText(server, path).value_or(""); }

bool DownloadFile(HWND window, std::string url, std::string fileName)
{
    return DownloadToFile(url, GetProgramFolder() + fileName, [window](size_t bytes) {
        PostMessage(window, WM_DOWNLOAD_PROGRESS, 0, static_cast<LPARAM>(bytes));
        return true;
    });
}
