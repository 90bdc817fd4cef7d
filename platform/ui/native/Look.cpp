#include "platform/ui/native/Style.h"

#include "platform/ui/native/IconImage.h"

#include <QtGui/QFontMetrics>
#include <QtGui/QPainterPath>

namespace look
{

QColor Mix(const QColor& a, const QColor& b, double share)
{
    const auto part = [share](int from, int to) { return static_cast<int>(from + (to - from) * share + 0.5); };
    return { part(a.red(), b.red()), part(a.green(), b.green()), part(a.blue(), b.blue()) };
}

QColor TextColor(States state) { return Color(state & Disabled ? &Theme::disabledText : &Theme::text); }

void Box(QPainter& painter, const QRect& rect, const QColor& ground, const QColor& line, int radius)
{
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(line, 1));
    painter.setBrush(ground.isValid() ? QBrush(ground) : Qt::NoBrush);
    painter.drawRoundedRect(QRectF(rect).adjusted(0.5, 0.5, -0.5, -0.5), radius, radius);
    painter.restore();
}

void ButtonFace(QPainter& painter, const QRect& rect, States state, const QColor& own)
{
    if (own.isValid()) {
        const QColor face = state & Pressed ? own.darker(125) : state & Hover ? own.lighter(110) : own;
        return Box(painter, rect, face, state & Focused ? Color(&Theme::accent) : face);
    }
    QColor face = Color(&Theme::face), line = Color(&Theme::strongLine);
    if (state & Disabled) {
        face = Mix(Color(&Theme::panel), face, 0.4);
        line = Color(&Theme::line);
    } else {
        if (state & Checked) {
            face = Color(&Theme::chosen);
            line = Mix(line, Color(&Theme::accent), 0.6);
        }
        if (state & Pressed)
            face = state & Checked ? Mix(face, Color(&Theme::facePressed), 0.4) : Color(&Theme::facePressed);
        else if (state & Hover)
            face = state & Checked ? Mix(face, Color(&Theme::text), 0.08) : Color(&Theme::faceHover);
        if (state & (Focused | Default))
            line = state & Focused ? Color(&Theme::accent) : Mix(line, Color(&Theme::accent), 0.55);
    }
    Box(painter, rect, face, line);
}

void FieldFrame(QPainter& painter, const QRect& rect, States state, const QColor& ground)
{
    QColor line = Color(&Theme::strongLine), inside = ground;
    if (state & Disabled) {
        line = Color(&Theme::line);
        inside = Color(&Theme::panel);
    } else if (state & Focused) {
        line = Color(&Theme::accent);
    } else if (state & Hover) {
        line = Mix(line, Color(&Theme::text), 0.35);
    }
    Box(painter, rect, inside, line, 2);
}

namespace
{

struct MarkColors
{
    QColor ground, line, sign;
};

MarkColors GetMarkColors(States state)
{
    const bool isSet = state & (Checked | Mixed);
    if (state & Disabled)
        return { Color(&Theme::panel), Color(&Theme::line), Color(&Theme::disabledText) };
    QColor ground = Color(isSet ? &Theme::accent : &Theme::window);
    if (state & Pressed)
        ground = Mix(ground, Color(&Theme::facePressed), isSet ? 0.3 : 0.8);
    else if (state & Hover)
        ground = isSet ? Mix(ground, Color(&Theme::text), 0.15) : Mix(ground, Color(&Theme::accent), 0.12);
    const QColor line = !isSet ? Color(state & (Focused | Hover) ? &Theme::accent : &Theme::strongLine)
        : state & Focused      ? Color(&Theme::text) // the accent would vanish on its own ground
                               : ground;
    return { ground, line, Color(&Theme::accentText) };
}

} // namespace

