/*
 * Runs a Scintilla control in UTF-8 for callers that speak GBK, and colours it by the program's
 * theme. Colours and properties given from outside are kept in maps, because the control has to be
 * told again: the colours when the palette changes, the properties after a new lexer. Positions
 * are translated by going through the document from its start, so each translation costs more the
 * further back it lies. Notices from the control pass to the parent with their positions and
 * characters already in GBK.
 */
#include "platform/scilexer/EditorWidget.h"

#include "platform/ui/Menu.h"
#include "platform/ui/native/ControlParts.h"

#include <QtGui/QContextMenuEvent>

namespace
{

constexpr int FontHundredthsOfPoint = 1050;

bool IsFollowingByte(char byte) { return (byte & 0xC0) == 0x80; }

// Packs the GBK bytes into one number, the first one highest: "中", D6 D0, gives 0xD6D0. They are
// read as unsigned, or a byte from 0x80 on could set all the bits above it.
int GbkCodeOf(char32_t character)
{
    int code = 0;
    for (const unsigned char byte : FromQt(QString::fromUcs4(&character, 1)))
        code = code << 8 | byte;
    return code;
}

// A colour that was chosen for white paper keeps its hue, and turns light as ink or dark as a ground.
COLORREF OnDarkPaper(COLORREF color, bool isGround)
{
    constexpr float inkLightness = 0.7f, groundLightness = 0.22f, mostSaturation = 0.75f;
    const QColor given(GetRValue(color), GetGValue(color), GetBValue(color));
    // Black, white and greys have no hue to keep, so they become the dark theme's own ink or
    // ground.
    if (given.hslSaturation() == 0)
        return isGround ? DarkTheme.window : DarkTheme.text;
    const float saturation = std::min(given.hslSaturationF(), mostSaturation);
    // Pure blue, with a saturation of 1, is held to 0.75 and as ink comes out at about (121, 121,
    // 236).
    const QColor shown = QColor::fromHslF(given.hslHueF(), saturation, isGround ? groundLightness : inkLightness);
    return RGB(shown.red(), shown.green(), shown.blue());
}

} // namespace

EditorWidget::EditorWidget(QWidget* parent) : QsciScintillaBase(parent)
{
    Send(SCI_SETCODEPAGE, SC_CP_UTF8);
    // The width starts at its least and grows with the widest line shown, so short texts get no
    // needless room to scroll.
    Send(SCI_SETSCROLLWIDTH, 1);
    Send(SCI_SETSCROLLWIDTHTRACKING, true);
    // A folded text that is edited, or loses the line that it hangs on, could never be unfolded again.
    Send(SCI_SETAUTOMATICFOLD, SC_AUTOMATICFOLD_SHOW | SC_AUTOMATICFOLD_CHANGE);
    SetLook();
    ConnectNotices();
}

void EditorWidget::SetLook()
{
    SetStyleFont(STYLE_DEFAULT, LOGFONT().lfFaceName);
    Send(SCI_STYLESETSIZEFRACTIONAL, STYLE_DEFAULT, FontHundredthsOfPoint);
    // This copies STYLE_DEFAULT to all other styles. Font and size must therefore be set before
    // it, and the colours after it, or they would be wiped out.
    Send(SCI_STYLECLEARALL);
    ApplyColors();
}

void EditorWidget::SetStyleColor(unsigned message, WPARAM style, COLORREF color)
{
    m_givenColors[{ message, style }] = color;
    ApplyColors();
}

void EditorWidget::SetLexer(WPARAM lexer)
{
    Send(SCI_SETLEXER, lexer);
    for (const auto& [key, value] : m_properties)
        SendText(SCI_SETPROPERTY, reinterpret_cast<WPARAM>(key.c_str()), value);
}

void EditorWidget::SetProperty(const char* key, const std::string& value)
{
    m_properties[key] = value;
    SendText(SCI_SETPROPERTY, reinterpret_cast<WPARAM>(key), value);
}

// The order counts: the theme goes over every style first, then come the styles with colours of
// their own, and the given colours last, so that they win. The map keeps them as they were given,
// so a return to the light scheme brings them back exactly.
void EditorWidget::ApplyColors()
{
    const Theme& theme = GetTheme();
    for (WPARAM style = 0; style <= STYLE_MAX; ++style) {
        Send(SCI_STYLESETFORE, style, theme.text);
        Send(SCI_STYLESETBACK, style, theme.window);
    }
    Send(SCI_STYLESETFORE, STYLE_LINENUMBER, theme.dimText);
    Send(SCI_STYLESETBACK, STYLE_LINENUMBER, theme.panel);
    Send(SCI_STYLESETFORE, STYLE_INDENTGUIDE, theme.strongLine);
    Send(SCI_SETFOLDMARGINCOLOUR, true, theme.panel);
    Send(SCI_SETFOLDMARGINHICOLOUR, true, theme.panel);
    Send(SCI_SETSELBACK, true, theme.chosen);
    Send(SCI_SETCARETFORE, theme.text);
    for (WPARAM marker = 0; marker <= SC_MARKNUM_FOLDEROPEN; ++marker) {
        Send(SCI_MARKERSETFORE, marker, theme.dimText);
        Send(SCI_MARKERSETBACK, marker, theme.dimText);
    }

    for (const auto& [place, color] : m_givenColors) {
        const auto [message, style] = place;
        Send(message, style, theme.isDark ? OnDarkPaper(color, message == SCI_STYLESETBACK) : color);
    }
}

// The palette changes with the scheme.
void EditorWidget::changeEvent(QEvent* event)
{
    QsciScintillaBase::changeEvent(event);
    if (event->type() == QEvent::PaletteChange)
        ApplyColors();
}

