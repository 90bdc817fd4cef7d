/*
 * Runs single-line and multi-line text fields behind a message interface that counts offsets and
 * limits in bytes, while the Qt widgets count characters. AnswerEdit takes the messages and works
 * on whichever of the two widgets MakeEdit built. Keys, pastes and input-method commits go through
 * Type, where Allowed filters them before Put changes the text; messages that set or replace text
 * skip that filter. A line break is a bare \n inside and two bytes outside. Handlers in the parent
 * may destroy the widget, so code that goes on to use it after a notification checks a QPointer
 * first.
 */
#include "platform/ui/native/EditWidget.h"

#include "platform/ui/Menu.h"

#include <QtCore/QMimeData>
#include <QtGui/QClipboard>
#include <QtGui/QKeyEvent>
#include <QtWidgets/QApplication>

namespace
{

constexpr std::uint32_t ClientEdge = WS_EX_CLIENTEDGE | WS_EX_STATICEDGE;

// Length that the text has outside the widget: its size once encoded by FromQt, plus one for each
// \n, which goes out as \r\n. So "a\nb" is 3 + 1 = 4.
int Bytes(QStringView text)
{
    // Characters below 0x80 count as one byte each, so plain text needs no encoding here.
    bool plain = true;
    int breaks = 0;
    for (QChar c : text) {
        plain = plain && c.unicode() < 0x80;
        breaks += c == QLatin1Char('\n');
    }
    return (plain ? static_cast<int>(text.size()) : static_cast<int>(FromQt(text).size())) + breaks;
}

// The colours that the parent asks for, as a palette; set only when they changed, since that repaints.
void FollowColors(QWidget* widget, bool readOnly)
{
    const ControlColors colors = AskColors(widget, readOnly ? WM_CTLCOLORSTATIC : WM_CTLCOLOREDIT);
    const QPalette standard = QApplication::palette();
    // A disabled field ignores the parent's text colour, but it keeps the parent's ground if there
    // is one.
    const QColor text = colors.text.isValid() && widget->isEnabled()
        ? colors.text
        : standard.color(widget->isEnabled() ? QPalette::Active : QPalette::Disabled, QPalette::Text);
    const QColor ground =
        colors.ground.isValid() ? colors.ground : look::Color(readOnly || !widget->isEnabled() ? &Theme::panel : &Theme::window);
    QPalette palette = widget->palette();
    // This runs inside paintEvent, and setPalette asks for another paint; without this return the
    // field would go on repainting.
    if (palette.color(QPalette::Text) == text && palette.color(QPalette::Base) == ground)
        return;
    palette.setColor(QPalette::Text, text);
    palette.setColor(QPalette::Base, ground);
    widget->setPalette(palette);
}

} // namespace

// ---- What both kinds share

int EditWidget::BytesTo(int position) const { return Bytes(QStringView(Text()).left(position)); }

// Inverse of BytesTo. An offset inside a character, or between \r and \n, falls back to where that
// character starts: in "a\nb" byte 2 gives position 1 and byte 3 gives position 2. An offset past
// the end gives the length of the text, so SetSel needs no range check.
int EditWidget::PositionOf(int bytes) const
{
    const QString text = Text();
    int position = 0;
    for (int seen = 0; position < text.size(); ++position) {
        const int next = seen + Bytes(QStringView(text).mid(position, 1));
        if (next > bytes)
            break;
        seen = next;
    }
    return position;
}

void EditWidget::GetSel(int& start, int& end) const
{
    GetRange(start, end);
    start = BytesTo(start);
    end = BytesTo(end);
}

// Takes byte offsets. A negative end means the end of the text, so (0, -1) selects everything.
void EditWidget::SetSel(int start, int end)
{
    const int length = static_cast<int>(Text().size());
    if (start < 0) // nothing: the caret stays at the end of what was chosen
    {
        GetRange(start, end);
        SetRange(end, end);
        return;
    }
    SetRange(PositionOf(start), end < 0 ? length : PositionOf(end));
}

