/*
 * Registers the two sector windows by class name and builds their common layout. CreatePanes nests
 * one splitter in another and puts the panes into them; PlacePanes sizes them.
 */
#include "qzvframe/sector/SectorContainers.h"

#include "qzvframe/common/FramePaths.h"

namespace
{

// Initialising this array is what makes the registration calls; the values are not read here.
const bool registered[] = {
    RegisterWindowClass<CTbkCwzbContainer>("CTbkCwzbContainer"),
    RegisterWindowClass<CQzvBkhbContainer>("CQzvBkhbContainer"),
};

} // namespace

CTbkCwzbContainer::CTbkCwzbContainer() : CSectorContainer(BkzbUserTemplatePath, "SelBKzbInfo.ini") {}

CQzvBkhbContainer::CQzvBkhbContainer() : CSectorContainer(BkhbUserTemplatePath, "SelBKhbInfo.ini") {}

void CSectorContainer::CreatePanes()
{
    m_outer.CreateVertical(this);
    m_left.CreateHorizonal(&m_outer);
    IndicatorPane().Create(&m_left);
    m_sectors.Create(&m_left);
    DataPane().Create(&m_outer);

    m_left.SetSplitterPane(0, &IndicatorPane());
    m_left.SetSplitterPane(1, &m_sectors);
    m_outer.SetSplitterPane(0, &m_left);
    m_outer.SetSplitterPane(1, &DataPane());
}

void CSectorContainer::PlacePanes(int width, int height)
{
    // The left splitter is a pane of the outer one, so the outer one is sized and divided first.
    m_outer.MoveWindow(0, 0, width, height);
    m_outer.SetSplitterPos(LeftColumnWidth(width));
    m_left.SetSplitterPos(IndicatorPaneHeight(height));
}
