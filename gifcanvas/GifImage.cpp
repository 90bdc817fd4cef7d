#include "gifcanvas/GifImage.h"

#include "platform/base/Files.h"
#include "platform/base/Text.h"
#include "platform/ui/DC.h"
#include "platform/ui/Theme.h"

using namespace std::chrono_literals;

namespace
{

constexpr std::uint64_t LongestFile = 64 << 20;
constexpr auto Hundredth = 10ms;
constexpr auto UsualDelay = 100ms;   // where the file names none
constexpr auto ShortestDelay = 10ms; // without any wait an animation would take a whole core

// Next to the colour of dialogs: half-clear edges are mixed with it, and a picture that uses it itself looks no different.
COLORREF ChooseClearColor() { return GetTheme().panel ^ RGB(1, 0, 1); }

} // namespace

CGifImage::CGifImage(std::u16string_view fileName)
    : m_clear(ChooseClearColor()), m_frames(LoadAnimation(files::Read(text::FromUtf16(fileName), LongestFile).value_or(""), m_clear))
{}

CSize CGifImage::GetSize() const { return m_frames.empty() ? CSize() : m_frames[m_shown].picture.GetSize(); }

std::chrono::milliseconds CGifImage::GetFrameDelay() const
{
    const int hundredths = m_frames.empty() ? -1 : m_frames[m_shown].hundredths;
    return hundredths < 0 ? UsualDelay : std::max(hundredths * Hundredth, ShortestDelay);
}

void CGifImage::NextFrame()
{
    if (IsAnimated())
        m_shown = (m_shown + 1) % m_frames.size();
}

void CGifImage::Draw(CDC& dc, const CRect& bounds)
{
    if (m_frames.empty() || bounds.IsRectEmpty())
        return;
    CDC frame;
    frame.CreateCompatibleDC(&dc);
    frame.SelectObject(&m_frames[m_shown].picture);
    const CSize size = GetSize();
    dc.TransparentBlt(bounds.left, bounds.top, bounds.Width(), bounds.Height(), &frame, 0, 0, size.cx, size.cy, m_clear);
}
