#pragma once

// The sectors of the market as a tree with check boxes.

#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"

#include <memory>

class CBoardSelWnd : public CWnd
{
public:
    static std::unique_ptr<CBoardSelWnd> CreatBoardSelWnd(CWnd* parent, const CRect& rect, std::uint32_t style, int id); // null on failure

    void RegisterCheckBoxNotify(HWND window, unsigned message); // sent on each change of the choice
    std::string GenSqlOption() const; // the security ids of all checked sectors' shares, each once, with commas between

    bool PreTranslateMessage(MSG* message) override;
    DECLARE_MESSAGE_MAP()

private:
    struct Board
    {
        HTREEITEM item;
        std::string key;
        bool isChecked = false;
    };
    struct Group
    {
        HTREEITEM item;
        std::vector<Board> boards;
        bool isChecked = false;
    };

    void FillTree();
    bool TakeChecks(Group& group); // true: its choice has changed
    void OnSize(unsigned, int width, int height);
    void OnClick(NMHDR*, LRESULT*);

    CTreeCtrl m_tree;
    std::vector<Group> m_groups;
    HWND m_notified = 0;
    unsigned m_message = 0;
};
