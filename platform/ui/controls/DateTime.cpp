/*
 * Implements a picker for dates and times in the manner of the Win32 date and time control.
 * SetFormat cuts a format string into fields and plain text, and painting, hit testing and keys
 * all work on that list, with m_current as the field in use. Edits to a field go through SetPart
 * and Change, which keep the date in range and notify the parent. The calendar enters at Change,
 * while SetTime writes the value directly and sends nothing. isNone marks an empty picker, with
 * value still holding the last date.
 */
#include "platform/ui/native/Calendar.h"
#include "platform/ui/native/ControlParts.h"

#include "platform/base/Clock.h"

#include <QtCore/QDateTime>
#include <QtGui/QMouseEvent>

namespace
{

constexpr int ArrowWidth = 18;

// Splits a number such as 20240315 into 2024, 3 and 15. Zero gives an invalid date, which SetRange
// reads as no limit.
QDate DateOf(int yyyymmdd) { return { yyyymmdd / 10000, yyyymmdd / 100 % 100, yyyymmdd % 100 }; }
// The way back: an invalid date becomes 0.
int NumberOf(QDate date) { return date.isValid() ? date.year() * 10000 + date.month() * 100 + date.day() : 0; }
QDate DateOf(const SYSTEMTIME& time) { return { time.wYear, time.wMonth, time.wDay }; }

// A date or time in fields: each takes digits and the arrow keys.
class DateTimeWidget : public QWidget
{
public:
    DateTimeWidget(QWidget* parent, std::uint32_t style) : QWidget(parent), m_style(style), m_calendar(new Calendar(this))
    {
        setFocusPolicy(Qt::StrongFocus);
        setAttribute(Qt::WA_Hover);
        setMinimumHeight(18);
        SYSTEMTIME now;
        GetLocalTime(&now);
        value = QDateTime(DateOf(now), QTime(now.wHour, now.wMinute, now.wSecond));
        // The whole mask is compared because DTS_TIMEFORMAT shares a bit with DTS_UPDOWN, which
        // alone must not select the time format. It also means that a time picker has up and down
        // arrows and no calendar.
        SetFormat((style & DTS_TIMEFORMAT) == DTS_TIMEFORMAT ? QStringLiteral(u"HH:mm:ss") : QStringLiteral(u"yyyy-MM-dd"));
        // The calendar holds its own copy of the limits; SetRange keeps both in step.
        m_calendar->first = first;
        m_calendar->last = last;
        // The calendar supplies only a date, so the time of day is carried over.
        m_calendar->chosen = [this](QDate date) { Change(QDateTime(date, value.time())); };
        // The picker looks focused while the calendar is open, so it is redrawn before the parent
        // is told.
        m_calendar->closed = [this] {
            update();
            NMHDR header;
            TellParent(this, DTN_CLOSEUP, header);
        };
    }

    // Stays filled while isNone is set, so switching the picker on again brings back the earlier
    // date.
    QDateTime value;
    bool isNone = false;
    QDate first { 1752, 9, 14 }, last { 9999, 12, 31 };

    // An invalid bound falls back to the default on that side. The two bounds must be in order, as
    // std::clamp requires. A value outside the new range moves to the nearer bound without a
    // notification.
    void SetRange(QDate from, QDate to)
    {
        first = m_calendar->first = from.isValid() ? from : QDate(1752, 9, 14);
        last = m_calendar->last = to.isValid() ? to : QDate(9999, 12, 31);
        if (value.date() < first || value.date() > last)
            value.setDate(std::clamp(value.date(), first, last));
        update();
    }

    // Builds the field list from the format: dd.MM.yyyy becomes a two-digit day, a dot, a
    // two-digit month, a dot and a four-digit year.
    void SetFormat(const QString& format)
    {
        m_fields.clear();
        for (qsizetype at = 0; at < format.size();) {
            qsizetype end = at + 1;
            const QChar kind = format[at];
            const bool isField = QStringLiteral(u"yMdHhms").contains(kind);
            // Quoted text is kept without its quotes, even if it contains field letters. If the
            // closing quote is missing, the rest of the format is text.
            if (kind == QLatin1Char('\'')) {
                end = format.indexOf(kind, at + 1);
                end = end < 0 ? format.size() : end;
                m_fields.push_back({ QChar(), 0, format.mid(at + 1, end - at - 1) });
                at = end + 1;
                continue;
            }
            // A field runs on while its letter repeats; plain text runs on until a field letter or
            // a quote.
            while (end < format.size() && (isField ? format[end] == kind : !QStringLiteral(u"yMdHhms'").contains(format[end])))
                ++end;
            m_fields.push_back({ isField ? kind : QChar(), static_cast<int>(end - at), format.mid(at, end - at) });
            at = end;
        }
        // Starting from -1, Step finds the first real field. In a format without fields m_current
        // stays -1, and keys and the wheel are ignored.
        m_current = -1;
        Step(1);
        update();
    }

protected:
    struct Field
    {
        QChar kind; // null: plain text
        // Length of the run of letters, which serves as the least width when shown: March is 3 for
        // M and 03 for MM.
        int digits;
        QString text;
    };

