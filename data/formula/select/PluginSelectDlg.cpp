#include "data/formula/select/PluginSelectDlg.h"

#include "data/bridge/ModuleCallbacks.h"
#include "data/controls/ControlHelpers.h"
#include "data/formula/indicators/DescFormDlg.h"
#include "data/formula/indicators/FormulaTree.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Clock.h"
#include "platform/base/Files.h"
#include "platform/base/Modules.h"
#include "platform/base/Text.h"

#include <utility>

namespace
{

constexpr size_t MostPlugins = 100;
constexpr int PluginIcon = 580;
constexpr int UsualDays = 365;
constexpr int NewestBars = 2000;

constexpr std::pair<const char*, int> Columns[] = { { "DLL名", 110 }, { "名称", 130 }, { "设计人", 60 }, { "选股对象", 175 } };

using Library = std::unique_ptr<const void, bool (*)(HMODULE)>;

// LoadLibrary would make do with a namesake in another folder.
Library OpenLibrary(const std::string& path) { return { files::Exists(path) ? LoadLibrary(path) : nullptr, FreeLibrary }; }

std::optional<PluginInfo> ReadPluginInfo(const std::string& path)
{
    const Library library = OpenLibrary(path);
    const auto describe = GetProcAddressAs<void (*)(PluginInfo*)>(library.get(), "GetCopyRightInfo");
    if (!describe)
        return {};
    PluginInfo info {};
    describe(&info);
    return info;
}

} // namespace

BEGIN_MESSAGE_MAP(CPluginSelectDlg, CScreeningDlg)
    ON_BN_CLICKED(RefreshButton, LoadPluginList)
    ON_NOTIFY(LVN_ITEMCHANGED, PluginList, OnPluginChanged)
    ON_NOTIFY_RANGE(UDN_DELTAPOS, FirstSpin, FirstSpin + MostPluginParameters - 1, OnParamSpin)
    ON_CONTROL_RANGE(EN_KILLFOCUS, FirstEdit, FirstEdit + MostPluginParameters - 1, OnParamKillFocus)
    ON_CBN_SELCHANGE(PeriodCombo, OnPeriodChanged)
    ON_BN_CLICKED(AllDataRadio, OnRangeModeChanged)
    ON_BN_CLICKED(SpanRadio, OnRangeModeChanged)
END_MESSAGE_MAP()

void CPluginSelectDlg::DoDataExchange(CDataExchange* exchange)
{
    CScreeningDlg::DoDataExchange(exchange);
    DDX_Control(exchange, PluginList, m_list);
    DDX_Control(exchange, PeriodCombo, m_periods);
    DDX_Control(exchange, StartPicker, m_start);
    DDX_Control(exchange, EndPicker, m_end);
}

bool CPluginSelectDlg::OnInitDialog()
{
    CScreeningDlg::OnInitDialog();
    FillPeriodCombo(m_periods);
    ShowDates(m_start, m_end, AddDays(GetMarketToday(), -UsualDays), GetMarketToday());
    CheckDlgButton(AdjustCheck, BST_CHECKED);
    CheckDlgButton(AllDataRadio, BST_CHECKED);
    OnRangeModeChanged();

    const CImageList images = MakeListIcons({ PluginIcon });
    m_list.SetImageList(&images, LVSIL_SMALL);
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    for (const auto& [title, width] : Columns)
        m_list.InsertColumn(m_list.GetColumnCount(), title, LVCFMT_LEFT, width);
    LoadPluginList();
    return true;
}

void CPluginSelectDlg::LoadPluginList()
{
    m_selected = -1;
    m_list.DeleteAllItems();
    m_plugins.clear();
    const std::string folder = g_strHomePath + "plugin\\";
    for (const files::Entry& file : files::Find(folder + "*.dll")) {
        const std::optional<PluginInfo> info = m_plugins.size() < MostPlugins ? ReadPluginInfo(folder + file.name) : std::nullopt;
        if (!info)
            continue;
        m_plugins.push_back({ folder + file.name, *info });
        const int row = m_list.InsertItem(m_list.GetItemCount(), file.name, 0);
        int column = 0;
        for (const std::string_view words : { text::Field(info->name), text::Field(info->designer), text::Field(info->target) })
            m_list.SetItemText(row, ++column, words);
    }
    m_selected = m_plugins.empty() ? -1 : 0;
    SelectRow(m_list, m_selected);
    ShowPluginParams();
}

void CPluginSelectDlg::OnPluginChanged(NMHDR*, LRESULT*)
{
    const int row = GetSelectedRow(m_list);
    if (row >= 0 && std::exchange(m_selected, row) != row)
        ShowPluginParams();
}

int CPluginSelectDlg::GetParameterCount() const
{
    return m_selected < 0 ? 0 : std::clamp(int { m_plugins[m_selected].info.parameterCount }, 0, MostPluginParameters);
}

