/*
 * Asks for words joined by '+' and hands them to the caller as a list. The entries typed before
 * are read from the user's file into the combo box when the dialog opens, and written back when it
 * is closed with words.
 */
#include "data/info/InfoSearchDlg.h"

#include "data/controls/ControlHelpers.h"
#include "data/quote/ConfigLists.h"
#include "data/store/settings/MainSettings.h"
#include "platform/base/Text.h"

namespace
{

constexpr size_t MostWords = 10;
constexpr int MostEntries = 20;
constexpr char Section[] = "TXTFIND", CountKey[] = "CACHENUM", EntryKey[] = "CACHETXT";

std::vector<std::string> ReadIniMruList()
{
    // The list functions work on one block of fixed slots, hence the pointer to the first. Empty
    // entries are dropped afterwards.
    char slots[MostEntries][StringSlot] = {};
    const int count = LoadStringList(slots[0], EntryKey, Section, MostEntries, CountKey, UserFile());
    std::vector<std::string> entries;
    for (int i = 0; i < count; ++i)
        entries.emplace_back(text::Field(slots[i]));
    std::erase(entries, "");
    return entries;
}

void WriteIniMruList(const std::vector<std::string>& entries)
{
    // There is room for MostEntries only, so callers must not pass more; OnOK hands the same bound
    // to UpdateComboHistory.
    char slots[MostEntries][StringSlot] = {};
    for (size_t i = 0; i < entries.size(); ++i)
        text::SetField(slots[i], entries[i]);
    SaveStringList(slots[0], EntryKey, Section, static_cast<int>(entries.size()), CountKey, UserFile());
}

} // namespace

bool CInfoSearchDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_combo.SubclassDlgItem(WordsCombo, this);
    for (const std::string& entry : ReadIniMruList())
        m_combo.AddString(entry);
    if (m_combo.GetCount() > 0)
        m_combo.SetCurSel(0);
    return true;
}

void CInfoSearchDlg::OnOK()
{
    const std::string entered = m_combo.GetWindowText();
    words.clear();
    // "rise++ fall " gives "rise" and "fall": parts are trimmed and blank ones skipped. Words
    // after the tenth are dropped without a message.
    for (const std::string_view word : text::Split(entered, '+')) {
        if (!text::Trim(word).empty() && words.size() < MostWords)
            words.emplace_back(text::Trim(word));
    }
    // Without a word the dialog stays open, so the caller finds at least one after OK.
    if (words.empty())
        return;
    WriteIniMruList(UpdateComboHistory(m_combo, MostEntries));
    CDialog::OnOK();
}
