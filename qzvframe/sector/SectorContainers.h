/*
 * Gives both sector windows one layout and lets each supply its own indicator and data panes. The
 * base owns the splitters and the sector pane; the derived classes own the other two panes and
 * hand them out through virtual accessors.
 */
#pragma once

// The two sector windows: indicators above sectors on the left, their figures on the right.

#include "platform/ui/Splitter.h"
#include "qzvframe/common/QzvContainer.h"
#include "qzvframe/sector/BkhbDataWnd.h"
#include "qzvframe/sector/DataWnd.h"
#include "qzvframe/sector/TreeWnd.h"

class CSectorContainer : public CQzvContainer
{
protected:
    CSectorContainer(std::string_view templatePath, std::string_view selectionFile) : m_sectors(templatePath, selectionFile) {}

    // The panes are members of the derived class, so neither accessor may be called while the base
    // is being constructed or destroyed.
    virtual CQzvPane& IndicatorPane() = 0;
    virtual CQzvPane& DataPane() = 0;

    CStaticSplitterWnd m_outer;
    CStaticSplitterWnd m_left;
    CBkWnd m_sectors;

private:
    void CreatePanes() override;
    void PlacePanes(int width, int height) override;
};

// Sectors over the years.
class CTbkCwzbContainer : public CSectorContainer
{
public:
    CTbkCwzbContainer();

private:
    CQzvPane& IndicatorPane() override { return m_indicators; }
    CQzvPane& DataPane() override { return m_data; }

    // Members are built in this order: m_data is handed m_indicators and must stay below it. The
    // sector pane and splitter belong to the base and outlive both.
    CTreeWnd m_indicators { m_sectors };
    CDataWnd m_data { m_indicators, m_sectors, m_outer };
};

// Sectors side by side.
class CQzvBkhbContainer : public CSectorContainer
{
public:
    CQzvBkhbContainer();

private:
    CQzvPane& IndicatorPane() override { return m_indicators; }
    CQzvPane& DataPane() override { return m_data; }

    CBkhbTreeWnd m_indicators { m_sectors };
    CBkhbDataWnd m_data { m_indicators, m_sectors, m_outer };
};
