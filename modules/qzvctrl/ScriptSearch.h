#pragma once

// Finds and replaces in a script. The window stays open beside the editor.

#include "modules/qzvctrl/ScintillaWnd.h"
#include "platform/ui/Dialog.h"

class CScriptSearch : public CDialog
{
public:
    enum Control {
        WantedEdit = 101,
        ReplacementEdit,
        MatchCase,
        WholeWord,
        Expression,
        InSelection,
        PreviousButton,
        ReplaceButton,
        ReplaceAllButton,
    };

    explicit CScriptSearch(CScintillaWnd& editor) : m_editor(editor) {}

    void Open();               // looks for the selected text
    bool Find(bool isForward); // round the end; opens the window when nothing was looked for yet

    void DoDataExchange(CDataExchange* exchange) override;
    void OnOK() override { Find(true); }
    void OnCancel() override;
    DECLARE_MESSAGE_MAP()

private:
    void OnPrevious() { Find(false); }
    void OnReplace();
    void OnReplaceAll();
    void TakeSettings();
    void Tell(std::string_view text);

    CScintillaWnd& m_editor;
    std::string m_wanted, m_replacement;
    bool m_matchCase = false, m_wholeWord = false, m_isExpression = false, m_inSelection = false;
};