// Reduces typed or pasted text to what the field may take and returns what is left, perhaps
// nothing. The filters run before the limit is measured, so that dropped characters use up no
// room.
QString EditWidget::Allowed(const QString& typed)
{
    QString text = typed;
    text.remove(QLatin1Char('\r'));
    // A single line takes only what stands before the first break: "ab\ncd" gives "ab".
    if (!(kind & ES_MULTILINE))
        text = text.section(QLatin1Char('\n'), 0, 0);
    if (kind & ES_NUMBER) { // 5.5 is never 55; pasted from a table, 1,000.00 is a thousand
        text.replace(QChar(u'。'), QLatin1Char('.'));
        // A point typed alone starts a fraction, and all that follows is dropped until
        // m_isFraction is cleared, so typing 5, point, 5 leaves 5. Longer text is cut at its point
        // instead.
        m_isFraction = m_isFraction || text == QLatin1Char('.');
        text = m_isFraction ? QString() : text.section(QLatin1Char('.'), 0, 0);
        text.removeIf([](QChar c) { return c < QLatin1Char('0') || c > QLatin1Char('9'); });
    }
    // Only ASCII letters are raised; other characters stay as typed.
    for (QChar& c : text)
        if (c.unicode() < 0x80 && kind & ES_UPPERCASE)
            c = c.toUpper();

    // In a number field a dropped character counts as a cut too, so that typing a letter there
    // beeps.
    bool cut = text.size() < typed.size() && kind & ES_NUMBER;
    if (limit > 0) {
        int start, end;
        GetSel(start, end);
        // The selection is about to be replaced, so its bytes are free again: limit 10 and 8 bytes
        // with 3 selected leave 10 - (8 - 3) = 5. The text may already exceed the limit, since
        // SetText does not check it; hence the floor at 0.
        const int room = std::max(0, limit - (Bytes(Text()) - (end - start)));
        int length = 0, size = 0;
        for (; length < text.size(); ++length) {
            // A surrogate pair is measured and taken as a whole. The loop stops with length at the
            // start of the first character that does not fit, so truncate leaves no half pair.
            const int step = text[length].isHighSurrogate() && length + 1 < text.size() ? 2 : 1;
            size += Bytes(QStringView(text).mid(length, step));
            if (size > room)
                break;
            length += step - 1;
        }
        if (length < text.size()) {
            cut = true;
            text.truncate(length);
            TellParent(m_self, EN_MAXTEXT);
        }
    }
    if (cut && text.isEmpty())
        MessageBeep();
    return text;
}

// Skips Put when everything was refused, since that would delete the selection for nothing. Empty
// input is let through and does delete it. The EN_MAXTEXT that Allowed may send can destroy the
// widget, hence the check.
void EditWidget::Type(const QString& typed)
{
    const QPointer<QWidget> alive(m_self);
    const QString text = Allowed(typed);
    if (alive && (!text.isEmpty() || typed.isEmpty()))
        Put(text);
}

void EditWidget::Copy()
{
    int start, end;
    GetRange(start, end);
    if (end > start && !(kind & ES_PASSWORD))
        QApplication::clipboard()->setText(Text().mid(start, end - start));
}

void EditWidget::Cut()
{
    int start, end;
    GetRange(start, end);
    // A password has to be refused here as well: Copy would quietly do nothing, and the text would
    // then be deleted without a copy.
    if (kind & (ES_READONLY | ES_PASSWORD) || end <= start)
        return;
    Copy();
    Put(QString());
}

void EditWidget::Paste()
{
    const QString text = QApplication::clipboard()->text();
    if (!(kind & ES_READONLY) && !text.isEmpty())
        Type(text);
}

