/*
 * Holds the three dialogs in which the user describes an instrument of his own: an index composed
 * of members, bars read from a text file, or a delisted stock. The shared base shows code and
 * name, and its OnOK checks the input, asks the derived FindFault, then has FillRecord copy the
 * controls to m_record. To edit an existing record, SetRecord must be called before the dialog
 * opens; a negative m_position stands for a new one. Nothing is written to disk here: the outcome
 * is in m_record and, for a composite, also in m_members.
 */
#include "data/manage/own/OwnInstrumentDlgs.h"

#include "data/manage/SelectInstrumentDlg.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Base.h"
#include "platform/base/DesktopPath.h"
#include "platform/ui/CommonDialogs.h"
#include "platform/ui/Theme.h"

#include <set>

namespace
{

// LongestName is compared with the size in bytes, which the message to the user words as eight
// characters or four Chinese ones.
constexpr size_t PrefixLength = 3, CodeLength = 6, LongestName = 8;

constexpr int DefaultBaseDate = 20080808;
constexpr float DefaultBaseValue = 1000;
constexpr double LeastBaseValue = 0.8, GreatestBaseValue = 100000.0001;
constexpr int MostExcludedDays = 100;

// In the order of their values.
constexpr const char* weightings[] = {
    "流通股本加权", "流通股分级靠档", "总股本加权", "价格权重(不复权)", "价格权重(等比前复权)", "价格权重(等比后复权)", "同等权重",
};
constexpr const char* dateFormats[] = { "MM/DD/YYYY", "DD/MM/YYYY", "YYYY/MM/DD", "MM-DD-YYYY", "DD-MM-YYYY", "YYYY-MM-DD", "YYYYMMDD" };
constexpr const char* separators[] = { "逗号(,)", "分号(;)", "制表Tab(\\t)", "空格( )" };
constexpr const char* ratios[] = { "原始比例", "1/10", "1/100", "1/1000", "1/10000" };
constexpr const char* fieldTypes[] = { "无效跳过", "数据日期", "开盘价格", "最高价格", "最低价格", "收盘价格", "成交数量", "成交金额" };
// Position of the tab entry in separators; a new external record starts with it.
constexpr int TabSeparator = 2;
// Ids of the boxes for the columns of the text file, from left to right. The ids are not
// contiguous, so the position in this array, not the id, gives the index in fieldTypes of the
// record.
constexpr int fieldBoxes[] = { 1982, 1983, 1403, 1404, 1405, 1406, 1407, 1408, 1409, 1410 };

// Demands the exact length, so an empty text fails, as does one with a sign, a point or a blank
// inside.
bool AreDigits(std::string_view text, size_t count) { return text.size() == count && text.find_first_not_of("0123456789") == text.npos; }

} // namespace

// ---- What they share

void COwnInstrumentDlg::ShowCodeAndName(std::string_view code, std::string_view name)
{
    SetDlgItemText(m_controls.prefix, m_prefix);
    // The minimum keeps substr from throwing on the empty code of a new record: the start is then
    // 0 and the text empty. For 393012 it leaves 012, since the prefix has its own label.
    SetDlgItemText(m_controls.digits, code.substr(std::min(code.size(), PrefixLength)));
    EnableDlgItem(m_controls.digits, m_position < 0); // marks, notes and charts know it by its code
    SetDlgItemText(m_controls.name, name);
    m_status.SubclassDlgItem(m_controls.status, this);
    m_status.SetTextColor(GetTheme().warning);
}

std::string COwnInstrumentDlg::GetTrimmedText(int id) const { return std::string(text::Trim(GetDlgItemText(id))); }

void COwnInstrumentDlg::FillBox(int id, std::span<const char* const> entries, int chosen)
{
    for (const char* entry : entries)
        GetBox(id).AddString(entry);
    // A stored value outside the list falls back to the first entry: 7 among four separators
    // selects 0. The selected position is later saved as the value, so entries may not be
    // reordered without changing the meaning of saved records.
    GetBox(id).SetCurSel(chosen >= 0 && chosen < std::ssize(entries) ? chosen : 0);
}

// The checks run in this order and the first that fails sets the status text and leaves the dialog
// open. FillRecord comes after all of them, so a refused OK changes nothing in m_record. With the
// prefix 393, the digits 012 make a full code, while 12 gives five characters and is refused.
void COwnInstrumentDlg::OnOK()
{
    const std::string code = m_prefix + GetTrimmedText(m_controls.digits);
    const std::string name = GetTrimmedText(m_controls.name);
    if (!AreDigits(code, CodeLength)) {
        m_status.SetText("请填写完整品种代码后3位.");
    } else if (name.empty() || name.size() > LongestName) {
        m_status.SetText("请填写品种简称,要求不多于8个字符或4个汉字.");
    } else if (const char* fault = FindFault()) {
        m_status.SetText(fault);
    } else if (IsCodeUsed(code)) {
        m_status.SetText("已经有相同代码的品种,请作修改.");
    } else {
        FillRecord(code, name);
        CDialog::OnOK();
    }
}

