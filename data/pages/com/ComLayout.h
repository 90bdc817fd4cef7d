#pragma once

// Where everything lies on the page of an instrument, and what its mode number says.

#include "platform/base/Geometry.h"

#include <cstdint>
#include <vector>

// A page's mode: what kind of page (bits 16-23), what lies below the quote panel (8-15), and what lies in the second column
// with its deep quotes (0-7).
constexpr std::uint32_t IntradayPage = 0x10000, KlinePage = 0x20000;
constexpr std::uint32_t TradesPage = 0x30000, PricesPage = 0x40000, TicksPage = 0x50000, BidAskPage = 0x60000; // one table fills the page
constexpr std::uint32_t MultiIntradayPage = 0x70000, MultiKlinePage = 0x80000;
constexpr std::uint32_t PageKindMask = 0xFF0000;

constexpr std::uint32_t LowerTrades = 0x100, LowerPrices = 0x200, LowerTicks = 0x300, LowerBidAsk = 0x400, LowerChart = 0x500,
                        LowerIndex = 0x600;
constexpr std::uint32_t LowerValues = 0x700, LowerCosts = 0xA00, LowerMainForce = 0xB00, LowerFunds = 0xC00;
constexpr std::uint32_t PageLowerMask = 0xFF00;
constexpr std::uint32_t PageDetailMask = 0xFF;

constexpr std::uint32_t KindOf(std::uint32_t mode) { return mode & PageKindMask; }
constexpr std::uint32_t LowerOf(std::uint32_t mode) { return mode & PageLowerMask; }
constexpr std::uint32_t DetailOf(std::uint32_t mode) { return mode & PageDetailMask; }
constexpr bool IsChartPage(std::uint32_t mode) { return KindOf(mode) == IntradayPage || KindOf(mode) == KlinePage; }
constexpr bool IsFullPage(std::uint32_t mode) { return KindOf(mode) >= TradesPage && KindOf(mode) <= BidAskPage; }
constexpr bool IsMultiPage(std::uint32_t mode) { return KindOf(mode) == MultiIntradayPage || KindOf(mode) == MultiKlinePage; }

// The slots of a page with a chart.
enum ComSlot { MainSlot, QuoteSlot, LowerSlot, DetailSlot1, DetailSlot2, PanelSlot, ExtensionSlot, SecondChartSlot, ComSlotCount };

struct ComLayoutInput
{
    CSize client;
    std::uint32_t mode = IntradayPage;
    bool hasSide = true;     // the side panel
    bool hasDeep = false;    // the second column
    bool hasDeepTabs = true; // its tab row
    bool hasVerticalTabs = false;
    bool isSideLeft = false;
    bool hasExtensions = true; // the row below the chart
    bool isExtensionOpen = false;
    bool hasSecondChart = false;
    bool isPanelShown = false; // instead of the chart
    int sideWidth = 188;
    int deepWidth = 188;
    int extensionHeight = 262;
    int infoButtonWidth = 0;
};

struct ComLayout
{
    CRect units[ComSlotCount];
    CRect main; // chart and extension area without their bars, with the vertical tabs
    CRect extensionTabs, infoButton, verticalTabs, sideTabs, deepTabs;
    std::vector<CRect> lines; // units adjoin; each line lies on the edge of one of them
    int sideEdge = -1;        // x of the inner edges that can be dragged; -1: none
    int deepEdge = -1;
    int extensionEdge = -1; // y
};
ComLayout CalcComLayout(const ComLayoutInput& input);

// The cells of a page with many charts.
std::vector<CRect> CalcMultiCells(CSize client, int count, bool isMultiPeriod);

constexpr int TabRowHeight = 18;
constexpr int VerticalTabsWidth = 17;
constexpr int LeastSideWidth = 178, MostSideWidth = 320;
constexpr int LeastExtension = 19, MostExtension = 480;
int SideWidthFromDrag(int distance);       // from the outer edge
int ExtensionHeightFromDrag(int distance); // from the bottom
