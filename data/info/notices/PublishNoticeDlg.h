#pragma once

// An editor of the service writes a notice for one group of users.

#include "modules/usersync/UserSync.h"
#include "platform/ui/Dialog.h"

class CPublishNoticeDlg : public CDialog
{
public:
    static constexpr int IDD = 6200;
    enum Control { ContentEdit = 1474, SourceEdit = 6201, ImportButton = 6202, GroupCombo = 6203, LastDayPicker = 6205 };
    explicit CPublishNoticeDlg(CWnd* parent) : CDialog(IDD, parent) {}

    PendingNoticeRecord notice {}; // after OK

    bool OnInitDialog() override;
    void OnOK() override;
    void Import(const std::string& file);
    DECLARE_MESSAGE_MAP()

private:
    void OnImport();

    CComboBox m_group;
    CRichEditCtrl m_content;
    CDateTimeCtrl m_lastDay;
    CEdit m_source;
};
