#pragma once

// The fund window: indicators above funds on the left, conditions above results on the right.

#include "qzvframe/common/QzvContainer.h"
#include "qzvframe/fund/IndexWnd.h"
#include "qzvframe/fund/JijinWnd.h"
#include "qzvframe/fund/ModifyParemWnd.h"

class TJjHbContainer : public CQzvContainer
{
public:
    ~TJjHbContainer() override { DestroyWindow(); }

private:
    void CreatePanes() override;
    void PlacePanes(int width, int height) override;

    CStaticSplitterWnd m_outer;
    CStaticSplitterWnd m_left;
    CStaticSplitterWnd m_right;
    CJijinWnd m_funds;
    CDisplayWnd m_results;
    CModifyParemWnd m_editor { m_funds, m_results };
    std::unique_ptr<CIndexWnd> m_indicators; // made with the window, when the paths of its files are known
};
