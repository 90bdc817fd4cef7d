/*
 * Shows a fixed piece of content: text, an icon, a bitmap, a frame or line, or whatever the parent
 * draws. The type bits of the window style are read at each painting and choose between these, so
 * a change of style needs no more than a repaint. MakeStatic fills in the picture at creation and
 * SetBitmap can replace the image later, while text is taken from the window when it is painted.
 * AnswerStatic keeps the widget in step with messages that change text or style.
 */
#include "platform/ui/native/ControlParts.h"

#include <QtGui/QMouseEvent>

namespace
{

class StaticWidget : public QWidget
{
public:
    StaticWidget(QWidget* parent, std::uint32_t style) : QWidget(parent) { FollowStyle(style); }

    // Without SS_NOTIFY a click goes to what lies below.
    void FollowStyle(std::uint32_t style) { setAttribute(Qt::WA_TransparentForMouseEvents, !(style & SS_NOTIFY)); }
    void SetIcon(int iconId)
    {
        m_iconId = iconId;
        update();
    }
    void SetImage(const QImage& image)
    {
        m_image = image;
        update();
    }

protected:
    void mousePressEvent(QMouseEvent* event) override { Click(event, STN_CLICKED); }
    void mouseDoubleClickEvent(QMouseEvent* event) override { Click(event, STN_DBLCLK); }
    void paintEvent(QPaintEvent*) override;

private:
    // The event is ignored for other buttons, and for a control without SS_NOTIFY, so that Qt
    // offers it to the parent widget.
    void Click(QMouseEvent* event, int code)
    {
        if (event->button() == Qt::LeftButton && StyleOf(this) & SS_NOTIFY)
            TellParent(this, code);
        else
            event->ignore();
    }
    void PaintText(QPainter& painter, const CWnd::Window& window, const ControlColors& colors);
    void PaintByOwner(QPainter& painter, const CWnd::Window& window);

