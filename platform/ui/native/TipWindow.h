#pragma once

// The small window that explains what the mouse is over.

#include "platform/ui/Wnd.h"
#include "platform/ui/native/Style.h"

#include <QtWidgets/QWidget>

class TipWindow : public QWidget
{
public:
    TipWindow();

    QString text;
    QColor color, ground; // invalid: the theme's
    bool isBalloon = false;
    int maxWidth = -1;
    // Draws the tip itself: its size for no painter. False: as all tips.
    std::function<bool(QPainter*, QSize*)> draw;

    void ShowBelow(QPoint screen); // of the mouse

protected:
    void paintEvent(QPaintEvent*) override;

private:
    void FitText();
};

namespace tip
{

// For controls that have tips of their own.
void ShowSoon(QWidget* over, const QString& text);
void Hide();

// What the tip controls hear of the user, before any window does.
void MouseAt(HWND window, CPoint at);
void MouseLeft(HWND window);
void Interrupt(); // by a click, the wheel or a key

} // namespace tip