// ---- Composite

BEGIN_MESSAGE_MAP(CLocalIndexSetDlg, CDialog)
    ON_COMMAND(AddButton, OnAdd)
    ON_COMMAND(RemoveButton, OnRemove)
    ON_COMMAND(ClearButton, OnClear)
END_MESSAGE_MAP()

CLocalIndexSetDlg::CLocalIndexSetDlg(CWnd* parent)
    : COwnInstrumentDlg(IDD, parent, "393", { PrefixLabel, DigitsEdit, NameEdit, StatusLabel })
{
    m_record.baseDate = DefaultBaseDate;
    m_record.baseValue = DefaultBaseValue;
}

void CLocalIndexSetDlg::SetRecord(const CompositeCodeRecord& record, int position)
{
    m_record = record;
    m_position = position;
    // The members are not part of the record but are loaded by its position, so record and
    // position must belong together.
    m_members = g_localCodes->LoadCompositeMembers(position);
}

bool CLocalIndexSetDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    ShowCodeAndName(text::Field(m_record.code), text::Field(m_record.name));
    FillBox(WeightingBox, weightings, m_record.weighting);
    m_baseDate.SubclassDlgItem(BaseDatePicker, this);
    m_baseDate.SetDate(m_record.baseDate);
    SetDlgItemText(BaseValueEdit, text::Format("%g", static_cast<double>(m_record.baseValue)));
    SetDlgItemInt(ExclusionEdit, m_record.excludedDays);
    SetDlgItemText(AuthorEdit, text::Field(m_record.author));
    // The author can be entered for a new index but not changed in an existing one.
    EnableDlgItem(AuthorEdit, m_position < 0);
    SetDlgItemText(DescriptionEdit, text::Field(m_record.description));
    m_list.TakeOver(MemberList, this);
    ShowMembers();
    return true;
}

// Rebuilds the list so that row i is m_members[i], which OnRemove depends on. Call it after every
// change to m_members. A member missing from the stock table still gets its row, with the code in
// place of the name; skipping it would shift the rows after it.
void CLocalIndexSetDlg::ShowMembers()
{
    m_list.SetRedraw(false);
    m_list.DeleteAllItems();
    for (const CompositeMemberRecord& member : m_members) {
        const std::string code(text::Field(member.code));
        const CodeRecord* known = g_stockTable->FindCodeRecord(code, member.market);
        m_list.AddRow(CIconListCtrl::InstrumentIcon, { code, known ? std::string(text::Field(known->name)) : code });
    }
    m_list.SetRedraw(true);
}

void CLocalIndexSetDlg::OnAdd() { AddMembers(ChooseInstruments(this, false)); }

void CLocalIndexSetDlg::AddMembers(const IndexList& indexes)
{
    std::set<const CodeRecord*> held;
    // Starts with the present members, so that choosing one of them again adds nothing.
    for (const CompositeMemberRecord& member : m_members)
        held.insert(g_stockTable->FindCodeRecord(text::Field(member.code), member.market));
    for (const int index : indexes) {
        const CodeRecord* code = g_stockTable->GetCodeRecord(index);
        // Turns away unknown indexes, markets numbered above Shanghai, indexes and composites. The
        // insertion stands last because it also records the code: it fails for a duplicate,
        // whether that was a member before or appears twice in the choice.
        if (!code || code->market > Shanghai || IsIndexRecord(code) || IsCompositeIndexCode(code) || !held.insert(code).second)
            continue;
        CompositeMemberRecord& member = m_members.emplace_back();
        member.market = code->market;
        text::SetField(member.code, text::Field(code->code));
    }
    ShowMembers();
}

void CLocalIndexSetDlg::OnRemove()
{
    const int first = m_list.GetSelectedRow();
    if (first < 0)
        return;
    // Goes from the bottom up, because erasing a member shifts those after it while the list still
    // shows the old rows. With rows 1 and 3 of five selected, member 3 goes first, then member 1;
    // three remain and row 1 is selected again.
    for (int row = m_list.GetItemCount() - 1; row >= first; --row) {
        if (m_list.GetItemState(row, LVIS_SELECTED))
            m_members.erase(m_members.begin() + row);
    }
    ShowMembers();
    m_list.SelectRow(std::min(first, m_list.GetItemCount() - 1));
}

