/*
 * Runs web transfers that wait, and hands on what comes as a file, as bytes or as one line of
 * text. The requests go through RunTransfer, which passes each piece to its caller's taker; a
 * taker that answers false ends the transfer, and the status is then 0. DownloadText builds on
 * DownloadToMemory.
 */
#include "platform/web/Download.h"

#include "platform/base/Replacement.h"
#include "platform/ui/native/Convert.h"
#include "platform/ui/native/Loop.h"
#include "platform/web/WebClient.h"

namespace
{

constexpr int StatusOk = 200;

WebAnswer RunTransfer(std::string_view address, const DownloadLimits& limits, const web::PieceTaker& take)
{
    loop::Start();
    const QUrl url(ToQt(address));
    web::Client* client = web::ClientFor(url);
    return client ? client->Transfer(url, limits, take) : WebAnswer();
}

} // namespace

bool DownloadToFile(std::string_view address, std::string_view path, const DownloadProgress& progress, const DownloadLimits& limits)
{
    CReplacement file(path);
    if (!file.Open())
        return false;
    // Bytes taken but not yet told to progress. From 0, a piece of 25000 bytes is told as two
    // blocks of 10240, and 4520 wait for the next piece or the end.
    size_t untold = 0;
    const auto tell = [&](size_t bytes) {
        untold -= bytes;
        return !progress || progress(bytes);
    };
    const WebAnswer answer = RunTransfer(address, limits, [&](int status, std::string_view piece) {
        bool goesOn = status == StatusOk && file.Write(piece);
        for (untold += piece.size(); goesOn && untold >= DownloadBlockBytes;)
            goesOn = tell(DownloadBlockBytes);
        return goesOn;
    });
    // The short last block is told before Finish, so progress can still refuse the file here.
    return answer.status == StatusOk && (untold == 0 || tell(untold)) && file.Finish();
}

WebAnswer DownloadToMemory(std::string_view address, const WebLimits& limits, int connectRetries)
{
    const DownloadLimits all {
        .connectMilliseconds = limits.milliseconds,
        .connectRetries = connectRetries,
        .milliseconds = limits.milliseconds,
        .mostBytes = limits.mostBytes,
    };
    std::string body;
    WebAnswer answer = RunTransfer(address, all, [&](int, std::string_view piece) {
        body += piece;
        return true;
    });
    // With status 0 the bytes gathered so far may be only a part, so they are dropped.
    if (answer.status != 0)
        answer.body = std::move(body);
    return answer;
}

std::optional<std::string> DownloadText(std::string_view address, const WebLimits& limits, int connectRetries)
{
    WebAnswer answer = DownloadToMemory(address, limits, connectRetries);
    if (answer.status != StatusOk)
        return std::nullopt;
    std::erase_if(answer.body, [](char byte) { return byte == '\r' || byte == '\n'; });
    return std::move(answer.body);
}
