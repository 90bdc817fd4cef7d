#pragma once

// The closed box with its arrow, an edit of its own where text may be typed, and the list that drops down.

#include "platform/ui/native/ListBoxWidget.h"
#include "platform/ui/native/Wheel.h"

class ComboWidget : public QWidget
{
public:
    ComboWidget(QWidget* parent, std::uint32_t style);

    void MakeEdit(CWnd& combo);                                   // once the window is there
    CWnd* Edit() const { return CWnd::FromHandle(m_editHandle); } // another object may have taken it over
    ListBoxWidget& List() { return *m_list; }

    int Current() const { return m_current; }
    void SetCurrent(int index); // without a notice
    int Insert(int index, std::string_view text);
    void Clear();
    std::string Text() const;
    void SetText(std::string_view text);

    void Open();
    void Close(bool take); // the entry chosen in the list becomes the current one
    bool IsOpen() const;
    void SetDroppedWidth(int width) { m_droppedWidth = width; }
    void SetVisibleItems(int count) { m_visibleItems = std::max(1, count); }
    void SetFieldHeight(int height);
    void EditTold(int code); // a notice of the edit part
    void FitHeight();
    bool HandleKey(QKeyEvent* event); // also from the edit and the open list

protected:
    void paintEvent(QPaintEvent*) override;
    void resizeEvent(QResizeEvent*) override;
    void changeEvent(QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

private:
    friend class DropFrame;
    QRect EditRoom() const;
    void ChooseByUser(int index);
    void ShowText();

    std::uint32_t m_style;
    QWidget* m_frame; // a window of its own, with the list in it
    ListBoxWidget* m_list;
    std::unique_ptr<CEdit> m_edit;
    HWND m_editHandle = 0;
    int m_current = -1;
    WheelNotches m_wheel;
    int m_droppedWidth = 0;
    int m_visibleItems = 16;
    int m_fieldHeight = 0;
    bool m_showing = false; // the edit is being filled by code
};
