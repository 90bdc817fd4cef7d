#pragma once

// The editor of scripts as the dialogs show it: with a menu and keys for all that it can do, and below it a line that tells
// where the caret stands.

#include "modules/qzvctrl/ScriptSearch.h"

class CScriptEditor : public CScintillaWnd
{
public:
    bool Create(CRect place, CWnd* dialog, int id);
    void ShowScript(std::string_view script); // another one: without a bookmark, and with nothing to undo
    void GotoFault(std::string_view report);  // the line that a compiler's report names; takes the focus

    bool PreTranslateMessage(MSG* message) override;
    DECLARE_MESSAGE_MAP()

private:
    struct Command
    {
        const char* text; // null: a line between two groups
        void (CScriptEditor::*run)() = nullptr;
        bool (CScriptEditor::*isOffered)() = nullptr; // null: always
        bool (CScriptEditor::*isOn)() = nullptr;
        int key = 0; // where the editor doesn't know it by itself
        bool withShift = false, withControl = false;
    };
    static const Command Commands[];

    void OnContextMenu(CWnd*, CPoint screen);
    bool OnUpdated(NMHDR*, LRESULT*);
    bool OnCharacterAdded(NMHDR* header, LRESULT*);
    bool OnMarginClicked(NMHDR* header, LRESULT*);

    bool HasSelection() { return GetSelectionEnd() > GetSelectionStart(); }
    bool HasText() { return Ask(SCI_GETLENGTH) > 0; }
    bool IsMarked() { return HasBookmark(GetCurrentLine()); }
    void Find() { m_search.Open(); }
    void FindNext() { m_search.Find(true); }
    void FindPrevious() { m_search.Find(false); }
    void ChooseLine();
    void ContinueLine();
    void MarkLine() { ToggleBookmark(GetCurrentLine()); }
    void ToggleBookmark(int line);
    void NextBookmark() { StepToBookmark(true); }
    void PreviousBookmark() { StepToBookmark(false); }
    void StepToBookmark(bool isForward); // round the end
    bool HasBlock() { return GetFoldLevel() > 0 || Ask(SCI_GETFOLDLEVEL, GetCurrentLine() - 1) & SC_FOLDLEVELHEADERFLAG; }
    void FoldBlock() { SendMessage(SCI_TOGGLEFOLD, GetCurrentLine() - 1); } // the one that the line opens, or lies in
    void ToggleOvertype() { SetOvertype(!GetOvertype()); }
    void ChooseFont();
    void UseFont(const LOGFONT& font);

    CStatic m_status;
    CScriptSearch m_search { *this };
};
