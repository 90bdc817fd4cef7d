#include "data/formula/alarms/WarnGPDlg.h"

#include "data/controls/ColorScheme.h"
#include "data/controls/ListIcons.h"
#include "data/formula/alarms/WindowPlace.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/manage/AddToBlockDlg.h"
#include "data/pages/ExportResult.h"
#include "data/pages/PageServices.h"
#include "data/pages/TradeMenu.h"
#include "data/pages/ViewList.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/store/LinkState.h"
#include "data/store/ShellServices.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/Instruments.h"
#include "platform/base/Text.h"

namespace
{

constexpr int CommandSaveAsBlock = 18, CommandExportList = 34055;
constexpr int RefreshTimer = 16;
constexpr unsigned RefreshMilliseconds = 1000;

enum Image { RiseImage, FallImage, NeutralImage, BellImage, BuyImage, SellImage };
constexpr std::initializer_list<int> Icons = { 352, 353, 360, 9104, 9109, 9110 };

constexpr struct
{
    const char* title;
    int share; // of the width
} Columns[] = { { "品种名称", 96 }, { "时", 48 }, { "价", 58 }, { "量", 50 }, { "描述", 92 } };
constexpr int AllShares = 344;

WindowPlace g_radarPlace { "WarnGPDlg" }, g_conditionPlace { "TJWarnGPDlg" };

int GetConditionImage(const RadarSignalRecord& signal)
{
    if (signal.Buys() || signal.Sells())
        return signal.Buys() ? BuyImage : SellImage;
    switch (signal.kind) {
    case WarnUpBreak:
    case WarnAboveAverage: return RiseImage;
    case WarnDownBreak:
    case WarnBelowAverage: return FallImage;
    default: return BellImage;
    }
}

} // namespace

BEGIN_MESSAGE_MAP(CWarnGPDlg, CDialog)
    ON_WM_DESTROY()
    ON_WM_TIMER()
    ON_WM_SIZE()
    ON_WM_GETMINMAXINFO()
    ON_MESSAGE(WM_RADAR_SIGNAL, OnSignal)
    ON_MESSAGE(WM_UNIT_LEAVEROW, OnLeaveRow)
    ON_MESSAGE(WM_REFRESH_VIEWS, OnRefreshViews)
    ON_BN_CLICKED(SwitchButton, OnSwitch)
    ON_BN_CLICKED(AnalyseButton, OnAnalyse)
    ON_BN_CLICKED(SettingsButton, OnSettings)
    ON_BN_CLICKED(SaveButton, OnSave)
    ON_COMMAND(CommandSaveAsBlock, OnSaveAsBlock)
    ON_COMMAND(CommandExportList, OnExport)
    ON_NOTIFY(NM_DBLCLK, SignalList, OnDoubleClick)
END_MESSAGE_MAP()

bool CWarnGPDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_list.SubclassDlgItem(SignalList, this);
    m_images = MakeListIcons(Icons);
    m_list.SetImageList(&m_images, LVSIL_SMALL);
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    for (const auto& column : Columns)
        m_list.InsertColumn(m_list.GetColumnCount(), column.title);

    RestorePlace();
    Arrange();
    ShowState();
    Fill();
    SetTimer(RefreshTimer, RefreshMilliseconds);
    return true;
}

// At first the two windows stand above each other in the lower right corner of the chart: beside it lies the order book.
void CWarnGPDlg::RestorePlace()
{
    constexpr int rightGap = 420, radarGap = 60, conditionGap = 95;
    if (IsRadar())
        g_radarPlace.Restore(*this, rightGap, radarGap);
    else
        g_conditionPlace.Restore(*this, rightGap, GetClientRect().Height() + conditionGap);
}

// Mostly the list is still open as the program ends.
void CWarnGPDlg::OnDestroy() { (IsRadar() ? g_radarPlace : g_conditionPlace).Keep(*this); }

void CWarnGPDlg::Arrange()
{
    constexpr int gap = 4, buttonWidth = 56, switchWidth = 72, buttonHeight = 23, scrollBarRoom = 20;
    if (m_list.m_hWnd == 0)
        return;

    const CRect room = GetClientRect();
    const int buttonTop = room.bottom - gap - buttonHeight;
    m_list.MoveWindow(0, 0, room.Width(), buttonTop - gap);
    for (int column = 0; column < m_list.GetColumnCount(); ++column)
        m_list.SetColumnWidth(column, (room.Width() - scrollBarRoom) * Columns[column].share / AllShares);

    GetDlgItem(SwitchButton)->MoveWindow(gap, buttonTop, switchWidth, buttonHeight);
    int left = room.right;
    for (const int button : { SettingsButton, AnalyseButton, SaveButton }) {
        left -= gap + buttonWidth;
        GetDlgItem(button)->MoveWindow(left, buttonTop, buttonWidth, buttonHeight);
    }
}

