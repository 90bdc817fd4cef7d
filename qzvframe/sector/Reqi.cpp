/*
 * Lets the user take the latest date or pick one. The exchange copies the radio index and the
 * picker's date to and from Chosen, from which GetResult makes the text.
 */
#include "qzvframe/sector/Reqi.h"

namespace
{

constexpr int DateDialog = 2732;

enum Control { DatePicker = 3051, LatestButton = 3053, CustomButton = 3055 };

} // namespace

BEGIN_MESSAGE_MAP(CReqi, CDialog)
    ON_BN_CLICKED(LatestButton, EnablePicker)
    ON_BN_CLICKED(CustomButton, EnablePicker)
END_MESSAGE_MAP()

CReqi::CReqi(CWnd* parent, std::string caption, std::string latest)
    : CDialog(DateDialog, parent), m_caption(std::move(caption)), m_latest(std::move(latest))
{}

void CReqi::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, DatePicker, m_picker);
    DDX_Radio(exchange, LatestButton, Chosen.kind);
    if (exchange->m_bSaveAndValidate)
        Chosen.date = m_picker.GetDate();
    else
        m_picker.SetDate(Chosen.date);
}

bool CReqi::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetWindowText(m_caption);
    // Reads the radio button's state, so it must follow the exchange in the base class's
    // OnInitDialog.
    EnablePicker();
    return true;
}

void CReqi::EnablePicker() { m_picker.EnableWindow(IsDlgButtonChecked(CustomButton) != 0); }
