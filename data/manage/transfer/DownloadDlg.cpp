#include "data/manage/transfer/DownloadDlg.h"

#include "data/controls/ChooseOneDlg.h"
#include "data/controls/ControlHelpers.h"
#include "data/frame/FrameCommand.h"
#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/manage/LocalBars.h"
#include "data/manage/SelectInstrumentDlg.h"
#include "data/quote/LinkSupervisor.h"
#include "data/quote/MainConfig.h"
#include "data/store/LifeStep.h"
#include "data/store/LinkRules.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/history/BarFiles.h"
#include "data/store/reference/ConfigTables.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/DsMarkets.h"
#include "data/store/table/HostClock.h"
#include "data/store/table/Instruments.h"
#include "platform/base/Base.h"
#include "platform/ui/App.h"
#include "platform/ui/ModalDialogs.h"
#include "platform/ui/Theme.h"

namespace
{

constexpr int CommandAfterHoursDownload = 33304;
constexpr size_t MostInstruments = 30000;
constexpr int DayIsFinalMinute = 15 * 60 + 45;
constexpr float FirstDownloadingVersion = 2.159f; // of the second host: 2.16

// In the order of DownloadItem.
constexpr struct
{
    const char* name;
    int check;
    bool hasDates;
    const char* note;
} tabs[] = {
    { "深沪日线数据", CDownloadDlg::DayCheck, true, "脱机分析、选股、系统测试和组合品种都使用本地的日线数据。当天的日线在15:45以后才能下载。" },
    { "5分钟数据", CDownloadDlg::MinuteCheck, true, "主站只提供最近25天的5分钟数据。" },
    { "分时图数据", CDownloadDlg::IntradayCheck, false, "请添加需要脱机查看当天分时图的品种。" },
    { "基本资料", CDownloadDlg::TextsCheck, false, "请添加需要脱机查看基本资料的品种。" },
    { "日线数据", CDownloadDlg::ExtendedCheck, true, "下载前请先连接主站。当天的日线在收盘45分钟后才能下载。" },
};

IndexList ListEverything(DownloadItem item)
{
    if (item == ExtendedDayBars) {
        IndexList indexes;
        for (int place = 0; place < g_stockTable->GetCount(ExtendedCount); ++place)
            indexes.push_back(static_cast<std::int16_t>(FirstExtendedIndex + place));
        return indexes;
    }
    return SelectCodes(MostInstruments, [](const CodeRecord& code) {
        const bool isShareOrIndex = IsAShareKind(GetCodeKind(code.market, text::Field(code.code))) || IsIndexRecord(&code);
        return !IsLocalCustomCode(&code) && (isShareOrIndex || !g_settings.onlyAShares);
    });
}

// Its bars don't change any more. It may be another day than the tables': after midnight, and until the new day's login.
int GetLastFinalDay()
{
    const int today = std::max(g_nHostToday, GetHostDate());
    return g_HostOptions.closedDay || GetMinuteOfDay() >= DayIsFinalMinute ? today : PrevWorkdayDate(today);
}

} // namespace

BEGIN_MESSAGE_MAP(CDownloadDlg, CDialog)
    ON_NOTIFY(TCN_SELCHANGE, Tabs, OnTabChange)
    ON_COMMAND(AddButton, OnAddCodes)
    ON_COMMAND(RemoveButton, OnRemoveCodes)
    ON_COMMAND(AllCheck, OnAllCodes)
    ON_COMMAND(DayCheck, EnableControls)
    ON_COMMAND(MinuteCheck, EnableControls)
    ON_COMMAND(ExtendedCheck, EnableControls)
END_MESSAGE_MAP()

CDownloadDlg::~CDownloadDlg()
{
    if (g_linkSupervisor)
        g_linkSupervisor->frame.cancelDownload = nullptr;
    if (g_configTables)
        g_configTables->FreeUserSignals();
}

