#include "qzvframe/common/PictureEx.h"

#include "platform/ui/Theme.h"

namespace
{

constexpr std::uintptr_t FrameTimer = 1;
constexpr int ShortestDelay = 5; // hundredths of a second; files that ask for less mean the usual delay
constexpr int UsualDelay = 10;
constexpr int MillisecondsInHundredth = 10;

} // namespace

BEGIN_MESSAGE_MAP(CPictureEx, CWnd)
    ON_WM_PAINT()
    ON_WM_TIMER()
END_MESSAGE_MAP()

bool CPictureEx::Load(std::string_view bytes)
{
    Stop();
    m_current = 0;
    m_frames = LoadAnimation(bytes, GetTheme().panel);
    if (m_frames.empty())
        return false;

    CRect place;
    GetWindowRect(&place);
    GetParent()->ScreenToClient(&place);
    MoveWindow(CRect(place.TopLeft(), m_frames.front().picture.GetSize()));
    return true;
}

void CPictureEx::Draw() { ShowFrame(0); }

void CPictureEx::Stop() { KillTimer(FrameTimer); }

void CPictureEx::OnTimer(std::uintptr_t) { ShowFrame(m_current + 1); }

void CPictureEx::ShowFrame(size_t frame)
{
    Stop();
    if (m_frames.empty())
        return;
    m_current = frame % m_frames.size();
    Invalidate();

    const int delay = m_frames[m_current].hundredths;
    if (m_frames.size() > 1 && delay >= 0)
        SetTimer(FrameTimer, (delay < ShortestDelay ? UsualDelay : delay) * MillisecondsInHundredth);
}

void CPictureEx::OnPaint()
{
    CPaintDC dc(this);
    const CRect all = GetClientRect();
    dc.FillSolidRect(all, GetTheme().panel);
    if (m_frames.empty())
        return;

    CDC source;
    source.CreateCompatibleDC(&dc);
    source.SelectObject(&m_frames[m_current].picture);
    dc.BitBlt(0, 0, all.Width(), all.Height(), &source, 0, 0, SRCCOPY);
}