    QString TextOf(const Field& field) const
    {
        if (field.kind.isNull())
            return field.text;
        return QStringLiteral(u"%1").arg(Part(field), field.digits, 10, QLatin1Char('0'));
    }
    // Reads one field's number from value. A year of one or two letters shows only its last two
    // digits, and both hour letters give the hour from 0 to 23.
    int Part(const Field& field) const
    {
        switch (field.kind.unicode()) {
        case 'y': return field.digits <= 2 ? value.date().year() % 100 : value.date().year();
        case 'M': return value.date().month();
        case 'd': return value.date().day();
        case 'm': return value.time().minute();
        case 's': return value.time().second();
        default: return value.time().hour();
        }
    }

    // Another value for one field; the day gives way where the month is shorter.
    void SetPart(const Field& field, int part)
    {
        QDate date = value.date();
        QTime time = value.time();
        switch (field.kind.unicode()) {
        case 'y':
            // Short years count from 2000, so 24 means 2024. The year is then held within the
            // range.
            part = std::clamp(field.digits <= 2 ? 2000 + part : part, first.year(), last.year());
            // Starts from the first of the month and adds the days, with the day cut to the
            // month's length. From 29 February 2024 to 2025 this gives 28 February.
            date = QDate(part, date.month(), 1).addDays(std::min(date.day(), QDate(part, date.month(), 1).daysInMonth()) - 1);
            break;
        case 'M':
            // Months wrap without touching the year: 13 becomes 1 and 0 becomes 12. The day is
            // then cut as for years, so 31 March becomes 30 April.
            part = (part + 11) % 12 + 1;
            date = QDate(date.year(), part, 1).addDays(std::min(date.day(), QDate(date.year(), part, 1).daysInMonth()) - 1);
            break;
        // Days wrap within their month. With 31 days, 32 gives 62 % 31 + 1 = 1, and 0 gives 30 %
        // 31 + 1 = 31.
        case 'd': date.setDate(date.year(), date.month(), (part + date.daysInMonth() - 1) % date.daysInMonth() + 1); break;
        // Minutes, seconds and hours wrap too and carry nothing over: one minute past 59 is 0 in
        // the same hour.
        case 'm': time.setHMS(time.hour(), (part + 60) % 60, time.second()); break;
        case 's': time.setHMS(time.hour(), time.minute(), (part + 60) % 60); break;
        default: time.setHMS((part + 24) % 24, time.minute(), time.second()); break;
        }
        Change(QDateTime(date, time));
    }

    // The date is clamped before the comparison, so a step beyond the limit that ends on the old
    // value sends nothing. An empty picker accepts even an equal value, because that makes it show
    // a date again.
    void Change(QDateTime wanted)
    {
        wanted.setDate(std::clamp(wanted.date(), first, last));
        if (wanted == value && !isNone)
            return;
        value = wanted;
        isNone = false;
        update();
        // Comes last, when the new value can already be read and nothing here depends on the
        // widget surviving the handler.
        Tell();
    }

    void Tell()
    {
        NMDATETIMECHANGE notice;
        notice.isNone = isNone;
        TellParent(this, DTN_DATETIMECHANGE, notice.nmhdr);
    }

    // Moves to the next real field in the given direction, passing over plain text. At either end
    // the current field stays. Digits typed but not yet applied are dropped.
    void Step(int by)
    {
        m_typed.clear();
        const int count = static_cast<int>(m_fields.size());
        for (int at = m_current + by; at >= 0 && at < count; at += by)
            if (!m_fields[static_cast<size_t>(at)].kind.isNull()) {
                m_current = at;
                update();
                return;
            }
    }

