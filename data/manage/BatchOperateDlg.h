#pragma once

// Dialogs that act on many instruments at once: those that are ticked go into a block, or are marked.

#include "data/manage/InstrumentListCtrl.h"
#include "data/store/blocks/BlockCategories.h"
#include "platform/ui/Dialog.h"

class CTickedInstrumentsDlg : public CDialog
{
public:
    using CDialog::CDialog;
    enum Control { AddButton = 27, RemoveButton = 36, TickNoneButton = 43, InstrumentList = 1303, TickAllButton = 1408, MarkButton = 1897 };

    DECLARE_MESSAGE_MAP()

protected:
    void PrepareList(const std::vector<CIconListCtrl::Column>& columns);
    void OnTickAll() { TickAll(true); }
    IndexList GetTicked(const char* advice); // tells what to do when nothing is ticked

    virtual void OnAdded() {}
    virtual void OnMarked() {}
    virtual bool GoesOnAfterCancel() const { return false; } // marks the others though the user cancels the text for one

    CInstrumentListCtrl m_list;

private:
    void TickAll(bool on);
    void OnTickNone() { TickAll(false); }
    void OnAddToBlock();
    void OnMarkMenu();
    void OnMark(int command);
    void AskForTexts(const IndexList& stocks);
};

// The rows of a list, or what the clipboard names.
class CBatchOperateDlg : public CTickedInstrumentsDlg
{
public:
    static constexpr int IDD = 569;
    explicit CBatchOperateDlg(CWnd* parent = nullptr) : CTickedInstrumentsDlg(IDD, parent) {}

    static bool AskForAllRows(const CWnd& table); // false: only those that show

    IndexList m_stocks;
    int m_category = CategoryFavorites; // the list that they come from
    int m_block = -1;
    bool m_isBlockLocked = true; // nothing can be taken out of that list
    bool m_isWholeReport = false;
    bool m_isFromClipboard = false;
    bool m_isTopmost = false;
    bool m_hasRemoved = false; // afterwards: the list is another one

    bool OnInitDialog() override;

    DECLARE_MESSAGE_MAP()

private:
    void OnAdded() override { EndDialog(IDOK); }
    void OnRemoveFromBlock();
};

// The instruments that carry a mark.
class CMarkManageDlg : public CTickedInstrumentsDlg
{
public:
    static constexpr int IDD = 768;
    explicit CMarkManageDlg(CWnd* parent = nullptr) : CTickedInstrumentsDlg(IDD, parent) {}

    bool OnInitDialog() override;

    DECLARE_MESSAGE_MAP()

private:
    void OnMarked() override;
    bool GoesOnAfterCancel() const override { return true; }
    void OnFilter(int) { OnMarked(); }
    void OnDoubleClick(NMHDR*, LRESULT*);
};