void EditorWidget::ConnectNotices()
{
    // The leading :: means the number of the notice; the bare name would be the signal of the base
    // class.
    connect(this, &EditorWidget::SCN_CHARADDED, [this](int character) { Notify(::SCN_CHARADDED, { .ch = GbkCodeOf(character) }); });
    connect(this, &EditorWidget::SCN_UPDATEUI, [this] { Notify(::SCN_UPDATEUI, {}); });
    connect(this, &EditorWidget::SCN_MODIFIED, [this](int position, int change) {
        // Changes of style or folding also arrive here, and are not passed on.
        if (change & (SC_MOD_INSERTTEXT | SC_MOD_DELETETEXT))
            Notify(::SCN_MODIFIED, { .position = static_cast<int>(ToGbkPosition(position)), .modificationType = change });
    });
    connect(this, &EditorWidget::SCN_MARGINCLICK, [this](int position, int, int margin) {
        Notify(::SCN_MARGINCLICK, { .position = static_cast<int>(ToGbkPosition(position)), .margin = margin });
    });
}

void EditorWidget::Notify(int code, SCNotification notice) const { TellParent(this, code, notice.nmhdr); }

// The casts choose, among the overloads of SendScintilla, the one that takes two plain numbers.
long EditorWidget::Send(unsigned message, WPARAM wParam, LPARAM lParam) const
{
    return SendScintilla(message, static_cast<unsigned long>(wParam), static_cast<long>(lParam));
}

long EditorWidget::SendText(unsigned message, WPARAM wParam, const std::string& utf8) const
{
    return Send(message, wParam, reinterpret_cast<LPARAM>(utf8.c_str()));
}

// A view into the control's own memory, which holds only until the text next changes. Use it at
// once and don't keep it.
std::string_view EditorWidget::Document() const
{
    return { static_cast<const char*>(SendScintillaPtrResult(SCI_GETCHARACTERPOINTER)), static_cast<size_t>(Send(SCI_GETLENGTH)) };
}

// Cutting the end off first lets both numbers count from the start of the document. from must not
// lie beyond to or the document's end, or substr throws.
std::string EditorWidget::GetText(long from, long to) const { return text::FromUtf8(Document().substr(0, to).substr(from)); }

void EditorWidget::SetStyleFont(WPARAM style, std::string_view face)
{
    CFont font;
    font.CreateFontIndirect({ .lfFaceName = std::string(face) });
    SendText(SCI_STYLESETFONT, style, FontOf(&font).family().toStdString());
}

// Goes on character by character and adds up their GBK lengths until position is reached. In "a中b"
// 3 gives 4, while 2 lies within "中" and gives 1 with Before and 4 with Behind. A position past
// the end gives the document's size.
long EditorWidget::FromGbkPosition(long position, Rounding rounding) const
{
    if (position < 0)
        return position;
    const std::string_view document = Document();
    size_t at = 0;
    for (long passed = 0; passed < position && at < document.size();) {
        size_t next = at + 1;
        while (next < document.size() && IsFollowingByte(document[next]))
            ++next;
        // A single byte counts as one without being converted, which spares plain ASCII text the
        // work.
        passed += next == at + 1 ? 1 : std::ssize(text::FromUtf8(document.substr(at, next - at)));
        if (passed > position && rounding == Before)
            break;
        at = next;
    }
    return static_cast<long>(at);
}

long EditorWidget::ToGbkPosition(long position) const { return position < 0 ? position : std::ssize(GetText(0, position)); }

// What is pasted shows as it will be saved: without the characters that GBK lacks.
QByteArray EditorWidget::fromMimeData(const QMimeData* source, bool& rectangular) const
{
    const std::string pasted = QsciScintillaBase::fromMimeData(source, rectangular).toStdString();
    return QByteArray::fromStdString(text::ToUtf8(text::FromUtf8(pasted)));
}

void EditorWidget::contextMenuEvent(QContextMenuEvent* event)
{
    // The wish for a menu goes through the window as a message; when that message comes to
    // AnswerMessage, it calls ShowMenu.
    SendMessage(HandleOf(this), WM_CONTEXTMENU, HandleOf(this), MAKELPARAM(event->globalX(), event->globalY()));
}

void EditorWidget::ShowMenu(CPoint screen)
{
    const CWnd::Window* window = WindowOf(this);
    if (!window)
        return;
    // Taken before the menu opens, so that neither window nor this widget is needed once it has
    // closed.
    const HWND handle = window->handle;
    const bool hasSelection = !Send(SCI_GETSELECTIONEMPTY);
    CMenu menu;
    // The Scintilla message itself serves as the command's number, so the choice can be sent as it
    // is. 0 means that nothing was chosen.
    const auto add = [&](int message, const char* name, bool isOffered) {
        menu.AppendMenu(isOffered ? MF_ENABLED : MF_GRAYED, message, name);
    };
    add(SCI_UNDO, "撤销(&U)", Send(SCI_CANUNDO));
    add(SCI_REDO, "重做(&R)", Send(SCI_CANREDO));
    menu.AppendMenu(MF_SEPARATOR);
    add(SCI_CUT, "剪切(&T)", hasSelection);
    add(SCI_COPY, "复制(&C)", hasSelection);
    add(SCI_PASTE, "粘贴(&P)", Send(SCI_CANPASTE));
    add(SCI_CLEAR, "删除(&D)", hasSelection);
    menu.AppendMenu(MF_SEPARATOR);
    add(SCI_SELECTALL, "全选(&A)", Send(SCI_GETLENGTH) > 0);
    if (const int message = menu.TrackPopupMenu(TPM_RETURNCMD | TPM_NONOTIFY, screen.x, screen.y, window->wnd))
        SendMessage(handle, static_cast<std::uint32_t>(message));
}
