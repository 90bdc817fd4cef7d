// Texts of a device context.

#include "platform/ui/native/Context.h"
#include "platform/ui/native/Glyphs.h"
#include "platform/ui/native/TextLines.h"

namespace
{

// Draws from the top left corner on, within a rectangle of the picture when one is given.
void DrawRun(CDC::State& state, int x, int y, std::string_view text, const CRect* within, int underlined = -1)
{
    const CFont::Face& face = *state.tools.font->GetFace();
    Canvas canvas = state.Target();
    std::vector<CRect> parts;
    if (within) {
        for (const CRect& clip : canvas.clips) {
            if (CRect part; part.IntersectRect(clip, *within))
                parts.push_back(part);
        }
        canvas.clips = parts;
    }
    if (canvas.clips.empty() || text.empty())
        return;

    const std::uint32_t color = ToPixel(state.tools.textColor);
    const bool light =
        2 * GetRValue(state.tools.textColor) + 5 * GetGValue(state.tools.textColor) + GetBValue(state.tools.textColor) > 8 * 110;
    Strike& strike = face.At(state.ratio);
    const int top = state.Y(y);
    const int width = face.Width(text);

    if (face.font.lfEscapement) {
        const double angle = face.font.lfEscapement * M_PI / 1800;
        double along = 0;
        for (size_t at = 0; at < text.size();) {
            const Glyph& glyph = strike.Get(NextCode(text, at));
            const int baseline = state.Scale(face.ascent);
            const double from = along * state.ratio;
            BlendGlyph(canvas, state.X(x) + static_cast<int>(std::lround(from * std::cos(angle) + baseline * std::sin(angle))),
                top + static_cast<int>(std::lround(baseline * std::cos(angle) - from * std::sin(angle))) - baseline, glyph, color, light);
            along += glyph.advance;
        }
        const int reach = state.Scale(width + face.height);
        state.Touch({ state.X(x) - reach, top - reach, state.X(x) + reach, top + reach });
        return;
    }

    int pen = x;
    for (size_t at = 0; at < text.size();) {
        const size_t start = at;
        const Glyph& glyph = strike.Get(NextCode(text, at));
        if (glyph.mask)
            BlendGlyph(canvas, state.X(pen), top, glyph, color, light);
        if (face.font.lfUnderline || start == static_cast<size_t>(underlined)) {
            const int line = state.Y(y + std::min(face.height - 1, face.ascent + 1));
            canvas.Fill({ state.X(pen), line, state.X(pen + glyph.advance), line + state.line }, { color, false });
        }
        pen += glyph.advance;
    }
    // Some letters lean out of their cell.
    const int lean = state.Scale(face.height / 2 + 1);
    state.Touch({ state.X(x) - lean, top - lean, state.X(x + width) + lean, top + state.Scale(face.height) + lean });
}

void FillBehind(CDC::State& state, int x, int y, std::string_view text)
{
    if (state.tools.bkMode != OPAQUE || state.tools.font->GetFace()->font.lfEscapement)
        return;
    const CFont::Face& face = *state.tools.font->GetFace();
    state.FillArea(state.Area({ x, y, x + face.Width(text), y + face.height }), { ToPixel(state.tools.bkColor), false });
}

// Where the text begins for the chosen alignment.
CPoint Start(const CDC::State& state, int x, int y, std::string_view text)
{
    const CFont::Face& face = *state.tools.font->GetFace();
    const int align = state.tools.align;
    if ((align & TA_CENTER) == TA_CENTER)
        x -= face.Width(text) / 2;
    else if (align & TA_RIGHT)
        x -= face.Width(text);
    if ((align & TA_BASELINE) == TA_BASELINE)
        y -= face.ascent;
    else if (align & TA_BOTTOM)
        y -= face.height;
    return { x, y };
}

} // namespace

bool CDC::TextOut(int x, int y, std::string_view text)
{
    const CPoint at = Start(*m_state, x, y, text);
    FillBehind(*m_state, at.x, at.y, text);
    DrawRun(*m_state, at.x, at.y, text, nullptr);
    return true;
}

int CDC::DrawText(std::string_view text, CRect* rect, std::uint32_t flags)
{
    const CFont::Face& face = *m_state->tools.font->GetFace();
    const TextLines lines(text, face, rect->Size(), flags);
    const int height = static_cast<int>(lines.lines.size()) * face.height;
    if (flags & DT_CALCRECT) {
        rect->right = rect->left + lines.width;
        rect->bottom = rect->top + height;
        return height;
    }

    int y = rect->top;
    if (flags & DT_SINGLELINE) {
        if (flags & DT_VCENTER)
            y = rect->top + (rect->Height() - height) / 2;
        else if (flags & DT_BOTTOM)
            y = rect->bottom - height;
    }
    const CRect area = m_state->Area(*rect);
    for (const TextLines::Line& line : lines.lines) {
        int x = rect->left;
        if (flags & DT_CENTER)
            x += (rect->Width() - line.width) / 2;
        else if (flags & DT_RIGHT)
            x = rect->right - line.width;
        if (m_state->tools.bkMode == OPAQUE) {
            CRect behind(x, y, x + line.width, y + face.height);
            if (flags & DT_NOCLIP || behind.IntersectRect(behind, *rect))
                m_state->FillArea(m_state->Area(behind), { ToPixel(m_state->tools.bkColor), false });
        }
        DrawRun(*m_state, x, y, line.text, flags & DT_NOCLIP ? nullptr : &area, line.underlined);
        y += face.height;
    }
    return height;
}

CSize CDC::GetTextExtent(std::string_view text) const
{
    const CFont::Face& face = *m_state->tools.font->GetFace();
    return { face.Width(text), face.height };
}

bool CDC::GetTextMetrics(TEXTMETRIC* metrics) const
{
    const CFont::Face& face = *m_state->tools.font->GetFace();
    *metrics = { face.height, face.ascent, face.height - face.ascent, face.grid ? face.half : face.Width("x"), 2 * face.half };
    return true;
}
