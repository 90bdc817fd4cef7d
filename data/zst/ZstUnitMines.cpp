// Information mines: the titles of the day's news at their minutes, and the user's notes. The information client has both.

#include "data/controls/GdiKit.h"
#include "data/pages/AssistPanes.h"
#include "data/pages/ChartStates.h"
#include "data/store/MineTitles.h"
#include "data/zst/ZstIcons.h"
#include "data/zst/ZstUnit.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

// Fetches the day's news titles from the information client, gathers them into marks by minute,
// and draws these with tips over the chart. LoadMineTitles takes fresh titles from a store or asks
// the client; OnMineTitles takes a later notice if the last question was this chart's. Both end in
// SetMineTitles, which replaces titles and marks together, because a mark holds indices into the
// titles. The marks run from late to early, which the keyboard selection relies on. The user's
// notes are read and shown separately.
constexpr int mostTitles = 1000;
constexpr char tipTitle[] = "实时信息地雷(双击标记进入查看)\n";

// All charts share one information client, which holds the titles of the last question alone. This is the question.
struct Question
{
    InstrumentId instrument;
    int date = 0;
    // Lets OnMineTitles tell whether the titles the client holds now answer its own instrument and
    // day.
    bool operator==(const Question&) const = default;
} g_lastQuestion;

// News that come outside trading hours are marked at the next opening, or at the end of the day.
int PlaceInHours(int minute, const SessionTable& table)
{
    // At least one session is used even if none is counted. With sessions 570-690 and 780-900,
    // news at 720 pass the first, fit before 900 and move up to 780; news at 950 end at 900.
    const int count = std::max(CountSessions(table), 1);
    for (const Session& session : std::span(table.sessions).first(static_cast<size_t>(count))) {
        if (minute <= session.close)
            return std::max<int>(minute, session.open);
    }
    return table.sessions[count - 1].close;
}

void ShowTitles(HWND pane, const CodeRecord& code, std::span<const ext_info_title> titles, int selected)
{
    // The strings made here live until the call is over, so their pointers hold for its length.
    INFO_ShowFunc(pane, MinePane, 0, 0, code.market, std::string(text::Field(code.code)).c_str(), static_cast<int>(titles.size()),
        titles.data(), nullptr, selected, 0);
}

} // namespace

// Makes one mark for each minute that has news, holding the indices of its titles in the order
// given. The kind comes from the first title of that minute.
std::vector<ZstMineRecord> GroupMineTitles(std::span<const ext_info_title> titles, const SessionTable& sessions)
{
    std::vector<ZstMineRecord> mines;
    for (size_t i = 0; i < titles.size(); ++i) {
        // The time is hours, minutes and seconds in one number: 93015 gives 9 * 60 + 30 = 570.
        const int minute = PlaceInHours(titles[i].time / 10000 * 60 + titles[i].time / 100 % 100, sessions);
        auto mine = std::ranges::find(mines, minute, &ZstMineRecord::minute);
        if (mine == mines.end())
            mine = mines.insert(mine, { minute, titles[i].mark, {} });
        mine->titles.push_back(static_cast<int>(i));
    }
    // Latest first. SelectMineTip depends on it: a higher index is an earlier mark.
    std::ranges::sort(mines, std::greater(), &ZstMineRecord::minute);
    return mines;
}

// Lists at most 8 titles, one to a line. A ninth adds the line of dots, while exactly 8 have none.
std::string ListMineTitles(const ZstMineRecord& mine, std::span<const ext_info_title> titles)
{
    constexpr size_t most = 8;
    std::string lines;
    for (size_t i = 0; i < std::min(mine.titles.size(), most); ++i)
        lines += (i > 0 ? "\r\n" : "") + std::string(text::Field(titles[static_cast<size_t>(mine.titles[i])].text));
    return mine.titles.size() > most ? lines + "\r\n........" : lines;
}

// ---- Titles

