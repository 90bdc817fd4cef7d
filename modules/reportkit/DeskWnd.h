#pragma once

// Three panes: the figures to choose from, the lists of instruments, and the grid of both.

#include "modules/qzvctrl/XHtmlTree.h"
#include "modules/reportkit/DeskFigures.h"
#include "platform/ui/Ui.h"

// Shows its chosen item dimly while the user works elsewhere.
class CFigureTree : public CXHtmlTree
{
private:
    void OnSetFocus(CWnd*);
    void OnKillFocus(CWnd*);
    DECLARE_MESSAGE_MAP()
};

class CDeskWnd : public CWnd, public I3X1Wnd
{
public:
    CDeskWnd(CDeskFigures& desk, const CMarketReader& market, ModuleCommandCallback command)
        : m_desk(desk), m_market(market), m_command(command)
    {}

    bool Open(std::uint32_t style, const CRect& rect, CWnd* parent, int id);
    void SetScheme(const std::string& scheme, const std::string& userScheme); // which figures are chosen; the user's choice is kept

    void MoveTo(const CRect& rect, int repaint) override { MoveWindow(rect, repaint != 0); }
    int Load(const std::string& quoteIndexes, const std::string& systemIndexes, const std::string& userIndexes, const std::string& scheme,
        const std::string& userScheme) override;
    int Command(int command, const std::string& first, const std::string& second) override; // DeskFreshQuotes, or any: what is known

    DECLARE_MESSAGE_MAP()

private:
    void OnSize(unsigned, int width, int height);
    bool OnEraseBkgnd(CDC* dc);
    void OnTimer(std::uintptr_t);
    void OnListChosen();
    void ReadLists(); // the chosen one stays
    const std::vector<MarketInstrument>& GetMembers() const;
    void ShowList();
    void ShowListAgain();
    void OnFigureChecked(NMHDR*, LRESULT*) { KeepChoice(); }
    void OnManage();
    void KeepChoice();
    void OnColumnClicked(NMHDR* header, LRESULT*);
    void OnInstrumentOpened(NMHDR*, LRESULT*);
    void FillFigures(const std::vector<std::string>& chosen);
    void TakeColumns();
    void AskForQuotes();
    bool WaitForQuotes(); // of all rows; false: the desk has gone meanwhile
    std::string KeysOfRows(int first, int end) const;
    std::vector<std::string> Chosen() const;

    CDeskFigures& m_desk;
    const CMarketReader& m_market;
    ModuleCommandCallback m_command;
    std::string m_userScheme;
    std::vector<std::string> m_shown;
    std::string m_askedKeys; // whose quotes the terminal was asked for
    int m_secondsSinceAsked = 0;
    std::vector<MarketBlock> m_blocks;
    CComboBox m_lists;
    CFigureTree m_figures;
    CValueGrid m_grid;
    CButton m_manage;
};
