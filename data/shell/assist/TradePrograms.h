#pragma once

// Trade programs that run as processes of their own, and the user's choice among them and the embedded client; also the
// edition's information program and its messenger. What is started here is asked to end with the terminal.

#include "platform/ui/Dialog.h"
#include "platform/ui/Lists.h"

constexpr int CommandInformationProgram = 34226;

bool StartTradeProgram(HWND window); // the configured one
bool StartTradeDesk(HWND window);    // that of the install folder

bool HasOutsideTradeProgram();
bool PrefersOutsideTradeProgram(); // the user has chosen an added one
void RunOutsideTradeProgram(CWnd& frame);

bool HasQjProgram(); // the messenger of the install folder, for editions without its module
void RunQjProgram(CWnd& frame);

int GetTradeProgramChoice(); // among the added entries that have a name; -1: none yet
void ShowTradeProgramChoice(CWnd* parent, int current);
void AskForFirstTradeProgram(); // where there is a choice, and the user has never made it

class CTradeProgramDlg : public CDialog
{
public:
    static constexpr int IDD = 637;
    enum Control { HintLabel = 1726, ProgramList = 1818 };
    enum Mode { MustChoose = 0, Configured = 1 };

    explicit CTradeProgramDlg(CWnd* parent) : CDialog(IDD, parent) {}

    Mode mode = Configured;
    std::vector<std::string> names; // to choose from
    int chosen = 0;

    bool OnInitDialog() override;
    void OnOK() override;
    DECLARE_MESSAGE_MAP()

private:
    void OnDoubleClick(NMHDR* notice, LRESULT*);

    CImageList m_images;
    CListCtrl m_list;
};
