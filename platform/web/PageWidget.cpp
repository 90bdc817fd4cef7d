#include "platform/web/PageWidget.h"

#include "platform/base/Files.h"
#include "platform/ui/native/ControlParts.h"
#include "platform/ui/native/Convert.h"
#include "platform/ui/native/Surface.h"

#include <QtCore/QRegularExpression>
#include <QtGui/QPainter>
#include <QtGui/QTextDocument>
#include <QtGui/QTextTable>

#include <cmath>

constexpr size_t mostPictures = 50;

QString DecodePage(const WebAnswer& answer)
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

PageWidget::PageWidget(QWidget* parent) : QTextBrowser(parent)
{
    setFrameStyle(QFrame::NoFrame);
    setOpenLinks(false);
    setFocusPolicy(Qt::NoFocus);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    document()->setDocumentMargin(14);
}

void PageWidget::Open(std::string_view address, std::function<void()> loaded)
{
    m_page = std::make_unique<CWebRequest>(address, [this, loaded](const WebAnswer& answer) {
        if (!answer.IsGood() || answer.body.empty())
            return;
        if (Show(DecodePage(answer), QUrl(ToQt(answer.address))) && loaded)
            loaded();
    });
}

// Without a head around them, the text browser takes these for the beginnings of elements that hold all the rest, unseen.
static QString WithoutUnclosedTags(QString html)
{
    static const QRegularExpression unclosed(QStringLiteral(u"<(meta|link)\\b[^>]*>"), QRegularExpression::CaseInsensitiveOption);
    return html.remove(unclosed);
}

// The engine lays a table out twice each time that it lays out the one around it: twenty inside each other never end.
static double WorkOfTables(const QTextFrame& frame, int depth = 0)
{
    constexpr int mostNested = 12;
    if (depth > mostNested)
        return HUGE_VAL;
    const auto* table = qobject_cast<const QTextTable*>(&frame);
    double work = table ? table->lastPosition() - table->firstPosition() + 1.0 * table->rows() * table->columns() : 0;
    for (const QTextFrame* inner : frame.childFrames())
        work += 2 * WorkOfTables(*inner, depth + 1);
    return work;
}

bool PageWidget::Show(const QString& html, const QUrl& address)
{
    constexpr qsizetype mostTags = 10'000; // a tag is read the more slowly the more of them are open
    constexpr double mostWork = 1'000'000; // a second or two
    const QString page = WithoutUnclosedTags(html);
    m_address = address;
    if (page.count(QLatin1Char('<')) > mostTags)
        return false;
    QTextDocument draft(this); // is never laid out
    draft.setHtml(page);
    if (WorkOfTables(*draft.rootFrame()) > mostWork)
        return false;
    hasPage = true;
    setHtml(page);
    return true;
}

// Where it got nothing from here, Qt would open the file itself, whatever it is.
static QVariant Nothing(int type)
{
    if (type != QTextDocument::ImageResource)
        return QByteArray("");
    QImage blank(1, 1, QImage::Format_ARGB32);
    blank.fill(Qt::transparent);
    return blank;
}

static QByteArray BytesInside(const QUrl& address)
{
    const QByteArray coded = address.toEncoded();
    const qsizetype comma = coded.indexOf(',');
    const QByteArray bytes = QByteArray::fromPercentEncoding(coded.mid(comma + 1));
    return coded.left(comma).endsWith(";base64") ? QByteArray::fromBase64(bytes) : bytes;
}

QVariant PageWidget::loadResource(int type, const QUrl& name)
{
    const QUrl url = m_address.resolved(name);
    const auto picture = [type](const QByteArray& bytes) {
        const QImage image = ReadPixels(bytes);
        return image.isNull() ? Nothing(type) : image;
    };
    if (type != QTextDocument::ImageResource || m_pictures.contains(url) || m_pictures.size() >= mostPictures)
        return Nothing(type);
    if (url.scheme() == u"data")
        return picture(BytesInside(url));
    // A page on the disk asks nothing of the web: the address could hold what the page has in its frames, any file of the user's.
    if (m_address.isLocalFile()) {
        const std::string file = url.isLocalFile() ? files::FromNativePath(url.toLocalFile().toStdString()) : std::string();
        return picture(QByteArray::fromStdString(files::Read(file, WebLimits().mostBytes).value_or(""))); // waits for no pipe
    }
    m_pictures[url] = std::make_unique<CWebRequest>(FromQt(url.toString()), [this, name](const WebAnswer& answer) {
        const QImage image = ReadPixels(QByteArray::fromStdString(answer.body));
        if (!answer.IsGood() || image.isNull())
            return;
        document()->addResource(QTextDocument::ImageResource, name, image);
        document()->markContentsDirty(0, document()->characterCount());
    });
    return Nothing(type);
}

void PageWidget::paintEvent(QPaintEvent* event)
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