    void keyPressEvent(QKeyEvent* event) override
    {
        if (m_current < 0)
            return event->ignore();
        // A copy, because a handler reached through SetPart may call SetFormat, which rebuilds
        // m_fields.
        const Field field = m_fields[static_cast<size_t>(m_current)];
        const QString text = event->text();
        if (event->key() == Qt::Key_F4 || (event->key() == Qt::Key_Down && event->modifiers() & Qt::AltModifier))
            return OpenCalendar();
        // Tested before isNone, so that the key can also switch an empty picker on.
        if (event->key() == Qt::Key_Space && m_style & DTS_SHOWNONE)
            return ToggleNone();
        if (isNone)
            return event->ignore();
        switch (event->key()) {
        case Qt::Key_Left: return Step(-1);
        case Qt::Key_Right: return Step(1);
        case Qt::Key_Up:
        // The sum may leave the field's range; SetPart wraps it.
        case Qt::Key_Plus: m_typed.clear(); return SetPart(field, Part(field) + 1);
        case Qt::Key_Down:
        case Qt::Key_Minus: m_typed.clear(); return SetPart(field, Part(field) - 1);
        default: break;
        }
        if (text.size() != 1 || text[0] < QLatin1Char('0') || text[0] > QLatin1Char('9'))
            return event->ignore();
        m_typed += text;
        const int room = field.kind == QLatin1Char('y') && field.digits > 2 ? 4 : 2;
        const int number = m_typed.toInt();
        const int most = field.kind == QLatin1Char('M') ? 12
            : field.kind == QLatin1Char('d')            ? value.date().daysInMonth()
            : field.kind == QLatin1Char('H')            ? 23
                                                        : 59;
        // A field is full once no further digit could fit. For a month, 2 is complete because 20
        // exceeds 12, while 1 waits for a possible 10, 11 or 12. In a month of 31 days, 4 is
        // complete and 3 waits.
        const bool isFull = m_typed.size() >= room || (room == 2 && field.kind != QLatin1Char('y') && number * 10 > most);
        update();
        if (!isFull)
            return;
        const bool isMonthOrDay = field.kind == QLatin1Char('M') || field.kind == QLatin1Char('d');
        // Emptied before SetPart, so that the field shows its value again when it is redrawn.
        m_typed.clear();
        const QPointer<QWidget> alive(this);
        // Numbers that do not fit are dropped and the field keeps its value: 1 and then 3 in the
        // month gives 13, which is ignored. Zero is refused for months and days. The next field
        // becomes current either way.
        if (number <= (room == 4 || field.kind == QLatin1Char('y') ? 9999 : most) && (number > 0 || !isMonthOrDay))
            SetPart(field, number);
        if (alive)
            Step(1);
    }

    // Applies digits that did not fill their field, such as a 1 for January, when the focus leaves
    // or another place is clicked.
    void FinishTyping()
    {
        if (m_typed.isEmpty() || m_current < 0)
            return;
        const int number = std::exchange(m_typed, {}).toInt();
        const Field field = m_fields[static_cast<size_t>(m_current)];
        // A long year needs all four digits, so that 20, the beginning of 2024, is not taken as a
        // year. Zero is dropped for every field.
        if (number > 0 && (field.kind != QLatin1Char('y') || field.digits <= 2 || number >= 1000))
            SetPart(field, number);
    }

    void ToggleNone()
    {
        isNone = !isNone;
        update();
        Tell();
    }

    void OpenCalendar()
    {
        if (m_style & DTS_UPDOWN || isNone)
            return;
        NMHDR header;
        const QPointer<QWidget> alive(this);
        TellParent(this, DTN_DROPDOWN, header);
        // The date is read after the notification, so a change made by the handler shows in the
        // calendar. The rectangle is the picker's own in screen coordinates.
        if (alive)
            m_calendar->Open(value.date(), DateOf(clocks::Today()), QRect(mapToGlobal(QPoint()), size()));
        update();
    }

