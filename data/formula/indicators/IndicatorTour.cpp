// The dialogs of the K-line chart's indicators on the tour.

#include "data/formula/indicators/IndexChooseDlg.h"
#include "data/formula/indicators/IndexDialogs.h"
#include "data/formula/indicators/TemplateMgrDlg.h"
#include "data/frame/TourStop.h"
#include "data/ids/ChartCommands.h"
#include "data/ids/FrameCommands.h"

namespace
{

bool VisitIndicatorDialogs(CTour& tour)
{
    // The commands below act on the chart in view, so an instrument and its K-lines have to be
    // opened first.
    tour.Find("600000");
    tour.Find("96"); // its K-lines
    // The chain stops at the first dialog that fails. The template dialog comes twice, once for
    // each of two modes.
    return tour.InDialog<CIndexParamDlg>(CommandIndicatorParameters) && tour.InDialog<CIndexNoteDlg>(CommandIndicatorUsage)
        && tour.InDialog<CIndexChooseDlg>(CommandReplacePaneIndicator) && tour.InDialog<CTemplateMgrDlg>(CommandManageTemplates)
        && tour.InDialog<CTemplateMgrDlg>(CommandSaveTemplate);
}

const TourStop indicatorStop(101, "indicator-dialogs", VisitIndicatorDialogs);

} // namespace
