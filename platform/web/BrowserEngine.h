#pragma once

// What the browser window and the library with the engine agree on.

#include <QtCore/QPoint>
#include <QtCore/QUrl>

class QWidget;

namespace browser
{

enum class Action { Back, Forward, Stop, Refresh, Copy, Paste, SelectAll };
enum class Way { On, Forward, Frame, Form, None }; // to the next page, to one instead of this, inside it, with what it sends, to no page
enum class Outcome { Loaded, Stopped, Failed, Crashed, NoPage }; // no page: a file that a browser would save

// Called from inside the engine: nothing here may delete the view, unless it says so.
class Listener
{
public:
    virtual bool MayNavigate(const QUrl& address, Way way, bool isOfPage) = 0;
    virtual void NewWindowWanted(const QUrl& address, bool mayOpen) = 0;
    virtual void LoadBegan() = 0;
    virtual void PageArrived() = 0;
    virtual void LoadEnded(Outcome outcome) = 0;
    virtual void MouseIsOverLink(const QUrl& address) = 0;
    virtual void MenuWanted(QPoint screen) = 0;

    // These wait for the user, and may release the view.
    virtual bool Ask(const QString& text, bool canRefuse) = 0;
    virtual bool SignIn(const QString& site, QString& user, QString& password) = 0; // without a site: to the proxy

protected:
    ~Listener() = default;
};

class View
{
public:
    virtual void Release() = 0;
    virtual void SetListener(Listener* listener) = 0; // without one it rests, and its page leads nowhere
    virtual QWidget* GetWidget() = 0;
    virtual void SetScrollBars(bool on) = 0;

    virtual void Open(const QUrl& address) = 0;
    virtual bool Can(Action action) const = 0;
    virtual void Do(Action action) = 0;

    virtual void AskForPicture() = 0;
    virtual bool HasPicture() const = 0; // the page was drawn since the question
    virtual QUrl GetAddress() const = 0;
    virtual QUrl GetDestination() const = 0; // what it has set out for last, though it may never have come
    virtual int GetPlace() const = 0;        // among the pages that ways lead to
    virtual QString GetTitle() const = 0;
    virtual bool IsTextFieldActive() const = 0;
    virtual bool HasSelection() const = 0;

protected:
    ~View() = default;
};

constexpr char libraryName[] = "Browser";
constexpr char makeViewEntry[] = "MakeBrowserView";
using MakeView = View* (*)(QWidget* parent, Listener* listener, const char** failure); // null: the engine can't start here, and why

} // namespace browser
