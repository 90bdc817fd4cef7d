/*
 * The dialog's edits reach g_settings only through OnOK, so leaving it any other way drops them.
 */
#pragma once

// "滚动资讯设置": edits a copy of the settings, one ticker at a time.

#include "data/controls/FlatButtons.h"
#include "data/store/settings/UserSettings.h"
#include "platform/ui/Dialog.h"

class CRollInfoSettingsDlg : public CDialog
{
public:
    static constexpr int IDD = 566;
    enum ControlId {
        ContentRadio = 1374,
        StyleRadio = 1378,
        IntervalEdit = 1757,
        PauseEdit = 1758,
        OnTopCheck = 1821,
        FloatingCheck = 1822,
        InBarCheck = 1823,
        ColorBox = 2012,
        TickerCombo = 11027,
    };

    explicit CRollInfoSettingsDlg(CWnd* parent) : CDialog(IDD, parent) {}

    bool OnInitDialog() override;
    void OnOK() override;
    void DoDataExchange(CDataExchange* exchange) override;

    DECLARE_MESSAGE_MAP()

private:
    void OnTickerChosen();
    void OnColor();
    void OnFloating();

    // Taken when the object is constructed, so later changes to g_settings do not show up in it.
    RollInfoSettings m_settings = g_settings.rollInfo;
    // Index into both m_settings.tickers and the list in m_tickers.
    int m_ticker = 0;
    CComboBox m_tickers;
    CColorPushButton m_color;
};
