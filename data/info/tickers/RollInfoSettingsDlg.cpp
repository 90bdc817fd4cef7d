/*
 * DoDataExchange carries values between the controls and the private copy m_settings, binding the
 * per-ticker controls to the entry that m_ticker selects. Choosing another ticker saves the old
 * entry and then loads the new one. OnOK alone copies the result to g_settings, after a last
 * exchange that must succeed.
 */
#include "data/info/tickers/RollInfoSettingsDlg.h"

#include "data/info/tickers/RollInfo.h"
#include "platform/ui/CommonDialogs.h"

BEGIN_MESSAGE_MAP(CRollInfoSettingsDlg, CDialog)
    ON_CBN_SELCHANGE(TickerCombo, OnTickerChosen)
    ON_COMMAND(ColorBox, OnColor)
    ON_COMMAND(FloatingCheck, OnFloating)
END_MESSAGE_MAP()

bool CRollInfoSettingsDlg::OnInitDialog()
{
    // The base call comes first because m_tickers gets its window in DoDataExchange. The strings
    // go in by the order of the tickers array, as the selected index becomes m_ticker.
    CDialog::OnInitDialog();
    m_tickers.AddString("即时信息滚动条");
    m_tickers.AddString("固定栏目滚动条");
    m_tickers.SetCurSel(m_ticker);
    m_tickers.EnableWindow(HasSecondTicker());
    OnFloating();
    return true;
}

void CRollInfoSettingsDlg::DoDataExchange(CDataExchange* exchange)
{
    constexpr int largestFactor = 50000;
    RollInfoSettings::Ticker& ticker = m_settings.tickers[m_ticker];
    DDX_Control(exchange, TickerCombo, m_tickers);
    DDX_Control(exchange, ColorBox, m_color);
    DDX_Check(exchange, InBarCheck, ticker.isOn);
    DDX_Radio(exchange, ContentRadio, ticker.content);
    DDX_Radio(exchange, StyleRadio, ticker.scrollStyle);
    DDX_Text(exchange, IntervalEdit, ticker.interval);
    DDV_MinMaxInt(exchange, ticker.interval, 1, largestFactor);
    DDX_Text(exchange, PauseEdit, ticker.pause);
    DDV_MinMaxInt(exchange, ticker.pause, 1, largestFactor);
    DDX_Check(exchange, FloatingCheck, m_settings.isFloating);
    DDX_Check(exchange, OnTopCheck, m_settings.isOnTop);
    // The button is only given the colour here. OnColor stores a choice straight in m_settings, so
    // the exchange has nothing to read back.
    m_color.SetColor(static_cast<COLORREF>(ticker.textColor));
}

void CRollInfoSettingsDlg::OnTickerChosen()
{
    // Saves into the old ticker's entry, so it must run before m_ticker changes. If an interval or
    // pause is outside 1 to 50000, the list returns to the old ticker.
    if (!UpdateData()) {
        m_tickers.SetCurSel(m_ticker);
        return;
    }
    m_ticker = std::max(m_tickers.GetCurSel(), 0);
    UpdateData(false);
    m_color.Redraw();
}

void CRollInfoSettingsDlg::OnColor()
{
    CColorDialog colors(m_color.GetColor(), 0, this);
    if (colors.DoModal() != IDOK)
        return;
    m_settings.tickers[m_ticker].textColor = static_cast<int>(colors.GetColor());
    m_color.SetColor(colors.GetColor());
    m_color.Redraw();
}

void CRollInfoSettingsDlg::OnFloating()
{
    const bool isFloating = IsDlgButtonChecked(FloatingCheck);
    ShowDlgItem(OnTopCheck, isFloating);
    EnableDlgItem(InBarCheck, !isFloating);
}

void CRollInfoSettingsDlg::OnOK()
{
    if (!UpdateData())
        return;
    m_settings.isShown = g_settings.rollInfo.isShown; // its window may have been closed meanwhile
    g_settings.rollInfo = m_settings;
    EndDialog(IDOK);
}
