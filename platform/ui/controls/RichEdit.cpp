#include "platform/ui/RichEdit.h"

#include "platform/ui/native/ControlParts.h"

#include <QtCore/QMimeData>
#include <QtCore/QRegularExpression>
#include <QtGui/QClipboard>
#include <QtGui/QMouseEvent>
#include <QtWidgets/QApplication>
#include <QtWidgets/QScrollBar>
#include <QtWidgets/QTextEdit>

namespace
{

class RichWidget : public QTextEdit
{
public:
    RichWidget(QWidget* parent, std::uint32_t style, bool frame) : QTextEdit(parent)
    {
        setFrameStyle(frame ? QFrame::StyledPanel : QFrame::NoFrame);
        setAcceptRichText(false);
        setAcceptDrops(false);
        setTabChangesFocus(true);
        setAttribute(Qt::WA_Hover);
        viewport()->setMouseTracking(true);
        document()->setDocumentMargin(4);
        setReadOnly(style & ES_READONLY);
        setLineWrapMode(style & ES_AUTOHSCROLL ? NoWrap : style & WS_HSCROLL ? FixedPixelWidth : WidgetWidth);
        setWordWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
        setVerticalScrollBarPolicy(Qt::ScrollBarAsNeeded);
        setHorizontalScrollBarPolicy(style & WS_HSCROLL ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff);
        connect(document(), &QTextDocument::contentsChange, this, [this](int from, int removed, int added) {
            m_starts.clear();
            if (added != removed || added)
                MarkAddresses(from, added);
        });
        connect(this, &QTextEdit::textChanged, this, [this] {
            if (!quiet)
                TellParent(this, EN_CHANGE);
        });
        connect(this, &QTextEdit::selectionChanged, this, [this] {
            NMHDR header;
            if (!quiet)
                TellParent(this, EN_SELCHANGE, header);
        });
    }

    // A wrapped table can't be read. With a bar for it, a narrow place scrolls sideways over lines of the usual length. Tables count on
    // tabs of half an inch beside letters of 7 pixels, whatever font the user takes.
    void FitLines()
    {
        constexpr int usualLength = 84;
        constexpr double usualTab = 48.0 / 7;
        const int letter = fontMetrics().horizontalAdvance(QLatin1Char('0'));
        setTabStopDistance(usualTab * letter);
        if (lineWrapMode() == FixedPixelWidth)
            setLineWrapColumnOrWidth(std::max(viewport()->width(), usualLength * letter));
    }
    void resizeEvent(QResizeEvent* event) override
    {
        FitLines();
        QTextEdit::resizeEvent(event);
    }
    void changeEvent(QEvent* event) override
    {
        QTextEdit::changeEvent(event);
        if (event->type() == QEvent::FontChange)
            FitLines();
    }

    bool quiet = false;
    bool findsAddresses = false;
    int limit = 0x7FFFFFFE;
    QTextCharFormat usual;
    COLORREF ground = CLR_INVALID;

    // ---- Bytes and characters: the byte at which each character starts, made anew after a change

    const std::vector<int>& Starts() const
    {
        if (!m_starts.empty())
            return m_starts;
        const QString text = toPlainText();
        m_starts.resize(static_cast<size_t>(text.size()) + 1);
        int bytes = 0;
        for (qsizetype i = 0; i < text.size(); ++i) {
            m_starts[static_cast<size_t>(i)] = bytes;
            if (text[i].isLowSurrogate())
                continue; // counted with its first half
            const bool isPair = text[i].isHighSurrogate();
            bytes += text[i].unicode() < 0x80 ? 1 : static_cast<int>(FromQt(QStringView(text).mid(i, isPair ? 2 : 1)).size());
        }
        m_starts.back() = bytes;
        return m_starts;
    }
    int Length() const { return Starts().back(); }
    int ToBytes(int position) const
    {
        return Starts()[static_cast<size_t>(std::clamp(position, 0, static_cast<int>(Starts().size()) - 1))];
    }
    int ToPosition(int bytes) const
    {
        const auto& starts = Starts();
        return static_cast<int>(std::upper_bound(starts.begin(), starts.end(), std::max(0, bytes)) - starts.begin()) - 1;
    }
    QTextCursor Range(int first, int last) const
    {
        QTextCursor cursor(document());
        cursor.setPosition(ToPosition(first));
        cursor.setPosition(last < 0 ? static_cast<int>(Starts().size()) - 1 : ToPosition(last), QTextCursor::KeepAnchor);
        return cursor;
    }

