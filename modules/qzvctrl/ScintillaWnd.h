#pragma once

// The editor of scripts. Positions count bytes.

#include "platform/ui/Scintilla.h"
#include "platform/ui/Wnd.h"

class CScintillaWnd : public CWnd
{
public:
    bool Create(std::string_view title, std::uint32_t style, const CRect& rect, CWnd* parent, int id); // false without its library

    void ApplyStandardSettings(); // with line numbers and the margin for folding
    void ShowLineNumbers(bool on);
    void ShowFoldMargin(bool on);
    void SetLexer(int lexer) { SendMessage(SCI_SETLEXER, lexer); }
    void SetKeywords(const char* words) { SendMessage(SCI_SETKEYWORDS, 0, reinterpret_cast<LPARAM>(words)); }

    void SetText(std::string_view text); // the caret goes to its start, and the editor takes the focus
    std::string GetText() const { return GetWindowText(); }
    void ReplaceSelection(std::string_view text); // the caret goes behind it

    int GetCurrentPos() { return static_cast<int>(SendMessage(SCI_GETCURRENTPOS)); }
    void GotoPos(int position) { SendMessage(SCI_GOTOPOS, position); }
    void SetSelection(int start, int end) { SendMessage(SCI_SETSEL, start, end); }
    CPoint GetCaretPoint(); // on the screen

    // For the notices SCN_UPDATEUI and SCN_MARGINCLICK.
    void UpdateBraceHighlight();
    void ToggleFoldAt(int margin, int position);
};
