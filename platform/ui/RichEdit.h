#pragma once

// Text with colours and links.

#include "platform/ui/Wnd.h"

#include <optional>

constexpr int EN_LINK = 0x70B;
constexpr int EN_SELCHANGE = 0x702;
struct ENLINK
{
    NMHDR nmhdr;
    std::uint32_t msg = 0; // WM_LBUTTONDOWN, WM_LBUTTONUP
    int cpMin = 0;
    int cpMax = 0;
    std::string text;   // what the link says
    std::string target; // what it stands for; the same unless set
};

// Positions count bytes of GBK text whose lines end with "\r\n"... as typed; line ends count one byte.
class CRichEditCtrl : public CWnd
{
public:
    bool Create(std::uint32_t style, const CRect& rect, CWnd* parent, int id); // styles of an edit

    void LimitText(int bytes);
    void SetReadOnly(bool on = true);
    void GetSel(int& start, int& end) const;
    void SetSel(int start, int end);
    std::string GetSelText() const;
    void ReplaceSel(std::string_view text);
    std::string GetTextRange(int first, int last) const;

    struct Format // what is left out stays as it is
    {
        std::optional<COLORREF> color;
        std::optional<COLORREF> ground;
        std::optional<bool> bold;
        std::optional<bool> underline;
        std::optional<int> height; // pixels
        std::string face;
        std::optional<std::string> link; // its target; empty ends the link
    };
    void SetRangeFormat(int first, int last, const Format& format);
    void Mark(int first, int last, const Format& format); // instead of the mark before; it can't be undone like an edit
    void SetDefaultFormat(const Format& format);
    void AppendText(std::string_view text, const Format& format = {}); // at the end, scrolling there when the end was in view

    void SetBackgroundColor(COLORREF color);
    void SetAutoURLDetect(bool on = true); // http:// and https:// become links
    int GetLineCount() const;
    int GetFirstVisibleLine() const;
    void LineScroll(int lines);
    void Copy();
    void SelectAll() { SetSel(0, -1); }
};
