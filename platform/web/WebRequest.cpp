#include "platform/web/WebRequest.h"

#include "platform/ui/native/Convert.h"
#include "platform/ui/native/Loop.h"
#include "platform/web/NativeRequest.h"

#include <QtCore/QCoreApplication>
#include <QtCore/QPointer>
#include <QtCore/QTimer>
#include <QtCore/QUrl>
#include <QtNetwork/QAuthenticator>
#include <QtNetwork/QNetworkAccessManager>
#include <QtNetwork/QNetworkReply>

namespace
{

struct
{
    std::string user, password;
} g_proxyLogin;

QNetworkAccessManager& Manager()
{
    loop::Start();
    // Owned by the application, which ends before static objects do.
    static QPointer<QNetworkAccessManager> manager;
    if (!manager) {
        manager = new QNetworkAccessManager(QCoreApplication::instance());
        // The same login a second time ends the request.
        QObject::connect(
            manager, &QNetworkAccessManager::proxyAuthenticationRequired, manager, [](const QNetworkProxy&, QAuthenticator* login) {
                if (!g_proxyLogin.user.empty()) {
                    login->setUser(ToQt(g_proxyLogin.user));
                    login->setPassword(ToQt(g_proxyLogin.password));
                }
            });
    }
    return *manager;
}

} // namespace

struct CWebRequest::Reply : QObject
{
    Done done;
    QPointer<QNetworkReply> reply;
    size_t mostBytes = 0;

    void Finish(const WebAnswer& answer)
    {
        if (const Done told = std::exchange(done, nullptr))
            told(answer); // nothing of this object may be used behind it
    }
    void Take()
    {
        WebAnswer answer;
        if (reply) {
            answer = web::HeadOf(*reply);
            if (reply->error() == QNetworkReply::ProxyAuthenticationRequiredError)
                answer.status = ProxyNeedsLogin; // on the way to an https server there is no answer that could say so
            answer.body = reply->readAll().toStdString();
            if (answer.body.size() > mostBytes || (answer.IsGood() && reply->error() != QNetworkReply::NoError))
                answer = {};
            reply->deleteLater();
        }
        Finish(answer);
    }
};

CWebRequest::CWebRequest(std::string_view address, Done done, const WebLimits& limits) : m_reply(std::make_unique<Reply>())
{
    Reply* reply = m_reply.get();
    reply->done = std::move(done);
    reply->mostBytes = limits.mostBytes;
    std::optional<QNetworkRequest> request = web::MakeRequest(address);
    if (!request) {
        QTimer::singleShot(0, reply, [reply] { reply->Finish({}); });
        return;
    }
    request->setTransferTimeout(limits.milliseconds);
    reply->reply = Manager().get(*request);
    QObject::connect(reply->reply, &QNetworkReply::finished, reply, [reply] { reply->Take(); });
    QObject::connect(reply->reply, &QNetworkReply::downloadProgress, reply, [reply](qint64 received, qint64) {
        if (received > static_cast<qint64>(reply->mostBytes))
            reply->reply->abort();
    });
}

CWebRequest::~CWebRequest()
{
    if (m_reply->reply) {
        m_reply->reply->disconnect(m_reply.get());
        m_reply->reply->abort();
        m_reply->reply->deleteLater();
    }
}

void SetProxyLogin(std::string_view user, std::string_view password) { g_proxyLogin = { std::string(user), std::string(password) }; }

WebAnswer FetchFromWeb(std::string_view address, const std::function<bool()>& isWanted, const WebLimits& limits)
{
    WebAnswer answer;
    bool isDone = false;
    const CWebRequest request(
        address,
        [&](const WebAnswer& came) {
            answer = came;
            isDone = true;
            loop::Wake();
        },
        limits);
    while (!isDone && !loop::IsQuitting() && isWanted())
        loop::WaitForMessages();
    return answer;
}

std::string UrlEncode(std::string_view text) { return QUrl::toPercentEncoding(ToQt(text)).toStdString(); }
