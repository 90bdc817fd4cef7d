// The window class "Scintilla": its messages, with texts and positions in GBK.

#include "platform/scilexer/EditorWidget.h"
#include "platform/ui/native/ControlParts.h"

#include <algorithm>
#include <optional>

namespace
{

// Which values of a message are positions.
enum Positions : unsigned { None = 0, InWParam = 1, InLParam = 2, InAnswer = 4 };

// Messages that carry numbers but no text, each with the places where a position stands; what
// isn't marked passes unchanged. SCI_GETLENGTH is marked because a length is the position of the
// end: "中a" has 4 bytes in the widget and 3 in GBK.
constexpr struct
{
    ScintillaMessage message;
    unsigned positions = None;
} NumberMessages[] = {
    { SCI_GETLENGTH, InAnswer }, { SCI_GETCURRENTPOS, InAnswer }, { SCI_GETSELECTIONSTART, InAnswer }, { SCI_GETSELECTIONEND, InAnswer },
    { SCI_GETTARGETSTART, InAnswer }, { SCI_GETTARGETEND, InAnswer }, { SCI_BRACEMATCH, InWParam | InAnswer },
    { SCI_GOTOPOS, InWParam }, { SCI_LINEFROMPOSITION, InWParam }, { SCI_GETCOLUMN, InWParam }, { SCI_GETSTYLEAT, InWParam },
    { SCI_SETTARGETSTART, InWParam }, { SCI_SETTARGETEND, InWParam }, { SCI_POINTXFROMPOSITION, InLParam }, { SCI_POINTYFROMPOSITION, InLParam },
    { SCI_SETSEL, InWParam | InLParam }, { SCI_COLOURISE, InWParam | InLParam }, { SCI_BRACEHIGHLIGHT, InWParam | InLParam },

    { SCI_GETLINECOUNT }, { SCI_SETSAVEPOINT }, { SCI_CONVERTEOLS }, { SCI_SETEOLMODE }, { SCI_SETMODEVENTMASK }, { SCI_CUT }, { SCI_COPY },
    { SCI_PASTE }, { SCI_CLEAR }, { SCI_UNDO }, { SCI_REDO }, { SCI_CANUNDO }, { SCI_CANREDO }, { SCI_CANPASTE }, { SCI_GETOVERTYPE },
    { SCI_EMPTYUNDOBUFFER }, { SCI_BEGINUNDOACTION }, { SCI_ENDUNDOACTION },
    { SCI_SETOVERTYPE }, { SCI_SETTABWIDTH }, { SCI_SETINDENT }, { SCI_GOTOLINE }, { SCI_SETCARETPERIOD }, { SCI_SELECTALL },
    { SCI_SETSEARCHFLAGS }, { SCI_TARGETFROMSELECTION }, { SCI_CLEARDOCUMENTSTYLE }, { SCI_SETSTYLEBITS },
    { SCI_STYLESETBOLD }, { SCI_STYLESETITALIC }, { SCI_STYLESETSIZE }, { SCI_STYLESETSIZEFRACTIONAL }, { SCI_STYLESETUNDERLINE },
    { SCI_SETINDENTATIONGUIDES }, { SCI_SETMARGINWIDTHN }, { SCI_GETMARGINWIDTHN }, { SCI_SETMARGINMASKN }, { SCI_SETMARGINSENSITIVEN },
    { SCI_MARKERDEFINE }, { SCI_MARKERADD }, { SCI_MARKERDELETE }, { SCI_MARKERGET }, { SCI_MARKERNEXT }, { SCI_MARKERPREVIOUS },
    { SCI_SETFOLDFLAGS }, { SCI_GETFOLDLEVEL }, { SCI_TOGGLEFOLD }, { SCI_ENSUREVISIBLE },
    { SCI_GETLINEVISIBLE },
};

// Translates the marked parameters, asks the widget and translates the marked answer back. A
// message that isn't in the table gives nullopt, and the widget isn't asked.
std::optional<LRESULT> AnswerNumbers(const EditorWidget& editor, const MessageCall& call)
{
    const auto* found = std::ranges::find_if(NumberMessages, [&](const auto& one) { return one.message == call.message; });
    if (found == std::end(NumberMessages))
        return std::nullopt;
    // A position between the two bytes of a character goes to its start here. Behind "中" the
    // caller's 2 becomes 3. Negative values pass through, such as the -1 that SCI_BRACEHIGHLIGHT
    // takes for no brace.
    const WPARAM wParam = found->positions & InWParam ? editor.FromGbkPosition(static_cast<long>(call.wParam)) : call.wParam;
    const LPARAM lParam = found->positions & InLParam ? editor.FromGbkPosition(call.lParam) : call.lParam;
    const long answer = editor.Send(call.message, wParam, lParam);
    return found->positions & InAnswer ? editor.ToGbkPosition(answer) : answer;
}

std::string_view TextAt(LPARAM pointer) { return pointer ? reinterpret_cast<const char*>(pointer) : ""; }
std::string Utf8At(LPARAM pointer) { return text::ToUtf8(TextAt(pointer)); }

// wParam is the length of the text, or -1 for one that ends with a zero byte.
long SendCountedText(const EditorWidget& editor, const MessageCall& call)
{
    // The cast to int brings out the -1 in the unsigned wParam. A null text counts as empty,
    // whatever length comes with it.
    const bool isCounted = call.lParam && static_cast<int>(call.wParam) >= 0;
    const std::string utf8 = isCounted ? text::ToUtf8({ reinterpret_cast<const char*>(call.lParam), call.wParam }) : Utf8At(call.lParam);
    // wParam counted GBK bytes, so the length is taken anew from the converted text: 2 for "中"
    // becomes 3.
    return editor.SendText(call.message, utf8.size(), utf8);
}

// Answers the length without the closing zero byte. Without a buffer it only tells that length; a
// buffer must have room for one byte more.
LRESULT CopyOut(std::string_view gbk, LPARAM buffer)
{
    if (buffer)
        *std::ranges::copy(gbk, reinterpret_cast<char*>(buffer)).out = '\0';
    return std::ssize(gbk);
}

// Searches backward if cpMin lies above cpMax, else forward. The place found is written into
// wanted only on success; with -1 its chrgText stays as it was.
LRESULT FindText(const EditorWidget& editor, WPARAM flags, TextToFind& wanted)
{
    // A search that starts within a character starts beyond it.
    const bool isForward = wanted.chrg.cpMin <= wanted.chrg.cpMax;
    // Negative ends become 0 first, since FromGbkPosition would hand them back unchanged.
    const long from = editor.FromGbkPosition(std::max(wanted.chrg.cpMin, 0L), isForward ? EditorWidget::Behind : EditorWidget::Before);
    const long to = editor.FromGbkPosition(std::max(wanted.chrg.cpMax, 0L), isForward ? EditorWidget::Before : EditorWidget::Behind);
    // Both ends are rounded inwards and can cross: from 1 to 1 within "中" gives 3 and 0. Sent like
    // that, a forward search would turn into a backward one.
    if (isForward ? from > to : from < to)
        return -1;
    const std::string utf8 = Utf8At(reinterpret_cast<LPARAM>(wanted.lpstrText));
    TextToFind native { .chrg = { from, to }, .lpstrText = utf8.c_str() };
    if (editor.Send(SCI_FINDTEXT, flags, reinterpret_cast<LPARAM>(&native)) < 0)
        return -1;
    wanted.chrgText = { editor.ToGbkPosition(native.chrgText.cpMin), editor.ToGbkPosition(native.chrgText.cpMax) };
    return wanted.chrgText.cpMin;
}

std::optional<LRESULT> AnswerMessage(EditorWidget& editor, const MessageCall& call)
{
    switch (call.message) {
    case WM_SETTEXT:
    case SCI_SETTEXT: return editor.SendText(SCI_SETTEXT, 0, Utf8At(call.lParam));
    case WM_GETTEXTLENGTH: return std::ssize(editor.GetText());
    case WM_GETTEXT:
    case SCI_GETTEXT: // wParam is the room, with that for the zero byte
        // A room of 5 leaves 4 bytes for the text. A room of 0 is caught first, as wParam - 1
        // would wrap round to the largest number.
        return call.wParam ? CopyOut(text::Cut(editor.GetText(), call.wParam - 1), call.lParam) : 0;
    case SCI_GETSELTEXT: // the answer counts the zero byte
        return CopyOut(editor.GetText(editor.Send(SCI_GETSELECTIONSTART), editor.Send(SCI_GETSELECTIONEND)), call.lParam) + 1;
    case WM_CONTEXTMENU: editor.ShowMenu({ GET_X_LPARAM(call.lParam), GET_Y_LPARAM(call.lParam) }); return 0;
    case SCI_SETCODEPAGE: // GBK is the only one
        return 0;
    case SCI_FINDTEXT: return call.lParam ? FindText(editor, call.wParam, *reinterpret_cast<TextToFind*>(call.lParam)) : -1;
    case SCI_SEARCHINTARGET: return editor.ToGbkPosition(SendCountedText(editor, call));
    case SCI_REPLACETARGET:
    case SCI_REPLACETARGETRE:
        SendCountedText(editor, call);
        // Scintilla sets the target to what it has put in, so the distance between its ends, asked
        // for after the replacement, is the new length in GBK. The widget's own answer would count
        // UTF-8 bytes.
        return editor.ToGbkPosition(editor.Send(SCI_GETTARGETEND)) - editor.ToGbkPosition(editor.Send(SCI_GETTARGETSTART));
    case SCI_SETKEYWORDS:
    case SCI_TEXTWIDTH: return editor.SendText(call.message, call.wParam, Utf8At(call.lParam));
    case SCI_SETLEXER: editor.SetLexer(call.wParam); return 0;
    case SCI_SETPROPERTY:
        if (call.wParam)
            editor.SetProperty(reinterpret_cast<const char*>(call.wParam), Utf8At(call.lParam));
        return 0;
    // Colours don't go through the table, since the widget has to remember them and set them again
    // when the scheme changes.
    case SCI_STYLESETFORE:
    case SCI_STYLESETBACK: editor.SetStyleColor(call.message, call.wParam, static_cast<COLORREF>(call.lParam)); return 0;
    case SCI_STYLESETFONT: editor.SetStyleFont(call.wParam, TextAt(call.lParam)); return 0;
    default: return AnswerNumbers(editor, call);
    }
}

QWidget* MakeEditor(const ControlSetup& how) { return new EditorWidget(how.parent); }

bool AnswerEditor(QWidget* widget, MessageCall& call)
{
    // The cast holds because g_class pairs this function with MakeEditor, which creates an
    // EditorWidget. Without an answer call.result stays untouched.
    const std::optional<LRESULT> answer = AnswerMessage(*static_cast<EditorWidget*>(widget), call);
    if (answer)
        call.result = *answer;
    return answer.has_value();
}

const ControlClass g_class(ScintillaClass, MakeEditor, AnswerEditor);

} // namespace
