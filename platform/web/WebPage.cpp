#include "platform/web/WebPage.h"

#include "platform/base/Files.h"
#include "platform/ui/native/ControlParts.h"
#include "platform/ui/native/Surface.h"
#include "platform/web/WebRequest.h"

#include <QtCore/QRegularExpression>
#include <QtGui/QPainter>
#include <QtGui/QTextDocument>
#include <QtWidgets/QTextBrowser>

#include <map>

namespace
{

constexpr size_t mostPictures = 50;

// Chinese pages name their coding in the header or in the page; many are GBK.
QString Decode(const WebAnswer& answer)
{
    const QByteArray bytes = QByteArray::fromStdString(answer.body);
    static const QRegularExpression coding(
        QStringLiteral(u"charset\\s*=\\s*[\"']?\\s*(gb|utf-?8)"), QRegularExpression::CaseInsensitiveOption);
    for (const QString& place : { QString::fromStdString(answer.type), QString::fromLatin1(bytes.left(2048)) }) {
        const auto found = coding.match(place);
        if (found.hasMatch())
            return found.captured(1).startsWith(QLatin1Char('g'), Qt::CaseInsensitive) ? ToQt(answer.body) : QString::fromUtf8(bytes);
    }
    const QString text = QString::fromUtf8(bytes);
    return text.contains(QChar::ReplacementCharacter) ? ToQt(answer.body) : text;
}

class PageWidget : public QTextBrowser
{
public:
    explicit PageWidget(QWidget* parent) : QTextBrowser(parent)
    {
        setFrameStyle(QFrame::NoFrame);
        setOpenLinks(false);
        setFocusPolicy(Qt::NoFocus);
        setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        document()->setDocumentMargin(14);
    }

    QImage picture;
    bool hasPage = false;

    void Open(std::string_view address, std::function<void()> loaded)
    {
        m_page = std::make_unique<CWebRequest>(address, [this, loaded](const WebAnswer& answer) {
            if (!answer.IsGood() || answer.body.empty())
                return;
            Show(answer, QUrl(ToQt(answer.address)));
            if (loaded)
                loaded();
        });
    }

    void Show(const WebAnswer& page, const QUrl& address)
    {
        m_address = address;
        hasPage = true;
        setHtml(Decode(page));
    }

protected:
    QVariant loadResource(int type, const QUrl& name) override
    {
        const QUrl url = m_address.resolved(name);
        if (type != QTextDocument::ImageResource || m_pictures.contains(url) || m_pictures.size() >= mostPictures)
            return {};
        if (m_address.isLocalFile() && url.isLocalFile())
            return QImage(url.toLocalFile());
        m_pictures[url] = std::make_unique<CWebRequest>(FromQt(url.toString()), [this, name](const WebAnswer& answer) {
            const QImage image = QImage::fromData(QByteArray::fromStdString(answer.body));
            if (!answer.IsGood() || image.isNull())
                return;
            document()->addResource(QTextDocument::ImageResource, name, image);
            document()->markContentsDirty(0, document()->characterCount());
        });
        return {};
    }
    void doSetSource(const QUrl&, QTextDocument::ResourceType) override {}
    void paintEvent(QPaintEvent* event) override
    {
        QPalette colors = palette();
        if (const QColor ground = look::Color(&Theme::panel); colors.color(QPalette::Base) != ground) {
            colors.setColor(QPalette::Base, ground);
            colors.setColor(QPalette::Text, look::Color(&Theme::text));
            colors.setColor(QPalette::Link, look::Color(&Theme::accent));
            setPalette(colors);
        }
        if (hasPage)
            return QTextBrowser::paintEvent(event);
        QPainter painter(viewport());
        painter.fillRect(viewport()->rect(), look::Color(&Theme::panel));
        if (picture.isNull())
            return;
        // The whole place, cut at the longer side.
        const QSize place = viewport()->size() * devicePixelRatioF();
        const QImage scaled = picture.scaled(place, Qt::KeepAspectRatioByExpanding, Qt::SmoothTransformation);
        const QRect part((scaled.width() - place.width()) / 2, (scaled.height() - place.height()) / 2, place.width(), place.height());
        painter.drawImage(viewport()->rect(), scaled, part);
    }

private:
    QUrl m_address;
    std::unique_ptr<CWebRequest> m_page;
    std::map<QUrl, std::unique_ptr<CWebRequest>> m_pictures;
};

QWidget* MakePage(const ControlSetup& how) { return new PageWidget(how.parent); }
bool AnswerPage(QWidget*, MessageCall&) { return false; }
const ControlClass g_class("WebPage", MakePage, AnswerPage);

} // namespace

bool CWebPage::Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    if (!CWnd::Create("WebPage", {}, style | WS_CHILD, rect, parent, id))
        return false;
    auto* page = Native<PageWidget>(this);
    QObject::connect(page, &QTextBrowser::anchorClicked, page, [this](const QUrl& address) {
        if (onLink)
            onLink(FromQt(address.toString()));
    });
    return true;
}

bool CWebPage::SetPicture(std::string_view file)
{
    auto* page = Native<PageWidget>(this);
    CBitmap picture;
    if (!page || !picture.LoadFile(file))
        return false;
    page->picture = picture.GetSurface()->image.copy();
    page->viewport()->update();
    return true;
}

void CWebPage::Navigate(std::string_view address)
{
    if (auto* page = Native<PageWidget>(this))
        page->Open(address, [this] {
            if (onLoaded)
                onLoaded();
        });
}

bool CWebPage::ShowFile(std::string_view path)
{
    auto* page = Native<PageWidget>(this);
    const std::optional<std::string> bytes = files::Read(path, WebLimits().mostBytes);
    if (!page || !bytes)
        return false;
    std::error_code error;
    const std::filesystem::path file = std::filesystem::absolute(files::NativePath(path), error);
    page->Show({ .body = *bytes }, QUrl::fromLocalFile(QString::fromStdString(file.native())));
    return true;
}

void CWebPage::SetScrollBars(bool on)
{
    if (auto* page = Native<PageWidget>(this))
        page->setVerticalScrollBarPolicy(on ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff);
}

bool CWebPage::HasPage() const
{
    const auto* page = Native<PageWidget>(this);
    return page && page->hasPage;
}
