#pragma once

// The lists of dialogs that show instruments or blocks.

#include "data/store/table/StockTable.h"
#include "platform/ui/Lists.h"

#include <optional>

class CIconListCtrl : public CListCtrl
{
public:
    enum Icon { InstrumentIcon, BlockIcon, ChosenBlockIcon, MarketIcon };
    struct Column
    {
        Column(const char* heading, int pixels = 0) : title(heading), width(pixels) {}
        const char* title;
        int width; // 0: what the others leave
    };

    void TakeOver(int id, CWnd* dialog, const std::vector<Column>& columns = { Column("") });
    int AddRow(Icon icon, const std::vector<std::string>& cells, int data = 0);
    int GetSelectedRow() const { return GetNextItem(-1, LVNI_SELECTED); }
    void SelectRow(int row); // alone, and in sight; -1: none

private:
    CImageList m_icons;
};

// Its rows carry global indexes.
class CInstrumentListCtrl : public CIconListCtrl
{
public:
    static constexpr int CodeWidth = 96;
    void TakeOver(int id, CWnd* dialog) { CIconListCtrl::TakeOver(id, dialog, { { "品种代码", CodeWidth }, { "品种名称" } }); }

    int AddInstrument(int index); // its row; -1 when the table doesn't know it
    void Show(const IndexList& indexes);
    std::int16_t GetIndex(int row) const { return static_cast<std::int16_t>(GetItemData(row)); }
    IndexList GetSelected() const;
    void ShowChanged(const IndexList& indexes, int selected); // scrolled as it was
    void RemoveSelectedFrom(IndexList& indexes);              // and shows the rest
};

// Those that the list doesn't hold yet, until it is full; how many that were.
int AppendMissing(IndexList& list, const IndexList& added, size_t maximum);

// A character with which a dialog opens the keyboard wizard.
std::optional<char> GetWizardCharacter(const MSG& message);

// For a window beside the pages, where nothing else can be typed: a code and a function key are meant for the page in front, which gets
// them. False: it was neither.
bool TypesForPage(const MSG& message);
constexpr LPARAM PlainKeyOfList = -1; // with the WM_CHAR that the page gets
