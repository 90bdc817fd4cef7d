/*
 * Lets the user choose an instrument through the keyboard wizard and counts the different ones of
 * a day. The constructor loads today's codes from the user's file, PreTranslateMessage turns a
 * typed character into a chosen code, and OnOK enters a new code in a slot and saves all slots
 * with the date.
 */
#include "data/info/ReportSearchDlg.h"

#include "data/pages/PageServices.h"
#include "data/store/ShellServices.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Ini.h"
#include "platform/base/Text.h"
#include "platform/ui/Art.h"
#include "platform/ui/Theme.h"

#include <algorithm>

namespace
{

constexpr char Section[] = "GSDlg";
constexpr int Banner = 877, BannerControl = 1727;

// Slot 0 is kept under "Code1", slot 4 under "Code5".
std::string KeyOf(size_t slot) { return text::Format("Code%zu", slot + 1); }

// The range test comes first because std::isalnum is undefined for values that do not fit an
// unsigned char.
bool BeginsSearch(WPARAM typed) { return typed < 0x80 && (std::isalnum(static_cast<int>(typed)) || typed == '.' || typed == '?'); }

void DrawBanner(CDC& dc, const CRect& whole)
{
    constexpr int reportIcon = 874, iconSize = 32, margin = 8;
    dc.FillSolidRect(whole, GetTheme().chosen);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(GetTheme().chosenText);
    // In the banner's height of 44 the icon starts at (44 - 32) / 2 = 6; the words begin at 32 + 2
    // * 8 = 48.
    dc.DrawIcon(margin, (whole.Height() - iconSize) / 2, reportIcon, iconSize);
    const CRect words(iconSize + 2 * margin, 0, whole.right, whole.bottom);
    dc.DrawText("键入代码或简称，查看该品种的研究报告", words, DT_VCENTER | DT_SINGLELINE);
}

const Pictures pictures { { Banner, { 306, 44 }, DrawBanner } };

} // namespace

CReportSearchDlg::CReportSearchDlg(CWnd* parent) : CDialog(IDD, parent)
{
    // Codes of another day are not loaded, so the day's allowance starts with five unused slots.
    if (ini::GetInt(UserFile(), Section, "LastRq") != GetTodayDateInt())
        return;
    for (size_t slot = 0; slot < m_searched.size(); ++slot)
        m_searched[slot] = ini::GetText(UserFile(), Section, KeyOf(slot));
}

bool CReportSearchDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    auto* place = dynamic_cast<CStatic*>(GetDlgItem(BannerControl));
    if (CBitmap banner; place && banner.LoadBitmap(Banner))
        place->SetBitmap(&banner);
    GetDlgItem(CodeEdit)->EnableInputMethod(false); // each letter opens the keyboard wizard
    SetDlgItemText(SearchedLabel, "今天检索过的品种有:\r\n" + ListSearched());
    return true;
}

bool CReportSearchDlg::PreTranslateMessage(MSG* message)
{
    if (message->message != WM_CHAR || !BeginsSearch(message->wParam))
        return CDialog::PreTranslateMessage(message);
    // The character is swallowed even if the wizard is cancelled; the code chosen before then
    // stays.
    if (const CodeRecord* chosen = RunKeyGuyDlg({ .typed = static_cast<char>(message->wParam), .over = this })) {
        code = text::Field(chosen->code);
        SetDlgItemText(CodeEdit, code);
    }
    return true;
}

void CReportSearchDlg::OnOK()
{
    // A code searched earlier today takes no new slot and passes even when all five are used. A
    // sixth different code gets the message, and the dialog stays open.
    if (!code.empty() && std::ranges::count(m_searched, code) == 0) {
        const auto free = std::ranges::find(m_searched, "");
        if (free == m_searched.end()) {
            ShowMessageBox(m_hWnd, "今天已超过检索限制\r\n检索过的品种有:\r\n" + ListSearched(), MB_ICONWARNING);
            return;
        }
        *free = code;
        KeepSearched();
    }
    CDialog::OnOK();
}

std::string CReportSearchDlg::ListSearched() const
{
    std::string all;
    for (const std::string& searched : m_searched)
        all += searched + " ";
    // Each slot adds a space, so there is one to remove even when no code was searched.
    all.pop_back();
    return all;
}

void CReportSearchDlg::KeepSearched() const
{
    const ini::CBatch batch(UserFile());
    // Unused slots are written too. Otherwise codes of an earlier day would stay in the file and
    // count as today's under the new date.
    for (size_t slot = 0; slot < m_searched.size(); ++slot)
        ini::SetText(UserFile(), Section, KeyOf(slot), m_searched[slot]);
    ini::SetInt(UserFile(), Section, "LastRq", GetTodayDateInt());
}
