#pragma once

// What the quote service wants every user to read at once. A notice lies as a record in the user's tmp folder until its last
// day; the login and the notice thread put it there.

#include "data/info/web/WebBrowser2.h"
#include "platform/ui/Dialog.h"

#include <string>
#include <string_view>

enum UrgentNoticeKind { ServiceNotice = 0, UserNotice = 1, BackgroundNotice = 2, WebNotice = 3 };

// Forced: it is new, or the user asks for it. Else it may be one that he has read today. True when one was shown, which needs the
// main window on the screen.
bool ShowUrgentNotices(bool forced, int kind);
bool IsUrgentNoticeOpen();

class CUrgentNoticeDlg : public CDialog
{
public:
    static constexpr int IDD = 1485;
    explicit CUrgentNoticeDlg(CWnd* parent) : CDialog(IDD, parent) {}

    std::string caption;
    std::string text;
    int lastDay = 0; // yyyymmdd
    bool offersToStaySilent = true;
    int staysSilent = 0;  // for the rest of the day
    CWebBrowser2 browser; // shows a text that is an address

protected:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    void OnLink(NMHDR* notice, LRESULT*);
    LRESULT OnShowText(WPARAM, LPARAM);
    void OnSave();
    void OnCancel() override { OnOK(); }
    DECLARE_MESSAGE_MAP()

private:
    CRichEditCtrl m_text;
};

// For a window whose title somebody outside chooses: it can't pass for one of the program's own, such as the login.
std::string MakeNoticeTitle(std::string_view given);

std::string FindWebAddress(std::string_view text); // the first of http or https; empty: none
