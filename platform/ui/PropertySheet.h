#pragma once

// Dialogs with several pages.

#include "platform/ui/Dialog.h"

class CPropertySheet;

class CPropertyPage : public CDialog
{
public:
    explicit CPropertyPage(int templateId, std::string_view title = {}); // without one: the template's caption

    virtual bool OnSetActive() { return true; }
    virtual bool OnKillActive(); // UpdateData; false keeps the page
    virtual bool OnApply();      // false keeps the sheet open
    void OnOK() override {}
    void OnCancel() override {}
    virtual void OnReset() {} // the sheet was cancelled

    void SetModified(bool changed = true);
    bool IsModified() const { return m_modified; }
    const std::string& GetTitle() const { return m_title; }

private:
    friend class CPropertySheet;
    bool Open(CPropertySheet* sheet, const CRect& room);

    CPropertySheet* m_sheet = nullptr;
    std::string m_title;
    bool m_modified = false;
};

constexpr unsigned PSH_NOAPPLYNOW = 0x80;

class CPropertySheet : public CDialog
{
public:
    explicit CPropertySheet(std::string_view title, CWnd* parent = nullptr, int firstPage = 0);

    // The sheet looks at the pages; they live as long as it is open.
    void AddPage(CPropertyPage* page);
    int GetPageCount() const { return static_cast<int>(m_pages.size()); }
    CPropertyPage* GetPage(int index) const;
    int GetPageIndex(const CPropertyPage* page) const;

    int DoModal() override;
    bool Create(CWnd* parent = nullptr, std::uint32_t style = 0); // modeless; with WS_CHILD a part of the parent, without buttons
    bool SetActivePage(int index);
    int GetActiveIndex() const { return m_active; }
    CPropertyPage* GetActivePage() const { return GetPage(m_active); }
    bool PressButton(int id); // IDOK, IDCANCEL, ApplyId

    bool OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;

    static constexpr int ApplyId = 0x3021;
    struct
    {
        unsigned dwFlags = 0;
    } m_psh; // PSH_NOAPPLYNOW: without "应用(&A)"

protected:
    bool OnCommand(WPARAM wParam, LPARAM lParam) override;
    bool OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* answer) override;

private:
    friend class CPropertyPage;
    bool Open(CWnd* parent, bool modal, std::uint32_t style = 0);
    CRect PageRoom() const;
    bool Apply();
    void ShowModified();

    std::string m_title;
    std::vector<CPropertyPage*> m_pages;
    int m_active = -1;
    int m_first = 0;
    CTabCtrl m_tabs;
    CButton m_ok, m_cancel, m_apply;
};
