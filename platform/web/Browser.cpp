#include "platform/web/Browser.h"

#include "platform/base/Files.h"
#include "platform/base/Modules.h"
#include "platform/ui/Menu.h"
#include "platform/ui/WindowClass.h"
#include "platform/ui/native/ControlParts.h"
#include "platform/ui/native/Convert.h"
#include "platform/web/BrowserEngine.h"
#include "platform/web/PlainView.h"
#include "platform/web/SitePasswordDlg.h"
#include "platform/web/WebClient.h"
#include "platform/web/WebRequest.h"

#include <QtCore/QRegularExpression>
#include <QtCore/QTimer>
#include <QtGui/QContextMenuEvent>
#include <QtGui/QPainter>

#include <algorithm>
#include <deque>

using browser::Action;
using browser::Outcome;
using browser::Way;

namespace
{

constexpr char className[] = "Browser";
constexpr std::uint32_t WM_BROWSER_ERRAND = WM_USER + 1;   // posted, one for each errand that waits
constexpr std::uint32_t WM_BROWSER_QUESTION = WM_USER + 2; // wParam: it can be refused; lParam: the text
constexpr std::uint32_t WM_BROWSER_LOGIN = WM_USER + 3;    // lParam: the CSitePasswordDlg to show

constexpr int usualTimeLimit = 30000;
constexpr size_t mostViews = 5;     // each may hold a process of the engine
constexpr size_t mostErrands = 100; // a script can ask faster than anybody answers
constexpr size_t longestQuestion = 1000;

constexpr char noEngineText[] = "浏览器组件无法启动，不能显示网页\n";
constexpr char noLibraryText[] = "安装目录中缺少浏览器组件，请重新安装";
constexpr char failedText[] = "网页无法打开，请检查网络连接或地址";
constexpr char noPageText[] = "此文件不是网页，不能在这里显示";
constexpr char timeoutText[] = "网页长时间没有响应，请稍后再试";
constexpr char crashedText[] = "网页意外关闭，请刷新";

struct MenuEntry
{
    Action action;
    const char* text;
};
constexpr MenuEntry menuEntries[] = {
    { Action::Back, "后退" }, { Action::Forward, "前进" }, { Action::Refresh, "刷新" },
    { Action::Copy, "复制" }, { Action::Paste, "粘贴" },   { Action::SelectAll, "全选" },
};

QUrl FileAddress(std::string_view path)
{
    std::error_code error;
    const std::filesystem::path whole = std::filesystem::absolute(files::NativePath(path), error).lexically_normal();
    return QUrl::fromLocalFile(QString::fromStdString(whole.native()));
}

QUrl ToAddress(std::string_view given)
{
    static const QRegularExpression scheme(QStringLiteral(u"^([a-z]+://|about:)"), QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression root(QStringLiteral(u"^([A-Za-z]:)?[/\\\\]"));
    const QString wide = ToQt(given);
    if (scheme.match(wide).hasMatch())
        return QUrl(wide);
    if (files::Exists(given))
        return FileAddress(given);
    if (!root.match(wide).hasMatch())
        return QUrl(QStringLiteral(u"http://") + wide);
    const size_t pathEnd = std::min(text::FindAnyOf(given, "?#"), given.size());
    return FileAddress(given.substr(0, pathEnd)).resolved(QUrl(ToQt(given.substr(pathEnd))));
}

std::string FromAddress(const QUrl& address)
{
    if (!address.isLocalFile()) {
        QUrl whole = address;
        if (address.path().isEmpty() && !address.host().isEmpty())
            whole.setPath(QStringLiteral(u"/")); // as the engine writes it
        return whole.toEncoded().toStdString();
    }
    return files::FromNativePath(std::filesystem::path(address.toLocalFile().toStdString()).lexically_normal());
}

// Who decides about a file knows it by its name in GBK. One that this name doesn't lead back to would pass for another.
bool IsKnownByName(const QUrl& address)
{
    const std::filesystem::path path = address.toLocalFile().toStdString();
    return !address.isLocalFile() || files::NativePath(files::FromNativePath(path.lexically_normal())) == path; // ".." may follow a link
}

// Many a GBK character is also a well-formed UTF-8 letter of two bytes, while Chinese in UTF-8 takes three.
std::string DecodePercents(std::string_view part, bool prefersGbk)
{
    const std::string bytes = QByteArray::fromPercentEncoding(QByteArray(part.data(), std::ssize(part))).toStdString();
    const QString wide = QString::fromStdString(bytes);
    const auto takesTwoBytes = [](QChar letter) { return letter >= u'\u0080' && letter < u'\u0800'; };
    const bool isUtf8 = wide.toStdString() == bytes && !(prefersGbk && std::ranges::any_of(wide, takesTwoBytes));
    return isUtf8 ? text::FromUtf8(bytes) : bytes;
}

// Lies over the engine's view until its first page is there, and whenever there is a failure to tell.
class Cover : public QWidget
{
public:
    using QWidget::QWidget;
    std::string failure;
    QPixmap pageBefore; // from another view

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        painter.fillRect(rect(), look::Color(&Theme::window));
        if (failure.empty())
            return painter.drawPixmap(0, 0, pageBefore);
        painter.setFont(FontOf(nullptr));
        painter.setPen(look::Color(&Theme::dimText));
        painter.drawText(rect(), Qt::AlignCenter | Qt::TextWordWrap, ToQt(failure));
    }
};

class BrowserWidget final : public QWidget, private browser::Listener
{
public:
    explicit BrowserWidget(QWidget* parent) : QWidget(parent), m_cover(this)
    {
        m_patience.setSingleShot(true);
        m_patience.setInterval(usualTimeLimit);
        connect(&m_patience, &QTimer::timeout, this, [this] {
            Fail(timeoutText);
            Do(Action::Stop);
        });
    }
    ~BrowserWidget() override
    {
        for (const Stretch& one : m_stretches)
            one.view->Release();
    }

