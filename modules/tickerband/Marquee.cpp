/*
 * Shows a one-line band of text or stock items in a child window and moves it to the left by
 * timer. Callers fill the source lists; EndUpdate and the setters built on Change end in Restart,
 * which stops the timers, lets Measure build the displayed items with their widths, and sets the
 * timers again. Ticks then move m_first and m_shift, which say where in the ring of items the left
 * edge stands. Painting, paging and hit testing walk that ring through ForEachShown, so they agree
 * on where an item lies. Nothing is measured before the first EndUpdate.
 */
#include "modules/api/TickerBand.h"
#include "platform/base/Decimals.h"
#include "platform/base/SinglePrecision.h"
#include "platform/base/Text.h"
#include "platform/ui/DC.h"
#include "platform/ui/Wnd.h"

#include <utility>

namespace
{

constexpr int margin = 8, wordGap = 6, itemGap = 32, closeWidth = 24, fontHeight = 12;
constexpr int stepPixels = 2, stepPerFactor = 8, leastStep = 16, pausePerFactor = 300, quotePeriod = 2000; // times in milliseconds
constexpr std::uintptr_t quoteTimer = 1;

class CMarqueeWnd final : public CWnd, public CMarquee
{
public:
    CMarqueeWnd() { m_font.CreateFont(fontHeight, 400, "宋体"); }

    // Frozen, the band keeps its last picture: Restart stops the quote timer as well as the
    // rolling one and returns before it measures.
    void Freeze(int isFrozen) override { Change(m_isFrozen, isFrozen != 0); }
    void MoveTo(int x, int y, int width, int height) override;
    void SetClickNotify(HWND window, std::uint32_t message, int) override { m_click = { window, message }; }
    // A null window stands for no button, and GetRoom then leaves its 24 pixels to the items.
    void SetCloseNotify(HWND window, std::uint32_t message, int hasButton) override { m_close = { hasButton ? window : 0, message }; }
    void SetQuoteCallback(MarqueeQuoteCallback quotes) override { m_quotes = quotes; }

    void SetBackColor(COLORREF color) override { Change(m_ground, color); }
    void SetTextColor(COLORREF color) override { Change(m_text, color); }
    void SetQuoteColors(COLORREF name, COLORREF level, COLORREF rise, COLORREF fall, COLORREF volume, COLORREF other) override
    {
        Change(m_colors, { name, level, rise, fall, volume, other });
    }

    void SetContentKind(int kind) override { Change(m_content, kind); }
    void SetRolling(int isOn) override { Change(m_isRolling, isOn != 0); }
    void SetPauseFactor(int factor) override { Change(m_pause, factor); }
    void SetIntervalFactor(const int* factor) override { Change(m_interval, *factor); }
    void SetScrollStyle(int style) override { Change(m_style, style); }
    void SetOption(int timer, int intervalFactor) override;

    void ClearTextItems() override { m_texts.clear(); }
    void ClearStockItems() override { m_stocks.clear(); }
    void AddTextItem(const MarqueeTextItem& item) override { m_texts.push_back(item); }
    void AddStockItem(const MarqueeStockItem& item) override { m_stocks.push_back(item); }
    // Adding and clearing touch only the source lists, so the items on show stay as they were
    // until the next Measure, which this call brings about.
    void EndUpdate() override { Change(m_isFilled, true); }

    DECLARE_MESSAGE_MAP()

private:
    struct Word
    {
        std::string text;
        COLORREF color;
        int width = 0;
    };
    struct Item
    {
        int kind;
        int number;
        std::vector<Word> words;
        int width = 0; // with the gap behind it
    };
    struct Notice
    {
        HWND window = 0;
        std::uint32_t message = 0;
    };
    struct QuoteColors
    {
        COLORREF name, level, rise, fall, volume, other;
    };

    // Doesn't compare the values: EndUpdate relies on a restart even when m_isFilled is already
    // true.
    template <typename Value>
    void Change(Value& value, const Value& now)
    {
        value = now;
        Restart();
    }

    std::vector<Word> Describe(MarqueeStockItem stock) const;
    void Measure();
    void Restart();
    void Roll();
    void RollIn(bool afterPause);

