#pragma once

// The list of a dialog that shows texts and figures in columns, and can be sorted by any of them.

#include "data/controls/ColorLists.h"
#include "data/controls/ListIcons.h"

#include <string>
#include <vector>

class CFigureListCtrl : public CPlainListCtrl
{
public:
    static constexpr int FavoriteIcon = 325, FundIcon = 599;
    enum Content { Text, Figure, SignedFigure }; // the last in the colours of rise and fall

    struct Column
    {
        const char* title;
        int width;
        Content content = Figure;
    };
    struct Row
    {
        std::vector<std::string> cells;
        int data = 0;
        int icon = 0; // among those of the list
    };

    void TakeOver(int id, CWnd* dialog, std::vector<Column> columns, std::initializer_list<int> icons = { InstrumentIcon });

    // The rows come sorted by that column, the largest first; -1: by none. A selected row stays so where its data come again.
    void Show(std::vector<Row> rows, int sortedBy = -1);
    void SortBy(int column); // the smallest first; the same column again turns the order round
    const std::vector<Row>& GetRows() const { return m_rows; }
    int GetSelectedData() const; // -1: none

private:
    void Fill(int selectedData);

    std::vector<Column> m_columns;
    std::vector<Row> m_rows;
    CImageList m_icons;
    int m_sortColumn = -1;
    bool m_isAscending = false;
};

void OpenSelectedInstrument(const CFigureListCtrl& list); // whose rows carry global indexes
