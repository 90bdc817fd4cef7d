#pragma once

// A month to choose a day from; drops down from a date picker.

#include "platform/ui/native/Style.h"
#include "platform/ui/native/Wheel.h"

#include <QtCore/QDate>
#include <QtWidgets/QWidget>

#include <functional>

class Calendar : public QWidget
{
public:
    explicit Calendar(QWidget* picker);

    QDate first, last; // what may be chosen
    std::function<void(QDate)> chosen;
    std::function<void()> closed;

    void Open(QDate date, QDate today, const QRect& below); // below: the picker on the screen

protected:
    void paintEvent(QPaintEvent*) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void hideEvent(QHideEvent*) override;

private:
    QDate DateAt(QPoint at) const;
    QRect RectOf(int cell) const;
    QDate FirstShown() const;
    bool IsFree(QDate date) const { return date.isValid() && date >= first && date <= last; }
    void Turn(int months);
    void Take(QDate date);

    QDate m_date, m_month, m_today, m_hover;
    int m_pressed = 0; // what the mouse went down on: 1 for a day
    WheelNotches m_wheel;
};