void CZstUnit::LoadMineTitles()
{
    // Cleared first, so that no titles of another day or instrument stay if one of the returns
    // below is taken.
    SetMineTitles({});
    if (IsSmallChart(Style) || !INFO_IsConnect())
        return;
    const auto kept = g_dayMineTitles.find(IdOf(*Code));
    if (Value == 0 && kept != g_dayMineTitles.end() && kept->second.AreFresh())
        return SetMineTitles(kept->second.titles);
    // The index of the last day shown equals the number of extra days, so news belong to the
    // latest day and not to the earlier ones.
    const int date = m_minutes.GetDayDate(m_layout.m_extraDays);
    g_lastQuestion = { IdOf(*Code), date };
    if (date > 0 && INFO_AskMineTitle(Market, std::string(text::Field(Code->code)).c_str(), 0, date, date))
        FetchMineTitles(); // by the time of its notice another chart may have asked
}

// Titles of news have come. The number is the instrument's code without its first two digits; 0 means any instrument.
void CZstUnit::OnMineTitles(int number, bool isForBars)
{
    // Code 601234 is meant by 1234, but so is 001234, hence the comparison with the last question
    // below. The min keeps substr from starting beyond the end of a very short code.
    const std::string_view code = text::Field(Code->code);
    const bool isMeant = number == 0 || number == text::ToInt(code.substr(std::min<size_t>(2, code.size())));
    if (isMeant && !isForBars && !IsSmallChart(Style) && INFO_IsConnect()
        && g_lastQuestion == Question { IdOf(*Code), m_minutes.GetDayDate(m_layout.m_extraDays) } && FetchMineTitles())
        Repaint();
}

bool CZstUnit::FetchMineTitles()
{
    // Both numbers from the client are clamped: the first sizes the buffer, and the second can
    // then neither be negative nor exceed that room.
    std::vector<ext_info_title> titles(static_cast<size_t>(std::clamp(INFO_GetMineNum(), 0, mostTitles)));
    const int room = static_cast<int>(titles.size());
    titles.resize(static_cast<size_t>(std::clamp(INFO_GetMineTitle(room, titles.data()), 0, room)));
    // The client may hold a list of another kind. Then the chart keeps the titles it has.
    if (titles.empty() || titles.front().listKind != DayTitles)
        return false;
    if (Value == 0)
        g_dayMineTitles[IdOf(*Code)] = { GetSecondsOfDay(), titles };
    SetMineTitles(std::move(titles));
    return true;
}

void CZstUnit::SetMineTitles(std::vector<ext_info_title> titles)
{
    m_mineTitles = std::move(titles);
    m_mines = GroupMineTitles(m_mineTitles, Sessions);
    m_mineSel = -1;
    // An empty list looks for no pane and so doesn't touch Code, which lets OnSetCode clear the
    // titles whether or not there is an instrument.
    if (const HWND pane = m_mineTitles.empty() ? 0 : FindAssistPane(MinePane, Host, StockIndex))
        ShowTitles(pane, *Code, m_mineTitles, -1);
}

void CZstUnit::ShowMineInfo(int selected) const
{
    if (INFO_IsConnect())
        ShowTitles(OpenAssistPane(MinePane), *Code, m_mineTitles, selected);
}

// With opensTab the notes pane is opened if need be; without it, just a pane that is already there
// is filled anew.
void CZstUnit::ShowDiary(bool opensTab) const
{
    if (!INFO_IsConnect())
        return;
    const HWND pane = opensTab ? OpenAssistPane(NotesPane) : FindAssistPane(NotesPane, Host, StockIndex);
    if (!pane && !opensTab)
        return;
    const std::string code(text::Field(Code->code));
    std::vector<ext_ggbw_title> notes(mostTitles);
    const int count = std::clamp(INFO_GetGGBWTitle(Market, code.c_str(), notes.data(), mostTitles), 0, mostTitles);
    INFO_ShowFunc(pane, NotesPane, 0, 0, Market, code.c_str(), count, nullptr, notes.data(), -1, 0);
}

// ---- In the chart

CRect CZstUnit::GetMineBox(const ZstMineRecord& mine) const
{
    // Centres the icon on its minute and keeps it inside the chart. The max holds the upper limit
    // at or above the lower one in a chart narrower than an icon, as std::clamp requires.
    const int left = std::clamp(m_layout.MinuteToX(mine.minute) - ZstIconSize / 2, m_layout.m_chartLeft,
        std::max(m_layout.m_chartRight - ZstIconSize, m_layout.m_chartLeft));
    return { CPoint { left, m_layout.m_priceTop + 2 }, CSize { ZstIconSize, ZstIconSize } };
}

