#pragma once

// Drawing: into a window's picture at any time, or into a bitmap. Lines, frames and bars are exact pixels, so that a
// figure drawn twice with the XOR mode restores every pixel; only text and curves are smoothed.

#include "platform/ui/Gdi.h"

#include <span>

class CWnd;

enum RasterOperation : std::uint32_t {
    SRCCOPY = 0x00CC0020,
    SRCPAINT = 0x00EE0086,
    SRCAND = 0x008800C6,
    SRCINVERT = 0x00660046,
    NOTSRCCOPY = 0x00330008,
    PATCOPY = 0x00F00021,
    PATINVERT = 0x005A0049,
    DSTINVERT = 0x00550009,
    BLACKNESS = 0x00000042,
    WHITENESS = 0x00FF0062,
};
enum StretchMode { COLORONCOLOR = 3, HALFTONE = 4 }; // the nearest pixel; the mean of all, for pictures and paper
enum PenMode { R2_NOT = 6, R2_XORPEN = 7, R2_COPYPEN = 13 };
enum ClipKind { NULLREGION = 1, SIMPLEREGION = 2, COMPLEXREGION = 3 }; // nothing is left to draw on; a rectangle; more than one
enum BackgroundMode { TRANSPARENT = 1, OPAQUE = 2 };
enum TextAlign { TA_LEFT = 0, TA_RIGHT = 2, TA_CENTER = 6, TA_TOP = 0, TA_BOTTOM = 8, TA_BASELINE = 24 };
enum DrawTextFlag : std::uint32_t {
    DT_TOP = 0,
    DT_LEFT = 0,
    DT_CENTER = 1,
    DT_RIGHT = 2,
    DT_VCENTER = 4,
    DT_BOTTOM = 8,
    DT_WORDBREAK = 0x10,
    DT_SINGLELINE = 0x20,
    DT_EXPANDTABS = 0x40,
    DT_NOCLIP = 0x100,
    DT_CALCRECT = 0x400,
    DT_NOPREFIX = 0x800,
    DT_EDITCONTROL = 0x2000,
    DT_PATH_ELLIPSIS = 0x4000,
    DT_END_ELLIPSIS = 0x8000,
    DT_WORD_ELLIPSIS = 0x40000,
};

struct TEXTMETRIC
{
    int tmHeight = 0;
    int tmAscent = 0;
    int tmDescent = 0;
    int tmAveCharWidth = 0;
    int tmMaxCharWidth = 0;
};

struct CPointF
{
    float x = 0;
    float y = 0;
};

// A new context has a black pen, no brush, the font "宋体" of 12 pixels and opaque text, as ever.
class CDC
{
public:
    CDC();
    virtual ~CDC();
    CDC(const CDC&) = delete;
    CDC& operator=(const CDC&) = delete;

    // A context in memory draws into the bitmap selected into it.
    bool CreateCompatibleDC(const CDC* like);
    bool DeleteDC();

    // Each returns what was selected before. A selected object must live as long as it is selected.
    const CPen* SelectObject(const CPen* pen);
    const CBrush* SelectObject(const CBrush* brush);
    const CFont* SelectObject(const CFont* font);
    CBitmap* SelectObject(CBitmap* bitmap);

    COLORREF SetTextColor(COLORREF color);
    COLORREF GetTextColor() const;
    COLORREF SetBkColor(COLORREF color);
    int SetBkMode(int mode);
    int SetROP2(int mode);
    int SetTextAlign(int align);
    int SaveDC();
    bool RestoreDC(int saved = -1);

    // Lines and figures: the pen draws the edge, the brush fills. Right and bottom lie just outside.
    CPoint MoveTo(int x, int y);
    bool LineTo(int x, int y); // without its last pixel
    void Line(int x1, int y1, int x2, int y2)
    {
        MoveTo(x1, y1);
        LineTo(x2, y2);
    }
    bool Polyline(const CPoint* points, int count);
    bool Polygon(const CPoint* points, int count);
    bool PolyBezier(const CPoint* points, int count);
    bool Rectangle(const CRect& rect);
    bool RoundRect(const CRect& rect, CPoint corner);
    bool Ellipse(const CRect& rect);
    bool Arc(const CRect& rect, CPoint start, CPoint end); // counter-clockwise
    bool Pie(const CRect& rect, CPoint start, CPoint end);
    bool BeginPath();
    bool EndPath();
    bool CloseFigure();
    bool StrokePath();
    bool FillPath();
    bool StrokeAndFillPath();