// Returns true when the key is used up, even if nothing changed, as when typing into a read-only
// field. The callers then leave at once and touch nothing that a handler may have destroyed.
bool EditWidget::TakeKey(QKeyEvent* event)
{
    const QString text = event->text();
    const bool isText = !text.isEmpty() && (text[0].isPrint() || text[0].isSurrogate()) && !(event->modifiers() & Qt::ControlModifier);
    // A fraction lasts only while text keys follow one another; Backspace, an arrow or a shortcut
    // ends it.
    m_isFraction = m_isFraction && isText;
    if (event->matches(QKeySequence::Copy))
        Copy();
    else if (event->matches(QKeySequence::Cut))
        Cut();
    else if (event->matches(QKeySequence::Paste))
        Paste();
    else if (isText) {
        if (!(kind & ES_READONLY) && !(event->modifiers() & Qt::AltModifier)) // with Alt it was meant as a command
            Type(text);
    } else
        return false;
    return true;
}

void EditWidget::ShowMenu(QWidget* widget, const QPoint& screen)
{
    // The ids start at 1 because TrackPopupMenu returns 0 when the menu is dismissed.
    enum { UndoId = 1, CutId, CopyId, PasteId, DeleteId, AllId };
    int start, end;
    GetRange(start, end);
    const bool canWrite = !(kind & ES_READONLY), some = end > start, canShow = !(kind & ES_PASSWORD);
    const auto when = [](bool on) { return on ? MF_STRING : static_cast<unsigned>(MF_GRAYED); };
    CMenu menu;
    menu.AppendMenu(when(canWrite && CanUndo()), UndoId, "撤销(&U)\tCtrl+Z");
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(when(canWrite && some && canShow), CutId, "剪切(&T)\tCtrl+X");
    menu.AppendMenu(when(some && canShow), CopyId, "复制(&C)\tCtrl+C");
    menu.AppendMenu(when(canWrite && !QApplication::clipboard()->text().isEmpty()), PasteId, "粘贴(&P)\tCtrl+V");
    // Open to a password field, unlike cutting, since nothing reaches the clipboard.
    menu.AppendMenu(when(canWrite && some), DeleteId, "删除(&D)");
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(when(!Text().isEmpty()), AllId, "全选(&A)\tCtrl+A");

    // Other events are handled while the menu is open, so the field can be gone when it returns.
    const QPointer<QWidget> alive(widget);
    widget->setFocus();
    const int chosen = menu.TrackPopupMenu(TPM_RETURNCMD | TPM_NONOTIFY, screen.x(), screen.y(), CWnd::FromHandle(HandleOf(widget)));
    if (!alive)
        return;
    switch (chosen) {
    case UndoId: Undo(); break;
    case CutId: Cut(); break;
    case CopyId: Copy(); break;
    case PasteId: Paste(); break;
    case DeleteId: Put(QString()); break;
    case AllId: SetRange(0, static_cast<int>(Text().size())); break;
    default: break;
    }
}

// ---- One line

LineEditWidget::LineEditWidget(QWidget* parent, std::uint32_t how, bool frame) : QLineEdit(parent)
{
    // The shared code reaches its widget only through m_self, to guard it and to tell the parent.
    m_self = this;
    kind = how;
    setFrame(frame);
    setTextMargins(frame ? 1 : 0, 0, 0, 0);
    setDragEnabled(false);
    // A drop would insert its text without passing Allowed.
    setAcceptDrops(false);
    setAttribute(Qt::WA_Hover);
    setAlignment((how & ES_RIGHT ? Qt::AlignRight : Qt::AlignLeft) | Qt::AlignVCenter);
    SetPassword(how & ES_PASSWORD);
    setReadOnly(how & ES_READONLY);
    // Both notices come after the text has changed. A handler of the first may destroy the field,
    // and then the second is not sent.
    connect(this, &QLineEdit::textChanged, this, [this] {
        const QPointer<QWidget> alive(this);
        TellParent(this, EN_UPDATE);
        if (alive)
            TellParent(this, EN_CHANGE);
    });
}

