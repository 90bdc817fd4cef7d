#include "platform/browser/DiskPageGuard.h"

#include <QtCore/QFileInfo>
#include <QtCore/QRegularExpression>

namespace browser
{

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
    // A settings file is a script, too: it leaves its numbers behind as variables. A pipe would hold up all pages of the disk.
    const QFileInfo file(address.toLocalFile());
    const bool isMisread = request.resourceType() == QWebEngineUrlRequestInfo::ResourceTypeScript
        && !file.canonicalFilePath().endsWith(u".js", Qt::CaseInsensitive);
    if (address.isLocalFile() && (isMisread || !file.isFile() || IsReadTwoWays(address)))
        request.block(true);
}

} // namespace browser
