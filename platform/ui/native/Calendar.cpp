/*
 * Shows a month as a popup under its picker and hands the chosen day to a callback. Painting and
 * hit testing both go through FirstShown and RectOf, so what is drawn and what is clicked agree.
 * The wheel and the header turn the month, the arrow keys move the marked day, and a click or
 * Enter ends in Take, which hides the popup before it reports. The owner's first and last bound
 * what can be taken.
 */
#include "platform/ui/native/Calendar.h"

#include <QtGui/QMouseEvent>
#include <QtGui/QScreen>

constexpr int CellWidth = 28, CellHeight = 22, HeadHeight = 28, Margin = 6;
constexpr int ArrowRoom = 22;

Calendar::Calendar(QWidget* picker) : QWidget(picker, Qt::Popup)
{
    setMouseTracking(true);
    // Seven rows are the weekday names and six weeks; the extra one is today's line. That makes
    // 208 by 216.
    setFixedSize(7 * CellWidth + 2 * Margin, HeadHeight + 7 * CellHeight + CellHeight + 2 * Margin);
}

void Calendar::Open(QDate date, QDate today, const QRect& below)
{
    setFont(parentWidget()->font());
    m_today = today;
    m_date = date.isValid() ? date : today;
    // m_month is kept on the first of its month; FirstShown and Turn count on that.
    m_month = QDate(m_date.year(), m_date.month(), 1);
    m_hover = {};
    const QRect room = parentWidget()->screen()->availableGeometry();
    QPoint at = below.bottomLeft() + QPoint(0, 1);
    // Without room below, it opens above the picker. Across, it is pushed back onto the screen,
    // and the left edge wins if it is too wide.
    if (at.y() + height() > room.bottom())
        at.setY(below.top() - height());
    at.setX(std::max(room.x(), std::min(at.x(), room.right() + 1 - width())));
    move(at);
    show();
}

// The Monday on or before the first: dayOfWeek() is 1 for Monday, so a month that begins on a
// Wednesday (3) starts the grid 2 days earlier.
QDate Calendar::FirstShown() const { return m_month.addDays(1 - m_month.dayOfWeek()); }

QRect Calendar::RectOf(int cell) const
{
    return { Margin + cell % 7 * CellWidth, Margin + HeadHeight + CellHeight + cell / 7 * CellHeight, CellWidth, CellHeight };
}

QDate Calendar::DateAt(QPoint at) const
{
    // Six weeks hold any month: 31 days from a Sunday need 6 + 31 = 37 cells.
    for (int cell = 0; cell < 42; ++cell)
        if (RectOf(cell).contains(at))
            return FirstShown().addDays(cell);
    return {};
}

void Calendar::Turn(int months)
{
    const QDate month = m_month.addMonths(months);
    // Refuses a month that lies wholly outside the range. With first on 1 May, April fails because
    // its next month starts on that very day. A year's step that overshoots is dropped, not
    // shortened.
    if (month.addMonths(1) <= first || month > last)
        return;
    m_month = month;
    update();
}

void Calendar::Take(QDate date)
{
    if (!IsFree(date))
        return;
    // hide() runs closed through hideEvent, and that callback may destroy this widget, so the
    // pointer is checked before chosen is called.
    const QPointer<Calendar> alive(this);
    hide();
    if (alive)
        chosen(date);
}

void Calendar::hideEvent(QHideEvent*)
{
    if (closed)
        closed();
}

void Calendar::mousePressEvent(QMouseEvent* event)
{
    const QPoint at = event->position().toPoint();
    if (!rect().contains(at)) {
        const QPoint onPicker = parentWidget()->mapFromGlobal(event->globalPosition().toPoint());
        // A press on the picker closes the popup and must not be replayed to the picker as well; a
        // press elsewhere may be.
        setAttribute(Qt::WA_NoMouseReplay, parentWidget()->rect().contains(onPicker));
        hide();
        return;
    }
    if (at.y() < Margin + HeadHeight) {
        // Of the 196 pixels, 0 to 21 go back a year and 22 to 43 a month; 152 to 173 go on a month
        // and from 174 a year.
        const int x = at.x() - Margin, width = 7 * CellWidth;
        if (x < 2 * ArrowRoom)
            Turn(x < ArrowRoom ? -12 : -1);
        else if (x >= width - 2 * ArrowRoom)
            Turn(x >= width - ArrowRoom ? 12 : 1);
        return;
    }
    m_pressed = 1;
}

void Calendar::mouseReleaseEvent(QMouseEvent* event)
{
    if (std::exchange(m_pressed, 0) == 0)
        return;
    const QPoint at = event->position().toPoint();
    // The day under the release counts, not the one pressed. Between cells DateAt gives an invalid
    // date, which Take refuses.
    Take(at.y() >= Margin + HeadHeight + 7 * CellHeight ? m_today : DateAt(at));
}