    int m_iconId = 0;
    QImage m_image;
};

void StaticWidget::paintEvent(QPaintEvent*)
{
    const CWnd::Window* window = WindowOf(this);
    if (!window)
        return;
    QPainter painter(this);
    const ControlColors colors = AskColors(this, WM_CTLCOLORSTATIC);
    // An invalid colour means that there is no ground to paint; what lies behind the widget then
    // stays visible.
    if (colors.ground.isValid())
        painter.fillRect(rect(), colors.ground);
    const QColor line = look::Color(&Theme::line);
    switch (window->style & SS_TYPEMASK) {
    case SS_ICON:
    case SS_BITMAP:
        // An icon number goes before an image: while it is set, an image given later is not drawn.
        // The icon takes at most 32 by 32 and shrinks with a smaller control.
        if (m_iconId)
            look::Icon(painter, QRect(0, 0, std::min(width(), 32), std::min(height(), 32)), m_iconId, look::Color(&Theme::text));
        else if (!m_image.isNull()) {
            // Image sizes count device pixels, the widget counts logical ones: 200 by 100 at a
            // ratio of 2 takes up 100 by 50. Centring would be off without the division. An image
            // larger than the control gets a negative origin and is cut on both sides: 100 in a
            // width of 80 starts at -10.
            const QSize size = m_image.size() / m_image.devicePixelRatio();
            const QPoint at =
                window->style & SS_CENTERIMAGE ? QPoint((width() - size.width()) / 2, (height() - size.height()) / 2) : QPoint();
            painter.drawImage(at, m_image);
        }
        break;
    case SS_ETCHEDHORZ: painter.fillRect(0, 0, width(), 1, line); break;
    case SS_BLACKFRAME:
    case SS_GRAYFRAME:
    case SS_ETCHEDFRAME: look::Box(painter, rect(), QColor(), line); break;
    case SS_OWNERDRAW: PaintByOwner(painter, *window); break;
    default: PaintText(painter, *window, colors);
    }
    // Drawn last, so that the border lies over the content.
    if (window->style & (WS_BORDER | SS_SUNKEN))
        look::Box(painter, rect(), QColor(), line, 2);
}

void StaticWidget::PaintText(QPainter& painter, const CWnd::Window& window, const ControlColors& colors)
{
    const std::uint32_t kind = window.style & SS_TYPEMASK;
    // Disabled grey goes before the colour the parent asked for, and that before the colour of the
    // theme.
    const QColor color = !isEnabled() ? look::Color(&Theme::disabledText) : colors.text.isValid() ? colors.text : look::Color(&Theme::text);
    const auto side = kind == SS_CENTER ? Qt::AlignHCenter : kind == SS_RIGHT ? Qt::AlignRight : Qt::AlignLeft;
    const QString text = ToQt(window.text);
    const bool mnemonic = !(window.style & SS_NOPREFIX);
    // These styles keep the text on one line even if it is too long for the control.
    const bool oneLine = window.style & (SS_CENTERIMAGE | SS_ENDELLIPSIS) || kind == SS_SIMPLE;
    // A border takes room from the text: three pixels at each side, one above and one below.
    const QRect room = window.style & (WS_BORDER | SS_SUNKEN) ? rect().adjusted(3, 1, -3, -1) : rect();
    // Text without a line break that fits the width takes the one-line path as well. It is
    // measured without its mnemonic marks, as they take no room on the screen.
    if (oneLine
        || (!text.contains(QLatin1Char('\n')) && look::TextWidth(font(), mnemonic ? look::WithoutMnemonic(text) : text) <= room.width())) {
        // Labels of one height in a template may differ by a pixel on the screen. The lower one would lose the foot of its letters
        // and the line below its key: it does without the empty row at the top.
        const int missing = painter.fontMetrics().height() - room.height();
        const bool isCentred = window.style & SS_CENTERIMAGE;
        // With a font height of 16 and a room of 14, two rows are missing and the text moves up by
        // one. With one row missing it stays, and centred text is never moved.
        const QRect place = isCentred || missing <= 1 ? room : room.translated(0, -1);
        look::Text(painter, place, side | (isCentred ? Qt::AlignVCenter : Qt::AlignTop), text, color, mnemonic);
        return;
    }
    painter.setPen(color);
    // Without the wrap flag long lines run on past the edge, but line breaks in the text still
    // start new lines. This path drops the mnemonic marks and draws no line below the key.
    const int wrap = kind == SS_LEFTNOWORDWRAP ? 0 : Qt::TextWrapAnywhere;
    painter.drawText(room, side | Qt::AlignTop | wrap | Qt::TextExpandTabs, mnemonic ? look::WithoutMnemonic(text) : text);
}

void StaticWidget::PaintByOwner(QPainter& painter, const CWnd::Window& window)
{
    OwnerDrawing drawing(painter, window, ODT_STATIC, rect(), look::Color(&Theme::panel));
    // The state has to be in place before AskParent, as the parent draws from this item.
    drawing.item.itemState = isEnabled() ? 0 : ODS_DISABLED;
    drawing.AskParent();
}

// A title that gives no positive number, or a bitmap that fails to load, leaves the control
// without a picture; the widget is made all the same.
QWidget* MakeStatic(const ControlSetup& how)
{
    auto* widget = new StaticWidget(how.parent, how.style);
    // Pictures are named by their number.
    const int number = text::ToInt(how.title);
    const std::uint32_t kind = how.style & SS_TYPEMASK;
    if (kind == SS_ICON && number > 0)
        widget->SetIcon(number);
    CBitmap bitmap;
    if (kind == SS_BITMAP && number > 0 && bitmap.LoadBitmap(number))
        widget->SetImage(PictureOf(&bitmap));
    return widget;
}

bool AnswerStatic(QWidget* widget, MessageCall& call)
{
    // Whether clicks pass through is a widget attribute set from the style, so it must be set
    // again when the style changes. The other style bits are looked up when needed.
    if (call.message == WM_STYLECHANGED)
        static_cast<StaticWidget*>(widget)->FollowStyle(StyleOf(widget));
    if (call.message == WM_SETTEXT || call.message == WM_STYLECHANGED)
        widget->update();
    return AnswerFont(widget, call);
}

const ControlClass g_class("Static", MakeStatic, AnswerStatic);

} // namespace

bool CStatic::Create(std::string_view text, std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    return CWnd::Create("Static", text, style | WS_CHILD, rect, parent, id);
}

void CStatic::SetBitmap(const CBitmap* bitmap)
{
    if (auto* widget = Native<StaticWidget>(this))
        widget->SetImage(PictureOf(bitmap));
}
