#include "platform/web/Download.h"

#include "platform/base/Replacement.h"
#include "platform/ui/native/Loop.h"
#include "platform/web/NativeRequest.h"

#include <QtCore/QEventLoop>
#include <QtCore/QTimer>
#include <QtNetwork/QNetworkAccessManager>
#include <QtNetwork/QNetworkReply>

namespace
{

constexpr int StatusOk = 200;
constexpr qint64 ReadAheadBytes = 1 << 20;

// Takes a piece of the body; false ends the transfer.
using PieceTaker = std::function<bool(const QNetworkReply& reply, std::string_view piece)>;

struct Transfer
{
    bool wasConnected = false;
    WebAnswer answer; // without its body; the status is 0 unless all came and was taken
};

bool IsBrokenOff(const QNetworkReply& reply)
{
    // Errors from this one on only repeat the status of an answer that came.
    return reply.error() != QNetworkReply::NoError && reply.error() < QNetworkReply::ContentAccessDenied;
}

Transfer TryTransfer(const QNetworkRequest& request, const DownloadLimits& limits, const PieceTaker& take)
{
    Transfer transfer;
    QNetworkAccessManager manager;
    const std::unique_ptr<QNetworkReply> reply(manager.get(request));
    reply->setReadBufferSize(ReadAheadBytes);

    QEventLoop waiting;
    QTimer silence;
    silence.setSingleShot(true);
    silence.start(limits.connectMilliseconds);
    const auto heard = [&] {
        transfer.wasConnected = true;
        silence.start(limits.milliseconds);
        waiting.quit();
    };
    QObject::connect(reply.get(), &QNetworkReply::requestSent, &waiting, heard);
    QObject::connect(reply.get(), &QNetworkReply::readyRead, &waiting, heard);
    QObject::connect(reply.get(), &QNetworkReply::finished, &waiting, &QEventLoop::quit);
    QObject::connect(&silence, &QTimer::timeout, &waiting, &QEventLoop::quit);

    std::uint64_t received = 0;
    while (!reply->isFinished() || reply->bytesAvailable() > 0) {
        // Qt reads on only once its buffer has been emptied to the last byte.
        const QByteArray piece = reply->readAll();
        if (piece.isEmpty()) {
            if (reply->isFinished() || !silence.isActive() || waiting.exec(QEventLoop::ExcludeUserInputEvents) != 0)
                return transfer;
            continue;
        }
        received += static_cast<std::uint64_t>(piece.size());
        if (received > limits.mostBytes || !take(*reply, { piece.data(), static_cast<size_t>(piece.size()) }))
            return transfer;
        silence.start(limits.milliseconds);
    }
    if (!IsBrokenOff(*reply))
        transfer.answer = web::HeadOf(*reply);
    return transfer;
}

WebAnswer RunTransfer(std::string_view address, const DownloadLimits& limits, const PieceTaker& take)
{
    loop::Start();
    const std::optional<QNetworkRequest> request = web::MakeRequest(address);
    if (!request)
        return {};
    for (int retries = 0;; ++retries) {
        const Transfer transfer = TryTransfer(*request, limits, take);
        if (transfer.wasConnected || retries >= limits.connectRetries)
            return transfer.answer;
    }
}

} // namespace

bool DownloadToFile(std::string_view address, std::string_view path, const DownloadProgress& progress, const DownloadLimits& limits)
{
    CReplacement file(path);
    if (!file.Open())
        return false;
    size_t untold = 0;
    const auto tell = [&](size_t bytes) {
        untold -= bytes;
        return !progress || progress(bytes);
    };
    const WebAnswer answer = RunTransfer(address, limits, [&](const QNetworkReply& reply, std::string_view piece) {
        bool goesOn = web::HeadOf(reply).status == StatusOk && file.Write(piece);
        for (untold += piece.size(); goesOn && untold >= DownloadBlockBytes;)
            goesOn = tell(DownloadBlockBytes);
        return goesOn;
    });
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
    WebAnswer answer = RunTransfer(address, all, [&](const QNetworkReply&, std::string_view piece) {
        body += piece;
        return true;
    });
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
