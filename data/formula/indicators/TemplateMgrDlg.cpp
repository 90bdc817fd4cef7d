/*
 * Manages the templates of a chart's indicators and the instruments bound to them, in three modes:
 * managing, saving the current chart as a template, and binding one instrument. The edits work on
 * the dialog's own lists, m_templates and m_binds, whose order is that of the rows; FillRows shows
 * them again after each change. KeepAndClose alone copies them to the global lists, tells the
 * views and writes the files. Bindings name their template, so renaming and deleting must carry
 * them along.
 */
#include "data/formula/indicators/TemplateMgrDlg.h"

#include "data/formula/indicators/FormulaTree.h"
#include "data/pages/PageServices.h"
#include "data/pages/UnitView.h"
#include "data/store/LifeStep.h"
#include "data/store/ShellServices.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Files.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

enum Control {
    List = 1938,
    Tabs = 1939,
    NameEdit = 1940,
    PeriodCheck = 1941,
    DeleteButton = 2223,
    NameButton = 2225,
    UpButton = 2226,
    DownButton = 2227,
};
enum Image { TemplateImage, BindingImage };
constexpr int TemplateIcon = 806;

std::string Describe(const TemplateRecord& record)
{
    // The first indicator belongs to the main chart, those from 1 on to the panes below: three
    // panes with MA, VOL and MACD read "主:MA 副:VOL,MACD,".
    const std::string_view overPrices = record.paneCount > 0 ? text::Field(record.indicators[0]) : "";
    std::string panes;
    for (int i = 1; i < record.paneCount; ++i)
        panes.append(text::Field(record.indicators[i])).append(",");
    return "周期:" + GetPeriodName(record.period, "未绑定") + " 主:" + std::string(overPrices.empty() ? "无" : overPrices)
        + " 副:" + (panes.empty() ? "无" : panes);
}

std::string NameInstrument(const TemplateBindRecord& bind)
{
    // A binding can outlast its instrument in the table; the row then says "空" but can still be
    // deleted.
    const CodeRecord* code = g_stockTable->FindCodeRecord(text::Field(bind.code), bind.market);
    return code ? std::string(text::Field(code->name)) + "(" + std::string(text::Field(code->code)) + ")" : "空";
}

bool IsBoundTo(const TemplateBindRecord& bind, const TemplateRecord& record)
{
    // The name is the only link between the two records. Letter case doesn't count, just as in
    // FindName, so a binding can't fit two templates that FindName keeps apart.
    return text::EqualNoCase(text::Field(bind.templateName), text::Field(record.name));
}

// Puts the dialog behind the page services, so that pages can open it without knowing its class.
// The binding service answers true only when the dialog closed with OK.
const LifeStep offersTemplates(LifeStep::AfterSettings, 805, [] {
    g_pageServices.manageTemplates = [](CWnd* owner) { CTemplateMgrDlg(owner).DoModal(); };
    g_pageServices.bindTemplate = [](CWnd* owner, const CodeRecord& code) {
        CTemplateMgrDlg dialog(owner);
        dialog.SetOpenMode(CTemplateMgrDlg::Bind);
        dialog.SetCodeRecord(code);
        return dialog.DoModal() == IDOK;
    };
});

} // namespace

BEGIN_MESSAGE_MAP(CTemplateMgrDlg, CDialog)
    ON_NOTIFY(TCN_SELCHANGE, Tabs, OnTabChanged)
    ON_NOTIFY(NM_DBLCLK, List, OnDoubleClick)
    ON_BN_CLICKED(DeleteButton, OnDelete)
    ON_BN_CLICKED(NameButton, OnName)
    ON_CONTROL(EN_SETFOCUS, NameEdit, OnNameFocus)
    ON_EN_KILLFOCUS(NameEdit, OnNameLeft)
    ON_COMMAND_RANGE(UpButton, DownButton, OnMove)
END_MESSAGE_MAP()

void CTemplateMgrDlg::SetCodeRecord(const CodeRecord& code)
{
    // Market and code together identify the instrument; the template's name is filled in by
    // BindInstrument.
    m_instrument.market = code.market;
    text::SetField(m_instrument.code, text::Field(code.code));
}

std::string CTemplateMgrDlg::GetSavedName() const { return std::string(text::Field(m_current.name)); }

void CTemplateMgrDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, Tabs, m_tabs);
    DDX_Control(exchange, List, m_list);
}

bool CTemplateMgrDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_images = MakeListIcons({ TemplateIcon, InstrumentIcon });
    m_list.SetImageList(&m_images, LVSIL_SMALL);
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    m_tabs.InsertItem(0, "指标模板信息");
    // The bindings can be seen only while managing; the other modes have the template tab alone.
    if (m_mode == Manage)
        m_tabs.InsertItem(1, "品种绑定信息");
    m_tabs.SetCurSel(0);
    ShowTab();
    if (m_mode == Bind)
        SetWindowText("当前品种绑定到指标模板");
    // In this mode the two buttons mean different things: the name button saves under the typed
    // name, OK replaces the selected template.
    if (m_mode == SaveAs) {
        SetWindowText("另存为指标模板");
        SetDlgItemText(NameButton, "保存");
        SetDlgItemText(IDOK, "替换");
    }
    GetDlgItem(m_mode == SaveAs ? NameEdit : List)->SetFocus();
    return false;
}

