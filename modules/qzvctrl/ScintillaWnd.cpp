/*
 * Runs a Scintilla control, by messages, as an editor for Python source. The window must exist
 * before ApplyStandardSettings sets up its margins, folding, colours and encoding, and EditPython
 * then picks the lexer. The style numbers that the lexer gives to the text decide both its colours
 * and the answer of GetKindAt, which tells code from comments and quoted text.
 */
#include "modules/qzvctrl/ScintillaWnd.h"

#include "platform/base/CodePages.h"

namespace
{

constexpr int SymbolMarginWidth = 16;
constexpr int LineNumberPadding = 4;
constexpr int StyleBits = 7;
constexpr int IndentWidth = 3;
constexpr int CaretMilliseconds = 400;
constexpr COLORREF MatchingBraces = RGB(0, 255, 0);

constexpr const char* FoldProperties[] = {
    "fold", "fold.html", "fold.html.preprocessor", "fold.comment", "fold.at.else", "fold.flags", "fold.preprocessor",
    "styling.within.preprocessor", "asp.default.language",
};

constexpr char PythonKeywords[] = "and elif global or yield assert else if pass break except import print class exec in raise continue "
                                  "finally is return def for lambda try del from not while";

// The values must equal the style numbers of Scintilla's Python lexer, hence the jumps. A style
// without a name here counts as code in KindOf.
enum PythonStyle {
    Plain,
    CommentLine,
    Number,
    DoubleQuoted,
    SingleQuoted,
    Keyword,
    TripleQuoted,
    TripleDoubleQuoted,
    FunctionName = 9,
    Operator,
    Identifier,
    CommentBlock,
    UnclosedText,
    FirstFormatted = 16,
    LastFormatted = 19,
};
constexpr std::pair<PythonStyle, COLORREF> StyleColors[] = {
    { Plain, RGB(0, 0, 0) },
    { Number, RGB(0, 64, 0) },
    { Keyword, RGB(0, 0, 255) },
    { TripleQuoted, RGB(200, 20, 0) },
    { FunctionName, RGB(0, 0, 255) },
    { Operator, RGB(255, 0, 64) },
    { Identifier, RGB(0, 0, 0) },
};

LPARAM TextParameter(const char* text) { return reinterpret_cast<LPARAM>(text); }

} // namespace

bool CScintillaWnd::Create(std::string_view title, std::uint32_t style, const CRect& rect, CWnd* parent, int id)
{
    // Loading the library registers the window class, so it has to come first; if it fails, no
    // window is tried.
    return LoadScintillaLibrary() && CreateEx(WS_EX_CLIENTEDGE, ScintillaClass, title, style, rect, parent, id);
}

void CScintillaWnd::ApplyStandardSettings()
{
    SendMessage(SCI_CLEARDOCUMENTSTYLE);
    SendMessage(SCI_SETSTYLEBITS, StyleBits);
    SendMessage(SCI_SETINDENTATIONGUIDES, true);
    SendMessage(SCI_SETTABWIDTH, IndentWidth);
    SendMessage(SCI_SETINDENT, IndentWidth);
    SendMessage(SCI_SETCARETPERIOD, CaretMilliseconds);

    for (const char* property : FoldProperties)
        SendMessage(SCI_SETPROPERTY, TextParameter(property), TextParameter("1"));
    SendMessage(SCI_SETFOLDFLAGS, SC_FOLDFLAG_LINEAFTER_CONTRACTED);
    SendMessage(SCI_SETMARGINMASKN, FoldMargin, SC_MASK_FOLDERS);
    // Only a sensitive margin reports its clicks, and ToggleFoldAt needs the margin and position
    // from such a report.
    SendMessage(SCI_SETMARGINSENSITIVEN, FoldMargin, true);
    // Changes of style or folding raise no modification notice, only inserted and deleted text
    // does.
    SendMessage(SCI_SETMODEVENTMASK, SC_MOD_INSERTTEXT | SC_MOD_DELETETEXT);
    // The marks for the tree's lines and corners are made blank, which leaves just the plus and
    // the minus set below.
    for (int marker = SC_MARKNUM_FOLDEREND; marker <= SC_MARKNUM_FOLDERSUB; ++marker)
        SendMessage(SCI_MARKERDEFINE, marker, SC_MARK_EMPTY);
    SendMessage(SCI_MARKERDEFINE, SC_MARKNUM_FOLDEROPEN, SC_MARK_MINUS);
    SendMessage(SCI_MARKERDEFINE, SC_MARKNUM_FOLDER, SC_MARK_PLUS);
    SendMessage(SCI_MARKERDEFINE, BookmarkMarker, SC_MARK_CIRCLE);

    for (const auto& [style, color] : StyleColors)
        SetForeground(style, color);
    SetBackground(STYLE_BRACELIGHT, MatchingBraces);

    // The first message converts the text already there, the second sets the line end for lines
    // typed later.
    SendMessage(SCI_CONVERTEOLS, SC_EOL_LF);
    SendMessage(SCI_SETEOLMODE, SC_EOL_LF);
    // Makes a two-byte character count as one for the caret. Positions still count bytes.
    SendMessage(SCI_SETCODEPAGE, CP_GBK);
    ShowSelectionMargin(true);
    ShowLineNumbers(true);
    ShowFoldMargin(true);
}

