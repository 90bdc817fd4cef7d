// Marks of events: where they stand, and the titles of news that come later.

#include "data/fxt/FxtUnit.h"
#include "data/store/MineTitles.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Text.h"

#include <algorithm>

static constexpr int mostTitles = 1000;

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
    if (m_isCompact || !Code || !INFO_IsConnect() || (kept != g_klineMineTitles.end() && !kept->second.titles.empty()))
        return;
    // It answers at once: later its titles may be those of another question.
    INFO_AskMineTitle(Market, std::string(text::Field(Code->code)).c_str(), 1, 0, 0);
    std::vector<ext_info_title> titles(static_cast<size_t>(std::clamp(INFO_GetMineNum(), 0, mostTitles)));
    titles.resize(static_cast<size_t>(
        std::clamp(INFO_GetMineTitle(static_cast<int>(titles.size()), titles.data()), 0, static_cast<int>(titles.size()))));
    if (!titles.empty() && titles.front().listKind == BarTitles)
        g_klineMineTitles[StockIndex] = { GetSecondsOfDay(), std::move(titles) };
}

// Another chart of the instrument may have asked. The number is the code's from the third digit on; 0 may be of all.
void CFxtUnit::OnMineTitles(int number, int kind)
{
    constexpr int ofBars = 1;
    const std::string_view code = text::Field(Code->code);
    if (number != 0 && (kind != ofBars || number != text::ToInt(code.substr(std::min<size_t>(2, code.size())))))
        return;
    LoadMines(); // asking anew would be told again, for ever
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
}

// In the client's own window.
void CFxtUnit::ShowMineInfo(int kind, int item)
{
    if (!Code || !INFO_IsConnect())
        return;
    const std::string code(text::Field(Code->code));
    if (kind == GgbwMine) {
        std::vector<ext_info_title> notes(mostTitles);
        const int count = std::clamp(INFO_GetGGBWTitle(Market, code.c_str(), notes.data(), mostTitles), 0, mostTitles);
        INFO_ShowFunc(0, NotesPane, 0, 0, Market, code.c_str(), count, nullptr, notes.data(), item, 0);
        return;
    }
    const std::vector<ext_info_title>& titles = g_klineMineTitles[StockIndex].titles;
    INFO_ShowFunc(0, MinePane, 1, 0, Market, code.c_str(), static_cast<int>(titles.size()), titles.data(), nullptr, item, 0);
}
