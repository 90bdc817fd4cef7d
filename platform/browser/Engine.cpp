#include "platform/browser/Engine.h"

#include "platform/browser/DiskPageGuard.h"
#include "platform/ui/native/ScopedVariable.h"

#include <QtCore/QFileInfo>
#include <QtCore/QLibraryInfo>
#include <QtCore/QLoggingCategory>
#include <QtCore/QProcess>
#include <QtQuick/QQuickWindow>
#include <QtWebEngineCore/QWebEngineProfile>
#include <QtWebEngineCore/QWebEngineSettings>

#include <sched.h>
#include <sys/wait.h>
#include <unistd.h>

namespace browser
{

namespace
{

bool IsRoot() { return geteuid() == 0; }

bool HasPageProgram()
{
    const QString usual = QLibraryInfo::path(QLibraryInfo::LibraryExecutablesPath) + QStringLiteral(u"/QtWebEngineProcess");
    return QFileInfo(qEnvironmentVariable("QTWEBENGINEPROCESS_PATH", usual)).isExecutable();
}

// The sandbox needs a user namespace, which some systems forbid.
bool CanMakeSandbox()
{
    const pid_t child = fork();
    if (child == 0)
        _exit(unshare(CLONE_NEWUSER) == 0 ? EXIT_SUCCESS : EXIT_FAILURE);
    int status = 0;
    return child > 0 && waitpid(child, &status, 0) == child && status == 0;
}

// A page on the disk has its styles, scripts, pictures and frames from beside it, and reads none of them. The engine's own
// setting for this, LocalContentCanAccessFileUrls, would keep them away altogether.
constexpr char readsNoFiles[] = " --blink-settings=allowFileAccessFromFileURLs=false,allowUniversalAccessFromFileURLs=false";

// The sandbox refuses to work for root. Pages don't get his rights, then, where the system lets a program give them up: an XML text can
// name files that the engine reads by itself.
QByteArray FlagsForRoot()
{
    const QStringList withoutRights { "--reuid=65534", "--regid=65534", "--clear-groups" };
    const bool canGiveUp = QProcess::execute("setpriv", withoutRights + QStringList("true")) == 0;
    return " --no-sandbox" + (canGiveUp ? " --renderer-cmd-prefix=\"setpriv " + withoutRights.join(' ').toLatin1() + '"' : QByteArray());
}

void Configure(QWebEngineSettings& settings)
{
    settings.setDefaultTextEncoding(QStringLiteral(u"GBK"));
    settings.setFontFamily(QWebEngineSettings::StandardFont, QStringLiteral(u"WenQuanYi Zen Hei"));
    settings.setFontFamily(QWebEngineSettings::FixedFont, QStringLiteral(u"WenQuanYi Zen Hei Mono"));
    settings.setUnknownUrlSchemePolicy(QWebEngineSettings::DisallowUnknownUrlSchemes);
    settings.setAttribute(QWebEngineSettings::LocalContentCanAccessRemoteUrls, true);
    settings.setAttribute(QWebEngineSettings::ErrorPageEnabled, false);
    settings.setAttribute(QWebEngineSettings::FocusOnNavigationEnabled, false);
    settings.setAttribute(QWebEngineSettings::NavigateOnDropEnabled, false);
    settings.setAttribute(QWebEngineSettings::PluginsEnabled, true); // there is but one: the viewer of PDF files
}

QWebEngineProfile* Start()
{
    if (WhyNoEngine())
        return nullptr;

    QLoggingCategory::setFilterRules(QStringLiteral(u"qt.webenginecontext.info=false"));
    QQuickWindow::setSceneGraphBackend(QStringLiteral(u"software"));
    // What a shared worker runs passes by DiskPageGuard: through a link it could read any file. The language steers the guess at the coding
    // of a file that names none.
    const ScopedVariable flags("QTWEBENGINE_CHROMIUM_FLAGS",
        QByteArray("--disable-gpu --disable-shared-workers --lang=zh-CN --log-level=3") + readsNoFiles
            + (IsRoot() ? FlagsForRoot() : QByteArray()));
    QWebEngineProfile* profile = QWebEngineProfile::defaultProfile(); // keeps nothing on the disk
    profile->setHttpAcceptLanguage(QStringLiteral(u"zh-CN,zh"));
    profile->setUrlRequestInterceptor(new DiskPageGuard(profile));
    Configure(*profile->settings());
    return profile;
}

} // namespace

// The engine would end the whole process over either.
const char* WhyNoEngine()
{
    static const char* const reason = !HasPageProgram() ? "系统中缺少程序QtWebEngineProcess"
        : IsRoot() || CanMakeSandbox()                  ? nullptr
                                       : "系统禁止了浏览器的沙箱，请管理员允许普通用户使用用户命名空间(user namespaces)";
    return reason;
}

QWebEngineProfile* GetProfile()
{
    static QWebEngineProfile* const profile = Start();
    return profile;
}

} // namespace browser
