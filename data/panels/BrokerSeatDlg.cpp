/*
 * Lets the user find a broker's seat and follow the queues it stands in. A search by number or
 * company name fills the seat list; a double click there, or ShowSeat, calls Track, which stores
 * the seat in g_trackedSeat, empties both queues and sends a request. A timer repeats the request
 * while the refresh box is checked. Each reply that matches m_requestId is decoded, split into
 * sellers and buyers, sorted and written to the two lists, where a double click opens the
 * instrument.
 */
#include "data/panels/BrokerSeatDlg.h"

#include "data/controls/ColorScheme.h"
#include "data/controls/WindowIcon.h"
#include "data/frame/FrameCommand.h"
#include "data/frame/FrameEvents.h"
#include "data/frame/ModelessDialogs.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/pages/PageServices.h"
#include "data/panels/HqIcons.h"
#include "data/panels/SeatUnit.h"
#include "data/quote/ConfigLists.h"
#include "data/quote/DialogRequests.h"
#include "data/store/LinkState.h"
#include "data/store/NumberText.h"
#include "data/store/ShellServices.h"
#include "data/store/table/DsMarkets.h"
#include "modules/api/IsGiven.h"
#include "platform/base/Text.h"

#include <bit>
#include <utility>

namespace
{

constexpr int seatTag = 152, secondHost = 1, mostPlaces = 200;
constexpr int refreshTimer = 1;
constexpr unsigned refreshPeriod = 8000;
// Item data of a row that only names a step, and also the value for "nothing chosen" in FillQueue.
constexpr auto headerRow = static_cast<std::uintptr_t>(-1);

// What a BrokerQueueRecord holds
struct [[gnu::packed]] SeatPlace
{
    std::uint8_t market;
    char code[11];
    std::int16_t step; // from 1 in the queue of sellers, from -1 in that of buyers
    float price;
};

struct QueueEntry
{
    int step;
    int index;
    float price;
};

// Padding matters to the search too: seat 88 becomes "0088", so typing "008" finds it.
std::string FormatSeat(int seat) { return text::Format("%04d", seat); }
bool Contains(std::string_view whole, std::string_view part) { return text::Find(whole, part) != std::string_view::npos; }

std::vector<int> FindSeatsByNumber(std::string_view digits)
{
    std::vector<int> found;
    for (const BrokerSeat& seat : ReadBrokerSeats()) {
        if (Contains(FormatSeat(seat.number), digits))
            found.push_back(seat.number);
    }
    return found;
}

std::vector<int> FindSeatsByName(std::string_view name)
{
    const std::vector<BrokerSeat> seats = ReadBrokerSeats();
    std::vector<int> found;
    for (const BrokerCompany& company : ReadBrokerCompanies()) {
        // An empty name would match too much, so it finds nothing.
        if (name.empty() || (!Contains(company.shortName, name) && !Contains(company.fullName, name)))
            continue;
        for (const BrokerSeat& seat : seats) {
            if (seat.company == company.number)
                found.push_back(seat.number);
        }
    }
    return found;
}

// A row that counts the steps away from the best price stands before each step but the best. The list stays scrolled to the same row,
// and the chosen instrument stays chosen.
void FillQueue(CListCtrl& list, std::span<const QueueEntry> entries)
{
    // Both are read before DeleteAllItems wipes them. The choice is kept by instrument, not by
    // row, as rows shift between replies.
    const int top = list.GetTopIndex(), chosenRow = list.GetNextItem(-1, LVNI_SELECTED);
    const std::uintptr_t chosen = chosenRow < 0 ? headerRow : list.GetItemData(chosenRow);
    list.SetRedraw(false);
    list.DeleteAllItems();
    int step = 0;
    for (const QueueEntry& entry : entries) {
        // Entries must come sorted by step, as a heading is added whenever the step changes. Steps
        // 1, 1, 2 put "1S" before the third entry; among buyers -3 is headed "-2S".
        if (std::exchange(step, entry.step) != entry.step && std::abs(step) > 1)
            list.SetItemData(list.InsertItem(list.GetItemCount(), text::Format("%dS", step > 0 ? step - 1 : step + 1)), headerRow);
        const CodeRecord* code = g_stockTable->GetCodeRecord(entry.index);
        const int row = list.InsertItem(list.GetItemCount(), text::Field(code->code));
        list.SetItemText(row, 1, text::Field(code->name));
        list.SetItemText(row, 2, IsGiven(entry.price) ? FormatDecimals(entry.price, 3) : "--");
        list.SetItemData(row, static_cast<std::uintptr_t>(entry.index));
        if (static_cast<std::uintptr_t>(entry.index) == chosen)
            list.SetItemState(row, LVIS_SELECTED, LVIS_SELECTED);
    }
    // EnsureVisible scrolls no further than it must. Going to the last row first means the old top
    // row is then reached from below and lands at the top again. The minimum covers a list that
    // has become shorter.
    if (top > 0 && list.GetItemCount() > 0) {
        list.EnsureVisible(list.GetItemCount() - 1);
        list.EnsureVisible(std::min(top, list.GetItemCount() - 1));
    }
    list.SetRedraw(true);
    list.Invalidate();
}

// Opens the dialog only with a connection and the right to Hong Kong quotes; otherwise a message
// says which is lacking.
LRESULT ShowBrokerQueue(CWnd& frame, WPARAM seat, LPARAM)
{
    if (!g_bDsConnected)
        ShowMessageBox(frame.m_hWnd, text::Format("没有连接%s，请先连接!", g_dsOptions.name.c_str()), MB_OK | MB_ICONINFORMATION);
    else if (!g_UserRights.hongKong)
        ShowMessageBox(frame.m_hWnd, "实时港股才有经纪席位追踪功能!", MB_OK | MB_ICONINFORMATION);
    else if (auto* dialog = g_modelessDialogs.Show<CBrokerSeatDlg>(&frame))
        dialog->ShowSeat(static_cast<int>(seat));
    return 0;
}

const FrameMessageHandler showsQueue(WM_SHOW_BROKER_QUEUE, ShowBrokerQueue);
// The menu command passes -1, which ShowSeat ignores, so the dialog opens without choosing a seat.
const FrameCommand tracksSeats(CommandBrokerQueue, [](CWnd& frame) { frame.SendMessage(WM_SHOW_BROKER_QUEUE, static_cast<WPARAM>(-1)); });
const MenuEntry seatsEntry(CommandBrokerQueue, "经纪席位追踪", CommandTradingTimes);

} // namespace

