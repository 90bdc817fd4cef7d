#pragma once

// The widget behind the window class "Scintilla". It holds UTF-8; texts and positions change into GBK at its edge.

#include "platform/ui/Scintilla.h"

#include <Qsci/qsciscintillabase.h>

#include <map>
#include <string>

class EditorWidget : public QsciScintillaBase
{
public:
    explicit EditorWidget(QWidget* parent);

    // With the widget's own texts and positions.
    long Send(unsigned message, WPARAM wParam = 0, LPARAM lParam = 0) const;
    long SendText(unsigned message, WPARAM wParam, const std::string& utf8) const;

    std::string GetText(long from, long to) const; // GBK, between two of the widget's positions
    std::string GetText() const { return GetText(0, Send(SCI_GETLENGTH)); }
    void SetStyleFont(WPARAM style, std::string_view face);
    void SetStyleColor(unsigned message, WPARAM style, COLORREF color); // as on white paper; the dark scheme adapts it
    void SetLexer(WPARAM lexer);
    void SetProperty(const char* key, const std::string& value); // holds for the lexers that come later, too

    void ShowMenu(CPoint screen); // of a window that has none of its own

    // Negative positions stay. One within a character means the place before that character, or behind it.
    enum Rounding { Before, Behind };
    long FromGbkPosition(long position, Rounding rounding = Before) const;
    long ToGbkPosition(long position) const;

protected:
    void changeEvent(QEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    QByteArray fromMimeData(const QMimeData* source, bool& rectangular) const override;

private:
    std::string_view Document() const;
    void SetLook();
    void ApplyColors();
    void ConnectNotices();
    void Notify(int code, SCNotification notice) const;

    std::map<std::pair<unsigned, WPARAM>, COLORREF> m_givenColors; // by message and style
    std::map<std::string, std::string> m_properties;
};
