/*
 * Declares one widget for all the button kinds: the kind is masked out of the stored style when
 * asked for, and painting has a routine for groups, marked buttons, push buttons and those drawn
 * by their owner.
 */
#pragma once

// Push, check, radio and group boxes. The text is the window's.

#include "platform/ui/native/ControlParts.h"

class ButtonWidget : public QWidget
{
public:
    ButtonWidget(QWidget* parent, std::uint32_t style);

    // Kinds are numbers, not flags: BS_AUTOCHECKBOX is 3, which also has the bits of kinds 1 and
    // 2. Compare the whole result instead of testing bits.
    std::uint32_t Kind() const { return m_style & BS_TYPEMASK; }
    void SetStyle(std::uint32_t style);
    int Check() const { return m_check; }
    void SetCheck(int check);
    void ShowPressed(bool pressed);
    void Click();

protected:
    void paintEvent(QPaintEvent*) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent*) override;
    void focusOutEvent(QFocusEvent*) override;

private:
    bool HasMark() const;
    void UncheckGroup();
    void PaintGroup(QPainter& painter, const QString& text, look::States state);
    void PaintMarked(QPainter& painter, const QString& text, look::States state);
    void PaintPush(QPainter& painter, const QString& text, look::States state);
    void PaintByOwner(QPainter& painter, look::States state);

    std::uint32_t m_style = 0;
    // An int and not a bool, as a native check state can also be 2, indeterminate.
    int m_check = 0;
    bool m_pressed = false;
    bool m_held = false; // the mouse went down here
};
