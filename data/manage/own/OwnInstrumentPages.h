/*
 * Declares the base page that holds the list, the buttons and the course of every change, and
 * three derived pages for composites, external and delisted instruments. A derived page describes
 * itself in a Kind and supplies the rows, the dialog and the removal; it may also add bars, a
 * repeat action and a reaction to the selection. The base calls these in a fixed order: edit or
 * remove, then reload and fill, then make bars.
 */
#pragma once

// The three lists of the user's own instruments. Every change goes to the store at once.

#include "data/controls/ColorLabel.h"
#include "data/manage/InstrumentListCtrl.h"
#include "platform/ui/PropertySheet.h"

class COwnInstrumentPage : public CPropertyPage
{
public:
    enum Control { NoteLabel = 1726, DescriptionBox = 1961, AgainButton = 1973, ViewButton = 1975 };

    bool OnInitDialog() override;

protected:
    // Holds what differs between pages as data, so that the base needs no virtual function for it.
    // The texts are kept as pointers and must outlive the page, as literals do.
    struct Kind
    {
        int templateId;
        int list;
        int addButton;
        int editButton;
        int removeButton;
        const char* limitText;
        unsigned limitIcon;
        std::vector<CIconListCtrl::Column> columns;
    };
    using Row = std::vector<std::string>; // the code comes first

    // The template number is read before the move, because the base class is initialised ahead of
    // m_kind.
    explicit COwnInstrumentPage(Kind kind) : CPropertyPage(kind.templateId), m_kind(std::move(kind)) {}
    bool OnCommand(WPARAM wParam, LPARAM lParam) override;
    bool OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* answer) override;
    int DemandRow(); // the selected one; without one the user is told, and it is -1

    // None means the user backed out, and nothing is reloaded. Refused means the store couldn't
    // save, which leads to a reload and a warning.
    enum class Change { None, Saved, Refused };
    static Change SavedIf(bool isSaved) { return isSaved ? Change::Saved : Change::Refused; }

    virtual std::vector<Row> ListRows() const = 0;
    virtual Change Edit(int position) = 0; // -1: a new one
    virtual bool Remove(int position) = 0;
    virtual void MakeBars(int /*position*/) {} // after it was added or changed
    virtual void OnAgain() {}
    virtual void OnSelected(int /*position*/) {}

private:
    void OnAdd();
    void OnEdit();
    void OnRemove();
    void OnView();
    bool Apply(Change change, int selected); // true when it was saved
    void Fill(int selected);

    Kind m_kind;
    CIconListCtrl m_list;
    CColorLabel m_note;
};

class CLocalIndexMngDlg : public COwnInstrumentPage
{
public:
    static constexpr int IDD = 891;
    // The list has the same number as on the page for external instruments. They don't clash, as
    // each page is a dialog of its own.
    enum { List = 1958, EditButton = 1959, RemoveButton = 1960, AddButton = 1962 };
    CLocalIndexMngDlg();

private:
    std::vector<Row> ListRows() const override;
    Change Edit(int position) override;
    bool Remove(int position) override;
    // The position is dropped because composites are computed all together.
    void MakeBars(int) override { OnAgain(); }
    void OnAgain() override;
    void OnSelected(int position) override;
};

class CLocalExternMngDlg : public COwnInstrumentPage
{
public:
    static constexpr int IDD = 893;
    enum { List = 1958, AddButton = 1976, EditButton = 1977, RemoveButton = 1978 };
    CLocalExternMngDlg();

private:
    std::vector<Row> ListRows() const override;
    Change Edit(int position) override;
    bool Remove(int position) override;
    void MakeBars(int position) override;
    void OnAgain() override;
};

class CLocalPtStkMngDlg : public COwnInstrumentPage
{
public:
    static constexpr int IDD = 898;
    // This page overrides neither MakeBars nor OnAgain, so a saved change is followed by no
    // further work here.
    enum { AddButton = 1997, EditButton = 1998, RemoveButton = 1999, List = 2006 };
    CLocalPtStkMngDlg();

private:
    std::vector<Row> ListRows() const override;
    Change Edit(int position) override;
    bool Remove(int position) override;
};