    void mousePressEvent(QMouseEvent* event) override
    {
        if (event->button() != Qt::LeftButton)
            return event->ignore();
        setFocus();
        const QPoint at = event->position().toPoint();
        // The mark also works while the picker is empty, as does the space key.
        if (m_style & DTS_SHOWNONE && at.x() < TextLeft())
            return ToggleNone();
        if (at.x() >= width() - ArrowWidth) {
            if (!(m_style & DTS_UPDOWN))
                return OpenCalendar();
            // The upper half of the button adds one to the current field, the lower half takes one
            // away.
            if (m_current >= 0 && !isNone)
                SetPart(m_fields[static_cast<size_t>(m_current)],
                    Part(m_fields[static_cast<size_t>(m_current)]) + (at.y() < height() / 2 ? 1 : -1));
            return;
        }
        // Must come before m_current changes, since the typed digits belong to the field being
        // left.
        FinishTyping();
        m_current = NearestField(at.x());
        update();
    }
    // Finds the field closest to a horizontal position. Inside a field the distance is 0. With one
    // field ending at 26 and the next starting at 34, a click at 30 is 5 from the first and 4 from
    // the second, so the second wins. On a tie the earlier one stays. Plain text takes up width
    // but is never picked.
    int NearestField(int at) const
    {
        int nearest = m_current, least = width(), x = TextLeft();
        for (size_t i = 0; i < m_fields.size(); ++i) {
            const int next = x + look::TextWidth(font(), TextOf(m_fields[i]));
            const int distance = std::max({ x - at, at - next + 1, 0 });
            if (!m_fields[i].kind.isNull() && distance < least) {
                nearest = static_cast<int>(i);
                least = distance;
            }
            x = next;
        }
        return nearest;
    }
    // Qt reports the second press of a quick pair as a double click. Treated as a press, it lets
    // fast clicks on the arrows or the mark all count.
    void mouseDoubleClickEvent(QMouseEvent* event) override { mousePressEvent(event); }

    void wheelEvent(QWheelEvent* event) override
    {
        // Without the focus the wheel is left to the widgets around, so scrolling past does not
        // change the date.
        if (!hasFocus() || m_current < 0 || isNone)
            return event->ignore();
        const Field field = m_fields[static_cast<size_t>(m_current)];
        if (const int notches = m_wheel.Take(event->angleDelta()))
            SetPart(field, Part(field) + (notches > 0 ? 1 : -1));
    }

    void focusInEvent(QFocusEvent*) override { update(); }
    void focusOutEvent(QFocusEvent* event) override
    {
        update();
        // A popup such as the calendar takes the focus only for a while, so half-typed digits are
        // not applied then.
        if (event->reason() != Qt::PopupFocusReason)
            FinishTyping();
    }

    // Left edge of the first field. Painting and NearestField both start here and must agree, or
    // clicks would hit the wrong field. The mark starts at 4, which leaves 5 pixels between it and
    // the text.
    int TextLeft() const { return m_style & DTS_SHOWNONE ? look::MarkSize + 9 : 6; }

    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        look::States state = StateOf(this);
        if (m_calendar->isVisible())
            state |= look::Focused;
        look::FieldFrame(painter, rect(), state, look::Color(&Theme::window));
        const QColor arrow = look::Color(state & look::Disabled ? &Theme::disabledText
                : state & look::Hover                           ? &Theme::text
                                                                : &Theme::dimText);
        const QRect button(width() - ArrowWidth, 0, ArrowWidth - 2, height());
        if (m_style & DTS_UPDOWN) {
            look::Arrow(painter, button.adjusted(0, 1, 0, -button.height() / 2), Qt::UpArrow, arrow, 5);
            look::Arrow(painter, button.adjusted(0, button.height() / 2, 0, -1), Qt::DownArrow, arrow, 5);
        } else
            look::Arrow(painter, button, Qt::DownArrow, arrow);
        if (m_style & DTS_SHOWNONE)
            look::CheckMark(painter, QRect(4, (height() - look::MarkSize) / 2, look::MarkSize, look::MarkSize),
                (isNone ? 0u : look::Checked) | (state & look::Disabled));

        const bool isOff = isNone || state & look::Disabled;
        int x = TextLeft();
        for (size_t i = 0; i < m_fields.size(); ++i) {
            const bool isCurrent = static_cast<int>(i) == m_current && hasFocus() && !isOff;
            const QString text = isCurrent && !m_typed.isEmpty() ? m_typed : TextOf(m_fields[i]);
            // The width comes from the stored value even while typed digits are shown in its
            // place. Later fields therefore stand still during typing, and NearestField finds them
            // where they were painted.
            const int wide = look::TextWidth(font(), TextOf(m_fields[i]));
            const QRect place(x, 2, wide, height() - 4);
            if (isCurrent)
                painter.fillRect(place, look::Color(&Theme::chosen));
            look::Text(painter, place.adjusted(0, 0, 2, 0), Qt::AlignLeft | Qt::AlignVCenter, text,
                look::Color(isOff   ? &Theme::disabledText
                        : isCurrent ? &Theme::chosenText
                                    : &Theme::text));
            x += wide;
        }
    }

private:
    std::uint32_t m_style;
    // Owned by the picker as its Qt parent.
    Calendar* m_calendar;
    std::vector<Field> m_fields;
    int m_current = -1;
    WheelNotches m_wheel;
    // Digits typed for the current field and not yet applied; they are shown instead of its value.
    QString m_typed;
};

