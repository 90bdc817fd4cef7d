/*
 * Two menu commands are served here: one opens the order book with five or ten levels as
 * g_settings.tenLevels says, the other runs the modal dialog that edits this choice. The dialog
 * copies the settings into its controls when it opens and back only on OK, so Cancel changes
 * nothing.
 */
#include "data/panels/warrants/KQSSetDlg.h"

#include "data/frame/FrameCommand.h"
#include "data/frame/ModelessDialogs.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"
#include "data/panels/warrants/KQS2Dlg.h"
#include "data/panels/warrants/KQSDlg.h"
#include "data/store/settings/UserSettings.h"

namespace
{

void ShowBook(CWnd& frame)
{
    if (g_settings.tenLevels)
        g_modelessDialogs.Show<CKQS2Dlg>(&frame);
    else
        g_modelessDialogs.Show<CKQSDlg>(&frame);
}

void ShowSettings(CWnd& frame)
{
    // The kind of window is fixed when it is shown, so an open book is closed before the choice
    // can change. If it refuses, it stays and the dialog does not open.
    if (CBookWindow* book = g_modelessDialogs.Find<CBookWindow>()) {
        if (book->RefusesWhileOrdering())
            return;
        g_modelessDialogs.Close(reinterpret_cast<WPARAM>(static_cast<CWnd*>(book)));
    }
    CKQSSetDlg(&frame).DoModal();
}

const FrameCommand showsBook(CommandOrderBookWindow, ShowBook);
const FrameCommand showsSettings(CommandOrderBookSettings, ShowSettings);
const MenuEntry bookEntry(CommandOrderBookWindow, "权证盘口王", CommandLockCursor);
const MenuEntry settingsEntry(CommandOrderBookSettings, "权证盘口王设置", CommandOrderBookWindow);

} // namespace

BEGIN_MESSAGE_MAP(CKQSSetDlg, CDialog)
    ON_BN_CLICKED(FiveLevelsRadio, OnLevels)
    ON_BN_CLICKED(TenLevelsRadio, OnLevels)
END_MESSAGE_MAP()

bool CKQSSetDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    CheckRadioButton(FiveLevelsRadio, TenLevelsRadio, g_settings.tenLevels ? TenLevelsRadio : FiveLevelsRadio);
    CheckDlgButton(FollowCheck, g_settings.panelFollows);
    // OnLevels otherwise runs only on a click, so the check box gets its first enabled state here.
    OnLevels();
    return true;
}

void CKQSSetDlg::OnOK()
{
    g_settings.tenLevels = IsDlgButtonChecked(TenLevelsRadio);
    g_settings.panelFollows = IsDlgButtonChecked(FollowCheck);
    CDialog::OnOK();
}