void CTemplateMgrDlg::ShowTab()
{
    constexpr int nameWidth = 100, contentWidth = 270, instrumentWidth = 200, boundWidth = 170;
    const bool bindings = ShowsBindings();
    m_list.DeleteAllItems();
    // The two tabs have different columns, so the old ones go, always the first, until none is
    // left.
    while (m_list.GetColumnCount() > 0)
        m_list.DeleteColumn(0);
    m_list.InsertColumn(0, bindings ? "证券名称" : "模板名称", LVCFMT_LEFT, bindings ? instrumentWidth : nameWidth);
    m_list.InsertColumn(1, bindings ? "绑定模板" : "组成内容", LVCFMT_LEFT, bindings ? boundWidth : contentWidth);
    // Starts without a selected row, so that replacing and binding need an explicit choice.
    FillRows(-1);

    // Only templates have an order and a name to edit; bindings can merely be deleted.
    const bool orders = m_mode == Manage && !bindings;
    ShowDlgItem(DeleteButton, m_mode == Manage);
    ShowDlgItem(UpButton, orders);
    ShowDlgItem(DownButton, orders);
    ShowDlgItem(NameEdit, orders || m_mode == SaveAs);
    ShowDlgItem(NameButton, orders || m_mode == SaveAs);
    ShowDlgItem(PeriodCheck, m_mode == SaveAs);
}

void CTemplateMgrDlg::FillRows(int chosen)
{
    const auto add = [this](std::string_view first, std::string_view second, Image image) {
        m_list.SetItemText(m_list.InsertItem(m_list.GetItemCount(), first, image), 1, second);
    };
    m_list.DeleteAllItems();
    if (ShowsBindings()) {
        for (const TemplateBindRecord& bind : m_binds)
            add(NameInstrument(bind), text::Field(bind.templateName), BindingImage);
    } else {
        for (const TemplateRecord& record : m_templates)
            add(text::Field(record.name), Describe(record), TemplateImage);
    }
    // Keeps the choice near a deleted row: after deleting row 4 of five, min(4, 3) selects the new
    // last row. An empty list gives -1, which SelectRow ignores.
    SelectRow(m_list, std::min(chosen, m_list.GetItemCount() - 1));
}

void CTemplateMgrDlg::Warn(std::string_view text) { ShowMessageBox(m_hWnd, text, MB_ICONWARNING); }

int CTemplateMgrDlg::NeedRow(const char* request)
{
    const int row = GetSelectedRow(m_list);
    if (row < 0)
        Warn(request);
    return row;
}

std::string CTemplateMgrDlg::NeedName(const char* request)
{
    const std::string typed = GetDlgItemText(NameEdit);
    // Trimmed twice, because the cut may end just behind a blank within the name. One byte of the
    // field is left for the closing zero.
    const std::string name(text::Trim(text::Cut(text::Trim(typed), sizeof m_current.name - 1)));
    if (name.empty())
        Warn(request);
    return name;
}

int CTemplateMgrDlg::FindName(std::string_view name) const
{
    // Letter case is ignored: "Trend" and "trend" are the same template.
    const auto found =
        std::ranges::find_if(m_templates, [name](const TemplateRecord& one) { return text::EqualNoCase(text::Field(one.name), name); });
    return found == m_templates.end() ? -1 : static_cast<int>(found - m_templates.begin());
}

// ---- Managing

void CTemplateMgrDlg::OnDoubleClick(NMHDR*, LRESULT*)
{
    // While managing, a double click only copies the template's name into the edit field for
    // renaming; in the other modes it stands for OK.
    const int row = GetSelectedRow(m_list);
    if (row >= 0 && m_mode != Manage)
        OnOK();
    else if (row >= 0 && !ShowsBindings())
        SetDlgItemText(NameEdit, text::Field(m_templates[row].name));
}

void CTemplateMgrDlg::OnDelete()
{
    const int row = NeedRow();
    if (row < 0)
        return;
    if (ShowsBindings()) {
        m_binds.erase(m_binds.begin() + row);
    } else {
        // The bindings go first, since IsBoundTo needs the name of the template, which is gone
        // from this row after the erase below.
        std::erase_if(m_binds, [&](const TemplateBindRecord& bind) { return IsBoundTo(bind, m_templates[row]); });
        m_templates.erase(m_templates.begin() + row);
    }
    FillRows(row);
}

