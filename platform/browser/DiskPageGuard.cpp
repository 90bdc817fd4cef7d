#include "platform/browser/DiskPageGuard.h"

#include <QtCore/QFileInfo>
#include <QtCore/QRegularExpression>

namespace browser
{

static bool IsRemote(const QUrl& address)
{
    const QString scheme = address.scheme();
    return scheme == u"http" || scheme == u"https" || scheme == u"ws" || scheme == u"wss";
}

// The engine may read another file than Qt makes of its address: where that names a host or holds what is no text, and where one "%" has
// no two digits behind it. Qt then takes all of them as they stand, and the engine decodes the others.
static bool IsReadTwoWays(const QUrl& file)
{
    static const QRegularExpression code(QStringLiteral(u"%[0-9A-Fa-f]{2}")), stray(QStringLiteral(u"%(?![0-9A-Fa-f]{2})"));
    const QString path = file.toLocalFile();
    return !file.host().isEmpty() || path.contains(QChar::ReplacementCharacter) || (path.contains(code) && path.contains(stray));
}

void DiskPageGuard::interceptRequest(QWebEngineUrlRequestInfo& request)
{
    const QUrl address = request.requestUrl();
    const auto type = request.resourceType();
    // A settings file is a script, too: it leaves its numbers behind as variables. A pipe would hold up all pages of the disk.
    const QFileInfo file(address.toLocalFile());
    const bool isMisread =
        type == QWebEngineUrlRequestInfo::ResourceTypeScript && !file.canonicalFilePath().endsWith(u".js", Qt::CaseInsensitive);
    const bool isRefused = address.isLocalFile() && (isMisread || !file.isFile() || IsReadTwoWays(address));

    // Who asks has no address where it is a page on the disk, and where it is a frame of any page that may not act as its own.
    const bool isForward = type == QWebEngineUrlRequestInfo::ResourceTypeMainFrame
        && request.navigationType() != QWebEngineUrlRequestInfo::NavigationTypeFormSubmitted;
    const bool isOfWeb = IsRemote(request.initiator()) || IsRemote(m_page ? m_page->url() : request.firstPartyUrl());
    if (isRefused || (IsRemote(address) && !isForward && !isOfWeb))
        request.block(true);
}

} // namespace browser
