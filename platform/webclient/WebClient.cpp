#include "platform/web/WebClient.h"

#include "platform/ui/native/Convert.h"

#include <QtCore/QCoreApplication>
#include <QtCore/QEventLoop>
#include <QtCore/QPointer>
#include <QtCore/QTimer>
#include <QtNetwork/QAuthenticator>
#include <QtNetwork/QNetworkAccessManager>
#include <QtNetwork/QNetworkProxy>
#include <QtNetwork/QNetworkReply>

namespace web
{

namespace
{

constexpr qint64 ReadAheadBytes = 1 << 20;
constexpr std::uint64_t LeastBytes = 16 * 1024; // of a download, in each span of the caller's patience

QNetworkRequest MakeRequest(const QUrl& address)
{
    QNetworkRequest request(address);
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::NoLessSafeRedirectPolicy);
    return request;
}

int StatusOf(const QNetworkReply& reply) { return reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(); }

// The answer without its body.
WebAnswer HeadOf(const QNetworkReply& reply)
{
    return { .status = StatusOf(reply),
        .type = reply.rawHeader("Content-Type").toStdString(),
        .address = FromQt(reply.url().toString()),
        .hasLength = reply.hasRawHeader("Content-Length") || reply.attribute(QNetworkRequest::OriginalContentLengthAttribute).isValid() };
}

// A link that breaks off is now and then reported as the end of the file. Compressed answers have lost their length here.
bool IsCutShort(const QNetworkReply& reply, std::uint64_t received)
{
    return reply.hasRawHeader("Content-Length") && received < reply.rawHeader("Content-Length").toULongLong();
}

// ---- On the interface thread

QNetworkAccessManager& Manager()
{
    // Owned by the application, which ends before static objects do.
    static QPointer<QNetworkAccessManager> manager;
    if (!manager) {
        manager = new QNetworkAccessManager(QCoreApplication::instance());
        // A server can ask as if it were the proxy. The same login a second time ends the request.
        QObject::connect(
            manager, &QNetworkAccessManager::proxyAuthenticationRequired, manager, [](const QNetworkProxy& proxy, QAuthenticator* login) {
                const bool isProxy = proxy.type() != QNetworkProxy::NoProxy && proxy.type() != QNetworkProxy::DefaultProxy;
                if (const ProxyLogin& given = GetProxyLogin(); isProxy && !given.user.empty()) {
                    login->setUser(ToQt(given.user));
                    login->setPassword(ToQt(given.password));
                }
            });
    }
    return *manager;
}

class Asked final : public QObject
{
public:
    Asked(const QUrl& address, CWebRequest::Done done, const WebLimits& limits) : m_done(std::move(done)), m_mostBytes(limits.mostBytes)
    {
        QNetworkRequest request = MakeRequest(address);
        request.setTransferTimeout(limits.milliseconds);
        m_reply = Manager().get(request);
        connect(m_reply, &QNetworkReply::finished, this, [this] { Take(); });
        connect(m_reply, &QNetworkReply::downloadProgress, this, [this](qint64 received, qint64) {
            if (received > static_cast<qint64>(m_mostBytes))
                m_reply->abort();
        });
    }
    ~Asked() override
    {
        if (m_reply) {
            m_reply->disconnect(this);
            m_reply->abort();
            m_reply->deleteLater();
        }
    }

private:
    void Take()
    {
        WebAnswer answer;
        if (m_reply) {
            answer = HeadOf(*m_reply);
            if (m_reply->error() == QNetworkReply::ProxyAuthenticationRequiredError)
                answer.status = ProxyNeedsLogin; // on the way to an https server there is no answer that could say so
            answer.body = m_reply->readAll().toStdString();
            if (answer.body.size() > m_mostBytes
                || (answer.IsGood() && (m_reply->error() != QNetworkReply::NoError || IsCutShort(*m_reply, answer.body.size()))))
                answer = {};
            m_reply->deleteLater();
        }
        if (const CWebRequest::Done told = std::exchange(m_done, nullptr))
            told(answer); // nothing of this object may be used behind it
    }

    CWebRequest::Done m_done;
    QPointer<QNetworkReply> m_reply;
    size_t m_mostBytes = 0;
};

// ---- On a worker

struct Trial
{
    bool wasConnected = false;
    WebAnswer answer;
};

bool IsBrokenOff(const QNetworkReply& reply)
{
    // Errors from this one on only repeat the status of an answer that came.
    return reply.error() != QNetworkReply::NoError && reply.error() < QNetworkReply::ContentAccessDenied;
}

Trial TryTransfer(const QNetworkRequest& request, const DownloadLimits& limits, const PieceTaker& take)
{
    Trial trial;
    QNetworkAccessManager manager;
    const std::unique_ptr<QNetworkReply> reply(manager.get(request));
    reply->setReadBufferSize(ReadAheadBytes);

    QEventLoop waiting;
    QTimer patience;
    patience.setSingleShot(true);
    patience.start(limits.connectMilliseconds);
    const auto connected = [&] {
        if (!std::exchange(trial.wasConnected, true))
            patience.start(limits.milliseconds);
        waiting.quit();
    };
    QObject::connect(reply.get(), &QNetworkReply::requestSent, &waiting, connected);
    QObject::connect(reply.get(), &QNetworkReply::readyRead, &waiting, connected);
    QObject::connect(reply.get(), &QNetworkReply::finished, &waiting, &QEventLoop::quit);
    QObject::connect(&patience, &QTimer::timeout, &waiting, &QEventLoop::quit);

    std::uint64_t received = 0, expected = 1;
    while (!reply->isFinished() || reply->bytesAvailable() > 0) {
        // Qt reads on only once its buffer has been emptied to the last byte.
        const QByteArray piece = reply->readAll();
        if (piece.isEmpty()) {
            if (reply->isFinished() || !patience.isActive() || waiting.exec(QEventLoop::ExcludeUserInputEvents) != 0)
                return trial;
            continue;
        }
        received += static_cast<std::uint64_t>(piece.size());
        if (received > limits.mostBytes || !take(StatusOf(*reply), { piece.data(), static_cast<size_t>(piece.size()) }))
            return trial;
        if (received >= expected) {
            expected = received + LeastBytes;
            patience.start(limits.milliseconds);
        }
    }
    if (!IsBrokenOff(*reply) && !IsCutShort(*reply, received))
        trial.answer = HeadOf(*reply);
    return trial;
}

class QtClient final : public Client
{
    std::unique_ptr<QObject> Ask(const QUrl& address, const CWebRequest::Done& done, const WebLimits& limits) override
    {
        return std::make_unique<Asked>(address, done, limits);
    }

    WebAnswer Transfer(const QUrl& address, const DownloadLimits& limits, const PieceTaker& take) override
    {
        for (int retries = 0;; ++retries) {
            const Trial trial = TryTransfer(MakeRequest(address), limits, take);
            if (trial.wasConnected || retries >= limits.connectRetries)
                return trial.answer;
        }
    }
};

} // namespace

} // namespace web

extern "C" [[gnu::visibility("default")]] web::Client* GetWebClient()
{
    static web::QtClient client;
    return &client;
}
