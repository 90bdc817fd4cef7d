/*
 * Keeps the run of letters just typed into the editor, searches for it in a box below the caret,
 * and replaces the run with what is picked. Keys pass through TranslateMessage before the editor
 * acts on them; added characters and caret moves arrive afterwards. All of them share m_letters
 * and m_end, the position just behind the run.
 */
#include "modules/qzvctrl/TypedSearch.h"

namespace
{

constexpr int LineHeight = 20;

bool IsLetter(int character) { return (character >= 'a' && character <= 'z') || (character >= 'A' && character <= 'Z'); }

} // namespace

bool CTypedSearch::TranslateMessage(MSG* message)
{
    const bool isTaken = m_box.FilterMessage(message);
    if (message->message != WM_KEYDOWN)
        return isTaken;
    switch (message->wParam) {
    case VK_RETURN:
    case VK_ESCAPE: End(); break;
    case VK_BACK:
    case VK_END:
    case VK_HOME:
    case VK_LEFT:
    case VK_RIGHT:
    case VK_DELETE:
        // Backspace has not yet reached the editor, so the run is shortened ahead of it;
        // OnCaretMoved then finds the caret at m_end and keeps the remaining letters.
        if (message->hwnd == m_editor.m_hWnd && !m_letters.empty()) {
            m_letters.pop_back();
            --m_end;
            m_box.Hide();
        }
        break;
    }
    return isTaken;
}

void CTypedSearch::OnCharacterAdded(int character)
{
    const int caret = m_editor.GetCurrentPos();
    if (!IsLetter(character) || m_editor.GetKindAt(caret - 1) != CScintillaWnd::Code)
        return End();
    // A run ending at 12 goes on only if this letter leaves the caret at 13; anywhere else a new
    // run begins.
    if (caret != m_end + 1)
        m_letters.clear();
    m_letters += static_cast<char>(character);
    m_end = caret;
    if (!m_box.Search(m_letters, m_editor.GetCaretPoint() + CPoint { 0, LineHeight + SearchBoxSize.cy }, true))
        m_box.Hide();
}

void CTypedSearch::OnCaretMoved()
{
    if (!m_letters.empty() && m_editor.GetCurrentPos() != m_end)
        End();
}

void CTypedSearch::Insert(std::string_view picked)
{
    // Drops a run that the caret has left, so that only letters right before the caret are
    // selected: three letters ending at 12 select 9 to 12.
    OnCaretMoved();
    if (!m_letters.empty())
        m_editor.SetSelection(m_end - static_cast<int>(m_letters.size()), m_end);
    // The run must be gone before the text changes, or the caret move that follows would be
    // compared with the old m_end.
    End();
    m_editor.ReplaceSelection(picked);
    m_editor.SetFocus();
}

void CTypedSearch::End()
{
    m_letters.clear();
    m_box.Hide();
}
