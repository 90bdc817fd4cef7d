#include "data/manage/InstrumentListCtrl.h"

#include "data/controls/ListIcons.h"
#include "data/pages/ViewList.h"
#include "platform/base/Text.h"
#include "platform/ui/KeyGuard.h"
#include "platform/ui/ModalDialogs.h"

#include <cctype>
#include <unordered_set>

void CIconListCtrl::TakeOver(int id, CWnd* dialog, const std::vector<Column>& columns)
{
    constexpr int scrollBarRoom = 16;
    SubclassDlgItem(id, dialog);
    SetExtendedStyle(LVS_EX_FULLROWSELECT);
    m_icons = MakeListIcons({ ::InstrumentIcon, 265, 266, 621 }); // in the order of Icon
    SetImageList(&m_icons, LVSIL_SMALL);

    int rest = GetClientRect().Width() - scrollBarRoom;
    for (const Column& column : columns)
        rest -= column.width;
    for (const Column& column : columns)
        InsertColumn(GetColumnCount(), column.title, LVCFMT_LEFT, column.width ? column.width : rest);
}

int CIconListCtrl::AddRow(Icon icon, const std::vector<std::string>& cells, int data)
{
    const int row = InsertItem(GetItemCount(), cells.front(), icon);
    for (size_t column = 1; column < cells.size(); ++column)
        SetItemText(row, static_cast<int>(column), cells[column]);
    SetItemData(row, static_cast<std::uintptr_t>(data));
    return row;
}

void CIconListCtrl::SelectRow(int row)
{
    SetItemState(-1, 0, LVIS_SELECTED);
    if (row < 0 || row >= GetItemCount())
        return;
    SetItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    EnsureVisible(row);
}

int CInstrumentListCtrl::AddInstrument(int index)
{
    const CodeRecord* code = g_stockTable->GetCodeRecord(index);
    if (!code)
        return -1;
    return AddRow(InstrumentIcon, { std::string(text::Field(code->code)), std::string(text::TrimRight(text::Field(code->name))) }, index);
}

void CInstrumentListCtrl::Show(const IndexList& indexes)
{
    SetRedraw(false);
    DeleteAllItems();
    for (const int index : indexes)
        AddInstrument(index);
    SetRedraw(true);
}

IndexList CInstrumentListCtrl::GetSelected() const
{
    IndexList selected;
    for (int row = GetSelectedRow(); row >= 0; row = GetNextItem(row, LVNI_SELECTED))
        selected.push_back(GetIndex(row));
    return selected;
}

void CInstrumentListCtrl::RemoveSelectedFrom(IndexList& indexes)
{
    const int first = GetSelectedRow();
    const IndexList selected = GetSelected();
    const std::unordered_set<int> removed(selected.begin(), selected.end());
    std::erase_if(indexes, [&](int index) { return removed.contains(index); });
    ShowChanged(indexes, std::min<int>(first, std::ssize(indexes) - 1));
}

void CInstrumentListCtrl::ShowChanged(const IndexList& indexes, int selected)
{
    const int top = GetTopIndex();
    Show(indexes);
    EnsureVisible(GetItemCount() - 1); // from below, the row that is asked for comes to the top
    EnsureVisible(top);
    SelectRow(selected);
}

int AppendMissing(IndexList& list, const IndexList& added, size_t maximum)
{
    const size_t before = list.size();
    std::unordered_set<int> held(list.begin(), list.end());
    for (const std::int16_t index : added) {
        if (list.size() < maximum && held.insert(index).second)
            list.push_back(index);
    }
    return static_cast<int>(list.size() - before);
}

std::optional<char> GetWizardCharacter(const MSG& message)
{
    if (message.message != WM_CHAR || message.wParam > 'z')
        return std::nullopt;
    const char typed = static_cast<char>(message.wParam);
    return std::isalnum(typed) || typed == '.' || typed == '?' ? std::optional(typed) : std::nullopt;
}

static bool IsFunctionKey(const MSG& message)
{
    const bool isDown = message.message == WM_KEYDOWN || (message.message == WM_SYSKEYDOWN && message.wParam == VK_F10);
    return isDown && message.wParam >= VK_F1 && message.wParam <= VK_F12;
}

bool TypesForPage(const MSG& message)
{
    CView* page = g_viewList.ActiveView();
    if (page && IsFunctionKey(message) && page->GetTopLevelParent()->IsWindowEnabled()) { // else a dialog stands over the page
        if (page->GetTopLevelParent()->IsIconic())
            page->GetTopLevelParent()->ShowWindow(SW_RESTORE);
        page->SetFocus();
        page->PostMessage(message.message, message.wParam, message.lParam);
        return true;
    }
    const std::optional<char> typed = GetWizardCharacter(message);
    if (!page || !typed)
        return false;
    const CWnd* typedInto = CWnd::GetFocus();
    const bool isPlain = typedInto && !typedInto->TakesInputMethod();
    // An order's form over the page is given up, as for a click beside it: it would take the keys behind the code.
    const HWND frame = page->GetTopLevelParent()->m_hWnd;
    const bool hasGivenUp = SendMessage(GetWaitingDialog(), WM_USERGOESON, frame, WM_CHAR);
    page->SetFocus();
    if (hasGivenUp)
        TypeBehind({ &*typed, 1 });
    else
        page->PostMessage(WM_CHAR, message.wParam, isPlain ? PlainKeyOfList : message.lParam);
    return true;
}
