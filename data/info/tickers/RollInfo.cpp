/*
 * Feeds the tickers in the status bar and in the floating window with news, titles and favourites.
 * Timers and messages fetch titles into global lists and ask for fresh quotes, and PostToTickers
 * tells both places what is new. FillMarquee turns the lists into numbered items, and a click
 * returns that number, from which OnItemClick finds the entry again. The flags in the settings say
 * what is shown and where; after they change, FollowSettings opens or closes the window to match
 * and notifies the tickers.
 */
#include "data/info/tickers/RollInfo.h"

#include "data/controls/ColorScheme.h"
#include "data/frame/FrameCommand.h"
#include "data/frame/FrameEvents.h"
#include "data/frame/TourStop.h"
#include "data/ids/FrameCommands.h"
#include "data/ids/Messages.h"
#include "data/info/InfoContent.h"
#include "data/info/links/LinkTargets.h"
#include "data/info/notices/UrgentNotices.h"
#include "data/info/tickers/RollInfoSettingsDlg.h"
#include "data/info/tickers/RollInfoWnd.h"
#include "data/pages/UnitView.h"
#include "data/quote/RefreshQueue.h"
#include "data/store/blocks/UserBlocks.h"
#include "data/store/LifeStep.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/MainSettings.h"
#include "data/store/ShellServices.h"
#include "platform/base/Text.h"
#include "platform/ui/Frame.h"
#include "platform/ui/ScreenTraffic.h"
#include "platform/ui/Theme.h"

