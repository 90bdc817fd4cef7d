#pragma once

// The entries of a notepad or a diary, the newest on top, and the chosen one to be written in. What is typed is kept as soon as
// the user turns to another entry or leaves.

#include "modules/newsclient/NewsStore.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/Lists.h"

class CNotesDlg : public CDialog
{
public:
    static constexpr int IDD = 62071;
    enum Control { EntryList = 101, CodeEdit, TitleEdit, TextEdit, NewButton, DeleteButton };

    CNotesDlg(CWnd* owner, std::string_view caption, std::string_view file, std::string_view code, int market);

    bool OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;
    void OnDestroy();
    DECLARE_MESSAGE_MAP()

private:
    static constexpr int NewEntry = -1;

    bool KeepTyped(); // false, and the user is told, when the disk refuses
    bool Write(std::vector<NewsEntry> entries);
    void Edit(int entry);
    void ShowList();
    void OnChosen(NMHDR*, LRESULT*);
    LRESULT OnTurnTo(WPARAM entry, LPARAM);
    void OnNew();
    void OnDelete();

    const std::string m_caption, m_file, m_code;
    const int m_market;
    std::vector<NewsEntry> m_entries; // oldest first, as in the file
    int m_edited = NewEntry;
    bool m_isListing = false;
    bool m_isClosed = false; // by the user
    CListCtrl m_list;
};
