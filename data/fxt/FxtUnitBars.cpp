// What follows from new bars and quotes.

#include "data/fxt/FxtUnit.h"
#include "data/fxt/UnitTabDlg.h"
#include "data/pages/com/ComView.h"
#include "data/quote/QuoteProtocol.h"
#include "data/store/LinkRules.h"
#include "data/store/LinkState.h"
#include "data/store/settings/GlobalState.h"

#include <algorithm>
#include <utility>

// ---- Loading

bool CFxtUnit::LoadBars(CFxtBars::Reason reason)
{
    if (!Code)
        return false;
    const int held = m_bars.GetCount();
    OnPanesChanged(m_panes.ReapplyRememberedOverlays());
    if (m_bars.GetCount() != held) // they came while an overlay asked the user for its missing days
        return true;
    if (reason != CFxtBars::ForAverages) // what shows stays
        Notify(LoadNotice);
    return OnBars(m_bars.Load(reason));
}

// Numbers of bars move here alone.
bool CFxtUnit::OnBars(const BarChange& change)
{
    if (change.held == 0) {
        m_layout.m_barsShown = m_layout.m_firstBar = m_layout.m_lastBar = 0;
        m_bandBars = { -1, -1 };
    }
    if (change.what != BarChange::Done) {
        UpdateBarTexts();
        return change.what == BarChange::UnderWay;
    }

    for (int* bar :
        { &m_marks.cursor.bar, &m_marks.rangeStart, &m_marks.rangeEnd, &m_drag.firstBar, &m_bandBars.first, &m_bandBars.second }) {
        if (change.held > 0 && *bar >= 0)
            *bar += change.added;
    }
    if (change.held > 0 && change.keepsView) {
        m_layout.m_firstBar += change.added;
        m_layout.m_lastBar += change.added;
        if (m_layout.m_barsWanted == change.held + EmptySlots) // all that had come: the zoom may want more
            m_layout.m_barsWanted = std::max(m_layout.m_barsWanted, std::min(m_defaultBars, m_bars.GetCount()) + EmptySlots);
    } else {
        if (change.held > 0)
            m_layout.m_barsWanted = m_bars.GetCount() + EmptySlots; // zooming out asked for more: all of it shows
        m_layout.m_lastBar = std::max(m_bars.GetCount() - 1, 0);
    }
    // A short history, and what has come of a long one, isn't pressed into a corner by the zoom.
    if (const int filled = m_bars.GetCount() + EmptySlots; filled < m_layout.m_barsWanted)
        m_layout.m_barsWanted = std::max(filled, std::min(m_layout.m_barsWanted, UsualBars + EmptySlots));
    if (m_marks.cursor.bar >= m_bars.GetCount())
        m_marks.cursor.bar = m_layout.m_lastBar;
    m_panes.RefreshOverlays();
    m_panes.RequestOverlayDays();
    if (change.held == 0)
        RequestMineTitles();
    LoadMines();
    RequestStatistics();
    m_bars.RequestDays();
    m_panes.CalcAllSeries();
    UpdateBarTexts();
    Spoil(Scales);
    if (m_onBars)
        m_onBars();
    return true;
}

// ---- Statistics of each day, for indicators that compute with them

bool CFxtUnit::NeedsExdayCache() const
{
    return !IsExtended && !m_bars.IsMinutePeriod() && IsHqLinkActive() && !IsHqLinkReady() && m_panes.NeedsStatistics();
}

void CFxtUnit::RequestStatistics()
{
    constexpr int days = 340;
    if (!Code || !g_quoteProtocol || !g_bHqConnected || !NeedsExdayCache())
        return;
    const int id = GetAsker(ReplyOfStatistics).id;
    if (std::exchange(m_statisticsAskedWith, id) != id)
        Ask(ReplyOfStatistics)->RequestExdayCache(Code, days);
}

// ---- Quotes