    int GetRoom() const { return GetClientRect().right - (m_close.window ? closeWidth : 0); }
    // The gap behind the last item doesn't count. An empty list always fits, as 0 - 32 + 8 is -24
    // and the room is never less; this keeps Roll from dividing by an item count of zero.
    bool FitsWhole() const { return m_width - itemGap + margin <= GetRoom(); }
    template <typename Visit>
    void ForEachShown(Visit visit) const; // with its left edge
    const Item* ItemAt(int x) const;

    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnTimer(std::uintptr_t timer);
    void OnMouseMove(unsigned, CPoint at);
    void OnMouseLeave() { m_isHeld = false; }
    void OnLButtonDown(unsigned, CPoint at);

    Notice m_click, m_close;
    MarqueeQuoteCallback m_quotes = nullptr;
    CFont m_font;
    COLORREF m_ground = 0, m_text = 0;
    QuoteColors m_colors {};

    int m_content = TextItems, m_style = Continuous;
    int m_interval = 10, m_pause = 10;
    std::uintptr_t m_timer = quoteTimer + 1;
    bool m_isFrozen = false, m_isRolling = false;
    bool m_isFilled = false; // before that, nobody knows that there is nothing to show
    bool m_isHeld = false;   // by the mouse, so that an item can be read and hit