void CZstUnit::DrawMines(CDC* dc)
{
    constexpr int kinds = 5;
    if (!g_charts.ShowsToken(DayNewsToken))
        return;
    for (const ZstMineRecord& mine : m_mines) {
        if (mine.minute < m_layout.m_sessions.front().open || mine.minute > m_layout.m_sessions.back().close)
            continue; // of the other half of the day
        // During a replay or before the minute is reached, the mark would give away news ahead of
        // the prices.
        if (m_minutes.IsYetToCome(m_layout.XToPlace(m_layout.MinuteToX(mine.minute))))
            continue;
        const CRect box = GetMineBox(mine);
        // Kinds 1 to 5 have their own colour and a common icon. Other values take the first
        // colour, and the icon then tells one title from several.
        const bool hasKind = mine.kind >= 1 && mine.kind <= kinds;
        dc->SetTextColor(g_scheme[SchemeOutput1 + (hasKind ? mine.kind : 0)]);
        dc->DrawIcon(box.left, box.top, hasKind ? ZstMineKindIcon : mine.titles.size() > 1 ? ZstMinesIcon : ZstMineIcon);
        // The text is made now and kept by value, while the double click keeps an index into the
        // titles and so holds only as long as they do.
        m_hotAreas.Add({ .rect = box,
            .tip = [tip = tipTitle + ListMineTitles(mine, m_mineTitles)] { return tip; },
            .onDoubleClick = [this, first = mine.titles.front()] { ShowMineInfo(first); },
            .isButton = false });
    }
}

// Goes to the next earlier or later mark, and from the last one round to the first.
bool CZstUnit::SelectMineTip(bool toEarlier)
{
    const int count = static_cast<int>(m_mines.size());
    if (count == 0 || !m_fullDay || m_minutes.m_replayOn)
        return false;
    // With 3 marks, 0 being the latest: earlier goes 0, 1, 2 and back to 0, and later goes from 0
    // to (0 + 2) % 3 = 2. With none chosen, earlier starts at the latest mark and later at the
    // earliest.
    m_mineSel = toEarlier ? (m_mineSel + 1) % count : (std::max(m_mineSel, 0) + count - 1) % count;
    m_cursor.slot = 0;
    // The last minute can lie on the right edge, so the cross is held one pixel inside it.
    ShowCross(
        { std::min(m_layout.MinuteToX(m_mines[static_cast<size_t>(m_mineSel)].minute), m_layout.m_chartRight - 1), m_layout.m_priceMid });
    return true;
}

// The tip of a mark that was chosen with the keyboard. It stands at the cursor, not at the mouse.
void CZstUnit::DrawMineTip(CDC* page)
{
    constexpr int apart = 6;
    if (m_mineSel < 0)
        return;
    const std::string tip = tipTitle + ListMineTitles(m_mines[static_cast<size_t>(m_mineSel)], m_mineTitles);
    CSize size;
    // Without a device context this call just measures, since the size decides on which side the
    // tip fits.
    if (!m_tip.DrawTip(nullptr, tip, &size))
        return;
    // With the cursor at 380, the edge at 400 and a tip 100 wide, 486 is too far, so the tip goes
    // left to 380 - 6 - 100 = 274.
    const bool fitsRight = m_cursor.at.x + apart + size.cx <= m_layout.m_chartRight;
    const CPoint at { fitsRight ? m_cursor.at.x + apart : std::max(m_cursor.at.x - apart - size.cx, 0),
        m_layout.m_priceTop + ZstIconSize + apart };
    m_layer.Cover({ at, size });
    const CPoint origin = page->GetViewportOrg();
    // DrawTip gets no position, so the origin is moved for it. SetViewportOrg sets absolute
    // values: the former origin is added here and put back afterwards, or later drawing would be
    // shifted.
    page->SetViewportOrg(origin.x + at.x, origin.y + at.y);
    m_tip.DrawTip(page, tip, &size);
    page->SetViewportOrg(origin.x, origin.y);
}
