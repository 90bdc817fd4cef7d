#pragma once

// The control that lies over a grid's cell while the user changes it. Every change is passed on at once, so nothing typed is lost
// when the next click goes to a button elsewhere.

#include "modules/qzvctrl/GridCell.h"
#include "platform/ui/Controls.h"

#include <functional>

std::string DateToCellText(int date);
int DateOfCellText(std::string_view text); // 0: no date

class CGridEditor : public CWnd
{
public:
    struct Listener
    {
        std::function<void(std::string_view text)> changed;
        std::function<void()> finished; // the user is done: close it
    };

    CGridEditor(CWnd* grid, Listener listener);

    void Open(CCellID where, const CGridCell& cell, const CRect& place, const CFont* font);
    void Type(char byte); // that went to the grid before the editor had the focus
    void Close();
    bool IsOpen() const { return m_control; }
    CCellID GetCell() const { return m_cell; }
    bool HasChanged() const { return m_text != m_original; }

    bool PreTranslateMessage(MSG* message) override;

    DECLARE_MESSAGE_MAP()

private:
    void Take(std::string text);
    void Finish();
    void OnEditChanged();
    void OnEditLeft();
    void OnOptionChosen();
    void OnDateChanged(NMHDR*, LRESULT*);

    Listener m_listener;
    CEdit m_edit;
    CComboBox m_combo;
    CDateTimeCtrl m_date;
    CWnd* m_control = nullptr; // the one that shows
    CCellID m_cell;
    std::string m_original;
    std::string m_text;
    std::string m_typed; // the first half of a character
};
