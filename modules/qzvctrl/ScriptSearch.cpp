/*
 * Runs the search window and carries its settings to the editor. Each search or replacement first
 * takes over the fields and passes the flags on; the editor then does the work on its own
 * selection, which is the only record of where the search stands. The wanted text and the options
 * live in members, so F3 goes on working while the window is closed.
 */
#include "modules/qzvctrl/ScriptSearch.h"

#include "platform/base/Text.h"

namespace
{

constexpr int SearchDialog = 21101;

} // namespace

BEGIN_MESSAGE_MAP(CScriptSearch, CDialog)
    ON_COMMAND(PreviousButton, OnPrevious)
    ON_COMMAND(ReplaceButton, OnReplace)
    ON_COMMAND(ReplaceAllButton, OnReplaceAll)
END_MESSAGE_MAP()

void CScriptSearch::Open()
{
    // A selection across lines is not taken, and the previous wanted text stays.
    if (const std::string selected = m_editor.GetSelectedText(); !selected.empty() && selected.find('\n') == selected.npos)
        m_wanted = selected;
    if (m_hWnd) {
        UpdateData(false);
    } else {
        Create(SearchDialog, m_editor.GetParent());
        CRect text, own;
        m_editor.GetWindowRect(&text);
        GetWindowRect(&own);
        // With the text's top at 300 and a window 200 high, the window goes to 100; it never goes
        // above 0.
        own.OffsetRect(text.left - own.left, std::max(text.top - own.Height(), 0) - own.top); // the text stays in sight
        MoveWindow(own);
        ShowWindow(SW_SHOW);
    }
    SetActiveWindow();
    GotoDlgCtrl(GetDlgItem(WantedEdit));
}

void CScriptSearch::DoDataExchange(CDataExchange* exchange)
{
    DDX_Text(exchange, WantedEdit, m_wanted);
    DDX_Text(exchange, ReplacementEdit, m_replacement);
    DDX_Check(exchange, MatchCase, m_matchCase);
    DDX_Check(exchange, WholeWord, m_wholeWord);
    DDX_Check(exchange, Expression, m_isExpression);
    DDX_Check(exchange, InSelection, m_inSelection);
}

void CScriptSearch::OnCancel()
{
    CDialog::OnCancel();
    m_editor.SetFocus();
}

void CScriptSearch::TakeSettings()
{
    if (m_hWnd)
        UpdateData(true);
    m_editor.SetSearchFlags(
        (m_matchCase ? SCFIND_MATCHCASE : 0) | (m_wholeWord ? SCFIND_WHOLEWORD : 0) | (m_isExpression ? SCFIND_REGEXP : 0));
}

void CScriptSearch::Tell(std::string_view text)
{
    CWnd& owner = m_hWnd ? static_cast<CWnd&>(*this) : m_editor;
    owner.MessageBox(text, "查找和替换", MB_ICONINFORMATION);
}

bool CScriptSearch::Find(bool isForward)
{
    TakeSettings();
    if (m_wanted.empty()) {
        Open();
        return false;
    }
    const auto search = [&] { return isForward ? m_editor.SearchForward(m_wanted) : m_editor.SearchBackward(m_wanted); };
    const int start = m_editor.GetSelectionStart(), end = m_editor.GetSelectionEnd();
    if (search())
        return true;
    // A search starts from the selection, so moving the caret to the far end makes the second try
    // cover the whole text. If that fails too, the old selection is put back.
    m_editor.GotoPos(isForward ? 0 : static_cast<int>(m_editor.GetText().size()));
    if (search())
        return true;
    m_editor.SetSelection(start, end);
    Tell("找不到\"" + m_wanted + "\"");
    return false;
}

void CScriptSearch::OnReplace()
{
    const int start = m_editor.GetSelectionStart(), end = m_editor.GetSelectionEnd();
    // With the selection reduced to its start, the search can find the selected match again. If 5
    // to 8 was selected and 5 to 8 is found, it is replaced and the next match selected; any other
    // result is only shown.
    m_editor.SetSelection(start, start);
    if (!Find(true) || m_editor.GetSelectionStart() != start || m_editor.GetSelectionEnd() != end)
        return; // the next match shows before it is replaced
    m_editor.ReplaceSelection(m_replacement);
    Find(true);
}

void CScriptSearch::OnReplaceAll()
{
    TakeSettings();
    Tell(text::Format("已替换%d处", m_editor.ReplaceAll(m_wanted, m_replacement, m_inSelection)));
}