void CLocalIndexSetDlg::OnClear()
{
    m_members.clear();
    ShowMembers();
}

const char* CLocalIndexSetDlg::FindFault() const
{
    const double baseValue = text::ToDouble(GetTrimmedText(BaseValueEdit));
    const int excludedDays = text::ToInt(GetTrimmedText(ExclusionEdit));
    // All conditions are evaluated first, then the earliest true one supplies the message, so the
    // order decides which fault the user sees.
    const std::pair<bool, const char*> checks[] = {
        { m_baseDate.GetDate() < FirstTradingDate, "基准时间太早,请作调节." },
        { m_baseDate.GetDate() > GetMarketToday(), "基准时间不得为未来时间,请作调节." },
        { !(baseValue >= LeastBaseValue), "基准数值至少应为1,请作调节." },
        { baseValue > GreatestBaseValue, "基准数值不得大于100000,请作调节." },
        { excludedDays < 0, "新股剔除交易日数不得为负,请作调节." },
        { excludedDays > MostExcludedDays, "新股剔除交易日数不得大于100,请作调节." },
        { m_members.empty(), "无样本股,请作调节." },
    };
    for (const auto& [isWrong, fault] : checks) {
        if (isWrong)
            return fault;
    }
    return nullptr;
}

// Runs after FindFault has accepted the same controls, so the numbers are parsed again without
// another check. Of the members the record takes just the count; the list itself stays in
// m_members. The weighting is saved as the position in its box.
void CLocalIndexSetDlg::FillRecord(std::string_view code, std::string_view name)
{
    text::SetField(m_record.code, code);
    text::SetField(m_record.name, name);
    text::SetField(m_record.author, GetTrimmedText(AuthorEdit));
    text::SetField(m_record.description, GetDlgItemText(DescriptionEdit));
    m_record.memberCount = static_cast<std::int16_t>(m_members.size());
    m_record.weighting = static_cast<std::int16_t>(GetBox(WeightingBox).GetCurSel());
    m_record.baseDate = m_baseDate.GetDate();
    m_record.baseValue = static_cast<float>(text::ToDouble(GetTrimmedText(BaseValueEdit)));
    m_record.excludedDays = text::ToInt(GetTrimmedText(ExclusionEdit));
}

// ---- External

BEGIN_MESSAGE_MAP(CLocalExternSetDlg, CDialog)
    ON_COMMAND(BrowseButton, OnBrowse)
END_MESSAGE_MAP()

CLocalExternSetDlg::CLocalExternSetDlg(CWnd* parent)
    : COwnInstrumentDlg(IDD, parent, "397", { PrefixLabel, DigitsEdit, NameEdit, StatusLabel })
{
    m_record.separator = TabSeparator;
    // A new record expects the columns in the order of the field types: column 0 gets DateField,
    // column 1 the type after it, and so on up to AmountField. The user can reassign each in its
    // box.
    for (std::int16_t type = DateField; type <= AmountField; ++type)
        m_record.fieldTypes[type - DateField] = type;
}

void CLocalExternSetDlg::SetRecord(const ExternCodeRecord& record, int position)
{
    m_record = record;
    m_position = position;
}

bool CLocalExternSetDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    ShowCodeAndName(text::Field(m_record.code), text::Field(m_record.name));
    SetDlgItemText(PathEdit, ShowPath(text::Field(m_record.path)));
    SetDlgItemInt(SkippedEdit, m_record.skippedLines);
    FillBox(DateFormatBox, dateFormats, m_record.dateFormat);
    FillBox(SeparatorBox, separators, m_record.separator);
    FillBox(RatioBox, ratios, m_record.volumeRatio);
    // There is one box per column, so fieldTypes of the record must have at least as many entries
    // as fieldBoxes.
    for (size_t field = 0; field < std::size(fieldBoxes); ++field)
        FillBox(fieldBoxes[field], fieldTypes, m_record.fieldTypes[field]);
    return true;
}

void CLocalExternSetDlg::OnBrowse()
{
    CFileDialog file(
        true, "TXT", TakePath(GetDlgItemText(PathEdit)), OFN_HIDEREADONLY | OFN_FILEMUSTEXIST, "文本文件(*.TXT)|*.TXT||", this);
    if (file.DoModal() == IDOK)
        SetDlgItemText(PathEdit, ShowPath(file.GetPathName()));
}

