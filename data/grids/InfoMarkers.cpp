#include "data/grids/InfoMarkers.h"

#include "data/frame/FrameEvents.h"
#include "data/pages/ViewList.h"
#include "data/store/LifeStep.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/UserSettings.h"
#include "data/store/table/Instruments.h"
#include "data/store/table/StockTable.h"
#include "modules/api/NewsClient.h"
#include "platform/base/Text.h"
#include "platform/ui/ScreenTraffic.h"

#include <map>

namespace
{

constexpr int markerTimer = 564, mostMarked = 10000, iconInGrid = 2;
constexpr unsigned markerPeriod = 60000; // news come due by the clock, which no notice tells

std::map<std::string, int, std::less<>> InfoMarkerCounts; // by code: they outlive a login

void RefreshMarkers()
{
    std::vector<ext_mine_count> told(mostMarked);
    told.resize(static_cast<size_t>(std::clamp(INFO_GetMineCounts(mostMarked, told.data()), 0, mostMarked)));
    decltype(InfoMarkerCounts) counts;
    for (const ext_mine_count& one : told)
        counts[std::string(text::Field(one.code))] = one.count;
    if (counts == InfoMarkerCounts)
        return;
    InfoMarkerCounts = std::move(counts);
    if (IsActiveViewValid())
        g_viewList.ActiveView()->Invalidate(false);
}

const LifeStep asksAfterLogin(LifeStep::AfterLogin, 90, RefreshMarkers);
// Thousands of titles are read for them: the first page shows before.
const LifeStep asksAtStart(
    LifeStep::FrameOpened, 50, [] { PostWhenOnScreen(GetMainWnd()->m_hWnd, g_registeredMessages[MineInfoMessage]); });
const FrameTimer asksAgain(markerTimer, markerPeriod, RefreshMarkers);
const FrameMessageHandler takesNotice(&g_registeredMessages[MineInfoMessage], [](CWnd&, WPARAM, LPARAM) -> LRESULT {
    RefreshMarkers();
    return 0;
});

} // namespace

int GetInfoMarkerCount(int stock)
{
    const CodeRecord* code = g_settings.infoMines[iconInGrid] && stock < FirstExtendedIndex ? g_stockTable->GetCodeRecord(stock) : nullptr;
    if (!code || IsIndexRecord(code)) // an index may have the code of a share
        return 0;
    const auto found = InfoMarkerCounts.find(text::Field(code->code));
    return found == InfoMarkerCounts.end() ? 0 : found->second;
}