QWidget* MakeDateTime(const ControlSetup& how) { return new DateTimeWidget(how.parent, how.style); }

bool AnswerDateTime(QWidget* widget, MessageCall& call)
{
    if (call.message == WM_GETTEXT || call.message == WM_GETTEXTLENGTH) {
        const auto* picker = static_cast<DateTimeWidget*>(widget);
        // The window text is the date in this fixed form, whatever format is displayed, and empty
        // for an empty picker.
        return AnswerText(call, picker->isNone ? std::string() : FromQt(picker->value.toString(QStringLiteral(u"yyyy-MM-dd"))));
    }
    return AnswerFont(widget, call);
}

const ControlClass g_class("SysDateTimePick32", MakeDateTime, AnswerDateTime);

DateTimeWidget* Widget(const CDateTimeCtrl* picker) { return Native<DateTimeWidget>(picker); }

} // namespace

bool CDateTimeCtrl::Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    return CWnd::Create("SysDateTimePick32", {}, style | WS_CHILD, rect, parent, id);
}

// False means an empty picker or no widget, and then the caller's structure is left untouched.
bool CDateTimeCtrl::GetTime(SYSTEMTIME* time) const
{
    const DateTimeWidget* picker = Widget(this);
    if (!picker || picker->isNone)
        return false;
    const QDate date = picker->value.date();
    const QTime clock = picker->value.time();
    *time = {};
    time->wYear = static_cast<std::uint16_t>(date.year());
    time->wMonth = static_cast<std::uint16_t>(date.month());
    time->wDay = static_cast<std::uint16_t>(date.day());
    // Qt counts Monday as 1 to Sunday as 7, SYSTEMTIME counts Sunday as 0. The remainder turns 7
    // into 0 and leaves the rest.
    time->wDayOfWeek = static_cast<std::uint16_t>(date.dayOfWeek() % 7);
    time->wHour = static_cast<std::uint16_t>(clock.hour());
    time->wMinute = static_cast<std::uint16_t>(clock.minute());
    time->wSecond = static_cast<std::uint16_t>(clock.second());
    return true;
}

// A null time empties the picker. The parent is not notified of anything set here.
bool CDateTimeCtrl::SetTime(const SYSTEMTIME* time)
{
    DateTimeWidget* picker = Widget(this);
    if (!picker)
        return false;
    if (!time) {
        picker->isNone = true;
        picker->update();
        return true;
    }
    const QDateTime wanted(DateOf(*time), QTime(time->wHour, time->wMinute, time->wSecond));
    // A date outside the range is refused and the old value stays, unlike user input, which is
    // clamped.
    if (!wanted.isValid() || wanted.date() < picker->first || wanted.date() > picker->last)
        return false;
    picker->value = wanted;
    picker->isNone = false;
    picker->update();
    return true;
}

// Gives the date as a number, 20240315 for 15 March 2024, or 0 for an empty picker.
int CDateTimeCtrl::GetDate() const
{
    const DateTimeWidget* picker = Widget(this);
    return picker && !picker->isNone ? NumberOf(picker->value.date()) : 0;
}

bool CDateTimeCtrl::SetDate(int date)
{
    if (date == 0)
        return SetTime(nullptr);
    SYSTEMTIME time;
    // Keeps the time of day the picker already shows. An empty picker has none to give, so the
    // date is then set at midnight.
    if (!GetTime(&time))
        time = {};
    time.wYear = static_cast<std::uint16_t>(date / 10000);
    time.wMonth = static_cast<std::uint16_t>(date / 100 % 100);
    time.wDay = static_cast<std::uint16_t>(date % 100);
    return SetTime(&time);
}

void CDateTimeCtrl::SetRange(const SYSTEMTIME* first, const SYSTEMTIME* last)
{
    // A null pointer becomes an invalid date and so restores the default limit on that side.
    if (DateTimeWidget* picker = Widget(this))
        picker->SetRange(first ? DateOf(*first) : QDate(), last ? DateOf(*last) : QDate());
}

// Takes the limits as numbers of the form yyyymmdd; 0 restores the default on that side.
void CDateTimeCtrl::SetDateRange(int first, int last)
{
    if (DateTimeWidget* picker = Widget(this))
        picker->SetRange(DateOf(first), DateOf(last));
}

bool CDateTimeCtrl::SetFormat(std::string_view format)
{
    DateTimeWidget* picker = Widget(this);
    // An empty format is refused, so the picker keeps its present fields.
    if (!picker || format.empty())
        return false;
    picker->SetFormat(ToQt(format));
    return true;
}
