/*
 * Lets the user edit two lists of day counts, a decay and a form in m_settings, a copy that is
 * saved when OK is accepted. Windows() picks the list by the tab in front, so filling, adding and
 * removing act on the list in sight. Changes to the lists reach the copy at once, while the decay
 * and the form come from their controls in UpdateData on OK.
 */
#include "data/panels/chips/CbSetDlg.h"

#include "data/store/ShellServices.h"
#include "platform/base/Text.h"

enum WindowTab { BeforeTab, WithinTab };

BEGIN_MESSAGE_MAP(CCbSetDlg, CDialog)
    ON_NOTIFY(TCN_SELCHANGE, WindowTabs, OnTabChanged)
    ON_BN_CLICKED(AddButton, OnAdd)
    ON_BN_CLICKED(RemoveButton, OnRemove)
END_MESSAGE_MAP()

void CCbSetDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, WindowTabs, m_tabs);
    DDX_Control(exchange, WindowList, m_list);
    DDX_Radio(exchange, EvenRadio, m_form);
    DDX_Text(exchange, DecayEdit, m_settings.decay);
}

bool CCbSetDlg::OnInitDialog()
{
    constexpr int itemHeight = 16;
    // Runs DoDataExchange, which binds m_tabs and m_list. The lines below need both bound.
    CDialog::OnInitDialog();
    m_tabs.InsertItem(BeforeTab, "远期成本分布");
    m_tabs.InsertItem(WithinTab, "近期成本分布");
    m_list.SetItemHeight(0, itemHeight);
    SetDlgItemText(DaysEdit, "40");
    FillList(0);
    return true;
}

std::vector<int>& CCbSetDlg::Windows() { return m_tabs.GetCurSel() == WithinTab ? m_settings.within : m_settings.before; }

void CCbSetDlg::FillList(int selection)
{
    m_list.ResetContent();
    for (const int days : Windows())
        m_list.AddString(std::to_string(days) + (m_tabs.GetCurSel() == WithinTab ? "天内成本" : "天前成本"));
    m_list.SetCurSel(selection);
}

void CCbSetDlg::Refuse(std::string_view reason) { ShowMessageBox(m_hWnd, reason, MB_OK | MB_ICONERROR); }

void CCbSetDlg::OnAdd()
{
    std::vector<int>& windows = Windows();
    const int days = text::ToInt(GetDlgItemText(DaysEdit));
    if (windows.size() >= ChipSettings::mostWindows)
        return Refuse("每种类型最多只能有6个!");
    if (days < ChipSettings::fewestDays || days > ChipSettings::mostDays)
        return Refuse(text::Format("请输入%d到%d之间的整数!", ChipSettings::fewestDays, ChipSettings::mostDays));
    if (std::ranges::find(windows, days) != windows.end())
        return Refuse("不要重复用一个参数!");
    // The new entry goes below the selected one: with row 0 selected, place is 1. Without a
    // selection GetCurSel gives -1, and place is 0.
    const int place = std::min(m_list.GetCurSel() + 1, static_cast<int>(windows.size()));
    windows.insert(windows.begin() + place, days);
    FillList(place);
}

void CCbSetDlg::OnRemove()
{
    const int place = m_list.GetCurSel();
    if (place < 0)
        return;
    Windows().erase(Windows().begin() + place);
    FillList(std::max(0, place - 1));
}

void CCbSetDlg::OnOK()
{
    if (!UpdateData(true))
        return;
    // Negated as a whole, so that a NaN, which fails both comparisons, is refused too.
    if (!(m_settings.decay >= ChipSettings::leastDecay && m_settings.decay <= ChipSettings::mostDecay))
        return Refuse("衰减系数不能超出0.1～10之间!");
    m_settings.isTriangular = m_form != 0;
    m_settings.Save();
    EndDialog(IDOK);
}
