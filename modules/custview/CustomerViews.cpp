// CustView.dll: what the user holds, as the trade client reports it, at the prices of the moment.

#include "modules/api/MarketReader.h"
#include "modules/api/OutsideWindows.h"
#include "modules/common/PriceLook.h"
#include "modules/api/TradeRecords.h"
#include "platform/base/Modules.h"
#include "platform/base/Text.h"
#include "platform/ui/Ui.h"

namespace
{

constexpr int mostHoldings = 500;
// Shared by all windows of this module. RegisterCallBackFunc gives it its source of data.
CMarketReader g_market;

// Nothing while nobody is signed in to trade.
bool ReadHoldings(std::vector<TradePositionRecord>& holdings)
{
    // The client is loaded and released around each reading, so no function pointer is kept beyond
    // it.
    const HMODULE client = LoadLibrary("TradeCore.dll");
    const auto getStatus = GetProcAddressAs<int (*)(char*, int*, int)>(client, "TC_GetJyStatus");
    const auto ask = GetProcAddressAs<int (*)(int, const void*, int, void*, int*, int)>(client, "TC_DoPellamGN");
    holdings.clear();
    bool isSignedIn = getStatus && ask && (getStatus(nullptr, nullptr, 0) & 1);
    if (isSignedIn) {
        holdings.resize(mostHoldings);
        // Goes in as the room in bytes and comes back as the bytes written.
        int length = static_cast<int>(holdings.size() * sizeof(TradePositionRecord));
        isSignedIn = ask(TradePositions, nullptr, 0, holdings.data(), &length, 0) != 0;
        // Bytes become whole records: two and a half records' worth counts as two, a negative
        // length as none, and more than the room as mostHoldings. A refused request empties the
        // list, so that no blank records are left. True with an empty list therefore means signed
        // in but holding nothing.
        holdings.resize(
            isSignedIn ? std::min<size_t>(static_cast<size_t>(std::max(length, 0)) / sizeof(TradePositionRecord), mostHoldings) : 0);
    }
    if (client)
        FreeLibrary(client);
    return isSignedIn;
}

// The order is that of the titles in Open. The share stands last, so that removing its column
// shifts no other.
enum Column { CodeColumn, NameColumn, QuantityColumn, CostColumn, LastColumn, ValueColumn, ProfitColumn, ShareColumn /* of the whole */ };

// A list and a notice lie on the same spot, and Say shows one of them at a time. A timer reads the
// holdings anew and rebuilds the list; the same class serves both kinds of window, with and
// without the shares.
class CHoldingsWnd : public CWnd, public ICustomerWnd
{
public:
    explicit CHoldingsWnd(bool showsShares) : m_showsShares(showsShares) {}
    bool Open(CWnd* parent);

    void MoveTo(const CRect& rect, int repaint) override { MoveWindow(rect, repaint != 0); }
    int SetStock(short market, const char* code) override;
    DECLARE_MESSAGE_MAP()

private:
    void OnSize(unsigned, int width, int height);
    void OnTimer(std::uintptr_t);
    bool OnEraseBkgnd(CDC* dc);
    void Fill();
    void Say(std::string_view text);

