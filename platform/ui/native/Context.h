#pragma once

// What a device context knows while it draws.

#include "platform/ui/DC.h"
#include "platform/ui/native/Canvas.h"
#include "platform/ui/native/Surface.h"

#include <QtGui/QRegion>

#include <cmath>
#include <optional>

struct CRgn::Data
{
    QRegion region; // logical pixels
};

struct CDC::State
{
    State();
    ~State();

    // What SaveDC keeps.
    struct Tools
    {
        const CPen* pen;
        const CBrush* brush;
        const CFont* font;
        COLORREF textColor = 0;
        COLORREF bkColor = 0xFFFFFF;
        int bkMode = OPAQUE;
        int rop = R2_COPYPEN;
        int align = TA_LEFT;
        int stretchMode = COLORONCOLOR;
        CPoint origin;
        CPoint at;                   // of MoveTo
        std::optional<QRegion> clip; // chosen by the program; window pixels, whatever the origin
    };
    Tools tools;
    std::vector<Tools> saved;

    CBitmap::Surface* surface = nullptr; // null: nothing to draw into
    CBitmap* bitmap = nullptr;           // selected into a context in memory
    bool onScreen = false;               // draws into a window
    std::optional<QRegion> visible;      // set from outside: what may be painted at all
    double ratio = 1;
    QPointF shift; // of the surface
    int line = 1;  // picture pixels that a line is wide

    int dashPhase = 0; // how far a dashed line has come since MoveTo, picture pixels

    // Between BeginPath and EndPath figures are gathered here, in picture pixels.
    struct Subpath
    {
        std::vector<PointF> points;
        bool closed = false;
    };
    bool recording = false;
    std::vector<Subpath> path;

    void Attach(CBitmap::Surface* target);
    void ClipChanged() { m_ready = false; }

    // The picture as it is now (it may have been made anew since the last call) with the clip on it.
    const Canvas& Target()
    {
        if (!m_ready || !surface || surface->image.constBits() != m_seen || surface->image.width() != m_size.cx
            || surface->image.height() != m_size.cy || !surface->image.isDetached())
            Prepare();
        return m_canvas;
    }
    const CRect& ClipBox()
    {
        Target();
        return m_clipBox;
    } // picture pixels

    // From the program's pixels to the picture's. Wild positions end far outside, but can still be reckoned with.
    static constexpr int Far = 1 << 26;
    int Scale(int value, double from = 0) const { return CBitmap::Surface::Scale(value, ratio, from); }
    int X(int x) const { return Scale(std::clamp(x, -Far, Far) + tools.origin.x, shift.x()); }
    int Y(int y) const { return Scale(std::clamp(y, -Far, Far) + tools.origin.y, shift.y()); }
    CRect Area(const CRect& rect) const { return { X(rect.left), Y(rect.top), X(rect.right), Y(rect.bottom) }; }
    CRect Logical(const CRect& area) const // the program's pixels that an area of the picture touches, whatever the origin
    {
        return { static_cast<int>(std::floor((area.left - shift.x()) / ratio)),
            static_cast<int>(std::floor((area.top - shift.y()) / ratio)), static_cast<int>(std::ceil((area.right - shift.x()) / ratio)),
            static_cast<int>(std::ceil((area.bottom - shift.y()) / ratio)) };
    }

    // Remembers what was drawn on; picture pixels.
    void Touch(const CRect& area)
    {
        if (onScreen)
            NoteTouched(area);
    }
    void Flush(); // brings it to the screen

    Ink PenInk(COLORREF color) const;
    void FillArea(const CRect& area, Ink ink)
    {
        Target().Fill(area, ink);
        Touch(area);
    }
    void FillAreaWithBrush(const CRect& area, const CBrush& brush, bool useMode);
    void FillSpansWithBrush(const Spans& spans, const CBrush& brush);

private:
    void Prepare();
    void NoteTouched(CRect area);

    bool m_ready = false;
    const unsigned char* m_seen = nullptr;
    CSize m_size;
    Canvas m_canvas;
    std::vector<CRect> m_clips;
    CRect m_clipBox;
    std::vector<CRect> m_touched; // several, so that the two lines of a cross don't stand for all between them
};

constexpr std::uint32_t ToPixel(COLORREF color) { return 0xFF000000 | (color & 0xFF) << 16 | (color & 0xFF00) | (color >> 16 & 0xFF); }
constexpr COLORREF FromPixel(std::uint32_t pixel) { return (pixel & 0xFF) << 16 | (pixel & 0xFF00) | (pixel >> 16 & 0xFF); }

// Brings to the screen what contexts that are still open drew into windows. Called before the program waits for events.
void FlushContexts();

// The pixel ratio of pictures made without a context to copy it from.
double ScreenRatio();