bool CDownloadDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_tabs.SubclassDlgItem(Tabs, this);
    m_list.TakeOver(InstrumentList, this);
    m_from.SubclassDlgItem(FromPicker, this);
    m_to.SubclassDlgItem(ToPicker, this);
    m_progress.SubclassDlgItem(ProgressBar, this);
    m_status.SubclassDlgItem(StatusLabel, this);
    m_status.SetTextColor(GetTheme().accent);
    if (IsHqLinkReady())
        SetDlgItemText(DayCheck, "日线,实时行情和日线统计数据");
    for (int item = DayBars; item < ExtendedDayBars; ++item)
        m_tabs.InsertItem(item, tabs[item].name);
    if (g_state.hasExtendedMarkets)
        m_tabs.InsertItem(ExtendedDayBars, g_dsOptions.name + tabs[ExtendedDayBars].name);

    const int today = g_state.tradingDate;
    m_items[DayBars] = { .from = std::min(NextWorkdayDate(GetLastLocalDayDate()), today), .to = today };
    m_items[MinuteBars] = { .from = std::min(GetLastLocalMinuteDate(), today), .to = today };
    m_items[ExtendedDayBars] = { .from = std::min(GetLastLocalDayDate(LocalHistory::ExtendedDays), g_nHostToday), .to = g_nHostToday };
    SetEverything(DayBars, true);
    SetEverything(ExtendedDayBars, true);
    ShowTab(DayBars);

    m_download.onProgress = [this](const auto& progress) { ShowProgress(progress); };
    m_download.onEnd = [this](bool isComplete) { OnEnd(isComplete); };
    if (g_linkSupervisor)
        g_linkSupervisor->frame.cancelDownload = [this] {
            CancelDialogsOf(m_hWnd);
            PostMessage(WM_COMMAND, IDCANCEL);
        };
    if (m_isAutomatic) {
        CheckDlgButton(DayCheck, BST_CHECKED);
        PostMessage(WM_COMMAND, IDOK);
        m_pageKeys.emplace(m_hWnd);
        SetDefID(0); // no button: who has said yes may press Return once more
        m_list.SetFocus();
        return false;
    }
    return true;
}

// ---- The choice

bool CDownloadDlg::IsWanted(int item) const { return IsDlgButtonChecked(tabs[item].check) == BST_CHECKED; }

void CDownloadDlg::OnTabChange(NMHDR*, LRESULT*)
{
    KeepDates();
    ShowTab(static_cast<DownloadItem>(m_tabs.GetCurSel()));
}

void CDownloadDlg::KeepDates()
{
    if (!tabs[m_shown].hasDates)
        return;
    m_items[m_shown].from = m_from.GetDate();
    m_items[m_shown].to = m_to.GetDate();
}

void CDownloadDlg::ShowTab(DownloadItem item)
{
    m_shown = item;
    m_tabs.SetCurSel(item);
    for (const auto& tab : tabs)
        ShowDlgItem(tab.check, &tab == &tabs[item]);
    for (const int id : { FromPicker, BetweenLabel, ToPicker, AllCheck })
        ShowDlgItem(id, tabs[item].hasDates);
    if (tabs[item].hasDates) {
        m_from.SetDate(m_items[item].from);
        m_to.SetDate(m_items[item].to);
    }
    SetDlgItemText(NoteLabel, tabs[item].note);
    CheckDlgButton(AllCheck, m_items[item].isEverything);
    m_list.Show(m_items[item].instruments);
    EnableControls();
}

void CDownloadDlg::EnableControls()
{
    const bool isIdle = !m_download.IsRunning();
    SetDlgItemText(IDOK, isIdle ? "开始下载" : "取消下载");
    EnableDlgItem(Tabs, isIdle);
    EnableDlgItem(IDCANCEL, isIdle);
    EnableDlgItem(tabs[m_shown].check, isIdle);
    for (const int id : { FromPicker, ToPicker })
        EnableDlgItem(id, isIdle && IsWanted(m_shown));
    // The statistics of a day come for the whole market.
    EnableDlgItem(AllCheck, isIdle && IsWanted(m_shown) && !(m_shown == DayBars && IsHqLinkReady()));
    for (const int id : { AddButton, RemoveButton })
        EnableDlgItem(id, isIdle && !m_items[m_shown].isEverything);
}

// Day bars and 5-minute bars share the one switch.
void CDownloadDlg::SetEverything(DownloadItem item, bool isEverything)
{
    for (const DownloadItem changed : item == ExtendedDayBars ? std::vector { item } : std::vector { DayBars, MinuteBars }) {
        m_items[changed].isEverything = isEverything;
        m_items[changed].instruments = isEverything ? ListEverything(changed) : IndexList();
    }
}

