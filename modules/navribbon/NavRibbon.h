#pragma once

// A bar of links in groups that stands at the left of a frame. The definition is a text file with "[group]" and
// "name=link" lines.

#include "modules/api/RibbonBar.h"
#include "platform/ui/Ui.h"

class VOutLookBar : public CWnd
{
public:
    bool Open(CWnd* frame, const std::string& definition);
    int GetWidth() const { return 150; }
    int Choose(int group, int entry, int open); // from 0; 1: it is there, and opened when asked for

    DECLARE_MESSAGE_MAP()

private:
    void OnSize(unsigned, int width, int height);
    bool OnEraseBkgnd(CDC* dc);
    void OnEntryClicked(NMHDR*, LRESULT*);
    void OpenEntry(HTREEITEM entry);

    std::vector<std::string> m_links; // by the tree's item data, from 1
    CTreeCtrl m_tree;
};
