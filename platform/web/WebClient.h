#pragma once

// What the web requests and the library with Qt's network agree on. Loading that network takes a good part of a small program's
// start, so it comes with the first request.

#include "platform/web/Download.h"

#include <QtCore/QObject>
#include <QtCore/QUrl>

namespace web
{

using PieceTaker = std::function<bool(int status, std::string_view piece)>; // false ends the transfer

class Client
{
public:
    // Tells the calling thread's loop, unless what comes back is gone before.
    virtual std::unique_ptr<QObject> Ask(const QUrl& address, const CWebRequest::Done& done, const WebLimits& limits) = 0;

    // Waits. The answer comes without its body, and its status is 0 unless all came and was taken.
    virtual WebAnswer Transfer(const QUrl& address, const DownloadLimits& limits, const PieceTaker& take) = 0;

protected:
    ~Client() = default;
};

constexpr char clientLibrary[] = "WebClient";
constexpr char getClientEntry[] = "GetWebClient";

struct ProxyLogin
{
    std::string user, password;
};
const ProxyLogin& GetProxyLogin(); // what the user gave so far; interface thread only

Client* ClientFor(const QUrl& address); // null: it is neither http nor https, or the library is missing

} // namespace web
