// A plug-in that shows the current instrument in large figures: a window of its own from the menu, or a unit of a page. It
// also shows how one is written.

#include "modules/api/MarketReader.h"
#include "modules/api/PlugIn.h"
#include "platform/base/Decimals.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"
#include "platform/ui/Ui.h"

#include <map>
#include <memory>

namespace
{

// Indexes into g_colors.words, so the numbers have to match the layout of the scheme that
// TE_SetScheme receives. They skip 4 and must not be renumbered in a row.
enum Word { Background = 0, Frame = 1, Label = 2, Rise = 3, Level = 5, Fall = 6, Title = 7 };

// Zeros until TE_SetScheme is called; text and background share one colour until then.
SchemeColorRecord g_colors {};
// Shared by the windows and the exported functions. It gets its source of data in
// TE_RegisterCallBack, which therefore belongs before the first window is opened.
CMarketReader g_market;

// One class serves both uses. The menu's window follows the active page by its timer; a unit has
// followsPages off, keeps the instrument given to Show, and has the timer renew just its quote.
class CInstrumentWnd : public CWnd
{
public:
    bool Open(std::uint32_t style, const CRect& rect, CWnd* parent);
    void Show(const MarketInstrument& instrument);
    const MarketInstrument& Shown() const { return m_instrument; }
    bool PreTranslateMessage(MSG* message) override;
    bool followsPages = true; // else it shows what it was given

    DECLARE_MESSAGE_MAP()

private:
    void OnTimer(std::uintptr_t);
    void OnKeyDown(unsigned key, unsigned, unsigned);
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void DrawFigures(CDC& dc, const CRect& room) const;

