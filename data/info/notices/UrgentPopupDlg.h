#pragma once

// A notice that is a page: the broker's, by its address, or the archive that the quote host names.

#include "data/controls/SkinButton.h"
#include "data/info/web/WebBrowser2.h"
#include "platform/ui/Dialog.h"

std::string GetWebNoticeFile();
bool IsWebNoticeCurrent(); // the file is the one that the host names

class CUrgentPopupDlg : public CDialog
{
public:
    static constexpr int IDD = 1486;
    explicit CUrgentPopupDlg(CWnd* parent) : CDialog(IDD, parent) {}

    std::string address; // empty: the host's archive
    bool offersToStaySilent = true;
    int staysSilent = 0; // for the rest of the day
    CWebBrowser2 browser;

protected:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    void OnCancel() override { OnOK(); }
    bool OnEraseBkgnd(CDC* dc);
    LRESULT OnNcHitTest(CPoint) { return HTCAPTION; }
    LRESULT OnShowPage(WPARAM, LPARAM);
    LRESULT OnCloseButton(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()

private:
    CSkinButton m_close;
};
