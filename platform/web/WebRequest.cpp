/*
 * Fetches web addresses through a client that is loaded from a library on first need. A
 * CWebRequest hands its address to that client and holds the object it gets back, so destroying
 * the request drops that object too. FetchFromWeb builds a blocking call on top of it by running
 * the message loop until the answer is there.
 */
#include "platform/web/WebRequest.h"

#include "platform/base/Modules.h"
#include "platform/ui/native/Convert.h"
#include "platform/ui/native/Loop.h"
#include "platform/web/WebClient.h"

#include <QtCore/QTimer>

static web::ProxyLogin g_proxyLogin;

void SetProxyLogin(std::string_view user, std::string_view password) { g_proxyLogin = { std::string(user), std::string(password) }; }
const web::ProxyLogin& web::GetProxyLogin() { return g_proxyLogin; }

web::Client* web::ClientFor(const QUrl& address)
{
    if (!address.isValid() || (address.scheme() != QStringLiteral(u"http") && address.scheme() != QStringLiteral(u"https")))
        return nullptr;
    // Looked up once, at the first http or https address; a failed lookup is kept as well.
    static const auto get = GetProcAddressAs<Client* (*)()>(LoadLibrary(clientLibrary), getClientEntry);
    return get ? get() : nullptr;
}

struct CWebRequest::Reply : QObject
{
    std::unique_ptr<QObject> asked;
};

CWebRequest::CWebRequest(std::string_view address, Done done, const WebLimits& limits) : m_reply(std::make_unique<Reply>())
{
    loop::Start();
    const QUrl url(ToQt(address));
    if (web::Client* client = web::ClientFor(url))
        m_reply->asked = client->Ask(url, done, limits);
    else
        QTimer::singleShot(0, m_reply.get(), [done] {
            const Done told = done; // the request, and this with it, may go meanwhile
            told({});
        });
}

CWebRequest::~CWebRequest() = default;

WebAnswer FetchFromWeb(std::string_view address, const std::function<bool()>& isWanted, const WebLimits& limits)
{
    WebAnswer answer;
    bool isDone = false;
    // Declared after answer and isDone, which its callback writes to, so it is destroyed before
    // them.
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