void CFxtUnit::UpdateLastBar(bool force)
{
    const bool wasAtEnd = m_layout.IsAtEnd(), showsAll = m_layout.m_barsWanted == m_bars.GetCount() + EmptySlots;
    const int newest = m_bars.GetCount() > 0 ? int { m_bars.GetBars().back().date } : 0;
    const BarChange change = m_bars.Follow(force);
    if (m_dayWindow && m_bars.GetCount() > 0)
        m_dayWindow->TakeBar(m_bars.GetTradedDay(m_bars.GetBars().back()).bar);
    if (change.what == BarChange::Nothing)
        return;
    if (change.added != 0 || m_bars.GetBars().back().date != newest) { // a new day, perhaps within a week
        m_panes.RefreshOverlays();
        m_panes.RequestOverlayDays(); // yesterday was made of its quotes
        LoadMines();                  // until now the day's own stood at the bar before
    }
    m_panes.CalcAllSeries();
    if (change.added != 0 && wasAtEnd) {
        m_layout.m_lastBar = m_bars.GetCount() - 1;
        m_layout.m_barsWanted += showsAll ? change.added : 0;
        m_layout.LayoutBars();
    } else if (m_layout.IsAtEnd()) {
        m_layout.CalcRanges();
    }
    FxtCursor& cursor = m_marks.cursor;
    if (cursor.state == FxtCursor::OnBar && (cursor.bar < m_layout.m_firstBar || cursor.bar >= m_bars.GetCount()))
        PlaceKeyCursor(std::max(cursor.bar, m_layout.m_firstBar)); // a new bar has pushed its own out of view, or it is gone
    Spoil(Picture);
    UpdateBarTexts();
}

// ---- Choices

bool CFxtUnit::TakePeriod(int period, Whose whose)
{
    if (!IsValidPeriod(period))
        return false;
    if (whose == Whose::User)
        m_periodChosen = m_periodByHand = period;
    m_bars.SetPeriod(period);
    // The page's next charts begin with it, unless it shows a period in each cell.
    const bool speaksForPage = m_layout.m_isCompact ? !IsOfManyPeriods() : UnitId == 0;
    if (auto* page = dynamic_cast<CComView*>(Host); page && whose == Whose::User && speaksForPage)
        page->PendingPeriod = period;
    KeepZoom();
    m_layout.ResetPan();
    m_marks.rangeStart = m_marks.rangeEnd = -1;
    Spoil(Scales);
    return true;
}

void CFxtUnit::SetPeriod(int period)
{
    if (TakePeriod(period, Whose::User))
        LoadPeriod();
}

void CFxtUnit::LoadPeriod()
{
    OnBars(m_bars.Restart());
    CancelCursor();
    if (!LoadBars(CFxtBars::ToShow))
        return;
    if (m_bars.IsReady())
        LoadBarsForAverages();
    PublishCursorState(m_layout.FindCursor(m_marks.cursor).y, m_layout.m_lastBar);
    Notify(BarsNotice);
    Repaint();
}

// All charts of a page share one way of adjusting prices. The page also switches it off when the user chooses the same way again.
int CFxtUnit::SetRightsMode(int mode)
{
    if (mode < 0 || mode > 3)
        return 0;
    g_state.adjustment.mode = mode;
    m_layout.ResetPan();
    const bool wasAtEnd = m_layout.IsAtEnd();
    const int held = m_bars.GetCount();
    m_bars.Rebuild();
    m_bars.RequestDays();
    m_layout.m_lastBar = wasAtEnd ? std::max(m_bars.GetCount() - 1, 0) : std::min(m_layout.m_lastBar, std::max(m_bars.GetCount() - 1, 0));
    m_panes.RefreshOverlays();
    if (m_bars.GetCount() != held)
        LoadMines();
    m_panes.CalcAllSeries();
    UpdateBarTexts();
    Spoil(Scales);
    return 1;
}
