/*
 * Declares the shared part of three dialogs that edit one record each. A derived dialog hands its
 * prefix and control numbers to the base, and answers through virtual functions what differs by
 * kind: faults in its other fields, whether a code is taken, and how the record is filled. To
 * change an existing entry the caller uses SetRecord before DoModal; for a new one it leaves that
 * out and the position stays -1. The checks for used codes go to the shared local code store,
 * which must exist while a dialog is open.
 */
#pragma once

// The dialogs in which one of the user's own instruments is made or changed. After OK the caller reads the record.

#include "data/controls/ColorLabel.h"
#include "data/manage/InstrumentListCtrl.h"
#include "data/store/own/LocalCodeStore.h"
#include "platform/ui/Dialog.h"

// A code of a fixed prefix and three digits, a short name, and a line that tells what is wrong.
class COwnInstrumentDlg : public CDialog
{
public:
    void OnOK() override;

protected:
    // Control numbers differ from dialog to dialog, so the base can't use constants: the digits
    // are 1967 for composites and external instruments, but 2001 for delisted ones.
    struct Controls
    {
        int prefix;
        int digits;
        int name;
        int status;
    };
    COwnInstrumentDlg(int templateId, CWnd* parent, const char* prefix, Controls controls)
        : CDialog(templateId, parent), m_prefix(prefix), m_controls(controls)
    {}

    void ShowCodeAndName(std::string_view code, std::string_view name);
    std::string GetTrimmedText(int id) const;
    // The id must be that of a combo box which this dialog has by now. For a window of another
    // class the cast to a reference throws std::bad_cast.
    CComboBox& GetBox(int id) const { return dynamic_cast<CComboBox&>(*GetDlgItem(id)); }
    void FillBox(int id, std::span<const char* const> entries, int chosen);

    // Null stands for no fault. The dialog for external instruments keeps this answer, the other
    // two give their own.
    virtual const char* FindFault() const { return nullptr; } // of the other fields
    virtual bool IsCodeUsed(std::string_view code) const = 0;
    virtual void FillRecord(std::string_view code, std::string_view name) = 0;

    // IsCodeUsed hands it to the store along with the code, since an entry that is being changed
    // already holds its code in that list.
    int m_position = -1; // in the list of its kind; -1: a new one

private:
    // The pointer is kept, not the text, so the prefix must outlive the dialog, as a string
    // literal does.
    const char* m_prefix;
    Controls m_controls;
    CColorLabel m_status;
};

class CLocalIndexSetDlg : public COwnInstrumentDlg
{
public:
    static constexpr int IDD = 892;
    enum Control {
        ClearButton = 1954,
        AddButton = 1955,
        RemoveButton = 1956,
        MemberList = 1963,
        AuthorEdit = 1964,
        BaseValueEdit = 1965,
        NameEdit = 1966,
        DigitsEdit = 1967,
        BaseDatePicker = 1968,
        WeightingBox = 1969,
        StatusLabel = 1970,
        DescriptionEdit = 1971,
        ExclusionEdit = 1972,
        PrefixLabel = 1993,
    };
    explicit CLocalIndexSetDlg(CWnd* parent = nullptr);
    void SetRecord(const CompositeCodeRecord& record, int position);
    void AddMembers(const IndexList& indexes); // those that can be

    CompositeCodeRecord m_record {};
    // Kept beside the record because the store takes the two as separate arguments when a
    // composite is added or replaced.
    std::vector<CompositeMemberRecord> m_members;

    bool OnInitDialog() override;

    DECLARE_MESSAGE_MAP()

private:
    void OnAdd();
    void OnRemove();
    void OnClear();
    void ShowMembers();
    const char* FindFault() const override;
    bool IsCodeUsed(std::string_view code) const override { return g_localCodes->IsCompositeCodeUsed(code, m_position); }
    void FillRecord(std::string_view code, std::string_view name) override;

    CInstrumentListCtrl m_list;
    CDateTimeCtrl m_baseDate;
};

class CLocalExternSetDlg : public COwnInstrumentDlg
{
public:
    static constexpr int IDD = 894;
    enum Control {
        NameEdit = 1966,
        DigitsEdit = 1967,
        StatusLabel = 1970,
        BrowseButton = 1979,
        PathEdit = 1980,
        DateFormatBox = 1981,
        SeparatorBox = 1984,
        SkippedEdit = 1985,
        RatioBox = 1986,
        PrefixLabel = 1993,
    };
    explicit CLocalExternSetDlg(CWnd* parent = nullptr);
    void SetRecord(const ExternCodeRecord& record, int position);

    ExternCodeRecord m_record {};

    bool OnInitDialog() override;

    DECLARE_MESSAGE_MAP()

private:
    void OnBrowse();
    bool IsCodeUsed(std::string_view code) const override { return g_localCodes->IsExternCodeUsed(code, m_position); }
    void FillRecord(std::string_view code, std::string_view name) override;
};

class CLocalPtStkSetDlg : public COwnInstrumentDlg
{
public:
    static constexpr int IDD = 899;
    enum Control {
        // The two radio buttons aren't neighbours: 2001 and 2002 between them are edit fields, so
        // a range from one radio to the other would take in more than radios.
        ShenzhenRadio = 2000,
        DigitsEdit = 2001,
        NameEdit = 2002,
        ShanghaiRadio = 2003,
        FormerCodeEdit = 2004,
        ReferenceList = 2005,
        StatusLabel = 2008,
        PrefixLabel = 2009,
    };
    explicit CLocalPtStkSetDlg(CWnd* parent = nullptr);
    void SetRecord(const DelistedCodeRecord& record, int position);

    DelistedCodeRecord m_record {};

    bool OnInitDialog() override;

    DECLARE_MESSAGE_MAP()

private:
    void FillReferenceList();
    void OnReferenceChosen();
    void ShowFormer(bool isShanghai, std::string_view code);
    const char* FindFault() const override;
    bool IsCodeUsed(std::string_view code) const override { return g_localCodes->IsDelistedCodeUsed(code, m_position); }
    void FillRecord(std::string_view code, std::string_view name) override;

    CListBox m_references;
};
