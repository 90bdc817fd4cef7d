// The stock window: shares and indicators on the left, their figures on the right.

#include "qzvframe/common/QzvContainer.h"
#include "qzvframe/stock/PaDataChartWnd.h"
#include "qzvframe/stock/PaTreeWnd.h"

namespace
{

class CQzvFrameContainer : public CQzvContainer
{
    void CreatePanes() override
    {
        m_splitter.CreateVertical(this);
        m_treePane.SetDataPane(&m_dataPane);
        m_treePane.Create(&m_splitter);
        m_dataPane.Create(&m_splitter);
        m_splitter.SetSplitterPane(0, &m_treePane);
        m_splitter.SetSplitterPane(1, &m_dataPane);
        m_treePane.SetFocus();
    }

    void PlacePanes(int width, int height) override
    {
        m_splitter.MoveWindow(0, 0, width, height);
        m_splitter.SetSplitterPos(LeftColumnWidth(width));
    }

    CStaticSplitterWnd m_splitter;
    CPaTreeWnd m_treePane;
    CPaDataChartWnd m_dataPane { m_treePane, m_splitter };
};

const bool registered = RegisterWindowClass<CQzvFrameContainer>("CQzvFrameContainer");

} // namespace
