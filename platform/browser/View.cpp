// The engine's widget, and the library's one entry.

#include "platform/browser/Engine.h"
#include "platform/browser/Page.h"
#include "platform/ui/Theme.h"

#include <QtCore/QTimer>
#include <QtGui/QAction>
#include <QtGui/QContextMenuEvent>
#include <QtGui/QDrag>
#include <QtGui/QGuiApplication>
#include <QtWebEngineCore/QWebEngineHistory>
#include <QtWebEngineCore/QWebEngineSettings>
#include <QtWebEngineWidgets/QWebEngineView>
#include <QtWidgets/QColorDialog>

namespace browser
{

namespace
{

// In the order of Action.
constexpr QWebEnginePage::WebAction webActions[] = { QWebEnginePage::Back, QWebEnginePage::Forward, QWebEnginePage::Stop,
    QWebEnginePage::Reload, QWebEnginePage::Copy, QWebEnginePage::Paste, QWebEnginePage::SelectAll };

QWebEnginePage::WebAction ToWebAction(Action action) { return webActions[static_cast<size_t>(action)]; }

class EngineView final : public QWebEngineView, public View
{
public:
    EngineView(QWidget* parent, QWebEngineProfile* profile, Listener* listener) : QWebEngineView(parent), m_page(profile, listener)
    {
        setPage(&m_page);
        // A page can name any file in what the user drags out of it. Dropped on the page again, that file would be the page's to read.
        setAcceptDrops(false);
    }

    void Release() override
    {
        m_page.SetListener(nullptr);
        if (!m_page.IsAsking())
            return delete this;
        setParent(nullptr);
        deleteLater();
    }

    void SetListener(Listener* listener) override
    {
        const COLORREF ground = GetTheme().window;
        m_page.SetListener(listener);
        if (listener) {
            const bool isGone = !m_page.renderProcessPid(); // its process has ended meanwhile
            if (!m_page.url().isEmpty() && (isGone || (m_page.url().isLocalFile() && m_ground != ground)))
                m_page.triggerAction(QWebEnginePage::Reload);
            return;
        }
        m_ground = ground;
        m_page.triggerAction(QWebEnginePage::Stop);
        if (!m_page.isVisible())
            m_page.setLifecycleState(QWebEnginePage::LifecycleState::Frozen); // until it shows again
    }

    QWidget* GetWidget() override { return this; }
    void SetScrollBars(bool on) override { m_page.settings()->setAttribute(QWebEngineSettings::ShowScrollBars, on); }

    void Open(const QUrl& address) override { m_page.Open(address); }
    bool Can(Action action) const override { return m_page.action(ToWebAction(action))->isEnabled(); }
    void Do(Action action) override { m_page.triggerAction(ToWebAction(action)); }

    void AskForPicture() override { m_page.AskForPicture(); }
    bool HasPicture() const override { return m_page.HasPicture(); }
    QUrl GetAddress() const override { return m_page.url(); }
    QUrl GetDestination() const override { return m_page.GetDestination(); }
    int GetPlace() const override { return m_page.history()->currentItemIndex(); }
    QString GetTitle() const override { return m_page.title(); }
    bool IsTextFieldActive() const override { return m_page.IsTextFieldActive(); }
    bool HasSelection() const override { return m_page.hasSelection(); }

protected:
    // The engine begins a drag only when its page has answered. The button may be up by then: the drag would wait for its
    // release for ever. And a page may ask for any number of colours, each of them in a dialog that holds the whole program.
    void childEvent(QChildEvent* event) override
    {
        QWebEngineView::childEvent(event);
        if (event->added())
            QTimer::singleShot(0, this, [this] {
                if (QGuiApplication::mouseButtons() == Qt::NoButton && findChild<QDrag*>())
                    QDrag::cancel();
                for (QColorDialog* dialog : findChildren<QColorDialog*>())
                    dialog->reject();
            });
    }

    void contextMenuEvent(QContextMenuEvent* event) override
    {
        if (Listener* listener = m_page.GetListener())
            listener->MenuWanted(event->globalPos());
    }

private:
    Page m_page;
    COLORREF m_ground = GetTheme().window; // as it came to rest: pages of the program take their colours from it
};

} // namespace

} // namespace browser

extern "C" [[gnu::visibility("default")]] browser::View* MakeBrowserView(QWidget* parent, browser::Listener* listener, const char** failure)
{
    QWebEngineProfile* profile = browser::GetProfile();
    *failure = browser::WhyNoEngine();
    return profile ? new browser::EngineView(parent, profile, listener) : nullptr;
}