void CWarnGPDlg::OnGetMinMaxInfo(MINMAXINFO* limits)
{
    constexpr int leastWidth = 376, leastHeight = 150;
    limits->ptMinTrackSize = { leastWidth, leastHeight };
}

void CWarnGPDlg::Fill()
{
    // The chosen signal stays chosen while new ones push it down, and who has scrolled to older ones goes on reading them.
    const int chosenRow = m_list.GetNextItem(-1, LVNI_SELECTED);
    const RadarSignalRecord chosen = chosenRow < 0 ? RadarSignalRecord() : m_rows[chosenRow];
    const int topRow = m_list.GetTopIndex();
    const RadarSignalRecord top = topRow > 0 ? m_rows[topRow] : RadarSignalRecord();

    m_list.SetRedraw(false);
    m_list.DeleteAllItems();
    m_rows.clear();
    m_list.SetBkColor(g_scheme[SchemeBackground]);
    m_list.SetTextBkColor(g_scheme[SchemeBackground]);
    m_list.SetTextColor(g_scheme[SchemeText]);

    const CWarnEngine::Signals& signals = g_warnEngine.GetSignals(m_mode);
    for (auto signal = signals.rbegin(); signal != signals.rend(); ++signal) {
        const CodeRecord* code = g_stockTable->GetCodeRecord(signal->index);
        if (code && IsWanted(*signal))
            AddRow(*signal, *code);
    }

    m_list.SetRedraw(true);

    if (const int row = FindRow(chosen); row >= 0)
        m_list.SetItemState(row, LVIS_SELECTED, LVIS_SELECTED);
    if (const int row = FindRow(top); row >= 0) {
        m_list.EnsureVisible(m_list.GetItemCount() - 1); // from below a row comes into sight at the top
        m_list.EnsureVisible(row);
    }
}

// The first login of a day may be followed by new tables, when an alarm has opened the list already.
void CWarnGPDlg::Renumber(const InstrumentHolder::Numbering& numberOf)
{
    for (RadarSignalRecord& row : m_rows)
        row.index = static_cast<decltype(row.index)>(numberOf(row.index));
    m_hasNewSignal = true;
}

int CWarnGPDlg::FindRow(const RadarSignalRecord& signal) const
{
    const auto found = std::ranges::find_if(m_rows, [&](const RadarSignalRecord& row) { return row.IsSame(signal); });
    return found == m_rows.end() ? -1 : static_cast<int>(found - m_rows.begin());
}

void CWarnGPDlg::AddRow(const RadarSignalRecord& signal, const CodeRecord& code)
{
    const bool marksFavorite = IsRadar() && g_alarms.options.radarScope != ScopeFavorites && IsCodeInFavorites(&code);
    const std::string cells[] = {
        signal.GetTimeText(),
        text::Format("%5.*f", GetPriceDecimals(&code), signal.price),
        text::Format("%-5d", signal.volume),
        signal.name + (marksFavorite ? "-自" : ""),
    };
    const int image = IsRadar() ? GetWarnKindColorClass(signal.kind, signal.side) : GetConditionImage(signal);
    const int row = m_list.InsertItem(m_list.GetItemCount(), text::Field(code.name), image);
    for (int i = 0; i < std::ssize(cells); ++i)
        m_list.SetItemText(row, i + 1, cells[i]);
    m_rows.push_back(signal);
}

bool CWarnGPDlg::PreTranslateMessage(MSG* message)
{
    if (!TypesForPage(*message))
        return CDialog::PreTranslateMessage(message);
    OnLeaveRow(0, 0); // an order that is typed isn't for the row here
    return true;
}

LRESULT CWarnGPDlg::OnLeaveRow(WPARAM, LPARAM)
{
    m_list.SetItemState(-1, 0, LVIS_SELECTED);
    return 0;
}

// Alarms of extended instruments alone go on without the main host.
bool CWarnGPDlg::HasHost() const
{
    const auto isExtended = [](const WarnStockItem& item) { return item.market > Shanghai; };
    const bool needsMainHost = IsRadar() || g_alarms.prices.empty() || !std::ranges::all_of(g_alarms.prices, isExtended);
    return (needsMainHost ? g_bHqConnected : g_bDsConnected) != 0;
}

