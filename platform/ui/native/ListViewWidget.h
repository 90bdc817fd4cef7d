#pragma once

// Rows with columns, or large icons.

#include "platform/ui/native/HeaderWidget.h"
#include "platform/ui/native/ItemView.h"

class ListViewWidget : public ItemView
{
public:
    static constexpr COLORREF None = 0xFFFFFFFF;
    struct Look // of one cell, where it differs from the list's
    {
        int image = -1;
        COLORREF text = None;
        COLORREF ground = None;
    };
    struct Row
    {
        std::vector<std::string> texts;
        std::vector<Look> looks; // by sub-item
        COLORREF text = None;
        COLORREF ground = None;
        std::uintptr_t data = 0;
        int image = -1;
        bool isChosen = false;
        bool isChecked = false;
    };

    ListViewWidget(QWidget* parent, std::uint32_t style, bool frame);

    std::vector<Row> rows;
    std::uint32_t extended = 0;
    SharedImages large, small;
    QColor text, ground; // invalid: the theme's

    void MakeHeader(CWnd& list); // once the window is there
    CHeaderCtrl* Header() const
    {
        return dynamic_cast<CHeaderCtrl*>(CWnd::FromHandle(m_headerHandle));
    } // another object may have taken it over
    HeaderWidget& Columns() const { return *m_columns; }
    void SetStyle(std::uint32_t style);
    bool IsReport() const { return (m_style & LVS_TYPEMASK) == LVS_REPORT; }

    int Insert(int index, std::string_view text, int image);
    void Remove(int index); // -1: all
    bool Has(int item) const { return item >= 0 && item < Count(); }
    void ChangeCheck(int item, bool on);
    void SetChosen(int item, bool on) override;
    void Sort(CListCtrl::Compare compare, LPARAM context);
    std::string_view CellText(int item, int subItem) const;
    void FitCells(); // after font, images or style changed
    int FittingWidth(int column) const;
    QRect CellRect(int item, int column);
    QRect CheckRect(const QRect& row) const;
    int ColumnAt(int x) const;

    int Count() const override { return static_cast<int>(rows.size()); }
    bool IsChosen(int item) const override { return rows[static_cast<size_t>(item)].isChosen; }
    QString TextOf(int item) const override { return ToQt(CellText(item, 0)); }

protected:
    void PaintItem(QPainter& painter, const QRect& rect, int item, look::States state) override;
    void PaintBelow(QPainter& painter, const QRect& rect) override;
    QColor Ground() override;
    void UserClicked(int item, Qt::MouseButton button, QPoint at) override;
    void UserActivated(int item) override;
    bool PressedInside(int item, QPoint at) override;
    bool FollowsMouse() const override { return false; }
    bool EmptyClickClears() const override { return true; }
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;
    void changeEvent(QEvent* event) override;

private:
    void PlaceHeader();
    void PaintCell(QPainter& painter, const QRect& rect, int item, int column, look::States state);
    void PaintIcon(QPainter& painter, const QRect& rect, int item, look::States state);
    LRESULT Tell(int code, int item, int subItem = 0, QPoint at = {});
    bool TellChange(int item, unsigned before, unsigned after);

    std::uint32_t m_style;
    std::unique_ptr<CHeaderCtrl> m_header;
    HWND m_headerHandle = 0;
    HeaderWidget* m_columns; // a plain child until the header's window is there
};