// Keeps the first line and shows its start. Unless signals are blocked, a new text is reported to
// the parent, which TextEditWidget::SetText does not do.
void LineEditWidget::SetText(const QString& text)
{
    setText(text.section(QLatin1Char('\n'), 0, 0));
    setCursorPosition(0);
}

// Without a selection both ends are the caret, so end > start is the test for a selection.
void LineEditWidget::GetRange(int& start, int& end) const
{
    start = hasSelectedText() ? selectionStart() : cursorPosition();
    end = hasSelectedText() ? selectionEnd() : start;
}

void LineEditWidget::SetRange(int start, int end)
{
    if (start == end)
        setCursorPosition(start);
    else
        setSelection(start, end - start); // backwards too: the caret stands at the end given
}

// The state is held twice, in kind for the shared code and in Qt's flag for painting and Qt's own
// editing. Both must change together.
void LineEditWidget::SetReadOnly(bool on)
{
    kind = on ? kind | ES_READONLY : kind & ~ES_READONLY;
    setReadOnly(on);
    update();
}

// The firstLook hook, if set, may take a key before the field sees it. What TakeKey leaves, such
// as arrows and Backspace, is Qt's.
void LineEditWidget::keyPressEvent(QKeyEvent* event)
{
    if ((firstLook && firstLook(event)) || TakeKey(event))
        return;
    // Enter and Esc are the dialog's.
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter || event->key() == Qt::Key_Escape)
        event->ignore();
    else
        QLineEdit::keyPressEvent(event);
}

// Qt would insert committed text unfiltered. It therefore gets the event without the commit
// string, which brings the composition up to date, and the commit goes through Type.
void LineEditWidget::inputMethodEvent(QInputMethodEvent* event)
{
    if (event->commitString().isEmpty())
        return QLineEdit::inputMethodEvent(event);
    QInputMethodEvent rest(event->preeditString(), event->attributes());
    const QString typed = event->commitString();
    QLineEdit::inputMethodEvent(&rest);
    if (!isReadOnly())
        Type(typed);
}

void LineEditWidget::contextMenuEvent(QContextMenuEvent* event) { ShowMenu(this, event->globalPos()); }

void LineEditWidget::focusInEvent(QFocusEvent* event)
{
    QLineEdit::focusInEvent(event);
    m_isFraction = false;
    TellParent(this, EN_SETFOCUS);
}

void LineEditWidget::focusOutEvent(QFocusEvent* event)
{
    QLineEdit::focusOutEvent(event);
    TellParent(this, EN_KILLFOCUS);
}

void LineEditWidget::mouseReleaseEvent(QMouseEvent* event)
{
    // The click may have moved the caret, so a fraction being typed is over.
    m_isFraction = false;
    if (event->button() != Qt::MiddleButton) // would paste past the limit
        QLineEdit::mouseReleaseEvent(event);
}

void LineEditWidget::paintEvent(QPaintEvent* event)
{
    FollowColors(this, isReadOnly());
    QLineEdit::paintEvent(event);
}

// ---- Many lines

TextEditWidget::TextEditWidget(QWidget* parent, std::uint32_t how, bool frame) : QPlainTextEdit(parent)
{
    m_self = this;
    kind = how;
    setFrameStyle(frame ? QFrame::StyledPanel : QFrame::NoFrame);
    document()->setDocumentMargin(2);
    setAcceptDrops(false);
    setTabChangesFocus(true);
    setAttribute(Qt::WA_Hover);
    setReadOnly(how & ES_READONLY);
    // Lines wrap unless one of the styles lets the text scroll sideways.
    const bool wraps = !(how & (ES_AUTOHSCROLL | WS_HSCROLL));
    setLineWrapMode(wraps ? WidgetWidth : NoWrap);
    setWordWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    setVerticalScrollBarPolicy(how & WS_VSCROLL ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff);
    setHorizontalScrollBarPolicy(how & WS_HSCROLL ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff);
    connect(this, &QPlainTextEdit::textChanged, this, [this] {
        if (m_quiet)
            return;
        const QPointer<QWidget> alive(this);
        TellParent(this, EN_UPDATE);
        if (alive)
            TellParent(this, EN_CHANGE);
    });
}