void CDownloadDlg::OnAllCodes()
{
    constexpr const char* question = "下载部分品种的数据,可能会造成全市场选股和排行的片面性,\r\n您确定吗?";
    KeepDates();
    SetEverything(m_shown, IsDlgButtonChecked(AllCheck) || ShowMessageBox(m_hWnd, question, MB_OKCANCEL | MB_ICONQUESTION) != IDOK);
    ShowTab(m_shown);
}

void CDownloadDlg::OnAddCodes()
{
    const bool wantsExtended = m_shown == ExtendedDayBars;
    IndexList chosen = ChooseInstruments(this);
    const size_t refused = std::erase_if(chosen, [&](int index) { return (index >= FirstExtendedIndex) != wantsExtended; });
    std::erase_if(chosen, [](int index) { return IsLocalCustomCode(g_stockTable->GetCodeRecord(index)); }); // no host knows them
    AppendMissing(m_items[m_shown].instruments, chosen, MostInstruments);
    m_list.Show(m_items[m_shown].instruments);
    if (!refused)
        return;

    const std::string kind = wantsExtended ? "深沪" : g_dsOptions.name + "的";
    const std::string tab = wantsExtended ? "深沪" : g_dsOptions.name;
    ShowMessageBox(m_hWnd,
        "提示:您选择的某些品种是由于类型不对过滤了,\r\n您选择的有些品种是" + kind + "类型,此类型品种的下载选择[" + tab + "日线数据]标签",
        MB_ICONINFORMATION);
}

void CDownloadDlg::OnRemoveCodes() { m_list.RemoveSelectedFrom(m_items[m_shown].instruments); }

// ---- The run

std::string CDownloadDlg::FindFault() const
{
    bool isAnyWanted = false, isAnyListed = false, isAnyOrdered = false;
    for (int item = DayBars; item < DownloadItemCount; ++item) {
        const bool isListed = !m_items[item].instruments.empty();
        isAnyWanted |= IsWanted(item);
        isAnyListed |= isListed;
        isAnyOrdered |= isListed && IsWanted(item);
    }
    if (!isAnyWanted)
        return "请选择下载项!";
    if (IsWanted(ExtendedDayBars) && !g_bDsConnected)
        return "请先连接" + g_dsOptions.name + "主站!";
    if (IsWanted(ExtendedDayBars) && g_secondHostVersion < FirstDownloadingVersion)
        return "当前" + g_dsOptions.name + "主站不支持数据下载!";
    if (!isAnyOrdered)
        return isAnyListed ? "请选择下载项并添加下载品种!" : "请添加下载的品种!";

    const struct
    {
        DownloadItem item;
        int earliest;
        const char* fault;
    } limits[] = {
        { DayBars, 19901201, "日期应在19901201和今天之间!" },
        { ExtendedDayBars, 19800101, "日期应在19800101和今天之间!" },
        { MinuteBars, AddDays(g_nHostToday, -MinuteHistoryDays), "日期应在最近25天之内!" },
    };
    for (const auto& [item, earliest, fault] : limits) {
        if (!IsWanted(item))
            continue;
        const int from = m_items[item].from, to = m_items[item].to;
        if (std::min(from, to) < earliest || std::max(from, to) > g_nHostToday)
            return fault;
        if (from > to)
            return "日期选取不合理!必要时请确认您本机的时间是否正确!";
    }
    return {};
}

bool CDownloadDlg::AskForTextSource(int& source)
{
    constexpr const char* question = "基本资料的数据量非常大,如无特别用途请不要下载,在线查看即可.\r\n\r\n确认下载吗？";
    if (ShowMessageBox(m_hWnd, question, MB_OKCANCEL | MB_ICONQUESTION) != IDOK)
        return false;
    const int count = std::min<int>(g_HostOptions.sourceCount, std::size(g_HostOptions.sourceNames));
    if (count <= 1)
        return true;

    CChooseOneDlg dialog(this);
    dialog.m_prompt = "下载主站中有多种基本资料,请选择一种:";
    for (int i = 0; i < count; ++i)
        dialog.AddItem(g_HostOptions.sourceNames[i].empty() ? text::Format("基本资料%d", i + 1) : g_HostOptions.sourceNames[i]);
    if (dialog.DoModal() != IDOK)
        return false;
    source = std::max(dialog.m_choice, 0);
    return true;
}

