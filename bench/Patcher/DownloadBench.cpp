// A download against a bare GET on a socket that leaves the same file on the disk.

#include "Patcher/common/Installation.h"
#include "Patcher/common/PatcherApi.h"
#include "bench/Compare.h"
#include "modules/utilkit/Network.h"
#include "platform/ui/Ui.h"
#include "services/UpdateService.h"
#include "tests/TemporaryFolder.h"

#include <sys/resource.h>
#include <unistd.h>

#include <thread>

namespace
{

constexpr char Target[] = "download.tmp";
constexpr int Megabyte = 1 << 20;
constexpr int Patience = 60000;

void GetBare(int port, const std::string& path)
{
    const int link = network::ConnectTo("127.0.0.1", port, network::In(Patience), nullptr);
    const std::string request = "GET " + path + " HTTP/1.0\r\n\r\n";
    network::SendAll(link, request.data(), request.size(), network::In(Patience));
    CReplacement file(GetProgramFolder() + Target);
    file.Open();
    char block[64 * 1024];
    for (ssize_t size = 1; size > 0 && network::WaitReadable(link, network::In(Patience), nullptr) == network::Wait::Ready;) {
        if ((size = read(link, block, sizeof block)) > 0)
            file.Write({ block, static_cast<size_t>(size) });
    }
    file.Finish();
    close(link);
}

long GetPeakMegabytes()
{
    rusage used;
    getrusage(RUSAGE_SELF, &used);
    return used.ru_maxrss / 1024;
}

} // namespace

int main()
{
    const CTemporaryFolder folder;
    CFile(folder / "small", CFile::modeCreate | CFile::modeWrite).SetLength(32 * Megabyte);
    CFile(folder / "large", CFile::modeCreate | CFile::modeWrite).SetLength(256 * Megabyte);
    CServiceHost host;
    const CUpdateService service(host, folder.Path());
    host.Start();
    const std::string address = host.GetAddress();
    const int port = text::ToInt(address.substr(address.rfind(':') + 1));

    CWnd window;
    window.Create("Progress", "", WS_POPUP, {}, nullptr, 0);
    bool hasFailed = false;
    const auto download = [&](const char* name) {
        std::atomic<bool> isDone = false;
        const std::jthread worker([&] {
            hasFailed |= !DownloadFile(window.m_hWnd, address + "/DownLoad/" + name, Target);
            isDone = true;
            window.PostMessage(WM_APP);
        });
        WaitWithoutInput([&] { return isDone.load(); }, Patience);
    };

    bench::CReport report;
    report.Compare(
        "download of 32 MB", 2, [&] { download("small"); }, [&] { GetBare(port, "/DownLoad/small"); });
    const long before = GetPeakMegabytes();
    download("large");
    const long growth = GetPeakMegabytes() - before;
    constexpr long limit = 8;
    std::printf("%-44s %10ld MB (limit %ld)%s\n", "more memory for 256 MB", growth, limit, growth > limit ? "  PASSED THE LIMIT" : "");
    host.Stop();
    files::Delete(GetProgramFolder() + Target);
    return report.Result() || hasFailed || growth > limit;
}