    // ---- Links

    void MarkAddresses(int from, int added)
    {
        if (!findsAddresses || m_marking)
            return;
        m_marking = true;
        static const QRegularExpression address(QStringLiteral(u"https?://[!-~]+"));
        for (QTextBlock block = document()->findBlock(from); block.isValid() && block.position() <= from + added; block = block.next()) {
            auto found = address.globalMatch(block.text());
            while (found.hasNext()) {
                const auto match = found.next();
                QTextCursor cursor(document());
                cursor.setPosition(block.position() + static_cast<int>(match.capturedStart()));
                cursor.setPosition(block.position() + static_cast<int>(match.capturedEnd()), QTextCursor::KeepAnchor);
                cursor.mergeCharFormat(LinkFormat(match.captured()));
            }
        }
        m_marking = false;
    }
    static QTextCharFormat LinkFormat(const QString& target)
    {
        QTextCharFormat format;
        format.setAnchor(!target.isEmpty());
        format.setAnchorHref(target);
        if (target.isEmpty())
            return format;
        format.setForeground(look::Color(&Theme::accent));
        format.setFontUnderline(true);
        return format;
    }

    bool TellLink(QPoint at, std::uint32_t message)
    {
        const QString target = anchorAt(at);
        if (target.isEmpty())
            return false;
        // The whole link: all pieces around with the same target.
        QTextCursor cursor = cursorForPosition(at);
        const auto isLink = [&](int position) {
            QTextCursor one(document());
            one.setPosition(position + 1);
            return one.charFormat().anchorHref() == target;
        };
        int first = cursor.position(), last = first;
        while (first > 0 && isLink(first - 1))
            --first;
        const int end = static_cast<int>(Starts().size()) - 1;
        while (last < end && isLink(last))
            ++last;
        ENLINK notice;
        notice.msg = message;
        notice.cpMin = ToBytes(first);
        notice.cpMax = ToBytes(last);
        notice.text = FromQt(toPlainText().mid(first, last - first));
        notice.target = FromQt(target);
        TellParent(this, EN_LINK, notice.nmhdr);
        return true;
    }

    QTextCharFormat FormatOf(const CRichEditCtrl::Format& how) const
    {
        QTextCharFormat format;
        if (how.link)
            format = LinkFormat(ToQt(*how.link));
        if (how.color)
            format.setForeground(ToQt(*how.color));
        if (how.ground)
            format.setBackground(ToQt(*how.ground));
        if (how.bold)
            format.setFontWeight(*how.bold ? QFont::Bold : QFont::Normal);
        if (how.underline)
            format.setFontUnderline(*how.underline);
        if (how.height || !how.face.empty()) {
            CFont font;
            font.CreateFont(how.height.value_or(12), 400, how.face.empty() ? "宋体" : how.face);
            const QFont native = FontOf(&font);
            format.setFontFamilies(native.families());
            if (how.height)
                format.setProperty(QTextFormat::FontPixelSize, native.pixelSize());
        }
        return format;
    }