    const bool m_showsShares; // how the whole is made up, not how many there are
    // As read last; each tick replaces them before Fill uses them.
    std::vector<TradePositionRecord> m_holdings;
    CListCtrl m_list;
    CStatic m_notice;
};

BEGIN_MESSAGE_MAP(CHoldingsWnd, CWnd)
    ON_WM_SIZE()
    ON_WM_TIMER()
    ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

bool CHoldingsWnd::Open(CWnd* parent)
{
    constexpr unsigned everyFiveSeconds = 5000;
    struct Title
    {
        const char* text;
        int width;
    };
    constexpr Title titles[] = { { "代码", 64 }, { "名称", 76 }, { "数量", 70 }, { "成本", 64 }, { "现价", 64 }, { "市值", 90 },
        { "盈亏", 84 }, { "占比%", 56 } };
    // On failure the window may be half made; Make then destroys it.
    if (!parent || !Create("CustomerWnd", "", WS_CHILD | WS_VISIBLE, parent->GetClientRect(), parent, 0)
        || !m_list.Create(WS_CHILD | WS_VISIBLE | WS_TABSTOP | LVS_REPORT | LVS_SINGLESEL | LVS_SHOWSELALWAYS, CRect(), this, 1)
        || !m_notice.Create("", WS_CHILD | SS_CENTER | SS_CENTERIMAGE, CRect(), this, 2))
        return false;
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    // The count before inserting is the index of the new column, so code and name are aligned left
    // and the numbers right.
    for (const Title& title : titles)
        m_list.InsertColumn(
            m_list.GetColumnCount(), title.text, m_list.GetColumnCount() < QuantityColumn ? LVCFMT_LEFT : LVCFMT_RIGHT, title.width);
    if (!m_showsShares)
        m_list.DeleteColumn(ShareColumn);
    // The children were created with empty rectangles and get their size here.
    OnSize(0, GetClientRect().Width(), GetClientRect().Height());
    // Fills the window at once instead of after the first five seconds.
    OnTimer(0);
    SetTimer(1, everyFiveSeconds);
    return true;
}

// Being signed out and holding nothing are told apart. Only when there are holdings does the
// notice give way to the list.
void CHoldingsWnd::OnTimer(std::uintptr_t)
{
    if (!ReadHoldings(m_holdings))
        return Say("交易未登录,无持股信息");
    if (m_holdings.empty())
        return Say("没有持股");
    Say({});
    Fill();
}

// An empty text hides the notice and brings back the list.
void CHoldingsWnd::Say(std::string_view text)
{
    m_notice.SetWindowText(text);
    m_notice.ShowWindow(text.empty() ? SW_HIDE : SW_SHOW);
    m_list.ShowWindow(text.empty() ? SW_SHOW : SW_HIDE);
}

// Works in two passes: the first finds prices and adds up the total, the second writes the items.
// A share can't be written before the total is known.
void CHoldingsWnd::Fill()
{
    struct Row
    {
        MarketInstrument instrument;
        int quantity;
        double cost;
        double price;
        bool isFed = true;
        double Value() const { return price * quantity; }
        // Without a cost or a price there is no profit to tell, and 0 keeps a holding that has no
        // quote from looking like a total loss. Cost 10, price 9.5 and 200 shares give -100.
        double Profit() const { return cost > 0 && price > 0 ? (price - cost) * quantity : 0; }
    };
    std::vector<Row> rows;
    double total = 0;
    for (const TradePositionRecord& holding : m_holdings) {
        const std::string code(text::Field(holding.code));
        Row row { { code, code, holding.market }, holding.quantity, static_cast<double>(holding.cost), 0 };
        g_market.FindInstrument(code, holding.market, row.instrument);
        row.isFed = g_market.IsFed(row.instrument);
        MarketQuote quote;
        // Before the first trade there is no last price, and the previous close stands in. Without
        // a quote the price stays 0, and the holding adds nothing to the total.
        if (g_market.GetQuote(row.instrument, quote))
            row.price = static_cast<double>(quote.last > 0 ? quote.last : quote.previousClose);
        total += row.Value();
        rows.push_back(std::move(row));
    }
    // Being stable, the sort leaves holdings of equal value in the client's order, so they don't
    // change places at each tick.
    if (m_showsShares)
        std::stable_sort(rows.begin(), rows.end(), [](const Row& a, const Row& b) { return a.Value() > b.Value(); });

    const PriceLook live = GetPriceLook(), dim = MakeDim(live, m_list.GetBkColor());
    // Remembered by code and not by row, as all items are deleted and the order may be another
    // afterwards.
    const std::string chosen = m_list.GetItemText(m_list.GetNextItem(-1, LVNI_SELECTED), CodeColumn);
    // No drawing while the list is emptied and refilled, which would flicker every five seconds.
    // It must be turned on again at the end.
    m_list.SetRedraw(false);
    m_list.DeleteAllItems();
    for (const Row& row : rows) {
        const int item = m_list.InsertItem(m_list.GetItemCount(), row.instrument.code);
        m_list.SetItemText(item, NameColumn, row.instrument.name);
        m_list.SetItemText(item, QuantityColumn, std::to_string(row.quantity));
        m_list.SetItemText(item, CostColumn, row.cost > 0 ? text::Format("%.*f", row.instrument.decimals, row.cost) : std::string("--"));
        m_list.SetItemText(item, LastColumn, text::Format("%.*f", row.instrument.decimals, row.price));
        m_list.SetItemText(item, ValueColumn, text::Format("%.2f", row.Value()));
        m_list.SetItemText(item, ProfitColumn, text::Format("%+.2f", row.Profit()));
        const PriceLook& look = row.isFed ? live : dim;
        // Rows whose instrument isn't fed are dimmed from the price onwards. This comes before the
        // colour of the profit, which would otherwise be overwritten.
        for (int column = LastColumn; column < m_list.GetColumnCount() && !row.isFed; ++column)
            m_list.SetItemColors(item, column, look.level);
        if (row.Profit() != 0)
            m_list.SetItemColors(item, ProfitColumn, row.Profit() > 0 ? look.rise : look.fall);
        // A value of 3000 in a total of 12000 reads "25.0". Without a total the cell stays empty,
        // which avoids dividing by zero.
        if (m_showsShares)
            m_list.SetItemText(item, ShareColumn, total > 0 ? text::Format("%.1f", row.Value() / total * 100) : std::string());
    }
    if (const int item = m_list.FindItem(chosen); item >= 0)
        m_list.SetItemState(item, LVIS_SELECTED, LVIS_SELECTED);
    m_list.SetRedraw(true);
}

// The holding of this instrument, where there is one.
int CHoldingsWnd::SetStock(short, const char* code)
{
    // The index -1 stands for all items. The old selection goes even where the new instrument
    // isn't held and 0 is returned.
    m_list.SetItemState(-1, 0, LVIS_SELECTED);
    const int item = m_list.FindItem(code);
    if (item < 0)
        return 0;
    m_list.SetItemState(item, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    m_list.EnsureVisible(item);
    return 1;
}

// Both fill the whole window, since only one of them is visible.
void CHoldingsWnd::OnSize(unsigned, int width, int height)
{
    m_list.MoveWindow(0, 0, width, height);
    m_notice.MoveWindow(0, 0, width, height);
}

// True tells Windows that the ground is painted, so it doesn't paint its own over it.
bool CHoldingsWnd::OnEraseBkgnd(CDC* dc)
{
    dc->FillSolidRect(GetClientRect(), GetTheme().window);
    return true;
}

// ---- Entries

ICustomerWnd* Make(HWND parent, bool showsShares)
{
    // The pointer destroys the window if Open fails, and the caller gets null. Otherwise the
    // caller owns the window and gives it back through Delete.
    auto window = std::make_unique<CHoldingsWnd>(showsShares);
    return window->Open(CWnd::FromHandle(parent)) ? window.release() : nullptr;
}
ICustomerWnd* CreateKHFXWnd(HWND parent, int, int) { return Make(parent, true); }
ICustomerWnd* CreateGRCGWnd(HWND parent, int, int) { return Make(parent, false); }
void Delete(ICustomerWnd* window) { delete window; }

int RegisterCallBackFunc(ModuleDataCallback data, ModuleCommandCallback)
{
    g_market.Use(data);
    return 1;
}

// Stands behind both the Init and the UnInit entry, as the windows need no data prepared or
// released.
int Nothing() { return 0; }

// Constructed with the other static objects, it ties the names to the functions. Both kinds of
// window share one Delete, because they are of one class.
const modules::CRegistration registration("CustView.dll", {
    modules::Export("RegisterCallBackFunc", RegisterCallBackFunc), modules::Export("InitKHFXData", Nothing), modules::Export("UnInitKHFXData", Nothing),
    modules::Export("CreateKHFXWnd", CreateKHFXWnd), modules::Export("DeleteKHFXWnd", Delete), modules::Export("CreateGRCGWnd", CreateGRCGWnd),
    modules::Export("DeleteGRCGWnd", Delete),
});

} // namespace
