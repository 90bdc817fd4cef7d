#pragma once

// The names that a search found. Only the rows in view are ever looked at, so their number doesn't matter.

#include "platform/ui/Controls.h"

#include <functional>
#include <optional>

class CSearchListCtrl : public CWnd
{
public:
    static constexpr int RowHeight = 16;

    bool Create(CWnd* parent, int id, std::function<void()> pick); // after a double click on a row

    void SetRows(std::vector<std::shared_ptr<const std::string>> names); // the first is selected
    int GetItemCount() const { return static_cast<int>(m_names.size()); }
    std::string GetItemText(int row) const;
    int GetSelectedRow() const { return m_selected; }
    void SelectRow(int row); // the nearest that there is
    void SetSelectColor(COLORREF color);

    DECLARE_MESSAGE_MAP()

private:
    int RowsInView() const;
    int RowAt(CPoint at) const;
    void ScrollTo(int top);
    void OnPaint();
    void OnSize(unsigned, int, int);
    void OnVScroll(unsigned code, unsigned position, CWnd*);
    bool OnMouseWheel(unsigned, short delta, CPoint);
    void OnLButtonDown(unsigned, CPoint at);
    void OnLButtonDblClk(unsigned, CPoint at);

    std::function<void()> m_pick;
    std::vector<std::shared_ptr<const std::string>> m_names; // they stay on show when the entries are cleared
    int m_selected = -1;
    int m_top = 0;
    int m_turned = 0; // of the wheel, less than a row
    std::optional<COLORREF> m_selectColor;
};
