#pragma once

// The editor of scripts. Positions count bytes from 0; lines and columns count from 1.

#include "platform/base/Modules.h"
#include "platform/ui/Scintilla.h"
#include "platform/ui/Wnd.h"

#include <cmath>

class CScintillaWnd : public CWnd
{
public:
    static HMODULE LoadScintillaLibrary(std::string_view file = "scilexer.dll") { return LoadLibrary(file); }
    bool Create(std::string_view title, std::uint32_t style, const CRect& rect, CWnd* parent, int id); // false without its library

    // The look
    void ApplyStandardSettings(); // with all three margins
    void EditPython();
    void ShowLineNumbers(bool on); // as wide as the present text needs
    void ShowSelectionMargin(bool on);
    void ShowFoldMargin(bool on);
    void SetLexer(int lexer) { SendMessage(SCI_SETLEXER, lexer); }
    static int LexerForExtension(std::string_view extension);
    void Colourise() { SendMessage(SCI_COLOURISE, 0, -1); }
    void SetFontName(int style, const char* name) { SendMessage(SCI_STYLESETFONT, style, reinterpret_cast<LPARAM>(name)); }
    void SetFontSize(int style, double points) { SendMessage(SCI_STYLESETSIZEFRACTIONAL, style, std::lround(points * 100)); }
    void SetForeground(int style, COLORREF color) { SendMessage(SCI_STYLESETFORE, style, color); }
    void SetBackground(int style, COLORREF color) { SendMessage(SCI_STYLESETBACK, style, color); }
    void SetBold(int style, bool on) { SendMessage(SCI_STYLESETBOLD, style, on); }
    void SetItalic(int style, bool on) { SendMessage(SCI_STYLESETITALIC, style, on); }
    void SetUnderline(int style, bool on) { SendMessage(SCI_STYLESETUNDERLINE, style, on); }

    // The text
    void SetText(std::string_view text); // the caret goes to its start, and the editor takes the focus
    std::string GetText() const { return GetWindowText(); }
    bool LoadFile(std::string_view path); // with the lexer of its extension
    bool SaveFile(std::string_view path) const;
    void Cut() { SendMessage(SCI_CUT); }
    void Copy() { SendMessage(SCI_COPY); }
    void Paste() { SendMessage(SCI_PASTE); }
    void Clear() { SendMessage(SCI_CLEAR); }
    void Undo() { SendMessage(SCI_UNDO); }
    void Redo() { SendMessage(SCI_REDO); }
    bool CanUndo() { return Ask(SCI_CANUNDO); }
    bool CanRedo() { return Ask(SCI_CANREDO); }
    bool CanPaste() { return Ask(SCI_CANPASTE); }
    bool GetOvertype() { return Ask(SCI_GETOVERTYPE); }
    void SetOvertype(bool on) { SendMessage(SCI_SETOVERTYPE, on); }

    // What Python takes a character for
    enum Kind { Code, Comment, QuotedText };
    static Kind KindOf(int style);
    Kind GetKindAt(int position); // also where it has just been typed

    // Caret and selection
    int GetCurrentPos() { return Ask(SCI_GETCURRENTPOS); }
    int GetCurrentLine() { return Ask(SCI_LINEFROMPOSITION, GetCurrentPos()) + 1; }
    int GetCurrentColumn() { return Ask(SCI_GETCOLUMN, GetCurrentPos()) + 1; }
    int GetLineCount() { return Ask(SCI_GETLINECOUNT); }
    int GetCurrentStyle() { return Ask(SCI_GETSTYLEAT, GetCurrentPos()); }
    int GetFoldLevel() { return (Ask(SCI_GETFOLDLEVEL, GetCurrentLine() - 1) & SC_FOLDLEVELNUMBERMASK) - SC_FOLDLEVELBASE; }
    CPoint GetCaretPoint(); // on the screen
    void GotoPos(int position) { SendMessage(SCI_GOTOPOS, position); }
    void GotoLine(int line); // unfolds it
    void SelectAll() { SendMessage(SCI_SELECTALL); }
    void SetSelection(int start, int end); // unfolds its end
    int GetSelectionStart() { return Ask(SCI_GETSELECTIONSTART); }
    int GetSelectionEnd() { return Ask(SCI_GETSELECTIONEND); }
    std::string GetSelectedText();

    // Bookmarks. Going to the next or the previous one answers a negative number where there is none.
    void AddBookmark(int line) { SendMessage(SCI_MARKERADD, line - 1, BookmarkMarker); }
    void DeleteBookmark(int line) { SendMessage(SCI_MARKERDELETE, line - 1, BookmarkMarker); }
    bool HasBookmark(int line) { return Ask(SCI_MARKERGET, line - 1) & BookmarkMask; }
    int FindNextBookmark() { return GotoFoundLine(Ask(SCI_MARKERNEXT, GetCurrentLine(), BookmarkMask)); }
    int FindPreviousBookmark() { return GotoFoundLine(Ask(SCI_MARKERPREVIOUS, GetCurrentLine() - 2, BookmarkMask)); }

    // Searching and replacing
    void SetSearchFlags(int flags) { m_searchFlags = flags; }
    bool SearchForward(const std::string& text); // selects what it finds
    bool SearchBackward(const std::string& text);
    void ReplaceSelection(std::string_view text); // the caret goes behind it
    int ReplaceAll(std::string_view find, std::string_view replacement, bool inSelection);

    // For the notices SCN_UPDATEUI and SCN_MARGINCLICK.
    void UpdateBraceHighlight();
    void ToggleFoldAt(int margin, int position);

protected:
    enum Margin { LineNumberMargin, SelectionMargin, FoldMargin }; // bookmarks show in the second
    int Ask(std::uint32_t message, WPARAM wParam = 0, LPARAM lParam = 0) { return static_cast<int>(SendMessage(message, wParam, lParam)); }

private:
    static constexpr int BookmarkMarker = 0, BookmarkMask = 1 << BookmarkMarker;

    int LineNumberDigits() { return static_cast<int>(std::to_string(GetLineCount()).size()) + 1; }
    int LineNumberMarginWidth();
    int GotoFoundLine(int lineFromZero);
    void UnfoldCaret() { SendMessage(SCI_ENSUREVISIBLE, GetCurrentLine() - 1); }
    bool Search(const std::string& text, int from, int to);
    void ReplaceTarget(std::string_view text);

    int m_searchFlags = 0;
};