    void FillRect(const CRect& rect, const CBrush* brush); // the whole area: rows side by side leave no gaps on a scaled screen
    void FillSolidRect(const CRect& rect, COLORREF color); // one pixel wide or high: a line like any other
    void FillSolidRect(int x, int y, int width, int height, COLORREF color) { FillSolidRect(CRect(x, y, x + width, y + height), color); }
    void FrameRect(const CRect& rect, const CBrush* brush);
    void InvertRect(const CRect& rect);
    void DrawFocusRect(const CRect& rect);
    void Draw3dRect(const CRect& rect, COLORREF topLeft, COLORREF bottomRight);
    void GradientFill(const CRect& rect, COLORREF from, COLORREF to, bool vertical);
    void FillTranslucent(const CRect& rect, COLORREF color, int percent);

    COLORREF GetPixel(int x, int y) const;
    COLORREF SetPixel(int x, int y, COLORREF color);

    // A smoothed line through all points in the pen's colour and width, in one piece: what indicator curves are drawn with.
    void Curve(std::span<const CPointF> points);

    // One pixel in so many, from the first on, along a line across or down; the end is left out.
    void DottedLine(CPoint from, CPoint to, int step, COLORREF color);

    // Many lines or bars in one colour at once.
    struct VerticalLine
    {
        int x, top, bottom;
    };
    void VerticalLines(std::span<const VerticalLine> lines, COLORREF color);
    void FillRects(std::span<const CRect> rects, COLORREF color);

    bool TextOut(int x, int y, std::string_view text);
    int DrawText(std::string_view text, CRect* rect, std::uint32_t flags); // the text's height
    int DrawText(std::string_view text, const CRect& rect, std::uint32_t flags)
    {
        CRect copy = rect;
        return DrawText(text, &copy, flags & ~DT_CALCRECT);
    }
    CSize GetTextExtent(std::string_view text) const;
    bool GetTextMetrics(TEXTMETRIC* metrics) const;

    bool BitBlt(int x, int y, int width, int height, const CDC* source, int sourceX, int sourceY, std::uint32_t operation);
    bool StretchBlt(int x, int y, int width, int height, const CDC* source, int sourceX, int sourceY, int sourceWidth, int sourceHeight,
        std::uint32_t operation);
    int SetStretchBltMode(int mode);
    bool TransparentBlt(int x, int y, int width, int height, const CDC* source, int sourceX, int sourceY, int sourceWidth, int sourceHeight,
        COLORREF transparent);
    bool PatBlt(int x, int y, int width, int height, std::uint32_t operation);
    void DrawIcon(int x, int y, int iconId, int size = 16); // of the program's own icons, in the text colour

    int SelectClipRgn(const CRgn* region); // null: everything
    int IntersectClipRect(const CRect& rect);
    int ExcludeClipRect(const CRect& rect);
    CRect GetClipBox() const;
    bool RectVisible(const CRect& rect) const;

    CPoint SetViewportOrg(int x, int y);
    CPoint GetViewportOrg() const;
    double GetPixelRatio() const; // pixels of the screen for one of the program

    struct State;

protected:
    friend class CWnd;
    std::unique_ptr<State> m_state;
};

// The whole client area, at any time.
class CClientDC : public CDC
{
public:
    explicit CClientDC(CWnd* window);
    ~CClientDC() override;

private:
    CWnd* m_window;
};

// Inside WM_PAINT: clipped to what needs painting, which then counts as painted.
class CPaintDC : public CDC
{
public:
    explicit CPaintDC(CWnd* window);
    ~CPaintDC() override;
    CRect m_rcPaint;

private:
    CWnd* m_window;
};

// Draws into memory and copies everything to the target at the end: no half-drawn picture is ever seen.
class CMemDC : public CDC
{
public:
    CMemDC(CDC* target, const CRect& rect);
    ~CMemDC() override;

private:
    CDC* m_target;
    CRect m_rect;
    CBitmap m_bitmap;
};