namespace
{

constexpr int mostFavorites = 50;
constexpr int statusBarId = 0xE801;
constexpr int favoritesTimer = 562, titlesTimer = 563;
constexpr unsigned favoritesPeriod = 6000, titlesPeriod = 60000;
constexpr std::uint32_t WM_START_TICKERS = 7426;
enum RollKind { LinkedNews = 3, UrgentNews = 4 };

RollInfoSettings& Settings() { return g_settings.rollInfo; }
const std::vector<ext_info_title>& TitlesOf(int ticker) { return ticker == 0 ? InfoTitleList : SlowInfoTitleList; }
bool IsSwitchedOn(const char* key) { return GetEditionNumber("Version", key, 1) != 0; }

// The usual blue can't be read on a dark bar.
COLORREF TextColorOf(int ticker)
{
    const int chosen = Settings().tickers[ticker].textColor;
    // Only the default colour gives way to the theme's; another colour that the user chose stays,
    // even on a dark bar.
    return GetTheme().isDark && chosen == RollInfoSettings::Ticker().textColor ? GetTheme().text : static_cast<COLORREF>(chosen);
}

void AddText(CMarquee& marquee, MarqueeItemKind kind, int number, std::string_view text, COLORREF color)
{
    MarqueeTextItem item { .kind = kind, .number = number, .color = color };
    text::SetField(item.text, text);
    marquee.AddTextItem(item);
}

void PostToTickers(std::uint32_t message, WPARAM wParam = 0)
{
    // Bar and window are looked up anew each time, and either may be absent. The messages are
    // posted, so the tickers react after the caller has finished.
    const auto* frame = dynamic_cast<CFrameWnd*>(GetMainWnd());
    if (CWnd* bar = frame ? frame->GetControlBar(statusBarId) : nullptr)
        bar->PostMessage(message, wParam);
    if (CWnd* window = g_modelessDialogs.Find<CRollInfoWnd>())
        window->PostMessage(message, wParam);
}

void NotifyRollTitles() { PostToTickers(WM_ROLL_TITLE_READY, RollFavorites); }

// The window is there exactly while it is wanted.
void FollowSettings()
{
    CRollInfoWnd* window = g_modelessDialogs.Find<CRollInfoWnd>();
    const bool isWanted = Settings().isShown && Settings().isFloating;
    if (window && !isWanted)
        window->DestroyWindow();
    else if (!window && isWanted && GetMainWnd() && g_modelessDialogs.Show<CRollInfoWnd>(GetMainWnd()))
        GetMainWnd()->SetActiveWindow(); // the keys stay with the page
    // Needed even when the window stays as it is, since the tickers in the status bar follow the
    // same settings.
    NotifyRollSettings();
}

// The second ticker counts only in an edition that has one; its flag alone is not enough.
bool IsAnyTickerOn() { return Settings().tickers[0].isOn || (Settings().tickers[1].isOn && HasSecondTicker()); }

// ---- Commands

void ToggleRollInfo(CWnd&)
{
    Settings().isShown = !Settings().isShown;
    if (Settings().isShown && !IsAnyTickerOn()) // the last one was closed
        Settings().tickers[0].isOn = true;
    FollowSettings();
}

void EditRollSettings(CWnd& frame)
{
    // Taken before the dialog runs, to be compared with the flags after OK.
    const bool wasFloating = Settings().isFloating, wasAnyOn = IsAnyTickerOn();
    if (CRollInfoSettingsDlg(&frame).DoModal() != IDOK)
        return;
    // Moving the news between window and status bar, or turning a ticker on, shows them again after they were closed.
    const bool isMoved = Settings().isFloating != wasFloating;
    // In the status bar, turning on a ticker while none was on sets isShown, and turning off the
    // last one clears it. While the news floats, the tickers' own flags don't matter here.
    if (isMoved || (!wasFloating && wasAnyOn != IsAnyTickerOn()))
        Settings().isShown = Settings().isFloating || IsAnyTickerOn();
    FollowSettings();
}

const FrameCommand togglesRollInfo(CommandToggleTickers, ToggleRollInfo, [](CCmdUI& state) { state.SetCheck(Settings().isShown); });
const FrameCommand editsRollSettings(CommandTickerSettings, EditRollSettings);

// ---- What the tickers tell the frame

void OpenRollingNews(const TitleRecord& item)
{
    if (item.rollKind == LinkedNews)
        return OpenLink(text::Field(item.address), LinkInPage, Origin::Outside);
    // The three values for the popup have to be complete before the frame is told to show it.
    PopupLinkTitle3 = MakeNoticeTitle(text::Field(item.text));
    PopupLinkUrl3 = BuildInfoContentUrl(item);
    PopupLinkOrigin3 = Origin::Outside;
    ExpandForActiveCode(PopupLinkUrl3, Origin::Outside);
    SendToFrame(WM_SHOW_POPUP_BROWSER3, 1);
}

template <int Ticker>
LRESULT OnItemClick(CWnd&, WPARAM kind, LPARAM number)
{
    constexpr int showTitle = 976;
    // FillMarquee numbers titles and news from 1, so item 3 is at place 2. A number of 0 wraps to
    // a huge value and fails the size tests below, as does an item whose list has shrunk since.
    // For a stock the number is used as its index instead.
    const auto place = static_cast<size_t>(number - 1);
    if (kind == MarqueeStock)
        OpenCodeInCurrentComView(RecordOf(static_cast<int>(number)));
    else if (kind == MarqueeTitle && place < TitlesOf(Ticker).size())
        INFO_ShowFunc(0, NewsPane, 0, showTitle, 0, nullptr, 1, &TitlesOf(Ticker)[place], nullptr, 0, 0);
    else if (kind == MarqueeNews && Ticker == 0 && place < RollingNewsItems.size())
        OpenRollingNews(RollingNewsItems[place]);
    return 0;
}

template <int Ticker>
LRESULT OnTickerClosed(CWnd&, WPARAM, LPARAM)
{
    // In the floating window closing a ticker leaves the settings alone.
    if (Settings().isFloating)
        return 0;
    Settings().tickers[Ticker].isOn = false;
    // When the last ticker closes, the whole display counts as hidden; ToggleRollInfo then turns
    // the first one on again.
    Settings().isShown = IsAnyTickerOn();
    NotifyRollSettings();
    return 0;
}

const FrameMessageHandler takesClick(WM_ROLL_ITEM_CLICK, OnItemClick<0>), takesSecondClick(WM_ROLL_ITEM_CLICK2, OnItemClick<1>);
const FrameMessageHandler takesClose(WM_ROLL_TICKER_CLOSED, OnTickerClosed<0>), takesSecondClose(WM_ROLL_TICKER_CLOSED2, OnTickerClosed<1>);

// ---- New titles and quotes

void RefreshGroups(int first, int last)
{
    for (int group = first; group <= last; ++group) {
        std::vector<ext_info_title>& titles = RollTitleGroups[static_cast<size_t>(group)];
        // The list is first stretched to the full size because INFO_GetRollTitle writes into it,
        // then cut to the number returned. The clamp turns a negative result into an empty list
        // and keeps a too large one at MostRollTitles.
        titles.resize(MostRollTitles);
        titles.resize(static_cast<size_t>(std::clamp(INFO_GetRollTitle(group, MostRollTitles, titles.data()), 0, MostRollTitles)));
    }
    // Done once after all the groups asked for, and before the tickers hear of the new titles.
    IndexInfoContentItems();
    PostToTickers(WM_ROLL_TITLE_READY, RollTexts);
}

const FrameMessageHandler takesTitles(&g_registeredMessages[RollTitleReady], [](CWnd&, WPARAM group, LPARAM) -> LRESULT {
    // A group number out of range is ignored, as it would index past RollTitleGroups.
    if (group < RollGroupCount)
        RefreshGroups(static_cast<int>(group), static_cast<int>(group));
    return 0;
});

void RefreshRollTitles() { RefreshGroups(0, RollGroupCount - 1); }

const FrameTimer asksForTitles(titlesTimer, titlesPeriod, RefreshRollTitles);

bool ShowsFavorites()
{
    // In the floating window only the content of the first ticker decides, whatever its isOn says;
    // in the status bar a ticker must also be on.
    const auto& [first, second] = Settings().tickers;
    if (Settings().isFloating)
        return Settings().isShown && first.content == RollFavorites;
    return Settings().isShown && ((first.isOn && first.content == RollFavorites) || (second.isOn && second.content == RollFavorites));
}

// No page need show the favourites, so nobody else keeps their quotes fresh.
const FrameTimer asksForFavorites(favoritesTimer, favoritesPeriod, [] {
    // Asks every 6 seconds for at most 50 favourites, and only while a ticker shows them.
    if (ShowsFavorites() && g_shell.queueRefresh && GetMainWnd())
        g_shell.queueRefresh(RefreshQuotes, GetMainWnd()->m_hWnd, GetBlockCodes(FavoritesBlock, mostFavorites), 0, 0);
});

const LifeStep servesFavorites(LifeStep::AfterSettings, 0, [] { g_shell.favoritesChanged = NotifyRollTitles; });
// The first fetch is put off by a message until the main window is on the screen.
const LifeStep waitsForFirstPage(LifeStep::FrameOpened, 50, [] { PostWhenOnScreen(GetMainWnd()->m_hWnd, WM_START_TICKERS); });
const FrameMessageHandler startsTickers(WM_START_TICKERS, [](CWnd&, WPARAM, LPARAM) -> LRESULT {
    RefreshRollTitles();
    FollowSettings();
    return 0;
});
// Stock items carry table indexes, which go stale with a new numbering; the notices from
// FollowSettings announce the favourites anew.
const InstrumentHolder fillsAnew([](const auto&) {
    if (g_state.isFrameRunning) // a new login has also closed the window
        FollowSettings();
});

const TourStop tickerStop(410, "tickers", [](CTour& tour) {
    // The user's settings are set aside for the pictures. No return may come before they are put
    // back at the end.
    const RollInfoSettings users = Settings();
    Settings() = { .tickers = { { .isOn = true }, { .isOn = true, .content = RollFavorites } } };
    FollowSettings();
    tour.Picture("bar");
    const bool hasDialog = tour.InDialog<CRollInfoSettingsDlg>(CommandTickerSettings);
    Settings().isFloating = true;
    FollowSettings();
    const bool hasWindow = g_modelessDialogs.Find<CRollInfoWnd>() != nullptr;
    tour.Picture("window");
    Settings() = users;
    FollowSettings();
    return hasDialog && hasWindow;
});

} // namespace