// The choices are saved as positions in the boxes, the same numbers that OnInitDialog passes to
// FillBox when the record is opened again.
void CLocalExternSetDlg::FillRecord(std::string_view code, std::string_view name)
{
    const auto chosen = [this](int box) { return static_cast<std::int16_t>(GetBox(box).GetCurSel()); };
    text::SetField(m_record.code, code);
    text::SetField(m_record.name, name);
    text::SetField(m_record.path, TakePath(GetDlgItemText(PathEdit)));
    m_record.skippedLines = text::ToInt(GetTrimmedText(SkippedEdit));
    m_record.dateFormat = chosen(DateFormatBox);
    m_record.separator = chosen(SeparatorBox);
    m_record.volumeRatio = chosen(RatioBox);
    for (size_t field = 0; field < std::size(fieldBoxes); ++field)
        m_record.fieldTypes[field] = chosen(fieldBoxes[field]);
}

// ---- Delisted

BEGIN_MESSAGE_MAP(CLocalPtStkSetDlg, CDialog)
    ON_LBN_DBLCLK(ReferenceList, OnReferenceChosen)
END_MESSAGE_MAP()

CLocalPtStkSetDlg::CLocalPtStkSetDlg(CWnd* parent)
    : COwnInstrumentDlg(IDD, parent, "394", { PrefixLabel, DigitsEdit, NameEdit, StatusLabel })
{}

void CLocalPtStkSetDlg::SetRecord(const DelistedCodeRecord& record, int position)
{
    m_record = record;
    m_position = position;
}

bool CLocalPtStkSetDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    ShowCodeAndName(text::Field(m_record.code), text::Field(m_record.name));
    // Any former market other than Shanghai shows as Shenzhen, so one of the two radio buttons is
    // always checked.
    ShowFormer(m_record.formerMarket == Shanghai, text::Field(m_record.formerCode));
    m_references.SubclassDlgItem(ReferenceList, this);
    FillReferenceList();
    return true;
}

void CLocalPtStkSetDlg::ShowFormer(bool isShanghai, std::string_view code)
{
    CheckDlgButton(ShenzhenRadio, !isShanghai);
    CheckDlgButton(ShanghaiRadio, isShanghai);
    SetDlgItemText(FormerCodeEdit, code);
}

// Lines of market, code and name.
void CLocalPtStkSetDlg::FillReferenceList()
{
    // A file that cannot be read counts as empty: the list then offers nothing, but the former
    // code can still be typed.
    const std::string lines = files::Read(g_strUserPath + "hq_cache\\pttab.dat").value_or(std::string());
    for (const std::string_view line : text::Split(lines, '\n')) {
        auto fields = text::Split(text::Trim(line), ',');
        // Pads short lines, so that the three fields can be read without a check. A line with just
        // market and code gets an empty name and is dropped below; an empty market becomes -1,
        // which is neither exchange.
        fields.resize(3);
        const int market = fields[0].empty() ? -1 : text::ToInt(fields[0]);
        const std::string code(text::Cut(fields[1], CodeLength)), name(text::Cut(fields[2], LongestName));
        // OnReferenceChosen splits this text again, so its order and the names of the exchanges
        // must agree with that method. No field can contain a comma, since the line was split at
        // commas.
        if ((market == Shenzhen || market == Shanghai) && !code.empty() && !name.empty())
            m_references.AddString((market == Shanghai ? "上海," : "深圳,") + code + "," + name);
    }
}

void CLocalPtStkSetDlg::OnReferenceChosen()
{
    if (m_references.GetCurSel() < 0)
        return;
    // The entry's text carries market, code and name, so no second array has to be kept in step
    // with the list box.
    const std::string entry = m_references.GetText(m_references.GetCurSel());
    const auto fields = text::Split(entry, ',');
    ShowFormer(fields[0] == "上海", fields[1]);
    SetDlgItemText(NameEdit, fields[2]);
}

const char* CLocalPtStkSetDlg::FindFault() const
{
    // Adds one demand to the shared checks in OnOK: the former code must be exactly six digits.
    // The instrument's own code, with the prefix 394, is separate from it.
    return AreDigits(GetTrimmedText(FormerCodeEdit), CodeLength) ? nullptr : "请填写完整6位品种代码.";
}

void CLocalPtStkSetDlg::FillRecord(std::string_view code, std::string_view name)
{
    text::SetField(m_record.code, code);
    text::SetField(m_record.name, name);
    text::SetField(m_record.formerCode, GetTrimmedText(FormerCodeEdit));
    m_record.formerMarket = IsDlgButtonChecked(ShanghaiRadio) ? Shanghai : Shenzhen;
}
