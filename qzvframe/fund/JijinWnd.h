#pragma once

// The pane in which funds are chosen by their category, type and style. It remembers what was checked.

#include "qzvframe/common/CodeListTree.h"
#include "qzvframe/common/IniProfile.h"
#include "qzvframe/common/QzvPane.h"
#include "qzvframe/fund/FundInfo.h"

class CJijinWnd : public CQzvPane
{
public:
    CJijinWnd() : CQzvPane("CJijinWnd") {}
    ~CJijinWnd() override { DestroyWindow(); }

    std::vector<FundInfoRecord> GetFundList() const; // those of any checked class, in the order of all funds
    std::string WhyEmpty() const;                    // that list, for the user

    void TakeNewTables() override;

    DECLARE_MESSAGE_MAP()

private:
    int OnCreate(CREATESTRUCT*);
    void OnSize(unsigned, int width, int height);
    void OnChecked(NMHDR*, LRESULT*) { SaveSelection(); }

    void BuildTree(const std::vector<std::string>& chosenNames);
    std::vector<std::string> LoadSelection() const;
    void SaveSelection() const;

    std::unique_ptr<CSwitchEx> m_tabBar;
    CCodeListTree m_tree;
    CIniProfile m_selection;
    std::vector<FundInfoRecord> m_funds;
    std::string m_failure; // why there are none
};
