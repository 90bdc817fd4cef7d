#include "platform/browser/Page.h"

#include "platform/browser/DiskPageGuard.h"
#include "platform/ui/native/Style.h"

#include <QtCore/QCoreApplication>
#include <QtCore/QDateTime>
#include <QtCore/QUuid>
#include <QtNetwork/QAuthenticator>
#include <QtWebEngineCore/QWebEngineDownloadRequest>
#include <QtWebEngineCore/QWebEngineHistory>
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
        report('page ' + Date.now() + ' ' + location.href);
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

// An empty frame belongs to the page that made it.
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
    setUrlRequestInterceptor(new DiskPageGuard(this, this));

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
        const bool isOurs = !m_coming.isEmpty() && m_coming.last().isOpenedByProgram;
        if (m_listener && isOurs && IsSamePage(download->url(), m_coming.last().page)) // its page() fails where that is gone
            m_listener->LoadEnded(Outcome::NoPage);
    });
    // The way back inside a page asks nobody, and may lead to what a stranger has written. Nor is any load reported.
    connect(this, &QWebEnginePage::urlChanged, this, [this](const QUrl& address) {
        if (!m_authors.contains(address)) // the page has made it up itself, and may do so without end
            ForgetOldAuthors();
        // Also one that is known: what a stranger has written may go on under it.
        if (std::ranges::count(m_coming, address, &Coming::page) == 0) {
            for (const QUrl& origin : std::as_const(m_origins)) {
                if (!m_authors[address].contains(origin))
                    m_authors[address].append(origin);
            }
        }
        for (const QUrl& author : m_authors[address]) {
            if (!m_origins.contains(author))
                m_origins.append(author);
        }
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
    if (!CanBeShown(address))
        return m_listener->LoadEnded(Outcome::Failed);
    m_opened = address;
    load(address);
}

void Page::Follow(const QUrl& address)
{
    m_opened.clear();
    load(address);
}

void Page::AskForPicture()
{
    m_hasPicture = IsArchive(url());
    runJavaScript(QStringView(pictureScript).arg(m_password), QWebEngineScript::ApplicationWorld);
}

bool Page::acceptNavigationRequest(const QUrl& address, NavigationType type, bool isMainFrame)
{
    const QUrl opened = isMainFrame && type == NavigationTypeTyped ? std::exchange(m_opened, {}) : QUrl();
    const bool isOurs = IsSamePage(address, opened);
    // The engine may read another address out of what the program has opened. The page shown has not asked for it, either, nor for what
    // comes again.
    const bool isAgain = type == NavigationTypeBackForward || type == NavigationTypeReload;
    QList<QUrl> origins = !opened.isEmpty() ? QList<QUrl>() : isAgain ? m_authors.value(address, { address }) : m_origins;
    if (type == NavigationTypeRedirect) // for the engine, the way back to where a script has forwarded is a forward, too
        origins += m_authors.value(address);
    if (!m_listener || (!isOurs && !m_listener->MayNavigate(address, origins)) || !CanBeShown(address))
        return false;
    if (isMainFrame) {
        m_authors[address] = { address };
        const bool isForwarded = type == NavigationTypeRedirect && !m_coming.isEmpty() && m_coming.last().isOpenedByProgram;
        m_coming.append({ address, QDateTime::currentMSecsSinceEpoch(), m_origins.size(), isOurs || isForwarded });
    }
    if (isMainFrame || !IsBlank(address))
        m_origins.append(address);
    return true;
}

void Page::OnNewWindow(const QWebEngineNewWindowRequest& request)
{
    const QUrl address = request.requestedUrl();
    if (!m_listener || !m_listener->MayNavigate(address, m_origins) || !request.isUserInitiated())
        return;
    const bool staysLocal = address.isLocalFile() && std::ranges::all_of(m_origins, &QUrl::isLocalFile);
    if (IsWeb(address) || staysLocal)
        m_listener->NewWindowWanted(address, m_origins);
}

void Page::OnLoading(const QWebEngineLoadingInfo& info)
{
    if (!m_listener)
        return;
    if (info.status() == QWebEngineLoadingInfo::LoadStartedStatus)
        return m_listener->LoadBegan();
    const Outcome outcome = OutcomeOf(info);
    if (outcome == Outcome::Loaded && IsArchive(info.url()))
        TakeArrival(info.url(), QDateTime::currentMSecsSinceEpoch());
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
    if (TakeArrival(QUrl(message.section(u' ', 3)), message.section(u' ', 2, 2).toLongLong()))
        m_listener->PageArrived();
}

// Of several with one address it may be the first: what was let in after that still comes, and would act in its name. The report of a page
// that has gone may be late, and says nothing of the same one that is yet to come.
bool Page::TakeArrival(const QUrl& page, qint64 begun)
{
    const auto arrived =
        std::ranges::find_if(m_coming, [&](const Coming& one) { return IsSamePage(page, one.page) && one.letIn <= begun; });
    if (arrived == m_coming.end())
        return false;
    const bool isLast = IsSamePage(page, m_coming.last().page);
    const qsizetype gone = arrived->place;
    m_coming.erase(m_coming.begin(), arrived + 1);
    m_origins.remove(0, gone);
    for (Coming& later : m_coming)
        later.place -= gone;
    return isLast;
}

// No way leads back to what the engine's history has lost.
void Page::ForgetOldAuthors()
{
    constexpr qsizetype most = 100;
    if (m_authors.size() < most)
        return;
    const QList<QWebEngineHistoryItem> known = history()->items();
    m_authors.removeIf([&known](const auto& one) { return std::ranges::count(known, one.key(), &QWebEngineHistoryItem::url) == 0; });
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
