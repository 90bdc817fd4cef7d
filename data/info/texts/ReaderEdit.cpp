/*
 * A read-only rich edit that shows one text and colours the words last searched for. ShowText
 * keeps a cleaned copy in m_text, and a change of look or a new search shows that copy again. The
 * word list belongs to the caller and is shared through m_words; when it is null, nothing is
 * coloured and the search dialog does not run.
 */
#include "data/info/texts/ReaderEdit.h"

#include "data/bridge/ModuleEntries.h"
#include "data/ids/TextCommands.h"
#include "data/info/InfoSearchDlg.h"
#include "platform/base/Text.h"
#include "platform/ui/Controls.h"

BEGIN_MESSAGE_MAP(CReaderEdit, CFontRichEdit)
    ON_COMMAND(CommandSelectAllText, OnSelectAll)
    ON_COMMAND(CommandCopyText, OnCopy)
    ON_UPDATE_COMMAND_UI(CommandCopyText, OnUpdateSelection)
    ON_COMMAND(CommandTextToNotes, OnToNotes)
    ON_UPDATE_COMMAND_UI(CommandTextToNotes, OnUpdateSelection)
    ON_COMMAND(CommandSearchTexts, OnSearch)
END_MESSAGE_MAP()

bool CReaderEdit::Create(CWnd* parent, int id)
{
    if (!CFontRichEdit::Create(
            WS_VISIBLE | WS_VSCROLL | WS_HSCROLL | WS_TABSTOP | ES_READONLY | ES_AUTOVSCROLL | ES_MULTILINE, CRect(), parent, id))
        return false;
    ApplyFont();
    return true;
}

void CReaderEdit::ShowText(std::string_view text)
{
    std::string plain(text);
    std::ranges::replace(plain, '\0', ' ');
    // Matches are offsets in m_text used as positions in the control, which counts a line end as
    // one: in "a\r\nb" the b would be sought at 3, but it stands at 2.
    std::erase(plain, '\r');
    m_text = std::move(plain);
    SetSel(0, 0);
    SetWindowText(m_text);
    HighlightSearchWords();
}

void CReaderEdit::ApplyLook()
{
    const int line = GetFirstVisibleLine();
    int first = 0, last = 0;
    GetSel(first, last);
    ApplyFont();
    ShowText(m_text);
    SetSel(first, last);
    LineScroll(line - GetFirstVisibleLine());
}

void CReaderEdit::HighlightSearchWords()
{
    constexpr COLORREF foundColor = RGB(255, 0, 0);
    if (!m_words)
        return;

    std::optional<int> first;
    for (const std::string& word : *m_words) {
        // An empty word has no length to step over, so the search below could stay at one place
        // for good.
        if (word.empty())
            continue;
        for (size_t at = text::Find(m_text, word); at != std::string::npos; at = text::Find(m_text, word, at + word.size())) {
            SetRangeFormat(static_cast<int>(at), static_cast<int>(at + word.size()), { .color = foundColor });
            // The order of the words decides, not that of the text: for "b" and then "a" in "a b"
            // the caret goes to 2.
            first = first.value_or(static_cast<int>(at));
        }
    }
    SetSel(first.value_or(0), first.value_or(0));
}

bool CReaderEdit::TakesKey(const MSG& message)
{
    if (message.message != WM_KEYDOWN || !IsKeyDown(VK_CONTROL))
        return false;
    if (message.wParam == 'A')
        SelectAll();
    else if (message.wParam == 'C')
        Copy();
    return message.wParam == 'A' || message.wParam == 'C';
}

void CReaderEdit::OnToNotes()
{
    constexpr int addToNotebook = 3;
    const std::string chosen = GetSelText();
    int answer = 0;
    if (QZV_ShowGN && !chosen.empty())
        QZV_ShowGN(addToNotebook, chosen.c_str(), static_cast<int>(chosen.size()), nullptr, &answer, 0);
}

void CReaderEdit::OnSearch()
{
    CInfoSearchDlg dialog(this);
    if (!m_words || dialog.DoModal() != IDOK)
        return;
    *m_words = dialog.words;
    ShowText(m_text); // without the colours of the last search
    if (onNotFound && !HasSearchWord(m_text))
        onNotFound();
}

bool CReaderEdit::HasSearchWord(std::string_view text) const
{
    return m_words
        && std::ranges::any_of(*m_words, [text](const std::string& word) { return text::Find(text, word) != std::string::npos; });
}