void CTemplateMgrDlg::OnMove(int id)
{
    const int row = NeedRow();
    // Row 0 moved up gives -1 and the last row moved down gives the list's size; both are refused.
    // The row needs its own check, as -1 moved down would give 0.
    const int target = id == UpButton ? row - 1 : row + 1;
    if (row < 0 || target < 0 || target >= std::ssize(m_templates))
        return;
    std::swap(m_templates[row], m_templates[target]);
    // The moved template stays selected, so repeated clicks carry it on.
    FillRows(target);
}

// Gives the selected template the typed name. A match with its own row is allowed, so the user can
// change just the letter case.
void CTemplateMgrDlg::Rename()
{
    const int row = NeedRow();
    const std::string name = row < 0 ? "" : NeedName("请输入新的模板名称!");
    if (name.empty())
        return;
    // Of two templates of one name, the next start would keep the first alone.
    if (const int same = FindName(name); same >= 0 && same != row)
        return Warn("已有同名的模板,请输入其它名称!");
    // The bindings are compared with the old name and must therefore be changed before the
    // template itself.
    for (TemplateBindRecord& bind : m_binds) {
        if (IsBoundTo(bind, m_templates[row]))
            text::SetField(bind.templateName, name);
    }
    text::SetField(m_templates[row].name, name);
    FillRows(row);
}

// ---- Saving and binding

void CTemplateMgrDlg::OnNameFocus()
{
    // Makes Enter in the name field save under the typed name; otherwise it would press OK, which
    // replaces the selected template. OnNameLeft gives the default back to OK.
    if (m_mode == SaveAs)
        SetDefID(NameButton);
}

void CTemplateMgrDlg::OnNameLeft() { SetDefID(IDOK); }

TemplateRecord CTemplateMgrDlg::TakeCurrent(std::string_view name)
{
    // The name also stays in m_current, where GetSavedName finds it after the dialog has closed.
    text::SetField(m_current.name, name);
    // With -1 the template isn't tied to a period.
    if (!IsDlgButtonChecked(PeriodCheck))
        m_current.period = -1;
    return m_current;
}

void CTemplateMgrDlg::Save()
{
    const std::string name = NeedName("请输入新增的模板名称!");
    if (name.empty())
        return;
    // A name already in use turns saving into replacing. The row is selected first, because
    // Replace works on the selection and asks the user before it overwrites.
    if (const int same = FindName(name); same >= 0) {
        SelectRow(m_list, same);
        return Replace();
    }
    // Checked only for a new name, so replacing still works when the list is full.
    if (m_templates.size() >= MostTemplates)
        return Warn(text::Format("最多允许建立%zu个模板!\r\n请使用模板管理功能整理!", MostTemplates));
    m_templates.push_back(TakeCurrent(name));
    KeepAndClose();
}

void CTemplateMgrDlg::Replace()
{
    const int row = NeedRow("请在列表中选中要替换的模板!");
    if (row < 0 || ShowMessageBox(m_hWnd, "确定要替换吗?", MB_YESNO | MB_ICONQUESTION) != IDYES)
        return;
    // Takes the name from the list and not from the edit field, so the template keeps its spelling
    // and its bindings still fit.
    m_templates[row] = TakeCurrent(text::Field(m_templates[row].name));
    KeepAndClose();
}

void CTemplateMgrDlg::BindInstrument()
{
    const int row = NeedRow("请在列表中选中要绑定的模板!");
    // Without an instrument from SetCodeRecord there is nothing to bind, and the dialog stays
    // open.
    if (row < 0 || !m_instrument.code[0])
        return;
    text::SetField(m_instrument.templateName, text::Field(m_templates[row].name));
    // An instrument has at most one binding: an existing one is overwritten in place, and only a
    // new one counts against the limit.
    const auto bound = std::ranges::find_if(m_binds, [this](const TemplateBindRecord& bind) { return HaveSameCode(bind, m_instrument); });
    if (bound != m_binds.end())
        *bound = m_instrument;
    else if (m_binds.size() < MostTemplateBinds)
        m_binds.push_back(m_instrument);
    else
        return Warn(text::Format("最多允许将%zu只品种绑定到模板!\r\n请使用模板管理功能整理!", MostTemplateBinds));
    KeepAndClose();
}

void CTemplateMgrDlg::OnOK()
{
    switch (m_mode) {
    case Manage: return KeepAndClose();
    case SaveAs: return Replace();
    case Bind: return BindInstrument();
    }
}

void CTemplateMgrDlg::KeepAndClose()
{
    // The global lists change before the views are told, so that a view which reads them on the
    // message finds the new state.
    g_templates = m_templates;
    g_templateBinds = m_binds;
    SendToUnitViews(WM_UNIT_TEMPLATESCHANGED);
    // The first result is kept in a variable so that the second file is written even if the first
    // one failed. After a failure the user is warned, but the dialog still closes and the new
    // lists hold in memory.
    const bool areTemplatesSaved = SavePriPack();
    if (!SavePriBand() || !areTemplatesSaved)
        Warn("指标模板不能存盘!\n" + files::LastErrorText());
    EndDialog(IDOK);
}