void CWarnGPDlg::ShowState()
{
    const bool isOn = IsRadar() ? g_settings.alarms : g_settings.conditionAlarms;
    const char* state = !isOn ? "[已关闭]" : HasHost() ? "[运行中]" : "[行情未连接]";
    const std::string caption = std::string(IsRadar() ? "市场雷达" : "条件预警") + state;
    if (caption == GetWindowText())
        return;
    SetWindowText(caption);
    SetDlgItemText(SwitchButton, std::string(isOn ? "关闭" : "启动") + (IsRadar() ? "雷达" : "预警"));
}

LRESULT CWarnGPDlg::OnSignal(WPARAM, LPARAM)
{
    const bool callsUser = IsRadar() ? g_alarms.radar.opensList : g_alarms.options.opensList;
    if (callsUser && !m_hasNewSignal && !GetActiveWindow() && GetMainWnd())
        GetMainWnd()->FlashWindow(true);
    m_hasNewSignal = true;
    return 0;
}

// The radar's list marks favorites.
LRESULT CWarnGPDlg::OnRefreshViews(WPARAM, LPARAM)
{
    m_hasNewSignal = true;
    return 0;
}

void CWarnGPDlg::OnTimer(std::uintptr_t)
{
    if (std::exchange(m_hasNewSignal, false) || m_list.GetBkColor() != g_scheme[SchemeBackground])
        Fill();
    ShowState(); // the menu switches, too
}

void CWarnGPDlg::OnSwitch()
{
    if (!IsRadar() && !g_settings.conditionAlarms && g_alarms.prices.empty()) {
        ShowMessageBox(m_hWnd, "您没有指定预警品种,不能启动条件预警!", MB_ICONINFORMATION);
        return;
    }
    SendToFrame(WM_COMMAND, IsRadar() ? CommandToggleRadar : CommandToggleAlarms);
    ShowState();
}

void CWarnGPDlg::OnAnalyse()
{
    const int row = m_list.GetNextItem(-1, LVNI_SELECTED);
    if (row < 0)
        return;

    const RadarSignalRecord signal = m_rows[row];
    if (GetMainWnd()->IsIconic()) // the list came up without it
        GetMainWnd()->ShowWindow(SW_RESTORE);
    OpenCodeInCurrentComView(g_stockTable->GetCodeRecord(signal.index));
    if (GetActiveViewCodeIndex() != signal.index)
        return; // the frame orders what is in front
    if (signal.Buys())
        SendToFrame(WM_COMMAND, CommandAtAsk(CommandLightningBuy, 0));
    else if (signal.Sells())
        SendToFrame(WM_COMMAND, CommandAtBid(CommandLightningSell, 0));
}

void CWarnGPDlg::OnSettings() { PostFrameCommand(IsRadar() ? CommandRadarSettings : CommandAlarmSettings); }

void CWarnGPDlg::OnSave()
{
    CMenu menu;
    menu.CreatePopupMenu();
    menu.AppendMenu(MF_STRING, CommandSaveAsBlock, "将结果存为板块");
    menu.AppendMenu(MF_STRING, CommandExportList, "将内容导为文件");
    CRect button;
    GetDlgItem(SaveButton)->GetWindowRect(&button);
    menu.TrackPopupMenu(0, button.left, button.bottom, this);
}

void CWarnGPDlg::OnSaveAsBlock()
{
    const WarnList mode = m_mode;
    CAddToBlockDlg dialog(this);
    if (g_warnEngine.GetSignals(mode).empty() || dialog.DoModal() != IDOK)
        return;
    bool clearsFirst = true;
    AddCodesToBlockAsk(dialog.Picked, clearsFirst);

    IndexList indexes;
    for (const RadarSignalRecord& signal : g_warnEngine.GetSignals(mode)) {
        if (std::ranges::count(indexes, signal.index) == 0)
            indexes.push_back(static_cast<std::int16_t>(signal.index));
    }
    if (!indexes.empty())
        AddCodesToBlock(indexes, dialog.Picked, { .showsInGrid = true, .clearsFirst = clearsFirst });
}

void CWarnGPDlg::OnExport() { ExportList(*this, m_list); }

void CWarnGPDlg::OnOK() { PostToFrame(WM_CLOSE_MODELESS, reinterpret_cast<WPARAM>(static_cast<CWnd*>(this))); }
