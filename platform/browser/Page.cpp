#include "platform/browser/Page.h"

#include "platform/ui/native/Style.h"

#include <QtCore/QCoreApplication>
#include <QtCore/QUuid>
#include <QtNetwork/QAuthenticator>
#include <QtWebEngineCore/QWebEngineDownloadRequest>
#include <QtWebEngineCore/QWebEngineLoadingInfo>
#include <QtWebEngineCore/QWebEngineNewWindowRequest>
#include <QtWebEngineCore/QWebEngineProfile>
#include <QtWebEngineCore/QWebEngineScript>
#include <QtWebEngineCore/QWebEngineScriptCollection>

#include <utility>

namespace browser
{

namespace
{

// The engine answers questions only later, but a typed character can't wait: each frame reports when its focus moves. Its scroll bars
// look like all others, on whatever ground.
constexpr char16_t watchScript[] = uR"((() => {
    const report = text => console.info('%1 ' + text);
    const takesText = element => element.isContentEditable || element.matches(':read-write, select');
    if (window === top)
        report('page ' + location.href);
    addEventListener('focusin', event => report(takesText(event.composedPath()[0]) ? 'field' : 'nofield'), true);
    addEventListener('focusout', () => report('nofield'), true);
    const bars = new CSSStyleSheet();
    bars.replaceSync(`::-webkit-scrollbar { width: %2px; height: %2px }
        ::-webkit-scrollbar-thumb { border: 2px solid transparent; border-radius: 6px; background: #7d889680 content-box }
        ::-webkit-scrollbar-thumb:hover { background-color: #7d8896c0 }
        ::-webkit-scrollbar-corner { background: transparent }`);
    document.adoptedStyleSheets = [bars];
})())";

// A frame is on the screen a few frames after the page has drawn it.
constexpr char16_t pictureScript[] = uR"((function wait(frames) {
    frames ? requestAnimationFrame(() => wait(frames - 1)) : console.info('%1 picture');
})(6))";

// A plain text has no colours of its own.
constexpr char16_t textScript[] = uR"(if (document.contentType === 'text/plain')
    document.documentElement.style = 'color-scheme: %1; background: %2; color: %3')";

constexpr int abortedError = -3;

constexpr int mostQuestionsInARow = 3;
constexpr std::chrono::seconds pauseBetweenRows(5);

bool IsWeb(const QUrl& address) { return address.scheme() == u"http" || address.scheme() == u"https"; }

bool IsBlank(const QUrl& address) { return address.scheme() == u"about"; }

bool CanBeShown(const QUrl& address)
{
    const QString scheme = address.scheme();
    const bool isShown =
        IsWeb(address) || address.isLocalFile() || IsBlank(address) || scheme == u"data" || scheme == u"blob" || scheme == u"cid";
    return isShown && address.isValid(); // the engine knows names of hosts that Qt doesn't
}

bool IsSamePage(const QUrl& a, const QUrl& b)
{
    constexpr auto ignored = QUrl::RemoveFragment | QUrl::StripTrailingSlash;
    const auto plain = [&](const QUrl& address) { return address.path() == u"/" ? address.adjusted(QUrl::RemovePath) : address; };
    return plain(a).matches(plain(b), ignored);
}

// It runs no scripts, ours neither.
bool IsArchive(const QUrl& page) { return page.path().endsWith(u".mht", Qt::CaseInsensitive); }

Outcome OutcomeOf(const QWebEngineLoadingInfo& info)
{
    if (info.status() == QWebEngineLoadingInfo::LoadSucceededStatus)
        return Outcome::Loaded;
    const bool isStopped = info.status() == QWebEngineLoadingInfo::LoadStoppedStatus || info.errorCode() == abortedError;
    return isStopped ? Outcome::Stopped : Outcome::Failed;
}

} // namespace

Page::Page(QWebEngineProfile* profile, Listener* listener)
    : QWebEnginePage(profile), m_listener(listener), m_password(QUuid::createUuid().toString(QUuid::Id128))
{
    QWebEngineScript watch;
    watch.setSourceCode(QStringView(watchScript).arg(m_password).arg(look::ScrollWidth));
    watch.setWorldId(QWebEngineScript::ApplicationWorld);
    watch.setInjectionPoint(QWebEngineScript::DocumentCreation);
    watch.setRunsOnSubFrames(true);
    scripts().insert(watch);

    connect(this, &QWebEnginePage::loadingChanged, this, &Page::OnLoading);
    connect(this, &QWebEnginePage::newWindowRequested, this, &Page::OnNewWindow);
    connect(this, &QWebEnginePage::authenticationRequired, this, [this](const QUrl& address, QAuthenticator* login) {
        if (address.isValid()) // without a name it would pass for the proxy
            SignIn(*login, address.adjusted(QUrl::RemoveUserInfo).authority(QUrl::FullyEncoded));
        else
            *login = {};
    });
    connect(this, &QWebEnginePage::proxyAuthenticationRequired, this,
        [this](const QUrl&, QAuthenticator* login, const QString&) { SignIn(*login, {}); });
    // The page before would stay, as if it were what the program asked for. Who clicked a link in it knows better.
    connect(profile, &QWebEngineProfile::downloadRequested, this, [this](const QWebEngineDownloadRequest* download) {
        if (m_listener && m_isComingOpened && IsSamePage(download->url(), m_coming)) // its page() fails where that is gone
            m_listener->LoadEnded(Outcome::NoPage);
    });
    // Of a jump inside the page no load is reported.
    connect(this, &QWebEnginePage::urlChanged, this, [this] {
        if (m_listener && !isLoading() && !m_opened.isEmpty()) {
            m_opened.clear();
            m_listener->LoadEnded(Outcome::Loaded);
        }
    });
    connect(this, &QWebEnginePage::linkHovered, this, [this](const QString& address) {
        if (m_listener)
            m_listener->MouseIsOverLink(QUrl(address));
    });
    connect(this, &QWebEnginePage::renderProcessTerminated, this, [this](RenderProcessTerminationStatus status) {
        m_isTextFieldActive = false;
        if (m_listener && status != NormalTerminationStatus)
            m_listener->LoadEnded(Outcome::Crashed);
    });
}

