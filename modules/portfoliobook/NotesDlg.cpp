/*
 * Edits a file of dated entries in one dialog: a list above or beside the fields of a single
 * entry. Whatever leaves the current entry first goes through KeepTyped, which compares the fields
 * with the stored entry and has Write replace the whole file if they differ; Edit then loads the
 * next entry and rebuilds the list. m_edited tells which entry the fields belong to, and it must
 * be right before either of them runs.
 */
#include "modules/portfoliobook/NotesDlg.h"

#include "modules/common/TitlePage.h"
#include "platform/base/Clock.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"

namespace
{

// Sent by the dialog to itself, to put off a change of entry until the list's notice is over.
constexpr std::uint32_t WM_TURN_TO_ENTRY = WM_USER + 100;
constexpr int longestTitle = 78, longestCode = 9;

// A line of the text that begins with a bracket could be read as the head of another entry, so it is indented.
std::string EntryText(const NewsEntry& entry)
{
    // The market is left out when unknown. With one, a head reads "[20240105 093000 600000 1]
    // title"; %06d keeps the leading zero of the time.
    const std::string market = entry.market == NewsEntry::AnyMarket ? "" : text::Format(" %d", entry.market);
    std::string all =
        text::Format("[%d %06d %s%s] %s\r\n", entry.date, entry.time, entry.code.c_str(), market.c_str(), entry.title.c_str());
    if (const std::string_view body = text::TrimRight(entry.text); !body.empty()) {
        for (const std::string_view line : text::Split(body, '\n'))
            all += (line.starts_with('[') ? " " : "") + std::string(line) + "\r\n";
    }
    return all;
}

} // namespace

BEGIN_MESSAGE_MAP(CNotesDlg, CDialog)
    ON_WM_DESTROY()
    ON_NOTIFY(LVN_ITEMCHANGED, EntryList, OnChosen)
    ON_MESSAGE(WM_TURN_TO_ENTRY, OnTurnTo)
    ON_BN_CLICKED(NewButton, OnNew)
    ON_BN_CLICKED(DeleteButton, OnDelete)
END_MESSAGE_MAP()

CNotesDlg::CNotesDlg(CWnd* owner, std::string_view caption, std::string_view file, std::string_view code, int market)
    : CDialog(IDD, owner), m_caption(caption), m_file(file), m_code(code), m_market(market), m_entries(ReadNewsFile(m_file))
{
    // Write builds the file from m_entries alone, so text that ReadNewsFile didn't take into an
    // entry has to be copied before the first change.
    if (const std::string bytes = files::Read(m_file).value_or(""); !bytes.empty() && (m_entries.empty() || !bytes.starts_with('[')))
        userfiles::KeepCopy(m_file); // what stands before the first entry would be lost
}

bool CNotesDlg::OnInitDialog()
{
    constexpr int dateWidth = 84, codeWidth = 64, scrollRoom = 20;
    CDialog::OnInitDialog();
    SetWindowText(m_caption);
    m_list.SubclassDlgItem(EntryList, this);
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    m_list.InsertColumn(0, "日期", LVCFMT_LEFT, dateWidth);
    m_list.InsertColumn(1, "代码", LVCFMT_LEFT, codeWidth);
    m_list.InsertColumn(2, "标题", LVCFMT_LEFT, m_list.GetClientRect().Width() - dateWidth - codeWidth - scrollRoom);
    static_cast<CEdit*>(GetDlgItem(CodeEdit))->SetLimitText(longestCode);
    static_cast<CEdit*>(GetDlgItem(TitleEdit))->SetLimitText(longestTitle);
    // 0 lifts the edit control's default limit, so long texts can be loaded and typed.
    static_cast<CEdit*>(GetDlgItem(TextEdit))->SetLimitText(0);
    // The fields are still empty, so KeepTyped finds nothing to store and a blank entry is set up.
    OnNew();
    // False because OnNew has set the focus itself; true would move it to the first control.
    return false;
}

// The rows stand the other way round.
void CNotesDlg::ShowList()
{
    // Filling the list and selecting a row raise LVN_ITEMCHANGED. The flag makes OnChosen ignore
    // these, or it would ask for a change of entry.
    m_isListing = true;
    m_list.DeleteAllItems();
    for (int entry = static_cast<int>(m_entries.size()) - 1; entry >= 0; --entry) {
        const NewsEntry& one = m_entries[static_cast<size_t>(entry)];
        const int row = m_list.InsertItem(m_list.GetItemCount(), DateText(one.date));
        m_list.SetItemText(row, 1, one.code);
        m_list.SetItemText(row, 2, one.title);
        // The row carries its index in m_entries, so OnChosen needn't reckon with the reversed
        // order.
        m_list.SetItemData(row, static_cast<std::uintptr_t>(entry));
        if (entry == m_edited) {
            m_list.SetItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
            m_list.EnsureVisible(row);
        }
    }
    m_isListing = false;
    EnableDlgItem(DeleteButton, m_edited != NewEntry);
}

// Takes NewEntry or a valid index. It overwrites the fields without asking, so what was typed must
// have been kept or given up before.
void CNotesDlg::Edit(int entry)
{
    m_edited = entry;
    const NewsEntry shown = entry == NewEntry ? NewsEntry { .code = m_code } : m_entries[static_cast<size_t>(entry)];
    SetDlgItemText(CodeEdit, shown.code);
    SetDlgItemText(TitleEdit, shown.title);
    // Entries hold bare line feeds, while the edit control needs pairs; KeepTyped turns them back.
    SetDlgItemText(TextEdit, text::Replace(text::TrimRight(shown.text), "\n", "\r\n"));
    ShowList();
}

