#pragma once

// The page of a view: what it may do, who is in it, and what its scripts report.

#include "platform/web/BrowserEngine.h"

#include <QtCore/QDeadlineTimer>
#include <QtWebEngineCore/QWebEnginePage>

#include <functional>

namespace browser
{

class Page : public QWebEnginePage
{
public:
    Page(QWebEngineProfile* profile, Listener* listener);

    Listener* GetListener() const { return m_listener; }
    void SetListener(Listener* listener) { m_listener = listener; }
    bool IsAsking() const { return m_isAsking; } // the engine waits further down the stack

    void Open(const QUrl& address);
    QUrl GetDestination() const { return m_opened.isEmpty() ? m_coming : m_opened; }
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
    bool Ask(const QString& text, bool canRefuse);
    void SignIn(QAuthenticator& login, const QString& site);
    bool Hold(const std::function<bool()>& question);
    bool IsPestering();

    Listener* m_listener;
    const QString m_password; // begins each report of our own scripts; the page's scripts can't see it
    QUrl m_opened;            // by the program, and not yet on its way

    QUrl m_coming;                 // what the main frame has set out for last
    bool m_isComingOpened = false; // by the program
    bool m_isForward = false;      // instead of the page before
    bool m_hasArrived = false;

    bool m_isTextFieldActive = false;
    bool m_hasPicture = false;
    bool m_isAsking = false;
    int m_questionsInARow = 0;
    QDeadlineTimer m_pause; // a question before its end belongs to the same row
};

} // namespace browser
