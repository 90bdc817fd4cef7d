#pragma once

// Titles above, the chosen one's text below.

#include "modules/newsclient/NewsStore.h"
#include "platform/ui/Lists.h"
#include "platform/ui/RichEdit.h"
#include "platform/ui/Ui.h"

#include <functional>

class CNewsWnd : public CWnd
{
public:
    const char* emptyText = "暂无资讯";
    std::function<std::vector<NewsEntry>()> follow; // what to show while the window stays open

    bool Open(std::uint32_t style, const CRect& rect, CWnd* parent);
    void Show(std::vector<NewsEntry> entries, int selected = -1); // -1: the first
    void BeginSearch();                                           // among those to follow, by a word that is typed above them

    bool PreTranslateMessage(MSG* message) override;

    DECLARE_MESSAGE_MAP()

private:
    void OnTimer(std::uintptr_t);
    void OnSize(unsigned, int width, int height);
    bool OnEraseBkgnd(CDC* dc);
    void OnSysColorChange();
    void OnChosen(NMHDR*, LRESULT*);
    void OnSearch();
    void SetSearching(bool isOn);
    void UseReadingLook();
    void List(std::vector<NewsEntry> entries, int selected = -1);
    void ShowText(int item);

    std::vector<NewsEntry> m_entries;
    int m_shown = -1;
    bool m_isSearching = false;
    CFont m_font;
    CEdit m_search;
    CListCtrl m_titles;
    CRichEditCtrl m_text;
};