BEGIN_MESSAGE_MAP(CBrokerSeatDlg, CDialog)
    ON_BN_CLICKED(ByNumberRadio, OnSearchKind)
    ON_BN_CLICKED(ByNameRadio, OnSearchKind)
    ON_BN_CLICKED(SearchButton, OnSearch)
    ON_NOTIFY(NM_DBLCLK, SeatList, OnSeatDoubleClick)
    ON_NOTIFY(NM_DBLCLK, SellList, OnQueueDoubleClick)
    ON_NOTIFY(NM_DBLCLK, BuyList, OnQueueDoubleClick)
    ON_MESSAGE(WM_QUOTE_REPLY, OnQuoteReply)
    ON_WM_TIMER()
END_MESSAGE_MAP()

void CBrokerSeatDlg::DoDataExchange(CDataExchange* exchange)
{
    DDX_Control(exchange, NameCombo, m_names);
    DDX_Control(exchange, SeatList, m_seats);
    DDX_Control(exchange, SellList, m_sells);
    DDX_Control(exchange, BuyList, m_buys);
    DDX_Control(exchange, SellLabel, m_sellLabel);
    DDX_Control(exchange, BuyLabel, m_buyLabel);
}

bool CBrokerSeatDlg::OnInitDialog()
{
    constexpr int codeWidth = 54, seatWidth = 100, nameWidth = 110, priceWidth = 68;
    CDialog::OnInitDialog();
    SetWindowIcon(*this, BrokerSeatIcon);
    m_sellLabel.FollowTextColor(&g_scheme.words[SchemeFall]);
    m_buyLabel.FollowTextColor(&g_scheme.words[SchemeRise]);
    for (CListCtrl* list : { &m_seats, &m_sells, &m_buys }) {
        list->SetExtendedStyle(LVS_EX_FULLROWSELECT);
        list->InsertColumn(0, "代码", LVCFMT_LEFT, codeWidth);
    }
    m_seats.InsertColumn(1, "席位简称", LVCFMT_LEFT, seatWidth);
    for (CListCtrl* list : { &m_sells, &m_buys }) {
        list->InsertColumn(1, "证券名称", LVCFMT_LEFT, nameWidth);
        list->InsertColumn(2, "挂盘价格", LVCFMT_RIGHT, priceWidth);
    }
    CheckDlgButton(RefreshCheck, BST_CHECKED);
    CheckRadioButton(ByNumberRadio, ByNameRadio, ByNumberRadio);
    // CheckRadioButton sends no click notification, so the controls are enabled and disabled by a
    // direct call.
    OnSearchKind();
    SetTimer(refreshTimer, refreshPeriod);
    GotoDlgCtrl(GetDlgItem(NumberEdit));
    // False tells the dialog manager to leave the focus where GotoDlgCtrl put it.
    return false;
}

// The dialog is modeless, so closing is left to the frame. The cast to CWnd* comes first so that
// the number holds the address of the CWnd part.
void CBrokerSeatDlg::OnCancel() { PostToFrame(WM_CLOSE_MODELESS, reinterpret_cast<WPARAM>(static_cast<CWnd*>(this))); }

// ---- Seats

void CBrokerSeatDlg::ShowSeat(int seat)
{
    if (seat <= 0)
        return;
    CheckRadioButton(ByNumberRadio, ByNameRadio, ByNumberRadio);
    OnSearchKind();
    SetDlgItemText(NumberEdit, FormatSeat(seat));
    GotoDlgCtrl(GetDlgItem(NumberEdit)); // what is typed takes its place
    // The search must fill the list before the row can be found. For an unknown seat no row is
    // found, and Track leaves the seat followed so far.
    OnSearch();
    Track(m_seats.FindItemData(static_cast<std::uintptr_t>(seat)));
}

