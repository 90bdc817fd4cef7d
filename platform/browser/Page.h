#pragma once

// The page of a view: what it may do, who is in it, and what its scripts report.

#include "platform/web/BrowserEngine.h"

#include <QtCore/QDeadlineTimer>
#include <QtCore/QHash>
#include <QtWebEngineCore/QWebEnginePage>

#include <functional>

namespace browser
{

class Page : public QWebEnginePage
{
public:
    Page(QWebEngineProfile* profile, Listener* listener);

    Listener* GetListener() const { return m_listener; }
    void ForgetListener() { m_listener = nullptr; }
    bool IsAsking() const { return m_isAsking; } // the engine waits further down the stack

    void Open(const QUrl& address);
    void Follow(const QUrl& address); // a link of the page
    void AskForPicture();
    bool HasPicture() const { return m_hasPicture; }
    bool IsTextFieldActive() const { return m_isTextFieldActive; }

protected:
    bool acceptNavigationRequest(const QUrl& address, NavigationType type, bool isMainFrame) override;
    void javaScriptConsoleMessage(JavaScriptConsoleMessageLevel, const QString& message, int, const QString&) override;
    void javaScriptAlert(const QUrl&, const QString& text) override { Ask(text, false); }
    bool javaScriptConfirm(const QUrl&, const QString& text) override;
    bool javaScriptPrompt(const QUrl&, const QString&, const QString&, QString*) override { return false; }
    QStringList chooseFiles(FileSelectionMode, const QStringList&, const QStringList&) override { return {}; }

private:
    void OnLoading(const QWebEngineLoadingInfo& info);
    void OnNewWindow(const QWebEngineNewWindowRequest& request);
    // Those before it are no origins any more. True when no other page is on its way.
    bool TakeArrival(const QUrl& page, qint64 begun);
    void ForgetOldAuthors();
    bool Ask(const QString& text, bool canRefuse);
    void SignIn(QAuthenticator& login, const QString& site);
    bool Hold(const std::function<bool()>& question);
    bool IsPestering();

    Listener* m_listener;
    const QString m_password; // begins each report of our own scripts; the page's scripts can't see it
    QUrl m_opened;            // by the program, and not yet on its way

    // The engine doesn't say which frame asks for a link, so all that were let in since the page came count as its origins.
    QList<QUrl> m_origins;
    QHash<QUrl, QList<QUrl>> m_authors; // of each address that the main frame has ever shown: who was in the page that made it up

    // What the main frame has set out for since its page came. Each may still arrive, in this order.
    struct Coming
    {
        QUrl page;
        qint64 letIn;    // in milliseconds of the system's clock, as in a page's report
        qsizetype place; // among the origins
        bool isOpenedByProgram;
    };
    QList<Coming> m_coming;

    bool m_isTextFieldActive = false;
    bool m_hasPicture = false;
    bool m_isAsking = false;
    int m_questionsInARow = 0;
    QDeadlineTimer m_pause; // a question before its end belongs to the same row
};

} // namespace browser