void Calendar::mouseMoveEvent(QMouseEvent* event)
{
    if (const QDate date = DateAt(event->position().toPoint()); date != m_hover) {
        m_hover = date;
        update();
    }
}

void Calendar::wheelEvent(QWheelEvent* event)
{
    // Only the sign is used: several notches at once still turn one month.
    if (const int notches = m_wheel.Take(event->angleDelta()))
        Turn(notches > 0 ? -1 : 1);
}

void Calendar::keyPressEvent(QKeyEvent* event)
{
    QDate date = m_date;
    switch (event->key()) {
    case Qt::Key_Left: date = date.addDays(-1); break;
    case Qt::Key_Right: date = date.addDays(1); break;
    case Qt::Key_Up: date = date.addDays(-7); break;
    case Qt::Key_Down: date = date.addDays(7); break;
    case Qt::Key_PageUp: date = date.addMonths(-1); break;
    case Qt::Key_PageDown: date = date.addMonths(1); break;
    case Qt::Key_Return:
    case Qt::Key_Enter: return Take(m_date);
    case Qt::Key_Escape:
    case Qt::Key_F4: hide(); return;
    default: return;
    }
    // Needs first <= last. A marked day that Open took from outside the range is brought inside by
    // the first move.
    m_date = std::clamp(date, first, last);
    m_month = QDate(m_date.year(), m_date.month(), 1);
    update();
}

void Calendar::paintEvent(QPaintEvent*)
{
    using look::Color;
    QPainter painter(this);
    look::Box(painter, rect(), Color(&Theme::window), Color(&Theme::strongLine), 0);

    const QRect head(Margin, Margin, 7 * CellWidth, HeadHeight - 4);
    look::Text(painter, head, Qt::AlignCenter, QStringLiteral(u"%1年%2月").arg(m_month.year()).arg(m_month.month()), Color(&Theme::text));
    const QColor dim = Color(&Theme::dimText);
    for (const bool right : { false, true }) {
        const auto arrow = right ? Qt::RightArrow : Qt::LeftArrow;
        const int x = right ? head.right() + 1 - ArrowRoom : head.x();
        const int inner = right ? x - ArrowRoom : x + ArrowRoom;
        // Two arrows 4 pixels apart read as the double arrow for a year; the single inner one is
        // for a month. Their places match the zones in mousePressEvent.
        look::Arrow(painter, QRect(x - 2, head.y(), ArrowRoom, head.height()), arrow, dim);
        look::Arrow(painter, QRect(x + 2, head.y(), ArrowRoom, head.height()), arrow, dim);
        look::Arrow(painter, QRect(inner, head.y(), ArrowRoom, head.height()), arrow, dim);
    }

    static const QString days = QStringLiteral(u"一二三四五六日");
    for (int i = 0; i < 7; ++i)
        look::Text(
            painter, QRect(Margin + i * CellWidth, Margin + HeadHeight, CellWidth, CellHeight), Qt::AlignCenter, days.mid(i, 1), dim);

    for (int cell = 0; cell < 42; ++cell) {
        const QDate date = FirstShown().addDays(cell);
        const QRect place = RectOf(cell);
        // The month number is enough, as six weeks cannot reach the same month of another year.
        const bool inMonth = date.month() == m_month.month();
        if (date == m_date)
            look::Box(painter, place.adjusted(1, 1, -1, -1), Color(&Theme::accent), Color(&Theme::accent), 2);
        else if (date == m_hover && IsFree(date))
            look::Box(painter, place.adjusted(1, 1, -1, -1), Color(&Theme::hover), Color(&Theme::hover), 2);
        if (date == m_today && date != m_date)
            look::Box(painter, place.adjusted(1, 1, -1, -1), QColor(), Color(&Theme::accent), 2);
        const QColor color = date == m_date ? Color(&Theme::accentText)
            : !IsFree(date)                 ? Color(&Theme::disabledText)
            : inMonth                       ? Color(&Theme::text)
                                            : dim;
        look::Text(painter, place, Qt::AlignCenter, QString::number(date.day()), color);
    }
    painter.fillRect(Margin, RectOf(35).bottom() + 3, 7 * CellWidth, 1, Color(&Theme::line));
    look::Text(painter, QRect(Margin + 6, RectOf(35).bottom() + 4, 7 * CellWidth - 12, CellHeight), Qt::AlignLeft | Qt::AlignVCenter,
        QStringLiteral(u"今天: %1").arg(m_today.toString(QStringLiteral(u"yyyy-MM-dd"))),
        Color(IsFree(m_today) ? &Theme::accent : &Theme::disabledText));
}
