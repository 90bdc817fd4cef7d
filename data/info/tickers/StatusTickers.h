#pragma once

// The rows of the status bar above its panes: up to two tickers, and the edition's logo at their left.

#include "data/info/tickers/RollInfo.h"
#include "platform/ui/Gdi.h"
#include "platform/ui/Wnd.h"

class CStatusTickers : public CWnd
{
public:
    enum ControlId { WindowId = 180, FirstTickerId = 197 };

    bool Create(CWnd* bar);
    int GetHeight() const; // that the settings ask for
    void ApplySettings();  // and colours
    void Fill(int content);

    DECLARE_MESSAGE_MAP()

private:
    bool IsShown(int ticker) const;
    void LoadLogos();
    void Arrange();
    bool IsOverLink(CPoint at) const { return at.x < m_logoWidth && !m_logoLink.empty(); }

    void OnSize(unsigned, int, int) { Arrange(); }
    void OnPaint();
    void OnMouseMove(unsigned, CPoint at) { SetCursor(IsOverLink(at) ? IDC_HAND : IDC_ARROW); }
    void OnLButtonDown(unsigned, CPoint at);

    MarqueePtr m_tickers[TickerCount];
    CBitmap m_logos[TickerCount]; // for one row, for two
    int m_logoWidth = 0;
    std::string m_logoLink;
};