void CPluginSelectDlg::ShowPluginParams()
{
    for (int row = 0; row < MostPluginParameters; ++row) {
        for (const int first : { FirstLabel, FirstEdit, FirstSpin })
            ShowDlgItem(first + row, row < GetParameterCount());
        if (row >= GetParameterCount())
            continue;
        const PluginParameter& parameter = m_plugins[m_selected].info.parameters[row];
        SetDlgItemText(FirstLabel + row, text::Field(parameter.name));
        SetDlgItemInt(FirstEdit + row, parameter.standard);
    }
    EnableDlgItem(RunButton, m_selected >= 0);
    EnableDlgItem(RunIntoBlockButton, m_selected >= 0);
}

void CPluginSelectDlg::ChangeParameter(int row, int by)
{
    if (row >= GetParameterCount())
        return;
    const PluginParameter& parameter = m_plugins[m_selected].info.parameters[row];
    const std::int64_t wanted = std::int64_t { text::ToInt(GetDlgItemText(FirstEdit + row)) } + by;
    const std::int64_t minimum = parameter.minimum;
    const std::int64_t maximum = parameter.maximum;
    SetDlgItemInt(FirstEdit + row, static_cast<int>(std::max(std::min(wanted, maximum), minimum)));
}

// The spins keep their first range, in which the upper arrow counts down.
void CPluginSelectDlg::OnParamSpin(int id, NMHDR* notice, LRESULT* answer)
{
    ChangeParameter(id - FirstSpin, -reinterpret_cast<NMUPDOWN*>(notice)->iDelta);
    *answer = 1;
}

void CPluginSelectDlg::OnPeriodChanged()
{
    const bool hasDays = IsDaysSlot(m_periods.GetCurSel());
    EnableDlgItem(SpanRadio, hasDays);
    ShowDlgItem(AdjustCheck, hasDays);
    if (!hasDays)
        CheckRadioButton(AllDataRadio, SpanRadio, AllDataRadio);
    OnRangeModeChanged();
}

void CPluginSelectDlg::OnRangeModeChanged()
{
    m_start.EnableWindow(IsDlgButtonChecked(SpanRadio));
    m_end.EnableWindow(IsDlgButtonChecked(SpanRadio));
}

std::string CPluginSelectDlg::ReadSettings() const
{
    std::string all = CScreeningDlg::ReadSettings() + ReadControls({ PeriodCombo, SpanRadio, StartPicker, EndPicker });
    for (int row = 0; row < GetParameterCount(); ++row)
        all += ReadControls({ FirstEdit + row });
    return all + std::to_string(m_selected);
}

void CPluginSelectDlg::RunScreening()
{
    const int slot = m_periods.GetCurSel();
    if (m_selected < 0)
        return;
    if (IsDlgButtonChecked(SpanRadio) && m_start.GetDate() > m_end.GetDate())
        return Tell("起始日期应在终至日期之前!");
    if (!IsScreeningSlot(slot))
        return Tell("暂不支持此周期,请选择其它周期!");
    const IndexList candidates = GatherCandidates();
    if (candidates.empty() || !CheckLocalData(candidates, !IsDaysSlot(slot)))
        return;
    if (const auto hits = RunPluginScreening(candidates))
        StoreHits(*hits);
}

std::optional<IndexList> CPluginSelectDlg::RunPluginScreening(const IndexList& candidates)
{
    const Library library = OpenLibrary(m_plugins[m_selected].path);
    if (!library)
        return {};
    const auto registerData = GetProcAddressAs<void (*)(ModuleDataCallback)>(library.get(), "RegisterDataInterface");
    const auto calcNewest = GetProcAddressAs<PluginCalcNewest>(library.get(), "InputInfoThenCalc1");
    const auto calcSpan = GetProcAddressAs<PluginCalcSpan>(library.get(), "InputInfoThenCalc2");
    if (!registerData || !calcNewest || !calcSpan) {
        Tell("不合法的插件，不能使用!", MB_ICONWARNING);
        return {};
    }
    registerData(OnModuleDataRequest);

    int parameters[MostPluginParameters] = {};
    for (int row = 0; row < GetParameterCount(); ++row) {
        ChangeParameter(row, 0);
        parameters[row] = text::ToInt(GetDlgItemText(FirstEdit + row));
    }
    const auto period = static_cast<short>(PeriodToCalcPeriod(m_periods.GetCurSel()));
    const bool isAdjusted = IsDlgButtonChecked(AdjustCheck) || !IsDaysSlot(m_periods.GetCurSel()); // minutes always are
    const bool hasSpan = IsDlgButtonChecked(SpanRadio);
    const tag_NTime from = DateToNTime(m_start.GetDate());
    const tag_NTime to = DateToNTime(m_end.GetDate());
    // The plug-in gets a copy of the record, which it may write into.
    const auto isHit = [&](CodeRecord code) {
        if (hasSpan)
            return calcSpan(code.code, code.market, parameters, period, from, to, isAdjusted, 0) != 0;
        return calcNewest(code.code, code.market, parameters, period, NewestBars, isAdjusted, 0) != 0;
    };
    return Screen(candidates, isHit, "正在进行选股...");
}