    browser::View* GetView() const { return m_view; }
    bool IsTextFieldActive() const { return m_view && m_view->IsTextFieldActive(); }
    bool IsBusy() const { return m_isBusy; }
    const std::string& GetFailure() const { return m_cover.failure; }
    void SetTimeLimit(unsigned milliseconds) { m_patience.setInterval(std::chrono::milliseconds(milliseconds)); }

    void SetScrollBars(bool on)
    {
        m_hasScrollBars = on;
        for (const Stretch& one : m_stretches)
            one.view->SetScrollBars(on);
    }

    void Open(const QUrl& address, int standing)
    {
        if (const auto admitted = Admit(address, standing, false))
            Show(address, *admitted, false);
    }

    void Do(Action action)
    {
        if (!m_view)
            return;
        if (action == Action::Refresh && !GetFailure().empty())
            return Open(m_view->GetDestination(), Now().standing);
        if (action == Action::Stop)
            LoadEnded(Outcome::Stopped);
        if (action == Action::Back && !GetFailure().empty() && Now().hasPage) // it is still there
            LoadEnded(Outcome::Loaded);
        else if (action == Action::Back && !m_view->Can(action) && m_at > 0)
            TurnTo(m_at - 1);
        else if (action != Action::Forward || !IsAtExit())
            m_view->Do(action);
        else if (Can(action))
            TurnTo(m_at + 1);
    }

    // The proxy's login may be known from elsewhere; it is asked for once that one was refused.
    bool GetLogin(CSitePasswordDlg& login)
    {
        const web::ProxyLogin& known = web::GetProxyLogin();
        if (login.isForProxy && !known.user.empty() && !std::exchange(m_hasTriedLogin, true)) {
            login.user = known.user;
            login.password = known.password;
            return true;
        }
        if (!MayAsk())
            return false;
        const bool isPageAwaited = m_patience.isActive(); // else one of its parts asks
        m_patience.stop();
        const bool isGiven = login.DoModal() == IDOK;
        if (isPageAwaited)
            m_patience.start();
        if (isGiven && login.isForProxy) {
            SetProxyLogin(login.user, login.password);
            m_hasTriedLogin = true;
        }
        return isGiven;
    }

