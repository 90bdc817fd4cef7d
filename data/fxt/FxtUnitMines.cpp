// Marks of events: where they stand, and the titles of news that come later.

#include "data/fxt/FxtUnit.h"
#include "data/pages/AssistPanes.h"
#include "data/store/MineTitles.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

int g_askedTitles = -1; // the instrument of the last question, which the client's titles are those of

// Takes the titles of news that the information client holds. False if they are the answer to another question.
bool FetchMineTitles(int index)
{
    constexpr int mostTitles = 1000;
    const int count = std::clamp(INFO_GetMineNum(), 0, mostTitles);
    std::vector<ext_info_title> titles(static_cast<size_t>(count));
    titles.resize(static_cast<size_t>(std::clamp(INFO_GetMineTitle(count, titles.data()), 0, count)));
    if (titles.empty())
        return true; // those that are known stay
    if (titles.front().listKind != BarTitles)
        return false;
    g_klineMineTitles[index] = { GetSecondsOfDay(), std::move(titles) };
    return true;
}

InfoPane PaneOf(int kind) { return kind == GgbwMine ? NotesPane : MinePane; }

void FillOpenPane(CFxtUnit& chart, int kind)
{
    if (const HWND pane = FindAssistPane(PaneOf(kind), chart.Host, chart.StockIndex))
        CKlineInfoMine(kind, &chart).ShowMineInfo(pane, -1);
}

} // namespace

int CFxtUnit::GetMineMarkY(int kind, int visibleBar, bool isBelow) const
{
    const FxtPane& pane = m_panes[0];
    if (kind == ThunderMine)
        return pane.rcPlot.top - 28;
    if (kind != SignMine || visibleBar < 0 || visibleBar >= m_barsShown)
        return pane.rcPane.bottom - 32;
    const DayRecord& bar = Bars()[static_cast<size_t>(m_firstBar + visibleBar)];
    return isBelow ? ValueToY(0, static_cast<double>(bar.low), 0) - 23 : ValueToY(0, static_cast<double>(bar.high), 0) - 52;
}

void CFxtUnit::GetMineBand(int kind, int& top, int& bottom, int visibleBar, bool isBelow) const
{
    const FxtPane& pane = m_panes[0];
    if (kind == ThunderMine) {
        top = pane.rcPane.top + 5;
        bottom = pane.rcPlot.top + 10;
    } else if (kind != SignMine || visibleBar < 0 || visibleBar >= m_barsShown) {
        top = pane.rcPlot.bottom - 18;
        bottom = pane.rcPane.bottom;
    } else {
        const DayRecord& bar = Bars()[static_cast<size_t>(m_firstBar + visibleBar)];
        top = isBelow ? ValueToY(0, static_cast<double>(bar.low), 0) : ValueToY(0, static_cast<double>(bar.high), 0) - 20;
        bottom = top + 20;
    }
}

CKlineInfoMine* CFxtUnit::FindMine(int kind) const
{
    const auto found = std::ranges::find_if(m_mines, [kind](const auto& mine) { return mine->GetKind() == kind; });
    return found == m_mines.end() ? nullptr : found->get();
}

void CFxtUnit::LoadMines()
{
    for (const auto& mine : m_mines)
        mine->LoadMines(Code, std::span(Bars()).first(static_cast<size_t>(m_barCount)), m_period);
    m_isPictureStale = true;
}

// ---- Titles of news, which the information client has

void CFxtUnit::RequestMineTitles()
{
    const auto kept = g_klineMineTitles.find(StockIndex);
    if (m_isCompact || !Code || !INFO_IsConnect())
        return;
    if (kept != g_klineMineTitles.end() && !kept->second.titles.empty())
        return FillOpenPane(*this, ThunderMine);
    g_askedTitles = StockIndex;
    INFO_AskMineTitle(Market, std::string(text::Field(Code->code)).c_str(), 1, 0, 0);
    FetchMineTitles(StockIndex); // what is there at once: by the time of the client's message another chart may have asked
}

// Titles of news have come, perhaps because another chart of this instrument has asked. The number is the instrument's code without
// its first two digits; 0 means any instrument.
void CFxtUnit::OnMineTitles(int number, int kind)
{
    constexpr int ofBars = 1;
    const std::string_view code = text::Field(Code->code);
    if (number != 0 && (kind != ofBars || number != text::ToInt(code.substr(std::min<size_t>(2, code.size())))))
        return;
    if (!m_isCompact && INFO_IsConnect() && (g_askedTitles != StockIndex || FetchMineTitles(StockIndex)))
        LoadMineTitles();
}

void CFxtUnit::LoadMineTitles()
{
    if (CKlineInfoMine* news = FindMine(ThunderMine))
        news->LoadMines(Code, Bars(), m_period);
    FillOpenPane(*this, ThunderMine);
    Repaint();
}

void CFxtUnit::ReadDiary(bool isShown)
{
    if (CKlineInfoMine* diary = FindMine(GgbwMine)) {
        diary->LoadMines(Code, Bars(), m_period);
        Repaint();
    }
    if (isShown)
        ShowMineInfo(GgbwMine, -1);
    else
        FillOpenPane(*this, GgbwMine);
}

// Made for this call, since a chart among many others has no marks of its own that could be asked.
void CFxtUnit::ShowMineInfo(int kind, int item)
{
    if (kind == ThunderMine || kind == GgbwMine)
        CKlineInfoMine(kind, this).ShowMineInfo(OpenAssistPane(PaneOf(kind)), item);
}
