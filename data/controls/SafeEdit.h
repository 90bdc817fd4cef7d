#pragma once

// An edit of one line for passwords and accounts. Its text lies in memory only mixed with a key of its own, every plain copy is
// overwritten after use, no window message gives it out, and neither an input method nor any other window sees its keys.

#include "data/controls/SafeEditHook.h"
#include "platform/ui/Controls.h"

#include <array>
#include <string>
#include <string_view>

enum SafeEditStyle : std::uint32_t {
    SafeDigits = 1, // what may be typed: one of these three, or anything
    SafeLetters = 2,
    SafeLettersAndDigits = 3,
    SafeFilterMask = 0x0F,
    SafeReadOnly = 0x10,
    SafeMasked = 0x20, // shown as stars, neither copied nor cut
    SafeUpperCase = 0x40,
    SafeLowerCase = 0x80,
    SafeContextMenu = 0x100,
    SafeCopy = 0x200,
    SafeCut = 0x400,
    SafePaste = 0x800,
    SafeBorder = 0x1000,
    SafeOwnFont = 0x2000,
    SafeDefault = 0x3F20,
};

class CSafeEdit : public CWnd, public ISafeKeySink
{
public:
    static constexpr int MaximumText = 255;

    CSafeEdit();
    ~CSafeEdit() override;
    bool Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id);

    void SetText(std::string_view text);           // without what the style refuses, cut to the limit
    std::string GetText() const;                   // to be wiped by the caller
    int GetTextBuf(char* buffer, int bytes) const; // the buffer has room for a zero byte more
    int GetLength() const { return m_length; }
    void SetLimitText(int bytes);
    int GetLimitText() const { return m_limit; }

    // Positions count bytes and never lie inside a Chinese character.
    void GetSel(int* lower, int* higher) const;
    int GetCaretIndex() const { return m_caret; }
    void SetSel(int start, int end, bool noScroll = false); // start -1: nothing, end -1: to the end

    bool ModifyStyle(std::uint32_t remove, std::uint32_t add, bool redraw = true); // false when nothing changed
    void SetStyle(std::uint32_t style);
    std::uint32_t GetEditStyle() const { return m_style; }
    void SetCueBanner(std::string_view text) { m_cue = text; }

    // Instead of EN_CHANGE to the parent: this message, or nothing.
    void SetChangeNotify(bool on, CWnd* window, unsigned message);
    virtual bool IsCharAllowed(char character) const;

    static void FillRandomKey(char* buffer, size_t bytes);
    static void XorWithKey(char* buffer, size_t bytes, const char* key, size_t keyBytes);
    static void WipeString(std::string& text);

    int OnKeyEvent(const SafeKeyEvent& event) override;
    void PreSubclassWindow() override;
    bool PreTranslateMessage(MSG* message) override;
    LRESULT WindowProc(std::uint32_t message, WPARAM wParam, LPARAM lParam) override;
    DECLARE_MESSAGE_MAP()

protected:
    void OnDestroy();
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnSetFocus(CWnd* before);
    void OnKillFocus(CWnd* next);
    void OnEnable(bool on);
    void OnLButtonDown(unsigned keys, CPoint at);
    void OnLButtonUp(unsigned keys, CPoint at);
    void OnLButtonDblClk(unsigned keys, CPoint at);
    void OnMouseMove(unsigned keys, CPoint at);
    void OnContextMenu(CWnd* window, CPoint at);
    bool OnSetCursor(CWnd* window, unsigned hit, unsigned message);
    void OnTimer(std::uintptr_t id);

private:
    enum Command { Copy = 57634, Cut = 57635, Paste = 57637, Clear = 57632, ClearAll = 57633, SelectAll = 57642 };
    bool Can(Command command) const;
    void Do(Command command);

    void DoShortcut(int key);
    void InsertChar(char character);
    void ReplaceSel(std::string_view with);
    void Erase(int from, int to);
    void MoveCaret(int to, bool isSelecting);
    bool Refuse() const; // with a beep

    const CFont* TextFont() const;
    CRect TextRect() const;
    std::string DisplayText() const;
    int WidthTo(int index) const;
    int PosFromChar(int index) const;
    int CharFromPos(int x) const;
    int CharStart(int index) const;
    void ScrollToCaret();
    void Notify(int code);
    void Redraw();
    void ShowCaret(bool on);
    void PaintFrame(CDC* dc, const CRect& all) const;
    void PaintText(CDC* dc) const;

    std::uint32_t m_style = SafeDefault;
    std::array<char, 256> m_key;
    std::array<char, 256> m_text {};
    int m_length = 0;
    int m_limit = MaximumText;
    int m_anchor = 0; // the end of the selection that stays
    int m_caret = 0;
    int m_first = 0; // the first character in view
    bool m_isDragging = false;
    bool m_isCaretShown = false;
    bool m_hasOwnNotify = false;
    HWND m_notify = 0;
    unsigned m_notifyMessage = 0;
    std::string m_cue;
};