    std::vector<MarqueeTextItem> m_texts;
    std::vector<MarqueeStockItem> m_stocks;
    std::vector<Item> m_items;
    int m_width = 0;
    size_t m_first = 0; // the item at the left edge,
    int m_shift = 0;    // and how much of it has gone
    int m_rolled = 0;   // since the last pause
};

BEGIN_MESSAGE_MAP(CMarqueeWnd, CWnd)
    ON_WM_PAINT()
    ON_WM_ERASEBKGND()
    ON_WM_TIMER()
    ON_WM_MOUSEMOVE()
    ON_WM_MOUSELEAVE()
    ON_WM_LBUTTONDOWN()
END_MESSAGE_MAP()

void CMarqueeWnd::MoveTo(int x, int y, int width, int height)
{
    MoveWindow(x, y, std::max(width, 0), std::max(height, 0));
    ShowWindow(width > 0 && height > 0 ? SW_SHOWNOACTIVATE : SW_HIDE);
    Restart();
}

void CMarqueeWnd::SetOption(int timer, int intervalFactor)
{
    // The old id must be stopped here, because Restart knows only the new one, and OnTimer takes
    // any id but quoteTimer for a rolling step.
    KillTimer(std::exchange(m_timer, static_cast<std::uintptr_t>(timer)));
    Change(m_interval, intervalFactor);
}

// ---- What rolls

std::vector<CMarqueeWnd::Word> CMarqueeWnd::Describe(MarqueeStockItem stock) const
{
    // Starts zeroed, so without a callback, or when it fills nothing in, the last price is 0 and
    // the item shows "--".
    MarqueeQuote quote {};
    if (m_quotes)
        m_quotes(stock.code, stock.market, &quote);
    std::vector<Word> words { { std::string(text::Field(stock.name)), m_colors.name } };
    if (quote.last <= 0) {
        words.push_back({ "--", m_colors.level });
        return words;
    }

    // Without a previous close the rise is 0, and price and percentage take the level colour.
    const double rise = quote.previousClose > 0 ? PercentBetween(quote.previousClose, quote.last) : 0;
    const COLORREF color = rise > 0 ? m_colors.rise : rise < 0 ? m_colors.fall : m_colors.level;
    words.push_back({ text::Format("%.*f", static_cast<int>(quote.decimals), static_cast<double>(quote.last)), color });
    words.push_back({ text::FixedWithSign(rise, 2) + "%", color });
    if (quote.turnover > 0)
        words.push_back({ "换手" + text::Fixed(static_cast<double>(quote.turnover), 2) + "%", m_colors.volume });
    if (quote.volumeRatio > 0)
        words.push_back({ text::Format("量比%.2f", static_cast<double>(quote.volumeRatio)), m_colors.other });
    return words;
}

void CMarqueeWnd::Measure()
{
    m_items.clear();
    if (m_content == StockItems) {
        for (const MarqueeStockItem& stock : m_stocks)
            m_items.push_back({ MarqueeStock, stock.index, Describe(stock) });
    } else {
        for (const MarqueeTextItem& item : m_texts)
            m_items.push_back({ item.kind, item.number, { { std::string(text::Field(item.text)), item.color } } });
    }

    // Must use the font that OnPaint selects, or the words would be drawn and hit at places that
    // don't match their widths.
    CClientDC dc(this);
    dc.SelectObject(&m_font);
    m_width = 0;
    for (Item& item : m_items) {
        // Each word adds a wordGap behind it, so the last one's is taken off in advance. Words of
        // 40 and 50 pixels give 26 + 46 + 56 = 128, which is 40 + 6 + 50 and the itemGap of 32.
        item.width = itemGap - wordGap;
        for (Word& word : item.words)
            item.width += (word.width = dc.GetTextExtent(word.text).cx) + wordGap;
        m_width += item.width;
    }
    // The list may have become shorter than m_first, which must stay a valid index; and a band
    // that fits starts at its left edge with nothing cut off.
    if (m_first >= m_items.size() || FitsWhole()) {
        m_first = 0;
        m_shift = 0;
    }
    Invalidate(false);
}

// ---- Rolling

// A marquee that is hidden, or whose items all fit, needs no steps.
void CMarqueeWnd::Restart()
{
    // Both timers go before the early return, so a frozen, unfilled or empty band is left without
    // ticks.
    KillTimer(m_timer);
    KillTimer(quoteTimer);
    if (m_isFrozen || !m_isFilled || GetClientRect().IsRectEmpty())
        return;
    // Screens start with a whole item; a shift left over from another style would cut the first
    // one.
    if (m_style == WholeScreens)
        m_shift = 0;
    // Has to come before FitsWhole below, which reads the m_width set here.
    Measure();
    if (m_content == StockItems)
        SetTimer(quoteTimer, quotePeriod);
    if (m_isRolling && !FitsWhole())
        RollIn(m_style == WholeScreens);
}

// Setting a timer under an id in use replaces its period. With both factors at 10 a step takes 80
// ms and one after a pause 80 + 3000 = 3080 ms; an interval factor of 1 would give 8 ms and is
// raised to 16.
void CMarqueeWnd::RollIn(bool afterPause)
{
    const int step = std::max(m_interval * stepPerFactor, leastStep);
    SetTimer(m_timer, static_cast<unsigned>(afterPause ? step + m_pause * pausePerFactor : step));
}

void CMarqueeWnd::Roll()
{
    if (m_style == WholeScreens) {
        // Counts with the same walk that painted the screen, so the next one starts at the first
        // item that had no room. With 5 items, m_first 3 and 3 shown, it goes on at (3 + 3) % 5 =
        // 1.
        size_t shown = 0;
        ForEachShown([&shown](const Item&, int) { ++shown; });
        m_first = (m_first + shown) % m_items.size();
        Invalidate(false);
    } else {
        // Leaves out the close button, which must not move with the text. Scrolling uncovers a
        // narrow strip at the right, and m_shift has to grow by the same pixels so that what is
        // painted there joins on.
        const CRect band(0, 0, GetRoom(), GetClientRect().bottom);
        ScrollWindow(-stepPixels, 0, &band);
        m_shift += stepPixels;
        // The remainder carries over to the next item: at a width of 133, a shift of 132 grows to
        // 134 and becomes 1.
        if (m_shift >= m_items[m_first].width) {
            m_shift -= m_items[m_first].width;
            m_first = (m_first + 1) % m_items.size();
        }
    }
    if (m_style == PausesAfterScreen) {
        // At 0 the tick that just came had the long period, so the short one is set again; when a
        // whole room has gone by, m_rolled returns to 0 and the long one is set. In a room of 400
        // that is every 200 steps. Between these turns the timer is left alone.
        const bool hasPaused = m_rolled == 0;
        m_rolled = m_rolled + stepPixels < GetRoom() ? m_rolled + stepPixels : 0;
        if (hasPaused || m_rolled == 0)
            RollIn(m_rolled == 0);
    }
}

void CMarqueeWnd::OnTimer(std::uintptr_t timer)
{
    if (!IsWindowVisible() || GetTopLevelParent()->IsIconic())
        return;
    if (timer != quoteTimer) {
        if (!m_isHeld && !FitsWhole())
            Roll();
        return;
    }
    // New quotes can change the widths, so rolling may have to start or stop. Restarting every
    // time would set the rolling timer anew every 2000 ms, and a pause of 3080 ms would never end.
    const bool didFit = FitsWhole();
    Measure();
    if (didFit != FitsWhole())
        Restart();
}

// ---- Painting and the mouse

template <typename Visit>
void CMarqueeWnd::ForEachShown(Visit visit) const
{
    const int room = GetRoom();
    // A rolling band goes on past the end of the list, so that the first items follow the last: 3
    // items from m_first 2 are visited as 2, 0, 1, 2, 0 until the room is full. Whole screens show
    // no item twice.
    const size_t most = m_items.size() + (FitsWhole() || m_style == WholeScreens ? 0 : 2);
    int x = margin - m_shift;
    for (size_t i = 0; i < most && x < room; ++i) {
        const Item& item = m_items[(m_first + i) % m_items.size()];
        // An item that would be cut waits for the next screen. The first is taken even if it is
        // too wide, or the band would never get past it.
        if (m_style == WholeScreens && i > 0 && x + item.width - itemGap > room)
            return;
        visit(item, x);
        x += item.width;
    }
}

void CMarqueeWnd::OnPaint()
{
    CPaintDC dc(this);
    const CRect all = GetClientRect();
    dc.FillSolidRect(all, m_ground);
    dc.SelectObject(&m_font);
    dc.SetBkMode(TRANSPARENT);
    const int y = (all.Height() - fontHeight) / 2;
    dc.SetTextColor(m_text);
    if (m_items.empty() && m_isFilled)
        dc.TextOut(margin, y, m_content == StockItems ? "没有自选股" : "暂无资讯");
    else if (!m_items.empty())
        ForEachShown([&](const Item& item, int x) {
            for (const Word& word : item.words) {
                dc.SetTextColor(word.color);
                // After a scrolling step only the strip at the right needs paint, so words that
                // end before it are skipped, though x still moves on.
                if (x + word.width >= dc.m_rcPaint.left)
                    dc.TextOut(x, y, word.text);
                x += word.width + wordGap;
            }
        });

    // Painted after the items, as the last one may run on under the button.
    if (m_close.window && dc.m_rcPaint.right > GetRoom()) {
        const CRect button(GetRoom(), 0, all.right, all.bottom);
        dc.FillSolidRect(button, m_ground);
        dc.SetTextColor(m_text);
        dc.DrawText("×", button, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
    }
}

const CMarqueeWnd::Item* CMarqueeWnd::ItemAt(int x) const
{
    const Item* found = nullptr;
    // The gap behind an item belongs to none: one at 8 with a width of 132 is hit from 8 to 107.
    // The pointer lasts until the next Measure.
    if (!m_items.empty())
        ForEachShown([&](const Item& item, int left) { found = x >= left && x < left + item.width - itemGap ? &item : found; });
    return found;
}

void CMarqueeWnd::OnMouseMove(unsigned, CPoint at)
{
    // Stops the rolling until OnMouseLeave, while quotes are still refreshed.
    m_isHeld = true;
    TrackMouse();
    SetCursor(at.x >= GetRoom() || ItemAt(at.x) ? IDC_HAND : IDC_ARROW);
}

void CMarqueeWnd::OnLButtonDown(unsigned, CPoint at)
{
    if (at.x >= GetRoom())
        ::PostMessage(m_close.window, m_close.message, 0, 0);
    else if (const Item* item = ItemAt(at.x))
        ::PostMessage(m_click.window, m_click.message, static_cast<WPARAM>(item->kind), item->number);
}

} // namespace

CMarquee* NewMarquee(CWnd* parent, int id)
{
    // The window starts empty and hidden until MoveTo gives it a size. If it can't be created, the
    // object is destroyed and the caller gets null; otherwise the caller owns it and ends it with
    // DelMarquee.
    auto marquee = std::make_unique<CMarqueeWnd>();
    return marquee->Create("Marquee", "", WS_CHILD, CRect(), parent, id) ? marquee.release() : nullptr;
}

void DelMarquee(CMarquee* marquee) { delete static_cast<CMarqueeWnd*>(marquee); }