bool HasStatusTickers() { return IsSwitchedOn("StatusTickers"); }
bool HasSecondTicker() { return IsSwitchedOn("SecondTicker"); }

void NotifyRollTexts() { PostToTickers(WM_ROLL_TITLE_READY, RollTexts); }

void NotifyRollSettings()
{
    // Posted messages keep their order within a window, so a ticker hears of the new settings
    // before it is told of its texts and favourites.
    PostToTickers(WM_ROLL_SETTINGS_CHANGED);
    PostToTickers(WM_ROLL_TITLE_READY, RollTexts);
    NotifyRollTitles();
}

void ApplyRollSettings(CMarquee& marquee, int ticker, int timer)
{
    const RollInfoSettings::Ticker& settings = Settings().tickers[ticker];
    marquee.SetIntervalFactor(&settings.interval);
    marquee.SetPauseFactor(settings.pause);
    marquee.SetRolling(1);
    marquee.SetContentKind(settings.content == RollTexts ? CMarquee::TextItems : CMarquee::StockItems);
    marquee.SetScrollStyle(settings.scrollStyle);
    marquee.SetOption(timer, settings.interval);
}

void FillMarquee(CMarquee& marquee, int content, int ticker, bool isFloating)
{
    constexpr COLORREF urgentColor = 0xC000C0;
    constexpr size_t longestName = 8;
    // The floating window takes its colour from the scheme; the status bar uses the ticker's own
    // setting, adapted to a dark theme.
    const COLORREF color = isFloating ? g_scheme[SchemeGridVolume] : TextColorOf(ticker);
    // Counts from 1 in list order. OnItemClick relies on this, so no entry may be skipped in the
    // loops over news and titles.
    int number = 0;
    if (content == RollFavorites) {
        marquee.ClearStockItems();
        for (const std::int16_t index : GetBlockCodes(FavoritesBlock, mostFavorites)) {
            const CodeRecord& code = *RecordOf(index);
            // A favourite carries its table index and no running number, as OnItemClick looks up
            // the record by it.
            MarqueeStockItem item { .market = code.market, .index = index };
            text::SetField(item.code, text::Field(code.code));
            text::SetField(item.name, text::Cut(text::Field(code.name), longestName));
            marquee.AddStockItem(item);
        }
    } else if (ticker == 0 && !RollingNewsItems.empty()) {
        // While there is rolling news it takes the place of the titles in the first ticker; the
        // second ticker keeps to its titles.
        marquee.ClearTextItems();
        for (const TitleRecord& item : RollingNewsItems)
            AddText(marquee, MarqueeNews, ++number, text::Field(item.text), item.rollKind == UrgentNews ? urgentColor : color);
    } else {
        marquee.ClearTextItems();
        for (const ext_info_title& title : TitlesOf(ticker))
            AddText(marquee, MarqueeTitle, ++number, text::Field(title.text), color);
    }
    marquee.EndUpdate();
}
