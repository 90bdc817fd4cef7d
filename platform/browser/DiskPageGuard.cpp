#include "platform/browser/DiskPageGuard.h"

namespace browser
{

static bool IsRemote(const QUrl& address)
{
    const QString scheme = address.scheme();
    return scheme == u"http" || scheme == u"https" || scheme == u"ws" || scheme == u"wss";
}

void DiskPageGuard::interceptRequest(QWebEngineUrlRequestInfo& request)
{
    const QUrl address = request.requestUrl();
    const auto type = request.resourceType();
    // A settings file is a script, too: it leaves its numbers behind as variables.
    const bool isMisread = type == QWebEngineUrlRequestInfo::ResourceTypeScript && address.isLocalFile()
        && !address.path().endsWith(u".js", Qt::CaseInsensitive);

    // Who asks has no address where it is a page on the disk, and where it is a frame of any page that may not act as its own.
    const bool isForward = type == QWebEngineUrlRequestInfo::ResourceTypeMainFrame
        && request.navigationType() != QWebEngineUrlRequestInfo::NavigationTypeFormSubmitted;
    const bool isOfWeb = IsRemote(request.initiator()) || IsRemote(m_page ? m_page->url() : request.firstPartyUrl());
    if (isMisread || (IsRemote(address) && !isForward && !isOfWeb))
        request.block(true);
}

} // namespace browser
