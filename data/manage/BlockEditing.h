#pragma once

// The user makes, deletes, renames and moves his blocks, from whatever dialog. Blocks go by their numbers: 0 is the favourites.
// Table and files change together and at once, so that neither is lost without the other.

#include "data/controls/FilterEdit.h"
#include "data/store/table/StockTable.h"
#include "platform/ui/Dialog.h"

class CIconListCtrl;

// The name of a block and the abbreviation that names its file and finds it on the keyboard.
class CNewBlockDlg : public CDialog
{
public:
    static constexpr int IDD = 376;
    explicit CNewBlockDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    std::string Name, Abbreviation;
    bool IsNew = false; // else it gets another name

    bool OnInitDialog() override;
    void OnOK() override;

    DECLARE_MESSAGE_MAP()

private:
    void OnNameChanged();

    CFilterEdit m_abbreviation;
};

int CountUserBlocks(); // with the two fixed ones
void ShowUserBlocks(CIconListCtrl& list, int selected);

// Each asks what it needs and tells what went wrong. False: nothing has changed.
bool CreateUserBlock(CWnd& owner, std::string_view adviceOnAbbreviation = {}); // it becomes the last one
bool DeleteUserBlock(CWnd& owner, int block);
bool RenameUserBlock(CWnd& owner, int block);
void SwapUserBlocks(int first, int second);

// Asks whether they are to leave a block; the first ones are named below the question.
bool ConfirmRemoval(const CWnd& owner, const std::string& question, const IndexList& stocks);
