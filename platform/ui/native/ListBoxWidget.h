#pragma once

// A list of texts: the list box itself, and what drops down from a combo box.

#include "platform/ui/native/ItemView.h"

class ListBoxWidget : public ItemView
{
public:
    struct Entry
    {
        std::string text;
        std::uintptr_t data = 0;
        int height = 0; // 0: as all
        bool isChosen = false;
    };

    // kind: how owner-drawn entries present themselves; owner: the widget whose window asks for the drawing.
    ListBoxWidget(QWidget* parent, bool frame, int kind, QWidget* owner = nullptr);

    std::vector<Entry> entries;
    bool isSorted = false;
    bool isOwnerDrawn = false;
    bool hasOwnHeights = false;

    int Insert(int index, std::string_view text); // -1: its place
    bool Remove(int index);
    void Clear();
    bool Has(int index) const { return index >= 0 && index < Count(); }
    int FirstChosen() const;
    void SetItemHeight(int index, int height);
    void MeasureAll(); // owner drawn ones of one height
    int WidestText() const;
    void PaintEntry(QPainter& painter, const QRect& rect, int index, look::States state, bool inEdit = false);

    int Count() const override { return static_cast<int>(entries.size()); }
    bool IsChosen(int item) const override { return entries[static_cast<size_t>(item)].isChosen; }
    void SetChosen(int item, bool on) override;
    QString TextOf(int item) const override { return ToQt(entries[static_cast<size_t>(item)].text); }

protected:
    void PaintItem(QPainter& painter, const QRect& rect, int item, look::States state) override { PaintEntry(painter, rect, item, state); }
    QColor Ground() override;
    int HeightOf(int item) const override;
    bool HasOwnHeights() const override { return hasOwnHeights; }
    void UserChose() override;
    void UserActivated(int item) override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

private:
    QWidget* Owner() const { return m_owner ? m_owner : const_cast<ListBoxWidget*>(this); }
    int Measure(int index);

    int m_kind;
    QWidget* m_owner;
    ControlColors m_colors;
};