    void Insert(QTextCursor& cursor, const QString& text, const QTextCharFormat& format)
    {
        const int room = limit - Length();
        const std::string bytes = FromQt(text);
        cursor.insertText(
            static_cast<int>(bytes.size()) <= room ? text : ToQt(text::Cut(bytes, static_cast<size_t>(std::max(0, room)))), format);
    }

protected:
    void mousePressEvent(QMouseEvent* event) override
    {
        const QPointer<QWidget> alive(this);
        m_onLink = event->button() == Qt::LeftButton && TellLink(event->position().toPoint(), WM_LBUTTONDOWN);
        if (alive)
            QTextEdit::mousePressEvent(event);
    }
    void mouseReleaseEvent(QMouseEvent* event) override
    {
        const QPointer<QWidget> alive(this);
        if (event->button() == Qt::LeftButton && std::exchange(m_onLink, false) && !textCursor().hasSelection())
            TellLink(event->position().toPoint(), WM_LBUTTONUP);
        if (alive && event->button() != Qt::MiddleButton)
            QTextEdit::mouseReleaseEvent(event);
    }
    void mouseMoveEvent(QMouseEvent* event) override
    {
        QTextEdit::mouseMoveEvent(event);
        const bool overLink = !anchorAt(event->position().toPoint()).isEmpty();
        viewport()->setCursor(overLink ? Qt::PointingHandCursor : Qt::IBeamCursor);
    }
    void keyPressEvent(QKeyEvent* event) override
    {
        if (event->key() == Qt::Key_Escape)
            return event->ignore();
        const bool types = !event->text().isEmpty() && event->text()[0].isPrint() && !(event->modifiers() & Qt::ControlModifier);
        if (types && Length() >= limit && !textCursor().hasSelection())
            return MessageBeep();
        QTextEdit::keyPressEvent(event);
    }
    void insertFromMimeData(const QMimeData* source) override
    {
        QTextCursor cursor = textCursor();
        cursor.removeSelectedText();
        Insert(cursor, source->text(), usual);
    }
    void contextMenuEvent(QContextMenuEvent* event) override
    {
        SendMessage(HandleOf(this), WM_CONTEXTMENU, HandleOf(this), MAKELPARAM(event->globalPos().x(), event->globalPos().y()));
    }
    void focusInEvent(QFocusEvent* event) override
    {
        QTextEdit::focusInEvent(event);
        TellParent(this, EN_SETFOCUS);
    }
    void focusOutEvent(QFocusEvent* event) override
    {
        QTextEdit::focusOutEvent(event);
        TellParent(this, EN_KILLFOCUS);
    }
    void paintEvent(QPaintEvent* event) override
    {
        const QColor wanted = ground != CLR_INVALID ? ToQt(ground) : look::Color(&Theme::window);
        if (palette().color(QPalette::Base) != wanted) {
            QPalette colors = palette();
            colors.setColor(QPalette::Base, wanted);
            setPalette(colors);
        }
        QTextEdit::paintEvent(event);
    }

private:
    mutable std::vector<int> m_starts;
    bool m_marking = false;
    bool m_onLink = false;
};

QWidget* MakeRich(const ControlSetup& how)
{
    const bool frame = how.style & WS_BORDER || how.wnd->GetWindow()->exStyle & (WS_EX_CLIENTEDGE | WS_EX_STATICEDGE);
    auto* rich = new RichWidget(how.parent, how.style, frame);
    const QSignalBlocker quiet(rich);
    rich->setPlainText(ToQt(how.title).remove(QLatin1Char('\r')));
    return rich;
}

bool AnswerRich(QWidget* widget, MessageCall& call)
{
    auto* rich = static_cast<RichWidget*>(widget);
    switch (call.message) {
    case WM_SETTEXT:
        rich->quiet = true;
        rich->setCurrentCharFormat(rich->usual);
        rich->setPlainText(ToQt(call.lParam ? reinterpret_cast<const char*>(call.lParam) : "").remove(QLatin1Char('\r')));
        rich->quiet = false;
        call.result = 1;
        return true;
    case WM_GETTEXT:
    case WM_GETTEXTLENGTH: return AnswerText(call, FromQt(rich->toPlainText().replace(QLatin1Char('\n'), QStringLiteral(u"\r\n"))));
    case EM_SETSEL: {
        const int first = static_cast<int>(call.wParam), last = static_cast<int>(call.lParam);
        QTextCursor cursor = first < 0 ? rich->textCursor() : rich->Range(first, last);
        if (first < 0)
            cursor.clearSelection();
        rich->setTextCursor(cursor);
        return true;
    }
    case EM_REPLACESEL: {
        QTextCursor cursor = rich->textCursor();
        cursor.removeSelectedText();
        rich->Insert(cursor, ToQt(reinterpret_cast<const char*>(call.lParam)).remove(QLatin1Char('\r')), rich->currentCharFormat());
        return true;
    }
    case EM_LIMITTEXT: rich->limit = call.wParam ? static_cast<int>(call.wParam) : 0x7FFFFFFE; return true;
    case EM_SETREADONLY:
        rich->setReadOnly(call.wParam != 0);
        call.result = 1;
        return true;
    case WM_COPY: rich->copy(); return true;
    default: return AnswerFont(widget, call);
    }
}

const ControlClass g_class("RichEdit20A", MakeRich, AnswerRich);

RichWidget* Widget(const CRichEditCtrl* rich) { return Native<RichWidget>(rich); }

} // namespace

bool CRichEditCtrl::Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    return CWnd::Create("RichEdit20A", {}, style | WS_CHILD, rect, parent, id);
}

