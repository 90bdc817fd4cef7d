/*
 * Keeps what a drawing context has selected (tools, colours, clip, origin) and ties it to the
 * pixels it paints on. Attach binds a surface, Prepare turns the clip into pixel rectangles inside
 * the image, and NoteTouched gathers painted areas until Flush hands them to the surface's changed
 * callback. Contexts whose surface has that callback stand in one shared list, so FlushContexts
 * can report for all of them at once. Whatever alters the clip must call ClipChanged afterwards.
 */
#include "platform/ui/DC.h"

#include "platform/ui/native/Context.h"
#include "platform/ui/native/Convert.h"

#include <QtGui/QGuiApplication>

namespace
{

// What is selected when the program selected nothing.
const CPen defaultPen;
const CBrush defaultBrush;

const CFont& DefaultFont()
{
    static const CFont font;
    return font;
}

// Holds plain pointers without owning them: Attach enters a state and takes it out again, also
// from the destructor.
std::vector<CDC::State*>& OpenContexts()
{
    static std::vector<CDC::State*> contexts;
    return contexts;
}

// Counts rectangles, not shapes: an L-shaped clip splits into two and is already COMPLEXREGION.
int Kind(CDC::State& state)
{
    const size_t parts = state.Target().clips.size();
    return parts == 0 ? NULLREGION : parts == 1 ? SIMPLEREGION : COMPLEXREGION;
}

} // namespace

double ScreenRatio() { return qApp ? qApp->devicePixelRatio() : 1; }

void FlushContexts()
{
    for (CDC::State* state : OpenContexts())
        state->Flush();
}

CDC::State::State()
{
    tools.pen = &defaultPen;
    tools.brush = &defaultBrush;
    tools.font = &DefaultFont();
}

CDC::State::~State() { Attach(nullptr); }

// The old surface must be flushed before it is replaced, because Flush calls back through it.
// onScreen remembers the answer from last time, so the old surface is not looked at for other
// contexts.
void CDC::State::Attach(CBitmap::Surface* target)
{
    // The picture of a context in memory may be gone by now.
    if (onScreen) {
        Flush();
        std::erase(OpenContexts(), this);
    }
    surface = target;
    onScreen = surface && surface->changed;
    if (surface) {
        if (onScreen)
            OpenContexts().push_back(this);
        ratio = surface->ratio;
        shift = surface->shift;
        // Pixels per logical unit, rounded, at least one: ratio 1.25 gives 1, 1.5 gives 2.
        line = std::max(1, static_cast<int>(ratio + 0.5));
    }
    m_ready = false;
}

void CDC::State::Prepare()
{
    m_clips.clear();
    m_canvas = Canvas();
    m_clipBox = CRect();
    // Without pixels the clip list stays empty and m_ready is not set.
    if (!surface || surface->image.isNull())
        return;
    QImage& image = surface->image;
    // bits() detaches a shared QImage and may move its pixels, so constBits() is asked only
    // afterwards.
    m_canvas.bits = reinterpret_cast<std::uint32_t*>(image.bits());
    m_canvas.stride = image.bytesPerLine() / 4;
    m_seen = image.constBits();
    m_size = { image.width(), image.height() };
    ratio = surface->ratio;
    shift = surface->shift;
    line = std::max(1, static_cast<int>(ratio + 0.5));

    const CRect whole(0, 0, m_size.cx, m_size.cy);
    if (!tools.clip && !visible) {
        m_clips.push_back(whole);
    } else {
        // A missing clip or visible region sets no limit; with both, only their overlap can be
        // painted.
        const QRegion region = !visible ? *tools.clip : !tools.clip ? *visible : *visible & *tools.clip;
        for (const QRect& part : region) {
            // Cutting to the image keeps rows and columns inside the pixel memory.
            CRect clip = FromQt(surface->Pixels(part));
            if (clip.IntersectRect(clip, whole))
                m_clips.push_back(clip);
        }
    }
    for (const CRect& clip : m_clips)
        m_clipBox.UnionRect(m_clipBox, clip);
    m_canvas.clips = m_clips;
    m_ready = true;
}

