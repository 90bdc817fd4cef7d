#pragma once

// The border and the scroll bars of a plain window: they lie around its client area. What the mouse does to them is not
// the window's input; it hears WM_HSCROLL and WM_VSCROLL.

#include "platform/ui/native/Window.h"

class ScrollWidget;

class BoxWidget : public QWidget
{
public:
    static bool IsNeeded(const CWnd::Window& window);
    BoxWidget(const CWnd::Window& window, QWidget* parent);

    void Hold(QWidget* client);
    ScrollWidget* Bar(int which) const { return which == 0 ? m_across : m_down; } // SB_HORZ, SB_VERT; null: it has none
    void ShowBar(int which, bool show);
    void Arrange();

protected:
    void resizeEvent(QResizeEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    QWidget* m_client = nullptr;
    ScrollWidget* m_across = nullptr;
    ScrollWidget* m_down = nullptr;
    int m_border = 0;
};