    // What the user types may be for another window, or for the page that has taken this one's place.
    bool MayAsk() const
    {
        const CWnd* browser = Owner(); // the page may outlast its window, as long as a dialog holds up what closed it
        const CWnd *top = browser ? browser->GetTopLevelParent() : nullptr, *active = CWnd::GetActiveWindow();
        return top && browser->IsWindowVisible() && top->IsWindowEnabled() && (!active || active == top);
    }

    bool Can(Action action) const
    {
        if (action == Action::Forward && IsAtExit())
            return m_at + 1 < m_stretches.size() && m_stretches[m_at + 1].hasPage;
        return m_view->Can(action) || (action == Action::Back && m_at > 0);
    }

    void RunErrand()
    {
        if (m_errands.empty())
            return;
        const std::function<void()> errand = std::move(m_errands.front());
        m_errands.pop_front();
        errand();
    }

protected:
    void resizeEvent(QResizeEvent*) override
    {
        m_cover.setGeometry(rect());
        for (const Stretch& one : m_stretches)
            one.view->GetWidget()->setGeometry(rect());
    }
    void contextMenuEvent(QContextMenuEvent* event) override // on the cover: a failed page is refreshed or left there
    {
        if (m_view)
            MenuWanted(event->globalPos());
    }

private:
    // Pages of one standing that follow each other in a view of their own.
    struct Stretch
    {
        browser::View* view;
        int standing;
        bool isOfPage; // begun by a link
        bool hasPage = false;
        int exit = -1; // the place from which the way leads on to the next one
    };

    Stretch& Now() { return m_stretches[m_at]; }

    void Show(const QUrl& address, int standing, bool isOfPage, bool isForward = false)
    {
        if (!m_view || Now().standing != standing)
            BeginStretch({ MakeView(), standing, isOfPage }, isForward);
        Now().exit = -1;
        LoadBegan();
        m_view->Open(address);
    }

    void BeginStretch(const Stretch& next, bool isForward)
    {
        if (m_view && isVisible() && GetFailure().empty())
            m_cover.pageBefore = m_view->GetWidget()->grab();
        if (m_view)
            Now().exit = m_view->GetPlace() - isForward;
        const size_t kept = m_view && Now().hasPage ? m_at + 1 : m_at; // no way leads back to what never came
        std::vector<Stretch> gone(m_stretches.begin() + static_cast<std::ptrdiff_t>(kept), m_stretches.end());
        m_stretches.resize(kept);
        if (kept == mostViews) {
            gone.push_back(m_stretches.front());
            m_stretches.erase(m_stretches.begin());
        }
        m_stretches.push_back(next);
        ChangeView(m_stretches.size() - 1);
        for (const Stretch& one : gone)
            one.view->Release();
        m_cover.failure.clear();
        m_cover.setCursor(Qt::BusyCursor); // what shows in it takes no clicks
        m_cover.show();
    }

    bool IsAtExit() const { return m_view->GetPlace() == m_stretches[m_at].exit; }

    void TurnTo(size_t at)
    {
        ChangeView(at);
        LoadEnded(Outcome::Loaded);
        if (Now().exit >= 0 && m_view->GetPlace() > Now().exit)
            m_view->Do(Action::Back); // the page there has only forwarded
    }

    // The page before stays where no other comes.
    void LeaveEmptyView()
    {
        const bool isLoading = m_view->Can(Action::Stop);
        if (!isLoading && !Now().hasPage && m_at > 0)
            TurnTo(m_at - 1);
    }