// Keeps at most 16 rectangles. An area joins the part where the union adds the fewest untouched
// pixels: two 10x10 squares 10 apart span 30x10, a waste of 300 - 200 = 100, so they merge.
// Overlap can make the waste negative. Once 16 parts exist, the nearest takes the area at whatever
// cost.
void CDC::State::NoteTouched(CRect area)
{
    constexpr size_t mostParts = 16;
    constexpr std::int64_t negligible = 2048; // pixels: cheaper to send than a part of their own
    if (!area.IntersectRect(area, ClipBox()))
        return;
    const auto pixels = [](const CRect& rect) { return std::int64_t { rect.Width() } * rect.Height(); };
    CRect* nearest = nullptr;
    std::int64_t leastWaste = 0;
    for (CRect& part : m_touched) {
        CRect both;
        both.UnionRect(part, area);
        if (both == part)
            return;
        const std::int64_t waste = pixels(both) - pixels(part) - pixels(area);
        if (!nearest || waste < leastWaste) {
            nearest = &part;
            leastWaste = waste;
        }
    }
    if (nearest && (leastWaste <= negligible || m_touched.size() == mostParts))
        nearest->UnionRect(*nearest, area);
    else
        m_touched.push_back(area);
}

void CDC::State::Flush()
{
    for (const CRect& area : m_touched)
        surface->changed(Logical(area));
    m_touched.clear();
}

// Inverting is an exclusive or with white: 0xFF8000 becomes 0x007FFF. The top byte is zero in both
// such inks, so the one in the picture stays.
Ink CDC::State::PenInk(COLORREF color) const
{
    switch (tools.rop) {
    case R2_NOT: return { 0x00FFFFFF, true };
    case R2_XORPEN: return { ToPixel(color) & 0x00FFFFFF, true };
    default: return { ToPixel(color), false };
    }
}

CDC::CDC() : m_state(std::make_unique<State>()) {}

CDC::~CDC() { DeleteDC(); }

// Starts with default tools and an empty save stack; only the pixel ratio is taken over. There is
// nothing to paint on until a bitmap is selected.
bool CDC::CreateCompatibleDC(const CDC* like)
{
    DeleteDC();
    m_state = std::make_unique<State>();
    m_state->ratio = like ? like->m_state->ratio : ScreenRatio();
    return true;
}

bool CDC::DeleteDC()
{
    if (!m_state->surface)
        return false;
    m_state->Attach(nullptr);
    m_state->bitmap = nullptr;
    return true;
}

// Never returns null, as the default stands in for it. Only the pointer is kept, so the object
// must outlive its selection.
const CPen* CDC::SelectObject(const CPen* pen) { return std::exchange(m_state->tools.pen, pen ? pen : &defaultPen); }

const CBrush* CDC::SelectObject(const CBrush* brush) { return std::exchange(m_state->tools.brush, brush ? brush : &defaultBrush); }

const CFont* CDC::SelectObject(const CFont* font) { return std::exchange(m_state->tools.font, font ? font : &DefaultFont()); }

CBitmap* CDC::SelectObject(CBitmap* bitmap)
{
    // Only contexts in memory take a bitmap: a window's draws into the window.
    if (m_state->surface && !m_state->bitmap)
        return nullptr;
    m_state->Attach(bitmap ? bitmap->GetSurface() : nullptr);
    // Null comes back both for a refusal and when no bitmap was selected before.
    return std::exchange(m_state->bitmap, bitmap);
}

COLORREF CDC::SetTextColor(COLORREF color) { return std::exchange(m_state->tools.textColor, color); }

COLORREF CDC::GetTextColor() const { return m_state->tools.textColor; }

COLORREF CDC::SetBkColor(COLORREF color) { return std::exchange(m_state->tools.bkColor, color); }

int CDC::SetBkMode(int mode) { return std::exchange(m_state->tools.bkMode, mode); }

int CDC::SetROP2(int mode) { return std::exchange(m_state->tools.rop, mode); }

int CDC::SetTextAlign(int align) { return std::exchange(m_state->tools.align, align); }

// Numbers count from 1. The selected bitmap is not part of what is saved.
int CDC::SaveDC()
{
    m_state->saved.push_back(m_state->tools);
    return static_cast<int>(m_state->saved.size());
}