    // An empty code means that nothing has been chosen yet: OnPaint then writes a notice, and
    // TE_GetCurrentGPInfo reports failure.
    MarketInstrument m_instrument;
    MarketQuote m_quote {};
};

BEGIN_MESSAGE_MAP(CInstrumentWnd, CWnd)
    ON_WM_TIMER()
    ON_WM_KEYDOWN()
    ON_WM_PAINT()
    ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

bool CInstrumentWnd::Open(std::uint32_t style, const CRect& rect, CWnd* parent)
{
    constexpr unsigned everySecond = 1000;
    if (!Create("InstrumentPlugIn", "品种速览", style, rect, parent, 0))
        return false;
    // Called by hand so that the figures are there at once and not a second later.
    OnTimer(0);
    SetTimer(1, everySecond);
    return true;
}

void CInstrumentWnd::Show(const MarketInstrument& instrument)
{
    m_instrument = instrument;
    // Fetched anew even when OnTimer has just read a quote, because TE_SetCurrentGPCode comes here
    // without one.
    g_market.GetQuote(m_instrument, m_quote);
    Invalidate();
}

void CInstrumentWnd::OnTimer(std::uintptr_t)
{
    // Starts from the instrument already shown, which is what a unit goes on with, as it doesn't
    // ask for the active page.
    MarketInstrument instrument = m_instrument;
    if (followsPages)
        g_market.GetInstrument(g_market.GetActiveIndex(), instrument);
    MarketQuote quote;
    // Without a code or a quote the last figures stay on the window.
    if (instrument.code.empty() || !g_market.GetQuote(instrument, quote))
        return;
    // The quotes are compared byte by byte, so any changed field counts, and a quiet market causes
    // no repainting every second.
    if (instrument.code != m_instrument.code || instrument.market != m_instrument.market || std::memcmp(&quote, &m_quote, sizeof quote))
        Show(instrument);
}

void CInstrumentWnd::OnKeyDown(unsigned key, unsigned, unsigned)
{
    // Only the window of its own closes on Escape; a unit is a child and belongs to its page. The
    // message is posted, so this handler has returned before the window goes.
    if (key == VK_ESCAPE && GetStyle() & WS_POPUP)
        PostMessage(WM_CLOSE);
}

// The program's own window knows what to do with a typed code.
bool CInstrumentWnd::PreTranslateMessage(MSG* message)
{
    // Units have no WS_POPUP and take the usual way, as does the popup's every message but
    // WM_CHAR.
    const bool isForOwner = message->message == WM_CHAR && GetStyle() & WS_POPUP && GetParent();
    return isForOwner ? GetParent()->PreTranslateMessage(message) : CWnd::PreTranslateMessage(message);
}

void CInstrumentWnd::OnPaint()
{
    CPaintDC dc(this);
    const CRect room = GetClientRect();
    // OnEraseBkgnd claims to have erased, so the whole client area has to be filled here, or old
    // figures would show through.
    dc.FillSolidRect(room, g_colors.words[Background]);
    dc.SetBkMode(TRANSPARENT);
    if (!m_instrument.code.empty())
        return DrawFigures(dc, room);
    dc.SetTextColor(g_colors.words[Label]);
    dc.DrawText("当前页面没有品种", room, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
}

void CInstrumentWnd::DrawFigures(CDC& dc, const CRect& room) const
{
    constexpr int border = 12, row = 20;
    // Static, so the fonts are created at the first drawing and then shared by all windows, not
    // made anew at each repaint.
    static const struct Fonts
    {
        CFont text, big;
        Fonts() { text.CreateFont(14, 400, "宋体"), big.CreateFont(40, 700, "Arial"); }
    } fonts;
    const float change = m_quote.last - m_quote.previousClose;
    const auto colorOf = [this](float price) {
        const float difference = price - m_quote.previousClose;
        // With a previous close of 10.00, a price of 10.50 takes Rise, 9.80 Fall and 10.00 Level.
        // A price of 0 means none is known and takes Level too, or it would look like a fall.
        return g_colors.words[price <= 0 || difference == 0 ? Level : difference > 0 ? Rise : Fall];
    };
    const auto price = [this](float value) { return value > 0 ? text::Format("%.*f", m_instrument.decimals, value) : std::string("--"); };
    const auto put = [&dc](std::string_view text, const CRect& rect, COLORREF color, std::uint32_t side) {
        dc.SetTextColor(color);
        dc.DrawText(text, rect, side | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
    };

    CRect line(border, 8, room.right - border, 8 + row);
    dc.SelectObject(&fonts.text);
    put(m_instrument.code, line, g_colors.words[Label], DT_RIGHT);
    // Ends 70 short of the right edge, where the code stands, so a long name gets an ellipsis and
    // doesn't run into it.
    put(m_instrument.name, CRect(line.left, line.top, line.right - 70, line.bottom), g_colors.words[Title], DT_LEFT);

    const CRect figures(border, line.bottom + 4, room.right - border, line.bottom + 48);
    dc.SelectObject(&fonts.big);
    put(price(m_quote.last), figures, colorOf(m_quote.last), DT_LEFT);
    dc.SelectObject(&fonts.text);
    // Without both prices there is no change to speak of, and the percentage would have no base.
    if (m_quote.last > 0 && m_quote.previousClose > 0) {
        const CRect upper(figures.left, figures.top, figures.right, figures.top + 22),
            lower(figures.left, figures.top + 22, figures.right, figures.bottom);
        put(text::FixedWithSign(change, m_instrument.decimals), upper, colorOf(m_quote.last), DT_RIGHT);
        put(text::FixedWithSign(PercentBetween(m_quote.previousClose, m_quote.last), 2) + "%", lower, colorOf(m_quote.last), DT_RIGHT);
    }

    const struct
    {
        const char* label;
        float value;
    } prices[] = { { "开盘", m_quote.open }, { "最高", m_quote.high }, { "昨收", m_quote.previousClose }, { "最低", m_quote.low } };
    // Three borders: left, middle and right. In a room 260 wide, half is (260 - 36) / 2 = 112, so
    // the cells begin at 12 and 136 and the second ends at 248, one border from the edge.
    const int half = (room.right - 3 * border) / 2;
    for (int i = 0; i < 4; ++i) {
        // The remainder picks the column and the quotient the row: i = 2, the previous close,
        // stands on the left of the second row.
        const int left = border + i % 2 * (half + border), top = figures.bottom + 8 + i / 2 * row;
        const CRect cell(left, top, left + half, top + row);
        put(prices[i].label, cell, g_colors.words[Label], DT_LEFT);
        put(price(prices[i].value), cell, colorOf(prices[i].value), DT_RIGHT);
    }
}

std::unique_ptr<CInstrumentWnd> g_window;               // of the menu
// A unit enters the map after its window has opened and leaves it in TE_ExitModule or
// TE_UnInitModule; the map owns it.
std::map<int, std::unique_ptr<CInstrumentWnd>> g_units; // by instance

CInstrumentWnd* UnitOf(int instance)
{
    const auto unit = g_units.find(instance);
    return unit == g_units.end() ? nullptr : unit->second.get();
}

} // namespace

extern "C" {

int TE_GetModuleInfo(TeModuleInfo* info)
{
    info->kind = TeMenuFunction;
    text::SetField(info->name, "Instrument");
    text::SetField(info->menuText, "品种速览");
    return 1;
}

int TE_RegisterCallBack(ModuleDataCallback data, ModuleCommandCallback)
{
    g_market.Use(data);
    return 1;
}

int TE_SetScheme(SchemeColorRecord colors, SchemeFontRecord, int)
{
    // Drawing reads the colours from g_colors each time, so repainting is enough to apply them.
    g_colors = colors;
    if (g_window && g_window->m_hWnd)
        g_window->Invalidate();
    for (const auto& [instance, unit] : g_units)
        unit->Invalidate();
    return 1;
}

int TE_InitModule(const char*, const char*, int) { return 1; }

int TE_ShowFunc(HWND owner, int, int, int)
{
    constexpr int width = 260, height = 158;
    // The object outlives its window: after the user closes it, m_hWnd is null and a new object
    // replaces the old one below. While it is open, a second call just brings it to the front.
    if (g_window && g_window->m_hWnd) {
        g_window->SetActiveWindow();
        return 1;
    }
    g_window = std::make_unique<CInstrumentWnd>();
    CWnd* parent = CWnd::FromHandle(owner);
    const bool isOpen = g_window->Open(WS_POPUP | WS_CAPTION | WS_SYSMENU, CRect(0, 0, width, height), parent);
    if (isOpen) {
        g_window->CenterWindow(parent);
        g_window->ShowWindow(SW_SHOW);
    }
    return isOpen;
}

int TE_ShowModule(HWND parent, char*, int instance)
{
    auto unit = std::make_unique<CInstrumentWnd>();
    // Set before Open, whose first OnTimer would otherwise pick up the instrument of the active
    // page.
    unit->followsPages = false;
    CWnd* page = CWnd::FromHandle(parent);
    if (!page || !unit->Open(WS_CHILD | WS_VISIBLE, page->GetClientRect(), page))
        return 0;
    // Assigned after Open has succeeded, so UnitOf doesn't find a unit without a window. An
    // earlier unit of the same instance is destroyed by this.
    g_units[instance] = std::move(unit);
    return 1;
}

int TE_ArrangeWnd(int width, int height, int instance)
{
    CInstrumentWnd* unit = UnitOf(instance);
    if (unit)
        unit->MoveWindow(0, 0, width, height);
    return unit != nullptr;
}

int TE_ProcMsg(std::uint32_t, WPARAM, LPARAM, int) { return 0; }

// 1 when there was such a unit, 0 when not; erasing it also deletes its window object.
int TE_ExitModule(int instance) { return static_cast<int>(g_units.erase(instance)); }

int TE_GetCurrentGPInfo(int* market, char* code, int instance)
{
    const CInstrumentWnd* unit = UnitOf(instance);
    if (!unit || unit->Shown().code.empty())
        return 0;
    *market = unit->Shown().market;
    std::strcpy(code, unit->Shown().code.c_str()); // 260 bytes for at most 20
    return 1;
}

int TE_SetCurrentGPCode(short market, const char* code, int instance)
{
    CInstrumentWnd* unit = UnitOf(instance);
    MarketInstrument instrument;
    // A code that isn't found leaves the unit with what it showed before.
    if (!unit || !g_market.FindInstrument(code, market, instrument))
        return 0;
    unit->Show(instrument);
    return 1;
}

int TE_UnInitModule(int)
{
    // Both owners are emptied here, so no window object is left to wait for the end of the
    // process.
    g_window.reset();
    g_units.clear();
    return 1;
}

} // extern "C"