    // What has been asked for meanwhile came from the page that goes.
    void ChangeView(size_t at)
    {
        m_errands.clear();
        m_at = at;
        browser::View* const before = std::exchange(m_view, Now().view);
        QWidget* widget = m_view->GetWidget();
        widget->show();
        setFocusProxy(widget);
        m_view->SetListener(this);
        if (!before)
            return;
        if (before->GetWidget()->hasFocus())
            widget->setFocus();
        before->GetWidget()->hide();
        before->SetListener(nullptr);
    }

    browser::View* MakeView()
    {
        static const auto make = GetProcAddressAs<browser::MakeView>(LoadLibrary(browser::libraryName), browser::makeViewEntry);
        const char* failure = noLibraryText;
        browser::View* view = make ? make(this, this, &failure) : nullptr;
        if (!view) {
            m_whyNoEngine = failure;
            view = browser::MakePlainView(this, this);
        }
        view->SetScrollBars(m_hasScrollBars);
        view->GetWidget()->setGeometry(rect());
        view->GetWidget()->stackUnder(&m_cover);
        return view;
    }

    CBrowser* Owner() const { return dynamic_cast<CBrowser*>(CWnd::FromHandle(HandleOf(this))); }

    void Later(std::function<void()> errand)
    {
        if (m_errands.size() < mostErrands && PostMessage(HandleOf(this), WM_BROWSER_ERRAND))
            m_errands.push_back(std::move(errand));
    }

    template <typename Handler, typename Value>
    void TellLater(Handler CBrowser::*member, Value value)
    {
        Later([this, member, value] {
            const CBrowser* owner = Owner();
            if (const Handler handler = owner ? owner->*member : nullptr) // a copy: it may delete its owner
                handler(value);
        });
    }

    void Fail(const std::string& failure)
    {
        m_isBusy = false;
        m_patience.stop();
        m_cover.failure = failure;
        m_cover.unsetCursor();
        m_cover.show();
        m_cover.update();
        TellLater(&CBrowser::onDone, false);
    }

    // The standing of the page that the link leads to. None: the owner follows it, or nobody.
    std::optional<int> Admit(const QUrl& address, int standing, bool isOfPage)
    {
        const CBrowser* owner = Owner();
        if (!owner || !IsKnownByName(address))
            return {};
        if (!owner->admit)
            return standing;
        const BrowserLink link { FromAddress(address), standing, isOfPage };
        const auto admitted = owner->admit(link);
        if (!admitted)
            TellLater(&CBrowser::onVetoed, link);
        return admitted;
    }

    bool MayNavigate(const QUrl& address, Way way, bool isOfPage) override
    {
        const auto admitted = Admit(address, Now().standing, isOfPage);
        if (!admitted || way == Way::None)
            return false;
        if (*admitted != Now().standing && IsApart(way)) {
            // A page with somebody else in it isn't what it was taken for, and opens again.
            const QUrl page = way == Way::Frame ? m_view->GetDestination() : address;
            Later([this, page, next = *admitted, isForward = way != Way::On] { Show(page, next, true, isForward); });
            return false;
        }
        Now().standing = *admitted; // of all that it holds: nobody can tell which of its pages asks for what
        if (way != Way::Frame)
            Now().exit = -1;
        return true;
    }

    // Else there is no other page in its view that would lose its standing, or something would be lost that the user has written.
    bool IsApart(Way way) const
    {
        switch (way) {
        case Way::On: return m_stretches[m_at].hasPage;
        case Way::Forward: return m_view->GetPlace() > 0;
        case Way::Frame: return m_view->GetPlace() > 0 && m_isBusy;
        default: return false;
        }
    }

    void NewWindowWanted(const QUrl& address, bool mayOpen) override
    {
        const auto admitted = Admit(address, Now().standing, true);
        if (!admitted || !mayOpen)
            return;
        if (const CBrowser* owner = Owner(); owner && owner->onNewWindow)
            return TellLater(&CBrowser::onNewWindow, BrowserLink { FromAddress(address), *admitted, true });
        Later([this, address, next = *admitted] { Show(address, next, true); });
    }

    void LoadBegan() override
    {
        m_isBusy = true;
        m_patience.start();
    }

