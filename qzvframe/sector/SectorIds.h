#pragma once

// The controls, commands and messages of the two sector windows.

enum SectorPaneId {
    SectorTreeId = 40001,
    SectorTabBarId = 40002,
    CommandSectorsTab = 40003,
};

// Sectors over the years.
enum BkzbId {
    BkzbViewTabsId = 40004,
    BkzbNewTemplate = 40005,
    BkzbSaveTemplate = 40006,
    BkzbDeleteTemplate = 40007,
    BkzbChoosePeriods = 40008,
    BkzbChartSettings = 40010,
    BkzbSaveChart = 40011,
    BkzbChooseStyle = 40012,
    BkzbGridId = 40013,
    BkzbDeleteIndicator = 40014,
    BkzbDeleteAllIndicators = 40015,
    BkzbDeleteSector = 40016,
    BkzbDeleteAllSectors = 40017,
    BkzbDataTab = 40018,
    BkzbChartTab = 40019,
    BkzbFetch = 40020,
    BkzbExport = 40021,

    BkzbTreeTabsId = 40022,
    BkzbIndicatorsTab = 40023,
    BkzbTemplatesTab = 40024,
    BkzbIndicatorTreeId = 40025,
    BkzbTemplateTreeId = 40026,
    BkzbSearchId = 40027,
};

// Sectors side by side.
enum BkhbId {
    BkhbViewTabsId = 30000,
    BkhbDataTab = 30001,
    BkhbFetch = 30003,
    BkhbExport = 30004,
    BkhbNewTemplate = 30005,
    BkhbSaveTemplate = 30006,
    BkhbDeleteTemplate = 30007,
    BkhbGridId = 30013,
    BkhbDeleteIndicator = 30014,
    BkhbDeleteAllIndicators = 30015,
    BkhbDeleteSector = 30016,
    BkhbDeleteAllSectors = 30017,
    BkhbUseDefaultsId = 30018,
    BkhbDefaultPeriodId = 30019,
    BkhbDefaultDateId = 30020,

    // Of the indicator pane, which counts for itself: the data pane has some of these numbers, too.
    BkhbTreeTabsId = 30018,
    BkhbIndicatorsTab = 30019,
    BkhbTemplatesTab = 30021,
    BkhbIndicatorTreeId = 30022,
    BkhbTemplateTreeId = 30023,
    BkhbSearchId = 30024,
};

// From the sector pane to the data pane.
constexpr unsigned WM_BKZB_SECTORS_CHANGED = 4026;
constexpr unsigned WM_BKHB_SECTORS_CHANGED = 5025;