void CRichEditCtrl::LimitText(int bytes) { SendMessage(EM_LIMITTEXT, static_cast<WPARAM>(bytes)); }
void CRichEditCtrl::SetReadOnly(bool on) { SendMessage(EM_SETREADONLY, on); }
void CRichEditCtrl::SetSel(int start, int end) { SendMessage(EM_SETSEL, static_cast<WPARAM>(start), end); }
void CRichEditCtrl::ReplaceSel(std::string_view text)
{
    SendMessage(EM_REPLACESEL, 0, reinterpret_cast<LPARAM>(std::string(text).c_str()));
}
void CRichEditCtrl::Copy() { SendMessage(WM_COPY); }

void CRichEditCtrl::GetSel(int& start, int& end) const
{
    start = end = 0;
    if (const RichWidget* rich = Widget(this)) {
        start = rich->ToBytes(rich->textCursor().selectionStart());
        end = rich->ToBytes(rich->textCursor().selectionEnd());
    }
}

std::string CRichEditCtrl::GetSelText() const
{
    int start, end;
    GetSel(start, end);
    return GetTextRange(start, end);
}

std::string CRichEditCtrl::GetTextRange(int first, int last) const
{
    const RichWidget* rich = Widget(this);
    if (!rich)
        return {};
    const int from = rich->ToPosition(first), to = last < 0 ? static_cast<int>(rich->Starts().size()) - 1 : rich->ToPosition(last);
    return to > from ? FromQt(rich->toPlainText().mid(from, to - from)) : std::string();
}

// ---- Formats

void CRichEditCtrl::SetRangeFormat(int first, int last, const Format& format)
{
    if (RichWidget* rich = Widget(this))
        rich->Range(first, last).mergeCharFormat(rich->FormatOf(format));
}

void CRichEditCtrl::Mark(int first, int last, const Format& format)
{
    if (RichWidget* rich = Widget(this))
        rich->setExtraSelections({ { rich->Range(first, last), rich->FormatOf(format) } });
}

void CRichEditCtrl::SetDefaultFormat(const Format& format)
{
    RichWidget* rich = Widget(this);
    if (!rich)
        return;
    rich->usual.merge(rich->FormatOf(format));
    QTextCursor all(rich->document());
    all.select(QTextCursor::Document);
    all.mergeCharFormat(rich->usual);
    rich->setCurrentCharFormat(rich->usual);
}

void CRichEditCtrl::AppendText(std::string_view text, const Format& format)
{
    RichWidget* rich = Widget(this);
    if (!rich)
        return;
    const QScrollBar* bar = rich->verticalScrollBar();
    const bool wasAtEnd = bar->value() >= bar->maximum() - 4;
    QTextCursor end(rich->document());
    end.movePosition(QTextCursor::End);
    QTextCharFormat how = rich->usual;
    how.merge(rich->FormatOf(format));
    rich->Insert(end, ToQt(text).remove(QLatin1Char('\r')), how);
    if (wasAtEnd)
        rich->verticalScrollBar()->setValue(bar->maximum());
}

// ---- The rest

void CRichEditCtrl::SetBackgroundColor(COLORREF color)
{
    if (RichWidget* rich = Widget(this)) {
        rich->ground = color;
        rich->viewport()->update();
    }
}

void CRichEditCtrl::SetAutoURLDetect(bool on)
{
    if (RichWidget* rich = Widget(this)) {
        rich->findsAddresses = on;
        rich->MarkAddresses(0, rich->document()->characterCount());
    }
}

int CRichEditCtrl::GetLineCount() const
{
    const RichWidget* rich = Widget(this);
    return rich ? rich->document()->blockCount() : 0;
}

int CRichEditCtrl::GetFirstVisibleLine() const
{
    const RichWidget* rich = Widget(this);
    if (!rich)
        return 0;
    rich->document()->documentLayout()->documentSize(); // a new text is laid out late
    return rich->cursorForPosition(QPoint(1, 1)).blockNumber();
}

void CRichEditCtrl::LineScroll(int lines)
{
    RichWidget* rich = Widget(this);
    if (!rich)
        return;
    const int first = std::clamp(GetFirstVisibleLine() + lines, 0, GetLineCount() - 1);
    const QTextBlock block = rich->document()->findBlockByNumber(first);
    rich->verticalScrollBar()->setValue(first ? qRound(rich->document()->documentLayout()->blockBoundingRect(block).top()) : 0);
}
