#pragma once

// Edits of one line and of many. Lengths and positions count GBK bytes, a line end two of them.

#include "platform/ui/native/ControlParts.h"

#include <QtWidgets/QLineEdit>
#include <QtWidgets/QPlainTextEdit>

class EditWidget
{
public:
    virtual ~EditWidget() = default;

    std::uint32_t kind = 0; // edit styles
    int limit = 30000;

    virtual QString Text() const = 0; // line ends as '\n'
    virtual void SetText(const QString& text) = 0;
    virtual void GetRange(int& start, int& end) const = 0; // of the selection, in characters of Text()
    virtual void SetRange(int start, int end) = 0;
    virtual void Put(const QString& text) = 0; // in place of the selection, as typed
    virtual void SetReadOnly(bool on) = 0;
    virtual void SetPassword(bool on) = 0;
    virtual void SetCue(const QString& text) = 0;
    virtual bool CanUndo() const = 0;
    virtual void Undo() = 0;

    int BytesTo(int position) const; // characters to bytes
    int PositionOf(int bytes) const; // the character that the byte belongs to
    void GetSel(int& start, int& end) const;
    void SetSel(int start, int end);

    // What of a typed or pasted text may go in: by kind and by the room that is left.
    QString Allowed(const QString& typed);
    void Type(const QString& typed);
    void Cut();
    void Copy();
    void Paste();
    void ShowMenu(QWidget* widget, const QPoint& screen);

protected:
    bool TakeKey(QKeyEvent* event); // true: handled here
    QWidget* m_self = nullptr;
    bool m_isFraction = false; // a whole number refused a point: the digits that follow it are refused, too
};

class LineEditWidget : public QLineEdit, public EditWidget
{
public:
    LineEditWidget(QWidget* parent, std::uint32_t style, bool frame);

    QString Text() const override { return text(); }
    void SetText(const QString& text) override;
    void GetRange(int& start, int& end) const override;
    void SetRange(int start, int end) override;
    void Put(const QString& text) override { insert(text); }
    void SetReadOnly(bool on) override;
    void SetPassword(bool on) override { setEchoMode(on ? Password : Normal); }
    void SetCue(const QString& text) override { setPlaceholderText(text); }
    bool CanUndo() const override { return isUndoAvailable(); }
    void Undo() override { undo(); }

    std::function<bool(QKeyEvent*)> firstLook; // of a combo box around it: true when it took the key

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
};

class TextEditWidget : public QPlainTextEdit, public EditWidget
{
public:
    TextEditWidget(QWidget* parent, std::uint32_t style, bool frame);

    QString Text() const override { return toPlainText(); }
    void SetText(const QString& text) override;
    void GetRange(int& start, int& end) const override;
    void SetRange(int start, int end) override;
    void Put(const QString& text) override { textCursor().insertText(text); }
    void SetReadOnly(bool on) override;
    void SetPassword(bool) override {}
    void SetCue(const QString& text) override { setPlaceholderText(text); }
    bool CanUndo() const override { return document()->isUndoAvailable(); }
    void Undo() override { undo(); }

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    void insertFromMimeData(const QMimeData* source) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    bool m_quiet = false; // set by code: without a notice
};
