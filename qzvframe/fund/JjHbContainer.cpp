/*
 * Builds the fund window from nested splitters: an outer one for two columns, with indicators
 * above funds on the left and the condition editor above the results on the right.
 */
#include "qzvframe/fund/JjHbContainer.h"

namespace
{

constexpr int ResultsLead = 80; // pixels of the upper half that the results take
constexpr int LeastPaneSize = 50;

// The initializer registers the class at program start; the value itself is not needed.
const bool registered = RegisterWindowClass<TJjHbContainer>("TJjHbContainer");

} // namespace

void TJjHbContainer::CreatePanes()
{
    m_outer.CreateVertical(this);
    m_left.CreateHorizonal(&m_outer);
    m_right.CreateHorizonal(&m_outer);
    m_left.SetMinimum(LeastPaneSize, LeastPaneSize);
    m_right.SetMinimum(2 * ButtonRowHeight, LeastPaneSize);

    // Editor and indicator pane refer to each other, so they are linked before either window is
    // created.
    m_indicators = std::make_unique<CIndexWnd>(m_editor);
    m_editor.SetIndicatorPane(*m_indicators);
    m_indicators->Create(&m_left);
    m_funds.Create(&m_left);
    m_editor.Create(&m_right);
    m_results.Create(&m_right);

    m_left.SetSplitterPane(0, m_indicators.get());
    m_left.SetSplitterPane(1, &m_funds);
    m_right.SetSplitterPane(0, &m_editor);
    m_right.SetSplitterPane(1, &m_results);
    m_outer.SetSplitterPane(0, &m_left);
    m_outer.SetSplitterPane(1, &m_right);
}

void TJjHbContainer::PlacePanes(int width, int height)
{
    m_outer.MoveWindow(0, 0, width, height);
    m_outer.SetSplitterPos(LeftColumnWidth(width));
    m_left.SetSplitterPos(IndicatorPaneHeight(height));
    // At a height of 800 the editor gets 320 pixels.
    m_right.SetSplitterPos(height / 2 - ResultsLead);
}