void TextEditWidget::SetText(const QString& text)
{
    // Keeps the textChanged handler from sending EN_UPDATE and EN_CHANGE for text set by the
    // program.
    m_quiet = true;
    setPlainText(text);
    m_quiet = false;
}

void TextEditWidget::GetRange(int& start, int& end) const
{
    start = textCursor().selectionStart();
    end = textCursor().selectionEnd();
}

// The anchor stands at start and the caret at end, so an end before the start selects backwards.
void TextEditWidget::SetRange(int start, int end)
{
    QTextCursor cursor = textCursor();
    cursor.setPosition(start);
    cursor.setPosition(end, QTextCursor::KeepAnchor);
    setTextCursor(cursor);
}

void TextEditWidget::SetReadOnly(bool on)
{
    kind = on ? kind | ES_READONLY : kind & ~ES_READONLY;
    setReadOnly(on);
    // The text is drawn in the viewport, which an update() of the widget itself would not repaint.
    viewport()->update();
}

void TextEditWidget::keyPressEvent(QKeyEvent* event)
{
    if (TakeKey(event))
        return;
    // TakeKey leaves Enter alone because its text is not printable. Going through Type makes the
    // break count its two bytes against the limit.
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (isEnter && !isReadOnly())
        Type(QStringLiteral(u"\n"));
    else if (event->key() == Qt::Key_Escape)
        event->ignore();
    else
        QPlainTextEdit::keyPressEvent(event);
}

void TextEditWidget::inputMethodEvent(QInputMethodEvent* event)
{
    if (event->commitString().isEmpty())
        return QPlainTextEdit::inputMethodEvent(event);
    QInputMethodEvent rest(event->preeditString(), event->attributes());
    const QString typed = event->commitString();
    QPlainTextEdit::inputMethodEvent(&rest);
    if (!isReadOnly())
        Type(typed);
}

// Qt's own ways of pasting end here, so they get the same filter as typing.
void TextEditWidget::insertFromMimeData(const QMimeData* source) { Type(source->text()); }
void TextEditWidget::contextMenuEvent(QContextMenuEvent* event) { ShowMenu(this, event->globalPos()); }

void TextEditWidget::focusInEvent(QFocusEvent* event)
{
    QPlainTextEdit::focusInEvent(event);
    update();
    TellParent(this, EN_SETFOCUS);
}

void TextEditWidget::focusOutEvent(QFocusEvent* event)
{
    QPlainTextEdit::focusOutEvent(event);
    update();
    TellParent(this, EN_KILLFOCUS);
}

void TextEditWidget::paintEvent(QPaintEvent* event)
{
    FollowColors(this, isReadOnly());
    QPlainTextEdit::paintEvent(event);
}

// ---- The window class