void Tick(QPainter& painter, const QRect& rect, const QColor& color)
{
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(color, 1.7, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    const QPointF middle = QRectF(rect).center();
    painter.drawPolyline(QPolygonF({ middle + QPointF(-3.2, 0.2), middle + QPointF(-1, 2.5), middle + QPointF(3.3, -2.4) }));
    painter.restore();
}

void CheckMark(QPainter& painter, const QRect& rect, States state)
{
    const MarkColors colors = GetMarkColors(state);
    Box(painter, rect, colors.ground, colors.line, 2);
    if (state & Mixed)
        painter.fillRect(QRect(rect.x() + 3, rect.center().y(), rect.width() - 6, 2), colors.sign);
    else if (state & Checked)
        Tick(painter, rect, colors.sign);
}

void RadioMark(QPainter& painter, const QRect& rect, States state)
{
    const MarkColors colors = GetMarkColors(state);
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(colors.line, 1));
    painter.setBrush(colors.ground);
    painter.drawEllipse(QRectF(rect).adjusted(0.5, 0.5, -0.5, -0.5));
    if (state & Checked) {
        painter.setPen(Qt::NoPen);
        painter.setBrush(colors.sign);
        painter.drawEllipse(QRectF(rect).center(), 2.5, 2.5);
    }
    painter.restore();
}

void Arrow(QPainter& painter, const QRect& rect, Qt::ArrowType direction, const QColor& color, int size)
{
    const double half = size / 2.0, depth = size / 4.0;
    QPolygonF shape({ { -half, -depth }, { 0, depth }, { half, -depth } });
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(QRectF(rect).center());
    painter.rotate(direction == Qt::UpArrow ? 180 : direction == Qt::LeftArrow ? 90 : direction == Qt::RightArrow ? -90 : 0);
    painter.setPen(QPen(color, 1.3, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPolyline(shape);
    painter.restore();
}

void Icon(QPainter& painter, const QRect& rect, int iconId, const QColor& color)
{
    const int size = std::min(rect.width(), rect.height());
    const double ratio = painter.device()->devicePixelRatioF();
    QImage image = IconImage(iconId, qRound(size * ratio), color.rgb(), color == Color(&Theme::disabledText));
    image.setDevicePixelRatio(ratio);
    painter.drawImage(rect.x() + (rect.width() - size) / 2, rect.y() + (rect.height() - size) / 2, image);
}

void Row(QPainter& painter, const QRect& rect, States state)
{
    if (state & Checked)
        painter.fillRect(rect, state & Disabled ? Color(&Theme::hover) : Color(&Theme::chosen));
    else if (state & Hover)
        painter.fillRect(rect, Color(&Theme::hover));
}

QString WithoutMnemonic(const QString& text, int* at)
{
    if (at)
        *at = -1;
    if (!text.contains(QLatin1Char('&')))
        return text;
    QString shown;
    shown.reserve(text.size());
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (text[i] == QLatin1Char('&') && i + 1 < text.size()) {
            ++i;
            if (at && *at < 0 && text[i] != QLatin1Char('&'))
                *at = static_cast<int>(shown.size());
        }
        shown += text[i];
    }
    return shown;
}

int TextWidth(const QFont& font, const QString& text) { return QFontMetrics(font).horizontalAdvance(text); }

void Text(QPainter& painter, const QRect& rect, int align, const QString& text, const QColor& color, bool mnemonic)
{
    int underline = -1;
    QString shown = mnemonic ? WithoutMnemonic(text, &underline) : text;
    const QFontMetrics metrics(painter.font());
    if (metrics.horizontalAdvance(shown) > rect.width())
        shown = metrics.elidedText(shown, Qt::ElideRight, rect.width());
    const int width = metrics.horizontalAdvance(shown);
    const int x = align & Qt::AlignRight ? rect.right() + 1 - width
        : align & Qt::AlignHCenter       ? rect.x() + (rect.width() - width) / 2
                                         : rect.x();
    const int top = align & Qt::AlignBottom ? rect.bottom() + 1 - metrics.height()
        : align & Qt::AlignVCenter          ? rect.y() + (rect.height() - metrics.height() + 1) / 2
                                            : rect.y();
    painter.setPen(color);
    painter.drawText(x, top + metrics.ascent(), shown);
    if (underline >= 0 && underline < shown.size())
        painter.fillRect(x + metrics.horizontalAdvance(shown.left(underline)), top + metrics.ascent() + 1,
            metrics.horizontalAdvance(shown[underline]), 1, color);
}

} // namespace look