void Page::Open(const QUrl& address)
{
    if (!CanBeShown(address)) {
        m_coming = address;
        return m_listener->LoadEnded(Outcome::Failed);
    }
    m_opened = address;
    load(address);
}

void Page::AskForPicture()
{
    m_hasPicture = IsArchive(url());
    runJavaScript(QStringView(pictureScript).arg(m_password), QWebEngineScript::ApplicationWorld);
}

bool Page::acceptNavigationRequest(const QUrl& address, NavigationType type, bool isMainFrame)
{
    // The engine may read another address out of what the program has opened.
    const bool isTyped = isMainFrame && type == NavigationTypeTyped;
    const bool isOpened = isTyped && IsSamePage(address, std::exchange(m_opened, {}));
    // Whatever comes again has been let in before, and an empty frame belongs to the page that made it.
    const bool isLetIn = isOpened || type == NavigationTypeBackForward || type == NavigationTypeReload || IsBlank(address);
    const bool isForward = type == NavigationTypeRedirect && (m_hasArrived || m_isForward); // else the site's, before there was a page
    const Way asked = !isMainFrame ? Way::Frame : type == NavigationTypeFormSubmitted ? Way::Form : isForward ? Way::Forward : Way::On;
    const Way way = CanBeShown(address) ? asked : Way::None;
    if (!m_listener || (!isLetIn && !m_listener->MayNavigate(address, way, !isTyped)) || way == Way::None)
        return false;
    if (isMainFrame) {
        m_coming = address;
        m_hasArrived = false;
        m_isForward = isForward;
        m_isComingOpened = isOpened || (m_isComingOpened && type == NavigationTypeRedirect);
    }
    return true;
}

void Page::OnNewWindow(const QWebEngineNewWindowRequest& request)
{
    const QUrl address = request.requestedUrl();
    const bool staysLocal = address.isLocalFile() && url().isLocalFile();
    if (m_listener)
        m_listener->NewWindowWanted(address, request.isUserInitiated() && (IsWeb(address) || staysLocal));
}

void Page::OnLoading(const QWebEngineLoadingInfo& info)
{
    if (!m_listener)
        return;
    if (info.status() == QWebEngineLoadingInfo::LoadStartedStatus)
        return m_listener->LoadBegan();
    const Outcome outcome = OutcomeOf(info);
    // The end of a load that the program has replaced says nothing about the new one.
    if (!m_opened.isEmpty() && !IsSamePage(info.url(), m_opened))
        return;
    if (outcome != Outcome::Stopped)
        m_opened.clear(); // a jump inside the page ends without having asked
    m_listener->LoadEnded(outcome);
}

void Page::javaScriptConsoleMessage(JavaScriptConsoleMessageLevel, const QString& message, int, const QString&)
{
    if (!m_listener || !message.startsWith(m_password))
        return;
    const QString report = message.section(u' ', 1, 1);
    if (report == u"picture") {
        m_hasPicture = true;
        return;
    }
    m_isTextFieldActive = report == u"field";
    if (report != u"page")
        return;
    runJavaScript(QStringView(textScript)
                      .arg(GetTheme().isDark ? u"dark" : u"light", look::Color(&Theme::window).name(), look::Color(&Theme::text).name()),
        QWebEngineScript::ApplicationWorld);
    m_hasArrived = IsSamePage(QUrl(message.section(u' ', 2)), m_coming); // else another page is on its way
    if (m_hasArrived)
        m_listener->PageArrived();
}

// The engine asks this way, too, for a page that doesn't want to be left. None may hold on to its window.
bool Page::javaScriptConfirm(const QUrl&, const QString& text)
{
    constexpr char leaving[] = "Are you sure you want to leave this page? Changes that you made may not be saved.";
    return text == QCoreApplication::translate("QWebEnginePage", leaving) || Ask(text, true);
}

// A question holds up the whole program, so a page that asks without end would keep the user from everything else.
bool Page::IsPestering()
{
    m_questionsInARow = m_pause.hasExpired() ? 1 : std::min(m_questionsInARow, mostQuestionsInARow) + 1;
    m_pause.setRemainingTime(pauseBetweenRows);
    return m_questionsInARow > mostQuestionsInARow;
}

bool Page::Ask(const QString& text, bool canRefuse)
{
    return Hold([&] { return m_listener->Ask(text, canRefuse); });
}

void Page::SignIn(QAuthenticator& login, const QString& site)
{
    QString user, password;
    if (!Hold([&] { return m_listener->SignIn(site, user, password); })) {
        login = {}; // an empty one would be tried
        return;
    }
    login.setUser(user);
    login.setPassword(password);
}

bool Page::Hold(const std::function<bool()>& question)
{
    if (!m_listener || m_isAsking || IsPestering())
        return false;
    m_isAsking = true;
    const bool isAccepted = question();
    m_isAsking = false;
    m_pause.setRemainingTime(pauseBetweenRows);
    return isAccepted;
}

} // namespace browser
