/*
 * Shows local pages in a text widget and keeps the list of those visited. Open and Do settle the
 * place in that list, then Load reads the file there, puts the files of its frames into its text
 * and hands the result to Show. All this happens inside the call, so the listener hears LoadEnded
 * before Open or Do returns. Load calls the listener unasked, so one must be set by then.
 */
#include "platform/web/PlainView.h"

#include "platform/base/Files.h"
#include "platform/web/PageWidget.h"

#include <QtCore/QRegularExpression>
#include <QtGui/QContextMenuEvent>

namespace browser
{

namespace
{

class PlainView final : public PageWidget, public View
{
public:
    PlainView(QWidget* parent, Listener* listener) : PageWidget(parent), m_listener(listener)
    {
        // PageWidget turns focus off; here the keys have to reach the page.
        setFocusPolicy(Qt::StrongFocus);
        document()->setDefaultStyleSheet(QStringLiteral(u"td, th { padding-right: 16px; }")); // it doesn't know the pages' own margins
        connect(this, &QTextBrowser::anchorClicked, this, [this](const QUrl& link) {
            // Links are resolved against the page that Show took last, not against the last entry
            // of the list, which may have failed to load.
            const QUrl address = PageWidget::GetAddress().resolved(link);
            if (m_listener && m_listener->MayNavigate(address, Way::On, true))
                Open(address);
        });
    }

    void Release() override
    {
        // The object lives on until the event loop deletes it, so it first forgets its listener
        // and leaves its parent, which could otherwise delete it earlier.
        m_listener = nullptr;
        setParent(nullptr);
        deleteLater(); // a click on a link may have led here
    }

    void SetListener(Listener* listener) override { m_listener = listener; }
    QWidget* GetWidget() override { return this; }
    void SetScrollBars(bool on) override { setVerticalScrollBarPolicy(on ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff); }

    void Open(const QUrl& given) override
    {
        QUrl address = given;
        address.setPath(given.path(QUrl::FullyDecoded), QUrl::DecodedMode); // "%2F" would hide a folder, and its frames with it
        // The address already at the current place is only loaded again. A new one drops what lay
        // ahead: with A, B, C visited and the place at A, opening D leaves A, D and the place at
        // 1.
        if (address != GetAddress()) {
            m_visited.resize(std::min(m_visited.size(), m_place + 1));
            m_visited.push_back(address);
            m_place = m_visited.size() - 1;
        }
        Load();
    }

    bool Can(Action action) const override
    {
        switch (action) {
        case Action::Back: return m_place > 0;
        case Action::Forward: return m_place + 1 < m_visited.size();
        case Action::Copy: return HasSelection();
        case Action::Refresh: return !m_visited.empty();
        case Action::SelectAll: return true;
        // Stop and Paste: a load is over before anyone could stop it, and no text can be typed
        // here.
        default: return false;
        }
    }

    void Do(Action action) override
    {
        if (!Can(action))
            return;
        if (action == Action::Copy)
            return copy();
        if (action == Action::SelectAll)
            return selectAll();
        // Can has kept the place within the list. Refresh moves it by nothing and just loads
        // again.
        m_place += action == Action::Forward;
        m_place -= action == Action::Back;
        Load();
    }

    void AskForPicture() override {}
    bool HasPicture() const override { return true; }
    QUrl GetAddress() const override { return m_visited.empty() ? QUrl() : m_visited[m_place]; }
    QUrl GetDestination() const override { return GetAddress(); }
    int GetPlace() const override { return static_cast<int>(m_place); }
    QString GetTitle() const override { return documentTitle(); }
    bool IsTextFieldActive() const override { return false; }
    bool HasSelection() const override { return textCursor().hasSelection(); }

protected:
    void contextMenuEvent(QContextMenuEvent* event) override
    {
        if (m_listener)
            m_listener->MenuWanted(event->globalPos());
    }

private:
    // Empty for an address that isn't a local file and for a file that can't be read. A frame of
    // that kind simply vanishes from the page.
    static QString ReadFile(const QUrl& address)
    {
        const auto bytes = address.isLocalFile()
            ? files::Read(files::FromNativePath(address.toLocalFile().toStdString()), WebLimits().mostBytes)
            : std::nullopt;
        return bytes ? DecodePage({ .body = *bytes }) : QString();
    }

    void Load()
    {
        const QUrl address = GetAddress();
        const QString page = ReadFile(address);
        // The address stays in the list, so Refresh can try it again and Back leads to the page
        // before.
        if (page.isEmpty())
            return m_listener->LoadEnded(Outcome::Failed);
        // The first group is the frame's address, with or without quotes. A closing tag is
        // swallowed only where it follows at once.
        static const QRegularExpression frame(
            QStringLiteral(u"<i?frame[^>]*\\bsrc=[\"']?([^\"' >]+)[^>]*>(</iframe>)?"), QRegularExpression::CaseInsensitiveOption);
        static const QRegularExpression title(QStringLiteral(u"<title>[^<]*</title>"), QRegularExpression::CaseInsensitiveOption);
        static const QRegularExpression ownStyle(
            QStringLiteral(u"\\sstyle=(\"[^\"]*\"|'[^']*')"), QRegularExpression::CaseInsensitiveOption);
        const auto longest = static_cast<qsizetype>(WebLimits().mostBytes);
        QString whole;
        qsizetype end = 0;
        // Only the outer page is searched, so frames within inserted files aren't followed and a
        // page that frames itself can't go round forever. The size is checked before each
        // insertion, since many frames may name one large file; past the limit the remaining
        // frames stay as they are.
        for (auto found = frame.globalMatch(page); found.hasNext() && whole.size() < longest;) {
            const QRegularExpressionMatch one = found.next();
            // Takes the text since the last frame, then the frame's file without its title, so
            // that the outer page's title holds. If a frame spans 100 to 150, the text from 0 to
            // 100 goes first, and the next slice starts at 150.
            whole += page.sliced(end, one.capturedStart() - end) + ReadFile(address.resolved(QUrl(one.captured(1)))).remove(title);
            end = one.capturedEnd();
        }
        whole += page.sliced(end);
        whole.remove(ownStyle); // its colours are for the ground of the pages' style sheet, which isn't read here
        whole.replace(QLatin1String("<small>"), QLatin1String("&nbsp; <small>")); // what explains a link stands apart from it
        // Show refuses a page that is too heavy to lay out; the widget then keeps the old one,
        // though the list already stands at the new address.
        m_listener->LoadEnded(Show(whole, address) ? Outcome::Loaded : Outcome::Failed);
    }

    Listener* m_listener;
    std::vector<QUrl> m_visited; // also those that could not be shown
    // An index into m_visited, valid whenever that isn't empty.
    size_t m_place = 0;
};

} // namespace

View* MakePlainView(QWidget* parent, Listener* listener) { return new PlainView(parent, listener); }

} // namespace browser
