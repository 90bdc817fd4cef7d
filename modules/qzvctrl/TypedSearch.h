#pragma once

// Letters that are typed into a script open the search box at the caret, and what is picked there takes their place.

#include "modules/api/SearchBox.h"
#include "modules/qzvctrl/ScintillaWnd.h"

class CTypedSearch
{
public:
    CTypedSearch(CScintillaWnd& editor, VSearchBox& box) : m_editor(editor), m_box(box) {}

    bool TranslateMessage(MSG* message); // for all that the dialog pre-translates; true when the box has used it
    void OnCharacterAdded(int character);
    void OnCaretMoved();

    void Insert(std::string_view picked); // at the caret, in place of the selection or of the letters that led to it
    void End();

private:
    CScintillaWnd& m_editor;
    VSearchBox& m_box;
    std::string m_letters;
    int m_end = 0; // of the letters in the editor
};
