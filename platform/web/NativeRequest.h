#pragma once

// What all web requests share on Qt's side.

#include "platform/ui/native/Convert.h"
#include "platform/web/WebRequest.h"

#include <QtCore/QUrl>
#include <QtNetwork/QNetworkReply>

#include <optional>

namespace web
{

// Nothing for an address that is not http or https.
inline std::optional<QNetworkRequest> MakeRequest(std::string_view address)
{
    const QUrl url(ToQt(address));
    if (!url.isValid() || (url.scheme() != QStringLiteral(u"http") && url.scheme() != QStringLiteral(u"https")))
        return std::nullopt;
    QNetworkRequest request(url);
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::NoLessSafeRedirectPolicy);
    return request;
}

// The answer without its body.
inline WebAnswer HeadOf(const QNetworkReply& reply)
{
    return { .status = reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(),
        .type = reply.rawHeader("Content-Type").toStdString(),
        .address = FromQt(reply.url().toString()),
        .hasLength = reply.hasRawHeader("Content-Length") || reply.attribute(QNetworkRequest::OriginalContentLengthAttribute).isValid() };
}

} // namespace web
