#pragma once

// The user's templates of indicators: put in order, renamed and deleted; one more saved; an instrument bound to one.
// It works on copies, so that cancelling leaves all as it was.

#include "data/pages/IndicatorTemplates.h"
#include "platform/ui/Dialog.h"
#include "platform/ui/Lists.h"

class CTemplateMgrDlg : public CDialog
{
public:
    static constexpr int IDD = 805;
    explicit CTemplateMgrDlg(CWnd* parent = nullptr) : CDialog(IDD, parent) {}

    enum Mode { Manage, SaveAs, Bind };
    void SetOpenMode(Mode mode) { m_mode = mode; }
    void SetCurrentTemplate(const TemplateRecord& record) { m_current = record; } // the one to be saved
    void SetCodeRecord(const CodeRecord& code);                                   // the one to be bound

    std::string GetSavedName() const; // after IDOK

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnOK() override;
    DECLARE_MESSAGE_MAP()

private:
    bool ShowsBindings() const { return m_tabs.GetCurSel() == 1; }
    void ShowTab();
    void FillRows(int chosen);
    int NeedRow(const char* request = "请在列表中进行选择!"); // -1, after asking for one
    std::string NeedName(const char* request);                // empty, likewise
    int FindName(std::string_view name) const;
    void Warn(std::string_view text);

    void OnTabChanged(NMHDR*, LRESULT*) { ShowTab(); }
    void OnDoubleClick(NMHDR*, LRESULT*);
    void OnDelete();
    void OnMove(int id);
    void OnName() { m_mode == SaveAs ? Save() : Rename(); }
    void OnNameFocus(); // Enter saves under the typed name, else it replaces the chosen template
    void OnNameLeft();

    void Rename();
    void Save();
    void Replace();
    void BindInstrument();
    TemplateRecord TakeCurrent(std::string_view name);
    void KeepAndClose();

    CTabCtrl m_tabs;
    CListCtrl m_list;
    CImageList m_images;
    Mode m_mode = Manage;
    std::vector<TemplateRecord> m_templates = g_templates;
    std::vector<TemplateBindRecord> m_binds = g_templateBinds;
    TemplateRecord m_current {};
    TemplateBindRecord m_instrument {};
};