// A positive number is what SaveDC gave, a negative one counts back from the last.
bool CDC::RestoreDC(int saved)
{
    const int count = static_cast<int>(m_state->saved.size());
    // With three saved, -1 gives index 2 and 1 gives index 0; 0 gives -1 and fails. The restored
    // entry and all later ones are dropped.
    const int index = saved < 0 ? count + saved : saved - 1;
    if (index < 0 || index >= count)
        return false;
    m_state->tools = m_state->saved[static_cast<size_t>(index)];
    m_state->saved.resize(static_cast<size_t>(index));
    m_state->ClipChanged();
    return true;
}

COLORREF CDC::GetPixel(int x, int y) const
{
    State& state = *m_state;
    const Canvas& canvas = state.Target();
    const CPoint at { state.X(x), state.Y(y) };
    // The clip test also guards the read, since clips lie within the image.
    for (const CRect& clip : canvas.clips) {
        if (clip.PtInRect(at))
            return FromPixel(canvas.Row(at.y)[at.x]);
    }
    return CLR_INVALID;
}

COLORREF CDC::SetPixel(int x, int y, COLORREF color)
{
    State& state = *m_state;
    const CPoint at { state.X(x), state.Y(y) };
    // Fills a block of line by line pixels, 2x2 at ratio 2, and ignores the mode of SetROP2.
    state.FillArea({ at.x, at.y, at.x + state.line, at.y + state.line }, { ToPixel(color), false });
    return color;
}

// Clip regions are in the window's own pixels, rectangles count from the viewport's origin.

int CDC::SelectClipRgn(const CRgn* region)
{
    if (region)
        m_state->tools.clip = region->GetData()->region;
    else
        m_state->tools.clip.reset();
    m_state->ClipChanged();
    return Kind(*m_state);
}

int CDC::IntersectClipRect(const CRect& rect)
{
    const CPoint origin = m_state->tools.origin;
    // An empty or reversed rectangle becomes an empty region, after which nothing can be painted.
    const QRegion area(rect.left + origin.x, rect.top + origin.y, std::max(0, rect.Width()), std::max(0, rect.Height()));
    auto& clip = m_state->tools.clip;
    clip = clip ? *clip & area : area;
    m_state->ClipChanged();
    return Kind(*m_state);
}

int CDC::ExcludeClipRect(const CRect& rect)
{
    const CPoint origin = m_state->tools.origin;
    const QRegion area(rect.left + origin.x, rect.top + origin.y, std::max(0, rect.Width()), std::max(0, rect.Height()));
    auto& clip = m_state->tools.clip;
    const CSize size = m_state->surface ? m_state->surface->Size() : CSize();
    // Without a clip the whole surface is the start, as a region can only be cut out of something.
    clip = (clip ? *clip : QRegion(0, 0, size.cx, size.cy)) - area;
    m_state->ClipChanged();
    return Kind(*m_state);
}

CRect CDC::GetClipBox() const
{
    const CRect box = m_state->ClipBox();
    CRect logical = m_state->Logical(box);
    logical.OffsetRect(-m_state->tools.origin.x, -m_state->tools.origin.y);
    // An empty box is answered as zeros, not shifted by the origin.
    return box.IsRectEmpty() ? CRect() : logical;
}

bool CDC::RectVisible(const CRect& rect) const
{
    const CRect area = m_state->Area(rect);
    // Tests each part, not the clip box, so a rectangle in a gap between parts is not visible.
    for (const CRect& clip : m_state->Target().clips) {
        if (CRect().IntersectRect(area, clip))
            return true;
    }
    return false;
}

// An existing clip stays where it is, being kept in window pixels; only later rectangles count
// from the new origin.
CPoint CDC::SetViewportOrg(int x, int y)
{
    const int far = State::Far;
    return std::exchange(m_state->tools.origin, CPoint { std::clamp(x, -far, far), std::clamp(y, -far, far) });
}

CPoint CDC::GetViewportOrg() const { return m_state->tools.origin; }

double CDC::GetPixelRatio() const { return m_state->ratio; }
