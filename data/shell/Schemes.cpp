/*
 * Keeps the colour schemes, loads and saves them as one binary file, and decides which scheme the
 * pages are drawn in. A change runs through ApplyColorScheme, which sets the current colours and
 * then has ShowColors repaint one page or all of them. DimPrices and OnViewActivated start such
 * changes themselves, when the feed of quotes changes or another page comes to the front. They
 * share g_showsDynamicBlock, which tells whether the page in front has the scheme for dynamic
 * blocks, and g_dim, the last known state of the feed.
 */
#include "data/shell/Schemes.h"

#include "data/bridge/TeModuleSet.h"
#include "data/ids/Messages.h"
#include "data/info/tickers/RollInfo.h"
#include "data/pages/PageServices.h"
#include "data/pages/unit/UnitMessages.h"
#include "data/pages/ViewList.h"
#include "data/shell/MainFrame.h"
#include "data/store/LinkRules.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/settings/SettingsFile.h"
#include "data/store/settings/UserSettings.h"
#include "platform/base/Reader.h"
#include "platform/base/Text.h"
#include "platform/base/UserFiles.h"

#include <utility>

std::vector<ColorScheme> g_schemes(BuiltInSchemes, BuiltInSchemes + BuiltInSchemeCount);
std::string g_activeViewKind;

namespace
{

struct [[gnu::packed]] SchemeFileHeader
{
    std::int32_t chosen;
    std::int32_t count;
};

constexpr int mostSchemes = 16;
constexpr int dynamicBlockScheme = 1;
bool g_showsDynamicBlock = false;

// The other instruments of the page, and what stands beside it, may hang on another host than the one in front.
struct DimPlaces
{
    bool isPage = false;
    bool isOfMain = false;
    bool isOfSecond = false;
    bool operator==(const DimPlaces&) const = default;
};
DimPlaces g_dim;

std::string SchemeFile() { return g_strUserPath + "scheme.dat"; }

// The length must fit exactly: 8 bytes of header and count whole schemes. Checking count first
// keeps the multiplication small. A file with fewer schemes than the built-in ones may still
// choose any built-in one.
bool IsSound(std::string_view bytes)
{
    const auto [chosen, count] = CByteReader(bytes).Read<SchemeFileHeader>();
    return count >= 0 && count <= mostSchemes && bytes.size() == sizeof(SchemeFileHeader) + count * sizeof(ColorScheme) && chosen >= 0
        && chosen < std::max<int>(count, BuiltInSchemeCount);
}

} // namespace

void LoadSchemes()
{
    g_dim = {};
    g_schemes.assign(BuiltInSchemes, BuiltInSchemes + BuiltInSchemeCount);
    if (const auto bytes = userfiles::Read(SchemeFile(), IsSound)) {
        CByteReader reader(*bytes);
        const auto header = reader.Read<SchemeFileHeader>();
        for (int i = 0; i < header.count; ++i) {
            // The first schemes in the file replace the built-in ones in place, later ones are
            // appended. Built-in schemes that the file does not reach keep their own colours.
            auto scheme = reader.Read<ColorScheme>();
            // Only the three colour bytes stay: 0x01FF8000 becomes 0x00FF8000.
            for (COLORREF& word : scheme.words)
                word &= 0xFFFFFF;
            (i < BuiltInSchemeCount ? g_schemes[i] : g_schemes.emplace_back()) = scheme;
        }
        g_settings.colorScheme = header.chosen;
    }
    // The number may also come from the settings without a scheme file, so it is checked against
    // the list as it now is.
    if (g_settings.colorScheme < 0 || g_settings.colorScheme >= static_cast<int>(g_schemes.size()))
        g_settings.colorScheme = 0;
}

bool SaveSchemes()
{
    // The layout must stay the one that IsSound checks; a list of more than mostSchemes would be
    // refused at the next load.
    const SchemeFileHeader header { g_settings.colorScheme, static_cast<std::int32_t>(g_schemes.size()) };
    std::string bytes(reinterpret_cast<const char*>(&header), sizeof header);
    bytes.append(reinterpret_cast<const char*>(g_schemes.data()), g_schemes.size() * sizeof(ColorScheme));
    return userfiles::Write(SchemeFile(), bytes);
}

static void ShowColors(bool onlyActiveView)
{
    g_teModules.ApplyScheme();
    NotifyRollSettings();
    // Without a valid page in front the request for that page alone falls through to all pages.
    if (onlyActiveView && IsActiveViewValid()) {
        RefreshViewColors(g_viewList.ActiveView());
        return;
    }
    for (int i = 0; i < g_viewList.GetCount(); ++i)
        RefreshViewColors(g_viewList.GetView(i));
}

void ApplyColorScheme(int scheme, bool onlyActiveView)
{
    if (scheme < 0 || scheme >= static_cast<int>(g_schemes.size()))
        return;
    // The choice is not stored here; g_settings.colorScheme is the caller's to set.
    if (!onlyActiveView) // the user's choice holds until a dynamic block comes to the front again
        g_showsDynamicBlock = false;
    UseColorScheme(g_schemes[scheme], g_dim.isPage);
    ShowColors(onlyActiveView);
}

void DimPrices()
{
    const DimPlaces now { .isPage = !IsFed(GetActiveViewCodeIndex()), .isOfMain = !IsFed(), .isOfSecond = !IsFed(FirstExtendedIndex) };
    // The new state is stored and compared with the old in one step, so calls without a change
    // repaint nothing.
    if (std::exchange(g_dim, now) == now)
        return;
    if (!g_showsDynamicBlock) {
        DimColorScheme(g_dim.isPage);
        ShowColors(false);
        return;
    }
    // All pages get the user's scheme first, which clears the flag; it is therefore set again
    // before the page in front gets its own scheme back.
    ApplyColorScheme(g_settings.colorScheme);
    g_showsDynamicBlock = true; // only the page in front has that scheme
    ApplyColorScheme(dynamicBlockScheme, true);
}

void RefreshViewColors(CView* view)
{
    // A page that refreshes its look itself answers true and needs no messages.
    if (auto* page = dynamic_cast<InstrumentView*>(view); page && page->RefreshLook())
        return;
    view->SendMessage(WM_PAGE_PREPARE_PRINT);
    view->SendMessage(WM_UNIT_REPAINTALL);
    view->Invalidate(false);
}

bool IsCom2DotCode(std::string_view viewName, std::string_view code)
{
    // ".A1" matches, ".a1" and "A1" do not.
    return viewName == "Com2" && code.size() >= 2 && code[0] == '.' && code[1] >= 'A' && code[1] <= 'Z';
}

int OnViewActivated(std::string_view viewName, std::string_view shortName, std::string_view code)
{
    if (!g_state.isFrameRunning)
        return 0;
    // Acts only when the kind of page changes, so moving between two dynamic blocks does not
    // repaint.
    if (g_settings.dynamicBlockScheme && IsCom2DotCode(viewName, code) != g_showsDynamicBlock) {
        g_showsDynamicBlock = !g_showsDynamicBlock;
        ApplyColorScheme(g_showsDynamicBlock ? dynamicBlockScheme : g_settings.colorScheme, true);
    }
    constexpr size_t kindSize = 10;
    g_activeViewKind = text::Cut(shortName, kindSize);
    if (CMainFrame* frame = CMainFrame::Current())
        frame->RefreshStatusMarquee();
    return 1;
}

static const SettingsFile schemeFile(LoadSchemes, SaveSchemes);
