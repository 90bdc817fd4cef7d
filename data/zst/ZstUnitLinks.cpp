// Buttons beside the volumes that open web pages of the installation's or the user's own.

#include "data/bridge/OutsideModules.h"
#include "data/controls/GdiKit.h"
#include "data/controls/PaintHelper.h"
#include "data/frame/Links.h"
#include "data/pages/ChartStates.h"
#include "data/pages/PageServices.h"
#include "data/quote/MainConfig.h"
#include "data/quote/OemOptions.h"
#include "data/records/ExtendedMarkets.h"
#include "data/store/settings/GlobalState.h"
#include "data/store/ShellServices.h"
#include "data/store/table/Instruments.h"
#include "data/zst/ZstUnit.h"
#include "platform/base/Text.h"

#include <algorithm>

namespace
{

// The links from the bottom upwards: first the program's own, then those of the user.
std::vector<const MainConfig::Link*> GetLinks()
{
    // Limits the user's pages only; with the program's own the list can reach 21. The pointers
    // lead into g_mainConfig and hold only while its list of pages stays unchanged, so callers
    // fetch them afresh.
    constexpr size_t most = 20;
    std::vector<const MainConfig::Link*> links;
    if (!g_mainConfig.f11Page.address.empty())
        links.push_back(&g_mainConfig.f11Page);
    for (size_t i = 0; i < std::min(g_mainConfig.webPages.size(), most); ++i)
        links.push_back(&g_mainConfig.webPages[i]);
    return links;
}

// The colours of the buttons. Some editions fix them; in the others the user's choice holds.
int GetLinkStyle()
{
    enum { Orange = 3, Sand = 4, Pale = 5 };
    constexpr int sandEdition = 9;
    // The tests go by rank: this edition comes before the program's own page and the first option,
    // then the second option, and the user's choice last.
    if (g_editionCode == sandEdition)
        return Sand;
    if (!g_mainConfig.f11Page.address.empty() || g_oemOptions.OutStandCusWebPageBack)
        return Orange;
    return g_oemOptions.OutStandCusWebPageBack2 ? Pale : g_charts.linkStyle;
}

// Of button i of those that open web pages.
void GetBarButtonColors(int i, int count, int style, COLORREF* fill, COLORREF* border, COLORREF* text)
{
    // Style 4 divides the buttons into halves, style 5 sets the first four apart, and the others
    // alternate. With 5 buttons the first half is 0 and 1.
    const bool isOdd = i % 2 != 0, isFirstHalf = i < count / 2, isFirst = i < 4;
    const auto set = [=](COLORREF inside, COLORREF frame, COLORREF letters) {
        *fill = inside;
        *border = frame;
        *text = letters;
    };
    const auto plain = [&](COLORREF inside, COLORREF letters) { set(inside, inside, letters); };
    switch (style) {
    case 2: return plain(isOdd ? RGB(180, 255, 255) : RGB(220, 240, 250), RGB(0, 24, 82));
    case 3: return plain(isOdd ? RGB(150, 100, 0) : RGB(200, 100, 0), RGB(255, 255, 255));
    case 4:
        return set(
            isFirstHalf ? RGB(244, 199, 151) : RGB(192, 192, 192), RGB(244, 227, 207), isFirstHalf ? RGB(96, 58, 13) : RGB(150, 15, 14));
    case 5: return set(isFirst ? RGB(187, 210, 226) : RGB(255, 250, 242), isFirst ? RGB(228, 241, 255) : RGB(255, 240, 222), RGB(0, 0, 0));
    // Any other style number ends here and follows the colour scheme, so an unknown setting still
    // gives usable colours.
    default: return plain(CPaintHelper::LightenColor(isOdd ? 10 : 15, g_scheme[SchemeBackground]), g_scheme[SchemeText]);
    }
}

} // namespace

// From the bottom up, as many as the volumes leave room for.
void CZstUnit::LayoutLinks()
{
    constexpr int height = 22, width = 51;
    // Emptied before the tests, so that a chart which may not show links is left without boxes and
    // DrawLinks draws nothing.
    m_rcBarItems.clear();
    // The buttons stand left of the axis, so the margin there must be wider than a button.
    const bool isAlone = !IsSmallChart(Style) && !IsInLayout() && !IsPastDay() && Value == 0 && m_layout.m_yAxisLeft > width;
    if (!isAlone || !g_shell.openLink)
        return;
    // The Hong Kong edition offers links for its own class alone; elsewhere extended instruments
    // and block indices have none.
    if (g_state.isHongKongEdition ? Code->kind != HongKongClass : IsExtended || IsBlockIndexCode(text::Field(Code->code), true))
        return;
    // Volumes 100 pixels high hold 4 buttons of 22; further links are left out.
    const int count = std::min(static_cast<int>(GetLinks().size()), (m_layout.m_chartBottom - m_layout.m_priceBottom) / height);
    for (int i = 0; i < count; ++i) {
        // With the chart's bottom at 500, the first box runs from 475 to 496 and the next from 453
        // to 474.
        const int bottom = m_layout.m_chartBottom - 4 - i * height;
        m_rcBarItems.push_back({ 2, bottom - height + 1, 2 + width, bottom });
    }
}

void CZstUnit::DrawLinks(CDC* dc)
{
    const CFont* before = g_GdiKit.SelectFont(dc, SmallAxisFont); // that of the boxes
    const int count = static_cast<int>(m_rcBarItems.size());
    // Box i belongs to link i, so the list must have the same order as in LayoutLinks and at least
    // as many entries as there are boxes.
    const std::vector<const MainConfig::Link*> links = GetLinks();
    for (int i = 0; i < count; ++i) {
        const CRect& box = m_rcBarItems[static_cast<size_t>(i)];
        COLORREF fill, border, letters;
        GetBarButtonColors(i, count, GetLinkStyle(), &fill, &border, &letters);
        std::string_view name = links[static_cast<size_t>(i)]->name;
        // Shortens the name from its end until it fits with two pixels to spare. An empty name
        // ends the loop, however narrow the box.
        while (!name.empty() && dc->GetTextExtent(name).cx > box.Width() - 2)
            name = text::Cut(name, name.size() - 1);
        CPaintHelper::DrawGradientTextBox(dc, box.left, box.top, box.right, box.bottom, name, fill, border, letters);
        // The address is copied into the handler, which runs on a later click when the local list
        // is gone.
        m_hotAreas.Add({ .rect = box, .onClick = [address = links[static_cast<size_t>(i)]->address] { OpenLink(address); } });
    }
    // The font selected before goes back in, so that later drawing on this context isn't affected.
    g_GdiKit.RestoreFont(dc, before);
}
