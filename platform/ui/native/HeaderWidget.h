#pragma once

// Column titles; the lines between them are dragged to set widths.

#include "platform/ui/native/ControlParts.h"

class HeaderWidget : public QWidget
{
public:
    struct Column
    {
        QString text;
        int width = 80;
        int format = 0;
        int subItem = 0; // which text of a row stands in it

        int Align() const // of its title and its cells
        {
            const int side = format & 3;
            return (side == HDF_RIGHT ? Qt::AlignRight : side == HDF_CENTER ? Qt::AlignHCenter : Qt::AlignLeft) | Qt::AlignVCenter;
        }
    };

    explicit HeaderWidget(QWidget* parent);

    std::vector<Column> columns;
    bool canSort = true;              // titles can be clicked
    std::function<void()> changed;    // a width or the number of columns
    std::function<void(int)> clicked; // instead of a notice to the parent

    int Count() const { return static_cast<int>(columns.size()); }
    bool Has(int column) const { return column >= 0 && column < Count(); }
    int Insert(int column, Column what);
    bool Remove(int column);
    void SetWidth(int column, int width);
    int Total() const;
    int LeftOf(int column) const; // without the scrolling
    void Scroll(int offset)
    {
        m_offset = offset;
        update();
    }
    void Changed()
    {
        update();
        if (changed)
            changed();
    }
    int Height() const { return std::max(23, fontMetrics().height() + 4); }

protected:
    void paintEvent(QPaintEvent*) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void leaveEvent(QEvent*) override
    {
        m_hover = -1;
        update();
    }

private:
    int ColumnAt(int x) const;
    int EdgeAt(int x) const; // the column whose right edge is here, -1 for none

    int m_offset = 0;
    int m_hover = -1;
    int m_pressed = -1;
    int m_dragged = -1;
    int m_dragFrom = 0;
};
