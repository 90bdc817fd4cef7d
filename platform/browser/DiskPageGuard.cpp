#include "platform/browser/DiskPageGuard.h"

#include <QtCore/QFileInfo>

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
    // A settings file is a script, too: it leaves its numbers behind as variables. A pipe would hold up all pages of the disk.
    // What the engine reads may be another file than Qt makes of the address, where that names a host or holds what is no text.
    const QString path = address.toLocalFile();
    const bool isClear = address.host().isEmpty() && !path.contains(QChar::ReplacementCharacter);
    const QFileInfo file(path);
    const bool isScript = file.canonicalFilePath().endsWith(u".js", Qt::CaseInsensitive);
    const bool isMisread =
        address.isLocalFile() && (!isClear || !file.isFile() || (type == QWebEngineUrlRequestInfo::ResourceTypeScript && !isScript));

    // Who asks has no address where it is a page on the disk, and where it is a frame of any page that may not act as its own.
    const bool isForward = type == QWebEngineUrlRequestInfo::ResourceTypeMainFrame
        && request.navigationType() != QWebEngineUrlRequestInfo::NavigationTypeFormSubmitted;
    const bool isOfWeb = IsRemote(request.initiator()) || IsRemote(m_page ? m_page->url() : request.firstPartyUrl());
    if (isMisread || (IsRemote(address) && !isForward && !isOfWeb))
        request.block(true);
}

} // namespace browser