void CDownloadDlg::StartDownload()
{
    KeepDates();
    if (const std::string fault = g_bHqConnected ? FindFault() : "请先连接行情主站!"; !fault.empty()) {
        m_status.SetText(fault);
        LeaveToUser();
        return;
    }
    DownloadOrder order { .wantsStatistics = IsHqLinkReady() };
    if (IsWanted(BasicTexts) && !AskForTextSource(order.textSource))
        return;
    for (int item = DayBars; item < DownloadItemCount; ++item) {
        if (IsWanted(item))
            order.items[item] = m_items[item];
    }

    DownloadOrder::Item& days = order.items[DayBars];
    days.to = std::min(days.to, GetLastFinalDay());
    days.from = std::min(days.from, days.to);
    m_download.Start(order);
    m_hasFetched = true;
    EnableControls();
}

void CDownloadDlg::OnOK()
{
    if (!m_download.IsRunning())
        return StartDownload();
    if (ShowMessageBox(m_hWnd, "您确定取消下载吗？", MB_OKCANCEL | MB_ICONQUESTION) != IDOK || !m_download.IsRunning())
        return;
    m_download.Stop();
    ShowEnd("下载被取消.");
    if (m_isAutomatic)
        EndDialog(IDCANCEL);
}

void CDownloadDlg::OnCancel()
{
    if (m_download.IsRunning() && g_state.isDownloading && g_bHqConnected)
        return;
    m_download.Stop();
    CDialog::OnCancel();
}

void CDownloadDlg::ShowProgress(const CHistoryDownload::Progress& progress)
{
    if (progress.item != m_shown)
        ShowTab(progress.item);
    m_status.SetText(progress.text);
    m_progress.SetRange(0, progress.count);
    m_progress.SetPos(progress.done);
}

void CDownloadDlg::ShowEnd(std::string_view status)
{
    m_status.SetText(status);
    m_progress.SetPos(0);
    EnableControls();
}

// Who may choose other days here, and start again.
void CDownloadDlg::LeaveToUser()
{
    if (m_pageKeys)
        m_pageKeys->Forget();
    m_pageKeys.reset();
    SetDefID(IDOK);
}

void CDownloadDlg::OnEnd(bool isComplete)
{
    // The question whether to stop. Of a lost link a notice tells, which lies here as well: once the user has read it, all closes.
    if (isComplete)
        CancelDialogsOf(m_hWnd);
    ShowEnd(isComplete ? "下载完毕." : "下载失败.");
    if (!isComplete)
        return LeaveToUser();
    PlayAlertBeep();
    if (m_isAutomatic)
        EndDialog(IDOK);
}

bool OfferDayDataDownload(CWnd* owner, std::string_view question)
{
    const bool isPossible = g_mainConfig.canDownload && g_bHqConnected && !g_state.isDownloading;
    if (!isPossible || ShowMessageBox(0, question, MB_YESNO | MB_ICONQUESTION) != IDYES)
        return false;
    CDownloadDlg dialog(owner);
    dialog.m_isAutomatic = true;
    dialog.DoModal();
    ShowLocalBarsAgain();
    return true;
}

namespace
{

void ShowDownloadDlg(CWnd& frame)
{
    CDownloadDlg dialog(&frame);
    dialog.DoModal();
    if (dialog.m_hasFetched)
        ShowLocalBarsAgain();
}

bool MayDownload() { return g_mainConfig.canDownload != 0; }

const FrameCommand downloads(CommandAfterHoursDownload, ShowDownloadDlg, {}, MayDownload);
const FrameCommand downloadsByButton(CommandDownloadData, ShowDownloadDlg, {}, MayDownload);

const LifeStep servesOffer(LifeStep::AfterSettings, 0,
    [] { g_shell.offerDayDownload = [](std::string_view question) { return OfferDayDataDownload(CWnd::GetActiveWindow(), question); }; });

const LifeStep offersAtExit(LifeStep::UserLeaves, 0, [] {
    if (g_settings.offersDownload && GetLastFinalDay() >= g_state.tradingDate && GetLastLocalDayDate() < g_state.tradingDate)
        OfferDayDataDownload(GetMainWnd(), "已经收盘,本地日线数据不全,是否在退出前下载?");
});

const TourStop downloadStop(600, "download", [](CTour& tour) {
    return tour.InDialog<CDownloadDlg>(CommandDownloadData, [&](CDownloadDlg& dialog) {
        tour.robot.Click(*dialog.GetDlgItem(CDownloadDlg::DayCheck));
        return dialog.GetDlgItem(CDownloadDlg::FromPicker)->IsWindowEnabled();
    });
});

} // namespace
