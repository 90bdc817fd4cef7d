// Marks of events: where they stand, and the titles of news that come later.

#include "data/fxt/FxtUnit.h"
#include "data/pages/AssistPanes.h"
#include "data/store/MineTitles.h"
#include "data/store/table/TradingTime.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

InstrumentId g_askedTitles; // of the last question, which the client's titles are those of

// Takes the titles of news that the information client holds. False if they are the answer to another question.
bool FetchMineTitles(const InstrumentId& instrument)
{
    constexpr int mostTitles = 1000;
    const int count = std::clamp(INFO_GetMineNum(), 0, mostTitles);
    std::vector<ext_info_title> titles(static_cast<size_t>(count));
    titles.resize(static_cast<size_t>(std::clamp(INFO_GetMineTitle(count, titles.data()), 0, count)));
    if (titles.empty())
        return true; // those that are known stay
    if (titles.front().listKind != BarTitles)
        return false;
    g_klineMineTitles[instrument] = { GetSecondsOfDay(), std::move(titles) };
    return true;
}

InfoPane PaneOf(int kind) { return kind == GgbwMine ? NotesPane : MinePane; }

void FillOpenPane(CFxtUnit& chart, int kind)
{
    if (const HWND pane = FindAssistPane(PaneOf(kind), chart.Host, chart.StockIndex))
        ShowMineInfo(kind, chart.Code, pane, -1);
}

} // namespace

CKlineInfoMine* CFxtUnit::FindMine(int kind) const
{
    const auto found = std::ranges::find_if(m_marks.events, [kind](const auto& mine) { return mine->GetKind() == kind; });
    return found == m_marks.events.end() ? nullptr : found->get();
}

void CFxtUnit::LoadMines()
{
    for (const auto& mine : m_marks.events)
        mine->LoadMines(Code, std::span(m_bars.GetBars()).first(static_cast<size_t>(m_bars.GetCount())), m_bars.GetPeriod());
    Spoil(Picture);
}

// ---- Titles of news, which the information client has

void CFxtUnit::RequestMineTitles()
{
    if (m_layout.m_isCompact || !Code || !INFO_IsConnect())
        return;
    const auto kept = g_klineMineTitles.find(IdOf(*Code));
    if (kept != g_klineMineTitles.end() && kept->second.AreFresh())
        return FillOpenPane(*this, ThunderMine);
    g_askedTitles = IdOf(*Code);
    INFO_AskMineTitle(Market, std::string(text::Field(Code->code)).c_str(), 1, 0, 0);
    FetchMineTitles(g_askedTitles); // what is there at once: by the time of the client's message another chart may have asked
}

// Titles of news have come, perhaps because another chart of this instrument has asked. The number is the instrument's code without
// its first two digits; 0 means any instrument.
void CFxtUnit::OnMineTitles(int number, int kind)
{
    constexpr int ofBars = 1;
    const std::string_view code = text::Field(Code->code);
    if (number != 0 && (kind != ofBars || number != text::ToInt(code.substr(std::min<size_t>(2, code.size())))))
        return;
    if (m_layout.m_isCompact || !INFO_IsConnect() || (g_askedTitles == IdOf(*Code) && !FetchMineTitles(g_askedTitles)))
        return;
    if (CKlineInfoMine* news = FindMine(ThunderMine))
        news->LoadMines(Code, m_bars.GetBars(), m_bars.GetPeriod());
    FillOpenPane(*this, ThunderMine);
    Repaint();
}

void CFxtUnit::ReadDiary(bool isShown)
{
    if (CKlineInfoMine* diary = FindMine(GgbwMine)) {
        diary->LoadMines(Code, m_bars.GetBars(), m_bars.GetPeriod());
        Repaint();
    }
    if (isShown)
        OpenMineInfo(GgbwMine, -1);
    else
        FillOpenPane(*this, GgbwMine);
}

void CFxtUnit::OpenMineInfo(int kind, int item)
{
    if (kind == ThunderMine || kind == GgbwMine)
        ShowMineInfo(kind, Code, OpenAssistPane(PaneOf(kind)), item);
}