    void PageArrived() override
    {
        Now().hasPage = true;
        m_patience.stop();
        m_cover.failure.clear();
        m_cover.pageBefore = {};
        m_cover.hide();
    }

    void LoadEnded(Outcome outcome) override
    {
        const bool isGivenUp = outcome == Outcome::Stopped || (outcome == Outcome::NoPage && Now().isOfPage);
        if (isGivenUp && !Now().hasPage && m_at > 0 && GetFailure().empty())
            return Later([this] { LeaveEmptyView(); });
        if (outcome == Outcome::NoPage)
            return Fail(noPageText);
        if (outcome == Outcome::Failed && m_whyNoEngine && !m_view->GetDestination().isLocalFile())
            return Fail(noEngineText + std::string(m_whyNoEngine));
        Now().hasPage &= outcome != Outcome::Crashed;
        if (outcome == Outcome::Failed || outcome == Outcome::Crashed)
            return Fail(outcome == Outcome::Failed ? failedText : crashedText);
        m_isBusy = false;
        m_patience.stop();
        if (outcome == Outcome::Stopped)
            return;
        PageArrived();
        TellLater(&CBrowser::onDone, true);
    }

    void MouseIsOverLink(const QUrl& address) override { TellLater(&CBrowser::onStatusText, FromAddress(address)); }

    void MenuWanted(QPoint screen) override
    {
        Later([this, screen] { ShowMenu(screen); });
    }

    void ShowMenu(QPoint screen)
    {
        CMenu menu;
        menu.CreatePopupMenu();
        int command = 0;
        for (const auto& [action, label] : menuEntries) {
            if (action == Action::Copy)
                menu.AppendMenu(MF_SEPARATOR);
            menu.AppendMenu(Can(action) ? MF_STRING : MF_GRAYED, ++command, label);
        }
        const HWND window = HandleOf(this);
        const int chosen = menu.TrackPopupMenu(TPM_RETURNCMD, screen.x(), screen.y(), CWnd::FromHandle(window));
        if (chosen && IsWindow(window))
            Do(menuEntries[chosen - 1].action);
    }

    // Inside a handler of the window, so that the widget outlives the question.
    bool Ask(const QString& question, bool canRefuse) override
    {
        const std::string shown(text::Cut(FromQt(question), longestQuestion));
        return MayAsk() && SendMessage(HandleOf(this), WM_BROWSER_QUESTION, canRefuse, reinterpret_cast<LPARAM>(shown.c_str())) == IDOK;
    }

    bool SignIn(const QString& site, QString& user, QString& password) override
    {
        CSitePasswordDlg login(CWnd::FromHandle(HandleOf(this)));
        login.isForProxy = site.isEmpty();
        login.site = FromQt(site);
        if (!SendMessage(HandleOf(this), WM_BROWSER_LOGIN, 0, reinterpret_cast<LPARAM>(&login)))
            return false;
        user = ToQt(login.user);
        password = ToQt(login.password);
        return true;
    }

    std::vector<Stretch> m_stretches;
    size_t m_at = 0;                     // the one that shows
    browser::View* m_view = nullptr;     // of that one; no other is listened to
    const char* m_whyNoEngine = nullptr; // then only pages of this machine can be shown
    Cover m_cover;
    QTimer m_patience;
    std::deque<std::function<void()>> m_errands;
    bool m_hasScrollBars = true;
    bool m_isBusy = false;
    bool m_hasTriedLogin = false;
};

QWidget* MakeBrowser(const ControlSetup& how) { return new BrowserWidget(how.parent); }

bool AnswerBrowser(QWidget* widget, MessageCall& call)
{
    if (call.message == WM_BROWSER_ERRAND)
        static_cast<BrowserWidget*>(widget)->RunErrand();
    else if (call.message == WM_BROWSER_QUESTION)
        call.result = WindowOf(widget)->wnd->MessageBox(
            reinterpret_cast<const char*>(call.lParam), "来自网页的消息", call.wParam ? MB_OKCANCEL : MB_OK);
    else if (call.message == WM_BROWSER_LOGIN)
        call.result = static_cast<BrowserWidget*>(widget)->GetLogin(*reinterpret_cast<CSitePasswordDlg*>(call.lParam));
    else if (call.message == WM_TAKESTEXT)
        call.result = static_cast<BrowserWidget*>(widget)->IsTextFieldActive();
    else
        return false;
    return true;
}

const ControlClass g_class(className, MakeBrowser, AnswerBrowser);
const bool isInTemplates = RegisterWindowClass<CBrowser>(className);

browser::View* ViewOf(const CBrowser* window)
{
    const auto* widget = Native<BrowserWidget>(window);
    return widget ? widget->GetView() : nullptr;
}

void DoIn(const CBrowser* window, Action action)
{
    if (auto* widget = Native<BrowserWidget>(window))
        widget->Do(action);
}

} // namespace

