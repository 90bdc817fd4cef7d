/*
 * Lets the user gather shares by checking boards, by typing codes, or by moving entries between
 * two lists. The board window posts a message when its checks change, which rebuilds the
 * candidates; the buttons and double clicks all end in Move. The lists hold display texts, and
 * OnOK turns those of the selected list into m_picked by code.
 */
#include "qzvframe/stock/BoardSelDlg.h"

#include "qzvframe/common/QzvPane.h"

#include <set>

namespace
{

constexpr int StockPickerDialog = 2702;
constexpr unsigned WM_BOARDS_CHECKED = 2026;

enum Control {
    CandidateList = 2711,
    SelectedList = 2713,
    ChooseButton = 3013,
    ReturnButton = 3014,
    ChooseAllButton = 3015,
    ReturnAllButton = 3016,
    CodeEdit = 3021,
    CandidateCount = 3022,
    SelectedCount = 3023,
    BoardPlace = 3024,
};

constexpr int NameRoom = 256;

} // namespace

BEGIN_MESSAGE_MAP(CBoardSelDlg, CDialog)
    ON_MESSAGE(WM_BOARDS_CHECKED, OnBoardsChecked)
    ON_EN_CHANGE(CodeEdit, OnCodeTyped)
    ON_CONTROL_RANGE(BN_CLICKED, ChooseButton, ReturnAllButton, OnMove)
    ON_LBN_DBLCLK(CandidateList, OnCandidateDoubleClicked)
    ON_LBN_DBLCLK(SelectedList, OnSelectedDoubleClicked)
END_MESSAGE_MAP()

CBoardSelDlg::CBoardSelDlg(CWnd* parent, const CStockCodes& codes) : CDialog(StockPickerDialog, parent), m_codes(codes) {}

void CBoardSelDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, CodeEdit, m_codeEdit);
    DDX_Control(exchange, SelectedList, m_selectedList);
    DDX_Control(exchange, CandidateList, m_candidateList);
}

bool CBoardSelDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    CRect place;
    GetDlgItem(BoardPlace)->GetWindowRect(&place);
    // A control of the template marks where the board window goes. GetWindowRect gives screen
    // coordinates, while a child window is placed in client coordinates.
    ScreenToClient(&place);
    ShowDlgItem(BoardPlace, false);
    m_boardWnd = CBoardSelWnd::CreatBoardSelWnd(this, place, PaneStyle | WS_BORDER, 0);
    // Without a board window nothing is registered, so OnBoardsChecked, which uses m_boardWnd
    // unchecked, is not triggered by it; typing codes still works.
    if (m_boardWnd)
        m_boardWnd->RegisterCheckBoxNotify(m_hWnd, WM_BOARDS_CHECKED);
    return true;
}

void CBoardSelDlg::OnOK()
{
    // Read while the list still exists, before the base class ends the dialog.
    for (const std::string& entry : m_selectedList.GetEntries())
        m_picked[CodeOf(entry)] = entry;
    CDialog::OnOK();
}

// Enter ends the typing of a code; one too many must not close the dialog.
bool CBoardSelDlg::PreTranslateMessage(MSG* message)
{
    // True swallows the message. Enter is swallowed wherever the focus is, Escape only in the code
    // field; elsewhere Escape still reaches the base class and can cancel.
    const bool isKey = message->message == WM_KEYDOWN || message->message == WM_KEYUP || message->message == WM_CHAR;
    const bool isEscapeInEdit = message->wParam == VK_ESCAPE && message->hwnd == m_codeEdit.m_hWnd;
    return (isKey && (message->wParam == VK_RETURN || isEscapeInEdit)) || CDialog::PreTranslateMessage(message);
}

LRESULT CBoardSelDlg::OnBoardsChecked(WPARAM, LPARAM)
{
    T2EEClientSession* session = GetGlobalMainT2EEClientSession();
    // The set sorts the texts and merges a share that belongs to several checked boards.
    std::set<std::string> candidates;
    for (const std::string& id : CwFileUtil::SplitStr(m_boardWnd->GenSqlOption(), ",")) {
        char code[NameRoom], name[NameRoom];
        // An id for which either the code or the name cannot be found is left out.
        if (CwFileUtil::GetSecuCode(session, code, NameRoom, id.c_str()) && CwFileUtil::GetSecuAbbrByCode(session, name, NameRoom, code))
            candidates.insert(DisplayText(code, name));
    }
    // Replaces the whole list, so entries that were moved back from the selected list vanish
    // unless a checked board contains them.
    m_candidateList.SetEntries({ candidates.begin(), candidates.end() });
    ShowCounts();
    return 0;
}

void CBoardSelDlg::OnCodeTyped()
{
    // Runs at each change of the field; an empty entry means there is nothing to add yet.
    const std::string entry = m_codes.PickTyped(m_codeEdit);
    if (entry.empty() || m_selectedList.Holds(entry))
        return;
    if (m_selectedList.GetCount() >= MostStocks)
        return ShowNotice(this, "最多可以选取20只股票!");
    m_selectedList.AddString(entry);
    ShowCounts();
}

void CBoardSelDlg::OnMove(int button)
{
    // The four buttons are two yes-or-no questions: ChooseAllButton, for instance, gives chooses
    // and takesAll, so the candidate list is emptied into the selected one.
    const bool chooses = button == ChooseButton || button == ChooseAllButton;
    const bool takesAll = button == ChooseAllButton || button == ReturnAllButton;
    CClrListBox& from = chooses ? m_candidateList : m_selectedList;
    Move(from, chooses ? m_selectedList : m_candidateList, [&](int index) { return takesAll || from.GetSel(index); });
}

void CBoardSelDlg::OnCandidateDoubleClicked()
{
    // The caret stands on the entry that was double-clicked. Its index is captured once, before
    // Move rewrites the lists.
    Move(m_candidateList, m_selectedList, [clicked = m_candidateList.GetCaretIndex()](int index) { return index == clicked; });
}

void CBoardSelDlg::OnSelectedDoubleClicked()
{
    Move(m_selectedList, m_candidateList, [clicked = m_selectedList.GetCaretIndex()](int index) { return index == clicked; });
}

// Both lists are written anew: entry by entry, a whole market would take seconds.
void CBoardSelDlg::Move(CClrListBox& from, CClrListBox& to, const std::function<bool(int index)>& isMoved)
{
    // Splits the source into moved and staying entries and merges the moved ones into a set with
    // the target's. If the target holds A and C, and B and C move out of B, C, D, the target
    // becomes A, B, C and the source keeps D.
    const std::vector<std::string> there = to.GetEntries();
    std::set<std::string> joined(there.begin(), there.end());
    std::vector<std::string> staying;
    for (int index = 0; index < from.GetCount(); ++index) {
        if (isMoved(index))
            joined.insert(from.GetText(index));
        else
            staying.push_back(from.GetText(index));
    }

    // Refilling resets the list, which would scroll it back to the top; the position is saved and
    // put back.
    const int top = from.GetTopIndex();
    from.SetEntries(staying);
    from.SetTopIndex(top);
    to.SetEntries({ joined.begin(), joined.end() });
    ShowCounts();
}

void CBoardSelDlg::ShowCounts()
{
    SetDlgItemInt(CandidateCount, m_candidateList.GetCount());
    SetDlgItemInt(SelectedCount, m_selectedList.GetCount());
}