void CBrokerSeatDlg::OnSearchKind()
{
    const bool isByName = IsDlgButtonChecked(ByNameRadio);
    GetDlgItem(NumberEdit)->EnableWindow(!isByName);
    m_names.EnableWindow(isByName);
    if (!isByName)
        return;
    m_names.ResetContent();
    for (const BrokerCompany& company : ReadBrokerCompanies()) {
        // Companies can share a short name; it is listed once, and empty ones are skipped.
        if (!company.shortName.empty() && m_names.FindStringExact(-1, company.shortName) < 0)
            m_names.AddString(company.shortName);
    }
    m_names.SetWindowText("");
}

void CBrokerSeatDlg::OnSearch()
{
    const bool isByName = IsDlgButtonChecked(ByNameRadio);
    const std::string typed(text::Trim(GetDlgItemText(isByName ? NameCombo : NumberEdit)));
    // Only the list is emptied: g_trackedSeat stays, so the queues go on refreshing for the seat
    // chosen before.
    m_seats.DeleteAllItems();
    for (const int seat : isByName ? FindSeatsByName(typed) : FindSeatsByNumber(typed)) {
        std::string name;
        FindBrokerSeatCompany(seat, &name, nullptr);
        const int row = m_seats.InsertItem(m_seats.GetItemCount(), FormatSeat(seat));
        m_seats.SetItemText(row, 1, name);
        m_seats.SetItemData(row, static_cast<std::uintptr_t>(seat));
    }
}

void CBrokerSeatDlg::Track(int row)
{
    if (row < 0)
        return;
    m_seats.SetItemState(row, LVIS_SELECTED, LVIS_SELECTED);
    g_trackedSeat = static_cast<int>(m_seats.GetItemData(row));
    ShowQueues({}); // those on show belong to the seat chosen before
    Request();
}

// ---- Queues

void CBrokerSeatDlg::OnTimer(std::uintptr_t)
{
    if (IsDlgButtonChecked(RefreshCheck))
        Request();
}

void CBrokerSeatDlg::Request()
{
    // The timer may fire before a seat is chosen or while the link is down; nothing is sent then.
    if (g_trackedSeat < 0 || !g_bDsConnected || !g_quoteProtocol)
        return;
    // Each request replaces the id, so OnQuoteReply compares replies with the latest one only.
    m_requestId = TakeDialogRequestId(m_hWnd, KindBrokerSeatDlg);
    Ask({ m_requestId, seatTag })->RequestExt9420(g_trackedSeat);
}

LRESULT CBrokerSeatDlg::OnQuoteReply(WPARAM, LPARAM)
{
    if (!IsReplyTo(m_requestId, secondHost))
        return 0;
    std::vector<BrokerQueueRecord> places(mostPlaces);
    // The decoder needs a buffer at full size; afterwards it is cut to the count, with a negative
    // count taken as 0.
    places.resize(static_cast<size_t>(std::clamp(g_quoteProtocol->DecodeExt9420(places), 0, mostPlaces)));
    ShowQueues(places);
    return 1;
}

void CBrokerSeatDlg::ShowQueues(std::span<const BrokerQueueRecord> places)
{
    std::vector<QueueEntry> sells, buys;
    for (const BrokerQueueRecord& record : places) {
        const auto place = std::bit_cast<SeatPlace>(record);
        const CodeRecord* code = g_stockTable->FindDsRecord(place.market, text::Field(place.code));
        // Places whose instrument isn't in the table, or whose step is 0, belong to neither queue
        // and are dropped.
        if (code && place.step != 0)
            (place.step > 0 ? sells : buys).push_back({ place.step, g_stockTable->GetGlobalIndex(code), place.price });
    }
    // Buyers' steps are negative, so the distance from 0 is what counts: -1 before -2. The index
    // as second key keeps rows of one step in the same order from reply to reply.
    for (auto* queue : { &sells, &buys }) // the best price first
        std::ranges::stable_sort(*queue, {}, [](const QueueEntry& entry) { return std::pair(std::abs(entry.step), entry.index); });
    FillQueue(m_sells, sells);
    FillQueue(m_buys, buys);
}

void CBrokerSeatDlg::OnQueueDoubleClick(NMHDR* notice, LRESULT*)
{
    // Both lists share this handler, so the sender tells which one to read.
    const CListCtrl& list = notice->hwndFrom == m_sells.m_hWnd ? m_sells : m_buys;
    const int row = list.GetNextItem(-1, LVNI_SELECTED);
    if (row < 0 || list.GetItemData(row) == headerRow)
        return;
    if (const CodeRecord* code = g_stockTable->GetCodeRecord(static_cast<int>(list.GetItemData(row))))
        OpenCodeInCurrentComView(code);
}