void CScintillaWnd::EditPython()
{
    SetLexer(SCLEX_PYTHON);
    SendMessage(SCI_SETKEYWORDS, 0, TextParameter(PythonKeywords));
    Colourise(); // what is there already
}

CScintillaWnd::Kind CScintillaWnd::KindOf(int style)
{
    switch (style) {
    case CommentLine:
    case CommentBlock: return Comment;
    case DoubleQuoted:
    case SingleQuoted:
    case TripleQuoted:
    case TripleDoubleQuoted:
    case UnclosedText: return QuotedText;
    default: return style >= FirstFormatted && style <= LastFormatted ? QuotedText : Code;
    }
}

CScintillaWnd::Kind CScintillaWnd::GetKindAt(int position)
{
    // Scintilla styles text only as far as it has needed to, so the style at a position further
    // down may not be set yet. The end of the range is not included, hence the + 1.
    SendMessage(SCI_COLOURISE, 0, position + 1);
    return KindOf(Ask(SCI_GETSTYLEAT, position));
}

// One digit more than needed, as room to spare: for 3 digits of 7 pixels each, 4 * 7 = 28, and
// ShowLineNumbers adds 4. The width is fixed at that call, so more digits or another font need a
// new one.
int CScintillaWnd::LineNumberMarginWidth() { return (LineNumberDigits() + 1) * Ask(SCI_TEXTWIDTH, STYLE_LINENUMBER, TextParameter("9")); }

void CScintillaWnd::ShowLineNumbers(bool on)
{
    SendMessage(SCI_SETMARGINWIDTHN, LineNumberMargin, on ? LineNumberMarginWidth() + LineNumberPadding : 0);
}

void CScintillaWnd::ShowSelectionMargin(bool on) { SendMessage(SCI_SETMARGINWIDTHN, SelectionMargin, on ? SymbolMarginWidth : 0); }

void CScintillaWnd::ShowFoldMargin(bool on) { SendMessage(SCI_SETMARGINWIDTHN, FoldMargin, on ? SymbolMarginWidth : 0); }

void CScintillaWnd::SetText(std::string_view text)
{
    // A view need not end in a zero, which the message requires, so a copy is passed that lives
    // until the call returns. A zero within the text ends it there.
    SendMessage(SCI_SETTEXT, 0, TextParameter(std::string(text).c_str()));
    GotoPos(0);
    SetFocus();
}

CPoint CScintillaWnd::GetCaretPoint()
{
    const int position = GetCurrentPos();
    CPoint point {
        static_cast<int>(SendMessage(SCI_POINTXFROMPOSITION, 0, position)),
        static_cast<int>(SendMessage(SCI_POINTYFROMPOSITION, 0, position)),
    };
    ClientToScreen(&point);
    return point;
}

void CScintillaWnd::UpdateBraceHighlight()
{
    // Looks at the character before the caret. In "(a)" with the caret at 3, before is 2 and
    // partner 0, and both light up. At the start of the text, or without a partner, -1 goes out
    // for both and clears the last highlight.
    const int before = GetCurrentPos() - 1;
    const LRESULT partner = before < 0 ? -1 : SendMessage(SCI_BRACEMATCH, before);
    SendMessage(SCI_BRACEHIGHLIGHT, partner < 0 ? -1 : before, partner);
}

void CScintillaWnd::ToggleFoldAt(int margin, int position)
{
    if (margin == FoldMargin)
        SendMessage(SCI_TOGGLEFOLD, SendMessage(SCI_LINEFROMPOSITION, position));
}
