#pragma once

// What all lists have in common: places of items, scrolling, the choice of one or many by mouse and keys, hovering and
// finding by typed letters. The list itself holds the items and paints them.

#include "platform/ui/native/ControlParts.h"

#include <QtCore/QElapsedTimer>
#include <QtWidgets/QAbstractScrollArea>

class ItemView : public QAbstractScrollArea
{
public:
    enum class Flow { Rows, Grid }; // one below the other; to the right, then down
    enum class Choice { One, Many };

    ItemView(QWidget* parent, bool frame);

    virtual int Count() const = 0;
    virtual bool IsChosen(int item) const = 0;
    virtual void SetChosen(int item, bool on) = 0;
    virtual QString TextOf(int item) const = 0;

    void SetFlow(Flow flow, QSize cell); // Rows: the height counts
    QSize Cell() const { return m_cell; }
    void SetChoice(Choice choice) { m_choice = choice; }
    Choice GetChoice() const { return m_choice; }
    void SetContentWidth(int width); // Rows: wider than the window scrolls

    // After items came, went or changed their size. Everything is laid out anew before it is needed next.
    void ItemsChanged();

    int Caret() const { return m_caret; }
    void SetCaret(int item);
    int Anchor() const { return m_anchor; }
    void SetAnchor(int item) { m_anchor = item; }
    QRect RectOf(int item); // in the viewport
    int ItemAt(QPoint at);  // -1: none
    int TopItem();
    void SetTopItem(int item);
    int PageSize(); // whole items in view
    void EnsureVisible(int item);
    void UpdateItem(int item);

    void ChooseOnly(int item); // -1: none
    void ChooseRange(int from, int to, bool on);
    int FindText(const QString& start, int after, bool whole) const;
    int Find(const QString& start) const { return FindText(start, -1, false); }
    int FindTyped(const QString& letters, int now); // with those typed just before

protected:
    virtual void PaintItem(QPainter& painter, const QRect& rect, int item, look::States state) = 0;
    virtual void PaintBelow(QPainter&, const QRect&) {} // after all items: grid lines, notices
    virtual void PaintGround(QPainter& painter, const QRect& part) { painter.fillRect(part, Ground()); }
    virtual QColor Ground() { return look::Color(&Theme::window); }
    virtual int HeightOf(int) const { return m_cell.height(); }
    virtual bool HasOwnHeights() const { return false; }

    // What the user did. Each may end with the list gone; the callers look.
    virtual void UserChose() {}
    virtual void UserClicked(int, Qt::MouseButton, QPoint) {}
    virtual void UserActivated(int) {}                        // double click or Enter
    virtual bool PressedInside(int, QPoint) { return false; } // a check box: true when the press was for it
    virtual bool FollowsMouse() const { return true; }        // the choice moves with the pressed mouse
    virtual bool EmptyClickClears() const { return false; }

    int m_hover = -1;

    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    bool event(QEvent* event) override;
    bool viewportEvent(QEvent* event) override;
    void scrollContentsBy(int, int) override { viewport()->update(); }
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void SetHover(int item);
    void LayOut();

private:
    QRect PlaceOf(int item) const; // in the whole content
    int First(int from) const;     // Rows: the item at this height
    QPoint Offset() const;
    int Perpendicular() const; // items side by side in one step of the flow
    void MoveCaret(int to, Qt::KeyboardModifiers keys);
    void ChooseByMouse(int item, Qt::KeyboardModifiers keys);

    Flow m_flow = Flow::Rows;
    Choice m_choice = Choice::One;
    QSize m_cell { 80, 18 };
    int m_contentWidth = 0;
    bool m_dirty = true;
    std::vector<int> m_tops; // with heights of their own; one more than items
    int m_caret = -1;
    int m_anchor = -1;
    int m_pressed = -2; // item below the pressed mouse, -1 beside all, -2 not pressed
    QPoint m_pressedAt;
    bool m_dragging = false;
    QString m_letters;
    QElapsedTimer m_lastLetter;
};