namespace
{

QWidget* MakeEdit(const ControlSetup& how)
{
    const bool frame = how.style & WS_BORDER || how.wnd->GetWindow()->exStyle & ClientEdge;
    EditWidget* edit;
    QWidget* widget;
    if (how.style & ES_MULTILINE) {
        auto* lines = new TextEditWidget(how.parent, how.style, frame);
        edit = lines;
        widget = lines;
    } else {
        auto* line = new LineEditWidget(how.parent, how.style, frame);
        edit = line;
        widget = line;
    }
    // The title is set without notices to the parent.
    const QSignalBlocker quiet(widget);
    edit->SetText(ToQt(how.title).remove(QLatin1Char('\r')));
    return widget;
}

bool AnswerEdit(QWidget* widget, MessageCall& call)
{
    auto* edit = dynamic_cast<EditWidget*>(widget);
    switch (call.message) {
    case WM_SETTEXT: {
        QString text = ToQt(call.lParam ? reinterpret_cast<const char*>(call.lParam) : "");
        edit->SetText(text.remove(QLatin1Char('\r')));
        call.result = 1;
        return true;
    }
    case WM_GETTEXT:
    case WM_GETTEXTLENGTH: {
        QString text = edit->Text();
        // With \r\n the reported length agrees with the offsets that EM_GETSEL gives.
        if (edit->kind & ES_MULTILINE)
            text.replace(QLatin1Char('\n'), QStringLiteral(u"\r\n"));
        return AnswerText(call, FromQt(text));
    }
    case EM_GETSEL: {
        int start, end;
        edit->GetSel(start, end);
        if (call.wParam)
            *reinterpret_cast<std::uint32_t*>(call.wParam) = static_cast<std::uint32_t>(start);
        if (call.lParam)
            *reinterpret_cast<std::uint32_t*>(call.lParam) = static_cast<std::uint32_t>(end);
        // Packs the low 16 bits of both ends: start 2 and end 5 give 0x00050002. Larger offsets
        // come whole only through the pointers.
        call.result = static_cast<LRESULT>(static_cast<std::uint32_t>(start & 0xFFFF) | static_cast<std::uint32_t>(end & 0xFFFF) << 16);
        return true;
    }
    case EM_SETSEL: edit->SetSel(static_cast<int>(call.wParam), static_cast<int>(call.lParam)); return true;
    // Put is called directly, so neither the limit nor the digit and upper-case rules apply.
    case EM_REPLACESEL: edit->Put(ToQt(reinterpret_cast<const char*>(call.lParam)).remove(QLatin1Char('\r'))); return true;
    case EM_LIMITTEXT: edit->limit = static_cast<int>(call.wParam); return true;
    case EM_SETREADONLY:
        edit->SetReadOnly(call.wParam != 0);
        // The window's style must follow, because WM_STYLECHANGED takes kind afresh from StyleOf.
        if (CWnd::Window* window = WindowOf(widget))
            window->style = call.wParam ? window->style | ES_READONLY : window->style & ~ES_READONLY;
        call.result = 1;
        return true;
    case WM_STYLECHANGED:
        edit->kind = StyleOf(widget);
        edit->SetReadOnly(edit->kind & ES_READONLY);
        edit->SetPassword(edit->kind & ES_PASSWORD);
        return true;
    default: return AnswerFont(widget, call);
    }
}

const ControlClass g_class("Edit", MakeEdit, AnswerEdit);

EditWidget* Widget(const CEdit* edit) { return Native<EditWidget>(edit); }

} // namespace

bool CEdit::Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    return CWnd::Create("Edit", {}, style | WS_CHILD, rect, parent, id);
}

void CEdit::SetLimitText(int bytes) { SendMessage(EM_LIMITTEXT, static_cast<WPARAM>(bytes)); }
void CEdit::SetSel(int start, int end, bool) { SendMessage(EM_SETSEL, static_cast<WPARAM>(start), end); }
// The string copy ends the text with a null character and lives until SendMessage returns.
void CEdit::ReplaceSel(std::string_view text, bool) { SendMessage(EM_REPLACESEL, 1, reinterpret_cast<LPARAM>(std::string(text).c_str())); }
void CEdit::SetReadOnly(bool on) { SendMessage(EM_SETREADONLY, on); }

// Asks the widget directly, so the offsets are not cut to 16 bits; both are 0 if there is no
// widget.
void CEdit::GetSel(int& start, int& end) const
{
    start = end = 0;
    if (const EditWidget* edit = Widget(this))
        edit->GetSel(start, end);
}

void CEdit::SetCueBanner(std::string_view text)
{
    if (EditWidget* edit = Widget(this))
        edit->SetCue(ToQt(text));
}
