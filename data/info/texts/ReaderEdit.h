#pragma once

// The text of the basic data and of the notices, with what a reader does to it: select, copy, keep, search.

#include "data/controls/FontRichEdit.h"

#include <functional>
#include <string>
#include <vector>

// What the user last searched for; it stays coloured in every text.
inline std::vector<std::string> InfoSearchWords;
inline std::vector<std::string> NewsSearchWords;

class CReaderEdit : public CFontRichEdit
{
public:
    explicit CReaderEdit(std::vector<std::string>* searchWords = nullptr) : m_words(searchWords) {}

    bool Create(CWnd* parent, int id);
    void ShowText(std::string_view text); // zero bytes show as blanks; the caret stands at the first word that was searched for
    void ApplyLook();                     // after a change of colours or fonts
    bool TakesKey(const MSG& message);    // Ctrl+A and Ctrl+C
    bool HasSearchWord(std::string_view text) const;
    std::function<void()> onNotFound; // after a search for words that this text lacks

    DECLARE_MESSAGE_MAP()

private:
    void HighlightSearchWords();

    void OnSelectAll() { SelectAll(); }
    void OnCopy() { Copy(); }
    void OnToNotes();
    void OnSearch();
    void OnUpdateSelection(CCmdUI* ui) { ui->Enable(!GetSelText().empty()); }

    std::vector<std::string>* m_words;
    std::string m_text; // with line ends of one byte, as the control counts them
};