// The engine writes a path in UTF-8, but a query in the coding of its page.
std::string BrowserLink::GetReadableAddress() const
{
    const std::string_view whole = address;
    if (whole.find("://") == std::string_view::npos)
        return address;
    const size_t pathEnd = std::min(whole.find('?'), whole.size());
    return DecodePercents(whole.substr(0, pathEnd), false) + DecodePercents(whole.substr(pathEnd), true);
}

bool CBrowser::Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    return CWnd::Create(className, {}, style | WS_CHILD, rect, parent, id);
}

void CBrowser::SetScrollBars(bool on)
{
    if (auto* widget = Native<BrowserWidget>(this))
        widget->SetScrollBars(on);
}

void CBrowser::SetTimeLimit(unsigned milliseconds)
{
    if (auto* widget = Native<BrowserWidget>(this))
        widget->SetTimeLimit(milliseconds);
}

void CBrowser::Navigate(std::string_view addressOrPath, int standing)
{
    const std::string_view given = text::Trim(addressOrPath);
    if (auto* widget = Native<BrowserWidget>(this))
        widget->Open(ToAddress(given.empty() ? "about:blank" : given), standing);
}

void CBrowser::GoBack() { DoIn(this, Action::Back); }
void CBrowser::GoForward() { DoIn(this, Action::Forward); }
void CBrowser::Stop() { DoIn(this, Action::Stop); }
void CBrowser::Refresh() { DoIn(this, Action::Refresh); }

bool CBrowser::IsBusy() const
{
    const auto* widget = Native<BrowserWidget>(this);
    return widget && widget->IsBusy();
}

bool CBrowser::WaitUntilShown(unsigned milliseconds)
{
    const QPointer<BrowserWidget> widget = Native<BrowserWidget>(this);
    const auto hasPage = [&] { return widget && widget->GetView() && widget->GetFailure().empty(); };
    if (!WaitWithoutInput([&] { return !widget || !widget->IsBusy(); }, milliseconds) || !hasPage())
        return false;
    if (!widget->isVisible()) // nothing is drawn
        return true;
    widget->GetView()->AskForPicture();
    return WaitWithoutInput([&] { return !hasPage() || widget->GetView()->HasPicture(); }, milliseconds) && hasPage();
}

std::string CBrowser::GetAddress() const
{
    const browser::View* view = ViewOf(this);
    return view ? FromAddress(view->GetAddress()) : std::string();
}

std::string CBrowser::GetTitle() const
{
    const browser::View* view = ViewOf(this);
    return view ? FromQt(view->GetTitle()) : std::string();
}

std::string CBrowser::GetFailure() const
{
    const auto* widget = Native<BrowserWidget>(this);
    return widget ? widget->GetFailure() : std::string();
}

bool CBrowser::IsTextFieldActive() const
{
    const browser::View* view = ViewOf(this);
    return view && view->IsTextFieldActive();
}

bool CBrowser::HasSelection() const
{
    const browser::View* view = ViewOf(this);
    return view && view->HasSelection();
}
