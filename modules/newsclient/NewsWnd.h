#pragma once

// Titles above, the chosen one's text below.

#include "modules/newsclient/NewsStore.h"
#include "platform/ui/Lists.h"
#include "platform/ui/RichEdit.h"
#include "platform/ui/Ui.h"

class CNewsWnd : public CWnd
{
public:
    bool Open(std::uint32_t style, const CRect& rect, CWnd* parent);
    void Show(std::vector<NewsEntry> entries, int selected = -1); // -1: the first

    DECLARE_MESSAGE_MAP()

private:
    void OnSize(unsigned, int width, int height);
    bool OnEraseBkgnd(CDC* dc);
    void OnChosen(NMHDR*, LRESULT*);
    void ShowText(int item);

    std::vector<NewsEntry> m_entries;
    int m_shown = -1;
    CListCtrl m_titles;
    CRichEditCtrl m_text;
};