bool CNotesDlg::Write(std::vector<NewsEntry> entries)
{
    std::string all;
    for (const NewsEntry& entry : entries)
        all += EntryText(entry);
    // m_entries changes only after the file has been replaced, so after a failure the memory still
    // matches the disk.
    if (!files::CreateFolder(m_file.substr(0, text::FindLast(m_file, '\\'))) || !files::Replace(m_file, all)) {
        MessageBox(m_caption + "不能存盘!\n" + files::LastErrorText(), m_caption, MB_OK | MB_ICONWARNING);
        return false;
    }
    m_entries = std::move(entries);
    return true;
}

// Without a title, the first line serves as one.
bool CNotesDlg::KeepTyped()
{
    const bool isNew = m_edited == NewEntry;
    NewsEntry typed = isNew ? NewsEntry { .date = clocks::Today(), .time = clocks::TimeNow() } : m_entries[static_cast<size_t>(m_edited)];
    // The comparison is made in the form of the file, so differences that wouldn't be written,
    // such as blank lines at the end, cause no writing.
    const std::string before = EntryText(typed);
    std::string code = GetDlgItemText(CodeEdit);
    // A blank or a bracket in the code would upset the head that EntryText writes.
    std::erase_if(code, [](char letter) { return !std::isalnum(static_cast<unsigned char>(letter)); });
    if (code != typed.code) { // of one typed into an older entry the market isn't known: it may be that of a namesake of m_code
        typed.code = code;
        typed.market = isNew && !code.empty() && code == m_code ? m_market : NewsEntry::AnyMarket;
    }
    typed.title = text::Trim(GetDlgItemText(TitleEdit));
    typed.text = text::Replace(GetDlgItemText(TextEdit), "\r\n", "\n");
    // Cut to the limit that the title field has. The line stays in the text as well.
    if (typed.title.empty())
        typed.title = text::Cut(text::Split(text::Trim(typed.text), '\n').front(), longestTitle);
    // A new entry without a title has no text either, so there is nothing to keep, even if a code
    // was typed.
    if (isNew ? typed.title.empty() : EntryText(typed) == before)
        return true;

    // Worked on as a copy, so that a refused write leaves m_entries as it was.
    std::vector<NewsEntry> entries = m_entries;
    (isNew ? entries.emplace_back() : entries[static_cast<size_t>(m_edited)]) = typed;
    if (!Write(std::move(entries)))
        return false;
    // From now on the fields belong to the stored entry; otherwise the next call would append it
    // again.
    if (isNew)
        m_edited = static_cast<int>(m_entries.size()) - 1;
    return true;
}

void CNotesDlg::OnChosen(NMHDR*, LRESULT*)
{
    const int row = m_list.GetNextItem(-1, LVNI_SELECTED);
    // When a row merely loses its selection there may be none selected; the current entry then
    // stands for it and nothing happens.
    const int entry = row < 0 ? m_edited : static_cast<int>(m_list.GetItemData(row));
    if (!m_isListing && entry != m_edited)
        PostMessage(WM_TURN_TO_ENTRY, static_cast<WPARAM>(entry)); // the list may not change inside its own notice
}

LRESULT CNotesDlg::OnTurnTo(WPARAM entry, LPARAM)
{
    // The index was posted earlier, so it is checked against the entries as they are now. Keeping
    // a new entry appends it and doesn't shift the others.
    if (entry < m_entries.size() && KeepTyped())
        Edit(static_cast<int>(entry));
    else
        ShowList();
    return 0;
}

void CNotesDlg::OnNew()
{
    if (!KeepTyped())
        return;
    Edit(NewEntry);
    GetDlgItem(TitleEdit)->SetFocus();
}

void CNotesDlg::OnDelete()
{
    if (m_edited == NewEntry || MessageBox("确定删除这一条吗?", m_caption, MB_OKCANCEL | MB_ICONQUESTION) != IDOK)
        return;
    std::vector<NewsEntry> entries = m_entries;
    entries.erase(entries.begin() + m_edited);
    // Unsaved typing in the deleted entry goes with it. The indexes behind it have shifted, so
    // Edit starts on a blank entry and renews the rows.
    if (Write(std::move(entries)))
        Edit(NewEntry);
}

void CNotesDlg::OnOK()
{
    // Stores without closing the dialog. Loading the entry again shows its final title and code,
    // and its row in the list.
    if (KeepTyped())
        Edit(m_edited);
}

void CNotesDlg::OnCancel()
{
    // Asks only if the disk refused. The flag keeps OnDestroy from trying once more to store what
    // the user gave up.
    m_isClosed = KeepTyped() || MessageBox("放弃刚才写的内容吗?", m_caption, MB_OKCANCEL | MB_ICONQUESTION) == IDOK;
    if (m_isClosed)
        CDialog::OnCancel();
}

void CNotesDlg::OnDestroy()
{
    // The child controls still exist during the parent's WM_DESTROY, so their text can be read.
    if (!m_isClosed) // the desktop logs out, and the program ends
        KeepTyped();
}
